#include "core/transform/MovedRows.h"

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
  if (rowsDone_ == 0 || rowsDone_ > distance_.y) input(0)->getNextRow(inputRow_);
  ++rowsDone_;

  DataModel const& model = *dataModel();
  int const pixelBytes = (DataModel::bitsPerPixel(model.bitsPerPixel()) + 7) / 8;
  ImagePixel first(model.pixelType());
  std::memcpy(first.value, inputRow_.dataPtr(), pixelBytes);
  if (model.bitsPerPixel() == DataModelAttributes::Bits1) first.value[0] >>= 7;
  clearPadding(row);
  copier_->draw(row.dataPtr(), 0, first, distance_.x);
  copier_->copy(row.dataPtr(), distance_.x, inputRow_.dataPtr(), 0,
                size().width - distance_.x);
}

int MovedRows::rowsRemaining() { return size().height - rowsDone_; }

}  // namespace Orvi
