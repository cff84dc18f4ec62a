#include "core/model/RgbGrayModel16i.h"

namespace Orvi {

RgbGrayModel16i::RgbGrayModel16i() : RgbGrayModel16i(DataUnsigned, 16) {}

RgbGrayModel16i::RgbGrayModel16i(DataType dataType, int bitsUsed)
    : DataModel(TypeRgbGray16i, dataType, Bits16,
                bitsUsed >= 9 && bitsUsed < 16 ? bitsUsed : 16) {}

RgbGrayModel16i::DataModelType RgbGrayModel16i::dataModelType() const {
  return TypeRgbGray16i;
}

RgbGrayModel16i::PixelType RgbGrayModel16i::pixelType() const { return PixelGray16i; }

RgbGrayModel16i* RgbGrayModel16i::clone() const { return new RgbGrayModel16i(*this); }

bool RgbGrayModel16i::operator==(DataModel const& other) const {
  return other.dataModelType() == TypeRgbGray16i &&
         other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool RgbGrayModel16i::operator!=(DataModel const& other) const {
  return !operator==(other);
}

}  // namespace Orvi
