/*
 * Checks how a context reads and writes an image's pixels through a few tiles held in memory.
 * Changes to an image's own tiles reach other contexts once they are stored: by a flush, when the
 * context is destroyed, or when another one is opened on the image. One long random run compares a
 * context with a plain byte array. The other tests settle single rules: bounds, access, tiles
 * handed out, several contexts on one image, and what happens when the image or the room for its
 * pages is gone.
 */
#include "core/image/ImageContext.h"

#include <memory>
#include <random>

#include "core/image/CellRequestor.h"
#include "core/image/Image.h"
#include "core/image/ImageContextException.h"
#include "core/image/Internal.h"
#include "core/image/TiledImage.h"
#include "tests/core/blit/PlainPixels.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using plain::Bytes;
using Failure = ImageContextException::ExceptionType;

namespace {

template <typename Call>
int failureOf(Call call) {
  return testsupport::typeThrownBy<ImageContextException>(call);
}

DataModel dataOf(plain::Bits bits) {
  return DataModel(DataModelAttributes::DataUnsigned, bits, plain::bitCounts[bits]);
}

ImagePixel pixelOf(plain::Bits bits, plain::Value const& value) {
  ImagePixel pixel(static_cast<DataModelAttributes::PixelType>(bits));
  std::copy(value.begin(), value.end(), pixel.value);
  return pixel;
}

/// The smallest tiles that the pixels can have.
DataModel::TileSize tileFor(DataModel const& model) {
  // The loop has no upper end, so it relies on each model accepting one of the sizes.
  int tile = DataModel::Tile64;
  while (!model.isCompatibleTileSize(static_cast<DataModel::TileSize>(tile))) ++tile;
  return static_cast<DataModel::TileSize>(tile);
}

std::unique_ptr<ImageContext> contextOf(
    Image& image, int tiles = 2, ImageContext::Access access = ImageContext::ReadWrite) {
  return std::unique_ptr<ImageContext>(image.createContext(access, tiles));
}

class ImageContextTest : public testsupport::SessionTest {};

/// An image of 8-bit data, black.
class GreyContextTest : public ImageContextTest {
 protected:
  DataModel const model_ = dataOf(plain::Bits::Bits8);
  Image image_{Size(400, 300), &model_, ImagePixel(DataModelAttributes::PixelData8),
               DataModel::Tile128};
};

// Makes the same random edits through a context and in an array. With tiles of 64 the image is 160
// x 131 and the region runs from (25, 32) to (152, 115), so it touches 3 x 2 tiles and stays
// inside the image.
void editsLikeAnArray(plain::Bits bits, bool clientPixels) {
  DataModel const model = dataOf(bits);
  int const edge = 64 << tileFor(model);
  int const width = edge * 5 / 2, height = edge * 2 + 3;
  Size const size(edge * 2, edge + 20);
  Offset const first(edge / 2 - 7, edge / 2);
  int const bitCount = plain::bitCounts[bits];
  // A row that ends within a word, in a client's wider picture.
  int const stride = (width * bitCount + 7) / 8 + 3;
  std::mt19937 random(1);
  Bytes expected(stride * height);
  Bytes pixels = expected;
  Image image =
      clientPixels
          ? Image(pixels.data(), pixels.size(), stride, Size(width, height), &model)
          : Image(Size(width, height), &model, pixelOf(bits, {}), tileFor(model));

  auto const rowOf = [&](int y) {
    return Bytes(expected.begin() + y * stride, expected.begin() + (y + 1) * stride);
  };

  // Room for 1 to 6 tiles. With fewer than the region touches, changed tiles are pushed out and
  // read again between flushes.
  std::unique_ptr<ImageContext> context(
      image.createContext(ImageContext::ReadWrite, size, first, 1 + bits));
  for (int round = 0; round < 20000; ++round) {
    int const x = first.x + random() % size.width;
    int const y = first.y + random() % size.height;
    // A run ends at the region's last column at the latest: at that column the remainder is by 1
    // and the count is 1.
    int const count = 1 + random() % (first.x + size.width - x);
    Bytes row = rowOf(y);
    Bytes run = plain::randomRow(bits, count, random);
    auto const value = plain::get(bits, run, 0);
    switch (random() % 6) {
      case 0:
        context->putPixel(x, y, pixelOf(bits, value));
        plain::put(bits, row, x, value);
        break;
      case 1:
        context->putRow(y, x, count, run.data());
        for (int i = 0; i < count; ++i)
          plain::put(bits, row, x + i, plain::get(bits, run, i));
        break;
      case 2:
        context->setRow(y, x, count, pixelOf(bits, value));
        for (int i = 0; i < count; ++i) plain::put(bits, row, x + i, value);
        break;
      case 3:
        context->getRow(y, x, count, run.data());
        for (int i = 0; i < count; ++i)
          ASSERT_EQ(plain::get(bits, run, i), plain::get(bits, row, x + i)) << round;
        break;
      case 4:
        ASSERT_EQ(context->getPixel(x, y), pixelOf(bits, plain::get(bits, row, x)))
            << round;
        break;
      default:
        if (random() % 50 == 0) context->flush();
    }
    std::copy(row.begin(), row.end(), expected.begin() + y * stride);
  }
  // There is no flush here, so the destructor has to store what is left before the pixels are
  // compared.
  context.reset();

  if (clientPixels) {
    EXPECT_EQ(pixels, expected);
    return;
  }
  context = contextOf(image);
  for (int y = 0; y < height; ++y) {
    Bytes row(stride);
    context->getRow(y, 0, width, row.data());
    ASSERT_EQ(row, rowOf(y)) << y;
  }
}

TEST_F(ImageContextTest, EditsLikeAnArray) {
  for (int bits = 0; bits < 6; ++bits)
    for (bool clientPixels : {false, true}) {
      SCOPED_TRACE(testing::Message()
                   << plain::bitCounts[bits] << " bits" << clientPixels);
      editsLikeAnArray(static_cast<plain::Bits>(bits), clientPixels);
    }
}

// Coordinates count cells of the given width, and a cell's lowest byte lies first. Cell 9 of 64
// bits starts at byte 72, so 16-bit cell 37 holds bytes 74 and 75 (3 and 4), and 32-bit cell 19
// holds bytes 76 to 79 (5 to 8).
TEST_F(GreyContextTest, ReadsAndWritesCellsOfOtherSizes) {
  auto const context = contextOf(image_);
  context->put64(9, 3, 0x0807060504030201);
  EXPECT_EQ(context->get8(72, 3), 1);
  EXPECT_EQ(context->get16(37, 3), 0x0403);
  EXPECT_EQ(context->get32(19, 3), 0x08070605u);
  // Only the lowest bit of 5 counts. Bit 576 is the highest of byte 72, so 0x01 becomes 0x81.
  context->put1(72 * 8, 3, 5);
  EXPECT_EQ(context->get8(72, 3), 0x81);
  EXPECT_EQ(context->get1(72 * 8, 3), 1);
  context->put128(0, 0, {1, 2});
  EXPECT_EQ(context->get8(8, 0), 2);
  context->flush();

  // Four pixels a cell; the second one ends behind the region.
  std::unique_ptr<ImageContext> const narrow(
      image_.createContext(ImageContext::ReadOnly, Size(4, 1), Offset(2, 0), 1));
  // Cell 0 covers columns 0 to 3 and can be read although the region starts at 2. Cell 1 covers 4
  // to 7, but the region ends at 5.
  EXPECT_EQ(narrow->get32(0, 0), 1u);
  EXPECT_EQ(failureOf([&] { narrow->get32(1, 0); }), Failure::OutOfBounds);
}

/// A picture of 5 x 2 pixels in the rows of a wider one.
TEST_F(ImageContextTest, LeavesTheNeighboursOfAClientsPixels) {
  Bytes pixels(14, 9);
  DataModel const model = dataOf(plain::Bits::Bits8);
  Image image(pixels.data(), 14, 7, Size(5, 2), &model);
  auto const context = contextOf(image);
  // The cell covers columns 4 to 7. Only column 4 is in the image, and the other three bytes come
  // back as 0.
  EXPECT_EQ(context->get32(1, 1), 9u);
  // Just the 1 for column 4 is stored here, and the first five bytes of the next cell; the 9s
  // behind the rows stay. No flush is needed, as the context works in the client's memory.
  context->put32(1, 0, 0x04030201);
  context->put128(0, 1, {~0ull, ~0ull});
  EXPECT_EQ(pixels, (Bytes{9, 9, 9, 9, 1, 9, 9, 255, 255, 255, 255, 255, 9, 9}));
  unsigned char* tile = nullptr;
  // Even for place (3, 3), far outside 5 x 2 pixels, the answer is the client's own first pixel.
  EXPECT_TRUE(context->getTile(3, 3, tile));
  EXPECT_EQ(tile, pixels.data());
}

// The region has columns and rows 20 to 29, counted in the image. With ReturnColor, reads outside
// give the colour and putRow cuts its run, while put8 and setRow still throw.
TEST_F(GreyContextTest, HasAColourOrAnErrorOutside) {
  std::unique_ptr<ImageContext> const context(
      image_.createContext(ImageContext::ReadWrite, Size(10, 10), Offset(20, 20), 1));
  Bytes row{1, 2, 3, 4};
  EXPECT_EQ(failureOf([&] { context->get8(19, 20); }), Failure::OutOfBounds);
  EXPECT_EQ(failureOf([&] { context->getRow(20, 27, 4, row.data()); }),
            Failure::OutOfBounds);
  EXPECT_EQ(failureOf([&] { context->putRow(20, 27, 4, row.data()); }),
            Failure::OutOfBounds);
  EXPECT_EQ(context->get8(29, 29), 0);
  // No pixels from behind the last column are nothing.
  context->getRow(20, 30, 0, row.data());
  context->putRow(20, 30, 0, row.data());
  context->setRow(20, 30, 0, ImagePixel(DataModelAttributes::PixelData8));

  context->setOutOfBoundsBehavior(ImageContext::ReturnColor);
  EXPECT_EQ(context->get8(30, 20), 0);
  ImagePixel color(DataModelAttributes::PixelData8);
  color.value[0] = 77;
  context->setOutOfBoundsColor(color);
  EXPECT_EQ(context->get8(30, 20), 77);
  EXPECT_EQ(context->getPixel(20, 19), color);

  // Only the part inside is written, and only whole runs inside are read.
  context->putRow(20, 27, 4, row.data());
  // The run above leaves 1, 2, 3 in columns 27 to 29 and drops the 4. This one starts two columns
  // early, so column 20 gets the 3. The next two lie wholly outside and must not throw.
  context->putRow(21, 18, 4, row.data());
  context->putRow(19, 20, 4, row.data());
  context->putRow(22, 12, 4, row.data());
  EXPECT_EQ(context->get8(29, 20), 3);
  EXPECT_EQ(context->get8(20, 21), 3);
  // One column too many turns the whole run into the colour, though columns 27 to 29 hold 1 to 3.
  context->getRow(20, 27, 4, row.data());
  EXPECT_EQ(row, Bytes(4, 77));

  EXPECT_EQ(failureOf([&] { context->put8(30, 20, 1); }), Failure::OutOfBounds);
  EXPECT_EQ(failureOf([&] { context->setRow(20, 27, 4, color); }), Failure::OutOfBounds);
}

TEST_F(GreyContextTest, WritesOnlyWhenOpenedForIt) {
  auto const context = contextOf(image_, 1, ImageContext::ReadOnly);
  ImagePixel const pixel(DataModelAttributes::PixelData8);
  unsigned char byte = 1;
  unsigned char* tile;
  EXPECT_EQ(failureOf([&] { context->put8(0, 0, 1); }), Failure::ReadOnlyContext);
  // The place is checked before the access, so a bad column is OutOfBounds even in a read-only
  // context.
  EXPECT_EQ(failureOf([&] { context->put8(-1, 0, 1); }), Failure::OutOfBounds);
  EXPECT_EQ(failureOf([&] { context->putPixel(0, 0, pixel); }), Failure::ReadOnlyContext);
  EXPECT_EQ(failureOf([&] { context->putRow(0, 0, 1, &byte); }),
            Failure::ReadOnlyContext);
  EXPECT_EQ(failureOf([&] { context->setRow(0, 0, 1, pixel); }),
            Failure::ReadOnlyContext);
  // With no tile out there is nothing to put back, which counts as success. Once one is out,
  // putting it back is a write and is refused.
  EXPECT_TRUE(context->putTile());
  context->getTile(0, 0, tile);
  EXPECT_EQ(failureOf([&] { context->putTile(); }), Failure::ReadOnlyContext);
}

// Tiles are named by row, then column: (1, 2) starts at x = 256, y = 128. A context can have one
// tile out at a time.
TEST_F(GreyContextTest, HandsOutTiles) {
  auto const context = contextOf(image_);
  auto const other = contextOf(image_);
  unsigned char* tile = nullptr;
  ImagePixel color(DataModelAttributes::PixelData8);
  color.value[0] = 5;
  context->setOutOfBoundsColor(color);
  EXPECT_FALSE(context->tileHasData(1, 2));
  ASSERT_TRUE(context->getTile(1, 2, tile));
  // A tile without data is filled with the out-of-bounds colour, here 5, and not with the image's
  // black.
  EXPECT_EQ(Bytes(tile, tile + 16384), Bytes(16384, 5));
  EXPECT_EQ(failureOf([&] { context->getTile(0, 0, tile); }),
            Failure::TileAlreadyAllocated);

  // Changes to the same tile can be stored while it is out; the tile put back wins.
  context->put8(258, 130, 8);
  context->flush();
  EXPECT_EQ(other->get8(258, 130), 8);
  // This is pixel (259, 130). The tile in hand was filled before the 8 was stored, so putting it
  // back also returns (258, 130) to 5.
  tile[2 * 128 + 3] = 9;
  EXPECT_TRUE(context->putTile());
  EXPECT_EQ(other->get8(259, 130), 9);
  EXPECT_EQ(context->get8(258, 130), 5);
  EXPECT_TRUE(context->tileHasData(1, 2));

  context->getTile(1, 2, tile);
  tile[0] = 1;
  // Releasing drops what was done to the tile, so the 1 is not stored.
  context->releaseTile();
  EXPECT_EQ(context->get8(256, 128), 5);
  EXPECT_EQ(failureOf([&] { context->getTile(3, 0, tile); }), Failure::OutOfBounds);
  EXPECT_FALSE(context->tileHasData(3, 0));
}

TEST_F(GreyContextTest, SeesWhatOthersWroteUnlessItWroteItself) {
  auto const one = contextOf(image_);
  auto const two = contextOf(image_);
  EXPECT_EQ(one->get8(5, 5), 0);
  two->put8(5, 5, 1);
  EXPECT_EQ(one->get8(5, 5), 0);
  two->flush();
  EXPECT_EQ(one->get8(5, 5), 1);

  // Both contexts now change the same tile. One that has changed a tile keeps its own copy and
  // doesn't see the 3; its flush then stores the whole tile, and the 3 is lost. The last to store
  // wins, by tile and not by pixel.
  one->put8(6, 5, 2);
  two->put8(5, 5, 3);
  two->flush();
  EXPECT_EQ(one->get8(5, 5), 1);
  one->flush();
  EXPECT_EQ(two->get8(5, 5), 1);
  EXPECT_EQ(two->get8(6, 5), 2);
}

TEST_F(GreyContextTest, StartsWithWhatOpenOnesHavePainted) {
  auto const brush = contextOf(image_);
  brush->put8(5, 5, 1);
  // Opening a context stores what the brush has changed, so the pen starts with the 1. The brush
  // then has no changes of its own, which is why it can read the 2 that the pen stores when it
  // goes.
  auto pen = contextOf(image_);
  EXPECT_EQ(pen->get8(5, 5), 1);
  pen->put8(6, 5, 2);
  pen.reset();
  EXPECT_EQ(brush->get8(6, 5), 2);
  EXPECT_EQ(brush->get8(5, 5), 1);
}

TEST_F(GreyContextTest, TheImageHasOneOfItsOwn) {
  auto& image = dynamic_cast<TiledImage&>(*Internal::getRep(&image_));
  ImageContext* const own = image.getDefaultCxt();
  ASSERT_NE(own, nullptr);
  EXPECT_EQ(image.getDefaultCxt(), own);
  EXPECT_EQ(own->get8(399, 299), 0);
  auto const other = contextOf(image_);
  other->put8(399, 299, 5);
  other->flush();
  EXPECT_EQ(own->get8(399, 299), 5);
  session_.forceAllImagesToReleaseDefaultContexts();
  EXPECT_EQ(image.getDefaultCxt()->get8(399, 299), 5);
}

// Compares the squares copied around a centre with the rows written before. Edges from 2 to 10 are
// possible; 1 and 11 give a null pointer.
TEST_F(ImageContextTest, ReadsSquares) {
  std::mt19937 random(2);
  for (int index = 0; index < 6; ++index) {
    auto const bits = static_cast<plain::Bits>(index);
    DataModel const model = dataOf(bits);
    Image image(Size(150, 70), &model, pixelOf(bits, {}), tileFor(model));
    auto const context = contextOf(image, 4);
    std::vector<Bytes> rows;
    for (int y = 0; y < 70; ++y) {
      rows.push_back(plain::randomRow(bits, 150, random));
      context->putRow(y, 0, 150, rows[y].data());
    }
    context->setOutOfBoundsBehavior(ImageContext::ReturnColor);
    ImagePixel outside(DataModelAttributes::PixelData128);
    for (auto& byte : outside.value) byte = 1;
    context->setOutOfBoundsColor(outside);

    EXPECT_EQ(context->constructCellRequestor(1), nullptr);
    EXPECT_EQ(context->constructCellRequestor(11), nullptr);
    for (int edge = 2; edge <= 10; ++edge) {
      std::unique_ptr<CellRequestor> const cells(context->constructCellRequestor(edge));
      EXPECT_EQ(cells->cellSize(), Size(edge, edge));
      EXPECT_EQ(cells->cellBytes(), edge * edge * plain::bitCounts[bits]);
      int const bytes = std::max(plain::bitCounts[bits] / 8, 1);
      // The first and last centre are corners of the image and need the outside colour. At (64,
      // 64) four tiles meet if their edge is 64.
      for (Offset centre :
           {Offset(0, 0), Offset(64, 64), Offset(128, 20), Offset(149, 69)}) {
        // One byte more than the cell needs, to notice a write behind its end.
        Bytes cell(edge * edge * bytes + 1, 99);
        EXPECT_TRUE(cells->getCellAt(centre, cell.data()));
        EXPECT_EQ(cell.back(), 99);
        for (int i = 0; i < edge * edge; ++i) {
          // An odd edge has the centre in the middle: 3 covers -1 to +1. An even one reaches
          // further right and down: 4 covers -1 to +2.
          int const half = edge / 2;
          int const x = centre.x - half + (edge % 2 == 0) + i % edge;
          int const y = centre.y - half + (edge % 2 == 0) + i / edge;
          bool const inside = x >= 0 && x < 150 && y >= 0 && y < 70;
          plain::Value expected{};
          if (inside)
            expected = plain::get(bits, rows[y], x);
          else
            std::fill_n(expected.begin(), bytes, 1);
          plain::Value value{};
          std::copy_n(cell.begin() + i * bytes, bytes, value.begin());
          ASSERT_EQ(value, expected) << plain::bitCounts[bits] << " bits, edge " << edge
                                     << " at " << x << ", " << y;
        }
      }
    }
  }
}

TEST_F(ImageContextTest, IsEmptyWithoutItsImage) {
  DataModel const model = dataOf(plain::Bits::Bits8);
  auto image = std::make_unique<Image>(Size(100, 100), &model,
                                       ImagePixel(DataModelAttributes::PixelData8),
                                       DataModel::Tile128);
  auto const context = contextOf(*image);
  context->setOutOfBoundsBehavior(ImageContext::ReturnColor);
  context->put8(5, 5, 1);
  unsigned char* tile;
  // The tile is still out when the image goes. From then on calls throw OutOfBounds in spite of
  // ReturnColor, and getTile does so rather than complain of the tile.
  context->getTile(0, 0, tile);
  image.reset();
  EXPECT_EQ(failureOf([&] { context->get8(5, 5); }), Failure::OutOfBounds);
  EXPECT_EQ(failureOf([&] { context->put8(5, 5, 1); }), Failure::OutOfBounds);
  EXPECT_EQ(failureOf([&] { context->getTile(0, 0, tile); }), Failure::OutOfBounds);
  context->flush();
}

/// A page file for 16 tiles, no memory beside it.
class FullDiskContextTest : public testsupport::SessionTest {
 protected:
  // 16 tiles of 128 x 128 pixels, one byte each.
  FullDiskContextTest() : SessionTest(16 * 128 * 128, 0) {}
};

TEST_F(FullDiskContextTest, KeepsItsChangesUntilTheyAreStored) {
  DataModel const model = dataOf(plain::Bits::Bits8);
  ImagePixel const black(DataModelAttributes::PixelData8);
  auto const makeImage = [&] {
    return std::make_unique<Image>(Size(128 * 4, 128 * 4), &model, black,
                                   DataModel::Tile128);
  };
  auto other = makeImage();
  {
    auto const context = contextOf(*other, 1);
    // One changed pixel in each of the 4 x 4 tiles (i = 5 is at (128, 128)) makes them fill the
    // page file.
    for (int i = 0; i < 16; ++i) context->put8(i % 4 * 128, i / 4 * 128, 1);
  }
  auto image = makeImage();
  auto const context = contextOf(*image, 2);
  // Both changed tiles fit into the context. A third needs the place of one of them, which can't
  // be stored, so the read throws, as the flush does. Neither may lose the changes.
  context->put8(0, 0, 7);
  context->put8(128, 0, 8);
  EXPECT_NE(testsupport::thrownBy([&] { context->get8(256, 0); }), nullptr);
  EXPECT_NE(testsupport::thrownBy([&] { context->flush(); }), nullptr);
  EXPECT_EQ(context->get8(0, 0), 7);
  EXPECT_EQ(context->get8(128, 0), 8);

  // This frees the pages of the other image, so the flush that failed before now succeeds.
  other.reset();
  context->flush();
  auto const after = contextOf(*image, 2);
  EXPECT_EQ(after->get8(0, 0), 7);
  EXPECT_EQ(after->get8(128, 0), 8);
}

}  // namespace
