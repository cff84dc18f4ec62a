#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "core/base/BoundingBox.h"
#include "core/base/Matrix2d.h"

using Orvi::BoundingBox;
using Orvi::Matrix2d;
using Orvi::Offset;
using Orvi::Point2d;
using Orvi::Vector2d;
using Orvi::VectorUL;
using std::numbers::pi;

namespace {

TEST(Vector2d, TurnsCounterClockwise) {
  EXPECT_DOUBLE_EQ(Vector2d(0, 0).angle(), pi / 2);
  EXPECT_DOUBLE_EQ(Vector2d(0, -1).angle(), 3 * pi / 2);
  EXPECT_DOUBLE_EQ(Vector2d(-1, -1).angle(), 5 * pi / 4);
  Vector2d turned(1, 0);
  turned.rotate(pi / 2);
  EXPECT_EQ(turned.x, 0);  // exactly
  EXPECT_EQ(turned.y, 1);
  EXPECT_DOUBLE_EQ(Vector2d(1, 0).ccwAngleTo(Vector2d(0, -1)), 3 * pi / 2);
  EXPECT_DOUBLE_EQ(Vector2d(1, 0).angleTo(Vector2d(0, -1)), pi / 2);
}

TEST(VectorUL, TurnsCounterClockwiseOnScreen) {
  EXPECT_DOUBLE_EQ(VectorUL(0, 0).angle(), 3 * pi / 2);
  EXPECT_DOUBLE_EQ(VectorUL(0, -1).angle(), pi / 2);
  VectorUL turned(1, 0);
  turned.rotate(pi / 2);
  EXPECT_EQ(turned.x, 0);
  EXPECT_EQ(turned.y, -1);
  EXPECT_DOUBLE_EQ(VectorUL(0, -1).ccwAngleTo(Vector2d(-1, 0)), pi / 2);
}

TEST(Vector2d, SnapsToTheAxesWhenNormalized) {
  Vector2d vector(3, 4);
  EXPECT_DOUBLE_EQ(vector.normalize().x, 0.6);
  vector.set(1e-12, 5).normalize();
  EXPECT_EQ(vector.x, 0);
  EXPECT_EQ(vector.y, 1);
  EXPECT_EQ(vector.set(1e-11, 0).normalize().x, 1e-11);
  EXPECT_DOUBLE_EQ(Vector2d(-2, 2).getOrthoVector().x, -2 * std::sqrt(2));
}

TEST(Matrix2d, TurnsAboutAPointAndBack) {
  Point2d const centre(3, -2);
  Matrix2d const turn = Matrix2d::rotation(0.5, centre);
  double scale = 0, angle = 0;
  bool mirrored = true;
  Vector2d axis;
  ASSERT_TRUE(turn.isConformal(scale, angle, mirrored, axis));
  EXPECT_DOUBLE_EQ(angle, 0.5);
  EXPECT_FALSE(mirrored);
  EXPECT_TRUE(Point2d(centre).transformBy(turn) == centre);
  EXPECT_TRUE(turn * turn.inverse() == Matrix2d());
}

TEST(Matrix2d, FindsTheAxisOfAReflection) {
  Matrix2d reflection;
  reflection.m[4] = -1;
  double scale = 0, angle = 1;
  bool mirrored = false;
  Vector2d axis;
  ASSERT_TRUE(reflection.isConformal(scale, angle, mirrored, axis));
  EXPECT_TRUE(mirrored);
  EXPECT_TRUE(axis == Vector2d(1, 0));
}

TEST(Matrix2d, AlignsCoordinateSystems) {
  // A picture of 100 by 50 pixels that lies turned on the map.
  Matrix2d const toMap =
      Matrix2d::alignCoordSys(Point2d(0, 0), Vector2d(100, 0), Vector2d(0, 50),
                              Point2d(7, 9), Vector2d(0, 10), Vector2d(-5, 0));
  EXPECT_TRUE(Point2d(100, 50).transformBy(toMap) == Point2d(2, 19));
  EXPECT_FALSE(toMap.isSingular());
}

struct PolygonCase {
  char const* name;
  std::vector<Point2d> polygon;
  BoundingBox expected;  // empty: outside
};

class ClippedPolygon : public testing::TestWithParam<PolygonCase> {};

TEST_P(ClippedPolygon, HasABoxOfPixels) {
  BoundingBox const window(Offset(0, 0), Offset(9, 9));
  std::vector<Point2d> const& polygon = GetParam().polygon;
  BoundingBox box;
  bool const isInside =
      window.getIntersection(static_cast<int>(polygon.size()), polygon.data(), box);
  EXPECT_EQ(isInside, GetParam().expected != BoundingBox());
  EXPECT_EQ(box, GetParam().expected);
}

INSTANTIATE_TEST_SUITE_P(
    BoundingBox, ClippedPolygon,
    testing::Values(
        PolygonCase{"Triangle", {{-5, 5}, {5, -5}, {5, 15}}, {{0, 0}, {5, 9}}},
        PolygonCase{"Line", {{-5, 5}, {20, 5}}, {{0, 5}, {9, 5}}},
        PolygonCase{"Inside", {{2.4, 2.6}, {7.5, 2.6}, {7.5, 7.4}}, {{2, 2}, {8, 7}}},
        PolygonCase{
            "Closed", {{2.0, 2.0}, {7.0, 2.0}, {7.0, 7.0}, {2.0, 2.0}}, {{2, 2}, {7, 7}}},
        PolygonCase{
            "Around", {{-50, -50}, {50, -50}, {50, 50}, {-50, 50}}, {{0, 0}, {9, 9}}},
        PolygonCase{"Outside", {{20, 2}, {30, 2}, {30, 7}}, {}},
        PolygonCase{"Point", {{5, 5}}, {}}),
    [](auto const& info) { return info.param.name; });

TEST(BoundingBox, StartsEmpty) {
  BoundingBox box, both;
  BoundingBox const other(Offset(3, 4), Offset(5, 6));
  EXPECT_FALSE(box.intersects(other));
  box.getUnion(other, both);
  EXPECT_EQ(both, other);
  other.getUnion(box, both);
  EXPECT_EQ(both, other);
  box.expandToInclude(Offset(3, 4));
  EXPECT_EQ(box, BoundingBox(Offset(3, 4), Offset(3, 4)));
  EXPECT_TRUE(box.intersects(other));
}

}  // namespace
