/*
 * Reads the headers of a JPEG 2000 code stream and makes each tile look like a code stream of its
 * own with a single tile. The constructor reads the main header, `findTiles` then lists where the
 * parts of each tile lie, and `tile` joins a changed copy of the main header with the markers of
 * that tile. `countSamples` changes the header and the size of a pixel, so it has to come before
 * tiles or areas are asked for. Damage in the main header throws at once, while damage among the
 * tile parts matters only to the tiles that it leaves incomplete.
 */
#include "formats/JPEG2000/Jp2CodeStream.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>

#include "formats/common/CodecSupport.h"

using CodecSupport::ByteCursor;
using CodecSupport::failCorrupt;

namespace {

enum Marker : std::uint16_t {
  StartOfCodeStream = 0xff4f,
  Capabilities = 0xff50,
  ImageAndTileSize = 0xff51,
  CodingStyle = 0xff52,
  CodingOfComponent = 0xff53,
  Quantization = 0xff5c,
  QuantizationOfComponent = 0xff5d,
  RegionOfInterest = 0xff5e,
  ProgressionChange = 0xff5f,
  PacketHeadersOfAll = 0xff60,
  PacketHeadersOfTile = 0xff61,
  StartOfTile = 0xff90,
  StartOfData = 0xff93,
  EndOfCodeStream = 0xffd9,
};

// These segments are copied for the decoder. Others, such as tables of tile lengths, are skipped:
// they would no longer hold once the parts of a tile are joined.
constexpr Marker neededMarkers[] = {Capabilities,
                                    CodingStyle,
                                    CodingOfComponent,
                                    Quantization,
                                    QuantizationOfComponent,
                                    RegionOfInterest,
                                    ProgressionChange};

// Marker 2, segment length 2, tile number 2, length of the part 4, number of the part 1, count of
// parts 1.
constexpr int tilePartBytes = 12;
/// Of the corners of the image and its first tile, from the start of the code stream.
constexpr int cornersOffset = 8;
/// A byte each for the depth and the distances of samples.
constexpr int componentsOffset = 42;
constexpr int mostTiles = 65535;
/// The numbers of parts have a byte.
constexpr std::size_t mostTileParts = 255;
/// Of the header, which is copied for each tile.
constexpr std::int64_t mostCopiedBytes = 250'000'000;
constexpr int mostComponents = 16384;

// Rounds up for values from 0 on: 7 by 2 is 8 / 2 = 4.
std::int64_t divideUp(std::int64_t value, std::int64_t by) {
  return (value + by - 1) / by;
}

// The type can't be deduced from the value, so callers have to name the width that is written.
template <typename T>
void append(std::vector<std::uint8_t>& bytes, std::type_identity_t<T> value) {
  bytes.resize(bytes.size() + sizeof(T));
  CodecSupport::storeBig<T>(&bytes[bytes.size() - sizeof(T)], value);
}

void appendBytes(std::vector<std::uint8_t>& bytes, std::span<std::uint8_t const> more) {
  bytes.insert(bytes.end(), more.begin(), more.end());
}

void appendPacketHeaders(std::vector<std::uint8_t>& markers,
                         std::span<std::uint8_t const> headers) {
  // The 16-bit length counts itself and the index byte. 70000 bytes of headers become segments
  // with 65532 and 4468 of them.
  constexpr std::size_t mostBytes = 0xffff - 3;
  for (int index = 0; !headers.empty(); ++index) {
    // The index has one byte, so 256 segments are the most.
    if (index > 0xff) throw Jp2Damage();
    std::size_t const count = std::min(headers.size(), mostBytes);
    append<std::uint16_t>(markers, PacketHeadersOfTile);
    append<std::uint16_t>(markers, count + 3);
    append<std::uint8_t>(markers, index);
    appendBytes(markers, headers.first(count));
    headers = headers.subspan(count);
  }
}

}  // namespace

// Samples lie at multiples of the step, and both edges round up. With step 2, the area from 5 to
// 11 becomes 3 to 6, for the samples at 6, 8 and 10. Areas that adjoin still do so afterwards,
// without a gap or a shared sample.
Jp2Rect Jp2Rect::sampled(std::int64_t stepX, std::int64_t stepY) const {
  return {divideUp(left, stepX), divideUp(top, stepY), divideUp(right, stepX),
          divideUp(bottom, stepY)};
}

Jp2Rect Jp2Rect::reduced(int reduction) const {
  return sampled(std::int64_t{1} << reduction, std::int64_t{1} << reduction);
}

