/*
 * Checks the filters that slant an image by moving its rows sideways or its columns up and down.
 * Small hand-written tables come first; then PlainShears recomputes shears pixel by pixel and
 * compares them exactly with the filters' output for many kinds of samples. The later tests look
 * at which class the factory functions pick, what they refuse and how skipped rows are handled.
 * Inputs are handed over as raw pointers that the filters then own, and reading a filter with
 * collectRows uses it up, so a filter serves one comparison.
 */
#include "core/transform/ShearFilter.h"

#include <gtest/gtest.h>
#include <Imath/half.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <type_traits>

#include "core/image/Image.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "core/transform/TiledYShear.h"
#include "core/transform/XShear.h"
#include "core/transform/YShear.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using Attributes = DataModelAttributes;
using Bytes = std::vector<std::uint8_t>;
using testsupport::collectRows;
using testsupport::MemoryRows;

namespace {

constexpr std::uint8_t fillGray = 9;

ImagePixel grayFill() {
  ImagePixel fill(Attributes::PixelGray);
  fill.set(fillGray);
  return fill;
}

/// The rows of 8-bit pixels without their padding.
std::vector<Bytes> grays(RowProviderInterface* provider) {
  // Size and stride are taken first, because the provider is gone once collectRows has read it.
  Size const size = provider->size();
  int const stride = provider->bytesPerRow();
  Bytes const all = collectRows(std::unique_ptr<RowProviderInterface>(provider));
  std::vector<Bytes> rows;
  for (int y = 0; y < size.height; ++y)
    rows.emplace_back(&all[y * stride], &all[y * stride] + size.width);
  return rows;
}

// The bare pointer is meant for a filter's constructor, which takes it over. Rows are copied and
// get zeros up to the model's bytesPerRow before they are laid end to end.
MemoryRows* grayRows(int width, std::vector<Bytes> const& rows) {
  Bytes all;
  for (Bytes row : rows) {
    row.resize(DataModel::bytesPerRow(width, Attributes::Bits8));
    all.insert(all.end(), row.begin(), row.end());
  }
  return new MemoryRows(Size(width, int(rows.size())), RgbGrayModel(), all);
}

// With a shear of s, row y belongs s * y to the right, or s * (y - height + 1) if s is negative,
// so that no row starts left of the output. At 0.7 the second row moves by 1, which is 0.3 too
// far, and takes 0.3 of its right neighbour: 100 - 30 + 60 = 130, then 200 - 60 + 0 = 140.
TEST(XShear, MovesRowsByTheirPlace) {
  constexpr std::uint8_t f = fillGray;
  struct {
    double shear;
    std::vector<Bytes> in, out;
  } const cases[] = {
      {0, {{1, 2}, {3, 4}}, {{1, 2}, {3, 4}}},
      {1, {{1, 2}, {3, 4}, {5, 6}}, {{1, 2, f, f}, {f, 3, 4, f}, {f, f, 5, 6}}},
      {-1, {{1, 2}, {3, 4}, {5, 6}}, {{f, f, 1, 2}, {f, 3, 4, f}, {5, 6, f, f}}},
      // Less than half a pixel to the left of its place a row isn't interpolated.
      {0.25, {{100}, {100}, {100}}, {{100, f}, {100, f}, {f, 50}}},
      {0.7, {{0, 0}, {100, 200}}, {{0, 0, f}, {f, 130, 140}}},
  };
  // At 0.25 the third row belongs at 0.5 and is put at 1. The 0.5 it is off mixes 100 with a zero
  // behind the row's end, which gives 50.
  for (auto const& one : cases)
    EXPECT_EQ(grays(new GrayXShearInterpolated(grayRows(int(one.in[0].size()), one.in),
                                               one.shear, grayFill())),
              one.out)
        << one.shear;
}

TEST(XShear, GoesOnBehindSkippedRows) {
  auto* input = grayRows(2, {{1, 2}, {3, 4}, {5, 6}});
  GrayXShearRounded shear(input, 1, grayFill());
  // Sized for the sheared row of 4 pixels, so the 2 pixels wide rows of the input fit as well.
  DataBuffer row(shear.bytesPerRow());
  input->getNextRow(row);
  input->getNextRow(row);
  // The test has taken two rows from the input itself, so skipRows must just move the filter's own
  // count on. The next row is then the third one, shifted by 2.
  shear.skipRows(2);
  shear.getNextRow(row);
  EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 4), Bytes({fillGray, fillGray, 5, 6}));
  EXPECT_EQ(shear.rowsRemaining(), 0);
}

