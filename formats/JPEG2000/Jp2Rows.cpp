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
constexpr std::int64_t mostRowBytes = 256 << 20;  // of the blocks across a window
constexpr std::int64_t leastKeptBytes = 16 << 20;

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
  holdBands({bands.begin(), bands.end()});
  isFirstWindow_ = window_.isEmpty();
  reduction_ = reduction;
  window_ = area;
  row_.clear();
  rowArea_ = {};
}

void Jp2Rows::holdBands(std::vector<int> bands) {
  if (isYcc_ && std::ranges::min(bands) < 3) bands.insert(bands.end(), {0, 1, 2});
  sortWithoutRepeats(bands);
  if (std::ranges::includes(heldBands_, bands)) return;
  keptByTile_.clear();
  kept_.clear();
  keptBytes_ = 0;
  decoder_.reset();

  components_.clear();
  for (int const band : bands) components_.push_back(bands_[band].component);
  sortWithoutRepeats(components_);
  // OpenJPEG undoes the transform, and decodes a tile again, only with all of them.
  std::size_t const all = codeStream_.components().size();
  if ((codeStream_.hasComponentTransform() && components_.front() < 3) ||
      2 * components_.size() > all) {
    components_.resize(all);
    std::iota(components_.begin(), components_.end(), 0);
  }
  heldBands_ = std::move(bands);
}

void Jp2Rows::copyRow(std::int64_t y, int band, std::uint8_t* line) {
  if (y < rowArea_.top || y >= rowArea_.bottom) gatherRow(y);
  auto const plane = std::ranges::lower_bound(heldBands_, band) - heldBands_.begin();
  for (auto const& block : row_) {
    Jp2Rect const& area = block->area;
    Jp2Rect const part = area.within(window_);
    std::copy_n(&block->planes[plane * block->planeBytes + (y - area.top) * area.width() +
                               (part.left - area.left)],
                part.width(), line + (part.left - window_.left));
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

std::shared_ptr<Jp2Rows::Block const> Jp2Rows::blockAt(std::int64_t x, std::int64_t y) {
  int const tile = codeStream_.tileAt(x << reduction_, y << reduction_);
  Key const key(reduction_, tile);
  Jp2Rect const point{x, y, x + 1, y + 1};
  for (auto [found, end] = keptByTile_.equal_range(key); found != end; ++found)
    if (point.within((*found->second)->area) == point) {
      kept_.splice(kept_.end(), kept_, found->second);
      return kept_.back();
    }

  Jp2Rect const area = areaToDecode(tile, x, y);
  makeRoomFor(area);
  kept_.push_back(std::make_shared<Block>(decode(tile, area)));
  keptByTile_.emplace(key, std::prev(kept_.end()));
  keptBytes_ += bytesOf(area);
  return kept_.back();
}

Jp2Rect Jp2Rows::areaToDecode(int tile, std::int64_t x, std::int64_t y) const {
  Jp2Rect const whole = codeStream_.areaOf(tile).reduced(reduction_);
  if (codeStream_.isHighThroughput()) return whole;
  Jp2Rect const strip = stripOf(whole, x, y);
  // Images open their file anew for each region: a second window may never come.
  Jp2Rect const needed = strip.within(window_);
  return isFirstWindow_ && 2 * bytesOf(needed) < bytesOf(strip) ? needed : strip;
}

Jp2Rect Jp2Rows::stripOf(Jp2Rect const& whole, std::int64_t x, std::int64_t y) const {
  std::int64_t const depth = std::max(std::ssize(components_), std::ssize(heldBands_));
  std::int64_t const mostRows = std::max<std::int64_t>(
      1, mostRowBytes / (window_.width() * std::ssize(heldBands_)));
  if (whole.width() * whole.height() <= mostTileSamples / depth &&
      whole.height() <= mostRows)
    return whole;

  std::int64_t const mostColumns = mostStripSamples / stripRows / depth;
  std::int64_t const stepX = std::min(stripColumns, mostColumns);
  std::int64_t const stepY = std::min(stripRows, mostRows);
  Jp2Rect strip{roundDown(x, stepX), roundDown(y, stepY)};
  strip.right = std::min({whole.right, roundUp(window_.right, stepX),
                          strip.left + roundDown(mostColumns, stepX)});
  std::int64_t const rows = std::min(mostRows, mostStripSamples / depth / strip.width());
  strip.bottom =
      std::min(roundUp(window_.bottom, stepY), strip.top + roundDown(rows, stepY));
  return strip.within(whole);
}

std::int64_t Jp2Rows::bytesOf(Jp2Rect const& area) const {
  return area.width() * area.height() * std::ssize(heldBands_);
}

void Jp2Rows::makeRoomFor(Jp2Rect const& area) {
  Jp2Rect const image = codeStream_.image().reduced(reduction_);
  std::int64_t const across = bytesOf({image.left, area.top, image.right, area.bottom});
  std::int64_t const room = std::clamp(across, leastKeptBytes, mostRowBytes);
  // The new one comes on top: windows seldom end where blocks do.
  while (keptBytes_ > room) {
    auto entry = keptByTile_.lower_bound(kept_.front()->key);
    while (entry->second != kept_.begin()) ++entry;
    keptByTile_.erase(entry);
    keptBytes_ -= bytesOf(kept_.front()->area);
    kept_.pop_front();
  }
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

  Block block{{reduction_, tile},
              area,
              static_cast<std::size_t>(area.width() * area.height()),
              std::unique_ptr<std::uint8_t[]>(new std::uint8_t[bytesOf(area)])};
  for (std::size_t i = 0; i < heldBands_.size(); ++i) {
    Jp2Boxes::Band const& band = bands_[heldBands_[i]];
    fillBand(planes[band.component], components[band.component], band.palette,
             isYcc_ && heldBands_[i] < 3 ? Jp2Samples::Scaled : samples_, area,
             &block.planes[i * block.planeBytes]);
  }
  if (isYcc_ && heldBands_.front() < 3) yccToRgb(block.planes.get(), block.planeBytes);
  if (!isWhole && decoder && decoder->isReusable()) decoder_ = std::move(decoder);
  return block;
}
