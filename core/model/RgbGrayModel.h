#pragma once

#include <array>

#include "core/model/RgbModel.h"

namespace Orvi {

/// Grey of 8 bits, with an alpha for each grey value.
class RgbGrayModel : public RgbModel {
 public:
  RgbGrayModel();

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  RgbGrayModel* clone() const override;
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;

  // The alphas don't take part in comparisons, and a constant model lets them be set.
  unsigned char alpha(unsigned char gray) const;
  void setAlpha(unsigned char gray, unsigned char alpha) const;
  bool isTransparent(unsigned char gray) const;
  void setTransparent(unsigned char gray) const;
  bool isOpaque(unsigned char gray) const;
  void setOpaque(unsigned char gray) const;

 protected:
  RgbGrayModel(DataModelType modelType, BitsPerPixel bitsPerPixel);

 private:
  mutable std::array<unsigned char, 256> alphas_;
};

/// Whether the model is of grey values of which one isn't opaque.
bool hasTranslucentGray(DataModel const& model);

}  // namespace Orvi
