/*
 * Tests ImageView from the placing of an image up to the rows it delivers, in straight, scaled,
 * turned, mirrored and slanted positions. Most tests set the axes or scale and rotate first and
 * move the view last, then collect the rows through one of the viewed() helpers. The result is
 * compared with plain pixels, with another view, or with a known colour. Images whose pixels hold
 * their own position show where each output pixel came from. At the end AlignToBox, which puts
 * rows into a box with a fill around them, is tested by itself.
 */
#include "core/transform/ImageView.h"

#include <Imath/half.h>

#include <array>
#include <cmath>
#include <numbers>
#include <random>

#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/BitonalModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "core/transform/AlignToBox.h"
#include "tests/core/image/PlainRows.h"
#include "tests/core/transform/ClientColors.h"
#include "tests/core/transform/InvertedColors.h"
#include "tests/core/transform/ViewVectors.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::InvertedColors;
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

// Filters the given rows instead of those of the image. They belong to the view from here on,
// unless the result is null: then they are still the caller's.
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
      // The corners of a box are inclusive, so the width is the difference plus 1.
      ImageView view(image, Size(part.maximum.x - part.minimum.x + 1,
                                 part.maximum.y - part.minimum.y + 1));
      view.setByVectors(vectors.origin, vectors.xAxis, vectors.yAxis);
      // Moving the picture by the negative corner brings the part's first pixel to the output's
      // origin. This has to follow setByVectors, which sets the origin anew.
      view.moveBy(-part.minimum.x, -part.minimum.y);
      // `whole` is already oriented, so the part is read from it without a further turn.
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

TEST_F(Views, ShowNoFillInsideThePictureWhereverItIsMoved) {
  Size const size(504, 300);
  Image const image(
      new MemoryRows(size, RgbGrayModel(), std::vector<std::uint8_t>(504 * 300, 200)),
      DataModel::TileAutomatic);
  ViewVectors const vectors(size, OrientationTopDown);
  for (int step = 0; step < 100; ++step) {
    ImageView view(image, Size(120, 80));
    view.setByVectors(vectors.origin, vectors.xAxis, vectors.yAxis);
    // The steps go through a whole pixel in hundredths. The view shows columns from about 180 to
    // 301 and rows from about 120 to 201, well inside the 504 by 300 pixels, so one value other
    // than 200 means that fill was mixed in.
    view.moveTo(Point2d(-180 - step * 0.01, -120 - step * 0.01));
    EXPECT_EQ(std::ranges::count(testsupport::collectRows(viewed(view)), 200), 120 * 80)
        << step;
  }
}

/// Every pixel holds its own position, 1000 for the first, and 1.
PlainRows positions(Size size) {
  PlainRows plain(size, Attributes::Bits128);
  for (int y = 0; y < size.height; ++y)
    for (int x = 0; x < size.width; ++x) {
      // The third channel goes through the same filter as the positions and tells how much of a
      // result comes from the image. Dividing the first two by it gives the mean position, also
      // where a fill of 0 takes part.
      float const pixel[] = {x + 1000.0f, y + 1000.0f, 1, 1};
      std::memcpy(plain.at({x, y}), pixel, sizeof pixel);
    }
  return plain;
}

/// How far a view's pixels lie from their place, in output pixels.
struct Displacement {
  // Reads all the rows and deletes them. Afterwards `across` and `down` hold the mean shift, not
  // the largest one. They stay 0 if no pixel was counted, so `holes` and `strays` have to be
  // checked as well.
  Displacement(ImageView const& view, Size image, Rows rows) {
    Matrix2d const toImage = view.getTransformation().inverse();
    // Image pixels for one output pixel, along the image's x and y. Distances in the image are
    // divided by these to get output pixels.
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
        // The outermost pixels of turned images are repeated once.
        if (depth < -3 && share > 0.3) ++strays;
        // A border of 3 output pixels is left out, since the kernel mixes the fill into it.
        if (depth < 3) continue;
        if (share < 0.3) {
          ++holes;
          continue;
        }
        // The pixel in column 7 holds 1007 and has its middle at 7.5: 1007 - 1000 + 0.5 is
        // compared with the place that the output pixel maps to. A shift of half a pixel by the
        // filter would show here.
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
    // The generator delivers 32 bits, so dividing by 2^32 gives a fraction from 0 to just below 1.
    return least + (most - least) * (random() / 4294967296.0);
  };
  for (int i = 0; i < 150; ++i) {
    // Strips too: those are treated on their own.
    ImageView view(image,
                   Size(int(between(20, 400)), int(between(20, i % 4 ? 400 : 25))));
    // From e^-3, about 0.05, to e^2.3, about 10, with reductions and enlargements spread evenly on
    // a logarithmic scale.
    double const scale = std::exp(between(-3, 2.3));
    view.scaleBy(scale);
    // The type of the argument chooses the overload: an int counts quarter turns, a double is an
    // angle in radians. Without the cast a number of turns would be taken for an angle.
    if (i % 3 == 0)
      view.rotateBy(int(between(0, 4)));
    else
      view.rotateBy(between(0, 360) * degree);
    // Turning the y axis round mirrors every second view.
    if (i % 2) view.setByVectors(view.origin(), view.xAxis(), -view.yAxis());
    // A random point of the image is moved to a random place of the output, so the two overlap
    // however small or turned the image is.
    Point2d const shown = view.transform({between(0, 400), between(0, 300)});
    view.moveBy(between(0, view.output().width) - shown.x,
                between(0, view.output().height) - shown.y);
    // The positions have to arrive as floats of 16 bytes a pixel, which Displacement reads
    // directly.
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
    EXPECT_LT(std::abs(displacement.across), 0.55);
    EXPECT_LT(std::abs(displacement.down), 0.55);
  }
}

