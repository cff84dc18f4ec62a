/*
 * Draws input rows as image rows from top to bottom, either copying them or, with the second
 * constructor, blending them.
 */
#include "core/image/rows/TiledImageTopDownRowDecomposer.h"

namespace Orvi {

TiledImageTopDownRowDecomposer::TiledImageTopDownRowDecomposer(
    TiledImage* image, RowProviderInterface* input, Offset const& offset,
    RowComposer::RowProgression progression, bool transparent, ImagePixel key)
    : TiledImageDecomposer(image, input, offset, TileStrip::AlongRow, FirstToLast,
                           progression != RowComposer::RowForward, transparent, key) {}

TiledImageTopDownRowDecomposer::TiledImageTopDownRowDecomposer(
    TiledImage* image, RowProviderInterface* input, Offset const& offset,
    RowComposer::RowProgression progression, int blend, bool transparent, ImagePixel key)
    : TiledImageTopDownRowDecomposer(image, input, offset, progression, transparent,
                                     key) {
  // The first constructor has already set a splitter, which this one replaces. It also makes the
  // drawing read the old pixels, even when transparent is false.
  blendThrough(
      newBlendingRowSplitter(RowSplitter::LeftToRight, blend, transparent, &key));
}

}  // namespace Orvi
