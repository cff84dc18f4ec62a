#include "core/transform/XShear.h"

#include <Imath/half.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <type_traits>

#include "core/base/WholePixel.h"
#include "core/blit/PixelAccess.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/transform/HalfRows.h"
#include "core/transform/Samples.h"
#include "core/transform/ShearParts.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Imath::half;

/// The part of each pixel that goes to its left neighbour is found in a table, for all
/// its bytes alike.
void movePackedPixels(RowShearer& shearer, unsigned char* to, unsigned char const* from,
                      int bytes, double part) {
  if (255 * part < 1) {
    std::memmove(to, from, bytes);
    return;
  }
  unsigned char table[256];
  for (int i = 0; i < 256; ++i) table[i] = static_cast<unsigned char>(i * part);
  shearer.shearRow(to, from, table);
}

/// `partOf` gives the part of a sample that goes to the pixel on the left, `join` the
/// sample that results from one, its part and the part received. `to` may be `from` or
/// lie behind it.
template <int channels, typename Sample, typename PartOf, typename Join>
void moveSamples(unsigned char* to, unsigned char const* from, int count, PartOf partOf,
                 Join join) {
  constexpr bool isHalf = std::is_same_v<Sample, half>;
  using Value = std::conditional_t<isHalf, float, Sample>;
  using Part = std::conditional_t<std::is_integral_v<Sample>, std::int32_t, float>;
  constexpr int most = 256;
  Sample samples[most * channels];
  Value values[most * channels];
  Part parts[(most + 1) * channels] = {};
  while (count > 0) {
    int const some = std::min(count, most);
    int const numSamples = some * channels;
    count -= some;
    std::ptrdiff_t const start = std::ptrdiff_t(sizeof(Sample)) * channels * count;
    // The leftmost of the pixels done last is the neighbour of these.
    std::copy_n(parts, channels, parts + numSamples);
    if constexpr (isHalf) {
      std::memcpy(static_cast<void*>(samples), from + start, numSamples * sizeof(Sample));
      halfToFloat(samples, values, numSamples);
    } else {
      std::memcpy(values, from + start, numSamples * sizeof(Sample));
    }
    for (int i = 0; i < numSamples; ++i) parts[i] = partOf(values[i]);
    if constexpr (isHalf && channels > 1) {
      // Colours have halves as parts too.
      floatToHalf(parts, samples, numSamples);
      halfToFloat(samples, parts, numSamples);
    }
    for (int i = 0; i < numSamples; ++i)
      values[i] = join(values[i], parts[i], parts[i + channels]);
    if constexpr (isHalf) {
      floatToHalf(values, samples, numSamples);
      std::memcpy(to + start, static_cast<void const*>(samples),
                  numSamples * sizeof(Sample));
    } else {
      std::memcpy(to + start, values, numSamples * sizeof(Sample));
    }
  }
}

/// A sample, less its part, plus the part received. Integers are limited: a row that is
/// not far enough to the right goes beyond the sample at sharp edges.
template <typename Sample>
auto joinedUpTo(std::int64_t highest) {
  using Whole = std::conditional_t<sizeof(Sample) == 2, std::int32_t, std::int64_t>;
  Whole const least = std::numeric_limits<Sample>::min();
  return [least, most = Whole(highest)](Sample sample, Whole part, Whole received) {
    return Sample(std::clamp(sample - part + received, least, most));
  };
}

constexpr auto joinedFloats = [](float sample, float part, float received) {
  return sample - part + received;
};

/// What is too bright for a half would be infinite, and infinities make neighbours NaN.
constexpr auto joinedHalves = [](float sample, float part, float received) {
  float const sum = sample - part + received;
  return sum > 65504 ? 65504 : sum;
};

template <typename Model>
void connectAs(ImageFilter& filter, RowProviderInterface* input, Model const& model) {
  if (input->dataModel()->dataModelType() == model.dataModelType())
    filter.connectInput(input);
  else
    filter.connectInput(input, model);
}

template <typename Sample>
std::int64_t highestOf(DataModel const& model) {
  return std::numeric_limits<Sample>::is_signed ? std::numeric_limits<Sample>::max()
                                                : SampleRange(model).highest;
}

}  // namespace

void XShear::start(ImagePixel const& fill) {
  inputSize_ = input(0)->size();
  rowsRemaining_ = inputSize_.height;
  init(xShearOutput(inputSize_, shear_));
  fill_ = fill;
  convertColor(fill_);
}

void XShear::start(ImagePixel const& fill, Attributes::PixelType type,
                   char const* className) {
  start(fill);
  fill_ = fillOf(*this, fill, type, className);
}

