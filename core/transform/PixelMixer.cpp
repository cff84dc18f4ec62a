/*
 * Mixes rows of pixels with rows of neighbours: a sample gives away a part of itself and receives
 * the same part of its neighbour. `pixelKindOf` sorts models by their samples, and `newPixelMixer`
 * picks the class for a kind. `mix` uses one part for a whole row; for a part per column,
 * `setParts` has to come before `mixColumns`, which takes the row's length from it. Where alphas
 * differ, the colours of integer pixels are mixed again by how visible they are.
 */
#include "core/transform/PixelMixer.h"

#include <Imath/half.h>

#include <algorithm>
#include <bit>
#include <cstdint>
#include <limits>
#include <optional>
#include <type_traits>
#include <vector>

#include "core/blit/PixelAccess.h"
#include "core/model/ColorTable.h"
#include "core/model/HalfRows.h"
#include "core/transform/Samples.h"
#include "core/transform/VisibleColors.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Imath::half;

/// A factor for all values of a byte: (value * factor) >> 16 is what value * part is when
/// it is cut off. None for a whole pixel, and where products are rounded up to a whole
/// number for some values, but not for their multiples.
std::optional<std::uint16_t> factorOf(double part) {
  // Between two fractions of denominators up to 255 there is always a multiple of
  // 1/65536: the one below the part, or the next.
  auto const below = unsigned(part * 65536);
  // For a third, 21845 turns 3 into 0 although 3 * part is 1, so 21846 is taken. For a part of 1
  // both factors are too large for 16 bits, and there is none.
  for (unsigned const factor : {below, below + 1}) {
    unsigned differences = 0;
    for (int value = 0; value < 256; ++value)
      differences |= (value * factor >> 16) ^ unsigned(int(value * part));
    if (!differences && factor < 65536) return std::uint16_t(factor);
  }
  return std::nullopt;
}

/// One for each sample of a row.
template <int channels>
std::vector<double> spread(std::span<double const> parts) {
  // Two parts and 4 channels give 8 entries, the first 4 for the first pixel.
  std::vector<double> result;
  result.reserve(parts.size() * channels);
  for (double const part : parts) result.insert(result.end(), channels, part);
  return result;
}

/// Colours between pixels whose alphas differ, anew: `to` has them plainly mixed.
/// `partAt(i)` is that of pixel i.
template <typename Sample, typename PartAt>
void mixVisible(unsigned char* to, unsigned char const* pixels,
                unsigned char const* neighbours, int count, PartAt partAt) {
  // The inputs are read again after `to` was written, so `to` must not overlap them.
  auto* const result = reinterpret_cast<Sample*>(to);
  auto const* const samples = reinterpret_cast<Sample const*>(pixels);
  auto const* const others = reinterpret_cast<Sample const*>(neighbours);
  using Pixel = std::conditional_t<sizeof(Sample) == 1, std::uint32_t, std::uint64_t>;
  constexpr Sample alpha[] = {0, 0, 0, std::numeric_limits<Sample>::max()};
  // A mask of the fourth sample, taken from its layout in memory so that it fits either byte
  // order.
  constexpr auto alphaBits = std::bit_cast<Pixel>(alpha);
  auto const difference = [&](std::ptrdiff_t i) {
    return loadPixel<Pixel>(pixels, i) ^ loadPixel<Pixel>(neighbours, i);
  };
  // Most pictures are opaque but for their edges.
  constexpr int atOnce = 32;
  for (int first = 0; first < count; first += atOnce) {
    int const end = std::min(first + atOnce, count);
    Pixel differences = 0;
    if (end - first == atOnce)
      for (int i = 0; i < atOnce; ++i) differences |= difference(first + i);
    else
      for (int i = first; i < end; ++i) differences |= difference(i);
    // One differing alpha in the block is enough to look at each of its pixels; without any, the
    // plain mixture stands.
    if (!(differences & alphaBits)) continue;
    for (std::ptrdiff_t i = first; i < end; ++i) {
      double const part = partAt(int(i));
      // Pixels with equal alphas keep the plain mixture. So do those with a negative part, which
      // would give the neighbour a negative weight.
      if (!(difference(i) & alphaBits) || part < 0) continue;
      VisibleSum sum;
      sum.add(channelsAt(samples + 4 * i), float(1 - part));
      sum.add(channelsAt(others + 4 * i), float(part));
      Channels const mixed = sum.mixed(0.5f) + 0.5f;
      // The conversion cuts off, hence the 0.5 added above to round. Alpha keeps its plain
      // mixture, as the loop ends before channel 3.
      for (int channel = 0; channel < 3; ++channel)
        result[4 * i + channel] = Sample(mixed[channel]);
    }
  }
}

