/*
 * Reads and writes a file through one buffer, whose meaning depends on `mode_`. When reading,
 * `position_` is the place in the file behind the buffer and `available_` counts the bytes not yet
 * handed out; the descriptor's own position plays no part. When writing, the descriptor's position
 * is where the buffer will go and `room_` tells how much is still free. A write error sets
 * `failed_`, which outlasts `close`, so that a caller can close first and ask afterwards.
 */
#include "formats/common/io/FormatStreamIo.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstring>

#include "core/base/ORVIException.h"
#include "core/runtime/Files.h"

namespace {

// Repeats a system call that a signal broke off before it did anything.
template <typename Call>
auto uninterrupted(Call call) {
  auto result = call();
  while (result < 0 && errno == EINTR) result = call();
  return result;
}

/// Reads until `count` bytes came or the file ended. The descriptor's own position isn't
/// used: processes that a host forks share it.
std::int64_t readAll(int descriptor, std::int64_t position, unsigned char* to,
                     std::int64_t count) {
  std::int64_t done = 0;
  while (done < count) {
    auto const got = uninterrupted([&] {
      return ::pread(descriptor, to + done, static_cast<std::size_t>(count - done),
                     position + done);
    });
    // An error ends the loop as the end of the file does; callers see only that fewer bytes came.
    if (got <= 0) break;
    done += got;
  }
  return done;
}

bool writeAll(int descriptor, unsigned char const* from, std::int64_t count) {
  while (count > 0) {
    auto const put = uninterrupted(
        [&] { return ::write(descriptor, from, static_cast<std::size_t>(count)); });
    // An answer of 0 counts as failure too, or the loop might never end.
    if (put <= 0) return false;
    from += put;
    count -= put;
  }
  return true;
}

}  // namespace

FormatStreamIo::FormatStreamIo() = default;

FormatStreamIo::FormatStreamIo(Orvi::FileSpecifier const& file) {
  FormatStreamIo::open(file, false);
}

FormatStreamIo::~FormatStreamIo() { FormatStreamIo::close(); }

void FormatStreamIo::open(Orvi::FileSpecifier file, bool forWriting) {
  if (descriptor_ > 0) return;
  path_ = file.string().toUtf8();
  if (!openPath(forWriting ? Write : Read))
    throw new Orvi::ORVIException(
        Orvi::AsciiStringBuffer("Bad File name. Cannot open file."));
  failed_ = false;
}

bool FormatStreamIo::open(StreamMode mode) {
  // Some codecs close a client's stream and come back to it.
  if (mode_ == Closed && mode == Read && !path_.empty()) openPath(Read);
  return mode_ == mode && descriptor_ > 0;
}

bool FormatStreamIo::openPath(StreamMode mode) {
  // To open a pipe for reading would wait until somebody writes into it.
  int const flags = mode == Write ? O_RDWR | O_CREAT | O_EXCL : O_RDONLY | O_NONBLOCK;
  descriptor_ =
      uninterrupted([&] { return ::open(path_.c_str(), flags | O_CLOEXEC, 0666); });
  if (descriptor_ == 0) {
    // The host closed its standard input. 0 means "not open" here, and to what the host
    // runs later.
    descriptor_ = ::fcntl(0, F_DUPFD_CLOEXEC, 3);
    ::close(0);
  }
  // Also reached when the copy of descriptor 0 couldn't be made.
  if (descriptor_ <= 0) {
    descriptor_ = -1;
    return false;
  }
  dropBuffer();
  position_ = 0;
  mode_ = mode;
  return true;
}

// A stream that is written keeps its position; only its waiting bytes go out.
bool FormatStreamIo::reset() {
  if (mode_ != Read) return flush();
  dropBuffer();
  position_ = 0;
  return true;
}

void FormatStreamIo::close() {
  if (descriptor_ <= 0) return;
  // Comes before the descriptor is closed and `mode_` changes, since `flush` needs both.
  flush();
  // Whatever close answers, the descriptor is gone; some file systems report a full disk
  // only here.
  if (::close(descriptor_) != 0 && errno != EINTR && mode_ == Write) failed_ = true;
  descriptor_ = -1;
  mode_ = Closed;
}

// `got` becomes -1 when nothing could be read, at the end of the file as well as after an error. A
// `count` below 1 leaves it unchanged.
void FormatStreamIo::read(int count, unsigned char* buffer, int& got) {
  if (count < 1) return;
  if (mode_ != Read) {
    got = -1;
    return;
  }
  int done = 0;
  auto const takeBuffered = [&] {
    int const taken = std::min(count - done, available_);
    std::memcpy(buffer + done, cursor_, static_cast<std::size_t>(taken));
    cursor_ += taken;
    available_ -= taken;
    done += taken;
  };
  takeBuffered();
  // Large reads go straight to the caller's memory. The buffer holds no more than `bufferBytes`,
  // so `takeBuffered` has emptied it by now and dropping it loses nothing.
  if (count >= bufferBytes) {
    dropBuffer();
    auto const direct = readAll(descriptor_, position_, buffer + done, count - done);
    position_ += direct;
    done += static_cast<int>(direct);
  }
  // One `pread` may bring less than is needed, so this goes on until the request is met or nothing
  // more comes.
  while (done < count && count < bufferBytes) {
    auto const fill = uninterrupted(
        [&] { return ::pread(descriptor_, buffer_, bufferBytes, position_); });
    position_ += std::max<decltype(fill)>(fill, 0);
    cursor_ = buffer_;
    // `lastFill_` keeps the size of this load, from which `seek64` works out how far back the
    // buffer reaches.
    lastFill_ = available_ = static_cast<int>(std::max<decltype(fill)>(fill, 0));
    if (fill <= 0) break;
    takeBuffered();
  }
  // If an error follows some bytes, those still count.
  got = done > 0 ? done : -1;
}

