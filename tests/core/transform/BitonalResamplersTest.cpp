/*
 * Checks the three resamplers for bitonal input against weighted sums taken bit by bit. Drawing
 * makes the bits and hands them out as rows, resampler() picks the class that fits the change of
 * size, and shareOf() works out the same pixel from the weights of sharesOf(). The results are
 * compared exactly, so the reference has to round where the resamplers do. A last test looks at
 * the colours that are mixed when the two entries of the model are not plain black and white.
 */
#include "core/transform/BitonalResamplers.h"

#include <gtest/gtest.h>
#include <Imath/half.h>

#include <cstring>

#include "tests/core/transform/PlainKernels.h"
#include "tests/support/Rows.h"

using namespace Orvi;
using testsupport::collectRows;
using testsupport::MemoryRows;
using testsupport::sharesOf;

namespace {

/// Some rows empty, some full, the others with runs and single bits. 1 is drawn.
class Drawing {
 public:
  Drawing(Size size) : size_(size) {
    int const stride = DataModel::bytesPerRow(size.width, DataModelAttributes::Bits1);
    rows_.resize(std::size_t(stride) * size.height);
    auto const noise =
        testsupport::randomBytes(rows_.size(), size.width * 41 + size.height);
    for (std::size_t i = 0; i < rows_.size(); ++i) {
      int const y = int(i) / stride;
      int const first = int(i) % stride * 8;
      int const inside = std::clamp(size.width - first, 0, 8);
      // The shift binds before the mask. With 6 bits of the byte inside the width, 0xFF00 >> 6 has
      // the low byte 0xFC, which keeps the leftmost 6 bits and clears the padding. With 0 bits
      // inside nothing is left, with 8 everything.
      rows_[i] = (y % 5 == 0 ? 0 : y % 5 == 1 ? 0xFF : noise[i]) & 0xFF00 >> inside;
    }
  }

  // The highest bit of a byte is its leftmost pixel.
  int at(int x, int y) const {
    int const stride = DataModel::bytesPerRow(size_.width, DataModelAttributes::Bits1);
    return rows_[std::size_t(y) * stride + x / 8] >> (7 - x % 8) & 1;
  }
  // The caller owns the returned rows. `complemented` flips the bits inside the width and leaves
  // the padding at 0.
  MemoryRows* input(BitonalModel const& model, bool complemented = false) const {
    auto rows = rows_;
    int const stride = DataModel::bytesPerRow(size_.width, DataModelAttributes::Bits1);
    for (int y = 0; complemented && y < size_.height; ++y)
      for (int x = 0; x < size_.width; ++x)
        rows[std::size_t(y) * stride + x / 8] ^= 0x80 >> x % 8;
    return new MemoryRows(size_, model, rows);
  }

