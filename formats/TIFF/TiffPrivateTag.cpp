/*
 * Carries TIFF tags without a property class between libtiff and memory, as a type, a count and
 * plain bytes. On the way in, a name yields the tag number, libtiff's field description decides
 * how the value must be fetched, and createTag() copies it. On the way out, write() registers the
 * tag if libtiff doesn't know it, checks that the types agree and picks the matching form of
 * TIFFSetField(). The no-data value is a text that takes both ways: valueIn() parses it and
 * write() formats it.
 */
#include "formats/TIFF/TiffPrivateTag.h"

#include <strings.h>
#include <tiffio.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "formats/common/CodecSupport.h"
#include "formats/TIFF/TiffHandle.h"

using Orvi::StringBuffer;

namespace {

/// Tags that libtiff keeps in variables of its own, some of them only with a certain
/// compression. All others are private.
constexpr std::uint16_t ownTags[] = {
    254, 255, 256, 257, 258, 259, 262, 263, 266, 273,   274,   277,   278,
    279, 280, 281, 282, 283, 284, 286, 287, 288, 289,   290,   291,   292,
    293, 296, 297, 300, 301, 317, 320, 321, 322, 323,   324,   325,   326,
    327, 328, 330, 333, 334, 338, 339, 340, 341, 347,   512,   513,   514,
    515, 517, 518, 519, 520, 521, 530, 531, 532, 32995, 32996, 32997, 32998};

// The search is binary, so ownTags must stay in ascending order.
bool isPrivate(std::uint16_t tag) { return !std::ranges::binary_search(ownTags, tag); }

// Sizes in memory, by TIFF type number. Rationals take 8 bytes in a file, but libtiff hands them
// over as floats, hence 4. Unknown types give 0, which no item size equals, so store() and copy()
// refuse them.
std::size_t itemBytes(int type) {
  constexpr std::uint8_t sizes[] = {0, 1, 1, 2, 4, 4, 1, 1, 2, 4, 4, 4, 8};
  return type > 0 && type < static_cast<int>(std::size(sizes)) ? sizes[type] : 0;
}

bool isFloat(int type) {
  return type == TIFF_RATIONAL || type == TIFF_SRATIONAL || type == TIFF_FLOAT;
}

/// Whether items of a type can go where libtiff expects those of the field.
bool fits(int type, TIFFField const* field) {
  int const expected = TIFFFieldDataType(field);
  // This one goes in and out as a pair.
  int const items = TIFFFieldTag(field) == TIFFTAG_DOTRANGE ? 2 : 1;
  // Size alone isn't enough: a Long and a Float both have 4 bytes, and the bits of one would be
  // taken for the other. Signedness is not compared, so a Short may go where an SShort is
  // expected.
  return items * itemBytes(type) ==
             static_cast<std::size_t>(TIFFFieldSetGetSize(field)) &&
         itemBytes(type) == itemBytes(expected) && isFloat(type) == isFloat(expected);
}

/// Passes a single item as an argument, as fields without a count want it.
bool setSingle(TIFF* file, std::uint32_t tag, TIFFField const* field, void const* item) {
  // TIFFSetField() is variadic and reads its argument by the field's type, so the argument must
  // have the matching C++ type. The value passed to the lambda only chooses that type; its content
  // comes from the item, by memcpy because the bytes needn't be aligned for it.
  auto const set = [&]<typename Item>(Item value) {
    std::memcpy(&value, item, sizeof value);
    return TIFFSetField(file, tag, value) == 1;
  };
  switch (TIFFFieldDataType(field)) {
    case TIFF_SHORT:
      return set(std::uint16_t());
    case TIFF_SSHORT:
      return set(std::int16_t());
    case TIFF_LONG:
    case TIFF_SLONG:
      return set(std::uint32_t());
    case TIFF_RATIONAL:
    case TIFF_SRATIONAL:
    case TIFF_FLOAT:
      return set(float());
    case TIFF_DOUBLE:
      return set(double());
    default:
      // Only types of one byte get here, as write() has called fits() before.
      return set(std::uint8_t());
  }
}

/// The number in the name of a private tag; 0 in others.
int numberIn(StringBuffer const& name) {
  using Handler = TiffPrivateTagHandler;
  // Takes exactly five characters after the prefix and ignores what follows them.
  // "$TIFF_Private_Tag#33535" gives 33535, while "$TIFF_Private_Tag#700" is too short and gives 0.
  std::string_view text(reinterpret_cast<char const*>(name.data()),
                        static_cast<std::size_t>(name.numDataBytes()));
  if (name.type() != StringBuffer::Ascii || !text.starts_with(Handler::mscszPrefix))
    return 0;
  text =
      text.substr(std::string_view(Handler::mscszPrefix).size(), Handler::mscnTagWidth);
  // The data may include a terminator, which must not count as one of the five characters.
  if (text.size() < Handler::mscnTagWidth || text.find('\0') != text.npos) return 0;
  return CodecSupport::takeInt(text).value_or(0);
}

}  // namespace

