/*
 * Reads plain rows and converts them to the delivered pixel formats. Each getRow asks storedRow
 * for the bytes of the current row, which come from a block of several rows that readBlock fills
 * when the row lies outside it. Row 0 is the last one in the file, so the rows are delivered in
 * the reverse of their stored order. A block covers only the columns from startColumn_ to
 * endColumn_, and the subclasses differ only in how they convert those bytes.
 */
#include "formats/BMP/BmpRowIterator.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/base/DataBuffer.h"
#include "core/blit/OneBit.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/io/ByteOrder.h"

using CodecSupport::loadLittle;

namespace {

constexpr std::int64_t blockBytes = 256 * 1024;
constexpr std::uint8_t opaque = 255;

std::array<BmpColorField, 3> fieldsOf(BmpHeader::Masks const& masks) {
  return {BmpColorField(masks[0]), BmpColorField(masks[1]), BmpColorField(masks[2])};
}

}  // namespace

BmpRowIteratorUC::BmpRowIteratorUC(Orvi::SeekableDataStreamInterface& stream,
                                   BmpHeader const& header, int rowBytes)
    : RegionRowIteratorBase(static_cast<int>(header.rows()),
                            static_cast<int>(header.width), rowBytes),
      stream_(stream),
      bitCount_(header.bitCount),
      stride_(header.stride()),
      lastRowOffset_(header.dataOffset + (header.rows() - 1) * header.stride()),
      fileSize_(CodecSupport::streamSize(stream)) {}

// The old block may hold other columns than those wanted now, so an empty range forces a new read.
bool BmpRowIteratorUC::beginReadingRows() {
  blockStart_ = blockEnd_ = 0;
  return RegionRowIteratorBase::beginReadingRows();
}

void BmpRowIteratorUC::doneReadingRows() {
  block_ = {};
  blockStart_ = blockEnd_ = 0;
}

std::span<std::uint8_t const> BmpRowIteratorUC::storedRow(Orvi::DataBuffer& row) {
  if (currentRow_ < blockStart_ || currentRow_ >= blockEnd_) readBlock();
  // The block keeps the order of the file. With rows 0 to 3 in it, row 3 is at 0 and row 0 at 3 *
  // stride_.
  std::int64_t const start = (blockEnd_ - 1 - currentRow_) * stride_;
  std::int64_t const size = static_cast<std::int64_t>(bytesPerRead_);
  // The file ends before this row does. The row is cleared in its delivered size before failing,
  // so the caller's buffer holds no leftovers. Rows nearer the start of the file may still succeed
  // later.
  if (start + size > bytesInBlock_) {
    int const bits = bitCount_ == 24 ? 32 : bitCount_ == 4 ? 8 : bitCount_;
    std::fill_n(row.dataPtr(), (std::int64_t{numColumns()} * bits + 7) / 8, 0);
    CodecSupport::failCorrupt();
  }
  return std::span(block_).subspan(start, size);
}

void BmpRowIteratorUC::readBlock() {
  // Both ends are rounded out to whole bytes, and endColumn_ is included. Columns 3 to 6 with 4
  // bits lie in bytes 1 to 3, so 3 bytes are read, and getRow skips the half byte in front.
  std::int64_t const firstByte = std::int64_t{startColumn_} * bitCount_ / 8;
  std::int64_t const lastByte =
      (std::int64_t{endColumn_} * bitCount_ + bitCount_ - 1) / 8;
  bytesPerRead_ = lastByte - firstByte + 1;

  // Rows follow each other in the file: several are read at once, unless most of their
  // bytes would be read for nothing.
  std::int64_t rows = 1;
  // A stride of 3000 gives blocks of 87 rows, fewer at the end of the region. A stride above
  // blockBytes would give 0, so at least one row is read.
  if (2 * static_cast<std::int64_t>(bytesPerRead_) >= stride_)
    rows = std::max<std::int64_t>(
        std::min<std::int64_t>(blockBytes / stride_, endRow_ + 1 - currentRow_), 1);
  blockStart_ = currentRow_;
  blockEnd_ = currentRow_ + static_cast<int>(rows);
  // The last row of the block needs only its wanted bytes, so a file that ends without the final
  // padding can still be read.
  block_.resize((rows - 1) * stride_ + bytesPerRead_);

  // The block begins with its highest row number. With 10 rows of 100 bytes from offset 54, row 0
  // is at 954, and a block of rows 0 to 3 starts at 654.
  std::int64_t const position = lastRowOffset_ - (blockEnd_ - 1) * stride_ + firstByte;
  bytesInBlock_ = std::clamp<std::int64_t>(fileSize_ - position, 0, std::ssize(block_));
  // After a failed read the whole block counts as missing, and storedRow fails for its rows.
  if (!CodecSupport::readAt(stream_, position, std::span(block_).first(bytesInBlock_)))
    bytesInBlock_ = 0;
}

void BmpRowIterator_1_1::getRow(Orvi::DataBuffer* row) {
  auto const stored = storedRow(*row);
  std::uint8_t* const pixels = row->dataPtr();
  int const columns = numColumns();
  pixels[(columns - 1) / 8] = 0;  // what follows the last pixel
  // The first stored byte may begin with pixels left of the region: column 10 is bit 2 of its
  // byte.
  OneBit::copyRun(stored.data(), startColumn_ % 8, pixels, 0, columns);
}

