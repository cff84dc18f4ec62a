#pragma once

#include <cstdint>

#include "core/base/HeapOperators.h"
#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/base/Size.h"

namespace Orvi {

class ImageRep;
class RowProviderInterface;

/// Rows that can be left out on the way: those of a region of a tiled image, and of files
/// that give any row at once.
class RowComposer : public HeapOperators {
 public:
  /// Whether rows, or the columns that become rows, are mirrored on the way.
  enum RowProgression : std::int32_t {
    RowForward = 0,
    RowMirrored = 1,
    ColumnForward = 2,
    ColumnMirrored = 3
  };

  virtual ~RowComposer();
  /// Leaves the next row out. What only skipped rows need is never read.
  virtual void skipNextRow() = 0;

  /// New rows of a region that lies inside a tiled or static image. Null when a tiled
  /// image is asked for an orientation that doesn't exist; a static image then gives no
  /// rows.
  static RowProviderInterface* construct(ImageRep const* image, Size const& size,
                                         Offset const& offset, Orientation orientation);
};

}  // namespace Orvi
