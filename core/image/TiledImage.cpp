/*
 * Stores an image as a grid of square tiles whose pixels lie in paging systems, and builds it
 * blank, from rows, from another image or from a file that is read on demand. A read first writes
 * back what contexts still hold, and then takes rows from the image file if nothing was changed,
 * or else composes them from tiles. Writes change tiles under their locks and report them through
 * tilesWritten(), which counts changes and tells the reactors. Images copied from one another form
 * a family, and closeImageFile() goes through all of it, keeping its members alive by raising
 * users_.
 */
#include "core/image/TiledImage.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <limits>
#include <new>
#include <utility>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/blit/OneBit.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/image/context/ThreadSafeContextImp.h"
#include "core/image/ImageConstructionException.h"
#include "core/image/ImageException.h"
#include "core/image/ImageReactorInterface.h"
#include "core/image/Internal.h"
#include "core/image/rows/PasteInput.h"
#include "core/image/rows/RowComposer.h"
#include "core/image/rows/TiledImageDecomposer.h"
#include "core/image/rows/TiledImageTopDownRowDecomposer.h"
#include "core/image/tiles/TileDraft.h"
#include "core/paging/DelayLoadPageSystem.h"
#include "core/paging/DirectReadPagingSystem.h"
#include "core/paging/TemporaryPagingAndJobManager.h"
#include "core/pipeline/ImageFilter.h"
#include "core/runtime/Files.h"
#include "core/session/AutoIdListLocker.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

constexpr int mostTilesAcross = 65535;          // a tile's position has 16 bits each way
constexpr int mostTiles = 1 << 25;              // their records take 3 GB
constexpr int maximumFileExtent = 8388480;      // 65535 tiles of 128 pixels
constexpr long long delayLoadPixels = 1048577;  // from here on files are read on demand
constexpr long long defaultCacheBytes = 1LL << 30;
constexpr int decodedBytes =
    1 << 24;  // tiles taken from an image file for some of their lines

[[noreturn]] void refuse(ImageConstructionException::ExceptionType type) {
  throw new ImageConstructionException(AsciiStringBuffer("TiledImage::construct"), type);
}

int edgeOf(DataModel::TileSize tileSize) {
  int width = 0, height = 0;
  DataModel::tileSize(tileSize, width, height);
  return width;
}

bool isAutomatic(DataModel::TileSize tileSize) {
  return tileSize == DataModel::TileAutomatic ||
         tileSize == DataModel::TileAutomaticAlternate;
}

// Null when the descriptor has a representation of another type, so callers that take a client's
// descriptor have to test the answer.
FileReadDescriptorImp* implementation(FileReadDescriptor const& file) {
  return dynamic_cast<FileReadDescriptorImp*>(Internal::getRep(&file));
}

/// Whether images keep a descriptor of the file that they were made from.
bool isKeptOpen(FileReadDescriptor const& file) {
  if (!mayKeepFilesOpen()) return false;
  auto const keep = ORVISession::Session()->keepingImageFilesOpen();
  return keep == ORVISettingsInterface::KeepOpen ||
         (keep == ORVISettingsInterface::KeepOpenWhenSubSampled &&
          file.loadMethod() == FileReadDescriptor::SubSampledRows);
}

// Two tiles on from {2, 3} is {4, 3} downwards and {2, 5} to the right.
RowColumn neighbour(RowColumn const& first, int distance, bool downwards) {
  return downwards ? RowColumn(first.row + distance, first.column)
                   : RowColumn(first.row, first.column + distance);
}

/// Read locks of neighbouring tiles.
class ReadLocks {
 public:
  // Claims the locks to the right or downwards, the same order as TileGrid::write(). With opposite
  // orders a reader and a writer could each wait for a tile that the other holds.
  ReadLocks(TileGrid const& grid, RowColumn const& first, int count, bool downwards)
      : grid_(grid), first_(first), downwards_(downwards) {
    // With the room reserved, push_back can't fail while it has a newly claimed lock to record.
    tiles_.reserve(count);
    while (static_cast<int>(tiles_.size()) < count)
      tiles_.push_back(grid_.getReadLock(at(static_cast<int>(tiles_.size()))));
  }
  ~ReadLocks() {
    for (int i = 0; i < static_cast<int>(tiles_.size()); ++i)
      grid_.releaseReadLock(at(i));
  }
  ReadLocks(ReadLocks const&) = delete;
  ReadLocks& operator=(ReadLocks const&) = delete;

  std::vector<Tile*> const& tiles() const { return tiles_; }

 private:
  RowColumn at(int i) const { return neighbour(first_, i, downwards_); }

  TileGrid const& grid_;
  RowColumn first_;
  bool downwards_;
  std::vector<Tile*> tiles_;
};

/// Rows of the image's file. Its model can be another by now, as that of its tiles is.
class RowsInModel : public ImageFilter {
 public:
  RowsInModel(RowProviderInterface* rows, DataModel const& model) {
    connectInput(rows);
    init(rows->size(), model);
  }
  // The pixels pass through unchanged; only the model that these rows report is another one.
  void getNextRow(DataBuffer& row) override { input(0)->getNextRow(row); }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }
};

}  // namespace

void TiledImage::Family::add(TiledImage* image) {
  std::lock_guard const lock(lock_);
  images_.push_back(image);
}

void TiledImage::Family::remove(TiledImage* image) {
  std::lock_guard const lock(lock_);
  std::erase(images_, image);
}

// Raises users_ of the family's images, and the caller has to release() each one it gets. The
// count may only rise from above zero, since at zero release() is already deleting the image; the
// exchange fails if it changed in between, and the loop looks again. The pointers stay valid here
// because the destructor needs lock_ to leave the family.
std::vector<TiledImage*> TiledImage::Family::hold() {
  std::lock_guard const lock(lock_);
  std::vector<TiledImage*> held;
  held.reserve(images_.size());
  for (TiledImage* const image : images_) {
    // One that nobody uses any more is about to leave.
    int users = image->users_;
    while (users > 0 && !image->users_.compare_exchange_weak(users, users + 1)) {
    }
    if (users > 0) held.push_back(image);
  }
  return held;
}

