/*
 * Shifts an image by whole pixels while its rows stream through. One input row is buffered; an
 * output row reads on to the input row it shows, if needed, and copies it sideways.
 */
#include "core/transform/MovedRows.h"

#include <algorithm>
#include <cstring>

#include "core/transform/Samples.h"

namespace Orvi {

MovedRows::MovedRows(RowProviderInterface* input, Offset const& distance)
    : distance_(distance) {
  connectInput(input);
  init(input->size());
  inputRow_.setSize(input->bytesPerRow());
  copier_.reset(newPixelCopier(dataModel()->bitsPerPixel(), false, nullptr));
}

MovedRows::~MovedRows() = default;

void MovedRows::getNextRow(DataBuffer& row) {
  // Moved down by 2, rows 0 to 2 all want input row 0, which the loop below reads once. Moved up
  // by 2, the first call reads three rows.
  int const wanted = std::clamp(rowsDone_ - distance_.y, 0, size().height - 1);
  ++rowsDone_;
  for (; rowsRead_ <= wanted; ++rowsRead_) input(0)->getNextRow(inputRow_);

  int const width = size().width;
  // At most one of the two is above 0. A distance of -3 copies column 3 to column 0 and fills the
  // last 3 columns.
  int const before = std::clamp(distance_.x, 0, width);
  int const behind = std::clamp(-distance_.x, 0, width);
  clearPadding(row);
  copier_->draw(row.dataPtr(), 0, inputPixel(0), before);
  copier_->copy(row.dataPtr(), before, inputRow_.dataPtr(), behind,
                width - before - behind);
  copier_->draw(row.dataPtr(), width - behind, inputPixel(width - 1), behind);
}

ImagePixel MovedRows::inputPixel(int x) const {
  DataModel const& model = *dataModel();
  ImagePixel pixel(model.pixelType());
  unsigned char const* const row = inputRow_.dataPtr();
  if (model.bitsPerPixel() == DataModelAttributes::Bits1) {
    // The highest bit is the leftmost pixel: x = 10 is bit 5 of byte 1.
    pixel.value[0] = row[x / 8] >> (7 - x % 8) & 1;
  } else {
    int const bytes = DataModel::bitsPerPixel(model.bitsPerPixel()) / 8;
    std::memcpy(pixel.value, row + std::size_t(bytes) * x, bytes);
  }
  return pixel;
}

int MovedRows::rowsRemaining() { return size().height - rowsDone_; }

}  // namespace Orvi
