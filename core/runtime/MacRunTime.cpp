/*
 * Carries out the run-time's services on POSIX calls, above all on files. Opening makes an
 * OpenFile, which addFile lists under an id. A transfer takes a ticket from a fixed set, looks up
 * the id through openFileOf, runs to its end in the calling thread and leaves its outcome in the
 * ticket. The ticket stays taken until releaseIOTicket; the file stays open until closeFile has
 * dropped it and the last running transfer is through. The list's lock and the ticket lock are
 * never held together.
 */
#include "core/runtime/MacRunTime.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#ifdef __APPLE__
#include <sys/mount.h>
#else
#include <linux/magic.h>
#include <sys/vfs.h>
#endif

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <limits>
#include <string>
#include <vector>

#include "core/base/ORVIException.h"
#include "core/runtime/MacEvent.h"
#include "core/runtime/MacHeap.h"
#include "core/runtime/MacMutexLock.h"
#include "core/runtime/MacReadWriteLock.h"
#include "core/runtime/TextConversion.h"

namespace Orvi {
namespace {

// Throws a pointer, so a handler must catch the exception by pointer.
[[noreturn]] void throwFileException(char const* message) {
  throw new TemporaryFilePagingSystemException(
      AsciiStringBuffer(message), TemporaryFilePagingSystemException::FileNotOpened);
}

/// Larger transfers take some systems up to five times as long.
constexpr std::size_t mostAtOnce = 1 << 18;

/// Calls `transfer` for the rest until all bytes are through, it fails or answers none.
template <typename Byte, typename Transfer>
bool transferAll(Byte* bytes, std::size_t numBytes, off_t offset, Transfer transfer) {
  // 600000 bytes go as 262144, 262144 and 75712. A short transfer just moves the start of the next
  // one. No bytes at all count as success.
  while (numBytes > 0) {
    ssize_t const done = transfer(bytes, std::min(numBytes, mostAtOnce), offset);
    if (done < 0 && errno == EINTR) continue;
    // A read answers 0 at the end of the file, so a range that reaches past it fails.
    if (done <= 0) return false;
    bytes += done;
    numBytes -= done;
    offset += done;
  }
  return true;
}

/// Without the holes, which take no room and would take it in the copy.
bool copyData(int from, int to) {
  struct stat status;
  // Gives the copy its full length first; what is skipped below then reads as zeros, as the holes
  // do in the source.
  if (fstat(from, &status) != 0 || ftruncate(to, status.st_size) != 0) return false;
  std::vector<unsigned char> bytes(mostAtOnce);
  off_t data, end = 0;
  // Seeking moves the file position, which processes share after a fork. The copy itself goes by
  // explicit offsets and doesn't depend on it.
  while ((data = lseek(from, end, SEEK_DATA)) >= 0 && data < status.st_size) {
    end = std::min(lseek(from, data, SEEK_HOLE), status.st_size);
    for (; data < end; data += bytes.size()) {
      // The last piece of a stretch is shorter, and the loop advances by this size.
      bytes.resize(std::min<off_t>(mostAtOnce, end - data));
      if (!transferAll(bytes.data(), bytes.size(), data,
                       [&](auto... rest) { return pread(from, rest...); }) ||
          !transferAll(bytes.data(), bytes.size(), data,
                       [&](auto... rest) { return pwrite(to, rest...); }))
        return false;
    }
  }
  return data >= 0 || errno == ENXIO;  // there is no more
}

// Holds the list's lock for a scope, so that early returns and exceptions release it too.
class FilesLocker {
 public:
  explicit FilesLocker(MacIdList& files) : files_(files) { files_.lockList(); }
  FilesLocker(FilesLocker const&) = delete;
  FilesLocker& operator=(FilesLocker const&) = delete;
  ~FilesLocker() { files_.unlockList(); }

 private:
  MacIdList& files_;
};

}  // namespace

/// Stays open until its last transfer is through, whoever closes it meanwhile.
class MacRunTime::OpenFile {
 public:
  enum class Use { Existing, New, Temporary };

