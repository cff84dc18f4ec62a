/*
 * Shears an image vertically by keeping the latest input rows in a window and gathering each
 * output row from it, each column from the window row that its displacement tells. start sizes and
 * fills the window and sets these rows; setFill and lowerBy can change them until the first row is
 * read. Then each output row reads a row into the newest place, picks its pixels and scrolls. When
 * columns are interpolated, the picks of the row before are kept to mix with.
 */
#include "core/transform/YShear.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "core/base/WholePixel.h"
#include "core/blit/PixelAccess.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/transform/Samples.h"
#include "core/transform/ShearParts.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

/// 8-bit grey and RGBA stay; other colours become one of them, as it suits them.
std::unique_ptr<RowProviderInterface> asGrayOrRgb(
    std::unique_ptr<RowProviderInterface> rows) {
  auto const type = rows->dataModel()->dataModelType();
  if (type == Attributes::TypeRgb || type == Attributes::TypeRgbGray) return rows;
  bool const isRgb = RgbModel::isRgb(type) || type == Attributes::TypeRgbPalette;
  auto converted =
      isRgb ? convertRows(rows, RgbModel()) : convertRows(rows, RgbGrayModel());
  // Without a conversion the rows go back as they came, and the class that gets them has to accept
  // or refuse them.
  return converted ? std::move(converted) : std::move(rows);
}

}  // namespace

void YShear::start(ImagePixel const& fill, char const* className, bool interpolates) {
  RowProviderInterface const& rows = *input(0);
  inputSize_ = rows.size();
  int const width = inputSize_.width;
  // Rounded up, so that no column reaches beyond the window: 5 columns and a shear of 0.3 make
  // 1.2, so the growth is 2 and the window has 3 rows.
  int const growth = toPixel(std::ceil(std::abs(shear_) * std::max(width - 1, 0)));
  init(Size(width, toPixel(double(inputSize_.height) + growth)));
  rowsRemaining_ = size().height;
  window_.set(growth + 1, rows.bytesPerRow());
  picked_.set(2, bytesPerRow());
  ImagePixel converted = fill;
  convertColor(converted);
  // Comes after the buffers have their sizes, since it also writes the fill into them.
  setFill(fillOf(*dataModel(), converted, className));

  if (interpolates) {
    mixer_ = newPixelMixer(pixelKindOf(*dataModel()), *dataModel(), &fill_);
    return lowerBy(0);
  }
  for (int x = 0; x < width; ++x)
    windowRows_.push_back(nearestPixel(displacement(shear_, x, width)));
}

void YShear::lowerBy(double distance) {
  windowRows_.clear();
  std::vector<double> parts;
  for (int x = 0; x < inputSize_.width; ++x) {
    // A column raised by 1.5 and lowered by 0.25 comes from 1.25: window row 2, mixed by a part of
    // 0.75 with the row above. A distance below 1 keeps the index from falling under 0, as -0.3 is
    // rounded up to 0.
    double const exact = displacement(shear_, x, inputSize_.width) - distance;
    windowRows_.push_back(int(std::ceil(exact)));
    parts.push_back(windowRows_.back() - exact);
  }
  mixer_->setParts(parts);
}

void YShear::setFill(ImagePixel const& fill) {
  fill_ = fill;
  // Only fill lies above the image. The newest row is left out, because readRow writes it before
  // it is used. The picked row becomes the one above the first output row.
  for (int i = 0; i < window_.numRows() - 1; ++i) fillRow(window_.rows()[i]);
  fillRow(picked_.dataPtr());
}

void YShear::getNextRow(DataBuffer& row) {
  if (rowsRemaining_ <= 0) return;
  --rowsRemaining_;
  // The growth is 0, so the input can write straight into the caller's row.
  if (window_.numRows() == 1) return input(0)->getNextRow(row);
  clearPadding(row);
  readRow();
  if (mixer_) {
    // The former picks move to place 0. The window has scrolled by one row since, so they are now
    // the upper neighbours of the new ones.
    picked_.scroll();
    pickPixels(picked_.dataPtr());
    mixer_->mixColumns(row.dataPtr(), picked_.rows()[1], picked_.rows()[0]);
  } else {
    pickPixels(row.dataPtr());
  }
  window_.scroll();
}

int YShear::rowsRemaining() { return rowsRemaining_; }

