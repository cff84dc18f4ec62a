#pragma once

#include "core/image/rows/TiledRowComposer.h"

namespace Orvi {

/// Delivers the image's columns from the right one to the left one.
class TiledRowComposerRightLeft : public TiledRowComposer {
 public:
  TiledRowComposerRightLeft(TiledImage const* image, Size const& size,
                            Offset const& offset, RowProgression progression);
};

}  // namespace Orvi