void XShear::getNextRow(DataBuffer& row) {
  if (rowsRemaining_ <= 0) return;
  shiftRow(row);
  --rowsRemaining_;
}

int XShear::rowsRemaining() { return rowsRemaining_; }

void XShear::skipRows(int rows) { rowsRemaining_ -= rows; }

int XShear::transform(Offset& point) const {
  int const moved = nearestPixel(displacement(shear_, point.y, inputSize_.height));
  point.x += moved;
  return moved;
}

int XShear::transform(Point2d& point) const {
  int const moved = nearestPixel(displacement(shear_, point.y, inputSize_.height));
  point.x += moved;
  return moved;
}

template <typename Pixel, typename Move>
void XShear::shiftRow(DataBuffer& row, Move move) {
  unsigned char* const pixels = row.dataPtr();
  clearPadding(pixels, bytesPerRow());
  input(0)->getNextRow(row);

  int const width = size().width;
  int const y = inputSize_.height - rowsRemaining_;
  double const exact = displacement(shear_, y, inputSize_.height);
  int const shift = std::min(nearestPixel(exact), width - inputSize_.width);
  int const end = shift + inputSize_.width;
  auto const color = fill_.as<Pixel>();
  fillPixels(pixels, end, color, width - end);
  unsigned char* const moved = pixels + std::ptrdiff_t(sizeof(Pixel)) * shift;
  if (shift == exact)
    std::memmove(moved, pixels, sizeof(Pixel) * inputSize_.width);
  else
    move(moved, pixels, shift - exact);
  fillPixels(pixels, 0, color, shift);
}

template <typename Pixel>
void XShear::shiftRow(DataBuffer& row) {
  shiftRow<Pixel>(row, [this](unsigned char* to, unsigned char const* from, double) {
    std::memmove(to, from, sizeof(Pixel) * inputSize_.width);
  });
}

Size xShearOutput(Size const& input, double const& shear) {
  int const last = shear < 0 ? 0 : input.height - 1;
  return Size(toPixel(input.width +
                      double(nearestPixel(displacement(shear, last, input.height)))),
              input.height);
}

GrayXShearInterpolated::GrayXShearInterpolated(RowProviderInterface* input,
                                               double const& shear, ImagePixel fill)
    : XShear(shear) {
  connectInput(input, RgbGrayModel());
  start(fill, Attributes::PixelGray, "GrayXShear");
  rowShearer_.reset(newRowShearer(Attributes::Bits8, inputWidth()));
}

void GrayXShearInterpolated::shiftRow(DataBuffer& row) {
  XShear::shiftRow<std::uint8_t>(
      row, [this](unsigned char* to, unsigned char const* from, double part) {
        movePackedPixels(*rowShearer_, to, from, inputWidth(), part);
      });
}

GrayXShearRounded::GrayXShearRounded(RowProviderInterface* input, double const& shear,
                                     ImagePixel fill)
    : XShear(shear) {
  connectInput(input, RgbGrayModel());
  start(fill, Attributes::PixelGray, "GrayXShear");
}

void GrayXShearRounded::shiftRow(DataBuffer& row) { XShear::shiftRow<std::uint8_t>(row); }

RgbXShearInterpolated::RgbXShearInterpolated(RowProviderInterface* input,
                                             double const& shear, ImagePixel fill, bool)
    : XShear(shear) {
  connectInput(input, RgbModel());
  start(fill, Attributes::PixelRgb, "RgbXShearInterpolated");
  rowShearer_.reset(newRowShearer(Attributes::Bits32, 4 * inputWidth()));
}

void RgbXShearInterpolated::shiftRow(DataBuffer& row) {
  XShear::shiftRow<std::uint32_t>(
      row, [this](unsigned char* to, unsigned char const* from, double part) {
        movePackedPixels(*rowShearer_, to, from, 4 * inputWidth(), part);
      });
}

RgbXShearRounded::RgbXShearRounded(RowProviderInterface* input, double const& shear,
                                   ImagePixel fill, bool)
    : XShear(shear) {
  connectInput(input, RgbModel());
  start(fill, Attributes::PixelRgb, "RgbXShearRounded");
}

void RgbXShearRounded::shiftRow(DataBuffer& row) { XShear::shiftRow<std::uint32_t>(row); }

Rgb16iXShearInterpolated::Rgb16iXShearInterpolated(RowProviderInterface* input,
                                                   double const& shear, ImagePixel fill,
                                                   bool)
    : XShear(shear) {
  connectAs(*this, input, RgbModel16i(RgbModelAttributes::Rgba, Attributes::OrderBgr));
  start(fill, Attributes::PixelRgb16i, "Rgb16iXShearInterpolated");
}

