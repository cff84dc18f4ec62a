#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/Offset.h"
#include "core/blit/PixelCopier.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// The input moved within its size, to the right and down or back. Its outermost column
/// and row are repeated beside it.
class MovedRows : public ImageFilter {
 public:
  MovedRows(RowProviderInterface* input, Offset const& distance);
  ~MovedRows() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  ImagePixel inputPixel(int x) const;

  Offset distance_;
  int rowsDone_ = 0;
  int rowsRead_ = 0;
  DataBuffer inputRow_;
  std::unique_ptr<PixelCopier> copier_;
};

}  // namespace Orvi
