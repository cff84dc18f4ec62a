/*
 * Lets threads write, read, copy and close images that share content, and compares what comes out
 * with a PlainImage kept beside them. In the first tests the threads work on one image, in tiles
 * of their own or on lines and columns of common tiles; then they work on copies of images in
 * files. Mismatches inside the threads are counted in an atomic and checked after the join. The
 * last two tests use WaitingHost to run work on another thread in the middle of a callback, which
 * shows whether the caller blocks that work meanwhile.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <random>
#include <thread>
#include <utility>
#include <vector>

#include "core/codec/FindFileInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "core/image/ImageContext.h"
#include "core/image/TiledImage.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "core/session/NoOpProgressCallback.h"
#include "tests/core/image/PlainImage.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using namespace testsupport;

namespace {

// The edge of a Tile64 tile, so a band of this height is one row of tiles.
constexpr int edge = 64;
constexpr int threads = 8;

class SharedImage : public SessionTest {
 protected:
  SharedImage() : SessionTest(64 << 20, 512) {}
};

/// Each thread writes tiles of its own; they are read, copied and let go by all.
TEST_F(SharedImage, GivesEveryThreadWhatItWrote) {
  // 310 pixels, so the fifth tile of each band reaches 10 pixels beyond the image.
  Size const band(5 * edge - 10, edge);
  PlainImage const blank({band.width, threads * edge}, DataModelAttributes::Bits32);
  DataModel const model = blank.model();
  Image image(blank.size, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
  std::atomic<int> wrong = 0;

  auto const work = [&](int thread) {
    // Seeded by the thread's number, so its pixels are the same in each run, whatever the
    // scheduling.
    std::mt19937 random(thread);
    PlainImage mine(band, blank.bitsPerPixel);
    Offset const at(0, thread * edge);
    std::unique_ptr<ImageContext> const context(
        image.createContext(ImageContext::ReadWrite, band, at, 2));
    for (int round = 0; round < 15; ++round) {
      mine.fillRandomly(random);
      image.paste(mine.provider(), at, false);
      // Taken between the paste and the row drawn next: the copy has to keep the pasted pixels
      // while the image gets the new row.
      Image const copy(image);
      PlainImage const pasted = mine;
      PlainImage row({band.width, 1}, mine.bitsPerPixel);
      row.fillRandomly(random);
      // Stays within the thread's own band, from 0 to 63.
      int const y = static_cast<int>(random() % edge);
      context->putRow(at.y + y, 0, band.width, row.rows.data());
      mine.paste(row, {0, y});
      context->flush();
      // The copy must lack the row that the image now has, although both had the same content a
      // moment ago.
      wrong += !(readBack(copy, band, at) == pasted);
      wrong += !(readBack(image, band, at) == mine);
      // The expected turned rows come from a fresh image of the same pixels, read in the same
      // orientation.
      wrong += !(readBack(image, band, at, 4) ==
                 readBack(Image(mine.provider(), DataModel::Tile64), band, {}, 4));
    }
  };
  std::vector<std::thread> workers;
  for (int i = 0; i < threads; ++i) workers.emplace_back(work, i);
  for (std::thread& worker : workers) worker.join();
  EXPECT_EQ(wrong, 0);
}

/// Each thread draws some lines of the same tiles, which are blank at first.
TEST_F(SharedImage, KeepsTheLinesOfEveryThreadInATile) {
  PlainImage expected({3 * edge + 5, edge}, DataModelAttributes::Bits32);
  std::mt19937 random(1);
  DataModel const model = expected.model();
  for (int round = 0; round < 20; ++round) {
    expected.fillRandomly(random);
    Image image(expected.size, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
    std::vector<std::thread> workers;
    // Steps of 8 lines, one for each of the 8 threads. The image is a single row of four tiles, so
    // every thread writes to every tile.
    for (int y = 0; y < edge; y += edge / threads)
      workers.emplace_back([&, y] {
        Size const lines(expected.size.width, edge / threads);
        image.paste(expected.region(lines, {0, y}).provider(), {0, y}, false);
      });
    for (std::thread& worker : workers) worker.join();
    EXPECT_TRUE(readBack(image) == expected) << round;
  }
}

/// Each thread draws some columns of the same tiles, as rows or turned.
TEST_F(SharedImage, KeepsTheColumnsOfEveryThreadInATile) {
  std::mt19937 random(1);
  for (int round = 0; round < 20; ++round) {
    // Four rounds go through both widths with both depths. 13 one-bit columns make neighbours meet
    // within a byte: thread 0 ends at bit 12 and thread 1 starts at bit 13.
    Size const columns(round % 4 < 2 ? 13 : 100, 150);
    PlainImage expected(
        {threads * columns.width, columns.height},
        round % 2 ? DataModelAttributes::Bits1 : DataModelAttributes::Bits32);
    expected.fillRandomly(random);
    DataModel const model = expected.model();
    Image image(expected.size, &model, ImagePixel(model.pixelType()),
                DataModel::TileAutomatic);
    std::vector<std::thread> workers;
    for (int i = 0; i < threads; ++i)
      workers.emplace_back([&, i] {
        Offset const at(i * columns.width, 0);
        Image const piece(expected.region(columns, at).provider(),
                          DataModel::TileAutomatic);
        // Threads 0, 3 and 6 read and paste transposed. Using the same orientation for both puts
        // the pixels back upright, so the expected image is the same for either way.
        int const orientation = i % 3 ? OrientationTopDown : OrientationTransposed;
        static_cast<TiledImage*>(Internal::getRep(&image))
            ->pasteOriented(Internal::getRep(&piece)->read(columns, {}, orientation), at,
                            orientation);
      });
    for (std::thread& worker : workers) worker.join();
    EXPECT_TRUE(readBack(image) == expected) << round;
  }
}

/// Copies of images whose tiles are still in files, used in every way at once.
TEST_F(SharedImage, SurvivesWhateverThreadsDoWithItsCopies) {
  // 1030 is 8 times 128 plus 6, so the last row and column of tiles are mostly outside the image.
  PlainImage stored({1030, 1030}, DataModelAttributes::Bits8);
  std::mt19937 random(1);
  stored.fillRandomly(random);
  // The same pixels in two kinds of file: one whose regions can be read on demand, one that is
  // stored in tiles.
  StoredFrame onDemand = stored.frame(), tiled = stored.frame();
  onDemand.readsRegions = true;
  tiled.tileEdge = 128;
  MemoryCodec const codecs[] = {MemoryCodec({onDemand}), MemoryCodec({tiled})};
  std::vector<std::unique_ptr<Image>> files;
  for (MemoryCodec const& codec : codecs) {
    FileReadDescriptor file(specifier("a file"), &codec);
    files.push_back(std::make_unique<Image>(file, DataModel::Tile128));
  }
  std::atomic<int> wrong = 0;

  auto const work = [&](int thread) {
    std::mt19937 random(thread);
    auto const upTo = [&](int most) {
      return std::uniform_int_distribution(0, most)(random);
    };
    std::vector<std::unique_ptr<Image>> copies;
    for (int round = 0; round < 40; ++round) {
      // A thread has at most three copies during a round and two after it, so copies keep coming
      // and going while others are in use.
      copies.push_back(std::make_unique<Image>(*files[upTo(1)]));
      Image& copy = *copies[upTo(static_cast<int>(copies.size()) - 1)];
      // At most 301 by 201 pixels from at most (700, 800), so the region ends by 1001 and is
      // always inside the image.
      Size const size(1 + upTo(300), 1 + upTo(200));
      Offset const at(upTo(700), upTo(800));
      switch (upTo(4)) {
        case 0:
          copy.paste(Internal::getRep(files[upTo(1)].get())->read(size, at), at, false);
          break;
        case 1:
          // Each thread leaves the files open during its first 31 rounds, so that tiles are still
          // fetched from them for a while.
          if (round > 30) session_.closeImageFile(*files[upTo(1)]);
          break;
        case 2: {
          std::unique_ptr<ImageContext> const context(
              copy.createContext(ImageContext::ReadWrite, 2));
          for (int i = 0; i < 50; ++i) context->put8(upTo(1029), upTo(1029), 0);
          break;
        }
        case 3:
          Internal::getRep(&copy)->clear();
          break;
        default:
          // Writing and clearing happen to copies alone, so the images in `files` must show the
          // stored pixels whatever the other threads are doing.
          wrong += !(readBack(*files[upTo(1)], size, at) == stored.region(size, at));
      }
      if (copies.size() > 2) copies.erase(copies.begin());
    }
  };
  std::vector<std::thread> workers;
  for (int i = 0; i < threads; ++i) workers.emplace_back(work, i);
  // One of them has its progress reported.
  NoOpProgressCallback progress;
  // The callback comes and goes while the workers run, so work may meet it registered or not.
  for (int i = 0; i < 100; ++i) {
    session_.registerProgressCallback(&progress);
    std::this_thread::yield();
    session_.registerProgressCallback(nullptr);
  }
  for (std::thread& worker : workers) worker.join();
  EXPECT_EQ(wrong, 0);
  for (auto const& file : files) EXPECT_TRUE(readBack(*file) == stored);
  // The threads' copies ended with the threads. With these images gone too, neither codec may have
  // an open file left.
  files.clear();
  EXPECT_EQ(codecs[0].openFiles + codecs[1].openFiles, 0);
  EXPECT_EQ(session_.defaultPagingSystem()->newGroup(1, 1, 8), 0);
}

/// Waits in its first call until the main thread has done some work.
class WaitingHost : public ProgressCallbackInterface, public FindFileInterface {
 public:
  explicit WaitingHost(std::function<void()> work) : work_(std::move(work)) {}

  bool onProcessRow(int, int) override {
    // Marked before the work starts, so later calls, even those the work itself causes, return at
    // once instead of starting it again.
    if (isCalled_.exchange(true)) return true;
    // Kept in a member because the destructor of such a future waits for its thread. A local one
    // would hold up this callback beyond the five seconds.
    mainThread_ = std::async(std::launch::async, work_);
    inTime = mainThread_.wait_for(std::chrono::seconds(5)) == std::future_status::ready;
    return true;
  }
  bool findReferencedFile(ImageFormatCodec const&, FileSpecifier const&,
                          FileSpecifier const&, FileSpecifier&) override {
    // Always answers that nothing was found; the call merely serves as the moment to run the work.
    return !onProcessRow(0, 0);
  }
  bool findFile(ImageFormatCodec const&, FileSpecifier const&, StringBuffer const&,
                FileSpecifier&) override {
    return false;
  }

  bool inTime = false;

 private:
  std::function<void()> work_;
  std::atomic<bool> isCalled_ = false;
  // Declared last and so destroyed first: it waits for the work to end while the other members
  // still exist.
  std::future<void> mainThread_;
};

TEST_F(SharedImage, GoesWhileTheFileOfItsCopiesIsClosed) {
  PlainImage const stored({1030, 1030}, DataModelAttributes::Bits8);
  StoredFrame onDemand = stored.frame();
  onDemand.readsRegions = true;
  MemoryCodec const codec({onDemand});
  FileReadDescriptor file(specifier("a file"), &codec);
  Image image(file, DataModel::Tile512), other(file, DataModel::Tile512);
  auto copy = std::make_unique<Image>(image);
  // Outlives the copy it belongs to, which the host's work deletes.
  std::unique_ptr<ImageContext> const context(
      copy->createContext(ImageContext::ReadWrite, 1));
  WaitingHost host([&] {
    copy.reset();
    session_.closeImageFile(other);
  });
  session_.registerProgressCallback(&host);
  // Reports its progress to the host, which then has the copy deleted and the other image's file
  // closed on a second thread before this call goes on.
  session_.closeImageFile(image);
  session_.registerProgressCallback(nullptr);
  EXPECT_TRUE(host.inTime);
  EXPECT_TRUE(readBack(image) == stored);
}

TEST_F(SharedImage, IsCopiedAndClosedWhileTheHostLooksForFiles) {
  PlainImage const stored({1030, 1030}, DataModelAttributes::Bits8);
  StoredFrame onDemand = stored.frame();
  onDemand.readsRegions = true;
  MemoryCodec const codec({onDemand});
  FileReadDescriptor file(specifier("a file"), &codec);
  Image image(file, DataModel::Tile512);
  // With the descriptor closed, reading has to look for the file again, and that is what calls the
  // host.
  file.close();
  WaitingHost host([&] {
    Image const another(image);
    session_.closeImageFile(image);
  });
  session_.setFindFileInterface(&host);
  // Reads through a temporary copy while the host's work copies the image and closes its file.
  EXPECT_TRUE(readBack(Image(image)) == stored);
  // Withdrawn before the host goes out of scope.
  session_.setFindFileInterface(nullptr);
  EXPECT_TRUE(host.inTime);
  session_.closeImageFile(image);
  EXPECT_EQ(codec.openFiles, 0);
}

}  // namespace