// --- The property

TiffPrivateTag::TiffPrivateTag(unsigned short tag, TiffDataType type)
    : TiffProperty(TiffFormatCodec::PrivateTagId), type_(type), tag_(tag) {
  name_ = CodecSupport::codecText(14175);
  description_ = CodecSupport::codecText(14176);
  usage_ = InformationUsage;
  level_ = OrdinaryLevel;
}

// Keeps bytes_ and numItems_ in step: bytes_ holds numItems_ times the item size. A count of 0 is
// accepted and empties the tag, after which copy() and write() answer false.
bool TiffPrivateTag::store(void const* items, unsigned int count, std::size_t size) {
  if (!items || size != itemBytes(type_)) return false;
  auto const* const first = static_cast<std::uint8_t const*>(items);
  bytes_.assign(first, first + count * size);
  numItems_ = count;
  return true;
}

// Copies the smaller of both counts. If the caller asks for more items than there are, the rest of
// the buffer stays as it was, so numItems() should be asked first.
bool TiffPrivateTag::copy(void* items, unsigned int count, std::size_t size) const {
  if (!items || size != itemBytes(type_) || bytes_.empty()) return false;
  std::memcpy(items, bytes_.data(), std::min(count, numItems_) * size);
  return true;
}

bool TiffPrivateTag::write(tiff* file) const {
  if (!isPrivate(tag_) || bytes_.empty()) return false;
  // TIFF_ANY finds the field whatever its type; fits() judges the type afterwards.
  TIFFField const* field = TIFFFindField(file, tag_, TIFF_ANY);
  if (!field) {
    // libtiff keeps the pointer to the name, so the array has to outlive this call.
    static char name[] = "PrivateTag";
    bool const isText = type_ == Ascii;
    // Texts are registered without a count and end at their NUL. Other types pass a count, and
    // TIFF_VARIABLE2 makes it one of 32 bits.
    short const count = isText ? TIFF_VARIABLE : TIFF_VARIABLE2;
    TIFFFieldInfo const info = {
        tag_,         count, count,   static_cast<TIFFDataType>(type_),
        FIELD_CUSTOM, 1,     !isText, name};
    TIFFMergeFieldInfo(file, &info, 1);
    // Asked again because the calls below need libtiff's own description, not the local one.
    field = TIFFFindField(file, tag_, TIFF_ANY);
  }
  if (!field || !fits(type_, field)) return false;

  if (TIFFFieldDataType(field) == TIFF_ASCII) {
    std::string text(bytes_.begin(), bytes_.end());
    // Cuts at the first NUL. Without one, find() gives npos and the minimum keeps the whole text.
    // The bytes "ab", NUL, NUL become "ab", and a field with a count gets 3.
    text.resize(std::min(text.find('\0'), text.size()));
    return TIFFFieldPassCount(field)
               ? TIFFSetField(file, tag_, static_cast<std::uint32_t>(text.size() + 1),
                              text.c_str()) == 1
               : TIFFSetField(file, tag_, text.c_str()) == 1;
  }
  if (TIFFFieldPassCount(field))
    return TIFFSetField(file, tag_, numItems_, bytes_.data()) == 1;
  // libtiff reads as many items as it expects.
  if (TIFFFieldWriteCount(field) != static_cast<int>(numItems_)) return false;
  if (tag_ == TIFFTAG_DOTRANGE) {
    // libtiff wants the two limits as separate arguments, not as a pointer to them.
    std::uint16_t range[2];
    std::memcpy(range, bytes_.data(), sizeof range);
    return TIFFSetField(file, tag_, range[0], range[1]) == 1;
  }
  return numItems_ == 1 ? setSingle(file, tag_, field, bytes_.data())
                        : TIFFSetField(file, tag_, bytes_.data()) == 1;
}

