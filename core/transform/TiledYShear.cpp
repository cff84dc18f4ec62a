/*
 * Shears an image vertically: each column moves up or down by its own distance, in whole pixels or
 * in parts of one. The input is first gathered into a tiled image, since one output row draws on
 * many input rows. `ShearedColumns` turns the shift of each column into a row offset, and
 * `SlantedRows` reads along these offsets. Settings have to be made before the first row, which
 * fixes the offsets. `TiledYShear` hands the image and the columns on to its connected input,
 * while `newYShear` gives both to the caller.
 */
#include "core/transform/TiledYShear.h"

#include <cmath>
#include <memory>
#include <optional>
#include <utility>

#include "core/base/WholePixel.h"
#include "core/image/Image.h"
#include "core/image/Internal.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/pipeline/WholeRows.h"
#include "core/transform/DeadmanImageRowProvider.h"
#include "core/transform/FillWholly.h"
#include "core/transform/PixelMixer.h"
#include "core/transform/Samples.h"
#include "core/transform/ScrollingDataBuffer.h"
#include "core/transform/ShearFilter.h"
#include "core/transform/ShearParts.h"
#include "core/transform/SlantedRows.h"
#include "core/transform/XShear.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

/// Steep rows cross small tiles in fewer lines. Bits have no small ones.
std::unique_ptr<Image> imageOf(std::unique_ptr<RowProviderInterface> rows) {
  // Looked up first, since `rows` is empty once it has been moved into the call below.
  bool const isBitonal = rows->dataModel()->bitsPerPixel() == Attributes::Bits1;
  return wholeImageOf(std::move(rows),
                      isBitonal ? DataModel::Tile512 : DataModel::Tile128);
}

}  // namespace

/// Rows of an image with its columns lowered.
class ShearedColumns : public WholeRows {
 public:
  ShearedColumns(Image const& image, double shear, ImagePixel const& fill);

  // Before the first row.
  void setFill(ImagePixel const& fill) { fill_ = fill; }
  void fillWithColor() { hasGaps_ = false; }
  void interpolate() { interpolates_ = true; }
  void lowerBy(double distance) { lowered_ = distance; }

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override { return size_.height - rowsDone_; }
  Size size() const override { return size_; }
  DataModel const* dataModel() const override { return image_.dataModel(); }
  bool isValid() const override { return image_.isValid(); }

 private:
  // Waits for the first call of `getNextRow`, because the setters change the offsets, the mixer
  // and the fill that it works with.
  void start();

  TiledImage const& image_;
  double shear_;  // of the columns as rows, the lowest pixel first
  ImagePixel fill_;
  Size size_;
  int rowsDone_ = 0;
  bool hasGaps_ = true;
  bool interpolates_ = false;
  double lowered_ = 0;
  // Empty until `start` has run, which is how `getNextRow` knows that it still has to.
  std::optional<SlantedRows> rows_;
  std::unique_ptr<PixelMixer> mixer_;
  ScrollingDataBuffer picked_;  // for this row and the one above, when it mixes them
};

// Keeps a reference into `image`, which has to outlive this object. The cast throws
// `std::bad_cast` if the image isn't tiled.
ShearedColumns::ShearedColumns(Image const& image, double shear, ImagePixel const& fill)
    : image_(dynamic_cast<TiledImage const&>(*Internal::getRep(&image))),
      shear_(-shear),
      fill_(fill) {
  Size const upright = image_.size();
  // Width and height are swapped on the way in, so that columns count as rows; the width that
  // comes back is the new height.
  size_ = Size(upright.width,
               xShearOutput(Size(upright.height, upright.width), shear_).width);
}

void ShearedColumns::start() {
  if (interpolates_)
    mixer_ = newPixelMixer(pixelKindOf(*dataModel()), *dataModel(),
                           hasGaps_ ? &fill_ : nullptr);
  // The shift counts upwards from the lowest place a column can take. If 10 rows grow to 15, a
  // column raised by 0 gets the offset -5: output row 5 shows its row 0, and row 14 its row 9.
  // Raised by 5, it gets the offset 0 and starts at the top.
  int const growth = size_.height - image_.size().height;
  std::vector<int> offsets;
  std::vector<double> parts;
  for (int x = 0; x < size_.width; ++x) {
    double const exact = displacement(shear_, x, size_.width) - lowered_;
    // When mixing, the shift is rounded up and the rest kept as a part. For 2.3 that gives 3 and
    // 0.7: the wanted place lies 0.7 of a pixel above the row that is read, between it and the one
    // before.
    int const raised = mixer_ ? toPixel(std::ceil(exact)) : nearestPixel(exact);
    offsets.push_back(raised - growth);
    parts.push_back(raised - exact);
  }
  rows_.emplace(image_, std::move(offsets), fill_);
  if (!mixer_) return;
  mixer_->setParts(parts);
  picked_.set(2, bytesPerRow());
  // The first output row needs one above it to mix with. The first `scroll` in `getNextRow` moves
  // this one out of the way, and reading goes on downwards from -1 to 0, as `SlantedRows` demands.
  rows_->read(-1, picked_.dataPtr());
}

