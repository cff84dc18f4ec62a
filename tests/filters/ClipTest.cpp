/*
 * Checks clip shapes row by row against simple reference models, then checks SpanFilter, which
 * applies such shapes to a picture. Shapes are read as one list of spans per row, each a start and
 * a count, with rows counted from y = 0. Polygons, circles and arcs are compared with slower
 * calculations done in the tests. The last test places random shapes on one filter and compares
 * the pixels with a per-pixel model, both when merged and when pasted into an image.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <numbers>
#include <optional>

#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbModel16i.h"
#include "filters/clip/CircularClip.h"
#include "filters/clip/PolygonalClip.h"
#include "filters/clip/SpanFilter.h"
#include "filters/clip/StencilClip.h"
#include "filters/clip/WideArcClip.h"
#include "filters/combine/MergeFilter.h"
#include "filters/neighborhood/MatrixFilter.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;
using std::numbers::pi;
using Shape = std::unique_ptr<SpanProviderInterface>;

// Nothing is moved out of the shape despite the rvalue reference, so a caller may go on using it.
// A shape without rows is never begun. The first row is read before nextRow(), and the limit is
// tested first, so a very tall shape stops after most rows.
std::vector<Spans> rowsOfShape(SpanProviderInterface&& shape, std::size_t most = 1000) {
  std::vector<Spans> rows;
  if (shape.numRows() < 1) return rows;
  shape.begin();
  do rows.push_back(spansOf(shape));
  while (rows.size() < most && shape.nextRow());
  shape.end();
  return rows;
}

// Compares the distance from the start with the count, which avoids computing an end that might
// overflow.
bool covers(Spans const& spans, std::int64_t x) {
  return std::ranges::any_of(
      spans, [&](auto span) { return x >= span.first && x - span.first < span.second; });
}

PolygonalClip polygon(std::vector<Point2d> const& points, int operation = 0) {
  return {int(points.size()), points.data(), PolygonalClip::Operation(operation)};
}

// Coordinates may be negative, so outlines also cross the left border and the rows above 0, which
// rowsOfShape() does not report.
std::vector<Point2d> randomPoints(Dice& dice) {
  std::vector<Point2d> points(dice.between(3, 8));
  for (Point2d& point : points) point.set(dice.between(-15, 45), dice.between(-15, 45));
  return points;
}

TEST(Polygon, HasItsEdgePixels) {
  auto const square = rowsOfShape(polygon({{9.5, 1.4}, {20, 1}, {20, 3}, {10, 3}}));
  // Corners are rounded and both edge columns belong to the shape: 9.5 becomes 10, and columns 10
  // to 20 make 11 pixels. The empty first row is y = 0, above the square.
  EXPECT_EQ(square, (std::vector<Spans>{{}, {{10, 11}}, {{10, 11}}, {{10, 11}}}));
  EXPECT_EQ(rowsOfShape(polygon({{0, 0}, {2, 2}, {0, 2}})),
            (std::vector<Spans>{{{0, 2}}, {{0, 2}}, {{0, 3}}}));
  // Two points enclose nothing, and the box is inverted, its second corner lying one before the
  // first.
  EXPECT_EQ(polygon({{1, 2}, {1, 5}}).bounds(), BoundingBox({1, 2}, {0, 1}));
  EXPECT_EQ(polygon({}).numRows(), 0);
}

TEST(Polygon, EdgesLieWhereSteppingPutsThem) {
  Dice dice;
  for (int round = 0; round < 300; ++round) {
    auto points = randomPoints(dice);
    // The point at y = 0 guarantees at least one row, even when the random points all lie above
    // it. Repeating points[0] closes the outline, as the loop below only joins neighbours.
    points.insert(points.end(), {{-16, -1}, {46, 0}, points[0]});
    auto const rows = rowsOfShape(polygon(points));
    std::vector<std::vector<int>> columns(rows.size());
    for (std::size_t i = 1; i < points.size(); ++i) {
      auto const [from, to] =
          std::ranges::minmax(points[i - 1], points[i], {}, &Point2d::y);
      int const dx = int(std::abs(to.x - from.x)), dy = int(to.y - from.y),
                way = to.x < from.x ? -1 : 1;
      if (dy == 0) continue;
      // Half a row's sideways movement is taken before the first row. An edge leaves out its lower
      // end, which the next edge supplies, so a shared corner is not counted twice. In the last
      // row no edge continues, so there the end is included.
      int const lead = (dx + dy) / (2 * dy), end = int(to.y) + (to.y + 1 == rows.size());
      // For the edge from (0, 0) to (2, 2), lead is 1 and error starts at -1, which gives columns
      // 1, 1 and 2 for the three rows.
      for (int y = int(from.y), x = int(from.x) + way * lead, error = dy / 2 - dy * lead;
           y < end; ++y) {
        // Rows above 0 are stepped through but not recorded, so that x and error are right on
        // reaching row 0.
        if (y >= 0) columns[y].push_back(x);
        for (error += dx; error >= dy; error -= dy) x += way;
      }
    }
    for (std::size_t y = 0; y < rows.size(); ++y) {
      std::ranges::sort(columns[y]);
      Spans expected;
      // A closed outline crosses each row an even number of times, so the sorted columns pair up
      // as first and last pixel, both included.
      for (auto x = columns[y].begin(); x != columns[y].end(); x += 2)
        expected.emplace_back(x[0], x[1] - x[0] + 1);
      ASSERT_EQ(rows[y], expected) << round;
    }
  }
}

TEST(Shapes, FarCornersCostNothing) {
  // Only row 0 of a 50 pixel wide picture is asked for, so spans must come out cut to columns 0 to
  // 49 however far the corners lie.
  auto const firstRow = [](SpanProviderInterface const& shape) {
    SpanFilter filter(new MemoryRows({50, 1}, RgbGrayModel()));
    filter.appendSpanProvider(shape, {}, SpanFilter::Inside);
    return spansOfNextRow(filter);
  };
  EXPECT_EQ(
      firstRow(polygon({{-1e12, -1e12}, {1e12, -1e12}, {1e12, 1e12}, {-1e12, 1e12}})),
      (Spans{{0, 50}}));
  // The long diagonal passes through the origin with the shape on its left, which leaves just
  // column 0.
  EXPECT_EQ(firstRow(polygon({{-1e12, -1e12}, {1e12, 1e12}, {-1e12, 1e12}})),
            (Spans{{0, 1}}));
  EXPECT_EQ(firstRow(CircularClip({0, 9}, INT_MAX - 1)), (Spans{{0, 50}}));
  // The leftmost point is 2e9 + 10 - 2e9 = 10, and the curve is too flat to move within 50
  // columns.
  EXPECT_EQ(firstRow(CircularClip({2e9 + 10, 0.0}, 2e9)), (Spans{{10, 40}}));
  EXPECT_EQ(firstRow(WideArcClip({-2e9, 5.0}, {2e9, 0}, 3, 20)), (Spans{{0, 21}}));
  EXPECT_THAT(firstRow(CircularClip({NAN, NAN}, NAN)), IsEmpty());
}

TEST(Circle, IsThatOfTheMidpointMethod) {
  for (int radius = 1; radius < 700; ++radius) {
    // Holds the half width for each height above the centre. One eighth of the circle is walked,
    // and each step fills height x with y and, when y is about to drop, height y with x.
    std::vector<int> halves(radius + 1);
    int x = 0, y = radius;
    for (int d = 1 - radius; y > x; ++x) {
      halves[x] = y;
      if (d >= 0) halves[y] = x;
      d += d >= 0 ? 2 * (x - y--) + 5 : 2 * x + 3;
    }
    // The walk can stop with x equal to y before that height is filled: radius 3 ends at x = y =
    // 2, and only this line sets height 2. Otherwise it rewrites the same value.
    halves[y] = x;
    for (int height = 0, start, count; height <= radius; ++height) {
      ASSERT_TRUE(CircleImp({0, 0}, radius).span(height, start, count));
      ASSERT_EQ(std::pair(start, count),
                std::pair(-halves[height], 2 * halves[height] + 1))
          << radius << ", " << height;
    }
  }
}

TEST(Circle, RowsRunFromZero) {
  // Radius 0.5 rounds up to 1, while 0.4 below rounds to 0 and leaves no rows.
  EXPECT_EQ(rowsOfShape(CircularClip({10, 2}, 0.5)),
            (std::vector<Spans>{{}, {{10, 1}}, {{9, 3}}, {{10, 1}}}));
  EXPECT_EQ(CircularClip({10, 10}, 2).bounds(), BoundingBox({8, 8}, {12, 12}));
  EXPECT_EQ(CircularClip({10, 10}, 0.4).numRows(), 0);
}

TEST(Arc, AQuarterEndsInTheRowOfTheCentre) {
  WideArcClip arc({20, 20}, {10, 0}, pi / 2, 5);
  // The width is added outside the radius, 10 + 5 = 15, and a positive sweep turns upwards from
  // the right, hence columns 20 to 35 and rows 5 to 20.
  EXPECT_EQ(arc.bounds(), BoundingBox({20, 5}, {35, 20}));
  auto const rows = rowsOfShape(std::move(arc));
  ASSERT_EQ(rows.size(), 21u);
  EXPECT_EQ(rows[5], (Spans{{20, 4}}));
  EXPECT_EQ(rows[20], (Spans{{30, 6}}));
  EXPECT_THAT(rowsOfShape(WideArcClip({20, 20}, {10, 0}, -1, 5)),
              testing::Each(IsEmpty()));
  EXPECT_EQ(WideArcClip({20, 20}, {10, 0}, 1, -2).numRows(), 0);
  // A sweep beyond a full turn gives the whole ring, so the row of the centre has a piece on both
  // sides.
  EXPECT_EQ(rowsOfShape(WideArcClip({20, 20}, {10, 0}, 7, 0))[20],
            (Spans{{10, 2}, {29, 2}}));
}

// Takes the full ring as given and decides by angle which of its pixels the sweep should show. Odd
// rounds use multiples of 45 degrees, where rays run along axes and diagonals; the others use
// whole degrees.
TEST(Arc, IsTheRingWithinTheSweep) {
  Dice dice;
  for (int round = 0; round < 600; ++round) {
    int const unit = round % 2 ? 45 : 1, inner = dice.between(1, 20),
              width = dice.between(0, 15);
    double const start = dice.between(0, 360 / unit) * unit * pi / 180;
    double const sweep = dice.between(0, 359 / unit) * unit * pi / 180;
    // The y part is negated because rows count downwards while angles grow upwards.
    Vector2d const radius(inner * std::cos(start), -inner * std::sin(start));
    auto const ring = rowsOfShape(WideArcClip({0, 30}, radius, 2 * pi, width));
    auto const arc = rowsOfShape(WideArcClip({0, 30}, radius, sweep, width));
    // How far a direction lies past the start; those just before it count as on it.
    auto const turnTo = [&](double x, int y) {
      // Adding 4 * pi keeps the sum positive, as the angle is at least -pi and start at most 2 *
      // pi, so fmod never returns a negative turn.
      return std::fmod(std::atan2(30 - y, x) - start + 4 * pi + 1e-9, 2 * pi);
    };
    for (int y = 0; y < int(ring.size()); ++y)
      for (int x = -36; x <= 36; ++x) {
        bool const shown = y < int(arc.size()) && covers(arc[y], x);
        double const before = turnTo(x - 1.01, y), after = turnTo(x + 1.01, y);
        bool const swept = before <= sweep + 2e-9;
        // Pixels close to either end of the sweep are left undecided. They show up when the points
        // about one pixel to each side disagree, or when their turns jump, as at the start ray or
        // across the centre.
        bool const nearRay =
            swept != (after <= sweep + 2e-9) || std::fabs(before - after) > pi - 0.01;
        if (!covers(ring[y], x)) {
          ASSERT_FALSE(shown);
        } else if (!nearRay && y != int(arc.size())) {
          ASSERT_EQ(shown, swept) << round << ": " << x << ", " << y;
        }
      }
  }
}

template <typename Pixel>
std::vector<Spans> stencilRows(DataModel const& model, std::vector<Pixel> const& pixels,
                               Pixel key) {
  Image image(rowsOf(model, int(pixels.size()), pixels), model.defaultTileSize());
  StencilClip stencil(&image, pixelOf(model.pixelType(), key));
  auto const first = rowsOfShape(std::move(stencil));
  // Reading the same stencil again must give the same rows, so begin() has to restart it
  // completely.
  EXPECT_EQ(rowsOfShape(std::move(stencil)), first);
  return first;
}

TEST(Stencil, IsWhatDiffersFromTheKey) {
  std::vector<Spans> const expected{{{2, 2}, {5, 1}}};
  EXPECT_EQ(stencilRows<std::uint8_t>(BitonalModel(), {0, 0, 1, 1, 0, 1}, 0), expected);
  EXPECT_EQ(stencilRows<std::uint8_t>(BitonalModel(), {1, 1, 0, 0, 1, 0}, 1), expected);
  EXPECT_EQ(stencilRows<std::uint8_t>(RgbGrayModel(), {3, 3, 5, 0, 3, 7}, 3), expected);
  // One byte of 259 equals the key 3, so whole 16 bit values must be compared.
  EXPECT_EQ(stencilRows<std::uint16_t>(RgbGrayModel16i(), {3, 3, 259, 0, 3, 7}, 3),
            expected);
  EXPECT_EQ(stencilRows<RgbColor>(RgbModel(),
                                  {red, red, blue, red.withAlpha(0), red, blue}, red),
            expected);
  // For this model one empty row is expected, although neither pixel equals the key.
  EXPECT_EQ(stencilRows<std::uint64_t>(RgbModel16i(), {1, 2}, 0), std::vector<Spans>(1));
}

TEST(SpanFilter, AnOutsideKeepsEdgePixelsOnce) {
  auto const outsideOf = [](int first, int last) {
    SpanFilter filter(new MemoryRows({100, 1}, RgbGrayModel()));
    filter.appendSpanProvider(
        polygon({{first, 0}, {last, 0}, {last, 5}, {200, 9}, {first, 5}}), {},
        SpanFilter::Outside);
    return spansOfNextRow(filter);
  };
  // Only columns 11 to 19 are hidden; the edge pixels 10 and 20 stay. A shape one pixel wide
  // therefore hides nothing, and its pixel must not be listed twice. A first edge at column 0 is
  // not kept.
  EXPECT_EQ(outsideOf(10, 20), (Spans{{0, 11}, {20, 80}}));
  EXPECT_EQ(outsideOf(10, 10), (Spans{{0, 100}}));
  EXPECT_EQ(outsideOf(0, 99), (Spans{{99, 1}}));
  EXPECT_EQ(outsideOf(10, 100), (Spans{{0, 11}}));
  EXPECT_EQ(outsideOf(100, 120), (Spans{{0, 100}}));
}

Shape randomShape(Dice& dice) {
  Point2d const center(dice.between(-5, 35), dice.between(-5, 35));
  switch (dice.between(0, 4)) {
    case 0:
      return std::make_unique<CircularClip>(center, dice.between(0, 25));
    case 1:
      return std::make_unique<WideArcClip>(
          center, Vector2d(dice.between(-9, 9), dice.between(-9, 9)), dice.between(1, 7),
          dice.between(0, 20));
    case 2: {
      Image image(rowsOf(RgbGrayModel(), 30, dice.bytes(30 * 25, 3)), DataModel::Tile128);
      return std::make_unique<StencilClip>(&image, grayPixel(0));
    }
    default:
      return Shape(polygon(randomPoints(dice), dice.between(0, 2)).clone());
  }
}

// Reference model of one shape on the filter: its rows in its own coordinates, where it was put,
// and how it combines with the shapes before it.
struct Placed {
  /// Nothing in rows beyond its own.
  std::optional<bool> shows(int x, int y) const {
    if (y < offset.y || y - offset.y >= int(rows.size())) return std::nullopt;
    Spans const& spans = rows[y - offset.y];
    if (inside) return covers(spans, x - offset.x);
    // Outside hides what lies between a span's ends. An end pixel returns true at once, even if
    // another span hides it, so the hidden flag counts only after the whole loop.
    bool hidden = false;
    for (auto const& [start, count] : spans) {
      int const first = start + offset.x, last = first + count - 1;
      if (x == last || (x == first && x > 0)) return true;
      hidden |= x >= first && x < last;
    }
    return !hidden;
  }

  std::vector<Spans> rows;
  Offset offset;
  bool inside, intersects;
};

// Combines the shapes in the order they were added, so A or B, then and C, is (A or B) and C. An
// intersecting Inside shape hides the rows it does not reach, while other shapes have no say
// there. If no shape has a say, the pixel shows unless one of them is Inside.
bool isShown(std::vector<Placed> const& shapes, int x, int y) {
  std::optional<bool> shown;
  for (Placed const& shape : shapes) {
    auto const own = shape.shows(x, y);
    if (!own && shape.inside && shape.intersects) return false;
    if (own) shown = !shown ? *own : shape.intersects ? *shown && *own : *shown || *own;
  }
  return shown.value_or(std::ranges::none_of(shapes, &Placed::inside));
}

TEST(SpanFilter, RandomShapesClipWhatIsMergedOrPasted) {
  constexpr int side = 32;
  // Only the centre counts, so pixels keep their values, but a 3 by 3 matrix needs the following
  // row before it can deliver one.
  int const keep[] = {0, 0, 0, 0, 1, 0, 0, 0, 0};
  ConvolveMatrix const readsAhead(3, 3, 1, keep);
  RgbGrayModel const gray;
  Dice dice;
  for (int round = 0; round < 400; ++round) {
    auto* const filter = new SpanFilter(rowsOf(gray, side, Bytes(side * side, 1)));
    std::vector<Placed> shapes;
    for (int left = dice.between(0, 3); left > 0; --left) {
      Shape const shape = randomShape(dice);
      // The cast moves nothing, so shape is still valid for mode() and appendSpanProvider(). The
      // entry must be stored first, because its offset and inside flag are read back from
      // shapes.back().
      shapes.push_back({rowsOfShape(std::move(*shape)),
                        {dice.between(-9, 9), dice.between(-9, 9)},
                        dice.between(0, 1) == 1,
                        shape->mode() == SpanProviderInterface::Intersection});
      filter->appendSpanProvider(*shape, shapes.back().offset,
                                 SpanFilter::Operation(shapes.back().inside));
    }
    Bytes expected;
    for (int at = 0; at < side * side; ++at)
      expected.push_back(isShown(shapes, at % side, at / side));

    // The input is 1 throughout and the background 0, so a result pixel is 1 exactly where it is
    // shown. Odd rounds merge the filter directly; even rounds paste it through the matrix and
    // read the image back.
    if (round % 2) {
      MergeFilter merge({side, side}, gray, grayPixel(0));
      merge.appendInput(filter, {});
      ASSERT_EQ(pixelsOf(merge), expected) << round;
    } else {
      Image image({side, side}, &gray, grayPixel(0), DataModel::Tile128);
      image.paste(new MatrixFilter(filter, &readsAhead), {}, false);
      std::unique_ptr<RowProviderInterface> const pasted(
          Internal::getRep(&image)->read({side, side}, {}));
      ASSERT_EQ(pixelsOf(*pasted), expected) << round;
    }
  }
}

}  // namespace
}  // namespace filtertest
