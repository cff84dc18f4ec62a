/*
 * Reads random regions of an image in eight orientations through a RowComposer and expects the
 * bytes that PlainRows reads from the same random pixels. The test parameter, 0 to 5, is the pixel
 * size. Tiled images are read again under several memory limits, static images from a buffer with
 * spare bytes between its rows. The last test takes only some rows and skips the others, so the
 * composer has to keep its place without delivering.
 */
#include "core/image/rows/RowComposer.h"

#include <gtest/gtest.h>

#include <random>

#include "core/image/StaticImage.h"
#include "core/image/TiledImage.h"
#include "tests/core/image/PlainRows.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::PlainRows;

namespace {

// The maximum of a box belongs to it, hence the + 1: from 0 to 299 makes 300. The size goes in as
// the box has it in the image, before any turn, and the result belongs to the caller.
std::unique_ptr<RowProviderInterface> compose(ImageRep const& image,
                                              BoundingBox const& box, int orientation) {
  Size const size(box.maximum.x - box.minimum.x + 1, box.maximum.y - box.minimum.y + 1);
  return std::unique_ptr<RowProviderInterface>(RowComposer::construct(
      &image, size, box.minimum, static_cast<Orientation>(orientation)));
}

class RowComposers : public testsupport::SessionTest,
                     public testing::WithParamInterface<int> {
 protected:
  // The second corner is picked from the first one onwards, so a box lies inside the image and
  // holds at least one pixel.
  BoundingBox randomBox(Size size) {
    auto const pick = [this](int first, int last) {
      return std::uniform_int_distribution<int>(first, last)(random_);
    };
    int const x = pick(0, size.width - 1), y = pick(0, size.height - 1);
    return {{x, y}, {pick(x, size.width - 1), pick(y, size.height - 1)}};
  }

  // Has to stay above model_, which is initialized from it.
  DataModel::BitsPerPixel const bits_ = static_cast<DataModel::BitsPerPixel>(GetParam());
  DataModel const model_{DataModel::DataUnsigned, bits_, DataModel::bitsPerPixel(bits_)};
  // A fixed seed, so that a failing box comes back on the next run.
  std::mt19937 random_{1};
};

}  // namespace

// Memory for one tile, for some, and for all of a strip.
TEST_P(RowComposers, DeliverRegionsOfTiledImagesInEveryOrientation) {
  for (int tileSize = DataModel::Tile64; tileSize <= DataModel::Tile1024; ++tileSize) {
    if (!model_.isCompatibleTileSize(static_cast<DataModel::TileSize>(tileSize)))
      continue;
    // The enum value is the shift. With 1 the edge is 128 and the image below is 293 x 201: three
    // tiles across and two down, the outer ones only partly filled.
    int const edge = 64 << tileSize;
    PlainRows const expected =
        PlainRows::random({edge * 2 + 37, edge + edge / 2 + 9}, bits_, tileSize);
    // The limit counts kilobytes. The round before left one measured by its own tiles, so it is
    // raised again before the next image is built.
    session_.setTileMemoryLimit(65536);
    TiledImage image;
    image.construct(expected.provider(model_).release(), 0,
                    static_cast<DataModel::TileSize>(tileSize));
    int const tileKilobytes = image.bytesPerTile() / 1024;
    for (int tiles : {1, 2, 6}) {
      session_.setTileMemoryLimit(tiles * tileKilobytes);
      for (int orientation = 0; orientation < 8; ++orientation) {
        BoundingBox const box = randomBox(expected.size);
        EXPECT_EQ(collectRows(compose(image, box, orientation)),
                  expected.read(box, static_cast<Orientation>(orientation)).rows)
            << "tiles of " << edge << ", memory for " << tiles << ", orientation "
            << orientation << ", from " << box.minimum.x << ", " << box.minimum.y
            << " to " << box.maximum.x << ", " << box.maximum.y;
      }
    }
  }
}

TEST_P(RowComposers, DeliverRegionsOfStaticImagesInEveryOrientation) {
  PlainRows expected = PlainRows::random({203, 150}, bits_, 3);
  // Rows that end where no pixel does, in a buffer that ends with the last one.
  int const bytesPerRow = (203 * DataModel::bitsPerPixel(bits_) + 7) / 8 + 3;
  std::vector<std::uint8_t> buffer(static_cast<std::size_t>(bytesPerRow) * 150);
  // Only the bytes with pixels are copied. With one bit per pixel these are (203 + 7) / 8 = 26 of
  // 29, and the 3 spare ones stay zero.
  for (int y = 0; y < 150; ++y)
    std::memcpy(buffer.data() + static_cast<std::size_t>(y) * bytesPerRow,
                expected.at({0, y}), bytesPerRow - 3);
  StaticImage image;
  image.construct(buffer.data(), static_cast<int>(buffer.size()), bytesPerRow, {203, 150},
                  &model_);
  for (int orientation = 0; orientation < 8; ++orientation) {
    BoundingBox const box = randomBox(expected.size);
    EXPECT_EQ(collectRows(compose(image, box, orientation)),
              expected.read(box, static_cast<Orientation>(orientation)).rows)
        << orientation;
  }
}

INSTANTIATE_TEST_SUITE_P(PixelSizes, RowComposers, testing::Range(0, 6));

class SkippedRows : public testsupport::SessionTest {};

TEST_F(SkippedRows, AreLeftOut) {
  DataModel const model(DataModel::DataUnsigned, DataModel::Bits8, 8);
  PlainRows const expected = PlainRows::random({300, 300}, DataModel::Bits8, 5);
  TiledImage image;
  image.construct(expected.provider(model).release(), 0, DataModel::Tile128);
  for (int orientation : {0, 2, 4, 5}) {
    BoundingBox const all({0, 0}, {299, 299});
    PlainRows const rows = expected.read(all, static_cast<Orientation>(orientation));
    auto const composer = compose(image, all, orientation);
    DataBuffer row(composer->bytesPerRow());
    // Counts skipped rows too, so i is the row's place in the whole region. Of 300 rows only 149
    // and 299 are fetched and compared; the loop ends only if a skip lowers rowsRemaining() as
    // well.
    for (int i = 0; composer->rowsRemaining() > 0; ++i) {
      if (i % 150 != 149) {
        dynamic_cast<RowComposer&>(*composer).skipNextRow();
        continue;
      }
      composer->getNextRow(row);
      EXPECT_EQ(std::memcmp(row.dataPtr(), rows.at({0, i}), rows.bytesPerRow), 0) << i;
    }
  }
}