// A shear of 1 puts the right column on top and -1 the left one; 3 columns add 2 rows. TiledYShear
// takes the opposite sign, as checkColumns and MovesSingleBits show.
TEST(YShear, MovesColumnsByTheirPlace) {
  constexpr std::uint8_t f = fillGray;
  std::vector<Bytes> const row = {{1, 2, 3}};
  std::vector<Bytes> const rises = {{f, f, 3}, {f, 2, f}, {1, f, f}};
  std::vector<Bytes> const sinks = {{1, f, f}, {f, 2, f}, {f, f, 3}};
  EXPECT_EQ(grays(new GrayYShearRounded(grayRows(3, row), 1, grayFill())), rises);
  EXPECT_EQ(grays(new GrayYShearRounded(grayRows(3, row), -1, grayFill())), sinks);
  EXPECT_EQ(grays(new GrayYShearInterpolated(grayRows(3, row), 0, grayFill())), row);
}

/// Whether clients can also tell the extent of the input.
template <typename Filter, typename... More>
constexpr bool takesExtent = std::is_constructible_v<Filter, RowProviderInterface*,
                                                     double, ImagePixel, More..., int>;
// Fails at compile time when a constructor loses its last int. The Rgb filters have a bool between
// the fill and that int, which More stands for.
static_assert(takesExtent<GrayXShearInterpolated> && takesExtent<GrayXShearRounded> &&
              takesExtent<RgbXShearInterpolated, bool> &&
              takesExtent<RgbXShearRounded, bool> &&
              takesExtent<Rgb16iXShearInterpolated, bool> &&
              takesExtent<Rgb16fXShearInterpolated, bool> &&
              takesExtent<Rgb32fXShearInterpolated, bool> &&
              takesExtent<Data16uXShearRounded> && takesExtent<GrayYShearInterpolated> &&
              takesExtent<GrayYShearRounded> &&
              takesExtent<RgbYShearInterpolated, bool> &&
              takesExtent<RgbYShearRounded, bool>);

/// Plain shears, written pixel by pixel.
template <typename Sample>
struct PlainShears {
  // Just a reference, so the model must outlive this object. The test passes temporaries, which
  // last until the end of the statement that calls check.
  DataModel const& model;
  int channels;
  bool hasGaps;                // where samples equal the fill
  // Used for integer samples alone; the floating-point kinds pass 0. With 12 bits it is 4095,
  // though a sample takes 16.
  double most;                 // that a sample becomes
  // The default merely rules out a part of 0. With a larger value, such as 1 / 255 for 8-bit
  // samples, mixed also leaves a sample alone when the part is negative.
  double leastPart = 1e-300;   // by which rows are interpolated
  Size size = Size(300, 140);  // several tiles

  Bytes rows = {};
  ImagePixel fill{model.pixelType()};

  // Has to run before any comparison, since it makes both the pixels and the fill.
  void draw() {
    int const stride = bytesPerRow(size.width);
    rows = testsupport::randomBytes(std::size_t(stride) * size.height, 5);
    auto* samples = reinterpret_cast<Sample*>(rows.data());
    // Integers are cut to the largest value allowed. Floats are made from the first of their own
    // random bytes, because random bits could be NaN, which equals nothing. Byte 107 gives 1, and
    // the range is about -14.3 to 22.1.
    for (std::size_t i = 0; i < rows.size() / sizeof(Sample); ++i)
      if constexpr (std::is_integral_v<Sample>)
        samples[i] = Sample(std::min<double>(samples[i], most));
      else
        samples[i] = Sample(float(rows[i * sizeof(Sample)] - 100) / 7);
    // The fourth pixel becomes the fill and is copied to the eighth, so the image is sure to
    // contain samples that count as gaps.
    std::memcpy(fill.value, &samples[3 * channels], sizeof(Sample) * channels);
    std::memcpy(&samples[7 * channels], fill.value, sizeof(Sample) * channels);
  }
  int bytesPerRow(int width) const {
    return DataModel::bytesPerRow(width, model.bitsPerPixel());
  }
  static Sample sampleOf(std::uint8_t const* samples, int i) {
    Sample sample;
    std::memcpy(static_cast<void*>(&sample), samples + i * sizeof(Sample), sizeof sample);
    return sample;
  }
  Sample filled(int channel) const { return sampleOf(fill.value, channel); }
  // Outside the image this gives the fill, so callers may ask for neighbours beyond an edge.
  Sample at(int x, int y, int channel) const {
    if (x < 0 || x >= size.width || y < 0 || y >= size.height) return filled(channel);
    return sampleOf(&rows[std::size_t(y) * bytesPerRow(size.width)],
                    x * channels + channel);
  }

