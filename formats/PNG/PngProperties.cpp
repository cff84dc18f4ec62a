/*
 * Converts between PNG's ancillary chunks and the properties that clients see and change. The
 * constructors that take libpng's structures start from a property without file data and overwrite
 * it with what the chunk holds, so a missing chunk leaves the defaults. The write methods go the
 * other way and may skip, without an error, values that don't suit the chunk. Several of them read
 * the header or palette back from the info structure, so these must be set before the properties
 * are written. Samples are scaled by PngHeader on reading and by small helpers here on writing.
 */
#include "formats/PNG/PngProperties.h"

#include <png.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <initializer_list>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "core/model/RgbColor.h"
#include "formats/common/text/AsciiText.h"
#include "formats/PNG/PngHeader.h"
#include "formats/PNG/PngLocal.h"

using CodecSupport::PropertyFacts;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecTransparency;
using Orvi::StringBuffer;

namespace {

using Property = Orvi::FormatCodecPropertyInterface;
using Members = Orvi::FormatCodecInclusivePropertySetInterface;
using Choices = Orvi::FormatCodecExclusivePropertySetInterface;
using Alphas = std::array<unsigned char, 256>;

constexpr double largestDouble = std::numeric_limits<double>::max();
constexpr int largestInt = std::numeric_limits<int>::max();

PropertyFacts named(unsigned int nameText, int usage = Property::InformationUsage) {
  return CodecSupport::named(nameText, usage);
}

PropertyFacts named(PngFormatCodec::PngIdentifier identifier) {
  return named(PngLocal::nameText(identifier));
}

PropertyFacts contextSensitive(PropertyFacts facts) {
  facts.isContextSensitive = true;
  return facts;
}

// --- Sets

void appendChoices(Choices& set, std::initializer_list<unsigned int> nameTexts) {
  for (unsigned int const name : nameTexts) {
    // The description of a text has the number after its name: 11159 goes with 11160.
    PngVoidProperty choice(name, name + 1);
    set.appendProperty(&choice);
  }
}

// The selected index is libpng's unit code itself, so the choices must be listed in the order of
// those codes.
PngEnumProperty unitMember(unsigned int name, std::initializer_list<unsigned int> choices,
                           int selected) {
  PngEnumProperty unit(static_cast<int>(choices.size()), name, name + 1);
  appendChoices(unit, choices);
  unit.setSelectedIndex(selected);
  return unit;
}

template <typename Number>
void setNumber(Members& set, int index, Number number, unsigned int name) {
  // The number is a copy, so it can be given its names here; the set gets a pointer that is good
  // only during the call.
  number.setStrings(name, name + 1);
  set.setProperty(index, &number);
}

/// Null when there is none, or a client has put something else there.
template <typename Kind>
Kind const* memberOf(Members const& set, int index) {
  if (index < 0 || index >= set.getNumProperties()) return nullptr;
  return dynamic_cast<Kind const*>(set.getProperty(index));
}

/// Scale and offset have their unit behind their two numbers.
constexpr int unitIndex = 2;

int selectedUnit(Members const& set) {
  auto const* const unit = memberOf<Choices>(set, unitIndex);
  // Code 0 is the unknown unit of a scale and the pixel of an offset, so a missing member falls
  // back to these.
  return unit ? unit->getSelectedIndex() : 0;
}

// --- Samples

/// A grey of the rows, from 0 to 255, as the file stores it.
png_uint_16 storedGray(int level, int bitDepth) {
  // The depth must be at most 8, as the shift would be negative beyond. 204 at 4 bits becomes 204
  // >> 4 = 12, which PngHeader::delivered turns into 204 again.
  return static_cast<png_uint_16>(level >> (8 - bitDepth));
}

int grayOfBit(bool isSet) { return isSet ? 0 : 255; }

png_color_16 storedColor(unsigned char const* rgb) {
  return {.index = 0, .red = rgb[0], .green = rgb[1], .blue = rgb[2], .gray = 0};
}

Orvi::RgbColor deliveredColor(png_color_16 const& color, PngHeader const& header) {
  return {header.delivered(color.red), header.delivered(color.green),
          header.delivered(color.blue)};
}

// --- Transparency

FormatCodecTransparency::Model transparencyModel(int colorType) {
  // A PNG without an alpha channel can have one transparent grey, one transparent colour or alphas
  // by palette entry; the types with a channel end in the default.
  switch (colorType) {
    case PNG_COLOR_TYPE_GRAY:
      return FormatCodecTransparency::GrayAlphas;
    case PNG_COLOR_TYPE_RGB:
      return FormatCodecTransparency::KeyColors;
    case PNG_COLOR_TYPE_PALETTE:
      return FormatCodecTransparency::PaletteAlphas;
    default:
      return FormatCodecTransparency::AlphaChannel;
  }
}

PropertyFacts transparencyFacts() {
  return contextSensitive(named(PngLocal::TransparencyText));
}

std::optional<png_color_16> grayKey(FormatCodecTransparency const& given, int bitDepth) {
  bool const isBitonal = bitDepth == 1;
  Alphas alphas;
  if (!given.getGrayAlphas(alphas.data()) &&
      !(isBitonal && given.getPaletteAlphas(alphas.data())))
    return std::nullopt;
  // The chunk names one wholly transparent grey, so the first alpha of 0 is taken and partial
  // alphas are lost. Without a 0 the search ends at 256, which the next test refuses.
  auto const index = static_cast<int>(std::ranges::find(alphas, 0) - alphas.begin());
  if (index >= (isBitonal ? 2 : 256)) return std::nullopt;
  png_color_16 key{};
  // For a bitonal image the index is a bit of the rows: 1 is black, so grey 0 and stored sample 0.
  key.gray = storedGray(isBitonal ? grayOfBit(index) : index, bitDepth);
  return key;
}

// The chunk has room for one colour, so the first key is used and any others are dropped.
std::optional<png_color_16> colorKey(FormatCodecTransparency const& given) {
  std::vector<unsigned char> keys(std::size_t{3} * given.numKeyColors());
  if (!given.getKeyColors(keys.data())) return std::nullopt;
  return storedColor(keys.data());
}

// --- Density

constexpr double centimetresPerMetre = 100;
constexpr double inchesPerMetre = 39.37;

/// Makes a ratio one of numbers that lose little when they are rounded.
void enlargeRatio(double& x, double& y) {
  // 1.5 to 1 would round to 2 to 1; enlarged three times it is 1500 to 1000. The second test keeps
  // the larger number within the 31 bits of the chunk. Both numbers must be positive.
  while (std::min(x, y) < 1000 && std::max(x, y) * 10 <= PNG_UINT_31_MAX) {
    x *= 10;
    y *= 10;
  }
}

// --- Compression

struct CompressionChoice {
  int level;
  unsigned int nameText;
};
constexpr CompressionChoice compressionChoices[] = {
    {0, 11175}, {1, 11177}, {3, 11179}, {6, 11181}, {9, 11183}};

unsigned int compressionText(int level) {
  for (CompressionChoice const& choice : compressionChoices)
    if (choice.level == level) return choice.nameText;
  // The recursion ends only if the default level is in the table, so it must stay there.
  return compressionText(PngCompression::defaultLevel);
}

// --- Texts

PngText::Keyword known(PngText::Keyword keyword) {
  return PngText::getString(keyword) ? keyword : PngText::Title;
}

/// libpng fails for keywords without any. It writes Latin-1.
bool isVisible(char letter) {
  auto const code = static_cast<unsigned char>(letter);
  // Leaves out the space, the control codes and the no-break space, 0xA0.
  return (code > ' ' && code < 0x7F) || code > 0xA0;
}

/// Profiles among others: programs would turn a copy by them that is turned already.
bool canTellOrientation(std::string_view keyword) {
  constexpr std::string_view signs[] = {"profile", "exif", "xmp", "orientation"};
  return std::ranges::any_of(signs, [&](std::string_view sign) {
    // Tried at every position, so "Raw profile type exif" is caught at its second word.
    for (std::size_t i = 0; i < keyword.size(); ++i)
      if (CodecSupport::startsWithIgnoringCase(keyword.substr(i), sign)) return true;
    return false;
  });
}

PngFormatCodec::PngIdentifier identifierOf(PngText::Keyword keyword) {
  if (known(keyword) == PngText::Title) return PngFormatCodec::TitleText;
  return PngFormatCodec::PngIdentifier(PngFormatCodec::AuthorText +
                                       (keyword - PngText::Author));
}

}  // namespace

