/*
 * Walks over the image's columns from the last to the first, each an output row, mirrored for
 * every progression but ColumnForward.
 */
#include "core/image/rows/TiledRowComposerRightLeft.h"

namespace Orvi {

TiledRowComposerRightLeft::TiledRowComposerRightLeft(TiledImage const* image,
                                                     Size const& size,
                                                     Offset const& offset,
                                                     RowProgression progression)
    : TiledRowComposer(image, size, offset, TileStrip::AlongColumn, LastToFirst,
                       progression != ColumnForward) {}

}  // namespace Orvi
