#include "core/model/RgbGrayModel.h"

namespace Orvi {

RgbGrayModel::RgbGrayModel() : RgbGrayModel(TypeRgbGray, Bits8) {}

RgbGrayModel::RgbGrayModel(DataModelType modelType, BitsPerPixel bitsPerPixel)
    : RgbModel(modelType, bitsPerPixel) {
  alphas_.fill(255);
}

RgbGrayModel::DataModelType RgbGrayModel::dataModelType() const { return TypeRgbGray; }

RgbGrayModel::PixelType RgbGrayModel::pixelType() const { return PixelGray; }

RgbGrayModel* RgbGrayModel::clone() const { return new RgbGrayModel(*this); }

bool RgbGrayModel::operator==(DataModel const& other) const {
  return other.dataModelType() == TypeRgbGray && other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool RgbGrayModel::operator!=(DataModel const& other) const { return !operator==(other); }

unsigned char RgbGrayModel::alpha(unsigned char gray) const { return alphas_[gray]; }

void RgbGrayModel::setAlpha(unsigned char gray, unsigned char alpha) const {
  alphas_[gray] = alpha;
}

bool RgbGrayModel::isTransparent(unsigned char gray) const { return alpha(gray) == 0; }

void RgbGrayModel::setTransparent(unsigned char gray) const { setAlpha(gray, 0); }

bool RgbGrayModel::isOpaque(unsigned char gray) const { return alpha(gray) == 255; }

void RgbGrayModel::setOpaque(unsigned char gray) const { setAlpha(gray, 255); }

}  // namespace Orvi
