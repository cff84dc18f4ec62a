#pragma once

#include "core/image/rows/TiledRowComposer.h"

namespace Orvi {

/// Delivers the image's rows from the top one to the bottom one.
class TiledRowComposerTopDown : public TiledRowComposer {
 public:
  TiledRowComposerTopDown(TiledImage const* image, Size const& size, Offset const& offset,
                          RowProgression progression);
};

}  // namespace Orvi