  // Moves a sample towards the other one by part, rounding as the filters do, since expect
  // compares exactly. Equal samples return at once: with floats, subtracting and adding the same
  // share could change the last digit.
  Sample mixed(Sample sample, Sample other, double part) const {
    if (std::abs(part) < leastPart || (leastPart > 1e-300 && part < 0)) return sample;
    if (sample == other) return sample;
    // A gap must not bleed into real values, so the nearer sample is taken whole: 0.5 keeps the
    // sample, 0.6 takes the other. Channel 0 is enough to look at, as the kinds with gaps have a
    // single channel.
    if (hasGaps && (sample == filled(0) || other == filled(0)))
      return part <= 0.5 ? sample : other;
    // The shares are truncated separately: 1 and 4 at 0.5 give 1 - 0 + 2 = 3, where truncating the
    // exact 2.5 would give 2.
    if constexpr (std::is_integral_v<Sample>) {
      double const sum =
          double(sample) - std::trunc(sample * part) + std::trunc(other * part);
      // A negative part leads away from the other sample and can leave the range: 65535 and 0 at
      // -0.3 give 65535 + 19660, which is cut back to 65535.
      return Sample(std::clamp(sum, double(std::numeric_limits<Sample>::min()), most));
    } else {
      // With several channels the shares are rounded to the sample's type first, which matters for
      // half. A single channel keeps them as float until the final sum.
      float given = float(float(sample) * part), received = float(float(other) * part);
      if (channels > 1) given = Sample(given), received = Sample(received);
      return Sample(float(sample) - given + received);
    }
  }

  // A filter uses up its input, so each comparison gets new rows of the same pixels.
  std::unique_ptr<MemoryRows> input() const {
    return std::make_unique<MemoryRows>(size, model, rows);
  }
  /// `wanted(x, y, channel)` gives the samples.
  template <typename Wanted>
  void expect(RowProviderInterface* sheared, Size const& wantedSize, Wanted wanted) {
    // Null, size and model are checked while the filter still exists; reading it destroys it. A
    // failed assertion leaves this method, but its caller goes on.
    ASSERT_NE(sheared, nullptr);
    ASSERT_EQ(sheared->size(), wantedSize);
    ASSERT_EQ(*sheared->dataModel(), model);
    Bytes const result = collectRows(std::unique_ptr<RowProviderInterface>(sheared));
    for (int y = 0; y < wantedSize.height; ++y)
      for (int x = 0; x < wantedSize.width; ++x)
        for (int c = 0; c < channels; ++c)
          ASSERT_EQ(sampleOf(&result[std::size_t(y) * bytesPerRow(wantedSize.width)],
                             x * channels + c),
                    Sample(wanted(x, y, c)))
              << x << ", " << y << ", channel " << c;
  }

  void check() {
    draw();
    for (double const shear : {0.13, -0.57, 1.6}) {
      SCOPED_TRACE(shear);
      checkRows(shear);
      checkColumns(shear);
    }
  }

