/*
 * Checks lookup tables, histograms, equalizing and inverting on tiny pictures whose results can be
 * worked out by hand. The lookup, Equalize and Invert filters change pixels as rows are pulled
 * through them, and some tests also convert a single color or look at the output model.
 * CountDataUsage reads a whole source at once, while CountDataFilter counts rows on their way
 * through. Several tests also settle who owns the rows afterwards.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <climits>

#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "filters/tables/CountDataFilter.h"
#include "filters/tables/CountDataUsage.h"
#include "filters/tables/Equalize.h"
#include "filters/tables/Invert.h"
#include "filters/tables/LookupFilters.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;
using Counts = std::array<unsigned int, 256>;

TEST(Lookup, ValuesBeyondTheTableStay) {
  Bytes const table{9, 8}, other{7, 6};
  LUT8 bytes(grayRow({0, 1, 2}), table.data(), 2);
  EXPECT_THAT(pixelsOf(bytes), ElementsAre(9, 8, 2));
  EXPECT_EQ(converted(bytes, grayPixel(1)), grayPixel(8));

  // The same words serve as pixels and, with their first two, as the table: 0 becomes 500 and 1
  // stays 1, while 500 and 65535 are beyond it.
  std::vector<std::uint16_t> const words{500, 1, 0, 65535};
  EXPECT_THAT(pixelsOf<std::uint16_t>(
                  LUT16(rowsOf(RgbGrayModel16i(), 4, words), words.data(), 2)),
              ElementsAre(500, 1, 500, 65535));

  // With three tables alpha is left alone; a fourth one maps it too, here from 0 to 7. Blue 2 lies
  // beyond its table and stays.
  auto const *const a = table.data(), *const b = other.data();
  EXPECT_THAT(pixelsOf<RgbColor>(LUT32(colorRow({{0, 1, 1, 0}}), a, b, a, 2)),
              ElementsAre(RgbColor(9, 6, 8, 0)));
  EXPECT_THAT(pixelsOf<RgbColor>(LUT32(colorRow({{0, 1, 2, 0}}), a, a, a, b, 2)),
              ElementsAre(RgbColor(9, 8, 2, 7)));
}

TEST(Lookup, RefusesAnOutputOfAnotherPixelSize) {
  EXPECT_FALSE(LUT8(grayRow({0}), RgbModel(), identityTable.data(), 256).isValid());
  EXPECT_FALSE(
      LUT16(new MemoryRows({1, 1}, RgbGrayModel16i()), RgbGrayModel(), nullptr, 0)
          .isValid());
  // A palette index has 8 bits like a gray, so this change of model is accepted, as is a length
  // above 256.
  EXPECT_TRUE(
      LUT8(grayRow({0}), RgbPaletteModel(2), identityTable.data(), 1000).isValid());
}

struct Progress : ProgressCallbackInterface {
  bool onProcessRow(int done, int all) override {
    calls.emplace_back(done, all);
    // Returning false asks the reader to stop, which happens on the call for row 6.
    return done < stopAt;
  }
  int stopAt = 6;
  Spans calls;
};

TEST(Histogram, CountsSpansUntilItIsStopped) {
  Counts counts;
  // Junk that must be cleared, as the total must be, since the usage functions start from zero.
  counts.fill(1);
  int total = -1;
  Progress progress;
  auto* const rows = new MemoryRows({10, 250}, RgbGrayModel());
  // The second span runs past the right edge and keeps one pixel, which makes three a row. The
  // call for row 6 comes before that row is counted, so 5 rows give 15 pixels, all of value 0.
  CountDataUsage::data8Usage(&rows->withSpans({{1, 2}, {9, 5}}), counts.data(), total,
                             &progress);
  EXPECT_EQ(progress.calls, (Spans{{2, 250}, {4, 250}, {6, 250}}));
  EXPECT_EQ(total, 5 * 3);
  EXPECT_EQ(counts, Counts{15});
  EXPECT_EQ(MemoryRows::alive(), 0);
}

TEST(Histogram, CountsTheColorsOfAPaletteButTheKey) {
  // The two blues differ only in alpha, so just one of them equals the key. Two reds and one blue
  // are left, with grays of 76 and 29.
  Colors const entries{red, blue, blue.withAlpha(0)};
  Counts reds, greens, blues, grays;
  int total = 0;
  CountDataUsage::rgbaChannelUsage(
      rowsOf(RgbPaletteModel(3, entries.data()), 4, Bytes{0, 0, 1, 2}), reds.data(),
      greens.data(), blues.data(), grays.data(), true, blue, total, nullptr);
  EXPECT_EQ(total, 3);
  EXPECT_THAT((std::array{reds[255], greens[0], blues[255], grays[76], grays[29]}),
              ElementsAre(2, 3, 1, 2, 1));
}

TEST(Histogram, RefusedRowsStayTheCallers) {
  // A local object that must be neither deleted nor read: bitonal rows suit neither function, and
  // the total keeps its 7.
  MemoryRows rows({1, 1}, BitonalModel());
  Counts counts;
  unsigned int* const any = counts.data();
  int total = 7;
  CountDataUsage::data8Usage(&rows, any, total, nullptr);
  EXPECT_EQ(total, 7);
  CountDataUsage::rgbaChannelUsage(&rows, any, any, any, any, false, black, total,
                                   nullptr);
  EXPECT_EQ(rows.rowsRemaining(), 1);
}

TEST(Histogram, TheFilterAddsAndPassesTheSpansOn) {
  Counts reds{}, greens{}, blues{}, grays{};
  // Unlike the usage functions, the filter adds to what is there: 10 and the two reds inside the
  // span make 12. The blue pixel lies before the span.
  grays[76] = 10;
  CountDataFilter filter(&colorRow({blue, red, red})->withSpans({{1, 2}}), reds.data(),
                         greens.data(), blues.data(), grays.data());
  EXPECT_EQ(spansOfNextRow(filter), (Spans{{1, 2}}));
  EXPECT_THAT((std::array{reds[255], greens[0], blues[255], grays[76]}),
              ElementsAre(2, 2, 0, 12));
}

TEST(Equalize, MapsToTheShareAtOrBelow) {
  // The running sums 0, 1, 2, 4 are scaled by 255 / 4 and cut off, giving 0, 63, 127 and 255.
  // Values past the table become 255.
  Counts const counts{0, 1, 1, 2};
  EXPECT_THAT(
      pixelsOf(Equalize(grayRow({0, 1, 2, 3, 4}), Equalize::Red, 4, counts.data())),
      ElementsAre(0, 63, 127, 255, 255));
  EXPECT_THAT(pixelsOf(Equalize(grayRow({0, 1}), Equalize::All, 1, counts.data())),
              ElementsAre(0, 255));
  // A length of 300 exceeds the 256 counts, yet blue 1 still maps to 63; red, green and alpha are
  // untouched.
  EXPECT_THAT(pixelsOf<RgbColor>(
                  Equalize(colorRow({{1, 1, 1, 1}}), Equalize::Blue, 300, counts.data())),
              ElementsAre(RgbColor(1, 1, 63, 1)));
}

template <typename Pixel>
Pixel inverted(DataModel const& model, Pixel pixel) {
  // Pixel must be as large as a pixel of the model; at throws if no pixel came out.
  return pixelsOf<Pixel>(Invert(rowsOf(model, 1, std::vector{pixel}))).at(0);
}

TEST(Invert, KeepsAlphaAndRange) {
  using U16 = std::uint16_t;
  using Floats = std::array<float, 4>;
  using Words = std::array<U16, 4>;
  EXPECT_EQ(inverted<std::uint8_t>(BitonalModel(), 1), 0);
  EXPECT_EQ(inverted<std::uint8_t>(RgbGrayModel(), 5), 250);
  EXPECT_EQ(inverted(RgbModel(), RgbColor(0, 1, 2, 3)), RgbColor(255, 254, 253, 3));
  // The top bit is alpha and stays, and the lower 15 are flipped. The 565 layout below has no
  // alpha, so all 16 bits flip.
  EXPECT_EQ(inverted<U16>(RgbModel5b(), 0x8001), 0xFFFE);
  EXPECT_EQ(inverted<U16>(RgbModel5b(RgbModelAttributes::Rgb, DataModel::OrderRgb,
                                     DataModel::Fields565),
                          0x8001),
            0x7FFE);
  // The two alpha bits at the top stay, the 30 color bits flip.
  EXPECT_EQ(inverted(RgbModel10(), 0xC0000001u), 0xFFFFFFFEu);
  EXPECT_EQ(inverted(RgbModel16i(64), Words{0, 1, 2, 65535}),
            (Words{65535, 65534, 65533, 65535}));
  // Half floats: 0x3C00 is 1 and 0x3800 is 0.5, so each color becomes 1 minus itself.
  EXPECT_EQ(inverted(RgbModel16f(), Words{0, 0x3C00, 0x3800, 0x3C00}),
            (Words{0x3C00, 0, 0x3800, 0x3C00}));
  EXPECT_EQ(inverted(RgbModel32f(), Floats{0, 1, 0.25, 1}), (Floats{1, 0, 0.75, 1}));
  // Only the 12 stored bits count: 4095 - 4000 = 95. Signed values are mirrored around -0.5
  // instead, so 5 becomes -6.
  EXPECT_EQ(inverted<U16>(RgbGrayModel16i(DataModel::DataUnsigned, 12), 4000), 95);
  EXPECT_EQ(inverted<std::int16_t>(RgbGrayModel16i(DataModel::DataSignedGray, 12), 5),
            -6);
  EXPECT_EQ(inverted(RgbGrayModel32i(DataModel::DataUnsigned, 20), 1u), 0xFFFFEu);
  EXPECT_EQ(inverted<U16>(RgbGrayModel16f(), 0), 0x3C00);
  EXPECT_EQ(inverted(RgbGrayModel32f(), 1.0f), 0);
}

TEST(Invert, LeavesOpenWhatWasTransparent) {
  RgbGrayModel const grays;
  // White becomes black, so the transparent gray has to move from 255 to 0 with the pixels.
  grays.setTransparent(255);
  Invert const negative(rowsOf(grays, 1, Bytes{255}));
  auto const& gray = dynamic_cast<RgbGrayModel const&>(*negative.dataModel());
  EXPECT_TRUE(gray.isTransparent(0));
  EXPECT_TRUE(gray.isOpaque(255));

  // The bits themselves are flipped, so each bit keeps its color while the alphas change places: a
  // clear white pixel becomes a clear black one.
  RgbColor const entries[] = {white.withAlpha(0), black};
  BitonalModel const bits(2, entries);
  bits.setAlpha(1, 9);
  Invert const page(rowsOf(bits, 1, Bytes{0}));
  auto const& inverted = dynamic_cast<BitonalModel const&>(*page.dataModel());
  EXPECT_EQ(inverted.colorOfBit(0), white.withAlpha(9));
  EXPECT_EQ(inverted.colorOfBit(1), black.withAlpha(0));
}

TEST(Invert, TakesPalettesAndSingleColors) {
  Colors const entries{red, blue.withAlpha(7)};
  Invert filter(rowsOf(RgbPaletteModel(2, entries.data()), 1, Bytes{1}));
  EXPECT_THAT(paletteOf(filter),
              ElementsAre(RgbColor(0, 255, 255), RgbColor(255, 255, 0, 7)));
  // Only the palette was inverted; inverting the index as well would undo or spoil the result.
  EXPECT_THAT(pixelsOf(filter), ElementsAre(1));
  EXPECT_EQ(converted(filter, pixelOf(DataModel::PixelBitonal, true)),
            ImagePixel(DataModel::PixelBitonal));
}

}  // namespace
}  // namespace filtertest
