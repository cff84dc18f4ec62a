/*
 * Swaps byte order in place and compares whole numbers. The short and long arrays end in an
 * element outside the given count, so a swap that runs too far shows.
 */
#include "formats/TIFF/TiffUtils.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstdint>

namespace {

TEST(TiffUtils, SwapsTheBytesOfEachNumber) {
  unsigned short shorts[] = {0x0102, 0x0304, 5};
  TiffUtils::swabns(shorts, 2);
  EXPECT_EQ(shorts[1], 0x0403);
  // Undoes the earlier swap for one element: 0x0201 becomes 0x0102 again.
  TiffUtils::swabn(shorts, static_cast<unsigned short>(1));
  EXPECT_EQ(shorts[0], 0x0102);
  EXPECT_EQ(shorts[2], 5);
  unsigned int longs[] = {0x01020304, 5};
  TiffUtils::swabnl(longs, 1);
  EXPECT_EQ(longs[0], 0x04030201u);
  EXPECT_EQ(longs[1], 5u);
  double number = std::bit_cast<double>(std::uint64_t(0x3FF0000000000001));
  TiffUtils::swabnd(&number, 1);
  EXPECT_EQ(std::bit_cast<std::uint64_t>(number), 0x010000000000F03Fu);
  EXPECT_EQ(TiffUtils::swab1(0x0102), 0x0201);
  EXPECT_EQ(TiffUtils::swab1l(0x01020304), 0x04030201u);
}

}  // namespace
