#pragma once

#include <limits>

#include "core/base/Offset.h"
#include "core/base/Point2d.h"

namespace Orvi {

/// A rectangle of pixels; both corners belong to it.
class BoundingBox {
 public:
  /// Empty: any point extends it.
  BoundingBox() = default;
  BoundingBox(Offset const& newMinimum, Offset const& newMaximum)
      : minimum(newMinimum), maximum(newMaximum) {}

  /// `count` is at least 1.
  void set(int count, Offset const* points);
  void expandToInclude(Offset point);
  void expandToInclude(int count, Offset const* points);
  Offset clipToBounds(Offset const& point) const;

  bool intersects(BoundingBox const& other) const;
  /// False, with `result` untouched, when no pixel is shared.
  bool getIntersection(BoundingBox const& other, BoundingBox& result) const;
  void getUnion(BoundingBox const& other, BoundingBox& result) const;
  /// The box of the part of a polygon that lies in this box.
  bool getIntersection(int count, Point2d const* polygon, BoundingBox& result) const;

  bool operator==(BoundingBox const&) const = default;

  Offset minimum{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};
  Offset maximum{std::numeric_limits<int>::min(), std::numeric_limits<int>::min()};
};

}  // namespace Orvi
