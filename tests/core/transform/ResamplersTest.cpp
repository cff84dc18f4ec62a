/*
 * Compares the horizontal and vertical resamplers with the plain calculation of `sharesOf`, bit
 * for bit. `layouts` describes each pixel format with its resampler pair, the precision of its
 * sums and the way its samples are read and written; `Resamplers::compare` runs one change of
 * length and repeats it with `sum`. Formats that don't fit this table have their own tests: floats
 * with missing samples, and packed 5-bit colours. The last tests cover types without a kernel and
 * rows too long for an int.
 */
#include <gtest/gtest.h>
#include <Imath/half.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>

#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/pipeline/BlankSource.h"
#include "core/transform/HorizontalResamplers.h"
#include "core/transform/VerticalResamplers.h"
#include "tests/core/transform/PlainKernels.h"
#include "tests/support/Rows.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using Imath::half;
using testsupport::collectRows;
using testsupport::MemoryRows;
using testsupport::Share;
using testsupport::sharesOf;

namespace {

// How a resampler adds up, which decides the last bits of a result. `Floats` rounds the running
// total to float after each step. `Doubles` rounds the products to float but keeps the total in
// double until the end. `DoubleProducts` doesn't round to float at all.
struct Rule {
  enum Precision { Floats, Doubles, DoubleProducts };

