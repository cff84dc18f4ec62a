/*
 * Walks over the columns of tiles from left to right, each input row filling one image column; a
 * progression other than ColumnForward reverses the pixels within it.
 */
#include "core/image/rows/TiledImageLeftRightColumnDecomposer.h"

namespace Orvi {

TiledImageLeftRightColumnDecomposer::TiledImageLeftRightColumnDecomposer(
    TiledImage* image, RowProviderInterface* input, Offset const& offset,
    RowComposer::RowProgression progression, bool transparent, ImagePixel key)
    : TiledImageDecomposer(image, input, offset, TileStrip::AlongColumn, FirstToLast,
                           progression != RowComposer::ColumnForward, transparent, key) {}

}  // namespace Orvi
