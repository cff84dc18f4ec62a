#include "core/blit/BitonalScanner.h"

#include "core/blit/OneBit.h"

class OneBitScanner : public Orvi::BitonalScanner {
 public:
  explicit OneBitScanner(int width) : width_(width) {}

  void setRow(unsigned char const* row) override {
    next_ = row;
    nextBit_ = 0;
    unread_ = width_;
    start_ = end_ = 0;
  }

  int getRun(int x, int& value) override {
    while (end_ <= x && unread_ > 0) {
      int const length = OneBit::getRun(next_, nextBit_, value_, unread_);
      unread_ -= length;
      start_ = end_;
      end_ += length;
    }
    if (start_ > x) return 0;
    value = value_;
    return end_ - x;
  }

 private:
  int const width_;
  unsigned char const* next_ = nullptr;
  int nextBit_ = 0;
  int unread_ = 0;
  // The run found last.
  int start_ = 0;
  int end_ = 0;
  int value_ = 0;
};

Orvi::BitonalScanner* newBitonalScanner(int width) { return new OneBitScanner(width); }
