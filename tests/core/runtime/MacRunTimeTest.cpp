/*
 * Checks file access through numbered files and tickets, and the events used for waiting. A
 * transfer hands out a ticket, which is redeemed, asked for its error and result, and then
 * released; a ticket that is never released is missing for later transfers. Failures to open or
 * create a file are thrown, while failures of a transfer are reported by its ticket.
 */
#include "core/runtime/MacRunTime.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include "core/base/ORVIException.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

using Orvi::FileIOTicket;
using Orvi::FileSpecifier;
using testsupport::specifier;
using testsupport::thrownBy;

namespace {

class MacRunTimeTest : public testing::Test {
 protected:
  FileSpecifier file(char const* name) { return specifier(folder_ / name); }

  /// What a read of `count` bytes answers; the ticket goes back.
  FileIOTicket::FileIOError readError(int fileId, int count) {
    char buffer[16];
    // The count must not exceed the 16 bytes of the buffer. Reading starts at offset 0.
    FileIOTicket* const ticket = runTime_.readFile(buffer, count, 0, fileId);
    ticket->redeem(-1);
    auto const error = ticket->error();
    EXPECT_EQ(ticket->result(), error ? nullptr : buffer);
    runTime_.releaseIOTicket(ticket);
    return error;
  }

  // Members are destroyed in reverse order, so the runtime goes before the folder that holds its
  // files.
  testsupport::TemporaryFolder const folder_;
  Orvi::MacRunTime runTime_;
};

TEST_F(MacRunTimeTest, GivesTheIdFreedLastAgain) {
  FileSpecifier const a = file("a"), b = file("b"), c = file("c");
  EXPECT_EQ(runTime_.createFile(&a), 1);
  EXPECT_EQ(runTime_.createFile(&b), 2);
  runTime_.closeFile(1);
  // Reading from a closed file does not throw; the ticket carries the error. The free id 1 is then
  // handed out before a new 3.
  EXPECT_EQ(readError(1, 1), FileIOTicket::FileNotOpen);
  EXPECT_EQ(runTime_.createFile(&c), 1);
}

TEST_F(MacRunTimeTest, ReportsEveryTransfer) {
  FileSpecifier const pages = file("pages");
  int const id = runTime_.createTemporaryFile(&pages);
  // Nothing is left behind, however the process ends.
  EXPECT_FALSE(std::filesystem::exists(pages.path()));

  FileIOTicket* const ticket = runTime_.writeFile("abc", 3, 0, id);
  EXPECT_EQ(ticket->error(), FileIOTicket::NoError);
  runTime_.releaseIOTicket(ticket);
  // The same ticket comes back each time, and forgets the last failure.
  EXPECT_EQ(readError(id, 4), FileIOTicket::Incomplete);
  EXPECT_EQ(readError(id, 3), FileIOTicket::NoError);
}

TEST_F(MacRunTimeTest, AForkedProcessCopiesNoHoles) {
  FileSpecifier const pages = file("pages");
  int const id = runTime_.createTemporaryFile(&pages);
  // Three bytes at 0 and three at 4 GB leave a file that is almost all hole.
  for (long long const offset : {0LL, 1LL << 32})
    runTime_.releaseIOTicket(runTime_.writeFile("abc", 3, offset, id));
  pid_t const worker = fork();
  if (worker == 0) {
    // The worker must still read the data through the same id. Then it looks through descriptors 0
    // to 99 for an unlinked file with 1000 blocks or more, which is what filling the hole would
    // produce. The exit code carries the answer, as expectations failing in the child would not
    // reach the parent.
    bool isSmall = readError(id, 3) == FileIOTicket::NoError;
    struct stat status;
    // Files without a name are the library's.
    for (int i = 0; i < 100; ++i)
      isSmall &= fstat(i, &status) != 0 || status.st_nlink > 0 || status.st_blocks < 1000;
    _exit(isSmall ? 0 : 1);
  }
  int status = -1;
  waitpid(worker, &status, 0);
  EXPECT_EQ(status, 0);
}

TEST_F(MacRunTimeTest, CreatesNewFilesOnly) {
  FileSpecifier const existing = file("a"), missing = file("b"), none;
  testsupport::writeFile(folder_ / "a", "abc");
  EXPECT_EQ(thrownBy([&] { runTime_.createFile(&existing); })->getMessage().toUtf8(),
            "Unable to create file.");
  EXPECT_TRUE(thrownBy([&] { runTime_.createTemporaryFile(&none); }));
  EXPECT_EQ(thrownBy([&] { runTime_.openFile(&missing); })->getMessage().toUtf8(),
            "Unable to open file.");
  // Three bytes can still be read, so the refused createFile has not emptied the existing file.
  EXPECT_EQ(readError(runTime_.openFile(&existing), 3), FileIOTicket::NoError);
}

TEST_F(MacRunTimeTest, TheNextTransferWaitsForATicket) {
  std::vector<FileIOTicket*> held;
  // File 1 is not open, so the null buffers are never filled. Each failed transfer still occupies
  // a ticket, and with 200 of them held the next call has to wait.
  for (int i = 0; i < 200; ++i) held.push_back(runTime_.readFile(nullptr, 0, 0, 1));
  std::atomic<bool> isThrough = false;
  std::thread next([&] {
    runTime_.releaseIOTicket(runTime_.readFile(nullptr, 0, 0, 1));
    isThrough = true;
  });
  std::this_thread::sleep_for(std::chrono::milliseconds(50));
  EXPECT_FALSE(isThrough);
  // The tickets must go back before the join, or the thread would wait forever.
  for (FileIOTicket* ticket : held) runTime_.releaseIOTicket(ticket);
  next.join();
}

TEST_F(MacRunTimeTest, FilesStayOpenForRunningTransfers) {
  FileSpecifier const a = file("a");
  std::atomic<bool> isDone = false;
  // Races reads of id 1 against the opening and closing of that same id. Either outcome of a read
  // is fine; the ticket must just be consistent and nothing may hang.
  std::thread reader([&] {
    while (!isDone) readError(1, 16);
  });
  for (int i = 0; i < 200; ++i) runTime_.closeFile(runTime_.createTemporaryFile(&a));
  isDone = true;
  reader.join();
}

TEST_F(MacRunTimeTest, AnEventStaysSignalled) {
  std::unique_ptr<Orvi::Event> const event(runTime_.newEvent());
  std::thread waiter([&] { event->wait(); });
  event->set(true);
  waiter.join();
  // The waiter has not used up the signal, so a wait without any delay still succeeds. It also
  // makes no difference whether set came before the waiter's wait.
  EXPECT_TRUE(event->wait(0));
}

}  // namespace
