/*
 * Fades colours through one table per channel, filled in the constructor. For grey and paletted
 * input the palette is faded once and the rows pass through as indices; RGB rows are mapped one by
 * one in makeRow.
 */
#include "filters/combine/FadeToColor.h"

#include "core/model/ColorTable.h"
#include "filters/common/ColorList.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

// At 25 percent, 200 on the way to 100 becomes (75 * 200 + 100 * 25) / 100 = 175.
std::uint8_t faded(int value, double percentage, int target) {
  return toByte(((100 - percentage) * value + target * percentage) / 100);
}

}  // namespace

FadeToColor::FadeToColor(RowProviderInterface* input, double percentage,
                         RgbColor const& color) {
  connectInput(input);
  auto const towards = [&](int target) {
    return tableOf([&](int value) { return faded(value, percentage, target); });
  };
  tables_ = {towards(color.byte(0)), towards(color.byte(1)), towards(color.byte(2))};
  auto const fade = [&](RgbColor* entries, int count) { tables_.map(entries, count); };

  auto const type = inputModel().dataModelType();
  // The palette lists the colour of each grey value, so the grey bytes serve as indices unchanged.
  if (type == DataModel::TypeRgbGray)
    start(*withChangedPalette(RgbPaletteModel(256, ColorTable(inputModel()).all().data()),
                              fade));
  else if (type == DataModel::TypeRgb || type == DataModel::TypeRgbPalette)
    start(*withChangedPalette(inputModel(), fade));
}

void FadeToColor::fadeColor(RgbColor& color, double percentage, RgbColor const& target) {
  // Uses the same formula as the tables, so a single colour fades just as a pixel does.
  auto const channel = [&](int i) {
    return faded(color.byte(i), percentage, target.byte(i));
  };
  color = RgbColor(channel(0), channel(1), channel(2), color.alpha());
}

void FadeToColor::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  if (dataModel()->dataModelType() == DataModel::TypeRgb)
    tables_.map(colorsOf(row), width());
}

}  // namespace OrviFilters