TiledImage::TiledImage()
    : clearColor_(DataModelAttributes::PixelData1),
      reactors_(std::numeric_limits<int>::max()),
      contexts_(std::numeric_limits<int>::max()),
      objectLock_(ORVISession::Session()->runTime()->newReadManyWriteOneLock()) {
  reactors_.initializeLocking();
  contexts_.initializeLocking();
  // Comes last, when the lists have their locking, because hold() can hand the image to others
  // from then on.
  family_->add(this);
}

TiledImage::~TiledImage() {
  // Comes first, so that hold() can't find an image that is being taken apart.
  family_->remove(this);
  // A copy in progress holds this lock for reading while it goes through the tiles, which are
  // about to go.
  getObjectWriteLock();
  detachContexts();
  grid_.destruct();
  releaseObjectWriteLock();
}

void TiledImage::letGo() {
  // Here, as the client can delete them from now on.
  detachContexts();
  release();
}

// Whoever lowers the count to zero deletes the image, be it the client's letGo() or a
// closeImageFile() that finishes later.
void TiledImage::release() {
  if (--users_ == 0) delete this;
}

void TiledImage::detachContexts() {
  // Done before the list is locked, as the default context takes itself from that list when it is
  // destroyed.
  releaseDefaultCxt();
  AutoIdListLocker const locker(contexts_);
  // Each pass removes the first entry, so index 0 gives the next one until the list is empty.
  while (auto* const context = static_cast<ThreadSafeContextImp*>(contexts_[0])) {
    contexts_.remove(context);
    context->detach();
  }
}

// Answers a tile size that the model accepts and that keeps the grid within its limits. A size the
// client asked for is used or refused, not replaced.
DataModel::TileSize TiledImage::chooseTileSize(Size const& size,
                                               DataModel::TileSize wanted,
                                               bool preferLargeTiles) const {
  DataModel::TileSize tileSize = wanted;
  if (isAutomatic(wanted)) {
    tileSize = recommendTileSize(size, model_.get(), preferLargeTiles);
    // Tiles of 64 reach 65535 * 64 = 4194240 pixels; a longer side needs the larger ones to stay
    // within the limit.
    if (tileSize == DataModel::Tile64 &&
        std::max(size.width, size.height) > mostTilesAcross * 64 &&
        model_->isCompatibleTileSize(DataModel::Tile128))
      tileSize = DataModel::Tile128;
  } else if (!model_->isCompatibleTileSize(tileSize)) {
    refuse(ImageConstructionException::IncompatibleTileSize);
  }
  // As a long long, it keeps the sums below from overflowing an int.
  long long const edge = edgeOf(tileSize);
  long long const across = (size.width + edge - 1) / edge;
  long long const down = (size.height + edge - 1) / edge;
  // An image of 400000 by 400000 pixels has 6250 * 6250 = 39062500 tiles of 64. That is within the
  // limit each way but above the 33554432 allowed in total.
  if (across > mostTilesAcross || down > mostTilesAcross || across * down > mostTiles)
    refuse(ImageConstructionException::InvalidSize);
  return tileSize;
}

// Runs the callback that builds grid_, and then copies the tile measures that the other methods
// calculate with. size_ has to be set before. The image becomes valid only when the grid stands,
// and running out of memory is reported as NoRoom.
template <typename Construct>
void TiledImage::makeGrid(Construct construct) {
  if (size_.width < 1 || size_.height < 1)
    refuse(ImageConstructionException::InvalidSize);
  try {
    construct();
  } catch (std::bad_alloc const&) {
    refuse(ImageConstructionException::NoRoom);
  }
  tileEdge_ = edgeOf(grid_.tileSize());
  bytesPerTile_ = grid_.bytesPerTile();
  bytesPerTileRow_ = bytesPerTile_ / tileEdge_;
  valid_ = true;
}

void TiledImage::makeBlank(Size const& size, DataModel const* model,
                           ImagePixel clearColor, DataModel::TileSize tileSize,
                           bool withLocks) {
  // Tested before a tile size is chosen, as that choice and the number of tiles are worked out
  // from it.
  if (size.width < 1 || size.height < 1) refuse(ImageConstructionException::InvalidSize);
  model_.reset(model->clone());
  tileSize = chooseTileSize(size, tileSize, false);
  // The colour's bytes are later copied into tiles as they are, so they have to be a pixel of this
  // model.
  if (clearColor.pixelType != model_->pixelType())
    refuse(ImageConstructionException::WrongPixelType);
  size_ = size;
  clearColor_ = clearColor;
  makeGrid([&] {
    if (withLocks)
      grid_.construct(size_, tileSize, model_->bitsPerPixel());
    else
      grid_.constructNoLocks(size_, tileSize, model_->bitsPerPixel());
  });
}

ImageRep* TiledImage::construct(Size const& size, DataModel const* model,
                                ImagePixel clearColor, DataModel::TileSize tileSize) {
  makeBlank(size, model, clearColor, tileSize, true);
  return this;
}

ImageRep* TiledImage::construct_temporary(Size const& size, DataModel const* model,
                                          ImagePixel clearColor,
                                          DataModel::TileSize tileSize) {
  makeBlank(size, model, clearColor, tileSize, false);
  // The grid was made without a mutex, so disablePerTileLocking() must not turn the locking on
  // later.
  lockingFixed_ = true;
  return this;
}

// Makes a copy that shares the source's tiles; whichever image writes a tile first gets one of its
// own. The source's object lock is held throughout, and the local struct releases it on every way
// out, exceptions included.
ImageRep* TiledImage::construct(ImageRep* rep) {
  auto* const source = dynamic_cast<TiledImage*>(rep);
  if (!source) refuse(ImageConstructionException::UnsupportedSource);
  if (!source->getObjectReadLock()) refuse(ImageConstructionException::SourceLocked);
  struct Release {
    TiledImage const& image;
    ~Release() { image.releaseObjectReadLock(); }
  } const release{*source};
  // Otherwise the shared tiles would lack pixels that the source's contexts have changed but not
  // stored.
  source->writeBackContexts();
  size_ = source->size_;
  model_.reset(source->model_->clone());
  clearColor_ = source->clearColor_;
  makeGrid([&] { grid_.construct(&source->grid_); });
  // The copy counts as modified if its source does; an unmodified one can go on reading from the
  // file.
  changes_ = source->changes_.load();
  ink_ = source->ink_.load();
  try {
    auto file = source->copyFile();
    if (file && isKeptOpen(*file)) file_ = std::move(file);
  } catch (ORVIException* thrown) {
    // The file is gone or can't be opened once more. The tiles have one that is open.
    delete thrown;
  }
  readsFile_ = source->readsFile_;
  valid_ = source->valid_;
  // Last: from now on others may close its file.
  source->family_->add(this);
  family_ = source->family_;
  return this;
}

