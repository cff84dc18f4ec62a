#include "core/image/tiles/TileStrip.h"

#include <algorithm>

#include "core/image/TiledImage.h"
#include "core/image/tiles/TileDraft.h"
#include "core/image/tiles/TurnPixels.h"
#include "core/paging/Job.h"

namespace Orvi {

namespace {

// Columns are read from all tile rows they cross, so a few at a time at least.
constexpr int fewestColumns = 16;
constexpr std::int64_t mostOwnBytes = 1 << 24;

// What stays in the processor's cache is copied several times as fast as what doesn't.
constexpr std::int64_t cachedBytes = 1 << 22;
// Moving less than this to or from a tile takes hardly less time.
constexpr std::int64_t fewestTileBytes = 1 << 16;
constexpr int turnedBytes = 1 << 18;

int roundUp(int value, int unit) { return (value + unit - 1) / unit * unit; }
int roundDown(int value, int unit) { return value / unit * unit; }

}  // namespace

TileStrip::TileStrip(Job& job, TiledImage const& image, Direction direction,
                     int firstPixel, int pixels)
    : job_(job),
      image_(image),
      direction_(direction),
      bitsPerPixel_(image.dataModel()->bitsPerPixel()),
      bits_(DataModel::bitsPerPixel(bitsPerPixel_)),
      edge_(image.tileSize().width),
      lineBytes_(image.bytesPerTileRow()),
      firstTile_(firstPixel / edge_),
      tiles_((firstPixel + pixels - 1) / edge_ - firstTile_ + 1),
      start_(firstPixel % edge_),
      end_((firstPixel + pixels - 1) % edge_ + 1),
      unit_(direction == AlongColumn && bits_ == 1 ? 8 : 1) {
  Size const size = image.size();
  toImageEnd_ = firstPixel + pixels == (direction == AlongRow ? size.width : size.height);
}

TileStrip::~TileStrip() = default;

void TileStrip::enter(int strip) {
  if (strip == strip_) return;
  leave();
  if (int const lines = handful(strip)) {
    useOwnMemory(lines);
  } else {
    block_ = job_.getMemory();
    useMemory(*block_);
  }
  strip_ = strip;
}

void TileStrip::leave() {
  if (block_) job_.releaseMemory(block_);
  block_ = nullptr;
  drafts_.clear();
  holdNothing();
  strip_ = -1;
}

int TileStrip::handful(int strip) const {
  if (direction_ == AlongColumn || image_.isReadAndDrawn()) return 0;
  std::int64_t const bytesPerLine = std::int64_t{tiles_} * lineBytes_;
  std::int64_t const lines = std::min<std::int64_t>(
      std::max(cachedBytes / bytesPerLine, fewestTileBytes / lineBytes_), edge_);
  if (lines * bytesPerLine > 2 * cachedBytes) return 0;
  if (lines < edge_ && !image_.readsParts({strip, firstTile_}, tiles_)) return 0;
  return static_cast<int>(lines);
}

void TileStrip::useMemory(TileMemoryBlock const& block) {
  std::int64_t const bytesPerLine = std::int64_t{tiles_} * lineBytes_;
  std::int64_t const room = block.data ? std::int64_t{block.tiles} * block.tileBytes : 0;
  std::int64_t const fewest =
      direction_ == AlongRow
          ? 1
          : std::clamp<std::int64_t>(mostOwnBytes / bytesPerLine, unit_, fewestColumns);
  std::int64_t const fitting = room / bytesPerLine;
  if (fitting < fewest) return useOwnMemory(roundDown(static_cast<int>(fewest), unit_));
  data_ = block.data;
  capacity_ = roundDown(static_cast<int>(std::min<std::int64_t>(fitting, edge_)), unit_);
}

void TileStrip::useOwnMemory(int lines) {
  int const numBytes = static_cast<int>(std::int64_t{lines} * tiles_ * lineBytes_);
  if (own_.numBytes() != numBytes) own_.setSize(numBytes);
  data_ = own_.dataPtr();
  capacity_ = lines;
}

void TileStrip::hold(int from, int to) {
  int first = roundDown(std::min(from, to), unit_);
  int end = roundUp(std::max(from, to) + 1, unit_);
  if (end - first > capacity_) {
    if (from <= to) {
      first = roundDown(from, unit_);
      end = std::min(end, first + capacity_);
    } else {
      end = roundUp(from + 1, unit_);
      first = std::max(first, end - capacity_);
    }
  }
  firstLine_ = first;
  lines_ = end - first;
}

void TileStrip::read() { readTiles(0, tiles_); }

void TileStrip::readAround(int last) {
  // A stop halfway leaves lines undrawn, which whole bytes of columns would carry along.
  if (unit_ > 1) return read();
  bool const startCovered = start_ == 0;
  bool const endCovered = end_ == edge_ || toImageEnd_;
  int const firstCovered = startCovered ? 0 : 1;
  int const lastCovered = endCovered ? tiles_ - 1 : tiles_ - 2;
  if (!startCovered) readTiles(0, 1);
  if (!endCovered && lastCovered + 1 >= firstCovered) readTiles(tiles_ - 1, 1);
  // What is behind the image's end has the clear colour, as in a blank tile.
  for (int tile = firstCovered; tile <= lastCovered; ++tile) {
    int const behind = tile == tiles_ - 1 && end_ < edge_ ? firstLine_ : last + 1;
    int const lines = firstLine_ + lines_ - behind;
    if (lines > 0) image_.clear(at(tile, behind), lines * lineBytes_);
  }
}

void TileStrip::crossedRows(int tile, int& first, int& count) const {
  first = tile == 0 ? roundDown(start_, 8) : 0;
  int const end = tile == tiles_ - 1 && !toImageEnd_ ? roundUp(end_, 8) : edge_;
  count = end - first;
}

int TileStrip::rowsTurnedAtOnce() const {
  return roundUp(std::max(turnedBytes / lineBytes_, 1), 8);
}

unsigned char* TileStrip::turningRoom(int numBytes) {
  if (turning_.numBytes() < numBytes) turning_.setSize(numBytes);
  return turning_.dataPtr();
}

void TileStrip::readTiles(int first, int count) {
  if (direction_ == AlongRow) {
    image_.readTiles({strip_, firstTile_ + first}, count, false,
                     {firstLine_, lines_, 0, lineBytes_}, at(first, firstLine_));
    return;
  }
  int const bytes = bytesOf(lines_);
  for (int tile = first; tile < first + count; ++tile) {
    RowColumn const at{firstTile_ + tile, strip_};
    int row, rows;
    crossedRows(tile, row, rows);
    int const band = image_.readsParts(at, 1) ? rowsTurnedAtOnce() : rows;
    unsigned char* const room = turningRoom(band * bytes);
    for (int end = row + rows; row < end; row += band) {
      int const some = std::min(band, end - row);
      image_.readTiles(at, 1, true, {row, some, bytesOf(firstLine_), bytes}, room);
      turnPixels(bitsPerPixel_, room, bytes, some, lines_,
                 this->at(tile, firstLine_) + bytesOf(row), lineBytes_);
    }
  }
}

void TileStrip::write(TiledImage& image, int first, int last) {
  int const line = roundDown(first, unit_);
  int const lines = roundUp(last + 1, unit_) - line;
  if (direction_ == AlongRow) {
    if (lines == edge_) return image.writeTiles(strip_, firstTile_, tiles_, at(0, line));
    drafts_.resize(tiles_);
    for (int tile = 0; tile < tiles_; ++tile)
      image.writePart({strip_, firstTile_ + tile}, {line, lines, 0, lineBytes_},
                      at(tile, line), drafts_[tile]);
    return;
  }
  int const bytes = bytesOf(lines);
  int const band = rowsTurnedAtOnce();
  unsigned char* const room = turningRoom(band * bytes);
  for (int tile = 0; tile < tiles_; ++tile) {
    int row, rows;
    crossedRows(tile, row, rows);
    std::unique_ptr<TileDraft> draft;
    for (int end = row + rows; row < end; row += band) {
      int const some = std::min(band, end - row);
      turnPixels(bitsPerPixel_, at(tile, line) + bytesOf(row), lineBytes_, lines, some,
                 room, bytes);
      image.writePart({firstTile_ + tile, strip_}, {row, some, bytesOf(line), bytes},
                      room, draft);
    }
    if (draft) draft->show();
  }
}

void TileStrip::finish() {
  for (std::unique_ptr<TileDraft>& draft : drafts_)
    if (draft) draft->show();
  drafts_.clear();
}

}  // namespace Orvi
