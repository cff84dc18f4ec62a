/*
 * Lets libtiff read and write through a SeekableDataStreamInterface. StreamedXTIFF opens the
 * stream, rewinds it and hands libtiff the callbacks, with the stream itself as their client data.
 * The callbacks turn libtiff's 64-bit sizes and offsets into the int calls of the stream, and turn
 * exceptions into the failure value that each kind of call has. The handle has to be closed before
 * the stream, because libtiff can still write while it closes.
 */
#include "formats/TIFF/StreamedXTIFF.h"

#include <xtiffio.h>

#include <algorithm>
#include <cstdio>
#include <limits>

#include "core/base/ORVIException.h"

using Orvi::SeekableDataStreamInterface;

// No exception may pass through libtiff: what a stream throws is a failed call.
namespace {

constexpr std::int64_t largest = std::numeric_limits<int>::max();
constexpr toff_t failed = static_cast<toff_t>(-1);

template <typename Result, typename Call>
Result guarded(Result onFailure, Call call) noexcept {
  try {
    // Exceptions of this type are thrown as pointers, so whoever catches one has to delete it.
    return call();
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
  } catch (...) {
  }
  return onFailure;
}

SeekableDataStreamInterface& streamOf(thandle_t data) {
  return *static_cast<SeekableDataStreamInterface*>(data);
}

/// What fails is a short read: libtiff adds the answer to its position in the buffer,
/// whatever it is.
tmsize_t readStream(thandle_t data, void* buffer, tmsize_t wanted) {
  auto* const bytes = static_cast<unsigned char*>(buffer);
  tmsize_t done = 0;
  while (done < wanted) {
    // The stream counts in int, so a longer request is split into parts of at most 2147483647
    // bytes.
    int const most = static_cast<int>(std::min<tmsize_t>(wanted - done, largest));
    int const got = guarded(0, [&] {
      int answer = 0;
      streamOf(data).read(most, bytes + done, answer);
      return answer;
    });
    // An answer of 0 is the end or a failure. One above `most` would move `done` past the bytes
    // asked for, so it ends the loop too.
    if (got <= 0 || got > most) break;
    done += got;
  }
  return done;
}

tmsize_t writeStream(thandle_t data, void* buffer, tmsize_t count) {
  return guarded<tmsize_t>(-1, [&]() -> tmsize_t {
    auto const* const bytes = static_cast<unsigned char const*>(buffer);
    for (tmsize_t done = 0; done < count;) {
      int const part = static_cast<int>(std::min<tmsize_t>(count - done, largest));
      // One failed part fails the whole call, even when earlier parts were written.
      if (!streamOf(data).write(part, bytes + done)) return -1;
      done += part;
    }
    return count;
  });
}

toff_t seekStream(thandle_t data, toff_t offset, int whence) {
  return guarded(failed, [&]() -> toff_t {
    // toff_t is unsigned, so a step back by 8 arrives as 2^64 - 8; the cast makes it -8 again.
    // Distances that don't fit an int are refused rather than cut off.
    auto const distance = static_cast<std::int64_t>(offset);
    if (distance > largest || distance < -largest) return failed;
    auto const base = whence == SEEK_SET   ? SeekableDataStreamInterface::FromStart
                      : whence == SEEK_CUR ? SeekableDataStreamInterface::FromCurrent
                                           : SeekableDataStreamInterface::FromEnd;
    int const position = streamOf(data).seek(static_cast<int>(distance), base);
    return position < 0 ? failed : static_cast<toff_t>(position);
  });
}

int closeStream(thandle_t data) {
  return guarded(-1, [&] {
    streamOf(data).close();
    return 0;
  });
}

toff_t streamSize(thandle_t data) {
  return guarded<toff_t>(0, [&]() -> toff_t {
    auto& stream = streamOf(data);
    // The size is found by seeking to the end, so the position is noted first and restored
    // afterwards. Otherwise libtiff's next read would begin at the end.
    int const position = stream.seek(0, SeekableDataStreamInterface::FromCurrent);
    int const size = stream.seek(0, SeekableDataStreamInterface::FromEnd);
    stream.seek(std::max(position, 0), SeekableDataStreamInterface::FromStart);
    return std::max(size, 0);
  });
}

int mapStream(thandle_t data, void** base, toff_t* size) {
  *base = nullptr;
  *size = streamSize(data);
  // 0 says that nothing was mapped, and libtiff then reads through readStream.
  return 0;
}

void unmapStream(thandle_t, void*, toff_t) {}

}  // namespace

tiff* StreamedXTIFF(SeekableDataStreamInterface* stream, char const* name,
                    char const* mode) {
  auto const wanted = mode[0] == 'w' ? SeekableDataStreamInterface::Write
                                     : SeekableDataStreamInterface::Read;
  if (!stream->open(wanted)) return nullptr;
  // One that was open already can stand anywhere.
  seekStream(stream, 0, SEEK_SET);
  tiff* const handle =
      XTIFFClientOpen(name, mode, stream, readStream, writeStream, seekStream,
                      closeStream, streamSize, mapStream, unmapStream);
  // libtiff doesn't call closeStream for an open that failed, so the stream is closed here.
  if (!handle) stream->close();
  return handle;
}

void StreamedXTIFFClose(tiff* handle, SeekableDataStreamInterface* stream) {
  // What libtiff still has to write comes before the stream ends; its close comes with
  // it.
  XTIFFClose(handle);
  stream->close();
}
