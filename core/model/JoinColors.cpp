#include "core/model/JoinColors.h"

#include <array>

#include "core/model/ChannelExchange.h"
#include "core/model/ColorTable.h"
#include "core/model/ConversionFilter.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbPaletteModel.h"

namespace Orvi {

namespace {

class OpaqueRows : public ConversionFilter {
 public:
  explicit OpaqueRows(RowProviderInterface* rows) : ConversionFilter(rows) {
    start(*input(0)->dataModel(), {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    switch (dataModel()->dataModelType()) {
      case DataModelAttributes::TypeRgb:
        return PixelRows::setAlpha<std::uint8_t>(out, width, 255);
      case DataModelAttributes::TypeRgb10:
        return PixelRows::change<std::uint32_t>(
            out, width, [](std::uint32_t pixel) { return pixel | 0xC0000000; });
      case DataModelAttributes::TypeRgb16i:
        return PixelRows::setAlpha<std::uint16_t>(out, width, 65535);
      case DataModelAttributes::TypeRgb16f:
        return PixelRows::setAlpha(out, width, PixelRows::halfOne);
      case DataModelAttributes::TypeRgb32f:
        return PixelRows::setAlpha(out, width, 1.0f);
      default:
        return;
    }
  }
};

class IndicesInto : public ConversionFilter {
 public:
  IndicesInto(RgbPaletteModel const& palette, RowProviderInterface* rows)
      : ConversionFilter(rows) {
    ColorTable const colors(*input(0)->dataModel());
    bool const blueFirst = palette.channelOrder() == DataModelAttributes::OrderBgr;
    for (std::size_t i = 0; i < nearest_.size(); ++i)
      nearest_[i] =
          palette.nearestColorIndex(blueFirst ? colors[i].swapped() : colors[i]);
    start(palette, {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    PixelRows::change<std::uint8_t>(
        out, width, [this](std::uint8_t index) { return nearest_[index]; });
  }

  std::array<std::uint8_t, 256> nearest_;
};

}  // namespace

RowProviderInterface* joinColors(RowProviderInterface* input, DataModel const& model) {
  auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&model);
  if (palette && *palette != *input->dataModel()) return new IndicesInto(*palette, input);
  if (!hasAlpha(model) || hasAlpha(*input->dataModel())) return input;
  return new OpaqueRows(input);
}

}  // namespace Orvi
