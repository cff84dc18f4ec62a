/*
 * Turns an image row by row by shearing it horizontally, vertically and horizontally again, after
 * a half turn where the angle is large. The constructor builds that chain, finds the box around
 * the turned corners and drops the rows above it; `getNextRow` then cuts the box's columns out of
 * the last shear's rows. `transform` repeats the same steps for a point, so a change to the chain
 * has to be made there too. It reads `raised_`, `moved_` and `origin_`, which the constructor sets
 * in that order.
 */
#include "core/transform/Rotate.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <numbers>
#include <utility>

#include "core/base/WholePixel.h"
#include "core/transform/FillColor.h"
#include "core/transform/Orient.h"
#include "core/transform/Samples.h"
#include "core/transform/ShearFilter.h"
#include "core/transform/ShearInterface.h"
#include "core/transform/TiledYShear.h"
#include "core/transform/XShear.h"
#include "core/transform/YShear.h"

namespace Orvi {

namespace {

using std::numbers::pi;

/// Whether the vertical shear can keep the rows that it needs at once.
bool fitsWindow(RowProviderInterface const& rows, int numRows) {
  // Multiplied in 64 bits, since many rows of a wide image can exceed an int.
  auto const type = rows.dataModel()->dataModelType();
  return (type == DataModelAttributes::TypeRgb ||
          type == DataModelAttributes::TypeRgbGray) &&
         std::int64_t(numRows) * rows.bytesPerRow() <= mostWindowBytes;
}

}  // namespace

Rotate::Rotate(RowProviderInterface* input, double const& angle, ImagePixel fill,
               Quality quality, bool alphaAware, bool keepDataModel)
    : Rotate(input, angle, fill, quality, alphaAware, keepDataModel, nullptr) {}

// `settled` is read during construction alone, so passing its address on is enough.
Rotate::Rotate(RowProviderInterface* input, double const& angle, ImagePixel fill,
               Quality quality, bool alphaAware, bool keepDataModel,
               Point2d const& settled)
    : Rotate(input, angle, fill, quality, alphaAware, keepDataModel, &settled) {}

Rotate::Rotate(RowProviderInterface* input, double const& angle, ImagePixel fill,
               Quality quality, bool alphaAware, bool keepDataModel,
               Point2d const* settled) {
  // Has to come before `orient`, which is handed the input: up to here it is still the caller's.
  if (!canShear(*input->dataModel(), keepDataModel))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
  inputSize_ = input->size();
  // Towards a half turn the shears would grow beyond all bounds.
  double rest = std::isfinite(angle) ? std::remainder(angle, 2 * pi) : 0;
  // 170 degrees become a half turn and -10 degrees. What remains is at most 135 degrees, where the
  // horizontal factor is about 2.4.
  halfTurn_ = std::abs(rest) > 0.75 * pi;
  if (halfTurn_) {
    rest -= std::copysign(pi, rest);
    input = orient(input, OrientationHalfTurn, fill);
  }
  // What moves no pixel leaves them all as they are.
  if (std::abs(rest) * (double(inputSize_.width) + inputSize_.height) < 1e-6) rest = 0;
  // A view has seen to this: it knows whether the corners are in it.
  if (!settled && !keepDataModel && rest != 0)
    input = besideFill(std::unique_ptr<RowProviderInterface>(input), fill).release();
  // For an angle a, shears by -tan(a / 2), sin(a) and -tan(a / 2) make a pure rotation: a quarter
  // turn has the factors -1, 1 and -1.
  xShear_ = -std::tan(rest * 0.5);
  yShear_ = std::sin(rest);
  auto const shearQuality =
      quality == Interpolated ? Shear::Interpolated : Shear::Rounded;

  auto const newShear = [&](RowProviderInterface* rows, ImagePixel const& color,
                            bool keepsModel) {
    return &dynamic_cast<XShear&>(
        *newXShearFilter(rows, xShear_, color, shearQuality, alphaAware, keepsModel));
  };
  // Others mark what is missing.
  bool const isColor = fill.pixelType == DataModelAttributes::PixelRgb;
  // This one converts the pixels and the fill; the others take both as they are.
  std::unique_ptr<XShear> first(newShear(input, fill, keepDataModel));
  if (isColor) first->fillWithColor();
  first->mixWithFill();
  // They would pass it through the filters before them once more: corners of an inverted
  // image would have two colours.
  ImagePixel const corners = first->fill();
  // `corners` is a copy, taken while `first` still holds the filter.
  std::unique_ptr<RowProviderInterface> rows(std::move(first));
  firstSize_ = rows->size();
  // The rows by which the outermost column moves: a factor of 0.5 and 101 columns give 50, and an
  // output row then crosses 51 input rows.
  int const growth = toPixel(std::ceil(std::abs(yShear_) * (firstSize_.width - 1)));
  if (fitsWindow(*rows, growth + 1)) {
    // This one takes the factor with the opposite sign to `TiledYShear` below.
    rows.reset(
        newPipelinedYShear(rows.release(), -yShear_, corners, shearQuality, alphaAware));
    dynamic_cast<YShear&>(*rows).setFill(corners);
  } else if (yShear_ != 0) {
    // For other data models and for windows that are too large. When neither branch applies there
    // is no vertical shear, and the last filter reads from the first.
    auto tiled =
        std::make_unique<TiledYShear>(rows.release(), yShear_, corners, alphaAware, true);
    tiled->setFill(corners);
    if (isColor) tiled->fillWithColor();
    if (quality == Interpolated) tiled->mixWithFill();
    rows = std::move(tiled);
  }
  secondSize_ = rows->size();
  // If a growth of 50 rows made the image only 49 rows taller, this is 1, and `transform` takes it
  // off y.
  raised_ = growth - (secondSize_.height - firstSize_.height);

  // Kept as a plain pointer, because `last` takes the filter over on the next line but it is still
  // needed below.
  RowProviderInterface* const vertical = rows.get();
  XShear* const last = newShear(rows.release(), corners, true);
  last->setFill(corners);
  if (isColor) last->fillWithColor();
  last->mixWithFill();
  if (settled && quality == Interpolated && yShear_ != 0) {
    // The last shear moves lowered rows further.
    Point2d point = *settled;
    // `moved_` and `origin_` are still zero, so this is where the point would land by itself.
    transform(point);
    // Zero or more, so rows are lowered, not raised: 10.3 gives 0.7.
    moved_.y = std::ceil(point.y) - point.y;
    // Once more from the start, now with `moved_.y` in it, since x depends on y in the last shear.
    point = *settled;
    transform(point);
    moved_.x = std::round(point.x) - point.x;
    // A vertical factor other than 0 guarantees that one of the two kinds is there; the reference
    // cast would throw otherwise.
    if (auto* const columns = dynamic_cast<YShear*>(vertical))
      columns->lowerBy(moved_.y);
    else
      dynamic_cast<TiledYShear&>(*vertical).lowerBy(moved_.y);
    last->moveBy(moved_.x);
  }
  input = last;
  // Comes before `findBox`, which reads the size of `input(0)`.
  connectInput(input);
  init(findBox());
  rowsRemaining_ = size().height;
  shearedRow_.setSize(last->bytesPerRow());
  bytesPerPixel_ = DataModel::bitsPerPixel(dataModel()->bitsPerPixel()) / 8;

  if (origin_.y == 0) return;
  // The vertical stage and the last shear pass over the same number of rows, so the first row read
  // is the top one of the box.
  if (auto* shear = dynamic_cast<ShearInterface*>(vertical)) {
    shear->skipRows(origin_.y);
  } else {
    DataBuffer dropped(vertical->bytesPerRow());
    for (int i = 0; i < origin_.y; ++i) vertical->getNextRow(dropped);
  }
  last->skipRows(origin_.y);
}

Size Rotate::findBox() {
  int const right = inputSize_.width - 1;
  int const bottom = inputSize_.height - 1;
  Point2d const corners[] = {{0, 0}, {right, 0}, {right, bottom}, {0, bottom}};
  Size const sheared = input(0)->size();
  // Both start at the opposite end, so that the first corner already narrows them.
  Offset least(sheared.width - 1, sheared.height - 1);
  Offset most;
  // Steep shears would carry far what is rounded before them.
  bool const isSteep = std::abs(xShear_) > 0.5;
  for (Point2d const& corner : corners) {
    Point2d low = corner;
    Point2d high = corner;
    if (isSteep) {
      transform(low);
      high = low;
    } else {
      // Truncated for the near edges and rounded for the far ones, after each shear.
      transform(low, Truncated);
      transform(high, Nearest);
    }
    // Minimum and lower bound in one: with 40 so far, a corner at 25 gives 25 and one at -3 gives
    // 0. The bounds can't cross, as `least` stays at 0 or above.
    least.x = std::clamp(toPixel(low.x), 0, least.x);
    least.y = std::clamp(toPixel(low.y), 0, least.y);
    most.x = std::clamp(nearestPixel(high.x), most.x, sheared.width - 1);
    most.y = std::clamp(nearestPixel(high.y), most.y, sheared.height - 1);
  }
  // Set after the loop, because `transform` subtracts it and has to work with zero until then.
  origin_ = least;
  // Both ends belong to the box: columns 25 to 124 are 100.
  return Size(most.x - least.x + 1, most.y - least.y + 1);
}

void Rotate::getNextRow(DataBuffer& row) {
  --rowsRemaining_;
  // A box as large as the sheared image starts at its origin, so there is nothing to cut.
  if (size() == input(0)->size()) return input(0)->getNextRow(row);
  input(0)->getNextRow(shearedRow_);
  clearPadding(row);
  // With an origin of 3 and 4 bytes a pixel, the copy starts at byte 12.
  std::memcpy(row.dataPtr(),
              shearedRow_.dataPtr() + std::size_t(origin_.x) * bytesPerPixel_,
              std::size_t(size().width) * bytesPerPixel_);
}

int Rotate::rowsRemaining() { return rowsRemaining_; }

ImagePixel const& Rotate::fill() const {
  return dynamic_cast<XShear const&>(*input(0)).fill();
}

template <typename ToPixel>
void Rotate::transform(Point2d& point, ToPixel toPixel) const {
  auto const settle = [&] { point.set(toPixel(point.x), toPixel(point.y)); };
  // Mirrors both axes: in a width of 100, column 0 becomes 99.
  if (halfTurn_)
    point.set(inputSize_.width - 1 - point.x, inputSize_.height - 1 - point.y);
  ShearInterface::xShearTransform(inputSize_, xShear_, point);
  settle();
  ShearInterface::yShearTransform(firstSize_, yShear_, point);
  // Belongs before the last shear, which moves a point sideways by its y.
  point.y += moved_.y - raised_;
  settle();
  ShearInterface::xShearTransform(secondSize_, xShear_, point);
  point.x += moved_.x;
  settle();
  point.set(point.x - origin_.x, point.y - origin_.y);
}

void Rotate::transform(Point2d& point, CornerType type) const {
  if (type == Truncated)
    transform(point, [](double position) { return std::trunc(position); });
  else
    transform(point, [](double position) { return double(nearestPixel(position)); });
}

void Rotate::transform(Point2d& point) const {
  transform(point, [](double position) { return position; });
}

void Rotate::transform(Offset& point) const {
  Point2d exact(point.x, point.y);
  transform(exact);
  // Rounds in the rows of the last shear, so the cut of the box doesn't influence the rounding.
  point.set(toPixel(exact.x + origin_.x) - origin_.x,
            toPixel(exact.y + origin_.y) - origin_.y);
}

}  // namespace Orvi
