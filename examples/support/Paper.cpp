/*
 * Mixes colours with white according to their alpha. `onPaper` returns opaque rows untouched and
 * brings RGB rows to one `RgbColor` a pixel; `Paper` then changes either those pixels or just the
 * colour table.
 */
#include "examples/support/Paper.h"

#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/ColorTable.h"
#include "core/model/ConversionFilter.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbPaletteModel.h"

namespace host {

namespace {

using Orvi::DataModel;
using Orvi::RgbColor;

/// As much of white as the colour lets through.
RgbColor onWhite(RgbColor color) {
  // Adding 127 rounds to the nearest: channel 1 at alpha 200 gives (200 + 14025 + 127) / 255 = 56.
  // Alpha 0 gives 255, and alpha 255 the channel itself.
  int const alpha = color.alpha();
  auto const mixed = [=](int channel) {
    return static_cast<unsigned char>(
        (color.byte(channel) * alpha + 255 * (255 - alpha) + 127) / 255);
  };
  return {mixed(0), mixed(1), mixed(2)};
}

/// 8-bit colours change in the rows, those of palettes, greys and bits in the model.
class Paper : public Orvi::ConversionFilter {
 public:
  explicit Paper(Orvi::RowProviderInterface* rows) : ConversionFilter(rows) {
    Orvi::ColorTable const table(*input(0)->dataModel());
    std::vector<RgbColor> colors;
    for (RgbColor const color : table.used()) colors.push_back(onWhite(color));
    // No table means RGB rows. Otherwise the colours keep their order, so the indexes in the rows
    // stay valid; greys leave as a palette.
    int const count = static_cast<int>(colors.size());
    hasColorRows_ = count == 0;
    if (hasColorRows_)
      start(Orvi::RgbModel(24), {.inPlace = true});
    else if (count == 2 && input(0)->dataModel()->bitsPerPixel() == DataModel::Bits1)
      start(Orvi::BitonalModel(count, colors.data()), {.inPlace = true});
    else
      start(Orvi::RgbPaletteModel(count, colors.data()), {.inPlace = true});
  }

 private:
  // Works in place: `row` already holds the pixels. Indexes must not be touched.
  void convertRow(std::uint8_t const*, std::uint8_t* row, int width) const override {
    auto* const colors = reinterpret_cast<RgbColor*>(row);
    for (int x = 0; hasColorRows_ && x < width; ++x) colors[x] = onWhite(colors[x]);
  }

  bool hasColorRows_;
};

}  // namespace

std::unique_ptr<Orvi::RowProviderInterface> onPaper(
    std::unique_ptr<Orvi::RowProviderInterface> rows) {
  if (!Orvi::isTransparent(*rows->dataModel())) return rows;
  if (Orvi::RgbModel::isRgb(rows->dataModel()->dataModelType()))
    rows = Orvi::convertRows(rows, Orvi::RgbModel());
  return std::make_unique<Paper>(rows.release());
}

}  // namespace host
