#pragma once

#include <cstdint>
#include <span>

#include "formats/common/RowIteratorBase.h"

namespace CodecSupport {

/// Rows of heights or other measured values that are read whole or not at all.
class GridRowIteratorBase : public RowIteratorBase {
 public:
  /// A row that can't be read, or lies past the last, is cleared and thrown as "Corrupt
  /// image file".
  void getRow(Orvi::DataBuffer* buffer) override;

 protected:
  /// Without rows or columns it delivers one pixel of 0.
  GridRowIteratorBase(int rows, int columns, int pixelBytes);

  /// `pixels` has at least `rowBytes_` bytes, aligned for any sample.
  virtual bool readRow(int row, std::span<std::uint8_t> pixels) = 0;

 private:
  bool const isEmpty_;
};

}  // namespace CodecSupport
