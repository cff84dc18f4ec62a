#pragma once

#include "core/image/rows/TiledImageLeftRightColumnDecomposer.h"

namespace Orvi {

/// The first input row becomes the destination's right column.
class TiledImageRightLeftColumnDecomposer : public TiledImageLeftRightColumnDecomposer {
 public:
  TiledImageRightLeftColumnDecomposer(TiledImage* image, RowProviderInterface* input,
                                      Offset const& offset,
                                      RowComposer::RowProgression progression,
                                      bool transparent, ImagePixel key);
};

}  // namespace Orvi
