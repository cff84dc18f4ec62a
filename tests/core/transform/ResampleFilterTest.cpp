/*
 * Checks which stages `newResampleFilter` builds for given sizes, data models and settings, and
 * what comes out of them. Tests of the first kind turn the finished chain into text with
 * `chainOf`; the others pull the rows through `collectRows` and look at the bytes. Inputs are
 * mostly `MemoryRows` made with `new`, which a finished chain takes over. If the result is null or
 * the input is refused, the caller still owns it, as `SaysWhoOwnsTheInput` pins down. The
 * `ResampledImage` tests start from a stored image instead, whose ink has to follow what is pasted
 * into it.
 */
#include "core/transform/ResampleFilter.h"

#include <cxxabi.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <span>
#include <typeinfo>

#include "core/image/Image.h"
#include "core/image/TiledImage.h"
#include "core/model/BitonalModel.h"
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
#include "core/pipeline/ImageFilter.h"
#include "core/pipeline/ImageFilterException.h"
#include "tests/core/transform/ClientColors.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using testsupport::MemoryRows;

namespace {

/// The stages from the first on, each with the size it delivers. Conversions of the data
/// model are left out.
std::string chainOf(RowProviderInterface const* last) {
  std::string chain;
  // Goes from the last stage back to the first through input 0 and puts each text in front, so the
  // result reads in the order the rows flow. The walk ends at the first provider that isn't an
  // `ImageFilter`, which is how the source stays out of the text.
  while (auto const* filter = dynamic_cast<ImageFilter const*>(last)) {
    // The demangled name is allocated with malloc, so it is copied into a string and then given to
    // `free`, not `delete`.
    char* name = abi::__cxa_demangle(typeid(*filter).name(), nullptr, nullptr, nullptr);
    std::string stage = name;
    std::free(name);
    // Drops the namespaces. Without a colon, `rfind` gives npos, and npos + 1 wraps to 0, so
    // nothing is erased.
    stage.erase(0, stage.rfind(':') + 1);
    // `GrayXResampler` becomes `GrayX`; names without this ending, such as `Scale`, stay whole.
    if (auto const end = stage.find("Resampler"); end != std::string::npos)
      stage.erase(end);
    // The filter is judged by its name alone: a stage with "To" anywhere in it is left out, so a
    // new stage with such a name would be missing from the expected texts as well.
    if (stage.find("To") == std::string::npos)
      chain = stage + " " + std::to_string(filter->size().width) + "x" +
              std::to_string(filter->size().height) + (chain.empty() ? "" : ", ") + chain;
    last = filter->input(0);
  }
  return chain;
}

// One change of size and the text `chainOf` has to give for it. An empty text means that no stage
// is listed, not that there is no chain.
struct ChainCase {
  char const* name;
  Size from, to;
  Resample::FilterTypes type;
  bool fast;
  char const* chain;
};

class Chain : public testing::TestWithParam<ChainCase> {};

// The size is checked besides the text, since the text alone says nothing about the result when no
// stage is listed, as in `SameSize`.
TEST_P(Chain, FitsTheSizes) {
  ChainCase const& change = GetParam();
  auto* input = new MemoryRows(change.from, RgbGrayModel());
  std::unique_ptr<RowProviderInterface> const chain(newResampleFilter(
      input, change.to, change.type, change.fast, false, false, nullptr));
  EXPECT_EQ(chainOf(chain.get()), change.chain);
  EXPECT_EQ(chain->size(), change.to);
}

// The slow cases show the order of the axes: the one that leaves fewer pixels goes first, so
// 100x100 to 101x50 passes through 100x50. The fast ones sit at the limits of each shortcut. Block
// means have four times the target's edge, 400 for 100, and end with blocks of 257 pixels: 1028 /
// 4 is 257, while 1029 gets none. Pixels are left out at 10001x10000 but not yet at 10000x10000. A
// twentyfold enlargement resamples to half the target, 400 of 800, and `Scale` doubles that.
INSTANTIATE_TEST_SUITE_P(
    , Chain,
    testing::Values(
        ChainCase{"SameSize", {9, 7}, {9, 7}, Resample::Cubic, false, ""},
        ChainCase{"Tiny", {3, 90}, {30, 90}, Resample::Cubic, false, "Scale 30x90"},
        ChainCase{
            "NoKernel", {90, 90}, {9, 9}, Resample::NearestNeighbor, false, "Scale 9x9"},
        ChainCase{"WidthGrows",
                  {100, 100},
                  {101, 50},
                  Resample::Bell,
                  false,
                  "GrayY 100x50, GrayX 101x50"},
        ChainCase{"WidthShrinks",
                  {100, 100},
                  {50, 101},
                  Resample::Bell,
                  false,
                  "GrayX 50x100, GrayY 50x101"},
        ChainCase{
            "OnlyHeight", {100, 100}, {100, 50}, Resample::Bell, false, "GrayY 100x50"},
        ChainCase{"FastUnderATenth",
                  {1000, 1000},
                  {1050, 1080},
                  Resample::Triangle,
                  true,
                  "Scale 1050x1080"},
        ChainCase{"FastModerate",
                  {1000, 1000},
                  {1050, 1200},
                  Resample::Triangle,
                  true,
                  "Scale 1050x1200"},
        ChainCase{"FastATwentieth",
                  {10000, 10000},
                  {500, 10000},
                  Resample::Triangle,
                  true,
                  "GrayX 500x10000"},
        ChainCase{"FastATwentiethOfALargeImage",
                  {10001, 10000},
                  {500, 10000},
                  Resample::Triangle,
                  true,
                  "Scale 5000x10000, GrayX 500x10000"},
        ChainCase{"FastAFiftiethOfALargeImage",
                  {10001, 10000},
                  {200, 10000},
                  Resample::Triangle,
                  true,
                  "Scale 2500x10000, GrayX 200x10000"},
        ChainCase{"FastATenthOfBothAxes",
                  {1000, 1000},
                  {100, 100},
                  Resample::Triangle,
                  true,
                  "BlockMean 400x400, GrayX 100x400, GrayY 100x100"},
        ChainCase{"FastOneAxisAboveATenth",
                  {1000, 1000},
                  {100, 101},
                  Resample::Triangle,
                  true,
                  "GrayX 100x1000, GrayY 100x101"},
        ChainCase{"FastLongestBlocks",
                  {1028, 1028},
                  {1, 1},
                  Resample::Triangle,
                  true,
                  "BlockMean 4x4, GrayX 1x4, GrayY 1x1"},
        ChainCase{"FastBeyondTheLongestBlocks",
                  {1029, 1028},
                  {1, 1},
                  Resample::Triangle,
                  true,
                  "GrayX 1x1028, GrayY 1x1"},
        ChainCase{"FastSmallToTiny",
                  {30, 30},
                  {4, 4},
                  Resample::Triangle,
                  true,
                  "GrayX 4x30, GrayY 4x4"},
        ChainCase{"FastTwentyfold",
                  {40, 40},
                  {800, 800},
                  Resample::Triangle,
                  true,
                  "GrayY 40x400, GrayX 400x400, Scale 800x800"},
        ChainCase{"FastOneAxisModerate",
                  {1000, 1000},
                  {1200, 2000},
                  Resample::Triangle,
                  true,
                  "Scale 1200x1000, GrayX 1200x1000, GrayY 1200x2000"},
        ChainCase{"FastSmallToSmall",
                  {10, 10},
                  {50, 50},
                  Resample::Triangle,
                  true,
                  "Scale 50x50"},
        ChainCase{"FastSmallToLarge",
                  {10, 10},
                  {200, 200},
                  Resample::Triangle,
                  true,
                  "Scale 15x15, GrayY 15x200, GrayX 200x200"},
        ChainCase{"FastStripKeepsItsRows",
                  {10, 150},
                  {200, 150},
                  Resample::Triangle,
                  true,
                  "Scale 20x150, GrayX 200x150"},
        ChainCase{"FastSmallToExtreme",
                  {10, 10},
                  {100, 2000},
                  Resample::Triangle,
                  true,
                  "Scale 10x15, GrayY 10x1000, GrayX 100x1000, Scale 100x2000"}),
    [](auto const& info) { return info.param.name; });

RgbGrayModel grayWithTransparentWhite() {
  RgbGrayModel model;
  model.setTransparent(255);
  return model;
}

// Builds the chain for 100x100 pixels of a model, without the fast shortcuts. A null result leaves
// the input with the caller, so it is deleted here; otherwise it goes with the chain.
std::string chainFor(DataModel const& model, Size const& to, bool alphaAware) {
  auto* input = new MemoryRows(Size(100, 100), model);
  std::unique_ptr<RowProviderInterface> const chain(
      newResampleFilter(input, to, Resample::Triangle, false, alphaAware, true, nullptr));
  if (!chain) delete input;
  return chain ? chainOf(chain.get()) : "null";
}

// Each model has to get the resamplers made for its samples, or null when there are none. The
// models are held as pointers to the base class, since the choice has to work from a `DataModel`
// reference; the plain `DataModel` entries show that sample kind and bit count are enough for it.
// Halving both edges ties the two orders, and then X comes first.
TEST(ResampleFilter, SuitsTheDataModel) {
  using Attributes = DataModelAttributes;
  struct {
    std::shared_ptr<DataModel const> model;
    char const* chain;
  } const cases[] = {
      {std::make_shared<RgbModel>(), "RgbX 50x100, RgbY 50x50"},
      {std::make_shared<RgbPaletteModel>(9), "RgbX 50x100, RgbY 50x50"},
      {std::make_shared<BitonalModel>(), "Bitonal 50x50"},
      {std::make_shared<RgbModel5b>(), "Rgb5bX 50x100, Rgb5bY 50x50"},
      {std::make_shared<RgbModel16i>(), "RgbInt16X 50x100, RgbInt16Y 50x50"},
      {std::make_shared<RgbModel16f>(), "RgbHalfX 50x100, RgbHalfY 50x50"},
      {std::make_shared<RgbModel32f>(), "RgbFloatX 50x100, RgbFloatY 50x50"},
      {std::make_shared<RgbGrayModel16i>(), "Data16X 50x100, Data16Y 50x50"},
      {std::make_shared<RgbGrayModel16f>(), "HalfX 50x100, HalfY 50x50"},
      {std::make_shared<RgbGrayModel32f>(), "Float32X 50x100, Float32Y 50x50"},
      {std::make_shared<RgbGrayModel32i>(), "Data32X 50x100, Data32Y 50x50"},
      {std::make_shared<RgbModel10>(), "null"},
      {std::make_shared<DataModel>(Attributes::DataUnsigned, Attributes::Bits16, 16),
       "Data16X 50x100, Data16Y 50x50"},
      {std::make_shared<DataModel>(Attributes::DataFloat, Attributes::Bits32, 32),
       "Float32X 50x100, Float32Y 50x50"},
      {std::make_shared<DataModel>(Attributes::DataUnsigned, Attributes::Bits64, 64),
       "null"},
  };
  // The message names the model by its numbers, as the cases have no names.
  for (auto const& one : cases)
    EXPECT_EQ(chainFor(*one.model, Size(50, 50), false), one.chain)
        << one.model->dataModelType() << " of " << one.model->bitsPerPixel();
  // Bitonal rows have one stage for both axes, but separate ones when just one axis changes.
  EXPECT_EQ(chainFor(BitonalModel(), Size(50, 100), false), "BitonalX 50x100");
  EXPECT_EQ(chainFor(BitonalModel(), Size(100, 50), false), "BitonalY 100x50");
  // A transparent grey value needs an alpha channel only if alpha is looked at. So the same model
  // stays grey at first and becomes RGB in the next line, while grey without a transparent value
  // stays grey even then.
  EXPECT_EQ(chainFor(grayWithTransparentWhite(), Size(100, 50), false), "GrayY 100x50");
  EXPECT_EQ(chainFor(grayWithTransparentWhite(), Size(100, 50), true), "RgbY 100x50");
  EXPECT_EQ(chainFor(RgbGrayModel(), Size(100, 50), true), "GrayY 100x50");
  // Shows that no input was leaked or kept, whether a chain was built or null came back.
  EXPECT_EQ(MemoryRows::alive(), 0);
}

// Block means may only be taken where a mean of the stored bytes is a mean of visible colours.
// Opaque 24-bit RGB, opaque palettes and plain 8-bit grey qualify; a single palette entry with
// alpha 0 or a transparent grey value rules them out.
TEST(ResampleFilter, MeansAreThoseOfOpaqueBytes) {
  RgbColor const opaque[] = {RgbColor(9, 9, 9), RgbColor(255, 0, 0)};
  RgbColor const clear[] = {RgbColor(0, 0, 0, 0), RgbColor(255, 0, 0)};
  struct {
    std::shared_ptr<DataModel const> model;
    bool hasMeans;
  } const cases[] = {
      {std::make_shared<RgbModel>(24), true},
      {std::make_shared<RgbModel>(), false},
      {std::make_shared<RgbPaletteModel>(2, opaque), true},
      {std::make_shared<RgbPaletteModel>(2, clear), false},
      {std::make_shared<RgbGrayModel>(), true},
      {std::make_shared<RgbGrayModel>(grayWithTransparentWhite()), false},
      {std::make_shared<RgbGrayModel16i>(), false},
      {std::make_shared<BitonalModel>(), false},
      // They can hide some.
      {std::make_shared<testsupport::ClientColors>(true), false},
  };
  // The answer must not depend on `alphaAware`: a model that can hide pixels gets no block means
  // even when the caller doesn't ask for alpha.
  for (auto const& one : cases)
    for (bool const alphaAware : {false, true}) {
      std::unique_ptr<RowProviderInterface> const chain(
          newResampleFilter(new MemoryRows(Size(100, 100), *one.model), Size(9, 9),
                            Resample::Triangle, true, alphaAware, false, nullptr));
      // 36 is four times the target edge of 9. Only the start of the text is compared, because the
      // stages that follow differ from model to model.
      EXPECT_EQ(chainOf(chain.get()).starts_with("BlockMean 36x36"), one.hasMeans)
          << one.model->dataModelType();
    }
}

// The rows are just a part, 100 or 101 pixels wide, and `whole` gives the size of the image they
// come from. Two cases differ in nothing but that size: 24-bit pixels going from 100 to 9 are
// averaged for `plan`, with about 139 million pixels, and skipped for `huge`, with 625 million.
// With 32 bits there are no block means, so `plan` is skipped too. As for the tenth, 101 / 10 is
// 10.1 and rounds up to 11, whereas 11 of 100 is more than a tenth and gets the plain resampler.
TEST(ResampleFilter, PixelsAreLeftOutOfTheLargestImagesOnly) {
  Size const plan(9933, 14043), huge(25000, 25000);
  struct {
    Size whole;
    int from, to, bitsUsed;
    char const* first;
  } const cases[] = {
      {plan, 100, 9, 24, "BlockMean 36x36"},
      {plan, 101, 11, 24, "BlockMean 44x44"},  // a tenth, as hosts round it
      {plan, 100, 11, 24, "RgbX 11x100"},
      {plan, 100, 9, 32, "Scale 50x50"},
      {huge, 100, 9, 24, "Scale 50x50"},
  };
  // `whole` comes last in the call, after the ink, so an ink has to be passed to reach it.
  for (auto const& [whole, from, to, bitsUsed, first] : cases) {
    std::unique_ptr<RowProviderInterface> const chain(newResampleFilter(
        new MemoryRows(Size(from, from), RgbModel(bitsUsed)), Size(to, to),
        Resample::Triangle, true, false, false, nullptr, Ink::Dark, whole));
    EXPECT_TRUE(chainOf(chain.get()).starts_with(first)) << chainOf(chain.get());
  }
}

// The client's byte 55 has to come out as 200 at whatever width. A chain that took the stored
// bytes for grey values would deliver 55.
TEST(ResampleFilter, ShowsAClientsOwnColours) {
  Size const size(100, 100);
  // Rows are padded to a multiple of 8 bytes, so 100 pixels take 104.
  std::vector<std::uint8_t> const pixels(104 * 100, 55);  // a light grey
  // The widths reach from a strong reduction (3 of 100) over a slight one (95) to a twentyfold
  // enlargement, so that different fast chains have to convert the colours. As the image is
  // uniform, one byte of the result is enough.
  for (bool const toGray : {false, true})
    for (int const width : {3, 20, 80, 95, 170, 2000}) {
      std::unique_ptr<RowProviderInterface> rows(newResampleFilter(
          new MemoryRows(size, testsupport::ClientColors(toGray), pixels),
          Size(width, width), Resample::Cubic, true, false, false, nullptr));
      auto const shown = testsupport::collectRows(std::move(rows));
      EXPECT_EQ(shown[0], 200) << width;
    }
}

// Holes are marked either by a given no-data value or by NaN, which needs no such value. In both
// forms they must neither pull down the heights around them nor spread.
TEST(ResampleFilter, TakesNoHeightsFromHoles) {
  float const none = std::numeric_limits<float>::quiet_NaN();
  for (float const hole : {-32768.0f, none}) {
    std::vector<std::uint8_t> pixels(40 * 40 * 4);
    auto* const heights = reinterpret_cast<float*>(pixels.data());
    // Every seventh sample is a hole. The width of 40 isn't a multiple of 7, so the holes move
    // from row to row and no column consists of them.
    for (int i = 0; i < 1600; ++i) heights[i] = i % 7 ? 1000 : hole;
    ImagePixel noData(DataModelAttributes::PixelGray32f);
    noData.set(hole);
    std::unique_ptr<RowProviderInterface> rows(newResampleFilter(
        new MemoryRows({40, 40}, RgbGrayModel32f(), pixels), Size(24, 90),
        Resample::Cubic, false, false, true, std::isnan(hole) ? nullptr : &noData));
    auto const resampled = testsupport::collectRows(std::move(rows));
    // A row of 24 floats takes 96 bytes, a multiple of 8, so there is no padding and the span
    // holds nothing but heights.
    std::span const all(reinterpret_cast<float const*>(resampled.data()), 24 * 90);
    // NaN is unequal to itself, so the comparison alone would miss it.
    auto const isHole = [&](float height) {
      return height == hole || std::isnan(height);
    };
    // A seventh of the 2160 results would be about 309, so holes may not take a larger share than
    // they had in the input.
    EXPECT_LT(std::ranges::count_if(all, isHole), 300);
    // The tolerance covers rounding only. If -32768 got a weight of just 0.01, the height would be
    // off by more than 300.
    for (float const height : all)
      EXPECT_TRUE(isHole(height) || std::abs(height - 1000) < 0.01) << height;
  }
}

/// A red disc on a ground that can't be seen, and is black.
template <typename Sample>
std::vector<std::uint8_t> redDisc(int edge, Sample most) {
  // Four samples per pixel. Inside the disc, the first and the last (red and alpha) are set to
  // `most`; elsewhere all stay 0, which is black with alpha 0.
  std::vector<std::uint8_t> rows(std::size_t(edge) * edge * 4 * sizeof(Sample));
  auto* pixel = reinterpret_cast<Sample*>(rows.data());
  for (int y = 0; y < edge; ++y)
    for (int x = 0; x < edge; ++x, pixel += 4)
      if (std::hypot(x - edge / 2, y - edge / 2) < edge / 3.0) pixel[0] = pixel[3] = most;
  return rows;
}

/// Hidden colours would make a ring around it.
template <typename Sample>
void expectRed(RowProviderInterface* resized, Sample most) {
  // Takes over the provider. The rows are then read as one run of pixels, which works for the
  // target widths used here, because four samples per pixel make each row a multiple of 8 bytes.
  auto const rows =
      testsupport::collectRows(std::unique_ptr<RowProviderInterface>(resized));
  auto const* pixels = reinterpret_cast<Sample const*>(rows.data());
  // Counts partly covered pixels. There must be some, or a result with a hard edge would pass
  // without any mixing having been tested.
  int soft = 0;
  for (std::size_t i = 0; i < rows.size() / sizeof(Sample); i += 4) {
    soft += pixels[i + 3] > 0 && pixels[i + 3] < most;
    // Red may lose a hundredth where anything shows: at least 253 of 255, or 64880 of 65535. Mixed
    // with the hidden black, a half covered pixel would have only about half the red.
    EXPECT_GE(pixels[i], pixels[i + 3] > 0 ? most - most / 100 : 0);
  }
  EXPECT_GT(soft, 0);
}

// Colours have to be weighted by their alpha in each of the three layouts, along either axis
// alone, along both, and when shrinking as well as enlarging.
TEST(ResampleFilter, HiddenColoursDoNotShow) {
  Size const size(40, 40);
  RgbColor const entries[] = {RgbColor(0, 0, 0, 0), RgbColor(255, 0, 0)};
  auto const bytes = redDisc<std::uint8_t>(40, 255);
  std::vector<std::uint8_t> indices;
  // The palette version of the same disc: index 1 is red, index 0 the entry with alpha 0. The
  // result is expected with four channels again, so `expectRed` can read it like the others.
  for (std::size_t i = 0; i < bytes.size(); i += 4) indices.push_back(bytes[i] > 0);
  for (Size const& target : {Size(22, 22), Size(40, 14), Size(14, 40), Size(90, 90)}) {
    auto const resize = [&](DataModel const& model,
                            std::vector<std::uint8_t> const& pixels) {
      return newResampleFilter(new MemoryRows(size, model, pixels), target,
                               Resample::Mitchell, false, true, false, nullptr);
    };
    expectRed<std::uint8_t>(resize(RgbModel(), bytes), 255);
    expectRed<std::uint8_t>(resize(RgbPaletteModel(2, entries), indices), 255);
    expectRed<std::uint16_t>(resize(RgbModel16i(64), redDisc<std::uint16_t>(40, 65535)),
                             65535);
  }
}

// Dark ink counts 2.25 times when bits are shrunk, so thin strokes don't fade; without ink the
// result is the plain mean.
TEST(ResampleFilter, BitsAreMixedByTheirInk) {
  // A quarter is dark.
  std::vector<std::uint8_t> const rows(8 * 64, 0b10001000);
  // Shrinks 64x64 bits to the target and returns the byte at column 4 of row 4, away from the
  // edges. The index counts on rows of 8 bytes, which a target 8 pixels wide has.
  auto const greyAt = [&](Size const& target, Ink ink) {
    auto const shown =
        testsupport::collectRows(std::unique_ptr<RowProviderInterface>(newResampleFilter(
            new MemoryRows(Size(64, 64), BitonalModel::whiteBlack(), rows), target,
            Resample::Triangle, false, false, false, nullptr, ink)));
    return int(shown[4 * 8 + 4]);
  };
  // A dark quarter darkens by about 64. Times 2.25 that is 144, which leaves 111; the plain mean
  // in the next line is three quarters of 255, or 191.
  EXPECT_NEAR(greyAt({8, 8}, Ink::Dark), 255 - 2.25 * 64, 3);
  EXPECT_NEAR(greyAt({8, 8}, Ink::None), 191, 1);
  // Nothing gets bold when it's enlarged.
  for (auto const type : {Resample::Triangle, Resample::Flat}) {
    auto const enlarged = testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
        newResampleFilter(new MemoryRows(Size(64, 64), BitonalModel::whiteBlack(), rows),
                          {256, 256}, type, false, false, false, nullptr)));
    double sum = 0;
    for (std::uint8_t const gray : enlarged) sum += gray;
    // The mean over the whole image has to stay at three quarters of 255, so the dark parts take
    // up as much room as before.
    EXPECT_NEAR(sum / double(enlarged.size()), 191, 1);
  }
}