  OpenFile(FileSpecifier const* file, Use use) {
    char const* const message =
        use == Use::Existing ? "Unable to open file." : "Unable to create file.";
    std::string const path = file ? file->path() : "";
    // A missing name fails like a file that can't be opened, before there is a descriptor to
    // close.
    if (path.empty()) throwFileException(message);
    if (use == Use::Temporary) {
      // The host may change its folder later.
      std::error_code error;
      auto const whole = std::filesystem::absolute(path, error);
      temporaryPath_ = error ? path : whole.string();
    }
    // Page files hold pictures, and lie where others can read.
    descriptor_ = use == Use::Existing
                      ? open(path.c_str(), O_RDONLY | O_CLOEXEC)
                      : open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC,
                             use == Use::Temporary ? 0600 : 0664);
    // For the two creating uses this includes a file that exists already, because of O_EXCL.
    if (descriptor_ < 0) throwFileException(message);
    // A host that is killed leaves no file without a name behind.
    if (use == Use::Temporary && unlink(path.c_str()) != 0) leftName_ = temporaryPath_;
  }
  OpenFile(OpenFile const&) = delete;
  OpenFile& operator=(OpenFile const&) = delete;
  ~OpenFile() {
    close(descriptor_);
    // Only the process that made the name removes it: a forked child that ends without a copy of
    // its own would otherwise take away its parent's.
    if (!leftName_.empty() && process_ == getpid()) unlink(leftName_.c_str());
  }

  int descriptor() const { return descriptor_; }

  /// Processes that a host forks would draw into each other's pages. So each goes on with
  /// a copy of its own. False when there is no room for it.
  bool becomeOwn() {
    pid_t const process = getpid();
    // Files that aren't temporary stay shared with the parent.
    if (temporaryPath_.empty() || process == process_) return true;
    // mkostemp replaces the six X with characters that make the name unique, and creates the file
    // for its owner only.
    std::string path = temporaryPath_ + ".XXXXXX";
    int const own = mkostemp(path.data(), O_CLOEXEC);
    if (own < 0) return false;
    // As in the constructor, the name goes at once where the system allows it; otherwise it is
    // kept for the destructor.
    bool const isNamed = unlink(path.c_str()) != 0;
    // On failure the old descriptor and process_ stay as they were, so the next use tries again.
    if (!copyData(descriptor_, own)) {
      close(own);
      if (isNamed) unlink(path.c_str());
      return false;
    }
    // Closes this process's descriptor only; the parent's stays open. No transfer here can be
    // using it, since openFileOf calls this under the list's lock before it gives the file out.
    close(descriptor_);
    descriptor_ = own;
    process_ = process;
    leftName_ = isNamed ? path : "";
    return true;
  }

 private:
  int descriptor_;
  std::string temporaryPath_;  // the first one, and the start of those of later copies
  std::string leftName_;       // where a system keeps the names of open files
  // The process whose pages the file holds; after a fork it differs from getpid() until becomeOwn
  // has made a copy.
  pid_t process_ = getpid();
};

MacRunTime::MacRunTime() : files_(std::numeric_limits<int>::max()) {}

// Drops the list's share in each file. The list deletes its nodes but not the objects in them, so
// this has to come first.
MacRunTime::~MacRunTime() {
  for (int n = 0; void* const listed = files_[n]; ++n)
    delete static_cast<std::shared_ptr<OpenFile>*>(listed);
}

double MacRunTime::hypotenuse(double a, double b) { return std::sqrt(a * a + b * b); }

ReadManyWriteOneLock* MacRunTime::newReadManyWriteOneLock() {
  return new MacReadWriteLock;
}

MutexLock* MacRunTime::newMutexLock() { return new MacMutexLock; }

Event* MacRunTime::newEvent() { return new MacEvent; }

bool MacRunTime::memoryInfo(unsigned int&, unsigned int&) { return true; }