void ShearedColumns::getNextRow(DataBuffer& row) {
  if (!rows_) start();
  clearPadding(row);
  if (mixer_) {
    picked_.scroll();
    rows_->read(rowsDone_, picked_.dataPtr());
    mixer_->mixColumns(row.dataPtr(), picked_.rows()[1], picked_.rows()[0]);
  } else {
    rows_->read(rowsDone_, row.dataPtr());
  }
  ++rowsDone_;
}

TiledYShear::TiledYShear(RowProviderInterface* input, double const& shear,
                         ImagePixel fill, bool, bool keepDataModel) {
  // Has to come before `rows` takes the input, which it would delete when the exception leaves the
  // constructor.
  if (!canShear(*input->dataModel(), keepDataModel))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
  std::unique_ptr<RowProviderInterface> rows(input);
  // The fill depends on the model of the rows, so it is settled before `imageOf` takes them away.
  convertFill(*rows, fill);
  fill = fillOf(*rows->dataModel(), fill, nullptr);
  auto image = imageOf(std::move(rows));
  auto columns = std::make_unique<ShearedColumns>(*image, shear, fill);
  // A plain pointer for the setters and the row calls; the provider below is handed the object
  // itself.
  columns_ = columns.get();
  RowProviderInterface* connected =
      new DeadmanImageRowProvider(image.release(), columns.release());
  connectInput(connected);
  init(connected->size());
}

void TiledYShear::getNextRow(DataBuffer& row) {
  // Past the last row the buffer is left as it was.
  if (rowsRemaining() > 0) columns_->getNextRow(row);
}

int TiledYShear::rowsRemaining() { return columns_->rowsRemaining(); }

void TiledYShear::setFill(ImagePixel const& fill) { columns_->setFill(fill); }

void TiledYShear::fillWithColor() { columns_->fillWithColor(); }

void TiledYShear::mixWithFill() { columns_->interpolate(); }

void TiledYShear::lowerBy(double distance) { columns_->lowerBy(distance); }

RowProviderInterface* newYShear(RowProviderInterface* input, double const& shear,
                                Image*& image, ImagePixel fill, Shear::Quality quality,
                                bool alphaAware, bool keepDataModel) {
  if (!canShear(*input->dataModel(), keepDataModel)) return nullptr;
  std::unique_ptr<RowProviderInterface> rows(input);
  auto const type = rows->dataModel()->dataModelType();
  // Tells whether the rows now have the wanted model. If there is no conversion, they go on as
  // they are.
  auto const convertTo = [&](DataModel const& wanted) {
    auto converted = convertRows(rows, wanted);
    if (converted) rows = std::move(converted);
    return rows->dataModel()->dataModelType() == wanted.dataModelType();
  };
  // Palette and 5-bit colours are converted even if the model is to be kept. Where RGB can't be
  // had, grey is tried; if that fails too, the rows stay unconverted.
  if (type == Attributes::TypeRgbPalette || type == Attributes::TypeRgb5b ||
      (alphaAware && hasTranslucentGray(*rows->dataModel())) ||
      (!keepDataModel && type != Attributes::TypeData)) {
    if (!convertTo(RgbModel())) convertTo(RgbGrayModel());
  } else if (pixelKindOf(*rows->dataModel()) == PixelKind::Gray) {
    convertTo(RgbGrayModel());
  }
  // Worked out from the fill as it was passed in, before `convertFill` gets hold of it. Where
  // there is a value, it takes precedence over the converted fill.
  auto const corners = displayedFill(*rows, *rows->dataModel(), fill);
  convertFill(*rows, fill);
  fill = corners.value_or(fillOf(*rows->dataModel(), fill, nullptr));
  auto upright = imageOf(std::move(rows));
  auto columns = std::make_unique<ShearedColumns>(*upright, shear, fill);
  if (quality == Shear::Interpolated) columns->interpolate();
  // Set last, so that after an exception further up `image` is unchanged and both objects are
  // deleted, the columns before the image they refer to.
  image = upright.release();
  return columns.release();
}

RowProviderInterface* newYShear(RowProviderInterface* input, double const& shear,
                                Image*& image, ImagePixel fill, bool alphaAware) {
  return newYShear(input, shear, image, fill, Shear::Interpolated, alphaAware, false);
}

}  // namespace Orvi