ImageRep* TiledImage::construct(void*, int, int, Size const&, DataModel const*) {
  return nullptr;
}

ImageRep* TiledImage::construct(RowProviderInterface* input, int orientation,
                                DataModel::TileSize tileSize) {
  // Owned from the first line, so the rows are deleted also when a tile size is refused.
  std::unique_ptr<RowProviderInterface> rows(input);
  model_.reset(rows->dataModel()->clone());
  tileSize = chooseTileSize(rows->size(), tileSize, false);
  fill(std::move(rows), orientation, tileSize);
  return this;
}

// Builds the grid for rows that are already at hand and writes them into it. The model has to be
// set before, since the tile layout and the clear colour come from it.
void TiledImage::fill(std::unique_ptr<RowProviderInterface> input, int orientation,
                      DataModel::TileSize tileSize) {
  Size const rows = input->size();
  // The other orientations turn the rows by a quarter, so 300 by 200 pixels of input make an image
  // of 200 by 300.
  size_ = orientation >= OrientationTopDown && orientation <= OrientationHalfTurn
              ? rows
              : Size(rows.height, rows.width);
  clearColor_ = ImagePixel(model_->pixelType());
  makeGrid([&] { grid_.construct(size_, tileSize, model_->bitsPerPixel()); });
  std::unique_ptr<TiledImageDecomposer> const job = TiledImageDecomposer::construct(
      this, input.release(), Offset(), static_cast<Orientation>(orientation), false,
      clearColor_);
  if (job) job->doJob();
  // What was written is the image as it was made.
  changes_ = 0;
}

// Tries to leave the pixels in the file, and reads all rows at once when that isn't possible. A
// frame is chosen first, because the model and the size are the frame's.
ImageRep* TiledImage::construct(FileReadDescriptor& file, DataModel::TileSize tileSize) {
  if (file.selectedFrame() < 0 && !file.setFrame(0))
    refuse(ImageConstructionException::NoSource);
  FileReadDescriptorImp* const frame = implementation(file);
  if (!frame || !file.dataModel()) refuse(ImageConstructionException::NoSource);
  frame->renew();
  model_.reset(file.dataModel()->clone());
  if (!isAutomatic(tileSize) && !model_->isCompatibleTileSize(tileSize))
    refuse(ImageConstructionException::IncompatibleTileSize);
  Size size;
  file.getDataSize(size);
  if (size.width < 1 || size.height < 1 || size.width > maximumFileExtent ||
      size.height > maximumFileExtent)
    refuse(ImageConstructionException::InvalidSize);
  // Large tiles are preferred when the file can deliver reduced rows.
  tileSize = chooseTileSize(
      size, tileSize, frame->isSupportedAccessMethod(FileReadDescriptor::SubSampledRows));

  try {
    if (!frame->isStream() && isKeptOpen(file))
      file_ = std::make_unique<FileReadDescriptor>(file);
    if (loadOnDemand(file, size, tileSize)) return this;
  } catch (FileDescriptorException* thrown) {
    // Others have their names: only this descriptor still has the files open, and they
    // are read now, or lost.
    delete thrown;
  }
  std::unique_ptr<RowProviderInterface> rows(file.read());
  if (!rows) refuse(ImageConstructionException::NoSource);
  fill(std::move(rows), file.dataOrientation(), tileSize);
  return this;
}

// Answers false when the file has to be read at once, in which case no grid was made. True means
// that the grid's tiles refer to a pager that gets them from the file.
bool TiledImage::loadOnDemand(FileReadDescriptor& file, Size const& size,
                              DataModel::TileSize tileSize) {
  FileReadDescriptorImp& frame = *implementation(file);
  // Tiles are fetched by their place in the image, which fits only rows that are stored top down,
  // and the file has to stay within reach for later reads.
  if (file.dataOrientation() != OrientationTopDown || frame.isStream() ||
      !mayKeepFilesOpen())
    return false;
  ORVISession& session = *ORVISession::Session();
  DataModelAttributes::BitsPerPixel const bitsPerPixel = model_->bitsPerPixel();
  // Both pagers are used the same way: the group stands for the file, and the grid is built around
  // it.
  auto const servedBy = [&](PagingSystemInterface* pager, long long group) {
    size_ = size;
    clearColor_ = ImagePixel(model_->pixelType());
    makeGrid([&] { grid_.construct(size_, tileSize, bitsPerPixel, pager, group); });
  };
  DataModel::TileSize stored;
  // The file's own tiles can be used as they are only if their size is exactly the one chosen for
  // the image.
  if (session.isDirectLoadEnabled() &&
      frame.isSupportedAccessMethod(FileReadDescriptor::DirectTiles) &&
      frame.getTileSize(tileSize, stored) && stored == tileSize) {
    DirectReadPagingSystem* const pager = session.directReadPagingSystem();
    servedBy(pager, pager->getGroupId(&file, tileSize, size, bitsPerPixel));
    return true;
  }
  // An image of 1024 by 1024 has 1048576 pixels, one fewer than the limit, and is read at once.
  // The product is formed as a long long, since an int could overflow.
  if (static_cast<long long>(size.width) * size.height < delayLoadPixels ||
      session.delayLoadBehavior() == ORVISettingsInterface::NeverDelayLoad ||
      !frame.isSupportedAccessMethod(FileReadDescriptor::SubRegionRows))
    return false;
  DelayLoadPageSystem* const pager = session.delayLoadPagingSystem();
  bool const subSampled =
      frame.isSupportedAccessMethod(FileReadDescriptor::SubSampledRows);
  bool const keepTiles =
      !subSampled &&
      session.delayLoadBehavior() != ORVISettingsInterface::DelayLoadWithoutPageFile;
  // Else tiles that hold several of the image's would be decoded for each of them.
  if (!keepTiles && !subSampled &&
      !frame.isSupportedAccessMethod(FileReadDescriptor::DirectTiles) &&
      frame.getTileSize(tileSize, stored) && stored > tileSize)
    return false;
  servedBy(pager, pager->getGroupId(&file, tileSize, size, bitsPerPixel, keepTiles));
  // Lets read() take top-down rows from the file for as long as the image isn't modified.
  readsFile_ = subSampled;
  return true;
}