void Rgb16iXShearInterpolated::shiftRow(DataBuffer& row) {
  XShear::shiftRow<std::uint64_t>(
      row, [this](unsigned char* to, unsigned char const* from, double part) {
        moveSamples<4, std::uint16_t>(
            to, from, inputWidth(),
            [part](std::uint16_t sample) { return std::int32_t(sample * part); },
            joinedUpTo<std::uint16_t>(65535));
      });
}

Rgb16fXShearInterpolated::Rgb16fXShearInterpolated(RowProviderInterface* input,
                                                   double const& shear, ImagePixel fill,
                                                   bool)
    : XShear(shear) {
  connectAs(*this, input, RgbModel16f());
  start(fill, Attributes::PixelRgb16f, "Rgb16fXShearInterpolated");
}

void Rgb16fXShearInterpolated::shiftRow(DataBuffer& row) {
  XShear::shiftRow<std::uint64_t>(
      row, [this](unsigned char* to, unsigned char const* from, double part) {
        moveSamples<4, half>(
            to, from, inputWidth(), [part](float sample) { return float(sample * part); },
            joinedHalves);
      });
}

Rgb32fXShearInterpolated::Rgb32fXShearInterpolated(RowProviderInterface* input,
                                                   double const& shear, ImagePixel fill,
                                                   bool)
    : XShear(shear) {
  connectAs(*this, input, RgbModel32f(RgbModelAttributes::Rgba, Attributes::OrderBgr));
  start(fill, Attributes::PixelRgb32f, "Rgb32fXShearInterpolated");
}

void Rgb32fXShearInterpolated::shiftRow(DataBuffer& row) {
  XShear::shiftRow<_ORVI_DATA128>(
      row, [this](unsigned char* to, unsigned char const* from, double part) {
        moveSamples<4, float>(
            to, from, inputWidth(), [part](float sample) { return float(sample * part); },
            joinedFloats);
      });
}

DataXShear::DataXShear(RowProviderInterface* input, double const& shear, ImagePixel fill)
    : XShear(shear) {
  connectInput(input);
  start(fill);
}

template <typename Sample>
DataXShearInterpolated<Sample>::DataXShearInterpolated(RowProviderInterface* input,
                                                       double const& shear,
                                                       ImagePixel fill)
    : DataXShear(input, shear, fill) {}

template <typename Sample>
void DataXShearInterpolated<Sample>::shiftRow(DataBuffer& row) {
  auto const missing = fill().as<Sample>();
  auto const join = [&] {
    if constexpr (std::is_integral_v<Sample>)
      return joinedUpTo<Sample>(highestOf<Sample>(*dataModel()));
    else
      return joinedFloats;
  }();
  XShear::shiftRow<Sample>(row, [&](unsigned char* to, unsigned char const* from,
                                    double part) {
    using Part = std::conditional_t<std::is_integral_v<Sample>, std::int32_t, float>;
    moveSamples<1, Sample>(
        to, from, inputWidth(),
        [=](Sample sample) { return sample == missing ? Part() : Part(sample * part); },
        [=](Sample sample, Part own, Part received) {
          return sample == missing ? sample : join(sample, own, received);
        });
  });
}

template <typename Sample>
DataXShearRounded<Sample>::DataXShearRounded(RowProviderInterface* input,
                                             double const& shear, ImagePixel fill)
    : DataXShear(input, shear, fill) {}

template <typename Sample>
void DataXShearRounded<Sample>::shiftRow(DataBuffer& row) {
  XShear::shiftRow<Sample>(row);
}

template class DataXShearInterpolated<std::uint16_t>;
template class DataXShearInterpolated<std::int16_t>;
template class DataXShearInterpolated<std::uint32_t>;
template class DataXShearInterpolated<std::int32_t>;
template class DataXShearInterpolated<float>;
template class DataXShearRounded<std::uint16_t>;
template class DataXShearRounded<std::int16_t>;
template class DataXShearRounded<std::uint32_t>;
template class DataXShearRounded<std::int32_t>;
template class DataXShearRounded<float>;

HalfXShearInterpolated::HalfXShearInterpolated(RowProviderInterface* input,
                                               double const& shear, ImagePixel fill)
    : DataXShear(input, shear, fill) {}

void HalfXShearInterpolated::shiftRow(DataBuffer& row) {
  XShear::shiftRow<std::uint16_t>(
      row, [this](unsigned char* to, unsigned char const* from, double part) {
        moveSamples<1, half>(
            to, from, inputWidth(), [part](float sample) { return float(sample * part); },
            joinedHalves);
      });
}

}  // namespace Orvi
