#pragma once

#include "core/image/rows/TiledRowComposer.h"

namespace Orvi {

/// Delivers the image's columns from the left one to the right one.
class TiledRowComposerLeftRight : public TiledRowComposer {
 public:
  TiledRowComposerLeftRight(TiledImage const* image, Size const& size,
                            Offset const& offset, RowProgression progression);
};

}  // namespace Orvi
