/*
 * Reuses the column drawing of its base with the walk reversed, so strips and the columns in them
 * are filled from right to left.
 */
#include "core/image/rows/TiledImageRightLeftColumnDecomposer.h"

namespace Orvi {

TiledImageRightLeftColumnDecomposer::TiledImageRightLeftColumnDecomposer(
    TiledImage* image, RowProviderInterface* input, Offset const& offset,
    RowComposer::RowProgression progression, bool transparent, ImagePixel key)
    : TiledImageLeftRightColumnDecomposer(
          image, input, offset, TileStrip::AlongColumn, LastToFirst,
          progression != RowComposer::ColumnForward, transparent, key) {}

}  // namespace Orvi
