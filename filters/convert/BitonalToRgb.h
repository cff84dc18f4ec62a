#pragma once

#include "core/model/RgbColor.h"
#include "filters/convert/ConvertingFilter.h"

namespace InternalFilters {

/// A colour for each value of a bit, whatever the input's entries say.
class BitonalToRgb : public OrviFilters::ConvertingFilter {
 public:
  /// Throws "No valid inputs" for rows that don't convert to bits: they stay the
  /// caller's.
  BitonalToRgb(Orvi::RowProviderInterface* input, Orvi::RgbColor color0,
               Orvi::RgbColor color1);

  void convertColor(Orvi::ImagePixel& color) const override;

 private:
  void convertRow(Orvi::DataBuffer& in, std::uint8_t* out) override;

  Orvi::RgbColor color0_;
  Orvi::RgbColor color1_;
};

}  // namespace InternalFilters
