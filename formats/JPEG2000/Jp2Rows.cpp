#include "formats/JPEG2000/Jp2Rows.h"

#include <algorithm>
#include <numeric>

#include "formats/JPEG2000/Jp2TileDecoder.h"

namespace {

// A sample takes OpenJPEG four bytes in a whole tile, and thrice that in a strip.
constexpr std::int64_t mostTileSamples = 16 << 20;
constexpr std::int64_t mostStripSamples = 8 << 20;
/// Strips begin and end at multiples of these, so that they serve the next window too.
constexpr std::int64_t stripRows = 256;
constexpr std::int64_t stripColumns = 1024;
/// For each strip, OpenJPEG goes through the whole tile.
constexpr std::int64_t leastStripPixels = 1 << 20;
constexpr std::int64_t mostRowBytes = 256 << 20;  // of the blocks across an image
/// A screen of 4K needs as much just above half the size.
constexpr std::int64_t keptBytes = 160 << 20;
constexpr std::int64_t passedBytes = 16 << 20;

std::int64_t roundDown(std::int64_t value, std::int64_t step) {
  return value / step * step;
}

std::int64_t roundUp(std::int64_t value, std::int64_t step) {
  return roundDown(value + step - 1, step);
}

void sortWithoutRepeats(std::vector<int>& numbers) {
  std::ranges::sort(numbers);
  numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
}

/// Fills `area` from the samples of a component, which may have fewer.
template <typename ToByte>
void fillPlane(Jp2TileDecoder::Plane const& plane,
               Jp2CodeStream::Component const& component, Jp2Rect const& area,
               std::uint8_t* bytes, ToByte toByte) {
  Jp2Rect const from = plane.area;
  std::int64_t const width = area.width();
  std::vector<std::int64_t> columns;
  if (component.stepX > 1)
    for (std::int64_t x = area.left; x < area.right; ++x)
      columns.push_back(std::clamp(x / component.stepX, from.left, from.right - 1) -
                        from.left);
  for (std::int64_t y = area.top; y < area.bottom; ++y, bytes += width) {
    std::int64_t const row = std::clamp(y / component.stepY, from.top, from.bottom - 1);
    std::int32_t const* const samples = plane.samples + (row - from.top) * from.width();
    if (columns.empty())
      std::transform(samples + (area.left - from.left),
                     samples + (area.right - from.left), bytes, toByte);
    else
      std::ranges::transform(columns, bytes,
                             [&](std::int64_t x) { return toByte(samples[x]); });
  }
}

void fillBand(Jp2TileDecoder::Plane const& plane,
              Jp2CodeStream::Component const& component,
              std::span<std::uint8_t const> palette, Jp2Samples samples,
              Jp2Rect const& area, std::uint8_t* bytes) {
  Jp2Depth const depth = component.depth;
  if (!plane.samples)
    std::fill_n(bytes, area.width() * area.height(), 128);
  else if (!palette.empty())
    fillPlane(plane, component, area, bytes, [palette](std::int32_t index) {
      return palette[std::clamp<std::int64_t>(index, 0, std::ssize(palette) - 1)];
    });
  else if (depth.bits == 8 && !depth.isSigned)
    fillPlane(plane, component, area, bytes,
              [](std::int32_t sample) { return static_cast<std::uint8_t>(sample); });
  else if (samples == Jp2Samples::Scaled)
    fillPlane(plane, component, area, bytes,
              [depth](std::int32_t sample) { return depth.toByte(sample); });
  else
    fillPlane(plane, component, area, bytes,
              [raise = depth.isSigned && samples == Jp2Samples::Unsigned
                           ? std::int64_t{1} << (depth.bits - 1)
                           : 0,
               excess = std::max(depth.bits - 8, 0)](std::int32_t sample) {
                return static_cast<std::uint8_t>((sample + raise) >> excess);
              });
}

/// Of three planes that follow each other.
void yccToRgb(std::uint8_t* planes, std::size_t count) {
  auto const toByte = [](int scaled) {
    return static_cast<std::uint8_t>(std::clamp((scaled + 32768) >> 16, 0, 255));
  };
  for (std::size_t i = 0; i < count; ++i) {
    int const luma = planes[i] << 16;
    int const blue = planes[count + i] - 128, red = planes[2 * count + i] - 128;
    planes[i] = toByte(luma + 91881 * red);
    planes[count + i] = toByte(luma - 22554 * blue - 46802 * red);
    planes[2 * count + i] = toByte(luma + 116130 * blue);
  }
}

}  // namespace