// Only 40 of the 64 rows have bytes, all of them dark, and reading fails at row 40. `inkOf` has to
// give an answer all the same instead of passing the failure on.
TEST(ResampleFilter, WhatCannotBeReadHasNoInk) {
  MemoryRows rows({64, 64}, BitonalModel::whiteBlack(),
                  std::vector<std::uint8_t>(8 * 40, 0xFF));
  rows.failingAt(40);
  EXPECT_EQ(inkOf(rows), Ink::Light);
}

// Lines one pixel wide, eight apart, shrunk to a twentieth by the fast way. White is left in 7/8
// of the columns and 7/8 of the rows, so the even grey is 255 * 49 / 64, about 195. Leaving pixels
// out would lose some lines and hit others, and show as pixels far from that.
TEST(ResampleFilter, ThumbnailsShowThinLines) {
  // Squared paper.
  std::vector<std::uint8_t> paper(800 * 800, 255);
  for (int y = 0; y < 800; ++y)
    for (int x = 0; x < 800; ++x)
      if (x % 8 == 1 || y % 8 == 1) paper[800 * y + x] = 0;
  auto const thumbnail = testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
      newResampleFilter(new MemoryRows({800, 800}, RgbGrayModel(), paper), {40, 40},
                        Resample::Mitchell, true, false, false, nullptr)));
  for (std::uint8_t const gray : thumbnail) EXPECT_NEAR(gray, 255 * 49 / 64, 10);
}

