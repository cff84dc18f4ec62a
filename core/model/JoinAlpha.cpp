/*
 * Gives rows without alpha an opaque one where the image's model has alpha. joinAlpha either
 * returns its input or wraps it in OpaqueRows, which keeps the model of the rows and overwrites
 * the alpha samples in place.
 */
#include "core/model/JoinAlpha.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ConversionFilter.h"
#include "core/model/PixelRows.h"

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
        // Alpha is the top two bits of the packed pixel; setting both makes it opaque and leaves
        // the three colours alone.
        return PixelRows::change<std::uint32_t>(
            out, width, [](std::uint32_t pixel) { return pixel | 0xC0000000; });
      case DataModelAttributes::TypeRgb16i:
        return PixelRows::setAlpha<std::uint16_t>(out, width, 65535);
      case DataModelAttributes::TypeRgb16f:
        return PixelRows::setAlpha(out, width, PixelRows::halfOne);
      case DataModelAttributes::TypeRgb32f:
        return PixelRows::setAlpha(out, width, 1.0f);
      // Rows of other types pass through as they are.
      default:
        return;
    }
  }
};

}  // namespace

RowProviderInterface* joinAlpha(RowProviderInterface* input, DataModel const& model) {
  if (!hasAlpha(model) || hasAlpha(*input->dataModel())) return input;
  return new OpaqueRows(input);
}

}  // namespace Orvi
