/*
 * Draws strips, and the lines in each, from last to first, with everything else left to the base
 * class; a progression other than RowForward mirrors the rows.
 */
#include "core/image/rows/TiledImageBottomUpRowDecomposer.h"

namespace Orvi {

TiledImageBottomUpRowDecomposer::TiledImageBottomUpRowDecomposer(
    TiledImage* image, RowProviderInterface* input, Offset const& offset,
    RowComposer::RowProgression progression, bool transparent, ImagePixel key)
    : TiledImageTopDownRowDecomposer(image, input, offset, TileStrip::AlongRow,
                                     LastToFirst, progression != RowComposer::RowForward,
                                     transparent, key) {}

}  // namespace Orvi
