#pragma once

#include "core/image/rows/TiledImageTopDownRowDecomposer.h"

namespace Orvi {

/// The first input row becomes the destination's bottom row.
class TiledImageBottomUpRowDecomposer : public TiledImageTopDownRowDecomposer {
 public:
  TiledImageBottomUpRowDecomposer(TiledImage* image, RowProviderInterface* input,
                                  Offset const& offset,
                                  RowComposer::RowProgression progression,
                                  bool transparent, ImagePixel key);
};

}  // namespace Orvi