  Precision precision;
  // 0.5 where the total is cut off to an integer afterwards, so that 99.7 becomes 100.2 and is
  // stored as 100; 0 where it stays a fraction or is rounded in another way.
  double start;
};

// `samples[k]` belongs to `shares[k]`. They are added in the order `sharesOf` gives them, because
// a float sum depends on the order of its terms.
double sum(std::vector<Share> const& shares, std::vector<double> const& samples,
           Rule const& rule) {
  double total = rule.start;
  for (std::size_t k = 0; k < shares.size(); ++k) {
    if (rule.precision == Rule::DoubleProducts)
      total += samples[k] * shares[k].weight;
    else
      total += float(float(samples[k]) * shares[k].weight);
    if (rule.precision == Rule::Floats) total = float(total);
  }
  return rule.precision == Rule::DoubleProducts ? total : float(total);
}

using Make = std::function<RowProviderInterface*(RowProviderInterface*, int,
                                                 Resample::FilterTypes)>;

/// How one pixel layout is resampled. `load` and `store` know its samples.
struct Layout {
  char const* name;
  std::shared_ptr<DataModel const> model;
  // The bytes start as 0 and are filled in by `samples`, together with `load` and `store`.
  int channels, sampleBytes;
  Make makeX, makeY;
  Rule x, y;
  std::function<double(std::uint8_t const*)> load;
  std::function<void(double, std::uint8_t*)> store;
  // GoogleTest finds this by the type of its argument and prints the name for a failing case,
  // instead of the bytes of the struct.
  friend void PrintTo(Layout const& layout, std::ostream* out) { *out << layout.name; }
};

// For resamplers that are built from input, length and type alone. The RGB pair takes a fourth
// argument and sets its two functions by hand.
template <typename X, typename Y>
void make(Layout& layout) {
  layout.makeX = [](auto* input, int length, auto type) {
    return new X(input, length, type);
  };
  layout.makeY = [](auto* input, int length, auto type) {
    return new Y(input, length, type);
  };
}

// Sets how a sample is read and written. The copies go through `memcpy` because the byte arrays
// aren't objects of the sample's type.
template <typename Sample>
void samples(Layout& layout, double lowest, double highest, bool rounds = false) {
  layout.sampleBytes = sizeof(Sample);
  layout.load = [](std::uint8_t const* bytes) {
    Sample sample;
    std::memcpy(&sample, bytes, sizeof sample);
    return double(sample);
  };
  layout.store = [=](double value, std::uint8_t* bytes) {
    // Adding 0.5 and cutting off would round negative values the wrong way: -2.7 would become -2.2
    // and then -2, while `floor` gives -3.
    if (rounds) value = std::floor(value + 0.5);
    // The clamp has to come before the conversion, as converting a value beyond an integer type's
    // range is undefined.
    Sample const sample = Sample(std::clamp(value, lowest, highest));
    std::memcpy(bytes, &sample, sizeof sample);
  };
}

std::vector<Layout> layouts() {
  using Attributes = DataModelAttributes;
  constexpr double fullFloat = std::numeric_limits<float>::max();
  constexpr double anything = std::numeric_limits<double>::infinity();
  Rule const floats{Rule::Floats, 0}, doubles{Rule::Doubles, 0};
  Rule const roundedFloats{Rule::Floats, 0.5}, roundedDoubles{Rule::Doubles, 0.5};
  std::vector<Layout> all;
  // Appends a layout that is only half filled and hands it back for completion. It takes over
  // `model`.
  auto const add = [&](char const* name, DataModel* model, int channels, Rule x, Rule y) {
    all.push_back({name,
                   std::shared_ptr<DataModel const>(model),
                   channels,
                   0,
                   {},
                   {},
                   x,
                   y,
                   {},
                   {}});
    // A lambda would return a copy of the layout without `std::ref`. The reference holds until the
    // next `add`, which may move the vector's elements, so each block below finishes its layout
    // first.
    return std::ref(all.back());
  };
  {
    Layout& l = add("Gray", new RgbGrayModel, 1, roundedFloats, roundedDoubles);
    make<GrayXResampler, GrayYResampler>(l);
    samples<std::uint8_t>(l, 0, 255);
  }
  {
    Layout& l = add("Rgb", new RgbModel(RgbModelAttributes::Rgb, Attributes::OrderBgr), 4,
                    roundedFloats, roundedDoubles);
    l.makeX = [](auto* in, int w, auto t) { return new RgbXResampler(in, w, t, true); };
    l.makeY = [](auto* in, int h, auto t) { return new RgbYResampler(in, h, t, true); };
    samples<std::uint8_t>(l, 0, 255);
  }
  {
    Layout& l = add("Gray12In16", new RgbGrayModel16i(Attributes::DataUnsigned, 12), 1,
                    roundedFloats, roundedFloats);
    // With 12 bits in use, results stop at 4095 and not at the limit of the 16-bit sample.
    make<Data16XResampler, Data16YResampler>(l);
    samples<std::uint16_t>(l, 0, 4095);
  }
  {
    // Elevation: the bits used may come from the highest sample.
    Layout& l = add("Signed16", new RgbGrayModel16i(Attributes::DataSignedGray, 12), 1,
                    floats, floats);
    make<Data16XResampler, Data16YResampler>(l);
    samples<std::int16_t>(l, -32768, 32767, true);
  }
  {
    // A float has 24 significant bits, too few for these samples, and the horizontal sums are done
    // in double. The vertical ones are float, and there the clamp matters: the float next to
    // 4294967295 is 4294967296, one too many for the sample.
    Layout& l =
        add("Gray32", new RgbGrayModel32i, 1, {Rule::DoubleProducts, 0.5}, roundedFloats);
    make<Data32XResampler, Data32YResampler>(l);
    samples<std::uint32_t>(l, 0, 4294967295.0);
  }
  {
    Layout& l = add("Half", new RgbGrayModel16f, 1, floats, floats);
    make<HalfXResampler, HalfYResampler>(l);
    samples<half>(l, 0, 65504);
  }
  {
    Layout& l = add("RgbHalf", new RgbModel16f, 4, floats, floats);
    make<RgbHalfXResampler, RgbHalfYResampler>(l);
    // Nothing is clamped here, so negative results have to survive.
    samples<half>(l, -anything, anything);
  }
  {
    Layout& l = add("RgbFloat", new RgbModel32f, 4, doubles, doubles);
    make<RgbFloatXResampler, RgbFloatYResampler>(l);
    samples<float>(l, 0, fullFloat);
  }
  {
    Layout& l = add("RgbInt16", new RgbModel16i(48), 4, roundedFloats, roundedFloats);
    make<RgbInt16XResampler, RgbInt16YResampler>(l);
    samples<std::uint16_t>(l, 0, 65535);
  }
  return all;
}

class Resamplers : public testing::TestWithParam<Layout> {
 protected:
  /// Every sample resampled along one axis, compared to the bit.
  void compare(int type, int from, int to, bool vertical) {
    Layout const& layout = GetParam();
    // A few lines side by side, so that one mixed up with its neighbour shows.
    int const across = vertical ? 3 : 2;
    Size const size = vertical ? Size(across, from) : Size(from, across);
    auto* input = new MemoryRows(size, *layout.model, pixels(size));
    // The same bytes that the input was given. They are read again below, after the resampler has
    // used up its rows.
    std::vector<std::uint8_t> const& in = pixels_;
    int const stride = input->bytesPerRow();
    std::unique_ptr<RowProviderInterface> resampler(
        (vertical ? layout.makeY : layout.makeX)(input, to, Resample::FilterTypes(type)));
    ASSERT_TRUE(resampler->isValid());
    // Has to be asked for now, since the resampler is handed over to `collectRows` below.
    int const outStride = resampler->bytesPerRow();
    ASSERT_EQ(resampler->size(), vertical ? Size(across, to) : Size(to, across));
    auto const out = collectRows(std::move(resampler));

    int const pixelBytes = layout.channels * layout.sampleBytes;
    // The byte where a sample starts. `along` counts in the direction being resampled and `other`
    // across it, so one formula serves both directions.
    auto const at = [&](int along, int other, int channel, int rowBytes) {
      int const x = vertical ? other : along;
      int const y = vertical ? along : other;
      return std::size_t(y) * rowBytes + x * pixelBytes + channel * layout.sampleBytes;
    };
    for (int i = 0; i < to; ++i) {
      auto const shares = sharesOf(i, type, from, to);
      for (int other = 0; other < across; ++other)
        for (int channel = 0; channel < layout.channels; ++channel) {
          std::vector<double> samples;
          for (Share const& share : shares)
            samples.push_back(layout.load(&in[at(share.index, other, channel, stride)]));
          // Room for the largest sample, 4 bytes.
          std::uint8_t expected[4];
          layout.store(sum(shares, samples, vertical ? layout.y : layout.x), expected);
          ASSERT_EQ(0, std::memcmp(expected, &out[at(i, other, channel, outStride)],
                                   layout.sampleBytes))
              << "kernel " << type << ", " << from << " to " << to << ", "
              << (vertical ? "row " : "column ") << i;
        }
    }
  }

