/*
 * Pulls each input row into a buffer of the filter's own and has the subclass convert it into the
 * output row.
 */
#include "filters/convert/ConvertingFilter.h"

namespace OrviFilters {

using namespace Orvi;

ImagePixel ConvertingFilter::pixelOf(DataModel::PixelType type, std::uint8_t value) {
  ImagePixel pixel(type);
  pixel.value[0] = value;
  return pixel;
}

void ConvertingFilter::makeRow(DataBuffer& row) {
  inputRow_.setSize(input(0)->bytesPerRow());
  input(0)->getNextRow(inputRow_);
  // Follows the pull, so that the input advances even without pixels.
  if (width() == 0) return;
  clearPadding(row);
  convertRow(inputRow_, row.dataPtr());
}

}  // namespace OrviFilters