bool TiledImage::operator==(ImageRep const&) const { return false; }

Size TiledImage::size() const { return size_; }

int TiledImage::numTiles(int& tileRows, int& tileColumns) const {
  RowColumn grid;
  int const count = grid_.numTiles(grid);
  tileRows = grid.row;
  tileColumns = grid.column;
  return count;
}

Size TiledImage::tileSize() const { return {tileEdge_, tileEdge_}; }

DataModel const* TiledImage::dataModel() const { return model_.get(); }

// Null once the file counts as closed, although file_ itself stays: a copyFile() in progress can
// still be working with it.
FileReadDescriptor* TiledImage::fileReadDescriptor() const {
  return fileClosed_ ? nullptr : file_.get();
}

ImagePixel TiledImage::clearColor() const { return clearColor_; }

void TiledImage::setClearColor(ImagePixel color) {
  if (color.pixelType != model_->pixelType())
    throw new ImageException(AsciiStringBuffer("TiledImage::setClearColor"),
                             ImageException::WrongPixelType);
  // Blank tiles show the new colour from now on, because readLocked() fills them when they are
  // read.
  clearColor_ = color;
}

bool TiledImage::isValid() const { return valid_; }

bool TiledImage::isModified() const { return changes_ != 0; }

// Answers the ink found last until a sixteenth of the tiles was written since. The remembered
// value holds the count of changes plus one above the lowest 8 bits, so that 0 can mean unknown.
// With 160 tiles and a value from change 4, change 13 gives 16 * 9 = 144 and the old answer;
// change 14 gives 160 and a new look at the pixels.
Ink TiledImage::ink() const {
  // Who writes meanwhile makes the answer an old one.
  std::uint64_t const changes = changes_;
  if (std::uint64_t const known = ink_;
      known && 16 * (changes + 1 - (known >> 8)) < std::uint64_t(grid_.numTiles()))
    return Ink(known & 0xFF);
  std::unique_ptr<RowProviderInterface> const rows(read(size_, Offset(0, 0)));
  Ink const found = inkOf(*rows);
  ink_ = (changes + 1) << 8 | std::uint64_t(found);
  return found;
}

bool TiledImage::usesUserBuffer() const { return false; }

// The pixels stay as they are and are merely understood differently, which is why the new model
// must accept the same number of bits.
void TiledImage::setDataModel(DataModel const& model) {
  if (!model.isCompatibleDataSize(model_->bitsPerPixel()))
    throw new ImageException(AsciiStringBuffer("TiledImage::setDataModel"),
                             ImageException::IncompatibleModel);
  model_.reset(model.clone());
  clearColor_.pixelType = model_->pixelType();
  // The same bytes can be other colours under the new model.
  ink_ = 0;
}

void* TiledImage::getUserBuffer() { return nullptr; }

ImageContextRep* TiledImage::createContext(ImageContext::Access access, Size const& size,
                                           Offset const& offset, int cachedTiles) {
  requireInside(size, offset, "Image::createContext: Region Out Of Bounds");
  // The new context reads from tiles, so what other contexts have changed must be there first.
  writeBackContexts();
  auto context =
      std::make_unique<ThreadSafeContextImp>(this, size, offset, access, cachedTiles);
  AutoIdListLocker const locker(contexts_);
  // With this id the context can be taken from the list again through unregisterContext().
  context->setId(contexts_.add(context.get()));
  return context.release();
}

void TiledImage::unregisterContext(unsigned int contextId) {
  AutoIdListLocker const locker(contexts_);
  contexts_.remove(contextId);
}

// Creates the context at its first use, under the lock of the list, so that two threads don't make
// two. The answer is null when that fails, and the next call tries again.
ImageContext* TiledImage::getDefaultCxt() {
  AutoIdListLocker const locker(contexts_);
  if (defaultContext_) return defaultContext_.get();
  // Enough for one and a half tile edges, but no more than about 1 GB. With an edge of 128 and
  // tiles of 49152 bytes it is min(192, 21846) = 192; the + 1 keeps it from becoming zero.
  int const tiles = static_cast<int>(std::min<long long>(
      tileEdge_ + tileEdge_ / 2, defaultCacheBytes / bytesPerTile_ + 1));
  try {
    auto context = std::make_unique<ThreadSafeContextImp>(this, size_, Offset(),
                                                          ImageContext::ReadOnly, tiles);
    context->setId(contexts_.add(context.get()));
    defaultContext_.reset(Internal::makeContext(context.release()));
  } catch (ORVIException* thrown) {
    // Exceptions are thrown as pointers here, so whoever catches one and goes on has to delete it.
    delete thrown;
  }
  return defaultContext_.get();
}

void TiledImage::releaseDefaultCxt() {
  // Declared before the locker and therefore destroyed after it; the other way round it would go
  // with the list still locked.
  std::unique_ptr<ImageContext> context;
  AutoIdListLocker locker(contexts_);
  context = std::move(defaultContext_);
  // It goes after the lock: it takes itself from the list.
}

void TiledImage::keepUnstored(std::vector<std::unique_ptr<Chunk>> chunks) {
  // Counted at once, so that readsFromFile() doesn't turn to the file while these chunks wait to
  // be written.
  ++changes_;
  AutoIdListLocker const locker(contexts_);
  std::ranges::move(chunks, std::back_inserter(unstored_));
}