 private:
  /// Extremes side by side as well as values in between; no NaN.
  std::vector<std::uint8_t> const& pixels(Size const& size) {
    Layout const& layout = GetParam();
    int const stride = DataModel::bytesPerRow(size.width, layout.model->bitsPerPixel());
    pixels_ = testsupport::randomBytes(std::size_t(stride) * size.height, size.width);
    // The bound stops before an incomplete sample at the end.
    for (std::size_t i = 0; i + layout.sampleBytes <= pixels_.size();
         i += layout.sampleBytes) {
      if (i / layout.sampleBytes % 5 == 0)
        std::memset(&pixels_[i], i % 2 ? 0 : 0xFF, layout.sampleBytes);
      double const value = layout.load(&pixels_[i]);
      // Two bytes turn a half into a small number. In a float they are the low ones on a
      // little-endian machine, so infinity becomes NaN, which the next line then clears. That line
      // writes 4 bytes and is reached by floats only, so it stays within the sample.
      if (std::isnan(value) || std::isinf(value)) std::memset(&pixels_[i], 1, 2);
      if (std::isnan(layout.load(&pixels_[i]))) std::memset(&pixels_[i], 0, 4);
    }
    return pixels_;
  }

  // Kept as a member because `compare` holds a reference to it while it works out the expected
  // samples.
  std::vector<std::uint8_t> pixels_;
};

// Pairs every length with every other, and with itself. The shortest are smaller than the wider
// kernels, so samples have to be mirrored, some more than once.
TEST_P(Resamplers, AreThePlainRules) {
  constexpr int lengths[] = {1, 2, 3, 4, 5, 7, 8, 13, 16, 39, 40};
  for (int type = Resample::Triangle; type <= Resample::Mitchell; ++type)
    for (int const from : lengths)
      for (int const to : lengths)
        for (bool vertical : {false, true}) {
          compare(type, from, to, vertical);
          // A failed ASSERT only leaves `compare`. Without this, the loops would go on and report
          // many more failures.
          if (HasFatalFailure()) return;
        }
}

INSTANTIATE_TEST_SUITE_P(, Resamplers, testing::ValuesIn(layouts()),
                         [](auto const& info) { return info.param.name; });

// Samples, some of them missing, and what they have to become. The length of `resampled` is the
// target length.
struct GapCase {
  char const* name;
  Resample::FilterTypes type;
  std::vector<float> samples, resampled;
};

constexpr float missing = -9999;

class Gaps : public testing::TestWithParam<GapCase> {};

// Runs the same samples as one row and as one column, which must give the same values.
TEST_P(Gaps, DoNotMixWithSamples) {
  GapCase const& gap = GetParam();
  int const from = int(gap.samples.size());
  int const to = int(gap.resampled.size());
  // A row is padded to 8 bytes: three floats take 16. In the column below, each float has 8 bytes
  // to itself, which is why its results are read at `2 * i`.
  std::vector<std::uint8_t> row(8 * ((from + 1) / 2));
  std::memcpy(row.data(), gap.samples.data(), 4 * from);
  std::vector<std::uint8_t> column(8 * from);
  for (int y = 0; y < from; ++y) std::memcpy(&column[8 * y], &gap.samples[y], 4);
  RgbGrayModel32f const model;
  auto const wide = collectRows(std::make_unique<Float32XResampler>(
      new MemoryRows(Size(from, 1), model, row), to, gap.type, &missing));
  auto const high = collectRows(std::make_unique<Float32YResampler>(
      new MemoryRows(Size(1, from), model, column), to, gap.type, &missing));
  for (int i = 0; i < to; ++i) {
    EXPECT_EQ(reinterpret_cast<float const*>(wide.data())[i], gap.resampled[i]) << i;
    EXPECT_EQ(reinterpret_cast<float const*>(high.data())[2 * i], gap.resampled[i]) << i;
  }
}

// A result is missing when more than half of its weight is. In the first case the middle one
// weighs both samples by 0.5 and is filled; with BSpline, the missing sample has 2/3 of the weight
// at its own place and 1/6 beside it. Otherwise the heaviest sample stands in for the missing one.
// The Bell weights 0.125, 0.75 and 0.125 turn 8, 8, 16 into 1 + 6 + 2 = 9.
INSTANTIATE_TEST_SUITE_P(
    , Gaps,
    testing::Values(
        GapCase{"HalfMissingIsFilled", Resample::Triangle, {missing, 4}, {missing, 4, 4}},
        GapCase{"MostlyMissingIsMissing",
                Resample::BSpline,
                {1, missing, 1, 1},
                {1, missing, 1, 1}},
        GapCase{
            "HeaviestFillsIn", Resample::Bell, {missing, 8, 8, 16}, {missing, 8, 9, 15}},
        GapCase{"AllMissing", Resample::Lanczos3, {missing, missing}, {missing}},
        GapCase{
            "NoOvershoot", Resample::Lanczos3, {1, 1, 1, 2, 2, 2}, {1, 1, 1, 2, 2, 2}}),
    [](auto const& info) { return info.param.name; });

/// Sums of half floats, as the 5-bit resamplers form them.
unsigned packedSum(std::vector<Share> const& shares, std::vector<unsigned> const& words,
                   int shift, int highest) {
  // Starts at one half for rounding, and goes back to half precision after each step, so the order
  // of the shares counts here too.
  half sum = 0.5f;
  for (std::size_t k = 0; k < shares.size(); ++k)
    sum = float(words[k] >> shift & highest) * shares[k].weight + float(sum);
  // Limits the field before it is moved back. A result above `highest` would otherwise run into
  // the next field.
  return unsigned(std::clamp(int(float(sum)), 0, highest)) << shift;
}

// Resamples 16-bit pixels and works out each colour field on its own, so that a carry from one
// into another would show.
TEST(Rgb5bResamplers, KeepTheFieldsApart) {
  using Attributes = DataModelAttributes;
  for (auto const fields : {Attributes::Fields555, Attributes::Fields565})
    for (int to : {5, 13, 31})
      for (bool vertical : {false, true}) {
        int const from = 13;
        int const type = Resample::Mitchell;
        RgbModel5b const model(RgbModelAttributes::Rgba, Attributes::OrderRgb, fields);
        Size const size = vertical ? Size(1, from) : Size(from, 1);
        // Thirteen pixels are 26 bytes, padded to 32 in a row; in a column, each has 8 bytes to
        // itself.
        auto const rows = testsupport::randomBytes(vertical ? 8 * from : 32, to);
        auto* input = new MemoryRows(size, model, rows);
        std::unique_ptr<RowProviderInterface> resampler;
        if (vertical)
          resampler.reset(new Rgb5bYResampler(input, to, Resample::Mitchell, false));
        else
          resampler.reset(new Rgb5bXResampler(input, to, Resample::Mitchell, false));
        auto const out = collectRows(std::move(resampler));
        int const step = vertical ? 8 : 2;
        for (int i = 0; i < to; ++i) {
          auto const shares = sharesOf(i, type, from, to);
          std::vector<unsigned> words;
          // The weight of the pixels whose top bit is set. It is used for 555 fields only, as that
          // bit belongs to a colour in 565.
          float opaque = 0;
          for (Share const& share : shares) {
            words.push_back(rows[step * share.index] | rows[step * share.index + 1] << 8);
            opaque += words.back() & 0x8000 ? share.weight : 0;
          }
          // The lowest field has 5 bits in both formats. The next has 6 in 565, which moves the
          // last from bit 10 to bit 11. With 555 the top bit is left: the horizontal resampler
          // sets it in every pixel, the vertical one where at least half the weight had it.
          unsigned expected = packedSum(shares, words, 0, 31);
          if (fields == Attributes::Fields565)
            expected |=
                packedSum(shares, words, 5, 63) | packedSum(shares, words, 11, 31);
          else
            expected |= packedSum(shares, words, 5, 31) |
                        packedSum(shares, words, 10, 31) |
                        (!vertical || opaque >= 0.5f ? 0x8000 : 0);
          EXPECT_EQ(out[step * i] | out[step * i + 1] << 8, int(expected))
              << i << " of " << to << (vertical ? " rows" : " columns");
        }
      }
}

// These types have no kernel for the 16-bit resamplers. They have to say so without reading a row
// and throw when one is asked for, whereas `GrayYResampler` accepts the same types.
TEST(ResamplersOfAnyKind, WithoutAKernelAreNotValid) {
  RgbGrayModel16i const model;
  Size const size(9, 9);
  for (int type : {0, 7, 8}) {
    auto const filter = Resample::FilterTypes(type);
    auto* input = new MemoryRows(size, model);
    Data16YResampler vertical(input, 5, filter);
    EXPECT_FALSE(vertical.isValid());
    EXPECT_EQ(input->rowsRemaining(), 9);
    Data16XResampler horizontal(new MemoryRows(size, model), 5, filter);
    EXPECT_FALSE(horizontal.isValid());
    DataBuffer row(vertical.bytesPerRow());
    for (RowProviderInterface* rows :
         std::initializer_list<RowProviderInterface*>{&vertical, &horizontal})
      EXPECT_NE(testsupport::thrownBy([&] { rows->getNextRow(row); }), nullptr);
    EXPECT_TRUE(
        GrayYResampler(new MemoryRows(size, RgbGrayModel()), 5, filter).isValid());
  }
  std::unique_ptr<MemoryRows> const input(new MemoryRows(size, model));
  // Here the kernel is fine but the input isn't 5-bit colour. It still belongs to `input`
  // afterwards, so the resampler must not delete it.
  EXPECT_FALSE(Rgb5bYResampler(input.get(), 5, Resample::Bell, false).isValid());
}

// 2147483640 bytes is a multiple of 8 and still fits in an int, but leaves only 7 to spare for
// anything a resampler adds to a row. Both directions have to throw instead of working with an
// overflowed size.
TEST(ResamplersOfAnyKind, RefuseRowsThatLeaveNoRoomInAnInt) {
  Size const size(std::numeric_limits<int>::max() - 7, 9);
  auto const rows = [&] {
    return new BlankSource(size, DataModel::PixelRgb, RgbGrayModel());
  };
  EXPECT_TRUE(testsupport::thrownBy([&] { GrayYResampler(rows(), 5, Resample::Bell); }));
  EXPECT_TRUE(testsupport::thrownBy([&] { GrayXResampler(rows(), 5, Resample::Bell); }));
}

}  // namespace
