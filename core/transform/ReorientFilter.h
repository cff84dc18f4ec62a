#pragma once

#include "core/base/Orientation.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Turns the rows of a frame stored in an orientation upright. Any orientation but 0
/// buffers the whole input in the constructor.
class ReorientFilter : public ImageFilter {
 public:
  ReorientFilter(RowProviderInterface* input, Orientation orientation);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
};

}  // namespace Orvi
