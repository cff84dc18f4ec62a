#pragma once

#include "core/base/DataBuffer.h"
#include "core/base/ImagePixel.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Whether nothing is seen through a pixel of the model.
bool coversGround(DataModel const& model, unsigned char const* pixel);

/// The input with a pixel more on all sides, which repeats the one beside it. Turned
/// images that touch overlap so much: their edges are mixed with what can't be seen, and
/// what lies under them would shine through the joint.
///
/// Only what covers all that lies under it is repeated. Beside the others lies the fill,
/// a pixel of the input's model.
class RepeatedEdges : public ImageFilter {
 public:
  RepeatedEdges(RowProviderInterface* input, ImagePixel const& fill);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override { return size().height - rowsDone_; }

 private:
  /// Puts the fill where a pixel doesn't cover.
  void keepCovering(unsigned char* pixels, int count) const;

  ImagePixel fill_;
  int bytesPerPixel_;
  int rowsDone_ = 0;
  DataBuffer row_;
};

}  // namespace Orvi