// writeBefore_ is set for the three whose chunks PNG requires ahead of the palette.
PngCustomProperty::PngCustomProperty(PngFormatCodec::PngIdentifier pngId)
    : pngId_(pngId),
      writeBefore_(pngId == PngFormatCodec::Gamma || pngId == PngFormatCodec::SRGB ||
                   pngId == PngFormatCodec::GraySignificantBits) {}

PngVoidProperty::PngVoidProperty(unsigned int name, unsigned int description)
    : CodecProperty({name, description, CorrelationUsage}) {
  dataType_ = NoValue;
}

PngEnumProperty::PngEnumProperty(int count, unsigned int name, unsigned int description)
    : CodecProperty({name, description, InformationUsage}, count) {}

PngDoubleProperty::PngDoubleProperty(double minimum, double maximum, double defaultValue)
    : CodecProperty({.usage = InformationUsage}, minimum, maximum, defaultValue) {}

void PngDoubleProperty::setStrings(unsigned int name, unsigned int description) {
  name_ = CodecSupport::codecText(name);
  description_ = CodecSupport::codecText(description);
}

PngIntegerProperty::PngIntegerProperty(int minimum, int maximum, int defaultValue)
    : CodecProperty({.usage = InformationUsage}, minimum, maximum, defaultValue) {}

