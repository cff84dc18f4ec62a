/*
 * Lays any number of inputs over one canvas. append checks that an input fits, chooses how its
 * pixels are copied and drops the rows above the canvas. For each output row, drawInputs takes one
 * row from every input that has begun and not run out, and places its spans in the order of
 * appending, so later inputs cover earlier ones.
 */
#include "filters/combine/MergeFilter.h"

#include "core/blit/DeepColors.h"
#include "core/image/rows/VisibleSpans.h"
#include "core/model/ColorTable.h"
#include "core/model/RgbColor.h"
#include "filters/common/Spans.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

/// Touching the near side from outside is enough.
bool reaches(int start, int length, int room) {
  // In a room of 100, a length of 10 reaches from -10 and from 99, but not from -11 or 100. The
  // sum is made in 64 bits so that it cannot overflow.
  return start < room && std::int64_t(start) + length >= 0;
}

/// The fourth byte of 24-bit RGB may hold anything.
struct RgbKeyTest {
  bool operator()(std::uint32_t pixel) const {
    return RgbColor(pixel).withAlpha(0) == key.withAlpha(0);
  }

  RgbColor key;
};

std::unique_ptr<PixelCopier> copierFor(DataModel const& model, DataModel const& canvas,
                                       ImagePixel const* key) {
  // Deep colours with alpha get a copier of their own. For types that have none the result is
  // null, and the choice goes on below.
  if (key && hasAlpha(model))
    if (auto* const inFull =
            newDeepColorDrawing<DeepColorCopier, PixelCopier>(model.dataModelType()))
      return std::unique_ptr<PixelCopier>(inFull);
  if (!key || model.dataModelType() != DataModel::TypeRgb)
    return std::unique_ptr<PixelCopier>(
        PixelCopier::construct(model.bitsPerPixel(), key != nullptr, key));
  // The key's value plays no part here: alpha decides what shows.
  if (hasAlpha(model))
    return std::make_unique<RgbaTransparentPixelCopier>(
        RgbaOver(hasAlpha(canvas) ? 0 : 255));
  return std::make_unique<TransparentPixelCopier<std::uint32_t, RgbKeyTest>>(
      RgbKeyTest{key->as<RgbColor>()});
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
  // Owns the input while the checks run, in case one throws. It is released before the answer, so
  // a refused input stays with the caller.
  std::unique_ptr<RowProviderInterface> owned(input);
  bool const fits = input->dataModel()->bitsPerPixel() == dataModel()->bitsPerPixel() &&
                    reaches(offset.x, input->size().width, size().width) &&
                    reaches(offset.y, input->size().height, size().height);
  input = owned.release();
  if (!fits) return false;

  DataModel const& model = *input->dataModel();
  // Wrapped so that its spans leave out transparent pixels. From here on the wrapper stands in for
  // the input, and its row size and model are the ones used.
  if (key && model.dataModelType() != DataModel::TypeRgb && hasAlpha(model) &&
      isTransparent(model))
    input = new VisibleSpans(input);
  connectInput(input);
  // placed_ holds a plain pointer; ownership went to the filter with connectInput.
  placed_.push_back({input, offset, DataBuffer(input->bytesPerRow()),
                     copierFor(*input->dataModel(), *dataModel(), key)});
  // An offset.y of -4 drops four rows, so the fifth lands on canvas row 0.
  for (int y = offset.y; y < 0 && input->rowsRemaining() > 0; ++y)
    input->getNextRow(placed_.back().row);
  return true;
}

void MergeFilter::drawInputs(DataBuffer& row) {
  for (Input& next : placed_) {
    // An input below the current row is not read yet, which keeps its first row for its own
    // offset.
    if (rowsDone() < next.offset.y || next.rows->rowsRemaining() <= 0) continue;
    next.rows->getNextRow(next.row);
    forEachSpan(*next.rows, [&](int start, int count) {
      place(*next.copier, next.row, start, count, next.offset.x, row);
    });
  }
}

}  // namespace InternalFilters
