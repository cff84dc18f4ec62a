#include "core/base/StringBuffer.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <type_traits>

#include "core/runtime/TextConversion.h"

namespace Orvi {
namespace {

/// Bytes of the units before the terminator.
template <typename Unit>
std::size_t textBytes(unsigned char const* text) {
  std::size_t bytes = 0;
  Unit unit;
  while (std::memcpy(&unit, text + bytes, sizeof unit), unit != 0) bytes += sizeof unit;
  return bytes;
}

/// The characters before the first terminator, in another encoding.
template <typename Char>
std::basic_string<Char> charactersOf(StringBuffer const& text,
                                     StringBuffer::CharacterType type) {
  if (text.type() == StringBuffer::MultiByte)
    return charactersOf<Char>(
        StringBuffer(text.numDataBytes(), text.data(), StringBuffer::Utf8), type);
  StringBuffer converted;
  if (!convertText(text, converted, type, StrayBytes::Kept)) return {};
  std::basic_string<Char> characters(converted.numDataBytes() / sizeof(Char), Char());
  if (!characters.empty())
    std::memcpy(characters.data(), converted.data(), characters.size() * sizeof(Char));
  characters.resize(std::min(characters.find(Char()), characters.size()));
  return characters;
}

template <typename Char>
StringBuffer terminated(std::basic_string_view<Char> text,
                        StringBuffer::CharacterType type) {
  StringBuffer result(static_cast<int>((text.size() + 1) * sizeof(Char)), type);
  if (result.data() && !text.empty())
    std::memcpy(const_cast<unsigned char*>(result.data()), text.data(),
                text.size() * sizeof(Char));
  return result;
}

}  // namespace

StringBuffer::StringBuffer() = default;

StringBuffer::StringBuffer(int numBytes, CharacterType type) {
  StringBuffer::set(numBytes, nullptr, type);
}

StringBuffer::StringBuffer(int numBytes, unsigned char const* data, CharacterType type) {
  StringBuffer::set(numBytes, data, type);
}

StringBuffer::StringBuffer(StringBuffer const& other) { StringBuffer::set(other); }

StringBuffer::StringBuffer(wchar_t const* text)
    : StringBuffer(fromWide(text ? std::wstring_view(text) : std::wstring_view())) {}

StringBuffer::~StringBuffer() = default;

unsigned char const* StringBuffer::data() const { return data_.get(); }

int StringBuffer::numDataBytes() const { return numDataBytes_; }

StringBuffer::CharacterType StringBuffer::type() const { return type_; }

void StringBuffer::set(StringBuffer const& other) {
  if (this != &other)
    StringBuffer::set(other.numDataBytes_, other.data_.get(), other.type_);
}

void StringBuffer::set(int numBytes, unsigned char const* data, CharacterType type) {
  // The new bytes may be a part of the old ones, which go last.
  std::unique_ptr<unsigned char[]> bytes;
  // Texts out of files can lack their terminator, and clients print them all the same.
  constexpr std::size_t spareZeros = sizeof(wchar_t);
  if (numBytes > 0)
    bytes.reset(new (std::nothrow) unsigned char[numBytes + spareZeros]());
  if (bytes && data) std::memcpy(bytes.get(), data, numBytes);
  numDataBytes_ = bytes ? numBytes : 0;
  data_ = std::move(bytes);
  type_ = type;
}

bool StringBuffer::isZero() const {
  return std::all_of(data_.get(), data_.get() + numDataBytes_,
                     [](unsigned char byte) { return byte == 0; });
}

StringBuffer& StringBuffer::operator=(StringBuffer const& other) {
  set(other);
  return *this;
}

bool StringBuffer::operator==(StringBuffer const& other) const {
  return type_ == other.type_ && numDataBytes_ == other.numDataBytes_ && data_ &&
         other.data_ && std::memcmp(data_.get(), other.data_.get(), numDataBytes_) == 0;
}

bool StringBuffer::operator!=(StringBuffer const& other) const {
  return !(*this == other);
}

StringBuffer::operator wchar_t const*() const {
  return reinterpret_cast<wchar_t const*>(data_.get());
}

int StringBuffer::bytesInString(unsigned char const* text, CharacterType type) {
  if (!text) return 4;
  std::size_t unitBytes = 1, bytes = 0;
  switch (type) {
    case Ascii:
    case Utf8:
    case MultiByte:
      bytes = textBytes<char>(text);
      break;
    case Utf16:
      bytes = textBytes<char16_t>(text), unitBytes = 2;
      break;
    case Wide:
      bytes = textBytes<char32_t>(text), unitBytes = 4;
      break;
    default:
      return 0;
  }
  return bytes == 0 ? 4 : static_cast<int>(bytes + unitBytes);
}

void StringBuffer::convertString(StringBuffer const& from, StringBuffer& to,
                                 CharacterType toType) {
  convertText(from, to, toType);
}

StringBuffer::CharacterType StringBuffer::defaultCharacterType() { return Wide; }

std::string StringBuffer::toUtf8() const { return charactersOf<char>(*this, Utf8); }

std::wstring StringBuffer::toWide() const { return charactersOf<wchar_t>(*this, Wide); }

StringBuffer StringBuffer::fromUtf8(std::string_view text) {
  return terminated(text, Utf8);
}

StringBuffer StringBuffer::fromWide(std::wstring_view text) {
  return terminated(text, Wide);
}

AsciiStringBuffer::AsciiStringBuffer() : AsciiStringBuffer("") {}

AsciiStringBuffer::AsciiStringBuffer(char const* text) { AsciiStringBuffer::set(text); }

AsciiStringBuffer::~AsciiStringBuffer() = default;

void AsciiStringBuffer::set(char const* text) {
  if (!text) text = "";
  StringBuffer::set(static_cast<int>(std::strlen(text) + 1),
                    reinterpret_cast<unsigned char const*>(text), Ascii);
}

}  // namespace Orvi
