/*
 * Decodes the first frame of an animation into a palette and a sparse set of lines. The loop in
 * `decodeFirstFrame` reads chunk headers and passes each body to `decodeChunk`, whose helpers take
 * bytes from one shared reader and draw into `picture_`. Packets may reach outside the picture:
 * their bytes are still consumed, so the reader stays in step, but nothing is stored. Any read
 * past the end of the file throws.
 */
#include "formats/FLIC/FlicDecoder.h"

#include <algorithm>
#include <array>
#include <span>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/ByteReader.h"

namespace {

enum ChunkType : std::uint16_t {
  Colors256 = 4,
  WordDelta = 7,
  Colors64 = 11,
  ByteDelta = 12,
  Black = 13,
  ByteRun = 15,
  Copy = 16,
  Frame = 0xF1FA,
};

constexpr std::uint32_t chunkHeaderBytes = 6;
constexpr int reservedFrameBytes = 8;
constexpr int numEntries = 256;
// The words of a word delta that are no count of packets.
constexpr int skipsLines = 0x4000, setsLastPixel = 0x8000;

class FlicDecoder {
 public:
  // Reading starts directly behind the 128-byte file header. The palette has its full size from
  // the start, so entries that no chunk sets are black.
  FlicDecoder(FormatStreamIo& stream, FlicHeader const& header)
      : bytes_(stream, FlicHeader::bytes), width_(header.width), height_(header.height) {
    picture_.palette.resize(3 * numEntries);
  }

  FlicPicture decodeFirstFrame() &&;

 private:
  using Line = std::span<std::uint8_t>;

  // The decoding loops rely on this throw to end: without it, damaged counts could keep them
  // running on a file that has nothing left.
  void take(std::span<std::uint8_t> bytes) {
    bytes_.take(bytes);
    if (bytes_.hasEnded()) CodecSupport::failCorrupt();
  }
  template <typename T>
  T take() {
    std::array<std::uint8_t, sizeof(T)> bytes;
    take(bytes);
    return CodecSupport::loadLittle<T>(bytes.data());
  }

  /// Empty below the picture.
  Line line(std::int64_t y);
  /// These two drop what lies outside the line, and answer the column behind the packet.
  int takeLiteral(Line line, int x, int count);
  // `unitBytes` must be 1 or 2, as the unit buffer has two bytes and the repetition uses it as a
  // mask.
  int takeRun(Line line, int x, int count, int unitBytes);

  void decodeChunk(int type);
  void decodePalette(int factor);
  void decodeByteRun();
  void decodeByteDelta();
  void decodeWordDelta();

