/*
 * Puts a border of one pixel around the rows of its input, made of copies of the outermost pixels.
 * getNextRow keeps the last input row in row_, from which the first and the last row are delivered
 * a second time, while rowsDone_ tells which output row is due. In the border, pixels for which
 * coversGround is false give way to the fill; those of the input stay as they are.
 */
#include "core/transform/RepeatedEdges.h"

#include <Imath/half.h>

#include <cstring>

#include "core/blit/PixelAccess.h"
#include "core/model/ColorTable.h"

namespace Orvi {

namespace {

template <typename Sample>
Sample alphaOf(unsigned char const* pixel) {
  return loadPixel<Sample>(pixel, 3);
}

}  // namespace

bool coversGround(DataModel const& model, unsigned char const* pixel) {
  using Attributes = DataModelAttributes;
  if (!hasAlpha(model)) return true;
  switch (model.dataModelType()) {
    case Attributes::TypeRgb:
      return alphaOf<std::uint8_t>(pixel) == 255;
    case Attributes::TypeRgb16i:
      return alphaOf<std::uint16_t>(pixel) == 65535;
    case Attributes::TypeRgb16f:
      return alphaOf<Imath::half>(pixel) >= 1;
    case Attributes::TypeRgb32f:
      return alphaOf<float>(pixel) >= 1;
    default:
      return true;
  }
}

RepeatedEdges::RepeatedEdges(RowProviderInterface* input, ImagePixel const& fill)
    : fill_(fill) {
  connectInput(input);
  Size const inside = input->size();
  init(Size(inside.width + 2, inside.height + 2));
  bytesPerPixel_ = DataModel::bitsPerPixel(dataModel()->bitsPerPixel()) / 8;
  row_.setSize(input->bytesPerRow());
}

void RepeatedEdges::getNextRow(DataBuffer& row) {
  int const inside = size().width - 2, last = size().height - 1;
  // An input of 3 rows gives 5: rows 0, 2 and 3 read one each, rows 1 and 4 use row_ again.
  bool const repeats = rowsDone_ == 1 || rowsDone_ == last;
  if (!repeats) input(0)->getNextRow(row_);
  clearPadding(row);
  unsigned char* const pixels = row.dataPtr();
  unsigned char* const first = pixels + bytesPerPixel_;
  unsigned char* const end = first + std::ptrdiff_t(bytesPerPixel_) * inside;
  std::memcpy(first, row_.dataPtr(), end - first);
  std::memcpy(pixels, first, bytesPerPixel_);
  std::memcpy(end, end - bytesPerPixel_, bytesPerPixel_);
  // The first and last rows are border throughout, the others only at their two ends. The fill
  // goes into the output, so row_ is still unchanged when it is repeated.
  if (rowsDone_ == 0 || rowsDone_ == last) {
    keepCovering(pixels, size().width);
  } else {
    keepCovering(pixels, 1);
    keepCovering(end, 1);
  }
  ++rowsDone_;
}

void RepeatedEdges::keepCovering(unsigned char* pixels, int count) const {
  for (int i = 0; i < count; ++i, pixels += bytesPerPixel_)
    if (!coversGround(*dataModel(), pixels))
      std::memcpy(pixels, fill_.value, bytesPerPixel_);
}

}  // namespace Orvi
