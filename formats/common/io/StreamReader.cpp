/*
 * Lets several readers share one stream by passing a single turn between them. A reader that takes
 * the turn first saves the position of the one it interrupts, and that one seeks back there before
 * its next read or seek. The turn is a pointer that all of them share, so a reader clears it on
 * destruction if it still points to itself.
 */
#include "formats/common/io/StreamReader.h"

#include "formats/common/CodecSupport.h"
#include "formats/common/io/FormatStreamIo.h"

namespace CodecSupport {

namespace {

/// -1 when it isn't known.
std::int64_t positionOf(Orvi::SeekableDataStreamInterface* stream) {
  auto const here = Orvi::SeekableDataStreamInterface::FromCurrent;
  if (auto* const file = dynamic_cast<FormatStreamIo*>(stream))
    return file->seek64(0, here);
  return stream ? stream->seek(0, here) : -1;
}

}  // namespace

StreamReader::StreamReader(SharedStream const& shared)
    : stream_(shared.stream_),
      seekable_(dynamic_cast<Orvi::SeekableDataStreamInterface*>(&stream_)),
      current_(shared.current_) {
  takeTurn();
}

StreamReader::~StreamReader() {
  if (*current_ == this) *current_ = nullptr;
}

void StreamReader::takeTurn() {
  StreamReader* const other = *current_;
  if (other && other != this) other->interruptedAt_ = positionOf(seekable_);
  *current_ = this;
}

void StreamReader::resume() {
  if (*current_ == this) return;
  // Still -1 when the position was unknown at the interruption; then nothing can be restored.
  if (interruptedAt_ >= 0) {
    takeTurn();
    // Only after takeTurn, which saves where the other reader stood.
    if (seekTo(*seekable_, interruptedAt_)) return;
    *current_ = nullptr;
  }
  failCorrupt("Corrupt image file: The stream has been read by other rows");
}

void StreamReader::read(int count, unsigned char* bytes, int& got) {
  resume();
  stream_.read(count, bytes, got);
}

bool StreamReader::reset() {
  takeTurn();
  return stream_.reset();
}

int StreamReader::seek(int offset, SeekBase base) {
  if (!seekable_) return -1;
  resume();
  return seekable_->seek(offset, base);
}

}  // namespace CodecSupport