// Areas that don't meet give edges in the wrong order, so test the result with `isEmpty` before
// using its size.
Jp2Rect Jp2Rect::within(Jp2Rect const& other) const {
  return {std::max(left, other.left), std::max(top, other.top),
          std::min(right, other.right), std::min(bottom, other.bottom)};
}

Jp2CodeStream::Jp2CodeStream(Jp2Source& source, Jp2Range range)
    : source_(source), range_(range) {
  if (wordAt(range.start) != StartOfCodeStream ||
      wordAt(range.start + 2) != ImageAndTileSize)
    failCorrupt();
  // The 4 are the two markers; the length at offset 4 counts itself. The size must be read before
  // the other markers, as `noteCoding` depends on the number of components.
  header_ = bytesAt(range.start, 4 + wordAt(range.start + 4));
  readSize(header_);
  firstTilePart_ = readMarkers(range.start + std::ssize(header_), StartOfTile, header_,
                               PacketHeadersOfAll, packetHeaders_);
  // No layers means that there was no usable coding style. The header is copied for each tile: one
  // of 10000 bytes allows 25000 tiles.
  if (coding_.layers == 0 || std::ssize(header_) * numTiles_ > mostCopiedBytes)
    failCorrupt();
}

std::vector<std::uint8_t> Jp2CodeStream::bytesAt(std::int64_t position,
                                                 std::int64_t count) const {
  // Subtracting avoids an overflow of `position + count`, and a position behind the end fails as
  // well. The test comes before the allocation, so a false length can't ask for more memory than
  // the range has bytes.
  if (count < 0 || count > range_.end - position) failCorrupt();
  std::vector<std::uint8_t> bytes(count);
  if (!source_.readAt(position, bytes)) failCorrupt();
  return bytes;
}

std::uint16_t Jp2CodeStream::wordAt(std::int64_t position) const {
  return CodecSupport::loadBig<std::uint16_t>(bytesAt(position, 2).data());
}

void Jp2CodeStream::readSize(std::span<std::uint8_t const> segment) {
  ByteCursor cursor(segment, std::endian::big);
  cursor.seek(cornersOffset);
  // The right and bottom edges are stored before the left and top ones. For the tile the first two
  // are a width and a height, which become edges below.
  for (std::int64_t* field :
       {&grid_.right, &grid_.bottom, &grid_.left, &grid_.top, &firstTile_.right,
        &firstTile_.bottom, &firstTile_.left, &firstTile_.top})
    *field = cursor.take<std::uint32_t>();
  firstTile_.right += firstTile_.left;
  firstTile_.bottom += firstTile_.top;
  // The first tile must reach into the image and start no further right or down than it does, so
  // that `tileAt` doesn't get negative distances. A tile without width or height is empty and
  // fails here, before the divisions.
  if (firstTile_.within(grid_).isEmpty() || firstTile_.left > grid_.left ||
      firstTile_.top > grid_.top || grid_.width() > mostColumns ||
      std::max(grid_.right, grid_.bottom) > std::numeric_limits<int>::max())
    failCorrupt();
  // An image 1000 wide with tiles of 256 from 0 on has 1255 / 256 = 4 tiles across, the last one
  // narrower.
  std::int64_t const across = divideUp(grid_.right - firstTile_.left, firstTile_.width());
  numTiles_ = CodecSupport::checkedSize(
      {across, divideUp(grid_.bottom - firstTile_.top, firstTile_.height())});
  tilesAcross_ = static_cast<int>(across);

  int const count = cursor.take<std::uint16_t>();
  if (numTiles_ > mostTiles || count < 1 || count > mostComponents) failCorrupt();
  for (int i = 0; i < count; ++i) {
    Component const component{Jp2Depth(cursor.take<std::uint8_t>()),
                              cursor.take<std::uint8_t>(), cursor.take<std::uint8_t>()};
    // Steps are divisors later, and `Jp2Depth::toByte` takes at most 31 bits.
    if (component.depth.bits > 31 || component.stepX == 0 || component.stepY == 0)
      failCorrupt();
    components_.push_back(component);
  }
  // Bytes left over mean that the segment length and the number of components disagree.
  if (cursor.remaining() > 0) failCorrupt();
}

