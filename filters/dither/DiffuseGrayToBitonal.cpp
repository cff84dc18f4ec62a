#include "filters/dither/DiffuseGrayToBitonal.h"

#include "core/model/RgbGrayModel.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

constexpr int firstWhite = 127;

}  // namespace

DiffuseGrayToBitonal::DiffuseGrayToBitonal(RowProviderInterface* input)
    : BitonalizingFilter(firstWhite) {
  connectOrThrow(input, RgbGrayModel());
  startBitonal();
  errors_ = Diffuse(width());
}

void DiffuseGrayToBitonal::decide(std::uint8_t* grays) {
  int x = errors_.firstOf(0, width());
  for (int left = width(); left > 0; --left, x += errors_.direction()) {
    std::uint8_t const gray = grays[x];
    if (isTransparent(gray)) {
      errors_.distributeError(x, gray, errors_.errorAt(x));
      grays[x] = 0;
      continue;
    }
    int const wanted = errors_.wanted(x, gray);
    // By a mask: no branch predictor guesses these dots.
    int const shown = -int(wanted >= firstWhite) & 255;
    errors_.distributeError(x, gray, wanted - shown);
    grays[x] = std::uint8_t(shown);
  }
  errors_.finishRow();
}

}  // namespace OrviFilters
