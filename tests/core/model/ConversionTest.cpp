/*
 * Converts a row of known colours from each model to each other one and compares the colours
 * before and after. The table in kinds() says which pairs must convert and which must be refused.
 * rowOf() packs the colours, Wanting has the conversion put in front of the rows, pixelAt() and
 * colorOf() unpack both sides, and compare() allows for what the target can't hold. The tests at
 * the end call conversions directly, without Wanting.
 */
#include <gtest/gtest.h>
#include <Imath/half.h>

#include <array>
#include <cmath>
#include <cstring>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/EightBitConversions.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/model/RgbPaletteModel.h"
#include "core/pipeline/ImageFilter.h"
#include "tests/support/Rows.h"

using namespace Orvi;
using testsupport::MemoryRows;
using Attributes = DataModelAttributes;

namespace {

/// Red, green, blue and alpha, 0 to 1.
using Color = std::array<double, 4>;

// Every colour a conversion can mix up, and an odd count of them.
std::vector<Color> const palette = {
    {0, 0, 0, 1},       {1, 1, 1, 1},          {1, 0, 0, 1},       {0, 1, 0, 1},
    {0, 0, 1, 1},       {0.25, 0.25, 0.25, 1}, {0.6, 0.6, 0.6, 1}, {0.8, 0.5, 0.2, 1},
    {0.9, 0.1, 0.4, 0}, {0, 0, 0, 0},          {1, 1, 1, 0}};

// Rounds to the nearest byte: 0.5 is 127.5 and becomes 128.
RgbColor packedColor(Color const& color) {
  auto const byte = [&](int i) {
    return static_cast<unsigned char>(std::lround(color[i] * 255));
  };
  return RgbColor(byte(0), byte(1), byte(2), byte(3));
}

// Entries keep the order of the colours, and rowOf() relies on that when it writes the index of a
// colour as the pixel.
RgbPaletteModel paletteModel() {
  std::vector<RgbColor> entries;
  for (Color const& color : palette) entries.push_back(packedColor(color));
  return RgbPaletteModel(int(entries.size()), entries.data());
}

enum class Number { Integer, Half, Float };

/// Where the channels of a pixel lie: red, green, blue, alpha, or a grey alone.
struct Layout {
  Number number;
  // The first bit of each channel, counted from the lowest bit of the pixel, and its width. Both
  // have the same length: one for a grey, three without room for alpha, otherwise four.
  std::vector<int> at, bits;
};

// Must agree with the memory layout of the models, as rows are both written and read by it. A
// palette index or a single bit counts as one channel here; colorOf() looks those up before it
// gets this far.
Layout layoutOf(DataModel const& model) {
  auto const four = [](Number number, int bits) {
    return Layout{number, {0, bits, 2 * bits, 3 * bits}, {bits, bits, bits, bits}};
  };
  Layout layout;
  switch (model.dataModelType()) {
    case Attributes::TypeRgb:
      layout = four(Number::Integer, 8);
      break;
    case Attributes::TypeRgb5b:
      layout = model.bitFields() == Attributes::Fields555
                   ? Layout{Number::Integer, {0, 5, 10, 15}, {5, 5, 5, 1}}
                   : Layout{Number::Integer, {0, 5, 11}, {5, 6, 5}};
      break;
    case Attributes::TypeRgb10:
      layout = {Number::Integer, {0, 10, 20, 30}, {10, 10, 10, 2}};
      break;
    case Attributes::TypeRgb16i:
      layout = four(Number::Integer, 16);
      break;
    case Attributes::TypeRgb16f:
      layout = four(Number::Half, 16);
      break;
    case Attributes::TypeRgb32f:
      layout = four(Number::Float, 32);
      break;
    case Attributes::TypeRgbGray16f:
      // Returns at once, since the swap at the end needs a third channel.
      return {Number::Half, {0}, {16}};
    case Attributes::TypeRgbGray32f:
      return {Number::Float, {0}, {32}};
    default:
      return {Number::Integer, {0}, {DataModel::bitsPerPixel(model.bitsPerPixel())}};
  }
  // Only the places change, not the widths, which works because red and blue are equally wide. In
  // BGR order with 555 fields red starts at bit 10 and blue at 0.
  if (model.channelOrder() == Attributes::OrderBgr) std::swap(layout.at[0], layout.at[2]);
  return layout;
}

// Takes 0 to 1. Integers are scaled to the largest number of their width and rounded: 0.5 in 5
// bits is 15.5 of 31 and becomes 16. Half and Float ignore the width.
std::uint64_t bitsOf(double value, Number number, int bits) {
  if (number == Number::Half) return half(float(value)).bits();
  if (number == Number::Float) {
    std::uint32_t word;
    float const single = float(value);
    std::memcpy(&word, &single, sizeof word);
    return word;
  }
  return std::uint64_t(std::llround(value * double((std::uint64_t(1) << bits) - 1)));
}

// The reverse of bitsOf(), without its rounding: 16 in 5 bits gives 16 / 31, about 0.516. The bits
// must already be masked to the channel.
double valueOf(std::uint64_t bits, Number number, int count) {
  if (number == Number::Half) {
    half value;
    value.setBits(std::uint16_t(bits));
    return value;
  }
  if (number == Number::Float) {
    float value;
    // Copies the first four bytes of the eight, which are the low ones on a little-endian machine.
    std::memcpy(&value, &bits, sizeof value);
    return value;
  }
  return double(bits) / double((std::uint64_t(1) << count) - 1);
}

using Pixel = std::array<std::uint64_t, 2>;

// The pixel's bytes fill the array from its start and the rest stays zero, so two pixels can be
// compared as a whole whatever their size.
Pixel pixelAt(DataModel const& model, std::uint8_t const* row, int x) {
  int const bits = DataModel::bitsPerPixel(model.bitsPerPixel());
  // The first pixel is the highest bit of a byte: pixel 10 is in byte 1, shifted down by 5.
  if (bits == 1) return {std::uint64_t(row[x / 8] >> (7 - x % 8) & 1), 0};
  Pixel pixel{};
  std::memcpy(pixel.data(), row + x * bits / 8, std::size_t(bits / 8));
  return pixel;
}

// Bits and indices get their colour from the model itself, other pixels are taken apart by their
// layout.
Color colorOf(DataModel const& model, Pixel const& pixel) {
  if (auto const* const bitonal = dynamic_cast<BitonalModel const*>(&model);
      bitonal || model.dataModelType() == Attributes::TypeRgbPalette) {
    RgbColor color = 0;
    if (bitonal)
      color = bitonal->colorOfBit(int(pixel[0]));
    else
      dynamic_cast<RgbPaletteModel const&>(model).getEntries(int(pixel[0]), 1, &color);
    return {color.byte(0) / 255.0, color.byte(1) / 255.0, color.byte(2) / 255.0,
            color.byte(3) / 255.0};
  }
  Layout const layout = layoutOf(model);
  Color color = {0, 0, 0, 1};
  for (std::size_t i = 0; i < layout.at.size(); ++i) {
    // A channel lies within one of the two words, never across both. Alpha of four floats starts
    // at bit 96: word 1, shifted by 32.
    std::uint64_t const word = pixel[layout.at[i] / 64] >> layout.at[i] % 64;
    std::uint64_t const mask = (std::uint64_t(1) << layout.bits[i]) - 1;
    color[i] = valueOf(word & mask, layout.number, layout.bits[i]);
  }
  if (layout.at.size() == 1) color[1] = color[2] = color[0];
  // What is stored in the place of alpha doesn't count if the model has none.
  if (!hasAlpha(model)) color[3] = 1;
  return color;
}

// The weights add up to 1, so white stays 1. Pure red gives 0.299, which is 76 of 255.
double grayOf(Color const& color) {
  return color[0] * 0.299 + color[1] * 0.587 + color[2] * 0.114;
}

// Some conversions work on pieces of a row: this is more than one.
constexpr int width = 297;

/// A row of the palette's colours over and over, as the model can show them.
std::vector<std::uint8_t> rowOf(DataModel const& model) {
  // Starts as zeros, as bits are only ever added, and the padding at the end stays zero.
  std::vector<std::uint8_t> row(DataModel::bytesPerRow(width, model.bitsPerPixel()));
  Layout const layout = layoutOf(model);
  for (std::size_t x = 0; x < width; ++x) {
    std::size_t const index = x % palette.size();
    Color const& color = palette[index];
    if (auto const* const bitonal = dynamic_cast<BitonalModel const*>(&model)) {
      // The bit is set if the colour and a set bit are both light or both dark, so light colours
      // stay light whichever way round the model has its two colours. Green alone decides what is
      // light.
      bool const one = (color[1] > 0.5) == (grayOf(colorOf(*bitonal, {1, 0})) > 0.5);
      row[x / 8] |= std::uint8_t(one << (7 - x % 8));
      continue;
    }
    Pixel pixel{};
    if (model.dataModelType() == Attributes::TypeRgbPalette)
      pixel[0] = index;
    else if (layout.at.size() == 1)
      pixel[0] = bitsOf(grayOf(color), layout.number, layout.bits[0]);
    else
      for (std::size_t i = 0; i < layout.at.size(); ++i)
        pixel[layout.at[i] / 64] |= bitsOf(color[i], layout.number, layout.bits[i])
                                    << layout.at[i] % 64;
    // Whole bytes only: single bits have left the loop above.
    int const bytes = DataModel::bitsPerPixel(model.bitsPerPixel()) / 8;
    std::memcpy(row.data() + x * bytes, pixel.data(), std::size_t(bytes));
  }
  return row;
}

/// Rows as a filter gets them that wants a certain model.
class Wanting : public ImageFilter {
 public:
  Wanting(RowProviderInterface* rows, DataModel const& wanted) {
    // Rows that are refused still belong to the caller, so they are deleted here. Without init()
    // the filter stays invalid, which is how the tests see a refusal. Accepted rows go with the
    // filter.
    if (connectInput(rows, wanted))
      init(rows->size());
    else
      delete rows;
  }
  // input(0) delivers rows already converted to the wanted model. There is none after a refusal,
  // so check isValid() first.
  void getNextRow(DataBuffer& row) override { input(0)->getNextRow(row); }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }
};