/// Grey and RGBA pixels. The part is cut off to a whole number, so that what a pixel
/// gives and receives never makes it brighter than both.
template <int channels>
class ByteMixer : public PixelMixer {
 public:
  explicit ByteMixer(bool hasAlpha = false) : hasAlpha_(hasAlpha) {}

  // The most a byte can give away is 255 * part. At 0.003 that is 0.765, which is cut off to 0, so
  // no byte would change.
  bool changes(double part) const override { return 255 * part >= 1; }

  void mix(unsigned char* to, unsigned char const* pixels,
           unsigned char const* neighbours, int count, double part) const override {
    // Both ways give the same bytes, as `factorOf` has compared them for all 256 values. A pixel
    // of 200 beside one of 100 at a part of 0.25 becomes 200 - 50 + 25 = 175.
    if (auto const factor = factorOf(part))
      mixAll(to, pixels, neighbours, count * channels,
             [factor = *factor](std::uint32_t value, int) {
               return std::uint16_t(value * factor >> 16);
             });
    else
      mixAll(to, pixels, neighbours, count * channels,
             [part](int value, int) { return int(value * part); });
    if (hasAlpha_)
      mixVisible<std::uint8_t>(to, pixels, neighbours, count,
                               [part](int) { return part; });
  }

  void setParts(std::span<double const> parts) override {
    parts_ = spread<channels>(parts);
    factors_.clear();
    for (std::size_t i = 0; i < parts_.size(); ++i) {
      // A pixel's factor is worked out at its first channel and repeated for the others.
      auto const factor = i % channels == 0 ? factorOf(parts_[i]) : factors_.back();
      // One part without a factor empties the list, and `mixColumns` then uses the exact parts for
      // the whole row.
      if (!factor) return factors_.clear();
      factors_.push_back(*factor);
    }
  }

  void mixColumns(unsigned char* to, unsigned char const* pixels,
                  unsigned char const* neighbours) const override {
    if (!factors_.empty())
      mixAll(to, pixels, neighbours, int(factors_.size()),
             [factors = factors_.data()](std::uint32_t value, int i) {
               return std::uint16_t(value * factors[i] >> 16);
             });
    else
      mixAll(to, pixels, neighbours, int(parts_.size()),
             [parts = parts_.data()](int value, int i) { return int(value * parts[i]); });
    if (hasAlpha_)
      mixVisible<std::uint8_t>(to, pixels, neighbours, int(parts_.size()) / channels,
                               [this](int i) { return parts_[i * channels]; });
  }

 private:
  template <typename PartOf>
  static void mixAll(unsigned char* __restrict to, unsigned char const* pixels,
                     unsigned char const* neighbours, int count, PartOf partOf) {
    // What is given and what is received are cut off alike, so equal pixels stay as they are: 77
    // at a part of 0.3 is 77 - 23 + 23.
    for (int i = 0; i < count; ++i)
      to[i] = std::uint8_t(pixels[i] - partOf(pixels[i], i) + partOf(neighbours[i], i));
  }

  bool hasAlpha_;
  std::vector<double> parts_;
  std::vector<std::uint16_t> factors_;  // unless a part has none
};

/// For classes whose `mixAll` takes the exact part of each sample.
template <typename Mixer, int channels>
class ExactMixer : public PixelMixer {
 public:
  // There is no threshold as for bytes: a part too small to alter an integer still counts as a
  // change.
  bool changes(double part) const override { return part != 0; }

  void mix(unsigned char* to, unsigned char const* pixels,
           unsigned char const* neighbours, int count, double part) const override {
    mixer().mixAll(to, pixels, neighbours, count * channels,
                   [part](int) { return part; });
  }

  void setParts(std::span<double const> parts) override {
    parts_ = spread<channels>(parts);
  }

  void mixColumns(unsigned char* to, unsigned char const* pixels,
                  unsigned char const* neighbours) const override {
    mixer().mixAll(to, pixels, neighbours, int(parts_.size()),
                   [parts = parts_.data()](int i) { return parts[i]; });
  }

 private:
  // Holds only while `Mixer` derives from `ExactMixer<Mixer, channels>`, as both classes below do.
  // Their `mixAll` is found at compile time and needn't be virtual.
  Mixer const& mixer() const { return static_cast<Mixer const&>(*this); }

  std::vector<double> parts_;
};

