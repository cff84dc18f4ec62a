/*
 * Chooses the splitter for a pixel size, a direction and a kind of transparency, and makes it with
 * `new`; the caller owns it. Single bits and 32-bit pixels with an RGB key are handled first,
 * since they have classes of their own; the other cases go through `makeForPixel`, which supplies
 * the pixel type.
 */
#include "core/blit/RowSplitter.h"

#include "core/blit/OneBitSplitters.h"
#include "core/blit/PixelSplitters.h"

using Orvi::DataModelAttributes;
using Orvi::ImagePixel;
using Orvi::RowSplitter;

namespace {

// Names both column values, so an unknown progression falls to the row splitters.
bool writesColumns(RowSplitter::Progression progression) {
  return progression == RowSplitter::TopToBottom ||
         progression == RowSplitter::BottomToTop;
}

RowSplitter* newBitSplitter(RowSplitter::Progression progression, bool transparent) {
  if (writesColumns(progression)) {
    if (transparent) return new OneBitTransparentColumnRowSplitter(progression);
    return new OneBitColumnRowSplitter(progression);
  }
  if (transparent) return new OneBitTransparentRowSplitter(progression);
  return new OneBitRowSplitter(progression);
}

template <typename Pixel, typename Test>
RowSplitter* newTransparentSplitter(RowSplitter::Progression progression, Test test) {
  if (writesColumns(progression))
    return new Orvi::TransparentPixelColumnRowSplitter<Pixel, Test>(progression, test);
  return new Orvi::TransparentPixelRowSplitter<Pixel, Test>(progression, test);
}

}  // namespace

RowSplitter* newRowSplitter(DataModelAttributes::BitsPerPixel bitsPerPixel,
                            RowSplitter::Progression progression, bool transparent,
                            ImagePixel const* key) {
  if (bitsPerPixel == DataModelAttributes::Bits1)
    return newBitSplitter(progression, transparent);
  // `key` is read only for transparent splitters of more than one bit, so it may be null
  // otherwise. This case must come before the general one, which would compare whole pixels with
  // the key instead of using their alpha.
  if (transparent && bitsPerPixel == DataModelAttributes::Bits32 &&
      key->pixelType == DataModelAttributes::PixelRgb) {
    // With 255 here the destination counts as opaque whatever its alpha bytes say; with 0 its own
    // alpha decides.
    Orvi::RgbaOver const over(key->value[3]);
    if (writesColumns(progression))
      return new RgbaTransparentColumnRowSplitter(progression, over);
    return new RgbaTransparentRowSplitter(progression, over);
  }
  // The return type is spelled out because the branches return pointers to different classes.
  return Orvi::makeForPixel<RowSplitter>(bitsPerPixel, [&](auto pixel) -> RowSplitter* {
    using Pixel = decltype(pixel);
    if (transparent)
      return newTransparentSplitter<Pixel>(progression,
                                           Orvi::KeyTest<Pixel>{key->as<Pixel>()});
    if (writesColumns(progression))
      return new Orvi::PixelColumnRowSplitter<Pixel>(progression);
    return new Orvi::PixelRowSplitter<Pixel>(progression);
  });
}

RowSplitter* newBlendingRowSplitter(RowSplitter::Progression progression, int blend,
                                    bool transparent, ImagePixel const*) {
  // The progression isn't checked for columns here: either class writes rows.
  if (transparent) return new RgbaTransparentBlendRowSplitter(progression, blend);
  return new RgbaBlendRowSplitter(progression, blend);
}