void PngIntegerProperty::setStrings(unsigned int name, unsigned int description) {
  name_ = CodecSupport::codecText(name);
  description_ = CodecSupport::codecText(description);
}

// A level that has no text of its own goes by the default's name but keeps its own number.
PngCompressionType::PngCompressionType(int level)
    : CodecProperty(named(compressionText(level), CompressionUsage)), zlibLevel_(level) {
  dataType_ = NoValue;
}

PngTransparency::PngTransparency(int colorType)
    : CodecProperty(transparencyFacts(), transparencyModel(colorType)) {}

PngTransparency::PngTransparency(FormatCodecTransparency const& other)
    : CodecProperty(transparencyFacts(), other) {}

// Without a tRNS chunk the model of an alpha channel is chosen, whatever the colour type.
PngTransparency::PngTransparency(png_structp png, png_infop info)
    : PngTransparency(png_get_valid(png, info, PNG_INFO_tRNS)
                          ? png_get_color_type(png, info)
                          : PNG_COLOR_TYPE_RGB_ALPHA) {
  png_bytep stored = nullptr;
  int count = 0;
  png_color_16p key = nullptr;
  if (!png_get_tRNS(png, info, &stored, &count, &key)) return;
  PngHeader const header(png, info);
  Alphas alphas;
  // Palette entries that the chunk doesn't reach are opaque, as the standard has it.
  alphas.fill(255);
  if (header.colorType == PNG_COLOR_TYPE_PALETTE) {
    // In a 1-bit file whose first entry is black, delivered swaps the two indexes, and the alphas
    // follow: that of entry 0 goes to place 1.
    for (int i = 0; i < count; ++i) alphas[header.delivered(i)] = stored[i];
    setPaletteAlphas(alphas.data());
  } else if (header.colorType == PNG_COLOR_TYPE_GRAY) {
    // Of a 16-bit key the high byte remains, so 0x1234 makes level 0x12 transparent.
    alphas[header.delivered(key->gray)] = 0;
    setGrayAlphas(alphas.data());
  } else {
    Orvi::RgbColor const color = deliveredColor(*key, header);
    unsigned char const rgb[] = {color.byte(0), color.byte(1), color.byte(2)};
    setKeyColors(1, rgb);
  }
}

