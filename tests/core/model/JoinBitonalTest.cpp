/*
 * Checks how joinBitonal fits bitonal rows to a target model: it either gives back the rows it was
 * handed or puts a filter over them that complements the bits. The table runs the same eleven
 * pixels through pairs of models and checks that choice, the colours and the packed bytes. The
 * other tests follow alpha and a single colour through a complement.
 */
#include "core/model/JoinBitonal.h"

#include <gtest/gtest.h>

#include <memory>

#include "core/model/BitonalModel.h"
#include "core/pipeline/ImageFilter.h"
#include "tests/support/Rows.h"

using namespace Orvi;

namespace {

BitonalModel twoColors(RgbColor zero, RgbColor one) {
  RgbColor const entries[] = {zero, one};
  return BitonalModel(2, entries);
}

constexpr RgbColor red(255, 0, 0), navy(0, 0, 128), white(255, 255, 255), black(0, 0, 0),
    yellow(255, 255, 0);

struct JoinCase {
  char const* name;
  BitonalModel rows, target;
  bool complemented;
};

class JoinBitonal : public testing::TestWithParam<JoinCase> {};

TEST_P(JoinBitonal, ComplementsWhereTheDarkerBitsDiffer) {
  JoinCase const& test = GetParam();
  // `input` is kept just to compare addresses. `rows` owns what joinBitonal returns, which is the
  // same object where nothing is complemented.
  auto* const input = new testsupport::MemoryRows({11, 1}, test.rows, {0xA0, 0x60});
  std::unique_ptr<RowProviderInterface> rows(joinBitonal(input, test.target));
  EXPECT_EQ(rows.get() != input, test.complemented);
  // The model belongs to `rows`, so its colours are read before the rows are moved into
  // collectRows.
  auto const& model = dynamic_cast<BitonalModel const&>(*rows->dataModel());
  // The same picture, whatever the bits.
  for (int bit : {0, 1})
    EXPECT_EQ(model.colorOfBit(bit),
              test.rows.colorOfBit(test.complemented ? !bit : bit));
  auto const bytes = testsupport::collectRows(std::move(rows));
  // The bits after the last pixel stay 0.
  EXPECT_EQ(bytes[0], test.complemented ? 0x5F : 0xA0);
  // Eleven pixels use three bits of the second byte: the 011 of 0x60 becomes 100, so 0x80.
  // Complementing the whole byte would give 0x9F.
  EXPECT_EQ(bytes[1], test.complemented ? 0x80 : 0x60);
}

// The bit with the darker colour decides, by gray and not by alpha: navy (about 15) is darker than
// red (76), and clear black is still darker than yellow. Where the grays tie, the opaque entry
// counts as the darker. Two equal entries, or none, count like whiteBlack.
INSTANTIATE_TEST_SUITE_P(
    Models, JoinBitonal,
    testing::Values(
        JoinCase{"ScanIntoScan", BitonalModel::whiteBlack(), BitonalModel::whiteBlack(),
                 false},
        JoinCase{"GrayIntoScan", BitonalModel::blackWhite(), BitonalModel::whiteBlack(),
                 true},
        JoinCase{"ScanIntoGray", BitonalModel::whiteBlack(), BitonalModel::blackWhite(),
                 true},
        JoinCase{"NoEntriesIntoScan", BitonalModel(), BitonalModel::whiteBlack(), false},
        JoinCase{"ScanIntoNoEntries", BitonalModel::whiteBlack(), BitonalModel(), false},
        JoinCase{"ColorsByTheirGray", twoColors(navy, red), BitonalModel::whiteBlack(),
                 true},
        JoinCase{"EqualColorsAsAScan", twoColors(white, white),
                 BitonalModel::blackWhite(), true},
        JoinCase{"BlackOnClearBlack", twoColors(black, black.withAlpha(0)),
                 BitonalModel::whiteBlack(), true},
        JoinCase{"YellowOnClearWhite", twoColors(yellow, white.withAlpha(0)),
                 BitonalModel::whiteBlack(), true},
        JoinCase{"YellowOnClearYellow", twoColors(yellow, yellow.withAlpha(0)),
                 BitonalModel::whiteBlack(), true},
        JoinCase{"YellowOnClearBlack", twoColors(yellow, black.withAlpha(0)),
                 BitonalModel::whiteBlack(), false}),
    [](auto const& info) { return info.param.name; });

// Black on 0 and white on 1 is the reverse of whiteBlack, so the entries swap and take their
// alphas along: 100 goes with black to bit 1. It has replaced the 200 given with the entry.
TEST(JoinBitonalAlpha, GoesWithItsColor) {
  BitonalModel model = twoColors(RgbColor(0, 0, 0, 200), white);
  model.setAlpha(0, 100);
  model.setAlpha(1, 0);
  std::unique_ptr<RowProviderInterface> const rows(joinBitonal(
      new testsupport::MemoryRows({1, 1}, model), BitonalModel::whiteBlack()));
  auto const& joined = dynamic_cast<BitonalModel const&>(*rows->dataModel());
  EXPECT_EQ(joined.colorOfBit(0), RgbColor(255, 255, 255, 0));
  EXPECT_EQ(joined.colorOfBit(1), RgbColor(0, 0, 0, 100));
}

TEST(JoinBitonalColor, IsComplementedToo) {
  std::unique_ptr<RowProviderInterface> const rows(
      joinBitonal(new testsupport::MemoryRows({1, 1}, BitonalModel::blackWhite()),
                  BitonalModel::whiteBlack()));
  ImagePixel color(DataModelAttributes::PixelBitonal);
  dynamic_cast<ImageFilter&>(*rows).convertColor(color);
  EXPECT_EQ(color.value[0], 1);
}

}  // namespace
