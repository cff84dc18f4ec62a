/*
 * Abstract interface for reading and writing an image's pixels singly, in runs along a row, or a
 * tile at a time. Single pixels have a pair of calls for each width from 1 to 128 bits, and one
 * more pair that carries the value as an `ImagePixel`.
 */
#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"

namespace Orvi {

class CellRequestor;

/// What an `ImageContext` forwards to.
class ImageContextRep {
 public:
  // Virtual, so that an implementation can be deleted through a pointer to this class.
  virtual ~ImageContextRep() = default;
  virtual DataModelAttributes::PixelType getPixelType() const = 0;
  virtual void setOutOfBoundsBehavior(int behavior) = 0;
  virtual void setOutOfBoundsColor(ImagePixel color) = 0;
  virtual int get1(int x, int y) = 0;
  virtual unsigned char get8(int x, int y) = 0;
  virtual unsigned short get16(int x, int y) = 0;
  virtual unsigned int get32(int x, int y) = 0;
  virtual unsigned long long get64(int x, int y) = 0;
  virtual _ORVI_DATA128 get128(int x, int y) = 0;
  virtual void put1(int x, int y, int value) = 0;
  virtual void put8(int x, int y, unsigned char value) = 0;
  virtual void put16(int x, int y, unsigned short value) = 0;
  virtual void put32(int x, int y, unsigned int value) = 0;
  virtual void put64(int x, int y, unsigned long long value) = 0;
  virtual void put128(int x, int y, _ORVI_DATA128 value) = 0;
  virtual void flush() = 0;
  virtual ImagePixel getPixel(int x, int y) = 0;
  virtual void putPixel(int x, int y, ImagePixel value) = 0;
  // In the row calls y comes before x, the reverse of the single-pixel calls; swapped arguments
  // still compile, since both are `int`.
  virtual void getRow(int y, int x, int count, void* pixels) = 0;
  virtual void putRow(int y, int x, int count, void* pixels) = 0;
  virtual void setRow(int y, int x, int count, ImagePixel value) = 0;
  virtual bool getTile(int row, int column, unsigned char*& data) = 0;
  // Neither this nor `putTile` names a tile, so an implementation has to remember which one
  // `getTile` gave out.
  virtual void releaseTile() = 0;
  virtual bool putTile() = 0;
  virtual bool tileHasData(int row, int column) = 0;
  virtual CellRequestor* constructCellRequestor(int edge) = 0;
};

}  // namespace Orvi