void PngTransparency::write(png_structp png, png_infop info) const {
  PngHeader const header(png, info);
  if (header.colorType == PNG_COLOR_TYPE_PALETTE) {
    png_colorp palette = nullptr;
    int count = 0;
    Alphas alphas;
    // The chunk gets as many alphas as the palette has entries, so nothing is written unless the
    // palette is set.
    if (png_get_PLTE(png, info, &palette, &count) && getPaletteAlphas(alphas.data()))
      png_set_tRNS(png, info, alphas.data(), count, nullptr);
    return;
  }
  std::optional<png_color_16> key;
  if (header.colorType == PNG_COLOR_TYPE_GRAY) key = grayKey(*this, header.bitDepth);
  if (header.colorType == PNG_COLOR_TYPE_RGB) key = colorKey(*this);
  // The key stays empty for types with an alpha channel, which may not have this chunk.
  if (key) png_set_tRNS(png, info, nullptr, 1, &*key);
}

PngDensity::PngDensity()
    : CodecProperty(named(PngLocal::DensityText), 1.0, 1.0, PerCentimetre) {}

PngDensity::PngDensity(png_structp png, png_infop info) : PngDensity() {
  png_uint_32 x = 0, y = 0;
  int unit = 0;
  if (!png_get_pHYs(png, info, &x, &y, &unit)) return;
  // 11811 per metre becomes 118.11 per centimetre. A chunk without a unit gives just the ratio of
  // the two numbers.
  bool const isPerMetre = unit == PNG_RESOLUTION_METER;
  units_ = isPerMetre ? PerCentimetre : AspectRatio;
  x_ = isPerMetre ? x / centimetresPerMetre : x;
  y_ = isPerMetre ? y / centimetresPerMetre : y;
}

int PngDensity::getCapabilty() const { return 3; }

void PngDensity::write(png_structp png, png_infop info) const {
  // Written this way, the tests also refuse NaN.
  if (!(x_ > 0) || !(y_ > 0)) return;
  bool const isPerMetre = units_ == PerInch || units_ == PerCentimetre;
  double x = x_, y = y_;
  if (isPerMetre) {
    // 300 per inch becomes 300 * 39.37 = 11811 per metre.
    double const factor = units_ == PerInch ? inchesPerMetre : centimetresPerMetre;
    x *= factor;
    y *= factor;
  } else {
    enlargeRatio(x, y);
  }
  x = std::round(x);
  y = std::round(y);
  // The chunk holds whole numbers of 31 bits, and 0 would be no density, so values outside that
  // range give no chunk.
  if (std::min(x, y) < 1 || std::max(x, y) > PNG_UINT_31_MAX) return;
  png_set_pHYs(png, info, static_cast<png_uint_32>(x), static_cast<png_uint_32>(y),
               isPerMetre ? PNG_RESOLUTION_METER : PNG_RESOLUTION_UNKNOWN);
}

PngBackground::PngBackground()
    : CodecProperty(contextSensitive(named(PngLocal::BackgroundText)), BackgroundColor) {}

PngBackground::PngBackground(png_structp png, png_infop info) : PngBackground() {
  png_color_16p stored = nullptr;
  if (!png_get_bKGD(png, info, &stored)) return;
  PngHeader const header(png, info);
  // Types with an alpha channel match none of the branches and keep the default colour.
  if (header.colorType == PNG_COLOR_TYPE_GRAY) {
    color_.pixelType = header.bitDepth == 1 ? DataModelAttributes::PixelBitonal
                                            : DataModelAttributes::PixelGray;
    color_.set(header.delivered(stored->gray));
  } else if (header.colorType == PNG_COLOR_TYPE_RGB) {
    color_.pixelType = DataModelAttributes::PixelRgb;
    color_.set(deliveredColor(*stored, header));
  } else if (header.colorType == PNG_COLOR_TYPE_PALETTE) {
    color_.pixelType = DataModelAttributes::PixelPalette;
    color_.set(header.delivered(stored->index));
  }
}