// The fixture for tests that work with an image object and not just with rows.
class ResampledImage : public testsupport::SessionTest {};

// The ink is found from the image itself here, since this overload takes none. A paste has to make
// it be found anew.
TEST_F(ResampledImage, KnowsItsInkUntilItIsWrittenTo) {
  BitonalModel const model = BitonalModel::whiteBlack();
  Size const size(800, 640);
  auto const filled = [&](std::uint8_t byte) {
    // 800 bits are 100 bytes, padded to 104.
    return new MemoryRows(size, model, std::vector<std::uint8_t>(104 * 640, byte));
  };
  Image image(filled(0b10001000), DataModel::TileAutomatic);
  // Shrinks the whole image to a tenth and returns the pixel in its middle, at row 32 and column
  // 40 of rows 80 bytes long.
  auto const middle = [&] {
    auto const shown =
        testsupport::collectRows(std::unique_ptr<RowProviderInterface>(newResampleFilter(
            &image, size, {0, 0}, Resample::Triangle, false, false, {80, 64})));
    return int(shown[80 * 32 + 40]);
  };
  EXPECT_NEAR(middle(), 255 - 2.25 * 64, 3);
  image.paste(filled(0b11101110), {0, 0}, false);
  // Now six of eight bits are dark, and the plain mean is a quarter of 255. Had the dark ink been
  // kept, 2.25 times three quarters would exceed the whole range and the pixel would be far darker
  // than 64.
  EXPECT_NEAR(middle(), 64, 2);
}

