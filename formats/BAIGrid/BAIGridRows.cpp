// From the tiles of a coverage to its rows.

#include <algorithm>
#include <bit>
#include <climits>
#include <limits>

#include "formats/BAIGrid/BAIGridDataset.h"
#include "formats/common/io/ByteOrder.h"

using CodecSupport::loadBig;

namespace {

// Entries follow the header without gaps: that of tile 3 begins at byte 100 + 3 * 8 = 124.
constexpr std::int64_t indexHeaderBytes = 100;
constexpr std::int64_t entryBytes = 8;
// The most that one read for several records may take, 16 MiB; a single record isn't held to it.
constexpr std::int64_t mostBytesAtOnce = 16 << 20;

// The position just past the record. The size in the index doesn't include the size field at the
// record's start, so that is added.
std::int64_t recordEnd(BAIGridBlock const& block) {
  return block.getBlockOffset() + block.sizeFieldBytes + block.getBlockSize();
}

}  // namespace

void BAIGridDataset::getLine(int row, void* out) {
  if (!isUsable_ || row < 0 || row >= rows_) return;
  if (row / tileHeight_ != tileRow_) fillCurrentBlockRow(row / tileHeight_);
  int const line = row % tileHeight_;
  if (dataType_ == Unsigned8)
    copyLine<std::uint8_t>(line, static_cast<std::uint8_t*>(out), 0, 255, 255);
  else if (dataType_ == Signed16)
    copyLine<std::int16_t>(line, static_cast<std::int16_t*>(out), INT16_MIN, INT16_MAX,
                           INT16_MIN);
  else
    copyLine<std::int32_t>(line, static_cast<std::int32_t*>(out), INT_MIN, INT_MAX, 0);
}

template <typename Cell>
void BAIGridDataset::copyLine(int line, Cell* out, int lowest, int highest, Cell noData) {
  // The last tile may reach past the grid: 10 columns in tiles 4 wide take 4, 4 and then 2 cells.
  for (int tile = 0, left = columns_; left > 0; ++tile, left -= tileWidth_) {
    auto const cells =
        cellsOf(tile).subspan(line * tileWidth_, std::min(left, tileWidth_));
    out = std::transform(cells.begin(), cells.end(), out, [=](std::int32_t cell) {
      return cell >= lowest && cell <= highest ? static_cast<Cell>(cell) : noData;
    });
  }
}

// cells_ holds one tile after another, not image rows; each takes tileWidth_ * tileHeight_ cells.
std::span<std::int32_t> BAIGridDataset::cellsOf(int tileColumn) {
  auto const count = static_cast<std::size_t>(tileWidth_ * tileHeight_);
  return std::span(cells_).subspan(tileColumn * count, count);
}

void BAIGridDataset::fillCurrentBlockRow(int tileRow) {
  // Cells are held as 32-bit integers even for floats, so the float that marks missing data is
  // stored by its bits.
  std::int32_t const noData =
      dataType_ == Float32
          ? std::bit_cast<std::int32_t>(std::numeric_limits<float>::lowest())
          : BAIGridBlock::noData;
  // Stays -1 until all tiles are done. If a step throws, the next getLine starts again instead of
  // using half-filled cells.
  tileRow_ = -1;
  hasDamagedTile_ = false;
  cells_.assign(blocks_.size() * tileWidth_ * tileHeight_, noData);
  readIndexEntries(tileRow);
  readNeighbouringRecords();
  for (int column = 0; column < std::ssize(blocks_); ++column) {
    BAIGridBlock& block = blocks_[column];
    // A tile without a record isn't damage: its cells keep the no-data value from above.
    if (block.getBlockSize() == 0) continue;
    auto const record = recordOf(block);
    if (record.empty() || !block.readBlockHeader(record, isCompressed_) ||
        !block.fillBlock(record, cellsOf(column), tileWidth_)) {
      // Decoding may have filled part of the tile before it failed, so the whole tile is reset.
      std::ranges::fill(cellsOf(column), noData);
      hasDamagedTile_ = true;
    }
  }
  tileRow_ = tileRow;
}

/// An index may end before the grid does, but not before its own length.
void BAIGridDataset::readIndexEntries(int tileRow) {
  // Clears the entries of the previous row of tiles, as fewer may be read this time.
  std::ranges::fill(blocks_, BAIGridBlock());
  std::int64_t const first = std::int64_t{tileRow} * tilesPerRow_;
  // Counts the entries of this row that fit into so many bytes. 180 bytes hold (180 - 100) / 8 =
  // 10 entries; with 4 tiles in a row, tile row 2 begins at entry 8 and gets 2.
  auto const entriesWithin = [&](std::int64_t bytes) {
    return std::clamp<std::int64_t>((bytes - indexHeaderBytes) / entryBytes - first, 0,
                                    std::ssize(blocks_));
  };
  std::int64_t const count = entriesWithin(indexBytes_);
  if (count < entriesWithin(statedIndexBytes_)) hasDamagedTile_ = true;
  if (count == 0) return;
  std::vector<std::uint8_t> entries(count * entryBytes);
  if (!index_->readAt(indexHeaderBytes + first * entryBytes, entries)) {
    hasDamagedTile_ = true;
    return;
  }
  for (std::int64_t i = 0; i < count; ++i) {
    // Offset and size are both counted in 16-bit words, so they are doubled: an offset of 50 is
    // byte 100. The offset is doubled in 64 bits because it might not fit into 32.
    auto const words = loadBig<std::uint32_t>(&entries[i * entryBytes + 4]);
    if (words > UINT16_MAX) {  // more than any record can say of itself
      hasDamagedTile_ = true;
      continue;
    }
    blocks_[i].setBlockOffset(std::int64_t{2} *
                              loadBig<std::uint32_t>(&entries[i * entryBytes]));
    blocks_[i].setBlockSize(2 * words);
  }
}

/// The records of a row usually follow each other: then one read has them all.
void BAIGridDataset::readNeighbouringRecords() {
  std::int64_t start = INT64_MAX, end = 0, used = 0;
  for (BAIGridBlock const& block : blocks_) {
    if (block.getBlockSize() == 0) continue;
    start = std::min(start, block.getBlockOffset());
    end = std::max(end, recordEnd(block));
    used += recordEnd(block) - block.getBlockOffset();
  }
  // Gaps may take up to half of what is read. Three records of 1000 bytes spread over 2500 are
  // read at once, as 2500 <= 6000; spread over 9000, they are left to recordOf, which reads them
  // one by one.
  if (used > 0 && end - start <= std::min(2 * used, mostBytesAtOnce))
    readRecords(start, end);
}

bool BAIGridDataset::readRecords(std::int64_t start, std::int64_t end) {
  recordsStart_ = start;
  records_.resize(end - start);
  // Clearing after a failure keeps recordOf from taking the buffer for valid records.
  if (!tiles_->readAt(start, records_)) records_.clear();
  return !records_.empty();
}

/// Empty when the file ends before it does.
std::span<std::uint8_t const> BAIGridDataset::recordOf(BAIGridBlock const& block) {
  std::int64_t const start = block.getBlockOffset(), end = recordEnd(block);
  bool const isHeld =
      start >= recordsStart_ && end <= recordsStart_ + std::ssize(records_);
  if (!isHeld && !readRecords(start, end)) return {};
  // Points into records_ and holds only until the next readRecords, so a tile must be decoded
  // before the next record is asked for.
  return std::span(records_).subspan(start - recordsStart_, end - start);
}
