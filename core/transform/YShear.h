#pragma once

#include <cstdint>
#include <vector>

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/pipeline/ImageFilter.h"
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
class YShear : public ImageFilter, public ShearInterface {
 public:
  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  void skipRows(int rows) override;

  /// From a pixel's position in the input to the one in the output.
  void transform(Offset& point) const;
  void transform(Point2d& point) const;

 protected:
  explicit YShear(double const& shear) : shear_(shear) {}
  /// After the input is connected. The fill has to be of that type or the one with red
  /// and blue exchanged. Of the bytes of a pixel the first `bytesMixed` are interpolated.
  void start(ImagePixel const& fill, DataModelAttributes::PixelType type,
             char const* className, int bytesMixed);

 private:
  /// The next row, or the fill below the last one, becomes the newest of the window.
  void readRow();
  void fillRow();
  /// The pixel of each column that comes next, by whole pixels.
  void pickPixels(unsigned char* row) const;
  template <typename Pixel>
  void pickPixels(unsigned char* row) const;
  void mixBytes(unsigned char* row);

  double shear_;
  ImagePixel fill_{DataModelAttributes::PixelData1};
  Size inputSize_;
  int rowsRemaining_ = 0;
  ScrollingDataBuffer window_;
  std::vector<int> windowRows_;  // of each column
  // For each byte of a row, when they are interpolated: the part of it, in 65536ths, that
  // goes to the row below, and what it received from the one above.
  std::vector<std::uint16_t> parts_;
  std::vector<std::uint8_t> received_;
};

class GrayYShearInterpolated : public YShear {
 public:
  GrayYShearInterpolated(RowProviderInterface* input, double const& shear,
                         ImagePixel fill);
};

class GrayYShearRounded : public YShear {
 public:
  GrayYShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill);
};

class RgbYShearInterpolated : public YShear {
 public:
  /// Without `alphaAware` a pixel keeps its alpha.
  RgbYShearInterpolated(RowProviderInterface* input, double const& shear, ImagePixel fill,
                        bool alphaAware);
};

class RgbYShearRounded : public YShear {
 public:
  RgbYShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill,
                   bool alphaAware);
};

/// One of these, for 8-bit grey or with a conversion to RGBA. Owned as by them.
RowProviderInterface* newPipelinedYShear(RowProviderInterface* input, double const& shear,
                                         ImagePixel fill, Shear::Quality quality,
                                         bool alphaAware);

}  // namespace Orvi