// Goes from segment to segment and returns the position of the marker `last` itself, not the one
// behind it. If `last` doesn't come, reading runs into the end of the range and throws. `kept`
// gets whole segments, `packetHeaders` just the joined contents.
std::int64_t Jp2CodeStream::readMarkers(std::int64_t position, std::uint16_t last,
                                        std::vector<std::uint8_t>& kept,
                                        std::uint16_t packed,
                                        std::vector<std::uint8_t>& packetHeaders) {
  // Their order is that of the number which they begin with.
  std::map<std::uint8_t, std::vector<std::uint8_t>> packedParts;
  for (std::uint16_t marker; (marker = wordAt(position)) != last;) {
    if (marker < 0xff30) failCorrupt();
    // The standard sets these aside for markers without contents.
    int const length = marker < 0xff40 ? 0 : wordAt(position + 2);
    if (std::ranges::count(neededMarkers, marker) > 0) {
      if (length < 2) failCorrupt();
      auto const segment = bytesAt(position, 2 + length);
      // Without the marker and the length, 2 bytes each.
      if (marker == CodingStyle || marker == CodingOfComponent)
        noteCoding(marker, std::span(segment).subspan(4));
      appendBytes(kept, segment);
    } else if (marker == packed) {
      // The index is at offset 4 and the headers follow it. A length below 3 gives a negative
      // count, which `bytesAt` refuses.
      appendBytes(packedParts[bytesAt(position + 4, 1)[0]],
                  bytesAt(position + 5, length - 3));
    }
    // The length counts itself but not the marker, so this moves on by at least 2.
    position += 2 + length;
  }
  for (auto const& [number, part] : packedParts) appendBytes(packetHeaders, part);
  return position;
}

// Gathers the extremes of the main header and all tile headers read so far: most layers, fewest
// and most levels, smallest blocks and precincts. `isAffordable` thus reckons with the costliest
// coding found in the stream, not with that of one tile.
void Jp2CodeStream::noteCoding(std::uint16_t marker,
                               std::span<std::uint8_t const> contents) {
  ByteCursor cursor(contents, std::endian::big);
  // The number of the component has two bytes when there are more than 256.
  if (marker == CodingOfComponent) cursor.skip(components_.size() > 256 ? 2 : 1);
  bool const hasPrecincts = (cursor.take<std::uint8_t>() & 1) != 0;
  if (marker == CodingStyle) {
    cursor.skip(1);  // the order of packets
    coding_.layers = std::max<int>(coding_.layers, cursor.take<std::uint16_t>());
    // The transform mixes the first three components, so it is ignored when there are fewer.
    if (cursor.take<std::uint8_t>() != 0 && components_.size() >= 3)
      coding_.hasTransform = true;
  }
  int const levels = cursor.take<std::uint8_t>();
  // Levels serve as indices of `precinct` below.
  if (levels >= mostResolutions) failCorrupt();
  coding_.fewestLevels = std::min(coding_.fewestLevels, levels);
  coding_.mostLevels = std::max(coding_.mostLevels, levels);
  auto const lower = [](Exponents& sides, int x, int y) {
    sides = {std::min(sides.x, x), std::min(sides.y, y)};
  };
  // Exponents for the width and height, the block style, and the wavelet. Stored exponents are 2
  // too low: 4 stands for 6, a side of 64.
  auto const block = cursor.take(4);
  if ((block[2] & 0x40) != 0) coding_.isHighThroughput = true;
  lower(coding_.block, block[0] + 2, block[1] + 2);
  // The lowest resolution is stored first, so the reduction counts down. A byte 0x87 has x in its
  // low half: 2^7 = 128 wide and 2^8 = 256 high.
  for (int reduction = levels; hasPrecincts && reduction >= 0; --reduction) {
    int const sides = cursor.take<std::uint8_t>();
    lower(coding_.precinct[reduction], sides & 15, sides >> 4);
  }
}

// Divides out the steps that all components share. If all have 2 by 2, they become 1 by 1 and a
// pixel spans 2 by 2 grid units; steps of 1, 2 and 2 stay. Call it once at most: a second call
// would find nothing to share and set the pixel size back to 1.
void Jp2CodeStream::countSamples(std::int64_t columns, std::int64_t rows) {
  int stepX = 0, stepY = 0;
  for (Component const& component : components_) {
    stepX = std::gcd(stepX, component.stepX);
    stepY = std::gcd(stepY, component.stepY);
  }
  Jp2Rect const samples = grid_.sampled(stepX, stepY);
  // If the header promises more pixels than this would leave, all steps stay as they are. A size
  // of 0 passes the test.
  if (samples.width() < columns || samples.height() < rows) return;
  // Nobody knows which samples an image has that is smaller, where they differ.
  int const leastX = std::ranges::min(components_, {}, &Component::stepX).stepX;
  int const leastY = std::ranges::min(components_, {}, &Component::stepY).stepY;
  // Steps of 2 and 3 share 1, but no component has a sample at each pixel. That is accepted only
  // if the image is no larger than the header says.
  if ((leastX > stepX && samples.width() > columns) ||
      (leastY > stepY && samples.height() > rows))
    failCorrupt();
  pixelX_ = stepX;
  pixelY_ = stepY;
  // The stored header is changed along with `components_`, since `tile` copies it. The depth in
  // `field[0]` stays.
  std::uint8_t* field = &header_[componentsOffset];
  for (Component& component : components_) {
    field[1] = component.stepX /= stepX;
    field[2] = component.stepY /= stepY;
    field += 3;
  }
}

