#pragma once

#include "core/base/Offset.h"
#include "core/base/Size.h"

namespace Orvi {

/// Reads the square of pixels around a pixel.
class CellRequestor {
 public:
  virtual ~CellRequestor() = default;
  /// Row by row, one element a pixel; a single bit becomes a byte of 0 or 1.
  /// With an even edge the centre is the last pixel of the first half.
  virtual bool getCellAt(Offset const& centre, void* pixels) = 0;
  virtual Size cellSize() const = 0;
  /// Bits of the cell's pixels; what `getCellAt` writes is an eighth of it, or for single
  /// bits as many bytes.
  virtual int cellBytes() const = 0;
};

}  // namespace Orvi
