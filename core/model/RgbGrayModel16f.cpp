#include "core/model/RgbGrayModel16f.h"

namespace Orvi {

RgbGrayModel16f::RgbGrayModel16f() : DataModel(TypeRgbGray16f, DataHalf, Bits16) {}

RgbGrayModel16f::DataModelType RgbGrayModel16f::dataModelType() const {
  return TypeRgbGray16f;
}

RgbGrayModel16f::PixelType RgbGrayModel16f::pixelType() const { return PixelGray16f; }

RgbGrayModel16f* RgbGrayModel16f::clone() const { return new RgbGrayModel16f(*this); }

bool RgbGrayModel16f::operator==(DataModel const& other) const {
  return other.dataModelType() == TypeRgbGray16f &&
         other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool RgbGrayModel16f::operator!=(DataModel const& other) const {
  return !operator==(other);
}

}  // namespace Orvi
