/*
 * Checks the filters that join several images, or an image and a plain color, against pixel values
 * worked out by hand. Rows held in memory go into a filter, and pixelsOf drains it so that the
 * result can be compared with a list. MergeFilter differs from the others in that it is built
 * empty and gets its inputs one by one through appendInput, whose result tells whether the input
 * was taken. Inputs are therefore made with new, except where a refusal is expected.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <climits>

#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "filters/combine/BitwiseCombine.h"
#include "filters/combine/BlendedCombine.h"
#include "filters/combine/ExpandFilter.h"
#include "filters/combine/FadeToColor.h"
#include "filters/combine/MergeFilter.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;

MemoryRows* square() { return rowsOf(RgbGrayModel(), 2, Bytes{1, 2, 3, 4}); }

// The first image is 20 pixels wide, the second one pixel wide and two high, so a single common
// pixel remains. From 0x0F and 0x33 each method makes a different byte: or gives 0x3F, and gives
// 0x03, exclusive or gives 0x3C. The table is in the order of the Method values and has to change
// with them.
TEST(Bitwise, JoinsWhatBothImagesHave) {
  constexpr std::uint8_t byMethod[] = {0x3F, 0xCF, 0x03, 0x0C, 0xC0, 0x3C, 0xC3};
  for (int method = 0; method < 7; ++method)
    EXPECT_THAT(pixelsOf(BitwiseCombine(grayRow(Bytes(20, 0x0F)),
                                        rowsOf(RgbGrayModel(), 1, Bytes{0x33, 0}),
                                        BitwiseCombine::Method(method))),
                ElementsAre(byMethod[method]));
}

TEST(Blend, CutsOffBothShares) {
  Bytes const all(identityTable.begin(), identityTable.end()), flat(256, 100);
  EXPECT_EQ(pixelsOf(BlendedCombine(grayRow(all), grayRow(flat), 255)), all);
  EXPECT_EQ(pixelsOf(BlendedCombine(grayRow(flat), grayRow(all), 0)), all);
  // Each share is cut to a whole number before they are added: 100 * 128 / 255 gives 50 and 100 *
  // 127 / 255 gives 49, so two equal pixels of 100 become 99. With 255 the shares are 128 and 127,
  // and nothing is lost.
  EXPECT_THAT(pixelsOf(BlendedCombine(grayRow({100, 255}), grayRow({100, 255}), 128)),
              ElementsAre(99, 255));
}

TEST(Blend, BringsBothIntoOneModel) {
  RgbModel const blueFirst(RgbModelAttributes::Rgba, DataModel::OrderBgr);
  // Channel order and alpha come from the first image, even when its share is 0. Red brought into
  // blue-first order has the bytes 0, 0, 255, which read back as blue.
  EXPECT_THAT(pixelsOf<RgbColor>(BlendedCombine(colorRow({black.withAlpha(9)}, blueFirst),
                                                colorRow({red}), 0)),
              ElementsAre(blue.withAlpha(9)));
  // The gray gives 51 to each channel and red adds 204 to the first one. The alpha of 0 in the
  // second image has no effect.
  EXPECT_THAT(pixelsOf<RgbColor>(
                  BlendedCombine(grayRow({255}), colorRow({red.withAlpha(0)}), 51)),
              ElementsAre(RgbColor(255, 51, 51)));
  EXPECT_THAT(pixelsOf(BlendedCombine(rowsOf(BitonalModel::whiteBlack(), 2, Bytes{0, 1}),
                                      grayRow({0, 0}), 51)),
              ElementsAre(51, 0));
}

TEST(Fade, MovesColorsAndKeepsAlpha) {
  auto const faded = [](double percentage) {
    return pixelsOf<RgbColor>(FadeToColor(colorRow({{0, 200, 100, 9}}), percentage, red))
        .at(0);
  };
  // The color moves by the percentage of its distance to red, and the outcome is clamped rather
  // than the percentage. At -50 the channels go away from red: 200 would become 300 and stops at
  // 255, while 100 becomes 150.
  EXPECT_EQ(faded(50), RgbColor(127, 100, 50, 9));
  EXPECT_EQ(faded(200), RgbColor(255, 0, 0, 9));
  EXPECT_EQ(faded(-50), RgbColor(0, 255, 150, 9));

  // A gray image is faded through its palette, so the pixels stay as they are. Entry 100 goes
  // halfway to red, 100 + 155 / 2 cut to 177, and keeps its alpha of 7.
  RgbGrayModel const model;
  model.setAlpha(100, 7);
  FadeToColor gray(rowsOf(model, 1, Bytes{100}), 50, red);
  EXPECT_EQ(paletteOf(gray).at(100), RgbColor(177, 50, 50, 7));
  EXPECT_THAT(pixelsOf(gray), ElementsAre(100));
}

TEST(Merge, DrawsLaterInputsOnTop) {
  // Of the square at (-1, -1) only its 4 is on the canvas. The key 2 of the third input lets the 3
  // below it show at (3, 1), and the span lets only the 6 of the row through. The last square lies
  // just off the corner; it is taken but draws nothing.
  MergeFilter merge({4, 3}, RgbGrayModel(), grayPixel(9));
  EXPECT_FALSE(merge.isValid());
  EXPECT_TRUE(merge.appendInput(square(), {-1, -1}));
  EXPECT_TRUE(merge.appendInput(square(), {3, 0}));
  EXPECT_TRUE(merge.appendInput(square(), {2, 1}, grayPixel(2)));
  EXPECT_TRUE(merge.appendInput(&grayRow({5, 6, 7})->withSpans({{1, 1}}), {0, 2}));
  EXPECT_TRUE(merge.appendInput(square(), {-2, -2}));
  EXPECT_THAT(pixelsOf(merge), ElementsAre(4, 9, 9, 1, 9, 9, 1, 3, 9, 6, 3, 4));
}

// When the rows have no alpha, pixels equal to the key are left out and the others are copied with
// their fourth byte. When they have alpha, the key merely switches blending on: red shows although
// it is the key, and black with alpha 51 over white gives 255 * 204 / 255 = 204.
TEST(Merge, WithAKeySoftPixelsAreLaidOver) {
  auto const merged = [](DataModel const& rows, DataModel const& canvas) {
    MergeFilter merge({4, 1}, canvas, pixelOf(DataModel::PixelRgb, white));
    merge.appendInput(colorRow({red, black.withAlpha(51), blue, blue.withAlpha(0)}, rows),
                      {}, pixelOf(DataModel::PixelRgb, red));
    return pixelsOf<RgbColor>(merge);
  };
  RgbModel const rgb(24), rgba(32),
      blueFirst(RgbModelAttributes::Rgba, DataModel::OrderBgr);
  EXPECT_THAT(merged(rgb, rgb),
              ElementsAre(white, black.withAlpha(51), blue, blue.withAlpha(0)));
  for (DataModel const* rows : {&rgba, &blueFirst})
    for (DataModel const* canvas : {&rgb, &rgba})
      EXPECT_THAT(merged(*rows, *canvas),
                  ElementsAre(red, RgbColor(204, 204, 204), blue, white));
}

TEST(Merge, WithAKeyDeepPixelsShowWhenTheyAreHalfVisible) {
  using Words = std::array<std::uint16_t, 4>;
  RgbModel16i const model(64);
  MergeFilter merge({2, 1}, model, pixelOf(DataModel::PixelRgb, white));
  // Each pair of bytes is one channel, low byte first. An alpha of 0, 128 is 32768 and makes the
  // pixel fully opaque; 0, 127 is 32512, just below half, and leaves the white canvas.
  merge.appendInput(new MemoryRows({2, 1}, model,
                                   {1, 1, 2, 2, 3, 3, 0, 128,  //
                                    1, 1, 2, 2, 3, 3, 0, 127}),
                    {}, ImagePixel(model.pixelType()));
  EXPECT_THAT(pixelsOf<Words>(merge), ElementsAre(Words{257, 514, 771, 65535},
                                                  Words{65535, 65535, 65535, 65535}));
}

// The chain owns merge through the fade, so the plain pointer stays usable as long as the chain
// lives. Validity has to be asked anew through both filters, since merge had no input when they
// were built.
TEST(Merge, MayGetItsInputsWhenFiltersStandOnIt) {
  auto* const merge = new MergeFilter({2, 1}, RgbGrayModel(), grayPixel(9));
  ExpandFilter chain(new FadeToColor(merge, 0, red), {-1, 0}, {3, 1}, grayPixel(7));
  merge->appendInput(square(), {1, 0});
  EXPECT_TRUE(chain.isValid());
  EXPECT_THAT(pixelsOf(chain), ElementsAre(7, 9, 1));
}

TEST(Merge, LeavesTheCallerWhatDoesNotFit) {
  MergeFilter merge({4, 3}, RgbGrayModel(), grayPixel(9));
  // These inputs live on the stack, so a merge that kept a refused one would delete what was not
  // made with new. INT_MIN also checks that the offset arithmetic does not wrap around.
  MemoryRows gray({2, 2}, RgbGrayModel()), colors({2, 2}, RgbModel());
  for (Offset const offset :
       {Offset(4, 0), Offset(0, 3), Offset(-3, 0), Offset(0, INT_MIN)})
    EXPECT_FALSE(merge.appendInput(&gray, offset));
  EXPECT_FALSE(merge.appendInput(&colors, {}));
}

// Pixels outside the spans of the input are filled with canvas or margin, so every pixel of the
// result counts, even if input and result have the same size.
TEST(Merge, AnInputOfTheSameSizeGivesNoSpans) {
  MergeFilter merge({2, 2}, RgbGrayModel(), grayPixel(9));
  merge.appendInput(&square()->withSpans({{1, 1}}), {});
  ExpandFilter expand(&square()->withSpans({{1, 1}}), {1, 0}, {2, 2}, grayPixel(9));
  for (RowProviderInterface* const rows :
       std::initializer_list<RowProviderInterface*>{&merge, &expand}) {
    EXPECT_FALSE(rows->hasSpanInfo());
    EXPECT_EQ(spansOfNextRow(*rows), (Spans{{0, 2}}));
  }
}

TEST(Expand, ShowsEveryWindow) {
  Bytes const bits = Dice().bytes(11 * 3, 1);
  for (int const left : {INT_MIN, -20, -9, -1, 0, 3, 11, INT_MAX})
    for (int const top : {INT_MIN, -2, 0, 2, INT_MAX}) {
      Bytes expected;
      // The counters have 64 bits because INT_MAX + 4 does not fit an int. Whatever lies outside
      // the 11 by 3 image is expected to be 1, the margin color.
      for (std::int64_t y = top; y < top + 4LL; ++y)
        for (std::int64_t x = left; x < left + 13LL; ++x)
          expected.push_back(x >= 0 && x < 11 && y >= 0 && y < 3 ? bits[y * 11 + x] : 1);
      EXPECT_EQ(pixelsOf(ExpandFilter(rowsOf(BitonalModel(), 11, bits), {left, top},
                                      {13, 4}, pixelOf(DataModel::PixelBitonal, true))),
                expected)
          << left << ", " << top;
    }
}

TEST(Expand, HasAMarginOfTheColorGiven) {
  // The margin is brought into the model of the input. For 16 bits, 51 becomes 51 * 257 = 13107;
  // for gray, 0.299 * 255 + 0.587 * 51 gives 106. A window of one pixel at -1 shows nothing but
  // margin.
  ImagePixel const margin = pixelOf(DataModel::PixelRgb, RgbColor(255, 51, 0));
  using Words = std::array<std::uint16_t, 4>;
  auto const deep = [&](DataModel::ChannelOrder order) {
    RgbModel16i const model(RgbModelAttributes::Rgba, order);
    return pixelsOf<Words>(
        ExpandFilter(new MemoryRows({1, 1}, model), {-1, 0}, {1, 1}, margin));
  };
  EXPECT_THAT(deep(DataModel::OrderRgb), ElementsAre(Words{65535, 13107, 0, 65535}));
  EXPECT_THAT(deep(DataModel::OrderBgr), ElementsAre(Words{0, 13107, 65535, 65535}));
  EXPECT_THAT(pixelsOf(ExpandFilter(grayRow({9}), {-1, 0}, {2, 1}, margin)),
              ElementsAre(106, 9));
  EXPECT_THAT(pixelsOf<std::uint32_t>(
                  ExpandFilter(new MemoryRows({1, 1}, RgbGrayModel32i()), {-1, 0}, {1, 1},
                               pixelOf(DataModel::PixelRgb, white))),
              ElementsAre(UINT32_MAX));

  // Half floats are converted back to bytes, so the test need not spell out their bit patterns.
  std::unique_ptr<RowProviderInterface> light = std::make_unique<ExpandFilter>(
      new MemoryRows({1, 1}, RgbModel16f()), Offset(-1, 0), Size(1, 1), margin);
  EXPECT_THAT(pixelsOf<RgbColor>(*convertRows(light, RgbModel())),
              ElementsAre(RgbColor(255, 51, 0)));
}

}  // namespace
}  // namespace filtertest
