/*
 * Mixes two images by adding weighted bytes. The constructor chooses a common model, connects both
 * inputs in that model and prepares a table of shares for each. combine then needs two lookups and
 * a sum per byte, and sets alpha afterwards.
 */
#include "filters/combine/BlendedCombine.h"

#include <memory>

#include "core/model/ColorTable.h"
#include "core/model/RgbGrayModel.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

// Results are cut off, not rounded. With weight 128, a value of 100 gives 50, and the other table,
// with weight 127, gives 49, so two equal pixels of 100 mix to 99.
ByteTable sharesOf(int weight) {
  return tableOf([&](int value) { return value / 255.0 * (weight / 255.0) * 255.0; });
}

bool hasColors(DataModel::DataModelType type) {
  return RgbModel::isRgb(type) || type == DataModel::TypeRgbPalette;
}

std::unique_ptr<DataModel> modelOfBlend(DataModel const& first, DataModel const& second) {
  auto const type = first.dataModelType(), other = second.dataModelType();
  if (type == DataModel::TypeRgb) return std::unique_ptr<DataModel>(first.clone());
  if (type == DataModel::TypeRgbGray) {
    if (other == DataModel::TypeRgb || other == DataModel::TypeRgbPalette)
      return std::make_unique<RgbModel>();
    return std::unique_ptr<DataModel>(first.clone());
  }
  // A bitonal first image leaves the choice to the second; other types that get here decide for
  // themselves.
  if (hasColors(type == DataModel::TypeBitonal ? other : type))
    return std::make_unique<RgbModel>();
  return std::make_unique<RgbGrayModel>();
}

}  // namespace

BlendedCombine::BlendedCombine(RowProviderInterface* first, RowProviderInterface* second,
                               unsigned char weight)
    : firstShare_(sharesOf(weight)), secondShare_(sharesOf(255 - weight)) {
  // Holds both inputs until each is connected, so neither leaks if choosing the model throws.
  std::unique_ptr<RowProviderInterface> given[] = {
      std::unique_ptr<RowProviderInterface>(first),
      std::unique_ptr<RowProviderInterface>(second)};
  auto const model = modelOfBlend(*first->dataModel(), *second->dataModel());
  bool converted = true;
  for (auto& owned : given) {
    RowProviderInterface* rows = owned.release();
    if (connectInput(rows, *model)) continue;
    // An input that cannot be converted is connected as it is. The filter is refused in the end,
    // but still owns both.
    connectInput(rows);
    converted = false;
  }
  if (converted)
    start(*model);
  else
    refuse(*model);
}

void BlendedCombine::combine(std::uint8_t const* first, std::uint8_t const* second,
                             DataBuffer& out) {
  clearPadding(out);
  std::uint8_t* const row = out.dataPtr();
  bool const rgb = dataModel()->dataModelType() == DataModel::TypeRgb;
  int const numBytes = rgb ? 4 * width() : width();
  // Both shares are cut off, so their sum stays within a byte.
  for (int i = 0; i < numBytes; ++i)
    row[i] = std::uint8_t(firstShare_[first[i]] + secondShare_[second[i]]);
  if (!rgb) return;
  // The loop above has mixed the fourth bytes as well, so they are overwritten here: with the
  // first image's alpha, or 255 if it has none.
  bool const keepsAlpha = hasAlpha(inputModel());
  for (int i = 3; i < numBytes; i += 4) row[i] = keepsAlpha ? first[i] : 255;
}

}  // namespace OrviFilters
