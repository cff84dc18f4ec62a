/*
 * Walks the nested boxes of a JP2 file and notes where the code stream, XML and GeoTIFF data lie,
 * while the small boxes of the header are copied as raw bytes. These are interpreted later, in
 * `bands`, because that needs the number of components, which the code stream tells. Damage in a
 * palette or a component map therefore shows up there and not in `read`. A source that starts as a
 * bare code stream skips the walk.
 */
#include "formats/JPEG2000/Jp2Boxes.h"

#include <algorithm>
#include <numeric>
#include <string_view>

#include "formats/common/CodecSupport.h"

using CodecSupport::ByteCursor;
using CodecSupport::failCorrupt;
using CodecSupport::loadBig;

namespace {

constexpr std::array<std::uint8_t, 4> codeStreamStart{0xff, 0x4f, 0xff, 0x51};
constexpr int deepestNesting = 4;
constexpr std::size_t mostXmlBoxes = 16;
constexpr std::int64_t largestHeaderBox = 1 << 20;
constexpr std::size_t mostPaletteBands = 255;

std::vector<std::uint8_t> contentsOf(Jp2Source& source, Jp2Range box) {
  // Of a larger box just the first 1 MiB is taken.
  std::vector<std::uint8_t> bytes(std::min(box.size(), largestHeaderBox));
  if (!source.readAt(box.start, bytes)) failCorrupt();
  return bytes;
}

/// Calls `use(type, contents)`. A box that is cut off has what is left of it.
template <typename Use>
void forEachBox(Jp2Source& source, Jp2Range within, Use use) {
  std::array<std::uint8_t, 16> head;
  while (within.size() >= 8 && source.readAt(within.start, std::span(head).first(8))) {
    std::uint64_t length = loadBig<std::uint32_t>(head.data());
    std::uint64_t headBytes = 8;
    if (length == 1) {
      if (!source.readAt(within.start, head)) return;
      length = loadBig<std::uint64_t>(&head[8]);
      headBytes = 16;
    }
    // The stored length counts the head too, and 0 means up to the end. With 60 bytes left, a
    // length of 100 becomes 60, of which 52 are contents. Comparing unsigned values cuts huge
    // 64-bit lengths as well.
    auto const left = static_cast<std::uint64_t>(within.size());
    if (length == 0 || length > left) length = left;
    // A length of 2 to 7 would make the contents start behind their end. Past this test the
    // position moves on by at least 8 bytes, so the loop ends.
    if (length < headBytes) return;
    Jp2Range const contents{within.start + static_cast<std::int64_t>(headBytes),
                            within.start + static_cast<std::int64_t>(length)};
    // The type points into `head`, so it is valid during this call only.
    use(std::string_view(reinterpret_cast<char const*>(&head[4]), 4), contents);
    within.start = contents.end;
  }
}

void readHeader(Jp2Source& source, Jp2Range header, Jp2Boxes& boxes) {
  forEachBox(source, header, [&](std::string_view type, Jp2Range box) {
    // When one of these three boxes is repeated, the last one counts.
    if (type == "pclr") boxes.palette = contentsOf(source, box);
    if (type == "cmap") boxes.componentMap = contentsOf(source, box);
    if (type == "cdef") boxes.channelDefinitions = contentsOf(source, box);
    std::array<std::uint8_t, 8> size;
    if (type == "ihdr" && box.size() >= std::ssize(size) &&
        source.readAt(box.start, size)) {
      boxes.rows = loadBig<std::uint32_t>(size.data());
      boxes.columns = loadBig<std::uint32_t>(&size[4]);
    }
    std::array<std::uint8_t, 7> colour;
    if (type == "colr" && box.size() >= std::ssize(colour) &&
        source.readAt(box.start, colour)) {
      // Method 1 has the number of a colour space behind three bytes; others give 0.
      std::uint32_t const space = colour[0] == 1 ? loadBig<std::uint32_t>(&colour[3]) : 0;
      // Each of these boxes describes the same samples.
      if (space == Jp2Boxes::Cmyk || space == Jp2Boxes::Lab) boxes.isCmykOrLab = true;
      // The first box counts even if it gave 0. A profile followed by a box that says 12 leaves 0
      // here, but still sets `isCmykOrLab`.
      if (!boxes.colourSpace) boxes.colourSpace = space;
    }
  });
}

void walk(Jp2Source& source, Jp2Range within, int depth, Jp2Boxes& boxes) {
  forEachBox(source, within, [&](std::string_view type, Jp2Range box) {
    if (type == "jp2h") readHeader(source, box, boxes);
    // The first one that isn't empty counts.
    if (type == "jp2c" && boxes.codeStream.size() == 0) boxes.codeStream = box;
    if (type == "asoc" && depth < deepestNesting) walk(source, box, depth + 1, boxes);
    if (type == "xml " && boxes.xml.size() < mostXmlBoxes) boxes.xml.push_back(box);
    std::array<std::uint8_t, 16> uuid;
    if (type == "uuid" && boxes.geoTiff.size() == 0 && box.size() > std::ssize(uuid) &&
        source.readAt(box.start, uuid) && uuid == Jp2Boxes::geoTiffUuid)
      boxes.geoTiff = {box.start + std::ssize(uuid), box.end};
  });
}

std::vector<std::vector<std::uint8_t>> paletteColumns(std::span<std::uint8_t const> box) {
  ByteCursor cursor(box, std::endian::big);
  int const numEntries = cursor.take<std::uint16_t>();
  // The inner call runs first: it takes the number of columns, and the outer one then takes a
  // depth byte for each.
  auto const depths = cursor.take(cursor.take<std::uint8_t>());
  if (numEntries == 0) failCorrupt();
  std::vector<std::vector<std::uint8_t>> columns(depths.size());
  for (int entry = 0; entry < numEntries; ++entry)
    for (std::size_t column = 0; column < depths.size(); ++column) {
      Jp2Depth const depth(depths[column]);
      // `toByte` takes at most 31 bits, and this also keeps the shifts below within 1 to 31.
      if (depth.bits > 31) failCorrupt();
      std::uint32_t value = 0;
      for (std::uint8_t const byte : cursor.take((depth.bits + 7) / 8))
        value = value << 8 | byte;
      // The bits above the depth may be anything; a sign is extended over them.
      int const unused = 32 - depth.bits;
      // A signed 12-bit entry stored as 0x0fff becomes 0xfff00000, and shifting it back gives -1.
      // `toByte` adds 2048 and drops 4 bits, which makes 127.
      value <<= unused;
      columns[column].push_back(
          depth.toByte(depth.isSigned ? static_cast<std::int32_t>(value) >> unused
                                      : static_cast<std::int32_t>(value >> unused)));
    }
  return columns;
}

std::vector<Jp2Boxes::Band> storedBands(Jp2Boxes const& boxes, int numComponents) {
  std::vector<Jp2Boxes::Band> bands;
  bool const hasMap = !boxes.componentMap.empty();
  // A palette without a map is used for a single component only; with several, each component is a
  // band. Without a palette the map is ignored.
  if (boxes.palette.empty() || (!hasMap && numComponents > 1)) {
    for (int i = 0; i < numComponents; ++i) bands.push_back({i});
    return bands;
  }
  auto const columns = paletteColumns(boxes.palette);
  if (!hasMap) {
    for (auto const& column : columns) bands.push_back({0, column});
    return bands;
  }
  ByteCursor map(boxes.componentMap, std::endian::big);
  while (map.remaining() > 0) {
    Jp2Boxes::Band band{map.take<std::uint16_t>()};
    bool const isIndex = map.take<std::uint8_t>() != 0;
    std::size_t const column = map.take<std::uint8_t>();
    // The column has a meaning only for indices, so it isn't checked for direct samples.
    if (band.component >= numComponents || (isIndex && column >= columns.size()) ||
        bands.size() == mostPaletteBands)
      failCorrupt();
    if (isIndex) band.palette = columns[column];
    bands.push_back(std::move(band));
  }
  return bands;
}

}  // namespace

