/*
 * Turns random pixels of six sizes and expects what PlainRows reads from the same source in
 * transposed orientation.
 */
#include "core/image/tiles/TurnPixels.h"

#include <gtest/gtest.h>

#include "tests/core/image/PlainRows.h"

using namespace Orvi;
using testsupport::PlainRows;

// Blocks, what is left over at their sides, and rows shorter than any block.
TEST(TurnPixels, ExchangesRowsAndColumns) {
  for (int bits = 0; bits < 6; ++bits)
    for (Size size :
         {Size(64, 64), Size(72, 40), Size(8, 3), Size(200, 131), Size(136, 16)}) {
      auto const bitsPerPixel = static_cast<DataModel::BitsPerPixel>(bits);
      PlainRows const source = PlainRows::random(size, bitsPerPixel, 7);
      // Width and height change places: 200 x 131 becomes 131 wide and 200 high. Whole buffers are
      // compared, so bits after the last pixel of a row must agree too.
      PlainRows target({size.height, size.width}, bitsPerPixel);
      turnPixels(bitsPerPixel, source.rows.data(), source.bytesPerRow, size.height,
                 size.width, target.rows.data(), target.bytesPerRow);
      BoundingBox const all({0, 0}, {size.width - 1, size.height - 1});
      EXPECT_EQ(target.rows, source.read(all, OrientationTransposed).rows)
          << bits << ": " << size.width << " x " << size.height;
    }
}
