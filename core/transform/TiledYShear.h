#pragma once

#include "core/base/ImagePixel.h"
#include "core/pipeline/ImageFilter.h"
#include "core/transform/Shear.h"

namespace Orvi {

class Image;
class ShearedColumns;

/// Lowers column x by x times the shear, or for a negative one by that much from the last
/// column on: the other way round than `YShear`. Takes any model and size, moves by whole
/// pixels, and buffers the whole input in the constructor.
class TiledYShear : public ImageFilter {
 public:
  /// Throws "No valid inputs" for rows that can't be sheared; then they are still the
  /// caller's.
  TiledYShear(RowProviderInterface* input, double const& shear, ImagePixel fill,
              bool alphaAware, bool keepDataModel);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

  /// Before the first row, and as a pixel of the output.
  void setFill(ImagePixel const& fill);
  /// As for `XShear`.
  void fillWithColor();
  /// Before the first row: moves by parts of a pixel, and mixes the fill in at the ends.
  void mixWithFill();
  /// As for `YShear`.
  void lowerBy(double distance);

 private:
  ShearedColumns* columns_;
};

/// The same as rows of `image`, a new one. Both are the caller's, the rows to be deleted
/// first. Null for rows that can't be sheared; then they are still the caller's. For the
/// other arguments see `newYShearFilter`.
RowProviderInterface* newYShear(RowProviderInterface* input, double const& shear,
                                Image*& image, ImagePixel fill, Shear::Quality quality,
                                bool alphaAware, bool keepDataModel);
RowProviderInterface* newYShear(RowProviderInterface* input, double const& shear,
                                Image*& image, ImagePixel fill, bool alphaAware);

}  // namespace Orvi
