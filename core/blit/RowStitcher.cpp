/*
 * Chooses the stitcher for a pixel size, a progression and a kind of transparency, and makes it
 * with `new`; the caller owns it. The progression is checked first, because the helpers rely on
 * its range and on the column values coming last in the enum.
 */
#include "core/blit/RowStitcher.h"

#include "core/blit/OneBitStitchers.h"
#include "core/blit/PixelStitchers.h"

using Orvi::DataModelAttributes;
using Orvi::ImagePixel;
using Orvi::RowStitcher;

namespace {

RowStitcher* newBitStitcher(RowStitcher::Progression progression, bool transparent) {
  if (progression >= RowStitcher::TopToBottom) {
    if (transparent) return new OneBitTransparentColumnRowStitcher(progression);
    return new OneBitColumnRowStitcher(progression);
  }
  if (transparent) return new OneBitTransparentRowRowStitcher(progression);
  if (progression == RowStitcher::RightToLeft) return new OneBitRightLeftRowStitcher;
  return new OneBitLeftRightRowStitcher;
}

// Opaque rows have a class for each direction, while columns share one that is told the
// progression.
template <typename Pixel>
RowStitcher* newPlainStitcher(RowStitcher::Progression progression) {
  if (progression >= RowStitcher::TopToBottom)
    return new Orvi::ColumnRowStitcher<Pixel>(progression);
  if (progression == RowStitcher::RightToLeft)
    return new Orvi::RightLeftRowStitcher<Pixel>;
  return new Orvi::LeftRightRowStitcher<Pixel>;
}

template <typename Pixel, typename Test>
RowStitcher* newTransparentStitcher(RowStitcher::Progression progression, Test test) {
  if (progression >= RowStitcher::TopToBottom)
    return new Orvi::TransparentColumnRowStitcher<Pixel, Test>(progression, test);
  return new Orvi::TransparentRowRowStitcher<Pixel, Test>(progression, test);
}

}  // namespace

RowStitcher* newRowStitcher(DataModelAttributes::BitsPerPixel bitsPerPixel,
                            RowStitcher::Progression progression, bool transparent,
                            ImagePixel const* key) {
  // Without this a value such as 7 would pass the `>=` tests of the helpers as a column.
  if (progression < RowStitcher::LeftToRight || progression > RowStitcher::BottomToTop)
    return nullptr;
  if (bitsPerPixel == DataModelAttributes::Bits1)
    return newBitStitcher(progression, transparent);
  // Only a key of type `PixelData32` has its value compared at this size; with another type the
  // alpha of each source pixel decides, and the key's value isn't used.
  if (transparent && bitsPerPixel == DataModelAttributes::Bits32 &&
      key->pixelType != DataModelAttributes::PixelData32)
    return newTransparentStitcher<std::uint32_t>(progression, Orvi::AlphaTest());
  return Orvi::makeForPixel<RowStitcher>(bitsPerPixel, [&](auto pixel) {
    using Pixel = decltype(pixel);
    // `key` is dereferenced only for transparent stitchers, so opaque ones may come with null.
    return transparent
               ? newTransparentStitcher<Pixel>(progression, Orvi::keyOf<Pixel>(*key))
               : newPlainStitcher<Pixel>(progression);
  });
}
