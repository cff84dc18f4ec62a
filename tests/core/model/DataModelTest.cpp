/*
 * Checks the rules of DataModel that image memory is laid out by: row lengths padded to 8 bytes,
 * widths too large for an int refused, and tile sizes that suit the pixel size. Copying is tested
 * too: clone() gives an equal model, assignment throws.
 */
#include "core/model/DataModel.h"

#include <gtest/gtest.h>

#include "tests/support/Thrown.h"

using namespace Orvi;

namespace {

using Attributes = DataModelAttributes;

struct RowCase {
  char const* name;
  int width;
  Attributes::BitsPerPixel bitsPerPixel;
  int bytes;
};

class BytesPerRow : public testing::TestWithParam<RowCase> {};

// Bits are rounded up to bytes and these to a multiple of 8: 65 single bits need 9 bytes and get
// 16.
TEST_P(BytesPerRow, ArePaddedToEight) {
  RowCase const& row = GetParam();
  EXPECT_EQ(DataModel::bytesPerRow(row.width, row.bitsPerPixel), row.bytes);
}

INSTANTIATE_TEST_SUITE_P(
    Sizes, BytesPerRow,
    testing::Values(RowCase{"OneBit", 1, Attributes::Bits1, 8},
                    RowCase{"FullWord", 64, Attributes::Bits1, 8},
                    RowCase{"BitOfTheNextWord", 65, Attributes::Bits1, 16},
                    RowCase{"Shorts", 3, Attributes::Bits16, 8},
                    RowCase{"LongPixels", 3, Attributes::Bits128, 48},
                    RowCase{"Nothing", 0, Attributes::Bits32, 0},
                    RowCase{"Widest", 2147483584, Attributes::Bits8, 2147483584}),
    [](auto const& info) { return info.param.name; });

TEST(BytesPerRow, OfDamagedWidthsThrow) {
  // In 32 bits this would be 16 bytes.
  EXPECT_TRUE(testsupport::thrownBy(
      [] { DataModel::bytesPerRow(268435457, Attributes::Bits128); }));
  // Fits by itself, but padded it would be 2147483648, one more than an int can hold.
  EXPECT_TRUE(testsupport::thrownBy(
      [] { DataModel::bytesPerRow(2147483647, Attributes::Bits8); }));
}

TEST(DataModelTiles, FitThePixelSize) {
  struct {
    Attributes::BitsPerPixel bits;
    DataModel::TileSize standard, smallest, largest;
  } const cases[] = {
      {Attributes::Bits1, DataModel::Tile512, DataModel::Tile512, DataModel::Tile1024},
      {Attributes::Bits8, DataModel::Tile256, DataModel::Tile128, DataModel::Tile1024},
      {Attributes::Bits64, DataModel::Tile128, DataModel::Tile64, DataModel::Tile256}};
  for (auto const& test : cases) {
    DataModel const model(Attributes::DataUnsigned, test.bits, 1);
    EXPECT_EQ(model.defaultTileSize(), test.standard);
    // Relies on the enum listing sizes in ascending order. It runs on past Tile1024, so the
    // automatic values must be refused as well.
    for (int tile = DataModel::Tile64; tile <= DataModel::TileAutomaticAlternate; ++tile)
      EXPECT_EQ(model.isCompatibleTileSize(DataModel::TileSize(tile)),
                tile >= test.smallest && tile <= test.largest);
  }
}

TEST(DataModelCopies, AreClonesOnly) {
  DataModel model(Attributes::DataSigned, Attributes::Bits16, 12);
  // Throws even when a model is assigned to itself, and leaves it usable for the clone below.
  EXPECT_TRUE(testsupport::thrownBy([&] { model = model; }));
  std::unique_ptr<DataModel> const clone(model.clone());
  EXPECT_TRUE(*clone == model);
  EXPECT_EQ(clone->dataType(), Attributes::DataSigned);
  // Differs in the last number only, so that has to count in the comparison.
  EXPECT_TRUE(*clone != DataModel(Attributes::DataSigned, Attributes::Bits16, 16));
}

}  // namespace