TEST_F(Views, PiecesOfAViewJoin) {
  Size const size(400, 300), output(120, 90), piece(40, 45);
  Image const image(positions(size).provider(RgbModel32f()).release(),
                    DataModel::TileAutomatic);
  // The scales include 0.5 and 2, where pixels fall into a regular pattern, and others where they
  // do not. The shift to 60.3 and 45.6 keeps the picture off the pixel grid.
  for (double const scale : {0.3, 0.5, 0.77, 1.3, 2.0, 2.7})
    for (int turns = 0; turns < 4; ++turns) {
      ImageView view(image, output);
      view.setReturnRawData(true);
      view.scaleBy(scale);
      view.rotateBy(turns);
      Point2d const shown = view.transform({200, 150});
      view.moveBy(60.3 - shown.x, 45.6 - shown.y);
      auto const whole = testsupport::collectRows(viewed(view, Resample::Triangle));
      double most = 0;
      for (int top = 0; top < output.height; top += piece.height)
        for (int left = 0; left < output.width; left += piece.width) {
          ImageView part(image, piece);
          part.setReturnRawData(true);
          // A piece has the same axes as the whole and is moved by its corner, so pixel (x, y) of
          // the piece is pixel (left + x, top + y) of the whole.
          part.setByVectors(view.origin(), view.xAxis(), view.yAxis());
          part.moveBy(-left, -top);
          auto const rows = testsupport::collectRows(viewed(part, Resample::Triangle));
          for (int y = 0; y < piece.height; ++y)
            for (int x = 0; x < piece.width; ++x) {
              float here[4], there[4];
              std::memcpy(here, &rows[(y * piece.width + x) * 16], 16);
              std::memcpy(there, &whole[((top + y) * output.width + left + x) * 16], 16);
              for (int i = 0; i < 2; ++i)
                most = std::max(
                    most, double(std::abs(here[i] / here[2] - there[i] / there[2])));
            }
        }
      // `most` is a distance in image pixels, and the scale turns it into output pixels. At scale
      // 0.5 a difference of 0.2 image pixels counts as 0.1.
      EXPECT_LT(most * scale, 0.15) << "scale " << scale << ", turns " << turns;
    }
}

struct ModelCase {
  char const* name;
  std::shared_ptr<DataModel const> model;
  // The bytes of one pixel, repeated over the whole image by the tests. They may include a fourth
  // channel that the model does not use.
  std::vector<std::uint8_t> pixel;
};

template <typename Sample>
std::vector<std::uint8_t> bytesOf(std::initializer_list<Sample> samples) {
  auto const* bytes = reinterpret_cast<std::uint8_t const*>(samples.begin());
  return {bytes, bytes + samples.size() * sizeof(Sample)};
}

std::vector<ModelCase> colorModels() {
  using Imath::half;
  // The parameter only carries the model's type. The null pointers passed below are not
  // dereferenced.
  auto const bgr = []<typename Model>(Model*) {
    return std::make_shared<Model>(RgbModelAttributes::Rgba, Attributes::OrderBgr);
  };
  RgbColor const entries[] = {{0, 0, 0}, {90, 160, 30}};
  return {
      {"Bitonal", std::make_shared<BitonalModel>(BitonalModel::whiteBlack()), {0}},
      {"Gray", std::make_shared<RgbGrayModel>(), {170}},
      {"Palette", std::make_shared<RgbPaletteModel>(2, entries), {1}},
      {"Rgb", std::make_shared<RgbModel>(), {200, 90, 30, 255}},
      {"Bgr", bgr((RgbModel*)nullptr), {200, 90, 30, 255}},
      {"Rgb24", std::make_shared<RgbModel>(24), {200, 90, 30, 0}},
      {"Rgb5b", std::make_shared<RgbModel5b>(), {0x5F, 0x8A}},
      {"Rgb10", std::make_shared<RgbModel10>(30), {0x80, 0x02, 0xA8, 0x01}},
      {"Rgb16i", std::make_shared<RgbModel16i>(48),
       bytesOf<std::uint16_t>({50000, 20000, 9000, 0})},
      {"Bgr16i", bgr((RgbModel16i*)nullptr),
       bytesOf<std::uint16_t>({50000, 20000, 9000, 65535})},
      {"Rgb16f", std::make_shared<RgbModel16f>(),
       bytesOf<half>({half(0.7f), half(0.4f), half(0.1f), half(1.0f)})},
      {"Bgr32f", bgr((RgbModel32f*)nullptr), bytesOf<float>({0.7f, 0.4f, 0.1f, 1})},
      {"Gray16i", std::make_shared<RgbGrayModel16i>(), bytesOf<std::uint16_t>({40000})},
      {"Gray16f", std::make_shared<RgbGrayModel16f>(), bytesOf<half>({half(0.6f)})},
      {"Gray32f", std::make_shared<RgbGrayModel32f>(), bytesOf<float>({0.6f})},
      {"Gray32i", std::make_shared<RgbGrayModel32i>(), bytesOf<std::uint32_t>({70})},
      {"Client", std::make_shared<testsupport::ClientColors>(false), {70}},
  };
}

/// The pixel in the middle, as 8-bit RGBA.
std::array<std::uint8_t, 4> middleOf(Rows rows) {
  rows = convertRows(rows, RgbModel());
  // Size and stride are needed after the rows have been moved into collectRows, so they are kept
  // here.
  Size const size = rows->size();
  int const stride = rows->bytesPerRow();
  auto const shown = testsupport::collectRows(std::move(rows));
  std::array<std::uint8_t, 4> middle;
  std::memcpy(middle.data(), &shown[size.height / 2 * stride + size.width / 2 * 4], 4);
  return middle;
}

