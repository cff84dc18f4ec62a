/*
 * Checks images at their limits: the tile sizes recommended, the arguments refused, the cleanup
 * after failed allocations, and drawing straight into a client's memory. Refusals are compared by
 * the type that the thrown exception carries, with -1 for none. The allocation test repeats one
 * scenario with a later failure each time, and the drawing test keeps a second picture that it
 * changes pixel by pixel.
 */
#include "core/image/Image.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <new>
#include <random>
#include <vector>

#include "core/image/ImageConstructionException.h"
#include "core/image/ImageContext.h"
#include "core/image/StaticImage.h"
#include "core/image/TiledImage.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "tests/core/image/PlainImage.h"
#include "tests/support/FailingAllocator.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using namespace testsupport;

namespace {

DataModel modelOf(DataModel::BitsPerPixel bits) {
  return {DataModel::DataUnsigned, bits, DataModel::bitsPerPixel(bits)};
}

// The expected numbers are enumerators of the tile size, not edges in pixels. Flat images of 2000
// columns differ by pixel size: 8 bits get 1, while 32 bits get 0, a size that the next test shows
// to be refused for 8 bits.
TEST(TileSizes, SuitTheImage) {
  struct {
    DataModel::BitsPerPixel bits;
    Size size;
    int tileSize;
  } const cases[] = {
      {DataModel::Bits8, {100, 1000}, 1},   {DataModel::Bits8, {1500, 1000}, 1},
      {DataModel::Bits8, {10000, 5000}, 4}, {DataModel::Bits8, {2000, 40}, 1},
      {DataModel::Bits32, {2000, 1000}, 1}, {DataModel::Bits32, {2000, 50}, 0},
      {DataModel::Bits128, {200, 200}, 0},
  };
  for (auto const& [bits, size, tileSize] : cases) {
    DataModel const model = modelOf(bits);
    EXPECT_EQ(recommendTileSize(size, &model, false), tileSize)
        << DataModel::bitsPerPixel(bits) << " bits, " << size.width << " x "
        << size.height;
  }
}

class Images : public SessionTest {};

TEST_F(Images, RefuseWhatTheyCannotHold) {
  using Failure = ImageConstructionException;
  DataModel const model = modelOf(DataModel::Bits8);
  auto const blank = [&](Size size, int tileSize,
                         DataModel::PixelType color = DataModel::PixelData8) {
    return typeThrownBy<Failure>([&] {
      Image(size, &model, ImagePixel(color), static_cast<DataModel::TileSize>(tileSize));
    });
  };
  EXPECT_EQ(blank({0, 10}, 5), Failure::InvalidSize);
  EXPECT_EQ(blank({10, 10}, 0), Failure::IncompatibleTileSize);
  EXPECT_EQ(blank({10, 10}, 5, DataModel::PixelData32), Failure::WrongPixelType);
  // With tiles of 128 this width needs 65536 columns of them, one more than 65535.
  EXPECT_EQ(blank({65535 * 128 + 1, 10}, 1), Failure::InvalidSize);
  // Records of its tiles alone would fill the memory.
  EXPECT_EQ(blank({8000000, 8000000}, 1), Failure::InvalidSize);

  std::vector<std::uint8_t> buffer(100 * 20);
  auto const client = [&](void* pixels, int numBytes, int bytesPerRow, Size size) {
    return typeThrownBy<Failure>(
        [&] { Image(pixels, numBytes, bytesPerRow, size, &model); });
  };
  EXPECT_EQ(client(buffer.data(), 2000, 100, {99, 20}), -1);
  // The last pixel would be byte 1999, as 19 x 100 + 99 shows, but the buffer must hold every row
  // in its full length of 100 bytes.
  EXPECT_EQ(client(buffer.data(), 1999, 100, {99, 20}), Failure::NoRoom);
  EXPECT_EQ(client(buffer.data(), 2000, 98, {99, 20}), Failure::RowTooShort);
  EXPECT_EQ(client(nullptr, 2000, 100, {99, 20}), Failure::NoSource);

  Image const pixels(buffer.data(), 2000, 100, {99, 20}, &model);
  Image other;
  // Assignment refuses an image over a client's buffer and leaves its target as it was, while copy
  // construction below accepts the same source.
  EXPECT_EQ(typeThrownBy<Failure>([&] { other = pixels; }), Failure::UnsupportedSource);
  EXPECT_TRUE(other == Image());
  EXPECT_TRUE(readBack(Image(pixels)) == PlainImage({99, 20}, DataModel::Bits8));
}

TEST_F(Images, GiveEverythingBackWhateverAllocationFails) {
  PlainImage const plain({150, 100}, DataModel::Bits32);
  bool failed = true;
  // Each round lets a later allocation fail. The loop ends with the first round that gets through
  // without a failure, so every allocation of the scenario has failed once by then.
  for (int failAt = 1; failed; ++failAt) {
    FailingAllocator allocator(failAt);
    auto* const before = session_.setGeneralAllocator(&allocator);
    try {
      Image const image(plain.provider(), OrientationTurnedLeft, DataModel::Tile64);
      Image copy(image);
      copy.paste(plain.provider(), {-10, 20}, false);
      readBack(copy);
      std::unique_ptr<ImageContext> const context(
          copy.createContext(ImageContext::ReadWrite, 2));
      // The change is still in the context when the block ends, so storing it during destruction
      // is part of what can fail.
      context->put32(70, 70, 1);
    } catch (ORVIException* thrown) {
      delete thrown;
    } catch (std::bad_alloc const&) {
    }
    failed = allocator.hasFailed();
    // The usual allocator returns before the checks, after the objects in the try block are gone.
    // They must have returned their memory to the failing one.
    session_.setGeneralAllocator(before);
    ASSERT_EQ(allocator.live(), 0) << "after failure " << failAt;
    ASSERT_EQ(MemoryRows::alive(), 0) << "after failure " << failAt;
    PagingSystemInterface& pager = *session_.defaultPagingSystem();
    // Number 0 is given when no other group exists, so this finds blocks left in the page file.
    // Deleting the block frees the number for the next round.
    ASSERT_EQ(pager.newGroup(1, 1, 8), 0) << "after failure " << failAt;
    pager.deleteBlock(0, pager.newBlock(0, 0, 0));
  }
}

/// A window in a client's larger picture, whatever the size of its pixels.
class ClientsPixels : public SessionTest, public testing::WithParamInterface<int> {};

TEST_P(ClientsPixels, AreDrawnAndTheirNeighboursSpared) {
  auto const bits = static_cast<DataModel::BitsPerPixel>(GetParam());
  std::mt19937 random(1);
  PlainImage picture({192, 60}, bits), input({70, 30}, bits);
  picture.fillRandomly(random);
  input.fillRandomly(random);
  // Column 64 begins a byte even with one bit per pixel, as the address below needs. The right
  // edge at column 139 does not, so there the neighbours' bits share a byte with the window.
  Offset const corner(64, 10);
  Size const size(75, 40);
  DataModel const model = picture.model();
  std::uint8_t* const first =
      &picture.rows[std::size_t(corner.y) * picture.bytesPerRow +
                    std::size_t(corner.x) * DataModel::bitsPerPixel(bits) / 8];
  Image image(first, picture.bytesPerRow * size.height, picture.bytesPerRow, size,
              &model);
  auto& pixels = dynamic_cast<StaticImage&>(*Internal::getRep(&image));

  PlainImage expected = picture;
  // Maps each pixel of the window back to the input and skips those outside it. The changes pile
  // up in the expected picture, and the whole of it is compared, so a stray write beside the
  // window shows.
  auto const draw = [&](Offset at, auto const& pixelAt) {
    for (int y = 0; y < size.height; ++y)
      for (int x = 0; x < size.width; ++x) {
        Offset const from = pixelAt(x - at.x, y - at.y);
        if (from.x >= 0 && from.y >= 0 && from.x < 70 && from.y < 30)
          expected.setPixel(corner.x + x, corner.y + y, input.pixel(from.x, from.y));
      }
    return picture == expected;
  };
  image.paste(input.provider(), {0, 2}, false);
  EXPECT_TRUE(draw({0, 2}, [](int x, int y) { return Offset(x, y); }));
  image.paste(input.provider(), {-3, -4}, false);
  EXPECT_TRUE(draw({-3, -4}, [](int x, int y) { return Offset(x, y); }));
  // The offset counts from the bottom.
  pixels.bottomUpPaste(input.provider(), {20, 5}, false);
  // The window is 40 high, so 5 from the bottom puts the input's first row at y = 39 - 5 = 34 and
  // its last, row 29, at y = 5.
  EXPECT_TRUE(draw({20, 0}, [](int x, int y) { return Offset(x, 34 - y); }));
  pixels.columnarPaste(input.provider(), {50, -40});
  // Input rows become columns from x = 50 on, running upwards. At y = 0 the distance from -40 is
  // 40, so input column 69 - 40 = 29 is on top, and column 0 lies at y = 29.
  EXPECT_TRUE(draw({50, -40}, [](int x, int y) { return Offset(69 - y, x); }));
}

INSTANTIATE_TEST_SUITE_P(PixelSizes, ClientsPixels, testing::Range(0, 6));

}  // namespace
