/*
 * Reads bounded stretches of one stream. Every read ends in readChars, which checks the bounds and
 * moves the position only on success. Readers made by section share the stream but keep positions
 * of their own.
 */
#include "formats/PSD/libPSD/SectionReader.h"

#include <algorithm>
#include <utility>

#include "formats/common/CodecSupport.h"

namespace tenv::libPSD {

void memSwap(unsigned char* data, std::size_t byteCount) {
  for (std::size_t i = 0; i + 1 < byteCount; i += 2) std::swap(data[i], data[i + 1]);
}

// A start beyond the file leaves nothing to read, not a negative rest.
SectionReader::SectionReader(FormatStreamIo& stream, std::int64_t start)
    : stream_(&stream), position_(start), end_(std::max(start, stream.size())) {}

bool SectionReader::readChars(std::span<std::uint8_t> bytes) {
  // Another reader may have moved the shared stream, hence the seek before each read.
  if (std::ssize(bytes) > remaining() ||
      stream_->seek64(position_, FormatStreamIo::FromStart) != position_ ||
      !CodecSupport::readExactly(*stream_, bytes))
    return false;
  position_ += std::ssize(bytes);
  return true;
}

bool SectionReader::readBytes(std::vector<std::uint8_t>& bytes, std::int64_t count) {
  if (count > remaining()) return false;
  std::vector<std::uint8_t> fresh(count);
  if (!readChars(fresh)) return false;
  bytes = std::move(fresh);
  return true;
}

std::optional<std::string> SectionReader::readPascalString(int padTo) {
  std::uint8_t length = 0;
  std::vector<std::uint8_t> letters;
  if (!read(length) || !readBytes(letters, length)) return std::nullopt;
  // With padTo 4 and 5 letters, 6 bytes are taken and 4 - 1 - 5 % 4 = 2 skipped.
  skip(padTo - 1 - length % padTo);
  return std::string(letters.begin(), std::ranges::find(letters, 0));
}

bool SectionReader::readUnicodeString(std::vector<std::uint8_t>& units) {
  std::uint32_t count = 0;
  // Widened first, since doubling a large count would overflow 32 bits.
  return read(count) && readBytes(units, 2 * std::int64_t{count});
}

void SectionReader::skip(std::int64_t count) {
  position_ += std::min(count, remaining());
}

SectionReader SectionReader::section(std::int64_t length, std::int64_t padding) {
  SectionReader inner = *this;
  // Compared before skip, which shortens remaining().
  inner.isWhole_ = length <= remaining();
  skip(length);
  inner.end_ = position_;
  skip(padding);
  return inner;
}

}  // namespace tenv::libPSD