void Jp2CodeStream::findTiles() {
  tiles_.resize(numTiles_);
  try {
    std::int64_t position = firstTilePart_;
    // Each part tells where the next one starts. The loop ends at another marker, at the end of
    // the range or with an exception, and the tiles found until then stay listed.
    while (position < range_.end && wordAt(position) == StartOfTile)
      position = readTilePart(position);
    // A stream may stop right behind a part without an end marker; `tile` takes that into account.
    endsBehindTilePart_ = position == range_.end;
    hasEnd_ = !endsBehindTilePart_ && wordAt(position) == EndOfCodeStream;
  } catch (Orvi::ORVIException* damage) {
    // It is reported to those who ask for a tile behind it.
    delete damage;
  }
  // The parts have taken their shares, so the memory can go.
  packetHeaders_ = {};
}

// Lists one part and returns where the next one starts. Parts have to be read in the order of the
// stream, since packet headers from the main header are handed out in that order.
std::int64_t Jp2CodeStream::readTilePart(std::int64_t position) {
  auto const fields = bytesAt(position + 4, tilePartBytes - 4);
  ByteCursor cursor(fields, std::endian::big);
  int const number = cursor.take<std::uint16_t>();
  std::int64_t const length = cursor.take<std::uint32_t>();
  cursor.skip(1);  // parts are stored in their order
  std::size_t const announced = cursor.take<std::uint8_t>();
  if (number >= numTiles_ || tiles_[number].data.size() == mostTileParts) failCorrupt();
  // The last one need not know its length.
  std::int64_t const end = length == 0 ? range_.end - 2 : position + length;

  // A third part that still announces 2 raises the count to max(2, 2 + 1) = 3; a part that
  // announces 0 leaves it alone.
  StoredTile& tile = tiles_[number];
  // Some writers announce one part too few.
  if (announced != 0) tile.partsAnnounced = std::max(announced, tile.data.size() + 1);
  // A part of exactly 12 bytes ends with its own head and has no markers to read. Otherwise 2
  // steps over the marker that starts the data.
  std::int64_t const start =
      length == tilePartBytes
          ? end
          : readMarkers(position + tilePartBytes, StartOfData, tile.markers,
                        PacketHeadersOfTile, tile.packetHeaders) +
                2;
  // This also ensures that the next position lies behind this one, so `findTiles` can't go round
  // in circles.
  if (start > end || end > range_.end) failCorrupt();
  // Packet headers in the main header have a 4-byte length for each tile part.
  // `packetHeadersTaken_` remembers where the next part's share begins.
  if (!packetHeaders_.empty()) {
    ByteCursor headers(packetHeaders_, std::endian::big);
    headers.seek(packetHeadersTaken_);
    appendBytes(tile.packetHeaders, headers.take(headers.take<std::uint32_t>()));
    packetHeadersTaken_ = headers.position();
  }
  // This comes last, so a part that failed above isn't counted and its tile doesn't pass for
  // complete by its number of parts.
  tile.data.push_back({start, end});
  return end;
}

// Pixels are scaled to the grid first. With 4 tiles of 256 by 256 across, starting at 0, and
// pixels of one unit, 300, 600 is in row 2 and column 1: tile 2 * 4 + 1 = 9. The position must be
// inside the image.
int Jp2CodeStream::tileAt(std::int64_t x, std::int64_t y) const {
  return static_cast<int>((y * pixelY_ - firstTile_.top) / firstTile_.height() *
                              tilesAcross_ +
                          (x * pixelX_ - firstTile_.left) / firstTile_.width());
}

// The way back from `tileAt`: tile 9 of that example starts at 256, 512. Tiles at the edges are
// cut to the image, and the result is in pixels.
Jp2Rect Jp2CodeStream::areaOf(int tile) const {
  std::int64_t const x = tile % tilesAcross_ * firstTile_.width();
  std::int64_t const y = tile / tilesAcross_ * firstTile_.height();
  return grid_
      .within({firstTile_.left + x, firstTile_.top + y, firstTile_.right + x,
               firstTile_.bottom + y})
      .sampled(pixelX_, pixelY_);
}

