#include "core/model/JoinColors.h"

#include <array>
#include <vector>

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

/// Packed colours of 16 bits in the other of the two layouts.
class FieldsInto : public ConversionFilter {
 public:
  FieldsInto(DataModel const& model, RowProviderInterface* rows)
      : ConversionFilter(rows) {
    start(model, {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    if (dataModel()->bitFields() == DataModelAttributes::Fields565)
      PixelRows::change<std::uint16_t>(out, width, [](std::uint16_t pixel) {
        unsigned const green = pixel >> 5 & 31;
        return std::uint16_t((pixel & 31) | (green << 1 | green >> 4) << 5 |
                             (pixel >> 10 & 31) << 11);
      });
    else
      PixelRows::change<std::uint16_t>(out, width, [](std::uint16_t pixel) {
        return std::uint16_t((pixel & 31) | (pixel >> 6 & 31) << 5 | pixel >> 11 << 10 |
                             0x8000);
      });
  }
};

class IndicesInto : public ConversionFilter {
 public:
  IndicesInto(RgbPaletteModel const& palette, RowProviderInterface* rows)
      : ConversionFilter(rows) {
    // Many palettes begin with a transparent black, which what can be seen must not get.
    bool isSeen = false;
    for (int i = 0; i < palette.numEntries(); ++i) isSeen |= palette.alpha(i) > 0;
    std::vector<RgbColor> visible;
    std::vector<std::uint8_t> indices;
    for (int i = 0; i < palette.numEntries(); ++i) {
      if (isSeen && palette.alpha(i) == 0) continue;
      visible.emplace_back();
      palette.getEntries(i, 1, &visible.back());
      indices.push_back(static_cast<std::uint8_t>(i));
    }
    // A palette has two entries at least.
    if (visible.size() == 1) visible.push_back(visible[0]);
    RgbPaletteModel const drawn(static_cast<int>(visible.size()), visible.data());

    ColorTable const colors(*input(0)->dataModel());
    bool const blueFirst = palette.channelOrder() == DataModelAttributes::OrderBgr;
    for (std::size_t i = 0; i < nearest_.size(); ++i) {
      RgbColor const color = blueFirst ? colors[i].swapped() : colors[i];
      nearest_[i] = color.alpha() > 0 ? indices[drawn.nearestColorIndex(color)]
                                      : palette.nearestColorIndex(color);
    }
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
  DataModel const& given = *input->dataModel();
  if (palette && *palette != given) return new IndicesInto(*palette, input);
  // The two layouts compare equal.
  if (model.dataModelType() == DataModelAttributes::TypeRgb5b &&
      given.bitFields() != model.bitFields())
    return new FieldsInto(model, input);
  if (!hasAlpha(model) || hasAlpha(given)) return input;
  return new OpaqueRows(input);
}

}  // namespace Orvi
