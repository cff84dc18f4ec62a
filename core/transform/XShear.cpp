/*
 * Shears an image sideways while its rows are pulled through, one input row for each output row. A
 * constructor connects the input and then calls start, which sets the output size, the fill and
 * the tools that copy or mix pixels. After that getNextRow has shiftRow work out the shift from
 * the number of rows left, so this count has to keep in step with the input.
 */
#include "core/transform/XShear.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/base/WholePixel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/transform/RoomBehindRow.h"
#include "core/transform/Samples.h"
#include "core/transform/ShearParts.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

}  // namespace

XShear::~XShear() = default;

// The fill is brought into the output's model before the mixer is made, because the mixer is given
// it to tell missing pixels by.
void XShear::start(PixelKind kind, bool interpolates, ImagePixel const& fill,
                   char const* className) {
  RowProviderInterface const& rows = *input(0);
  inputSize_ = rows.size();
  rowsRemaining_ = inputSize_.height;
  init(xShearOutput(inputSize_, shear_));
  fill_ = fill;
  convertColor(fill_);
  fill_ = fillOf(*dataModel(), fill_, className);
  if (interpolates) mixer_ = newPixelMixer(kind, *dataModel(), &fill_);

  auto const bits = dataModel()->bitsPerPixel();
  bytesPerPixel_ = DataModel::bitsPerPixel(bits) / 8;
  inputRow_.setSize(bytesWithRoom(rows, bytesPerPixel_));
  copier_.reset(newPixelCopier(bits, false, nullptr));
}

void XShear::getNextRow(DataBuffer& row) {
  if (rowsRemaining_ <= 0) return;
  // Shifts first and counts after: shiftRow takes y as the height minus the rows left, so of 100
  // rows the first finds 100 left and y = 0.
  shiftRow(row);
  --rowsRemaining_;
}

int XShear::rowsRemaining() { return rowsRemaining_; }

// Moves y on for the rows to come; the input isn't read here.
void XShear::skipRows(int rows) { rowsRemaining_ -= rows; }

int XShear::transform(Offset& point) const {
  int const moved = nearestPixel(displacement(shear_, point.y, inputSize_.height));
  point.x += moved;
  return moved;
}

int XShear::transform(Point2d& point) const {
  int const moved = nearestPixel(displacement(shear_, point.y, inputSize_.height));
  point.x += moved;
  return moved;
}

// Takes the fill without converting it. The mixer is made anew, as the one at hand was made for
// the former fill.
void XShear::setFill(ImagePixel const& fill) {
  fill_ = fill;
  if (mixer_)
    mixer_ = newPixelMixer(pixelKindOf(*dataModel()), *dataModel(),
                           hasGaps_ ? &fill_ : nullptr);
}

void XShear::fillWithColor() {
  // Cleared first, because setFill reads it to make a mixer without missing pixels.
  hasGaps_ = false;
  setFill(fill_);
}

void XShear::mixWithFill() { mixesWithFill_ = true; }

void XShear::shiftRow(DataBuffer& row) {
  if (shear_ == 0 && distance_ == 0) return input(0)->getNextRow(row);
  input(0)->getNextRow(inputRow_);
  unsigned char* const from = inputRow_.dataPtr();
  unsigned char* const to = row.dataPtr();
  clearPadding(row);

  int const width = size().width;
  int const y = inputSize_.height - rowsRemaining_;
  double const exact = displacement(shear_, y, inputSize_.height) + distance_;
  // For 2.3, rounding up gives a shift of 3 and a part of 0.7: output pixel 3 shows the input at
  // 0.7, between pixels 0 and 1. The nearest pixel gives 2 and -0.3, a place before pixel 0. The
  // limit keeps `count` from being negative.
  int const shift = std::min(
      mixer_ && mixesWithFill_ ? toPixel(std::ceil(exact)) : nearestPixel(exact), width);
  // Rounding up can push a row's end out: 10 pixels moved by at most 2.3 make an output of 12,
  // where a shift of 3 leaves room for 9.
  int const count = std::min(inputSize_.width, width - shift);
  double const part = shift - exact;
  if (mixer_ && mixer_->changes(part)) {
    auto const pixelAt = [this](unsigned char* pixels, int x) {
      return pixels + std::ptrdiff_t(bytesPerPixel_) * x;
    };
    // When the whole row fits, mixing reads one pixel past its end as the last one's right
    // neighbour.
    unsigned char* const beyond = pixelAt(from, inputSize_.width);
    if (mixesWithFill_ || mixer_->hasGaps())
      std::memcpy(beyond, fill_.value, bytesPerPixel_);
    else
      std::memset(beyond, 0, bytesPerPixel_);
    mixer_->mix(pixelAt(to, shift), from, pixelAt(from, 1), count, part);
    copier_->draw(to, 0, fill_, shift);
    // Pixel shift - 1 lies between the fill and the first input pixel. It is mixed after the fill
    // is drawn, which would cover it otherwise.
    if (mixesWithFill_ && shift > 0)
      mixer_->mix(pixelAt(to, shift - 1), fill_.value, from, 1, part);
  } else {
    copier_->copy(to, shift, from, 0, count);
    copier_->draw(to, 0, fill_, shift);
  }
  copier_->draw(to, shift + count, fill_, width - shift - count);
}

