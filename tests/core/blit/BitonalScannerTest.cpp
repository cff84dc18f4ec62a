#include "core/blit/BitonalScanner.h"

#include <gtest/gtest.h>

#include "core/blit/OneBit.h"
#include "tests/core/blit/PlainPixels.h"

namespace {

TEST(BitonalScanner, FindsRunsForward) {
  std::unique_ptr<Orvi::BitonalScanner> const scanner(newBitonalScanner(16));
  unsigned char const row[] = {0xF0, 0x0F};
  for (int pass = 0; pass < 2; ++pass) {
    scanner->setRow(row);
    struct {
      int x, run, value;
    } const cases[] = {{0, 4, 1}, {2, 2, 1}, {4, 8, 0}, {12, 4, 1}};
    int value = 7;
    for (auto const& test : cases) {
      EXPECT_EQ(scanner->getRun(test.x, value), test.run);
      EXPECT_EQ(value, test.value);
    }
    value = 7;
    EXPECT_EQ(scanner->getRun(3, value), 0);
    EXPECT_EQ(value, 7);
  }
}

/// Long runs cross words, short ones lie within bytes. The row ends with its memory.
TEST(OneBitRuns, AreReadAsWritten) {
  std::mt19937 random(7);
  for (int round = 0; round < 500; ++round) {
    int const width = 1 + random() % 700;
    plain::Bytes row((width + 7) / 8), expected = row;
    for (int x = 0, value = 1; x < width; value = !value) {
      int const run = std::min<int>(1 + random() % (random() % 2 ? 9 : 300), width - x);
      OneBit::putRun(row.data(), value, x, run);
      for (int i = x; i < x + run; ++i)
        plain::put(plain::Bits::Bits1, expected, i, {static_cast<std::uint8_t>(value)});
      x += run;
    }
    ASSERT_EQ(row, expected);

    unsigned char const* p = row.data();
    int bit = 0;
    for (int x = 0; x < width;) {
      int value = -1;
      int const run = OneBit::getRun(p, bit, value, width - x);
      ASSERT_GT(run, 0);
      for (int i = x; i < x + run; ++i)
        ASSERT_EQ(plain::get(plain::Bits::Bits1, row, i)[0], value);
      x += run;
      if (x < width) {
        ASSERT_NE(plain::get(plain::Bits::Bits1, row, x)[0], value);
      }
    }
  }
}

}  // namespace
