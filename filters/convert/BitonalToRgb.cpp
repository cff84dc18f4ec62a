/*
 * Turns bits into RGB with two fixed colours, the same way for whole rows and for single pixels.
 */
#include "filters/convert/BitonalToRgb.h"

#include "core/model/BitonalModel.h"
#include "core/model/PixelRows.h"

namespace InternalFilters {

using namespace Orvi;

BitonalToRgb::BitonalToRgb(RowProviderInterface* input, RgbColor color0, RgbColor color1)
    : color0_(color0), color1_(color1) {
  connectOrThrow(input, BitonalModel());
  start(RgbModel());
}

void BitonalToRgb::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  // Only a bit selects a colour; a pixel that arrives as another type passes unchanged.
  if (color.pixelType != DataModel::PixelBitonal) return;
  color.set(color.value[0] ? color1_ : color0_);
  color.pixelType = DataModel::PixelRgb;
}

void BitonalToRgb::convertRow(DataBuffer& in, std::uint8_t* out) {
  PixelRows::expandBits(in.dataPtr(), out, width(), color0_, color1_);
}

}  // namespace InternalFilters
