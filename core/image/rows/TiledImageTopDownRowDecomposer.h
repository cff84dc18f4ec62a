#pragma once

#include "core/image/rows/TiledImageDecomposer.h"

namespace Orvi {

/// The first input row becomes the destination's top row.
class TiledImageTopDownRowDecomposer : public TiledImageDecomposer {
 public:
  TiledImageTopDownRowDecomposer(TiledImage* image, RowProviderInterface* input,
                                 Offset const& offset,
                                 RowComposer::RowProgression progression,
                                 bool transparent, ImagePixel key);
  /// Mixes RGBA rows into the image: `blend` from 0, the image, to 255, the input.
  TiledImageTopDownRowDecomposer(TiledImage* image, RowProviderInterface* input,
                                 Offset const& offset,
                                 RowComposer::RowProgression progression, int blend,
                                 bool transparent, ImagePixel key);

 protected:
  using TiledImageDecomposer::TiledImageDecomposer;
};

}  // namespace Orvi
