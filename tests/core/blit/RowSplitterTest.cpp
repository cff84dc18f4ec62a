#include "core/blit/RowSplitter.h"

#include <gtest/gtest.h>

#include "core/blit/ColumnSplitter.h"
#include "tests/core/blit/PlainPixels.h"

using Orvi::RowSplitter;
using plain::Bytes;

namespace {

constexpr int width = 96;  // of the destination tile
constexpr int rows = 80;
constexpr int sourceWidth = 77;

void writesPartsOfARow(plain::Case const& test) {
  auto const order = static_cast<RowSplitter::Progression>(test.progression);
  bool const columns = order >= RowSplitter::TopToBottom;
  bool const mirrored = order % 2 == 1;
  // Transparent pixels of whole bytes are mirrored within each span.
  bool const mirrorsSpan =
      mirrored && test.transparent() && test.bits != plain::Bits::Bits1;
  auto const key = test.key();
  std::unique_ptr<RowSplitter> const splitter(
      newRowSplitter(test.bits, order, test.transparent(), &key));
  std::mt19937 random(3);
  Bytes tile = plain::randomRow(test.bits, width * rows, random);

  for (int round = 0; round < 300; ++round) {
    Bytes source = plain::randomRow(test.bits, sourceWidth, random);
    Bytes expected = tile;
    int const count = random() % (sourceWidth + 1);
    int const from = random() % (sourceWidth - count + 1);
    int const to = random() % (rows - count + 1);
    int const column = random() % width;
    splitter->setSourceRow(source.data(), sourceWidth);
    splitter->setDestinationIncrement(width, column);
    splitter->copy(tile.data(), to, from, count);
    for (int i = 0; i < count; ++i) {
      int const pixel = mirrorsSpan ? from + count - 1 - i
                        : mirrored  ? sourceWidth - 1 - from - i
                                    : from + i;
      auto const value = plain::get(test.bits, source, pixel);
      int const place = columns ? (to + i) * width + column : to + i;
      plain::put(test.bits, expected, place,
                 test.transparency.drawn(test.bits, value,
                                         plain::get(test.bits, expected, place)));
    }
    ASSERT_EQ(tile, expected) << "round " << round;
  }
}

TEST(EveryRowSplitter, WritesPartsOfARow) {
  for (plain::Case const& test : plain::allCases(4)) {
    SCOPED_TRACE(plain::nameOf(test));
    writesPartsOfARow(test);
  }
}

void writesAColumnBesideIt(plain::Case const& test) {
  auto const order = static_cast<RowSplitter::Progression>(test.progression);
  auto const key = test.key();
  std::unique_ptr<RowSplitter> const made(
      newRowSplitter(test.bits, order, test.transparent(), &key));
  auto* const splitter = dynamic_cast<Orvi::ColumnSplitter*>(made.get());
  bool const expectsOne = order >= RowSplitter::TopToBottom && !test.transparent() &&
                          test.bits != plain::Bits::Bits1;
  ASSERT_EQ(splitter != nullptr, expectsOne);
  if (!splitter) return;

  std::mt19937 random(4);
  Bytes source[2];
  for (auto& row : source) row = plain::randomRow(test.bits, sourceWidth, random);
  for (int side : {1, -1}) {
    Bytes both = plain::randomRow(test.bits, width * rows, random);
    Bytes alone = both;
    int const column = 40;
    splitter->setSourceRow(source[0].data(), sourceWidth);
    splitter->setAdjacentRow(source[1].data(), side);
    splitter->setDestinationIncrement(width, column);
    splitter->copy(both.data(), 5, 3, 30);
    for (int i = 0; i < 2; ++i) {
      splitter->setSourceRow(source[i].data(), sourceWidth);
      splitter->setDestinationIncrement(width, column + i * side);
      splitter->copy(alone.data(), 5, 3, 30);
    }
    EXPECT_EQ(both, alone) << "side " << side;
  }
}

TEST(EveryRowSplitter, WritesAColumnBesideIt) {
  for (plain::Case const& test : plain::allCases(4)) {
    SCOPED_TRACE(plain::nameOf(test));
    writesAColumnBesideIt(test);
  }
}

TEST(NewRowSplitter, MirrorsInUnknownOrders) {
  std::unique_ptr<RowSplitter> const splitter(newRowSplitter(
      plain::Bits::Bits8, static_cast<RowSplitter::Progression>(7), false, nullptr));
  Bytes source{1, 2, 3}, row(3);
  splitter->setSourceRow(source.data(), 3);
  splitter->copy(row.data(), 0, 0, 3);
  EXPECT_EQ(row, (Bytes{3, 2, 1}));
}

TEST(NewRowSplitter, KnowsNoOtherSizes) {
  EXPECT_EQ(newRowSplitter(static_cast<plain::Bits>(6), RowSplitter::LeftToRight, false,
                           nullptr),
            nullptr);
}

TEST(BlendingRowSplitter, MirrorsWithinTheSpanAndKeepsAlpha) {
  Bytes source{200, 200, 200, 255, 255, 0, 0, 0};
  struct {
    bool transparent;
    RowSplitter::Progression order;
    Bytes expected;
  } const cases[] = {
      {false, RowSplitter::LeftToRight, {149, 149, 149, 7, 177, 49, 49, 7}},
      {false, RowSplitter::RightToLeft, {177, 49, 49, 7, 149, 149, 149, 7}},
      {true, RowSplitter::RightToLeft, {100, 100, 100, 7, 149, 149, 149, 7}},
  };
  for (auto const& test : cases) {
    std::unique_ptr<RowSplitter> const splitter(
        newBlendingRowSplitter(test.order, 128, test.transparent, nullptr));
    Bytes row{100, 100, 100, 7, 100, 100, 100, 7};
    splitter->setSourceRow(source.data(), 2);
    splitter->copy(row.data(), 0, 0, 2);
    EXPECT_EQ(row, test.expected);
  }
}

}  // namespace
