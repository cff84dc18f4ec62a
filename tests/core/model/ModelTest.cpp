/*
 * Checks the colour models themselves: the order of samples in a colour, the bits per pixel a
 * constructor settles on, comparison, palette access and the model chosen for display. Refusals
 * are checked with thrownBy and typeThrownBy, which run a lambda and answer with what it threw.
 * Where rows are converted, MemoryRows supplies them and the model of the result is judged, not
 * its pixels.
 */
#include <gtest/gtest.h>

#include <memory>

#include "core/model/BitonalModel.h"
#include "core/model/ConvertModel.h"
#include "core/model/RgbColor16f.h"
#include "core/model/RgbColor16i.h"
#include "core/model/RgbColor32f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "tests/support/Rows.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::MemoryRows;
using testsupport::thrownBy;
using testsupport::typeThrownBy;
using Attributes = DataModelAttributes;

namespace {

constexpr auto rgb = RgbModelAttributes::Rgb;
constexpr auto rgba = RgbModelAttributes::Rgba;
constexpr RgbColor red(255, 0, 0), green(0, 255, 0), middleGray(128, 128, 128);

TEST(ColorValue, LiesInTheGivenOrder) {
  EXPECT_EQ(RgbColor(0).set(1, 2, 3, 4, Attributes::OrderRgb), 0x04030201u);
  EXPECT_EQ(RgbColor(0).set(1, 2, 3, 4, Attributes::OrderBgr), 0x04010203u);
  // The deep integer colour means it the other way round.
  RgbColor16i deep;
  EXPECT_EQ(deep.set(1, 2, 3, 4, Attributes::OrderRgb).samples[0], 3);
  EXPECT_EQ(deep.set(1, 2, 3, 4, Attributes::OrderBgr).samples[0], 1);
  RgbColor32f light;
  EXPECT_EQ(light.set(1, 2, 3, 4, Attributes::OrderRgb).samples[0], 1);
  EXPECT_EQ(light.set(1, 2, 3, 4, Attributes::OrderBgr).samples[0], 3);
  RgbColor16f const red{{half(1.0f), half(0.0f), half(0.0f), half(1.0f)}};
  // The order passed in says how the samples are read: sample 0 counts as red with weight 0.299 or
  // as blue with 0.114.
  EXPECT_EQ(red.asGray(Attributes::OrderRgb), half(0.299f));
  EXPECT_EQ(red.asGray(Attributes::OrderBgr), half(0.114f));
}

// A count that a model does not offer goes up to one it does: 30 becomes 32 and 100 becomes 128.
// Gray of 12 bits keeps its 12, because its values are scaled by the bits used, while 8 becomes
// the full 16.
TEST(ModelBits, AreThoseOfTheConstructor) {
  EXPECT_EQ(RgbModel(rgb, Attributes::OrderRgb).bitsUsedPerPixel(), 24);
  EXPECT_EQ(RgbModel(30).bitsUsedPerPixel(), 32);
  EXPECT_EQ(RgbModel16i().bitsUsedPerPixel(), 48);
  EXPECT_EQ(RgbModel16f().bitsUsedPerPixel(), 64);
  EXPECT_EQ(RgbModel32f(96).bitsUsedPerPixel(), 96);
  EXPECT_EQ(RgbModel32f(100).bitsUsedPerPixel(), 128);
  EXPECT_EQ(RgbModel10(31).bitsUsedPerPixel(), 32);
  EXPECT_EQ(RgbGrayModel16i(Attributes::DataUnsigned, 12).bitsUsedPerPixel(), 12);
  EXPECT_EQ(RgbGrayModel16i(Attributes::DataUnsigned, 8).bitsUsedPerPixel(), 16);
  EXPECT_EQ(RgbGrayModel32i(Attributes::DataSigned, 16).bitsUsedPerPixel(), 32);
  EXPECT_EQ(RgbPaletteModel(1).bitsUsedPerPixel(), 2);
}

// Without an order the places of red and blue would be open, so these constructors throw instead
// of picking one.
TEST(ModelOrder, MustBeOne) {
  auto const none = Attributes::OrderNone;
  EXPECT_TRUE(thrownBy([&] { RgbModel model(rgba, none); }));
  EXPECT_TRUE(thrownBy([&] { RgbModel16i model(rgba, none); }));
  EXPECT_TRUE(thrownBy([&] { RgbModel16f model(rgba, none); }));
  EXPECT_TRUE(thrownBy([&] { RgbModel32f model(rgba, none); }));
  EXPECT_TRUE(thrownBy([&] { RgbModel10 model(rgba, none); }));
  EXPECT_TRUE(thrownBy([&] { RgbModel5b model(rgba, none, Attributes::Fields555); }));
}

// The left side is a clone behind a DataModel pointer, so the comparison has to find the real type
// by itself. Palettes differ by order but not by alpha. Bitonal entries, the field layout of 5-bit
// colour and the sign of deep gray make no difference, while the bits used do.
TEST(ModelComparison, LeavesOutWhatRowsDontShow) {
  RgbColor const colors[] = {red, green}, faint[] = {red.withAlpha(9), green};
  std::unique_ptr<DataModel> const palette(RgbPaletteModel(2, colors).clone());
  EXPECT_TRUE(*palette == RgbPaletteModel(2, faint));
  EXPECT_TRUE(*palette != RgbPaletteModel(2, Attributes::OrderBgr, colors));
  std::unique_ptr<DataModel> const bitonal(BitonalModel(2, colors).clone());
  EXPECT_TRUE(*bitonal == BitonalModel());
  std::unique_ptr<DataModel> const five(RgbModel5b().clone());
  EXPECT_TRUE(*five == RgbModel5b(rgb, Attributes::OrderBgr, Attributes::Fields565));
  std::unique_ptr<DataModel> const color(RgbModel().clone());
  EXPECT_TRUE(*color != RgbModel(24));
  EXPECT_TRUE(*color != RgbModel(rgba, Attributes::OrderBgr));
  EXPECT_TRUE(*color != RgbGrayModel());
  std::unique_ptr<DataModel> const heights(RgbGrayModel16i().clone());
  EXPECT_TRUE(*heights == RgbGrayModel16i(Attributes::DataSigned, 16));
  EXPECT_TRUE(*heights != RgbGrayModel16i(Attributes::DataUnsigned, 12));
}

// BGR, palette and deep colour rows all come out as PixelRgb. Plain 32-bit data has no colours to
// convert, so the caller gets rows of the same pixel type back, not null.
TEST(ConvertToRgba, AnswersRedFirstOrTheInput) {
  auto const typeOf = [](DataModel const& model) {
    std::unique_ptr<RowProviderInterface> const rows(
        RgbModel::convertToRgba(new MemoryRows({1, 1}, model)));
    return rows->dataModel()->pixelType();
  };
  EXPECT_EQ(typeOf(RgbModel(rgba, Attributes::OrderBgr)), Attributes::PixelRgb);
  EXPECT_EQ(typeOf(RgbPaletteModel(2)), Attributes::PixelRgb);
  EXPECT_EQ(typeOf(RgbModel16i()), Attributes::PixelRgb);
  EXPECT_EQ(typeOf(DataModel(Attributes::DataUnsigned, Attributes::Bits32, 32)),
            Attributes::PixelData32);
}

// A palette made from one colour gets middle gray as its second entry, and 300 entries are cut to
// 256.
TEST(Palette, HasAtLeastTwoEntries) {
  RgbColor entries[2];
  RgbPaletteModel const one(1, &red);
  one.getEntries(0, 2, entries);
  EXPECT_EQ(entries[0], red);
  EXPECT_EQ(entries[1], middleGray);
  EXPECT_EQ(RgbPaletteModel(300).numEntries(), 256);
  EXPECT_EQ(RgbPaletteModel(1, 5, std::array<RgbColor, 5>{}.data()).numEntries(), 2);
}

TEST(Palette, RefusesEntriesOutsideIt) {
  RgbColor entries[10] = {};
  RgbPaletteModel palette(2);
  // The first two ranges run past the end and start before the beginning. In the last, start plus
  // count overflows an int, so a check that simply adds them would not hold.
  for (auto const& [start, count] : {std::pair(0, 3), {-1, 1}, {2147483647, 2}}) {
    EXPECT_EQ(typeThrownBy<RgbPaletteModelException>(
                  [&] { RgbPaletteModel(2).getEntries(start, count, entries); }),
              RgbPaletteModelException::InvalidEntries);
  }
  // Ten entries from 250 on would reach index 259, past the 256 a palette can have.
  EXPECT_EQ(typeThrownBy<RgbPaletteModelException>(
                [&] { palette.setEntries(250, 10, entries); }),
            RgbPaletteModelException::InvalidEntries);
  EXPECT_EQ(
      typeThrownBy<BitonalModelException>([&] { BitonalModel().getEntries(1, entries); }),
      BitonalModelException::InvalidEntries);
}

// Red stands at 0 and at 2, and the lower index wins the tie. The alpha of 7 has no part in the
// distance. The last colour is off from middle gray by 8, 2 and 12, far less than from red or
// green.
TEST(Palette, FindsTheFirstOfTheNearest) {
  RgbColor const entries[] = {red, green, red, middleGray};
  RgbPaletteModel const palette(4, entries);
  EXPECT_EQ(palette.nearestColorIndex(red), 0);
  EXPECT_EQ(palette.nearestColorIndex(RgbColor(254, 0, 0, 7)), 0);
  EXPECT_EQ(palette.nearestColorIndex(RgbColor(120, 130, 140)), 3);
}

// A shared_ptr keeps the real type of the model while gtest copies the cases; a DataModel held by
// value would be sliced.
struct DisplayCase {
  char const* name;
  std::shared_ptr<DataModel> rows;
  bool alphaAware;
  Attributes::DataModelType type;
};

class Display : public testing::TestWithParam<DisplayCase> {};

TEST_P(Display, GetsGrayOrColor) {
  DisplayCase const& test = GetParam();
  ConvertModel const rows(new MemoryRows({3, 2}, *test.rows), test.alphaAware);
  EXPECT_EQ(rows.dataModel()->dataModelType(), test.type);
  EXPECT_EQ(rows.size(), Size(3, 2));
}

// Gray in which the value 7 is transparent. Gray rows have no alpha to show that with, so
// ConvertModel has to go to RGB if alphaAware is set, and stays with gray if it is not.
std::shared_ptr<DataModel> grayWithHole() {
  auto gray = std::make_shared<RgbGrayModel>();
  gray->setTransparent(7);
  return gray;
}

// The names become part of the test names, so gtest needs them unique and free of spaces and
// punctuation.
INSTANTIATE_TEST_SUITE_P(
    Models, Display,
    testing::Values(DisplayCase{"Bitonal", std::make_shared<BitonalModel>(), false,
                                Attributes::TypeRgbGray},
                    DisplayCase{"Opaque", std::make_shared<RgbGrayModel>(), true,
                                Attributes::TypeRgbGray},
                    DisplayCase{"Transparent", grayWithHole(), true, Attributes::TypeRgb},
                    DisplayCase{"AlphaIgnored", grayWithHole(), false,
                                Attributes::TypeRgbGray},
                    DisplayCase{"Deep", std::make_shared<RgbGrayModel16i>(), false,
                                Attributes::TypeRgbGray},
                    DisplayCase{"Palette", std::make_shared<RgbPaletteModel>(9), false,
                                Attributes::TypeRgb},
                    DisplayCase{"Float", std::make_shared<RgbModel32f>(), false,
                                Attributes::TypeRgb}),
    [](auto const& info) { return info.param.name; });

// These rows live on the stack. A constructor that throws must not have taken them over, or they
// would be deleted there and destroyed again at the end of the test.
TEST(Display, LeavesRowsWithoutColorToTheCaller) {
  MemoryRows rows({1, 1}, DataModel(Attributes::DataUnsigned, Attributes::Bits8, 8));
  EXPECT_EQ(typeThrownBy<ImageFilterException>([&] { ConvertModel model(&rows, false); }),
            ImageFilterException::NoValidInputs);
}

}  // namespace
