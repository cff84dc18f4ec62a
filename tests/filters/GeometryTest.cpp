/*
 * Checks the convex hull, its smallest enclosing rectangle and the line segment helper. The
 * helpers fill a ConvexHull, ask for the number of corners and then fetch them, so that whole
 * lists can be compared. The rectangle has no expected values written down; it is measured against
 * a slow search over all pairs of points, for random points near the origin and far from it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "filters/geometry/ConvexHull.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace InternalFilters;
using Points = std::vector<Point2d>;

Points verticesOf(ConvexHull& hull) {
  // The calculation comes first, as it returns the number of corners and so the room that
  // getConvexHull needs.
  Points vertices(hull.calculateConvexHull());
  hull.getConvexHull(int(vertices.size()), vertices.data());
  return vertices;
}

Points hullOf(Points const& points) {
  ConvexHull hull(int(points.size()), points.data());
  return verticesOf(hull);
}

LineSegment2d segment(Point2d start, Point2d end) {
  LineSegment2d line;
  line.start = start;
  line.end = end;
  // Comes last, when both ends are known.
  line.set();
  return line;
}

TEST(Hull, HasCornersOnly) {
  // Inner points, repeated points and points on an edge such as (1, 0.5) are dropped. The corners
  // start at the lowest left one and run counterclockwise.
  EXPECT_EQ(hullOf({{1, 1}, {0.5, 0.5}, {0, 1}, {1, 0}, {0, 0}, {1.0, 0.5}, {1, 1}}),
            (Points{{0, 0}, {1, 0}, {1, 1}, {0, 1}}));
  // These points lie on one line except for the rounding of decimals like 0.1, which must not
  // produce extra corners.
  EXPECT_EQ(hullOf({{0.1, 0.3}, {0.2, 0.6}, {0.3, 0.9}, {0, 0}}),
            (Points{{0, 0}, {0.3, 0.9}}));
  // Points that are not finite are left out, and two equal points make a hull of one corner.
  EXPECT_EQ(hullOf({{NAN, 0.0f}, {2, 2}, {2, 2}, {0.0f, -INFINITY}}), (Points{{2, 2}}));
  EXPECT_THAT(hullOf({}), IsEmpty());
}

TEST(Hull, TakesLaterPoints) {
  ConvexHull hull;
  // The arguments are a corner and two sides, which add the four corners of a parallelogram.
  hull.appendCoords({1, 1}, {2, 0}, {0, 3});
  EXPECT_EQ(verticesOf(hull), (Points{{1, 1}, {3, 1}, {3, 4}, {1, 4}}));
  Point2d const tip(9, 2);
  hull.appendPoints(1, &tip);
  EXPECT_EQ(verticesOf(hull).at(2), tip);
  LineSegment2d const upright = segment({2, 0}, {2, 5});
  // The tip is 7 away from the line x = 2. With a direction only points on that side count: to the
  // left (1, 1) and (1, 4) are equally far and the lower index is returned. Along the line there
  // is nothing to find, hence -1.
  EXPECT_EQ(hull.farthestPointFromLine(upright), 2);
  EXPECT_EQ(hull.farthestPointFromLine(upright, {-1, 0}), 0);
  EXPECT_EQ(hull.farthestPointFromLine(upright, {0, 1}), -1);
}

TEST(Hull, ThetaRisesWithTheAngle) {
  std::vector<double> angles;
  for (Point2d const to : Points{{0, 0}, {1, 1}, {0, 1}, {-1, 0}, {0, -1}, {1, -1}})
    angles.push_back(ConvexHull().theta(to, {}));
  EXPECT_THAT(angles, ElementsAre(0, 45, 90, 180, 270, 315));
}

/// Of the rectangles along the line through any two of the points.
double leastArea(Points const& points) {
  // The smallest enclosing rectangle has a side along an edge of the hull, and each edge joins two
  // of the points. Trying all pairs therefore includes it, at a cost that is fine for 14 points.
  double least = INFINITY;
  for (Point2d const& from : points)
    for (Point2d const& to : points) {
      // Equal points give no direction.
      if (from == to) continue;
      auto const extent = [&](Vector2d const& way) {
        auto const along = [&](Point2d const& point) {
          return (point - from).dotProduct(way);
        };
        auto const [low, high] = std::ranges::minmax(points, {}, along);
        return along(high) - along(low);
      };
      Vector2d const way = (to - from).normal();
      least = std::min(least, extent(way) * extent(way.perpVector()));
    }
  return least;
}

TEST(Hull, TheRectangleIsTheSmallestAroundAllPoints) {
  Dice dice;
  for (int round = 0; round < 300; ++round) {
    // Every other round moves the points far out, where the coordinates leave fewer digits for
    // differences.
    double const far = round % 2 ? 5e6 : 0;
    Points points(dice.between(4, 14));
    for (Point2d& point : points)
      point.set(far + dice.between(0, 999) / 7.0, far + dice.between(0, 999) / 7.0);
    Point2d origin;
    Vector2d side1, side2;
    ConvexHull(int(points.size()), points.data())
        .getMinimumEnclosingRectangle(origin, side1, side2);
    ASSERT_NEAR(side1.length() * side2.length(), leastArea(points), 1e-4);
    for (Vector2d const& side : {side1, side2}) {
      ASSERT_GE(side.x, 0);
      // Measured from the origin along a side, each point has to lie between 0 and the length of
      // that side, written as half the length plus or minus half the length.
      for (Point2d const& point : points)
        ASSERT_NEAR((point - origin).dotProduct(side.normal()), side.length() / 2,
                    side.length() / 2 + 1e-6);
    }
  }
}

TEST(Segment, HasFeetAndCrossings) {
  EXPECT_EQ(segment({0, 0}, {0, 5}).perpDist({3, 2}), 3);
  // The foot (9, 1) lies beyond the end at x = 5, so the line is taken as endless here.
  EXPECT_EQ(segment({0, 1}, {5, 1}).perpIntercept({9, 2}), Point2d(9, 1));
  EXPECT_EQ(segment({0, 0}, {2, 2}).perpIntercept({2, 0}), Point2d(1, 1));

  LineSegment2d const falling = segment({0, 2}, {2, 0});
  Point2d crossing(7, 7);
  // Parallel lines leave the crossing untouched. Lines that meet outside one of the segments still
  // set it, but the result is false. Only a point within both gives true.
  EXPECT_FALSE(segment({0, 3}, {3, 0}).intersectWith(falling, crossing));
  EXPECT_EQ(crossing, Point2d(7, 7));
  EXPECT_FALSE(segment({0, 0}, {0.5, 0.5}).intersectWith(falling, crossing));
  EXPECT_EQ(crossing, Point2d(1, 1));
  EXPECT_TRUE(segment({0, 0}, {2, 2}).intersectWith(falling, crossing));
  // The point is on the endless line x + y = 2 but before the start of the segment.
  EXPECT_FALSE(falling.pointOnLine({-1, 3}));
}

}  // namespace
}  // namespace filtertest
