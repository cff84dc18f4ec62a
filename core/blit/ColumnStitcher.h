#pragma once

#include "core/blit/RowStitcher.h"

namespace Orvi {

/// Reads two neighbouring source columns in one pass.
class ColumnStitcher : public RowStitcher {
 public:
  /// Until the next `setDestination`, each `blit` also fills `dst2` from the column to
  /// the right
  /// (`side` +1) or to the left (-1).
  virtual void setAdjacentDestination(unsigned char* dst2, int side) = 0;
};

}  // namespace Orvi
