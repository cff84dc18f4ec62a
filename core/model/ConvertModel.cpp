/*
 * Joins the input to a grey or an RGB model, whichever suits its type, and passes the rows of that
 * connection straight on without a buffer of its own.
 */
#include "core/model/ConvertModel.h"

#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

// With `alphaAware`, one transparent value among the 256 is enough to send grey rows to RGB;
// bitonal and deeper grey rows aren't asked.
bool displaysAsGray(DataModel const& model, bool alphaAware) {
  switch (model.dataModelType()) {
    case Attributes::TypeRgbGray: {
      auto const* const gray = dynamic_cast<RgbGrayModel const*>(&model);
      if (!alphaAware || !gray) return true;
      for (int value = 0; value < 256; ++value)
        if (gray->isTransparent(static_cast<unsigned char>(value))) return false;
      return true;
    }
    case Attributes::TypeBitonal:
    case Attributes::TypeRgbGray16i:
    case Attributes::TypeRgbGray16f:
    case Attributes::TypeRgbGray32f:
    case Attributes::TypeRgbGray32i:
      return true;
    default:
      return false;
  }
}

}  // namespace

ConvertModel::ConvertModel(RowProviderInterface* rows, bool alphaAware) {
  if (displaysAsGray(*rows->dataModel(), alphaAware))
    connectInput(rows, RgbGrayModel());
  else
    connectInput(rows, RgbModel());
  // Read after connecting, since a conversion may now stand before `rows`.
  connected_ = input(0);
  init(connected_->size());
}

void ConvertModel::getNextRow(DataBuffer& row) { connected_->getNextRow(row); }

int ConvertModel::rowsRemaining() { return connected_->rowsRemaining(); }

}  // namespace Orvi
