#include "core/model/RgbGrayModel32i.h"

namespace Orvi {

RgbGrayModel32i::RgbGrayModel32i() : RgbGrayModel32i(DataUnsigned, 32) {}

RgbGrayModel32i::RgbGrayModel32i(DataType dataType, int bitsUsed)
    : DataModel(TypeRgbGray32i, dataType, Bits32,
                bitsUsed >= 17 && bitsUsed < 32 ? bitsUsed : 32) {}

RgbGrayModel32i::DataModelType RgbGrayModel32i::dataModelType() const {
  return TypeRgbGray32i;
}

RgbGrayModel32i::PixelType RgbGrayModel32i::pixelType() const { return PixelGray32i; }

RgbGrayModel32i* RgbGrayModel32i::clone() const { return new RgbGrayModel32i(*this); }

bool RgbGrayModel32i::operator==(DataModel const& other) const {
  return other.dataModelType() == TypeRgbGray32i &&
         other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool RgbGrayModel32i::operator!=(DataModel const& other) const {
  return !operator==(other);
}

}  // namespace Orvi
