/*
 * Compares the rows that applyAffine produces with pixels worked out one by one, so that an error
 * in the mapping shows as a wrong byte. Random PlainRows serve both as the source of an Image and
 * as the reference, and collected() turns the returned provider back into PlainRows. Other tests
 * check how deep RGB pixels are reduced to 8 bits, when nothing is returned, how convertIfNeeded
 * treats a client's model, and who keeps the rows that bufferedImageBottomUpPaste refuses.
 */
#include "core/transform/ApplyAffine.h"

#include <Imath/half.h>

#include <bit>
#include <cmath>
#include <limits>

#include "core/base/Matrix2d.h"
#include "core/image/Image.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "tests/core/image/PlainRows.h"
#include "tests/core/transform/ClientColors.h"
#include "tests/core/transform/ViewVectors.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using testsupport::MemoryRows;
using testsupport::PlainRows;
using testsupport::ViewVectors;
using Attributes = DataModelAttributes;

namespace {

class Affine : public testsupport::SessionTest {
 protected:
  // Takes ownership of the provider and reads it to the end. Size and depth are asked for first,
  // because the provider is gone once collectRows has consumed it. The pointer is dereferenced, so
  // results that should be null have to be compared directly, as in NothingToShow.
  static PlainRows collected(RowProviderInterface* rows) {
    PlainRows result(rows->size(), rows->dataModel()->bitsPerPixel());
    result.rows = testsupport::collectRows(std::unique_ptr<RowProviderInterface>(rows));
    return result;
  }
};

TEST_F(Affine, TurnsAndMirrorsExactly) {
  // On several tiles, which the rows don't fill.
  Size const size(701, 170);
  for (auto const bits : {Attributes::Bits1, Attributes::Bits8, Attributes::Bits16,
                          Attributes::Bits32, Attributes::Bits64, Attributes::Bits128}) {
    auto const plain = PlainRows::random(size, bits, 1);
    DataModel const model(Attributes::DataUnsigned, bits, DataModel::bitsPerPixel(bits));
    Image const image(plain.provider(model).release(), DataModel::TileAutomatic);
    for (int i = 0; i < 8; ++i) {
      auto const orientation = Orientation(i);
      ViewVectors const view(size, orientation);
      // The corners of the box given to read() are inclusive, hence 700 and 169 for an image of
      // 701 by 170 pixels.
      EXPECT_EQ(collected(applyAffine(&image, view.output, view.origin, view.xAxis,
                                      view.yAxis, false))
                    .rows,
                plain.read({{0, 0}, {700, 169}}, orientation).rows)
          << "orientation " << i << ", bits " << bits;
    }
  }
}

TEST_F(Affine, ShowsThePixelUnderTheMiddleOfEachOutputPixel) {
  Size const size(200, 100), output(350, 300);
  auto const plain = PlainRows::random(size, Attributes::Bits32, 2);
  Image image(plain.provider(RgbModel()).release(), DataModel::TileAutomatic);
  ImagePixel around(Attributes::PixelRgb);
  around.set(0x80FF4020u);
  Point2d const origin(70.3, 20.8);
  Vector2d const xAxis(211, 71), yAxis(-31, 183);
  BoundingBox const region({20, 10}, {150, 99});
  auto const rows =
      collected(applyAffine(&image, region, around, output, origin, xAxis, yAxis, false));

  // The axes span the whole image of 200 by 100 pixels, not just the region. Aligning them with
  // (200, 0) and (0, 100) therefore gives the map from output to image coordinates.
  Matrix2d const toImage =
      Matrix2d::alignCoordSys(origin, xAxis, yAxis, {0, 0}, {200, 0}, {0, 100});
  for (int y = 0; y < output.height; ++y)
    for (int x = 0; x < output.width; ++x) {
      // An output pixel is judged by its middle, so half a pixel is added before the mapping.
      Point2d place(x + 0.5, y + 0.5);
      place.transformBy(toImage);
      std::uint32_t pixel, expected = 0x80FF4020u;
      std::memcpy(&pixel, rows.at({x, y}), 4);
      // The region's last pixel is (150, 99), so it reaches up to, but not including, 151 and 100.
      // Places inside are positive, and int() rounds them down to the pixel that holds them.
      // Places at x up to 19 or y up to 9 must show the surrounding colour.
      if (place.x >= 20 && place.x < 151 && place.y >= 10 && place.y < 100)
        std::memcpy(&expected, plain.at({int(place.x), int(place.y)}), 4);
      else if (place.x > 19 && place.y > 9)
        continue;  // the first row and column can reach a little further
      ASSERT_EQ(pixel, expected) << x << ", " << y;
    }
}

TEST_F(Affine, TheFirstRowAndColumnReachOutwardsByAPixel) {
  std::uint8_t const pixels[] = {1, 2, 3, 4, 5, 6, 7, 8};
  Image const image(
      new MemoryRows({8, 1}, RgbGrayModel(), {std::begin(pixels), std::end(pixels)}),
      DataModel::TileAutomatic);
  auto const row = [&](double origin, double width) {
    auto rows =
        collected(applyAffine(&image, {12, 1}, {origin, 0.0}, {width, 0}, {0, 1}, false));
    // Cuts off the padding that follows the 12 pixels of the single row.
    rows.rows.resize(12);
    return rows.rows;
  };
  // At origin 2 and width 8 the image is shown one to one: its first pixel belongs at x = 2 and
  // appears at x = 1 as well, while nothing is added behind the 8. In the second call a pixel is 4
  // wide, yet the extra 1 at x = 3 is a single output pixel.
  EXPECT_EQ(row(2, 8), (std::vector<std::uint8_t>{0, 1, 1, 2, 3, 4, 5, 6, 7, 8, 0, 0}));
  // Of the output: the rest would show in a magnified image.
  EXPECT_EQ(row(4, 32), (std::vector<std::uint8_t>{0, 0, 0, 1, 1, 1, 1, 1, 2, 2, 2, 2}));
}

struct PixelCase {
  char const* name;
  std::shared_ptr<DataModel const> model;
  // One pixel as its bytes lie in memory, in the layout of the model. The test pads it to a full
  // row.
  std::vector<std::uint8_t> pixel;
  std::uint32_t rgba;  // red in the lowest byte
};

template <typename Sample>
std::vector<std::uint8_t> samples(Sample a, Sample b, Sample c, Sample d) {
  Sample const all[] = {a, b, c, d};
  auto const* bytes = reinterpret_cast<std::uint8_t const*>(all);
  return {bytes, bytes + sizeof all};
}

std::vector<PixelCase> deepPixels() {
  using Channels = RgbModelAttributes;
  auto const rgb5b = [](Attributes::ChannelOrder order, Attributes::BitFields fields) {
    return std::make_shared<RgbModel5b>(Channels::Rgba, order, fields);
  };
  // Not a number has to come out as 0, see the green of Bgr32f.
  float const nan = std::numeric_limits<float>::quiet_NaN();
  // For Rgb555 the bytes 1F 04 form 0x041F: red is 31 and becomes FF, green is 0, blue is 1 of 31
  // and becomes 08, and the clear top bit gives alpha 0. With Fields565 the same bytes hold a
  // green of 32 of 63, which becomes 81, and no alpha, so the result is opaque. In Rgb10 the top
  // two bits are 2 of 3, hence AA. Floats outside 0 to 1 are clamped.
  return {
      {"Rgb555",
       rgb5b(Attributes::OrderRgb, Attributes::Fields555),
       {0x1F, 0x04},
       0x800FF},
      {"Bgr555",
       rgb5b(Attributes::OrderBgr, Attributes::Fields555),
       {0x1F, 0x84},
       0xFFFF0008},
      {"Rgb565",
       rgb5b(Attributes::OrderRgb, Attributes::Fields565),
       {0x1F, 0x04},
       0xFF0081FF},
      {"Rgb10", std::make_shared<RgbModel10>(32), {0xFF, 0x03, 0x00, 0x80}, 0xAA0000FF},
      {"Rgb10WithoutAlpha",
       std::make_shared<RgbModel10>(30),
       {0xFF, 0x03, 0, 0},
       0xFF0000FF},
      {"Rgb16i", std::make_shared<RgbModel16i>(Channels::Rgba, Attributes::OrderRgb),
       samples<std::uint16_t>(65535, 32768, 0, 65535), 0xFF007FFF},
      {"Bgr16i", std::make_shared<RgbModel16i>(Channels::Rgba, Attributes::OrderBgr),
       samples<std::uint16_t>(65535, 32768, 0, 0), 0x00FF7F00},
      {"Rgb16f", std::make_shared<RgbModel16f>(Channels::Rgba, Attributes::OrderRgb),
       samples<Imath::half>(1.0f, 0.5f, -1.0f, 7.0f), 0xFF007FFF},
      {"Bgr32f", std::make_shared<RgbModel32f>(Channels::Rgba, Attributes::OrderBgr),
       samples<float>(2, nan, 0.5, 1), 0xFFFF007F},
  };
}

class AffineDeepRgb : public testsupport::SessionTest {};

TEST_F(AffineDeepRgb, ComesOutInEightBits) {
  for (PixelCase const& deep : deepPixels()) {
    std::vector<std::uint8_t> row = deep.pixel;
    row.resize(DataModel::bytesPerRow(1, deep.model->bitsPerPixel()));
    Image const image(new MemoryRows({1, 1}, *deep.model, row), DataModel::TileAutomatic);
    std::unique_ptr<RowProviderInterface> rows(
        applyAffine(&image, {1, 1}, {0, 0}, {1, 0}, {0, 1}, true));
    EXPECT_EQ(rows->dataModel()->pixelType(), Attributes::PixelRgb);
    auto const bytes = testsupport::collectRows(std::move(rows));
    std::uint32_t rgba;
    std::memcpy(&rgba, bytes.data(), 4);
    EXPECT_EQ(rgba, deep.rgba) << deep.name << std::hex << " " << rgba;
  }
}

TEST_F(Affine, NothingToShow) {
  Image const image(new MemoryRows({9, 9}, RgbGrayModel()), DataModel::TileAutomatic);
  EXPECT_EQ(applyAffine(nullptr, {9, 9}, {0, 0}, {9, 0}, {0, 9}, false), nullptr);
  // An output without area gives null, like a missing or an empty image, whereas an x axis of
  // length zero further down gives a full set of rows that show no image.
  EXPECT_EQ(applyAffine(&image, {0, 9}, {0, 0}, {9, 0}, {0, 9}, false), nullptr);
  Image const none;
  EXPECT_EQ(applyAffine(&none, {9, 9}, {0, 0}, {9, 0}, {0, 9}, false), nullptr);
  // An image without an extent lies nowhere.
  auto const rows = collected(applyAffine(&image, {9, 9}, {0, 0}, {0, 0}, {0, 9}, false));
  EXPECT_EQ(rows.rows, PlainRows({9, 9}, Attributes::Bits8).rows);
}

TEST_F(Affine, ClientsColoursBecomeKnownOnes) {
  auto* const known = new MemoryRows({9, 9}, RgbModel16f());
  std::unique_ptr<RowProviderInterface> rows(convertIfNeeded(known));
  EXPECT_EQ(rows.get(), known);
  // A model that the library knows comes back as the same pointer, but ClientColors has to be
  // wrapped in a conversion, here to RGB as it refuses grey.
  rows.reset(convertIfNeeded(new MemoryRows({9, 9}, testsupport::ClientColors(false))));
  EXPECT_EQ(rows->dataModel()->dataModelType(), Attributes::TypeRgb);
  // The chain must be deleted before the count, which would otherwise still include its source.
  rows.reset();
  EXPECT_EQ(MemoryRows::alive(), 0);
}

TEST_F(Affine, BottomUpPasteIsForClientsPixels) {
  std::vector<std::uint8_t> pixels(16);
  // The buffer has 16 bytes with 8 to a row. The model is a temporary that dies with this
  // statement, while the image is used afterwards.
  Image client(pixels.data(), 16, 8, {1, 2}, std::make_unique<RgbGrayModel>().get());
  std::vector<std::uint8_t> rows(16);
  rows[0] = 7;
  EXPECT_TRUE(bufferedImageBottomUpPaste(
      &client, new MemoryRows({1, 2}, RgbGrayModel(), rows), {0, 0}, false));
  // The first row given lands in the second row of the buffer, which starts at byte 8.
  EXPECT_EQ(pixels[8], 7);

  Image tiled(new MemoryRows({9, 9}, RgbGrayModel()), DataModel::TileAutomatic);
  // A refused paste leaves the rows with the caller. The unique_ptr still deletes them, so a
  // callee that did so too would free them twice.
  auto const refused = std::make_unique<MemoryRows>(Size(9, 9), RgbGrayModel());
  EXPECT_FALSE(bufferedImageBottomUpPaste(&tiled, refused.get(), {0, 0}, false));
  EXPECT_FALSE(bufferedImageBottomUpPaste(nullptr, refused.get(), {0, 0}, false));
}

}  // namespace
