#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/blit/PixelCopier.h"
#include "core/pipeline/ImageFilter.h"
#include "core/transform/PixelMixer.h"
#include "core/transform/ShearInterface.h"

namespace Orvi {

/// Moves row y to the right by y times the shear, or for a negative one by that much from
/// the last row up, and fills the rest. There is a class for each kind of pixel: one that
/// moves by parts of a pixel, and for most one that moves by whole pixels.
///
/// All take the input over, except when they throw "No valid inputs": then it has no
/// conversion to the class's model and is still the caller's. A fill of another kind of
/// pixel is an `ImageFilterException` too, with the name of the class.
///
/// The last argument is the input's height, for clients that pass it. What the input
/// itself tells counts.
class XShear : public ImageFilter, public ShearInterface {
 public:
  ~XShear() override;
  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  void skipRows(int rows) override;
  /// Reads the next input row and writes it to `row` sheared.
  virtual void shiftRow(DataBuffer& row);

  /// From a pixel's position in the input to the one in the output; answers by how much.
  int transform(Offset& point) const;
  int transform(Point2d& point) const;

  /// As a pixel of the output.
  ImagePixel const& fill() const { return fill_; }
  void setFill(ImagePixel const& fill);
  /// The fill is a colour: pixels like it aren't missing, as heights would be.
  void fillWithColor();
  /// For rows that are sheared again: they are interpolated wherever they come to lie,
  /// and at their ends with the fill. Otherwise 8-bit rows that should lie further to the
  /// right aren't, others are extrapolated, and what lies beyond a row counts as 0, or as
  /// missing where pixels can be.
  void mixWithFill();
  /// Moves all rows to the right as well, or back, by less than a pixel. Only when they
  /// are interpolated.
  void moveBy(double distance) { distance_ = distance; }

 protected:
  explicit XShear(double const& shear) : shear_(shear) {}
  /// After the input is connected. Any fill will do when the class has no name to
  /// complain with.
  void start(PixelKind kind, bool interpolates, ImagePixel const& fill,
             char const* className);

 private:
  double shear_;
  ImagePixel fill_{DataModelAttributes::PixelData1};
  Size inputSize_;
  int rowsRemaining_ = 0;
  int bytesPerPixel_ = 0;
  DataBuffer inputRow_;  // with room for a pixel behind it
  std::unique_ptr<PixelCopier> copier_;
  std::unique_ptr<PixelMixer> mixer_;  // when rows are interpolated
  bool mixesWithFill_ = false;
  bool hasGaps_ = true;  // where pixels are like the fill
  double distance_ = 0;
};

/// The size of an image after a horizontal shear.
Size xShearOutput(Size const& input, double const& shear);

class GrayXShearInterpolated : public XShear {
 public:
  GrayXShearInterpolated(RowProviderInterface* input, double const& shear,
                         ImagePixel fill, int = 0);
};

class GrayXShearRounded : public XShear {
 public:
  GrayXShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill,
                    int = 0);
};

// Alpha is sheared like the colours in all of these, whatever `alphaAware` says.

class RgbXShearInterpolated : public XShear {
 public:
  RgbXShearInterpolated(RowProviderInterface* input, double const& shear, ImagePixel fill,
                        bool alphaAware, int = 0);
};

class RgbXShearRounded : public XShear {
 public:
  RgbXShearRounded(RowProviderInterface* input, double const& shear, ImagePixel fill,
                   bool alphaAware, int = 0);
};

class Rgb16iXShearInterpolated : public XShear {
 public:
  Rgb16iXShearInterpolated(RowProviderInterface* input, double const& shear,
                           ImagePixel fill, bool alphaAware, int = 0);
};

class Rgb16fXShearInterpolated : public XShear {
 public:
  Rgb16fXShearInterpolated(RowProviderInterface* input, double const& shear,
                           ImagePixel fill, bool alphaAware, int = 0);
};

class Rgb32fXShearInterpolated : public XShear {
 public:
  Rgb32fXShearInterpolated(RowProviderInterface* input, double const& shear,
                           ImagePixel fill, bool alphaAware, int = 0);
};

/// Grey of more than 8 bits, elevations and plain data, of any model. When it is
/// interpolated, samples equal to the fill are missing and don't mix with others.
class DataXShear : public XShear {
 protected:
  DataXShear(RowProviderInterface* input, double const& shear, ImagePixel fill,
             PixelKind kind, bool interpolates);
};

template <PixelKind kind, bool interpolates>
class DataXShearOf : public DataXShear {
 public:
  DataXShearOf(RowProviderInterface* input, double const& shear, ImagePixel fill, int = 0)
      : DataXShear(input, shear, fill, kind, interpolates) {}
};

using Data16uXShearInterpolated = DataXShearOf<PixelKind::Data16u, true>;
using Data16sXShearInterpolated = DataXShearOf<PixelKind::Data16s, true>;
using Data32uXShearInterpolated = DataXShearOf<PixelKind::Data32u, true>;
using Data32sXShearInterpolated = DataXShearOf<PixelKind::Data32s, true>;
using Data32fXShearInterpolated = DataXShearOf<PixelKind::Data32f, true>;
using HalfXShearInterpolated = DataXShearOf<PixelKind::Half, true>;
using Data16uXShearRounded = DataXShearOf<PixelKind::Data16u, false>;
using Data16sXShearRounded = DataXShearOf<PixelKind::Data16s, false>;
using Data32uXShearRounded = DataXShearOf<PixelKind::Data32u, false>;
using Data32sXShearRounded = DataXShearOf<PixelKind::Data32s, false>;
using Data32fXShearRounded = DataXShearOf<PixelKind::Data32f, false>;

}  // namespace Orvi
