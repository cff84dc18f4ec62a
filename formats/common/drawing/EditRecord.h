#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "formats/common/drawing/TrailerDirectory.h"

namespace Drawing {

/// What all raster edits have in common, in a file and as properties.
struct EditKinds {
  /// Files have the codes 0 and 4 for them.
  enum RasterOp : std::int32_t { Operation0 = 0, Operation1 = 1 };
  enum EditShape : std::int32_t { Rectangle, Polygon, Circle, Donut, Arc };
  static constexpr int mostPoints = 10;
};

struct EditRecord : EditKinds {
  Orvi::Point2d point(int index) const {
    return {values[2 * index], values[2 * index + 1]};
  }

  EditShape shape;
  RasterOp operation;
  int numPoints;  // of a polygon
  /// Corners, or a centre, the outer and inner radius, the start and end angle.
  std::array<double, 2 * mostPoints> values;
};

/// The records that make sense, of an entry whose block has `blockBytes`. None when the
/// file doesn't hold such a block.
std::optional<std::vector<EditRecord>> readEditRecords(Stream& stream,
                                                       DirectoryEntry const& entry,
                                                       std::int64_t blockBytes);

}  // namespace Drawing
