#pragma once

#include "filters/convert/PalettingFilter.h"
#include "filters/palette/QuantizeColorInterface.h"

namespace OrviFilters {

/// Each colour as the index that a quantizer gives it.
class ConvertRgbToPaletted : public PalettingFilter {
 public:
  /// `colors` are the quantizer's, which stays the caller's and has to outlive the
  /// filter. Throws "No valid inputs" for rows that don't convert to RGB: they stay the
  /// caller's.
  ConvertRgbToPaletted(Orvi::RowProviderInterface* input, Orvi::RgbColor const* colors,
                       int count, QuantizeColorInterface const* quantizer);

  /// Before the first row. Pixels that are less than half visible get the index `key`,
  /// which becomes transparent; others that would get it get `replacement`.
  void setPaletteKeyColor(int key, int replacement);

  void convertColor(Orvi::ImagePixel& color) const override;
  /// This filter's step of convertColor. It knows no key.
  void convert(Orvi::ImagePixel& color) const;

 private:
  void convertRow(Orvi::DataBuffer& row, std::uint8_t* out) override;

  QuantizeColorInterface const* quantizer_;
};

}  // namespace OrviFilters
