#include "core/blit/PixelCopier.h"

#include <gtest/gtest.h>

#include "core/blit/PixelBlits.h"
#include "core/blit/PixelColumnCopier.h"
#include "tests/core/blit/PlainPixels.h"

using Orvi::PixelCopier;
using Orvi::RowStitcher;
using plain::Bytes;

namespace {

constexpr int length = 300;

void copiesAndFillsRuns(plain::Case const& test) {
  auto const key = test.key();
  std::unique_ptr<PixelCopier> const copier(
      newPixelCopier(test.bits, test.transparent(), &key));
  std::mt19937 random(5);
  for (int round = 0; round < 2000; ++round) {
    Bytes source = plain::randomRow(test.bits, length, random);
    Bytes row = plain::randomRow(test.bits, length, random);
    Bytes expected = row;
    int const count = random() % 200;
    int const from = random() % (length - count);
    int const to = random() % (length - count);
    bool const fill = random() % 4 == 0;
    auto value = plain::get(test.bits, source, from);
    if (fill) {
      Orvi::ImagePixel pixel(Orvi::DataModelAttributes::PixelData8);
      std::copy(value.begin(), value.end(), pixel.value);
      copier->draw(row.data(), to, pixel, count);
    } else {
      copier->copy(row.data(), to, source.data(), from, count);
    }
    for (int i = 0; i < count; ++i) {
      if (!fill) value = plain::get(test.bits, source, from + i);
      auto const below = plain::get(test.bits, expected, to + i);
      plain::put(test.bits, expected, to + i,
                 fill ? value : test.transparency.drawn(test.bits, value, below));
    }
    ASSERT_EQ(row, expected) << "round " << round;
  }
}

TEST(EveryPixelCopier, CopiesAndFillsRuns) {
  for (plain::Case const& test : plain::allCases(1)) {
    SCOPED_TRACE(plain::nameOf(test));
    copiesAndFillsRuns(test);
  }
}

TEST(TransparentPixelCopier, LaysEveryAlphaOverOpaquePixels) {
  plain::Transparency const alpha{plain::Transparency::Alpha};
  auto const key = alpha.key(plain::Bits::Bits32);
  std::unique_ptr<PixelCopier> const copier(
      newPixelCopier(plain::Bits::Bits32, true, &key));
  for (int value = 0; value < 256; ++value) {
    Bytes source, row, expected(1024);
    for (int i = 0; i < 256; ++i) {
      source.insert(source.end(), {std::uint8_t(value), 255, 0, std::uint8_t(i)});
      row.insert(row.end(), {std::uint8_t(255 - value), 0, std::uint8_t(value), 255});
      plain::put(
          plain::Bits::Bits32, expected, i,
          alpha.drawn(plain::Bits::Bits32, plain::get(plain::Bits::Bits32, source, i),
                      plain::get(plain::Bits::Bits32, row, i)));
    }
    copier->copy(row.data(), 0, source.data(), 0, 256);
    ASSERT_EQ(row, expected) << value;
  }
}

TEST(TransparentPixelCopier, ReadsItsKeyByType) {
  using Attributes = Orvi::DataModelAttributes;
  struct {
    char const* name;
    Attributes::BitsPerPixel bits;
    Attributes::PixelType keyType;
    Bytes expected;  // of 5 5 5 0, 5 5 5 5 over ones
  } const cases[] = {
      {"PlainData",
       Attributes::Bits32,
       Attributes::PixelData32,
       {5, 5, 5, 0, 1, 1, 1, 1}},
      {"RgbAlpha", Attributes::Bits32, Attributes::PixelRgb, {1, 1, 1, 1, 3, 3, 3, 10}},
      {"BgrValue", Attributes::Bits32, Attributes::PixelBgr, {5, 5, 5, 0, 1, 1, 1, 1}},
      {"GreyValue", Attributes::Bits8, Attributes::PixelGray, {1, 1, 1, 0, 1, 1, 1, 1}},
      {"RgbIsNo8Bit", Attributes::Bits8, Attributes::PixelRgb, {5, 5, 5, 1, 5, 5, 5, 5}},
  };
  for (auto const& test : cases) {
    Orvi::ImagePixel key(test.keyType);
    for (auto& byte : key.value) byte = 5;
    std::unique_ptr<PixelCopier> const copier(
        PixelCopier::construct(test.bits, true, &key));
    Bytes source{5, 5, 5, 0, 5, 5, 5, 5};
    Bytes row(8, 1);
    copier->copy(row.data(), 0, source.data(), 0, 64 / plain::bitCounts[test.bits]);
    EXPECT_EQ(row, test.expected) << test.name;
  }
}

TEST(PixelBlender, MixesColoursAndKeepsAlpha) {
  struct {
    char const* name;
    int blend;
    bool transparent;
    Bytes source, expected;
  } const cases[] = {
      {"Half", 128, false, {200, 255, 0, 9}, {149, 177, 49, 7}},
      {"BelowNothing", -5, false, {200, 255, 0, 9}, {100, 100, 100, 7}},
      {"AboveAll", 300, false, {200, 255, 0, 9}, {200, 255, 0, 7}},
      {"InvisibleCounts", 300, false, {200, 255, 0, 0}, {200, 255, 0, 7}},
      {"InvisibleIsLeftOut", 300, true, {200, 255, 0, 0}, {100, 100, 100, 7}},
      {"OpaqueIsMixed", 128, true, {200, 255, 0, 255}, {149, 177, 49, 7}},
      {"SoftIsMixedByItsAlpha", 128, true, {200, 255, 0, 128}, {125, 139, 74, 7}},
  };
  for (auto const& test : cases) {
    std::unique_ptr<PixelCopier> const blender(
        newPixelBlender(test.blend, test.transparent, nullptr));
    Bytes source = test.source;
    Bytes row{100, 100, 100, 7};
    blender->copy(row.data(), 0, source.data(), 0, 1);
    EXPECT_EQ(row, test.expected) << test.name;
  }
}

TEST(PixelColumnCopier, WritesDownAColumn) {
  std::mt19937 random(6);
  for (auto const& test : plain::allCases(2)) {
    if (test.transparent()) continue;
    bool const mirrored = test.progression == 1;
    std::unique_ptr<Orvi::PixelColumnCopier> const copier(newPixelColumnCopier(
        test.bits, mirrored ? RowStitcher::BottomToTop : RowStitcher::TopToBottom));
    int const width = 24, column = 13, from = 3, to = 2, count = 15;
    Bytes source = plain::randomRow(test.bits, 20, random);
    Bytes tile = plain::randomRow(test.bits, width * 20, random);
    Bytes expected = tile;
    copier->setDestinationIncrement(width, column);
    copier->copy(tile.data(), to, source.data(), from, count);
    for (int i = 0; i < count; ++i)
      plain::put(
          test.bits, expected, (to + i) * width + column,
          plain::get(test.bits, source, mirrored ? from + count - 1 - i : from + i));
    EXPECT_EQ(tile, expected) << plain::nameOf(test);
  }
}

TEST(PixelFunctions, CopyAndFillTheirSize) {
  Bytes source(32);
  for (int i = 0; i < 32; ++i) source[i] = i + 1;
  struct {
    void (*copy)(void*, void const*, int);
    int bytes;
  } const copies[] = {{pixelCopy8, 3},   {pixelCopy16, 6},   {pixelCopy32, 12},
                      {pixelCopy64, 24}, {pixelCopy128, 48}, {memoryCopy, 3}};
  source.resize(48, 77);
  for (auto const& test : copies) {
    Bytes row(49), expected(49);
    std::copy_n(source.begin(), test.bytes, expected.begin());
    test.copy(row.data(), source.data(), 3);
    EXPECT_EQ(row, expected);
    test.copy(row.data(), row.data() + 20, -1);
    EXPECT_EQ(row, expected);
  }

  Bytes row(17);
  pixelDraw8(row.data(), 0x1FF, 2);
  EXPECT_EQ(row[1], 0xFF);
  EXPECT_EQ(row[2], 0);
  pixelDraw16(row.data(), 0x10203, 2);
  EXPECT_EQ((Bytes{row.begin(), row.begin() + 5}), (Bytes{3, 2, 3, 2, 0}));
  pixelDraw128(row.data(), 1, 2, 1);
  EXPECT_EQ(row, (Bytes{1, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0}));
}

}  // namespace
