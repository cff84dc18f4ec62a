#pragma once

#include <array>
#include <memory>

#include "filters/convert/PalettingFilter.h"
#include "filters/dither/Diffuse.h"
#include "filters/palette/NearestColorProviderInterface.h"

namespace OrviFilters {

/// Colours as dots of a palette's colours.
class DiffuseRgbToPalette : public PalettingFilter {
 public:
  /// `colorMap` stays the caller's and has to outlive the filter; without one the filter
  /// makes an InverseColormap. Throws "No valid inputs" for rows that don't convert to
  /// RGB: they stay the caller's.
  DiffuseRgbToPalette(Orvi::RowProviderInterface* input, Orvi::RgbColor const* colors,
                      int count, NearestColorProviderInterface const* colorMap);

  /// Before the first row. Pixels that are less than half visible get the index `key`,
  /// which becomes transparent; others that would get it get `replacement`.
  void setPaletteKeyColor(int key, int replacement);

  void convertColor(Orvi::ImagePixel& color) const override;

 private:
  void convertRow(Orvi::DataBuffer& in, std::uint8_t* out) override;
  void ditherRow(Orvi::RgbColor const* in, std::uint8_t* out, int start, int count);
  std::uint8_t ditherPixel(int x, Orvi::RgbColor color);

  std::unique_ptr<NearestColorProviderInterface const> ownColorMap_;
  NearestColorProviderInterface const* colorMap_;
  std::array<Diffuse, 3> errors_;
};

}  // namespace OrviFilters