void YShear::skipRows(int rows) {
  // The window takes in skipped rows too, because later output rows reach back to them. Of the
  // picks only the last are needed, as the row above the next one.
  for (int i = 0; i < rows; ++i) {
    readRow();
    if (mixer_ && i == rows - 1) pickPixels(picked_.dataPtr());
    window_.scroll();
  }
  rowsRemaining_ -= rows;
}

void YShear::transform(Offset& point) const {
  // With 3 window rows, a column that isn't raised moves down by 2, and one raised by 0.5 by 1,
  // where the other overload gives 1.5.
  point.y += window_.numRows() - 1 -
             int(std::ceil(displacement(shear_, point.x, inputSize_.width)));
}

void YShear::transform(Point2d& point) const {
  point.y += window_.numRows() - 1 - displacement(shear_, point.x, inputSize_.width);
}

void YShear::readRow() {
  RowProviderInterface& rows = *input(0);
  // The output has more rows than the input when columns are raised, so the input can run out
  // first.
  if (rows.rowsRemaining() > 0)
    rows.getNextRow(window_);
  else
    fillRow(window_.dataPtr());
}

void YShear::fillRow(unsigned char* row) const {
  if (dataModel()->bitsPerPixel() == Attributes::Bits8)
    fillPixels(row, 0, fill_.as<std::uint8_t>(), inputSize_.width);
  else
    fillPixels(row, 0, fill_.as<std::uint32_t>(), inputSize_.width);
}

template <typename Pixel>
void YShear::pickPixels(unsigned char* row) const {
  unsigned char* const* const rows = window_.rows();
  for (int x = 0; x < inputSize_.width; ++x)
    storePixel(row, x, loadPixel<Pixel>(rows[windowRows_[x]], x));
}

void YShear::pickPixels(unsigned char* row) const {
  if (dataModel()->bitsPerPixel() == Attributes::Bits8)
    pickPixels<std::uint8_t>(row);
  else
    pickPixels<std::uint32_t>(row);
}

GrayYShearInterpolated::GrayYShearInterpolated(RowProviderInterface* input,
                                               double const& shear, ImagePixel fill, int)
    : YShear(shear) {
  connectInput(input, RgbGrayModel());
  start(fill, "GrayYShearInterpolated", true);
}

GrayYShearRounded::GrayYShearRounded(RowProviderInterface* input, double const& shear,
                                     ImagePixel fill, int)
    : YShear(shear) {
  connectInput(input, RgbGrayModel());
  start(fill, "GrayYShearInterpolated", false);
}

RgbYShearInterpolated::RgbYShearInterpolated(RowProviderInterface* input,
                                             double const& shear, ImagePixel fill, bool,
                                             int)
    : YShear(shear) {
  connectInput(input, RgbModel());
  start(fill, "RgbYShearInterpolated", true);
}

RgbYShearRounded::RgbYShearRounded(RowProviderInterface* input, double const& shear,
                                   ImagePixel fill, bool, int)
    : YShear(shear) {
  connectInput(input, RgbModel());
  start(fill, "RgbYShearRounded", false);
}

RowProviderInterface* newPipelinedYShear(RowProviderInterface* input, double const& shear,
                                         ImagePixel fill, Shear::Quality quality,
                                         bool alphaAware) {
  input = asGrayOrRgb(std::unique_ptr<RowProviderInterface>(input)).release();
  DataModel const& model = *input->dataModel();
  bool const interpolates = quality == Shear::Interpolated;
  // Grey whose alpha counts goes the way of RGBA, since 8-bit grey has no channel for it.
  bool const isTranslucent = alphaAware && hasTranslucentGray(model);
  if (model.dataModelType() == Attributes::TypeRgbGray && !isTranslucent) {
    auto const corners = displayedFill(*input, model, fill);
    fill = corners.value_or(fill);
    YShear* rows = nullptr;
    if (interpolates)
      rows = new GrayYShearInterpolated(input, shear, fill);
    else
      rows = new GrayYShearRounded(input, shear, fill);
    // start has put the fill through a conversion; this sets it as it was, while no row has been
    // read yet.
    if (corners) rows->setFill(*corners);
    return rows;
  }
  if (interpolates) return new RgbYShearInterpolated(input, shear, fill, alphaAware);
  return new RgbYShearRounded(input, shear, fill, alphaAware);
}

}  // namespace Orvi
