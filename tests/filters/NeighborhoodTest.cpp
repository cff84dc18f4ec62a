/*
 * Checks convolution, medians, erosion and dilation on rows of pixels against slower plain
 * computations. A literal or random picture becomes a row source through rowsOf, passes a filter
 * and comes back through pixelsOf for comparison. For matrices the reference is the same filter
 * given a ClientMatrix and a picture with repeated borders; for morphology it is plainMorphology.
 * The last test follows spans instead of pixel values through a chain of filters.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

#include "filters/clip/CircularClip.h"
#include "filters/clip/SpanFilter.h"
#include "filters/neighborhood/ConvolveMatrix.h"
#include "filters/neighborhood/ErodeDilate.h"
#include "filters/neighborhood/MatrixFilter.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using namespace InternalFilters;

/// Not exactly a ConvolveMatrix, and so asked pixel by pixel.
struct ClientMatrix : ConvolveMatrix {
  explicit ClientMatrix(ConvolveMatrix const& matrix) : ConvolveMatrix(matrix) {}
  // Keeps copies in this type; a clone made by the base class would no longer count as a client's
  // matrix.
  ClientMatrix* clone() const override { return new ClientMatrix(*this); }
};

Bytes filtered(Bytes const& grays, int width, ConvolveMatrix const& matrix) {
  return pixelsOf(MatrixFilter(rowsOf(RgbGrayModel(), width, grays), &matrix));
}

ConvolveMatrix median(int rows, int cols) {
  ConvolveMatrix matrix(ConvolveMatrix::Median);
  matrix.setMedianDimensions(rows, cols);
  return matrix;
}

/// A part of a picture, whose border pixels repeat around it.
Bytes cut(Bytes const& grays, int width, int left, int top, int newWidth, int newHeight) {
  // The number of grays must be a multiple of width. Coordinates may lie outside: with width 3,
  // columns -1 and 3 read columns 0 and 2.
  int const height = int(grays.size()) / width;
  Bytes part;
  for (int y = top; y < top + newHeight; ++y)
    for (int x = left; x < left + newWidth; ++x)
      part.push_back(
          grays[std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1)]);
  return part;
}

// Frames the picture by a full matrix size on each side, so that no kept pixel of the plain pass
// depends on what lies outside. With width 10 and 3 columns, framed rows have 16 pixels and the
// kept part starts at column 3. A failed ASSERT_EQ leaves just this helper, so the loops of the
// caller go on.
void expectSameAsByPixel(ConvolveMatrix const& matrix, int width, int height,
                         Dice& dice) {
  Bytes const grays = dice.bytes(width * height);
  int const rows = matrix.rows(), cols = matrix.cols(), wider = width + 2 * cols;
  Bytes const framed = cut(grays, width, -cols, -rows, wider, height + 2 * rows);
  Bytes const byPixel = filtered(framed, wider, ClientMatrix(matrix));
  ASSERT_EQ(filtered(grays, width, matrix),
            cut(byPixel, wider, cols, rows, width, height))
      << rows << " x " << cols << " at width " << width;
}

TEST(Matrix, NothingLiesOutsideTheImageButForMatricesOfClients) {
  Bytes const flat(9, 100);
  for (auto const id : {ConvolveMatrix::Average, ConvolveMatrix::SharpenCross})
    EXPECT_EQ(filtered(flat, 3, ConvolveMatrix(id)), flat);
  // Pixels outside count as 0 here: a corner has four of nine pixels inside, 400 / 9 = 44, and an
  // edge has six, 600 / 9 = 66.
  EXPECT_THAT(filtered(flat, 3, ClientMatrix(ConvolveMatrix(ConvolveMatrix::Average))),
              ElementsAre(44, 66, 44, 66, 100, 66, 44, 66, 44));
}

// The only weight fetches the pixel one down and one left. The middle 5 becomes 7, and at the left
// and bottom borders the nearest pixel stands in. The divisor 0 leaves the value unscaled.
TEST(Matrix, AnEvenSizeReachesDownAndLeft) {
  int const lowerLeft[] = {0, 0, 1, 0};
  EXPECT_THAT(
      filtered({1, 2, 3, 4, 5, 6, 7, 8, 9}, 3, ConvolveMatrix(2, 2, 0, lowerLeft)),
      ElementsAre(4, 4, 5, 7, 7, 8, 7, 7, 8));
  // An even number of values gives the lower of the two middle ones: the upper right window holds
  // 10, 20, 30, 40 and yields 20.
  EXPECT_THAT(filtered({10, 20, 30, 40}, 2, median(2, 2)), ElementsAre(10, 20, 30, 30));
}

TEST(Matrix, StockKernelsEqualThePlainMatrix) {
  Dice dice;
  for (int id = 0; id < ConvolveMatrix::Median; ++id)
    for (int width = 1; width <= 70; ++width)
      expectSameAsByPixel(ConvolveMatrix(ConvolveMatrix::StockFilter(id)), width,
                          1 + width % 7, dice);
}

TEST(Matrix, WeightsOfAnySizeEqualThePlainMatrix) {
  Dice dice;
  // INT_MAX / 2 is the largest limit for which 2 * most below still fits an int.
  for (int const most : {3, 14, 200, 2000, 900000, INT_MAX / 2})
    for (int width = 1; width <= 70; ++width) {
      // At every fifth width both the weights and the divisor change sign, so negative divisors
      // are covered while the quotient stays the same.
      int const rows = dice.between(1, 4), cols = dice.between(1, 6),
                sign = width % 5 ? 1 : -1;
      std::vector<int> weights(rows * cols);
      for (int& weight : weights) weight = sign * dice.between(-most / 3, most);
      expectSameAsByPixel(
          ConvolveMatrix(rows, cols, sign * dice.between(1, 2 * most), weights.data()),
          width, 5, dice);
    }
}

// Each odd pixel becomes (divisor * gray - left) / divisor. For gray 5 and divisor 3 that is 14 /
// 3 = 4 after a 1 and 15 / 3 = 5 after a 0, so a quotient just below a whole number must not be
// rounded up.
TEST(Matrix, EveryDivisorCutsOffExactly) {
  Bytes grays;
  for (int gray = 1; gray < 256; ++gray)
    grays.insert(grays.end(), {1, std::uint8_t(gray), 0, std::uint8_t(gray)});
  for (int divisor = 1; divisor < 2100; ++divisor) {
    int const weights[] = {-1, divisor};
    Bytes const out =
        filtered(grays, int(grays.size()), ConvolveMatrix(1, 2, divisor, weights));
    for (std::size_t i = 1; i < grays.size(); i += 2)
      ASSERT_EQ(out[i], grays[i] - grays[i - 1]) << divisor;
  }
}

TEST(Matrix, MediansEqualThePlainMatrix) {
  Dice dice;
  for (int width = 1; width <= 70; ++width)
    expectSameAsByPixel(median(5, 5), width, 6, dice);
  for (int rows = 1; rows <= 10; ++rows)
    for (int cols = 1; cols <= 10; ++cols)
      expectSameAsByPixel(median(rows, cols), 30, 11, dice);
  expectSameAsByPixel(median(3, 4), 600, 3, dice);
}

TEST(Matrix, WithoutASizeItIsRefused) {
  // A local object, offered to several filters in turn. That works only because a refused filter
  // does not take over its source.
  MemoryRows rows({3, 3}, RgbGrayModel());
  int const weight = 1;
  // In order: a median never given its dimensions, a stock id without a matrix, negative sides
  // whose product is nevertheless 1, and sides whose product of 2^32 does not fit an int.
  for (ConvolveMatrix const& matrix :
       {ConvolveMatrix(ConvolveMatrix::Median),
        ConvolveMatrix(ConvolveMatrix::StockFilter(26)),
        ConvolveMatrix(-1, -1, 1, &weight), median(65536, 65536)})
    EXPECT_FALSE(MatrixFilter(&rows, &matrix).isValid());
}

Bytes plainMorphology(Bytes const& bits, int width, int mask, bool erode) {
  // Bit i of the mask asks for neighbor i, clockwise from the upper left: bit 0 is (-1, -1), bit 3
  // is the right neighbor, bit 7 the left one.
  constexpr int right[] = {-1, 0, 1, 1, 1, 0, -1, -1},
                down[] = {-1, -1, -1, 0, 1, 1, 1, 0};
  int const height = int(bits.size()) / width;
  Bytes out = bits;
  for (int at = 0; at < width * height; ++at)
    for (int i = 0; i < 8; ++i) {
      // Rows beyond the top or bottom repeat the border row, whereas columns beyond the sides are
      // skipped by the test below.
      int const x = at % width + right[i],
                y = std::clamp(at / width + down[i], 0, height - 1);
      if (mask >> i & 1 && x >= 0 && x < width && bits[y * width + x] != erode)
        out[at] = !erode;
    }
  return out;
}

TEST(Morphology, WordsEqualSinglePixels) {
  Dice dice;
  for (int mask = 0; mask < 256; ++mask)
    for (int const width : {1, 1 + mask, 128})
      for (bool const erode : {false, true}) {
        Bytes bits = dice.bytes(width * (1 + mask % 5), 5);
        // Only one value in six is 0, so dilation gets few ones and erosion few zeros; otherwise
        // nearly all results would be uniform.
        for (auto& bit : bits) bit = (bit == 0) != erode;
        auto* const rows = rowsOf(BitonalModel(), width, bits);
        // Only the chosen branch runs, so the rows are read by one filter alone.
        ASSERT_EQ(erode ? pixelsOf(Erode(rows, mask)) : pixelsOf(Dilate(rows, mask)),
                  plainMorphology(bits, width, mask, erode))
            << mask << " at width " << width;
      }
}

TEST(Morphology, TheFactoryChainsStages) {
  auto const result = [](ErodeDilate::Filter filter, int iterations) {
    Bytes const bits{0, 1, 0, 0, 0, 1, 1, 1, 0, 1, 0, 0, 0, 0, 0, 0};
    std::unique_ptr<RowProviderInterface> const rows(ErodeDilate::newFilter(
        rowsOf(BitonalModel(), 16, bits), filter, 255, iterations));
    std::string text;
    for (auto const bit : pixelsOf(*rows)) text += bit ? '#' : '.';
    return text;
  };
  // No iterations, or a filter number that is unknown, must leave the picture as it was.
  EXPECT_EQ(result(ErodeDilate::Erosion, 0), ".#...###.#......");
  EXPECT_EQ(result(ErodeDilate::Filter(4), 1), ".#...###.#......");
  EXPECT_EQ(result(ErodeDilate::Erosion, 1), "......#.........");
  EXPECT_EQ(result(ErodeDilate::Dilation, 2), "############....");
  EXPECT_EQ(result(ErodeDilate::Opening, 1), ".....###........");
  // Dilation fills columns 0 to 2 and 4 to 10, then erosion takes one off each inner end. Column 0
  // stays because nothing left of the picture counts as empty.
  EXPECT_EQ(result(ErodeDilate::Closing, 1), "##...#####......");
}

TEST(Neighborhood, SpansStayWithTheirRows) {
  // Rows can be read only once, so the chain and the reference each get an equal source of their
  // own.
  auto const clipped = [] {
    auto* const filter = new SpanFilter(new MemoryRows({9, 9}, RgbGrayModel()));
    filter->appendSpanProvider(CircularClip({4, 5}, 3), {}, SpanFilter::Inside);
    return filter;
  };
  // Five rows high: the matrix needs two rows below the current one, so the source is ahead of the
  // output and its spans must be held back.
  ConvolveMatrix const matrix = median(5, 3);
  Dilate chain(new MatrixFilter(clipped(), &matrix), 255);
  std::unique_ptr<SpanFilter> const plain(clipped());
  while (plain->rowsRemaining() > 0) {
    Spans const spans = spansOfNextRow(*plain);
    EXPECT_EQ(spansOfNextRow(chain), spans);
    chain.restartSpans();
    EXPECT_EQ(spansOf(chain), spans);
  }
}

}  // namespace
}  // namespace filtertest
