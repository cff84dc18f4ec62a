/*
 * Runs each filter of the two libraries through the same checks with each data model. A table
 * gives for each filter a way to build it, the models it takes and what becomes of the input when
 * it refuses. The first parameterized test follows this table: accepted inputs are read to the
 * end, refused ones go to expectRefused. The second lets an input fail while it is read. Both
 * finish by counting the live MemoryRows, so an input that leaks is noticed.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/pipeline/BlankSource.h"
#include "core/pipeline/Filtered.h"
#include "filters/adjust/ColorAdjustFilter.h"
#include "filters/adjust/GammaAdjuster.h"
#include "filters/clip/SpanFilter.h"
#include "filters/combine/BitwiseCombine.h"
#include "filters/combine/BlendedCombine.h"
#include "filters/combine/ExpandFilter.h"
#include "filters/combine/FadeToColor.h"
#include "filters/convert/BitonalToRgb.h"
#include "filters/convert/ConvertGrayToPaletted.h"
#include "filters/convert/ConvertRgbToPaletted.h"
#include "filters/convert/ConvertToGray.h"
#include "filters/convert/PromoteDataModel.h"
#include "filters/convert/RgbaTransparency.h"
#include "filters/convert/SetPalette.h"
#include "filters/convert/Threshold.h"
#include "filters/dither/DiffuseGrayToBitonal.h"
#include "filters/dither/DiffuseRgbToPalette.h"
#include "filters/InternalFiltersVersion.h"
#include "filters/neighborhood/ErodeDilate.h"
#include "filters/neighborhood/MatrixFilter.h"
#include "filters/OrviFiltersVersion.h"
#include "filters/palette/OctreeQuantize.h"
#include "filters/tables/CountDataFilter.h"
#include "filters/tables/Equalize.h"
#include "filters/tables/Invert.h"
#include "filters/tables/LookupFilters.h"
#include "tests/filters/Pictures.h"
#include "tests/support/Thrown.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;
using In = RowProviderInterface*;
using Rows = std::unique_ptr<RowProviderInterface>;

/// One of each type, in the order of the types.
std::vector<std::shared_ptr<DataModel>> allModels() {
  using std::make_shared;
  // The position of each model has to equal its dataModelType(), which serves as the index into
  // FilterCase::takes.
  return {make_shared<DataModel>(DataModel::DataUnsigned, DataModel::Bits8, 8),
          make_shared<RgbModel>(),
          make_shared<RgbPaletteModel>(5),
          make_shared<RgbGrayModel>(),
          make_shared<BitonalModel>(),
          make_shared<RgbModel5b>(),
          make_shared<RgbModel10>(),
          make_shared<RgbModel16i>(),
          make_shared<RgbModel16f>(),
          make_shared<RgbModel32f>(),
          make_shared<RgbGrayModel16i>(),
          make_shared<RgbGrayModel16f>(),
          make_shared<RgbGrayModel32f>(),
          make_shared<RgbGrayModel32i>()};
}

MemoryRows* noise(DataModel const& model, Size size = {67, 3}) {
  // Sixteen bytes for each of 67 * 3 pixels are enough for the widest model here, four floats, and
  // for the smaller sizes.
  return new MemoryRows(size, model, Dice().bytes(67 * 3 * 16));
}

// What happens to an input of a model that the filter does not take. With CallerKeeps the filter
// is built but invalid and leaves the input to the caller. With Throws the constructor throws, and
// the caller still has the input. With FilterOwns the filter is invalid too, but deletes the input
// along with itself.
enum Refusal { CallerKeeps, Throws, FilterOwns };

struct FilterCase {
  char const* name;
  /// An x for each of allModels() that it takes.
  std::string_view takes;
  Refusal refusal;
  // A plain function pointer, so the lambdas in the table cannot capture anything and use the
  // globals below instead.
  In (*make)(In input);
};

// Shared by all counting cases, even for three channels at once. The numbers are not looked at.
unsigned int counts[256];
constexpr RgbColor colors[] = {red, blue};
std::uint8_t const* const table = identityTable.data();

// One character for each model: asBits has an x at 3 and 4, the gray and the bitonal model. A new
// model needs another character in each of these strings and in those of the table.
constexpr std::string_view all = "xxxxxxxxxxxxxx", asRgb = ".xxxxxxxxxxxxx",
                           asGray = ".xxxxxxxxxxxxx", asBits = "...xx.........";

FilterCase const filters[] = {
    {"Adjust", all, FilterOwns,
     [](In in) -> In { return new ColorAdjustFilter(in, GammaAdjuster()); }},
    {"Lookup8", "x.xx..........", FilterOwns,
     [](In in) -> In { return new LUT8(in, table, 9); }},
    {"Lookup16", ".....x....xx..", FilterOwns,
     [](In in) -> In { return new LUT16(in, nullptr, 0); }},
    {"Lookup32", ".x............", FilterOwns,
     [](In in) -> In { return new LUT32(in, table, table, table, 9); }},
    {"Count8", "x.xx..........", CallerKeeps,
     [](In in) -> In { return new CountDataFilter(in, counts); }},
    {"Count32", ".x....x.....xx", CallerKeeps,
     [](In in) -> In { return new CountDataFilter(in, counts, counts, counts); }},
    {"Equalize", ".x.x..........", CallerKeeps,
     [](In in) -> In { return new Equalize(in, Equalize::All, 256, counts); }},
    {"Invert", all, FilterOwns, [](In in) -> In { return new Invert(in); }},
    {"Promote", "...xx.....xxxx", FilterOwns,
     [](In in) -> In {
       // This model is gone as soon as the lambda returns, before the first row is read. The case
       // thus also checks that the filter does not go on using the pointer. The same holds for the
       // palette and the matrix further down.
       RgbGrayModel const gray;
       return new PromoteDataModel(in, &gray);
     }},
    {"ToGray", asRgb, Throws, [](In in) -> In { return new ConvertToGray(in); }},
    {"ToWeightedGray", asRgb, Throws,
     [](In in) -> In { return new ConvertToGray(in, 1, 1, 1); }},
    {"GrayToPaletted", asGray, Throws,
     [](In in) -> In { return new ConvertGrayToPaletted(in, 9, 3, red, blue, 999); }},
    {"RgbToPaletted", asRgb, Throws,
     [](In in) -> In {
       // Static, so that the pointer given to the filter stays valid after the lambda returns. It
       // also means that the tree is built only once.
       static OctreeQuantize const tree(
           new BlankSource({1, 1}, DataModel::PixelRgb, RgbModel()), 9);
       return new ConvertRgbToPaletted(in, colors, 0, &tree);
     }},
    {"Threshold", asGray, CallerKeeps,
     [](In in) -> In { return new Threshold(in, 255); }},
    {"SetPalette", "x.xx..........", FilterOwns,
     [](In in) -> In {
       RgbPaletteModel const palette(2);
       return new SetPalette(in, &palette);
     }},
    {"BitonalToRgb", asBits, Throws,
     [](In in) -> In { return new BitonalToRgb(in, red, blue); }},
    {"DitherGray", asGray, Throws,
     [](In in) -> In { return new DiffuseGrayToBitonal(in); }},
    {"DitherColors", asRgb, Throws,
     [](In in) -> In { return new DiffuseRgbToPalette(in, colors, 2, nullptr); }},
    {"Transparency", asRgb, Throws,
     [](In in) -> In { return new RgbaTransparency(in, 2, colors); }},
    {"Matrix", "x..x..........", CallerKeeps,
     [](In in) -> In {
       ConvolveMatrix const blur(ConvolveMatrix::Blur);
       return new MatrixFilter(in, &blur);
     }},
    {"Closing", asBits, CallerKeeps,
     [](In in) { return ErodeDilate::newFilter(in, ErodeDilate::Closing, 255, 2); }},
    {"Bitwise", "x.xx..........", FilterOwns,
     [](In in) -> In {
       // The partner is 67 by 3, at least as large as any input of the tests, so the common area
       // has the size of the input, as the test expects. If the input is refused, the partner has
       // to be deleted as well.
       return new BitwiseCombine(in, noise(RgbGrayModel()), BitwiseCombine::Xor);
     }},
    {"BlendFirst", asGray, FilterOwns,
     [](In in) -> In { return new BlendedCombine(in, noise(RgbGrayModel()), 9); }},
    {"BlendSecond", asRgb, FilterOwns,
     [](In in) -> In { return new BlendedCombine(noise(RgbModel()), in, 9); }},
    {"Fade", ".xxx..........", FilterOwns,
     [](In in) -> In { return new FadeToColor(in, 9, red); }},
    {"Expand", all, FilterOwns,
     [](In in) -> In {
       // The window is shifted but not resized, so the general size check holds. At a width of 67
       // it shows three columns of margin and 64 of the image; at a width of 1 only margin.
       return new ExpandFilter(in, {-3, 0}, in->size(), in->dataModel()->pixelType());
     }},
    {"Clip", all, FilterOwns, [](In in) -> In { return new SpanFilter(in); }},
};

class EveryFilter : public testing::TestWithParam<FilterCase> {};

// Checks a refusal twice: through filtered(), which must leave the caller's pointer alone, and by
// building the filter directly. The second way is the only one if the filter owns the input,
// because the first would then delete it twice.
void expectRefused(FilterCase const& filter, In input) {
  Rows kept(filter.refusal == FilterOwns ? nullptr : input);
  if (kept) {
    // A filter that is merely invalid makes filtered() return null. One that throws ends the call
    // early, and thrownBy catches the exception, so in both cases the next line can check that the
    // input is still held.
    testsupport::thrownBy([&] { EXPECT_EQ(filtered(kept, filter.make), nullptr); });
    EXPECT_EQ(kept.get(), input);
  }
  if (filter.refusal == Throws) {
    EXPECT_EQ(testsupport::typeThrownBy<ImageFilterException>(
                  [&] { Rows(filter.make(input)); }),
              ImageFilterException::NoValidInputs);
    return;
  }
  // Declared after kept and so destroyed before it: the filter goes first, then the input it may
  // still point to.
  Rows const rows(filter.make(input));
  EXPECT_FALSE(rows->isValid());
  EXPECT_EQ(rows->rowsRemaining(), 0);
  DataBuffer row(8);
  // Marks the last byte, so that it shows whether an invalid filter clears the whole row instead
  // of leaving it untouched.
  row.dataPtr()[7] = 1;
  rows->getNextRow(row);
  EXPECT_EQ(row.dataPtr()[7], 0);
  // The result is not compared. The call only has to come back without an exception, although the
  // filter has no usable input.
  converted(static_cast<ImageFilter&>(*rows), grayPixel(1));
}

TEST_P(EveryFilter, WorksOrRefusesAndTheInputGoesOnce) {
  // The sizes are an odd width that fills no whole number of bytes with single bits, a lone pixel,
  // and an image without rows, which is still valid and yields no bytes.
  for (auto const& model : allModels())
    for (Size const size : {Size(67, 3), Size(1, 1), Size(5, 0)}) {
      SCOPED_TRACE(model->dataModelType());
      if (GetParam().takes[model->dataModelType()] == 'x') {
        Rows rows(GetParam().make(noise(*model, size)));
        ASSERT_TRUE(rows->isValid());
        EXPECT_EQ(rows->size(), size);
        converted(static_cast<ImageFilter&>(*rows), model->pixelType());
        // Read now, because the next line moves the filter away.
        std::size_t const bytes = rows->bytesPerRow() * size.height;
        EXPECT_EQ(testsupport::collectRows(std::move(rows)).size(), bytes);
      } else {
        expectRefused(GetParam(), noise(*model, size));
      }
      // Stops at the first mismatch, since a leaked input would make the count wrong for all later
      // rounds too.
      ASSERT_EQ(MemoryRows::alive(), 0);
    }
}

TEST_P(EveryFilter, PassesAFailureOn) {
  // Takes the first model marked with an x, so each case in the table needs at least one.
  auto const model = allModels()[GetParam().takes.find('x')];
  EXPECT_TRUE(testsupport::thrownBy([&] {
    testsupport::collectRows(Rows(GetParam().make(&noise(*model)->failingAt(1))));
  }));
  EXPECT_EQ(MemoryRows::alive(), 0);
}

INSTANTIATE_TEST_SUITE_P(Filters, EveryFilter, testing::ValuesIn(filters), byName);

TEST(FilterLibrary, TellsItsVersions) {
  OrviFiltersVersion const filters;
  InternalFiltersVersion const internal;
  EXPECT_EQ(std::pair(filters.majorVersion(), filters.minorVersion()), std::pair(2, 0));
  EXPECT_EQ(std::pair(internal.majorVersion(), internal.minorVersion()), std::pair(1, 0));
}

}  // namespace
}  // namespace filtertest
