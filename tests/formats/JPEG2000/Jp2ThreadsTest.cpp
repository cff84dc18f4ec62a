/*
 * Checks that decoding and encoding of JPEG 2000 hold up with several threads, after a fork, under
 * signals and with an address limit. The first tests draw from a small file whose samples follow
 * pattern(). Those on Jp2Map first compress a map of six tiles from PatternRows and then read it
 * back with linesOf(), which tells how far the lines are right. A forked child reports through its
 * exit status, so the parent has to wait for it and compare that with 0.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <random>
#include <thread>
#include <vector>

#include "formats/common/RowIteratorBase.h"
#include "formats/JPEG2000/CJp2Compressor.h"
#include "formats/JPEG2000/Jp2BlockStore.h"
#include "formats/JPEG2000/Jp2Cores.h"
#include "formats/JPEG2000/Jp2View.h"
#include "tests/formats/JPEG2000/Jp2TestFiles.h"
#include "tests/support/Thrown.h"

namespace {

using namespace jp2test;

auto open() { return Jp2Image::open(testsupport::specifier(pathOf("tiles.j2k"))); }

TEST(Jp2Threads, ShareWhatTheyDecodedWhileImagesComeAndGo) {
  auto const shared = open();
  auto const draw = [&](unsigned seed) {
    std::mt19937 random(seed);
    auto const below = [&](int limit) { return static_cast<int>(random() % limit); };
    // Every eighth view opens an image of its own, so images are created and destroyed while the
    // other threads draw from the shared one.
    for (int i = 0; i < 200; ++i) {
      Jp2View view(i % 8 == 0 ? open() : shared);
      int const left = below(40), top = below(30), band = below(3);
      // Both corners belong to the area. The right one is at most left + (39 - left) = 39, so at
      // least one pixel is drawn and none lies outside.
      Jp2View::Area const area{left, top, left + below(40 - left), top + below(30 - top)};
      Bytes line(area.right - left + 1);
      ASSERT_TRUE(view.setView(std::array{band}, area,
                               {area.right - left + 1, area.bottom - top + 1}));
      for (int y = top; y <= area.bottom; ++y) {
        ASSERT_TRUE(view.readLine(std::array{line.data()}));
        // A failed ASSERT leaves only this lambda, so the other threads run on and can be joined.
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
  // Keeps the store busy, so that a fork is likely to fall into the middle of its work. The child
  // inherits that state but not this thread. As it is a matter of chance, the fork is repeated.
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
      // pattern(7, 5, 1) is 14 + 15 + 20 + 35 % 3 = 51. _exit keeps the child from running the
      // parent's exit handlers and the rest of the tests.
      _exit(view.readLine(std::array{&pixel}) && pixel == pattern(7, 5, 1) ? 0 : 1);
    }
    // With -1 to begin with, a waitpid that fails also counts as a failure, as does a child ended
    // by its alarm.
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
  }
  isOver = true;
  busy.join();
}

class PatternRows : public CodecSupport::RowIteratorBase {
 public:
  explicit PatternRows(Orvi::Size size)
      : RowIteratorBase(size.height, size.width, 4 * size.width) {}

  void getRow(Orvi::DataBuffer* row) override {
    // Four bytes make a pixel, so i / 4 is the column and i % 4 the band. On the map the values
    // pass 255 and wrap round, and linesOf() casts in the same way.
    for (int i = 0; i < rowBytes_; ++i)
      row->dataPtr()[i] = static_cast<std::uint8_t>(pattern(i / 4, currentRow_, i % 4));
  }
};

/// Of three by two tiles, each of which is worth several threads.
class Jp2Map : public testing::Test {
 protected:
  Jp2Map() {
    FormatStreamIo file;
    file.open(testsupport::specifier(path_), true);
    PatternRows rows(size_);
    EXPECT_TRUE(CJp2Compressor(file, rows, {.size = size_, .bands = 3}).Compress());
  }
  /// How many lines of the area are right until one can't be read.
  static int linesOf(Jp2View& view, Jp2View::Area const& area) {
    // Returns the full height when all is right, the index of the first line that fails, or -1 for
    // a wrong sample.
    int const width = area.right - area.left + 1, height = area.bottom - area.top + 1;
    Bytes line(width);
    EXPECT_TRUE(view.setView(std::array{1}, area, {width, height}));
    for (int y = 0; y < height; ++y) {
      if (!view.readLine(std::array{line.data()})) return y;
      for (int x = 0; x < width; ++x)
        if (line[x] != static_cast<std::uint8_t>(pattern(area.left + x, area.top + y, 1)))
          return -1;
    }
    return height;
  }

  testsupport::TemporaryFolder const folder_;
  // Needs folder_, which therefore has to be declared before it.
  std::filesystem::path const path_ = folder_ / "map.jp2";
  Orvi::Size const size_{2500, 1500};
  Jp2View::Area const all_{0, 0, 2499, 1499};
};

std::atomic<int> strangers;
thread_local bool isOurs = false;

TEST_F(Jp2Map, ThreadsThatHelpTakeNoSignals) {
  // Those who wait for one with `sigwait` have it blocked in all of their own threads.
  struct sigaction action = {}, before;
  // Counts the signals that arrive in a thread that didn't mark itself as ours.
  action.sa_handler = [](int) { strangers += !isOurs; };
  action.sa_flags = SA_RESTART;
  sigaction(SIGUSR1, &action, &before);
  std::atomic<bool> isReady = false, isOver = false;
  std::thread caller([&] {
    // isOurs is set before isReady, so the first signal is sent only when this thread is marked.
    isReady = isOurs = true;
    for (int i = 0; i < 3; ++i) {
      Jp2View view(Jp2Image::open(testsupport::specifier(path_)));
      EXPECT_EQ(linesOf(view, all_), 1500);
      // A part of one tile.
      EXPECT_EQ(linesOf(view, {5, 5, 1004, 404}), 400);
    }
    isOver = true;
  });
  sigset_t signals, old;
  sigemptyset(&signals);
  sigaddset(&signals, SIGUSR1);
  // Blocked only after the caller was started, since a new thread inherits the mask. The signals
  // then have to go to the caller or to a helper that fails to block them.
  pthread_sigmask(SIG_BLOCK, &signals, &old);
  while (!isOver) {
    if (isReady) kill(getpid(), SIGUSR1);
    usleep(100);
  }
  caller.join();
  // A signal may still be pending and arrives here once the mask is restored. So this thread is
  // marked first, and the old action, which could end the process, comes back last.
  isOurs = true;
  pthread_sigmask(SIG_SETMASK, &old, nullptr);
  sigaction(SIGUSR1, &before, nullptr);
  EXPECT_EQ(strangers, 0);
}

TEST_F(Jp2Map, AForkedProcessGoesOnWithHalfReadRows) {
#ifdef __SANITIZE_THREAD__
  GTEST_SKIP() << "The sanitizer allows a forked process no new threads";
#endif
  auto view = std::make_unique<Jp2View>(Jp2Image::open(testsupport::specifier(path_)));
  EXPECT_EQ(linesOf(*view, {5, 5, 1004, 404}), 400);
  pid_t const child = fork();
  if (child == 0) {
    alarm(30);  // ends one that hangs
    int const lines = linesOf(*view, {5, 605, 1004, 1004});
    // _exit runs no destructors, so the view is destroyed by hand to see that this doesn't hang
    // either.
    view.reset();
    _exit(lines == 400 ? 0 : 1);
  }
  int status = -1;
  waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
}

TEST_F(Jp2Map, AForkedProcessRefusesToGoOnWithAFile) {
  struct ForkingRows : PatternRows {
    using PatternRows::PatternRows;
    void getRow(Orvi::DataBuffer* row) override {
      // Row 1100 lies in the second row of tiles, when the first has already been handed over.
      if (currentRow_ == 1100) child = fork();
      // Set anew at each row, so only a child that gets no further for 30 seconds is ended.
      if (child == 0) alarm(30);  // ends one that hangs
      PatternRows::getRow(row);
    }
    pid_t child = -1;
  } rows(size_);
  FormatStreamIo file;
  file.open(testsupport::specifier(folder_ / "copy.jp2"), true);
  auto const thrown = testsupport::thrownBy(
      [&] { CJp2Compressor(file, rows, {.size = size_, .bands = 3}).Compress(); });
  // The child has to get an exception, whereas the parent must finish its file undisturbed.
  if (rows.child == 0) _exit(thrown ? 0 : 1);
  EXPECT_EQ(thrown, nullptr);
  int status = -1;
  waitpid(rows.child, &status, 0);
  EXPECT_EQ(status, 0);
}

TEST_F(Jp2Map, DamageShowsWhereItIs) {
  std::filesystem::resize_file(path_, std::filesystem::file_size(path_) - 100);
  Jp2View view(Jp2Image::open(testsupport::specifier(path_)));
  // The lost bytes belong to the last tile. The upper tiles give 1024 lines, and the two lower
  // ones to its left still give their 1499 - 1024 + 1 = 476.
  EXPECT_EQ(linesOf(view, all_), 1024);
  EXPECT_EQ(linesOf(view, {0, 1024, 2047, 1499}), 476);
}

TEST_F(Jp2Map, AnAddressLimitLeavesTheCallerAlone) {
  rlimit limit;
  getrlimit(RLIMIT_DATA, &limit);
  rlimit const before = limit;
  // 64 TiB is far more than is used here; what counts is that there is a limit at all.
  limit.rlim_cur = rlim_t{1} << 46;
  if (limit.rlim_cur > limit.rlim_max || setrlimit(RLIMIT_DATA, &limit) != 0)
    GTEST_SKIP();
  EXPECT_EQ(Jp2Cores(8).number(), 1);
  setrlimit(RLIMIT_DATA, &before);
}

}  // namespace
