/*
 * Decodes the record of one tile into 32-bit cells. readBlockHeader compares the record with the
 * size set beforehand and keeps the type, the minimum and the size of the data; fillBlock relies
 * on these, so it has to come second and get the same record. It picks a decoder by type: one
 * value for all cells, packed values, fax-coded rows of bits, or one of two kinds of run lengths.
 * Stored values are offsets from the minimum, which cellOf adds.
 */
#include "formats/BAIGrid/BAIGridBlock.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "core/base/ORVIException.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/fax/CCITTDecoder.h"
#include "formats/common/fax/DecodeBlockStream.h"
#include "formats/common/io/ByteOrder.h"

using CodecSupport::loadBig;

namespace {

enum TileType : unsigned int {
  Constant = 0x00,
  Raw1 = 0x01,
  Raw4 = 0x04,
  Raw8 = 0x08,
  Raw16 = 0x10,
  Raw32 = 0x20,
  Literals16 = 0xCF,
  Literals8 = 0xD7,
  RunsOfMinimum = 0xDF,
  Runs32 = 0xE0,
  Runs16 = 0xF0,
  Runs8 = 0xF8,
  OtherRuns8 = 0xFC,
  Fax = 0xFF,
};

/// Markers above it count cells without data, down from 256.
constexpr std::size_t endMarker = 128;

// Cells smaller than a byte are packed from its highest bits down. With 4 bits, index 2 is the
// upper half of data[1] (shift 4) and index 3 the lower half (shift 0).
template <int bits>
std::uint32_t storedValue(std::uint8_t const* data, std::size_t index) {
  if constexpr (bits == 32)
    return loadBig<std::uint32_t>(data + 4 * index);
  else if constexpr (bits == 16)
    return loadBig<std::uint16_t>(data + 2 * index);
  else
    return data[index / (8 / bits)] >> (8 - bits - index % (8 / bits) * bits) &
           ((1u << bits) - 1);
}

}  // namespace

bool BAIGridBlock::readBlockHeader(std::span<std::uint8_t const> record,
                                   bool isCompressed) {
  // The record repeats its size in 16-bit words; a mismatch with the size set before means that
  // this isn't the expected record.
  if (2u * loadBig<std::uint16_t>(record.data()) != size_) return false;
  unsigned int headBytes = 0;
  type_ = Raw32;
  // Stays 0 for uncompressed records, so that cellOf passes the bits of floats through unchanged.
  minimum_ = 0;
  if (isCompressed) {
    type_ = record[2];
    unsigned int const minimumBytes = record[3];
    headBytes = 2 + minimumBytes;
    // More than 4 bytes wouldn't fit the minimum, and a head larger than the record would make
    // dataSize_ wrap around.
    if (minimumBytes > 4 || size_ < headBytes) return false;
    // Big-endian, with the sign in the first byte only: FF 38 gives -1, then -1 * 256 + 56 = -200.
    for (unsigned int i = 0; i < minimumBytes; ++i)
      minimum_ =
          i == 0 ? static_cast<std::int8_t>(record[4]) : minimum_ * 256 + record[4 + i];
  }
  dataOffset_ = offset_ + sizeFieldBytes + headBytes;
  dataSize_ = size_ - headBytes;
  return true;
}

bool BAIGridBlock::fillBlock(std::span<std::uint8_t const> record,
                             std::span<std::int32_t> cells, int width) const {
  // The data ends the record, so the span must not reach past it, or the decoders start at the
  // wrong byte.
  Data const data = record.last(dataSize_);
  switch (type_) {
    case Constant:
      std::ranges::fill(cells, minimum_);
      return true;
    case Raw1:
      return fillRawBlock<1>(data, cells);
    case Raw4:
      return fillRawBlock<4>(data, cells);
    case Raw8:
      return fillRawBlock<8>(data, cells);
    case Raw16:
      return fillRawBlock<16>(data, cells);
    case Raw32:
      return fillRawBlock<32>(data, cells);
    case Fax:
      return fillFFBlock(data, cells, width);
    case Runs32:
      fillValueRuns<std::uint32_t>(data, cells);
      return true;
    case Runs16:
      fillValueRuns<std::uint16_t>(data, cells);
      return true;
    case Runs8:
    case OtherRuns8:
      fillValueRuns<std::uint8_t>(data, cells);
      return true;
    default:
      fillOtherBlock(data, cells);
      return true;
  }
}

