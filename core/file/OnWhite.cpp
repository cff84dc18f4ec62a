/*
 * Blends rows with their alpha onto white as they are pulled, so that what comes out is opaque.
 * RGB of 8 or 16 bits goes straight into a filter that works in place. Rows of other models pass
 * untouched when the wanted model is the same; else they are converted to 8-bit RGB first, and
 * greys are turned back into grey behind the filter.
 */
#include "core/file/OnWhite.h"

#include <limits>

#include "core/model/ConversionFilter.h"
#include "core/model/ConvertRows.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"

namespace Orvi {

namespace {

template <typename Sample>
class OnWhite : public ConversionFilter {
 public:
  explicit OnWhite(RowProviderInterface* rows) : ConversionFilter(rows) {
    start(*input(0)->dataModel(), {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* row, int width) const override {
    constexpr std::uint32_t white = std::numeric_limits<Sample>::max();
    PixelRows::change<PixelRows::Samples<Sample>>(row, width, [](auto pixel) {
      std::uint32_t const alpha = pixel.at[3];
      // Half of white is added so that the division rounds: black with alpha 128 gives (0 * 128 +
      // 255 * 127 + 127) / 255 = 127. At 16 bits the sum is at most 65535 * 65535 + 32767, which
      // still fits 32 unsigned bits.
      for (int i = 0; i < 3; ++i)
        pixel.at[i] =
            Sample((pixel.at[i] * alpha + white * (white - alpha) + white / 2) / white);
      pixel.at[3] = Sample(white);
      return pixel;
    });
  }
};

}  // namespace

std::unique_ptr<RowProviderInterface> onWhite(std::unique_ptr<RowProviderInterface> rows,
                                              DataModel const& wanted) {
  DataModel::DataModelType const type = rows->dataModel()->dataModelType();
  switch (type) {
    case DataModelAttributes::TypeRgb:
      return std::make_unique<OnWhite<std::uint8_t>>(rows.release());
    case DataModelAttributes::TypeRgb16i:
      return std::make_unique<OnWhite<std::uint16_t>>(rows.release());
    default:
      if (type == wanted.dataModelType()) return rows;
      if (auto colors = convertRows(rows, RgbModel()))
        rows = std::make_unique<OnWhite<std::uint8_t>>(colors.release());
      // Greys stay greys: bits and palettes refuse colours.
      if (type == DataModelAttributes::TypeRgbGray)
        if (auto grays = convertRows(rows, RgbGrayModel())) return grays;
      return rows;
  }
}

}  // namespace Orvi
