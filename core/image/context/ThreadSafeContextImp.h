#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "core/base/BoundingBox.h"
#include "core/base/DataBuffer.h"
#include "core/base/Offset.h"
#include "core/base/Size.h"
#include "core/blit/PixelCopier.h"
#include "core/image/context/ChunkPool.h"
#include "core/image/context/ImageContextImp.h"
#include "core/image/ImageContext.h"
#include "core/image/tiles/RowColumn.h"

namespace Orvi {

class ImageImp;
class ImageRep;
class TiledImage;

/// The context of tiled images and of those over a client's pixels.
class ThreadSafeContextImp : public ImageContextImp {
 public:
  /// The region lies inside the image. `cachedTiles` is how many tiles the context keeps.
  ThreadSafeContextImp(ImageRep* image, Size const& size, Offset const& offset,
                       ImageContext::Access access, int cachedTiles);

  ~ThreadSafeContextImp() override;
  DataModelAttributes::PixelType getPixelType() const override;
  void setOutOfBoundsBehavior(int behavior) override;
  void setOutOfBoundsColor(ImagePixel color) override;
  int get1(int x, int y) override;
  unsigned char get8(int x, int y) override;
  unsigned short get16(int x, int y) override;
  unsigned int get32(int x, int y) override;
  unsigned long long get64(int x, int y) override;
  _ORVI_DATA128 get128(int x, int y) override;
  void put1(int x, int y, int value) override;
  void put8(int x, int y, unsigned char value) override;
  void put16(int x, int y, unsigned short value) override;
  void put32(int x, int y, unsigned int value) override;
  void put64(int x, int y, unsigned long long value) override;
  void put128(int x, int y, _ORVI_DATA128 value) override;
  void flush() override;
  ImagePixel getPixel(int x, int y) override;
  void putPixel(int x, int y, ImagePixel value) override;
  void getRow(int y, int x, int count, void* pixels) override;
  void putRow(int y, int x, int count, void* pixels) override;
  void setRow(int y, int x, int count, ImagePixel value) override;
  bool getTile(int row, int column, unsigned char*& data) override;
  void releaseTile() override;
  bool putTile() override;
  bool tileHasData(int row, int column) override;
  CellRequestor* constructCellRequestor(int edge) override;

  /// Whether the context can hold changes.
  bool isForWrite() const { return forWrite_; }
  /// Stores the changes in the image, from any thread, while the owner goes on working.
  /// The image's context list is locked, no tile is.
  void writeBack();
  /// The image goes first: the context lets go of it, and every later access is out of
  /// bounds. The image's context list is locked. The context doesn't unregister itself
  /// afterwards.
  void detach();

  /// A single pixel or, outside the region, what the out-of-bounds behaviour says.
  /// `Cell` is an unsigned integer or `_ORVI_DATA128`.
  template <typename Cell>
  Cell get(int x, int y);
  /// A square of pixels, row by row.
  template <typename Cell>
  void getCell(int x, int y, int edge, Cell* pixels);

 private:
  /// The region in cells of 1, 8, 16, 32, 64 and 128 bits.
  using CellBoxes = std::array<BoundingBox, 6>;

  template <typename Cell>
  bool contains(int x, int y) const;
  template <typename Cell>
  Cell getFromAfar(int x, int y);
  template <typename Cell>
  void put(int x, int y, Cell value);
  void requireWritable() const;
  /// Throws unless reads outside the region have a colour.
  void requireColor() const;
  bool containsRun(int y, int x, int count) const;
  template <typename Visit>
  void forEachRun(int y, int x, int count, Visit visit);
  template <typename Write>
  void writeRun(int y, int x, int count, Write write);

  ImageImp* image_;
  TiledImage* tiledImage_ = nullptr;
  DataModelAttributes::PixelType pixelType_;
  DataModelAttributes::BitsPerPixel bitsPerPixel_;
  int bits_;
  std::int64_t imageRowBits_;
  BoundingBox region_;
  CellBoxes cells_;
  ChunkPool pool_;
  std::unique_ptr<PixelCopier> copier_;
  std::unique_ptr<DataBuffer> heldPixels_;
  RowColumn heldPosition_;
  ImagePixel outOfBoundsColor_;
  bool forWrite_;
  bool returnsColor_ = false;
};

}  // namespace Orvi
