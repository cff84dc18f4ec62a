/*
 * Delivers the pixel rows of a frame into the caller's buffers along two paths, which share one
 * check of the buffer and one way of failing. Region iterators read the current row between their
 * start and end columns, straight from the stream or through a decoded view. Whole-row iterators
 * decode a full row of blocks into a cache and copy rows out of it until one lies in another row
 * of blocks. getRow doesn't move on by itself: it serves whatever currentRow_ says.
 */
#include "formats/NITF/NITFRowIterator.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFJ2K.h"

using CodecSupport::failCorrupt;
using CodecSupport::storedRowBytes;

namespace {

NITFImageHeader const& imageOf(NITFDataSet const& dataSet, int frame) {
  if (auto const* const image = dataSet.getFrame(frame)) return *image;
  throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("This frame can't be opened."));
}

int rowBytesOf(NITFFrame const& frame) {
  return storedRowBytes(frame.image.getColumns(), frame.bitsPerPixel());
}

/// Has `read` fill so many bytes of a row. One that it can't fill is cleared.
template <typename Read>
void deliver(Orvi::DataBuffer* row, int bytes, Read read) {
  if (!row) return;
  if (row->numBytes() < bytes)
    CodecSupport::fail("Invalid RowIterator dimensions",
                       Orvi::FormatCodecException::InvalidRowIteratorDimensions);
  row->dataPtr()[bytes - 1] = 0;  // single bits may not fill it
  // A failed read may leave part of a row behind, so the caller gets zeros along with the
  // exception.
  if (read(row->dataPtr())) return;
  std::fill_n(row->dataPtr(), bytes, 0);
  failCorrupt();
}

}  // namespace

// The members are set in the order of their declaration: imageOf throws for a bad index before
// getBand is asked about it.
NITFFrame::NITFFrame(NITFDataSet const& dataSet, int index)
    : dataSet(dataSet),
      index(index),
      image(imageOf(dataSet, index)),
      band(dataSet.getBand(index)) {}

int NITFFrame::bitsPerPixel() const {
  if (isComposite()) return 32;
  return image.getBitsPerSample() == 12 ? 16 : image.getBitsPerSample();
}

void NITFFrame::fillWithPad(std::uint8_t* pixels, std::int64_t count) const {
  if (image.getBlockMap()->canLeaveOutBlocks())
    NITFPlainRows::fillWithPad(image, band, pixels, count);
}

// With three pixels, words are loaded at bytes 0 and 3, and the last pixel is copied singly from
// bytes 6 to 8: a word there would read byte 9, past the end. The OR replaces the foreign fourth
// byte by the alpha.
void widenNITFColours(std::uint8_t const* colours, int count, std::uint8_t* pixels) {
  // A word takes the next pixel's first byte along, which the last pixel doesn't have.
  for (; count > 1; --count, colours += 3, pixels += 4)
    CodecSupport::storeLittle<std::uint32_t>(
        pixels, CodecSupport::loadLittle<std::uint32_t>(colours) | 0xFF000000u);
  if (count == 1) *std::copy_n(colours, 3, pixels) = 255;
}

NITFRowIteratorUC::NITFRowIteratorUC(NITFFrame const& frame)
    : RegionRowIteratorBase(frame.image.getRows(), frame.image.getColumns(),
                            rowBytesOf(frame)),
      frame_(frame) {}

void NITFRowIteratorUC::getRow(Orvi::DataBuffer* row) {
  // The row is tested before `read` is called, so overrides can rely on one inside the image; a
  // row past the end fails like an unreadable one.
  deliver(row, storedRowBytes(numColumns(), frame_.bitsPerPixel()),
          [this](std::uint8_t* pixels) { return currentRow_ < rows_ && read(pixels); });
}

bool NITFRowIteratorUC_Uncompressed::read(std::uint8_t* pixels) {
  // The reader is kept from row to row, and made anew only when the region's columns are no longer
  // those it was made for.
  if (!stored_ || !stored_->hasColumns(startColumn_, endColumn_))
    stored_.emplace(*frame_.dataSet.getStream(), frame_.image, frame_.band, startColumn_,
                    endColumn_);
  // The pad must go in first: after the read it would cover the pixels just read.
  frame_.fillWithPad(pixels, numColumns());
  return stored_->read(currentRow_, endRow_, pixels);
}

bool NITFRowIteratorUC_12Bit_Uncompressed::read(std::uint8_t* pixels) {
  packed_.resize(storedRowBytes(numColumns(), 12));
  // The qualified call reaches the base's read instead of this override, which would call itself
  // without end. Five columns arrive as 8 packed bytes and leave as 10.
  if (!NITFRowIteratorUC_Uncompressed::read(packed_.data())) return false;
  NITFUtil::Expand_12_16(numColumns(), reinterpret_cast<unsigned short*>(pixels),
                         packed_.data());
  return true;
}

void NITFRowIteratorUC_J2K::doneReadingRows() { view_.rest(); }

bool NITFRowIteratorUC_J2K::read(std::uint8_t* pixels) {
  return view_.read(frame_.image, frame_.band,
                    {startColumn_, startRow_, endColumn_, endRow_}, currentRow_, 1,
                    pixels, 0);
}

NITFRowIterator::NITFRowIterator(NITFFrame const& frame)
    : RowIteratorBase(frame.image.getRows(), frame.image.getColumns(), rowBytesOf(frame)),
      frame_(frame),
      pixelBytes_(frame.isComposite() ? 3 : 1),
      blockBytes_(CodecSupport::checkedSize(
          {frame.image.getBlockWidth(), frame.image.getBlockHeight(), pixelBytes_})) {}

void NITFRowIterator::getRow(Orvi::DataBuffer* row) {
  deliver(row, rowBytes_, [this](std::uint8_t* pixels) {
    int const width = frame_.image.getBlockWidth();
    int const height = frame_.image.getBlockHeight();
    if (currentRow_ >= rows_ || !decode(currentRow_ / height)) return false;
    std::size_t from =
        static_cast<std::size_t>(currentRow_ % height) * width * pixelBytes_;
    for (int column = 0; column < columns_; column += width, from += blockBytes_) {
      // The last block can reach beyond the image: 600 columns are copied as 256, 256 and 88.
      int const count = std::min(width, columns_ - column);
      if (frame_.isComposite())
        widenNITFColours(&cache_[from], count, pixels + 4 * column);
      else
        std::copy_n(&cache_[from], count, pixels + column);
    }
    return true;
  });
}

bool NITFRowIterator::decode(int blockRow) {
  if (blockRow == blockRow_) return !isDamaged_;
  // Blocks that lie wholly beside the image aren't needed.
  int const blocks = (columns_ - 1) / frame_.image.getBlockWidth() + 1;
  cache_.resize(CodecSupport::checkedSize({blocks, static_cast<int>(blockBytes_)}));
  blockRow_ = blockRow;
  // Cleared only after the last block, so a failure or an exception midway leaves the row of
  // blocks marked, and its other rows fail without being decoded again.
  isDamaged_ = true;
  for (int i = 0; i < blocks; ++i) {
    std::uint8_t* const pixels = &cache_[i * blockBytes_];
    int const result = readBlock(i, blockRow, pixels);
    if (result == NITFLocal::Failure) return false;
    if (result == NITFLocal::NotPresent)
      std::fill_n(pixels, blockBytes_,
                  static_cast<std::uint8_t>(frame_.image.getNoDataValue()));
  }
  isDamaged_ = false;
  return true;
}