Jp2Rows::Jp2Rows(Jp2CodeStream const& codeStream,
                 std::vector<Jp2Boxes::Band> const& bands, bool isYcc, Jp2Samples samples)
    : codeStream_(codeStream), bands_(bands), isYcc_(isYcc), samples_(samples) {}

Jp2Rows::~Jp2Rows() = default;

void Jp2Rows::setWindow(std::span<int const> bands, int reduction, Jp2Rect const& area) {
  chooseBands({bands.begin(), bands.end()});
  reduction_ = reduction;
  window_ = area;
  touchesOthers_ = Jp2BlockStore::get().setWindow({&codeStream_, reduction, area});
  row_.clear();
  rowArea_ = {};
  passed_.clear();
}

void Jp2Rows::chooseBands(std::vector<int> wanted) {
  if (isYcc_ && std::ranges::min(wanted) < 3) wanted.insert(wanted.end(), {0, 1, 2});
  sortWithoutRepeats(wanted);
  wantedBands_ = std::move(wanted);

  components_.clear();
  for (int const band : wantedBands_) components_.push_back(bands_[band].component);
  sortWithoutRepeats(components_);
  // OpenJPEG undoes the transform, and decodes a tile again, only with all of them.
  std::size_t const all = codeStream_.components().size();
  if ((codeStream_.hasComponentTransform() && components_.front() < 3) ||
      2 * components_.size() > all) {
    components_.resize(all);
    std::iota(components_.begin(), components_.end(), 0);
  }
}

void Jp2Rows::copyRow(std::int64_t y, int band, std::uint8_t* line) {
  if (y < rowArea_.top || y >= rowArea_.bottom) gatherRow(y);
  for (Block const& block : row_) {
    Jp2Rect const part = block->area.within(window_);
    std::copy_n(block->row(y, band) + (part.left - block->area.left), part.width(),
                line + (part.left - window_.left));
  }
}

void Jp2Rows::gatherRow(std::int64_t y) {
  row_.clear();
  rowArea_ = {};
  Jp2Rect common = window_;
  for (std::int64_t x = window_.left; x < window_.right; x = row_.back()->area.right) {
    row_.push_back(blockAt(x, y));
    common = common.within(row_.back()->area);
  }
  rowArea_ = {window_.left, common.top, window_.right, common.bottom};
}

Jp2Rows::Block Jp2Rows::blockAt(std::int64_t x, std::int64_t y) {
  Jp2BlockStore& store = Jp2BlockStore::get();
  Jp2BlockStore::Tile const tile{&codeStream_, reduction_,
                                 codeStream_.tileAt(x << reduction_, y << reduction_)};
  Jp2Rect const point{x, y, x + 1, y + 1};
  if (Block known = store.find(tile, point, wantedBands_)) return known;
  for (Block const& passed : passed_)
    if (passed->covers(point, wantedBands_)) return passed;

  Jp2Rect const whole = codeStream_.areaOf(tile.number).reduced(reduction_);
  Jp2Rect area = codeStream_.isHighThroughput() ? whole : stripOf(tile, whole, x, y);
  // A row of them across the image serves hosts that read it square by square.
  Jp2Rect const image = codeStream_.image().reduced(reduction_);
  std::int64_t const room = std::clamp(
      bytesOf({image.left, area.top, image.right, area.bottom}), keptBytes, mostRowBytes);
  bool const isKept = bytesOf(window_) <= room;

  std::unique_ptr<Jp2BlockStore::Claim> claim;
  if (!codeStream_.isHighThroughput()) {
    // Nothing else of the strip may ever be asked for. But parts of it can have taken as
    // long by now as all would. A whole tile takes half as long for each pixel.
    Jp2Rect const needed = area.within(window_);
    std::int64_t const parts = store.pixelsDecoded(tile, area) * (area == whole ? 2 : 1);
    if (touchesOthers_ || 2 * needed.size() + parts >= area.size())
      claim = store.claim(tile, area);
    if (!claim) area = needed;
  }
  // Before the next one is decoded: OpenJPEG's memory then lies below it, and isn't given
  // back to the system each time.
  if (isKept) {
    store.shrinkTo(room - bytesOf(area));
  } else {
    std::int64_t bytes = 0;
    for (Block const& passed : passed_) bytes += passed->bytes();
    std::erase_if(passed_, [&](Block const& passed) {
      bool const goes = bytes > passedBytes && passed->area.bottom <= y;
      if (goes) bytes -= passed->bytes();
      return goes;
    });
  }
  Block const decoded = decode(tile.number, area);
  if (isKept)
    store.add(tile, decoded);
  else
    passed_.push_back(decoded);
  return decoded;
}

