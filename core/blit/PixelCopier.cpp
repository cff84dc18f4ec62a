/*
 * Chooses a copier by pixel size and transparency; the caller owns the new object.
 */
#include "core/blit/PixelCopier.h"

#include "core/blit/OneBitCopiers.h"
#include "core/blit/PixelCopiers.h"

using Orvi::DataModelAttributes;
using Orvi::ImagePixel;
using Orvi::PixelCopier;

PixelCopier* PixelCopier::construct(DataModelAttributes::BitsPerPixel bitsPerPixel,
                                    bool transparent, ImagePixel const* key) {
  return newPixelCopier(bitsPerPixel, transparent, key);
}

PixelCopier* newPixelCopier(DataModelAttributes::BitsPerPixel bitsPerPixel,
                            bool transparent, ImagePixel const* key) {
  // For single bits the key isn't read and may be null.
  if (bitsPerPixel == DataModelAttributes::Bits1) {
    if (transparent) return new OneBitTransparentPixelCopier;
    return new OneBitPixelCopier;
  }
  // Past this point `key` is read just for transparent copiers, so others may pass null. The RGBA
  // case comes before the general one, which would compare whole 32-bit values with the key
  // instead of using alpha.
  if (transparent && bitsPerPixel == DataModelAttributes::Bits32 &&
      key->pixelType == DataModelAttributes::PixelRgb)
    return new RgbaTransparentPixelCopier(Orvi::RgbaOver(key->value[3]));
  return Orvi::makeForPixel<PixelCopier>(bitsPerPixel, [&](auto pixel) -> PixelCopier* {
    using Pixel = decltype(pixel);
    if (!transparent) return new Orvi::WholePixelCopier<Pixel>;
    return new Orvi::TransparentPixelCopier<Pixel, Orvi::KeyTest<Pixel>>(
        Orvi::keyOf<Pixel>(*key));
  });
}

PixelCopier* newPixelBlender(int blend, bool transparent, ImagePixel const*) {
  if (transparent) return new RgbaTransparentBlender(blend);
  return new RgbaBlender(blend);
}
