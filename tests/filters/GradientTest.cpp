/*
 * Checks the row sources that compute color gradients, without any input image. A helper builds a
 * linear or rectangular gradient from two points and a list of colors, and the rows are read and
 * compared with steps worked out by hand. An empty list of colors stands for white to black. Along
 * the way the tests fix how positions outside the two points, a transition table and a turn
 * through the hues are treated.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "filters/convert/Threshold.h"
#include "filters/gradient/LinearGradient.h"
#include "filters/gradient/RectangularGradient.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;

// Several callers pass a temporary model and temporary colors and read the rows only later, so the
// tests count on a gradient that does not need these pointers after it is built.
template <typename Shape = LinearGradient>
Shape gradient(Size size, DataModel const& model, Offset from, Offset to,
               Colors const& colors, Gradient::EColorSpace space = Gradient::Rgb) {
  return {size, &model, from, to, space, int(colors.size()), colors.data()};
}

TEST(Gradient, CarriesRestsAlongEachRow) {
  // The exact steps are 25.5 apart. The rest of one pixel is carried to the next, so that 153 can
  // show as 154. The second row is the same as the first, which means that no rest crosses from
  // row to row.
  Bytes const row{0, 26, 51, 77, 102, 128, 154, 179, 205, 230, 255};
  Bytes twice = row;
  twice.insert(twice.end(), row.begin(), row.end());
  EXPECT_EQ(pixelsOf(gradient({11, 2}, RgbGrayModel(), {0, 0}, {10, 0}, {black, white})),
            twice);
  EXPECT_THAT(pixelsOf(gradient({11, 1}, RgbGrayModel(), {0, 0}, {10, 0}, {})),
              ElementsAre(255, 230, 204, 179, 153, 128, 103, 77, 52, 26, 0));
}

TEST(Gradient, RunsInAnyDirection) {
  // A gray gradient takes the first channel as it is: the second color gives 99 and not its
  // weighted gray of 30.
  Colors const colors{black, {99, 0, 0}};
  EXPECT_THAT(pixelsOf(gradient({1, 5}, RgbGrayModel(), {7, 3}, {7, 1}, colors)),
              ElementsAre(99, 99, 50, 0, 0));
  // The position is the projection on the line from (3, 0) to (1, 2): pixel (0, 0) is at 6 / 8 of
  // the way, and 74.25 shows as 75.
  EXPECT_THAT(pixelsOf(gradient({4, 2}, RgbGrayModel(), {3, 0}, {1, 2}, colors)),
              ElementsAre(75, 50, 25, 0, 99, 75, 50, 25));
}

TEST(Gradient, TakesOnlyPositionsThatRise) {
  auto const middleWith = [](std::vector<double> const& table) {
    auto rows =
        gradient({5, 1}, RgbModel(), {0, 0}, {4, 0}, {black, red.withAlpha(0), white});
    rows.setTransitionTable(int(table.size()), table.data());
    Colors const row = pixelsOf<RgbColor>(rows);
    return std::ranges::find_if(row,
                                [](RgbColor color) { return color.byte(0) == 255; }) -
           row.begin();
  };
  // Only the middle entry matters in the first table, as the ends are fixed: 0.25 of 4 steps is
  // pixel 1. A table that does not rise or has the wrong length is ignored, and the middle color
  // stays at pixel 2.
  EXPECT_EQ(middleWith({9, 0.25, -9}), 1);
  EXPECT_EQ(middleWith({0, 1, 1}), 2);
  EXPECT_EQ(middleWith({0, 0.25}), 2);
}

TEST(Gradient, TheHueTurnsTheWayItIsTold) {
  // Equal hues make a full turn, so red to red passes green and blue at thirds. Downward from
  // green, halfway to red is yellow.
  EXPECT_THAT(pixelsOf<RgbColor>(gradient({4, 1}, RgbModel(), {0, 0}, {3, 0}, {red, red},
                                          Gradient::HsvUpward)),
              ElementsAre(red, green, blue, red));
  EXPECT_THAT(pixelsOf<RgbColor>(gradient({3, 1}, RgbModel(), {0, 0}, {2, 0},
                                          {green, red}, Gradient::HsvDownward)),
              ElementsAre(green, RgbColor(255, 255, 0), red));
  // White has no hue, and takes that of its neighbour.
  for (RgbColor const color : pixelsOf<RgbColor>(gradient(
           {99, 1}, RgbModel(), {0, 0}, {98, 0}, {white, blue}, Gradient::HsvUpward))) {
    EXPECT_EQ(color.byte(0), color.byte(1));
    EXPECT_EQ(color.byte(2), 255);
  }
  Colors const grays = pixelsOf<RgbColor>(
      gradient({256, 1}, RgbModel(), {0, 0}, {255, 0}, {}, Gradient::HsvUpward));
  for (int x = 0; x < 256; ++x) {
    EXPECT_NEAR(grays[x].gray(), 255 - x, 3);
    EXPECT_EQ(grays[x].alpha(), 255);
  }
}

TEST(Gradient, ARectangleHasTheLastColorOnItsSides) {
  // The half sides are 4 and 2. The colors run inward from the sides over the shorter of the two,
  // so pixel 2, one step inside the left side, has 50, and from pixel 3 to 7 the middle row shows
  // the first color. Outside the rectangle the last color goes on.
  auto rows = gradient<RectangularGradient>({11, 6}, RgbGrayModel(), {5, 5}, {9, 7},
                                            {black, {99, 0, 0}});
  Bytes const grays = pixelsOf(rows);
  EXPECT_THAT(std::span(grays).subspan(33, 11), testing::Each(99));
  EXPECT_THAT(std::span(grays).subspan(44, 11),
              ElementsAre(99, 99, 50, 50, 50, 50, 50, 50, 50, 99, 99));
  EXPECT_THAT(std::span(grays).subspan(55, 11),
              ElementsAre(99, 99, 50, 0, 0, 0, 0, 0, 50, 99, 99));
}

TEST(Gradient, FiltersSeeTheWholeRow) {
  RgbGrayModel const gray;
  EXPECT_THAT(pixelsOf(Threshold(new LinearGradient({2, 1}, &gray, {0, 0}, {1, 0},
                                                    Gradient::Rgb, 0, nullptr),
                                 9)),
              ElementsAre(1, 0));
}

TEST(Gradient, NeedsALengthAndGrayOrRgb) {
  // Two equal points give no direction to run in, and indices of a palette cannot be blended.
  EXPECT_FALSE(gradient({2, 2}, RgbModel(), {1, 1}, {1, 1}, {}).isValid());
  EXPECT_FALSE(gradient({2, 2}, RgbPaletteModel(2), {0, 0}, {1, 1}, {}).isValid());
  EXPECT_EQ(LinearGradient({2, 2}, nullptr, {0, 0}, {1, 1}, Gradient::Rgb, 0, nullptr)
                .rowsRemaining(),
            0);
}

}  // namespace
}  // namespace filtertest
