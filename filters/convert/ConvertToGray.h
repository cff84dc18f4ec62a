#pragma once

#include <array>

#include "filters/common/ByteTable.h"
#include "filters/convert/ConvertingFilter.h"

namespace OrviFilters {

/// Colours as their weighted grey. Throws "No valid inputs" for rows that don't convert
/// to 8-bit RGB: they stay the caller's.
class ConvertToGray : public ConvertingFilter {
 public:
  /// With the weights of luminance. Byte 0 of 8-bit RGB is red, whatever its order.
  explicit ConvertToGray(Orvi::RowProviderInterface* input);
  ConvertToGray(Orvi::RowProviderInterface* input, double const& redWeight,
                double const& greenWeight, double const& blueWeight);

  void convertColor(Orvi::ImagePixel& color) const override;
  /// This filter's step of convertColor.
  void convert(Orvi::ImagePixel& color) const;

  /// The share of each value in the luminance.
  static std::array<float, 256> const mcaRedTable, mcaGreenTable, mcaBlueTable;

 private:
  void convertRow(Orvi::DataBuffer& in, std::uint8_t* out) override;
  std::uint8_t weigh(Orvi::RgbColor color) const;

  std::array<double, 3> weights_;
  bool custom_;
  ByteTable grayOfIndex_ = identityTable;
};

}  // namespace OrviFilters