// The place of a kind in kinds() is also the place of its letter in convertsTo. A new kind needs a
// letter at that place in every string.
struct Kind {
  char const* name;
  std::vector<std::shared_ptr<DataModel>> models;
  /// A letter for each of the thirteen types: x where there is a conversion.
  char const* convertsTo;
};

// Alpha in either channel order, and one model without alpha.
template <typename Model>
std::vector<std::shared_ptr<DataModel>> bothOrders() {
  auto const make = [](RgbModelAttributes::Channels channels,
                       Attributes::ChannelOrder order) {
    return std::make_shared<Model>(channels, order);
  };
  return {make(RgbModelAttributes::Rgba, Attributes::OrderRgb),
          make(RgbModelAttributes::Rgba, Attributes::OrderBgr),
          make(RgbModelAttributes::Rgb, Attributes::OrderBgr)};
}

std::vector<Kind> const& kinds() {
  using Five = RgbModel5b;
  constexpr auto rgb = RgbModelAttributes::Rgb;
  // The first string reads: RGB converts to Rgb, Gray, Rgb16f, Rgb32f and Gray32i, at places 0, 2,
  // 7, 8 and 12, and to nothing else.
  static std::vector<Kind> const all = {
      {"Rgb", bothOrders<RgbModel>(), "x.x....xx...x"},
      {"Palette", {std::make_shared<RgbPaletteModel>(paletteModel())}, "xxx.........."},
      {"Gray", {std::make_shared<RgbGrayModel>()}, "xxxx.xxxx...."},
      {"Bitonal",
       {std::make_shared<BitonalModel>(),
        std::make_shared<BitonalModel>(BitonalModel::blackWhite()),
        std::make_shared<BitonalModel>(BitonalModel::whiteBlack())},
       "xxxxxxxxx...."},
      {"Rgb5b",
       {std::make_shared<Five>(rgb, Attributes::OrderRgb, Attributes::Fields555),
        std::make_shared<Five>(rgb, Attributes::OrderBgr, Attributes::Fields555)},
       "x.x.x..xx...."},
      {"Rgb10", bothOrders<RgbModel10>(), "x.x..x.xx...."},
      {"Rgb16i", bothOrders<RgbModel16i>(), "x.x...x..x..."},
      {"Rgb16f", bothOrders<RgbModel16f>(), "x.x....xx.x.."},
      {"Rgb32f", bothOrders<RgbModel32f>(), "x.x....xx..x."},
      {"Gray16i", {std::make_shared<RgbGrayModel16i>()}, "x.x...x..xxxx"},
      {"Gray16f", {std::make_shared<RgbGrayModel16f>()}, "x.x....x..x.."},
      {"Gray32f", {std::make_shared<RgbGrayModel32f>()}, "x.x.....x..x."},
      {"Gray32i", {std::make_shared<RgbGrayModel32i>()}, "x.x.........x"}};
  return all;
}

