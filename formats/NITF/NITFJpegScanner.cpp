/*
 * Walks a segment's bytes once, from marker to marker, and notes where each JPEG stream starts.
 * find() goes on only until the wanted number is known, so later calls answer from starts_ or
 * resume where the last one stopped. The lock covers reader and list, as both move together.
 */
#include "formats/NITF/NITFJpegScanner.h"

namespace {

constexpr std::uint8_t markerByte = 0xFF;
constexpr std::uint8_t firstWithLength = 0xC0;
constexpr std::uint8_t firstRestart = 0xD0;
constexpr std::uint8_t startOfImage = 0xD8;
constexpr std::uint8_t startOfScan = 0xDA;

/// Whether a marker begins one of the segments that come before a scan.
bool isHeaderSegment(std::uint8_t marker) {
  return marker >= firstWithLength && (marker < firstRestart || marker > startOfScan);
}

}  // namespace

NITFJpegScanner::NITFJpegScanner(Orvi::SeekableDataStreamInterface& stream,
                                 std::int64_t start, std::int64_t end)
    : stream_(stream), start_(start), end_(end) {}

std::optional<std::int64_t> NITFJpegScanner::find(std::int64_t index) {
  std::lock_guard const guard(lock_);
  if (!bytes_) bytes_.emplace(stream_, start_);
  while (std::ssize(starts_) <= index)
    if (!findNext()) return std::nullopt;
  return starts_[index];
}

// The first start is searched for without skipping segments; after it, header segments are jumped
// over by their length up to the scan.
bool NITFJpegScanner::findNext() {
  // Tables and comments can hold the bytes of a start; coded pixels can't.
  bool isInHeader = !starts_.empty();
  while (auto const marker = nextMarker()) {
    if (*marker == startOfImage) {
      // The reader already stands behind both marker bytes.
      starts_.push_back(bytes_->position() - 2);
      return true;
    }
    isInHeader = isInHeader && isHeaderSegment(*marker);
    if (!isInHeader) continue;
    int const high = bytes_->take();
    int const length = high << 8 | bytes_->take();
    // The length counts its own two bytes, which are already taken.
    if (length > 2) bytes_->skip(length - 2);
  }
  return false;
}

std::optional<std::uint8_t> NITFJpegScanner::nextMarker() {
  bool followsMarkerByte = false;
  for (std::int64_t left = end_ - bytes_->position(); left > 0; --left) {
    std::uint8_t const byte = bytes_->take();
    if (bytes_->hasEnded()) break;
    if (followsMarkerByte && byte != markerByte) return byte;
    followsMarkerByte = byte == markerByte;
  }
  return std::nullopt;
}
