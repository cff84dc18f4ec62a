#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"
#include "core/model/RgbModelAttributes.h"

namespace Orvi {

/// Channels of 5 bits in a 16-bit word, the first lowest: 5-5-5 with a 1-bit alpha on
/// top, or 5-6-5. The two layouts compare equal.
class RgbModel5b : public DataModel, public ColorModelInterface {
 public:
  /// 5-5-5, blue first.
  RgbModel5b();
  RgbModel5b(RgbModelAttributes::Channels channels, ChannelOrder order, BitFields fields);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  DataType dataType() const override;
  BitFields bitFields() const override;
  ChannelOrder channelOrder() const override;
  RgbModel5b* clone() const override;
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;

 private:
  BitFields fields_;
  ChannelOrder order_;
};

}  // namespace Orvi
