#pragma once

#include <cstdint>
#include <memory>

#include "core/image/Orientation.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

class ImageRep;

/// Delivers upright rows in an orientation, the way a frame stored in it would. Any
/// orientation but 0 buffers the whole input in the constructor.
class Orient : public ImageFilter {
 public:
  Orient(RowProviderInterface* input, Orientation orientation);
  ~Orient() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  std::unique_ptr<ImageRep> image_;
  std::unique_ptr<std::uint8_t[]> pixels_;  // under a static image
  RowProviderInterface* reader_ = nullptr;
  int rowsRemaining_ = 0;
};

}  // namespace Orvi
