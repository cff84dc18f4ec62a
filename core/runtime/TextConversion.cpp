/*
 * Converts text between encodings one character at a time: Reader decodes a code point from the
 * source, append encodes it for the target. The result gathers in a separate string and reaches
 * the target only when the whole text was good, so a failure changes nothing. Bytes that aren't
 * UTF-8 can be carried through wide text and back on request.
 */
#include "core/runtime/TextConversion.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>

namespace Orvi {
namespace {

// Leaves out the surrogates, 0xD800 to 0xDFFF, and all beyond Unicode's last code point.
bool isCharacter(char32_t value) {
  return value < 0xD800 || (value >= 0xE000 && value <= 0x10FFFF);
}

// A byte that isn't UTF-8 travels as a lone surrogate, which no text can hold.
constexpr char32_t firstStray = 0xDC00;

// Byte 0xE9 travels as 0xDCE9. Bytes below 0x80 are always characters, so the range starts at
// 0x80.
bool isStrayByte(char32_t value) {
  return value >= firstStray + 0x80 && value <= firstStray + 0xFF;
}

/// Reads characters one after the other; nothing once a unit is damaged or cut off.
class Reader {
 public:
  Reader(StringBuffer const& text, StrayBytes strayBytes)
      : next_(text.data()),
        end_(next_ + text.numDataBytes()),
        type_(text.type()),
        keepsStrayBytes_(strayBytes == StrayBytes::Kept) {}

  bool atEnd() const { return next_ == end_; }

  // Call only when not atEnd: the UTF-8 path takes its first byte unchecked.
  std::optional<char32_t> read() {
    switch (type_) {
      case StringBuffer::Utf16:
        return readUtf16();
      case StringBuffer::Wide:
        return readUtf32();
      default:
        break;
    }
    unsigned char const* const start = next_;
    auto const character = readUtf8();
    if (character || !keepsStrayBytes_) return character;
    // Goes back to just after the first byte, as readUtf8 may have consumed more; the following
    // bytes get their own chance to start a character.
    next_ = start + 1;
    return firstStray + *start;
  }

 private:
  std::optional<char32_t> unit(int numBytes) {
    if (end_ - next_ < numBytes) return std::nullopt;
    char32_t value = 0;
    // Lowest byte first, whatever the machine: 41 00 gives 0x41.
    for (int i = 0; i < numBytes; ++i) value |= char32_t(*next_++) << (8 * i);
    return value;
  }

  std::optional<char32_t> readUtf8() {
    // The least character of each length: a smaller one is an overlong form.
    static constexpr char32_t least[] = {0, 0x80, 0x800, 0x10000};
    unsigned const first = *next_++;
    if (first < 0x80) return first;
    // The bytes that follow the first: E2 has 2, and the mask 0x0F leaves 2 of it. With 82 and AC
    // that makes 0x20AC.
    int const more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC0 || first >= 0xF8 || end_ - next_ < more) return std::nullopt;
    char32_t value = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
      if ((*next_ & 0xC0) != 0x80) return std::nullopt;
      value = value << 6 | (*next_++ & 0x3F);
    }
    if (value < least[more] || !isCharacter(value)) return std::nullopt;
    return value;
  }

  std::optional<char32_t> readUtf16() {
    auto const first = unit(2);
    if (!first || isCharacter(*first)) return first;
    auto const second = unit(2);
    // Refuses a pair that starts with its second half, is cut off or goes on with something else.
    // D83D and DE00 pass and give 0x1F600.
    if (*first >= 0xDC00 || !second || *second < 0xDC00 || *second >= 0xE000)
      return std::nullopt;
    return 0x10000 + ((*first - 0xD800) << 10) + (*second - 0xDC00);
  }

  std::optional<char32_t> readUtf32() {
    auto const value = unit(4);
    if (!value) return value;
    bool const isTaken = isCharacter(*value) || (keepsStrayBytes_ && isStrayByte(*value));
    return isTaken ? value : std::nullopt;
  }

  unsigned char const* next_;
  unsigned char const* end_;
  StringBuffer::CharacterType type_;
  bool keepsStrayBytes_;
};

bool isAscii(StringBuffer const& text) {
  return (text.type() == StringBuffer::Ascii || text.type() == StringBuffer::Utf8) &&
         std::all_of(text.data(), text.data() + text.numDataBytes(),
                     [](unsigned char byte) { return byte < 0x80; });
}

void appendUnit(std::string& bytes, char32_t value, int numBytes) {
  for (int i = 0; i < numBytes; ++i) bytes += static_cast<char>(value >> (8 * i));
}

void append(std::string& bytes, char32_t value, StringBuffer::CharacterType type) {
  if (type == StringBuffer::Wide) {
    appendUnit(bytes, value, 4);
  } else if (type == StringBuffer::Utf16) {
    if (value >= 0x10000) {
      appendUnit(bytes, 0xD800 + ((value - 0x10000) >> 10), 2);
      // Same low ten bits as after subtracting 0x10000, which is a multiple of 0x400.
      value = 0xDC00 + (value & 0x3FF);
    }
    appendUnit(bytes, value, 2);
  } else if (value < 0x80 || isStrayByte(value)) {
    // The cast keeps the low byte, so a stray 0xDCE9 becomes the byte E9 again.
    bytes += static_cast<char>(value);
  } else {
    int const more = value < 0x800 ? 1 : value < 0x10000 ? 2 : 3;
    // The shift makes C0, E0 or F0 for 1, 2 or 3 further bytes; the cast drops the bits above.
    // 0x20AC starts with E2.
    bytes += static_cast<char>((0xF0 << (3 - more)) | (value >> (6 * more)));
    for (int i = more - 1; i >= 0; --i)
      bytes += static_cast<char>(0x80 | ((value >> (6 * i)) & 0x3F));
  }
}

}  // namespace

bool convertText(StringBuffer const& from, StringBuffer& to,
                 StringBuffer::CharacterType toType, StrayBytes strayBytes) {
  // Text in this type is neither decoded nor made here, but passed on as it is.
  if (from.type() == StringBuffer::MultiByte || toType == StringBuffer::MultiByte) {
    to.set(from);
    return true;
  }
  // So the result is labelled Utf8, and characters beyond ASCII are kept.
  if (toType == StringBuffer::Ascii) toType = StringBuffer::Utf8;
  std::string bytes;
  // Each byte becomes the lowest of four; resize has zeroed the others.
  if (toType == StringBuffer::Wide && isAscii(from)) {
    // Every property that is made has two such texts.
    bytes.resize(4 * static_cast<std::size_t>(from.numDataBytes()));
    unsigned char const* const ascii = from.data();
    for (std::size_t i = 0; i < bytes.size(); i += 4)
      bytes[i] = static_cast<char>(ascii[i / 4]);
  } else {
    for (Reader reader(from, strayBytes); !reader.atEnd();) {
      auto const character = reader.read();
      if (!character) return false;
      append(bytes, *character, toType);
    }
  }
  // The buffer's length is an int, and wide text can take four times the room of its source.
  if (bytes.size() > static_cast<std::size_t>(std::numeric_limits<int>::max()))
    return false;
  to.set(static_cast<int>(bytes.size()),
         reinterpret_cast<unsigned char const*>(bytes.data()), toType);
  return true;
}

}  // namespace Orvi