// Brings the tiles up to date with what is held in memory. It is const because reading needs it
// too.
void TiledImage::writeBackContexts() const {
  withRetries([this] {
    AutoIdListLocker const locker(contexts_);
    for (auto const& chunk : unstored_) chunk->writeModifiedShared();
    // Cleared only after all of them were written, so a repeated attempt after a failure still
    // finds them.
    unstored_.clear();
    for (int i = 0;
         auto* const context = static_cast<ThreadSafeContextImp*>(contexts_[i]); ++i)
      if (context->isForWrite()) context->writeBack();
  });
}

// Asks twice whether the image is modified: the first test saves the work below, and writing back
// the contexts can itself change tiles.
bool TiledImage::readsFromFile() const {
  if (!readsFile_ || isModified() || !fileReadDescriptor()) return false;
  writeBackContexts();
  return !isModified();
}

// Opens the file a second time for a reader of its own, or answers null when it is closed. While
// the copy is made, Use counts as a user of file_. If closeFileDescriptor() comes in between, it
// merely marks the file as closed, and the last Use to go closes it.
std::unique_ptr<FileReadDescriptor> TiledImage::copyFile() const {
  // Not under the lock: the client can be asked for files. Meanwhile nobody closes it.
  struct Use {
    explicit Use(TiledImage const& used) : image(used) {
      std::lock_guard const lock(image.fileLock_);
      ++image.fileUsers_;
      isOpen = image.fileReadDescriptor();
    }
    ~Use() {
      std::lock_guard const lock(image.fileLock_);
      if (--image.fileUsers_ == 0 && image.fileClosed_) image.file_->close();
    }
    TiledImage const& image;
    bool isOpen;
  } const use(*this);
  return use.isOpen ? std::make_unique<FileReadDescriptor>(*file_) : nullptr;
}

// Reads a region from the file, at a reduced size if one is wanted and offered. The rows can thus
// have another size than wanted, and callers have to ask them for it. Null means that the file or
// its rows can't be had.
RowProviderInterface* TiledImage::readFromFile(Size const& size, Offset const& offset,
                                               Size const& wanted) const {
  std::unique_ptr<FileReadDescriptor> file = copyFile();
  if (!file) return nullptr;
  FileReadDescriptorImp* const frame = implementation(*file);
  Size delivered = size, first, second;
  if (wanted != size && frame->getAvailableResolution(size, wanted, first, second)) {
    auto const distance = [&](Size const& offered) {
      return std::abs(static_cast<long long>(offered.width) - wanted.width);
    };
    // For a wanted width of 500, offers of 400 and 800 are 100 and 300 away, so the first is
    // taken. At equal distance it is the second.
    delivered = distance(first) < distance(second) ? first : second;
  }
  std::unique_ptr<RowProviderInterface> rows(delivered == size
                                                 ? frame->read(size, offset)
                                                 : frame->read(size, offset, delivered));
  return rows ? new RowsInModel(rows.release(), *model_) : nullptr;
}

RowProviderInterface* TiledImage::read(Size const& size, Offset const& offset) const {
  return read(size, offset, OrientationTopDown);
}

RowProviderInterface* TiledImage::read(Size const& size, Offset const& offset,
                                       int orientation) const {
  requireInside(size, offset, "Image::read: Region Out Of Bounds");
  // Contexts can hold newer pixels than both the tiles and the file.
  writeBackContexts();
  if (orientation == OrientationTopDown && readsFromFile()) {
    try {
      if (RowProviderInterface* const rows = readFromFile(size, offset, size))
        return rows;
    } catch (ORVIException* thrown) {
      // The file can't be opened once more. The tiles have one that is open.
      delete thrown;
    }
  }
  return RowComposer::construct(this, size, offset,
                                static_cast<Orientation>(orientation));
}

// Makes tiles blank instead of storing the colour in each; reading fills it in.
void TiledImage::clear() {
  // Comes before the clearing, since contexts that wrote back later would put their old pixels
  // over it.
  writeBackContexts();
  RowColumn grid;
  grid_.numTiles(grid);
  for (int row = 0; row < grid.row; ++row) {
    for (int column = 0; column < grid.column; ++column) {
      TileWriteLock lock(grid_, {row, column});
      if (!lock.tile->isBlank()) grid_.writeTile(lock.tile, nullptr);
    }
    tilesWritten({row, 0}, grid.column, false);
  }
}

void TiledImage::paste(RowProviderInterface* rows, Offset const& offset,
                       bool transparent) {
  std::unique_ptr<RowProviderInterface> owned(rows);
  writeBackContexts();
  PasteInput input(owned.release(), *model_, size_, OrientationTopDown, offset,
                   "TiledImage::paste", transparent);
  if (!input) return;
  // From here on the offset is the one that the input answers, not the one the caller gave.
  TiledImageTopDownRowDecomposer job(this, input.release(), input.offset(),
                                     RowComposer::RowForward, input.hasKey(),
                                     input.key());
  job.doJob();
}

void TiledImage::blend(RowProviderInterface* rows, Offset const& offset, int blendValue,
                       bool transparent) {
  // Taken over before the model is tested, so that the rows are deleted even when the image
  // refuses to blend.
  std::unique_ptr<RowProviderInterface> owned(rows);
  if (model_->dataModelType() != DataModelAttributes::TypeRgb)
    throw new ImageException(AsciiStringBuffer("TiledImage:blend"),
                             ImageException::NotRgb);
  writeBackContexts();
  PasteInput input(owned.release(), *model_, size_, OrientationTopDown, offset,
                   "TiledImage::paste", transparent);
  if (!input) return;
  TiledImageTopDownRowDecomposer job(this, input.release(), input.offset(),
                                     RowComposer::RowForward, blendValue, input.hasKey(),
                                     input.key());
  job.doJob();
}

void TiledImage::pasteOriented(RowProviderInterface* rows, Offset const& offset,
                               int orientation) {
  std::unique_ptr<RowProviderInterface> owned(rows);
  // An unknown orientation leaves the image as it is, and the rows are deleted all the same.
  if (orientation < OrientationTopDown || orientation > OrientationTransverse) return;
  writeBackContexts();
  PasteInput input(owned.release(), *model_, size_, static_cast<Orientation>(orientation),
                   offset, "TiledImage::paste");
  if (!input) return;
  TiledImageDecomposer::construct(this, input.release(), input.offset(),
                                  static_cast<Orientation>(orientation), false,
                                  clearColor_)
      ->doJob();
}

