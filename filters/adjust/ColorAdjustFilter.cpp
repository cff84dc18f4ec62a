/*
 * Applies an adjuster to an image row by row. The constructor adjusts the palette once; makeRow
 * then pulls each row from the input and changes it in place if its type is one the adjuster
 * handles.
 */
#include "filters/adjust/ColorAdjustFilter.h"

#include "filters/common/ByteTable.h"
#include "filters/common/ColorList.h"

namespace OrviFilters {

using namespace Orvi;

ColorAdjustFilter::ColorAdjustFilter(RowProviderInterface* input,
                                     ColorAdjustInterface const& adjuster) {
  connectInput(input);
  // Must come before start, because the palette callback uses adjuster_. Later changes to the
  // caller's adjuster don't reach this copy.
  adjuster_.reset(adjuster.clone());
  start(*withChangedPalette(inputModel(), [&](RgbColor* entries, int count) {
    adjuster_->adjustColors(count, entries);
  }));
}

void ColorAdjustFilter::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  ImagePixel adjusted(color.pixelType);
  adjuster_->adjustColor(color, adjusted);
  color = adjusted;
}

void ColorAdjustFilter::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  auto const type = dataModel()->dataModelType();
  if (type == DataModel::TypeRgb) adjuster_->adjustColors(width(), colorsOf(row));
  if (type == DataModel::TypeRgbGray) adjuster_->adjustColors(width(), row.dataPtr());
}

}  // namespace OrviFilters
