#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "formats/common/io/ByteOrder.h"
#include "formats/common/io/FormatStreamIo.h"

namespace tenv::libPSD {

/// Exchanges the bytes of each 16-bit unit.
void memSwap(unsigned char* data, std::size_t byteCount);

/// Reads a stretch of a document, and never beyond it: a document is sections within
/// sections, and any of their lengths can be wrong. What a failed read was to fill stays
/// as it is.
class SectionReader {
 public:
  /// From `start` to the end of the file.
  explicit SectionReader(FormatStreamIo& stream, std::int64_t start = 0);

  /// Big-endian numbers, all or none.
  template <typename... Numbers>
  bool read(Numbers&... numbers) {
    std::array<std::uint8_t, (sizeof(Numbers) + ...)> bytes;
    if (!readChars(bytes)) return false;
    std::uint8_t const* next = bytes.data();
    ((numbers = CodecSupport::loadBig<Numbers>(next), next += sizeof(Numbers)), ...);
    return true;
  }
  bool readChars(std::span<std::uint8_t> bytes);
  /// Takes the memory only when there are so many bytes.
  bool readBytes(std::vector<std::uint8_t>& bytes, std::int64_t count);
  /// A length byte and letters, padded together to a multiple of `padTo`.
  std::optional<std::string> readPascalString(int padTo);
  /// A count and so many 16-bit units, which stay big-endian.
  bool readUnicodeString(std::vector<std::uint8_t>& units);
  void skip(std::int64_t count);

  /// The next `length` bytes, or as many of them as there are. This reader goes on behind
  /// them and their padding.
  SectionReader section(std::int64_t length, std::int64_t padding = 0);
  /// Whether it has all the length that it was said to have.
  bool isWhole() const { return isWhole_; }
  std::int64_t position() const { return position_; }
  std::int64_t remaining() const { return end_ - position_; }

 private:
  FormatStreamIo* stream_;
  std::int64_t position_;
  std::int64_t end_;
  bool isWhole_ = true;
};

}  // namespace tenv::libPSD