// Black may cover a limited part of the image and still be its ink. It starts with 21 of 64 tiles,
// and each stroke adds one: dark is expected up to 24 tiles, and no ink at 25.
TEST_F(ResampledImage, KnowsItsInkWhileItGetsAFewStrokes) {
  BitonalModel const& model = BitonalModel::blackWhite();
  int const edge = 512;  // of 8 x 8 tiles, a third of which will be black
  ImagePixel white(DataModelAttributes::PixelBitonal);
  white.set(std::uint8_t(1));
  TiledImage image;
  image.construct({8 * edge, 8 * edge}, &model, white, DataModel::Tile512);
  // Seven by three tiles. This and the strokes cover whole tiles, so a tile is either black or
  // white.
  image.paste(new MemoryRows({7 * edge, 3 * edge}, model), {0, 0}, false);
  for (int stroke = 0; stroke < 4; ++stroke) {
    EXPECT_EQ(image.ink(), Ink::Dark) << stroke;
    image.paste(new MemoryRows({edge, edge}, model), {edge * stroke, 3 * edge}, false);
  }
  EXPECT_EQ(image.ink(), Ink::None);
}

// An image without content gives null from each of these overloads, and no exception.
TEST_F(ResampledImage, IsNoneWithoutAnImage) {
  Image const nothing;
  Size const size(9, 9);
  Offset const corner(0, 0);
  EXPECT_EQ(newScaleFilter(&nothing, size), nullptr);
  EXPECT_EQ(newScaleFilter(&nothing, size, corner, size), nullptr);
  EXPECT_EQ(newResampleFilter(&nothing, size, corner, Resample::Bell, true, true, size),
            nullptr);
}

