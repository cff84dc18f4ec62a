/*
 * Clears and compares pixel values held as raw bytes.
 */
#include "core/base/ImagePixel.h"

#include <algorithm>
#include <iterator>

namespace Orvi {

void ImagePixel::setToZero() {
  // Indexed by PixelType, so the order must follow that enumeration and a new type needs its entry
  // here. A type outside the table leaves the value unchanged.
  static constexpr std::uint8_t usedBytes[] = {1, 1, 2, 4, 8, 16, 1, 1, 1, 4,  4,  2, 2,
                                               4, 2, 2, 4, 4, 8,  8, 8, 8, 16, 16, 4};
  if (pixelType >= 0 && pixelType < static_cast<int>(std::size(usedBytes)))
    std::fill_n(value, usedBytes[pixelType], std::uint8_t(0));
}

bool ImagePixel::operator==(ImagePixel const& other) const {
  return pixelType == other.pixelType && std::equal(value, std::end(value), other.value);
}

bool ImagePixel::operator!=(ImagePixel const& other) const { return !(*this == other); }

}  // namespace Orvi