void TiledImage::columnarPaste(RowProviderInterface* input, Offset const& offset) {
  pasteOriented(input, offset, OrientationTurnedRight);
}

void TiledImage::addReactor(ImageReactorInterface* reactor) {
  AutoIdListLocker const locker(reactors_);
  reactors_.add(reactor);
}

void TiledImage::removeReactor(ImageReactorInterface* reactor) {
  AutoIdListLocker const locker(reactors_);
  reactors_.remove(reactor);
}

// Answers whether locking is off now, which for an image from construct_temporary() is true
// whatever was asked for. Don't switch while a tile is locked: the release methods look at the
// same setting, and would leave the lock claimed once it is off.
bool TiledImage::disablePerTileLocking(bool disable) {
  if (!lockingFixed_) grid_.setPerTileLocking(!disable);
  return !grid_.perTileLocking();
}

unsigned int TiledImage::id() const { return id_; }

void TiledImage::setId(unsigned int id) { id_ = id; }

RowColumn TiledImage::whichTile(int row, int column) const {
  // With an edge of 64, pixel row 130 and column 70 lie in tile {2, 1}.
  return {row / tileEdge_, column / tileEdge_};
}

Tile* TiledImage::lockToRead(RowColumn const& at) const { return grid_.getReadLock(at); }

Tile* TiledImage::lockToWrite(RowColumn const& at) const {
  return grid_.getWriteLock(at);
}

void TiledImage::unlock(Tile const* tile) const { grid_.releaseReadLock(tile->at()); }

void TiledImage::unlock(RowColumn const& at) const { grid_.releaseReadLock(at); }

void TiledImage::releaseWriteLock(Tile* tile) const {
  // Goes by position, so it releases the right lock even after a write has put another tile there.
  grid_.releaseWriteLock(tile->at());
}

void TiledImage::releaseWriteLock(RowColumn const& at) const {
  grid_.releaseWriteLock(at);
}

TilePart TiledImage::wholeTile() const { return {0, tileEdge_, 0, bytesPerTileRow_}; }

// Call it with the tile locked, as a writer can move the tile to another block.
TiledImage::Place TiledImage::placeOf(Tile const& tile) const {
  Place place;
  tile.getPageInfo(place.pager, place.group, place.block);
  // What was read from the image file once is in the page file like anything else.
  if (auto* const delayed = dynamic_cast<DelayLoadPageSystem*>(place.pager))
    delayed->findLoaded(place.pager, place.group, place.block);
  return place;
}

// Reads the same part of several tiles, which must all lie in the group of the first, and puts the
// parts one after the other into `pixels`. Whole tiles are fetched with one call. The page file
// can deliver single lines, while from other pagers whole tiles are fetched and the wanted lines
// copied out.
void TiledImage::readRun(std::span<Place const> places, TilePart const& part,
                         unsigned char* pixels) const {
  PagingSystemInterface* const pager = places[0].pager;
  long long const group = places[0].group;
  auto const blocksOf = [](std::span<Place const> some) {
    std::vector<long long> blocks;
    for (Place const& place : some) blocks.push_back(place.block);
    return blocks;
  };
  auto const getTiles = [&](std::span<Place const> some, unsigned char* target) {
    pager->getBlocks(group, static_cast<int>(some.size()), blocksOf(some).data(), target);
  };
  auto* const delayed = dynamic_cast<DelayLoadPageSystem*>(pager);
  // After loading, the tiles are looked up anew and the run is read from where they lie now.
  if (delayed &&
      delayed->load(group, static_cast<int>(places.size()), blocksOf(places).data())) {
    std::vector<Place> loaded(places.begin(), places.end());
    for (Place& place : loaded)
      delayed->findLoaded(place.pager, place.group, place.block);
    return readRun(loaded, part, pixels);
  }
  if (part.size() == bytesPerTile_) return getTiles(places, pixels);

  int const firstByte = part.line * bytesPerTileRow_;
  int const numBytes = part.lines * bytesPerTileRow_;
  // Moves `pixels` itself forward, so that the next tile's lines follow directly.
  auto const copyLines = [&](unsigned char const* line) {
    for (int i = 0; i < part.lines; ++i, line += bytesPerTileRow_, pixels += part.bytes)
      std::memcpy(pixels, line + part.byte, part.bytes);
  };
  if (auto* const pageFile = dynamic_cast<TemporaryPagingAndJobManager*>(pager)) {
    // Lines of full width go straight to their destination; for narrower parts they pass through a
    // buffer from which the columns are cut.
    bool const straight = part.bytes == bytesPerTileRow_;
    DataBuffer lines(straight ? 0 : numBytes);
    for (Place const& place : places) {
      pageFile->getBlockPart(group, place.block, firstByte, numBytes,
                             straight ? pixels : lines.dataPtr());
      if (straight)
        pixels += numBytes;
      else
        copyLines(lines.dataPtr());
    }
    return;
  }
  // Whole tiles are decoded, and neighbours best at once where the file has none.
  bool const ownTiles = !delayed || delayed->hasStoredTiles(group);
  // At most 16 MB are decoded at once, which is 341 tiles of 49152 bytes, and at least one tile
  // however large it is.
  std::size_t const most = ownTiles ? 1 : std::max(1, decodedBytes / bytesPerTile_);
  DataBuffer tiles(static_cast<int>(std::min(most, places.size())) * bytesPerTile_);
  for (std::size_t done = 0; done < places.size();) {
    auto const some = places.subspan(done, std::min(most, places.size() - done));
    getTiles(some, tiles.dataPtr());
    for (std::size_t i = 0; i < some.size(); ++i)
      copyLines(tiles.dataPtr() + i * bytesPerTile_ + firstByte);
    done += some.size();
  }
}

// Tells whether tiles can be read a few lines at a time without decoding them again for each part.
// Blank tiles need no decoding.
bool TiledImage::readsParts(RowColumn const& first, int count) const {
  ReadLocks const locks(grid_, first, count, false);
  return std::ranges::all_of(locks.tiles(), [this](Tile const* tile) {
    if (tile->isBlank()) return true;
    Place const place = placeOf(*tile);
    // Else each part would have its tile decoded anew.
    auto* const delayed = dynamic_cast<DelayLoadPageSystem*>(place.pager);
    return delayed ? delayed->hasRoom(place.group)
                   : place.pager->isWriteable(place.group);
  });
}

