#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Orvi {

/// A terminated text that knows how its bytes are encoded.
class StringBuffer {
 public:
  enum CharacterType : std::int32_t {
    Ascii = 0,  ///< plain 8-bit text, converted as UTF-8
    Utf8 = 1,
    Utf16 = 2,      ///< little-endian, two bytes a unit
    Wide = 3,       ///< UTF-32, one wchar_t a character
    MultiByte = 4,  ///< the system's own form, never converted
  };

  StringBuffer();
  /// `numBytes` bytes, all zero.
  StringBuffer(int numBytes, CharacterType type);
  /// The count includes the terminator.
  StringBuffer(int numBytes, unsigned char const* data, CharacterType type);
  StringBuffer(StringBuffer const& other);
  /// A terminated wide text.
  explicit StringBuffer(wchar_t const* text);

  virtual ~StringBuffer();
  virtual unsigned char const* data() const;
  virtual int numDataBytes() const;
  virtual CharacterType type() const;
  virtual void set(StringBuffer const& other);
  /// Without `data` it provides that many zero bytes for the caller to fill.
  virtual void set(int numBytes, unsigned char const* data, CharacterType type);
  /// No bytes, or zero bytes only.
  virtual bool isZero() const;

  StringBuffer& operator=(StringBuffer const& other);
  /// Texts without data equal nothing, not even each other.
  bool operator==(StringBuffer const& other) const;
  bool operator!=(StringBuffer const& other) const;
  operator wchar_t const*() const;

  /// Bytes of a terminated text, terminator included; 4 for an empty or missing one,
  /// which can be more than there are: never copy by this count.
  static int bytesInString(unsigned char const* text, CharacterType type);
  /// Leaves `to` unchanged when `from` is not valid in its encoding.
  static void convertString(StringBuffer const& from, StringBuffer& to,
                            CharacterType toType);
  static CharacterType defaultCharacterType();

  /// The text as UTF-8 without its terminator; empty when it can't be converted. Bytes
  /// that are no UTF-8 stay as they are, also on the way through `toWide`: old names of
  /// files have them.
  std::string toUtf8() const;
  /// The text in wide characters without its terminator; empty when it can't be
  /// converted.
  std::wstring toWide() const;
  static StringBuffer fromUtf8(std::string_view text);
  static StringBuffer fromWide(std::wstring_view text);

 private:
  std::int32_t numDataBytes_ = 0;
  std::unique_ptr<unsigned char[]> data_;
  CharacterType type_ = Wide;
};

/// An 8-bit text, as literals and messages are.
class AsciiStringBuffer : public StringBuffer {
 public:
  AsciiStringBuffer();
  AsciiStringBuffer(char const* text);
  AsciiStringBuffer(AsciiStringBuffer const& other) = default;
  ~AsciiStringBuffer() override;

  using StringBuffer::set;
  virtual void set(char const* text);

  AsciiStringBuffer& operator=(AsciiStringBuffer const& other) = default;
};

}  // namespace Orvi
