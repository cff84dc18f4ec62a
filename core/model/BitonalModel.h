#pragma once

#include <cstdint>
#include <optional>

#include "core/model/BitonalModelException.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbGrayModel.h"

namespace Orvi {

/// One bit a pixel, the first in the highest bit of a byte.
///
/// Two entries say which colour each bit value has. Rows in which 1 is black, as scans
/// have them, are described by the entries white, black. A model without entries says
/// nothing about its rows: conversions take 0 as black and 1 as white, and the bits go
/// into images and files as they are.
class BitonalModel : public RgbGrayModel {
 public:
  /// Without entries.
  BitonalModel();
  /// Takes two colours; a single one is completed by white.
  BitonalModel(int numEntries, RgbColor const* entries);

  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  BitonalModel* clone() const override;
  /// Neither the entries nor the alphas count.
  bool operator==(DataModel const&) const override;
  bool operator!=(DataModel const&) const override;
  bool canConvertTo(ColorModelInterface const* target) const override;
  RowProviderInterface* getModelConversionTo(ColorModelInterface const* target,
                                             RowProviderInterface* input) const override;
  bool canConvertFrom(ColorModelInterface const* source) const override;
  RowProviderInterface* getModelConversionFrom(
      ColorModelInterface const* source, RowProviderInterface* input) const override;
  /// 0 or 2.
  virtual int numEntries() const;
  /// Copies the first entries.
  virtual void getEntries(int count, RgbColor* entries) const;

  /// What a bit looks like, red in byte 0: its entry, else black for 0 and white for 1.
  /// The alpha is the lower of the entry's and the one set by setAlpha(bit).
  RgbColor colorOfBit(int bit) const;
  /// Twice the grey. What can't be seen is a ground: half grey at least, and lighter than
  /// an ink of the same colour.
  int lightnessOfBit(int bit) const;
  /// The bit value of the darker colour, 1 when both are equal; nothing without entries.
  std::optional<int> darkerBit() const;

  /// 0 is white and 1 black: scans, faxes, and what writers are handed.
  static BitonalModel whiteBlack();
  /// 0 is black and 1 white: grey made bitonal.
  static BitonalModel blackWhite();

 private:
  RgbColor entries_[2];
  std::int32_t numEntries_;
};

}  // namespace Orvi
