#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"

namespace CodecSupport {

/// A frame of heights or other measured values, which has a place on the map.
class GridFrameBase : public ReadFrameBase {
 protected:
  /// Takes a copy of the side files, which may be null.
  explicit GridFrameBase(CorrelationPropertySetIterator const* sideFiles);

  /// The frame's own properties, followed by its valid side files. Those are read once,
  /// against the size of the upright picture.
  PropertyList* withSideFiles(std::unique_ptr<PropertyList> properties);

 private:
  SideFiles const sideFiles_;
  bool hasReadSideFiles_ = false;
};

/// Rows that are read whole or not at all.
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