// Taking a part out of an image has to give the same bytes as resampling rows cut out by hand.
// Nothing beyond the part may be mixed in at its edges, though the image has pixels there.
TEST_F(ResampledImage, PartsAreWhatTheirRowsGive) {
  RgbGrayModel const model;
  std::vector<std::uint8_t> const pixels = testsupport::randomBytes(200 * 104, 1);
  Image const image(new MemoryRows(Size(200, 104), model, pixels), DataModel::Tile128);
  Size const part(90, 70), target(40, 50);
  // Columns 65 to 154 pass 128, so the part isn't aligned with the image's tiles.
  Offset const corner(65, 20);
  std::vector<std::uint8_t> cut;
  for (int y = 0; y < part.height; ++y) {
    auto const first = pixels.begin() + (corner.y + y) * 200 + corner.x;
    cut.insert(cut.end(), first, first + part.width);
    // Pads each cut row of 90 bytes to the 96 that `MemoryRows` expects.
    cut.resize((y + 1) * 96);
  }
  auto const rows = [](RowProviderInterface* provider) {
    return testsupport::collectRows(std::unique_ptr<RowProviderInterface>(provider));
  };
  EXPECT_EQ(rows(newResampleFilter(&image, part, corner, Resample::Cubic, false, false,
                                   target)),
            rows(newResampleFilter(new MemoryRows(part, model, cut), target,
                                   Resample::Cubic, false, false, false, nullptr)));
  EXPECT_EQ(rows(newScaleFilter(&image, part, corner, target)),
            rows(newScaleFilter(new MemoryRows(part, model, cut), target)));
}

