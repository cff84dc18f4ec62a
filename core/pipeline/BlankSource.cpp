#include "core/pipeline/BlankSource.h"

#include <cstring>

namespace Orvi {

BlankSource::BlankSource(Size size, ImagePixel color, DataModel const& model)
    : width_(size.width),
      rowsRemaining_(size.height),
      bytesPerRow_(DataModel::bytesPerRow(size.width, model.bitsPerPixel())),
      size_(size),
      model_(model.clone()),
      copier_(PixelCopier::construct(model.bitsPerPixel(), false, nullptr)),
      color_(color) {}

BlankSource::~BlankSource() = default;

void BlankSource::getNextRow(DataBuffer& row) {
  // The padding: it lies in the last 8 bytes.
  if (bytesPerRow_ > 0) std::memset(row.dataPtr() + bytesPerRow_ - 8, 0, 8);
  copier_->draw(row.dataPtr(), 0, color_, width_);
  --rowsRemaining_;
}

int BlankSource::rowsRemaining() { return rowsRemaining_; }

Size BlankSource::size() const { return size_; }

DataModel const* BlankSource::dataModel() const { return model_.get(); }

bool BlankSource::hasSpanInfo() const { return false; }

bool BlankSource::getNextSpan(int& firstColumn, int& numPixels) {
  firstColumn = 0;
  numPixels = width_;
  return true;
}

void BlankSource::restartSpans() {}

int BlankSource::numSpans() { return 1; }

int BlankSource::bytesPerRow() const { return bytesPerRow_; }

bool BlankSource::isValid() const { return true; }

}  // namespace Orvi
