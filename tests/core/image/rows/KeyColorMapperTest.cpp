/*
 * Checks on single rows how the mapper turns transparency into one key colour.
 */
#include "core/image/rows/KeyColorMapper.h"

#include <gtest/gtest.h>

#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::MemoryRows;

class KeyColor : public testsupport::SessionTest {};

TEST_F(KeyColor, ReplacesAllTransparentGrays) {
  RgbGrayModel gray;
  EXPECT_FALSE(KeyColorMapper::hasAlpha(&gray));
  gray.setTransparent(17);
  gray.setTransparent(200);
  EXPECT_TRUE(KeyColorMapper::hasAlpha(&gray));
  auto mapper = std::make_unique<KeyColorMapper>(
      new MemoryRows({5, 1}, gray, {1, 200, 17, 255, 16, 0, 0, 0}));
  // Of the two marked greys 17 is the key, and 200 is turned into it. The key has to be read
  // before the mapper is moved away.
  EXPECT_EQ(mapper->getKeyColor().value[0], 17);
  EXPECT_EQ(collectRows(std::move(mapper)),
            (std::vector<std::uint8_t>{1, 17, 17, 255, 16, 0, 0, 0}));
}

// An opaque pixel that looks like the key would be left out, too.
TEST_F(KeyColor, IsNoOpaqueRgbColor) {
  RgbModel const rgba(32);
  // The key is (0, 1, 0) with alpha 0. A visible pixel of that colour becomes black, and the
  // alphas 9 and 128 become 255.
  auto mapper = std::make_unique<KeyColorMapper>(new MemoryRows(
      {4, 1}, rgba, {10, 20, 30, 0, 0, 1, 0, 9, 0, 1, 0, 255, 7, 8, 9, 128}));
  EXPECT_EQ(
      collectRows(std::move(mapper)),
      (std::vector<std::uint8_t>{0, 1, 0, 0, 0, 0, 0, 255, 0, 0, 0, 255, 7, 8, 9, 255}));
}
