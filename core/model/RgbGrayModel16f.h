/*
 * Declares a grey model of one half a pixel that is both a DataModel and a ColorModelInterface, so
 * that OtherModel can find its type when it is the other side of a conversion.
 */
#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// Half-float grey, 1 being white.
class RgbGrayModel16f : public DataModel, public ColorModelInterface {
 public:
  RgbGrayModel16f();

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  RgbGrayModel16f* clone() const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  // Returns the input itself, with no converter made, when canConvertTo() refuses the target.
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;
};

}  // namespace Orvi
