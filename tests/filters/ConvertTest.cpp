/*
 * Checks the filters that change the model of an image: to gray, to a palette, to single bits, to
 * RGB with alpha. Small rows are converted and both the pixels and the resulting model are
 * examined, because some of these filters change only one of the two. Two setups come back in
 * several tests: spans, outside which a pixel becomes transparent or background, and a palette
 * key, an index set aside for such pixels.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel5b.h"
#include "filters/convert/BitonalToRgb.h"
#include "filters/convert/ConvertGrayToPaletted.h"
#include "filters/convert/ConvertRgbToPaletted.h"
#include "filters/convert/ConvertToGray.h"
#include "filters/convert/PromoteDataModel.h"
#include "filters/convert/RgbaTransparency.h"
#include "filters/convert/SetPalette.h"
#include "filters/convert/Threshold.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;

TEST(ToGray, WeighsColorsAndPalettes) {
  Colors const colors{red, green, blue, white};
  ConvertToGray filter(colorRow(colors));
  // The weighted sums are rounded, not cut: green gives 0.587 * 255 = 149.7 and so 150.
  EXPECT_THAT(pixelsOf(filter), ElementsAre(76, 150, 29, 255));
  EXPECT_EQ(converted(filter, pixelOf(DataModel::PixelRgb, green)), grayPixel(150));
  // Indices are looked up before weighing, so 2 is blue and gives 29. Index 200 is past the four
  // entries and gives 0.
  EXPECT_THAT(pixelsOf(ConvertToGray(
                  rowsOf(RgbPaletteModel(4, colors.data()), 3, Bytes{2, 0, 200}))),
              ElementsAre(29, 76, 0));
  EXPECT_THAT(pixelsOf(ConvertToGray(grayRow({7, 201}))), ElementsAre(7, 201));
  // Weights need not add up to 1, and the sum is clamped: red reaches 510 and becomes 255, green
  // 127.5 becomes 128, and blue falls to -255 and becomes 0.
  EXPECT_THAT(pixelsOf(ConvertToGray(colorRow(colors), 2, 0.5, -1)),
              ElementsAre(255, 128, 0, 255));
}

TEST(GrayToPaletted, SpreadsABandOverARamp) {
  Bytes const grays{99, 100, 109, 110, 199, 200};
  // The band of 100 grays is split among 10 indices, so 109 still gives 0 and 110 gives 1. Grays
  // outside the band take the nearer end. The ramp starts with the second color given and ends
  // with the first, whose alpha is dropped.
  ConvertGrayToPaletted filter(grayRow(grays), 100, 199, blue.withAlpha(0), red, 10);
  EXPECT_THAT(pixelsOf(filter), ElementsAre(0, 0, 0, 1, 9, 9));
  Colors const ramp = paletteOf(filter);
  ASSERT_EQ(ramp.size(), 10u);
  EXPECT_THAT((Colors{ramp[0], ramp[3], ramp[6], ramp[9]}),
              ElementsAre(red, RgbColor(170, 0, 85), RgbColor(85, 0, 170), blue));

  ConvertGrayToPaletted keyed(&grayRow(grays)->withSpans({{0, 2}, {3, 2}}), 100, 199,
                              blue, red, 10);
  // Index 1 now means transparent, and pixels that would have got it move to 2, as 110 does. The
  // key goes to pixels between the spans, here 109 and 200, and also to 99, which is in a span but
  // below the band.
  keyed.setKeyColor(1, 2);
  EXPECT_THAT(pixelsOf(keyed), ElementsAre(1, 0, 1, 2, 9, 1));
  EXPECT_EQ(spansOf(keyed).size(), 2u);
}

// Takes the first channel as the index, so a test can choose the index of each pixel directly.
// Nothing checks it against the palette size.
struct RedIsIndex : QuantizeColorInterface {
  unsigned char quantizeColor(RgbColor color) const override { return color.byte(0); }
};

TEST(RgbToPaletted, KeepsTheKeyForWhatIsTransparentOrClipped) {
  Colors const entries{black, red, green.withAlpha(0)};
  Colors const pixels{{0, 0, 0, 127}, {1, 0, 0, 128}, {0, 0, 0}, {0, 0, 0}};
  RedIsIndex const quantizer;
  for (int const bits : {32, 24}) {
    ConvertRgbToPaletted filter(&colorRow(pixels, RgbModel(bits))->withSpans({{0, 3}}),
                                entries.data(), 3, &quantizer);
    filter.setPaletteKeyColor(1, 2);
    // An alpha of 127 is transparent and 128 is visible, but only if the model has alpha: with 24
    // bits the first pixel keeps index 0. The second pixel would be 1, which is the key, and moves
    // to 2. The last one is outside the span and gets the key.
    EXPECT_THAT(pixelsOf(filter), ElementsAre(bits == 32 ? 1 : 0, 2, 0, 1));
    // The key entry becomes transparent and the others opaque, whatever alpha they were given.
    EXPECT_THAT(paletteOf(filter), ElementsAre(black, red.withAlpha(0), green));
  }
}

TEST(Threshold, SetsVisibleGraysAboveItsLevel) {
  RgbGrayModel const model;
  model.setTransparent(200);
  Threshold filter(&rowsOf(model, 5, Bytes{127, 128, 200, 255, 255})->withSpans({{0, 4}}),
                   127);
  // Only grays above the level count, so 127 gives 0 and 128 gives 1. Gray 200 is transparent in
  // the model and the last 255 is outside the span; both become 0, which is why the color of bit 0
  // has no alpha.
  EXPECT_THAT(pixelsOf(filter), ElementsAre(0, 1, 0, 1, 0));
  auto const& bitonal = dynamic_cast<BitonalModel const&>(*filter.dataModel());
  EXPECT_EQ(bitonal.darkerBit(), 0);
  EXPECT_EQ(bitonal.colorOfBit(0), black.withAlpha(0));
  EXPECT_EQ(converted(filter, grayPixel(127)), pixelOf(DataModel::PixelBitonal, false));
  EXPECT_EQ(converted(filter, grayPixel(128)), pixelOf(DataModel::PixelBitonal, true));
}

TEST(BitonalToRgb, TakesBitsAsTheyAre) {
  // In this model bit 0 is white, yet it gets the first color: the filter goes by the bit and not
  // by its meaning.
  BitonalToRgb filter(rowsOf(BitonalModel::whiteBlack(), 3, Bytes{1, 0, 1}), red, blue);
  EXPECT_THAT(pixelsOf<RgbColor>(filter), ElementsAre(blue, red, blue));
  EXPECT_EQ(converted(filter, ImagePixel(DataModel::PixelBitonal)),
            pixelOf(DataModel::PixelRgb, red));
}

TEST(SetPalette, LeavesTheIndices) {
  Colors const entries{red, blue};
  RgbPaletteModel const palette(2, entries.data());
  SetPalette filter(grayRow({1, 0}), &palette);
  EXPECT_EQ(paletteOf(filter), entries);
  EXPECT_THAT(pixelsOf(filter), ElementsAre(1, 0));
}

TEST(Promote, GivesAlphaToColorsWithout) {
  // The fourth byte of a 24 bit model is not an alpha. The 3 stored there is dropped and the pixel
  // becomes opaque.
  RgbModel const rgba;
  EXPECT_THAT(pixelsOf<RgbColor>(PromoteDataModel(grayRow({7}), &rgba)),
              ElementsAre(RgbColor(7, 7, 7)));
  EXPECT_THAT(pixelsOf<RgbColor>(
                  PromoteDataModel(colorRow({red.withAlpha(3)}, RgbModel(24)), &rgba)),
              ElementsAre(red));
}

// The wanted model decides the kind of model, but signedness and the layout of packed fields stay
// those of the input. Otherwise the same stored bits would be read as other values.
TEST(Promote, KeepsSignsAndFields) {
  RgbGrayModel32i const unsignedGray(DataModel::DataUnsigned, 32);
  RgbGrayModel16i const heights(DataModel::DataSignedGray, 16);
  PromoteDataModel const deep(rowsOf(heights, 1, Bytes{0}), &unsignedGray);
  EXPECT_TRUE(DataModel::isSigned(deep.dataModel()->dataType()));

  auto const packed = [](DataModel::BitFields fields) {
    return RgbModel5b(RgbModelAttributes::Rgb, DataModel::OrderRgb, fields);
  };
  RgbModel5b const fields555 = packed(DataModel::Fields555);
  RgbModel5b const fields565 = packed(DataModel::Fields565);
  EXPECT_EQ(PromoteDataModel(rowsOf(fields565, 1, Bytes{0}), &fields555)
                .dataModel()
                ->bitFields(),
            DataModel::Fields565);
}

// Entry 200 of the new palette has to be the gray 200, since the pixels go through as indices.
// Likewise a scan in which 1 is black keeps that meaning, although the wanted model has it the
// other way round.
TEST(Promote, KeepsWhatIndicesAndBitsStandFor) {
  RgbPaletteModel const palette(256);
  EXPECT_EQ(paletteOf(PromoteDataModel(grayRow({7}), &palette))[200],
            RgbColor(200, 200, 200));
  BitonalModel const blackWhite = BitonalModel::blackWhite();
  PromoteDataModel const scan(rowsOf(BitonalModel::whiteBlack(), 1, Bytes{1}),
                              &blackWhite);
  EXPECT_EQ(dynamic_cast<BitonalModel const&>(*scan.dataModel()).darkerBit(), 1);
}

TEST(Transparency, ComparesColorsAsTheyAreStored) {
  RgbModel const blueFirst(RgbModelAttributes::Rgb, DataModel::OrderBgr);
  // The alpha of a key plays no part in the comparison. The bytes of a key are compared in their
  // order with those of the pixel, so red matches here although the model puts blue first.
  Colors const keys{red.withAlpha(128), green};
  RgbaTransparency filter(
      colorRow({red, green.withAlpha(9), blue.withAlpha(0)}, blueFirst), 2, keys.data());
  EXPECT_THAT(pixelsOf<RgbColor>(filter),
              ElementsAre(red.withAlpha(0), green.withAlpha(0), blue));
  EXPECT_EQ(filter.dataModel()->pixelType(), DataModel::PixelBgr);
  EXPECT_EQ(filter.dataModel()->bitsUsedPerPixel(), 32);
}

}  // namespace
}  // namespace filtertest
