/*
 * Serves rows of an uncompressed image from a buffer that holds a group of rows of each block the
 * columns cross. The constructor cuts the columns into pieces, one per block; read() copies from
 * the buffer and, for a row outside it, has fetch() load a new group, where fetchPiece() asks the
 * block map for offsets and append() reads the bytes. Sample offsets are counted in bits, so that
 * packed and whole-byte samples share the arithmetic. Pixels of blocks that are left out aren't
 * written, so the destination has to be set beforehand, for which fillWithPad() gives the values.
 */
#include "formats/NITF/NITFPlainRows.h"

#include <algorithm>
#include <cstring>

#include "formats/common/io/ByteOrder.h"
#include "formats/NITF/NITFLocal.h"

using NITFLocal::compositeBand;

namespace {

constexpr std::int64_t bytesAtOnce = 2 << 20;
/// Reading over a gap of more bytes costs more than another call of the system.
constexpr std::int64_t longestGap = 8192;
constexpr int colourBytes = 4;

template <int bytes>
void gather(std::uint8_t const* from, std::int64_t step, int count, std::uint8_t* to) {
  for (int i = 0; i < count; ++i)
    std::memcpy(to + i * std::int64_t{bytes}, from + i * step, bytes);
}

/// `Step` can be a constant, with which the compiler joins many pixels at once.
template <typename Step>
void interleave(std::uint8_t const* const (&bands)[3], Step step, int count,
                std::uint8_t* pixels) {
  auto const [red, green, blue] = bands;
  for (std::int64_t i = 0; i < count; ++i)
    CodecSupport::storeLittle<std::uint32_t>(
        pixels + colourBytes * i,
        red[i * step] | green[i * step] << 8 | blue[i * step] << 16 | 0xFF000000u);
}

template <typename Word>
void fillWords(std::uint8_t* pixels, std::int64_t count, Word word) {
  for (std::int64_t i = 0; i < count; ++i)
    std::memcpy(pixels + i * sizeof word, &word, sizeof word);
}

}  // namespace

// Keeps references to stream and image, so both must outlive the object. bitsPerUnit_ has to stay
// declared before pixelBits_ and lineBits_, which are computed from it.
NITFPlainRows::NITFPlainRows(FormatStreamIo const& stream, NITFImageHeader const& image,
                             int band, int firstColumn, int lastColumn)
    : stream_(stream),
      fileSize_(stream.size()),
      image_(image),
      bands_{band},
      firstColumn_(firstColumn),
      lastColumn_(lastColumn),
      bitsPerUnit_(image.needAlign() ? 1 : 8),
      pixelBits_(image.getPixelOffset() * bitsPerUnit_),
      lineBits_(image.getLineOffset() * bitsPerUnit_) {
  if (band == compositeBand)
    bands_.assign(image.getColorBands().begin(), image.getColorBands().end());
  int const width = image.getBlockWidth();
  // Blocks 256 wide and columns 200 to 600 give pieces of 56, 256 and 89 columns, with 200, 0 and
  // 0 skipped.
  for (int column = firstColumn; column <= lastColumn; column += pieces_.back().count) {
    int const skipped = column % width;
    pieces_.push_back({column / width,
                       skipped,
                       std::min(width - skipped, lastColumn + 1 - column),
                       {}});
  }
}

bool NITFPlainRows::read(int row, int lastRow, std::uint8_t* destination, int firstBit) {
  if (row < 0) return false;
  if (row < firstRow_ || row >= firstRow_ + numRows_) {
    // Of a file that is cut short, the rows before the cut are still to be had.
    if (!isCutShort_) isCutShort_ = !fetch(row, rowsWorthReading(row, lastRow));
    // isCutShort_ stays set, so from the first failure on rows are fetched singly, and each
    // succeeds or fails by itself.
    if (isCutShort_ && !fetch(row, 1)) return false;
  }
  std::int64_t const rowStart = (row - firstRow_) * lineBits_;
  bool const isColour = bands_.size() > 1;
  std::int64_t bit = firstBit;
  // A piece that is left out still moves `bit` on, so the next one lands in its own place.
  for (Piece const& piece : pieces_) {
    if (isColour)
      compose(piece, rowStart, destination + bit / 8);
    else if (piece.starts[0] >= 0)
      copySamples(piece.starts[0] + rowStart, piece.count, destination + bit / 8,
                  static_cast<int>(bit % 8));
    bit += std::int64_t{piece.count} *
           (isColour ? 8 * colourBytes : image_.getBitsPerSample());
  }
  return true;
}

