/*
 * Keeps the inputs of a pipeline stage and answers questions about its output. A derived
 * constructor first connects inputs, which this class deletes in its destructor, and then calls
 * init once to fix size and model. Until then size, dataModel and bytesPerRow throw, while isValid
 * just returns false. Spans are passed on from the input only when there is exactly one and its
 * size equals the output's; otherwise each row counts as one full-width span.
 */
#include "core/pipeline/ImageFilter.h"

#include <algorithm>

#include "core/model/ConvertRows.h"

namespace Orvi {

ImageFilter::ImageFilter() = default;

ImageFilter::~ImageFilter() {
  for (int i = 0; i < numInputs_; ++i) delete inputs_[i];
  // The array is deleted only once inputs_ has moved off inside_, which is part of the object
  // itself.
  if (inputs_ != inside_) delete[] inputs_;
}

Size ImageFilter::size() const {
  requireInit();
  return size_;
}

DataModel const* ImageFilter::dataModel() const {
  requireInit();
  return model_.get();
}

bool ImageFilter::hasSpanInfo() const {
  RowProviderInterface const* const source = spanSource();
  return source && source->hasSpanInfo();
}

bool ImageFilter::getNextSpan(int& firstColumn, int& numPixels) {
  if (RowProviderInterface* const source = spanSource())
    return source->getNextSpan(firstColumn, numPixels);
  // Without a span source the whole row is reported on each call, so a caller has to stop after
  // numSpans() runs and not wait for false.
  firstColumn = 0;
  numPixels = size_.width;
  return true;
}

void ImageFilter::restartSpans() {
  if (numInputs_ == 1) inputs_[0]->restartSpans();
}

int ImageFilter::numSpans() {
  RowProviderInterface* const source = spanSource();
  return source ? source->numSpans() : 1;
}

int ImageFilter::bytesPerRow() const {
  requireInit();
  return DataModel::bytesPerRow(size_.width, model_->bitsPerPixel());
}

bool ImageFilter::isValid() const {
  return numInputs_ > 0 && model_ &&
         std::all_of(inputs_, inputs_ + numInputs_,
                     [](RowProviderInterface const* input) { return input->isValid(); });
}

// Only the first input that is itself a filter is asked, and it may ask its own in turn. If there
// is none, the colour stays as it is.
void ImageFilter::convertColor(ImagePixel& color) const {
  for (int i = 0; i < numInputs_; ++i)
    if (auto const* const filter = dynamic_cast<ImageFilter const*>(inputs_[i]))
      return filter->convertColor(color);
}

bool ImageFilter::connectInput(RowProviderInterface*& input, DataModel const& wanted) {
  std::unique_ptr<RowProviderInterface> owned(input);
  // Done before the conversion, so nothing can throw between releasing the result and storing it.
  makeRoom();
  std::unique_ptr<RowProviderInterface> connected = convertRows(owned, wanted);
  if (!connected) {
    owned.release();  // NOLINT: it stays the caller's
    return false;
  }
  input = inputs_[numInputs_++] = connected.release();
  return true;
}

bool ImageFilter::connectInput(RowProviderInterface*& input) {
  std::unique_ptr<RowProviderInterface> owned(input);
  makeRoom();
  inputs_[numInputs_++] = owned.release();
  return true;
}

bool ImageFilter::connectAs(RowProviderInterface*& input, DataModel const& wanted) {
  return input->dataModel()->dataModelType() == wanted.dataModelType()
             ? connectInput(input)
             : connectInput(input, wanted);
}

// With nothing connected, input(0) throws NoValidInputs; with two or more inputs, TooManyInputs
// follows.
void ImageFilter::init(Size const& size) {
  requireNoInit();
  DataModel const& model = *input(0)->dataModel();
  if (numInputs_ > 1)
    throw new ImageFilterException(AsciiStringBuffer("Too many connected inputs"),
                                   ImageFilterException::TooManyInputs);
  init(size, model);
}

void ImageFilter::init(Size const& size, DataModel const& model) {
  requireNoInit();
  // A non-null model_ is also the mark that init has run.
  model_.reset(model.clone());
  size_ = size;
}

int ImageFilter::numInputs() const { return numInputs_; }

RowProviderInterface* ImageFilter::input(int index) const {
  if (numInputs_ == 0)
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
  return inputs_[index];
}

void ImageFilter::requireInit() const {
  if (!model_)
    throw new ImageFilterException(AsciiStringBuffer("Init has not been called"),
                                   ImageFilterException::NotInitialized);
}

void ImageFilter::requireNoInit() const {
  if (model_)
    throw new ImageFilterException(AsciiStringBuffer("Init has already been called"),
                                   ImageFilterException::AlreadyInitialized);
}

// Grows by five when full, from 5 to 10 to 15; the pointers are copied before their old array
// goes.
void ImageFilter::makeRoom() {
  if (numInputs_ < capacity_) return;
  auto* const larger = new RowProviderInterface* [capacity_ + roomInside] {};
  std::copy_n(inputs_, numInputs_, larger);
  if (inputs_ != inside_) delete[] inputs_;
  inputs_ = larger;
  capacity_ += roomInside;
}

RowProviderInterface* ImageFilter::spanSource() const {
  return numInputs_ == 1 && inputs_[0]->size() == size_ ? inputs_[0] : nullptr;
}

}  // namespace Orvi
