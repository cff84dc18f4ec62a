#pragma once

#include <memory>

#include "core/image/Orientation.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

class TiledImage;

/// Turns the rows of a frame stored in an orientation upright. Any orientation but 0
/// buffers the whole input in the constructor.
class ReorientFilter : public ImageFilter {
 public:
  ReorientFilter(RowProviderInterface* input, Orientation orientation);
  ~ReorientFilter() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  std::unique_ptr<TiledImage> image_;
};

}  // namespace Orvi
