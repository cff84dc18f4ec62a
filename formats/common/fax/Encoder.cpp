/*
 * Codes rows of one-bit pixels, set bits black, as CCITT fax data, from the runs of a row alone or
 * from its changes against the row above. setupEncoder comes first, then encodeByRow to attach the
 * output and clear the state, then encodeRow as often as needed and endEncodingRows; encodeBlock
 * does those last three in one go. Codes gather in bits_ and leave as whole bytes through
 * storeByte, highest bit first; delivered() reverses them if the other order is wanted.
 */
#include "formats/common/fax/Encoder.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>

#include "formats/common/fax/CCITTCodes.h"

namespace {

/// The first column from `start` on whose bit is not `black`, `width` when there is none.
int runEnd(std::uint8_t const* row, int start, int width, bool black) {
  int const rowBytes = (width - 1) / 8 + 1;
  int column = start;
  while (column < width) {
    int const byte = column >> 3, bit = column & 7;
    std::uint64_t word = 0;
    int bytes = 1;
    // Eight bytes are read at once only where they all lie inside the row.
    if (byte + 8 <= rowBytes) {
      std::memcpy(&word, row + byte, 8);
      // Puts the leftmost pixel in the top bit, where countl_zero starts.
      word = __builtin_bswap64(word);
      bytes = 8;
    } else {
      word = std::uint64_t{row[byte]} << 56;
    }
    if (black) word = ~word;
    word <<= bit;
    int const same = std::countl_zero(word);
    int const seen = bytes * 8 - bit;
    // The shift brings in zeros from below, so a count that reaches `seen` says nothing about the
    // next pixels. Padding bits can stretch a run beyond the last column, hence the limit.
    if (same < seen) return std::min(column + same, width);
    column += seen;
  }
  return width;
}

}  // namespace

CCITTEncoder* CCITTEncoder::construct() { return new Encoder; }

Encoder::Encoder() = default;
Encoder::~Encoder() = default;

void Encoder::setupEncoder(CCITT::EncodeMethod method, CCITT::FillOrder fillOrder,
                           CCITT::EncodeFlags flags, int width) {
  method_ = method;
  fillOrder_ = fillOrder;
  // A width out of range becomes 0, which makes encodeRows refuse any data.
  width_ = width > 0 && width <= CCITT::widestRow ? width : 0;
  fillBeforeEol_ = (flags & CCITT::FillBeforeEol) != 0;
  byteAligned_ = (flags & CCITT::ByteAlignedRows) != 0;
  wordAligned_ = !byteAligned_ && (flags & CCITT::WordAlignedRows) != 0;
  withoutEol_ = (flags & CCITT::WithoutEol) != 0;
  reference_.clear();
}

bool Encoder::encodeBlock(unsigned char* rows, int size, unsigned char* output,
                          int capacity, int& produced) {
  encodeByRow(output, capacity);
  bool const coded = encodeRows(rows, size);
  if (coded) finishCoding();
  produced = delivered(0);
  return coded && !overflow_;
}

void Encoder::encodeByRow(unsigned char* output, int capacity) {
  output_ = output;
  capacity_ = output ? std::max(capacity, 0) : 0;
  count_ = 0;
  overflow_ = false;
  bits_ = 0;
  numBits_ = 0;
  totalBytes_ = 0;
  nextIsTwoDimensional_ = false;
  reference_.assign((static_cast<std::size_t>(width_) + 7) / 8, 0);
}

// Bits still waiting and totalBytes_ carry over, so the stream goes on unbroken at the start of
// the buffer.
void Encoder::resetOutputPointer() { count_ = 0; }

bool Encoder::encodeRow(unsigned char* rows, int size, int& produced) {
  int const before = count_;
  bool const coded = encodeRows(rows, size);
  produced = delivered(before);
  return coded && !overflow_;
}

void Encoder::endEncodingRows(int& produced) {
  int const before = count_;
  finishCoding();
  produced = delivered(before);
}

/// The bytes stored since the count was `before`, in the wanted bit order.
int Encoder::delivered(int before) {
  if (overflow_) return 0;
  // Earlier bytes were already reversed by the call that stored them.
  if (fillOrder_ != CCITT::MostSignificantFirst && count_ > before)
    ReverseBits(output_ + before, static_cast<unsigned long>(count_ - before));
  return count_ - before;
}

bool Encoder::encodeRows(std::uint8_t const* rows, int size) {
  if (size == 0) return true;
  auto const rowBytes = static_cast<int>(reference_.size());
  if (rowBytes == 0 || size < 0 || size % rowBytes != 0) return false;
  for (std::uint8_t const* row = rows; row < rows + size && !overflow_; row += rowBytes) {
    if (method_ == CCITT::Group4) {
      encodeTwoDimensional(row);
    } else {
      if (!withoutEol_) putEndOfLine();
      if (nextIsTwoDimensional_)
        encodeTwoDimensional(row);
      else
        encodeOneDimensional(row);
      // Every second row stands for itself, so that a damaged one spoils no more than the
      // next.
      if (method_ == CCITT::Group3TwoDimensional)
        nextIsTwoDimensional_ = !nextIsTwoDimensional_;
    }
    // The flag already speaks of the next row here: this one is kept only if the next is coded
    // against it.
    if (method_ == CCITT::Group4 || nextIsTwoDimensional_)
      std::memcpy(reference_.data(), row, reference_.size());
    storeWholeBytes();
  }
  return true;
}

