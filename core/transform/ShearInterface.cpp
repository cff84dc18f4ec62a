#include "core/transform/ShearInterface.h"

#include <cmath>

#include "core/transform/ShearParts.h"

namespace Orvi {

void ShearInterface::xShearTransform(Size const& size, double const& shear,
                                     Point2d& point) {
  point.x += displacement(shear, point.y, size.height);
}

void ShearInterface::yShearTransform(Size const& size, double const& shear,
                                     Point2d& point) {
  // A horizontal shear the other way of the image with its columns as rows, the lowest
  // pixel first.
  double const along = size.height - 1 - point.y;
  double const across = shear > 0 ? point.x - size.width + 1 : point.x;
  double const highest = std::ceil(size.height - 1 + std::abs(shear) * (size.width - 1));
  point.y = highest - (along - shear * across);
}

}  // namespace Orvi
