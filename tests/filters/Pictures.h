/*
 * Builds small pictures for the filter tests and reads results back in a form that is easy to
 * compare. rowsOf packs plain values into the layout of a model and pixelsOf unpacks them again,
 * so tests never deal with padding or bit order. Both fill their buffers with junk first, which
 * makes unwritten or wrongly read bytes visible. Span, palette and single pixel helpers cover what
 * else a filter passes on, and Dice supplies repeatable random input.
 */
#pragma once

#include <gmock/gmock.h>

#include <cstdint>
#include <cstring>
#include <memory>
#include <ostream>
#include <random>
#include <utility>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/RgbPaletteModel.h"
#include "core/pipeline/ImageFilter.h"
#include "tests/support/ByName.h"
#include "tests/support/Rows.h"

namespace filtertest {

using namespace Orvi;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using testsupport::byName;
using testsupport::MemoryRows;

using Bytes = std::vector<std::uint8_t>;
using Colors = std::vector<RgbColor>;
/// First column and length.
using Spans = std::vector<std::pair<int, int>>;

constexpr RgbColor black(0, 0, 0), white(255, 255, 255);
constexpr RgbColor red(255, 0, 0), green(0, 255, 0), blue(0, 0, 255);

/// Rows of pixels that are given without padding; bits one a byte.
template <typename Pixel>
MemoryRows* rowsOf(DataModel const& model, int width, std::vector<Pixel> const& pixels) {
  // Width must not be 0 and should divide the number of pixels, since a remainder would be
  // dropped.
  int const height = int(pixels.size()) / width;
  int const stride = DataModel::bytesPerRow(width, model.bitsPerPixel());
  // Padding holds anything.
  Bytes bytes(std::size_t(stride) * height, 0xA5);
  for (int y = 0; y < height; ++y) {
    std::uint8_t* const row = &bytes[y * stride];
    // Pixels wider than a bit are copied whole, so Pixel must have exactly the size of the model's
    // pixel. Bits must be 0 or 1, as a larger value would spill into its neighbors: pixel 10
    // clears 0x20 in byte 1 and then sets it from the value shifted by 5.
    if (model.bitsPerPixel() != DataModel::Bits1)
      std::memcpy(row, &pixels[y * width], width * sizeof(Pixel));
    else if constexpr (sizeof(Pixel) == 1)
      for (int x = 0; x < width; ++x)
        row[x / 8] = (row[x / 8] & ~(0x80 >> x % 8)) | pixels[y * width + x]
                                                           << (7 - x % 8);
  }
  // The caller owns the result and normally passes it on to a filter.
  return new MemoryRows(Size(width, height), model, bytes);
}

inline MemoryRows* grayRow(Bytes const& grays) {
  return rowsOf(RgbGrayModel(), int(grays.size()), grays);
}

inline MemoryRows* colorRow(Colors const& colors, DataModel const& model = RgbModel()) {
  return rowsOf(model, int(colors.size()), colors);
}

/// All remaining pixels without padding; bits one a byte.
template <typename Pixel = std::uint8_t>
std::vector<Pixel> pixelsOf(RowProviderInterface&& rows) {
  std::vector<Pixel> pixels;
  DataBuffer row(rows.bytesPerRow());
  while (rows.rowsRemaining() > 0) {
    // Refilled for each row, so that a pixel the filter leaves out cannot pass for one of the
    // previous row.
    std::memset(row.dataPtr(), 0x5A, row.numBytes());
    rows.getNextRow(row);
    for (int x = 0; x < rows.size().width; ++x) {
      Pixel& pixel = pixels.emplace_back();
      if (rows.dataModel()->bitsPerPixel() != DataModel::Bits1)
        std::memcpy(&pixel, row.dataPtr() + x * sizeof(Pixel), sizeof(Pixel));
      else if constexpr (sizeof(Pixel) == 1)
        pixel = row.dataPtr()[x / 8] >> (7 - x % 8) & 1;
    }
  }
  return pixels;
}

template <typename Pixel = std::uint8_t>
std::vector<Pixel> pixelsOf(RowProviderInterface& rows) {
  // The move is only a cast that selects the overload above; the object stays with the caller,
  // read to its end.
  return pixelsOf<Pixel>(std::move(rows));
}

/// Of the current row of rows or of a shape.
template <typename Source>
Spans spansOf(Source& source) {
  Spans spans;
  // The number is taken once before reading, and a span for which getNextSpan returns false is
  // skipped.
  for (int left = source.numSpans(), start, count; left > 0; --left)
    if (source.getNextSpan(start, count)) spans.emplace_back(start, count);
  return spans;
}

inline Spans spansOfNextRow(RowProviderInterface& rows) {
  DataBuffer row(rows.bytesPerRow());
  // The row must be fetched first because spans belong to the current row.
  rows.getNextRow(row);
  return spansOf(rows);
}

inline Colors paletteOf(RowProviderInterface const& rows) {
  // Throws std::bad_cast when the rows have no palette.
  auto const& model = dynamic_cast<RgbPaletteModel const&>(*rows.dataModel());
  Colors entries(model.numEntries());
  model.getEntries(0, model.numEntries(), entries.data());
  return entries;
}

template <typename Value>
ImagePixel pixelOf(DataModel::PixelType type, Value value) {
  ImagePixel pixel(type);
  pixel.set(value);
  return pixel;
}

inline ImagePixel grayPixel(std::uint8_t gray) {
  return pixelOf(DataModel::PixelGray, gray);
}

inline ImagePixel converted(ImageFilter const& filter, ImagePixel color) {
  // Works on the by-value copy, so the caller's pixel is unchanged.
  filter.convertColor(color);
  return color;
}

/// The same numbers on every system.
class Dice {
 public:
  /// Both ends included.
  int between(int least, int most) {
    // between(-6, 3) covers 10 values: the remainder 0 to 9 is added to -6. The number of values
    // must fit an int. Unlike std::uniform_int_distribution, a remainder comes out the same in
    // each standard library.
    return least + int(random_() % unsigned(most - least + 1));
  }

  Bytes bytes(int count, int most = 255) {
    Bytes values(count);
    for (auto& value : values) value = std::uint8_t(between(0, most));
    return values;
  }

 private:
  // Default seeded, so each new Dice repeats the same sequence.
  std::mt19937 random_;
};

}  // namespace filtertest