bool FormatStreamIo::write(int count, unsigned char const* data) {
  if (mode_ != Write || count < 0 || failed_) return false;
  // What waits must reach the file before newer bytes do. With 8000 bytes waiting, `room_` is 192,
  // so a write of 300 flushes first and then starts an empty buffer.
  if (count > room_ || count >= bufferBytes) {
    if (!flush()) return false;
  }
  if (count >= bufferBytes) {
    failed_ = !writeAll(descriptor_, data, count);
    return !failed_;
  }
  if (count > 0) std::memcpy(cursor_, data, static_cast<std::size_t>(count));
  cursor_ += count;
  room_ -= count;
  return true;
}

int FormatStreamIo::seek(int offset, SeekBase base) {
  std::int64_t const position = seek64(offset, base);
  // The move has been made even when its result is too large for an int.
  return position > INT_MAX ? -1 : static_cast<int>(position);
}

std::int64_t FormatStreamIo::seek64(std::int64_t offset, SeekBase base) {
  if (mode_ == Closed) return -1;
  // Asking for the position leaves the buffer as it is and writes nothing.
  if (offset == 0 && base == FromCurrent) return logicalPosition();
  if (mode_ == Write) {
    // The waiting bytes belong at the old position, so they go out before the descriptor moves.
    if (!flush()) return -1;
    int const from = base == FromStart ? SEEK_SET : base == FromEnd ? SEEK_END : SEEK_CUR;
    return ::lseek(descriptor_, offset, from);
  }
  std::int64_t const before = logicalPosition();
  std::int64_t const from = base == FromStart ? 0 : base == FromEnd ? size() : before;
  std::int64_t target = 0;
  // `size` answers -1 when it fails, which makes `from` negative. A target beyond the end is
  // allowed; reading there gives nothing.
  if (from < 0 || __builtin_add_overflow(from, offset, &target) || target < 0) return -1;
  // Short moves, as from field to field of a header, stay inside the buffer.
  std::int64_t const consumed = lastFill_ - available_;
  // With 8192 bytes loaded from the start and 8000 left, `before` and `consumed` are both 192, so
  // targets from 0 to 8192 stay in the buffer. Going to 100 moves `cursor_` back by 92 and raises
  // `available_` to 8092.
  if (target >= before - consumed && target <= before + available_) {
    cursor_ += target - before;
    available_ -= static_cast<int>(target - before);
  } else {
    dropBuffer();
    position_ = target;
  }
  return target;
}

bool FormatStreamIo::failed() const { return failed_; }

// Changes no member and gives `pread` its own position, so that several threads can call it at
// once while the stream stays open.
bool FormatStreamIo::readAt(std::int64_t position, std::span<std::uint8_t> bytes) const {
  auto const count = static_cast<std::int64_t>(bytes.size());
  return mode_ == Read && position >= 0 &&
         readAll(descriptor_, position, bytes.data(), count) == count;
}

std::int64_t FormatStreamIo::size() const {
  struct stat status;
  if (mode_ == Closed || ::fstat(descriptor_, &status) != 0) return -1;
  if (mode_ == Read || room_ == bufferBytes) return status.st_size;
  // Waiting bytes may lengthen the file or lie inside it. If 10000 bytes are stored, 500 waiting
  // behind them make 10500, but 500 waiting at the start leave 10000.
  return std::max<std::int64_t>(status.st_size, logicalPosition());
}

// Tries it out by creating the file and removing it again. `O_EXCL` makes it fail for a name that
// exists, so that no existing file is touched.
bool FormatStreamIo::isWriteableFilename(Orvi::FileSpecifier const& file) {
  std::string const path = file.path();
  int const descriptor = uninterrupted(
      [&] { return ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600); });
  if (descriptor < 0) return false;
  ::close(descriptor);
  ::unlink(path.c_str());
  return true;
}

bool FormatStreamIo::doesFileExist(Orvi::FileSpecifier const& file) {
  return Orvi::isReadableFile(file);
}

bool FormatStreamIo::removeFile(Orvi::FileSpecifier const&) { return true; }

/// Writes what waits in the buffer. After a failure nothing more is written: the file has
/// a gap.
bool FormatStreamIo::flush() {
  if (mode_ == Write && descriptor_ > 0 && room_ < bufferBytes) {
    if (!failed_) failed_ = !writeAll(descriptor_, buffer_, bufferBytes - room_);
    // Emptied after a failure too; those bytes are lost, and `failed_` tells so.
    dropBuffer();
  }
  return !failed_;
}

std::int64_t FormatStreamIo::logicalPosition() const {
  // The buffer was loaded up to `position_`, so the reader is behind that by what it hasn't taken
  // yet.
  if (mode_ == Read) return position_ - available_;
  std::int64_t const position = ::lseek(descriptor_, 0, SEEK_CUR);
  // `bufferBytes - room_` bytes are waiting and will go to the descriptor's position.
  return position < 0 ? -1 : position + bufferBytes - room_;
}

// Resets the counts of both modes. Output that still waits is forgotten, so a writer has to send
// it off first.
void FormatStreamIo::dropBuffer() {
  cursor_ = buffer_;
  available_ = 0;
  lastFill_ = 0;
  room_ = bufferBytes;
}
