/*
 * Declares the 16-bit integer colour model, which pairs a fixed pixel size with a channel order
 * and supplies row converters for the models it accepts.
 */
#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"
#include "core/model/RgbModelAttributes.h"

namespace Orvi {

/// Four unsigned samples of 16 bits; with 48 bits used the fourth means nothing.
class RgbModel16i : public DataModel, public ColorModelInterface {
 public:
  /// Without alpha, red first.
  RgbModel16i();
  // The pixel stays 64 bits wide; Rgb merely lowers the bits used to 48.
  RgbModel16i(RgbModelAttributes::Channels channels, ChannelOrder order);
  /// Red first.
  explicit RgbModel16i(int bitsUsed);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  ChannelOrder channelOrder() const override;
  // The caller owns the copy, which has the same order and bits used.
  RgbModel16i* clone() const override;
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;

 private:
  // Read by pixelType and by the conversions into this model.
  ChannelOrder order_;
};

}  // namespace Orvi
