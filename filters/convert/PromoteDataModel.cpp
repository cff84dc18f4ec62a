/*
 * Passes rows on in another model, leaving the conversion to the connected input. The constructor
 * settles whether the pair of models is allowed, which model to report and whether alpha has to be
 * added. makeRow then pulls the row straight into the output buffer and at most sets its alpha.
 */
#include "filters/convert/PromoteDataModel.h"

#include <memory>

#include "core/model/ColorTable.h"
#include "core/model/PixelRows.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

bool isPromotion(DataModel::DataModelType from, DataModel::DataModelType to) {
  using enum DataModelAttributes::DataModelType;
  bool const toBytes = to == TypeRgb || to == TypeRgbGray;
  switch (from) {
    case TypeRgb:
    case TypeRgbPalette:
    case TypeRgb5b:
    case TypeRgb10:
    case TypeRgb16i:
    case TypeRgb16f:
    case TypeRgb32f:
      // RGB to RGB is listed because two such models can differ, for instance in alpha, and so
      // fail the caller's test for equality.
      return to == TypeRgb;
    case TypeRgbGray:
      return to == TypeRgb || to == TypeRgbPalette;
    case TypeBitonal:
      return toBytes || to == TypeRgbPalette;
    case TypeRgbGray16i:
      return toBytes || to == TypeRgb16i || to == TypeRgbGray16f ||
             to == TypeRgbGray32f || to == TypeRgbGray32i;
    case TypeRgbGray16f:
      return toBytes || to == TypeRgb16f;
    case TypeRgbGray32f:
      return toBytes || to == TypeRgb32f;
    case TypeRgbGray32i:
      return toBytes;
    default:
      return false;
  }
}

}  // namespace

PromoteDataModel::PromoteDataModel(RowProviderInterface* input, DataModel const* target) {
  std::unique_ptr<RowProviderInterface> owned(input);
  DataModel const& model = *input->dataModel();
  bool const allowed =
      target &&
      (*target == model || isPromotion(model.dataModelType(), target->dataModelType()));
  input = owned.release();
  // A null target is never allowed, so it isn't dereferenced here. On failure the input is
  // connected unconverted, only to be owned.
  if (!allowed || !connectInput(input, *target)) {
    connectInput(input);
    refuse(target ? *target : model);
    return;
  }
  // Rows of 24 bits are connected as they are, with anything in their fourth byte.
  addsAlpha_ = target->dataModelType() == DataModel::TypeRgb && hasAlpha(*target) &&
               !hasAlpha(inputModel());
  // What any but plain colours stand for is up to the rows.
  start(target->dataModelType() == DataModel::TypeRgb ? *target : inputModel());
}

void PromoteDataModel::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  // Replaces whatever the fourth byte held, so that the pixels are opaque.
  if (addsAlpha_) PixelRows::setAlpha<std::uint8_t>(row.dataPtr(), width(), 255);
}

}  // namespace OrviFilters
