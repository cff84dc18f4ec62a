#pragma once

#include "core/image/rows/TiledRowComposer.h"

namespace Orvi {

/// Delivers the image's rows from the bottom one to the top one.
class TiledRowComposerBottomUp : public TiledRowComposer {
 public:
  TiledRowComposerBottomUp(TiledImage const* image, Size const& size,
                           Offset const& offset, RowProgression progression);
};

}  // namespace Orvi