template <int bits>
bool BAIGridBlock::fillRawBlock(Data data, Cells cells) const {
  // Surplus data is ignored, but too little fails before any cell is written: 256 cells of 1 bit
  // need 32 bytes.
  if (data.size() * 8 < cells.size() * bits) return false;
  // A copy that the cells can't alias, so that the loop is vectorised.
  BAIGridBlock const block = *this;
  for (std::size_t i = 0; i < cells.size(); ++i)
    cells[i] = block.cellOf(storedValue<bits>(data.data(), i));
  return true;
}

/// Each row of the tile is a row of run lengths that begins on a byte.
bool BAIGridBlock::fillFFBlock(Data data, Cells cells, int width) const {
  std::unique_ptr<CCITTDecoder> const decoder(CCITTDecoder::construct());
  decoder->setupDecoder(CCITT::ModifiedHuffman, CCITT::MostSignificantFirst,
                        CCITT::ByteAlignedRows, width);
  DecodeBlockStream codes(data.data(), static_cast<int>(data.size()));
  codes.open(Orvi::DataStreamInterface::Read);
  // Rounded up to whole bytes: 20 cells take 3. The row therefore has enough bits for
  // fillRawBlock, whose result needs no check below.
  std::vector<std::uint8_t> row((width + 7) / 8);
  return CodecSupport::unlessThrown([&] {
    decoder->decodeByRow(&codes);
    // The number of cells must be a multiple of the width, because subspan may not go past the
    // end.
    for (; !cells.empty(); cells = cells.subspan(width)) {
      if (!decoder->decodeRow(row.data(), static_cast<int>(row.size()))) return false;
      fillRawBlock<1>(row, cells.first(width));
    }
    return true;
  });
}

/// A count, and the value of so many cells.
template <typename Value>
void BAIGridBlock::fillValueRuns(Data data, Cells cells) const {
  // Stops at a run that is cut off or longer than the cells left, and leaves those as they were.
  // With 16-bit values and a minimum of 100, the bytes 05 00 0A set five cells to 110.
  for (; data.size() > sizeof(Value) && data[0] <= cells.size() && !cells.empty();
       data = data.subspan(1 + sizeof(Value))) {
    std::fill_n(cells.begin(), data[0], cellOf(loadBig<Value>(&data[1])));
    cells = cells.subspan(data[0]);
  }
}

/// Cells with data and cells without take turns.
void BAIGridBlock::fillOtherBlock(Data data, Cells cells) const {
  while (!data.empty() && !cells.empty()) {
    std::size_t const marker = data[0];
    // A marker of 254 stands for 2 cells without data, a marker of 5 for 5 cells with data.
    std::size_t const count = marker > endMarker ? 256 - marker : marker;
    data = data.subspan(1);
    if (marker == endMarker || count > cells.size()) return;
    if (marker > endMarker) {
      // Written as it is; adding the minimum would turn it into an ordinary value.
      std::fill_n(cells.begin(), count, noData);
    } else if (type_ == RunsOfMinimum) {
      std::fill_n(cells.begin(), count, minimum_);
    } else if (type_ == Literals8 || type_ == Literals16) {
      std::size_t const valueBytes = type_ == Literals8 ? 1 : 2;
      // When the data is cut off, the values that are there still count: a count of 5 with 6 bytes
      // left gives three 16-bit cells, and then decoding ends.
      Cells const given = cells.first(std::min(count, data.size() / valueBytes));
      if (type_ == Literals8)
        fillRawBlock<8>(data, given);
      else
        fillRawBlock<16>(data, given);
      if (given.size() < count) return;
      data = data.subspan(count * valueBytes);
    } else {
      return;
    }
    cells = cells.subspan(count);
  }
}