void Encoder::finishCoding() {
  if (method_ == CCITT::Group4)
    for (int i = 0; i < 2; ++i) putBits(1, static_cast<int>(CCITT::endOfLine.size()));
  storePartialByte();
}

void Encoder::encodeOneDimensional(std::uint8_t const* row) {
  // Rows open with a white run, so one that begins black gets a white run of length 0.
  bool black = false;
  for (int column = 0; column < width_ && !overflow_; black = !black) {
    int const end = runEnd(row, column, width_, black);
    putRun(end - column, black);
    column = end;
  }
  if (!byteAligned_ && !wordAligned_) return;
  storePartialByte();
  // count_ won't do here, since resetOutputPointer sets it back in mid-stream.
  if (wordAligned_ && totalBytes_ % 2 != 0) storeByte(0);
}

// Take a width of 16, a white row above and black in columns 4 to 7. `change` is 4 and
// `changeAbove` 16, too far apart, so a horizontal code takes the runs 4 and 4 and `start` becomes
// 8. Then both changes are 16, and the vertical code for distance 0 ends the row.
void Encoder::encodeTwoDimensional(std::uint8_t const* row) {
  std::uint8_t const* const above = reference_.data();
  int start = 0;  // the first column not coded yet
  bool black = false;
  int change = runEnd(row, 0, width_, false);
  int changeAbove = runEnd(above, 0, width_, false);
  auto const put = [this](CCITT::tableentry const& word) {
    putBits(word.code, word.length);
  };

  while (!overflow_) {
    int const nextAbove = runEnd(above, changeAbove, width_, !black);
    int const distance = changeAbove - change;
    // A whole run above ends before this row changes: skip it and keep the colour.
    if (nextAbove < change) {
      put(CCITT::passcode);
      start = nextAbove;
    } else if (std::abs(distance) <= 3) {
      // A change at 11 below one at 10 has distance -1 and takes entry 2.
      put(CCITT::vcodes[static_cast<std::size_t>(distance + 3)]);
      start = change;
      black = !black;
    } else {
      int const end = runEnd(row, change, width_, !black);
      put(CCITT::horizcode);
      putRun(change - start, black);
      putRun(end - change, !black);
      start = end;
    }
    if (start >= width_) return;
    change = runEnd(row, start, width_, black);
    // The next change above to the other colour, right of `start`.
    changeAbove = runEnd(above, start, width_, !black);
    changeAbove = runEnd(above, changeAbove, width_, black);
  }
}

void Encoder::putRun(int length, bool black) {
  auto const& codes = black ? CCITT::TIFFFaxBlackCodes : CCITT::TIFFFaxWhiteCodes;
  auto const put = [&](int index) {
    auto const& word = codes[static_cast<std::size_t>(index)];
    putBits(word.code, word.length);
  };
  constexpr int lastMakeUp = CCITT::terminatingCodes - 1 + CCITT::longestMakeUp / 64;
  for (; length >= CCITT::longestMakeUp + 64; length -= CCITT::longestMakeUp)
    put(lastMakeUp);
  // A run of 200 takes the make-up code for 192, then the terminating code for 8. The terminating
  // code is written even for 0, as it ends the run.
  if (length >= 64) put(CCITT::terminatingCodes - 1 + length / 64);
  put(length % 64);
}

void Encoder::putEndOfLine() {
  int const length = static_cast<int>(CCITT::endOfLine.size());
  // Zero bits make the code end on a byte boundary: with 3 bits waiting and a code of 12, one is
  // added.
  if (fillBeforeEol_) putBits(0, (8 - (numBits_ + length) % 8) % 8);
  putBits(1, length);
  if (method_ == CCITT::Group3TwoDimensional) putBits(nextIsTwoDimensional_ ? 0 : 1, 1);
}

void Encoder::putBits(std::uint32_t code, int length) {
  // At most 7 bits remain after this, which leaves room for the new code.
  if (numBits_ + length > 64) storeWholeBytes();
  bits_ = bits_ << length | code;
  numBits_ += length;
}

void Encoder::storeWholeBytes() {
  while (numBits_ >= 8) {
    numBits_ -= 8;
    storeByte(static_cast<std::uint8_t>(bits_ >> numBits_));
  }
}

void Encoder::storePartialByte() {
  storeWholeBytes();
  if (numBits_ > 0) storeByte(static_cast<std::uint8_t>(bits_ << (8 - numBits_)));
  numBits_ = 0;
}

void Encoder::storeByte(std::uint8_t byte) {
  if (count_ >= capacity_) {
    overflow_ = true;
    return;
  }
  output_[count_++] = byte;
  ++totalBytes_;
}
