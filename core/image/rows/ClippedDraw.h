#pragma once

#include <cstdint>
#include <vector>

#include "core/blit/RowSplitter.h"

namespace Orvi {

class RowProviderInterface;

/// Draws only those pixels of a row that its provider marks as holding data.
class ClippedDraw : public RowSplitter {
 public:
  /// Neither is owned. `mirrored`: the rows handed over are the provider's, mirrored.
  ClippedDraw(RowProviderInterface* input, RowSplitter* splitter, bool mirrored = false);

  /// The row must be the one that the provider delivered last.
  void setSourceRow(unsigned char* src, int width) override;
  void setDestinationIncrement(int rowPixels, int column) override;
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override;

 private:
  struct Span {
    std::int32_t start, end;
  };

  RowProviderInterface* const input_;
  RowSplitter* const splitter_;
  bool const mirrored_;
  /// Of the current row, from left to right.
  std::vector<Span> spans_;
};

}  // namespace Orvi
