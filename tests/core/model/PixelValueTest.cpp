/*
 * Sends single rows through convertRows and compares the samples that come out with numbers worked
 * out by hand or by formula. The helpers turn typed samples into bytes, derive the width of the
 * row, convert it and read the result back as samples of the output type. The tests cover scaling
 * and cutting, signs, values outside the range, alpha, palettes and packing into bits.
 */
#include <gtest/gtest.h>
#include <Imath/half.h>

#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <memory>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "tests/support/Rows.h"

using namespace Orvi;
using Attributes = DataModelAttributes;

namespace {

// Gives back the bytes of the converted row, or an empty vector if convertRows answers null.
std::vector<std::uint8_t> converted(DataModel const& from, int width,
                                    std::vector<std::uint8_t> row, DataModel const& to) {
  std::unique_ptr<RowProviderInterface> rows(
      new testsupport::MemoryRows({width, 1}, from, std::move(row)));
  rows = convertRows(rows, to);
  return rows ? testsupport::collectRows(std::move(rows)) : std::vector<std::uint8_t>();
}

template <typename Sample>
std::vector<std::uint8_t> bytesOf(std::vector<Sample> const& samples) {
  std::vector<std::uint8_t> bytes(samples.size() * sizeof(Sample));
  std::memcpy(bytes.data(), samples.data(), bytes.size());
  return bytes;
}

// A row can be longer than its pixels need, so the caller says how many samples count; `bytes`
// must hold at least that many.
template <typename Sample>
std::vector<Sample> samplesOf(std::vector<std::uint8_t> const& bytes, std::size_t count) {
  std::vector<Sample> samples(count);
  std::memcpy(samples.data(), bytes.data(), count * sizeof(Sample));
  return samples;
}

template <typename Out, typename In>
std::vector<Out> converted(DataModel const& from, std::vector<In> const& in,
                           DataModel const& to, std::size_t count) {
  // The width comes from the bits stored per pixel, not the bits used: a 48-bit RgbModel16i pixel
  // fills a 64-bit word, so 65536 words make 65536 pixels.
  int const width =
      int(in.size() * sizeof(In) * 8) / DataModel::bitsPerPixel(from.bitsPerPixel());
  return samplesOf<Out>(converted(from, width, bytesOf(in), to), count);
}

using Bytes = std::vector<std::uint8_t>;
using Words = std::vector<std::uint16_t>;
using Floats = std::vector<float>;

TEST(PixelValue, GrayOfEveryColorIsTheWeightedSum) {
  std::vector<std::uint32_t> colors(65536);
  // Tries 52 reds, each with all 65536 pairs of green and blue. Alpha stays 0 and must not change
  // the gray.
  for (int red = 0; red < 256; red += 5) {
    for (std::uint32_t i = 0; i < colors.size(); ++i)
      colors[i] = std::uint32_t(red) | i << 8;
    auto const grays =
        converted<std::uint8_t>(RgbModel(), colors, RgbGrayModel(), colors.size());
    for (std::uint32_t i = 0; i < colors.size(); ++i) {
      double const green = i & 255, blue = i >> 8;
      // Keep the grouping of the sum: the order of additions decides the last bit of a double,
      // which can tip a value near one half into the next gray. Pure red gives 76.245, so 76.
      ASSERT_EQ(grays[i], int((red * 0.299 + green * 0.587) + blue * 0.114 + 0.5))
          << colors[i];
    }
  }
}

TEST(PixelValue, DeepChannelsAreCutToBytes) {
  std::vector<std::uint64_t> pixels(65536);
  // The factor copies i into the three lower samples and leaves the fourth 0.
  for (std::uint64_t i = 0; i < pixels.size(); ++i) pixels[i] = i * 0x000100010001;
  // Without alpha the fourth sample means nothing: the pixels become opaque.
  auto const bytes =
      converted<std::uint8_t>(RgbModel16i(48), pixels, RgbModel(), 4 * 65536);
  for (int i = 0; i < 65536; ++i) {
    // Cut, not rounded: 32768 comes to 127.502 and gives 127.
    ASSERT_EQ(bytes[4 * i], int(i / 65535.0 * 255.0)) << i;
    ASSERT_EQ(bytes[4 * i + 3], 255);
  }
  std::vector<std::uint32_t> tens(1024);
  // The number goes into the green field and 1 into the two bits of alpha, where 1 of 3 becomes 85
  // of 255.
  for (std::uint32_t i = 0; i < tens.size(); ++i) tens[i] = i << 10 | 1u << 30;
  auto const rgba = converted<std::uint8_t>(RgbModel10(), tens, RgbModel(), 4 * 1024);
  for (int i = 0; i < 1024; ++i) {
    ASSERT_EQ(rgba[4 * i + 1], int(i / 1023.0 * 255.0)) << i;
    ASSERT_EQ(rgba[4 * i + 3], 85);
  }
}

TEST(PixelValue, PackedFieldsSpreadOverBytes) {
  RgbModel5b const five(RgbModelAttributes::Rgb, Attributes::OrderRgb,
                        Attributes::Fields565);
  // Each field is scaled by its own maximum and cut: 16 of 31 gives 131.6, 32 of 63 gives 129.5
  // and 1 of 31 gives 8.2.
  EXPECT_EQ(converted<std::uint8_t>(five, Words{16 | 32 << 5 | 1 << 11}, RgbModel(), 4),
            (Bytes{131, 129, 8, 255}));
  // Blue first, 5-5-5: the top bit is the alpha.
  EXPECT_EQ(converted<std::uint8_t>(RgbModel5b(), Words{31 << 10, 31 << 10 | 1 << 15},
                                    RgbModel(), 8),
            (Bytes{255, 0, 0, 0, 255, 0, 0, 255}));
  EXPECT_EQ(converted<float>(RgbModel5b(), Words{0x7FFF, 0xFFFF}, RgbModel32f(), 8),
            (Floats{1, 1, 1, 0, 1, 1, 1, 1}));
}

// Gray of floats, halves and 32-bit integers takes the number as it is, so -10 stays -10. For
// bytes, signed gray is scaled by the whole unsigned range: 1000 / 65535 * 255 is 3.9, cut to 3.
// That is also why the largest signed 32-bit value ends at 127 and not at 255.
TEST(PixelValue, SignedGrayKeepsItsNumber) {
  RgbGrayModel16i const heights(Attributes::DataSignedGray, 16);
  Words const row = {std::uint16_t(-10), 1000};
  EXPECT_EQ(converted<float>(heights, row, RgbGrayModel32f(), 2), (Floats{-10, 1000}));
  EXPECT_EQ(float(std::bit_cast<half>(
                converted<std::uint16_t>(heights, row, RgbGrayModel16f(), 1)[0])),
            -10.0f);
  EXPECT_EQ(converted<std::int32_t>(heights, row, RgbGrayModel32i(), 2),
            (std::vector<std::int32_t>{-10, 1000}));
  // Where there is nothing below black, it is black.
  EXPECT_EQ(converted<std::uint8_t>(heights, row, RgbGrayModel(), 2), (Bytes{0, 3}));
  EXPECT_EQ(converted<std::uint16_t>(heights, row, RgbModel16i(), 8),
            (Words{0, 0, 0, 65535, 1000, 1000, 1000, 65535}));
  EXPECT_EQ(converted<std::uint8_t>(RgbGrayModel32i(Attributes::DataSigned, 32),
                                    std::vector<std::int32_t>{-1, 0x7FFFFFFF},
                                    RgbGrayModel(), 2),
            (Bytes{0, 127}));
}

TEST(PixelValue, DeepGrayIsScaledByTheBitsUsed) {
  // White is the largest number the bits used can hold: 4095 gives 255, and 2048 gives 127.5, cut
  // to 127. 65535 lies above the 12 bits and has to stop at white.
  EXPECT_EQ(converted<std::uint8_t>(RgbGrayModel16i(Attributes::DataUnsigned, 12),
                                    Words{4095, 2048, 65535}, RgbGrayModel(), 3),
            (Bytes{255, 127, 255}));
  // Four words of 65535, alpha included; with braces it would be the two words 4 and 65535.
  EXPECT_EQ(converted<std::uint16_t>(RgbGrayModel16i(Attributes::DataUnsigned, 12),
                                     Words{4095}, RgbModel16i(), 4),
            Words(4, 65535));
  // 0xFFFFFFFE comes to just under 255 and must be cut to 254. A float would round it up to 2^32
  // and lose the difference, so the scaling needs more precision than that.
  EXPECT_EQ(converted<std::uint8_t>(RgbGrayModel32i(),
                                    std::vector<std::uint32_t>{0xFFFFFFFF, 0xFFFFFFFE},
                                    RgbGrayModel(), 2),
            (Bytes{255, 254}));
  EXPECT_EQ(
      converted<std::uint8_t>(RgbGrayModel32i(Attributes::DataUnsigned, 24),
                              std::vector<std::uint32_t>{0xFFFFFF}, RgbGrayModel(), 1),
      (Bytes{255}));
}

// The limits have to be applied before the cast, because turning 1e30, infinity or NaN into an
// integer is undefined in C++. NaN has to come out as black.
TEST(PixelValue, FloatGrayStopsAtBlackAndWhite) {
  float const nan = std::numeric_limits<float>::quiet_NaN();
  float const infinity = std::numeric_limits<float>::infinity();
  Floats const row = {-1, 0.5, 1, 1.5, 1e30f, infinity, nan};
  Bytes const expected = {0, 127, 255, 255, 255, 255, 0};
  EXPECT_EQ(converted<std::uint8_t>(RgbGrayModel32f(), row, RgbGrayModel(), 7), expected);
}

TEST(PixelValue, GrayOfLightIsThatOfTheColorShown) {
  float const infinity = std::numeric_limits<float>::infinity();
  // Six pixels of four samples. Each channel has to be limited before the weighting: -1, 0, 4 in
  // OrderRgb is shown as pure blue and gives 29, while limiting just the weighted sum, 0.157,
  // would give 40.
  Floats const light = {0,     0,        0,        1, 0.18f, 0.18f, 0.18f, 1,
                        1,     0.2f,     0,        1, 0.1f,  0.7f,  0.3f,  1,
                        1e30f, infinity, infinity, 0, -1,    0,     4,     1};
  for (auto const order : {Attributes::OrderRgb, Attributes::OrderBgr}) {
    RgbModel32f const floats(RgbModelAttributes::Rgba, order);
    RgbModel16f const halves(RgbModelAttributes::Rgba, order);
    // The halves travel as raw words. 1e30 lies far above 65504, the largest finite half, and
    // still has to give the same gray.
    Words const halfLight = converted<std::uint16_t>(floats, light, halves, 24);
    Bytes const grays = converted<std::uint8_t>(floats, light, RgbGrayModel(), 6);
    EXPECT_EQ(converted<std::uint8_t>(halves, halfLight, RgbGrayModel(), 6), grays);
    Bytes const shown = converted<std::uint8_t>(floats, light, RgbModel(), 24);
    Bytes const expected = converted<std::uint8_t>(RgbModel(), shown, RgbGrayModel(), 6);
    // One step of difference is allowed because the expected gray is weighted from channels
    // already turned into bytes.
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(grays[i], expected[i], 1) << i;
  }
}

TEST(PixelValue, GrayFillsTenBits) {
  auto const pixels =
      converted<std::uint32_t>(RgbGrayModel(), Bytes{0, 3, 128, 255}, RgbModel10(), 4);
  // Gray 128 comes to 513.5 and has to give 514, so cutting would be wrong here. The factor
  // 0x00100401 copies the value to bits 0, 10 and 20, and the two bits on top are full alpha.
  std::uint32_t const expected[] = {0, 12, 514, 1023};
  for (int i = 0; i < 4; ++i)
    EXPECT_EQ(pixels[i], expected[i] * 0x00100401u | 0xC0000000u);
}

// Index 2 is just past the two entries and 200 far past them; both give opaque black. Entry 1
// weighs 5.8 as gray, rounded to 6.
TEST(PixelValue, IndexBeyondThePaletteIsBlack) {
  RgbColor const entries[] = {RgbColor(1, 2, 3, 4), RgbColor(5, 6, 7)};
  RgbPaletteModel const model(2, entries);
  EXPECT_EQ(converted<std::uint8_t>(model, Bytes{0, 1, 2}, RgbModel(), 12),
            (Bytes{1, 2, 3, 4, 5, 6, 7, 255, 0, 0, 0, 255}));
  EXPECT_EQ(converted<std::uint8_t>(model, Bytes{1, 200}, RgbGrayModel(), 2),
            (Bytes{6, 0}));
}

TEST(PixelValue, TransparentGrayBecomesAlpha) {
  RgbGrayModel gray;
  gray.setTransparent(0);
  EXPECT_EQ(converted<std::uint8_t>(gray, Bytes{0, 9}, RgbModel(), 8),
            (Bytes{0, 0, 0, 0, 9, 9, 9, 255}));
}

TEST(PixelValue, RowsOfAnotherModelAreConvertedFirst) {
  BitonalModel const bits;
  // The gray model is asked to convert rows that are RGB, so they have to become gray first. Black
  // and white then give the bits 0 and 1 from the top: 0x40.
  std::unique_ptr<RowProviderInterface> rows(RgbGrayModel().getModelConversionTo(
      &bits, new testsupport::MemoryRows({2, 1}, RgbModel(),
                                         {0, 0, 0, 255, 255, 255, 255, 255})));
  EXPECT_EQ(testsupport::collectRows(std::move(rows))[0], 0x40);
}

TEST(PixelValue, GrayIsPackedIntoBits) {
  // Values from 128 up become 1, with the first pixel in the top bit: 0, 0, 1, 1, 1, 0, 1, 0 is
  // 0x3A. The ninth pixel starts the second byte.
  Bytes const grays = {0, 127, 128, 255, 200, 10, 130, 0, 255};
  EXPECT_EQ(converted<std::uint8_t>(RgbGrayModel(), grays, BitonalModel(), 8),
            (Bytes{0x3A, 0x80, 0, 0, 0, 0, 0, 0}));
}

}  // namespace