TileHeap* MacRunTime::createHeap(unsigned int pageKilobytes, unsigned int pages) {
  return new MacHeap(pageKilobytes, pages);
}

// Answers 0 for no path and when the volume can't be asked. The file itself needn't exist, as only
// its folder is looked up; a bare name means the current folder.
long long MacRunTime::maximumFileBytesOnVolume(StringBuffer const* path) {
  if (!path) return 0;
  std::string const folder = std::filesystem::path(path->toUtf8()).parent_path().string();
  struct statfs volume;
  if (statfs(folder.empty() ? "." : folder.c_str(), &volume) != 0) return 0;
#ifdef __APPLE__
  bool const isFat = std::strcmp(volume.f_fstypename, "msdos") == 0;
  long long const blockBytes = volume.f_bsize;
#else
  bool const isFat = volume.f_type == MSDOS_SUPER_MAGIC;
  // The other size is what one transfer should have.
  long long const blockBytes = volume.f_frsize;
#endif
  // Sizes on FAT have 32 bits, so even with 10 GB available the answer stays just under 4 GiB.
  constexpr long long mostOnFat = 4294967294;
  // Multiplied in 64 bits, as the product soon outgrows 32. f_bavail leaves out blocks reserved
  // for the superuser.
  long long const available = blockBytes * static_cast<long long>(volume.f_bavail);
  return isFat ? std::min(available, mostOnFat) : available;
}

int MacRunTime::openFile(FileSpecifier const* file) {
  return addFile(std::make_shared<OpenFile>(file, OpenFile::Use::Existing));
}

int MacRunTime::createFile(FileSpecifier const* file) {
  return addFile(std::make_shared<OpenFile>(file, OpenFile::Use::New));
}

int MacRunTime::createTemporaryFile(FileSpecifier const* file) {
  return addFile(std::make_shared<OpenFile>(file, OpenFile::Use::Temporary));
}

int MacRunTime::addFile(std::shared_ptr<OpenFile> const& file) {
  // The list holds plain pointers, so the shared pointer itself goes on the heap. It stays owned
  // here until add has returned: if that throws, the file is closed again.
  auto listed = std::make_unique<std::shared_ptr<OpenFile>>(file);
  FilesLocker const locker(files_);
  int const id = files_.add(listed.get());
  listed.release();
  return id;
}

// Answers a share of its own, which keeps the descriptor open after the lock is gone even if
// another thread closes the id. Null when the id isn't listed or a forked process couldn't get its
// copy.
std::shared_ptr<MacRunTime::OpenFile> MacRunTime::openFileOf(int fileId) {
  FilesLocker const locker(files_);
  auto* const listed = static_cast<std::shared_ptr<OpenFile>*>(files_.get(fileId));
  return listed && (*listed)->becomeOwn() ? *listed : nullptr;
}

// Cuts the file or extends it with zeros; only an interrupted call is repeated.
long long MacRunTime::setFileSize(int fileId, long long numBytes) {
  if (auto const file = openFileOf(fileId))
    while (ftruncate(file->descriptor(), numBytes) != 0 && errno == EINTR) {
    }
  return numBytes;
}

void MacRunTime::closeFile(int fileId) {
  // Declared before the locker and so destroyed after it: closing the file, which can take a
  // while, happens without the lock. An unknown id leaves it null.
  std::unique_ptr<std::shared_ptr<OpenFile>> listed;
  FilesLocker const locker(files_);
  listed.reset(static_cast<std::shared_ptr<OpenFile>*>(files_.remove(fileId)));
}

MacFileIOTicket* MacRunTime::takeTicket(void* buffer, long long offset,
                                        MacFileIOTicket::Operation operation) {
  std::unique_lock lock(ticketLock_);
  auto ticket = tickets_.end();
  // With all tickets held, this sleeps until releaseIOTicket frees one. A thread that keeps
  // tickets while it asks for more can therefore wait for itself.
  ticketReleased_.wait(lock, [&] {
    ticket = std::ranges::find(tickets_, false, &MacFileIOTicket::held_);
    return ticket != tickets_.end();
  });
  ticket->held_ = true;
  // The ticket may still carry the error of its last use; validate sets only the status back.
  ticket->error_ = FileIOTicket::NoError;
  ticket->validate(buffer, offset);
  ticket->operation_ = operation;
  // The array never moves its tickets, so the pointer stays good while the run-time lives.
  return &*ticket;
}

