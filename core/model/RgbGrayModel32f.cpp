#include "core/model/RgbGrayModel32f.h"

namespace Orvi {

RgbGrayModel32f::RgbGrayModel32f() : DataModel(TypeRgbGray32f, DataFloat, Bits32) {}

RgbGrayModel32f::DataModelType RgbGrayModel32f::dataModelType() const {
  return TypeRgbGray32f;
}

RgbGrayModel32f::PixelType RgbGrayModel32f::pixelType() const { return PixelGray32f; }

RgbGrayModel32f* RgbGrayModel32f::clone() const { return new RgbGrayModel32f(*this); }

bool RgbGrayModel32f::operator==(DataModel const& other) const {
  return other.dataModelType() == TypeRgbGray32f &&
         other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool RgbGrayModel32f::operator!=(DataModel const& other) const {
  return !operator==(other);
}

}  // namespace Orvi
