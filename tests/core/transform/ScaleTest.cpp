/*
 * Scales small images and compares the result with a plain rule for whole-byte pixels, and with
 * expected lines for bitonal ones, where thin lines have to outlive a reduction. The helper
 * scaled() hands a new MemoryRows to Scale, which takes it over, and returns the collected rows.
 * Bitonal rows are packed with the leftmost pixel in the highest bit and padded, so tests that
 * look at bits work out byte and shift themselves.
 */
#include "core/transform/Scale.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "tests/support/Rows.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::MemoryRows;

namespace {

std::vector<std::uint8_t> scaled(Size from, Size to, DataModel const& model,
                                 std::vector<std::uint8_t> const& rows) {
  return collectRows(std::make_unique<Scale>(new MemoryRows(from, model, rows), to));
}

/// The input position that an output position shows: that under its middle.
int shownAt(int position, int from, int to) {
  // Halving 4 pixels shows 1 and 3; enlarging 2 to 3 shows 0, 1 and 1. The result stays below
  // from, because 2 * position + 1 is less than 2 * to.
  return (2 * position + 1) * from / (2 * to);
}

class ScaledPixels : public testing::TestWithParam<DataModelAttributes::BitsPerPixel> {};

TEST_P(ScaledPixels, AreThoseOfThePlainRule) {
  DataModel const model(DataModelAttributes::DataUnsigned, GetParam(), 8);
  int const bytes = DataModel::bitsPerPixel(GetParam()) / 8;
  for (int from = 1; from <= 24; ++from)
    for (int to = 1; to <= 72; ++to) {
      // Heights run against the widths, so one pass covers wide and tall images, and cases where
      // one side grows while the other shrinks.
      Size const size(from, 25 - from);
      Size const target(to, 73 - to);
      int const stride = DataModel::bytesPerRow(from, GetParam());
      int const outStride = DataModel::bytesPerRow(to, GetParam());
      auto const rows = testsupport::randomBytes(std::size_t(stride) * size.height, from);
      auto const out = scaled(size, target, model, rows);
      for (int y = 0; y < target.height; ++y)
        for (int x = 0; x < to; ++x) {
          auto const* shown = &rows[shownAt(y, size.height, target.height) * stride +
                                    shownAt(x, from, to) * bytes];
          // Only the bytes of pixels are compared, so the padding at the end of a row is left
          // open.
          ASSERT_TRUE(std::equal(shown, shown + bytes, &out[y * outStride + x * bytes]))
              << from << " to " << to << " at " << x << ", " << y;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(
    , ScaledPixels,
    testing::Values(DataModelAttributes::Bits8, DataModelAttributes::Bits16,
                    DataModelAttributes::Bits32, DataModelAttributes::Bits64,
                    DataModelAttributes::Bits128),
    [](auto const& info) { return std::to_string(DataModel::bitsPerPixel(info.param)); });

struct BitCase {
  char const* name;
  char const* from;
  int width;
  char const* to;
};

class ScaledBits : public testing::TestWithParam<BitCase> {};

TEST_P(ScaledBits, KeepThinLines) {
  BitCase const& one = GetParam();
  std::string const bits = one.from;
  // Eight bytes hold one row of up to 64 pixels; a longer pattern would write past the end.
  std::vector<std::uint8_t> row(8);
  for (std::size_t i = 0; i < bits.size(); ++i)
    row[i / 8] |= (bits[i] == '1') << (7 - i % 8);
  auto const out =
      scaled(Size(int(bits.size()), 1), Size(one.width, 1), BitonalModel(), row);
  std::string shown;
  for (int i = 0; i < 8 * int(out.size()); ++i)
    shown += "01"[out[i / 8] >> (7 - i % 8) & 1];
  EXPECT_EQ(shown.substr(0, one.width), one.to);
  // The bits beyond the width are unpacked as well, and must be clear.
  EXPECT_EQ(shown.find('1', one.width), std::string::npos);
}

// In NeighbourCounts the pairs 01, 00, 00 and 01 become 1, 0, 0 and 1, though plain picking could
// miss a line. The enlarged cases follow shownAt: 101 at width 7 shows inputs 0, 0, 1, 1, 1, 2 and
// 2, hence 1100011.
INSTANTIATE_TEST_SUITE_P(
    , ScaledBits,
    testing::Values(BitCase{"Halved", "10000000", 4, "1000"},
                    BitCase{"NeighbourCounts", "01000001", 4, "1001"},
                    BitCase{"ByAThird", "0001000000000000", 5, "01000"},
                    BitCase{"Enlarged", "101", 7, "1100011"},
                    BitCase{"EnlargedALittle", "0110000011", 13, "0111000000111"}),
    [](auto const& info) { return info.param.name; });

/// The output row in which a line on an input row is seen, or -1.
int seenIn(int line, int from, int to) {
  std::vector<std::uint8_t> rows(8 * std::size_t(from));
  // A row of 8 pixels takes 8 bytes with its padding, and its first byte holds all the pixels.
  rows[8 * std::size_t(line)] = 0xFF;
  auto const out = scaled(Size(8, from), Size(8, to), BitonalModel(), rows);
  for (int y = 0; y < to; ++y)
    if (out[8 * std::size_t(y)]) return y;
  return -1;
}

TEST(Scale, MergesBitonalRows) {
  for (int line = 0; line < 30; ++line)
    EXPECT_EQ(seenIn(line, 30, 20), line * 2 / 3) << line;
  for (int line = 0; line < 100; ++line) {
    EXPECT_EQ(seenIn(line, 100, 10), line / 10) << line;
    EXPECT_EQ(seenIn(line, 100, 20), line % 5 % 2 ? -1 : line / 5) << line;
  }
}

TEST(Scale, KeepsTheLinesOfPlans) {
  // A line of each kind, dark on light and light on dark.
  Size const from(1200, 900), to(100, 75);
  for (Ink const ink : {Ink::Dark, Ink::Light})
    for (int line = 0; line < 36; ++line) {
      int const stride = DataModel::bytesPerRow(from.width, DataModelAttributes::Bits1);
      std::vector<std::uint8_t> rows(std::size_t(stride) * from.height,
                                     ink == Ink::Dark ? 0 : 255);
      // At a scale of 12 to 1, 36 positions move the lines through every offset within an output
      // pixel three times over.
      int const x = 500 + line, y = 400 + line;
      for (int i = 0; i < stride; ++i) rows[std::size_t(y) * stride + i] ^= 255;
      // Row y is left out because its pixel at x is already flipped; a second flip would put a gap
      // where the lines cross.
      for (int i = 0; i < from.height; ++i)
        if (i != y) rows[std::size_t(i) * stride + x / 8] ^= 0x80 >> x % 8;
      auto const out = collectRows(std::make_unique<Scale>(
          new MemoryRows(from, BitonalModel::whiteBlack(), rows), to, ink));
      auto const isDark = [&](int column, int row) {
        // 100 pixels take 13 bytes, padded to 16. A set bit is black in the whiteBlack model.
        return (out[row * 16 + column / 8] >> (7 - column % 8) & 1) != 0;
      };
      // For x = 500 the line belongs in column 41. The probes at 5 stay clear of the other line.
      EXPECT_EQ(isDark(x / 12, 5), ink == Ink::Dark) << x;
      EXPECT_EQ(isDark(5, y / 12), ink == Ink::Dark) << y;
      EXPECT_EQ(isDark(5, 5), ink == Ink::Light);
    }
}

TEST(Scale, TreatsBlackLinesAlikeWhateverTheirBits) {
  for (Size const to :
       {Size(40, 40), Size(30, 90), Size(90, 30), Size(100, 20), Size(9, 9)}) {
    Size const from(100, 90);
    int const stride = DataModel::bytesPerRow(from.width, DataModelAttributes::Bits1);
    // Flips the pixels but not the padding, so that whole buffers can be compared afterwards.
    auto const complement = [](std::vector<std::uint8_t> rows, Size size, int rowBytes) {
      for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) rows[y * rowBytes + x / 8] ^= 0x80 >> x % 8;
      return rows;
    };
    std::vector<std::uint8_t> rows(std::size_t(stride) * from.height);
    auto const noise = testsupport::randomBytes(rows.size(), 5);
    // Combining two noise bytes with AND leaves about a quarter of the bits set, which gives
    // sparse black marks on white. Just the first 12 bytes of a row are filled, so pixels 96 to 99
    // and the padding stay 0.
    for (std::size_t i = 0; i < rows.size(); ++i)
      if (i % stride < 12) rows[i] = noise[i] & noise[(i * 7 + 3) % noise.size()];
    auto const blackIsOne = scaled(from, to, BitonalModel::whiteBlack(), rows);
    auto const blackIsZero =
        scaled(from, to, BitonalModel::blackWhite(), complement(rows, from, stride));
    EXPECT_EQ(complement(blackIsZero, to,
                         DataModel::bytesPerRow(to.width, DataModelAttributes::Bits1)),
              blackIsOne)
        << to.width << "x" << to.height;
  }
}

TEST(Scale, LeavesTheInputWhenTheSizeIsEmpty) {
  // The unique_ptr keeps the input: a Scale that isn't valid must not take it over, or it would be
  // deleted twice.
  std::unique_ptr<MemoryRows> const input(new MemoryRows(Size(5, 5), RgbGrayModel()));
  EXPECT_FALSE(Scale(input.get(), Size(0, 10)).isValid());
}

}  // namespace
