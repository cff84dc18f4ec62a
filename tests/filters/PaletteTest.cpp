/*
 * Checks how palettes are derived from pictures and how colors are then matched to palette
 * entries. The quantizers read all their rows while being constructed; afterwards colorsOf fetches
 * the palette and quantizeColor maps a color to an index in it. Properties common to both
 * quantizers are typed tests, while the cutting and joining rules have tests of their own. The
 * colormaps at the end take a finished list of colors and are compared with each other.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "core/pipeline/BlankSource.h"
#include "filters/palette/InverseColormap.h"
#include "filters/palette/MedianCutQuantize.h"
#include "filters/palette/NearestNeighborColormap.h"
#include "filters/palette/OctreeQuantize.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;

template <typename Quantizer>
Colors colorsOf(Quantizer const& quantizer) {
  // The quantizer is told no size, so the buffer must have numColors entries before getColors
  // fills it.
  Colors colors(quantizer.numColors());
  quantizer.getColors(colors.data());
  return colors;
}

Colors randomColors(int count) {
  // A new Dice starts the same sequence again, so equal counts give equal colors on each call.
  Bytes const bytes = Dice().bytes(3 * count);
  Colors colors;
  for (int i = 0; i < count; ++i)
    colors.emplace_back(bytes[3 * i], bytes[3 * i + 1], bytes[3 * i + 2]);
  return colors;
}

TEST(MedianCut, KeepsFewColors) {
  RgbColor const dark(9, 17, 30);
  MedianCutQuantize const quantizer(colorRow({dark, white, white, {130, 0, 0}}), 256);
  Colors const colors = colorsOf(quantizer);
  ASSERT_EQ(colors.size(), 3u);
  // Colors are looked up through their index, which leaves the order of the palette open.
  EXPECT_EQ(colors[quantizer.quantizeColor(dark)], dark);
  EXPECT_EQ(colors[quantizer.quantizeColor(white)], white);
  // Green is not in the picture and falls back to index 0.
  EXPECT_EQ(quantizer.quantizeColor(green), 0);
  EXPECT_EQ(quantizer.getColorCount(), 3);
  EXPECT_EQ(quantizer.getModalColor(), white);
}

TEST(MedianCut, FewDarkPixelsAmongManyPaleOnesStayDark) {
  Colors page;
  for (int i = 0; i < 4000; ++i) page.emplace_back(255 - i % 64, 255 - i % 32, 255);
  // Two black pixels in 4000 must still get one of the 16 entries to themselves, not be averaged
  // into the pale ones.
  page[70] = page[900] = black;
  MedianCutQuantize const quantizer(colorRow(page), 16);
  EXPECT_EQ(colorsOf(quantizer).at(quantizer.quantizeColor(black)), black);
}

TEST(MedianCut, CutsAcrossTheLongestChannel) {
  for (int const channel : {0, 1, 2}) {
    // One channel differs by 200 and the other two by 16, so a single cut must part the colors by
    // far. Each half then averages 0 and 16 to 8 in the two near channels, which is near / 2.
    unsigned const far = 200u << 8 * channel, near = 0x101010 & ~(0xFFu << 8 * channel);
    MedianCutQuantize const quantizer(colorRow({0u, near, far, far + near}), 2);
    EXPECT_THAT(colorsOf(quantizer),
                ElementsAre(black + near / 2, black + near / 2 + far))
        << channel;
  }
}

TEST(MedianCut, ReadsRedFirst) {
  // The bytes of red are copied unchanged, and a model with blue first reads them as blue. The
  // quantizer has to follow the order of the model.
  RgbModel const blueFirst(RgbModelAttributes::Rgb, DataModel::OrderBgr);
  EXPECT_THAT(colorsOf(MedianCutQuantize(colorRow({red}, blueFirst), 9)),
              ElementsAre(blue));
}

TEST(Octree, KeepsAsManyColorsAsAreAllowed) {
  Colors corners;
  for (int i = 0; i < 8; ++i)
    corners.emplace_back(i & 4 ? 255 : 0, i & 2 ? 255 : 0, i & 1 ? 255 : 0);
  OctreeQuantize quantizer(colorRow(corners), 8);
  EXPECT_EQ(colorsOf(quantizer), corners);
  EXPECT_EQ(quantizer.quantizeColor(red), 4);
  // One step away from black there is no leaf in the tree, and 255 reports that nothing was found.
  EXPECT_EQ(quantizer.quantizeColor({1, 0, 0}), 255);
  EXPECT_EQ(OctreeQuantize(colorRow(corners), 2).numColors(), 8);
  // Seven entries cannot hold eight branches of one fork, so all of them join into the mean, 4 *
  // 255 / 8 = 127. A limit of 2 above still gives eight colors.
  EXPECT_THAT(colorsOf(OctreeQuantize(colorRow(corners), 7)),
              ElementsAre(RgbColor(127, 127, 127)));
  quantizer.deleteTree();
  EXPECT_EQ(quantizer.quantizeColor(red), 255);
}

TEST(Octree, JoinsTheRarestOfTheDeepestForks) {
  // Four colors have to become three. Both pairs differ in the same bit and so fork at the same
  // depth, but the blacks have three pixels and the reds two; the reds are joined to 201.
  Colors const colors{{0, 0, 0}, {0, 0, 0}, {0, 0, 2}, {200, 0, 0}, {202, 0, 0}};
  EXPECT_THAT(colorsOf(OctreeQuantize(colorRow(colors), 3)),
              ElementsAre(black, RgbColor(0, 0, 2), RgbColor(201, 0, 0)));
}

template <typename Quantizer>
class Quantizers : public testing::Test {};
using BothQuantizers = testing::Types<MedianCutQuantize, OctreeQuantize>;
TYPED_TEST_SUITE(Quantizers, BothQuantizers);

TYPED_TEST(Quantizers, GiveEveryPixelANearColor) {
  Colors const pixels = randomColors(20000);
  // Although 1000 colors are asked for, an index must stay below 256.
  TypeParam const quantizer(rowsOf(RgbModel(), 100, pixels), 1000);
  Colors const colors = colorsOf(quantizer);
  ASSERT_LE(colors.size(), 256u);
  for (RgbColor const pixel : pixels)
    for (int i = 0; i < 3; ++i)
      ASSERT_NEAR(colors.at(quantizer.quantizeColor(pixel)).byte(i), pixel.byte(i), 48);
}

TYPED_TEST(Quantizers, KeepALargeSheetWhite) {
  // 4200 * 4100 pixels of 255 add up to 4391100000, more than 32 bits can hold, so a sum that
  // wrapped around would not come out white.
  TypeParam const quantizer(
      new BlankSource({4200, 4100}, pixelOf(DataModel::PixelRgb, white), RgbModel()), 16);
  EXPECT_THAT(colorsOf(quantizer), ElementsAre(white));
}

TYPED_TEST(Quantizers, FindNoColorsWithoutPixelsOrConversion) {
  EXPECT_EQ(TypeParam(new MemoryRows({0, 0}, RgbModel()), 16).numColors(), 0);
  DataModel const data(DataModel::DataUnsigned, DataModel::Bits8, 8);
  EXPECT_EQ(TypeParam(new MemoryRows({9, 9}, data), 16).numColors(), 0);
  // The rows are deleted even when no colors could be taken from them.
  EXPECT_EQ(MemoryRows::alive(), 0);
}

TEST(Colormap, TheTableHasWhatASearchFindsForTheMiddleOfEachCell) {
  Colors colors = randomColors(300);
  // A duplicate, for which the search must report the lower index.
  colors[200] = colors[3];
  InverseColormap const table(colors.data(), 300);
  NearestNeighborColormap const search(colors.data(), 300);
  EXPECT_EQ(table.getNumColors(), 256);
  // Cells are 8 wide in each channel. The table is asked at a corner of the cell, with green at
  // its upper end, and must answer for the middle, 4 further in.
  for (int r = 0; r < 256; r += 8)
    for (int g = 0; g < 256; g += 8)
      for (int b = 0; b < 256; b += 8)
        ASSERT_EQ(table.nearestColor(RgbColor(r, g + 7, b)),
                  search.nearestColor(RgbColor(r + 4, g + 4, b + 4)));
  EXPECT_EQ(search.nearestColor(colors[200]), 3);
}

TEST(Colormap, TheClosestEntryIsAnother) {
  // An entry is never its own answer while there is another: entry 0 finds its duplicate at 2,
  // blue finds the darker blue at 3. A single entry has only itself.
  Colors const colors{red, blue, red, {0, 0, 200}};
  EXPECT_EQ(InverseColormap(colors.data(), 4).indexClosestTo(0), 2);
  EXPECT_EQ(NearestNeighborColormap(colors.data(), 4).indexClosestTo(1), 3);
  EXPECT_EQ(NearestNeighborColormap(colors.data(), 1).indexClosestTo(0), 0);
}

}  // namespace
}  // namespace filtertest
