#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// 8-bit RGBA rows that tell where they can be seen: what they are converted to may have
/// no alpha.
class VisibleSpans : public ImageFilter {
 public:
  explicit VisibleSpans(RowProviderInterface* input);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;

  /// The rows for a transparent paste into an image of the model.
  static std::unique_ptr<RowProviderInterface> of(
      std::unique_ptr<RowProviderInterface> rows, DataModel const& image);

 private:
  struct Span {
    std::int32_t start, end;
  };

  std::vector<Span> spans_;  // of the last row
  std::size_t next_ = 0;
};

}  // namespace Orvi
