#pragma once

#include <cstdint>
#include <optional>

#include "core/base/BoundingBox.h"
#include "filters/clip/Run.h"

namespace OrviFilters {

/// The rows of a disc of pixels, as the midpoint method draws it.
class CircleImp {
 public:
  CircleImp(Orvi::Offset const& center, int radius);

  /// False in rows that it doesn't reach.
  bool span(int row, int& start, int& count) const;
  /// The same without the limits of an int.
  std::optional<Run> run(int row) const;
  Orvi::BoundingBox bounds() const;

  /// The nearest int, of two the higher; for NaN the least.
  static int roundAndClipToInt(double const& value);

 private:
  Orvi::Offset center_;
  int radius_;
};

}  // namespace OrviFilters