std::optional<Jp2Boxes> Jp2Boxes::read(Jp2Source& source) {
  std::array<std::uint8_t, signature.size()> start;
  if (!source.readAt(0, start)) return std::nullopt;
  Jp2Boxes boxes;
  Jp2Range const all{0, source.length()};
  if (start == signature)
    walk(source, all, 0, boxes);
  else if (std::equal(codeStreamStart.begin(), codeStreamStart.end(), start.begin()))
    boxes.codeStream = all;
  // A file with the right signature but no code stream also counts as neither.
  if (boxes.codeStream.size() == 0) return std::nullopt;
  return boxes;
}

std::vector<Jp2Boxes::Band> Jp2Boxes::bands(int numComponents) const {
  std::vector<Band> stored = storedBands(*this, numComponents);
  if (channelDefinitions.empty()) return stored;

  constexpr std::uint16_t noColour = 0xffff;
  // This is the highest value, so bands without a colour, such as opacity, are sorted behind the
  // others.
  std::vector<std::uint16_t> colours(stored.size(), noColour);
  ByteCursor definitions(channelDefinitions, std::endian::big);
  for (int count = definitions.take<std::uint16_t>(); count > 0; --count) {
    std::size_t const channel = definitions.take<std::uint16_t>();
    bool const isColour = definitions.take<std::uint16_t>() == 0;
    std::uint16_t const colour = definitions.take<std::uint16_t>();
    // Channels that don't exist are passed over, not treated as damage.
    if (isColour && channel < colours.size()) colours[channel] = colour;
  }
  std::vector<std::size_t> order(stored.size());
  std::iota(order.begin(), order.end(), 0);
  // Bands stored as blue, green, red and opacity have the keys 3, 2, 1 and 0xffff, which gives the
  // order 2, 1, 0, 3. Equal keys keep their stored order.
  std::ranges::stable_sort(order, {}, [&](std::size_t i) { return colours[i]; });
  std::vector<Band> sorted;
  for (std::size_t const i : order) sorted.push_back(std::move(stored[i]));
  return sorted;
}
