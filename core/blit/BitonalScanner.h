#pragma once

namespace Orvi {

/// Finds the runs of equal bits in a row, from left to right.
class BitonalScanner {
 public:
  virtual ~BitonalScanner() = default;

  virtual void setRow(unsigned char const* row) = 0;
  /// Pixels from `x` to the end of its run, whose bit goes into `value`.
  /// `x` must not go back: before the run found last the answer is 0, and `value` stays.
  virtual int getRun(int x, int& value) = 0;
};

}  // namespace Orvi

extern "C" {

Orvi::BitonalScanner* newBitonalScanner(int width);
}