void TiledImage::readTiles(RowColumn const& first, int count, bool downwards,
                           TilePart const& part, unsigned char* pixels) const {
  // What comes out of an image file can go into the page file.
  withRetries([&] {
    // Claimed inside the repeated part, so a failed attempt has let go of the tiles before the
    // next one begins.
    ReadLocks const locks(grid_, first, count, downwards);
    readLocked(locks.tiles(), part, pixels);
  });
}

// Splits the tiles into runs that lie in one group and reads each with one call. Two tiles of
// group A, a blank one and one of group B make a read, a fill and another read. The caller holds
// the locks of all of them.
void TiledImage::readLocked(std::span<Tile* const> tiles, TilePart const& part,
                            unsigned char* pixels) const {
  int const count = static_cast<int>(tiles.size());
  std::vector<Place> places;
  unsigned char const* blank = nullptr;
  for (int i = 0; i < count;) {
    unsigned char* const destination = pixels + i * part.size();
    places.clear();
    for (; i < count && !tiles[i]->isBlank(); ++i) {
      Place const place = placeOf(*tiles[i]);
      if (!places.empty() &&
          (place.pager != places[0].pager || place.group != places[0].group))
        break;
      places.push_back(place);
    }
    if (!places.empty()) {
      readRun(places, part, destination);
      continue;
    }
    // The first blank tile is filled with the colour, and later ones are copied from the one
    // before.
    if (blank)
      std::memcpy(destination, blank, part.size());
    else
      clear(destination, static_cast<int>(part.size()));
    blank = destination;
    ++i;
  }
}

// Answers the page file only if part of the tile can be changed in its place. A blank tile has no
// stored pixels to complete the part, and a change to a shared one would show in the other images.
TemporaryPagingAndJobManager* TiledImage::pageFileOf(Tile const& tile,
                                                     Place const& place) const {
  if (tile.isBlank() || tile.numReferences() > 1) return nullptr;
  return dynamic_cast<TemporaryPagingAndJobManager*>(place.pager);
}

// Writes lines of full width into a tile. If the tile can't be changed in place, they are gathered
// in a draft, which the caller gets back and has to pass in again for the tile's further lines.
void TiledImage::writeLines(RowColumn const& at, int line, int lines,
                            unsigned char const* pixels,
                            std::unique_ptr<TileDraft>& draft) {
  TilePart const part{line, lines, 0, bytesPerTileRow_};
  withRetries([&] {
    TileWriteLock const lock(grid_, at);
    Place const place = placeOf(*lock.tile);
    if (auto* const pageFile = draft ? nullptr : pageFileOf(*lock.tile, place))
      return pageFile->storeBlockPart(place.group, place.block, line * bytesPerTileRow_,
                                      static_cast<int>(part.size()), pixels);
    if (!draft) draft = std::make_unique<TileDraft>(*this, *lock.tile);
    draft->write(part, pixels);
  });
  // While there is a draft, the tile itself hasn't changed, so nobody is told yet.
  if (!draft) tilesWritten(at, 1, false);
}

// Replaces some columns of a tile by reading its lines, merging the new pixels and writing the
// lines back. The lock is held from the read to the write, as otherwise another writer's change in
// between would be lost.
void TiledImage::writeColumns(RowColumn const& at, TilePart const& part,
                              unsigned char const* pixels, int column, int columns) {
  int const bits = DataModel::bitsPerPixel(model_->bitsPerPixel());
  withRetries([&] {
    TileWriteLock lock(grid_, at);
    Place const place = placeOf(*lock.tile);
    auto* const pageFile = pageFileOf(*lock.tile, place);
    // A tile without pixels of its own gets them all at once.
    TilePart const lines =
        pageFile ? TilePart{part.line, part.lines, 0, bytesPerTileRow_} : wholeTile();
    DataBuffer merged(static_cast<int>(lines.size()));
    readLocked({&lock.tile, 1}, lines, merged.dataPtr());
    for (int i = 0; i < part.lines; ++i) {
      unsigned char* const to =
          merged.dataPtr() + (part.line - lines.line + i) * bytesPerTileRow_;
      unsigned char const* const from = pixels + i * part.bytes;
      // At 24 bits, column 10 begins at byte 30; if the part starts at byte 24, its pixels are
      // found 6 bytes into each line of the source. At 1 bit, column 10 is bit 2 of byte 1.
      int const byte = column * bits / 8;
      if (bits == 1)
        OneBit::copy(to + byte, column % 8, from + byte - part.byte, column % 8, columns);
      else
        std::memcpy(to + byte, from + byte - part.byte, columns * bits / 8);
    }
    if (pageFile)
      pageFile->storeBlockPart(place.group, place.block, part.line * bytesPerTileRow_,
                               merged.numBytes(), merged.dataPtr());
    else
      grid_.writeTile(lock.tile, merged.dataPtr());
  });
  tilesWritten(at, 1, false);
}

// Has to follow every write to tiles: the count makes the image modified and lets the known ink
// grow old, and the reactors learn of each tile.
void TiledImage::tilesWritten(RowColumn const& first, int count, bool downwards) {
  changes_ += std::uint64_t(count);
  AutoIdListLocker const locker(reactors_);
  for (int n = 0; auto* const reactor = static_cast<ImageReactorInterface*>(reactors_[n]);
       ++n)
    for (int i = 0; i < count; ++i) {
      RowColumn const at = neighbour(first, i, downwards);
      reactor->onModified(at.row, at.column);
    }
}

void TiledImage::writeTile(Tile*& tile, unsigned char const* data) {
  grid_.writeTile(tile, data);
  // Asks the tile for its position after the write, when the pointer can lead to another record
  // and the former one may be deleted.
  tilesWritten(tile->at(), 1, false);
}

void TiledImage::writeTile(RowColumn const& at, unsigned char const* data) {
  grid_.writeTile(at, data);
  tilesWritten(at, 1, false);
}

