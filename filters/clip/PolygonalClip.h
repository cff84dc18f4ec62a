#pragma once

#include <cstdint>
#include <vector>

#include "core/base/Point2d.h"
#include "filters/clip/SpanShape.h"

namespace OrviFilters {

/// A polygon with its vertices rounded to pixels, filled by the even-odd rule. One that
/// lies in a single row or column, or above row 0, has empty bounds and no spans.
class PolygonalClip : public SpanShape {
 public:
  /// How it joins the shapes before it.
  enum Operation : std::int32_t { Intersect, Unite };

  /// Copies the points, and joins the last to the first.
  PolygonalClip(int count, Orvi::Point2d const* points, Operation operation);

  PolygonalClip* clone() const override;
  Mode mode() override;

  Operation operation() const;

 private:
  /// A side that isn't level.
  struct Edge {
    int columnAt(int row) const;

    Orvi::Offset upper, lower;
  };

  void findSpans(int row) override;

  Operation operation_;
  std::vector<Edge> edges_;  // by their first row
  std::size_t nextEdge_ = 0;
  std::vector<Edge> active_;
  std::vector<int> columns_;
};

}  // namespace OrviFilters
