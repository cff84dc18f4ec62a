/*
 * Checks tone adjusters by running small pictures through ColorAdjustFilter and comparing the
 * pixels that come out. Small builders return ready adjusters, and a parameterized test sends each
 * case's curve through a gray row, a single converted pixel and a color row. The later tests set
 * adjusters up by hand, because they concern how channels combine, how pixel layouts differ and
 * what happens to a palette.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <climits>
#include <functional>

#include "filters/adjust/BrightnessAdjuster.h"
#include "filters/adjust/ColorAdjustFilter.h"
#include "filters/adjust/ContrastAdjuster.h"
#include "filters/adjust/GammaAdjuster.h"
#include "filters/adjust/LinearAdjuster.h"
#include "filters/adjust/UserTableAdjuster.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;
using Adjuster = std::shared_ptr<ColorAdjustInterface>;

Adjuster brightness(int offset) {
  auto adjuster = std::make_shared<BrightnessAdjuster>();
  adjuster->setBrightness(BrightnessAdjuster::All, offset);
  return adjuster;
}

Adjuster contrast(double value) {
  auto adjuster = std::make_shared<ContrastAdjuster>();
  adjuster->setContrast(ContrastAdjuster::All, value);
  return adjuster;
}

// The expected values follow 255 * ((v - low) / (high - low)) ^ (1 / value), rounded: gamma 2
// takes 64 to 128, and levels 50 to 200 take 125 to 128. Equal levels give a step just above the
// level, and gamma 0 gives one at the high level.
Adjuster gamma(double value, int low = 0, int high = 255) {
  auto adjuster = std::make_shared<GammaAdjuster>();
  adjuster->setGamma(value);
  adjuster->setLevels(low, high);
  return adjuster;
}

// The cases expect flat ends beyond the outer points. Levels cut the curve off without rescaling
// it: with slope 2 and levels 20 to 90, 19 gives 0, 20 gives 40 and 90 gives 255, not 180.
Adjuster lines(std::vector<Point2d> const& points, int low = 0, int high = 255) {
  auto adjuster = std::make_shared<LinearAdjuster>();
  adjuster->setLevels(low, high);
  adjuster->setPoints(int(points.size()), points.data());
  return adjuster;
}

Adjuster reversed() {
  auto adjuster = std::make_shared<UserTableAdjuster>();
  adjuster->setTable(tableOf([](int value) { return 255 - value; }).data());
  return adjuster;
}

// The entries of in and out pair up by index. Both need at least three, because the test also uses
// the first three as the channels of one color.
struct CurveCase {
  char const* name;
  Adjuster adjuster;
  Bytes in, out;
};

class Curve : public testing::TestWithParam<CurveCase> {};

TEST_P(Curve, MapsGrayRowsAndColorsAlike) {
  auto const& [name, adjuster, in, out] = GetParam();
  EXPECT_TRUE(adjuster->hasAdjustment());
  ColorAdjustFilter filter(grayRow(in), *adjuster);
  EXPECT_EQ(pixelsOf(filter), out);
  EXPECT_EQ(converted(filter, grayPixel(in[1])), grayPixel(out[1]));
  // Each channel must follow the same curve as gray, while the alpha of 9 has to come through
  // untouched.
  EXPECT_THAT(pixelsOf<RgbColor>(
                  ColorAdjustFilter(colorRow({{in[0], in[1], in[2], 9}}), *adjuster)),
              ElementsAre(RgbColor(out[0], out[1], out[2], 9)));
}

// Brightest adds INT_MAX, so a plain int sum would overflow for 1 and 255. LevelsWithoutLines
// leaves its values as they are, yet the test still expects hasAdjustment() to be true.
INSTANTIATE_TEST_SUITE_P(
    Adjust, Curve,
    testing::Values(
        CurveCase{"Darker", brightness(-20), {10, 20, 255}, {0, 0, 235}},
        CurveCase{"Brightest", brightness(INT_MAX), {0, 1, 255}, {255, 255, 255}},
        CurveCase{"FullContrast", contrast(100), {0, 127, 128}, {0, 0, 255}},
        CurveCase{"NoContrast", contrast(-100), {0, 100, 255}, {127, 127, 127}},
        CurveCase{"MoreContrast", contrast(50), {74, 128, 180}, {0, 128, 255}},
        CurveCase{"LessContrast", contrast(-50), {0, 128, 255}, {74, 127, 180}},
        CurveCase{
            "AlmostNoContrast", contrast(-99.99999999), {0, 128, 255}, {127, 127, 127}},
        CurveCase{"Gamma", gamma(2), {1, 64, 128, 255}, {16, 128, 181, 255}},
        CurveCase{
            "Levels", gamma(1, 50, 200), {50, 51, 125, 199, 200}, {0, 2, 128, 253, 255}},
        CurveCase{"EqualLevels", gamma(2, 90, 90), {89, 90, 91}, {0, 0, 255}},
        CurveCase{"GammaZero", gamma(0, 0, 200), {199, 200, 201}, {0, 255, 255}},
        CurveCase{"Lines",
                  lines({{0, 0}, {128, 64}, {255, 255}}),
                  {64, 128, 192, 254, 255},
                  {32, 64, 160, 253, 255}},
        CurveCase{
            "DarkerLights", lines({{0, 0}, {255, 200}}), {0, 102, 255}, {0, 80, 200}},
        CurveCase{"LinesBeyondTheirPoints",
                  lines({{10, 0}, {110, 200}}),
                  {0, 60, 255},
                  {0, 100, 200}},
        CurveCase{"LinesAboveALevel",
                  lines({{0, 0}, {100, 200}}, 20, 90),
                  {19, 20, 90},
                  {0, 40, 255}},
        CurveCase{"LevelsWithoutLines", lines({}, 10, 245), {5, 100, 250}, {5, 100, 250}},
        CurveCase{"UserTable", reversed(), {0, 100, 255}, {255, 155, 0}}),
    byName);

TEST(Adjust, NewAdjustersChangeNothing) {
  Bytes const all(identityTable.begin(), identityTable.end());
  for (Adjuster const& adjuster : {brightness(0), contrast(0), gamma(1), lines({}),
                                   Adjuster(std::make_shared<UserTableAdjuster>())}) {
    EXPECT_FALSE(adjuster->hasAdjustment());
    EXPECT_EQ(pixelsOf(ColorAdjustFilter(grayRow(all), *adjuster)), all);
  }
}

// The result is read back as RgbColor without reordering, so for PixelBgr the red channel appears
// in the third component.
RgbColor adjusted(ColorAdjustInterface const& adjuster, RgbColor color,
                  DataModel::PixelType type = DataModel::PixelRgb) {
  ImagePixel out(type);
  adjuster.adjustColor(pixelOf(type, color), out);
  return out.as<RgbColor>();
}

TEST(Adjust, BrightnessAddsChannelAndAll) {
  BrightnessAdjuster adjuster;
  adjuster.setBrightness(BrightnessAdjuster::Red, 50);
  adjuster.setBrightness(BrightnessAdjuster::All, 20);
  // None of the results below contains this 99, so the setting must not leak into another channel
  // or into gray.
  adjuster.setBrightness(BrightnessAdjuster::Channel(4), 99);
  EXPECT_EQ(adjusted(adjuster, black), RgbColor(70, 20, 20));
  EXPECT_EQ(adjusted(adjuster, black, DataModel::PixelBgr), RgbColor(20, 20, 70));
  EXPECT_EQ(adjusted(adjuster, black, DataModel::PixelRgb10), black);
  EXPECT_THAT(pixelsOf(ColorAdjustFilter(grayRow({0}), adjuster)), ElementsAre(20));
}

// While All is not 0 it decides alone, and red gives 127 like the rest. The value set for red is
// kept meanwhile: once All is back at 0, red goes from 9 to 0.
TEST(Adjust, ContrastOfAllHidesThatOfAChannel) {
  ContrastAdjuster adjuster;
  adjuster.setContrast(ContrastAdjuster::All, -100);
  adjuster.setContrast(ContrastAdjuster::Red, 100);
  EXPECT_EQ(adjusted(adjuster, {9, 9, 9}), RgbColor(127, 127, 127));
  adjuster.setContrast(ContrastAdjuster::All, 0);
  EXPECT_EQ(adjusted(adjuster, {9, 9, 9}), RgbColor(0, 9, 9));
}

TEST(Adjust, ACurveTakesOneChannelButAllOfGray) {
  GammaAdjuster adjuster;
  adjuster.setGamma(2);
  adjuster.setRgbChannel(GammaAdjuster::Green);
  EXPECT_EQ(adjusted(adjuster, {64, 64, 64}), RgbColor(64, 128, 64));
  // With a single channel chosen, a PixelBgr pixel is expected back unchanged, green included.
  EXPECT_EQ(adjusted(adjuster, {64, 64, 64}, DataModel::PixelBgr), RgbColor(64, 64, 64));
  EXPECT_EQ(adjuster.functionValue(64), 128);
}

TEST(Adjust, APaletteIsAdjustedInPlaceOfItsIndices) {
  Colors const entries{red, {1, 2, 3, 4}};
  // Adjusting the indices would turn 1 and 0 into 11 and 10, beyond the two entries. The entries
  // change instead: red stays capped at 255, and alpha 4 is kept.
  ColorAdjustFilter filter(rowsOf(RgbPaletteModel(2, entries.data()), 2, Bytes{1, 0}),
                           *brightness(10));
  EXPECT_THAT(paletteOf(filter),
              ElementsAre(RgbColor(255, 10, 10), RgbColor(11, 12, 13, 4)));
  EXPECT_THAT(pixelsOf(filter), ElementsAre(1, 0));
}

}  // namespace
}  // namespace filtertest
