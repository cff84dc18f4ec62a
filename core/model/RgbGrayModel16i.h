#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// Grey samples of 9 to 16 bits. A sample may be a quantity, such as a height:
/// conversions to other deep grey models keep its number.
class RgbGrayModel16i : public DataModel, public ColorModelInterface {
 public:
  RgbGrayModel16i();
  RgbGrayModel16i(DataType dataType, int bitsUsed);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  RgbGrayModel16i* clone() const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;
};

}  // namespace Orvi
