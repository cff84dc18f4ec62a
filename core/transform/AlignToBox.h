#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/blit/PixelCopier.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Delivers a box of the input's pixels, from `offset` on, and a fill colour where the
/// box lies outside the input.
class AlignToBox : public ImageFilter {
 public:
  /// An 8-bit RGBA fill makes RGBA of input that isn't RGB, and of colours without an
  /// alpha where they lie beside one that can be seen through. With `keepDataModel` the
  /// fill is a pixel of the input.
  AlignToBox(RowProviderInterface* input, Offset const& offset, Size const& box,
             ImagePixel fill, bool keepDataModel = false);
  ~AlignToBox() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  int numSpans() override;

 private:
  void passRowsAbove();

  Offset offset_;
  Size box_;
  Size inputSize_;
  int rowsDone_ = 0;
  int filledLeft_;
  int firstCopied_;
  int numCopied_;
  DataBuffer inputRow_;
  ImagePixel fill_;
  std::unique_ptr<PixelCopier> copier_;
};

}  // namespace Orvi
