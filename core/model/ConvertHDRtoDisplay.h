#pragma once

#include <memory>

#include "core/model/ToneMap.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Half-float or float RGB as 8-bit RGB for display: tone-mapped and dithered.
class ConvertHDRtoDisplay : public ImageFilter {
 public:
  /// Delivers red first.
  explicit ConvertHDRtoDisplay(RowProviderInterface* input);
  ConvertHDRtoDisplay(RowProviderInterface* input,
                      DataModelAttributes::ChannelOrder order);
  ~ConvertHDRtoDisplay() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  /// Maps the colour through the inputs only: single colours are not tone-mapped.
  void convertColor(ImagePixel& color) const override;

  float exposure() const;
  float kneeLow() const;
  float kneeHigh() const;
  // These answer the value taken, which is kept in its range.
  float setExposure(float exposure);  ///< -10 to 10
  float setKneeLow(float kneeLow);    ///< -3 to 3
  float setKneeHigh(float kneeHigh);  ///< 3.5 to 7.5

 private:
  void setUp();

  ToneMap::Settings settings_;
  DataBuffer buffer_;
  DataModelAttributes::ChannelOrder inputOrder_ = DataModelAttributes::OrderRgb;
  DataModelAttributes::ChannelOrder outputOrder_;
  int rowsRemaining_ = 0;
  int width_ = 0;
  bool hasAlpha_ = true;
  int rowsDelivered_ = 0;
  std::shared_ptr<ToneMap const> toneMap_;  // shared by filters of equal settings
};

}  // namespace Orvi