// Grey values are spread over the full range, as 15 * 17 = 255. Palette indices must stay as they
// are.
BmpRowIterator_4_8::BmpRowIterator_4_8(Orvi::SeekableDataStreamInterface& stream,
                                       BmpHeader const& header, int rowBytes, bool isGrey)
    : BmpRowIteratorUC(stream, header, rowBytes), factor_(isGrey ? 17 : 1) {}

void BmpRowIterator_4_8::getRow(Orvi::DataBuffer* row) {
  auto const stored = storedRow(*row);
  std::uint8_t* const pixels = row->dataPtr();
  int const skipped = startColumn_ % 2;
  for (int i = 0; i < numColumns(); ++i) {
    int const place = i + skipped;
    int const value = place % 2 == 0 ? stored[place / 2] >> 4 : stored[place / 2] & 15;
    pixels[i] = static_cast<std::uint8_t>(value * factor_);
  }
}

void BmpRowIterator_8_8::getRow(Orvi::DataBuffer* row) {
  auto const stored = storedRow(*row);
  std::memcpy(row->dataPtr(), stored.data(), stored.size());
}

// Builds a table from the field's value to 8 bits, rounded to nearest: with mask 0x7C00 the
// largest value is 31, and 16 becomes 132. Fields wider than 8 bits lose their low bits, so a
// 10-bit mask also ends at 255. A mask of 0 must return early, as it would lead to a shift by 32
// and a division by 0.
BmpColorField::BmpColorField(std::uint32_t mask) {
  if (mask == 0) return;
  shift_ = std::countr_zero(mask);
  shift_ += std::max(0, static_cast<int>(std::bit_width(mask >> shift_)) - 8);
  largest_ = mask >> shift_;
  for (std::uint32_t i = 0; i <= largest_; ++i)
    levels_[i] = static_cast<std::uint8_t>((i * 255 + largest_ / 2) / largest_);
}

BmpRowIterator_16_16::BmpRowIterator_16_16(Orvi::SeekableDataStreamInterface& stream,
                                           BmpHeader const& header, int rowBytes,
                                           bool is555)
    : BmpRowIteratorUC(stream, header, rowBytes),
      is555_(is555),
      isPlain_(header.masks == (is555 ? BmpHeader::masks555 : BmpHeader::masks565)),
      fields_(fieldsOf(header.masks)) {}

// Brings pixels with unusual masks into the announced layout by way of 8 bits a channel. With
// masks 0xF00, 0xF0 and 0xF, the pixel 0xF00 has red 255, which becomes 31 and gives 0x7C00.
std::uint16_t BmpRowIterator_16_16::packed(std::uint16_t pixel) const {
  int const red = fields_[0].of(pixel) >> 3;
  int const green = fields_[1].of(pixel) >> (is555_ ? 3 : 2);
  int const blue = fields_[2].of(pixel) >> 3;
  return static_cast<std::uint16_t>(red << (is555_ ? 10 : 11) | green << 5 | blue);
}

void BmpRowIterator_16_16::getRow(Orvi::DataBuffer* row) {
  auto const stored = storedRow(*row);
  std::uint8_t* const pixels = row->dataPtr();
  // The 555 layout has its top bit free, and it is set in every pixel; in 565 that bit belongs to
  // red.
  std::uint16_t const alpha = is555_ ? 0x8000 : 0;
  for (std::size_t i = 0; i + 1 < stored.size(); i += 2) {
    auto pixel = loadLittle<std::uint16_t>(&stored[i]);
    if (!isPlain_) pixel = packed(pixel);
    pixel |= alpha;
    std::memcpy(pixels + i, &pixel, 2);
  }
}

// Swaps the stored blue, green, red to red first and adds a full fourth byte.
void BmpRowIterator_24_32::getRow(Orvi::DataBuffer* row) {
  std::uint8_t const* from = storedRow(*row).data();
  std::uint8_t* to = row->dataPtr();
  for (int i = numColumns(); i > 0; --i, from += 3, to += 4) {
    to[0] = from[2];
    to[1] = from[1];
    to[2] = from[0];
    to[3] = opaque;
  }
}

BmpRowIterator_32_32::BmpRowIterator_32_32(Orvi::SeekableDataStreamInterface& stream,
                                           BmpHeader const& header, int rowBytes)
    : BmpRowIteratorUC(stream, header, rowBytes),
      isPlain_(header.masks == BmpHeader::masks888),
      fields_(fieldsOf(header.masks)) {}

void BmpRowIterator_32_32::getRow(Orvi::DataBuffer* row) {
  std::uint8_t const* from = storedRow(*row).data();
  std::uint8_t* to = row->dataPtr();
  int const columns = numColumns();
  // With the usual masks the bytes only change places; other masks need the lookup below. Either
  // way the fourth byte is 255, whatever the file holds there.
  if (isPlain_) {
    for (int i = 0; i < columns; ++i) {
      to[4 * i] = from[4 * i + 2];
      to[4 * i + 1] = from[4 * i + 1];
      to[4 * i + 2] = from[4 * i];
      to[4 * i + 3] = opaque;
    }
    return;
  }
  for (int i = 0; i < columns; ++i) {
    std::uint32_t const pixel = loadLittle<std::uint32_t>(from + 4 * i);
    for (int channel = 0; channel < 3; ++channel)
      to[4 * i + channel] = fields_[channel].of(pixel);
    to[4 * i + 3] = opaque;
  }
}
