#pragma once

#include "core/base/DataBuffer.h"
#include "core/base/DataModelAttributes.h"
#include "core/base/HeapOperators.h"

namespace Orvi {

/// A buffer that knows the rows it holds.
class TileDataBuffer : public DataBuffer, public HeapOperators {
 public:
  TileDataBuffer(int rows, int width, DataModelAttributes::BitsPerPixel bitsPerPixel);
  TileDataBuffer(TileDataBuffer const& other);

  /// Changes nothing: a plain buffer doesn't know its rows.
  TileDataBuffer& operator=(DataBuffer const& other) override;
  virtual TileDataBuffer& operator=(TileDataBuffer const& other);

  void getSize(int& rows, int& width) const;
  int bufferedRowBytes() const;

 private:
  DataModelAttributes::BitsPerPixel bitsPerPixel_;
  int rows_;
  int width_;
  int rowBytes_;
};

}  // namespace Orvi
