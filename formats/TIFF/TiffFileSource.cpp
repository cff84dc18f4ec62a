/*
 * Lets libtiff read a file stream through callbacks whose handle is the TiffFileSource itself. A
 * read starts at `position_`, goes through readAt() and moves the position on by what came;
 * seeking only sets the position. Requests below 8192 bytes are copied out of one buffer, larger
 * ones go straight to the stream. The position and the buffer change with the calls, so one source
 * can't serve two threads at once.
 */
#include "formats/TIFF/TiffFileSource.h"

#include <xtiffio.h>

#include <algorithm>
#include <bit>
#include <cstdio>

#include "formats/common/io/ByteOrder.h"

namespace {

constexpr std::uint64_t bufferBytes = 8192;

/// Not mapped, and where the tiles lie is read when they are: there can be millions.
constexpr char const* readMode = "rmO";

}  // namespace

struct TiffFileSource::Calls {
  static TiffFileSource& source(thandle_t data) {
    return *static_cast<TiffFileSource*>(data);
  }
  static tmsize_t read(thandle_t data, void* bytes, tmsize_t count) {
    TiffFileSource& from = source(data);
    tmsize_t const got = from.readAt(from.position_, {static_cast<std::uint8_t*>(bytes),
                                                      static_cast<std::size_t>(count)});
    from.position_ += static_cast<std::uint64_t>(got);
    return got;
  }
  static tmsize_t write(thandle_t, void*, tmsize_t) { return -1; }
  static toff_t seek(thandle_t data, toff_t offset, int whence) {
    TiffFileSource& from = source(data);
    // toff_t is unsigned, so a step back comes as a huge number and the sum wraps round to the
    // right place.
    if (whence == SEEK_CUR) offset += from.position_;
    if (whence == SEEK_END) offset += from.size_;
    return from.position_ = offset;
  }
  static int close(thandle_t) { return 0; }
  static toff_t size(thandle_t data) { return source(data).size(); }
  // A mapped file that another program cuts short ends the process.
  static int map(thandle_t, void**, toff_t*) { return 0; }
  static void unmap(thandle_t, void*, toff_t) {}
};

TiffFileSource::TiffFileSource(std::shared_ptr<FormatStreamIo const> file,
                               std::uint64_t firstDirectory)
    : file_(std::move(file)),
      size_(static_cast<std::uint64_t>(std::max<std::int64_t>(file_->size(), 0))),
      firstDirectory_(firstDirectory) {
  buffer_.reserve(bufferBytes);  // here, as nothing may be thrown through libtiff
}

tiff* TiffFileSource::open(char const* name) {
  return XTIFFClientOpen(name, readMode, this, Calls::read, Calls::write, Calls::seek,
                         Calls::close, Calls::size, Calls::map, Calls::unmap);
}

std::int64_t TiffFileSource::readAt(std::uint64_t offset, std::span<std::uint8_t> bytes) {
  if (offset >= size_) return 0;
  std::uint64_t const there = size_ - offset;
  if (bytes.size() > there) bytes = bytes.first(static_cast<std::size_t>(there));
  if (bytes.size() >= bufferBytes) {
    if (!file_->readAt(static_cast<std::int64_t>(offset), bytes)) return 0;
  } else {
    // The request must lie in the buffer as a whole: with bytes 0 to 8191 there, 8 bytes at 8190
    // end at 8198 and refill it from 8190.
    if (offset < bufferStart_ || offset + bytes.size() > bufferStart_ + buffer_.size()) {
      // Never beyond what the constructor reserved, so this allocates nothing.
      buffer_.resize(static_cast<std::size_t>(std::min(there, bufferBytes)));
      bufferStart_ = offset;
      if (!file_->readAt(static_cast<std::int64_t>(offset), buffer_)) {
        // Else a later request could be answered with bytes that were never read.
        buffer_.clear();
        return 0;
      }
    }
    std::copy_n(buffer_.begin() + static_cast<std::ptrdiff_t>(offset - bufferStart_),
                bytes.size(), bytes.begin());
  }
  // Changes the caller's bytes only: the buffer keeps the header as the file has it.
  replaceFirstDirectory(offset, bytes);
  return static_cast<std::int64_t>(bytes.size());
}

/// libtiff reads the header at once.
void TiffFileSource::replaceFirstDirectory(std::uint64_t offset,
                                           std::span<std::uint8_t> bytes) const {
  constexpr std::uint8_t version = 42;  // others have their directory elsewhere
  if (offset != 0 || firstDirectory_ == 0 || bytes.size() < 8) return;
  bool const isLittle = bytes[0] == 'I';
  // The low byte of the version is at 2 in a little-endian header and at 3 in a big-endian one.
  if (bytes[isLittle ? 2 : 3] != version) return;
  CodecSupport::store<std::uint32_t>(&bytes[4],
                                     static_cast<std::uint32_t>(firstDirectory_),
                                     isLittle ? std::endian::little : std::endian::big);
}
