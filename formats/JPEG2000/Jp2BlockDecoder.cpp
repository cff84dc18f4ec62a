/*
 * Turns an area of one tile into 8-bit planes, one for each band. chooseBands has to come first:
 * it settles the bands to deliver and the components to decode for them. decode works out which
 * part of the tile that takes, gets the samples from a Jp2TileDecoder, kept or new, and fills each
 * plane through a palette or a change of depth; YCC becomes RGB at the end. A Jp2Damage thrown on
 * the way comes out as a null block.
 */
#include "formats/JPEG2000/Jp2BlockDecoder.h"

#include <algorithm>
#include <numeric>
#include <span>

#include "formats/JPEG2000/Jp2TileDecoder.h"

namespace {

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
  // Without horizontal subsampling the samples of a row lie side by side and need no table. With a
  // step of 2 and a plane from column 10, x = 23 gives 11, so index 1. Clamping repeats the edge
  // sample where the plane ends early.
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
  // No samples were decoded for this component here. 128 is middle gray, and in a colour
  // difference it means no colour.
  if (!plane.samples)
    std::fill_n(bytes, area.width() * area.height(), 128);
  else if (!palette.empty())
    fillPlane(plane, component, area, bytes, [palette](std::int32_t index) {
      // Damaged or odd files can hold an index beyond the palette; it takes the nearest entry.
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
                // Keeps the upper 8 bits. Signed 12-bit samples that are to become unsigned are
                // raised by 2048 and shifted by 4, so -2048 gives 0 and 2047 gives 255. Samples of
                // fewer than 8 bits aren't stretched.
                return static_cast<std::uint8_t>((sample + raise) >> excess);
              });
}

/// Of three planes that follow each other.
void yccToRgb(std::uint8_t* planes, std::size_t count) {
  // The factors are multiplied by 65536, so 91881 stands for 1.402, and adding 32768 rounds. Luma
  // 100 with a red difference of 10 gives 114. Luma 255 with 100 would give 395, hence the clamp.
  auto const toByte = [](int scaled) {
    return static_cast<std::uint8_t>(std::clamp((scaled + 32768) >> 16, 0, 255));
  };
  for (std::size_t i = 0; i < count; ++i) {
    // All three inputs are read before the first result is stored, because the planes are
    // converted in place.
    int const luma = planes[i] << 16;
    int const blue = planes[count + i] - 128, red = planes[2 * count + i] - 128;
    planes[i] = toByte(luma + 91881 * red);
    planes[count + i] = toByte(luma - 22554 * blue - 46802 * red);
    planes[2 * count + i] = toByte(luma + 116130 * blue);
  }
}

}  // namespace

Jp2BlockDecoder::Jp2BlockDecoder(Jp2CodeStream const& codeStream,
                                 std::vector<Jp2Boxes::Band> const& bands, bool isYcc,
                                 Jp2Samples samples)
    : codeStream_(codeStream), bands_(bands), isYcc_(isYcc), samples_(samples) {}

void Jp2BlockDecoder::chooseBands(std::vector<int> wanted) {
  // The three bands are converted together, so asking for one of them brings in the others. The
  // list must not be empty, as it has no smallest entry then.
  if (isYcc_ && std::ranges::min(wanted) < 3) wanted.insert(wanted.end(), {0, 1, 2});
  sortWithoutRepeats(wanted);
  wantedBands_ = std::move(wanted);

  components_.clear();
  for (int const band : wantedBands_) components_.push_back(bands_[band].component);
  sortWithoutRepeats(components_);
  // OpenJPEG undoes the transform, and decodes a tile again, only with all of them.
  std::size_t const all = codeStream_.components().size();
  // The list is sorted, so its front tells whether one of the first three, which the transform
  // mixes, is needed. Otherwise more than half must be wanted: 3 of 4 components become all 4,
  // while 2 of 4 stay 2.
  if ((codeStream_.hasComponentTransform() && components_.front() < 3) ||
      2 * components_.size() > all) {
    components_.resize(all);
    std::iota(components_.begin(), components_.end(), 0);
  }
}

// One component with a palette can feed three bands, and one band can need three components
// decoded; both give 3.
std::int64_t Jp2BlockDecoder::depth() const {
  return std::max(std::ssize(components_), std::ssize(wantedBands_));
}

Jp2BlockStore::Block Jp2BlockDecoder::decode(Jp2BlockStore::Tile const& tile,
                                             Jp2Rect const& area, int threads,
                                             std::unique_ptr<Jp2TileDecoder>& kept) const
    try {
  int const reduction = tile.reduction;
  auto const& components = codeStream_.components();
  Jp2Rect const tileArea = codeStream_.areaOf(tile.number);
  bool const isWhole = area == tileArea.reduced(reduction);
  // The nearest samples of a subsampled component can lie outside the area.
  std::int64_t margin = 0;
  for (int const i : components_)
    margin = std::max<std::int64_t>(
        {margin, components[i].stepX - 1, components[i].stepY - 1});
  std::int64_t const step = std::int64_t{1} << reduction;
  // The area is in reduced pixels, the tile in full ones. With a reduction of 2 and a margin of 1,
  // columns 100 to 200 become 396 to 804, cut off at the edges of the tile.
  Jp2Rect const wanted =
      isWhole ? tileArea
              : tileArea.within({(area.left - margin) * step, (area.top - margin) * step,
                                 (area.right + margin) * step,
                                 (area.bottom + margin) * step});
  // In a sliver of a tile, components can have none at all, which OpenJPEG refuses.
  std::vector<int> present = components_;
  std::erase_if(present, [&](int i) {
    return wanted.sampled(components[i].stepX, components[i].stepY)
        .reduced(reduction)
        .isEmpty();
  });
  bool const hasAll = present.size() == components.size();

  // Taken out, so that it goes when it throws.
  auto decoder = std::move(kept);
  // A decoder that doesn't fit goes before a new one is made, so the two don't take up memory
  // together.
  if (decoder && !(hasAll && decoder->isFor(tile.number, reduction, threads)))
    decoder.reset();
  // Components that aren't decoded keep a plane without samples, which fillBand turns into gray.
  std::vector<Jp2TileDecoder::Plane> planes(components.size());
  if (!present.empty()) {
    if (!decoder)
      decoder = std::make_unique<Jp2TileDecoder>(codeStream_, tile.number, reduction,
                                                 present, threads);
    planes = decoder->decode(wanted);
  }

  auto block = std::make_shared<Jp2Block>(area, wantedBands_);
  std::uint8_t* plane = block->planes.get();
  for (int const wantedBand : wantedBands_) {
    Jp2Boxes::Band const& band = bands_[wantedBand];
    // The conversion to RGB expects the full range of a byte, so these bands are scaled whatever
    // the caller chose.
    fillBand(planes[band.component], components[band.component], band.palette,
             isYcc_ && wantedBand < 3 ? Jp2Samples::Scaled : samples_, area, plane);
    plane += block->planeBytes();
  }
  // chooseBands has sorted the bands and added the missing ones, so a front below 3 means that
  // bands 0, 1 and 2 are the first three planes.
  if (isYcc_ && wantedBands_.front() < 3)
    yccToRgb(block->planes.get(), block->planeBytes());
  // After a whole tile there is no other part to come back for, so its decoder is dropped.
  if (!isWhole && decoder && decoder->isReusable()) kept = std::move(decoder);
  return block;
} catch (Jp2Damage) {
  return nullptr;
}
