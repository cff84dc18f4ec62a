#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/base/IdList.h"
#include "core/image/ImageImp.h"
#include "core/image/Ink.h"
#include "core/image/tiles/RowColumn.h"
#include "core/image/tiles/TileGrid.h"
#include "core/image/tiles/TilePart.h"
#include "core/runtime/ReadManyWriteOneLock.h"

namespace Orvi {

class Chunk;
class TemporaryPagingAndJobManager;
class TileDraft;

/// An image as square tiles, in the page file or still in the image file. Several threads
/// can use it at once.
class TiledImage : public ImageImp {
 public:
  TiledImage();
  ~TiledImage() override;
  /// Deletes the image, once nobody closes its file any more. For who has it listed.
  void letGo();

  ImageRep* construct(ImageRep* source) override;
  ImageRep* construct(Size const& size, DataModel const* model, ImagePixel clearColor,
                      DataModel::TileSize tileSize) override;
  ImageRep* construct(void*, int, int, Size const&, DataModel const*) override;
  ImageRep* construct(RowProviderInterface* input, int orientation,
                      DataModel::TileSize tileSize) override;
  ImageRep* construct(FileReadDescriptor& file, DataModel::TileSize tileSize) override;
  bool operator==(ImageRep const& other) const override;
  Size size() const override;
  int numTiles(int& tileRows, int& tileColumns) const override;
  Size tileSize() const override;
  DataModel const* dataModel() const override;
  FileReadDescriptor* fileReadDescriptor() const override;
  ImagePixel clearColor() const override;
  void setClearColor(ImagePixel color) override;
  bool isValid() const override;
  bool isModified() const override;
  bool usesUserBuffer() const override;
  void setDataModel(DataModel const& model) override;
  void* getUserBuffer() override;
  ImageContextRep* createContext(ImageContext::Access access, Size const& size,
                                 Offset const& offset, int cachedTiles) override;
  RowProviderInterface* read(Size const& size, Offset const& offset) const override;
  RowProviderInterface* read(Size const& size, Offset const& offset,
                             int orientation) const override;
  void clear() override;
  void paste(RowProviderInterface* input, Offset const& offset,
             bool transparent) override;
  void blend(RowProviderInterface* input, Offset const& offset, int blendValue,
             bool transparent) override;
  void addReactor(ImageReactorInterface* reactor) override;
  void removeReactor(ImageReactorInterface* reactor) override;
  bool disablePerTileLocking(bool disable) override;
  unsigned int id() const override;
  void setId(unsigned int id) override;
  void unregisterContext(unsigned int contextId) override;
  void columnarPaste(RowProviderInterface* input, Offset const& offset) override;

  /// A blank image without locks, for one thread.
  ImageRep* construct_temporary(Size const& size, DataModel const* model,
                                ImagePixel clearColor, DataModel::TileSize tileSize);
  /// Stores the rows where a read in that orientation would take them from.
  void pasteOriented(RowProviderInterface* input, Offset const& offset, int orientation);

  /// Whether rows are read from the image's file instead of its tiles: the file reads at
  /// reduced resolution, and the image shows what is in it.
  bool readsFromFile() const;
  /// The region from the file, at the offered resolution that is nearest to `wanted`. It
  /// has a file of its own, so that several can be read at once. Only where
  /// `readsFromFile` says so.
  RowProviderInterface* readFromFile(Size const& size, Offset const& offset,
                                     Size const& wanted) const;

  /// What the image is drawn with. A few strokes don't change it: it is judged again once
  /// a sixteenth of the tiles was written.
  Ink ink() const;

  // Tiles, for those who compose, decompose and edit. Positions are not checked.

  RowColumn whichTile(int row, int column) const;
  int bytesPerTile() const { return bytesPerTile_; }
  int bytesPerTileRow() const { return bytesPerTileRow_; }

  /// Waits for the tile's lock and answers the tile now at that position.
  Tile* lockToRead(RowColumn const& at) const;
  Tile* lockToWrite(RowColumn const& at) const;
  void unlock(Tile const* tile) const;
  void unlock(RowColumn const& at) const;
  /// A client has the tile: nobody writes it until it is taken back.
  void handOut(RowColumn const& at) { grid_.handOut(at); }
  void takeBack(RowColumn const& at) { grid_.takeBack(at); }
  void releaseWriteLock(Tile* tile) const;
  void releaseWriteLock(RowColumn const& at) const;

  /// For as long as its rows are composed or drawn, each job keeps one of these.
  std::shared_ptr<void> reading() const { return reading_; }
  std::shared_ptr<void> drawing() const { return drawing_; }
  /// Rows of the image can be on their way into it. Then no line may be drawn before
  /// those of its whole strip are read.
  bool isReadAndDrawn() const {
    return reading_.use_count() > 1 && drawing_.use_count() > 1;
  }
  /// Whether a few lines of `count` neighbours can be read without the rest. What an
  /// image file decodes each time anew can't.
  bool readsParts(RowColumn const& first, int count) const;
  /// Copies a part of `count` tiles, from `first` to the right or downwards. Takes and
  /// gives back the locks; blank tiles are filled with the clear colour.
  void readTiles(RowColumn const& first, int count, bool downwards, TilePart const& part,
                 unsigned char* pixels) const;
  /// Writes whole lines of a tile. One without stored pixels of its own gets a draft, to
  /// be used for its other lines, too.
  void writeLines(RowColumn const& at, int line, int lines, unsigned char const* pixels,
                  std::unique_ptr<TileDraft>& draft);
  /// Writes some of the columns that `part` holds. The others stay, whoever writes them
  /// at the same time.
  void writeColumns(RowColumn const& at, TilePart const& part,
                    unsigned char const* pixels, int column, int columns);
  /// Copies a part of neighbouring tiles that the caller has locked.
  void readLocked(std::span<Tile* const> tiles, TilePart const& part,
                  unsigned char* pixels) const;
  TilePart wholeTile() const;

