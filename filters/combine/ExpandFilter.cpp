/*
 * Shows a window on the input by dropping the rows above it and placing the others, shifted
 * sideways, on the canvas.
 */
#include "filters/combine/ExpandFilter.h"

namespace OrviFilters {

using namespace Orvi;

ExpandFilter::ExpandFilter(RowProviderInterface* input, Offset origin, Size size,
                           ImagePixel fill)
    : CanvasFilter(fill), origin_(origin) {
  connectInput(input);
  // A merge has rows, and becomes valid when it gets its first input.
  if (!input->isValid() && input->rowsRemaining() <= 0) {
    init(size);
    return;
  }
  startCanvas(size, inputModel());
  inputRow_.setSize(input->bytesPerRow());
  // The input is read in order, so rows above the window have to be fetched to get past them.
  for (int y = 0; y < origin.y && input->rowsRemaining() > 0; ++y)
    input->getNextRow(inputRow_);
}

void ExpandFilter::drawInputs(DataBuffer& row) {
  RowProviderInterface& rows = *input(0);
  // With an origin.y of -3, nothing is read until rowsDone() is 3, which leaves three rows of fill
  // on top.
  if (std::int64_t(rowsDone()) + origin_.y < 0 || rows.rowsRemaining() <= 0) return;
  rows.getNextRow(inputRow_);
  place(opaqueCopier(), inputRow_, 0, rows.size().width, -std::int64_t(origin_.x), row);
}

}  // namespace OrviFilters