Jp2Rect Jp2Rows::stripOf(Jp2BlockStore::Tile const& tile, Jp2Rect const& whole,
                         std::int64_t x, std::int64_t y) const {
  std::int64_t const depth = std::max(std::ssize(components_), std::ssize(wantedBands_));
  std::int64_t const mostRows = std::max<std::int64_t>(
      1, mostRowBytes / (window_.width() * std::ssize(wantedBands_)));
  if (whole.size() <= mostTileSamples / depth && whole.height() <= mostRows) return whole;

  std::int64_t const mostColumns = mostStripSamples / stripRows / depth;
  std::int64_t const stepX = std::min(stripColumns, mostColumns);
  std::int64_t const stepY = std::min(stripRows, mostRows);
  Jp2Rect strip{roundDown(x, stepX), roundDown(y, stepY)};
  strip.right = std::min({whole.right, roundUp(window_.right, stepX),
                          strip.left + roundDown(mostColumns, stepX)});
  std::int64_t const rows =
      roundDown(std::min(mostRows, mostStripSamples / depth / strip.width()), stepY);
  std::int64_t const least = std::min(rows, leastStripPixels / strip.width());
  strip.bottom = std::min(roundUp(std::max(window_.bottom, strip.top + least), stepY),
                          strip.top + rows);
  strip = strip.within(whole);

  // Who reads upwards has what lies below, and wants what lies above.
  auto const knownWith = [&](std::int64_t row) {
    return Jp2BlockStore::get().find(tile, {strip.left, row, strip.right, row + 1},
                                     wantedBands_);
  };
  if (Block const below = knownWith(strip.bottom - 1)) {
    // Another thread can have added it a moment ago, with the row that is wanted.
    strip.bottom = std::max(below->area.top, y + 1);
    if (!knownWith(strip.top - 1))
      strip.top =
          std::clamp(roundDown(strip.bottom - least, stepY), whole.top, strip.top);
  }
  return strip;
}

std::int64_t Jp2Rows::bytesOf(Jp2Rect const& area) const {
  return area.width() * area.height() * std::ssize(wantedBands_);
}

Jp2Rows::Block Jp2Rows::decode(int tile, Jp2Rect const& area) {
  auto const& components = codeStream_.components();
  Jp2Rect const tileArea = codeStream_.areaOf(tile);
  bool const isWhole = area == tileArea.reduced(reduction_);
  // The nearest samples of a subsampled component can lie outside the area.
  std::int64_t margin = 0;
  for (int const i : components_)
    margin = std::max<std::int64_t>(
        {margin, components[i].stepX - 1, components[i].stepY - 1});
  std::int64_t const step = std::int64_t{1} << reduction_;
  Jp2Rect const wanted =
      isWhole ? tileArea
              : tileArea.within({(area.left - margin) * step, (area.top - margin) * step,
                                 (area.right + margin) * step,
                                 (area.bottom + margin) * step});
  // In a sliver of a tile, components can have none at all, which OpenJPEG refuses.
  std::vector<int> present = components_;
  std::erase_if(present, [&](int i) {
    return wanted.sampled(components[i].stepX, components[i].stepY)
        .reduced(reduction_)
        .isEmpty();
  });
  bool const hasAll = present.size() == components.size();

  // Taken out, so that it goes when it throws.
  auto decoder = std::move(decoder_);
  if (decoder && !(hasAll && decoder->isFor(tile, reduction_))) decoder.reset();
  std::vector<Jp2TileDecoder::Plane> planes(components.size());
  if (!present.empty()) {
    if (!decoder)
      decoder = std::make_unique<Jp2TileDecoder>(codeStream_, tile, reduction_, present);
    planes = decoder->decode(wanted);
  }

  auto block = std::make_shared<Jp2Block>(area, wantedBands_);
  std::uint8_t* plane = block->planes.get();
  for (int const wantedBand : wantedBands_) {
    Jp2Boxes::Band const& band = bands_[wantedBand];
    fillBand(planes[band.component], components[band.component], band.palette,
             isYcc_ && wantedBand < 3 ? Jp2Samples::Scaled : samples_, area, plane);
    plane += block->planeBytes();
  }
  if (isYcc_ && wantedBands_.front() < 3)
    yccToRgb(block->planes.get(), block->planeBytes());
  if (!isWhole && decoder && decoder->isReusable()) decoder_ = std::move(decoder);
  return block;
}