int NITFPlainRows::rowsWorthReading(int row, int lastRow) const {
  std::int64_t const lineBytes = (lineBits_ + 7) / 8;
  std::int64_t const wantedBytes = (lastColumn_ - firstColumn_ + 1) * pixelBits_ / 8;
  // For few columns of long rows a group would mostly read gaps. With 20000 bytes a row and 1000
  // wanted, the gap of 19000 is over the limit.
  if (lineBytes > bytesAtOnce || lineBytes - wantedBytes > longestGap) return 1;
  std::int64_t const fitting =
      bytesAtOnce / (lineBytes * std::ssize(pieces_) * std::ssize(bands_));
  // A group never crosses into the next row of blocks, since each piece has one start per band and
  // the next block can lie elsewhere.
  int const leftInBlock = image_.getBlockHeight() - row % image_.getBlockHeight();
  return static_cast<int>(std::clamp<std::int64_t>(
      std::min(leftInBlock, lastRow + 1 - row), 1, std::max<std::int64_t>(fitting, 1)));
}

bool NITFPlainRows::fetch(int row, int count) {
  // Cleared first, so that after a failure no row counts as held.
  numRows_ = 0;
  storedBytes_ = 0;
  for (Piece& piece : pieces_)
    if (!fetchPiece(piece, row, count)) return false;
  firstRow_ = row;
  numRows_ = count;
  return true;
}

bool NITFPlainRows::fetchPiece(Piece& piece, int row, int count) {
  int const height = image_.getBlockHeight();
  std::int64_t const before = row % height * lineBits_ + piece.skipped * pixelBits_;
  // From the first sample of the first row to the last sample of the last, without the gap behind
  // it: 2 rows of 6144 bits and 10 pixels of 24 bits with 8-bit samples take 6144 + 216 + 8 = 6368
  // bits.
  std::int64_t const bits = (count - 1) * lineBits_ + (piece.count - 1) * pixelBits_ +
                            image_.getBitsPerSample();
  // Where the bands lie in the file, and what holds them all.
  Range ranges[3] = {};
  Range all{fileSize_, 0};
  std::int64_t apart = 0;
  for (std::size_t i = 0; i < bands_.size(); ++i) {
    std::int64_t& start = piece.starts[i];
    start = image_.getBlockMap()->position(piece.blockColumn, row / height, bands_[i]);
    if (start == NITFBlockMap::lost) return false;
    if (start == NITFBlockMap::notPresent) continue;
    start = start * bitsPerUnit_ + before;
    ranges[i] = {start / 8, (start + bits + 7) / 8};
    all = {std::min(all.start, ranges[i].start), std::max(all.end, ranges[i].end)};
    apart += ranges[i].end - ranges[i].start;
  }
  if (apart == 0) return true;

  // Interleaved bands are read once, not once each.
  bool const isJoined = all.end - all.start <= apart;
  // Ten pixels of three interleaved 8-bit bands span 28 bytes for each band, 84 apart but 30
  // together, so one read does. Bands that lie far from each other span more than their sum and
  // are read singly.
  if (isJoined && !append(all)) return false;
  for (std::size_t i = 0; i < bands_.size(); ++i) {
    if (piece.starts[i] < 0) continue;
    if (!isJoined && !append(ranges[i])) return false;
    std::int64_t const end = isJoined ? all.end : ranges[i].end;
    // Turns a bit of the file into a bit of stored_, where the bytes just read end at
    // storedBytes_. Start 8005 in bytes 1000 to 1010, first in the buffer, becomes 8005 + 8 * (10
    // - 1010) = 5.
    piece.starts[i] += 8 * (static_cast<std::int64_t>(storedBytes_) - end);
  }
  return true;
}

