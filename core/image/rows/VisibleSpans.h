#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Rows that tell where they are at least half visible, before they are converted: what
/// they become may have no alpha, or the same value for what is transparent and what is
/// not.
class VisibleSpans : public ImageFilter {
 public:
  explicit VisibleSpans(RowProviderInterface* input);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  bool hasSpanInfo() const override;
  bool getNextSpan(int& firstColumn, int& numPixels) override;
  void restartSpans() override;
  int numSpans() override;

 private:
  struct Span {
    std::int32_t start, end;
  };

  /// Looks for them among the pixels from `start` to `end`.
  void findIn(std::uint8_t const* row, int start, int end);

  std::array<bool, 256> isHidden_{};  // for what has a table of colours
  std::vector<Span> spans_;           // of the last row
  std::size_t next_ = 0;
};

}  // namespace Orvi
