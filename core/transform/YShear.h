#pragma once

#include <memory>
#include <vector>

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/pipeline/ImageFilter.h"
#include "core/transform/PixelMixer.h"
#include "core/transform/ScrollingDataBuffer.h"
#include "core/transform/Shear.h"
#include "core/transform/ShearInterface.h"

namespace Orvi {

/// Raises column x by x times the shear, or for a negative one by that much from the last
/// column on, and fills the rest. Keeps as many input rows as the columns are apart.
///
/// All take the input over, except when they throw "No valid inputs": then it has no
/// conversion to the class's model and is still the caller's. A fill of another kind of
/// pixel is an `ImageFilterException` too, with the name of the class.
///
/// The last argument is the input's width, for clients that pass it. What the input
/// itself tells counts.
class YShear : public ImageFilter, public ShearInterface {
 public:
  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  void skipRows(int rows) override;

  /// From a pixel's position in the input to the one in the output.
  void transform(Offset& point) const;
  void transform(Point2d& point) const;

  /// Before the first row, and as a pixel of the output.
  void setFill(ImagePixel const& fill);
  /// Before the first row: lowers all columns as well, by less than a pixel. Only when
  /// they are interpolated.
  void lowerBy(double distance);

 protected:
  explicit YShear(double const& shear) : shear_(shear) {}
  /// After the input is connected.
  void start(ImagePixel const& fill, char const* className, bool interpolates);

 private:
  /// The next row, or the fill below the last one, becomes the newest of the window.
  void readRow();
  void fillRow(unsigned char* row) const;
  /// The pixel of each column that comes next, by whole pixels.
  void pickPixels(unsigned char* row) const;
  template <typename Pixel>
  void pickPixels(unsigned char* row) const;

  double shear_;
  ImagePixel fill_{DataModelAttributes::PixelData1};
  Size inputSize_;
  int rowsRemaining_ = 0;
  ScrollingDataBuffer window_;
  std::vector<int> windowRows_;  // of each column
  // When columns are interpolated:
  std::unique_ptr<PixelMixer> mixer_;
  ScrollingDataBuffer picked_;  // for this row and the one above
};

class GrayYShearInterpolated : public YShear {
 public:
  GrayYShearInterpolated(RowProviderInterface* input, double const& shear,
                         ImagePixel fill, int = 0);
};

class GrayYShearRounded : public YShear {
 public:
  GrayYShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill,
                    int = 0);
};

// Alpha is sheared like the colours in both, whatever `alphaAware` says.

class RgbYShearInterpolated : public YShear {
 public:
  RgbYShearInterpolated(RowProviderInterface* input, double const& shear, ImagePixel fill,
                        bool alphaAware, int = 0);
};

class RgbYShearRounded : public YShear {
 public:
  RgbYShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill,
                   bool alphaAware, int = 0);
};

/// One of these, for 8-bit grey or with a conversion to RGBA. Owned as by them.
RowProviderInterface* newPipelinedYShear(RowProviderInterface* input, double const& shear,
                                         ImagePixel fill, Shear::Quality quality,
                                         bool alphaAware);

}  // namespace Orvi
