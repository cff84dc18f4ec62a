#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <random>
#include <thread>
#include <vector>

#include "formats/JPEG2000/Jp2BlockStore.h"
#include "formats/JPEG2000/Jp2View.h"
#include "tests/formats/JPEG2000/Jp2TestFiles.h"

namespace {

using namespace jp2test;

auto open() { return Jp2Image::open(testsupport::specifier(pathOf("tiles.j2k"))); }

TEST(Jp2Threads, ShareWhatTheyDecodedWhileImagesComeAndGo) {
  auto const shared = open();
  auto const draw = [&](unsigned seed) {
    std::mt19937 random(seed);
    auto const below = [&](int limit) { return static_cast<int>(random() % limit); };
    for (int i = 0; i < 200; ++i) {
      Jp2View view(i % 8 == 0 ? open() : shared);
      int const left = below(40), top = below(30), band = below(3);
      Jp2View::Area const area{left, top, left + below(40 - left), top + below(30 - top)};
      Bytes line(area.right - left + 1);
      ASSERT_TRUE(view.setView(std::array{band}, area,
                               {area.right - left + 1, area.bottom - top + 1}));
      for (int y = top; y <= area.bottom; ++y) {
        ASSERT_TRUE(view.readLine(std::array{line.data()}));
        for (int x = left; x <= area.right; ++x)
          ASSERT_EQ(line[x - left], pattern(x, y, band)) << x << ' ' << y;
      }
    }
  };
  std::vector<std::thread> threads;
  for (unsigned seed = 0; seed < 4; ++seed) threads.emplace_back(draw, seed);
  for (std::thread& thread : threads) thread.join();
}

TEST(Jp2Threads, AProcessThatIsForkedMeanwhileDraws) {
  auto& store = Jp2BlockStore::get();  // as loading the library does
  std::atomic<bool> isOver = false;
  std::thread busy([&] {
    while (!isOver) store.shrinkTo(0);
  });
  for (int i = 0; i < 50 && !HasFailure(); ++i) {
    pid_t const child = fork();
    if (child == 0) {
      alarm(10);  // ends one that hangs
      Jp2View view(open());
      std::uint8_t pixel = 0;
      view.setView(std::array{1}, {7, 5, 7, 5}, {1, 1});
      _exit(view.readLine(std::array{&pixel}) && pixel == pattern(7, 5, 1) ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
  }
  isOver = true;
  busy.join();
}

}  // namespace
