/*
 * Declares the half-float colour model, whose channel order, set at construction, governs both the
 * pixel type it reports and the row converters it supplies.
 */
#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"
#include "core/model/RgbModelAttributes.h"

namespace Orvi {

/// Four half-float samples; with 48 bits used the fourth means nothing.
class RgbModel16f : public DataModel, public ColorModelInterface {
 public:
  /// With alpha, red first.
  RgbModel16f();
  // Rgb gives 48 bits used and Rgba 64, in a 64-bit pixel.
  RgbModel16f(RgbModelAttributes::Channels channels, ChannelOrder order);
  /// Red first.
  explicit RgbModel16f(int bitsUsed);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  ChannelOrder channelOrder() const override;
  RgbModel16f* clone() const override;
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  // Gives the input back when the target is not one canConvertTo accepts.
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;

 private:
  // Has no setter, so a different order means a new model.
  ChannelOrder order_;
};

}  // namespace Orvi
