#include "filters/combine/MergeFilter.h"

#include "filters/common/Spans.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

/// Touching the near side from outside is enough.
bool reaches(int start, int length, int room) {
  return start < room && std::int64_t(start) + length >= 0;
}

}  // namespace

MergeFilter::MergeFilter(Size size, DataModel const& model, ImagePixel background)
    : CanvasFilter(background) {
  startCanvas(size, model);
}

bool MergeFilter::isValid() const { return !placed_.empty(); }

bool MergeFilter::appendInput(RowProviderInterface* input, Offset offset) {
  return append(input, offset, nullptr);
}

bool MergeFilter::appendInput(RowProviderInterface* input, Offset offset,
                              ImagePixel key) {
  return append(input, offset, &key);
}

bool MergeFilter::append(RowProviderInterface* input, Offset offset,
                         ImagePixel const* key) {
  std::unique_ptr<RowProviderInterface> owned(input);
  auto const pixelSize = dataModel()->bitsPerPixel();
  bool const fits = input->dataModel()->bitsPerPixel() == pixelSize &&
                    reaches(offset.x, input->size().width, size().width) &&
                    reaches(offset.y, input->size().height, size().height);
  input = owned.release();
  if (!fits) return false;

  connectInput(input);
  if (input->bytesPerRow() > inputRow_.numBytes())
    inputRow_.setSize(input->bytesPerRow());
  for (int y = offset.y; y < 0 && input->rowsRemaining() > 0; ++y)
    input->getNextRow(inputRow_);
  placed_.push_back({input, offset,
                     std::unique_ptr<PixelCopier>(
                         PixelCopier::construct(pixelSize, key != nullptr, key))});
  return true;
}

void MergeFilter::drawInputs(DataBuffer& row) {
  for (Input const& next : placed_) {
    if (rowsDone() < next.offset.y || next.rows->rowsRemaining() <= 0) continue;
    next.rows->getNextRow(inputRow_);
    forEachSpan(*next.rows, [&](int start, int count) {
      place(*next.copier, inputRow_, start, count, next.offset.x, row);
    });
  }
}

}  // namespace InternalFilters