TEST_F(Views, KeepTheColoursOfEveryModel) {
  Size const size(100, 80);
  for (auto const& [name, model, pixel] : colorModels()) {
    PlainRows plain(size, model->bitsPerPixel());
    for (std::size_t i = 0; i < plain.rows.size(); ++i)
      plain.rows[i] = pixel[i % pixel.size()];
    // The direct conversion to 8-bit RGB, without a view, is what every view of this image is
    // measured by.
    auto const expected = middleOf(plain.provider(*model));
    Image const image(plain.provider(*model).release(), DataModel::TileAutomatic);
    struct {
      char const* name;
      // The turned axes are 100 and 80 long and at right angles, since 80 * -48 + 60 * 64 = 0: a
      // rotation at full size. The enlarged ones also swap x and y. The slanted ones are not at
      // right angles.
      Vector2d xAxis, yAxis;
    } const views[] = {{"straight", {100, 0}, {0, 80}},
                       {"reduced", {50, 0}, {0, 40}},
                       {"enlarged", {0, 230}, {170, 0}},
                       {"turned", {80, 60}, {-48, 64}},
                       {"slanted", {100, 0}, {30, 80}}};
    for (auto const& [viewName, xAxis, yAxis] : views)
      for (bool const rawData : {false, true}) {
        SCOPED_TRACE(std::string(name) + ", " + viewName + (rawData ? ", raw" : ""));
        ImageView view(image, {60, 50});
        view.setByVectors({0, 0}, xAxis, yAxis);
        // Brings the middle of the image, (50, 40), to the middle of the output, (30, 25), so that
        // middleOf() reads a pixel well inside.
        Point2d const middle = view.transform({50, 40});
        view.moveTo({30 - middle.x, 25 - middle.y});
        view.setReturnRawData(rawData);
        Rows rows = viewed(view);
        // Raw 10-bit colour is the one model that may give no rows, as not every transformation
        // exists for it.
        if (!rows) {
          EXPECT_TRUE(rawData && model->dataModelType() == Attributes::TypeRgb10);
          continue;
        }
        // Raw light is mapped without a tone map.
        if (rawData && yAxis.x == 30 && pixel.size() >= 8 &&
            model->dataType() != Attributes::DataUnsigned)
          continue;
        auto const shown = middleOf(std::move(rows));
        // Without alpha the fourth channel can hold anything.
        int const channels = model->bitsUsedPerPixel() == 24 ? 3 : 4;
        for (int i = 0; i < channels; ++i)
          EXPECT_NEAR(shown[i], expected[i], 4) << "channel " << i;
      }
  }
}

// Rows are padded, so the stride comes from bytesPerRow and not from 4 times the width.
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
  // 100 grey pixels take 104 bytes a row, as rows are filled up to a multiple of 8.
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
    auto const shown = testsupport::collectRows(viewed(view));
    Point2d const middle = view.transform({50, 50});
    EXPECT_EQ(pixelAt(shown, output, int(middle.x), int(middle.y)), white);
    // Two opposite corners of the output and two places close beside the picture, to its left and
    // right. In all three positions they lie outside the image.
    for (auto const& [x, y] : {std::pair(0, 0), {299, 299}, {60, 110}, {250, 120}})
      EXPECT_EQ(pixelAt(shown, output, x, y), red) << x << ", " << y;
    // The view may convert the fill for its own work, but has to return the colour it was given.
    EXPECT_EQ(view.fillColor(), fill);
  }
}

TEST_F(Views, TransparentFillsStayTransparent) {
  constexpr std::uint32_t black = 0xFF000000, screen = 0xFF00FF00;
  // Stands for a slanted view in the list of angles. It is compared exactly, which works because
  // the very same constant is used.
  constexpr double slanted = -1;
  Size const output(100, 100);
  RgbModel const rgba(32), rgb(24), bgr(RgbModelAttributes::Rgb, Attributes::OrderBgr);
  RgbGrayModel const gray;
  BitonalModel const bits = BitonalModel::blackWhite();
  for (DataModel const* model : {(DataModel const*)&rgb, (DataModel const*)&bgr,
                                 (DataModel const*)&gray, (DataModel const*)&bits})
    for (double const scale : {0.2, 0.5, 1.0})
      for (double const angle : {0.0, 20.0, slanted}) {
        // The image pixel is left at zero, which is opaque black in these models without alpha.
        // The fill is also zero, but as RGB with alpha it is clear, so the two must not be taken
        // for each other.
        Image const image({60, 60}, model, ImagePixel(model->pixelType()),
                          DataModel::TileAutomatic);
        ImagePixel fill(Attributes::PixelRgb);
        ImageView view(image, output);
        view.setFillColor(fill);
        view.scaleBy(scale);
        if (angle == slanted)
          view.setByVectors({0, 0}, view.xAxis(), view.yAxis() + view.xAxis() * 0.4);
        else
          view.rotateBy(angle * degree);
        view.moveTo({30, 20});
        std::vector<std::uint32_t> pixels(100 * 100, screen);
        Image shown(pixels.data(), 40000, 400, output, &rgba);
        // The view is pasted over a green screen. Where its fill is still clear the green remains,
        // as checked in two corners, and where the image lies it becomes black. An output that
        // lost its alpha would paint the corners.
        shown.paste(viewed(view, Resample::Triangle).release(), {0, 0}, true);
        SCOPED_TRACE(std::to_string(model->dataModelType()) + " at " +
                     std::to_string(scale) + ", " + std::to_string(angle));
        EXPECT_EQ(pixels[0], screen);
        EXPECT_EQ(pixels[99 * 100 + 99], screen);
        Point2d const middle = view.transform({30, 30});
        EXPECT_EQ(pixels[int(middle.y) * 100 + int(middle.x)], black);
      }
}

TEST_F(Views, ClearAndWhiteFillsOfBitsAreNoInk) {
  constexpr RgbColor black(0, 0, 0), clear(0, 0, 0, 0);
  constexpr RgbColor entries[][2] = {{black, clear}, {clear, black}};
  BitonalModel const bits = BitonalModel::whiteBlack();
  for (auto const& colors : entries) {
    // The loop variable refers to the array itself, so the difference is the index of the palette.
    // It is also the index of black in that palette: entry 0 in the first, entry 1 in the second.
    int const ink = &colors - entries;
    ImagePixel drawn(Attributes::PixelBitonal);
    drawn.value[0] = std::uint8_t(ink);
    BitonalModel const model(2, colors);
    Image const signature({8, 8}, &model, drawn, DataModel::TileAutomatic);
    // Once clear and once opaque white: neither may set bits on the page.
    for (std::uint32_t const ground : {0u, 0xFFFFFFFFu}) {
      ImageView view(signature, {24, 8});
      ImagePixel fill(Attributes::PixelRgb);
      fill.set(ground);
      view.setFillColor(fill);
      view.setReturnRawData(true);
      std::vector<std::uint8_t> page(8 * 8);
      Image shown(page.data(), 64, 8, {24, 8}, &bits);
      shown.paste(viewed(view).release(), {0, 0}, true);
      // The signature is 8 pixels wide, one byte of bits, at the left of the 24. That byte is full
      // in each row, and the two bytes of fill beside it stay 0.
      for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 3; ++x) EXPECT_EQ(page[y * 8 + x], x == 0 ? 0xFF : 0) << ink;
    }
  }
}

