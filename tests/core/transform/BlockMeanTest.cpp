/*
 * Compares BlockMean with the mean of the input area that lies under each output pixel. meanAt()
 * adds up the input pixels weighted by share() in both directions and divides by the area of the
 * block. The test runs this over grey and RGB rows, with random content and with plain white, for
 * block lengths that are whole numbers and for others that are not.
 */
#include "core/transform/BlockMean.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "tests/support/Rows.h"

using namespace Orvi;
using testsupport::MemoryRows;

namespace {

/// How much of input pixel `i` lies under output pixel `o`.
double share(int i, int o, double ratio) {
  // With a ratio of 2.5, output pixel 0 covers 0 to 2.5, so input pixel 2 counts with min(3, 2.5)
  // - 2 = 0.5. For pixel 3 the difference is negative, and the maximum turns it into 0.
  return std::max(0.0,
                  std::min(i + 1.0, (o + 1) * ratio) - std::max(double(i), o * ratio));
}

/// A sample of the mean, from all pixels under it.
double meanAt(std::vector<std::uint8_t> const& pixels, int bytesPerRow, int bytes,
              Size const& from, Size const& to, int x, int y, int channel) {
  double const across = double(from.width) / to.width,
               down = double(from.height) / to.height;
  double sum = 0;
  // The limit by the height keeps a product that was rounded up from reading a row past the end.
  for (int row = int(y * down); row < std::min<double>(from.height, (y + 1) * down);
       ++row)
    for (int column = int(x * across);
         column < std::min<double>(from.width, (x + 1) * across); ++column)
      sum += share(column, x, across) * share(row, y, down) *
             pixels[std::size_t(row) * bytesPerRow + column * bytes + channel];
  return sum / (across * down);
}

TEST(BlockMean, IsThatOfTheGroundThatAPixelCovers) {
  // The shortest blocks, with shares and without, and the longest.
  std::pair<Size, Size> const cases[] = {{{30, 30}, {12, 12}},   {{101, 77}, {29, 30}},
                                         {{96, 96}, {24, 24}},   {{1500, 1285}, {8, 5}},
                                         {{1027, 1027}, {4, 4}}, {{9000, 12}, {36, 4}}};
  for (auto const& [from, to] : cases)
    for (bool const isGray : {true, false})
      for (bool const isWhite : {true, false}) {
        std::unique_ptr<DataModel> model(isGray ? RgbGrayModel().clone()
                                                : RgbModel().clone());
        int const bytes = isGray ? 1 : 4;
        int const bytesPerRow = MemoryRows(from, *model).bytesPerRow();
        auto pixels = testsupport::randomBytes(std::size_t(bytesPerRow) * from.height, 1);
        // White has to stay exactly white, which fails if the weights of a block add up to too
        // little. Random pixels may be off by 1.
        if (isWhite) std::ranges::fill(pixels, 255);
        auto rows =
            std::make_unique<BlockMean>(new MemoryRows(from, *model, pixels), to, *model);
        // Has to be read before the rows are moved away in the next line.
        int const meansPerRow = rows->bytesPerRow();
        auto const means = testsupport::collectRows(std::move(rows));
        // Long blocks end at whole pixels.
        double const tolerance = isWhite ? 0 : 1;
        for (int y = 0; y < to.height; ++y)
          for (int x = 0; x < to.width * bytes; ++x)
            ASSERT_NEAR(
                means[std::size_t(y) * meansPerRow + x],
                meanAt(pixels, bytesPerRow, bytes, from, to, x / bytes, y, x % bytes),
                tolerance + 1e-6)
                << from.width << " x " << from.height << " at " << x << ", " << y;
      }
}

}  // namespace
