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
  return converted ? std::move(converted) : std::move(rows);
}

}  // namespace

void YShear::start(ImagePixel const& fill, Attributes::PixelType type,
                   char const* className, int bytesMixed) {
  RowProviderInterface const& rows = *input(0);
  inputSize_ = rows.size();
  int const width = inputSize_.width;
  int const growth = toPixel(std::ceil(std::abs(shear_) * std::max(width - 1, 0)));
  init(Size(width, toPixel(double(inputSize_.height) + growth)));
  fill_ = fillOf(*this, fill, type, className);
  rowsRemaining_ = size().height;

  window_.set(growth + 1, rows.bytesPerRow());
  for (int i = 0; i < growth; ++i) {
    fillRow();
    window_.scroll();
  }
  int const bytesPerPixel = DataModel::bitsPerPixel(dataModel()->bitsPerPixel()) / 8;
  for (int x = 0; x < width; ++x) {
    double const exact = displacement(shear_, x, width);
    int const row = bytesMixed ? int(std::ceil(exact)) : nearestPixel(exact);
    windowRows_.push_back(row);
    if (!bytesMixed) continue;
    std::uint16_t const part = factorOf(row - exact);
    for (int i = 0; i < bytesPerPixel; ++i) {
      parts_.push_back(i < bytesMixed ? part : 0);
      received_.push_back(std::uint8_t(fill_.value[i] * parts_.back() >> 16));
    }
  }
}

void YShear::getNextRow(DataBuffer& row) {
  if (rowsRemaining_ <= 0) return;
  clearPadding(row.dataPtr(), bytesPerRow());
  readRow();
  pickPixels(row.dataPtr());
  mixBytes(row.dataPtr());
  window_.scroll();
  --rowsRemaining_;
}

int YShear::rowsRemaining() { return rowsRemaining_; }

void YShear::skipRows(int rows) {
  DataBuffer last(rows > 0 && !parts_.empty() ? bytesPerRow() : 0);
  for (int i = 0; i < rows; ++i) {
    readRow();
    // Only what the last of them leaves to the next row counts.
    if (i == rows - 1 && !parts_.empty()) {
      pickPixels(last.dataPtr());
      mixBytes(last.dataPtr());
    }
    window_.scroll();
  }
  rowsRemaining_ -= rows;
}

void YShear::transform(Offset& point) const {
  point.y += window_.numRows() - 1 -
             int(std::ceil(displacement(shear_, point.x, inputSize_.width)));
}

void YShear::transform(Point2d& point) const {
  point.y += window_.numRows() - 1 - displacement(shear_, point.x, inputSize_.width);
}

void YShear::readRow() {
  RowProviderInterface& rows = *input(0);
  if (rows.rowsRemaining() > 0)
    rows.getNextRow(window_);
  else
    fillRow();
}

void YShear::fillRow() {
  if (dataModel()->bitsPerPixel() == Attributes::Bits8)
    fillPixels(window_.dataPtr(), 0, fill_.as<std::uint8_t>(), inputSize_.width);
  else
    fillPixels(window_.dataPtr(), 0, fill_.as<std::uint32_t>(), inputSize_.width);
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

void YShear::mixBytes(unsigned char* row) {
  std::uint16_t const* const parts = parts_.data();
  std::uint8_t* const received = received_.data();
  for (std::size_t i = 0; i < parts_.size(); ++i) {
    auto const part = std::uint8_t(row[i] * unsigned(parts[i]) >> 16);
    row[i] = std::uint8_t(received[i] + row[i] - part);
    received[i] = part;
  }
}

GrayYShearInterpolated::GrayYShearInterpolated(RowProviderInterface* input,
                                               double const& shear, ImagePixel fill)
    : YShear(shear) {
  connectInput(input, RgbGrayModel());
  start(fill, Attributes::PixelGray, "GrayYShearInterpolated", 1);
}

GrayYShearRounded::GrayYShearRounded(RowProviderInterface* input, double const& shear,
                                     ImagePixel fill)
    : YShear(shear) {
  connectInput(input, RgbGrayModel());
  start(fill, Attributes::PixelGray, "GrayYShearInterpolated", 0);
}

RgbYShearInterpolated::RgbYShearInterpolated(RowProviderInterface* input,
                                             double const& shear, ImagePixel fill,
                                             bool alphaAware)
    : YShear(shear) {
  connectInput(input, RgbModel());
  start(fill, Attributes::PixelRgb, "RgbYShearInterpolated", alphaAware ? 4 : 3);
}

RgbYShearRounded::RgbYShearRounded(RowProviderInterface* input, double const& shear,
                                   ImagePixel fill, bool)
    : YShear(shear) {
  connectInput(input, RgbModel());
  start(fill, Attributes::PixelRgb, "RgbYShearRounded", 0);
}

RowProviderInterface* newPipelinedYShear(RowProviderInterface* input, double const& shear,
                                         ImagePixel fill, Shear::Quality quality,
                                         bool alphaAware) {
  convertFill(*input, fill);
  input = asGrayOrRgb(std::unique_ptr<RowProviderInterface>(input)).release();
  DataModel const& model = *input->dataModel();
  bool const interpolates = quality == Shear::Interpolated;
  bool const isTranslucent = alphaAware && hasTranslucentGray(model);
  if (model.dataModelType() == Attributes::TypeRgbGray && !isTranslucent) {
    if (interpolates) return new GrayYShearInterpolated(input, shear, fill);
    return new GrayYShearRounded(input, shear, fill);
  }
  if (interpolates) return new RgbYShearInterpolated(input, shear, fill, alphaAware);
  return new RgbYShearRounded(input, shear, fill, alphaAware);
}

}  // namespace Orvi
