#pragma once

#include "core/model/ColorModelInterface.h"
#include "core/model/DataModel.h"
#include "core/model/RgbModelAttributes.h"

namespace Orvi {

/// Red, green, blue and alpha of 8 bits in a 32-bit pixel. With 24 bits used the fourth
/// byte means nothing.
class RgbModel : public DataModel, public ColorModelInterface {
 public:
  /// With alpha, red first.
  RgbModel();
  RgbModel(RgbModelAttributes::Channels channels, ChannelOrder order);
  /// Red first.
  explicit RgbModel(int bitsUsed);
  /// Stores the sizes as given, whatever the channels say.
  RgbModel(RgbModelAttributes::Channels channels, ChannelOrder order,
           BitsPerPixel bitsPerPixel, int bitsUsed);
  RgbModel(RgbModel const&) = default;

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  ChannelOrder channelOrder() const override;
  RgbModel* clone() const override;
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;

  /// Whether pixels of this model are red, green and blue, of any depth.
  static bool isRgb(DataModelType);
  /// The rows as 8-bit RGBA, red first. Where there is no conversion the answer is null
  /// for packed and deep RGB (the input is still the caller's), the input itself for
  /// other models.
  static RowProviderInterface* convertToRgba(RowProviderInterface* input);

 protected:
  // For the models that derive from this one.
  RgbModel(DataModelType modelType, BitsPerPixel bitsPerPixel);
  RgbModel(DataModelType modelType, BitsPerPixel bitsPerPixel, int bitsUsed);
  void setChannelOrder(ChannelOrder order);

 private:
  ChannelOrder order_;
};

}  // namespace Orvi
