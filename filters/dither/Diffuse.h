#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace OrviFilters {

/// The errors of one channel on their way to the next pixel and the next row. Rows run
/// right and left in turns, and the weights depend on the pixel's level.
class Diffuse {
 public:
  struct Coefficients {
    std::int32_t right, downLeft, down, sum;
  };
  /// By input level.
  static std::array<Coefficients, 256> const mThreeCoefs;

  explicit Diffuse(int width = 0) : current_(std::size_t(width) + 2), next_(current_) {}

  /// 1 from left to right, else -1.
  int direction() const { return direction_; }
  /// The column at which a run is entered.
  int firstOf(int start, int count) const {
    return direction_ > 0 ? start : start + count - 1;
  }

  float errorAt(int x) const { return current_[x + 1]; }
  /// A level with the error that has reached it, from -255 to 255.
  static int wanted(std::uint8_t level, float error) {
    return std::clamp(int(float(level) + error), -255, 255);
  }

  // `level` is the pixel's own, without its error.
  void distributeError(int x, std::uint8_t level, double error) {
    add(current_[x + 1 + direction_], rightShare(level, error));
    distributeDown(x, level, error);
  }
  /// What goes to the next pixel.
  static double rightShare(std::uint8_t level, double error) {
    return mThreeCoefs[level].right * (error / mThreeCoefs[level].sum);
  }
  /// All the rest.
  void distributeDown(int x, std::uint8_t level, double error) {
    double const downLeft =
        mThreeCoefs[level].downLeft * (error / mThreeCoefs[level].sum);
    add(next_[x + 1 - direction_], downLeft);
    add(next_[x + 1], error - (rightShare(level, error) + downLeft));
  }

  void finishRow();

 private:
  static void add(float& sum, double error) { sum = float(sum + error); }

  // With room for the neighbours of the first and the last pixel.
  std::vector<float> current_;
  std::vector<float> next_;
  int direction_ = 1;
};

}  // namespace OrviFilters
