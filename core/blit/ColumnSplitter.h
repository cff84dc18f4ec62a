#pragma once

#include "core/blit/RowSplitter.h"

namespace Orvi {

/// Writes two neighbouring destination columns in one pass.
class ColumnSplitter : public RowSplitter {
 public:
  /// Until the next `setSourceRow`, each `copy` also writes `src2` into the column to the
  /// right
  /// (`side` +1) or to the left (-1).
  virtual void setAdjacentRow(unsigned char* src2, int side) = 0;
};

}  // namespace Orvi