void PngBackground::write(png_structp png, png_infop info) const {
  PngHeader const header(png, info);
  // The colour is written when its pixel type suits the colour type of the file; it isn't
  // converted.
  auto const isCase = [&](int colorType, DataModelAttributes::PixelType pixelType) {
    return header.colorType == colorType && color_.pixelType == pixelType;
  };
  png_color_16 stored{};
  // Undoes what the constructor did: the value 1 is black, so the stored grey is 0.
  if (isCase(PNG_COLOR_TYPE_GRAY, DataModelAttributes::PixelBitonal))
    stored.gray = storedGray(grayOfBit(color_.value[0]), header.bitDepth);
  else if (isCase(PNG_COLOR_TYPE_GRAY, DataModelAttributes::PixelGray))
    stored.gray = storedGray(color_.value[0], header.bitDepth);
  else if (isCase(PNG_COLOR_TYPE_RGB, DataModelAttributes::PixelRgb))
    stored = storedColor(color_.value);
  else if (isCase(PNG_COLOR_TYPE_PALETTE, DataModelAttributes::PixelPalette))
    stored.index = color_.value[0];
  else
    return;
  png_set_bKGD(png, info, &stored);
}

PngCompression::PngCompression(int level)
    : CodecProperty(named(11173, CompressionUsage)) {
  identifier_ = CompressionProperty;
  // The members come first, since selectCompression searches them. Then the default is selected to
  // learn its index, and last the wanted level; one that isn't offered, such as 4, leaves the
  // default selected.
  for (CompressionChoice const& choice : compressionChoices) {
    PngCompressionType member(choice.level);
    appendProperty(&member);
  }
  selectCompression(defaultLevel);
  defaultIndex_ = selectedIndex_;
  selectCompression(level);
}

bool PngCompression::selectCompression(int level) {
  for (int i = 0; i < getNumProperties(); ++i)
    if (getCompressionType(i) == level) {
      selectedIndex_ = i;
      return true;
    }
  return false;
}

// A bad index or a member of another kind counts as the default level.
int PngCompression::getCompressionType(int index) const {
  auto const* const member = memberOf<PngCompressionType>(*this, index);
  return member ? member->type() : defaultLevel;
}

void PngCompression::write(png_structp png, png_infop) const {
  png_set_compression_level(png, getCompressionType(selectedIndex_));
}

PngGamma::PngGamma()
    : CodecProperty(contextSensitive(named(PngFormatCodec::Gamma)), 1e-7, largestDouble,
                    0.45455),
      PngCustomProperty(PngFormatCodec::Gamma) {}

PngGamma::PngGamma(png_structp png, png_infop info) : PngGamma() {
  // Divided here: libpng multiplies by 0.00001, which is not quite the same.
  png_fixed_point stored = 0;
  // A stored 45455 is divided by 100000 and gives 0.45455.
  if (png_get_gAMA_fixed(png, info, &stored)) value_ = stored / double{PNG_FP_1};
}

void PngGamma::write(png_structp png, png_infop info) const {
  png_set_gAMA(png, info, value_);
}

PngScale::PngScale()
    : CodecProperty(named(PngFormatCodec::Scale), unitIndex + 1),
      PngCustomProperty(PngFormatCodec::Scale) {
  setMembers(1, 1, PNG_SCALE_UNKNOWN);
}

// The chunk holds its numbers as text. libpng would read them by the host's locale, and
// write five digits of them.
PngScale::PngScale(png_structp png, png_infop info) : PngScale() {
  int unit = 0;
  char* width = nullptr;
  char* height = nullptr;
  if (png_get_sCAL_s(png, info, &unit, &width, &height))
    setMembers(CodecSupport::doubleOf(width), CodecSupport::doubleOf(height), unit);
}

