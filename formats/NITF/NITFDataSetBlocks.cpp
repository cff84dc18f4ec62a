// The data set's readers of uncompressed and vector-quantized pixels.

#include <algorithm>
#include <array>
#include <cstring>

#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFPlainRows.h"

using namespace NITFLocal;

namespace {

// The composite band is no index into the bands, so it is settled before the range check.
bool hasPlainBand(NITFImageHeader const* header, int band) {
  if (!header || !header->isUncompressed() || !header->isOrviSupported()) return false;
  if (band == compositeBand) return header->hasTrueColorBands();
  return band >= 0 && band < header->getBandCount();
}

/// What the map alone tells of a block; a success when any of its bands is there.
ReadResult presence(NITFImageHeader const& header, int blockColumn, int blockRow,
                    int band) {
  bool const isColour = band == compositeBand;
  // One lost band fails the whole block, but a missing one doesn't: a colour block with just its
  // red band recorded is still a success, and `NotPresent` means that none of the bands is there.
  ReadResult result = NotPresent;
  for (int i = isColour ? 0 : band; i <= (isColour ? 2 : band); ++i) {
    std::int64_t const position =
        header.getBlockMap()->position(blockColumn, blockRow, i);
    if (position == NITFBlockMap::lost) return Failure;
    if (position != NITFBlockMap::notPresent) result = Success;
  }
  return result;
}

}  // namespace

int NITFDataSet::ReadBlock(int frame, int blockColumn, int blockRow,
                           void* destination) const {
  return ReadBlock(getFrame(frame), blockColumn, blockRow, getBand(frame), destination);
}

int NITFDataSet::ReadBlock(NITFImageHeader const* header, int blockColumn, int blockRow,
                           int band, void* destination) const {
  if (!hasPlainBand(header, band)) return Failure;
  // Success is zero, so this returns on a failure or an absent block. It also rejects block
  // numbers outside the image, which is why it precedes the arithmetic below.
  if (auto const result = presence(*header, blockColumn, blockRow, band)) return result;

  int const width = header->getBlockWidth();
  int const top = blockRow * header->getBlockHeight();
  int const bottom = top + header->getBlockHeight() - 1;
  // Colour takes four bytes a pixel whatever the file stores. The destination needs room for the
  // full block, also at the right and bottom edges of the image.
  std::int64_t const rowBits =
      std::int64_t{width} * (band == compositeBand ? 32 : header->getBitsPerSample());
  NITFPlainRows rows(*stream_, *header, band, blockColumn * width,
                     (blockColumn + 1) * width - 1);
  auto* const pixels = static_cast<std::uint8_t*>(destination);
  for (int row = top; row <= bottom; ++row) {
    // Rows are packed without padding, so one can start inside a byte. With 12 bits and a width of
    // 3 a row has 36 bits, and row 1 starts at byte 4, bit 4.
    std::int64_t const bit = (row - top) * rowBits;
    if (!rows.read(row, bottom, pixels + bit / 8, static_cast<int>(bit % 8)))
      return Failure;
  }
  return Success;
}

int NITFDataSet::ReadLine(int frame, int row, int firstColumn, int lastColumn,
                          void* destination) const {
  return ReadLine(getFrame(frame), row, firstColumn, lastColumn, getBand(frame),
                  destination);
}

int NITFDataSet::ReadLine(NITFImageHeader const* header, int row, int firstColumn,
                          int lastColumn, int band, void* destination) const {
  if (!hasPlainBand(header, band) || row >= header->getRows()) return Failure;
  // The destination starts at the first column that remains: 90 to 120 of an image 100 wide fills
  // 10 pixels, and -5 to 4 fills 5 from column 0 on. A range wholly outside the image is a
  // failure.
  firstColumn = std::max(firstColumn, 0);
  lastColumn = std::min(lastColumn, header->getColumns() - 1);
  if (firstColumn > lastColumn) return Failure;
  NITFPlainRows rows(*stream_, *header, band, firstColumn, lastColumn);
  return rows.read(row, row, static_cast<std::uint8_t*>(destination)) ? Success : Failure;
}

int NITFDataSet::ReadBlockAligned(int frame, int blockColumn, int blockRow,
                                  void* destination) const {
  // Colour pixels have whole bytes and go through the plain reader. Other frames share its code,
  // which handles the bit offsets itself.
  if (getBand(frame) == compositeBand) return Failure;
  return ReadBlock(frame, blockColumn, blockRow, destination);
}

int NITFDataSet::ReadLineAligned(int frame, int row, int firstColumn, int lastColumn,
                                 void* destination) const {
  if (getBand(frame) == compositeBand) return Failure;
  return ReadLine(frame, row, firstColumn, lastColumn, destination);
}

int NITFDataSet::ReadBlock_VQ_8(int frame, int blockColumn, int blockRow,
                                void* destination) const {
  NITFImageHeader const* const header = getFrame(frame);
  if (!header || !header->isVQ()) return Failure;
  // The codes stand for finished pixels of a single band, hence band 0.
  if (auto const result = presence(*header, blockColumn, blockRow, 0)) return result;
  std::array<std::uint8_t, NITFBlockMap::vqBytes> codes;
  // UncompressVQTile() uses the tables unchecked, so their presence is tested here. The
  // destination receives 256 * 256 bytes.
  if (!header_->getVQLUT(0) ||
      !stream_->readAt(header->getBlockMap()->position(blockColumn, blockRow, 0), codes))
    return Failure;
  UncompressVQTile(codes.data(), static_cast<unsigned char*>(destination));
  return Success;
}

void NITFDataSet::UncompressVQTile(unsigned char* codes, unsigned char* tile) const {
  // Each code stands for a small square of pixels, and each table holds one row of all these
  // squares. With 4 tables the squares are 4 by 4, and a tile has 64 by 64 codes; at 12 bits each
  // they fill the 6144 bytes.
  constexpr int kernelEdge = NITFFileHeader::numVQTables;
  constexpr int kernels = NITFBlockMap::vqEdge / kernelEdge;
  // A row of 64 codes takes 96 bytes, so every row starts on a whole byte.
  for (int y = 0; y < kernels; ++y, codes += kernels * 12 / 8) {
    unsigned short numbers[kernels];
    NITFUtil::Expand_12_16(kernels, numbers, codes);
    // The tile is written line by line, so the same codes are gone through once for each row of
    // their squares.
    for (int row = 0; row < kernelEdge; ++row) {
      unsigned char const* const table = header_->getVQLUT(row);
      for (int const number : numbers) {
        // With squares of 4, code 5 copies bytes 20 to 23 of the table.
        std::memcpy(tile, table + number * kernelEdge, kernelEdge);
        tile += kernelEdge;
      }
    }
  }
}
