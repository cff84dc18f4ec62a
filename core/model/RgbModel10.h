#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"
#include "core/model/RgbModelAttributes.h"

namespace Orvi {

/// Three channels of 10 bits and an alpha of 2 in a 32-bit word, the first channel
/// lowest. With 30 bits used the alpha means nothing.
class RgbModel10 : public DataModel, public ColorModelInterface {
 public:
  /// With alpha, red first.
  RgbModel10();
  RgbModel10(RgbModelAttributes::Channels channels, ChannelOrder order);
  /// Red first.
  explicit RgbModel10(int bitsUsed);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  ChannelOrder channelOrder() const override;
  RgbModel10* clone() const override;
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;

 private:
  ChannelOrder order_;
};

}  // namespace Orvi