void PngScale::setMembers(double width, double height, int unit) {
  constexpr double smallest = 1e-6;
  setNumber(*this, 0, PngDoubleProperty(smallest, largestDouble, width), 11113);
  setNumber(*this, 1, PngDoubleProperty(smallest, largestDouble, height), 11115);
  PngEnumProperty member = unitMember(11121, {11171, 11117, 11119}, unit);
  setProperty(unitIndex, &member);
}

void PngScale::write(png_structp png, png_infop info) const {
  int const unit = selectedUnit(*this);
  // libpng raises an error for other units, so an unknown one isn't written.
  if (unit != PNG_SCALE_METER && unit != PNG_SCALE_RADIAN) return;
  char sizes[2][32] = {};
  for (int i = 0; i < 2; ++i) {
    auto const* const member = memberOf<Orvi::FormatCodecDoubleProperty>(*this, i);
    double size = 0;
    if (!member || !member->getValue(size) || !(size > 0)) return;
    // to_chars ignores the locale and writes the shortest text that reads back as the same number.
    // It adds no terminator; the zeroed array, filled at most to one short of its end, supplies
    // it.
    std::to_chars(sizes[i], std::end(sizes[i]) - 1, size);
  }
  png_set_sCAL_s(png, info, unit, sizes[0], sizes[1]);
}

PngPageOffset::PngPageOffset()
    : CodecProperty(named(PngFormatCodec::PageOffset), unitIndex + 1),
      PngCustomProperty(PngFormatCodec::PageOffset) {
  setMembers(0, 0, PNG_OFFSET_PIXEL);
}

PngPageOffset::PngPageOffset(png_structp png, png_infop info) : PngPageOffset() {
  png_int_32 x = 0, y = 0;
  int unit = 0;
  // Unit codes beyond the known ones have no choice to select and are read as pixels.
  if (png_get_oFFs(png, info, &x, &y, &unit))
    setMembers(x, y, unit < PNG_OFFSET_LAST ? unit : PNG_OFFSET_PIXEL);
}

void PngPageOffset::setMembers(int x, int y, int unit) {
  setNumber(*this, 0, PngIntegerProperty(0, largestInt, x), 11125);
  setNumber(*this, 1, PngIntegerProperty(0, largestInt, y), 11127);
  PngEnumProperty member = unitMember(11129, {11131, 11133}, unit);
  setProperty(unitIndex, &member);
}

void PngPageOffset::write(png_structp png, png_infop info) const {
  auto const* const x = memberOf<Orvi::FormatCodecIntProperty>(*this, 0);
  auto const* const y = memberOf<Orvi::FormatCodecIntProperty>(*this, 1);
  if (!x || !y) return;
  bool const isLength = selectedUnit(*this) == PNG_OFFSET_MICROMETER;
  png_set_oFFs(png, info, x->getValue(), y->getValue(),
               isLength ? PNG_OFFSET_MICROMETER : PNG_OFFSET_PIXEL);
}

PngSRGB::PngSRGB()
    : CodecProperty(contextSensitive(named(PngFormatCodec::SRGB))),
      PngCustomProperty(PngFormatCodec::SRGB) {
  appendChoices(*this, {11159, 11161, 11163, 11165});
}

PngSRGB::PngSRGB(png_structp png, png_infop info) : PngSRGB() {
  int intent = 0;
  if (png_get_sRGB(png, info, &intent)) PngSRGB::setSelectedIndex(intent);
}

void PngSRGB::setSelectedIndex(int index) {
  CodecProperty::setSelectedIndex(index);
  // An index outside the four intents leaves the last good one for write, even though the base
  // class has been told of it.
  if (index >= 0 && index < PNG_sRGB_INTENT_LAST) intent_ = index;
}

void PngSRGB::write(png_structp png, png_infop info) const {
  // Sets gAMA and cHRM as well, to the values of sRGB, and so replaces a gamma that was set
  // before.
  png_set_sRGB_gAMA_and_cHRM(png, info, intent_);
}

PngHistogram::PngHistogram()
    : CodecProperty(contextSensitive(named(PngFormatCodec::Histogram))),
      PngCustomProperty(PngFormatCodec::Histogram) {}

