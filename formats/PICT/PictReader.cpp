/*
 * Turns the copies of pixels in a PICT file into rows of an image. The constructor interprets the
 * whole file once, and afterwards the picture stays unchanged, so rows can be read in any order. A
 * single plain copy with a palette is passed on as indexes; anything else is composed in 16-bit
 * colours on white and then reduced to bytes. isValid must have answered true before the other
 * instance methods are used, since several of them rely on a first copy.
 */
#include "formats/PICT/PictReader.h"

#include <algorithm>
#include <array>
#include <limits>

#include "formats/common/CodecSupport.h"
#include "formats/PICT/PictInput.h"
#include "formats/PICT/Transfer.h"

using Pict::Blit;
using Pict::Rect;
using Pict::RGBColour;

namespace {

constexpr std::size_t maxEntries = 256;

bool beginsPicture(Pict::Input start, std::int64_t fileBytes) {
  int const size = start.read_word();
  Rect const frame = start.read_rect();
  if (size > fileBytes || frame.width() < 1 || frame.height() < 1) return false;
  // Looks ahead through a copy of the input, so read_version still starts at this byte.
  bool const hasWordOpcodes = Pict::Input(start).read_byte() == 0;
  if (hasWordOpcodes) return start.read_version() == 2;
  // The start of version 1 is short and easily met by chance, so the stated size must also match
  // the file, with or without its header.
  return start.read_version() == 1 &&
         (size == fileBytes || size == fileBytes - Pict::fileHeaderBytes);
}

/// Nothing is moved or scaled sideways.
bool isInPlace(Blit const& blit) {
  // Equal edges also mean equal widths, which lets the row methods take the destination's width
  // for the source.
  return blit.source.left == blit.destination.left &&
         blit.source.right == blit.destination.right;
}

/// The first pixel that `blit` copies into the row of coordinate `y`, or null. Of 32-bit
/// pixels it is the first component.
std::uint8_t const* sourceOf(Blit const& blit, int y) {
  Pict::pixMap const& map = blit.map;
  int const row = y - blit.destination.top;
  if (row < 0 || row >= std::min(blit.source.height(), blit.destination.height()) ||
      blit.source.width() == 0 || map.pixelSize < 8)
    return nullptr;
  std::size_t const line = blit.source.top - map.bounds.top + row;
  int const column = blit.source.left - map.bounds.left;
  // A 32-bit pixel moves on by one byte per column, because its components lie in separate
  // stretches of the row. Empty copies were sent away above, as they may have no element to point
  // to.
  return &blit.rows[line * map.rowLength() + column * (map.pixelSize == 16 ? 2 : 1)];
}

RGBColour colourOf(int red, int green, int blue) {
  return {static_cast<std::uint16_t>(red), static_cast<std::uint16_t>(green),
          static_cast<std::uint16_t>(blue)};
}

template <typename ColourAt>
void draw(Blit const& blit, std::span<RGBColour> pixels, ColourAt colourAt) {
  // The old pixel matters to modes other than a plain copy, so those get a reference to it and
  // change it in place.
  Pict::Transfer const mode(blit.mode, blit.opColour);
  if (mode.isPlainCopy())
    for (std::size_t x = 0; x < pixels.size(); ++x) pixels[x] = colourAt(x);
  else
    for (std::size_t x = 0; x < pixels.size(); ++x) mode.transfer(colourAt(x), pixels[x]);
}

void drawRow(Blit const& blit, std::uint8_t const* source, std::span<RGBColour> pixels) {
  if (blit.map.pixelSize == 32) {
    // A row holds one component after the other; the first of four is alpha.
    std::size_t const quarter = blit.map.bounds.width();
    if (blit.map.componentCount == 4) source += quarter;
    draw(blit, pixels, [=](std::size_t x) {
      return colourOf(source[x] << 8, source[quarter + x] << 8,
                      source[2 * quarter + x] << 8);
    });
  } else if (blit.map.pixelSize == 16) {
    draw(blit, pixels, [=](std::size_t x) {
      int const value = CodecSupport::loadBig<std::uint16_t>(source + 2 * x);
      // Moves each group of five bits to the top of 16: 0x7FFF gives 0xF800 three times, which
      // ends as 248 in the output.
      return colourOf((value & 0x7C00) << 1, (value & 0x3E0) << 6, (value & 0x1F) << 11);
    });
  } else if (blit.colours.empty()) {
    draw(blit, pixels, [=](std::size_t x) {
      // Repeats the byte in both halves, so 0xFF becomes full white, 0xFFFF.
      int const level = source[x] * 0x101;
      return colourOf(level, level, level);
    });
  } else {
    draw(blit, pixels, [&](std::size_t x) {
      // An index beyond the table is drawn black instead of reading past the colours.
      return source[x] < blit.colours.size() ? blit.colours[source[x]] : Pict::black;
    });
  }
}

}  // namespace

