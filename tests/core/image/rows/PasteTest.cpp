/*
 * Pastes rows into tiled images and compares the result with PlainRows given the same paste. The
 * local paste() clips the input to the image and hands the rest to a decomposer. The tests vary
 * depth, tile size, orientation and memory, then turn to transparent keys and spans, an image
 * pasted into itself, and progress reports, whose answer can end a paste early.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/image/rows/InputClipFilter.h"
#include "core/image/rows/TiledImageDecomposer.h"
#include "core/image/TiledImage.h"
#include "core/session/ProgressCallbackInterface.h"
#include "tests/core/image/PlainRows.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::MemoryRows;
using testsupport::PlainRows;

namespace {

std::vector<std::uint8_t> pixelsOf(TiledImage const& image) {
  return collectRows(
      std::unique_ptr<RowProviderInterface>(image.read(image.size(), {0, 0}, 0)));
}

/// What the image operations do around a decomposer.
void paste(TiledImage& image, std::unique_ptr<RowProviderInterface> input, Offset offset,
           int orientation, bool transparent = false,
           ImagePixel key = DataModel::PixelData1) {
  auto const oriented = static_cast<Orientation>(orientation);
  // clipped() takes over the input. It can return null, and then there is no job to do.
  if (auto* const rest =
          InputClipFilter::clipped(input.release(), image.size(), oriented, offset))
    TiledImageDecomposer::construct(&image, rest, offset, oriented, transparent, key)
        ->doJob();
}

class Paste : public testsupport::SessionTest, public testing::WithParamInterface<int> {
 protected:
  int pick(int first, int last) {
    return std::uniform_int_distribution<int>(first, last)(random_);
  }

  DataModel::BitsPerPixel const bits_ = static_cast<DataModel::BitsPerPixel>(GetParam());
  DataModel const model_{DataModel::DataUnsigned, bits_, DataModel::bitsPerPixel(bits_)};
  std::mt19937 random_{2};
};

}  // namespace

TEST_P(Paste, StoresRowsInEveryOrientationAndKeepsTheRest) {
  for (int tileSize = DataModel::Tile64; tileSize <= model_.defaultTileSize();
       ++tileSize) {
    if (!model_.isCompatibleTileSize(static_cast<DataModel::TileSize>(tileSize)))
      continue;
    int const edge = 64 << tileSize;
    // With an edge of 64 this is 165 x 105, or 3 x 2 tiles, the last in each direction only partly
    // used.
    Size const size(edge * 2 + 37, edge + edge / 2 + 9);
    PlainRows const before = PlainRows::random(size, bits_, tileSize);
    TiledImage source;
    session_.setTileMemoryLimit(65536);
    source.construct(before.provider(model_).release(), 0,
                     static_cast<DataModel::TileSize>(tileSize));
    for (int tiles : {1, 2, 6})
      for (int orientation = 0; orientation < 8; ++orientation) {
        // The limit counts units of 1024 bytes. One tile is less than a row of three; six are the
        // whole image.
        session_.setTileMemoryLimit(tiles * source.bytesPerTile() / 1024);
        PlainRows expected = before;
        TiledImage image;
        image.construct(&source);
        // Partly outside, on any side; now and then all of the image is covered.
        Size const inputSize(pick(1, size.width * 3 / 2), pick(1, size.width * 3 / 2));
        // An input 100 wide, in an image 165 wide, gets an x between -50 and 82.
        Offset const offset(pick(-inputSize.width / 2, size.width / 2),
                            pick(-inputSize.height / 2, size.height / 2));
        PlainRows const input = PlainRows::random(inputSize, bits_, 99);
        expected.paste(input, offset, static_cast<Orientation>(orientation));
        paste(image, input.provider(model_), offset, orientation);
        EXPECT_EQ(pixelsOf(image), expected.rows)
            << "tiles of " << edge << ", memory for " << tiles << ", orientation "
            << orientation << ", " << inputSize.width << " x " << inputSize.height
            << " at " << offset.x << ", " << offset.y;
      }
    EXPECT_EQ(pixelsOf(source), before.rows);
  }
  EXPECT_EQ(MemoryRows::alive(), 0);
}

TEST_P(Paste, LeavesOutTransparentPixelsAndThoseOutsideSpans) {
  auto const tileSize = model_.defaultTileSize();
  int const edge = 64 << tileSize;
  Size const size(edge * 2 - 5, edge + 9);
  PlainRows const before = PlainRows::random(size, bits_, 1);
  for (int orientation = 0; orientation < 8; ++orientation) {
    PlainRows input = PlainRows::random({edge + edge / 3, edge + 3}, bits_, 2);
    PlainRows expected = before;
    TiledImage image;
    image.construct(before.provider(model_).release(), 0, tileSize);
    ImagePixel key(static_cast<DataModel::PixelType>(bits_));
    // The key is the colour of pixel (5, 5). Pixels of 1 bit have no byte to copy; there the zeros
    // are left out instead.
    if (bits_ != DataModel::Bits1)
      std::memcpy(key.value, input.at({5, 5}), DataModel::bitsPerPixel(bits_) / 8);
    // Puts the key on the diagonal, so that many rows contain it. This must come before provider()
    // makes the rows.
    for (int i = 0; i < edge; ++i) input.copy({i, i}, input, {5, 5});
    auto rows = input.provider(model_);
    // Pairs of start and length: columns 3 to 12, and edge columns from 20 on. What lies before,
    // between and behind them must not be drawn.
    rows->withSpans({{3, 10}, {20, edge}});
    auto const drawn = [&](Offset at) {
      bool const inSpan = (at.x >= 3 && at.x < 13) || (at.x >= 20 && at.x < 20 + edge);
      if (bits_ == DataModel::Bits1) return inSpan && input.bit(at);
      return inSpan && std::memcmp(input.at(at), key.value,
                                   DataModel::bitsPerPixel(bits_) / 8) != 0;
    };
    expected.paste(input, {-7, 4}, static_cast<Orientation>(orientation), drawn);
    paste(image, std::move(rows), {-7, 4}, orientation, true, key);
    EXPECT_EQ(pixelsOf(image), expected.rows) << orientation;
  }
}

// Range() leaves out its end, so the values 0 to 5 are cast to the depths.
INSTANTIATE_TEST_SUITE_P(PixelSizes, Paste, testing::Range(0, 6));

class PasteIntoItself : public testsupport::SessionTest {};

// The strips of tiles are larger than what is read and drawn at once otherwise.
TEST_F(PasteIntoItself, MovesRowsDown) {
  DataModel const model(DataModel::DataUnsigned, DataModel::Bits32, 32);
  PlainRows expected = PlainRows::random({2500, 1100}, DataModel::Bits32, 1);
  TiledImage image;
  image.construct(expected.provider(model).release(), 0, DataModel::Tile512);
  expected.paste(PlainRows(expected), {3, 20}, OrientationTopDown);
  // The rows come from the image that is being changed. Row 0 goes to row 20, so the old row 20
  // must be read before it is overwritten.
  image.paste(image.read(image.size(), {0, 0}), {3, 20}, false);
  EXPECT_EQ(pixelsOf(image), expected.rows);
}

namespace {

struct Reports : ProgressCallbackInterface {
  bool onProcessRow(int done, int all) override {
    reports.emplace_back(done, all);
    // False asks for a stop. With stopAt 1 that is the answer to the first report.
    return static_cast<int>(reports.size()) < stopAt;
  }
  int stopAt = 1000;
  std::vector<std::pair<int, int>> reports;
};

class PasteProgress : public testsupport::SessionTest {
 protected:
  void paste(int rows) {
    std::vector<std::uint8_t> const ones(8 * rows, 1);
    image_.construct({8, rows}, &model_, ImagePixel(DataModel::PixelData8),
                     DataModel::Tile128);
    // Registered after the image is made and removed right after the paste, so that no other work
    // is reported.
    session_.registerProgressCallback(&callback_);
    ::paste(image_, std::make_unique<MemoryRows>(Size(8, rows), model_, ones), {0, 0}, 0);
    session_.registerProgressCallback(nullptr);
  }

  DataModel const model_{DataModel::DataUnsigned, DataModel::Bits8, 8};
  Reports callback_;
  TiledImage image_;
};

}  // namespace

TEST_F(PasteProgress, IsReportedEveryHundredth) {
  paste(1000);
  // The first report comes after 10 rows and the others 11 rows apart: 10 + 11 * 90 is 1000, which
  // makes 91.
  EXPECT_EQ(callback_.reports.size(), 91u);
  EXPECT_EQ(callback_.reports[0], std::pair(10, 1000));
  EXPECT_EQ(callback_.reports[1], std::pair(21, 1000));
  EXPECT_EQ(callback_.reports.back(), std::pair(1000, 1000));
}

TEST_F(PasteProgress, StopsWhenToldTo) {
  callback_.stopAt = 1;
  paste(1000);
  EXPECT_EQ(callback_.reports.size(), 1u);
  // The ten rows reported as done, 8 pixels each, stay in the image; the other 990 remain black.
  std::vector<std::uint8_t> expected(8000);
  std::fill_n(expected.begin(), 80, std::uint8_t{1});
  EXPECT_EQ(pixelsOf(image_), expected);
}
