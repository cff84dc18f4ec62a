/*
 * Sizes a buffer for whole rows of pixels and remembers how many there are, how wide they are and
 * what bytes each takes.
 */
#include "core/image/tiles/TileDataBuffer.h"

#include <limits>

#include "core/base/ORVIException.h"
#include "core/model/DataModel.h"

namespace Orvi {

TileDataBuffer::TileDataBuffer(int rows, int width,
                               DataModelAttributes::BitsPerPixel bitsPerPixel)
    : bitsPerPixel_(bitsPerPixel),
      rows_(rows),
      width_(width),
      rowBytes_(DataModel::bytesPerRow(width, bitsPerPixel)) {
  // Multiplied as long long: 50000 rows of 50000 bytes make 2500000000, more than an int holds.
  long long const numBytes = static_cast<long long>(rows) * rowBytes_;
  if (numBytes > std::numeric_limits<int>::max())
    throw new ORVIException(AsciiStringBuffer("Allocation failed!"));
  setSize(static_cast<int>(numBytes));
}

TileDataBuffer::TileDataBuffer(TileDataBuffer const&) = default;

TileDataBuffer& TileDataBuffer::operator=(DataBuffer const&) { return *this; }

// Takes the geometry along with the contents, so that getSize and bufferedRowBytes describe what
// is now held.
TileDataBuffer& TileDataBuffer::operator=(TileDataBuffer const& other) {
  DataBuffer::operator=(other);
  bitsPerPixel_ = other.bitsPerPixel_;
  rows_ = other.rows_;
  width_ = other.width_;
  rowBytes_ = other.rowBytes_;
  return *this;
}

void TileDataBuffer::getSize(int& rows, int& width) const {
  rows = rows_;
  width = width_;
}

int TileDataBuffer::bufferedRowBytes() const { return rowBytes_; }

}  // namespace Orvi