  // These tell the reactors. For the first two the caller holds the tile's write lock,
  // and then that of the tile that takes its place when it was shared.

  void writeTile(Tile*& tile, unsigned char const* data);
  void writeTile(RowColumn const& at, unsigned char const* data);
  void writeTiles(int tileRow, int firstColumn, int count, unsigned char const* data);
  void writeColumnTiles(int tileColumn, int firstRow, int count,
                        unsigned char const* data);
  /// A tile that a context changed earlier. It doesn't wait for a client who has the
  /// tile: he has a copy, and may be the one who reads the image.
  void writeBackTile(RowColumn const& at, unsigned char const* data);
  /// Changes that a context couldn't store before it went. Nobody gets pixels of the
  /// image before they are stored.
  void keepUnstored(std::vector<std::unique_ptr<Chunk>> chunks);

  /// Fills a buffer with the clear colour.
  void clear(DataBuffer& buffer) const;
  void clear(unsigned char* buffer, int numBytes) const;
  /// Whether any tile is shared with another image.
  bool isClonal(FileReadDescriptor const*) const;

  /// A context over the whole image that stays the image's. Threads would disturb each
  /// other in it: where there can be several, each makes its own.
  ImageContext* getDefaultCxt();
  void releaseDefaultCxt();

  bool getObjectReadLock() const;
  void releaseObjectReadLock() const;
  bool getObjectWriteLock() const;
  void releaseObjectWriteLock() const;

  /// Neither this image nor its copies use the file any more.
  void closeImageFile();
  void closeFileDescriptor();
  void switchTilesToDefaultPager();

 private:
  friend class TileDraft;

  /// Refuses what can't be cut into tiles, whatever size a damaged file claims.
  DataModel::TileSize chooseTileSize(Size const& size, DataModel::TileSize wanted,
                                     bool preferLargeTiles) const;
  void makeBlank(Size const& size, DataModel const* model, ImagePixel clearColor,
                 DataModel::TileSize tileSize, bool withLocks);
  /// Makes the grid by `construct`, a call of one of its constructions.
  template <typename Construct>
  void makeGrid(Construct construct);
  void fill(std::unique_ptr<RowProviderInterface> input, int orientation,
            DataModel::TileSize tileSize);
  void release();
  void detachContexts();
  /// The descriptor once more; null when there is none or it is closed.
  std::unique_ptr<FileReadDescriptor> copyFile() const;
  /// Leaves the pixels in the file until they are needed. False when it is read at once.
  bool loadOnDemand(FileReadDescriptor& file, Size const& size,
                    DataModel::TileSize tileSize);
  /// Stores what the contexts of all threads have changed.
  void writeBackContexts() const;
  /// An image and its copies: they share tiles, and with them the file.
  class Family {
   public:
    void add(TiledImage* image);
    void remove(TiledImage* image);
    /// All, as one of their users: none goes before it is released.
    std::vector<TiledImage*> hold();

   private:
    std::mutex lock_;
    std::vector<TiledImage*> images_;
  };
  /// A tile's pixels in a paging system.
  struct Place {
    PagingSystemInterface* pager;
    long long group, block;
  };
  Place placeOf(Tile const& tile) const;
  /// Neighbours in a group.
  void readRun(std::span<Place const> places, TilePart const& part,
               unsigned char* pixels) const;
  /// The page file that has the tile's pixels, if a part of them can be overwritten.
  TemporaryPagingAndJobManager* pageFileOf(Tile const& tile, Place const& place) const;
  /// The image is modified, and the reactors are told which tiles.
  void tilesWritten(RowColumn const& first, int count, bool downwards);

  std::atomic<int> users_ = 1;  // its owner, and those who close its file
  unsigned int id_ = 0;
  std::shared_ptr<Family> family_ = std::make_shared<Family>();
  mutable TileGrid grid_;
  mutable std::mutex fileLock_;
  mutable int fileUsers_ = 0;  // who copy the descriptor just now; under fileLock_
  std::unique_ptr<FileReadDescriptor> file_;
  std::atomic<bool> fileClosed_ = false;  // clients can still hold the descriptor
  bool readsFile_ = false;
  std::unique_ptr<DataModel> model_;
  ImagePixel clearColor_;
  int bytesPerTileRow_ = 0;
  int bytesPerTile_ = 0;
  IdList reactors_;
  mutable IdList contexts_;
  Size size_;
  int tileEdge_ = 0;
  std::unique_ptr<ReadManyWriteOneLock> objectLock_;
  std::shared_ptr<void> const reading_ = std::make_shared<char>();
  std::shared_ptr<void> const drawing_ = std::make_shared<char>();
  std::unique_ptr<ImageContext> defaultContext_;          // under the context list's lock
  mutable std::vector<std::unique_ptr<Chunk>> unstored_;  // under the same
  std::atomic<std::uint64_t> changes_ = 0;  // tiles written since the image was made
  // After the number of changes at the time when it was judged, and one.
  mutable std::atomic<std::uint64_t> ink_ = 0;
  bool valid_ = false;
  bool lockingFixed_ = false;
};

/// The tile size that suits an image. Large tiles are preferred for files that read at
/// reduced resolution.
DataModel::TileSize recommendTileSize(Size size, DataModel const* model,
                                      bool preferLargeTiles);

}  // namespace Orvi
