#pragma once

#include <cstdint>

#include "core/base/BoundingBox.h"
#include "core/base/Size.h"
#include "filters/select/PixelSelectorInterface.h"

namespace OrviFilters {

/// Selects, run by run, the pixels that a selector accepts and that hang together with a
/// seed.
class ExplodeSelect {
 public:
  enum Type : std::int32_t { FourConnected, EightConnected };

  /// The selector stays the caller's. No pixel outside the region is asked for, but a
  /// seed.
  ExplodeSelect(PixelSelectorInterface* selector, Orvi::BoundingBox region);
  virtual ~ExplodeSelect();

  /// Scans to the left pause at the edges of such cells, an image's tiles for one. That
  /// changes the order and the pieces of the runs, never the pixels.
  void setCellSize(Orvi::Size size);
  /// False when the seed is refused. The selector is flushed either way.
  bool select(Orvi::Offset seed, Type type);

 private:
  PixelSelectorInterface* selector_;
  Orvi::BoundingBox region_;
  Orvi::Size cell_;
};

}  // namespace OrviFilters
