#pragma once

#include <cstdint>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Makes 8-bit pixels fewer, at a fraction of a kernel's cost: each becomes the mean of
/// the ground that it covers. What lies on a border counts on both sides by its share, so
/// that nothing moves.
class BlockMean : public ImageFilter {
 public:
  /// So many input pixels can become one along each axis: rows are summed in 16 bits.
  static constexpr int most = 257;

  /// Converts the input to `model`, which has one byte a pixel, or four.
  BlockMean(RowProviderInterface* input, Size const& size, DataModel const& model);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

 private:
  /// Where a block ends: after this share of that input pixel.
  struct End {
    int pixel;
    float share;
  };

  /// Sums the rows of the next block and answers their weight.
  int addRows();
  template <typename Pixel>
  void addColumns();

  std::vector<End> columns_;
  int parts_;  // of an input row, which are its weight
  int rowsDone_ = 0;
  DataBuffer inputRow_;
  std::vector<std::uint16_t> rowSums_;
  std::vector<float> sums_;  // of whole blocks
};

}  // namespace Orvi
