/*
 * Walks over the image's rows from the last to the first and mirrors them for every progression
 * but RowForward.
 */
#include "core/image/rows/TiledRowComposerBottomUp.h"

namespace Orvi {

TiledRowComposerBottomUp::TiledRowComposerBottomUp(TiledImage const* image,
                                                   Size const& size, Offset const& offset,
                                                   RowProgression progression)
    : TiledRowComposer(image, size, offset, TileStrip::AlongRow, LastToFirst,
                       progression != RowForward) {}

}  // namespace Orvi
