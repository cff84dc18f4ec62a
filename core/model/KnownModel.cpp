/*
 * Finds a built-in colour model to stand in for a colour model of type TypeData, by asking that
 * model which ones it can convert to.
 */
#include "core/model/KnownModel.h"

#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"

namespace Orvi {

std::unique_ptr<DataModel const> knownModelFor(DataModel const& model) {
  auto const* color = dynamic_cast<ColorModelInterface const*>(&model);
  if (!color || model.dataModelType() != DataModelAttributes::TypeData) return nullptr;
  // The order decides: the first match wins, so bitonal is preferred to grey, grey to a palette
  // and RGB comes last.
  std::unique_ptr<RgbModel const> known[] = {
      std::make_unique<BitonalModel>(), std::make_unique<RgbGrayModel>(),
      std::make_unique<RgbPaletteModel>(256), std::make_unique<RgbModel>()};
  for (auto& candidate : known)
    if (color->canConvertTo(candidate.get())) return std::move(candidate);
  return nullptr;
}

}  // namespace Orvi