TEST_F(Views, OfAPixelOrTwoHaveATransparentFill) {
  RgbModel const rgb(24);
  Image const image({60, 60}, &rgb, ImagePixel(Attributes::PixelRgb),
                    DataModel::TileAutomatic);
  ImageView view(image, {2, 60});
  // The image begins at row 30 of the output. Row 10 therefore shows the clear fill, and row 50
  // the opaque image.
  view.moveTo({0, 30});
  auto const shown = testsupport::collectRows(viewed(view));
  EXPECT_EQ(pixelAt(shown, {2, 60}, 0, 10), 0);
  EXPECT_EQ(pixelAt(shown, {2, 60}, 0, 50), 0xFF000000);
}

TEST_F(Views, OfSheetsThatTouchLeaveNoGap) {
  constexpr std::uint32_t ground = 0xFF00FF00;
  Size const output(200, 40);
  RgbModel const rgba(32);
  Image const sheet(
      new MemoryRows({104, 80}, RgbGrayModel(), std::vector<std::uint8_t>(104 * 80, 200)),
      DataModel::TileAutomatic);
  int gaps = 0;
  for (int orientation = 0; orientation < 8; ++orientation)
    for (double const width : {60.4, 71.9, 104.0, 390.3})
      for (double edge = 90; edge < 91; edge += 1.0 / 16) {
        std::vector<std::uint32_t> pixels(200 * 40, ground);
        Image shown(pixels.data(), 32000, 800, output, &rgba);
        // The left sheet ends exactly where the right one begins. Both are pasted one after the
        // other with a clear fill, so each may contribute only a part of the pixel on the edge.
        for (double const left : {edge - width, edge}) {
          // An image of 1 by 1 gives the corner and the directions of the orientation. Scaling x
          // by the width and y by 50 makes the sheet fill the same box in all eight, also where
          // the axes are swapped.
          ViewVectors const whole({1, 1}, Orientation(orientation));
          auto const scaled = [&](auto vector) {
            vector.set(vector.x * width, vector.y * 50);
            return vector;
          };
          ImageView view(sheet, output);
          view.setFillColor(ImagePixel(Attributes::PixelRgb));
          view.setByVectors(scaled(whole.origin), scaled(whole.xAxis),
                            scaled(whole.yAxis));
          view.moveBy(left, -5);
          shown.paste(viewed(view).release(), {0, 0}, true);
        }
        // A pixel is a gap only if the ground is untouched. The row at 20 is covered by both
        // sheets, and columns 60 to 119 contain the joint.
        for (int x = 60; x < 120; ++x) gaps += pixels[20 * 200 + x] == ground;
      }
  EXPECT_EQ(gaps, 0);
}

TEST_F(Views, OfTurnedSheetsShowNoJoint) {
  constexpr std::uint32_t white = 0xFFFFFFFF;
  constexpr RgbColor color(200, 120, 60);
  Size const output(260, 260), sheet(60, 50);
  RgbModel const rgba(32), rgb(24);
  for (DataModel const* model : {&rgba, &rgb}) {
    ImagePixel pixel(Attributes::PixelRgb);
    pixel.set(std::uint32_t(color));
    Image const image(sheet, model, pixel, DataModel::TileAutomatic);
    for (int step = 0; step < 50; ++step) {
      // The angles go from 0 to about 358 degrees while the scale grows from 0.8 to 1.29.
      double const angle = step * 7.3 * degree, scale = 0.8 + step * 0.01;
      std::vector<std::uint32_t> pixels(260 * 260, white);
      Image shown(pixels.data(), 260 * 260 * 4, 260 * 4, output, &rgba);
      ImageView view(image, output);
      view.setFillColor(ImagePixel(Attributes::PixelRgb));
      view.scaleBy(scale);
      view.rotateBy(angle);
      Point2d const middle = view.transform({30, 25});
      view.moveTo({130 - middle.x, 130 - middle.y});
      for (int i = 0; i < 9; ++i) {
        ImageView part = view;
        // Whole axes lead from one sheet to the next, so the nine sheets form a block of 3 by 3
        // around the first and share their edges exactly.
        Vector2d const away = view.xAxis() * (i % 3 - 1.0) + view.yAxis() * (i / 3 - 1.0);
        part.moveBy(away.x, away.y);
        shown.paste(viewed(part).release(), {0, 0}, true);
      }
      Matrix2d const toSheet = view.getTransformation().inverse();
      int others = 0;
      for (int y = 0; y < 260; ++y)
        for (int x = 0; x < 260; ++x) {
          Point2d place(x + 0.5, y + 0.5);
          place.transformBy(toSheet);
          // The block reaches 90 and 75 sheet pixels from its middle at (30, 25). The outer 5 are
          // left out, because the white page rightly shows through at the rim.
          if (std::abs(place.x - 30) > 85 || std::abs(place.y - 25) > 70) continue;
          RgbColor const there(pixels[y * 260 + x]);
          // White would differ by up to 195 from the colour of the sheets, so even a thin light
          // line along a joint passes the limit of 16.
          for (int channel = 0; channel < 3; ++channel)
            others += std::abs(there.byte(channel) - color.byte(channel)) > 16;
        }
      EXPECT_EQ(others, 0) << step;
    }
  }
}

// Only the last two pixels of the sheets are in view, along its left side.
TEST_F(Views, OfSlightlyTurnedSheetsReachTheBorder) {
  RgbModel const opaque(24);
  Image const image({90, 70}, &opaque, ImagePixel(Attributes::PixelRgb),
                    DataModel::TileAutomatic);
  struct {
    Size output;
    Point2d origin;
    Vector2d xAxis, yAxis;
  } const views[] = {
      {{44, 64}, {1.742, -1.159}, {-0.526, 150.82}, {-117.304, -0.409}},
      {{71, 78}, {-151.447, 196.134}, {-0.692, -198.178}, {154.138, -0.538}}};
  for (auto const& [output, origin, xAxis, yAxis] : views) {
    ImagePixel ground(Attributes::PixelRgb);
    ground.set(0xFFFFFFFFu);
    ImageView view(image, output);
    view.setFillColor(ground);
    view.setByVectors(origin, xAxis, yAxis);
    auto const shown = testsupport::collectRows(viewed(view));
    // The ground is opaque white and the sheet black, so a white first pixel means that the sheet
    // ended too early in that row.
    for (int y = 0; y < output.height; ++y)
      EXPECT_NE(pixelAt(shown, output, 0, y), 0xFFFFFFFF) << y;
  }
}

