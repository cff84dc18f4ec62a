#include "filters/dither/DiffuseGrayToBitonal.h"

#include "core/model/RgbGrayModel.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

constexpr int firstWhite = 127;

/// By a mask: no branch predictor guesses these dots.
constexpr int shownFor(int wanted) { return -int(wanted >= firstWhite) & 255; }

constexpr std::int64_t one = 65536;  // of a number in fixed point

/// The share of the next pixel in each unit of error, by input level.
std::array<std::int64_t, 256> rightShares() {
  std::array<std::int64_t, 256> shares;
  for (int level = 0; level < 256; ++level)
    shares[level] = std::int64_t(Diffuse::rightShare(std::uint8_t(level), double(one)));
  return shares;
}

/// Always `exact`. But the processor goes on with the guess at once, and takes that back
/// in the rare case that it was wrong. The compiler mustn't see that it isn't needed.
int confirmed(int guess, int exact) {
  bool const isRight = guess == exact;
  asm("" : "+r"(guess));
  if (!isRight) [[unlikely]] {
    guess = exact;
    asm volatile("" : "+r"(guess));
  }
  return guess;
}

}  // namespace

DiffuseGrayToBitonal::DiffuseGrayToBitonal(RowProviderInterface* input)
    : BitonalizingFilter(firstWhite) {
  connectOrThrow(input, RgbGrayModel());
  startBitonal();
  errors_ = Diffuse(width());
}

// Each pixel waits for the share of the one before it. In fixed point that comes in half
// the time, but is sometimes off by one level.
void DiffuseGrayToBitonal::decide(std::uint8_t* grays) {
  static std::array<std::int64_t, 256> const shares = rightShares();
  int const direction = errors_.direction();
  double carried = 0;
  std::int64_t fixedCarried = 0;
  for (int x = errors_.firstOf(0, width()), left = width(); left > 0;
       --left, x += direction) {
    std::uint8_t const gray = grays[x];
    float const fromAbove = errors_.errorAt(x);
    auto const error = float(fromAbove + carried);
    if (isTransparent(gray)) {
      carried = Diffuse::rightShare(gray, error);
      fixedCarried = std::int64_t(carried * one);
      errors_.distributeDown(x, gray, error);
      grays[x] = 0;
    } else {
      std::int64_t const guess = std::int64_t((gray + fromAbove) * one) + fixedCarried;
      int const wanted =
          confirmed(int(std::min(guess, 255 * one) / one), Diffuse::wanted(gray, error));
      int const missed = wanted - shownFor(wanted);
      carried = Diffuse::rightShare(gray, missed);
      fixedCarried = missed * shares[gray];
      errors_.distributeDown(x, gray, missed);
      grays[x] = std::uint8_t(shownFor(wanted));
    }
  }
  errors_.finishRow();
}

}  // namespace OrviFilters