Size xShearOutput(Size const& input, double const& shear) {
  // The row that moves farthest is the last, or for a negative shear the first. With 5 rows and a
  // shear of 0.5 it moves by 4 * 0.5 = 2, so the output is 2 pixels wider.
  int const last = shear < 0 ? 0 : input.height - 1;
  double const growth = nearestPixel(displacement(shear, last, input.height));
  return Size(toPixel(input.width + growth), input.height);
}

GrayXShearInterpolated::GrayXShearInterpolated(RowProviderInterface* input,
                                               double const& shear, ImagePixel fill, int)
    : XShear(shear) {
  connectInput(input, RgbGrayModel());
  start(PixelKind::Gray, true, fill, "GrayXShear");
}

GrayXShearRounded::GrayXShearRounded(RowProviderInterface* input, double const& shear,
                                     ImagePixel fill, int)
    : XShear(shear) {
  connectInput(input, RgbGrayModel());
  start(PixelKind::Gray, false, fill, "GrayXShear");
}

RgbXShearInterpolated::RgbXShearInterpolated(RowProviderInterface* input,
                                             double const& shear, ImagePixel fill, bool,
                                             int)
    : XShear(shear) {
  connectInput(input, RgbModel());
  start(PixelKind::Rgb, true, fill, "RgbXShearInterpolated");
}

RgbXShearRounded::RgbXShearRounded(RowProviderInterface* input, double const& shear,
                                   ImagePixel fill, bool, int)
    : XShear(shear) {
  connectInput(input, RgbModel());
  start(PixelKind::Rgb, false, fill, "RgbXShearRounded");
}

Rgb16iXShearInterpolated::Rgb16iXShearInterpolated(RowProviderInterface* input,
                                                   double const& shear, ImagePixel fill,
                                                   bool, int)
    : XShear(shear) {
  connectAs(input, RgbModel16i(RgbModelAttributes::Rgba, Attributes::OrderBgr));
  start(PixelKind::Rgb16i, true, fill, "Rgb16iXShearInterpolated");
}

Rgb16fXShearInterpolated::Rgb16fXShearInterpolated(RowProviderInterface* input,
                                                   double const& shear, ImagePixel fill,
                                                   bool, int)
    : XShear(shear) {
  connectAs(input, RgbModel16f());
  start(PixelKind::Rgb16f, true, fill, "Rgb16fXShearInterpolated");
}

Rgb32fXShearInterpolated::Rgb32fXShearInterpolated(RowProviderInterface* input,
                                                   double const& shear, ImagePixel fill,
                                                   bool, int)
    : XShear(shear) {
  connectAs(input, RgbModel32f(RgbModelAttributes::Rgba, Attributes::OrderBgr));
  start(PixelKind::Rgb32f, true, fill, "Rgb32fXShearInterpolated");
}

DataXShear::DataXShear(RowProviderInterface* input, double const& shear, ImagePixel fill,
                       PixelKind kind, bool interpolates)
    : XShear(shear) {
  // The input keeps its own model, so `kind` has to fit the samples it delivers.
  connectInput(input);
  start(kind, interpolates, fill, nullptr);
}

}  // namespace Orvi
