/*
 * Walks over the image's rows from the first to the last and mirrors them for every progression
 * but RowForward.
 */
#include "core/image/rows/TiledRowComposerTopDown.h"

namespace Orvi {

TiledRowComposerTopDown::TiledRowComposerTopDown(TiledImage const* image,
                                                 Size const& size, Offset const& offset,
                                                 RowProgression progression)
    : TiledRowComposer(image, size, offset, TileStrip::AlongRow, FirstToLast,
                       progression != RowForward) {}

}  // namespace Orvi
