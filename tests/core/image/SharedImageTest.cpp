#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <random>
#include <thread>
#include <vector>

#include "core/image/ImageContext.h"
#include "tests/core/image/PlainImage.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using namespace testsupport;

namespace {

constexpr int edge = 64;
constexpr int threads = 8;

class SharedImage : public SessionTest {
 protected:
  SharedImage() : SessionTest(64 << 20, 512) {}
};

/// Each thread writes tiles of its own; they are read, copied and let go by all.
TEST_F(SharedImage, GivesEveryThreadWhatItWrote) {
  Size const band(5 * edge - 10, edge);
  PlainImage const blank({band.width, threads * edge}, DataModelAttributes::Bits32);
  DataModel const model = blank.model();
  Image image(blank.size, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
  std::atomic<int> wrong = 0;

  auto const work = [&](int thread) {
    std::mt19937 random(thread);
    PlainImage mine(band, blank.bitsPerPixel);
    Offset const at(0, thread * edge);
    std::unique_ptr<ImageContext> const context(
        image.createContext(ImageContext::ReadWrite, band, at, 2));
    for (int round = 0; round < 15; ++round) {
      mine.fillRandomly(random);
      image.paste(mine.provider(), at, false);
      Image const copy(image);
      PlainImage const pasted = mine;
      PlainImage row({band.width, 1}, mine.bitsPerPixel);
      row.fillRandomly(random);
      int const y = static_cast<int>(random() % edge);
      context->putRow(at.y + y, 0, band.width, row.rows.data());
      mine.paste(row, {0, y});
      context->flush();
      wrong += !(readBack(copy, band, at) == pasted);
      wrong += !(readBack(image, band, at) == mine);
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
    for (int y = 0; y < edge; y += edge / threads)
      workers.emplace_back([&, y] {
        Size const lines(expected.size.width, edge / threads);
        image.paste(expected.region(lines, {0, y}).provider(), {0, y}, false);
      });
    for (std::thread& worker : workers) worker.join();
    EXPECT_TRUE(readBack(image) == expected) << round;
  }
}

}  // namespace
