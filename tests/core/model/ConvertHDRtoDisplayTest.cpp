/*
 * Checks how half float rows become display bytes: the values of the curve, the dithering between
 * two neighbouring bytes, and the ends of the range. It also checks the limits of the settings and
 * who owns rows that the filter can't take.
 */
#include "core/model/ConvertHDRtoDisplay.h"

#include <gtest/gtest.h>
#include <Imath/half.h>

#include <cmath>
#include <limits>
#include <memory>
#include <vector>

#include "core/model/Gamma.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel32f.h"
#include "tests/support/Rows.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::MemoryRows;
using Attributes = DataModelAttributes;

namespace {

// Repeats the samples as equal rows of halves, low byte first: 1.0 is 0x3C00 and becomes 0x00,
// 0x3C. Four samples make a pixel of 8 bytes, so no padding is needed.
std::vector<std::uint8_t> rowsOf(std::vector<float> const& samples, int rows) {
  std::vector<std::uint8_t> bytes;
  for (int i = 0; i < rows; ++i)
    for (float const sample : samples) {
      std::uint16_t const bits = half(sample).bits();
      bytes.push_back(std::uint8_t(bits));
      bytes.push_back(std::uint8_t(bits >> 8));
    }
  return bytes;
}

TEST(ToneMap, HasTheDisplayValues) {
  Gamma const gamma(0, 0, 0, 5);
  EXPECT_NEAR(findKneeF(31.0f, 10.313708f), 0.184874, 1e-5);
  EXPECT_NEAR(gamma(half(0.18f)), 84.66, 0.02);
  EXPECT_NEAR(gamma(half(1.0f)), 164.36, 0.02);
  EXPECT_NEAR(gamma(half(4.0f)), 236.9, 0.05);
  EXPECT_EQ(gamma(half(16.0f)), 255);
  EXPECT_EQ(gamma(half(-1.0f)), 0);
}

TEST(ToneMap, DithersByRowAndColumn) {
  // 84.66 on the display.
  ConvertHDRtoDisplay filter(
      new MemoryRows({4, 5}, RgbModel16f(), rowsOf(std::vector<float>(16, 0.18f), 5)));
  // Two thirds of the pixels should round up: 0.66 of four is 2.64, so a row gets two or three.
  int const upper[5] = {2, 3, 2, 3, 2};  // pixels of a row that get 85
  for (int const expected : upper) {
    DataBuffer row(filter.bytesPerRow());
    filter.getNextRow(row);
    int count = 0;
    for (int x = 0; x < 4; ++x) count += row.dataPtr()[4 * x] == 85;
    EXPECT_EQ(count, expected);
  }
  EXPECT_EQ(filter.rowsRemaining(), 0);
}

TEST(ToneMap, StopsAtBlackWhiteAndOpaque) {
  float const infinity = std::numeric_limits<float>::infinity();
  auto const bytes =
      testsupport::collectRows(std::make_unique<ConvertHDRtoDisplay>(new MemoryRows(
          {2, 1}, RgbModel16f(),
          rowsOf({infinity, -infinity, std::nanf(""), 0.5f, 99, 0, 0, 1.01f}, 1))));
  // NaN becomes black. Alpha is scaled without the curve: 0.5 * 255 rounds to 128.
  EXPECT_EQ(bytes, (std::vector<std::uint8_t>{255, 0, 0, 128, 255, 0, 0, 255}));
}

TEST(ToneMap, KeepsSettingsInTheirRange) {
  float const nan = std::nanf("");
  ConvertHDRtoDisplay filter(
      new MemoryRows({1, 1}, RgbModel16f(), rowsOf({0.18f, 0, 0, 1}, 1)));
  // Setters return the value they kept. NaN ends at the lower limit, and that exposure still holds
  // when the row is read below.
  EXPECT_EQ(filter.setExposure(20), 10);
  EXPECT_EQ(filter.setExposure(nan), -10);
  EXPECT_EQ(filter.setKneeLow(-5), -3);
  EXPECT_EQ(filter.setKneeHigh(9), 7.5f);
  EXPECT_EQ(filter.setKneeHigh(1), 3.5f);
  EXPECT_EQ(filter.kneeLow(), -3);
  DataBuffer row(filter.bytesPerRow());
  filter.getNextRow(row);
  EXPECT_LT(row.dataPtr()[0], 10);  // at the lowest exposure
}

TEST(ToneMap, LeavesOtherRowsToTheCaller) {
  // Keeps ownership, as the filter won't take these rows. If it deleted them anyway, alive() would
  // be 0 after the inner block.
  auto const rows = std::make_unique<MemoryRows>(Size(1, 1), RgbModel());
  {
    ConvertHDRtoDisplay filter(rows.get());
    EXPECT_FALSE(filter.isValid());
    DataBuffer row(8);
    EXPECT_EQ(
        testsupport::typeThrownBy<ImageFilterException>([&] { filter.getNextRow(row); }),
        ImageFilterException::NoValidInputs);
  }
  EXPECT_EQ(MemoryRows::alive(), 1);
}

}  // namespace