class Conversion : public testing::TestWithParam<std::size_t> {
 protected:
  // Expected colours come from the packed source row and not from the palette, so what packing
  // loses, such as 0.5 becoming 16 / 31, isn't blamed on the conversion.
  static void convert(DataModel const& from, DataModel const& to) {
    std::vector<std::uint8_t> const source = rowOf(from);
    auto rows = std::make_unique<Wanting>(new MemoryRows({width, 1}, from, source), to);
    // Leaves only this function; the test goes on with the next pair of models.
    ASSERT_TRUE(rows->isValid());
    // Pixels are read by the model the rows report. It has to share type and channel order with
    // the wanted one, but may differ in the rest.
    std::unique_ptr<DataModel> const model(rows->dataModel()->clone());
    EXPECT_EQ(model->dataModelType(), to.dataModelType());
    EXPECT_EQ(model->channelOrder(), to.channelOrder());
    EXPECT_EQ(rows->rowsRemaining(), 1);

    DataBuffer row(rows->bytesPerRow());
    rows->getNextRow(row);
    EXPECT_EQ(rows->rowsRemaining(), 0);
    for (int x = 0; x < width; ++x) {
      SCOPED_TRACE("pixel " + std::to_string(x));
      Pixel const before = pixelAt(from, source.data(), x);
      Pixel const after = pixelAt(*model, row.dataPtr(), x);
      compare(from, colorOf(from, before), *model, colorOf(*model, after));

      // Single colours become what the rows become, but those that are dithered.
      if (isToneMapped(from, to) && to.dataModelType() == Attributes::TypeRgb) continue;
      ImagePixel color(from.pixelType());
      // The colour goes in with the source's pixel type and is changed in place, type included.
      // Both words are compared, so unused bits must come out as they do in the row.
      color.set(before);
      rows->convertColor(color);
      EXPECT_EQ(color.pixelType, model->pixelType());
      EXPECT_EQ(color.as<Pixel>(), after);
    }
  }

