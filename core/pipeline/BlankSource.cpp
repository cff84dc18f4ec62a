/*
 * Produces rows of one colour: each call of getNextRow fills the row it is given and counts
 * rowsRemaining_ down from the image's height.
 */
#include "core/pipeline/BlankSource.h"

namespace Orvi {

BlankSource::BlankSource(Size size, ImagePixel color, DataModel const& model)
    : rowsRemaining_(size.height),
      size_(size),
      model_(model.clone()),
      copier_(PixelCopier::construct(model.bitsPerPixel(), false, nullptr)),
      color_(color) {}

BlankSource::~BlankSource() = default;

void BlankSource::getNextRow(DataBuffer& row) {
  clearPadding(row);
  copier_->draw(row.dataPtr(), 0, color_, size_.width);
  // Goes on below zero, so callers have to stop when rowsRemaining() reaches it.
  --rowsRemaining_;
}

int BlankSource::rowsRemaining() { return rowsRemaining_; }

Size BlankSource::size() const { return size_; }

DataModel const* BlankSource::dataModel() const { return model_.get(); }

}  // namespace Orvi
