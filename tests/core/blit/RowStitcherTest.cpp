/*
 * Compares what row stitchers write with a plain model that places pixels one at a time. A random
 * row is filled in spans of random length from a random tile while the same pixels go into a copy
 * of that row, and afterwards both must match to the byte. A second check compares two rows filled
 * in one pass with the same rows filled singly. Increment and destination are set before the first
 * span; later spans go on where the last one ended.
 */
#include "core/blit/RowStitcher.h"

#include <gtest/gtest.h>

#include "core/blit/ColumnStitcher.h"
#include "tests/core/blit/PlainPixels.h"

using Orvi::RowStitcher;
using plain::Bytes;

namespace {

constexpr int width = 96;
constexpr int rows = 80;
constexpr int length = 200;  // of the destination, with room on both sides

void fillsARowInSpans(plain::Case const& test) {
  auto const order = static_cast<RowStitcher::Progression>(test.progression);
  bool const columns = order >= RowStitcher::TopToBottom;
  // Odd orders run backwards through the destination: with start 5 and 30 pixels left, the first
  // pixel lands at 34, the next at 33.
  bool const mirrored = order % 2 == 1;
  auto const key = test.key();
  std::unique_ptr<RowStitcher> const stitcher(
      newRowStitcher(test.bits, order, test.transparent(), &key));
  int const rowBytes = width * plain::bitCounts[test.bits] / 8;
  std::mt19937 random(1);
  Bytes tile = plain::randomRow(test.bits, width * rows, random);

  for (int round = 0; round < 300; ++round) {
    // Rows are read along tile row 0 or 1, columns down one of the 96 columns. As offset + count
    // is at most 80, both stay inside the tile.
    int const k = random() % (columns ? width : 2);
    // The largest end is 69 + 129 = 198, still inside the 200 pixels of the row.
    int const start = random() % 70;
    int left = random() % 130;
    Bytes row = plain::randomRow(test.bits, length, random);
    // Starting from the same noise shows writes outside the span and transparent pixels that were
    // not left out.
    Bytes expected = row;
    stitcher->setSourceIncrement(rowBytes, k);
    stitcher->setDestination(row.data(), start, left);
    int position = mirrored ? start + left - 1 : start;
    while (left > 0) {
      // A count of 0 can come up, so an empty span must not move the stitcher.
      int const count = std::min<int>(random() % rows, left);
      int const offset = random() % (rows - count + 1);
      stitcher->blit(tile.data(), offset, count);
      for (int j = 0; j < count; ++j, position += mirrored ? -1 : 1) {
        int const from = columns ? (offset + j) * width + k : k * width + offset + j;
        auto const value = plain::get(test.bits, tile, from);
        if (!test.transparency.leavesOut(test.bits, value))
          plain::put(test.bits, expected, position, value);
      }
      left -= count;
    }
    ASSERT_EQ(row, expected) << "round " << round;
  }
}

TEST(EveryRowStitcher, FillsARowInSpans) {
  for (plain::Case const& test : plain::allCases(4)) {
    SCOPED_TRACE(plain::nameOf(test));
    fillsARowInSpans(test);
  }
}

void fillsARowBesideIt(plain::Case const& test) {
  auto const order = static_cast<RowStitcher::Progression>(test.progression);
  auto const key = test.key();
  std::unique_ptr<RowStitcher> const made(
      newRowStitcher(test.bits, order, test.transparent(), &key));
  auto* const stitcher = dynamic_cast<Orvi::ColumnStitcher*>(made.get());
  bool const expectsOne = order >= RowStitcher::TopToBottom && !test.transparent() &&
                          test.bits != plain::Bits::Bits1;
  ASSERT_EQ(stitcher != nullptr, expectsOne);
  if (!stitcher) return;

  std::mt19937 random(2);
  Bytes tile = plain::randomRow(test.bits, width * rows, random);
  for (int side : {1, -1}) {
    Bytes both[2], alone[2];
    for (auto& row : both) row = plain::randomRow(test.bits, length, random);
    std::copy_n(both, 2, alone);
    int const column = 40;
    stitcher->setSourceIncrement(width * plain::bitCounts[test.bits] / 8, column);
    stitcher->setDestination(both[0].data(), 5, 30);
    stitcher->setAdjacentDestination(both[1].data(), side);
    // The spans of 13 and 17 pixels use up the 30 that were announced.
    stitcher->blit(tile.data(), 3, 13);
    stitcher->blit(tile.data(), 0, 17);
    for (int i = 0; i < 2; ++i) {
      // Row 1 alone is read from column 41 or 39, which is what the adjacent row must have
      // received.
      stitcher->setSourceIncrement(width * plain::bitCounts[test.bits] / 8,
                                   column + i * side);
      stitcher->setDestination(alone[i].data(), 5, 30);
      stitcher->blit(tile.data(), 3, 13);
      stitcher->blit(tile.data(), 0, 17);
      EXPECT_EQ(both[i], alone[i]) << "side " << side;
    }
  }
}

TEST(EveryRowStitcher, FillsARowBesideIt) {
  for (plain::Case const& test : plain::allCases(4)) {
    SCOPED_TRACE(plain::nameOf(test));
    fillsARowBesideIt(test);
  }
}

TEST(NewRowStitcher, KnowsNoOtherSizesAndOrders) {
  EXPECT_EQ(newRowStitcher(static_cast<plain::Bits>(6), RowStitcher::LeftToRight, false,
                           nullptr),
            nullptr);
  EXPECT_EQ(newRowStitcher(plain::Bits::Bits8, static_cast<RowStitcher::Progression>(4),
                           false, nullptr),
            nullptr);
}

}  // namespace
