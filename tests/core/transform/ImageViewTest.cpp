#include "core/transform/ImageView.h"

#include <cmath>
#include <numbers>
#include <random>

#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel32f.h"
#include "core/transform/AlignToBox.h"
#include "tests/core/image/PlainRows.h"
#include "tests/core/transform/ViewVectors.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using testsupport::MemoryRows;
using testsupport::PlainRows;
using testsupport::ViewVectors;
using Attributes = DataModelAttributes;

namespace {

constexpr double degree = std::numbers::pi / 180;

using Rows = std::unique_ptr<RowProviderInterface>;

Rows viewed(ImageView& view, Resample::FilterTypes type = Resample::Triangle) {
  return Rows(view.getViewedImageData(type, false, ImageView::Interpolated));
}

Rows viewed(ImageView& view, RowProviderInterface* rows) {
  return Rows(
      view.getViewedImageData(rows, Resample::Triangle, false, ImageView::Interpolated));
}

class Views : public testsupport::SessionTest {};

TEST_F(Views, AreExactAtFullSize) {
  Size const size(500, 300);
  auto const plain = PlainRows::random(size, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  for (int i = 0; i < 8; ++i) {
    auto const orientation = Orientation(i);
    ViewVectors const vectors(size, orientation);
    PlainRows const whole = plain.read({{0, 0}, {499, 299}}, orientation);
    for (BoundingBox const& part :
         {BoundingBox({0, 0}, {whole.size.width - 1, whole.size.height - 1}),
          BoundingBox({37, 21}, {236, 120})}) {
      ImageView view(image, Size(part.maximum.x - part.minimum.x + 1,
                                 part.maximum.y - part.minimum.y + 1));
      view.setByVectors(vectors.origin, vectors.xAxis, vectors.yAxis);
      view.moveBy(-part.minimum.x, -part.minimum.y);
      auto const expected = whole.read(part, OrientationTopDown).rows;
      EXPECT_EQ(testsupport::collectRows(viewed(view)), expected) << i;
      EXPECT_EQ(testsupport::collectRows(
                    viewed(view, plain.provider(RgbGrayModel()).release())),
                expected)
          << i;
    }
  }
  EXPECT_EQ(MemoryRows::alive(), 0);
}

/// Every pixel holds its own position, 1000 for the first, and 1.
PlainRows positions(Size size) {
  PlainRows plain(size, Attributes::Bits128);
  for (int y = 0; y < size.height; ++y)
    for (int x = 0; x < size.width; ++x) {
      float const pixel[] = {x + 1000.0f, y + 1000.0f, 1, 1};
      std::memcpy(plain.at({x, y}), pixel, sizeof pixel);
    }
  return plain;
}

/// How far a view's pixels lie from their place, in output pixels.
struct Displacement {
  Displacement(ImageView const& view, Size image, Rows rows) {
    Matrix2d const toImage = view.getTransformation().inverse();
    double const unitX = std::hypot(toImage.m[0], toImage.m[1]);
    double const unitY = std::hypot(toImage.m[3], toImage.m[4]);
    Size const output = rows->size();
    DataBuffer row(rows->bytesPerRow());
    for (int y = 0; y < output.height; ++y) {
      rows->getNextRow(row);
      auto const* pixel = reinterpret_cast<float const*>(row.dataPtr());
      for (int x = 0; x < output.width; ++x, pixel += 4) {
        Point2d place(x + 0.5, y + 0.5);
        place.transformBy(toImage);
        // By how many output pixels it lies inside.
        double const depth = std::min(std::min(place.x, image.width - place.x) / unitX,
                                      std::min(place.y, image.height - place.y) / unitY);
        float const share = pixel[2];  // of the image; kernels leave it near 1
        if (depth < -2 && share > 0.3) ++strays;
        if (depth < 3) continue;
        if (share < 0.3) {
          ++holes;
          continue;
        }
        across += (pixel[0] / share - 1000 + 0.5 - place.x) / unitX;
        down += (pixel[1] / share - 1000 + 0.5 - place.y) / unitY;
        ++count;
      }
    }
    if (count > 0) across /= count, down /= count;
  }

  double across = 0, down = 0;
  int count = 0, holes = 0, strays = 0;
};

TEST_F(Views, ShowEveryPixelInItsPlace) {
  Size const size(400, 300);
  PlainRows const plain = positions(size);
  Image const image(plain.provider(RgbModel32f()).release(), DataModel::TileAutomatic);
  std::mt19937 random(1);
  auto const between = [&](double least, double most) {
    return least + (most - least) * (random() / 4294967296.0);
  };
  for (int i = 0; i < 150; ++i) {
    // Strips too: those are treated on their own.
    ImageView view(image,
                   Size(int(between(20, 400)), int(between(20, i % 4 ? 400 : 25))));
    double const scale = std::exp(between(-3, 2.3));
    view.scaleBy(scale);
    if (i % 3 == 0)
      view.rotateBy(int(between(0, 4)));
    else
      view.rotateBy(between(0, 360) * degree);
    if (i % 2) view.setByVectors(view.origin(), view.xAxis(), -view.yAxis());
    Point2d const shown = view.transform({between(0, 400), between(0, 300)});
    view.moveBy(between(0, view.output().width) - shown.x,
                between(0, view.output().height) - shown.y);
    view.setReturnRawData(true);
    auto const type = Resample::FilterTypes(i % 7);

    SCOPED_TRACE("view " + std::to_string(i) + " at scale " + std::to_string(scale));
    Rows rows = i % 5 ? viewed(view, type)
                      : viewed(view, plain.provider(RgbModel32f()).release());
    ASSERT_NE(rows, nullptr);
    ASSERT_EQ(rows->size(), view.output());
    Displacement const displacement(view, size, std::move(rows));
    EXPECT_EQ(displacement.holes, 0);
    EXPECT_EQ(displacement.strays, 0);
    EXPECT_LT(std::abs(displacement.across), 1);
    EXPECT_LT(std::abs(displacement.down), 1);
  }
}

std::uint32_t pixelAt(std::vector<std::uint8_t> const& rows, Size size, int x, int y) {
  std::uint32_t pixel;
  std::memcpy(
      &pixel,
      &rows[std::size_t(y) * DataModel::bytesPerRow(size.width, Attributes::Bits32) +
            4 * x],
      4);
  return pixel;
}

TEST_F(Views, FillWhatTheImageDoesNotCover) {
  constexpr std::uint32_t white = 0xFFFFFFFF, red = 0xFF0000FF;
  Size const output(300, 300);
  std::vector<std::uint8_t> const pixels(104 * 100, 255);
  Image const image(new MemoryRows({100, 100}, RgbGrayModel(), pixels),
                    DataModel::TileAutomatic);
  ImagePixel fill(Attributes::PixelRgb);
  fill.set(red);
  for (Vector2d const& yAxis : {Vector2d(0, 100), Vector2d(-50, 87), Vector2d(40, 100)}) {
    // Straight, turned, slanted.
    Vector2d const xAxis = yAxis.x < 0 ? Vector2d(87, 50) : Vector2d(100, 0);
    ImageView view(image, output);
    view.setFillColor(fill);
    view.setByVectors({100, 100}, xAxis, yAxis);
    Rows rows = viewed(view);
    if (rows->dataModel()->dataModelType() != Attributes::TypeRgb) {
      // Where each output pixel is looked up, the image keeps its model.
      EXPECT_EQ(testsupport::collectRows(std::move(rows))[0], 76);
      continue;
    }
    auto const shown = testsupport::collectRows(std::move(rows));
    Point2d const middle = view.transform({50, 50});
    EXPECT_EQ(pixelAt(shown, output, int(middle.x), int(middle.y)), white);
    for (auto const& [x, y] : {std::pair(0, 0), {299, 299}, {60, 110}, {250, 120}})
      EXPECT_EQ(pixelAt(shown, output, x, y), red) << x << ", " << y;
    EXPECT_EQ(view.fillColor(), fill);
  }
}

TEST_F(Views, ReadOnlyTheRegionOfInterest) {
  Size const size(100, 80);
  auto const plain = PlainRows::random(size, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  ImageView view(image, size);
  EXPECT_FALSE(view.setRegionOfInterest({10, 10}, {100, 0}));
  EXPECT_TRUE(view.setRegionOfInterest({50, 40}, {-10, 20}));
  PlainRows expected(size, Attributes::Bits8);
  expected.paste(plain.read({{0, 20}, {39, 59}}, OrientationTopDown), {0, 20},
                 OrientationTopDown);
  EXPECT_EQ(testsupport::collectRows(viewed(view)), expected.rows);
  view.moveTo({-40, 0});
  EXPECT_EQ(viewed(view), nullptr);
}

TEST_F(Views, AFewMagnifiedPixelsAreOneColour) {
  auto const plain = PlainRows::random({100, 80}, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  ImageView view(image, {48, 48});
  view.scaleBy(40);
  view.moveTo({-40 * 30 - 1, -40 * 20 - 1});
  auto const rows = testsupport::collectRows(viewed(view));
  EXPECT_EQ(rows, std::vector<std::uint8_t>(rows.size(), *plain.at({30, 20})));
}

TEST_F(Views, WhatCannotBeShownStaysTheCallers) {
  Image const image(new MemoryRows({50, 50}, RgbModel10()), DataModel::TileAutomatic);
  ImageView away(image, {50, 50}), flat(image, {50, 50}), turned(image, {50, 50});
  away.moveTo({50, 0});
  flat.scaleBy(0);
  turned.rotateBy(0.5);
  turned.setReturnRawData(true);  // there are no shears for this model
  for (ImageView* view : {&away, &flat, &turned}) {
    EXPECT_EQ(viewed(*view), nullptr);
    auto const rows = std::make_unique<MemoryRows>(Size(50, 50), RgbModel10());
    EXPECT_EQ(viewed(*view, rows.get()), nullptr);
    EXPECT_EQ(rows->rowsRemaining(), 50);
  }
  Size size;
  Offset offset;
  Orientation orientation;
  EXPECT_FALSE(away.imageInView(size, offset));
  EXPECT_FALSE(flat.imageInView(size, offset));
  EXPECT_FALSE(flat.getInputandOrientation(offset, size, orientation));

  // A missing value is only known of plain float data.
  ImageView half({50, 50}, ImagePixel(Attributes::PixelRgb10), {25, 25});
  half.scaleBy(0.5);
  auto const rows = std::make_unique<MemoryRows>(Size(50, 50), RgbModel10());
  EXPECT_EQ(half.getViewedImageData(rows.get(), ImagePixel(Attributes::PixelData32),
                                    Resample::Cubic, false, ImageView::Interpolated),
            nullptr);
  EXPECT_EQ(rows->rowsRemaining(), 50);
}

TEST_F(Views, TellWhatIsInView) {
  Image const image(new MemoryRows({400, 300}, RgbGrayModel()), DataModel::TileAutomatic);
  Size size;
  Offset offset;
  Orientation orientation;

  ImageView view(image, {200, 200});
  view.moveTo({-100, -50});
  EXPECT_TRUE(view.imageInView(size, offset));
  EXPECT_EQ(size, Size(200, 200));
  EXPECT_EQ(offset, Offset(100, 50));
  view.setRotation(1);
  EXPECT_EQ(view.xAxis(), Vector2d(0, 400));
  EXPECT_EQ(view.yAxis(), Vector2d(-300, 0));
  view.moveTo({250, -100});
  EXPECT_TRUE(view.getInputandOrientation(offset, size, orientation));
  EXPECT_EQ(size, Size(200, 200));
  EXPECT_EQ(offset, Offset(100, 50));
  EXPECT_EQ(orientation, OrientationTopDown);

  // Upside down the image is still there.
  ImageView mirrored(image, {400, 300});
  mirrored.setByVectors({0, 300}, {400, 0}, {0, -300});
  EXPECT_TRUE(mirrored.imageInView(size, offset));
  EXPECT_EQ(size, Size(400, 300));
  // Within the last row.
  mirrored.setByVectors({0.0, -299.2 * 500}, {400, 0}, {0, 300 * 500});
  EXPECT_TRUE(mirrored.getInputandOrientation(offset, size, orientation));
  EXPECT_EQ(offset.y, 299);
  EXPECT_FALSE(ImageView(image, {2, 100}).imageInView(size, offset));
}

TEST(AlignToBox, PlacesTheInput) {
  RgbGrayModel const model;
  ImagePixel fill(Attributes::PixelGray);
  fill.set(std::uint8_t(9));
  auto const aligned = [&](Offset offset, Size box) {
    PlainRows input({3, 2}, Attributes::Bits8);
    for (int i = 0; i < 6; ++i) *input.at({i % 3, i / 3}) = std::uint8_t(i + 1);
    auto rows = testsupport::collectRows(
        std::make_unique<AlignToBox>(input.provider(model).release(), offset, box, fill));
    std::vector<int> pixels;
    for (int y = 0; y < box.height; ++y)
      pixels.insert(pixels.end(), &rows[8 * y], &rows[8 * y + box.width]);
    return pixels;
  };
  EXPECT_EQ(aligned({-2, -1}, {6, 3}),
            (std::vector{9, 9, 9, 9, 9, 9, 9, 9, 1, 2, 3, 9, 9, 9, 4, 5, 6, 9}));
  EXPECT_EQ(aligned({1, 1}, {1, 1}), std::vector{5});
  EXPECT_EQ(aligned({-5, 0}, {2, 1}), (std::vector{9, 9}));
  EXPECT_EQ(aligned({0, 7}, {2, 1}), (std::vector{9, 9}));
}

}  // namespace
