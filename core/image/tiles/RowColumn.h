#pragma once

#include <cstdint>

namespace Orvi {

/// The position of a tile in its image: row, then column, from the top left.
class RowColumn {
 public:
  RowColumn() = default;
  RowColumn(int newRow, int newColumn) : row(newRow), column(newColumn) {}

  bool operator==(RowColumn const&) const = default;

  std::int32_t row = 0;
  std::int32_t column = 0;
};

}  // namespace Orvi
