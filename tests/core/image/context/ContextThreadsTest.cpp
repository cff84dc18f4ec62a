/*
 * Has contexts, pastes, reads and copies of one tiled image meet in several threads. Each test
 * lets one party hold or change tiles while another needs them, then checks who had to wait and
 * whose pixels are left. The rules tested are that readers see what contexts have drawn, that a
 * paste waits for a held tile unless locking is disabled, and that whoever comes later has the
 * last word. Time limits tell a thread that waits from one that gets on.
 */
#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <memory>
#include <thread>
#include <vector>

#include "core/image/Image.h"
#include "core/image/ImageContext.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;

namespace {

/// 32-bit data: each thread has columns of its own, so that all write all tiles.
class ContextThreadsTest : public testsupport::SessionTest {
 protected:
  ContextThreadsTest() : SessionTest(0, 2048) {}

  std::unique_ptr<ImageContext> context(ImageContext::Access access, int tiles) {
    return std::unique_ptr<ImageContext>(image_.createContext(access, tiles));
  }

  static constexpr int edge = 300;
  DataModel const model_{DataModelAttributes::DataUnsigned, DataModelAttributes::Bits32,
                         32};
  // Five tiles each way, the last ones partly outside the image.
  Image image_{Size(edge, edge), &model_, ImagePixel(DataModelAttributes::PixelData32),
               DataModel::Tile64};
};

/// Reading the image and copying it store what the writers hold, while they go on
/// writing.
TEST_F(ContextThreadsTest, OthersStoreChangesWithoutDisturbingTheOwner) {
  // Counts the writers still at work; the reading thread goes on until it reaches zero.
  std::atomic<int> writing = 4;
  std::vector<std::thread> threads;
  for (int band = 0; band < 4; ++band)
    threads.emplace_back([&, band] {
      // Bands of whole tiles: a context that wrote a tile has the last word on all of it.
      int const first = band * 64;
      // A row crosses five tiles but the context is made for three, so it has to change tiles
      // within each row.
      auto const own = context(ImageContext::ReadWrite, 3);
      std::vector<std::uint32_t> run(edge);
      for (std::uint32_t round = 1; round <= 15; ++round) {
        for (int y = first; y < first + 64; ++y) {
          if (y % 2 == 0) {
            // Both ways of drawing store the round and the column: column 130 in round 7 becomes
            // 7130. Columns stay below 1000, so the remainder gives the column back.
            for (int x = 0; x < edge; ++x) own->put32(x, y, round * 1000 + x);
          } else {
            for (int x = 0; x < edge; ++x) run[x] = round * 1000 + x;
            own->putRow(y, 0, edge, run.data());
          }
        }
        for (int y = first; y < first + 64; ++y)
          for (int x = 0; x < edge; x += 37)
            ASSERT_EQ(own->get32(x, y), round * 1000 + x) << y << " in round " << round;
      }
      --writing;
    });
  threads.emplace_back([&] {
    while (writing > 0) {
      Image const copy(image_);
      auto const reader = context(ImageContext::ReadOnly, 2);
      // Rows up to 43 are read here, all in the first writer's band. A pixel may be from whichever
      // round, or still be zero, but must carry its own column.
      for (int x = 0; x < edge; x += 13) {
        std::uint32_t const value = reader->get32(x, x % 256);
        ASSERT_TRUE(value == 0 || value % 1000 == std::uint32_t(x)) << value;
      }
      // Stores the contexts' changes first.
      image_.paste(new testsupport::MemoryRows(Size(10, 10), model_), Offset(0, 280),
                   false);
    }
  });
  for (auto& thread : threads) thread.join();

  auto const all = context(ImageContext::ReadOnly, 2);
  // The four bands end at row 255, and the fifteenth round is the last to write them.
  for (int y = 0; y < 256; ++y)
    for (int x = 0; x < edge; ++x) ASSERT_EQ(all->get32(x, y), 15000u + x) << y;
}

TEST_F(ContextThreadsTest, WhoHasATileCanReadTheImageWhileOthersWriteIt) {
  auto const pen = context(ImageContext::ReadWrite, 1);
  // Pixel 130 is in tile column 2, the very tile that the holder takes next.
  pen->put32(130, 0, 1);
  auto const holder = context(ImageContext::ReadOnly, 1);
  unsigned char* tile = nullptr;
  ASSERT_TRUE(holder->getTile(0, 2, tile));
  auto const writing = std::async(std::launch::async, [&] {
    image_.paste(new testsupport::MemoryRows(Size(edge, 64), model_), Offset(), false);
  });
  // The paste covers the held tile and so must still be waiting after 50 milliseconds.
  EXPECT_EQ(writing.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
  auto reading = std::async(std::launch::async, [&] {
    std::unique_ptr<RowProviderInterface> rows(
        Internal::getRep(&image_)->read(Size(edge, 64), Offset()));
    return testsupport::collectRows(std::move(rows));
  });
  // A reader must finish although the tile is held and a writer is queued for it.
  EXPECT_EQ(reading.wait_for(std::chrono::seconds(5)), std::future_status::ready);
  holder->releaseTile();
  // Byte 520 of the first row is the lowest byte of the pen's pixel on a little-endian machine.
  // The paste has not reached that tile yet, so the pixel must be there.
  EXPECT_EQ(reading.get()[130 * 4], 1) << "what was drawn before is missing";
  writing.wait();
  // The pen drew before the paste, so flushing it now must not bring its old pixel back.
  pen->flush();
  EXPECT_EQ(context(ImageContext::ReadOnly, 1)->get32(130, 0), 0u)
      << "what was drawn before covers what was pasted";
}

TEST_F(ContextThreadsTest, WhoWaitsForATilePaintsOverIt) {
  for (int round = 0; round < 200; ++round) {
    auto const holder = context(ImageContext::ReadWrite, 1);
    unsigned char* tile = nullptr;
    ASSERT_TRUE(holder->getTile(0, 2, tile));
    // Fills the whole tile, so that each of its pixels is 0x01010101.
    std::fill_n(tile, 64 * 64 * 4, 1);
    auto const painting = std::async(std::launch::async, [&] {
      image_.paste(new testsupport::MemoryRows(Size(10, 10), model_), Offset(130, 0),
                   false);
    });
    // From 0 to 199 microseconds, so that the tile is returned at varying moments of the paste:
    // before it starts, or while it waits.
    std::this_thread::sleep_for(std::chrono::microseconds(round));
    holder->putTile();
    painting.wait();
    auto const result = context(ImageContext::ReadOnly, 1);
    // The tile was taken before the paste began, so the paste comes second in either case: column
    // 130 is pasted over, while column 150 in the same tile keeps what the holder wrote.
    ASSERT_EQ(result->get32(130, 0), 0u);
    ASSERT_EQ(result->get32(150, 0), 0x01010101u);
  }
}

TEST_F(ContextThreadsTest, WithoutLocksNobodyWaitsForATile) {
  auto const holder = context(ImageContext::ReadOnly, 1);
  unsigned char* tile = nullptr;
  ASSERT_TRUE(holder->getTile(0, 2, tile));
  // Switched off while the tile is already held; the paste must then finish before the holder lets
  // go.
  Internal::getRep(&image_)->disablePerTileLocking(true);
  auto const writing = std::async(std::launch::async, [&] {
    image_.paste(new testsupport::MemoryRows(Size(edge, 64), model_), Offset(), false);
  });
  EXPECT_EQ(writing.wait_for(std::chrono::seconds(5)), std::future_status::ready);
  holder->releaseTile();
}

}  // namespace
