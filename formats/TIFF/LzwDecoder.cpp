/*
 * Expands LZW codes straight into the output buffer. The table holds no copies of long strings,
 * only their first eight bytes, their length and where they already lie in the output. Each call
 * of decode() rewrites the entries from 258 on, so one decoder can't serve two calls at the same
 * time.
 */
#include "formats/TIFF/LzwDecoder.h"

#include <algorithm>
#include <cstring>

#include "formats/common/io/ByteOrder.h"

namespace {

constexpr std::uint32_t clearCode = 256, endCode = 257, firstCode = 258;
constexpr int smallestWidth = 9, largestWidth = 12;
/// Copied at once, with bytes that aren't wanted yet.
constexpr std::size_t blockBytes = 16;

/// Codes of changing width, the highest bit first.
class Codes {
 public:
  explicit Codes(std::span<std::uint8_t const> coded) : coded_(coded) {}

  /// The end code behind the last one.
  std::uint32_t next() {
    std::size_t const byte = position_ / 8;
    // A partial code at the end is dropped, and decode() stops as at a regular end.
    if (position_ + width > coded_.size() * 8) return endCode;
    std::uint64_t bits;
    if (byte + sizeof bits <= coded_.size()) {
      bits = CodecSupport::loadBig<std::uint64_t>(&coded_[byte]);
    } else {
      // Fewer than eight bytes are left, so they are padded with zeros instead of reading past the
      // input.
      std::uint8_t last[sizeof bits] = {};
      std::copy(coded_.begin() + byte, coded_.end(), last);
      bits = CodecSupport::loadBig<std::uint64_t>(last);
    }
    int const shift = position_ % 8;
    position_ += width;
    // For the second 9-bit code, at bit 9, the load starts at byte 1 and the shift drops 1 bit. At
    // most 7 + 12 bits are needed of the 64.
    return static_cast<std::uint32_t>(bits << shift >> (64 - width));
  }

  int width = smallestWidth;

 private:
  std::span<std::uint8_t const> coded_;
  std::size_t position_ = 0;  // in bits
};

}  // namespace

LzwDecoder::LzwDecoder() {
  for (std::uint32_t code = 0; code < firstCode; ++code) {
    heads_[code] = code;
    starts_[code] = 0;
    lengths_[code] = 1;
  }
}

std::size_t LzwDecoder::decode(std::span<std::uint8_t const> coded,
                               std::span<std::uint8_t> bytes) {
  Codes codes(coded);
  std::uint32_t next = firstCode;
  std::size_t done = 0;
  // The string before, which becomes a new one with the first byte of this one.
  std::uint64_t lastHead = 0;
  std::uint32_t lastStart = 0, lastLength = 0;
  while (done < bytes.size()) {
    std::uint32_t const code = codes.next();
    if (code == endCode) break;
    if (code == clearCode) {
      next = firstCode;
      codes.width = smallestWidth;
      // With no string before it, the next code adds no entry. Old entries remain but are out of
      // reach, as codes above `next` are refused.
      lastLength = 0;
      continue;
    }
    bool const isNewest = code == next;
    if (code > next || (isNewest && lastLength == 0)) break;
    if (lastLength > 0 && next < numCodes) {
      // A code that is just being defined stands for the last string plus that string's own first
      // byte.
      std::uint64_t const first = (isNewest ? lastHead : heads_[code]) & 0xFF;
      heads_[next] = lastHead | (lastLength < 8 ? first << lastLength * 8 : 0);
      // The byte that extends the last string is the next one in the output, so the longer string
      // starts at the same place.
      starts_[next] = lastStart;
      lengths_[next] = static_cast<std::uint16_t>(lastLength + 1);
      ++next;
      // Codes widen one entry early: when `next` reaches 511, 512 >> 9 is 1 and the width becomes
      // 10.
      if ((next + 1) >> codes.width != 0 && codes.width < largestWidth) ++codes.width;
    }

    lastHead = heads_[code];
    lastLength = lengths_[code];
    lastStart = static_cast<std::uint32_t>(done);
    std::uint8_t* const to = &bytes[done];
    std::uint8_t const* const from = &bytes[starts_[code]];
    if (bytes.size() - done < lastLength + blockBytes) {
      // No room for more than is wanted.
      std::size_t const count = std::min<std::size_t>(lastLength, bytes.size() - done);
      for (std::size_t i = 0; i < count; ++i)
        to[i] = i < 8 ? static_cast<std::uint8_t>(lastHead >> i * 8) : from[i];
      done += count;
      continue;
    }
    // Goes before the copying, because the source of the newest string ends at to[0]. Surplus
    // bytes are overwritten by the next string.
    CodecSupport::storeLittle<std::uint64_t>(to, lastHead);
    if (lastLength > 8) {
      // The newest string ends with the first byte that is written here.
      if (to - from >= static_cast<std::ptrdiff_t>(blockBytes))
        for (std::size_t i = 8; i < lastLength; i += blockBytes)
          std::memcpy(to + i, from + i, blockBytes);
      else
        for (std::size_t i = 8; i < lastLength; ++i) to[i] = from[i];
      if (isNewest) to[lastLength - 1] = to[0];
    }
    done += lastLength;
  }
  return done;
}