 private:
  Size size_;
  std::vector<std::uint8_t> rows_;
};

// The sums start at 0.5, so cutting off the fraction rounds to the nearest value. Kernels with
// negative lobes can leave the range, hence the clamp.
int clipped(float sum) { return std::clamp(int(sum), 0, 255); }

/// The share of set bits by the plain rules.
int shareOf(Drawing const& drawing, Size from, Size to, int x, int y, int type) {
  auto const columns = sharesOf(x, type, from.width, to.width);
  auto const rows = sharesOf(y, type, from.height, to.height);
  // If one side keeps its length, only the other is filtered, in a single pass of floats. Sending
  // such sizes through the general sum below would round differently and could break the exact
  // comparison.
  if (from.height == to.height) {
    float sum = 0.5f;
    for (auto const& column : columns)
      sum += (drawing.at(column.index, y) ? 255 : 0) * column.weight;
    return clipped(sum);
  }
  if (from.width == to.width) {
    float sum = 0.5f;
    for (auto const& row : rows) sum += (drawing.at(x, row.index) ? 255 : 0) * row.weight;
    return clipped(sum);
  }
  double sum = 0.5;
  for (auto const& column : columns) {
    double vertical = 0;
    for (auto const& row : rows)
      vertical += float((drawing.at(column.index, row.index) ? 255 : 0) * row.weight);
    // The vertical sum is narrowed to a half before it is weighted across. That rounding is part
    // of the expected result, as are the columns being finished first.
    sum += float(float(Imath::half(float(vertical))) * column.weight);
  }
  return clipped(float(sum));
}

RowProviderInterface* resampler(RowProviderInterface* input, Size to,
                                Resample::FilterTypes type) {
  if (input->size().height == to.height)
    return new BitonalXResampler(input, to.width, type);
  if (input->size().width == to.width)
    return new BitonalYResampler(input, to.height, type);
  return new BitonalResampler(input, to, type);
}

TEST(BitonalResamplers, SumUpTheDarkerColour) {
  for (Size const from : {Size(1, 1), Size(7, 9), Size(70, 30), Size(131, 40)})
    for (Size const to : {Size(1, 1), Size(4, 3), Size(66, 9), Size(150, 45), from,
                          Size(from.width, 11), Size(13, from.height)})
      for (int type : {Resample::Lanczos3, Resample::Mitchell, Resample::Flat}) {
        if (from == to) continue;
        Drawing const drawing(from);
        auto const resampled = [&](MemoryRows* input) {
          return collectRows(std::unique_ptr<RowProviderInterface>(
              resampler(input, to, Resample::FilterTypes(type))));
        };
        // With the default model a pixel is the share of set bits. With whiteBlack() it is 255
        // minus that share, and flipping both the bits and the two colours must give the same
        // picture again.
        auto const silent = resampled(drawing.input(BitonalModel()));
        auto const scan = resampled(drawing.input(BitonalModel::whiteBlack()));
        ASSERT_EQ(scan, resampled(drawing.input(BitonalModel::blackWhite(), true)));
        int const stride = DataModel::bytesPerRow(to.width, DataModelAttributes::Bits8);
        for (int y = 0; y < to.height; ++y)
          for (int x = 0; x < to.width; ++x) {
            int const share = shareOf(drawing, from, to, x, y, type);
            std::size_t const at = std::size_t(y) * stride + x;
            ASSERT_EQ(silent[at], share)
                << type << ": " << from.width << "x" << from.height << " to " << to.width
                << "x" << to.height << " at " << x << ", " << y;
            ASSERT_EQ(scan[at], 255 - share);
          }
      }
}

TEST(BitonalResamplers, MixTheColoursOfTheBits) {
  constexpr RgbColor red(255, 0, 0), yellow(255, 255, 0);
  struct {
    RgbColor ground, ink, eighth;
  } const cases[] = {
      {yellow, red, RgbColor(255, 223, 0)},
      {yellow.withAlpha(0), red, red.withAlpha(32)},
      // What can be seen is drawn, however light it is.
      {red.withAlpha(0), yellow, yellow.withAlpha(32)},
  };
  // Rows have 8 bytes, so the upper 32 rows are ground and the lower 32 are ink.
  std::vector<std::uint8_t> rows(8 * 64, 0);
  std::fill(rows.begin() + 8 * 32, rows.end(), 0xFF);
  for (auto const& [ground, ink, eighth] : cases) {
    RgbColor const colors[] = {ground, ink};
    auto resampler = std::make_unique<BitonalResampler>(
        new MemoryRows(Size(64, 64), BitonalModel(2, colors), rows), Size(32, 32),
        Resample::Triangle);
    ImagePixel pixel(DataModelAttributes::PixelBitonal);
    // Converts index 0 in place to the ground colour in the output's model. It has to happen
    // before the resampler is moved into collectRows.
    resampler->convertColor(pixel);
    EXPECT_EQ(pixel.as<std::uint32_t>(), std::uint32_t(ground));
    ASSERT_EQ(resampler->dataModel()->pixelType(), pixel.pixelType);
    auto const shown = collectRows(std::move(resampler));
    auto const at = [&](int y) {
      std::uint32_t color;
      // An output row has 32 pixels of 4 bytes, and byte 64 is the pixel in its middle.
      std::memcpy(&color, &shown[std::size_t(y) * 128 + 64], sizeof color);
      return color;
    };
    EXPECT_EQ(at(2), ground);
    // The middle of output row 15 lies at 31 in the input. The triangle, widened to a radius of 2,
    // weighs input rows 29 to 32 with 1/8, 3/8, 3/8 and 1/8, and only row 32 is ink. Green thus
    // falls from 255 to 223. On a clear ground the ink keeps its colour and gets an alpha of 32.
    EXPECT_EQ(at(15), eighth);
    EXPECT_EQ(at(30), ink);
  }
}

}  // namespace
