#pragma once

#include <array>
#include <cstdint>

#include "core/model/RgbColor.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModelException.h"

namespace Orvi {

/// Indices of 8 bits into a table of 2 to 256 colours.
class RgbPaletteModel : public RgbModel {
 public:
  /// Opaque black entries.
  explicit RgbPaletteModel(int numEntries);
  /// Fewer than two entries become two: the first given and a middle grey.
  RgbPaletteModel(int numEntries, RgbColor const* entries);
  /// Takes no more entries than the bits used can tell apart.
  RgbPaletteModel(int bitsUsed, int numEntries, RgbColor const* entries);
  /// `order` says where red lies in the entries.
  RgbPaletteModel(int numEntries, ChannelOrder order, RgbColor const* entries);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  RgbPaletteModel* clone() const override;
  /// The alphas don't count.
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;
  virtual int numEntries() const;
  /// Sets entries anywhere in the table; the count in use stays.
  virtual void setEntries(int start, int count, RgbColor const* entries);
  /// Copies entries in use.
  virtual void getEntries(int start, int count, RgbColor* entries) const;

  // Constant, as for RgbGrayModel. Nobody checks the index of the first two.
  unsigned char alpha(int index) const;
  void setAlpha(int index, unsigned char alpha) const;
  bool isTransparent(int index) const;
  void setTransparent(int index) const;
  bool isOpaque(int index) const;
  void setOpaque(int index) const;

  /// The first of the entries nearest to the colour.
  unsigned char nearestColorIndex(RgbColor color) const;

 protected:
  RgbPaletteModel(DataModelType modelType, BitsPerPixel bitsPerPixel, int numEntries);

 private:
  void takeEntries(int numEntries, RgbColor const* entries);

  mutable std::array<RgbColor, 256> entries_;
  std::int32_t numEntries_;
};

}  // namespace Orvi