  CodecSupport::ByteReader bytes_;
  int const width_;
  int const height_;
  FlicPicture picture_;
};

// A line is created with zeros at its first use and keeps its pixels afterwards, so deltas draw
// over what is there. The comparison comes before the cast, since `y` may exceed an int.
FlicDecoder::Line FlicDecoder::line(std::int64_t y) {
  if (y >= height_) return {};
  return picture_.lines.try_emplace(static_cast<int>(y), width_).first->second;
}

int FlicDecoder::takeLiteral(Line line, int x, int count) {
  // With 10 pixels, x = 8 and count = 5, 2 bytes are stored and 3 skipped. A column already beyond
  // the line gives 0.
  int const inside = std::clamp(static_cast<int>(line.size()) - x, 0, count);
  if (inside > 0) take(line.subspan(x, inside));
  bytes_.skip(count - inside);
  return x + count;
}

int FlicDecoder::takeRun(Line line, int x, int count, int unitBytes) {
  std::array<std::uint8_t, 2> unit;
  take(std::span(unit).first(unitBytes));
  int const end = x + count * unitBytes;
  // With x = 3, count = 2 and a unit of two bytes a and b, columns 3 to 6 become a, b, a, b.
  for (int i = x; i < std::min(end, static_cast<int>(line.size())); ++i)
    line[i] = unit[(i - x) & (unitBytes - 1)];
  return end;
}

// `factor` stretches 6-bit colours to bytes: 63 becomes 252.
void FlicDecoder::decodePalette(int factor) {
  int entry = 0;
  for (int packets = take<std::uint16_t>(); packets > 0; --packets) {
    entry += take<std::uint8_t>();
    int count = take<std::uint8_t>();
    // A byte can't hold 256, so 0 stands for the full palette.
    if (count == 0) count = numEntries;
    for (int i = 3 * entry; i < 3 * std::min(entry + count, numEntries); ++i)
      picture_.palette[i] = static_cast<std::uint8_t>(take<std::uint8_t>() * factor);
    entry += count;
  }
}

void FlicDecoder::decodeByteRun() {
  for (int y = 0; y < height_; ++y) {
    take<std::uint8_t>();  // the count of packets, too small for wide lines
    Line const pixels = line(y);
    for (int x = 0; x < width_;) {
      // Here a negative count announces literal pixels and a positive one a run; the delta chunks
      // use the signs the other way round.
      int const count = take<std::int8_t>();
      x = count < 0 ? takeLiteral(pixels, x, -count) : takeRun(pixels, x, count, 1);
    }
  }
}

void FlicDecoder::decodeByteDelta() {
  int const first = take<std::uint16_t>();
  int const end = first + take<std::uint16_t>();
  for (int y = first; y < end; ++y)
    for (int x = 0, packets = take<std::uint8_t>(); packets > 0; --packets) {
      x += take<std::uint8_t>();
      int const count = take<std::int8_t>();
      x = count >= 0 ? takeLiteral(line(y), x, count) : takeRun(line(y), x, -count, 1);
    }
}

void FlicDecoder::decodeWordDelta() {
  std::int64_t y = 0;
  for (int lines = take<std::uint16_t>(); lines > 0; --lines, ++y) {
    int word;
    // Words with a flag come before the packet count and may repeat; the first word with neither
    // flag is the count.
    while ((word = take<std::uint16_t>()) & (skipsLines | setsLastPixel)) {
      if (word & skipsLines)
        y += 0x10000 - word;
      else if (y < height_)
        line(y).back() = static_cast<std::uint8_t>(word);
    }
    for (int x = 0, packets = word; packets > 0; --packets) {
      x += take<std::uint8_t>();
      int const count = take<std::int8_t>();
      // Counts are in units of two pixels, so 3 means 6 literal bytes and -3 one pair drawn three
      // times.
      x = count > 0 ? takeLiteral(line(y), x, 2 * count) : takeRun(line(y), x, -count, 2);
    }
  }
}

void FlicDecoder::decodeChunk(int type) {
  switch (type) {
    case Colors256:
      return decodePalette(1);
    case Colors64:
      return decodePalette(4);
    case Black:
      return picture_.lines.clear();
    case ByteRun:
      return decodeByteRun();
    case ByteDelta:
      return decodeByteDelta();
    case WordDelta:
      return decodeWordDelta();
    case Copy:
      for (int y = 0; y < height_; ++y) take(line(y));
      return;
  }
}

FlicPicture FlicDecoder::decodeFirstFrame() && {
  bool isInFrame = false;
  // Until the frame's header is met, chunks are read without a limit; after it, only as many as it
  // announces. A frame chunk is entered rather than skipped, so its subchunks are the next headers
  // read.
  for (int chunksLeft = 0; !isInFrame || chunksLeft-- > 0;) {
    std::int64_t const start = bytes_.position();
    auto const size = take<std::uint32_t>();
    auto const type = take<std::uint16_t>();
    // A second frame header means that the first frame held fewer chunks than it announced.
    if (type == Frame && isInFrame) break;
    if (size < chunkHeaderBytes) CodecSupport::failCorrupt();
    if (type == Frame) {
      isInFrame = true;
      chunksLeft = take<std::uint16_t>();
      bytes_.skip(reservedFrameBytes);
    } else {
      decodeChunk(type);
      // Chunks may be padded, and some programs count them too short.
      bytes_.skip(std::max<std::int64_t>(start + size - bytes_.position(), 0));
    }
  }
  return std::move(picture_);
}

}  // namespace

FlicPicture decodeFirstFlicFrame(FormatStreamIo& stream, FlicHeader const& header) {
  if (!CodecSupport::canHold(stream.size(), header.height, header.width))
    CodecSupport::failCorrupt();
  return FlicDecoder(stream, header).decodeFirstFrame();
}
