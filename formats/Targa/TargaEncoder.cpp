/*
 * Writes a picture as header, colour map, rows from the bottom up, and trailer. The constructor
 * settles the header and colour map from the format. Then `beginWritingRows` sets the stream and
 * the block, `putRow` takes every row from the top down, and `endWritingRows` puts the real header
 * in place; the calls must come in this order. The position of each block follows from the end of
 * the pixel data and the number of rows taken so far.
 */
#include "formats/Targa/TargaEncoder.h"

#include <algorithm>

using Orvi::DataModelAttributes;

namespace {

constexpr std::int64_t blockBytes = 256 * 1024;

bool isLength(int pixels) { return pixels >= 1 && pixels <= 65534; }

TargaHeader::ImageType imageTypeOf(DataModelAttributes::DataModelType model) {
  switch (model) {
    case DataModelAttributes::TypeRgb:
      return TargaHeader::TrueColor;
    case DataModelAttributes::TypeRgbPalette:
      return TargaHeader::ColorMapped;
    case DataModelAttributes::TypeRgbGray:
      return TargaHeader::Grey;
    default:
      return TargaHeader::NoImage;
  }
}

// Swaps red and blue. With 4 bytes given and 3 stored, the alpha is left out.
template <std::size_t givenBytes, std::size_t storedBytes>
void storeBlueFirst(std::uint8_t const* given, std::size_t count, std::uint8_t* stored) {
  for (; count > 0; --count, given += givenBytes, stored += storedBytes) {
    stored[0] = given[2];
    stored[1] = given[1];
    stored[2] = given[0];
    if constexpr (storedBytes == 4) stored[3] = given[3];
  }
}

}  // namespace

bool TargaEncoder::canEncode(DataModelAttributes::DataModelType type, int bitsUsed,
                             Orvi::Size size) {
  return isLength(size.width) && isLength(size.height) &&
         imageTypeOf(type) != TargaHeader::NoImage &&
         (bitsUsed == 8 || bitsUsed == 24 || bitsUsed == 32);
}

TargaEncoder::TargaEncoder(CodecSupport::FrameFormat const& format, bool withAlpha)
    : header_{.imageType = imageTypeOf(format.model),
              .width = format.columns,
              .height = format.rows,
              .depth = 8} {
  if (header_.imageType == TargaHeader::ColorMapped) {
    header_.colorMapType = 1;
    header_.numEntries = 256;
    header_.entryBits = 24;
    // The map has 256 entries whatever the palette holds: missing ones stay black, and the palette
    // must not have more.
    colorMap_.resize(header_.numEntries * header_.entryBytes());
    storeBlueFirst<3, 3>(format.palette.data(), format.palette.size() / 3,
                         colorMap_.data());
  } else if (header_.imageType == TargaHeader::TrueColor) {
    header_.depth = withAlpha ? 32 : 24;
    if (withAlpha) {
      header_.entryBits = 32;
      header_.descriptor = TargaHeader::alphaDescriptor;
    }
  }
}

bool TargaEncoder::isValid() const {
  return header_.imageType != TargaHeader::NoImage && isLength(header_.width) &&
         isLength(header_.height);
}

// The trailer begins here, and the rows are placed by counting back from here.
std::int64_t TargaEncoder::dataEnd() const {
  return header_.dataOffset() + header_.height * rowBytes();
}

std::vector<std::uint8_t> TargaEncoder::trailer() const {
  // The trailer is told its own position because, with alpha, it has to point to a part of itself.
  return TargaTrailer{.saysAlpha = header_.depth == 32}.stored(dataEnd());
}

std::int64_t TargaEncoder::fileBytes() const { return dataEnd() + trailer().size(); }

bool TargaEncoder::writeAt(std::int64_t position, std::span<std::uint8_t const> bytes) {
  return CodecSupport::seekTo(*stream_, position) &&
         stream_->write(static_cast<int>(bytes.size()), bytes.data());
}

bool TargaEncoder::beginWritingRows(Orvi::SeekableDataStreamInterface& stream) {
  stream_ = &stream;
  // Whole rows, at least one and at most all of them: rows of 3000 bytes make a block of 87 rows,
  // 261000 bytes. The encoder must be valid here, as a width of 0 would divide by 0.
  block_.resize(std::clamp<std::int64_t>(blockBytes / rowBytes(), 1, header_.height) *
                rowBytes());
  // The file has its full size from the first rows on. It gets its header last, so that
  // it doesn't pass for a picture when the host dies half-way.
  return writeAt(0, TargaHeader().stored()) &&
         (colorMap_.empty() || writeAt(header_.colorMapOffset(), colorMap_));
}

bool TargaEncoder::putRow(std::span<std::uint8_t const> row) {
  waitingBytes_ += rowBytes();
  // Grows towards the front of the block. The newest row is thus at its beginning, before those
  // that came earlier, as the file wants them.
  auto const waiting = std::span(block_).last(waitingBytes_);
  if (header_.depth == 8)
    std::copy_n(row.begin(), header_.width, waiting.begin());
  else if (header_.depth == 24)
    storeBlueFirst<4, 3>(row.data(), header_.width, waiting.data());
  else
    storeBlueFirst<4, 4>(row.data(), header_.width, waiting.data());
  // Goes on collecting until the block is full or the last row has come, which may leave the block
  // partly filled.
  if (++rowsWritten_ < header_.height && waitingBytes_ < block_.size()) return true;
  waitingBytes_ = 0;
  // The newest row lies as many rows before the end as were taken: with 10 rows in blocks of 4,
  // the first block covers stored rows 6 to 9 and the second 2 to 5.
  return writeAt(dataEnd() - rowsWritten_ * rowBytes(), waiting);
}

bool TargaEncoder::endWritingRows() {
  // The real header replaces the blank one that `beginWritingRows` left at the start.
  return writeAt(0, header_.stored()) && writeAt(dataEnd(), trailer());
}
