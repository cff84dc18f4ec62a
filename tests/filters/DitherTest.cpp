/*
 * Checks error diffusion against a plain reference that does the same arithmetic one pixel at a
 * time. The template diffuse walks the levels, asks a callback which level is shown and spreads
 * the difference; the callbacks record the expected bits or indices on the way. Random images are
 * compared pixel for pixel, so the reference has to round just as the filters do. Flat grays and
 * keyed pixels are checked by other means.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

#include "filters/dither/DiffuseGrayToBitonal.h"
#include "filters/dither/DiffuseRgbToPalette.h"
#include "filters/palette/NearestNeighborColormap.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;

/// The method in its plainest form. `show(pixel's number, wanted level)` answers the
/// level shown; those for which `passes` holds hand their error on.
template <typename Show, typename Passes>
void diffuse(Bytes const& levels, int width, Show show, Passes passes) {
  int const height = int(levels.size()) / width;
  // One more row below and one more column on each side take the errors that leave the image, so
  // the loop needs no checks at the borders.
  std::vector errors(height + 1, std::vector<float>(width + 2));
  for (int y = 0; y < height; ++y)
    for (int i = 0; i < width; ++i) {
      // Rows go alternately right and left. With a width of 3, the first pixel of row 1 is x = 2,
      // number 5.
      int const way = y % 2 ? -1 : 1, x = y % 2 ? width - 1 - i : i, at = y * width + x;
      float *const here = &errors[y][x + 1], *const below = &errors[y + 1][x + 1];
      int const wanted = std::clamp(int(levels[at] + *here), -255, 255);
      // A pixel that passes hands on exactly what it received, unrounded, and show is not asked
      // about it.
      double const error = passes(at) ? *here : float(wanted - show(at, wanted));
      auto const weights = Diffuse::mThreeCoefs[levels[at]];
      double const right = weights.right * (error / weights.sum),
                   left = weights.downLeft * (error / weights.sum);
      here[way] += right;
      below[-way] += left;
      // The pixel straight below gets whatever the other two shares leave, so the whole error is
      // handed on even if the weights do not divide evenly.
      below[0] += error - (right + left);
    }
}

TEST(Dither, GrayFollowsThePlainMethod) {
  RgbGrayModel const model;
  model.setTransparent(140);
  // At width 1 both side shares fall outside the image. At width 2 each pixel is at a border.
  for (int const width : {1, 2, 67}) {
    Bytes const grays = Dice().bytes(width * 90);
    Bytes bits(grays.size());
    diffuse(
        grays, width,
        [&](int at, int wanted) { return 255 * (bits[at] = wanted >= 127); },
        [&](int at) { return grays[at] == 140; });
    // Bits of the transparent gray 140 are expected to be 0, since the callback that sets them is
    // skipped there.
    EXPECT_EQ(pixelsOf(DiffuseGrayToBitonal(rowsOf(model, width, grays))), bits);
  }
}

TEST(Dither, FlatGraysKeepTheirTone) {
  for (int gray = 0; gray < 256; ++gray) {
    Bytes const bits = pixelsOf(
        DiffuseGrayToBitonal(rowsOf(RgbGrayModel(), 128, Bytes(128 * 128, gray))));
    double const tone =
        std::accumulate(bits.begin(), bits.end(), 0) * 255.0 / bits.size();
    // The share of ones times 255 should give the gray back: for 128 about 8224 of the 16384
    // pixels are set. Grays from 173 to 178 are allowed a wider error.
    EXPECT_NEAR(tone, gray, gray >= 173 && gray <= 178 ? 8 : 3.2);
  }
}

TEST(Dither, EachChannelOfColorsGoesItsOwnWay) {
  Colors corners;
  // The number of a corner has one bit for each full channel: 5 is red and blue. The nearest
  // corner can thus be found channel by channel, and three separate runs together give the index.
  for (unsigned i = 0; i < 8; ++i)
    corners.emplace_back(i & 1 ? 255 : 0, i & 2 ? 255 : 0, i & 4 ? 255 : 0);
  Dice dice;
  Bytes const channels[] = {dice.bytes(900), dice.bytes(900), dice.bytes(900)};
  Colors pixels;
  for (int i = 0; i < 900; ++i)
    pixels.emplace_back(channels[0][i], channels[1][i], channels[2][i]);
  Bytes indices(900);
  for (int c = 0; c < 3; ++c)
    diffuse(
        channels[c], 30,
        [&](int at, int wanted) {
          indices[at] |= (wanted > 127) << c;
          return wanted > 127 ? 255 : 0;
        },
        [](int) { return false; });
  EXPECT_EQ(pixelsOf(DiffuseRgbToPalette(rowsOf(RgbModel(), 30, pixels), corners.data(),
                                         8, nullptr)),
            indices);
}

TEST(Dither, AnErrorCrossesKeyedPixels) {
  Colors const entries{black, white, red, {1, 1, 1}};
  NearestNeighborColormap const map(entries.data(), 2);
  RgbColor const gray(100, 100, 100);
  auto* const rows = colorRow({gray, black.withAlpha(0), gray, white});
  DiffuseRgbToPalette filter(&rows->withSpans({{0, 3}}), entries.data(), 4, &map);
  filter.setPaletteKeyColor(2, 3);
  // The first gray is shown as black, and its error has to pass the transparent pixel to turn the
  // second gray white. The last pixel is outside the span and gets the key.
  EXPECT_THAT(pixelsOf(filter), ElementsAre(0, 2, 1, 2));
  EXPECT_EQ(paletteOf(filter)[2], red.withAlpha(0));
  EXPECT_EQ(spansOf(filter), (Spans{{0, 3}}));
}

}  // namespace
}  // namespace filtertest
