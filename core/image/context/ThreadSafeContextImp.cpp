/*
 * Gives access to the pixels of one region of an image, whether they lie in tiles or in a client's
 * buffer, through chunks that `pool_` supplies. The coordinates of single accesses count cells of
 * the width asked for, not pixels, so they are tested against the box in `cells_` for that width;
 * row calls count pixels and are split into one piece per chunk. Writes go into the chunk, and a
 * tile's chunk is then marked `modified` for the pool to store later. Whole tiles take another
 * path: `getTile` holds one and hands out a copy, which `putTile` writes back and `releaseTile`
 * drops.
 */
#include "core/image/context/ThreadSafeContextImp.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>

#include "core/base/ORVIException.h"
#include "core/blit/PixelAccess.h"
#include "core/image/context/CellRequestorImp.h"
#include "core/image/ImageContextException.h"
#include "core/image/StaticImage.h"
#include "core/image/TiledImage.h"
#include "core/image/tiles/Tile.h"
#include "core/model/DataModel.h"
#include "core/session/AutoMutexLocker.h"

namespace Orvi {

namespace {

[[noreturn]] void throwOutOfBounds() {
  throw new ImageContextException(AsciiStringBuffer("Out of bounds request"),
                                  ImageContextException::OutOfBounds);
}

/// Columns of the region in cells of `cellBits`. One that holds several pixels can end
/// before the region does.
BoundingBox cellBox(BoundingBox const& region, int bits, int cellBits) {
  // With 32-bit pixels and 8-bit cells, pixel columns 2 to 5 become cells 8 to 23. With 8-bit
  // pixels and 32-bit cells, columns 8 to 17 become cells 2 to 4, the last of which holds just two
  // pixels of the region.
  std::int64_t first = region.minimum.x;
  std::int64_t const width = std::int64_t(region.maximum.x) - first + 1;
  std::int64_t last;
  if (cellBits <= bits) {
    int const cells = bits / cellBits;
    last = (first + width) * cells - 1;
    first *= cells;
  } else {
    int const pixels = cellBits / bits;
    first /= pixels;
    last = first + (width + pixels - 1) / pixels - 1;
  }
  // A 128-bit pixel has 128 one-bit cells, so the last column no longer fits an int once the
  // region ends beyond pixel 16777215. The sums are therefore done in 64 bits and cut here.
  std::int64_t const most = std::numeric_limits<int>::max();
  return {Offset(static_cast<int>(std::min(first, most)), region.minimum.y),
          Offset(static_cast<int>(std::min(last, most)), region.maximum.y)};
}

bool contains(BoundingBox const& box, int x, int y) {
  return x >= box.minimum.x && x <= box.maximum.x && y >= box.minimum.y &&
         y <= box.maximum.y;
}

/// Another thread can be copying the pixel to its tile.
template <typename Cell>
void storeShared(unsigned char* to, Cell value) {
  // Relaxed order is enough for the cell itself, as the release store to `modified` that follows
  // in `put` orders it for other threads.
  __atomic_store_n(reinterpret_cast<Cell*>(to), value, __ATOMIC_RELAXED);
}

// Stored in two halves, so a copy made in between can hold one old and one new half. `put` sets
// `modified` after both, which marks the tile as changed once more.
void storeShared(unsigned char* to, _ORVI_DATA128 value) {
  storeShared(to, value.low);
  storeShared(to + sizeof value.low, value.high);
}

/// Sets the first `bits` bits: a client's row can end within a cell.
void storeBits(unsigned char* to, unsigned char const* from, std::int64_t bits) {
  // For 12 bits one byte is copied whole, and the mask 0xF0 takes the upper four bits of the next,
  // whose lower four keep what the client has there.
  std::memcpy(to, from, bits / 8);
  // Without this return, the byte after the cell would be read and written back, though it can lie
  // past the end of the buffer.
  if (bits % 8 == 0) return;
  unsigned const mask = 0xFF00u >> (bits % 8) & 0xFFu;
  unsigned char& last = to[bits / 8];
  last = (last & ~mask) | (from[bits / 8] & mask);
}

// Exceptions of the library are thrown as pointers, so whoever catches one has to delete it. The
// destructor needs this wrapper, since an exception that left it would end the program.
template <typename Call>
bool succeeds(Call call) {
  try {
    call();
    return true;
  } catch (ORVIException* failure) {
    delete failure;
  } catch (std::exception const&) {
  }
  return false;
}

// Position of the cell's box in `cells_`, where number 0 is the one-bit box: a 4-byte cell gives 2
// + 1 = 3, the box for 32 bits.
template <typename Cell>
constexpr int cellIndex = std::countr_zero(sizeof(Cell)) + 1;

}  // namespace

// The initializers run in the order of the fields in the class, and `imageRowBits_` needs `bits_`,
// which needs `bitsPerPixel_`; keep that order when moving fields. A context over a client's
// pixels can be written whatever `access` says.
ThreadSafeContextImp::ThreadSafeContextImp(ImageRep* image, Size const& size,
                                           Offset const& offset,
                                           ImageContext::Access access, int cachedTiles)
    : image_(static_cast<ImageImp*>(image)),
      pixelType_(image->dataModel()->pixelType()),
      bitsPerPixel_(image->dataModel()->bitsPerPixel()),
      bits_(DataModel::bitsPerPixel(bitsPerPixel_)),
      imageRowBits_(std::int64_t(image->size().width) * bits_),
      region_(offset, Offset(offset.x + size.width - 1, offset.y + size.height - 1)),
      copier_(newPixelCopier(bitsPerPixel_, false, nullptr)),
      outOfBoundsColor_(image->clearColor()),
      forWrite_(image->usesUserBuffer() || access == ImageContext::ReadWrite) {
  // The order has to match `cellIndex`.
  int const cellBits[] = {1, 8, 16, 32, 64, 128};
  for (std::size_t i = 0; i < cells_.size(); ++i)
    cells_[i] = cellBox(region_, bits_, cellBits[i]);
  // `tiledImage_` stays null for a client's pixels, and the other methods tell the two kinds of
  // image apart by that.
  if (image->usesUserBuffer()) {
    auto* const pixels = static_cast<StaticImage*>(image);
    // The client's pixels act as one chunk whose width is in bytes, rounded up: ten 1-bit pixels
    // take two bytes.
    pool_.construct(
        pixels->dataPtr(), pixels->bytesPerRow(),
        Size(static_cast<int>((imageRowBits_ + 7) / 8), image->size().height));
  } else {
    tiledImage_ = static_cast<TiledImage*>(image);
    RowColumn tiles;
    tiledImage_->numTiles(tiles.row, tiles.column);
    pool_.construct(tiledImage_, tiles, cachedTiles);
  }
}

ThreadSafeContextImp::~ThreadSafeContextImp() {
  // After `detach` there is neither an image to store into nor a list to leave.
  if (!image_) return;
  // A tile that was got but never put is dropped here together with its changes.
  releaseTile();
  // Tiles that can't be stored are handed to the image, so that their changes outlive the context.
  // A failure of that is swallowed as well.
  if (!succeeds([this] { pool_.flushCache(); }))
    succeeds([this] { tiledImage_->keepUnstored(pool_.takeModified()); });
  // Comes last, so the image still lists the context while its changes are being stored.
  if (id_ != unregistered) image_->unregisterContext(id_);
}

void ThreadSafeContextImp::writeBack() { pool_.writeBack(); }

void ThreadSafeContextImp::detach() {
  releaseTile();
  pool_.detach();
  image_ = nullptr;
  tiledImage_ = nullptr;
  // `get` tests only the boxes and not `image_` on its fast path, so `cells_` has to be reset
  // along with the region.
  region_ = BoundingBox();
  cells_.fill(region_);
}

DataModelAttributes::PixelType ThreadSafeContextImp::getPixelType() const {
  return pixelType_;
}

void ThreadSafeContextImp::setOutOfBoundsBehavior(int behavior) {
  // Choosing a behaviour also sets the colour to zero, so a call of `setOutOfBoundsColor` has to
  // come after this one to have an effect.
  returnsColor_ = behavior == ImageContext::ReturnColor;
  outOfBoundsColor_.setToZero();
}

void ThreadSafeContextImp::setOutOfBoundsColor(ImagePixel color) {
  outOfBoundsColor_ = color;
}

void ThreadSafeContextImp::requireColor() const {
  // A detached context throws even if a colour was set.
  if (!returnsColor_ || !image_) throwOutOfBounds();
}

void ThreadSafeContextImp::requireWritable() const {
  if (!image_) throwOutOfBounds();
  if (!forWrite_)
    throw new ImageContextException(
        AsciiStringBuffer("Attempted Write with a ReadOnly Context"),
        ImageContextException::ReadOnlyContext);
}

template <typename Cell>
bool ThreadSafeContextImp::contains(int x, int y) const {
  return Orvi::contains(cells_[cellIndex<Cell>], x, y);
}

template <typename Cell>
Cell ThreadSafeContextImp::get(int x, int y) {
  if (contains<Cell>(x, y)) [[likely]] {
    // The pool is addressed in bytes: cell 5 of a 4-byte type starts at byte 20. When the pool has
    // no pixel at hand, `getFromAfar` fetches the chunk.
    int const size = sizeof(Cell);
    if (unsigned char const* pixel = pool_.atHand(x * size, y, size)) [[likely]]
      return loadPixel<Cell>(pixel, 0);
  }
  return getFromAfar<Cell>(x, y);
}

/// Apart from `get`, which stays short: most pixels lie in the tile of the one before.
template <typename Cell>
[[gnu::noinline]] Cell ThreadSafeContextImp::getFromAfar(int x, int y) {
  if (!contains<Cell>(x, y)) {
    requireColor();
    return outOfBoundsColor_.as<Cell>();
  }
  int const size = sizeof(Cell);
  Chunk const& chunk = pool_.chunkAt(x * size, y);
  // The rows of a client's pixels can end within a cell.
  int const left = chunk.firstByte + chunk.rowBytes - x * size;
  // Starts as zero, so the bytes past the row's end read as zero: in a row of 10 bytes, the 4-byte
  // cell 2 starts at byte 8 and gets two bytes.
  Cell value{};
  std::memcpy(&value, chunk.at(x * size, y), std::min(left, size));
  return value;
}

template <typename Cell>
void ThreadSafeContextImp::getCell(int x, int y, int edge, Cell* pixels) {
  // Two opposite corners are enough, as the region is a rectangle.
  bool const inside = contains<Cell>(x, y) && contains<Cell>(x + edge - 1, y + edge - 1);
  int const size = sizeof(Cell);
  for (int row = y; row < y + edge; ++row, pixels += edge) {
    if (inside) {
      // Asked anew for each row, because the square can reach down into another tile.
      Chunk const& chunk = pool_.chunkAt(x * size, row);
      // Tests the last byte of the row. With tiles 32 bytes wide, four 4-byte pixels from column 6
      // span bytes 24 to 39 and so cross into the next tile; they are then read one by one.
      if (chunk.contains((x + edge) * size - 1, row)) {
        std::memcpy(pixels, chunk.at(x * size, row), edge * size);
        continue;
      }
    }
    // `get` also applies the out-of-bounds behaviour to each pixel, so a square that is partly
    // outside gets the colour only where it has to.
    for (int i = 0; i < edge; ++i) pixels[i] = get<Cell>(x + i, row);
  }
}

template <typename Cell>
void ThreadSafeContextImp::put(int x, int y, Cell value) {
  // Writes outside the region throw even when reads there return a colour.
  if (!contains<Cell>(x, y)) throwOutOfBounds();
  requireWritable();
  int const size = sizeof(Cell);
  Chunk& chunk = pool_.chunkAt(x * size, y);
  unsigned char* const to = chunk.at(x * size, y);
  // `chunk.image` is set for tiles only. A client's pixels are written in place and need no mark.
  if (chunk.image) {
    storeShared(to, value);
    // Set after the pixel and with release order, so a thread that sees the mark also sees the
    // pixel.
    chunk.modified.store(true, std::memory_order_release);
  } else {
    // Bits from the cell to the end of the image's row. With 12 one-bit pixels, an 8-bit write at
    // column 1 has 12 - 8 = 4 left, and the client's other four bits stay.
    std::int64_t const left = imageRowBits_ - std::int64_t(x) * size * 8;
    storeBits(to, reinterpret_cast<unsigned char const*>(&value),
              std::min<std::int64_t>(left, size * 8));
  }
}

int ThreadSafeContextImp::get1(int x, int y) {
  if (!Orvi::contains(cells_[0], x, y)) {
    requireColor();
    return outOfBoundsColor_.value[0];
  }
  // The leftmost pixel is the highest bit of its byte: column 10 is in byte 1, shifted down by 5.
  return *pool_.chunkAt(x / 8, y).at(x / 8, y) >> (7 - x % 8) & 1;
}

void ThreadSafeContextImp::put1(int x, int y, int value) {
  if (!Orvi::contains(cells_[0], x, y)) throwOutOfBounds();
  requireWritable();
  Chunk& chunk = pool_.chunkAt(x / 8, y);
  unsigned char* const to = chunk.at(x / 8, y);
  // Column 10 gives byte 1 and mask 0x20. The whole byte is stored, with the other seven pixels as
  // they were just read.
  unsigned const mask = 0x80u >> (x % 8);
  storeShared(to, static_cast<unsigned char>(value ? *to | mask : *to & ~mask));
  if (chunk.image) chunk.modified.store(true, std::memory_order_release);
}

unsigned char ThreadSafeContextImp::get8(int x, int y) { return get<std::uint8_t>(x, y); }
unsigned short ThreadSafeContextImp::get16(int x, int y) {
  return get<std::uint16_t>(x, y);
}
unsigned int ThreadSafeContextImp::get32(int x, int y) {
  return get<std::uint32_t>(x, y);
}
unsigned long long ThreadSafeContextImp::get64(int x, int y) {
  return get<std::uint64_t>(x, y);
}
_ORVI_DATA128 ThreadSafeContextImp::get128(int x, int y) {
  return get<_ORVI_DATA128>(x, y);
}

void ThreadSafeContextImp::put8(int x, int y, unsigned char value) {
  put<std::uint8_t>(x, y, value);
}
void ThreadSafeContextImp::put16(int x, int y, unsigned short value) {
  put<std::uint16_t>(x, y, value);
}
void ThreadSafeContextImp::put32(int x, int y, unsigned int value) {
  put<std::uint32_t>(x, y, value);
}
void ThreadSafeContextImp::put64(int x, int y, unsigned long long value) {
  put<std::uint64_t>(x, y, value);
}
void ThreadSafeContextImp::put128(int x, int y, _ORVI_DATA128 value) { put(x, y, value); }

void ThreadSafeContextImp::flush() { pool_.flushCache(); }

ImagePixel ThreadSafeContextImp::getPixel(int x, int y) {
  ImagePixel pixel(pixelType_);
  // Each case uses a cell as wide as a pixel, so here `x` counts pixels.
  switch (bitsPerPixel_) {
    case DataModelAttributes::Bits1:
      pixel.set(static_cast<std::uint8_t>(get1(x, y)));
      break;
    case DataModelAttributes::Bits8:
      pixel.set(get<std::uint8_t>(x, y));
      break;
    case DataModelAttributes::Bits16:
      pixel.set(get<std::uint16_t>(x, y));
      break;
    case DataModelAttributes::Bits32:
      pixel.set(get<std::uint32_t>(x, y));
      break;
    case DataModelAttributes::Bits64:
      pixel.set(get<std::uint64_t>(x, y));
      break;
    case DataModelAttributes::Bits128:
      pixel.set(get<_ORVI_DATA128>(x, y));
      break;
  }
  return pixel;
}

void ThreadSafeContextImp::putPixel(int x, int y, ImagePixel value) {
  switch (bitsPerPixel_) {
    case DataModelAttributes::Bits1:
      // The pixel is in the first byte of the value, and anything but zero sets it.
      put1(x, y, value.value[0]);
      break;
    case DataModelAttributes::Bits8:
      put(x, y, value.as<std::uint8_t>());
      break;
    case DataModelAttributes::Bits16:
      put(x, y, value.as<std::uint16_t>());
      break;
    case DataModelAttributes::Bits32:
      put(x, y, value.as<std::uint32_t>());
      break;
    case DataModelAttributes::Bits64:
      put(x, y, value.as<std::uint64_t>());
      break;
    case DataModelAttributes::Bits128:
      put(x, y, value.as<_ORVI_DATA128>());
      break;
  }
}

bool ThreadSafeContextImp::containsRun(int y, int x, int count) const {
  // Compares `count - 1` with the distance to the right edge, since `x + count` could overflow. In
  // a region that ends at column 99, ten pixels from column 90 give 9 <= 9 and fit, eleven don't.
  // An empty run may start one past the edge.
  return count >= 0 && y >= region_.minimum.y && y <= region_.maximum.y &&
         x >= region_.minimum.x && count - 1 <= region_.maximum.x - x;
}

/// Calls `visit(chunk, row, first, done, n)` for each tile that a run crosses: `n` pixels
/// from number `first` of the tile's row, after `done` of the run.
template <typename Visit>
void ThreadSafeContextImp::forEachRun(int y, int x, int count, Visit visit) {
  for (int done = 0; done < count;) {
    // With 32-bit pixels and tiles 64 pixels wide, ten pixels from column 60 start at byte 240:
    // the first visit gets `first` 60 and `n` 4, the second `first` 0, `done` 4 and `n` 6.
    // Positions are in 64-bit bits, as a byte can hold several pixels and a wide row has more bits
    // than an int can count.
    std::int64_t const bit = (std::int64_t(x) + done) * bits_;
    Chunk& chunk = pool_.chunkAt(static_cast<int>(bit / 8), y);
    std::int64_t const first = (bit - std::int64_t(chunk.firstByte) * 8) / bits_;
    std::int64_t const pixels = std::int64_t(chunk.rowBytes) * 8 / bits_;
    int const n = static_cast<int>(std::min<std::int64_t>(count - done, pixels - first));
    visit(chunk, chunk.rowAt(y), static_cast<int>(first), done, n);
    done += n;
  }
}

/// `write(row, first, done, n)` is told what `forEachRun` tells.
template <typename Write>
void ThreadSafeContextImp::writeRun(int y, int x, int count, Write write) {
  forEachRun(y, x, count,
             [&](Chunk& chunk, unsigned char* row, int first, int done, int n) {
               // The copier writes without the atomic stores that `put` uses, so the pool's lock
               // keeps others away instead. It is taken per chunk, after `chunkAt` has returned,
               // and covers the mark too.
               AutoMutexLocker const locker(pool_.lock());
               write(row, first, done, n);
               if (chunk.image) chunk.modified.store(true, std::memory_order_release);
             });
}

void ThreadSafeContextImp::getRow(int y, int x, int count, void* pixels) {
  auto* const out = static_cast<unsigned char*>(pixels);
  // A run that is only partly inside isn't cut: all of it reads as the colour. `putRow` does cut.
  if (!containsRun(y, x, count)) {
    requireColor();
    copier_->draw(out, 0, outOfBoundsColor_, count);
    return;
  }
  forEachRun(y, x, count, [&](Chunk&, unsigned char* row, int first, int done, int n) {
    copier_->copy(out, done, row, first, n);
  });
}

void ThreadSafeContextImp::putRow(int y, int x, int count, void* pixels) {
  requireWritable();
  int skipped = 0;
  if (!containsRun(y, x, count)) {
    // Where reads outside have a colour, writes outside are dropped; otherwise they throw.
    requireColor();
    if (y < region_.minimum.y || y > region_.maximum.y) return;
    // In a region of columns 0 to 99, twenty pixels from column -5 become columns 0 to 14, and
    // `skipped` is 5, so that the input is read from its sixth pixel.
    std::int64_t const first = std::max(x, region_.minimum.x);
    std::int64_t const end = std::min<std::int64_t>(std::int64_t(x) + count,
                                                    std::int64_t(region_.maximum.x) + 1);
    if (first >= end) return;
    skipped = static_cast<int>(first - x);
    x = static_cast<int>(first);
    count = static_cast<int>(end - first);
  }
  auto* const in = static_cast<unsigned char*>(pixels);
  writeRun(y, x, count, [&](unsigned char* row, int first, int done, int n) {
    copier_->copy(row, first, in, skipped + done, n);
  });
}

void ThreadSafeContextImp::setRow(int y, int x, int count, ImagePixel value) {
  requireWritable();
  // Unlike `putRow`, this never cuts the run, whatever the out-of-bounds behaviour.
  if (!containsRun(y, x, count)) throwOutOfBounds();
  writeRun(y, x, count, [&](unsigned char* row, int first, int, int n) {
    copier_->draw(row, first, value, n);
  });
}

bool ThreadSafeContextImp::getTile(int row, int column, unsigned char*& data) {
  if (!image_) throwOutOfBounds();
  // The client's whole buffer counts as the tile, whichever one is asked for. Nothing is held, so
  // a later `putTile` or `releaseTile` has nothing to do.
  if (!tiledImage_) {
    data = static_cast<unsigned char*>(image_->getUserBuffer());
    return true;
  }
  if (heldPixels_)
    throw new ImageContextException(AsciiStringBuffer("Tile Already Allocated"),
                                    ImageContextException::TileAlreadyAllocated);
  int rows, columns;
  tiledImage_->numTiles(rows, columns);
  if (row < 0 || row >= rows || column < 0 || column >= columns) throwOutOfBounds();

  // Allocated before the tile is held, so a failure here leaves no hold behind.
  auto pixels = std::make_unique<DataBuffer>(tiledImage_->bytesPerTile());
  // The tile is read from the image below, which has to have the context's own writes by then.
  if (forWrite_) pool_.flushCache();
  heldPosition_ = {row, column};
  pool_.holdTile(heldPosition_);
  try {
    if (tileHasData(row, column)) {
      tiledImage_->readTiles(heldPosition_, 1, false, tiledImage_->wholeTile(),
                             pixels->dataPtr());
    } else {
      Size const size = tiledImage_->tileSize();
      // A blank tile has no pixels to read and is filled with the out-of-bounds colour, which is
      // the image's clear colour until a setter changes it.
      copier_->draw(pixels->dataPtr(), 0, outOfBoundsColor_, size.width * size.height);
    }
  } catch (...) {
    // `heldPixels_` is still null here, so the context's own `releaseTile` would do nothing; the
    // pool has to be told directly.
    pool_.releaseTile();
    throw;
  }
  heldPixels_ = std::move(pixels);
  data = heldPixels_->dataPtr();
  return true;
}

void ThreadSafeContextImp::releaseTile() {
  // `heldPixels_` doubles as the sign that a tile is held, which makes a second call harmless.
  if (!heldPixels_) return;
  pool_.releaseTile();
  heldPixels_.reset();
}

bool ThreadSafeContextImp::putTile() {
  if (!heldPixels_) return true;
  // If this or the write throws, the tile stays held, and the caller can still release it.
  requireWritable();
  // While it is still held: who waits for it paints over these pixels.
  tiledImage_->writeBackTile(heldPosition_, heldPixels_->dataPtr());
  releaseTile();
  return true;
}

bool ThreadSafeContextImp::tileHasData(int row, int column) {
  if (!image_) throwOutOfBounds();
  if (!tiledImage_) return row == 0 && column == 0;
  int rows, columns;
  tiledImage_->numTiles(rows, columns);
  // A tile outside the image merely has no data, whereas `getTile` throws for it.
  if (row < 0 || row >= rows || column < 0 || column >= columns) return false;
  RowColumn const at(row, column);
  // Asked under the tile's read lock. Once that is released, another writer can change the answer.
  bool const blank = tiledImage_->lockToRead(at)->isBlank();
  tiledImage_->unlock(at);
  return !blank;
}

CellRequestor* ThreadSafeContextImp::constructCellRequestor(int edge) {
  // Callers have to expect null for an edge outside 2 to 10. The object returned belongs to them
  // and works through this context.
  if (edge < 2 || edge > 10) return nullptr;
  switch (bitsPerPixel_) {
    case DataModelAttributes::Bits1:
      return new CellRequestorImp1(this, edge);
    case DataModelAttributes::Bits8:
      return new CellRequestorImp8(this, edge);
    case DataModelAttributes::Bits16:
      return new CellRequestorImp16(this, edge);
    case DataModelAttributes::Bits32:
      return new CellRequestorImp32(this, edge);
    case DataModelAttributes::Bits64:
      return new CellRequestorImp64(this, edge);
    case DataModelAttributes::Bits128:
      return new CellRequestorImp128(this, edge);
  }
  return nullptr;
}

// The body of `getCell` is in this source file, so callers elsewhere can link only to the cell
// types listed here.
template void ThreadSafeContextImp::getCell(int, int, int, std::uint8_t*);
template void ThreadSafeContextImp::getCell(int, int, int, std::uint16_t*);
template void ThreadSafeContextImp::getCell(int, int, int, std::uint32_t*);
template void ThreadSafeContextImp::getCell(int, int, int, std::uint64_t*);
template void ThreadSafeContextImp::getCell(int, int, int, _ORVI_DATA128*);

}  // namespace Orvi