// --- Names and values

void TiffPrivateTagHandler::getPrivateTagName(unsigned short tag, StringBuffer& name) {
  // The size of the prefix includes its NUL, so 19 + 5 bytes hold even the longest number, 65535.
  // The format pads shorter ones with zeros, as numberIn() demands five digits.
  char text[sizeof mscszPrefix + mscnTagWidth];
  std::snprintf(text, sizeof text, mscszPrefixFormat, tag);
  name = Orvi::AsciiStringBuffer(text);
}

bool TiffPrivateTagHandler::isPrivateTag(StringBuffer const& name) {
  return numberIn(name) > 0;
}

unsigned short TiffPrivateTagHandler::tagId(StringBuffer const& name) {
  return static_cast<unsigned short>(std::max(numberIn(name), 0));
}

TiffPrivateTag* TiffPrivateTagHandler::getTag(StringBuffer const& path,
                                              StringBuffer const& name) {
  // The tag that is returned has its own copy of the bytes and doesn't depend on the open file.
  auto const file =
      TiffHandle::open(Orvi::FileSpecifier(path, Orvi::FileSpecifier::Path));
  return file ? getTag(file->get(), name) : nullptr;
}

TiffPrivateTag* TiffPrivateTagHandler::getTag(tiff* file, StringBuffer const& name) {
  std::uint16_t const tag = tagId(name);
  if (!file || !isPrivate(tag)) return nullptr;
  TIFFField const* const field = TIFFFindField(file, tag, TIFF_ANY);
  if (!field) return nullptr;

  TIFFTagValue value{field, 0, nullptr};
  int const readCount = TIFFFieldReadCount(field);
  if (TIFFFieldPassCount(field)) {
    // libtiff writes the count through a pointer whose width depends on the field: 32 bits for
    // TIFF_VARIABLE2, else 16. The count that wasn't passed stays 0, so the maximum below picks
    // the right one.
    std::uint16_t shortCount = 0;
    int const got = readCount == TIFF_VARIABLE2
                        ? TIFFGetField(file, tag, &value.count, &value.value)
                        : TIFFGetField(file, tag, &shortCount, &value.value);
    if (got != 1) return nullptr;
    value.count = std::max<std::uint32_t>(value.count, shortCount);
    return createTag(value);
  }
  if (TIFFFieldDataType(field) == TIFF_ASCII) {
    if (TIFFGetField(file, tag, &value.value) != 1 || !value.value) return nullptr;
    // The terminator counts as an item: "abc" gives 4.
    value.count = static_cast<std::uint32_t>(
        std::strlen(static_cast<char const*>(value.value)) + 1);
    return createTag(value);
  }
  // Negative codes such as TIFF_VARIABLE mean a varying number of items, which can't be learned
  // here without a count.
  if (readCount < 1) return nullptr;
  value.count = static_cast<std::uint32_t>(readCount);
  // What isn't a list comes by value.
  alignas(8) std::uint8_t items[8];
  bool const isRange = tag == TIFFTAG_DOTRANGE;
  int const got = isRange          ? TIFFGetField(file, tag, items, items + 2)
                  : readCount == 1 ? TIFFGetField(file, tag, items)
                                   : TIFFGetField(file, tag, &value.value);
  if (isRange || readCount == 1) value.value = items;
  return got == 1 ? createTag(value) : nullptr;
}