  // exact is the distance of row y from the left end of the output. At -0.57 the first row lies
  // 0.57 * 139 = 79.23 to the right and the last one at 0.
  void checkRows(double shear) {
    auto const exact = [=, this](int y) {
      return shear * (shear < 0 ? y - size.height + 1 : y);
    };
    // The width grows by the rounded distance: 0.13 * 139 = 18.07 turns 300 pixels into 318.
    double const farthest = std::abs(shear) * (size.height - 1);
    Size const sheared(size.width + int(std::floor(farthest + 0.5)), size.height);
    expect(
        newXShearFilter(input().release(), shear, fill, Shear::Interpolated, false, true),
        sheared, [&](int x, int y, int c) {
          // Rows go to the nearest whole pixel, which leaves a part above -0.5 and up to 0.5. A
          // row that lies too far right takes its share from the right neighbour.
          double const shift = std::floor(exact(y) + 0.5);
          int const from = x - int(shift);
          if (from < 0 || from >= size.width) return filled(c);
          // Behind the right end, kinds with gaps find the fill and the others a zero.
          Sample const next =
              hasGaps || from + 1 < size.width ? at(from + 1, y, c) : Sample();
          return mixed(at(from, y, c), next, shift - exact(y));
        });

    auto* const smooth =
        newXShearFilter(input().release(), shear, fill, Shear::Interpolated, false, true);
    // Must come before the first row is read. Shifts are now rounded up, so the part is at least 0
    // and below 1, and both ends of a row mix with the fill. The width stays the same: at 0.13 the
    // last row moves by 19 in 18 new columns, and its last pixel still shows with a share of 0.93.
    dynamic_cast<XShear&>(*smooth).mixWithFill();
    expect(smooth, sheared, [&](int x, int y, int c) {
      double const shift = std::ceil(exact(y));
      int const from = x - int(shift);
      return mixed(at(from, y, c), at(from + 1, y, c), shift - exact(y));
    });
  }

  // exact tells how far a column lies above the lowest place. At 0.13 the first column has 0.13 *
  // 299 = 38.87, rounded 39, which equals the growth, so it starts in the first row; the last
  // column starts 39 rows lower.
  void checkColumns(double shear) {
    auto const exact = [=, this](int x) {
      return -shear * (shear > 0 ? x - size.width + 1 : x);
    };
    double const farthest = std::abs(shear) * (size.width - 1);
    int const growth = int(std::floor(farthest + 0.5));
    Size const sheared(size.width, size.height + growth);
    // TiledYShear moves whole pixels, so nothing is mixed here.
    expect(new TiledYShear(input().release(), shear, fill, false, true), sheared,
           [&](int x, int y, int c) {
             return at(x, y - growth + int(std::floor(exact(x) + 0.5)), c);
           });

    // newYShear can hand an image back through this reference. It is deleted after expect has
    // finished with the rows; if it is still null, the delete does nothing.
    Image* image = nullptr;
    expect(newYShear(input().release(), shear, image, fill, Shear::Interpolated, false,
                     true),
           sheared, [&](int x, int y, int c) {
             // Rounding up puts a column less than a pixel too high, so its share comes from the
             // row above, from - 1.
             double const shift = std::ceil(exact(x));
             int const from = y - growth + int(shift);
             return mixed(at(x, from, c), at(x, from - 1, c), shift - exact(x));
           });
    delete image;
  }
};

class Shearing : public testsupport::SessionTest {};

TEST_F(Shearing, EqualsAPlainOneForEveryKindOfPixel) {
  constexpr double byte = 1 / 255.0;
  PlainShears<std::uint8_t>{RgbGrayModel(), 1, false, 255, byte}.check();
  // A pixel has four samples even with 24 bits, and likewise with 48 bits in the next line.
  PlainShears<std::uint8_t>{RgbModel(24), 4, false, 255, byte}.check();
  PlainShears<std::uint16_t>{RgbModel16i(48), 4, false, 65535}.check();
  PlainShears<std::uint16_t>{RgbGrayModel16i(), 1, true, 65535}.check();
  // As TIFF reports it.
  PlainShears<std::uint16_t>{RgbGrayModel16i(Attributes::DataUnsignedGray, 12), 1, true,
                             4095}
      .check();
  PlainShears<std::int16_t>{RgbGrayModel16i(Attributes::DataSigned, 16), 1, true, 32767}
      .check();
  // A double holds any 32-bit integer exactly, so the limit and the sums in mixed lose nothing.
  PlainShears<std::uint32_t>{RgbGrayModel32i(), 1, true, 4294967295.0}.check();
  PlainShears<std::int32_t>{RgbGrayModel32i(Attributes::DataSigned, 32), 1, true,
                            2147483647}
      .check();
  PlainShears<float>{RgbGrayModel32f(), 1, true, 0}.check();
  PlainShears<float>{RgbModel32f(), 4, false, 0}.check();
  PlainShears<Imath::half>{RgbGrayModel16f(), 1, false, 0}.check();
  PlainShears<Imath::half>{RgbModel16f(), 4, false, 0}.check();
}

template <typename Filter>
bool isA(RowProviderInterface const* rows) {
  return dynamic_cast<Filter const*>(rows) != nullptr;
}

