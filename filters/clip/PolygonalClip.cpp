#include "filters/clip/PolygonalClip.h"

#include <cstdlib>

#include "core/base/WholePixel.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

/// Its maximum lies before `corner`, where an int has room for that.
BoundingBox emptyBoxAt(Offset corner) {
  Offset const before = movedBy(corner, -1, -1);
  return before == corner ? BoundingBox() : BoundingBox(corner, before);
}

}  // namespace

int PolygonalClip::Edge::columnAt(int row) const {
  std::int64_t const dx = std::int64_t(lower.x) - upper.x;
  auto const across = std::uint64_t(std::abs(dx));
  auto const dy = std::uint64_t(std::int64_t(lower.y) - upper.y);
  auto const down = std::uint64_t(std::int64_t(row) - upper.y);
  // In its first row an edge counts half a row down, so that a flat tip has a width.
  auto const moved =
      std::int64_t(down == 0 ? (across + dy) / (2 * dy) : (down * across + dy / 2) / dy);
  return int(upper.x + (dx < 0 ? -moved : moved));
}

PolygonalClip::PolygonalClip(int count, Point2d const* points, Operation operation)
    : operation_(operation) {
  if (count < 1 || !points) return;
  std::vector<Offset> vertices;
  for (int i = 0; i < count; ++i)
    vertices.emplace_back(nearestPixel(points[i].x), nearestPixel(points[i].y));
  bounds_.set(count, vertices.data());
  Offset const least = bounds_.minimum, most = bounds_.maximum;
  numRows_ = limitedToInt(std::int64_t(most.y) + 1);
  if (most.y < 0 || most.y == least.y || most.x == least.x) {
    bounds_ = emptyBoxAt(least);
    return;
  }

  Offset from = vertices.back();
  for (Offset const to : vertices) {
    if (from.y != to.y) edges_.push_back(from.y < to.y ? Edge{from, to} : Edge{to, from});
    from = to;
  }
  std::ranges::sort(edges_, {}, [](Edge const& edge) { return edge.upper.y; });
}

PolygonalClip* PolygonalClip::clone() const { return new PolygonalClip(*this); }

PolygonalClip::Mode PolygonalClip::mode() {
  return operation_ == Unite ? Union : Intersection;
}

PolygonalClip::Operation PolygonalClip::operation() const { return operation_; }

void PolygonalClip::findSpans(int row) {
  if (row == 0) {
    nextEdge_ = 0;
    active_.clear();
  }
  while (nextEdge_ < edges_.size() && edges_[nextEdge_].upper.y <= row)
    active_.push_back(edges_[nextEdge_++]);
  // An edge leaves its last row to the next edge, except at the very bottom.
  int const lastGone = row == bounds_.maximum.y ? row - 1 : row;
  std::erase_if(active_, [&](Edge const& edge) { return edge.lower.y <= lastGone; });

  columns_.clear();
  for (Edge const& edge : active_) columns_.push_back(edge.columnAt(row));
  std::ranges::sort(columns_);
  for (std::size_t i = 0; i + 1 < columns_.size(); i += 2)
    addSpan({columns_[i], columns_[i + 1]});
}

}  // namespace OrviFilters
