#pragma once

#include "filters/common/ByteTable.h"
#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// Spreads the greys from `low` to `high` over a ramp of colours.
class ConvertGrayToPaletted : public RowFilter {
 public:
  /// The ramp has 2 to 256 entries and runs from `color2` to `color1`. Throws "No valid
  /// inputs" for rows that don't convert to grey: they stay the caller's.
  ConvertGrayToPaletted(Orvi::RowProviderInterface* input, unsigned char low,
                        unsigned char high, Orvi::RgbColor const& color1,
                        Orvi::RgbColor const& color2, int numColors);

  /// Greys below `low`, and pixels outside the spans, get the index `key`; greys up to
  /// `high` that had it get `replacement`. The palette stays.
  void setKeyColor(int key, int replacement);

  void convertColor(Orvi::ImagePixel& color) const override;
  /// This filter's step of convertColor.
  void convert(Orvi::ImagePixel& color) const;

 private:
  void makeRow(Orvi::DataBuffer& row) override;

  int low_;
  int high_;
  std::uint8_t key_ = 0;
  ByteTable indexOfGray_;
};

}  // namespace OrviFilters
