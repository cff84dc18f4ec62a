/*
 * Checks the pager that keeps blocks in a temporary file: where blocks lie, when their space is
 * used again, what forked processes see and what happens when the file is full. A block is created
 * in a group at a row and column, stored, and read back by its number. The expected bytes are
 * computed again from group, row and column, so none need to be kept. The small file makes
 * sections and free space matter after a few stores.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdint>
#include <functional>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/paging/AddPagingVolumeInterface.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "core/runtime/RunTimeInterface.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using namespace testsupport;

namespace {

/// The page file has room for ten blocks.
class PageFile : public SessionTest {
 protected:
  static constexpr int blockBytes = 1000;

  PageFile() : SessionTest(10 * blockBytes), pager_(*session_.defaultPagingSystem()) {}

  long long store(long long group, int row, int column) {
    long long const block = pager_.newBlock(group, row, column);
    std::vector<std::uint8_t> data = pixels(group, row, column);
    pager_.storeBlock(group, block, data.data());
    return block;
  }
  std::vector<std::uint8_t> read(long long group, long long block) {
    std::vector<std::uint8_t> data(blockBytes);
    pager_.getBlock(group, block, data.data());
    return data;
  }
  // The seed differs for each group, row and column as long as rows and columns stay below 100, so
  // a block read from the wrong place shows up.
  static std::vector<std::uint8_t> pixels(long long group, int row, int column) {
    return randomBytes(blockBytes,
                       static_cast<unsigned>(group * 10000 + row * 100 + column));
  }

  TemporaryFilePagingSystemInterface& pager_;
};

// The first block stored in a row reserves room for all four. The one in column 3 therefore lies
// 3000 bytes into the file, although columns 1 and 2 were never stored.
TEST_F(PageFile, KeepsARowsBlocksSideBySide) {
  long long const group = pager_.newGroup(2, 4, blockBytes);
  store(group, 0, 0);
  store(group, 0, 3);
  std::vector<std::uint8_t> file(4 * blockBytes);
  constexpr int pageFile = 1;  // the first that was opened
  session_.runTime()->releaseIOTicket(
      session_.runTime()->readFile(file.data(), 4 * blockBytes, 0, pageFile));
  EXPECT_TRUE(
      std::equal(file.begin() + 3 * blockBytes, file.end(), pixels(group, 0, 3).begin()));
}

TEST_F(PageFile, MovesNeighboursAndOthersInTheOrderAskedFor) {
  long long const group = pager_.newGroup(2, 4, blockBytes);
  std::vector<long long> blocks;
  std::vector<std::uint8_t> data;
  // Three neighbours in one row, then two blocks of another row in falling order. The data has to
  // follow this list, not the order in the file.
  for (auto const& [row, column] : {std::pair(1, 1), {1, 2}, {1, 3}, {0, 2}, {0, 0}}) {
    blocks.push_back(pager_.newBlock(group, row, column));
    std::vector<std::uint8_t> const block = pixels(group, row, column);
    data.insert(data.end(), block.begin(), block.end());
  }
  pager_.storeBlocks(group, blocks.data(), 5, data.data());
  std::vector<std::uint8_t> all(data.size());
  // The count comes before the block numbers here, but after them in storeBlocks.
  pager_.getBlocks(group, 5, blocks.data(), all.data());
  EXPECT_EQ(all, data);
  EXPECT_EQ(read(group, blocks[3]), pixels(group, 0, 2));
}

TEST_F(PageFile, KeepsAGroupAndItsSectionsWhileABlockLives) {
  long long const first = pager_.newGroup(1, 4, blockBytes);
  long long const stored = store(first, 0, 0);
  // This block is created before the first is deleted and stored after it. Until it goes too,
  // neither the group's number nor its section may be given to `second`.
  long long const later = pager_.newBlock(first, 0, 1);
  pager_.deleteBlock(first, stored);
  std::vector<std::uint8_t> data = pixels(first, 0, 1);
  pager_.storeBlock(first, later, data.data());

  long long const second = pager_.newGroup(1, 4, blockBytes);
  EXPECT_NE(second, first);
  store(second, 0, 1);
  EXPECT_EQ(read(first, later), pixels(first, 0, 1));

  pager_.deleteBlock(first, later);
  // With its last block deleted the group is gone, and its number is free to be used again.
  EXPECT_EQ(pager_.newGroup(1, 1, blockBytes), first);
}

TEST_F(PageFile, JoinsFreeSections) {
  long long blocks[3], groups[3];
  for (int i = 0; i < 3; ++i) {
    groups[i] = pager_.newGroup(1, 3, blockBytes);
    blocks[i] = store(groups[i], 0, 0);
  }
  // The middle section is freed last and has to join with the free ones on both sides. The group
  // of ten columns then needs the whole file in one piece, which three separate pieces of three
  // blocks could not give.
  for (int i : {0, 2, 1}) pager_.deleteBlock(groups[i], blocks[i]);
  long long const whole = pager_.newGroup(1, 10, blockBytes);
  EXPECT_EQ(thrownBy([&] { store(whole, 0, 9); }), nullptr);
}

/// What `work` answers in a process that is forked here.
template <typename Work>
bool inAWorker(Work work) {
  // The worker leaves with _exit, so it runs none of the destructors or exit handlers it shares
  // with the test. Its answer travels as the exit code, since a failed expectation in the worker
  // would not reach the parent. If fork fails and there is no child to wait for, status stays -1
  // and the answer is false.
  pid_t const worker = fork();
  if (worker == 0) _exit(work() ? 0 : 1);
  int status = -1;
  waitpid(worker, &status, 0);
  return status == 0;
}

TEST_F(PageFile, IsEachProcesssOwn) {
  long long const group = pager_.newGroup(2, 4, blockBytes);
  long long const block = store(group, 0, 1);
  auto const storesAndReads = [&](int row, int column) {
    return read(group, store(group, row, column)) == pixels(group, row, column);
  };
  EXPECT_TRUE(inAWorker([&] {
    // Both take the next free section.
    return storesAndReads(1, 0) && inAWorker([&] { return storesAndReads(1, 2); }) &&
           read(group, block) == pixels(group, 0, 1);
  }));
  // The test now takes a section of its own for row 1, after the workers have used theirs. A later
  // worker may replace the block with zeros for itself, but the parent must still read what it
  // stored.
  long long const later = store(group, 1, 0);
  EXPECT_TRUE(inAWorker([&] {
    std::vector<std::uint8_t> other(blockBytes);
    pager_.storeBlock(group, later, other.data());
    return read(group, later) == other;
  }));
  EXPECT_EQ(read(group, later), pixels(group, 1, 0));
}

// Each process waits for the one it forks, so 51 are alive at the deepest point. The last still
// reads the block that the first one stored.
TEST_F(PageFile, OutlivesManyGenerationsOfProcesses) {
  long long const group = pager_.newGroup(1, 4, blockBytes);
  long long const block = store(group, 0, 1);
  std::function<bool(int)> const isKept = [&](int generations) {
    return read(group, block) == pixels(group, 0, 1) &&
           (generations == 0 || inAWorker([&] { return isKept(generations - 1); }));
  };
  EXPECT_TRUE(isKept(50));
}

class AnotherVolume : public AddPagingVolumeInterface {
 public:
  explicit AnotherVolume(FileSpecifier file) : file_(std::move(file)) {}

  // Gives a volume of just the size needed the first time and refuses from then on.
  bool addVolume(int bytesNeeded, FileSpecifier& file, long long& volumeBytes) override {
    ++asked;
    file = file_;
    volumeBytes = bytesNeeded;
    return asked == 1;
  }

  int asked = 0;

 private:
  FileSpecifier file_;
};

TEST_F(PageFile, AsksForAVolumeWhenItIsFullAndReportsThatThereIsNone) {
  AnotherVolume more(specifier(folder_ / "more.tmp"));
  session_.setAddPagingVolumeInterface(&more);
  // One row of nine blocks nearly fills the file of ten. The second row needs the added volume,
  // which has room for no more than that, and the third asks again and is refused.
  long long const group = pager_.newGroup(3, 9, blockBytes);
  long long const first = store(group, 0, 8);
  long long const second = store(group, 1, 8);
  EXPECT_EQ(more.asked, 1);
  EXPECT_EQ(typeThrownBy<TemporaryFilePagingSystemException>([&] { store(group, 2, 8); }),
            TemporaryFilePagingSystemException::NoRoom);
  EXPECT_EQ(read(group, first), pixels(group, 0, 8));
  EXPECT_EQ(read(group, second), pixels(group, 1, 8));
  // `more` is a local variable and goes before the session does, so the session must not keep its
  // address.
  session_.setAddPagingVolumeInterface(nullptr);
}

}  // namespace
