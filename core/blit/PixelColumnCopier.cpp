/*
 * Makes the column copier for a pixel size; the caller owns it.
 */
#include "core/blit/PixelColumnCopier.h"

#include "core/blit/OneBitCopiers.h"
#include "core/blit/PixelCopiers.h"

Orvi::PixelColumnCopier* newPixelColumnCopier(
    Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
    Orvi::RowStitcher::Progression progression) {
  // Comes first, since `makeForPixel` gives null for single bits.
  if (bitsPerPixel == Orvi::DataModelAttributes::Bits1)
    return new OneBitColumnPixelCopier(progression);
  return Orvi::makeForPixel<Orvi::PixelColumnCopier>(bitsPerPixel, [&](auto pixel) {
    return new Orvi::ColumnPixelCopier<decltype(pixel)>(progression);
  });
}
