/*
 * Moves a region of an image between its tiles and lines in memory, one tile row or tile column at
 * a time. Entering a strip finds memory and with it the number of lines that fit, holding picks a
 * window of them, and then reading or clearing fills that window before it is written back. Along
 * a tile row the bytes go through as they are; along a tile column each tile is turned on the way,
 * in bands that pass through a second buffer. Drafts gathered while writing along rows have to be
 * finished before the strip is left, as leaving drops them.
 */
#include "core/image/tiles/TileStrip.h"

#include <algorithm>
#include <span>

#include "core/image/TiledImage.h"
#include "core/image/tiles/TileDraft.h"
#include "core/image/tiles/TurnPixels.h"
#include "core/paging/Job.h"

namespace Orvi {

namespace {

// Columns are read from all tile rows they cross, so a few at a time at least.
constexpr int fewestColumns = 16;
// Bounds what a few long columns may take: at 2 MiB a column only 8 are held instead of 16.
constexpr std::int64_t mostOwnBytes = 1 << 24;

// What stays in the processor's cache is copied several times as fast as what doesn't.
constexpr std::int64_t cachedBytes = 1 << 22;
// Moving less than this to or from a tile takes hardly less time.
constexpr std::int64_t fewestTileBytes = 1 << 16;
// Taken without asking, so that a job gets on where there is no tile memory left.
constexpr std::int64_t leastBytes = 1 << 16;
// With 1024 bytes to a tile's line this makes bands of 256 rows.
constexpr int turnedBytes = 1 << 18;

// Both are for values from 0 on: 13 with a unit of 8 becomes 16 here and 8 below.
int roundUp(int value, int unit) { return (value + unit - 1) / unit * unit; }
int roundDown(int value, int unit) { return value / unit * unit; }

}  // namespace

// With tiles of 256, 500 pixels from pixel 300 on reach pixel 799: first tile 1, three tiles,
// start 44 and end 32, which is 212 + 256 + 32 pixels. There must be at least one pixel. The end
// is taken from the last pixel, so it is 256 and not 0 where the region stops at a tile's edge.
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

// Entering the same strip again keeps its lines and drafts. The strip's number is set last, so
// that after an exception the next call starts over.
void TileStrip::enter(int strip) {
  if (strip == strip_) return;
  leave();
  // Set before the job is asked, so that leaving releases its memory even if asking fails halfway.
  hasJobMemory_ = true;
  if (!useHandful(strip)) useMemory(*job_.getMemory());
  strip_ = strip;
}

// The strip's own buffer stays for the next strip, but drafts that were not finished are gone.
void TileStrip::leave() {
  if (hasJobMemory_) job_.releaseMemory(nullptr);
  hasJobMemory_ = false;
  drafts_.clear();
  holdNothing();
  strip_ = -1;
}

bool TileStrip::useHandful(int strip) {
  if (direction_ == AlongColumn || image_.isReadAndDrawn()) return false;
  std::int64_t const bytesPerLine = std::int64_t{tiles_} * lineBytes_;
  // With 1024 bytes to a tile's line, 8 tiles could have 512 lines in the cache and get the 256 of
  // a whole tile; 64 tiles get 64 lines. For 256 tiles the minimum for each tile asks for 64
  // lines, which is 16 MiB, and the next check turns that down.
  std::int64_t const wanted = std::min<std::int64_t>(
      std::max(cachedBytes / bytesPerLine, fewestTileBytes / lineBytes_), edge_);
  if (wanted * bytesPerLine > 2 * cachedBytes) return false;
  bool const readsParts = image_.readsParts({strip, firstTile_}, tiles_);
  // Holding less than whole tiles is worth it only where the image can read parts of them.
  if (wanted < edge_ && !readsParts) return false;

  std::span<unsigned char> const spare = job_.getSpareMemory(wanted * bytesPerLine);
  std::int64_t const granted =
      std::min<std::int64_t>(std::ssize(spare) / bytesPerLine, wanted);
  // For 8 tiles of 1024 bytes a line this is 8 lines; for very wide strips it is still one.
  std::int64_t const least =
      std::clamp<std::int64_t>(leastBytes / bytesPerLine, 1, wanted);
  // The job may have granted fewer lines than wanted, so the question of parts comes up again.
  if (std::max(granted, least) < edge_ && !readsParts) return false;
  if (granted < least) {
    useOwnMemory(static_cast<int>(least));
  } else {
    data_ = spare.data();
    capacity_ = static_cast<int>(granted);
  }
  return true;
}

void TileStrip::useMemory(TileMemoryBlock const& block) {
  std::int64_t const bytesPerLine = std::int64_t{tiles_} * lineBytes_;
  std::int64_t const room = block.data ? std::int64_t{block.tiles} * block.tileBytes : 0;
  // Along a row one line is enough to get on. Along a column the lower bound is the unit, so that
  // rounding down to whole bytes never leaves a capacity of 0.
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
  // Strips of the same size follow one another, so the buffer is mostly kept.
  if (own_.numBytes() != numBytes) own_.setSize(numBytes);
  data_ = own_.dataPtr();
  capacity_ = lines;
}

// Both ends are included. With room for 64 lines, from 10 to 255 holds 10 to 73, and from 200 to 0
// holds 137 to 200. The number of held lines is also the distance between the tiles in memory, so
// the old contents mean nothing after this.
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

void TileStrip::clearBehind(int last) {
  // Bits are drawn into bytes, which must hold something.
  if (bits_ == 1) last = firstLine_ - 1;
  for (int tile = 0; tile < tiles_; ++tile) {
    // Here the lines end before the tile does, so even those that will be drawn need clearing for
    // their rest.
    bool const endsImage = tile == tiles_ - 1 && toImageEnd_ && end_ < edge_;
    int const behind = endsImage ? firstLine_ : last + 1;
    int const lines = firstLine_ + lines_ - behind;
    if (lines > 0) image_.clear(at(tile, behind), lines * lineBytes_);
  }
}

// In the example of the constructor the runs are 44 to 255, 0 to 255 and 0 to 31. If the image
// ended there, the last would count as whole, and the tile could be written without regard to
// others.
TileStrip::Run TileStrip::covered(int tile) const {
  int const first = tile == 0 ? start_ : 0;
  return {first, (tile == tiles_ - 1 && !toImageEnd_ ? end_ : edge_) - first};
}

// Rows 44 to 255 become 40 to 255. Starting at a multiple of 8 lets one-bit pixels begin at a
// whole byte of the held line.
void TileStrip::crossedRows(int tile, int& first, int& count) const {
  Run const rows = covered(tile);
  first = roundDown(rows.first, 8);
  count = roundUp(rows.first + rows.count, 8) - first;
}

int TileStrip::rowsTurnedAtOnce() const {
  return roundUp(std::max(turnedBytes / lineBytes_, 1), 8);
}

// Shared by reading and writing, and only ever grown; nothing in it outlasts a call.
unsigned char* TileStrip::turningRoom(int numBytes) {
  if (turning_.numBytes() < numBytes) turning_.setSize(numBytes);
  return turning_.dataPtr();
}

void TileStrip::read() {
  if (direction_ == AlongRow) {
    image_.readTiles({strip_, firstTile_}, tiles_, false,
                     {firstLine_, lines_, 0, lineBytes_}, data_);
    return;
  }
  int const bytes = bytesOf(lines_);
  for (int tile = 0; tile < tiles_; ++tile) {
    RowColumn const at{firstTile_ + tile, strip_};
    int row, rows;
    crossedRows(tile, row, rows);
    // Without reading in parts, all the rows come in a single call instead of one for each band.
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
  if (direction_ == AlongRow)
    writeRows(image, first, last + 1 - first);
  else
    writeColumns(image, first, last + 1 - first);
}

void TileStrip::writeRows(TiledImage& image, int line, int lines) {
  // Other threads can be drawing the rest of the tiles at the two ends.
  int const firstWhole = covered(0).count < edge_ ? 1 : 0;
  // A single tile that is covered in part would give 0 here; the maximum makes the range of whole
  // tiles empty instead.
  int const endWhole = std::max(firstWhole, tiles_ - (covered(tiles_ - 1).count < edge_));
  // All lines of each tile are held here, so the whole tiles lie packed one after the other.
  if (lines == edge_ && endWhole > firstWhole)
    image.writeTiles(strip_, firstTile_ + firstWhole, endWhole - firstWhole,
                     at(firstWhole, line));
  // Drafts from earlier calls stay, so a tile can be put together from several writes.
  drafts_.resize(tiles_);
  for (int tile = 0; tile < tiles_; ++tile) {
    RowColumn const position(strip_, firstTile_ + tile);
    if (Run const columns = covered(tile); columns.count < edge_)
      image.writeColumns(position, {line, lines, 0, lineBytes_}, at(tile, line),
                         columns.first, columns.count);
    else if (lines < edge_)
      image.writeLines(position, line, lines, at(tile, line), drafts_[tile]);
  }
}

void TileStrip::writeColumns(TiledImage& image, int column, int columns) {
  // One-bit columns 13 to 17 are turned as 8 to 23, two bytes a row; the image still gets 13 and 5
  // as what to change.
  int const line = roundDown(column, unit_);
  int const lines = roundUp(column + columns, unit_) - line;
  int const bytes = bytesOf(lines);
  int const band = rowsTurnedAtOnce();
  unsigned char* const room = turningRoom(band * bytes);
  for (int tile = 0; tile < tiles_; ++tile) {
    RowColumn const position(firstTile_ + tile, strip_);
    Run const drawn = covered(tile);
    int row, rows;
    crossedRows(tile, row, rows);
    // One draft takes all bands of the tile and is shown after the last, so columns don't depend
    // on finishing.
    std::unique_ptr<TileDraft> draft;
    for (int end = row + rows; row < end; row += band) {
      int const some = std::min(band, end - row);
      turnPixels(bitsPerPixel_, at(tile, line) + bytesOf(row), lineBytes_, lines, some,
                 room, bytes);
      // Rows are turned eight at a time, and not all of those were drawn.
      int const from = std::max(row, drawn.first);
      int const count = std::min(row + some, drawn.first + drawn.count) - from;
      unsigned char const* const pixels = room + (from - row) * bytes;
      if (columns == edge_)
        image.writeLines(position, from, count, pixels, draft);
      else
        image.writeColumns(position, {from, count, bytesOf(line), bytes}, pixels, column,
                           columns);
    }
    if (draft) draft->show();
  }
}

void TileStrip::finish() {
  // A tile that needed no draft has a null entry.
  for (std::unique_ptr<TileDraft>& draft : drafts_)
    if (draft) draft->show();
  drafts_.clear();
}

}  // namespace Orvi
