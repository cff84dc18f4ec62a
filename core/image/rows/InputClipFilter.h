#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/BoundingBox.h"
#include "core/base/DataBuffer.h"
#include "core/base/Orientation.h"
#include "core/blit/PixelCopier.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// The part of its input that falls inside the destination of a paste.
class InputClipFilter : public ImageFilter {
 public:
  /// `box` is where the whole input would land; it becomes the part of it inside `clip`,
  /// which starts at (0, 0). The filter isn't valid when nothing lands there.
  InputClipFilter(BoundingBox const& clip, RowProviderInterface* input, BoundingBox& box);
  ~InputClipFilter() override;

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  /// The spans of the input, cut to the pixels that are delivered.
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;
  bool isValid() const override;

  /// Whether a source placed at the offset lies entirely inside the image.
  static bool contained(Size const& image, Size const& source, Offset const& offset);

  /// What is left to paste of an input that goes into an image in an orientation, its top
  /// left corner there at `offset`, which moves to where the rest begins: the input
  /// itself, a filter that owns it, or null when nothing lands inside; then the input is
  /// deleted.
  static RowProviderInterface* clipped(RowProviderInterface* input, Size const& image,
                                       Orientation orientation, Offset& offset);

 private:
  struct Span {
    std::int32_t start, count;
  };

  void takeSpans();

  DataBuffer inputRow_;
  std::unique_ptr<PixelCopier> copier_;
  std::int32_t row_ = 0;
  std::int32_t height_ = 0;
  std::int32_t skip_ = 0;
  std::int32_t width_ = 0;
  bool valid_ = true;
  std::vector<Span> spans_;
  std::size_t nextSpan_ = 0;
};

}  // namespace Orvi
