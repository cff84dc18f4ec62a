/*
 * Holds what filters from RGB to indices share: the palette, the key with its replacement, and the
 * walk over the spans. outputModel() casts unchecked, so a subclass must have set a palette model
 * first.
 */
#include "filters/convert/PalettingFilter.h"

#include "core/model/ColorTable.h"
#include "filters/common/Spans.h"

namespace OrviFilters {

using namespace Orvi;

PalettingFilter::PalettingFilter(RowProviderInterface* input, RgbColor const* colors,
                                 int count)
    : palette_(colors, count) {
  connectOrThrow(input, RgbModel());
}

void PalettingFilter::setKey(int key, int replacement) {
  key_ = key;
  replacement_ = replacement;
  // Without alpha in the input no pixel is keyed.
  keysAlpha_ = hasAlpha(inputModel());
}

void PalettingFilter::showKeyInModel() const {
  outputModel().setTransparent(key_);
  // Comes second, so an entry that is both ends up opaque.
  outputModel().setOpaque(replacement_);
}

RgbPaletteModel const& PalettingFilter::outputModel() const {
  return static_cast<RgbPaletteModel const&>(*dataModel());
}

void PalettingFilter::convertSpans(std::uint8_t* out,
                                   std::function<void(int, int)> const& convert) {
  // The key goes everywhere first, and the spans then overwrite it.
  if (hasSpanInfo()) std::fill_n(out, bytesPerRow(), keyIndex());
  forEachSpan(*input(0), convert);
  restartSpans();
}

}  // namespace OrviFilters
