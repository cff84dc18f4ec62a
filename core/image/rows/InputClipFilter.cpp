/*
 * Cuts the rows of an input to the part that lands inside a target image. `clipped` decides
 * whether a filter is needed at all and converts the offset to the input's orientation and back.
 * The filter drops the rows above the target when it is constructed; after that, each `getNextRow`
 * reads one input row, copies the visible columns and cuts the spans to match. Spans therefore
 * describe the row delivered last.
 */
#include "core/image/rows/InputClipFilter.h"

#include <algorithm>

#include "core/image/rows/RowComposer.h"

namespace Orvi {

namespace {

void skipRow(RowProviderInterface* input, DataBuffer& row) {
  // Saves an image its paging.
  if (auto* const composer = dynamic_cast<RowComposer*>(input))
    composer->skipNextRow();
  else
    input->getNextRow(row);
}

// The sum is done in 64 bits, as an offset near the limit of int would overflow.
bool meets(int start, int length, int limit) {
  return length > 0 && start < limit && std::int64_t{start} + length > 0;
}

}  // namespace

InputClipFilter::InputClipFilter(BoundingBox const& clip, RowProviderInterface* input,
                                 BoundingBox& box)
    : skip_(std::max(-box.minimum.x, 0)) {
  connectInput(input);
  // Taken, like `skip_`, before `box` is cut below: a box that starts at (-3, -2) loses three
  // columns and two rows.
  int const skippedRows = std::max(-box.minimum.y, 0);
  valid_ = box.intersects(clip);
  if (valid_) box.getIntersection(clip, box);
  width_ = box.maximum.x - box.minimum.x + 1;
  height_ = box.maximum.y - box.minimum.y + 1;
  init({width_, height_});
  if (!valid_) return;
  copier_.reset(newPixelCopier(dataModel()->bitsPerPixel(), false, nullptr));
  inputRow_.setSize(input->bytesPerRow());
  // The input delivers its rows in order, so those above the target have to be used up before the
  // first one is wanted.
  for (int row = 0; row < skippedRows; ++row) skipRow(input, inputRow_);
}

InputClipFilter::~InputClipFilter() = default;

void InputClipFilter::getNextRow(DataBuffer& row) {
  if (row_++ >= height_) return;
  input(0)->getNextRow(inputRow_);
  clearPadding(row);
  copier_->copy(row.dataPtr(), 0, inputRow_.dataPtr(), skip_, width_);
  // Has to follow the read, because the input's spans belong to its current row.
  takeSpans();
}

void InputClipFilter::takeSpans() {
  nextSpan_ = 0;
  spans_.clear();
  if (!hasSpanInfo()) return;
  int start, count;
  for (int left = input(0)->numSpans(); left > 0 && input(0)->getNextSpan(start, count);
       --left) {
    // With `skip_` 3 and `width_` 5, four pixels from column 1 end at 5 - 3 = 2 and start at 0,
    // which leaves two.
    int const end = std::min(start + count - skip_, width_);
    start = std::max(start - skip_, 0);
    if (start < end) spans_.push_back({start, end - start});
  }
}

int InputClipFilter::rowsRemaining() { return height_ - row_; }

bool InputClipFilter::hasSpanInfo() const { return input(0)->hasSpanInfo(); }

bool InputClipFilter::getNextSpan(int& firstColumn, int& numPixels) {
  // Without span information the whole row is one span, returned on every call; a caller has to
  // stop after `numSpans` of them.
  if (!hasSpanInfo()) {
    firstColumn = 0;
    numPixels = width_;
    return true;
  }
  if (nextSpan_ == spans_.size()) return false;
  firstColumn = spans_[nextSpan_].start;
  numPixels = spans_[nextSpan_].count;
  ++nextSpan_;
  return true;
}

void InputClipFilter::restartSpans() { nextSpan_ = 0; }

int InputClipFilter::numSpans() {
  return hasSpanInfo() ? static_cast<int>(spans_.size()) : 1;
}

bool InputClipFilter::isValid() const { return valid_; }

bool InputClipFilter::contained(Size const& image, Size const& source,
                                Offset const& offset) {
  return source.width > 0 && source.height > 0 && offset.x >= 0 && offset.y >= 0 &&
         std::int64_t{offset.x} + source.width <= image.width &&
         std::int64_t{offset.y} + source.height <= image.height;
}

RowProviderInterface* InputClipFilter::clipped(RowProviderInterface* input,
                                               Size const& image, Orientation orientation,
                                               Offset& offset) {
  // Deletes the input on the way out when null is returned.
  std::unique_ptr<RowProviderInterface> owned(input);
  // All is seen from the input, which is clipped as it comes: the image and the offset
  // are turned to fit it, and the offset of the rest is turned back.
  bool const turned = orientation >= OrientationTransposed;
  bool const columnsMirrored =
      orientation == OrientationMirrored || orientation == OrientationHalfTurn ||
      orientation == OrientationTurnedRight || orientation == OrientationTransverse;
  bool const rowsMirrored =
      orientation == OrientationUpsideDown || orientation == OrientationHalfTurn ||
      orientation == OrientationTurnedLeft || orientation == OrientationTransverse;
  Size const source = input->size();
  Size const target = turned ? Size(image.height, image.width) : image;
  Offset at = turned ? Offset(offset.y, offset.x) : offset;
  // The input fits as it is, and `offset` stays untouched.
  if (contained(target, source, at)) return owned.release();
  if (!meets(at.x, source.width, target.width) ||
      !meets(at.y, source.height, target.height))
    return nullptr;
  // Mirrored columns count from the other edge. A source 30 wide at 80 in a target of 100 starts
  // at 100 - 80 - 30 = -10, so the filter skips its first ten columns.
  if (columnsMirrored) at.x = target.width - at.x - source.width;
  if (rowsMirrored) at.y = target.height - at.y - source.height;
  BoundingBox box(at, {at.x + source.width - 1, at.y + source.height - 1});
  auto* const filter = new InputClipFilter(
      {{0, 0}, {target.width - 1, target.height - 1}}, owned.release(), box);
  // Turns the cut box back: in that example it covers 0 to 19, and 100 - 1 - 19 = 80 is where the
  // remaining 20 columns begin.
  at.x = columnsMirrored ? target.width - 1 - box.maximum.x : box.minimum.x;
  at.y = rowsMirrored ? target.height - 1 - box.maximum.y : box.minimum.y;
  offset = turned ? Offset(at.y, at.x) : at;
  return filter;
}

}  // namespace Orvi
