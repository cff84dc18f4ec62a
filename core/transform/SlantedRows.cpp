/*
 * Reads rows of a tiled image along a slant: column x of output row r comes from image line r +
 * `offsets_[x]`, or from the fill where that line lies outside the image. The image is cut into
 * strips one tile wide, each with its own window of lines. For each strip `read` has `readLines`
 * bring the window up to the row, then `pick` or `pickBits` copies one pixel per column. The
 * windows only move forward, so rows must be asked for in ascending order.
 */
#include "core/transform/SlantedRows.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "core/blit/PixelAccess.h"

namespace Orvi {

namespace {

/// Lines that a strip reads at once.
constexpr int linesAtOnce = 64;

}  // namespace

SlantedRows::SlantedRows(TiledImage const& image, std::vector<int> offsets,
                         ImagePixel const& fill)
    : image_(image), offsets_(std::move(offsets)), fill_(fill) {
  int const width = image.size().width;
  int const edge = image.tileSize().width;
  // This is 0 for single bits; their places aren't used, as `pickBits` works out its own.
  int const bytesPerPixel =
      DataModel::bitsPerPixel(image.dataModel()->bitsPerPixel()) / 8;
  for (int x = 0; x < width; x += edge) {
    int const count = std::min(edge, width - x);
    auto const [least, most] = std::minmax_element(&offsets_[x], &offsets_[x] + count);
    strips_.push_back({x, count, *least, *most});
    // A place is the distance in bytes from the strip's topmost line. With 256 bytes per tile row,
    // 4 bytes per pixel and offsets 5, 5 and 6, the places are 0, 4 and 264.
    for (int i = 0; i < count; ++i)
      places_.push_back(std::ptrdiff_t(image.bytesPerTileRow()) *
                            (offsets_[x + i] - *least) +
                        bytesPerPixel * i);
  }
}

void SlantedRows::read(int row, unsigned char* pixels) {
  for (Strip& strip : strips_) {
    readLines(strip, row);
    switch (image_.dataModel()->bitsPerPixel()) {
      case DataModelAttributes::Bits1:
        pickBits(strip, row, pixels);
        break;
      case DataModelAttributes::Bits8:
        pick<std::uint8_t>(strip, row, pixels);
        break;
      case DataModelAttributes::Bits16:
        pick<std::uint16_t>(strip, row, pixels);
        break;
      case DataModelAttributes::Bits32:
        pick<std::uint32_t>(strip, row, pixels);
        break;
      case DataModelAttributes::Bits64:
        pick<std::uint64_t>(strip, row, pixels);
        break;
      case DataModelAttributes::Bits128:
        pick<_ORVI_DATA128>(strip, row, pixels);
        break;
    }
  }
}

void SlantedRows::readLines(Strip& strip, int row) {
  int const height = image_.size().height;
  int const first = std::clamp(row + strip.leastOffset, 0, height);
  int const end = std::clamp(row + strip.mostOffset + 1, 0, height);
  int line = strip.firstLine + strip.numLines;
  if (first == height) strip.lines = {};
  if (first == height || end <= line) return;

  std::size_t const lineBytes = image_.bytesPerTileRow();
  if (strip.lines.empty()) {
    // One row needs at most `mostOffset` - `leastOffset` + 1 lines; the rest is read ahead. With
    // offsets from 0 to 10 the window has 74 lines: they last for rows 0 to 63, then row 64 keeps
    // 10 and reads 64 more.
    auto const needed = std::int64_t(strip.mostOffset) - strip.leastOffset + linesAtOnce;
    strip.lines.resize(lineBytes * std::min<std::int64_t>(needed, height));
  }
  // Lines that are still needed move to the front; source and target may overlap, hence `memmove`.
  int const kept = std::clamp(line - first, 0, strip.numLines);
  std::memmove(strip.lines.data(),
               strip.lines.data() + lineBytes * (strip.numLines - kept),
               lineBytes * kept);
  line = std::max(line, first);
  strip.firstLine = line - kept;
  int const edge = image_.tileSize().height;
  int const last =
      std::min(height, strip.firstLine + int(strip.lines.size() / lineBytes));
  while (line < last) {
    TilePart const part{line % edge, std::min(edge - line % edge, last - line), 0,
                        int(lineBytes)};
    image_.readTiles(image_.whichTile(line, strip.firstColumn), 1, false, part,
                     strip.lines.data() + lineBytes * (line - strip.firstLine));
    line += part.lines;
  }
  strip.numLines = line - strip.firstLine;
}

template <typename Pixel>
void SlantedRows::pick(Strip const& strip, int row, unsigned char* pixels) const {
  int const height = image_.size().height;
  unsigned char* const to = pixels + sizeof(Pixel) * strip.firstColumn;
  std::ptrdiff_t const* const places = &places_[strip.firstColumn];
  auto const lineBytes = std::ptrdiff_t(image_.bytesPerTileRow());
  int const least = row + strip.leastOffset;
  // Where the whole strip lies inside the image, the table of places spares a test per column.
  if (least >= 0 && row + strip.mostOffset < height) {
    unsigned char const* const from =
        strip.lines.data() + lineBytes * (least - strip.firstLine);
    for (int x = 0; x < strip.numColumns; ++x)
      storePixel(to, x, loadPixel<Pixel>(from + places[x], 0));
    return;
  }
  auto const fill = fill_.as<Pixel>();
  int const* const offsets = &offsets_[strip.firstColumn];
  for (int x = 0; x < strip.numColumns; ++x) {
    int const line = row + offsets[x];
    bool const isInside = line >= 0 && line < height;
    storePixel(to, x,
               isInside
                   ? loadPixel<Pixel>(
                         strip.lines.data() + lineBytes * (line - strip.firstLine), x)
                   : fill);
  }
}

void SlantedRows::pickBits(Strip const& strip, int row, unsigned char* pixels) const {
  int const height = image_.size().height;
  for (int i = 0; i < strip.numColumns; ++i) {
    int const x = strip.firstColumn + i;
    int const line = row + offsets_[x];
    bool bit = fill_.value[0] != 0;
    if (line >= 0 && line < height)
      bit = strip.lines[std::size_t(image_.bytesPerTileRow()) * (line - strip.firstLine) +
                        i / 8] &
            0x80 >> i % 8;
    // The target bit is counted from the start of the row, the source bit from the start of the
    // strip, where its tile begins.
    auto const mask = static_cast<unsigned char>(0x80 >> x % 8);
    pixels[x / 8] = bit ? pixels[x / 8] | mask : pixels[x / 8] & ~mask;
  }
}

}  // namespace Orvi
