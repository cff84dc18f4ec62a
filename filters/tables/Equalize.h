#pragma once

#include <cstdint>

#include "filters/common/ByteTable.h"
#include "filters/common/RowFilter.h"

namespace InternalFilters {

/// Makes of each value 255 times the share of a histogram that lies at or below it.
class Equalize : public OrviFilters::RowFilter {
 public:
  enum Channel : std::int32_t { Red, Green, Blue, All };

  /// Grey is changed whatever the channel. An input that is neither 8-bit grey nor 8-bit
  /// RGB stays the caller's, and the filter is not valid.
  Equalize(Orvi::RowProviderInterface* input, Channel channel, int count,
           unsigned int const* histogram);

  void convertColor(Orvi::ImagePixel& color) const override;

  static void equalizePalette(Channel channel, int count, unsigned int const* histogram,
                              int numColors, Orvi::RgbColor* colors);

 private:
  void makeRow(Orvi::DataBuffer& row) override;
  /// Of a row, or of the value of a pixel.
  void map(std::uint8_t* pixels, int count) const;

  OrviFilters::ColorTables tables_;
};

}  // namespace InternalFilters
