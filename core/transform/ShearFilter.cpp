/*
 * Chooses and builds the filters that shear an image horizontally or vertically. Both factories go
 * by the pixel kind, which follows from the data model and from whether translucent greys count as
 * colour. For a horizontal shear the input may first be converted to 8 bits, then the fill is made
 * to suit the rows and a class is picked by kind and quality. A vertical shear runs as a pipeline
 * when the part of the input that it keeps is small enough, else by way of a temporary image.
 */
#include "core/transform/ShearFilter.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <utility>

#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/transform/DeadmanImageRowProvider.h"
#include "core/transform/ShearParts.h"
#include "core/transform/TiledYShear.h"
#include "core/transform/XShear.h"
#include "core/transform/YShear.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

/// As RGBA the alphas of the grey values become pixels.
PixelKind kindOf(DataModel const& model, bool alphaAware) {
  return alphaAware && hasTranslucentGray(model) ? PixelKind::Rgb : pixelKindOf(model);
}

/// 8-bit RGBA, or grey where there is no way to that; data without colour stays.
std::unique_ptr<RowProviderInterface> inEightBits(
    std::unique_ptr<RowProviderInterface> rows) {
  if (rows->dataModel()->dataModelType() == Attributes::TypeData) return rows;
  // Relies on a failed conversion leaving `rows` filled: the grey attempt and the fallback below
  // use it again.
  auto converted = convertRows(rows, RgbModel());
  if (!converted) converted = convertRows(rows, RgbGrayModel());
  return converted ? std::move(converted) : std::move(rows);
}

template <typename Interpolated, typename Rounded, typename... More>
XShear* newXShear(Shear::Quality quality, RowProviderInterface* input,
                  double const& shear, ImagePixel const& fill, More... more) {
  if (quality == Shear::Interpolated)
    return new Interpolated(input, shear, fill, more...);
  return new Rounded(input, shear, fill, more...);
}

/// Null for pixels that have none.
XShear* newXShear(PixelKind kind, Shear::Quality quality, RowProviderInterface* input,
                  double const& shear, ImagePixel const& fill, bool alphaAware) {
  switch (kind) {
    case PixelKind::None:
      return nullptr;
    case PixelKind::Gray:
      return newXShear<GrayXShearInterpolated, GrayXShearRounded>(quality, input, shear,
                                                                  fill);
    case PixelKind::Rgb:
      return newXShear<RgbXShearInterpolated, RgbXShearRounded>(quality, input, shear,
                                                                fill, alphaAware);
    case PixelKind::Data16u:
      return newXShear<Data16uXShearInterpolated, Data16uXShearRounded>(quality, input,
                                                                        shear, fill);
    case PixelKind::Data16s:
      return newXShear<Data16sXShearInterpolated, Data16sXShearRounded>(quality, input,
                                                                        shear, fill);
    case PixelKind::Data32u:
      return newXShear<Data32uXShearInterpolated, Data32uXShearRounded>(quality, input,
                                                                        shear, fill);
    case PixelKind::Data32s:
      return newXShear<Data32sXShearInterpolated, Data32sXShearRounded>(quality, input,
                                                                        shear, fill);
    case PixelKind::Data32f:
      return newXShear<Data32fXShearInterpolated, Data32fXShearRounded>(quality, input,
                                                                        shear, fill);
    // This kind and those after it have one class here, so the quality makes no difference to
    // them.
    case PixelKind::Half:
      return new HalfXShearInterpolated(input, shear, fill);
    case PixelKind::Rgb16i:
      return new Rgb16iXShearInterpolated(input, shear, fill, alphaAware);
    case PixelKind::Rgb16f:
      return new Rgb16fXShearInterpolated(input, shear, fill, alphaAware);
    case PixelKind::Rgb32f:
      return new Rgb32fXShearInterpolated(input, shear, fill, alphaAware);
  }
  return nullptr;
}

