#pragma once

#include <cstdint>
#include <memory>

#include "core/base/Offset.h"
#include "core/blit/RowStitcher.h"
#include "core/image/Orientation.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

class StaticImage;

/// The rows of a region of an image that lies in a client's buffer.
class StaticImageRowComposer : public RowProviderInterface {
 public:
  StaticImageRowComposer(StaticImage const* image, Size const& size, Offset const& offset,
                         Orientation orientation);
  ~StaticImageRowComposer() override;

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
  StaticImage const* const image_;
  Size size_;
  std::int32_t bytesPerRow_ = 0;
  std::int32_t delivered_ = 0;
  /// The image's row or column that comes next.
  std::int32_t line_ = 0;
  std::int32_t step_ = 1;
  std::int32_t start_ = 0;
  bool columns_ = false;
  std::unique_ptr<RowStitcher> stitcher_;
};

}  // namespace Orvi
