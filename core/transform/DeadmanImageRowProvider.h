#pragma once

#include <memory>

#include "core/image/Image.h"
#include "core/pipeline/WholeRows.h"

namespace Orvi {

/// Rows of an image that goes when they do.
class DeadmanImageRowProvider : public WholeRows {
 public:
  /// Reads the whole image. Takes ownership, also when this throws.
  explicit DeadmanImageRowProvider(Image* image);
  /// `reader` delivers rows of the image. Takes ownership of both.
  DeadmanImageRowProvider(Image* image, RowProviderInterface* reader);
  ~DeadmanImageRowProvider() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  Size size() const override;
  DataModel const* dataModel() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  int bytesPerRow() const override;
  bool isValid() const override;

 private:
  std::unique_ptr<Image> image_;
  std::unique_ptr<RowProviderInterface> reader_;  // goes first
};

}  // namespace Orvi