// Copies the items, so the value may point to memory of libtiff or to a local of the caller. The
// type is the field's own; fits() therefore only rejects fields whose items libtiff passes in
// another size.
TiffPrivateTag* TiffPrivateTagHandler::createTag(TIFFTagValue value) {
  int const type = TIFFFieldDataType(value.info);
  if (!value.value || itemBytes(type) == 0 || !fits(type, value.info)) return nullptr;
  auto tag = std::make_unique<TiffPrivateTag>(
      static_cast<unsigned short>(TIFFFieldTag(value.info)),
      static_cast<TiffPrivateTag::TiffDataType>(type));
  tag->store(value.value, value.count, itemBytes(type));
  return tag.release();
}

// --- The no-data value

std::optional<double> TiffVoidDataProperty::valueIn(tiff* file) {
  StringBuffer name;
  TiffPrivateTagHandler::getPrivateTagName(tag, name);
  std::unique_ptr<TiffPrivateTag> const found(TiffPrivateTagHandler::getTag(file, name));
  if (!found || found->dataType() != TiffPrivateTag::Ascii) return std::nullopt;
  // Works for a text without a terminator too, as the string adds its own.
  std::string text(found->numItems(), '\0');
  found->getValue(text.data(), found->numItems());
  // Elevation files also use words, which not every standard library reads.
  constexpr double infinity = std::numeric_limits<double>::infinity();
  constexpr double noNumber = std::numeric_limits<double>::quiet_NaN();
  constexpr std::pair<char const*, double> words[] = {
      {"nan", noNumber},
      {"-nan", noNumber},  // what C prints of most
      {"inf", infinity},
      {"-inf", -infinity},
      // So did C on Windows once. They begin like numbers.
      {"1.#QNAN", noNumber},
      {"-1.#QNAN", noNumber},
      {"-1.#IND", noNumber},
      {"1.#INF", infinity},
      {"-1.#INF", -infinity}};
  // Goes before the number parser, which could take "1.#QNAN" for 1. Only the beginning is
  // compared, in any case, so "NaN" and "Infinity" match as well.
  for (auto const& [word, value] : words)
    if (strncasecmp(text.c_str(), word, std::strlen(word)) == 0) return value;
  std::string_view rest = text;
  return CodecSupport::takeDouble(rest);
}

TiffVoidDataProperty::TiffVoidDataProperty() {
  name_ = CodecSupport::codecText(14219);
  description_ = CodecSupport::codecText(14220);
}

TiffVoidDataProperty::TiffVoidDataProperty(FormatCodecVoidDataProperty const& other,
                                           bool isUnsigned)
    : FormatCodecVoidDataProperty(other) {
  // A short of -1 stands for the sample 65535, which needs an int. Values that aren't shorts stay
  // as copied.
  short value = 0;
  if (!isUnsigned || !getValue(value)) return;
  setDataType(IntType);
  setValue(int{static_cast<unsigned short>(value)});
}

bool TiffVoidDataProperty::setDataType(DataType type) {
  return type != NoType && type != DoubleType &&
         FormatCodecVoidDataProperty::setDataType(type);
}

bool TiffVoidDataProperty::write(tiff* file) const {
  short asShort;
  int asInt;
  // Starts at 0 because the check of the text reads it even if the value was a whole number.
  float asFloat = 0;
  double value;
  if (getValue(asShort))
    value = asShort;
  else if (getValue(asInt))
    value = asInt;
  else if (getValue(asFloat))
    value = asFloat;
  else if (!getValue(value))
    return false;
  // Six decimals lose small floats: 1e-7 would become 0.000000 and read back as 0. Such a value
  // gets the shortest text that gives the same float again.
  std::string text = CodecSupport::formatFixed(value, 6);
  // With other digits it would mask no pixel. Whole numbers always come back.
  if (std::isfinite(value) && value == asFloat &&
      static_cast<float>(CodecSupport::doubleOf(text)) != asFloat) {
    char shortest[32];
    // to_chars() writes no terminator, so its end pointer sets the length.
    text.assign(shortest, std::to_chars(shortest, std::end(shortest), asFloat).ptr);
  }
  TiffPrivateTag noData(tag, TiffPrivateTag::Ascii);
  // The count includes the terminator.
  noData.setValue(text.c_str(), static_cast<unsigned int>(text.size() + 1));
  return noData.write(file);
}
