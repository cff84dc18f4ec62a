#pragma once

#include <memory>

#include "core/base/ImagePixel.h"
#include "core/blit/PixelCopier.h"
#include "core/pipeline/WholeRows.h"

namespace Orvi {

/// Rows of a single colour.
class BlankSource : public WholeRows {
 public:
  /// `color` is a pixel as `model` lays it out.
  BlankSource(Size size, ImagePixel color, DataModel const& model);
  BlankSource(BlankSource const&) = delete;
  BlankSource& operator=(BlankSource const&) = delete;
  ~BlankSource() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  Size size() const override;
  DataModel const* dataModel() const override;

 private:
  int rowsRemaining_;
  Size size_;
  std::unique_ptr<DataModel> model_;
  std::unique_ptr<PixelCopier> copier_;
  ImagePixel color_;
};

}  // namespace Orvi
