#pragma once

#include "core/codec/RowIteratorInterface.h"

namespace Orvi {

/// Rows of a part of a frame. Each coordinate is clamped to the frame; the end is
/// inclusive. numRows and numColumns tell of the region.
class SubRegionRowIteratorInterface : public RowIteratorInterface {
 public:
  /// Back to the whole frame.
  virtual void setRegionToExtents() = 0;
  virtual void setStart(int row, int column) = 0;
  virtual void getStart(int& row, int& column) = 0;
  virtual void setEnd(int row, int column) = 0;
  virtual void getEnd(int& row, int& column) = 0;
};

}  // namespace Orvi
