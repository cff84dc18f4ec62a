/*
 * Runs tiled images in a session with little memory for tiles, and checks that work gets done,
 * that many open reads stay small and that threads do not disturb each other. Expected pixels come
 * from PlainRows, which is changed in step with the images. Images are read through row providers
 * that fetch rows as they are asked for, so several reads can be under way in one thread.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <atomic>
#include <future>

#include "core/image/TiledImage.h"
#include "core/pipeline/ImageFilter.h"
#include "tests/core/image/PlainRows.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::PlainRows;

namespace {

DataModel const& gray() {
  // Never destroyed, so the reference stays valid until the very end of the program.
  static auto const& model = *new DataModel(DataModel::DataUnsigned, DataModel::Bits8, 8);
  return model;
}

std::unique_ptr<RowProviderInterface> read(TiledImage const& image, int orientation) {
  return std::unique_ptr<RowProviderInterface>(
      image.read(image.size(), {0, 0}, orientation));
}

/// Exclusive or of two inputs.
class Difference : public ImageFilter {
 public:
  // Takes size and model from the first input alone; the second must have the same size and row
  // length.
  Difference(RowProviderInterface* a, RowProviderInterface* b) {
    connectInput(a);
    connectInput(b);
    init(a->size(), *a->dataModel());
    other_.setSize(a->bytesPerRow());
  }
  void getNextRow(DataBuffer& row) override {
    input(0)->getNextRow(row);
    input(1)->getNextRow(other_);
    // The row already holds the first input, so the second is applied in place.
    for (int i = 0; i < other_.numBytes(); ++i) row.dataPtr()[i] ^= other_.dataPtr()[i];
  }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }

 private:
  DataBuffer other_;
};

class LittleTileMemory : public testsupport::SessionTest {
 protected:
  LittleTileMemory() : SessionTest(0, 128) {}
};

}  // namespace

// Three jobs of one thread: none may wait for another.
TEST_F(LittleTileMemory, IsEnoughForAFilterOfTwoWideImages) {
  // A row of tiles takes 47 tiles of 16 KB, 752 KB for each of the three images.
  PlainRows const plain = PlainRows::random({6000, 300}, DataModel::Bits8, 1);
  TiledImage a, b, result;
  a.construct(plain.provider(gray()).release(), 0, DataModel::Tile128);
  b.construct(&a);
  b.paste(PlainRows::random({100, 100}, DataModel::Bits8, 2).provider(gray()).release(),
          {3000, 100}, false);
  result.construct({6000, 300}, &gray(), ImagePixel(DataModel::PixelData8),
                   DataModel::Tile128);
  // Pulling one row of the result reads both inputs, so two reads and a paste are interleaved on
  // this thread. If one held memory until another had finished, none would get on.
  result.paste(new Difference(read(a, 0).release(), read(b, 0).release()), {0, 0}, false);
  auto const rows = collectRows(read(result, 0));
  PlainRows expected = plain;
  expected.paste(PlainRows::random({100, 100}, DataModel::Bits8, 2), {3000, 100},
                 OrientationTopDown);
  // At this point the expected rows are those of b; combined with those of a they are zero outside
  // the pasted square.
  for (std::size_t i = 0; i < rows.size(); ++i) expected.rows[i] ^= plain.rows[i];
  EXPECT_EQ(rows, expected.rows);
}

TEST_F(LittleTileMemory, BoundsManyReadsInRowOrder) {
  TiledImage image;
  image.construct({16000, 256}, &gray(), ImagePixel(DataModel::PixelData8),
                  DataModel::Tile256);
  auto const mostKilobytes = [] {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    // The highest use so far, in kilobytes on Linux. It never falls, so the difference shows
    // growth beyond the earlier peak.
    return usage.ru_maxrss;
  };
  long const before = mostKilobytes();
  std::vector<std::unique_ptr<RowProviderInterface>> open;
  DataBuffer row(16000);
  // Each provider stays open after its first row, so whatever it keeps for the rest of its strip
  // adds up over all 50.
  for (int i = 0; i < 50; ++i) open.emplace_back(read(image, 0))->getNextRow(row);
  // A strip is 16000 by 256 bytes, about 4 MB; the limit for all of them is 50 MB.
  EXPECT_LT(mostKilobytes() - before, 50 << 10);  // a strip each would be 200 MB
}

TEST_F(LittleTileMemory, IsSharedByThreads) {
  PlainRows const plain = PlainRows::random({1500, 700}, DataModel::Bits8, 1);
  TiledImage shared;
  shared.construct(plain.provider(gray()).release(), 0, DataModel::Tile128);
  std::atomic<int> failures = 0;
  {
    std::vector<std::future<void>> threads;
    for (int thread = 0; thread < 8; ++thread)
      threads.push_back(std::async(std::launch::async, [&, thread] {
        // The threads start at different orientations: thread 7 goes through 7, 0, 1 and 2.
        for (int round = 0; round < 4; ++round) {
          // Turned twice: on its way into an image and when that is read.
          int const orientation = (thread + round) % 8;
          TiledImage own;
          own.construct(read(shared, orientation).release(), orientation,
                        DataModel::Tile128);
          auto const rows = collectRows(read(own, orientation));
          auto const expected = collectRows(read(shared, orientation));
          if (rows != expected) ++failures;
          TiledImage copy;
          copy.construct(&shared);
          // Changes a copy of the shared image at an offset that differs by thread and round. The
          // shared image must not show it, which the last check of the test confirms.
          copy.paste(read(own, 0).release(), {thread * 10, round}, false);
        }
      }));
  }
  EXPECT_EQ(failures, 0);
  EXPECT_EQ(collectRows(read(shared, 0)), plain.rows);
}