bool NITFPlainRows::append(Range range) {
  auto const count = static_cast<std::size_t>(range.end - range.start);
  // A mask can name the same bytes for any number of blocks.
  auto const most = static_cast<std::size_t>(fileSize_ + 32 * bytesAtOnce);
  if (range.end > fileSize_ || storedBytes_ + count > most) return false;
  // The buffer only grows, and growing can move it, so pieces keep offsets and no pointers.
  if (stored_.size() < storedBytes_ + count) stored_.resize(storedBytes_ + count);
  storedBytes_ += count;
  return stream_.readAt(range.start, {&stored_[storedBytes_ - count], count});
}

void NITFPlainRows::copySamples(std::int64_t start, int count, std::uint8_t* destination,
                                int bit) const {
  int const bits = image_.getBitsPerSample();
  bool const isContiguous = pixelBits_ == bits;
  if (image_.needAlign()) {
    int const runs = isContiguous ? 1 : count;
    for (std::int64_t i = 0, to = bit; i < runs; ++i, to += bits, start += pixelBits_)
      NITFLocal::copyBits(destination, stored_.data(), to / 8, start / 8,
                          static_cast<int>(to % 8), static_cast<int>(start % 8),
                          isContiguous ? count * bits : bits);
    return;
  }
  // `bit` plays no part from here on: whole-byte samples need a destination that starts at a byte.
  std::uint8_t const* const from = &stored_[start / 8];
  int const bytes = bits / 8;
  if (isContiguous) {
    std::copy_n(from, std::int64_t{count} * bytes, destination);
  } else {
    auto const gatherWords = bytes == 1   ? gather<1>
                             : bytes == 2 ? gather<2>
                             : bytes == 4 ? gather<4>
                                          : gather<8>;
    gatherWords(from, pixelBits_ / 8, count, destination);
  }
  // Swapped in the destination, as the stored rows can be asked for again.
  NITFUtil::SwapWords(destination, bytes, count, bytes);
}

void NITFPlainRows::compose(Piece const& piece, std::int64_t rowStart,
                            std::uint8_t* pixels) const {
  auto const isThere = [](std::int64_t start) { return start >= 0; };
  if (std::ranges::none_of(piece.starts, isThere)) return;
  std::int64_t const step = pixelBits_ / 8;
  std::vector<std::uint8_t> pad;  // for a band that alone is left out
  if (!std::ranges::all_of(piece.starts, isThere))
    pad.assign(piece.count * step, static_cast<std::uint8_t>(image_.getNoDataValue()));
  // The pad has the same step as a stored row, so the loop needs no case for a missing band.
  std::uint8_t const* bands[3];
  std::ranges::transform(piece.starts, bands, [&](std::int64_t start) {
    return isThere(start) ? &stored_[(start + rowStart) / 8] : pad.data();
  });

  if (step == 1)
    interleave(bands, std::integral_constant<int, 1>(), piece.count, pixels);
  else
    interleave(bands, step, piece.count, pixels);
  if (image_.getIREP() == NITFImageHeader::YCbCr601)
    NITFUtil::convertPixelsToRgb(pixels, piece.count, colourBytes);
}

void NITFPlainRows::fillWithPad(NITFImageHeader const& image, int band,
                                std::uint8_t* pixels, std::int64_t count) {
  std::uint64_t const pad = image.getNoDataValue();
  auto const byte = static_cast<std::uint8_t>(pad);
  if (band == compositeBand)
    return fillWords(pixels, count, std::array<std::uint8_t, 4>{byte, byte, byte, 255});
  switch (image.getBitsPerSample()) {
    case 1:
      std::fill_n(pixels, count / 8, pad != 0 ? 0xFF : 0);
      return NITFLocal::putRun(pixels + count / 8, pad != 0, 0,
                               static_cast<int>(count % 8));
    case 12: {
      // A pad of 0xABC becomes 0xABCABC, written as AB CA BC: two samples in three bytes. An odd
      // count also sets the low half of its last byte.
      std::uint64_t const pair = (pad & 0xFFF) * 0x1001;
      for (std::int64_t i = 0; i < (count * 12 + 7) / 8; ++i)
        pixels[i] = static_cast<std::uint8_t>(pair >> (16 - i % 3 * 8));
      return;
    }
    case 8:
      return fillWords(pixels, count, byte);
    case 16:
      return fillWords(pixels, count, static_cast<std::uint16_t>(pad));
    case 32:
      return fillWords(pixels, count, static_cast<std::uint32_t>(pad));
    default:
      return fillWords(pixels, count, pad);
  }
}
