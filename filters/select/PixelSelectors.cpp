/*
 * Carries out three kinds of selection, painting, cutting and copying, run by run as the fill
 * reports them. setSelected writes through the contexts, and flush is passed on to each of them.
 * No selector keeps a record of its own: alreadySelected judges by the pixel's present value, and
 * a client's isSelectable can build on that.
 */
#include "filters/select/PixelSelectors.h"

#include <algorithm>

namespace OrviFilters {

using namespace Orvi;

namespace {

void copyRun(ImageContext& source, ImageContext& target, int y, int x, int count,
             std::vector<std::uint8_t>& buffer) {
  if (count < 1) return;
  // Room for the largest pixels, since each context moves those of its own image.
  buffer.resize(std::max(buffer.size(), count * sizeof(ImagePixel::value)));
  source.getRow(y, x, count, buffer.data());
  target.putRow(y, x, count, buffer.data());
}

}  // namespace

FillPixelSelectorBase::FillPixelSelectorBase(ImageContext* context, ImagePixel fill)
    : context_(context), fill_(fill) {}

void FillPixelSelectorBase::setSelected(int y, int x, int count) {
  context_->setRow(y, x, count, fill_);
}

void FillPixelSelectorBase::flush() { context_->flush(); }

bool FillPixelSelectorBase::alreadySelected(int x, int y) {
  // Also true of pixels that had this value before the selection.
  return context_->getPixel(x, y) == fill_;
}

CutPixelSelectorBase::CutPixelSelectorBase(ImageContext* source, ImagePixel fill,
                                           ImageContext* target)
    : source_(source), target_(target), fill_(fill) {}

void CutPixelSelectorBase::setSelected(int y, int x, int count) {
  // The copy comes first, as painting overwrites the pixels in the source.
  copyRun(*source_, *target_, y, x, count, run_);
  source_->setRow(y, x, count, fill_);
}

void CutPixelSelectorBase::flush() {
  source_->flush();
  target_->flush();
}

bool CutPixelSelectorBase::alreadySelected(int x, int y) {
  return source_->getPixel(x, y) == fill_;
}

CopyPixelSelectorBase::CopyPixelSelectorBase(ImageContext* source, ImageContext* target,
                                             ImagePixel unselected)
    : source_(source), target_(target), unselected_(unselected) {}

void CopyPixelSelectorBase::setSelected(int y, int x, int count) {
  copyRun(*source_, *target_, y, x, count, run_);
}

void CopyPixelSelectorBase::flush() {
  source_->flush();
  target_->flush();
}

bool CopyPixelSelectorBase::alreadySelected(int x, int y) {
  // A copied pixel equal to unselected_ still reads as not selected, so that value should not
  // occur among the pixels copied.
  return target_->getPixel(x, y) != unselected_;
}

}  // namespace OrviFilters
