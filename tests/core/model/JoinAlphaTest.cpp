/*
 * Joins rows of zeros to an image and looks at the end of the pixel, where alpha is: it becomes
 * opaque only if the image has alpha and the rows don't.
 */
#include "core/model/JoinAlpha.h"

#include <gtest/gtest.h>

#include <memory>

#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "tests/support/Rows.h"

using namespace Orvi;

namespace {

/// The last word of a pixel of zeros, once an image with alpha has it.
template <typename Model>
std::uint32_t lastWord(Model const& rows, Model const& image) {
  auto const bytes = testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
      joinAlpha(new testsupport::MemoryRows({1, 1}, rows), image)));
  int const end = DataModel::bitsPerPixel(rows.bitsPerPixel()) / 8;
  // Puts the last four bytes together with the final one highest, whatever the pixel size.
  return std::uint32_t(bytes[end - 1]) << 24 | bytes[end - 2] << 16 |
         bytes[end - 3] << 8 | bytes[end - 4];
}

TEST(JoinAlpha, MakesRowsWithoutAlphaOpaque) {
  // Opaque is the largest integer of the channel, in two bits 3 << 30, or 1.0 as a float: 0x3C00
  // for a half, 0x3F800000 in 32 bits.
  EXPECT_EQ(lastWord(RgbModel(24), RgbModel(32)), 0xFF000000);
  EXPECT_EQ(lastWord(RgbModel10(30), RgbModel10(32)), 0xC0000000);
  EXPECT_EQ(lastWord(RgbModel16i(48), RgbModel16i(64)), 0xFFFF0000);
  EXPECT_EQ(lastWord(RgbModel16f(48), RgbModel16f(64)), 0x3C000000u);
  EXPECT_EQ(lastWord(RgbModel32f(96), RgbModel32f(128)), 0x3F800000u);
}

TEST(JoinAlpha, KeepsWhatTheRowsSay) {
  EXPECT_EQ(lastWord(RgbModel(32), RgbModel(32)), 0u);
  EXPECT_EQ(lastWord(RgbModel(24), RgbModel(24)), 0u);
}

}  // namespace
