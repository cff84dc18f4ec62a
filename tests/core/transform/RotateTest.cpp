/*
 * Turns small in-memory images and checks where their pixels land, which colours and pixel models
 * come out, and who owns the input afterwards. Inputs are MemoryRows, at times wrapped in
 * InvertedColors, handed as raw pointers to Rotate or newRotateFilter. A filter that accepts its
 * input takes it over, and collectRows then drains and destroys the filter, so sizes, strides and
 * transforms have to be read before that call. The fixture's check() does the closest comparison:
 * it turns a smooth formula and follows output pixels back to the input. Angles that pass through
 * degrees() are written in degrees; bare ones such as 0.3 are radians.
 */
#include "core/transform/Rotate.h"

#include <Imath/half.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>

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
#include "core/transform/Orient.h"
#include "core/transform/OrientedRotate.h"
#include "core/transform/RotateFilter.h"
#include "tests/core/transform/ClientColors.h"
#include "tests/core/transform/InvertedColors.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using Attributes = DataModelAttributes;
using Bytes = std::vector<std::uint8_t>;
using std::numbers::pi;
using testsupport::collectRows;
using testsupport::InvertedColors;
using testsupport::MemoryRows;

namespace {

double degrees(double angle) { return angle * pi / 180; }

TEST(OrientedRotate, SplitsAngles) {
  struct {
    double angle;
    Orientation orientation;
    double smallAngle;
  } const cases[] = {
      {0, OrientationTopDown, 0},         {30, OrientationTopDown, 30},
      {-45, OrientationTopDown, -45},     {60, OrientationTurnedRight, -30},
      {90, OrientationTurnedRight, 0},    {-90, OrientationTurnedLeft, 0},
      {180, OrientationHalfTurn, 0},      {-170, OrientationHalfTurn, 10},
      {-100, OrientationTurnedLeft, -10}, {350, OrientationTopDown, -10},
  };
  // Each angle is a quarter turn plus a rest of at most 45 degrees either way: 60 is 90 - 30, -170
  // is -180 + 10, and 350 is a full turn - 10. The rest alone is left for the shearing, so a wrong
  // split would show up as a wrong quarter.
  for (auto const& one : cases) {
    Orientation orientation;
    double smallAngle;
    OrientedRotate::getOrientationAndSmallAngle(degrees(one.angle), orientation,
                                                smallAngle);
    EXPECT_EQ(orientation, one.orientation) << one.angle;
    EXPECT_NEAR(smallAngle, degrees(one.smallAngle), 1e-9) << one.angle;
  }
  // Mirrored images.
  struct {
    // The determinant of each pair is negative, as in 1 * -1 - 0.1 * 0.1 = -1.01, which is what
    // sets a mirrored image apart from one that is merely turned.
    Vector2d x, y;
    Orientation orientation;
  } const mirrored[] = {{{1, 0.1}, {0.1, -1}, OrientationUpsideDown},
                        {{-1, 0.1}, {0.1, 1}, OrientationMirrored},
                        {{0.1, 1}, {1, -0.1}, OrientationTransposed},
                        {{0.1, -1}, {-1, -0.1}, OrientationTransverse}};
  for (auto const& one : mirrored) {
    Orientation orientation;
    double smallAngle;
    OrientedRotate::getOrientationAndSmallAngle(one.x, one.y, orientation, smallAngle);
    EXPECT_EQ(orientation, one.orientation);
    // Just the amount of the slant is checked, about 5.7 degrees; its sign is left open.
    EXPECT_NEAR(std::abs(smallAngle), std::atan(0.1), 1e-9);
  }
}

/// A soft picture in the middle grey of each kind of pixel: its samples are from 0 to 1.
double pictureAt(double x, double y) {
  // The two waves move the value by at most 0.4, so it stays between 0.1 and 0.9. That keeps it at
  // least 0.1 from a fill of 0, well over the 0.03 that check() tolerates, so fill and picture
  // can't be taken for each other.
  return 0.5 + 0.2 * std::sin(x / 9) + 0.2 * std::cos(y / 7 + x / 23);
}

class Rotating : public testsupport::SessionTest {
 protected:
  /// Turns the picture and compares each pixel with the place that it comes from.
  template <typename Sample>
  void check(DataModel const& model, int channels, double white, double angle,
             Size const& size) {
    SCOPED_TRACE(testing::Message()
                 << "model " << model.dataModelType() << " by " << angle << " degrees");
    // Rows may be padded, so offsets are built from the model's bytes per row and not from the
    // width times the pixel size.
    auto const stride = [&](int width) {
      return std::size_t(DataModel::bytesPerRow(width, model.bitsPerPixel()));
    };
    Bytes rows(stride(size.width) * size.height);
    for (int y = 0; y < size.height; ++y)
      for (int x = 0; x < size.width; ++x)
        for (int c = 0; c < channels; ++c) {
          // Every channel of a pixel gets the same value. White may be negative: with -32768 a
          // picture value of 0.5 is stored as -16384, and the division by white further down makes
          // it 0.5 again.
          auto const sample = Sample(float(pictureAt(x, y) * white));
          std::memcpy(&rows[y * stride(size.width) + (x * channels + c) * sizeof(Sample)],
                      static_cast<void const*>(&sample), sizeof sample);
        }
    // The fill is 0, which the picture never is.
    auto* const rotate =
        new Rotate(new MemoryRows(size, model, rows), degrees(angle),
                   ImagePixel(model.pixelType()), Rotate::Interpolated, false, true);
    // The raw pointer stays in use up to collectRows, which takes the filter over; nothing may
    // touch it after that.
    Size const turned = rotate->size();
    double const cosine = std::cos(degrees(angle)), sine = std::sin(degrees(angle));
    // The turned image has to be as large as the box around the turned rectangle. At 45 degrees
    // 150 by 110 gives (150 + 110) * 0.707, about 184 each way; the slack of 2.5 leaves room for
    // rounding and soft edges.
    EXPECT_NEAR(turned.width,
                size.width * std::abs(cosine) + size.height * std::abs(sine), 2.5);
    EXPECT_NEAR(turned.height,
                size.width * std::abs(sine) + size.height * std::abs(cosine), 2.5);
    // Where the input's corner (0, 0) lies in the output. The comparison measures from this point,
    // so an error in transform() fails the test just as misplaced pixels do.
    Point2d origin(0, 0);
    rotate->transform(origin);
    Bytes const result = collectRows(std::unique_ptr<RowProviderInterface>(rotate));

    double error = 0;
    // The shift that explains the differences best: their sum along the slopes, and that
    // of the slopes themselves.
    double alongX = 0, slopesX = 0, alongY = 0, slopesY = 0;
    int inside = 0;
    for (int y = 0; y < turned.height; ++y)
      for (int x = 0; x < turned.width; ++x) {
        double const dx = x - origin.x, dy = y - origin.y;
        // The turn undone: the offset from the origin is rotated back by the angle. At 90 degrees
        // this is fromX = dy and fromY = -dx, so going down in the output means going right in the
        // input.
        double const fromX = dx * cosine + dy * sine, fromY = dy * cosine - dx * sine;
        // Signed distance to the nearest edge of the input, positive inside. For 150 by 110, a
        // pixel from (-6, 50) gets -6 and must show the fill, one from (2, 50) gets 2 and is
        // skipped, and one from (20, 50) gets 20 and must show the picture.
        double const distance =
            std::min({fromX, fromY, size.width - 1 - fromX, size.height - 1 - fromY});
        if (std::abs(distance) < 4) continue;  // the edge is soft
        Sample sample;
        // Copies the first channel only; memcpy also avoids reading a Sample through a pointer to
        // bytes.
        std::memcpy(static_cast<void*>(&sample),
                    &result[y * stride(turned.width) + x * channels * sizeof(Sample)],
                    sizeof sample);
        double const wanted = distance < 0 ? 0 : pictureAt(fromX, fromY);
        double const difference = double(sample) / white - wanted;
        // An assertion, so that a misplaced image ends this check at its first bad pixel instead
        // of reporting thousands.
        ASSERT_LT(std::abs(difference), 0.03) << x << ", " << y;
        if (distance < 0) continue;
        error += std::abs(difference);
        // The slope is taken across one whole pixel centred on the place, so multiplied by a small
        // shift in pixels it gives the difference that such a shift would cause.
        double const slopeX =
            pictureAt(fromX + 0.5, fromY) - pictureAt(fromX - 0.5, fromY);
        double const slopeY =
            pictureAt(fromX, fromY + 0.5) - pictureAt(fromX, fromY - 0.5);
        // A least squares fit of the shift. If the image were off by half a pixel, a slope of 0.02
        // would give a difference of 0.01, which passes the limit of 0.03; but 0.01 * 0.02 /
        // 0.0004 = 0.5 fails the limit of 0.1 pixels below.
        alongX += difference * slopeX, slopesX += slopeX * slopeX;
        alongY += difference * slopeY, slopesY += slopeY * slopeY;
        ++inside;
      }
    // Has to come before the divisions by the number of pixels, and makes sure that the averages
    // rest on more than half of the picture.
    ASSERT_GT(inside, size.width * size.height / 2);
    EXPECT_LT(error / inside, 0.006);
    EXPECT_NEAR(alongX / slopesX, 0, 0.1);
    EXPECT_NEAR(alongY / slopesY, 0, 0.1);
  }
};

TEST_F(Rotating, PutsEveryPixelInItsPlace) {
  // The angles lie on both sides of the quarter turns and at the 45 degree border between them,
  // with 0 and 0.3 for turns that move next to nothing.
  for (double const angle : {0.0, 0.3, 10.0, -33.0, 45.0, 100.0, -134.0, 150.0, 181.0}) {
    Size const size(150, 110);
    check<std::uint8_t>(RgbGrayModel(), 1, 255, angle, size);
    check<std::uint8_t>(RgbModel(), 4, 255, angle, size);
    check<std::uint16_t>(RgbGrayModel16i(), 1, 65535, angle, size);
    check<float>(RgbModel32f(), 4, 1, angle, size);
  }
  Size const size(130, 170);
  check<std::uint16_t>(RgbModel16i(), 4, 65535, 20, size);
  // Signed samples are tried with negative values, and the unsigned 32 bit ones reach about 3.6e9,
  // which a signed integer couldn't hold. The floats go down to about -2700, so clamping them to 0
  // to 1 would be noticed.
  check<std::int16_t>(RgbGrayModel16i(Attributes::DataSigned, 16), 1, -32768, 20, size);
  check<std::uint32_t>(RgbGrayModel32i(), 1, 4e9, 20, size);
  check<std::int32_t>(RgbGrayModel32i(Attributes::DataSigned, 32), 1, -2e9, 20, size);
  check<float>(RgbGrayModel32f(), 1, -3000, 20, size);
  check<Imath::half>(RgbGrayModel16f(), 1, 1, 20, size);
  check<Imath::half>(RgbModel16f(), 4, 1, 20, size);
}

TEST_F(Rotating, CutsNoCornerOff) {
  for (int angle = -180; angle < 180; angle += 5) {
    Rotate const turned(new MemoryRows(Size(4, 5), RgbGrayModel()), degrees(angle),
                        ImagePixel(Attributes::PixelGray), Rotate::Rounded, false, true);
    double const cosine = std::abs(std::cos(degrees(angle)));
    double const sine = std::abs(std::sin(degrees(angle)));
    // The middles of the corner pixels of a 4 by 5 image are 3 and 4 apart, so the box around the
    // turned middles is the least that must fit. At 45 degrees that is 7 * 0.707 = 4.95, so the
    // width has to be 5 or more.
    EXPECT_GT(turned.size().width, 3 * cosine + 4 * sine) << angle;
    EXPECT_GT(turned.size().height, 3 * sine + 4 * cosine) << angle;
  }
}

TEST_F(Rotating, ByQuartersIsExact) {
  Size const size(36, 20);
  RgbModel const model;
  Bytes const rows = testsupport::randomBytes(
      std::size_t(DataModel::bytesPerRow(size.width, model.bitsPerPixel())) * size.height,
      3);
  ImagePixel const fill(Attributes::PixelRgb);
  struct {
    double angle;
    Orientation orientation;
  } const quarters[] = {{0, OrientationTopDown},
                        {90, OrientationTurnedRight},
                        {-90, OrientationTurnedLeft},
                        {180, OrientationHalfTurn},
                        {720, OrientationTopDown}};
  for (auto const& quarter : quarters) {
    // Each filter gets its own MemoryRows over the same bytes, since reading a filter uses up its
    // input.
    std::unique_ptr<RowProviderInterface> turned(
        newRotateFilter(new MemoryRows(size, model, rows), degrees(quarter.angle), fill,
                        Shear::Interpolated, false, true));
    auto exact =
        std::make_unique<Orient>(new MemoryRows(size, model, rows), quarter.orientation);
    // Checked while both filters still exist; the next lines hand them to collectRows.
    ASSERT_EQ(turned->size(), exact->size());
    Bytes const wanted = collectRows(std::move(exact));
    EXPECT_EQ(collectRows(std::move(turned)), wanted) << quarter.angle;
    // Rotate by itself is held to the exact result only for orientations that come before
    // OrientationTransposed; for the others newRotateFilter alone has to match Orient.
    if (quarter.orientation >= OrientationTransposed) continue;
    EXPECT_EQ(collectRows(std::make_unique<Rotate>(new MemoryRows(size, model, rows),
                                                   degrees(quarter.angle), fill,
                                                   Rotate::Interpolated, false, true)),
              wanted)
        << quarter.angle;
  }
}

TEST_F(Rotating, KeepsTheColorsOfAPalette) {
  // Both entries and the fill are one colour, so whatever is blended at the slanted edges must
  // give that colour again. Blending palette indexes instead of colours would not.
  RgbColor const colors[] = {RgbColor(250, 10, 20), RgbColor(250, 10, 20)};
  ImagePixel fill(Attributes::PixelRgb);
  fill.set(RgbColor(250, 10, 20));
  std::unique_ptr<RowProviderInterface> turned(
      newRotateFilter(new MemoryRows(Size(20, 20), RgbPaletteModel(2, colors)), 0.3, fill,
                      Shear::Interpolated, false, false));
  ASSERT_EQ(turned->dataModel()->dataModelType(), Attributes::TypeRgb);
  int const stride = turned->bytesPerRow();
  Bytes const rows = collectRows(std::move(turned));
  // The first pixel of row 5, at the left border where fill and image meet.
  EXPECT_EQ(Bytes(&rows[5 * stride], &rows[5 * stride] + 4), Bytes({250, 10, 20, 255}));
}

TEST_F(Rotating, TheFillIsAPixelOfAnyModel) {
  RgbColor const colors[] = {RgbColor(9, 9, 9), RgbColor(200, 40, 90)};
  BitonalModel translucent = BitonalModel::whiteBlack();
  translucent.setAlpha(0, 0);
  struct {
    std::shared_ptr<DataModel const> model;
    std::uint8_t byte;  // of all pixels and of the fill
    bool keepsModel;
  } const cases[] = {
      {std::make_shared<RgbPaletteModel>(2, colors), 1, false},
      {std::make_shared<RgbPaletteModel>(2, colors), 1, true},
      {std::make_shared<RgbModel5b>(), 0xFF, true},
      {std::make_shared<RgbGrayModel16i>(), 70, false},
      {std::make_shared<BitonalModel>(translucent), 0, true},
      {std::make_shared<testsupport::ClientColors>(true), 70, false},
      {std::make_shared<testsupport::ClientColors>(true), 70, true},
  };
  // Long ones go another way.
  for (Size const& size : {Size(40, 30), Size(3600, 2)})
    for (auto const& [model, byte, keepsModel] : cases) {
      SCOPED_TRACE(testing::Message() << "model " << model->dataModelType() << ", "
                                      << size.width << (keepsModel ? ", kept" : ""));
      Bytes const pixels(
          std::size_t(DataModel::bytesPerRow(size.width, model->bitsPerPixel())) *
              size.height,
          byte);
      // The fill is built from the same repeated byte as the image, so both are one colour in any
      // model: for 16 bit gray, byte 70 makes each sample 70 * 257 = 17990. The turned image must
      // then be a single colour throughout.
      ImagePixel fill(model->pixelType());
      std::fill_n(fill.value, 16, byte);
      std::unique_ptr<RowProviderInterface> rows(
          newRotateFilter(new MemoryRows(size, *model, pixels), 0.7, fill,
                          Shear::Interpolated, true, keepsModel));
      rows = convertRows(rows, RgbModel());
      // The expected colour goes through convertPixel from the same model, so it is compared with
      // the converted rows as whole 32 bit pixels, alpha included.
      auto const color = convertPixel(fill, *model, RgbModel()).as<std::uint32_t>();
      DataBuffer row(rows->bytesPerRow());
      std::ptrdiff_t others = 0;
      // Read row by row into one buffer: the long image turned by 0.7 is about 2750 by 2320
      // pixels. The misses are summed so that a failure gives one message, not one for each pixel.
      while (rows->rowsRemaining() > 0) {
        rows->getNextRow(row);
        auto const* const first = reinterpret_cast<std::uint32_t const*>(row.dataPtr());
        others +=
            rows->size().width - std::count(first, first + rows->size().width, color);
      }
      EXPECT_EQ(others, 0);
    }
}

TEST_F(Rotating, KeepsAClearFillClear) {
  RgbModel const photo(24);
  RgbGrayModel const scan;
  auto const turned = [](DataModel const& model, double angle, bool keepsModel) {
    return std::unique_ptr<RowProviderInterface>(newRotateFilter(
        new MemoryRows(Size(20, 20), model), angle, ImagePixel(Attributes::PixelRgb),
        Shear::Interpolated, false, keepsModel));
  };
  for (DataModel const* model : {(DataModel const*)&photo, (DataModel const*)&scan}) {
    // 0.3 is about 17 degrees, near the upright position; 1.8 is about 103, a quarter turn and 13
    // more. The clear fill has to survive both.
    for (double const angle : {0.3, 1.8}) {
      auto rows = turned(*model, angle, false);
      ASSERT_EQ(rows->dataModel()->bitsUsedPerPixel(), 32);
      Size const size = rows->size();
      std::size_t const stride = rows->bytesPerRow();
      Bytes const pixels = collectRows(std::move(rows));
      // Byte 3 is the alpha of the top left pixel, which lies in the fill; the next check takes
      // the alpha in the middle of the image, which must stay opaque though the input had none.
      EXPECT_EQ(pixels[3], 0);
      EXPECT_EQ(pixels[size.height / 2 * stride + size.width / 2 * 4 + 3], 255);
    }
    // No corner shows it, or the model has no room for it.
    EXPECT_EQ(turned(*model, pi / 2, false)->dataModel()->bitsUsedPerPixel(), 24);
    // With the model kept, the clear fill can't add an alpha channel, so the bits in use remain
    // those of the input.
    EXPECT_EQ(turned(*model, 0.3, true)->dataModel()->bitsUsedPerPixel(),
              model->bitsUsedPerPixel());
  }
}

// A scan is straightened with white around it.
TEST_F(Rotating, AnEightBitFillIsAPixelOfTheModelThatIsKept) {
  std::shared_ptr<DataModel const> const models[] = {
      std::make_shared<RgbGrayModel>(),    std::make_shared<BitonalModel>(),
      std::make_shared<RgbGrayModel16i>(), std::make_shared<RgbModel16i>(48),
      std::make_shared<RgbModel16f>(),     std::make_shared<RgbGrayModel32f>(),
      std::make_shared<RgbPaletteModel>(7)};
  for (auto const& model : models) {
    SCOPED_TRACE(model->dataModelType());
    // The filter makes white of the black fill, once.
    std::unique_ptr<RowProviderInterface> rows(newRotateFilter(
        new InvertedColors(new MemoryRows(Size(40, 30), *model)), 0.3,
        ImagePixel(Attributes::PixelRgb), Shear::Interpolated, false, true));
    // Converting to 32 bit RGB lets one check serve all the models: white is 255 in each of three
    // bytes, whatever it was in the model that was kept.
    rows = convertRows(rows, RgbModel());
    // Offsets within a row of four byte pixels: a width of 47 puts the last one at 184. The stride
    // is used to find the last row, as rows may be padded.
    std::size_t const last = rows->size().width * 4 - 4, stride = rows->bytesPerRow();
    Bytes const pixels = collectRows(std::move(rows));
    for (std::size_t const corner :
         {std::size_t(0), last, pixels.size() - stride, pixels.size() - stride + last})
      EXPECT_EQ(Bytes(&pixels[corner], &pixels[corner] + 3), Bytes(3, 255));
  }
}

TEST_F(Rotating, DeepScansAreAsSmoothBesideWhiteAsOthers) {
  Size const size(40, 30);
  Bytes shallow(40 * 30, 255), deep;
  for (std::size_t i = 0; i < shallow.size(); ++i) {
    if (i % 7 < 2) shallow[i] = 0;
    // Doubling the byte gives the same shade in 16 bits, 255 becoming 65535 and 0 staying 0,
    // whichever byte comes first.
    deep.insert(deep.end(), 2, shallow[i]);
  }
  ImagePixel white(Attributes::PixelRgb);
  white.set(std::uint32_t(-1));
  auto const turned = [&](DataModel const& model, Bytes const& pixels) {
    std::unique_ptr<RowProviderInterface> rows(
        newRotateFilter(new MemoryRows(size, model, pixels), 0.05, white,
                        Shear::Interpolated, false, true));
    int const width = rows->size().width, bytes = rows->bytesPerRow();
    int const step = DataModel::bitsPerPixel(model.bitsPerPixel()) / 8;
    Bytes const all = collectRows(std::move(rows));
    Bytes highest;
    // Keeps the high byte of each pixel, which is the last one in little-endian order: 0x80FF is
    // stored as FF 80 and gives 80. With one byte per pixel the step is 1 and the pixel is kept as
    // it is.
    for (std::size_t row = 0; row < all.size(); row += bytes)
      for (int x = 0; x < width; ++x) highest.push_back(all[row + x * step + step - 1]);
    return highest;
  };
  Bytes const scan = turned(RgbGrayModel(), shallow);
  Bytes const deepScan = turned(RgbGrayModel16i(), deep);
  ASSERT_EQ(deepScan.size(), scan.size());
  // The two depths may round differently, so 2 steps of 255 are allowed; harder edges in the deep
  // scan would miss by far more.
  for (std::size_t i = 0; i < scan.size(); ++i) EXPECT_NEAR(deepScan[i], scan[i], 2) << i;
}

TEST_F(Rotating, ShowsTheFillAsTheLightOfTheImage) {
  ImagePixel fill(Attributes::PixelRgb16f);
  Imath::half const light[] = {0.18f, 0.18f, 0.18f, 1.0f};
  std::memcpy(fill.value, light, sizeof light);
  std::unique_ptr<RowProviderInterface> turned(
      newRotateFilter(new MemoryRows(Size(20, 20), RgbModel16f()), 0.3, fill,
                      Shear::Interpolated, false, false));
  Bytes const rows = collectRows(std::move(turned));
  // Simply scaling 0.18 to 255 steps would give about 46, so this value shows that the fill is
  // converted as light, just as the image's own pixels are. The alpha of 1 becomes 255.
  EXPECT_NEAR(rows[0], 84.66, 1);
  EXPECT_EQ(rows[3], 255);
}

TEST_F(Rotating, ConvertsTheFillOnce) {
  RgbGrayModel const gray;
  RgbGrayModel16i const deep;  // sheared by another road
  for (DataModel const* model : {(DataModel const*)&gray, (DataModel const*)&deep}) {
    // About 17, 115 and 172 degrees, which lie nearest to no turn, a quarter turn and a half turn.
    // A fill inverted at two stages would be black again and fail.
    for (double const angle : {0.3, 2.0, 3.0}) {
      std::unique_ptr<RowProviderInterface> turned(newRotateFilter(
          new InvertedColors(new MemoryRows(Size(20, 20), *model)), angle,
          ImagePixel(model->pixelType()), Shear::Interpolated, false, true));
      // Counted in bytes and without padding, so that width - 1 is the last byte of the last pixel
      // in a row.
      int const width =
          turned->size().width * DataModel::bitsPerPixel(model->bitsPerPixel()) / 8;
      int const stride = turned->bytesPerRow();
      Bytes const rows = collectRows(std::move(turned));
      auto const* const last = &rows[rows.size() - stride];
      EXPECT_EQ(Bytes({rows[0], rows[width - 1], last[0], last[width - 1]}),
                Bytes(4, 255));
    }
  }
}

template <typename Sample>
int holesAround(DataModel const& model, float light) {
  Size const size(40, 40);
  std::vector<Sample> samples(40 * 40 * 4, Sample(0.5f));
  // One channel of the pixel at (20, 20) gets the odd value, at index (20 * 40 + 20) * 4 = 3280;
  // all other samples are 0.5.
  samples[(20 * 40 + 20) * 4] = Sample(light);
  auto const* const bytes = reinterpret_cast<std::uint8_t const*>(samples.data());
  Bytes const rows = collectRows(std::make_unique<Rotate>(
      new MemoryRows(size, model, Bytes(bytes, bytes + samples.size() * sizeof(Sample))),
      0.4, ImagePixel(model.pixelType()), Rotate::Interpolated, false, true));
  auto const* const turned = reinterpret_cast<Sample const*>(rows.data());
  // Counts samples and not pixels, over the whole output.
  return int(std::count_if(turned, turned + rows.size() / sizeof(Sample),
                           [](Sample sample) { return std::isnan(float(sample)); }));
}

TEST_F(Rotating, LightWithoutBoundsTearsNoHoles) {
  float const infinite = std::numeric_limits<float>::infinity();
  float const none = std::numeric_limits<float>::quiet_NaN();
  // Infinity times 0 and infinity minus infinity are both NaN, so plain interpolation could turn
  // one very bright sample into holes. None is allowed here, while a sample that is NaN to begin
  // with may leave one behind.
  EXPECT_EQ(holesAround<float>(RgbModel32f(), infinite), 0);
  EXPECT_EQ(holesAround<Imath::half>(RgbModel16f(), infinite), 0);
  EXPECT_LE(holesAround<float>(RgbModel32f(), none), 1);
  EXPECT_LE(holesAround<Imath::half>(RgbModel16f(), none), 1);
}

TEST_F(Rotating, SaysWhoOwnsTheInput) {
  Size const size(20, 10);
  ImagePixel const fill(Attributes::PixelGray);
  auto const turn = [&](RowProviderInterface* input, double angle, bool keepModel) {
    return newRotateFilter(input, angle, fill, Shear::Interpolated, false, keepModel);
  };
  EXPECT_EQ(turn(nullptr, 1, true), nullptr);

  // Null where the pixels can't be sheared, and an exception from the classes.
  RgbModel10 const packed;
  DataModel const wide(Attributes::DataUnsigned, Attributes::Bits64, 64);
  DataModel const plain(Attributes::DataUnsigned, Attributes::Bits8, 8);
  testsupport::ClientColors const neverGray(false);
  for (DataModel const* model :
       {(DataModel const*)&packed, &wide, &plain, (DataModel const*)&neverGray}) {
    // The input lives on the stack, so a filter that refused it and still deleted it would crash
    // here. On refusal the caller remains the owner, both when null is returned and when a
    // constructor throws.
    MemoryRows input(size, *model);
    EXPECT_EQ(turn(&input, 2, true), nullptr);
    using testsupport::typeThrownBy;
    EXPECT_EQ(typeThrownBy<ImageFilterException>(
                  [&] { Rotate(&input, 3, fill, Rotate::Rounded, false, true); }),
              ImageFilterException::NoValidInputs);
    EXPECT_EQ(typeThrownBy<ImageFilterException>([&] {
                OrientedRotate(&input, OrientationMirrored, 0.1, fill, Rotate::Rounded,
                               false, true);
              }),
              ImageFilterException::NoValidInputs);
    // A refused input must not have been read either, so the caller can go on to use all of its
    // rows.
    EXPECT_EQ(input.rowsRemaining(), size.height);
  }

  // A fill of another kind, and rows that fail in each of the stages.
  EXPECT_EQ(testsupport::typeThrownBy<ImageFilterException>(
                [&] { turn(new MemoryRows(size, RgbModel()), 0.2, true); }),
            ImageFilterException::UnsupportedInput);
  // The smaller angle is near upright and the larger is nearest to a quarter turn, so the failing
  // row is met on different ways through the filter.
  for (double const angle : {0.2, 2.0}) {
    auto* const input = new MemoryRows(size, RgbGrayModel());
    input->failingAt(4);
    EXPECT_NE(
        testsupport::thrownBy([&] {
          collectRows(std::unique_ptr<RowProviderInterface>(turn(input, angle, true)));
        }),
        nullptr);
  }
  // The inputs made with new above were given away, even where the call threw, so none may be left
  // alive. This catches leaks on the error paths.
  EXPECT_EQ(MemoryRows::alive(), 0);
}

}  // namespace
