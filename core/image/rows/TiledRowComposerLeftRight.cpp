/*
 * Walks over the image's columns from the first to the last, each an output row, mirrored for
 * every progression but ColumnForward.
 */
#include "core/image/rows/TiledRowComposerLeftRight.h"

namespace Orvi {

TiledRowComposerLeftRight::TiledRowComposerLeftRight(TiledImage const* image,
                                                     Size const& size,
                                                     Offset const& offset,
                                                     RowProgression progression)
    : TiledRowComposer(image, size, offset, TileStrip::AlongColumn, FirstToLast,
                       progression != ColumnForward) {}

}  // namespace Orvi
