/*
 * Reads uncoded rows straight from their places in a stream, and of each row only the region's
 * columns. beginReadingRows fixes the first column and the count, from which later reads derive
 * their offsets and sizes. The reading helpers all end in the private read, which clears the
 * region's pixels in the caller's row before it throws.
 */
#include "formats/common/read/RawRaster.h"

#include <algorithm>
#include <memory>

#include "formats/common/io/OrviFormatsUtility.h"

using Orvi::FormatCodecPropertyInterface;

namespace CodecSupport {

bool RawFrameBase::isSupportedAccessMethod(AccessMethod method) const {
  return method == SequentialRows || method == SubRegionRows;
}

FormatCodecPropertyInterface* RawFrameBase::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // Every opening asks for these, and the list takes time to build.
  if (identifier == FormatCodecPropertyInterface::TransparencyProperty ||
      identifier == FormatCodecPropertyInterface::ChannelOrderProperty)
    return nullptr;
  return ReadFrameBase::getProperty(identifier);
}

FormatCodecPropertyInterface* RawFrameBase::getProperty(Orvi::StringBuffer const& name) {
  Property found(ReadFrameBase::getProperty(name));
  // A property found under a different name is kept back, and the answer is null.
  return found && OrviFormatsUtility::isSameString(found->getName(), name)
             ? found.release()
             : nullptr;
}

RawRowIterator::RawRowIterator(Orvi::SeekableDataStreamInterface& stream, int rows,
                               int columns, int rowBytes)
    : RegionRowIteratorBase(rows, columns, rowBytes), stream_(stream) {}

bool RawRowIterator::beginReadingRows() {
  firstColumn_ = startColumn_;
  // Never negative, because pixelsOf and readStored cast it to size_t, where -1 would become a
  // huge size.
  columnCount_ = std::max(numColumns(), 0);
  return RegionRowIteratorBase::beginReadingRows();
}

std::span<std::uint8_t> RawRowIterator::pixelsOf(Orvi::DataBuffer& row,
                                                 int pixelBytes) const {
  return {row.dataPtr(), static_cast<std::size_t>(columnCount_) * pixelBytes};
}

void RawRowIterator::readPixels(std::int64_t rowStart, int pixelBytes,
                                Orvi::DataBuffer& row) {
  auto const pixels = pixelsOf(row, pixelBytes);
  // With firstColumn_ 10 and 3 bytes a pixel, reading starts 30 bytes into the row. The product is
  // taken in 64 bits so that it can't overflow an int.
  read(rowStart + std::int64_t{firstColumn_} * pixelBytes, pixels, pixels);
}

std::uint8_t const* RawRowIterator::readStored(std::int64_t rowStart, int storedBytes,
                                               Orvi::DataBuffer& row, int pixelBytes,
                                               int slot) {
  // Growing moves the inner vectors but not their bytes, so pointers answered for other slots stay
  // valid.
  if (slot >= std::ssize(slots_)) slots_.resize(slot + 1);
  std::vector<std::uint8_t>& stored = slots_[slot];
  std::size_t const size = static_cast<std::size_t>(columnCount_) * storedBytes;
  // The spare byte is for readRgbPixels, which loads 4 bytes for each 3-byte pixel: with 2 pixels
  // the last load takes bytes 3 to 6 of 7.
  stored.resize(size + 1);
  read(rowStart + std::int64_t{firstColumn_} * storedBytes, {stored.data(), size},
       pixelsOf(row, pixelBytes));
  return stored.data();
}

void RawRowIterator::readRgbPixels(std::int64_t rowStart, Orvi::DataBuffer& row) {
  std::uint8_t const* const stored = readStored(rowStart, 3, row, 4);
  std::uint8_t* const pixels = row.dataPtr();
  // A word at a time: the alpha covers the next pixel's red.
  for (std::size_t i = 0, count = columnCount_; i < count; ++i)
    storeLittle<std::uint32_t>(pixels + 4 * i,
                               loadLittle<std::uint32_t>(stored + 3 * i) | 0xFF000000);
}

void RawRowIterator::read(std::int64_t position, std::span<std::uint8_t> bytes,
                          std::span<std::uint8_t> pixels) {
  // An empty region succeeds without touching the stream. On failure the output is cleared, which
  // for readStored is not the buffer that was read into.
  if (bytes.empty() || readAt(stream_, position, bytes)) return;
  std::ranges::fill(pixels, 0);
  failCorrupt();
}

}  // namespace CodecSupport
