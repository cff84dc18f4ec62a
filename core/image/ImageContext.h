#pragma once

#include <memory>

#include "core/image/context/ImageContextRep.h"

namespace Orvi {

/// Pixels, rows and tiles of a region of an image, for one thread at a time.
/// Single pixels are given by column and row, everything else by row and column.
class ImageContext {
 public:
  enum Access : int { ReadOnly = 0, ReadWrite = 1 };

  /// What a read outside the region does; a new context throws.
  enum Behavior : int { ReturnColor = 0, ThrowException = 1 };

  /// Takes ownership.
  explicit ImageContext(ImageContextRep* rep) : rep_(rep) {}
  /// Stores the changes. Where that fails the image keeps them: its next read, copy or
  /// paste stores them or throws.
  ~ImageContext();

  DataModelAttributes::PixelType getPixelType() const { return rep_->getPixelType(); }
  /// Also makes the colour returned for reads outside the region zero.
  void setOutOfBoundsBehavior(Behavior behavior) {
    rep_->setOutOfBoundsBehavior(behavior);
  }
  void setOutOfBoundsColor(ImagePixel color) { rep_->setOutOfBoundsColor(color); }

  // `x` counts cells of the size named, whatever size the image's pixels have: get8 of
  // 32-bit pixels reads single bytes, get32 of 8-bit pixels four at once.

  int get1(int x, int y) { return rep_->get1(x, y); }
  unsigned char get8(int x, int y) { return rep_->get8(x, y); }
  unsigned short get16(int x, int y) { return rep_->get16(x, y); }
  unsigned int get32(int x, int y) { return rep_->get32(x, y); }
  unsigned long long get64(int x, int y) { return rep_->get64(x, y); }
  _ORVI_DATA128 get128(int x, int y) { return rep_->get128(x, y); }

  void put1(int x, int y, int value) { rep_->put1(x, y, value); }
  void put8(int x, int y, unsigned char value) { rep_->put8(x, y, value); }
  void put16(int x, int y, unsigned short value) { rep_->put16(x, y, value); }
  void put32(int x, int y, unsigned int value) { rep_->put32(x, y, value); }
  void put64(int x, int y, unsigned long long value) { rep_->put64(x, y, value); }
  void put128(int x, int y, _ORVI_DATA128 value) { rep_->put128(x, y, value); }

  /// Writes the changes back to the image and forgets what was read.
  void flush() { rep_->flush(); }

  ImagePixel getPixel(int x, int y) { return rep_->getPixel(x, y); }
  void putPixel(int x, int y, ImagePixel value) { rep_->putPixel(x, y, value); }

  /// `count` pixels from column `x` of row `y`, packed as in the image's rows.
  void getRow(int y, int x, int count, void* pixels) {
    rep_->getRow(y, x, count, pixels);
  }
  void putRow(int y, int x, int count, void* pixels) {
    rep_->putRow(y, x, count, pixels);
  }
  void setRow(int y, int x, int count, ImagePixel value) {
    rep_->setRow(y, x, count, value);
  }

  /// Hands out a tile's pixels. Nobody can write the tile, not this thread either, until
  /// `putTile`, which stores them, or `releaseTile`, which drops them. When `putTile`
  /// throws they stay handed out.
  bool getTile(int row, int column, unsigned char*& data) {
    return rep_->getTile(row, column, data);
  }
  void releaseTile() { rep_->releaseTile(); }
  bool putTile() { return rep_->putTile(); }
  bool tileHasData(int row, int column) { return rep_->tileHasData(row, column); }

  /// Reads squares of `edge` x `edge` pixels, 2 to 10; null for other edges.
  /// Owned by the caller, and of no use after the context.
  CellRequestor* constructCellRequestor(int edge) {
    return rep_->constructCellRequestor(edge);
  }

 private:
  friend class Internal;

  std::unique_ptr<ImageContextRep> rep_;
};

}  // namespace Orvi