// Integers and floats, in one channel or four. With a value for missing samples, the mixer picks
// one of the two neighbours where either has it.
template <typename Sample, int channels>
class SampleMixer : public ExactMixer<SampleMixer<Sample, channels>, channels> {
 public:
  // A single unsigned channel is limited by its model's range, the others by their type. Without a
  // missing value `missing_` is 0, and `hasMissing_` keeps real zeros from being taken for gaps.
  SampleMixer(DataModel const& model, ImagePixel const* missing)
      : most_(isInteger && !isSigned && channels == 1
                  ? Whole(SampleRange(model).highest)
                  : Whole(std::numeric_limits<Sample>::max())),
        missing_(missing ? missing->as<Sample>() : Sample()),
        hasMissing_(missing != nullptr),
        hasAlpha_(isInteger && channels == 4 && hasAlpha(model)) {}

  bool hasGaps() const override { return hasMissing_; }

  template <typename PartAt>
  void mixAll(unsigned char* to, unsigned char const* pixels,
              unsigned char const* neighbours, int count, PartAt partAt) const {
    auto* const result = reinterpret_cast<Sample*>(to);
    auto const* const samples = reinterpret_cast<Sample const*>(pixels);
    auto const* const others = reinterpret_cast<Sample const*>(neighbours);
    auto const isMissing = [missing = missing_, hasMissing = hasMissing_](Sample sample) {
      return hasMissing && sample == missing;
    };
    for (int i = 0; i < count; ++i) {
      Sample const sample = samples[i], other = others[i];
      double const part = partAt(i);
      // 1000 beside 2000 at a part of 0.25 gives 1000 - 250 + 500 = 1250. For integers `Whole` is
      // wider than the sample, so that sums beyond its range reach `limited` instead of wrapping.
      Sample const mixture =
          limited(Whole(sample) - Whole(sample * part) + Whole(other * part), sample);
      // Floats that are equal would come out slightly different.
      bool const stays = sample == other || isMissing(sample) || isMissing(other);
      // At a gap the nearer sample is taken whole, be it the missing value or not: up to a part of
      // 0.5 the pixel's own, above that the neighbour's.
      result[i] = !stays ? mixture : part <= 0.5 ? sample : other;
    }
    // `partAt` counts samples but `mixVisible` counts pixels: pixel 3 asks for the part of sample
    // 12.
    if constexpr (isInteger && channels == 4)
      if (hasAlpha_)
        mixVisible<Sample>(to, pixels, neighbours, count / channels,
                           [&](int i) { return partAt(i * channels); });
  }

 private:
  static constexpr bool isInteger = std::is_integral_v<Sample>;
  static constexpr bool isSigned = std::numeric_limits<Sample>::is_signed;
  using Whole =
      std::conditional_t<!isInteger, float,
                         std::conditional_t<sizeof(Sample) == 2, int, std::int64_t>>;

  /// Pixels that are not far enough to the right grow beyond the sample at sharp edges.
  /// What is no number doesn't spread.
  Sample limited(Whole sum, Sample sample) const {
    // At a part of -0.5, a 16-bit 60000 beside 10000 sums up to 60000 + 30000 - 5000 = 85000 and
    // is cut to `most_`. Floats have no limit here; a sum that is no number differs from itself
    // and leaves the sample.
    if constexpr (isInteger)
      return Sample(std::clamp<Whole>(sum, std::numeric_limits<Sample>::min(), most_));
    else
      return sum == sum ? sum : sample;
  }

  Whole most_;
  Sample missing_;
  bool hasMissing_;
  bool hasAlpha_;
};

/// The parts of colours are halves, too.
template <int channels>
class HalfMixer : public ExactMixer<HalfMixer<channels>, channels> {
 public:
  template <typename PartAt>
  static void mixAll(unsigned char* to, unsigned char const* pixels,
                     unsigned char const* neighbours, int count, PartAt partAt) {
    // The row is worked off in blocks, so that the arrays have a fixed size on the stack whatever
    // the row's length.
    constexpr int most = 512;
    float samples[most], given[most], received[most];
    half parts[most];
    for (int done = 0; done < count; done += most) {
      int const some = std::min(most, count - done);
      auto const takeParts = [&](float* floats) {
        // Parts are counted from the start of the row. With i alone, each block would repeat the
        // parts of the first 512 samples.
        for (int i = 0; i < some; ++i) floats[i] = float(floats[i] * partAt(done + i));
        // The way through half rounds the parts of colours to that format before they are summed;
        // single channels keep them as floats.
        if constexpr (channels > 1) {
          floatToHalf(floats, parts, some);
          halfToFloat(parts, floats, some);
        }
      };
      halfToFloat(reinterpret_cast<half const*>(pixels) + done, samples, some);
      std::copy_n(samples, some, given);
      takeParts(given);
      halfToFloat(reinterpret_cast<half const*>(neighbours) + done, received, some);
      takeParts(received);
      // What is no number, as between infinities, doesn't spread.
      for (int i = 0; i < some; ++i) {
        float const sum = samples[i] - given[i] + received[i];
        // 65504 is the largest finite half, and sums well above it would turn into infinity. 60000
        // beside 10000 at a part of -0.25 sums up to 72500 and is cut.
        float const finite = sum > 65504 ? 65504 : sum;
        samples[i] = sum == sum ? finite : samples[i];
      }
      floatToHalf(samples, reinterpret_cast<half*>(to) + done, some);
    }
  }
};