TEST_F(Views, TurnedOnesCoverTheSameGroundInEveryModel) {
  Size const size(60, 50), output(100, 100);
  ImagePixel white(Attributes::PixelRgb);
  white.set(0xFFFFFFFFu);
  auto const covered = [&](DataModel const& model) {
    Image const image(size, &model, ImagePixel(model.pixelType()),
                      DataModel::TileAutomatic);
    ImageView view(image, output);
    view.setFillColor(white);
    view.rotateBy(0.3);
    view.moveTo({30, 20});
    auto const shown = testsupport::collectRows(viewed(view));
    auto const* const first = reinterpret_cast<std::uint32_t const*>(shown.data());
    // Counts what is not pure white, including the pixels that the edge covers in part. Deep
    // models may take another path through the shears, and must agree with 8-bit RGB to within 5
    // pixels.
    return 10000 - std::count(first, first + 10000, 0xFFFFFFFF);
  };
  auto const expected = covered(RgbModel());
  EXPECT_NEAR(covered(RgbModel16f()), expected, 5);
  EXPECT_NEAR(covered(RgbModel32f()), expected, 5);
}

TEST_F(Views, PartsLieWhereTheWholeHasThem) {
  Size const size(600, 450);
  Image const image(positions(size).provider(RgbModel32f()).release(),
                    DataModel::TileAutomatic);
  for (int step = 0; step < 40; ++step) {
    // The zoom grows by equal factors from 0.1 to 4 in 40 steps.
    double const zoom = 0.1 * std::pow(40.0, step / 39.0);
    auto const shown = [&](Size const& part, int left, int top) {
      ImageView view(image, part);
      view.setReturnRawData(true);
      view.scaleBy(zoom);
      // Each strip gets the same picture, moved by the place of the strip. Calculating a strip's
      // place from its own rounded size would shift it against the whole.
      view.moveTo({-1.7 - left, -0.6 - top});
      return testsupport::collectRows(viewed(view));
    };
    Size const page(std::min(400, int(590 * zoom)), std::min(300, int(440 * zoom)));
    auto const whole = shown(page, 0, 0);
    Size const strip(page.width, 13);
    // The last rows are skipped if they do not fill a strip of 13.
    for (int top = 0; top + strip.height <= page.height; top += strip.height) {
      auto const part = shown(strip, 0, top);
      double most = 0;
      for (std::size_t i = 0; i < part.size(); i += 16) {
        float here[4], there[4];
        std::memcpy(here, &part[i], 16);
        std::memcpy(there, &whole[std::size_t(top) * page.width * 16 + i], 16);
        for (int axis = 0; axis < 2; ++axis)
          most = std::max<double>(
              most, std::abs(here[axis] / here[2] - there[axis] / there[2]) * zoom);
      }
      EXPECT_LT(most, 0.3) << "zoom " << zoom << ", row " << top;
    }
  }
}