TEST_F(Shearing, SuitsTheDataModel) {
  RgbGrayModel const translucent;
  // One entry with an alpha of 254 is enough to send this grey model to the colour filters in the
  // table.
  translucent.setAlpha(3, 254);
  auto const data = [](Attributes::DataType type, Attributes::BitsPerPixel bits) {
    return std::make_shared<DataModel>(type, bits, DataModel::bitsPerPixel(bits));
  };
  // Where both columns name the interpolating class, asking for Shear::Rounded doesn't change the
  // class.
  struct {
    std::shared_ptr<DataModel const> model;
    bool (*isInterpolated)(RowProviderInterface const*);
    bool (*isRounded)(RowProviderInterface const*);
  } const cases[] = {
      {std::make_shared<BitonalModel>(), isA<GrayXShearInterpolated>,
       isA<GrayXShearRounded>},
      {std::make_shared<RgbGrayModel>(), isA<GrayXShearInterpolated>,
       isA<GrayXShearRounded>},
      {std::shared_ptr<DataModel const>(translucent.clone()), isA<RgbXShearInterpolated>,
       isA<RgbXShearRounded>},
      {std::make_shared<RgbModel>(RgbModelAttributes::Rgba, Attributes::OrderBgr),
       isA<RgbXShearInterpolated>, isA<RgbXShearRounded>},
      {std::make_shared<RgbPaletteModel>(7), isA<RgbXShearInterpolated>,
       isA<RgbXShearRounded>},
      {std::make_shared<RgbModel5b>(), isA<RgbXShearInterpolated>, isA<RgbXShearRounded>},
      {std::make_shared<RgbModel16i>(), isA<Rgb16iXShearInterpolated>,
       isA<Rgb16iXShearInterpolated>},
      {std::make_shared<RgbModel16f>(), isA<Rgb16fXShearInterpolated>,
       isA<Rgb16fXShearInterpolated>},
      {std::make_shared<RgbModel32f>(), isA<Rgb32fXShearInterpolated>,
       isA<Rgb32fXShearInterpolated>},
      {std::make_shared<RgbGrayModel16i>(Attributes::DataUnsignedGray, 16),
       isA<Data16uXShearInterpolated>, isA<Data16uXShearRounded>},
      {std::make_shared<RgbGrayModel16i>(Attributes::DataSignedGray, 16),
       isA<Data16sXShearInterpolated>, isA<Data16sXShearRounded>},
      {std::make_shared<RgbGrayModel16f>(), isA<HalfXShearInterpolated>,
       isA<HalfXShearInterpolated>},
      {std::make_shared<RgbGrayModel32f>(), isA<Data32fXShearInterpolated>,
       isA<Data32fXShearRounded>},
      {std::make_shared<RgbGrayModel32i>(), isA<Data32uXShearInterpolated>,
       isA<Data32uXShearRounded>},
      {data(Attributes::DataSigned, Attributes::Bits32), isA<Data32sXShearInterpolated>,
       isA<Data32sXShearRounded>},
      {data(Attributes::DataFloat, Attributes::Bits32), isA<Data32fXShearInterpolated>,
       isA<Data32fXShearRounded>},
  };
  Size const size(20, 10);
  for (auto const& one : cases) {
    SCOPED_TRACE(one.model->dataModelType());
    ImagePixel const fill(one.model->pixelType());
    for (auto const quality : {Shear::Interpolated, Shear::Rounded}) {
      std::unique_ptr<RowProviderInterface> const rows(newXShearFilter(
          new MemoryRows(size, *one.model), 0.4, fill, quality, true, true));
      // Relies on Shear::Interpolated being the zero value.
      EXPECT_TRUE((quality ? one.isRounded : one.isInterpolated)(rows.get()));
      std::unique_ptr<RowProviderInterface> columns(newYShearFilter(
          new MemoryRows(size, *one.model), 0.4, fill, quality, true, true));
      // 0.4 * 19 = 7.6 adds 8 rows to the 10.
      EXPECT_EQ(columns->size(), Size(20, 18));
      collectRows(std::move(columns));
    }
    // Colours become 8-bit RGBA.
    if (one.model->dataModelType() == Attributes::TypeData) continue;
    // The last argument is false here and true in the calls above. With false, even grey and
    // 16-bit models end up in the 8-bit colour filter.
    std::unique_ptr<RowProviderInterface> const rows(newXShearFilter(
        new MemoryRows(size, *one.model), 0.4, ImagePixel(Attributes::PixelRgb),
        Shear::Interpolated, true, false));
    EXPECT_TRUE(isA<RgbXShearInterpolated>(rows.get()));
  }
  // The filters are destroyed by now, and their inputs must have gone with them.
  EXPECT_EQ(MemoryRows::alive(), 0);
}

