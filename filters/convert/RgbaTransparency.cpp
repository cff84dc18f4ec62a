/*
 * Compares each RGB pixel with a list of key colours and writes its alpha anew, 0 for a match and
 * 255 otherwise.
 */
#include "filters/convert/RgbaTransparency.h"

#include <algorithm>

#include "core/model/PixelRows.h"
#include "core/model/RgbModel.h"

namespace OrviFilters {

using namespace Orvi;

RgbaTransparency::RgbaTransparency(RowProviderInterface* input, int count,
                                   RgbColor const* keys) {
  auto const isRgb = [](DataModel const& model) {
    return model.dataModelType() == DataModel::TypeRgb;
  };
  // Connecting RGB as it is keeps its channel order, which the output model takes over.
  if (!connectIf(input, isRgb)) connectOrThrow(input, RgbModel());
  for (int i = 0; i < count; ++i) keys_.push_back(keys[i].withAlpha(0));
  start(RgbModel(RgbModelAttributes::Rgba, inputModel().channelOrder()));
}

void RgbaTransparency::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  PixelRows::change<RgbColor>(row.dataPtr(), width(), [&](RgbColor color) {
    // The stored keys have an alpha of 0 too, so the pixel's own alpha has no say.
    bool const isKey =
        std::find(keys_.begin(), keys_.end(), color.withAlpha(0)) != keys_.end();
    return color.withAlpha(isKey ? 0 : 255);
  });
}

}  // namespace OrviFilters
