#pragma once

#include "core/base/Point2d.h"
#include "core/base/Size.h"

namespace Orvi {

/// What a shear that works row by row adds to its filter.
class ShearInterface {
 public:
  /// Goes on as if `rows` rows had been delivered; the caller has taken them from the
  /// input.
  virtual void skipRows(int rows) = 0;
  virtual ~ShearInterface() = default;

  /// Moves `point` to where a horizontal shear of an image of that size puts it, without
  /// rounding.
  static void xShearTransform(Size const& size, double const& shear, Point2d& point);
  /// The same for the vertical shear that `newYShearFilter` builds.
  static void yShearTransform(Size const& size, double const& shear, Point2d& point);
};

}  // namespace Orvi
