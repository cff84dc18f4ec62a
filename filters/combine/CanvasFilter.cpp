/*
 * Paints each row with the background and then lets the derived class draw its inputs over it.
 * startCanvas must come before the first row, since it makes the copier used for the background.
 */
#include "filters/combine/CanvasFilter.h"

#include <algorithm>

#include "core/transform/FillColor.h"

namespace OrviFilters {

using namespace Orvi;

bool CanvasFilter::hasSpanInfo() const { return false; }

bool CanvasFilter::getNextSpan(int& firstColumn, int& numPixels) {
  firstColumn = 0;
  numPixels = width();
  return true;
}

void CanvasFilter::restartSpans() {}

int CanvasFilter::numSpans() { return 1; }

void CanvasFilter::startCanvas(Size size, DataModel const& model) {
  start(size, model);
  // Plain data has no colours.
  if (model.dataModelType() != DataModel::TypeData)
    background_ = colorIn(model, background_);
  copier_.reset(PixelCopier::construct(model.bitsPerPixel(), false, nullptr));
}

void CanvasFilter::place(PixelCopier& copier, DataBuffer& source, int start, int count,
                         std::int64_t x, DataBuffer& row) const {
  // Clipped in 64 bits, so a far offset cannot overflow. With x -3, start 0, count 10 and width 5,
  // it copies 5 pixels from source column 3 to column 0.
  auto const first = std::max<std::int64_t>(x + start, 0);
  auto const end = std::min<std::int64_t>(x + start + count, width());
  if (first < end)
    copier.copy(row.dataPtr(), int(first), source.dataPtr(), int(first - x),
                int(end - first));
}

void CanvasFilter::makeRow(DataBuffer& row) {
  if (bytesPerRow() > 0) {
    clearPadding(row);
    copier_->draw(row.dataPtr(), 0, background_, width());
  }
  // Called even when the row has no bytes, so the inputs still advance.
  drawInputs(row);
}

}  // namespace OrviFilters