/// What a pipelined vertical shear keeps of its input.
double windowBytes(Size const& size, double shear, PixelKind kind) {
  auto const bits = kind == PixelKind::Gray ? Attributes::Bits8 : Attributes::Bits32;
  // With a shear of 0.5 and a width of 1001 the last column is moved by 500 rows, so 501 rows are
  // kept. The product is a double, so a wide image doesn't overflow it.
  return (std::ceil(std::abs(shear) * (size.width - 1)) + 1) *
         DataModel::bytesPerRow(size.width, bits);
}

}  // namespace

bool canShear(DataModel const& model, bool keepDataModel) {
  bool const becomesGray = canConvertRows(model, RgbGrayModel());
  bool const becomesRgb = canConvertRows(model, RgbModel());
  // Mirrors `inEightBits`: colour inputs pass when either conversion exists, while bare data stay
  // as they are and are judged by their kind below.
  if (!keepDataModel && model.dataModelType() != Attributes::TypeData &&
      (becomesRgb || becomesGray))
    return true;
  switch (pixelKindOf(model)) {
    case PixelKind::None:
      return false;
    case PixelKind::Gray:
      return becomesGray;
    case PixelKind::Rgb:
      return becomesRgb;
    default:
      return true;
  }
}

RowProviderInterface* newXShearFilter(RowProviderInterface* input, double const& shear,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel) {
  // While the conversion runs, the input has an owner that deletes it if something throws; after
  // that it is a raw pointer again.
  if (!keepDataModel)
    input = inEightBits(std::unique_ptr<RowProviderInterface>(input)).release();
  // Taken after the conversion, which may have put other rows with another model in the place of
  // the input.
  DataModel const& model = *input->dataModel();
  PixelKind const kind = kindOf(model, alphaAware);
  RgbGrayModel const gray;
  // Grey kinds are sheared in the grey model, not in their own, so the fill is converted to that
  // one. The RGBA kind skips this and hands its fill to the shear as it is.
  DataModel const& sheared = kind == PixelKind::Gray ? gray : model;
  std::optional<ImagePixel> const corners =
      kind == PixelKind::Rgb ? std::nullopt : displayedFill(*input, sheared, fill);
  // A client's own colours convert a pixel of theirs.
  if (kind == PixelKind::Gray && model.dataModelType() == Attributes::TypeData &&
      fill.pixelType != model.pixelType())
    fill.pixelType = Attributes::PixelGray;
  XShear* const rows =
      newXShear(kind, quality, input, shear, corners.value_or(fill), alphaAware);
  // The filters before it have had their say.
  if (rows && corners) rows->setFill(*corners);
  return rows;
}

RowProviderInterface* newYShearFilter(RowProviderInterface* input, double const& shear,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel) {
  DataModel const& model = *input->dataModel();
  // Asked before anything takes the input, so that on null it still belongs to the caller.
  if (!canShear(model, keepDataModel)) return nullptr;
  Size const size = input->size();
  auto const type = model.dataModelType();
  // The pipeline is only for sides up to 10000, the models listed here and a window within the
  // limit. Its shear has the opposite sign to the one that `newYShear` gets. `keepDataModel` isn't
  // passed on to it, so bare data that must keep their model go the other way.
  if (std::max(size.width, size.height) <= 10000 &&
      (type == Attributes::TypeRgb || type == Attributes::TypeRgbPalette ||
       type == Attributes::TypeRgbGray || type == Attributes::TypeRgb5b ||
       (type == Attributes::TypeData && !keepDataModel)) &&
      windowBytes(size, shear, kindOf(model, alphaAware)) <= mostWindowBytes)
    return newPipelinedYShear(input, -shear, fill, quality, alphaAware);

  Image* image = nullptr;
  // A call of its own, not an argument below: the order in which arguments are evaluated is open,
  // and `image` could be passed on while still null.
  RowProviderInterface* const rows =
      newYShear(input, shear, image, fill, quality, alphaAware, keepDataModel);
  return new DeadmanImageRowProvider(image, rows);
}

}  // namespace Orvi
