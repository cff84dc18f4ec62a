#pragma once

#include <cstdint>
#include <vector>

#include "core/pipeline/RowProviderInterface.h"
#include "filters/common/ColorList.h"
#include "filters/palette/QuantizeColorInterface.h"

namespace OrviFilters {

/// Chooses a palette by halving boxes of colours at the median of their longest side,
/// those first whose colours differ most. It tells colours apart by 5 bits a channel.
class MedianCutQuantize : public QuantizeColorInterface {
 public:
  /// Reads all rows and deletes the provider. Rows that don't convert to 8-bit RGB have
  /// no colours.
  MedianCutQuantize(Orvi::RowProviderInterface* provider, int maxColors);

  /// 0 for colours unlike all of the image.
  unsigned char quantizeColor(Orvi::RgbColor color) const override;

  int numColors() const;
  void getColors(Orvi::RgbColor* colors) const;
  /// How many colours it told apart in the image.
  int getColorCount() const;
  /// The most frequent of them.
  Orvi::RgbColor getModalColor() const;

 private:
  std::vector<std::uint8_t> indexOfCell_;
  ColorList palette_;
  int colorCount_ = 0;
  Orvi::RgbColor modalColor_{0, 0, 0};
};

}  // namespace OrviFilters