PngGraySignificantBits::PngGraySignificantBits(int bits)
    : CodecProperty(contextSensitive(named(PngFormatCodec::GraySignificantBits)), 0, 16,
                    bits),
      PngCustomProperty(PngFormatCodec::GraySignificantBits) {}

PngGraySignificantBits::PngGraySignificantBits(png_structp png, png_infop info)
    : PngGraySignificantBits(0) {
  png_color_8p stored = nullptr;
  // A file without the chunk gives its depth when that is below 8, and 0 otherwise.
  if (png_get_sBIT(png, info, &stored))
    value_ = stored->gray;
  else if (int const bitDepth = png_get_bit_depth(png, info); bitDepth < 8)
    value_ = bitDepth;
}

void PngGraySignificantBits::write(png_structp png, png_infop info) const {
  // The constructor above also reports 2 and 4 for files of these depths without a chunk, and they
  // are written without one.
  if (value_ == 2 || value_ == 4) return;
  png_color_8 stored{};
  stored.gray = static_cast<png_byte>(value_);
  png_set_sBIT(png, info, &stored);
}

// An unknown keyword becomes the title in both the identifier and keyword_, so the two stay in
// step.
PngText::PngText(Keyword keyword, StringBuffer const& text, int maximumBytes)
    : CodecProperty(named(identifierOf(keyword)), text, maximumBytes),
      PngCustomProperty(identifierOf(keyword)),
      keyword_(known(keyword)) {}

char const* PngText::getString(Keyword keyword) {
  return keyword >= Title && keyword <= Comment ? mcpKeywords[keyword] : nullptr;
}

void PngText::setFileKeyword(std::string_view keyword) {
  if (std::ranges::any_of(keyword, isVisible) && !canTellOrientation(keyword))
    fileKeyword_ = keyword;
}

bool PngText::setValue(StringBuffer const& text) {
  // New text no longer belongs to the entry of the file, so its keyword goes; setting the same
  // text again keeps it.
  if (!CodecSupport::sameText(text, value_)) fileKeyword_.clear();
  return CodecProperty::setValue(text);
}

bool PngText::convertToLatin1() {
  if (value_.type() == StringBuffer::Ascii) return true;
  std::wstring const wide = value_.toWide();
  // An empty result from a text that isn't empty means that the conversion failed.
  bool const isInvalid = wide.empty() && !value_.isZero();
  // Latin-1 ends at 0xFF: U+00E9 fits, but U+20AC makes the call fail with the value untouched.
  if (isInvalid || std::ranges::any_of(wide, [](wchar_t c) { return c > 0xFF; }))
    return false;
  value_ = Orvi::AsciiStringBuffer(std::string(wide.begin(), wide.end()).c_str());
  return true;
}

void PngText::write(png_structp png, png_infop info) const {
  // Wide text is passed over in silence, so convertToLatin1 has to succeed first.
  if (value_.type() != StringBuffer::Ascii) return;
  png_text entry{};
  entry.compression = PNG_TEXT_COMPRESSION_zTXt;
  // libpng only copies them.
  entry.key = const_cast<char*>(fileKeyword_.empty() ? getString(keyword_)
                                                     : fileKeyword_.c_str());
  entry.text = reinterpret_cast<char*>(const_cast<unsigned char*>(value_.data()));
  png_set_text(png, info, &entry, 1);
}

PngInterlacing::PngInterlacing(bool isInterlaced)
    : CodecProperty(contextSensitive(named(PngFormatCodec::Interlacing)), isInterlaced),
      PngCustomProperty(PngFormatCodec::Interlacing) {}

void PngInterlacing::write(png_structp png, png_infop info) const {
  if (!value_) return;
  PngHeader const header(png, info);
  // Sets the header again with its own values and Adam7 added, so it must have been set before and
  // not yet be written.
  png_set_IHDR(png, info, header.width, header.height, header.bitDepth, header.colorType,
               PNG_INTERLACE_ADAM7, PNG_COMPRESSION_TYPE_BASE, PNG_FILTER_TYPE_BASE);
}
