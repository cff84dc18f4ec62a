#pragma once

#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/Offset.h"
#include "core/blit/PixelCopier.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// The input moved to the right and down within its size; its first column and row are
/// repeated before it.
class MovedRows : public ImageFilter {
 public:
  MovedRows(RowProviderInterface* input, Offset const& distance);
  ~MovedRows() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  Offset distance_;
  int rowsDone_ = 0;
  DataBuffer inputRow_;
  std::unique_ptr<PixelCopier> copier_;
};

}  // namespace Orvi
