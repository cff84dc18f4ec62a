/*
 * Delivers the rows of an ECW region as pixels of one or four bytes. beginReadingRows sets the
 * region on the view and must succeed before rows are asked for. Each getRow then goes through
 * readLine, which has the view decode up to the wanted line, and rearranges the bytes where the
 * row needs another layout.
 */
#include "formats/ECW/EcwRowIterator.h"

#include <array>

EcwRowIteratorUC::EcwRowIteratorUC(Orvi::FileSpecifier const& file, int rows, int columns,
                                   int bands)
    : ScaledRowIteratorBase(rows, columns, 8 * bands),
      view_(EcwView::open(file)),
      bands_(bands) {}

bool EcwRowIteratorUC::beginReadingRows() {
  // Cleared first, so that after a throw below readLine doesn't touch a view whose region isn't
  // set.
  isReadable_ = false;
  if (!view_) CodecSupport::failCorrupt();
  ScaledRowIteratorBase::beginReadingRows();
  auto const outcome =
      view_->set(bands_, startColumn_, startRow_, endColumn_, endRow_, output());
  if (outcome == EcwView::Outcome::CutOff) CodecSupport::failCorrupt();
  if (outcome == EcwView::Outcome::Refused) refuseRegion();
  isReadable_ = true;
  linesDecoded_ = 0;
  return true;
}

template <typename Read>
std::span<std::uint8_t> EcwRowIteratorUC::readLine(Orvi::DataBuffer* row, Read read) {
  Line const line = nextLine(row);
  // After a failure nobody knows at which line the library stands.
  for (; isReadable_ && linesDecoded_ <= line.number; ++linesDecoded_)
    isReadable_ = read(*view_, line.pixels.data());
  if (!isReadable_) failAt(line);
  return line.pixels;
}

void EcwRowIteratorUC_8_8::getRow(Orvi::DataBuffer* row) {
  readLine(row, [](EcwView& view, std::uint8_t* pixels) {
    return view.readBands({&pixels, 1});
  });
}

void EcwRowIteratorUC_24_32::getRow(Orvi::DataBuffer* row) {
  auto const pixels =
      readLine(row, [](EcwView& view, std::uint8_t* rgb) { return view.readRgb(rgb); });
  // Backwards: the four-byte pixels overwrite the three-byte ones in place.
  for (std::size_t x = pixels.size() / 4; x-- > 0;) {
    // Within a pixel the highest byte goes first too: for x = 1, byte 5 must reach 6 before byte 4
    // overwrites it.
    pixels[4 * x + 3] = 255;
    pixels[4 * x + 2] = pixels[3 * x + 2];
    pixels[4 * x + 1] = pixels[3 * x + 1];
    pixels[4 * x] = pixels[3 * x];
  }
}

// The library's own lines of four bytes have an alpha of 0, whatever the fourth band
// says.
void EcwRowIteratorUC_32_32::getRow(Orvi::DataBuffer* row) {
  std::size_t const width = output().width;
  // One line for each band, end to end; they are interleaved below.
  bandLines_.resize(4 * width);
  std::array<std::uint8_t*, 4> lines;
  for (std::size_t band = 0; band < 4; ++band)
    lines[band] = bandLines_.data() + band * width;
  auto const pixels =
      readLine(row, [&](EcwView& view, std::uint8_t*) { return view.readBands(lines); });
  for (std::size_t x = 0; x < width; ++x)
    for (std::size_t band = 0; band < 4; ++band) pixels[4 * x + band] = lines[band][x];
}
