/*
 * Builds each output row from up to three stretches: fill on the left, pixels copied from one
 * input row, and fill on the right. The constructor works out this split once for all rows, and
 * getNextRow decides by offset and rowsDone_ whether a row has input at all. Rows must be fetched
 * in order, because the input is read forwards alongside them.
 */
#include "core/transform/AlignToBox.h"

#include <algorithm>
#include <cstdint>

#include "core/image/rows/RowComposer.h"
#include "core/model/ChannelExchange.h"
#include "core/model/RgbModel.h"
#include "core/transform/FillColor.h"
#include "core/transform/Samples.h"

namespace Orvi {

AlignToBox::AlignToBox(RowProviderInterface* input, Offset const& offset, Size const& box,
                       ImagePixel fill, bool keepDataModel)
    : offset_(offset), box_(box), inputSize_(input->size()), fill_(fill) {
  // The sums are made in 64 bits, since an offset near the limit of int plus the width would
  // overflow.
  bool const isFull = offset.x >= 0 && offset.y >= 0 &&
                      std::int64_t(offset.x) + box.width <= inputSize_.width &&
                      std::int64_t(offset.y) + box.height <= inputSize_.height;
  if (keepDataModel || fill.pixelType != DataModelAttributes::PixelRgb) {
    connectInput(input);
  } else {
    if (!isFull)
      input = besideFill(std::unique_ptr<RowProviderInterface>(input), fill).release();
    connectAs(input, RgbModel());
  }
  init(box);

  DataModel const& model = *dataModel();
  if (fill.pixelType == otherChannelOrder(model.pixelType()))
    exchangeChannels(fill_, model.bitFields());
  inputRow_.setSize(input->bytesPerRow());
  copier_.reset(newPixelCopier(model.bitsPerPixel(), false, nullptr));

  // With an offset of -3, a box 10 wide and an input 5 wide, 3 pixels are filled, 5 are copied
  // from column 0, and the last 2 are filled again.
  std::int64_t const left = std::max<std::int64_t>(-std::int64_t(offset.x), 0);
  filledLeft_ = int(std::min<std::int64_t>(left, box.width));
  firstCopied_ = std::max(offset.x, 0);
  numCopied_ =
      std::max(0, std::min(inputSize_.width - firstCopied_, box.width - filledLeft_));
}

AlignToBox::~AlignToBox() = default;

void AlignToBox::getNextRow(DataBuffer& row) {
  unsigned char* const out = row.dataPtr();
  clearPadding(row);
  std::int64_t const inputRow = std::int64_t(offset_.y) + rowsDone_++;
  if (inputRow < 0 || inputRow >= inputSize_.height) {
    copier_->draw(out, 0, fill_, box_.width);
    return;
  }
  // rowsDone_ is already counted up, so 1 means the first row of the box. A negative offset has
  // nothing to pass.
  if (rowsDone_ == 1) passRowsAbove();
  input(0)->getNextRow(inputRow_);
  int const firstRight = filledLeft_ + numCopied_;
  if (filledLeft_ > 0) copier_->draw(out, 0, fill_, filledLeft_);
  if (numCopied_ > 0)
    copier_->copy(out, filledLeft_, inputRow_.dataPtr(), firstCopied_, numCopied_);
  if (firstRight < box_.width)
    copier_->draw(out, firstRight, fill_, box_.width - firstRight);
}

void AlignToBox::passRowsAbove() {
  auto* const composer = dynamic_cast<RowComposer*>(input(0));
  for (int row = 0; row < offset_.y; ++row)
    if (composer)
      composer->skipNextRow();
    else
      input(0)->getNextRow(inputRow_);
}

int AlignToBox::rowsRemaining() { return box_.height - rowsDone_; }

bool AlignToBox::getNextSpan(int& firstColumn, int& numPixels) {
  firstColumn = 0;
  numPixels = box_.width;
  return true;
}

int AlignToBox::numSpans() { return 1; }

}  // namespace Orvi