// As a window is panned by some pixels, at any zoom and with the widest kernel.
TEST_F(Views, NarrowStripsLookLikeTheWhole) {
  auto const plain = PlainRows::random({90, 70}, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  // Once the view reads from its image and once it filters rows that are handed in. Both must find
  // the pixels beyond a narrow strip that the kernel reaches for.
  for (bool const isFiltered : {false, true})
    for (double const zoom : {0.6, 1.5, 4.0, 20.0}) {
      auto const shown = [&](int left, int top, Size const& output) {
        ImageView view(image, output);
        view.setReturnRawData(true);
        view.scaleBy(zoom);
        view.moveTo({-10.2 * zoom - left, -0.7 - top});
        return testsupport::collectRows(
            Rows(isFiltered ? view.getViewedImageData(
                                  plain.provider(RgbGrayModel()).release(),
                                  Resample::Lanczos3, false, ImageView::Interpolated)
                            : view.getViewedImageData(Resample::Lanczos3, false,
                                                      ImageView::Interpolated)));
      };
      auto const whole = shown(0, 0, {40, 40});
      // Widths and heights divide 40, so the parts cover the whole without a rest. With a width of
      // 1 or 2 nearly all pixels that the kernel needs lie outside the part.
      for (Size const& part : {Size(1, 40), Size(2, 40), Size(5, 40), Size(1, 1)}) {
        int most = 0;
        for (int top = 0; top < 40; top += part.height)
          for (int left = 0; left < 40; left += part.width) {
            auto const strip = shown(left, top, part);  // 8 bytes a row
            for (int y = 0; y < part.height; ++y)
              for (int x = 0; x < part.width; ++x)
                most = std::max(
                    most, std::abs(strip[8 * y + x] - whole[40 * (top + y) + left + x]));
          }
        EXPECT_LE(most, 2) << "zoom " << zoom << ", parts of " << part.width << " x "
                           << part.height << (isFiltered ? ", filtered" : "");
      }
    }
}

TEST_F(Views, OfOnePixelHaveTheMeanColour) {
  Size const size(64, 48);
  PlainRows plain(size, Attributes::Bits8);
  for (int y = 0; y < size.height; ++y)
    for (int x = 0; x < size.width; ++x) *plain.at({x, y}) = x % 4 ? 200 : 0;
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  ImageView view(image, {1, 1});
  // Shrinks the whole image into the one pixel of the output.
  view.setSize(1, 1);
  EXPECT_NEAR(testsupport::collectRows(viewed(view))[0], 150, 3);
  EXPECT_NEAR(
      testsupport::collectRows(viewed(view, plain.provider(RgbGrayModel()).release()))[0],
      150, 3);
}

TEST_F(Views, TakeNoHeightsFromHoles) {
  constexpr int hole = -9999;
  Size const size(60, 50);
  PlainRows floats(size, Attributes::Bits32), integers(size, Attributes::Bits16);
  for (int y = 0; y < size.height; ++y)
    for (int x = 0; x < size.width; ++x) {
      // Squares of 5 by 5 pixels, of which every fourth along a row or column is a hole.
      auto const height = std::int16_t((x / 5 + y / 5) % 4 ? 1000 : hole);
      auto const exact = float(height);
      std::memcpy(floats.at({x, y}), &exact, sizeof exact);
      std::memcpy(integers.at({x, y}), &height, sizeof height);
    }
  // The value for holes is needed in the type of the image's own pixels, once as a float and once
  // as a signed integer.
  ImagePixel noData(Attributes::PixelGray32f), noInteger(Attributes::PixelGray16i);
  noData.set(float(hole));
  noInteger.set(std::int16_t(hole));
  RgbGrayModel32f const floatModel;
  RgbGrayModel16i const integerModel(Attributes::DataSigned, 16);
  for (double const scale : {0.4, 1.0, 2.3})
    for (double const angle : {0.0, 0.3, 1.8})
      for (bool const isFloat : {false, true}) {
        Image const image(isFloat ? floats.provider(floatModel).release()
                                  : integers.provider(integerModel).release(),
                          DataModel::TileAutomatic);
        ImageView view(image, size);
        view.setReturnRawData(true);
        view.scaleBy(scale);
        view.rotateBy(angle);
        Point2d const middle = view.transform({30, 25});
        view.moveBy(30 - middle.x, 25 - middle.y);
        // With the value for holes given, the filter must leave those pixels out of its sums. A
        // height mixed in equal parts with a hole would be (1000 - 9999) / 2 = -4499.5.
        Rows rows(view.getViewedImageData(isFloat ? noData : noInteger, Resample::Cubic,
                                          false, ImageView::Interpolated));
        ASSERT_NE(rows, nullptr);
        auto const shown = testsupport::collectRows(std::move(rows));
        int others = 0;
        // The rows have 240 or 120 bytes and hence no padding, so the output can be read as one
        // sequence.
        for (int i = 0; i < 60 * 50; ++i) {
          double const height =
              isFloat ? reinterpret_cast<float const*>(shown.data())[i]
                      : reinterpret_cast<std::int16_t const*>(shown.data())[i];
          // The fill is 0.
          others += height != hole && height != 0 && std::abs(height - 1000) > 0.01;
        }
        EXPECT_EQ(others, 0) << scale << ", " << angle << (isFloat ? ", floats" : "");
      }
}

TEST_F(Views, AFillLikeTheImageIsNotSeen) {
  struct {
    char const* name;
    Vector2d xAxis, yAxis;
  } const views[] = {{"straight", {50, 0}, {0, 40}},
                     {"reduced", {30, 0}, {0, -24}},
                     {"a quarter", {0, 30}, {-24, 0}},
                     {"turned", {40, 30}, {-24, 32}},
                     {"over a quarter, reduced", {-5, 30}, {-24, -4}},
                     {"slanted", {50, 0}, {15, 40}},
                     {"slanted, reduced", {12, 0}, {4, 10}}};
  for (auto const& [name, model, pixel] : colorModels()) {
    PlainRows plain({50, 40}, model->bitsPerPixel());
    for (std::size_t i = 0; i < plain.rows.size(); ++i)
      plain.rows[i] = pixel[i % pixel.size()];
    auto const displayed = middleOf(plain.provider(*model));
    Image const image(plain.provider(*model).release(), DataModel::TileAutomatic);
    ImagePixel own(model->pixelType()), color(Attributes::PixelRgb);
    // The same colour is given as a fill in two ways: as the raw bytes of the image's model, and
    // as the 8-bit RGB that the image is displayed with.
    std::copy(pixel.begin(), pixel.end(), own.value);
    std::copy(displayed.begin(), displayed.end(), color.value);
    for (auto const& [viewName, xAxis, yAxis] : views)
      for (ImagePixel const& fill : {own, color})
        for (bool const rawData : {false, true}) {
          auto const type = model->dataModelType();
          if (rawData &&
              (type == Attributes::TypeRgb16f || type == Attributes::TypeRgb32f))
            continue;  // without a tone map
          // Only the client could make one of its colours of another.
          if (rawData && type == Attributes::TypeData && fill == color) continue;
          SCOPED_TRACE(std::string(name) + ", " + viewName + (rawData ? ", raw" : "") +
                       (fill == own ? "" : ", on a colour"));
          ImageView view(image, {60, 50});
          view.setFillColor(fill);
          view.setReturnRawData(rawData);
          view.setByVectors({0, 0}, xAxis, yAxis);
          Point2d const middle = view.transform({25, 20});
          view.moveTo({20 - middle.x, 25 - middle.y});
          Rows rows = viewed(view, Resample::BSpline);
          // Not every raw model can be shown in every position. That case is tested elsewhere and
          // skipped here.
          if (!rows) continue;
          rows = convertRows(rows, RgbModel());
          auto const shown = testsupport::collectRows(std::move(rows));
          int farthest = 0;
          // Every fourth byte is alpha and is not compared. As image and fill look the same, a
          // seam, an overshoot of the kernel or a fill converted the wrong way shows as a
          // difference.
          for (std::size_t i = 0; i < shown.size(); ++i)
            if (i % 4 != 3)
              farthest = std::max(farthest, std::abs(shown[i] - displayed[i % 4]));
          EXPECT_LE(farthest, 4);
        }
  }
}

TEST_F(Views, FiltersOfTheRowsLeaveTheFillAlone) {
  Size const output(150, 150);
  ImagePixel fill(Attributes::PixelRgb);
  fill.set(RgbColor(250, 120, 120));
  for (double const angle : {0.0, 0.2, 1.7}) {
    ImageView view({100, 100}, fill, output);
    view.rotateBy(angle);
    Point2d const middle = view.transform({50, 50});
    view.moveBy(75 - middle.x, 75 - middle.y);
    // The filter inverts the colours of the rows. If the fill went through it as well, (250, 120,
    // 120) would become (5, 135, 135).
    auto const shown = testsupport::collectRows(
        viewed(view, new InvertedColors(new MemoryRows({100, 100}, RgbModel()))));
    Point2d const beside = view.transform({-10, 0});
    for (Offset const& place : {Offset(0, 0), Offset(int(beside.x), int(beside.y))})
      EXPECT_EQ(pixelAt(shown, output, place.x, place.y), fill.as<std::uint32_t>());
  }
}

TEST_F(Views, ThinLinesSurviveSlantedReductions) {
  Size const size(2000, 1500);
  PlainRows drawing(size, Attributes::Bits8);
  std::fill(drawing.rows.begin(), drawing.rows.end(), 255);
  // One black row in a white drawing. At a tenth of the size it lies at 70.3, so the search below
  // covers output rows 69 to 71.
  for (int x = 0; x < size.width; ++x) *drawing.at({x, 703}) = 0;
  Image const image(drawing.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  ImageView view(image, {200, 150});
  view.setByVectors({0, 0}, {200, 0}, {30, 150});
  auto const rows = testsupport::collectRows(viewed(view));
  for (int x = 20; x < 190; ++x) {
    int darkest = 255;
    for (int y = 69; y < 72; ++y) darkest = std::min<int>(darkest, rows[y * 200 + x]);
    // The line fills a tenth of an output row, which makes it about 230 if all rows are averaged.
    // A reduction that skips rows could miss it and leave 255.
    EXPECT_LT(darkest, 245) << x;
  }
}

TEST_F(Views, ReadOnlyTheRegionOfInterest) {
  Size const size(100, 80);
  auto const plain = PlainRows::random(size, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  ImageView view(image, size);
  // This region begins at column 100, just behind the last one, so nothing of it is in the image
  // and it is refused.
  EXPECT_FALSE(view.setRegionOfInterest({10, 10}, {100, 0}));
  // The region is cut to the image: from -10 with a width of 50 remain columns 0 to 39, and rows
  // 20 to 59.
  EXPECT_TRUE(view.setRegionOfInterest({50, 40}, {-10, 20}));
  PlainRows expected(size, Attributes::Bits8);
  expected.paste(plain.read({{0, 20}, {39, 59}}, OrientationTopDown), {0, 20},
                 OrientationTopDown);
  EXPECT_EQ(testsupport::collectRows(viewed(view)), expected.rows);
  // Columns 0 to 39 now lie to the left of the output. The image itself is still in view, but the
  // region is not.
  view.moveTo({-40, 0});
  EXPECT_EQ(viewed(view), nullptr);
}

// Map sheets are cut out of their collars, and lie side by side.
TEST_F(Views, ARegionLooksLikeAnImageOfItsOwn) {
  Size const size(100, 80), cut(60, 50);
  Offset const corner(17, 13);
  auto const plain = PlainRows::random(size, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  // The corner (76, 62) is inclusive: 17 + 60 - 1 and 13 + 50 - 1.
  Image const own(plain.read({corner, {76, 62}}, OrientationTopDown)
                      .provider(RgbGrayModel())
                      .release(),
                  DataModel::TileAutomatic);
  struct {
    char const* name;
    Vector2d xAxis, yAxis;
  } const views[] = {{"straight", {100, 0}, {0, 80}},
                     {"a quarter", {0, 100}, {-80, 0}},
                     {"turned", {80, 60}, {-48, 64}},
                     {"slanted", {100, 0}, {30, 80}}};
  for (auto const& [name, xAxis, yAxis] : views)
    for (double zoom = 0.1; zoom < 60; zoom *= 1.3) {
      ImageView view(image, {50, 40}), other(own, {50, 40});
      view.setByVectors({0, 0}, xAxis * zoom, yAxis * zoom);
      // The lower left corner of the region, as 13 + 50 = 63. It is held at (25.4, 20.7), so that
      // two edges of the region are in view at every zoom.
      Point2d const joint = view.transform({17, 63});
      view.moveTo({25.4 - joint.x, 20.7 - joint.y});
      // The separate image starts where the region does, and its axes are shorter in proportion:
      // 60 / 100 = 0.6 and 50 / 80 = 0.625.
      other.setByVectors(view.transform({17, 13}), view.xAxis() * 0.6,
                         view.yAxis() * 0.625);
      ASSERT_TRUE(view.setRegionOfInterest(cut, corner));
      // The bytes must be equal, so the kernel may not take in pixels beside the region, although
      // the image has them.
      EXPECT_EQ(testsupport::collectRows(viewed(view)),
                testsupport::collectRows(viewed(other)))
          << name << " at " << zoom;
    }
}

TEST_F(Views, AFewMagnifiedPixelsAreOneColour) {
  auto const plain = PlainRows::random({100, 80}, Attributes::Bits8, 1);
  Image const image(plain.provider(RgbGrayModel()).release(), DataModel::TileAutomatic);
  ImageView view(image, {48, 48});
  view.scaleBy(40);
  // The output shows columns 30.025 to 31.225 and rows 20.025 to 21.225. At so little content the
  // whole output is expected in the colour of pixel (30, 20), without any blending.
  view.moveTo({-40 * 30 - 1, -40 * 20 - 1});
  auto const rows = testsupport::collectRows(viewed(view));
  EXPECT_EQ(rows, std::vector<std::uint8_t>(rows.size(), *plain.at({30, 20})));
}

TEST_F(Views, RawOnesAreSurroundedByEntriesOfTheirPalette) {
  RgbColor const entries[] = {RgbColor(200, 100, 50, 200), RgbColor(0, 0, 0)};
  Image const image(new testsupport::MemoryRows({40, 40}, RgbPaletteModel(2, entries)),
                    DataModel::TileAutomatic);
  ImageView view(image, {100, 100});
  view.scaleBy(2.0);
  view.rotateBy(0.3);
  view.moveTo({30, 5});
  // The fill is a palette pixel of index 0, so it stands for the first entry, with its alpha of
  // 200. The image holds the same index throughout.
  view.setFillColor(ImagePixel(Attributes::PixelPalette));
  view.setReturnRawData(true);
  view.setTransparency(true);
  auto const rows = testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
      view.getViewedImageData(Resample::Triangle, false, ImageView::Interpolated)));
  ASSERT_EQ(rows.size(), 40000u);
  // A filter that mixes surroundings of another alpha into the edge would show here as a value
  // other than 200.
  for (std::size_t i = 0; i < rows.size(); i += 4) ASSERT_EQ(rows[i + 3], 200) << i / 4;
}

TEST_F(Views, WhatCannotBeShownStaysTheCallers) {
  Image const image(new MemoryRows({50, 50}, RgbModel10()), DataModel::TileAutomatic);
  ImageView away(image, {50, 50}), flat(image, {50, 50}), turned(image, {50, 50}),
      slanted(image, {50, 50}), tiny(image, {1, 50}), nothing(image, {0, 0});
  // Six ways to show nothing: moved just past the output, turned in a model without shears,
  // slanted but out of view, an output one pixel wide that is missed, a scale of 0, and an output
  // without area.
  away.moveTo({50, 0});
  slanted.setByVectors({70, 0}, {50, 0}, {10, 50});
  tiny.moveTo({1, 0});
  flat.scaleBy(0);
  turned.rotateBy(0.5);
  turned.setReturnRawData(true);  // there are no shears for this model
  for (ImageView* view : {&away, &flat, &turned, &slanted, &tiny, &nothing}) {
    EXPECT_EQ(viewed(*view), nullptr);
    auto const rows = std::make_unique<MemoryRows>(Size(50, 50), RgbModel10());
    EXPECT_EQ(viewed(*view, rows.get()), nullptr);
    // The rows were passed as a plain pointer that the unique_ptr still owns. On null the view
    // must neither have deleted them nor read a single row, so that the caller can go on to use
    // them.
    EXPECT_EQ(rows->rowsRemaining(), 50);
  }
  Size size;
  Offset offset;
  Orientation orientation;
  EXPECT_FALSE(away.imageInView(size, offset));
  EXPECT_FALSE(flat.imageInView(size, offset));
  EXPECT_FALSE(flat.getInputandOrientation(offset, size, orientation));
}

TEST_F(Views, FailuresDeleteTheRows) {
  // Straight at full size, reduced, a quarter turn, turned and slanted, so that the failure meets
  // different chains of filters.
  Vector2d const axes[][2] = {{{100, 0}, {0, 80}},
                              {{40, 0}, {0, 30}},
                              {{0, 100}, {-80, 0}},
                              {{80, 60}, {-48, 64}},
                              {{100, 0}, {30, 80}}};
  for (auto const& [xAxis, yAxis] : axes) {
    ImageView view({100, 80}, ImagePixel(Attributes::PixelGray), {90, 90});
    view.setByVectors({20, 0}, xAxis, yAxis);
    auto* const rows = new MemoryRows({100, 80}, RgbGrayModel());
    rows->failingAt(7);
    // The error may come while the chain is built or while it is read, and both happen inside the
    // lambda. In either case the view owns the rows by then and has to delete them.
    EXPECT_NE(
        testsupport::thrownBy([&] { testsupport::collectRows(viewed(view, rows)); }),
        nullptr);
    EXPECT_EQ(MemoryRows::alive(), 0);
  }
}

TEST_F(Views, TheSmallestAndTheLargest) {
  Image const image(new MemoryRows({400, 300}, RgbGrayModel()), DataModel::TileAutomatic);
  for (double const scale : {1e-12, 1e-3, 1e3, 1e7, 1e12})
    for (double const angle : {0.0, 0.3}) {
      ImageView view(image, {50, 40});
      view.scaleBy(scale);
      view.rotateBy(angle);
      // Keeps the middle of one image pixel in the middle of the output, so there is something in
      // view even at the extreme scales. Only the size of the result is checked, along with the
      // fact that there is one.
      Point2d const middle = view.transform({200.5, 150.5});
      view.moveTo({25 - middle.x, 20 - middle.y});
      Rows const rows = viewed(view),
                 given = viewed(view, new MemoryRows({400, 300}, RgbGrayModel()));
      ASSERT_NE(rows, nullptr) << scale;
      ASSERT_NE(given, nullptr) << scale;
      EXPECT_EQ(rows->size(), Size(50, 40));
      EXPECT_EQ(given->size(), Size(50, 40));
    }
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
  // Moving the picture by (-100, -50) makes the visible part begin at pixel (100, 50).
  EXPECT_EQ(offset, Offset(100, 50));
  view.setRotation(1);
  EXPECT_EQ(view.xAxis(), Vector2d(0, 400));
  EXPECT_EQ(view.yAxis(), Vector2d(-300, 0));
  // After the quarter turn an output x is 250 minus the image's row, and an output y is the
  // image's column minus 100. The 200 by 200 output thus shows rows 50 to 250 and columns 100 to
  // 300, the same part as before.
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
  // A row is 500 output pixels high and the output begins at 299.2 rows, so its 300 pixels end at
  // 299.8 and do not leave row 299.
  EXPECT_EQ(offset.y, 299);
  // An output of two pixels in width is too narrow to count as a view of the image.
  EXPECT_FALSE(ImageView(image, {2, 100}).imageInView(size, offset));
}

TEST(AlignToBox, PlacesTheInput) {
  RgbGrayModel const model;
  ImagePixel fill(Attributes::PixelGray);
  fill.set(std::uint8_t(9));
  // `offset` is the place in the input where the box begins. Negative values push the input to the
  // right and down.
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
  // The box begins at column 1 of row 1, where the input holds 5. In the two cases after it the
  // box misses the input altogether, and nothing but the fill is left.
  EXPECT_EQ(aligned({1, 1}, {1, 1}), std::vector{5});
  EXPECT_EQ(aligned({-5, 0}, {2, 1}), (std::vector{9, 9}));
  EXPECT_EQ(aligned({0, 7}, {2, 1}), (std::vector{9, 9}));
}

TEST(AlignToBox, KeepsAClearFillClear) {
  constexpr std::uint32_t black = 0xFF000000;
  RgbModel const photo(24), swapped(RgbModelAttributes::Rgb, Attributes::OrderBgr);
  RgbGrayModel const gray;
  ImagePixel const clear(Attributes::PixelRgb);
  for (DataModel const* model :
       {(DataModel const*)&photo, (DataModel const*)&swapped, (DataModel const*)&gray}) {
    auto const aligned = [&](Size const& box, bool keepsModel = false) {
      return std::make_unique<AlignToBox>(new MemoryRows({2, 1}, *model), Offset(0, 0),
                                          box, clear, keepsModel);
    };
    // A row of 3 pixels has 12 bytes and is padded to 16, so each row gives 4 values. The first
    // two are the opaque black input, followed by the fill and the padding.
    auto const rows = testsupport::collectRows(aligned({3, 2}));
    std::uint32_t pixels[8];
    std::memcpy(pixels, rows.data(), sizeof pixels);
    EXPECT_EQ(std::vector(pixels, pixels + 8),
              (std::vector<std::uint32_t>{black, black, 0, 0, 0, 0, 0, 0}));
    // There is none beside a full one.
    EXPECT_EQ(aligned({2, 1})->dataModel()->bitsUsedPerPixel(), 24);
    // If the model has to be kept, no alpha is added for the clear fill, and the number of used
    // bits stays that of the input.
    EXPECT_EQ(aligned({3, 2}, true)->dataModel()->bitsUsedPerPixel(),
              model->bitsUsedPerPixel());
  }
}

}  // namespace
