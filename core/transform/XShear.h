#pragma once

#include <cstdint>
#include <memory>

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/blit/RowShearer.h"
#include "core/pipeline/ImageFilter.h"
#include "core/transform/ShearInterface.h"

namespace Orvi {

/// Moves row y to the right by y times the shear, or for a negative one by that much from
/// the last row up, and fills the rest. There is a class for each kind of pixel: one that
/// moves by parts of a pixel, and for most one that moves by whole pixels.
///
/// All take the input over, except when they throw "No valid inputs": then it has no
/// conversion to the class's model and is still the caller's. A fill of another kind of
/// pixel is an `ImageFilterException` too, with the name of the class.
class XShear : public ImageFilter, public ShearInterface {
 public:
  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  void skipRows(int rows) override;
  /// Reads the next input row into `row`, which has room for an output row, and shears it
  /// there.
  virtual void shiftRow(DataBuffer& row) = 0;

  /// From a pixel's position in the input to the one in the output; answers by how much.
  int transform(Offset& point) const;
  int transform(Point2d& point) const;

 protected:
  explicit XShear(double const& shear) : shear_(shear) {}
  /// After the input is connected: the fill becomes a pixel of its model.
  void start(ImagePixel const& fill);
  /// The same for a class whose fill has to be of that type or the one with red and blue
  /// exchanged.
  void start(ImagePixel const& fill, DataModelAttributes::PixelType type,
             char const* className);
  /// Reads a row and calls `move` with where its pixels go, where they are, and the part
  /// of a pixel by which that is too far to the right. Fills the rest.
  template <typename Pixel, typename Move>
  void shiftRow(DataBuffer& row, Move move);
  /// Moves by whole pixels.
  template <typename Pixel>
  void shiftRow(DataBuffer& row);
  ImagePixel const& fill() const { return fill_; }
  int inputWidth() const { return inputSize_.width; }

 private:
  double shear_;
  ImagePixel fill_{DataModelAttributes::PixelData1};
  int rowsRemaining_ = 0;
  Size inputSize_;
};

/// The size of an image after a horizontal shear.
Size xShearOutput(Size const& input, double const& shear);

class GrayXShearInterpolated : public XShear {
 public:
  GrayXShearInterpolated(RowProviderInterface* input, double const& shear,
                         ImagePixel fill);
  void shiftRow(DataBuffer& row) override;

 private:
  std::unique_ptr<RowShearer> rowShearer_;
};

class GrayXShearRounded : public XShear {
 public:
  GrayXShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill);
  void shiftRow(DataBuffer& row) override;
};

// Alpha is sheared like the colours in all of these, whatever `alphaAware` says.

class RgbXShearInterpolated : public XShear {
 public:
  RgbXShearInterpolated(RowProviderInterface* input, double const& shear, ImagePixel fill,
                        bool alphaAware);
  void shiftRow(DataBuffer& row) override;

 private:
  std::unique_ptr<RowShearer> rowShearer_;
};

class RgbXShearRounded : public XShear {
 public:
  RgbXShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill,
                   bool alphaAware);
  void shiftRow(DataBuffer& row) override;
};

class Rgb16iXShearInterpolated : public XShear {
 public:
  Rgb16iXShearInterpolated(RowProviderInterface* input, double const& shear,
                           ImagePixel fill, bool alphaAware);
  void shiftRow(DataBuffer& row) override;
};

class Rgb16fXShearInterpolated : public XShear {
 public:
  Rgb16fXShearInterpolated(RowProviderInterface* input, double const& shear,
                           ImagePixel fill, bool alphaAware);
  void shiftRow(DataBuffer& row) override;
};

class Rgb32fXShearInterpolated : public XShear {
 public:
  Rgb32fXShearInterpolated(RowProviderInterface* input, double const& shear,
                           ImagePixel fill, bool alphaAware);
  void shiftRow(DataBuffer& row) override;
};

/// Grey of more than 8 bits, elevations and plain data, of any model.
class DataXShear : public XShear {
 protected:
  DataXShear(RowProviderInterface* input, double const& shear, ImagePixel fill);
};

/// The fill also stands for missing samples: they don't mix with others.
template <typename Sample>
class DataXShearInterpolated : public DataXShear {
 public:
  DataXShearInterpolated(RowProviderInterface* input, double const& shear,
                         ImagePixel fill);
  void shiftRow(DataBuffer& row) override;
};

template <typename Sample>
class DataXShearRounded : public DataXShear {
 public:
  DataXShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill);
  void shiftRow(DataBuffer& row) override;
};

using Data16uXShearInterpolated = DataXShearInterpolated<std::uint16_t>;
using Data16sXShearInterpolated = DataXShearInterpolated<std::int16_t>;
using Data32uXShearInterpolated = DataXShearInterpolated<std::uint32_t>;
using Data32sXShearInterpolated = DataXShearInterpolated<std::int32_t>;
using Data32fXShearInterpolated = DataXShearInterpolated<float>;
using Data16uXShearRounded = DataXShearRounded<std::uint16_t>;
using Data16sXShearRounded = DataXShearRounded<std::int16_t>;
using Data32uXShearRounded = DataXShearRounded<std::uint32_t>;
using Data32sXShearRounded = DataXShearRounded<std::int32_t>;
using Data32fXShearRounded = DataXShearRounded<float>;

class HalfXShearInterpolated : public DataXShear {
 public:
  HalfXShearInterpolated(RowProviderInterface* input, double const& shear,
                         ImagePixel fill);
  void shiftRow(DataBuffer& row) override;
};

}  // namespace Orvi