  // Float colours for 8-bit targets go through a display curve, so their numbers can't be
  // compared, only whether there is any light.
  static bool isToneMapped(DataModel const& from, DataModel const& to) {
    return (to.dataModelType() == Attributes::TypeRgb ||
            to.dataModelType() == Attributes::TypeRgbGray) &&
           (from.dataModelType() == Attributes::TypeRgb16f ||
            from.dataModelType() == Attributes::TypeRgb32f);
  }

  /// What white is in the target, where samples keep their number.
  static double whiteOf(DataModel const& from, DataModel const& to) {
    // Depends on the order of the type enum.
    bool const keepsNumber = from.dataModelType() == Attributes::TypeRgbGray16i &&
                             to.dataModelType() > Attributes::TypeRgbGray16i;
    // A full sample stays 255 or 65535 in 32 bits, and valueOf() has divided it by 4294967295, so
    // white is that small fraction. Between two models of this type white is 1 as usual.
    if (to.dataModelType() == Attributes::TypeRgbGray32i &&
        from.dataModelType() != to.dataModelType())
      return (keepsNumber ? 65535.0 : 255.0) / 4294967295.0;
    return keepsNumber ? 65535.0 : 1.0;
  }

  // Takes the colours by value, as it changes both to what can be compared.
  static void compare(DataModel const& from, Color expected, DataModel const& to,
                      Color actual) {
    bool const gray =
        layoutOf(to).at.size() == 1 && to.dataModelType() != Attributes::TypeRgbPalette;
    if (gray) expected[0] = expected[1] = expected[2] = grayOf(expected);
    if (to.dataModelType() == Attributes::TypeBitonal)
      for (int i = 0; i < 3; ++i) expected[i] = expected[i] >= 0.5;
    for (int i = 0; i < 3; ++i) {
      // White from 16-bit grey is 65535, but a half ends at 65504 and turns it into infinity.
      if (std::isinf(actual[i])) actual[i] = 65535;  // beyond the largest half
      if (isToneMapped(from, to))
        EXPECT_EQ(actual[i] > 0, expected[i] > 0) << "channel " << i;
      else
        EXPECT_NEAR(actual[i] / whiteOf(from, to), expected[i], 0.006) << "channel " << i;
    }
    // Exact, since the palette has only alpha 0 and 1, which each width can hold.
    if (hasAlpha(to)) {
      EXPECT_EQ(actual[3], expected[3]);
    }
  }
};