bool PictReader::isPict(Orvi::FileSpecifier const& file) {
  auto const stream = CodecSupport::openFile(file);
  std::array<std::uint8_t, 512> start;
  // Files of 1024 bytes or fewer are not recognised, since the tested start must lie wholly
  // inside.
  if (!stream || stream->size() <= Pict::fileHeaderBytes + std::ssize(start) ||
      !stream->readAt(Pict::fileHeaderBytes, start))
    return false;
  // Reading the version throws when nothing but zeros follows the frame.
  return CodecSupport::unlessThrown(
      [&] { return beginsPicture(Pict::Input(start), stream->size()); });
}

PictReader::PictReader(Orvi::FileSpecifier const& file) {
  FormatStreamIo const stream(file);
  std::int64_t const length = stream.size();
  // Returning early leaves the picture without copies, and so not valid.
  if (length < Pict::fileHeaderBytes || length > std::numeric_limits<int>::max()) return;
  std::vector<std::uint8_t> bytes(length);
  if (!stream.readAt(0, bytes)) return;
  try {
    picture_ = Pict::interpretPict(bytes);
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;  // without copies it isn't valid
  }
}

bool PictReader::isValid() const {
  // One copy that is shifted or scaled sideways makes the whole picture unsupported, even if the
  // others would do.
  return !picture_.blits.empty() && std::ranges::all_of(picture_.blits, isInPlace);
}

void PictReader::getDimensions(int& rows, int& columns) const {
  rows = picture_.frame.height();
  columns = picture_.frame.width();
}

int PictReader::bitsPerPixel() const {
  Blit const& first = picture_.blits.front();
  // Indexes can be kept just when one palette serves the whole image and no pixel is mixed with
  // what is below it. Two copies could give the same index different colours.
  bool const keepsIndexes = picture_.blits.size() == 1 && first.map.pixelSize <= 8 &&
                            first.map.componentCount <= 1 &&
                            Pict::Transfer(first.mode, first.opColour).isPlainCopy();
  return keepsIndexes ? 8 : 24;
}

std::vector<std::uint8_t> PictReader::getPalette() const {
  auto const& colours = picture_.blits.front().colours;
  std::vector<std::uint8_t> palette(
      3 * (colours.empty() ? maxEntries : std::min(colours.size(), maxEntries)));
  for (std::size_t i = 0; i < palette.size(); ++i)
    palette[i] = colours.empty() ? i / 3 : colours[i / 3][i % 3] >> 8;
  return palette;
}

void PictReader::readIndexes(int row, std::span<std::uint8_t> out) const {
  // Pixels outside the copy get index 0, whatever colour that is.
  std::ranges::fill(out, 0);
  Blit const& blit = picture_.blits.front();
  if (auto const* const source = sourceOf(blit, picture_.frame.top + row))
    std::copy_n(source, blit.destination.width(),
                &out[blit.destination.left - picture_.frame.left]);
}

void PictReader::readColours(int row, std::span<std::uint8_t> out) const {
  Rect const& frame = picture_.frame;
  std::vector<RGBColour> pixels(frame.width(), Pict::white);
  // Later copies go over earlier ones, so the order of the list decides what is seen.
  for (Blit const& blit : picture_.blits)
    if (auto const* const source = sourceOf(blit, frame.top + row))
      drawRow(blit, source,
              std::span(pixels).subspan(blit.destination.left - frame.left,
                                        blit.destination.width()));
  auto to = out.begin();
  for (RGBColour const& pixel : pixels) {
    for (int const level : pixel) *to++ = static_cast<std::uint8_t>(level >> 8);
    *to++ = 255;
  }
}

void PictReader::readRow(int row, std::span<std::uint8_t> out) const {
  // The iterator sizes its rows by the same answer, so the span fits the branch taken.
  if (bitsPerPixel() == 8)
    readIndexes(row, out);
  else
    readColours(row, out);
}