void TiledImage::writeTiles(int tileRow, int firstColumn, int count,
                            unsigned char const* data) {
  RowColumn const first(tileRow, firstColumn);
  withRetries([&] { grid_.writeTiles(first, count, data); });
  // Outside the repeated part, so that several attempts still count as one change.
  tilesWritten(first, count, false);
}

void TiledImage::writeColumnTiles(int tileColumn, int firstRow, int count,
                                  unsigned char const* data) {
  RowColumn const first(firstRow, tileColumn);
  withRetries([&] { grid_.writeColumnTiles(first, count, data); });
  tilesWritten(first, count, true);
}

void TiledImage::writeBackTile(RowColumn const& at, unsigned char const* data) {
  withRetries([&] {
    TileWriteLock lock(grid_, at, false);
    grid_.writeTile(lock.tile, data);
  });
  tilesWritten(at, 1, false);
}

void TiledImage::clear(DataBuffer& buffer) const {
  clear(buffer.dataPtr(), buffer.numBytes());
}

void TiledImage::clear(unsigned char* buffer, int numBytes) const {
  int const pixelBytes = DataModel::bitsPerPixel(model_->bitsPerPixel()) / 8;
  std::uint8_t const* const value = clearColor_.value;
  if (pixelBytes == 0) {
    // Pixels of less than a byte: the lowest bit of the colour decides about whole bytes.
    std::memset(buffer, value[0] & 1 ? 0xFF : 0, numBytes);
  } else if (std::all_of(value, value + pixelBytes,
                         [&](std::uint8_t byte) { return byte == value[0]; })) {
    std::memset(buffer, value[0], numBytes);
  } else {
    // Each copy doubles what is filled.
    int filled = std::min(pixelBytes, numBytes);
    std::memcpy(buffer, value, filled);
    // For pixels of 3 bytes and a buffer of 20, the filled part grows from 3 to 6 and 12, and the
    // last copy adds 8. It stays a multiple of the pixel until then, which keeps the pattern in
    // step.
    while (filled < numBytes) {
      int const more = std::min(filled, numBytes - filled);
      std::memcpy(buffer + filled, buffer, more);
      filled += more;
    }
  }
}

bool TiledImage::isClonal(FileReadDescriptor const*) const {
  // The descriptor plays no part; one tile shared with another image is enough.
  return grid_.hasSharedTile();
}

bool TiledImage::getObjectReadLock() const { return objectLock_->claimRead(0); }

void TiledImage::releaseObjectReadLock() const { objectLock_->releaseRead(); }

bool TiledImage::getObjectWriteLock() const { return objectLock_->claimWrite(-1); }

void TiledImage::releaseObjectWriteLock() const { objectLock_->releaseWrite(); }

// Closes the file for all images that were copied from one another, as their shared tiles can
// still depend on it. Tiles moved through the first image are found in the default pager when the
// next one is gone through.
void TiledImage::closeImageFile() {
  // None of them goes meanwhile, though they are not locked: the client is told of the
  // progress, and can be asked for a page file.
  struct Held {
    std::vector<TiledImage*> images;
    ~Held() {
      // Deletes an image whose client let go of it in the meantime.
      for (TiledImage* const image : images) image->release();
    }
  } const family{family_->hold()};
  for (TiledImage* const image : family.images) {
    image->closeFileDescriptor();
    image->switchTilesToDefaultPager();
  }
}

void TiledImage::closeFileDescriptor() {
  std::lock_guard const lock(fileLock_);
  if (!file_) return;
  // Set even if the file is in use: new readers are turned away, and the last of the present ones
  // closes it in copyFile().
  fileClosed_ = true;
  if (fileUsers_ == 0) file_->close();
}

void TiledImage::switchTilesToDefaultPager() {
  writeBackContexts();
  grid_.switchTilesToDefaultPager();
}

// Looks for the smallest accepted tile that covers the whole width, then for a large one that fits
// a wide image well, and finally goes down for images of little height.
DataModel::TileSize recommendTileSize(Size size, DataModel const* model,
                                      bool preferLargeTiles) {
  using TileSize = DataModel::TileSize;
  auto const accepts = [&](int tileSize) {
    return model->isCompatibleTileSize(static_cast<TileSize>(tileSize));
  };
  // The numbers 0 to 4 stand for edges of 64, 128, 256, 512 and 1024.
  auto const edge = [](int tileSize) { return 64 << tileSize; };
  if (preferLargeTiles)
    for (int k : {4, 3})
      if (accepts(k)) return static_cast<TileSize>(k);

  int chosen = -1;
  // A width of 200 gives number 2, if the model accepts it, as 256 is the first edge that covers
  // it.
  for (int k = 0; k <= 4 && chosen < 0; ++k)
    if (size.width <= edge(k) && accepts(k)) chosen = k;
  // Wide images take the largest tiles that don't leave the last column half empty.
  constexpr struct {
    int tileSize, width;
  } wide[] = {{4, 9216}, {3, 4608}, {2, 2304}, {1, 640}};
  for (auto const& [k, width] : wide) {
    if (chosen >= 0) break;
    // For a width of 2500 and an edge of 256, the last column uses 196 pixels and leaves 60. That
    // is less than half, so number 2 is taken. The outer remainder turns a full edge into 0 when
    // the width divides evenly.
    int const unused = (edge(k) - size.width % edge(k)) % edge(k);
    if (accepts(k) && unused < edge(k) / 2 && size.width > width) chosen = k;
  }
  if (chosen < 0) chosen = accepts(0) ? 0 : model->defaultTileSize();

  // Low images would leave most of a large tile empty.
  if (size.height <= 64 && accepts(0)) return DataModel::Tile64;
  // An image higher than half a tile fills enough of it to keep the choice made by width.
  if (size.height > edge(chosen) / 2) return static_cast<TileSize>(chosen);
  // A width of 5000 has chosen 512. At a height of 150 the search starts at number 2 and takes 256
  // if the model accepts it; at 200 it starts at 512 again.
  int const smallest = size.height <= 128 ? 1 : size.height <= 192 ? 2 : 3;
  if (size.height <= 320)
    for (int k = smallest; k <= 3; ++k)
      if (accepts(k)) return static_cast<TileSize>(k);
  return static_cast<TileSize>(chosen);
}

}  // namespace Orvi