bool Jp2CodeStream::isAffordable(Jp2Rect const& area, std::int64_t bytes) const {
  // OpenJPEG takes some hundred bytes for each code block and precinct of a tile, and
  // visits every packet. A blank tile of a thousand million samples passes.
  constexpr double freeRecords = 1 << 19, freePackets = 1 << 18;
  // Of a tile that can't be decoded in strips it also holds every sample at once.
  constexpr double freeSamples = 1 << 28;
  // These are floating-point numbers so that large products can't overflow.
  double records = 0, precincts = 0;
  for (int reduction = 0; reduction <= coding_.mostLevels; ++reduction) {
    Jp2Rect const level = area.reduced(reduction);
    // An estimate of the cells with sides 2^x and 2^y that a level has: a width of 1000 with x = 6
    // gives 15 + 1 = 16.
    auto const cells = [&](int x, int y) {
      return (std::floor(std::ldexp(level.width(), -x)) + 1) *
             (std::floor(std::ldexp(level.height(), -y)) + 1);
    };
    auto const [x, y] = coding_.precinct[reduction];
    precincts += cells(x, y);
    // A precinct spans half its side in each subband, and a code block can't be larger than that.
    records += cells(std::min(coding_.block.x, x - 1), std::min(coding_.block.y, y - 1));
  }
  auto const count = static_cast<double>(components_.size());
  double const samples =
      coding_.isHighThroughput ? count * area.width() * area.height() : 0;
  // `tiles` is how many are held at once, `freeTiles` how many times the free allowance is
  // granted, and `paid` the stored bytes that add to it: 4 million bytes allow a million records
  // more. The tile is measured against its own bytes, then a whole row of such tiles against the
  // range, with the allowance of 8.
  auto const fits = [&](double tiles, double freeTiles, double paid) {
    return tiles * (records + 3 * precincts) * count <=
               freeTiles * freeRecords + paid / 4 &&
           tiles * samples <= freeTiles * freeSamples + paid * 256 &&
           tiles * precincts * count * coding_.layers <=
               freeTiles * freePackets + paid * 8;
  };
  // One row of pixels needs all tiles across.
  return fits(1, 1, bytes) && fits(tilesAcross_, 8, range_.size());
}

// Needs `findTiles` first, which sizes `tiles_`, and a number that is in range.
Jp2CodeStream::Tile Jp2CodeStream::tile(int number) const {
  StoredTile const& stored = tiles_[number];
  // Complete means one of three things: the end marker was reached, all announced parts are there,
  // or the stream stops right behind a part and this tile never announced a count.
  bool const isWhole = hasEnd_ || stored.data.size() == stored.partsAnnounced ||
                       (endsBehindTilePart_ && stored.partsAnnounced == 0);
  std::vector<std::uint8_t> markers = stored.markers;
  appendPacketHeaders(markers, stored.packetHeaders);
  // The head, the markers, the 2 bytes that start the data, and the data: 20 bytes of markers with
  // parts of 1000 and 500 make 1534. The field for it has 32 bits, hence the limit below.
  std::int64_t length = tilePartBytes + std::ssize(markers) + 2;
  for (Jp2Range const& part : stored.data) length += part.size();
  Jp2Rect const area = areaOf(number);
  if (stored.data.empty() || !isWhole || !isAffordable(area, length) ||
      length > std::numeric_limits<std::uint32_t>::max())
    throw Jp2Damage();

  // The tile keeps its place on the grid: code blocks and precincts are counted from 0.
  Tile tile{header_, stored.data, !stored.packetHeaders.empty()};
  // Writes the eight values in the order in which `readSize` takes them, so that the image and its
  // first tile are both just this area. Tile 9 above gives 512, 768, 256, 512, then 256, 256, 256,
  // 512.
  std::uint8_t* field = &tile.header[cornersOffset];
  for (std::int64_t const value : {area.right, area.bottom, area.left, area.top,
                                   area.width(), area.height(), area.left, area.top}) {
    CodecSupport::storeBig<std::uint32_t>(field, value);
    field += 4;
  }
  // All parts are joined into one of tile 0, the only tile of the new image. The segment length of
  // 10 leaves out the marker.
  append<std::uint16_t>(tile.header, StartOfTile);
  append<std::uint16_t>(tile.header, tilePartBytes - 2);
  append<std::uint16_t>(tile.header, 0);
  append<std::uint32_t>(tile.header, length);
  append<std::uint8_t>(tile.header, 0);  // the first part
  append<std::uint8_t>(tile.header, 1);  // of one
  appendBytes(tile.header, markers);
  // The header stops here: the ranges in the tile's data have to follow directly and in their
  // order, as the length written above counts them.
  append<std::uint16_t>(tile.header, StartOfData);
  return tile;
}
