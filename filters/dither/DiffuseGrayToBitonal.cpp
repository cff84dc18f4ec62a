#include "filters/dither/DiffuseGrayToBitonal.h"

#include "core/model/RgbGrayModel.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

constexpr int firstWhite = 127;

/// By a mask: no branch predictor guesses these dots.
constexpr int shownFor(int wanted) { return -int(wanted >= firstWhite) & 255; }

/// Each pixel waits for the share of the one before it, and a table gives that in half
/// the time of the division.
class RightShares {
 public:
  RightShares() {
    for (std::uint8_t level = 0; level < 128; ++level)
      for (int wanted = -255; wanted <= 255; ++wanted)
        shares_[level][wanted + 255] =
            Diffuse::rightShare(level, wanted - shownFor(wanted));
  }

  /// To be indexed by the wanted level.
  double const* of(int level) const {
    return &shares_[std::min(level, 255 - level)][255];
  }

 private:
  double shares_[128][511];
};

}  // namespace

DiffuseGrayToBitonal::DiffuseGrayToBitonal(RowProviderInterface* input)
    : BitonalizingFilter(firstWhite) {
  connectOrThrow(input, RgbGrayModel());
  startBitonal();
  errors_ = Diffuse(width());
}

void DiffuseGrayToBitonal::decide(std::uint8_t* grays) {
  static RightShares const rightShares;
  int const direction = errors_.direction();
  double carried = 0;
  for (int x = errors_.firstOf(0, width()), left = width(); left > 0;
       --left, x += direction) {
    std::uint8_t const gray = grays[x];
    auto const error = float(errors_.errorAt(x) + carried);
    if (isTransparent(gray)) {
      carried = Diffuse::rightShare(gray, error);
      errors_.distributeDown(x, gray, error);
      grays[x] = 0;
    } else {
      int const wanted = Diffuse::wanted(gray, error);
      carried = rightShares.of(gray)[wanted];
      errors_.distributeDown(x, gray, wanted - shownFor(wanted));
      grays[x] = std::uint8_t(shownFor(wanted));
    }
  }
  errors_.finishRow();
}

}  // namespace OrviFilters
