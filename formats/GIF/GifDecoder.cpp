/*
 * Turns the sub-blocks of an image into rows of palette indices. `readRow` asks `decodeUpTo` for
 * enough pixels, which takes codes from `getCode`, extends the string table and appends each
 * string to `pixels_`. Strings can cross row ends, so the surplus stays there for the next call.
 * Rows must be read in stored order and be no longer than the header's width.
 */
#include "formats/GIF/GifDecoder.h"

#include <algorithm>
#include <cstring>

#include "formats/common/CodecSupport.h"

// Decoding stops once a row is full, so the last string starts inside the row. The buffer adds
// room for the longest string and for the bytes that a whole eight-byte piece writes beyond its
// end.
GifDecoder::GifDecoder(Orvi::SeekableDataStreamInterface& stream, GifHeader const& header)
    : bytes_(stream, header.dataStart),
      fileBytes_(CodecSupport::streamSize(stream)),
      minimumCodeSize_(header.minimumCodeSize),
      clearCode_(1 << header.minimumCodeSize),
      pixels_(header.width + numCodes + pieceBytes) {
  for (int code = 0; code < clearCode_; ++code) {
    auto const pixel = static_cast<std::uint8_t>(code);
    strings_[code] = {.tail = pixel, .prefix = 0, .length = 1, .first = pixel};
  }
  doClearCode();
}

/// Of a sub-block that the file's end cuts, it takes what is there.
bool GifDecoder::GetDataBlock() {
  std::int64_t const size = bytes_.take();
  if (bytes_.hasEnded()) return false;
  isClosed_ = size == 0;
  blockNext_ = 0;
  blockEnd_ = static_cast<int>(std::min(size, fileBytes_ - bytes_.position()));
  bytes_.take(std::span(block_).first(blockEnd_));
  return blockEnd_ > 0;
}

inline int GifDecoder::getCode() {
  // At most 11 bits are left when more are needed, so adding 32 fits easily in the 64-bit buffer.
  while (bitCount_ < codeSize_) {
    if (blockEnd_ - blockNext_ >= 4) {
      bits_ |= std::uint64_t{CodecSupport::loadLittle<std::uint32_t>(&block_[blockNext_])}
               << bitCount_;
      blockNext_ += 4;
      bitCount_ += 32;
    } else {
      if (blockNext_ == blockEnd_ && !GetDataBlock()) return noCode;
      bits_ |= std::uint64_t{block_[blockNext_++]} << bitCount_;
      bitCount_ += 8;
    }
  }
  int const code = static_cast<int>(bits_ & ((1u << codeSize_) - 1));
  bits_ >>= codeSize_;
  bitCount_ -= codeSize_;
  return code;
}

// The two codes after the pixels mean clear and end. With a minimum size of 8 these are 256 and
// 257, new strings start at 258 and codes have 9 bits. Old strings needn't be erased, as codes are
// limited to `nextCode_`.
void GifDecoder::doClearCode() {
  codeSize_ = minimumCodeSize_ + 1;
  nextCode_ = clearCode_ + 2;
  previousCode_ = noCode;
}

/// The next code becomes the previous string and `pixel`.
inline void GifDecoder::addString(std::uint8_t pixel) {
  String string = strings_[previousCode_];
  int const used = string.length % pieceBytes;
  // The last piece is full, so a new one starts and the previous code stands for all before it. A
  // string of 8 pixels thus grows to 9 with one pixel in its tail.
  if (used == 0) {
    string.prefix = static_cast<std::uint16_t>(previousCode_);
    string.tail = 0;
  }
  string.tail |= std::uint64_t{pixel} << 8 * used;
  ++string.length;
  strings_[nextCode_++] = string;
  // Codes widen as soon as the next one no longer fits: at 512, 9 bits become 10. At 12 bits the
  // width stays.
  if (nextCode_ >> codeSize_ != 0 && codeSize_ < GifHeader::largestCodeSize) ++codeSize_;
}

inline void GifDecoder::putString(int code) {
  String const* string = &strings_[code];
  std::uint8_t* const start = &pixels_[decoded_];
  decoded_ += string->length;
  // Pieces are written from last to first, because each knows only its predecessor: 17 pixels go
  // to offsets 16, 8 and 0.
  for (std::uint8_t* piece = start + (string->length - 1u) / pieceBytes * pieceBytes;;
       piece -= pieceBytes) {
    CodecSupport::storeLittle<std::uint64_t>(piece, string->tail);
    if (piece == start) return;
    string = &strings_[string->prefix];
  }
}

/// Stops earlier when there are no more codes.
void GifDecoder::decodeUpTo(std::size_t count) {
  while (decoded_ < count && !isClosed_) {
    int code = getCode();
    if (code == noCode) return;
    if (code == clearCode_) {
      doClearCode();
      continue;
    }
    if (code == clearCode_ + 1) {
      isClosed_ = true;
      return;
    }
    if (previousCode_ == noCode) {
      // No string is known yet: a code that is no pixel is damage.
      pixels_[decoded_++] = static_cast<std::uint8_t>(code);
      // The mask keeps the previous code within the pixel codes, whose strings are always defined.
      previousCode_ = code & (clearCode_ - 1);
      continue;
    }
    // A code beyond the one being defined counts as that, so no string holds itself.
    code = std::min(code, nextCode_);
    // The string must be added before it is put out, since `code` may be the very one being
    // defined. That one starts with the previous string's first pixel. A full table takes no more
    // strings until a clear code.
    if (nextCode_ < numCodes)
      addString(strings_[code == nextCode_ ? previousCode_ : code].first);
    putString(code);
    previousCode_ = code;
  }
}

bool GifDecoder::readRow(std::span<std::uint8_t> row) {
  if (decoded_ - taken_ < row.size()) {
    // The unread rest moves to the front, so the buffer never needs to grow.
    decoded_ -= taken_;
    std::memmove(pixels_.data(), pixels_.data() + taken_, decoded_);
    taken_ = 0;
    decodeUpTo(row.size());
  }
  std::size_t const count = std::min(row.size(), decoded_ - taken_);
  if (count < row.size() && !isClosed_) CodecSupport::failCorrupt();
  std::fill(std::copy_n(pixels_.begin() + taken_, count, row.begin()), row.end(),
            missingIndex);
  taken_ += count;
  return count == row.size();
}
