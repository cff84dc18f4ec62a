#include "core/image/rows/VisibleSpans.h"

#include "core/pipeline/Filtered.h"

namespace Orvi {

VisibleSpans::VisibleSpans(RowProviderInterface* input) {
  connectInput(input);
  init(input->size());
}

void VisibleSpans::getNextRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  spans_.clear();
  next_ = 0;
  std::uint8_t const* alpha = row.dataPtr() + 3;
  for (int x = 0; x < size().width; ++x, alpha += 4) {
    if (*alpha == 0) continue;
    if (spans_.empty() || spans_.back().end != x) spans_.push_back({x, x});
    spans_.back().end = x + 1;
  }
}

int VisibleSpans::rowsRemaining() { return input(0)->rowsRemaining(); }

bool VisibleSpans::hasSpanInfo() const { return true; }

bool VisibleSpans::getNextSpan(int& firstColumn, int& numPixels) {
  if (next_ == spans_.size()) return false;
  firstColumn = spans_[next_].start;
  numPixels = spans_[next_].end - firstColumn;
  ++next_;
  return true;
}

void VisibleSpans::restartSpans() { next_ = 0; }

int VisibleSpans::numSpans() { return static_cast<int>(spans_.size()); }

std::unique_ptr<RowProviderInterface> VisibleSpans::of(
    std::unique_ptr<RowProviderInterface> rows, DataModel const& image) {
  DataModel const& model = *rows->dataModel();
  if (model.dataModelType() != DataModelAttributes::TypeRgb ||
      model.bitsUsedPerPixel() != 32 ||
      image.dataModelType() == DataModelAttributes::TypeRgb || rows->hasSpanInfo())
    return rows;
  return filtered(rows,
                  [](RowProviderInterface* input) { return new VisibleSpans(input); });
}

}  // namespace Orvi
