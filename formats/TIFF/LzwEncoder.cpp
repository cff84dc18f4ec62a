/*
 * Compresses a buffer to TIFF LZW codes in one pass. The encoder extends the current string, whose
 * code is `prefix`, as long as the hash table knows it. On a miss it writes the prefix, stores the
 * longer string under the next code and starts again from the last byte. The table and the code
 * width have to change at exactly the steps where a decoder changes its own, so each put depends
 * on the order of the updates around it.
 */
#include "formats/TIFF/LzwEncoder.h"

#include "formats/common/io/ByteOrder.h"

namespace {

constexpr std::uint32_t clearCode = 256, endCode = 257, firstCode = 258;
/// The table is cleared when this code would be the next.
constexpr std::uint32_t lastCode = 4094;
constexpr int smallestWidth = 9;
/// Bytes after which the compression is compared with what it was.
constexpr std::int64_t checkInterval = 10000;

/// Codes of changing width, the highest bit first.
class Codes {
 public:
  explicit Codes(std::uint8_t* to) : to_(to) {}

  // Pending bits stand at the top of the 64-bit word. Eight bytes are stored each time, though
  // `to_` moves by whole bytes, so the target needs room beyond the last code. Code 256 in 9 bits
  // gives the byte 0x80 and leaves one bit pending.
  void put(std::uint32_t code) {
    numPending_ += width;
    pending_ |= std::uint64_t{code} << (64 - numPending_);
    CodecSupport::storeBig<std::uint64_t>(to_, pending_);
    to_ += numPending_ / 8;
    pending_ <<= numPending_ / 8 * 8;
    numPending_ %= 8;
  }
  std::uint8_t* end() const { return to_ + (numPending_ > 0); }

  int width = smallestWidth;

 private:
  std::uint8_t* to_;
  std::uint64_t pending_ = 0;
  int numPending_ = 0;
};

}  // namespace

std::size_t LzwEncoder::encode(std::span<std::uint8_t const> bytes, std::uint8_t* coded) {
  Codes codes(coded);
  std::uint32_t next = firstCode;
  // Since the table was cleared.
  std::int64_t bytesRead = 1, bitsWritten = smallestWidth, bestRatio = 0;
  std::int64_t nextCheck = checkInterval;
  auto const clear = [&] {
    strings_.fill(0);
    next = firstCode;
    // The decoder still reads at the old width here, so the clear code goes out before the width
    // falls back.
    codes.put(clearCode);
    bytesRead = bestRatio = 0;
    bitsWritten = codes.width;
    codes.width = smallestWidth;
  };
  strings_.fill(0);
  codes.put(clearCode);

  std::uint32_t prefix = bytes[0];
  for (std::uint32_t const byte : bytes.subspan(1)) {
    ++bytesRead;
    std::uint32_t const string = (prefix << 8 | byte) << 12;
    std::uint32_t slot = (byte * 40503 + prefix) % tableSize;
    std::uint32_t found;
    // Codes start at 258, so 0 can mark an empty slot. The odd step reaches every slot of the
    // power-of-two table, which never fills, so the search ends.
    while ((found = strings_[slot]) != 0 && (found ^ string) >> 12 != 0)
      slot = (slot + 5417) % tableSize;
    if (found != 0) {
      prefix = found & 0xFFF;
      continue;
    }

    codes.put(prefix);
    bitsWritten += codes.width;
    prefix = byte;
    strings_[slot] = string | next++;
    if (next == lastCode) {
      clear();
    } else if (next >> codes.width != 0) {
      // At 512 codes need a tenth bit: 512 >> 9 is 1.
      ++codes.width;
    } else if (bytesRead >= nextCheck) {
      nextCheck = bytesRead + checkInterval;
      // Bytes per bit with 8 binary places: 10000 bytes in 40000 bits give 64.
      std::int64_t const ratio = (bytesRead << 8) / bitsWritten;
      if (ratio <= bestRatio)
        clear();
      else
        bestRatio = ratio;
    }
  }

  codes.put(prefix);
  // The decoder counts a string for the last code too; without this step the end code could have
  // the wrong width.
  if (++next == lastCode) {
    codes.put(clearCode);
    codes.width = smallestWidth;
  } else if (next >> codes.width != 0) {
    ++codes.width;
  }
  codes.put(endCode);
  return codes.end() - coded;
}
