/*
 * Checks what joinColors does to rows that are to go into an image with a given colour model. Rows
 * without alpha become opaque if the image has alpha, and palette rows get indices into the
 * image's palette. The alpha tests look at the last four bytes of a single pixel, the palette
 * tests at the indices that come out.
 */
#include "core/model/JoinColors.h"

#include <gtest/gtest.h>

#include <memory>

#include "core/model/BitonalModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbPaletteModel.h"
#include "tests/support/Rows.h"

using namespace Orvi;

namespace {

/// The last word of a pixel of zeros, once an image with alpha has it.
template <typename Model>
std::uint32_t lastWord(Model const& rows, Model const& image) {
  auto const bytes = testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
      joinColors(new testsupport::MemoryRows({1, 1}, rows), image)));
  // Counts the bytes stored, not the bits used: a pixel of RgbModel(24) still takes four bytes,
  // and alpha is the last.
  int const end = DataModel::bitsPerPixel(rows.bitsPerPixel()) / 8;
  return std::uint32_t(bytes[end - 1]) << 24 | bytes[end - 2] << 16 |
         bytes[end - 3] << 8 | bytes[end - 4];
}

// Opaque is full alpha in each format: 3 in two bits gives 0xC0000000, and 1.0 is 0x3C00 as a half
// and 0x3F800000 as a float.
TEST(JoinColors, MakesRowsWithoutAlphaOpaque) {
  EXPECT_EQ(lastWord(RgbModel(24), RgbModel(32)), 0xFF000000);
  EXPECT_EQ(lastWord(RgbModel10(30), RgbModel10(32)), 0xC0000000);
  EXPECT_EQ(lastWord(RgbModel16i(48), RgbModel16i(64)), 0xFFFF0000);
  EXPECT_EQ(lastWord(RgbModel16f(48), RgbModel16f(64)), 0x3C000000u);
  EXPECT_EQ(lastWord(RgbModel32f(96), RgbModel32f(128)), 0x3F800000u);
}

TEST(JoinColors, KeepsWhatTheRowsSay) {
  EXPECT_EQ(lastWord(RgbModel(32), RgbModel(32)), 0u);
  EXPECT_EQ(lastWord(RgbModel(24), RgbModel(24)), 0u);
}

TEST(JoinColors, TakesTheNearestOfAnotherPalette) {
  RgbColor const colors[] = {RgbColor(250, 250, 250), RgbColor(255, 0, 0),
                             RgbColor(0, 0, 5)};
  RgbPaletteModel const palette(3, colors);
  // 0x40 holds the bits 0, 1, 0: black, white, black. Black is nearest to (0, 0, 5) at index 2,
  // white to (250, 250, 250) at index 0.
  std::unique_ptr<RowProviderInterface> rows = std::make_unique<testsupport::MemoryRows>(
      Size(3, 1), BitonalModel::blackWhite(), std::vector<std::uint8_t>{0x40});
  rows = convertRows(rows, palette);
  rows.reset(joinColors(rows.release(), palette));
  EXPECT_TRUE(*rows->dataModel() == palette);
  auto const indices = testsupport::collectRows(std::move(rows));
  EXPECT_EQ(indices[0], 2);
  EXPECT_EQ(indices[1], 0);
}

// White, black and hidden rows, into palettes with a hidden entry.
TEST(JoinColors, ShowsWhatCanBeSeenInAColourLikeItsOwn) {
  constexpr RgbColor white(255, 255, 255), black(0, 0, 0), red(255, 0, 0),
      gray(40, 40, 40);
  RgbColor const given[] = {white, black, black.withAlpha(0)};
  struct Case {
    RgbColor entries[3];
    std::uint8_t indices[3];
  };
  // Opaque black prefers gray 40 to a hidden black, and even red, which is 255 away in one
  // channel. In the second case white is 255 away from red in two channels and from black in
  // three, so it stays with the hidden white. The hidden row goes to the hidden entry in all four
  // cases.
  for (Case const& expected : {Case{{black.withAlpha(0), white, gray}, {1, 2, 0}},
                               Case{{white.withAlpha(0), black, red}, {0, 1, 0}},
                               Case{{black.withAlpha(0), white, red}, {1, 2, 0}},
                               Case{{white, black.withAlpha(0), black}, {0, 2, 1}}}) {
    RgbPaletteModel const palette(3, expected.entries);
    auto const indices =
        testsupport::collectRows(std::unique_ptr<RowProviderInterface>(joinColors(
            new testsupport::MemoryRows({3, 1}, RgbPaletteModel(3, given), {0, 1, 2}),
            palette)));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(indices[i], expected.indices[i]) << i;
  }
}

}  // namespace