FileIOTicket* MacRunTime::readFile(void* buffer, unsigned int numBytes, long long offset,
                                   int fileId) {
  // Taken before the file is looked up, so that an unknown id also has a ticket to report in. From
  // here on the ticket is this thread's alone and needs no lock.
  MacFileIOTicket* const ticket = takeTicket(buffer, offset, MacFileIOTicket::Read);
  auto const file = openFileOf(fileId);
  if (!file)
    ticket->recordError(FileIOTicket::FileNotOpen);
  else if (!transferAll(static_cast<unsigned char*>(buffer), numBytes, offset,
                        [&](auto... rest) { return pread(file->descriptor(), rest...); }))
    ticket->recordError(FileIOTicket::Incomplete);
  return ticket;
}

FileIOTicket* MacRunTime::writeFile(void const* buffer, unsigned int numBytes,
                                    long long offset, int fileId) {
  MacFileIOTicket* const ticket =
      takeTicket(const_cast<void*>(buffer), offset, MacFileIOTicket::Write);
  auto const file = openFileOf(fileId);
  if (!file)
    ticket->recordError(FileIOTicket::FileNotOpen);
  else if (!transferAll(
               static_cast<unsigned char const*>(buffer), numBytes, offset,
               [&](auto... rest) { return pwrite(file->descriptor(), rest...); }))
    ticket->recordError(FileIOTicket::Incomplete);
  return ticket;
}

void MacRunTime::releaseIOTicket(FileIOTicket* ticket) {
  if (!ticket) return;
  // Must be a ticket of this run-time: the cast isn't checked.
  auto* const released = static_cast<MacFileIOTicket*>(ticket);
  {
    std::lock_guard const lock(ticketLock_);
    released->invalidate();
    released->held_ = false;
  }
  // One ticket came free, so one waiter is enough.
  ticketReleased_.notify_one();
}

void MacRunTime::convertString(StringBuffer const& from, StringBuffer& to,
                               StringBuffer::CharacterType toType) {
  // A failed conversion isn't reported; it shows only in that the target is unchanged.
  convertText(from, to, toType);
}

void MacRunTime::convertStringToSystemDefault(StringBuffer const& from,
                                              StringBuffer& to) {
  // Text that is wide already is handed over without a check of its characters.
  if (from.type() == StringBuffer::Wide)
    to.set(from);
  else
    convertText(from, to, StringBuffer::Wide);
}

int MacRunTime::bytesInMultiByteString(char const* text) {
  // Counts the closing zero: "abc" gives 4. The text mustn't be null.
  return static_cast<int>(std::strlen(text) + 1);
}

void MacRunTime::runtimeAssert(void*, void*, unsigned int) {}

void MacRunTime::debugOutput(char*) {}

void* MacRunTime::debugTimer(int, char*) { return nullptr; }

int MacRunTime::debugTimerStop(void*) { return 0; }

void MacRunTime::updateLockStatus(int, int, int, LockOperation) {}

bool MacRunTime::isLoggingEnabled() { return false; }

MemoryAllocatorInterface* MacRunTime::getGeneralAllocator() { return &generalAllocator_; }

MemoryAllocatorInterface* MacRunTime::getLargeBlockAllocator() {
  return &largeBlockAllocator_;
}

FixedBlockHeapCreatorInterface* MacRunTime::getFixedBlockCreator() {
  return &fixedBlockCreator_;
}

void MacRunTime::debugOutputString(char*) {}

RunTimeInterface* makeRunTime() { return new MacRunTime; }

void destroyRunTime(RunTimeInterface* runTime) { delete runTime; }

}  // namespace Orvi
