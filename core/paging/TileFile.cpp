/*
 * Decodes tiles from an image file that may be written over while it is open. Each read runs
 * inside whileUnchanged, which hands it a shared Opened. The read decodes into a buffer, then
 * confirm checks that the file is still the same before the pixels are used. If it isn't, openAnew
 * puts a new Opened in place and the read starts again. Pixels come either from the file's own
 * tiles, without rowLock, or as rows of a region, one thread at a time. confirm also keeps hashes
 * of some tiles, which a reopened file has to match.
 */
#include "core/paging/TileFile.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <string_view>

#include "core/base/DataBuffer.h"
#include "core/base/ORVIException.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/image/Internal.h"
#include "core/paging/TemporaryPagingAndJobManager.h"

namespace Orvi {

namespace {

constexpr int largestStoredEdge = 1024;  // larger tiles are read in parts, like strips
constexpr int cutBytes = 1 << 18;        // of tiles that are cut out of larger ones
constexpr std::size_t mostWitnesses = 16;
constexpr int mostTimesInVain = 3;

[[noreturn]] void fail() {
  throw new TemporaryFilePagingSystemException(
      AsciiStringBuffer("Unable to read file."),
      TemporaryFilePagingSystemException::TransferFailed);
}

[[noreturn]] void failAsAnother() {
  throw new FileDescriptorException(AsciiStringBuffer("FileReadDescriptorImp::open"),
                                    FileDescriptorException::FrameNotOpened);
}

/// What was read isn't what the file had when it was opened.
struct WrittenOver {};

std::unique_ptr<SubRegionRowIteratorInterface> rowsOf(
    ReadImageFileFrameInterface& frame) {
  std::unique_ptr<RowIteratorInterface> rows(frame.getRowIterator());
  auto* const regions = dynamic_cast<SubRegionRowIteratorInterface*>(rows.get());
  // Fails while `rows` still owns the iterator, so that it is freed. Ownership is let go only once
  // the cast has worked.
  if (!regions) fail();
  rows.release();
  return std::unique_ptr<SubRegionRowIteratorInterface>(regions);
}

}  // namespace

struct TileFile::Opened {
  Opened(FileReadDescriptor const& source, int edge)
      : file(source),
        descriptor(static_cast<FileReadDescriptorImp&>(*Internal::getRep(&file))),
        frame(descriptor.fileFrameInterface()) {
    if (!frame) fail();
    auto* const direct = dynamic_cast<DirectTileReadInterface*>(frame);
    int const stored = direct ? direct->getTileSize(edge) : 0;
    // Zero and negative sizes drop out before the cast to unsigned. A size of 300 is no power of
    // two, so storedEdge stays 0 and the frame is read by rows.
    if (stored >= 8 && stored <= largestStoredEdge &&
        std::has_single_bit(static_cast<unsigned>(stored)))
      storedEdge = stored;
    // With an edge of 256, stored tiles of 128 are joined directly. Stored tiles of 512 leave
    // `tiles` null, but storedEdge keeps the 512 for readWithOthers, and the frame must then be
    // able to give rows of a region.
    if (storedEdge > 0 && storedEdge <= edge)
      tiles = direct;
    else if (!frame->isSupportedAccessMethod(ReadImageFileFrameInterface::SubRegionRows))
      failAsAnother();
  }