// Pins down who has to delete the input. After null or `NoValidInputs` it is still the caller's
// and no row has been read; a failure while reading comes after the input was taken over.
TEST(ResampleFilter, SaysWhoOwnsTheInput) {
  DataModel const data(DataModelAttributes::DataUnsigned, DataModelAttributes::Bits8, 8);
  ImagePixel const noData(DataModelAttributes::PixelData32);
  Size const size(100, 100);
  Size const half(50, 50);
  auto const resample = [&](RowProviderInterface* input, Size const& to,
                            ImagePixel const* missing = nullptr) {
    return newResampleFilter(input, to, Resample::Triangle, false, false, false, missing);
  };

  std::unique_ptr<MemoryRows> gray(new MemoryRows(size, RgbGrayModel()));
  // The no-data pixel is of a type that doesn't fit 8-bit grey rows, so null comes back though the
  // size stays the same.
  EXPECT_EQ(resample(gray.get(), size, &noData), nullptr);
  EXPECT_EQ(resample(gray.get(), Size(50, 0)), nullptr);
  EXPECT_EQ(newScaleFilter(gray.get(), Size(0, 50)), nullptr);
  // With nothing to scale, the input itself is returned. Here `gray` still owns it, so the result
  // must not be deleted as well.
  EXPECT_EQ(newScaleFilter(gray.get(), size), gray.get());
  EXPECT_EQ(gray->rowsRemaining(), 100);

  // Data without colour can't become grey. Nothing is connected then.
  std::unique_ptr<MemoryRows> plain(new MemoryRows(size, data));
  EXPECT_EQ(testsupport::typeThrownBy<ImageFilterException>(
                [&] { resample(plain.get(), half); }),
            ImageFilterException::NoValidInputs);
  // All rows are still there, so the refusal came before anything was read.
  EXPECT_EQ(plain->rowsRemaining(), 100);

  // Nor can colours that only become RGB, when they are to stay what they are.
  std::unique_ptr<MemoryRows> colors(
      new MemoryRows(Size(1000, 1000), testsupport::ClientColors(false)));
  EXPECT_EQ(testsupport::typeThrownBy<ImageFilterException>([&] {
              newResampleFilter(colors.get(), Size(50, 1000), Resample::Triangle, true,
                                false, true, nullptr);
            }),
            ImageFilterException::NoValidInputs);
  EXPECT_EQ(colors->rowsRemaining(), 1000);
  colors.reset();

  // The vertical resampler reads its first rows at once.
  gray->failingAt(2);
  // Ownership has to be released for this call: the input is deleted along with the failed chain,
  // and a pointer kept here would delete it again.
  EXPECT_NE(testsupport::thrownBy([&] { resample(gray.release(), half); }), nullptr);
  // Only `plain` is left, since `colors` was reset and `gray` went with the failed chain.
  EXPECT_EQ(MemoryRows::alive(), 1);
}

}  // namespace