// The bytes of a 16-bit sample of this shade are both 0x33, so counting bytes suits either model:
// 12 with 8 bits, 24 with 16.
TEST_F(Shearing, AnEightBitFillIsAPixelOfTheModel) {
  constexpr std::uint8_t shade = 0x33;
  ImagePixel fill(Attributes::PixelRgb);
  fill.set(RgbColor(shade, shade, shade));
  RgbGrayModel const gray;
  RgbGrayModel16i const deep;
  for (DataModel const* model : {(DataModel const*)&gray, (DataModel const*)&deep})
    for (auto* const newShear : {newXShearFilter, newYShearFilter}) {
      Bytes const rows = collectRows(std::unique_ptr<RowProviderInterface>(newShear(
          new MemoryRows(Size(4, 4), *model), 1, fill, Shear::Rounded, false, true)));
      // 4 rows or columns become 3 pixels longer.
      EXPECT_EQ(std::ranges::count(rows, shade), 12 * model->bitsUsedPerPixel() / 8);
    }
}

TEST_F(Shearing, LeavesWhatItCannotShear) {
  RgbModel10 const packed;
  DataModel const wide(Attributes::DataUnsigned, Attributes::Bits64, 64);
  for (DataModel const* model : {(DataModel const*)&packed, &wide})
    for (auto* const newShear : {newXShearFilter, newYShearFilter}) {
      // The input lives on the stack, so a refusal must leave it with the caller, neither read nor
      // deleted.
      MemoryRows input(Size(20, 10), *model);
      EXPECT_EQ(newShear(&input, 1, grayFill(), Shear::Rounded, false, true), nullptr);
      EXPECT_EQ(input.rowsRemaining(), 10);
    }
  // Data without colour can't become grey.
  MemoryRows plain(Size(20, 10),
                   DataModel(Attributes::DataUnsigned, Attributes::Bits8, 8));
  // An exception has to leave the input to the caller just as a null result does.
  EXPECT_EQ(testsupport::typeThrownBy<ImageFilterException>([&] {
              newXShearFilter(&plain, 1, grayFill(), Shear::Rounded, false, true);
            }),
            ImageFilterException::NoValidInputs);
  EXPECT_EQ(plain.rowsRemaining(), 10);
}

TEST_F(Shearing, GoesOnBehindSkippedColumns) {
  // A row has 32 * 4 = 128 bytes. Shearing columns keeps the width, so 7 skipped rows are the
  // first 7 * 128 bytes of the full result.
  Bytes const picture = testsupport::randomBytes(32 * 4 * 20, 2);
  ImagePixel fill(Attributes::PixelRgb);
  fill.set(0xFFFFFFFFu);
  auto const newShear = [&] {
    return std::make_unique<RgbYShearInterpolated>(
        new MemoryRows(Size(32, 20), RgbModel(), picture), 0.43, fill, true);
  };
  Bytes const all = collectRows(newShear());
  auto skipping = newShear();
  skipping->skipRows(7);
  EXPECT_EQ(collectRows(std::move(skipping)), Bytes(&all[7 * 128], &all[0] + all.size()));
  // The fill shows above the image.
  EXPECT_EQ(Bytes(&all[0], &all[4]), Bytes(4, 255));
}

TEST_F(Shearing, MovesSingleBits) {
  // The left bit stays in the first row, the right one sinks to the third, and the middle row gets
  // the zero bit. A row takes 8 bytes, hence the indexes 0, 8 and 16.
  Bytes const picture = {0b10100000, 0, 0, 0, 0, 0, 0, 0};
  auto sheared =
      std::make_unique<TiledYShear>(new MemoryRows(Size(3, 1), BitonalModel(), picture),
                                    1, ImagePixel(Attributes::PixelBitonal), false, true);
  ASSERT_EQ(sheared->size(), Size(3, 3));
  Bytes const rows = collectRows(std::move(sheared));
  EXPECT_EQ(Bytes({rows[0], rows[8], rows[16]}), Bytes({0b10000000, 0, 0b00100000}));
}

}  // namespace
