#pragma once

#include "core/base/Orientation.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Delivers upright rows in an orientation, the way a frame stored in it would. Any
/// orientation but 0 buffers the whole input in the constructor.
class Orient : public ImageFilter {
 public:
  Orient(RowProviderInterface* input, Orientation orientation);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  int rowsRemaining_;
};

/// The input in an orientation, the input itself when that is 0. What comes out knows
/// nothing of the conversions before it, so that `fill` becomes one of its pixels here.
RowProviderInterface* orient(RowProviderInterface* input, Orientation orientation,
                             ImagePixel& fill);

}  // namespace Orvi
