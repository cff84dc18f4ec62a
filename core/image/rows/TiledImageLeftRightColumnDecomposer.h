#pragma once

#include "core/image/rows/TiledImageDecomposer.h"

namespace Orvi {

/// The first input row becomes the destination's left column.
class TiledImageLeftRightColumnDecomposer : public TiledImageDecomposer {
 public:
  TiledImageLeftRightColumnDecomposer(TiledImage* image, RowProviderInterface* input,
                                      Offset const& offset,
                                      RowComposer::RowProgression progression,
                                      bool transparent, ImagePixel key);

 protected:
  using TiledImageDecomposer::TiledImageDecomposer;
};

}  // namespace Orvi