  // Has to come before `descriptor` and `frame`: members are initialised in this order, and those
  // two are taken from this copy.
  FileReadDescriptor const file;
  FileReadDescriptorImp const& descriptor;
  ReadImageFileFrameInterface* const frame;
  int storedEdge = 0;  // of the file's tiles, when they hold several of ours or fit in
  /// The frame, where they fit in. Several threads can read them at once.
  DirectTileReadInterface* tiles = nullptr;
  std::mutex rowLock;  // one thread at a time reads rows
};

TileFile::TileFile(FileReadDescriptor const& file, DataModel::TileSize tileSize,
                   Size const& size, DataModelAttributes::BitsPerPixel bitsPerPixel)
    : size_(size) {
  DataModel::tileSize(tileSize, edge_, edge_);
  // Rounds up, so that a partly filled tile at the border counts: a height of 1000 with an edge of
  // 256 gives 1255 / 256 = 4 rows.
  tileRows_ = (size.height + edge_ - 1) / edge_;
  tileColumns_ = (size.width + edge_ - 1) / edge_;
  tileRowBytes_ = DataModel::bytesPerRow(edge_, bitsPerPixel);
  tileBytes_ = tileRowBytes_ * edge_;
  opened_ = std::make_shared<Opened>(file, edge_);
}

TileFile::~TileFile() = default;

bool TileFile::hasStoredTiles() const { return opened()->tiles; }

bool TileFile::hasLargerTiles() const { return opened()->storedEdge > edge_; }

std::shared_ptr<TileFile::Opened> TileFile::opened() const {
  // The caller gets its own reference, so an Opened that openAnew replaces lives on until its last
  // reader is done.
  std::lock_guard const lock(lock_);
  return opened_;
}

template <typename Read>
void TileFile::whileUnchanged(Read read) {
  for (;;) {
    std::shared_ptr<Opened> const opened = this->opened();
    try {
      return read(*opened);
    } catch (WrittenOver) {
    } catch (ORVIException* thrown) {
      // Codecs take for damage what was written over it.
      if (!opened->descriptor.isWrittenOver()) throw;
      // Exceptions are thrown as pointers: one that is swallowed has to be deleted, while `throw;`
      // above passes the same object on.
      delete thrown;
    }
    // The client can be asked for its side files.
    waitUnlocked([self = shared_from_this(), opened] { self->openAnew(opened); });
  }
}

void TileFile::confirm(Opened const& opened, int tileRow, int firstColumn, int count,
                       unsigned char const* tiles) {
  std::lock_guard const lock(lock_);
  // Another thread may have replaced opened_ while this one was decoding, so being the current
  // Opened counts as much as being unchanged.
  if (&opened != opened_.get() || opened.descriptor.isWrittenOver()) throw WrittenOver();
  timesOpenedInVain_ = 0;
  for (int i = 0; i < count; ++i) {
    // At first every tile is kept. The 16th witness leaves those of tiles 0, 2, ... 14, and from
    // then on every second tile is taken, starting with 16. Skipped tiles are counted too, which
    // keeps the spacing even across a halving.
    if (tilesRead_++ % tilesAWitness_ != 0) continue;
    witnesses_.push_back({tileRow, firstColumn + i,
                          hashOf(tiles + static_cast<long long>(i) * tileBytes_)});
    if (witnesses_.size() < mostWitnesses) continue;
    // Every other one goes: they are spread over all that was read.
    for (std::size_t j = 0; j < mostWitnesses / 2; ++j) witnesses_[j] = witnesses_[2 * j];
    witnesses_.resize(mostWitnesses / 2);
    tilesAWitness_ *= 2;
  }
}

void TileFile::openAnew(std::shared_ptr<Opened> const& writtenOver) {
  std::vector<Witness> witnesses;
  {
    std::lock_guard const lock(lock_);
    // Several readers can find the same Opened written over. The first to replace it wins, and the
    // others just read again with the new one.
    if (opened_ != writtenOver) return;
    // Somebody may go on writing for as long as he likes.
    if (timesOpenedInVain_ == mostTimesInVain) {
      // Reached when three new openings in a row had no read confirmed. Starting again from zero
      // gives a later read its own three attempts.
      timesOpenedInVain_ = 0;
      failAsAnother();
    }
    // A copy, so that decoding the witnesses below doesn't hold lock_ and keep other readers from
    // opened() and confirm.
    witnesses = witnesses_;
  }
  try {
    auto const fresh = std::make_shared<Opened>(writtenOver->file, edge_);
    DataBuffer tile(tileBytes_);
    for (Witness const& witness : witnesses) {
      // Needs no rowLock, since no other thread knows `fresh` yet. Without witnesses nothing is
      // compared, and a file that opens is accepted.
      decode(*fresh, witness.tileRow, witness.column, 1, tile.dataPtr());
      if (hashOf(tile.dataPtr()) != witness.hash) fail();
    }
    std::lock_guard const lock(lock_);
    if (opened_ != writtenOver) return;
    opened_ = fresh;
    ++timesOpenedInVain_;  // until something was read of it
  } catch (ORVIException* thrown) {
    // Whatever ORVIException came from opening or decoding, the reader gets the one from
    // failAsAnother.
    delete thrown;
    failAsAnother();
  }
}

std::size_t TileFile::hashOf(unsigned char const* tile) const {
  constexpr int step = 8;  // lines: all would cost a tenth of the time that reading takes
  std::size_t hash = 0;
  for (int y = 0; y < edge_; y += step)
    hash = 31 * hash + std::hash<std::string_view>()(
                           {reinterpret_cast<char const*>(tile) +
                                static_cast<std::ptrdiff_t>(y) * tileRowBytes_,
                            static_cast<std::size_t>(tileRowBytes_)});
  return hash;
}

void TileFile::readTiles(int tileRow, int firstColumn, int count, unsigned char* tiles) {
  try {
    whileUnchanged([&](Opened& opened) {
      // Taken only for reading rows; stored tiles can be decoded by several threads at once. When
      // taken, it is held until the tiles are confirmed.
      std::unique_lock lock(opened.rowLock, std::defer_lock);
      if (!opened.tiles) lock.lock();
      decode(opened, tileRow, firstColumn, count, tiles);
      confirm(opened, tileRow, firstColumn, count, tiles);
    });
  } catch (...) {
    // The buffer may hold half a decode or pixels that were never confirmed. This also happens
    // when the exception only postpones the read to another attempt.
    std::memset(tiles, 0, static_cast<std::size_t>(count) * tileBytes_);
    throw;
  }
}

void TileFile::readWithOthers(int tileRow, int firstColumn, int count, bool wholeImage,
                              Keep const& keep) {
  whileUnchanged([&](Opened& opened) {
    int const across = std::max(1, opened.storedEdge / edge_);
    Region region{0, 0, tileRows_, tileColumns_};
    int atOnce = tileColumns_;
    if (!wholeImage) {
      // Widens the request to whole stored tiles. With 4 tiles across, row 5 and columns 6 to 8
      // become rows 4 to 7 and columns 4 to 11, cut off at the image's border.
      region.firstRow = tileRow / across * across;
      region.firstColumn = firstColumn / across * across;
      region.rows = std::min(across, tileRows_ - region.firstRow);
      region.columns =
          std::min((firstColumn + count + across - 1) / across * across, tileColumns_) -
          region.firstColumn;
      // Always a multiple of `across`, so no stored tile is split between two passes. With tiles
      // of 65536 bytes and 2 across, 262144 / 131072 = 2, which makes 4 columns at once.
      atOnce = across * std::max(1, cutBytes / (across * tileBytes_));
    }
    // Held while `keep` runs, so `keep` must not read rows of this file itself: the mutex can't be
    // locked twice by one thread.
    std::lock_guard const lock(opened.rowLock);
    auto const rows = rowsOf(*opened.frame);
    DataBuffer tiles(std::min(atOnce, region.columns) * tileBytes_);
    int const endColumn = region.firstColumn + region.columns;
    for (int column = region.firstColumn; column < endColumn; column += atOnce) {
      int const columns = std::min(atOnce, endColumn - column);
      readRows(*rows, {region.firstRow, column, region.rows, columns}, tiles.dataPtr(),
               [&](int row) {
                 // If a later tile row finds the file written over, everything starts again, and
                 // `keep` is given the earlier rows a second time.
                 confirm(opened, row, column, columns, tiles.dataPtr());
                 keep(row, column, columns, tiles.dataPtr());
               });
    }
  });
}

void TileFile::decode(Opened const& opened, int tileRow, int firstColumn, int count,
                      unsigned char* tiles) const {
  if (opened.tiles)
    joinStoredTiles(opened, tileRow, firstColumn, count, tiles);
  else
    readRows(*rowsOf(*opened.frame), {tileRow, firstColumn, 1, count}, tiles, [](int) {});
}

void TileFile::joinStoredTiles(Opened const& opened, int tileRow, int firstColumn,
                               int count, unsigned char* tiles) const {
  int const storedEdge = opened.storedEdge;
  // With an edge of 256 and stored tiles of 128 this is 2: four stored tiles make one tile, and
  // each of their lines fills half of one of its lines.
  int const across = edge_ / storedEdge;
  int const storedRowBytes = tileRowBytes_ / across;
  DataBuffer stored(across > 1 ? storedRowBytes * storedEdge : 0);
  auto const read = [&](int row, int column, unsigned char* target) {
    if (!opened.tiles->getTileData(row, column, target)) fail();
  };
  for (int i = 0; i < count; ++i, tiles += tileBytes_) {
    int const column = firstColumn + i;
    if (across == 1) {
      std::memset(tiles, 0, tileBytes_);  // what the codec doesn't fill
      read(tileRow, column, tiles);
      continue;
    }
    // What lies outside the image is zero.
    if ((tileRow + 1) * edge_ > size_.height || (column + 1) * edge_ > size_.width)
      std::memset(tiles, 0, tileBytes_);
    // Stops at the image's border, so stored tiles that lie wholly outside are never asked for.
    for (int y = 0; y < edge_ && tileRow * edge_ + y < size_.height; y += storedEdge)
      for (int x = 0; x < edge_ && column * edge_ + x < size_.width; x += storedEdge) {
        // Tile row 1 at y = 128 with stored tiles of 128 gives stored row (256 + 128) / 128 = 3.
        read((tileRow * edge_ + y) / storedEdge, (column * edge_ + x) / storedEdge,
             stored.dataPtr());
        for (int line = 0; line < storedEdge; ++line)
          std::memcpy(
              tiles + (y + line) * tileRowBytes_ + x / storedEdge * storedRowBytes,
              stored.dataPtr() + line * storedRowBytes, storedRowBytes);
      }
  }
}

template <typename Use>
void TileFile::readRows(SubRegionRowIteratorInterface& rows, Region const& region,
                        unsigned char* tiles, Use use) const {
  int const startRow = region.firstRow * edge_;
  int const endRow = startRow + region.rows * edge_;
  // Ends are inclusive, hence the -1. The product is formed in 64 bits and then limited to what
  // setEnd can take.
  long long const endColumn =
      static_cast<long long>(edge_) * (region.firstColumn + region.columns) - 1;
  rows.setStart(startRow, region.firstColumn * edge_);
  rows.setEnd(endRow - 1, static_cast<int>(std::min<long long>(
                              endColumn, std::numeric_limits<int>::max())));
  int lastRow, lastColumn;
  rows.getEnd(lastRow, lastColumn);
  if (!rows.beginReadingRows()) fail();

  int const rowBytes = region.columns * tileRowBytes_;
  // A wider row would not fit the tiles that it is cut into below.
  if (rows.numColumns() > region.columns * edge_) fail();
  // As long as a whole row, which is what iterators tell.
  DataBuffer row(std::max(rowBytes, rows.rowBytes()));
  // What lies outside the image is zero.
  std::memset(row.dataPtr(), 0, rowBytes);
  for (int y = startRow; y < endRow; ++y) {
    if (y <= lastRow)
      rows.getRow(&row);
    else if (y == lastRow + 1)
      std::memset(row.dataPtr(), 0, rowBytes);
    for (int i = 0; i < region.columns; ++i)
      std::memcpy(tiles + static_cast<long long>(i) * tileBytes_ +
                      static_cast<long long>(y % edge_) * tileRowBytes_,
                  row.dataPtr() + static_cast<long long>(i) * tileRowBytes_,
                  tileRowBytes_);
    // Not after the last row, so the iterator is never moved beyond its end.
    if (y < lastRow) rows.incrementRowPointer();
    // The tile row is complete only now, and the next one overwrites it, so `use` has to finish
    // with `tiles` before it returns.
    if (y % edge_ == edge_ - 1) use(y / edge_);
  }
  rows.doneReadingRows();
  // readWithOthers uses the same iterator for its next columns, which then start from the full
  // extents.
  rows.setRegionToExtents();
}

}  // namespace Orvi
