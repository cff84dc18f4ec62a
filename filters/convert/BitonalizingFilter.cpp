/*
 * Turns grey rows into packed bits: the subclass's decide() writes 255 or 0 over each grey in the
 * filter's own input row, then packGray packs them. startBitonal() records beforehand which greys
 * are transparent, for isTransparent() to answer.
 */
#include "filters/convert/BitonalizingFilter.h"

#include "core/model/BitonalModel.h"
#include "core/model/ColorTable.h"
#include "core/model/PixelRows.h"

namespace OrviFilters {

using namespace Orvi;

void BitonalizingFilter::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  // Single pixels go by firstWhite_ alone: with 128, grey 127 gives 0 and 128 gives 1.
  if (color.pixelType == DataModel::PixelGray)
    color = pixelOf(DataModel::PixelBitonal, color.value[0] >= firstWhite_);
}

void BitonalizingFilter::startBitonal() {
  BitonalModel const output = BitonalModel::blackWhite();
  ColorTable const grays(inputModel());
  for (int gray = 0; gray < 256; ++gray) {
    transparent_[gray] = grays[gray].alpha() == 0;
    if (transparent_[gray]) output.setTransparent(0);
  }
  start(output);
}

void BitonalizingFilter::convertRow(DataBuffer& in, std::uint8_t* out) {
  decide(in.dataPtr());
  PixelRows::packGray(in.dataPtr(), out, width());
}

}  // namespace OrviFilters
