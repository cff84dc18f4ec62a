#include "formats/PSD/libPSD/PackBitsEncoder.h"

#include <algorithm>

namespace tenv::libPSD {

namespace {

constexpr int longestRun = 128;
constexpr unsigned char fullLiteral = longestRun - 1;
constexpr unsigned char runOfTwo = 0xFF;
constexpr unsigned char noRun = 0x80;

class Encoder {
 public:
  Encoder(unsigned char* out, int capacity) : out_(out), capacity_(capacity) {}

  /// Takes `count` equal bytes, which the next ones differ from.
  bool add(unsigned char byte, int count) {
    while (count > 0) {
      if (capacity_ - size_ < 2) return false;
      if (state_ == LiteralRun) {
        mergeOrEndLiteral(count);
      } else if (count > 1) {
        int const taken = std::min(count, longestRun);
        put(static_cast<unsigned char>(1 - taken));
        put(byte);
        state_ = state_ == Literal ? LiteralRun : Base;
        count -= taken;
      } else {
        addLiteral(byte);
        count = 0;
      }
    }
    return true;
  }

  int finish() {
    if (size_ % 2 == 0) return size_;
    if (size_ == capacity_) return -1;
    put(noRun);
    return size_;
  }

 private:
  /// What was emitted last: an open literal run, one with a repeat run after it, or else.
  enum State { Base, Literal, LiteralRun };

  void put(unsigned char byte) { out_[size_++] = byte; }

  void addLiteral(unsigned char byte) {
    if (state_ == Literal) {
      ++out_[header_];
    } else {
      header_ = size_;
      put(0);
    }
    put(byte);
    state_ = out_[header_] == fullLiteral ? Base : Literal;
  }

  /// Two equal bytes between literal ones are cheaper as literal bytes.
  void mergeOrEndLiteral(int nextCount) {
    state_ = Base;
    if (nextCount > 1 || out_[size_ - 2] != runOfTwo || out_[header_] + 2 > fullLiteral)
      return;
    out_[header_] += 2;
    out_[size_ - 2] = out_[size_ - 1];
    if (out_[header_] < fullLiteral) state_ = Literal;
  }

  unsigned char* out_;
  int capacity_;
  int size_ = 0;
  int header_ = 0;  // of the last literal run
  State state_ = Base;
};

}  // namespace

int PSDPackBitsEncode(unsigned char const* in, int length, unsigned char* out,
                      int capacity) {
  Encoder encoder(out, capacity);
  for (int start = 0, end = 0; start < length; start = end) {
    while (end < length && in[end] == in[start]) ++end;
    if (!encoder.add(in[start], end - start)) return -1;
  }
  return encoder.finish();
}

}  // namespace tenv::libPSD
