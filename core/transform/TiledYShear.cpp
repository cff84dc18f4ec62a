#include "core/transform/TiledYShear.h"

#include <memory>
#include <utility>

#include "core/image/Image.h"
#include "core/image/Internal.h"
#include "core/image/TiledImage.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/transform/DeadmanImageRowProvider.h"
#include "core/transform/ShearFilter.h"
#include "core/transform/ShearParts.h"
#include "core/transform/XShear.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

TiledImage& tiles(Image const& image) {
  return dynamic_cast<TiledImage&>(*Internal::getRep(&image));
}

std::unique_ptr<Image> shearedColumns(std::unique_ptr<RowProviderInterface> rows,
                                      double shear, ImagePixel const& fill,
                                      Shear::Quality quality) {
  Size const size = rows->size();
  Size const columns = xShearOutput(Size(size.height, size.width), -shear);
  std::unique_ptr<DataModel const> const model(rows->dataModel()->clone());
  auto const tileSize = model->dataModelType() == Attributes::TypeBitonal
                            ? DataModel::Tile512
                            : DataModel::Tile128;
  ImagePixel const blank(model->pixelType());
  Image upright(size, model.get(), blank, tileSize);
  upright.paste(rows.release(), Offset(0, 0), false);
  auto result = std::make_unique<Image>(Size(size.width, columns.width), model.get(),
                                        blank, tileSize);
  auto* const read = tiles(upright).read(size, Offset(0, 0), OrientationTurnedRight);
  auto* const sheared = newXShearFilter(read, -shear, fill, quality, false, true);
  tiles(*result).pasteOriented(sheared, Offset(0, 0), OrientationTurnedRight);
  return result;
}

}  // namespace

TiledYShear::TiledYShear(RowProviderInterface* input, double const& shear,
                         ImagePixel fill, bool, bool keepDataModel) {
  if (!canShear(*input->dataModel(), keepDataModel))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
  auto image = shearedColumns(std::unique_ptr<RowProviderInterface>(input), shear, fill,
                              Shear::Rounded);
  RowProviderInterface* rows = new DeadmanImageRowProvider(image.release());
  connectInput(rows);
  init(rows->size());
  rowsRemaining_ = rows->size().height;
}

void TiledYShear::getNextRow(DataBuffer& row) {
  if (rowsRemaining_ <= 0) return;
  input(0)->getNextRow(row);
  --rowsRemaining_;
}

int TiledYShear::rowsRemaining() { return rowsRemaining_; }

RowProviderInterface* newYShear(RowProviderInterface* input, double const& shear,
                                Image*& image, ImagePixel fill, Shear::Quality quality,
                                bool alphaAware, bool keepDataModel) {
  if (!canShear(*input->dataModel(), keepDataModel)) return nullptr;
  std::unique_ptr<RowProviderInterface> rows(input);
  auto const convertTo = [&](DataModel const& wanted) {
    auto converted = convertRows(rows, wanted);
    if (converted) rows = std::move(converted);
    return rows->dataModel()->dataModelType() == wanted.dataModelType();
  };
  auto const type = rows->dataModel()->dataModelType();
  if (type == Attributes::TypeRgbPalette || type == Attributes::TypeRgb5b ||
      (alphaAware && hasTranslucentGray(*rows->dataModel())) ||
      (!keepDataModel && type != Attributes::TypeData)) {
    if (!convertTo(RgbModel())) convertTo(RgbGrayModel());
  } else if (type == Attributes::TypeBitonal) {
    convertTo(RgbGrayModel());
  }
  convertFill(*rows, fill);
  auto sheared = shearedColumns(std::move(rows), shear, fill, quality);
  auto& result = tiles(*sheared);
  RowProviderInterface* const reader = result.read(result.size(), Offset(0, 0));
  image = sheared.release();
  return reader;
}

RowProviderInterface* newYShear(RowProviderInterface* input, double const& shear,
                                Image*& image, ImagePixel fill, bool alphaAware) {
  return newYShear(input, shear, image, fill, Shear::Interpolated, alphaAware, false);
}

}  // namespace Orvi