bool isUnsigned(DataModel const& model) {
  return model.dataType() == Attributes::DataUnsigned ||
         model.dataType() == Attributes::DataUnsignedGray;
}

// `others` is the answer for 32 bits that are neither unsigned nor signed integers: floats for
// plain data, no kind for grey integers.
PixelKind kindOfInt32(DataModel const& model, PixelKind others) {
  if (isUnsigned(model)) return PixelKind::Data32u;
  return DataModel::isSigned(model.dataType()) ? PixelKind::Data32s : others;
}

PixelKind kindOfData(DataModel const& model) {
  switch (model.bitsPerPixel()) {
    case Attributes::Bits1:
    case Attributes::Bits8:
      return PixelKind::Gray;
    case Attributes::Bits16:
      // Whatever isn't unsigned counts as signed here, while 32 bits have a third way out.
      return isUnsigned(model) ? PixelKind::Data16u : PixelKind::Data16s;
    case Attributes::Bits32:
      return kindOfInt32(model, PixelKind::Data32f);
    default:
      return PixelKind::None;
  }
}

}  // namespace

// The kind stands for the samples that a model's colours have, not for how its rows store them:
// bits count as grey, palettes as RGBA. `newPixelMixer` therefore asks for the model's type again.
PixelKind pixelKindOf(DataModel const& model) {
  switch (model.dataModelType()) {
    case Attributes::TypeData:
      return kindOfData(model);
    case Attributes::TypeRgb:
    case Attributes::TypeRgbPalette:
    case Attributes::TypeRgb5b:
      return PixelKind::Rgb;
    case Attributes::TypeRgbGray:
    case Attributes::TypeBitonal:
      return PixelKind::Gray;
    case Attributes::TypeRgb16i:
      return PixelKind::Rgb16i;
    case Attributes::TypeRgb16f:
      return PixelKind::Rgb16f;
    case Attributes::TypeRgb32f:
      return PixelKind::Rgb32f;
    case Attributes::TypeRgbGray16i:
      return isUnsigned(model) ? PixelKind::Data16u : PixelKind::Data16s;
    case Attributes::TypeRgbGray16f:
      return PixelKind::Half;
    case Attributes::TypeRgbGray32f:
      return PixelKind::Data32f;
    case Attributes::TypeRgbGray32i:
      return kindOfInt32(model, PixelKind::None);
    default:
      return PixelKind::None;
  }
}

std::unique_ptr<PixelMixer> newPixelMixer(PixelKind kind, DataModel const& model,
                                          ImagePixel const* missing) {
  auto const type = model.dataModelType();
  // Rows of these hold packed bits, indices or packed channels, not a sample for each channel. A
  // mixture of the palette indices 10 and 20 would name an unrelated colour between them.
  if (type == Attributes::TypeBitonal || type == Attributes::TypeRgbPalette ||
      type == Attributes::TypeRgb5b)
    return nullptr;
  switch (kind) {
    case PixelKind::None:
      return nullptr;
    // `missing` reaches only the single integer and float channels; bytes, halves and colours are
    // mixed without it.
    case PixelKind::Gray:
      return std::make_unique<ByteMixer<1>>();
    case PixelKind::Rgb:
      return std::make_unique<ByteMixer<4>>(hasAlpha(model));
    case PixelKind::Data16u:
      return std::make_unique<SampleMixer<std::uint16_t, 1>>(model, missing);
    case PixelKind::Data16s:
      return std::make_unique<SampleMixer<std::int16_t, 1>>(model, missing);
    case PixelKind::Data32u:
      return std::make_unique<SampleMixer<std::uint32_t, 1>>(model, missing);
    case PixelKind::Data32s:
      return std::make_unique<SampleMixer<std::int32_t, 1>>(model, missing);
    case PixelKind::Data32f:
      return std::make_unique<SampleMixer<float, 1>>(model, missing);
    case PixelKind::Half:
      return std::make_unique<HalfMixer<1>>();
    case PixelKind::Rgb16i:
      return std::make_unique<SampleMixer<std::uint16_t, 4>>(model, nullptr);
    case PixelKind::Rgb16f:
      return std::make_unique<HalfMixer<4>>();
    case PixelKind::Rgb32f:
      return std::make_unique<SampleMixer<float, 4>>(model, nullptr);
  }
  return nullptr;
}

}  // namespace Orvi
