/*
 * Declares the model for grey samples too deep for 16 bits, which reports its layout and supplies
 * row converters for the model pairs it accepts.
 */
#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// Grey samples of 17 to 32 bits.
class RgbGrayModel32i : public DataModel, public ColorModelInterface {
 public:
  RgbGrayModel32i();
  // A bitsUsed outside 17 to 32 is stored as 32.
  RgbGrayModel32i(DataType dataType, int bitsUsed);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  // The caller owns the copy.
  RgbGrayModel32i* clone() const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;
};

}  // namespace Orvi
