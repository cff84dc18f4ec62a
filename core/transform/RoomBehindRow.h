#pragma once

#include <limits>

#include "core/base/ORVIException.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// The bytes of a row with room for more behind it. Throws "Allocation failed!" when they
/// exceed an int.
inline int bytesWithRoom(RowProviderInterface const& rows, int room) {
  int const bytes = rows.bytesPerRow();
  if (bytes > std::numeric_limits<int>::max() - room)
    throw new ORVIException(AsciiStringBuffer("Allocation failed!"));
  return bytes + room;
}

}  // namespace Orvi
