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

}  // namespace Orvi
