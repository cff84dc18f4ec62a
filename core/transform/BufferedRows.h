#pragma once

#include <cstdint>
#include <memory>

#include "core/image/ImageRep.h"
#include "core/image/Orientation.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// The rows of a whole image that goes when they do.
class BufferedRows : public RowProviderInterface {
 public:
  /// `pixels` are those under a static image; a tiled one has none.
  BufferedRows(std::unique_ptr<ImageRep> image, std::unique_ptr<std::uint8_t[]> pixels,
               Orientation orientation);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  Size size() const override;
  DataModel const* dataModel() const override;
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;
  int bytesPerRow() const override;
  bool isValid() const override;

 private:
  // Each reads from the one before it, so they go in reverse order.
  std::unique_ptr<std::uint8_t[]> pixels_;
  std::unique_ptr<ImageRep> image_;
  std::unique_ptr<RowProviderInterface> reader_;
};

}  // namespace Orvi