TEST_P(Conversion, KeepsColorsOrIsRefused) {
  Kind const& source = kinds()[GetParam()];
  for (std::size_t type = 0; type < kinds().size(); ++type)
    for (auto const& from : source.models)
      for (auto const& to : kinds()[type].models) {
        SCOPED_TRACE(std::string("to ") + kinds()[type].name + " order " +
                     std::to_string(from->channelOrder()) + " to " +
                     std::to_string(to->channelOrder()));
        if (source.convertsTo[type] == 'x')
          convert(*from, *to);
        else
          EXPECT_FALSE(Wanting(new MemoryRows({1, 1}, *from), *to).isValid());
      }
  // Rows must be gone after conversions and refusals alike, so this finds leaks on both ways.
  EXPECT_EQ(MemoryRows::alive(), 0);
}

INSTANTIATE_TEST_SUITE_P(From, Conversion, testing::Range(std::size_t(0), kinds().size()),
                         [](auto const& info) { return kinds()[info.param].name; });

/// `Wanting` asks the source, where that knows a conversion; clients can ask the target.
TEST(ConversionFrom, GivesWhatTheSourceGives) {
  RgbPaletteModel const colors = paletteModel();
  RgbGrayModel const gray;
  BitonalModel const bits = BitonalModel::blackWhite();
  std::pair<ColorModelInterface const*, ColorModelInterface const*> const cases[] = {
      {&gray, &bits},
      {&colors, &gray},
      {&bits, &gray},
      {&gray, &colors},
      {&bits, &colors}};
  for (auto const& [from, to] : cases) {
    auto const& source = dynamic_cast<DataModel const&>(*from);
    // New rows for each conversion, as reading uses them up.
    auto const rows = [&] { return new MemoryRows({width, 1}, source, rowOf(source)); };
    ASSERT_TRUE(to->canConvertFrom(from));
    EXPECT_EQ(testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
                  to->getModelConversionFrom(from, rows()))),
              testsupport::collectRows(std::unique_ptr<RowProviderInterface>(
                  from->getModelConversionTo(to, rows()))))
        << source.dataModelType();
  }
}

TEST(EightBitConversions, NoGrayIsSeenAndHidden) {
  // Black and white come with three alphas each, but a grey index can have only one. The others
  // have to move to neighbours, such as 1 and 2 for black, hence the tolerance of 2. Opaque
  // entries must stay exact.
  RgbColor const entries[] = {{0, 0, 0},      {0, 0, 0, 0},       {255, 255, 255, 0},
                              {0, 0, 0, 100}, {255, 255, 255, 9}, {255, 255, 255}};
  ConvertPaletteTo filter(
      new MemoryRows({6, 1}, RgbPaletteModel(6, entries), {0, 1, 2, 3, 4, 5, 0, 0}),
      Attributes::TypeRgbGray);
  auto const& model = dynamic_cast<RgbGrayModel const&>(*filter.dataModel());
  DataBuffer row(8);
  filter.getNextRow(row);
  for (int i = 0; i < 6; ++i) {
    std::uint8_t const gray = row.dataPtr()[i];
    EXPECT_EQ(model.alpha(gray), entries[i].alpha()) << i;
    EXPECT_NEAR(gray, entries[i].gray(), entries[i].alpha() == 255 ? 0 : 2) << i;
  }
}

// Models don't make these of RGB rows, clients can.
TEST(EightBitConversions, TakeRgb) {
  RgbModel const blueFirst(RgbModelAttributes::Rgba, Attributes::OrderBgr);
  auto const red = [&] {
    // Blue comes first, so this is red 255 with alpha 7. Read in the wrong order it would be blue,
    // and the grey 29 instead of 76.
    return new MemoryRows({1, 1}, blueFirst, {0, 0, 255, 7, 0, 0, 0, 0});
  };
  DataBuffer row(8);
  ConvertToGray gray(red(), Attributes::TypeRgb);
  gray.getNextRow(row);
  EXPECT_EQ(row.dataPtr()[0], 76);
  // The order given is that of the input; the rows come out with red first.
  ConvertToRgb rgb(red(), Attributes::TypeRgb, Attributes::OrderBgr);
  rgb.getNextRow(row);
  EXPECT_EQ(rgb.dataModel()->channelOrder(), Attributes::OrderRgb);
  EXPECT_EQ(
      RgbColor(row.dataPtr()[0], row.dataPtr()[1], row.dataPtr()[2], row.dataPtr()[3]),
      RgbColor(255, 0, 0, 7));
}

}  // namespace
