/*
 * Turns profiles into pixel rows. Both iterators pass their row to placeProfile, which fills it
 * with voids and lays the elevations over them; they differ only in the conversion, which is the
 * identity for floats and a scaling to grey levels for the overview.
 */
#include "formats/DEM/DemRowIterator.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "formats/DEM/DEMDataSet.h"

namespace {

constexpr float voidElevation = DEMProfile::voidElevValue();
constexpr std::uint8_t voidLevel = 0, lowestLevel = 50, highestLevel = 255;

// Returns false, with the row untouched, if the profile is missing or invalid or has no place in
// the raster.
template <typename Pixel, typename Convert>
bool placeProfile(DEMDataSet const& dataSet, int index, std::span<Pixel> row,
                  Convert pixelOf) {
  int rows, columns;
  dataSet.rasterSize(rows, columns);
  DEMProfile const* const profile = dataSet.getProfile(index);
  if (rows < 1 || !profile || !profile->isValid()) return false;
  auto const offset = dataSet.rasterOffset(profile->firstCoord().y);
  if (!offset) return false;
  // Filling first leaves voids on both sides. In a row of 10 with offset 3 and 5 elevations,
  // pixels 0 to 2 and 8 to 9 stay void. An offset past the end is cut to the row's length, so
  // nothing is copied, and surplus elevations are dropped.
  std::ranges::fill(row, pixelOf(voidElevation));
  row = row.subspan(std::min<std::size_t>(*offset, row.size()));
  std::span<float const> const elevations = profile->elevations();
  std::ranges::transform(elevations.first(std::min(elevations.size(), row.size())),
                         row.begin(), pixelOf);
  return true;
}

}  // namespace

DemRowIteratorData32::DemRowIteratorData32(DEMDataSet const* dataSet, int rows,
                                           int columns)
    : GridRowIteratorBase(rows, columns, sizeof(float)), dataSet_(dataSet) {}

bool DemRowIteratorData32::readRow(int row, std::span<std::uint8_t> pixels) {
  std::span const elevations(reinterpret_cast<float*>(pixels.data()),
                             pixels.size() / sizeof(float));
  return placeProfile(*dataSet_, row, elevations, std::identity());
}

DemRowIteratorThumb::DemRowIteratorThumb(DEMDataSet const* dataSet, int rows, int columns)
    : GridRowIteratorBase(rows, columns, 1), dataSet_(dataSet) {}

bool DemRowIteratorThumb::readRow(int row, std::span<std::uint8_t> pixels) {
  if (!dataSet_->isValid()) return false;
  float const minimum = dataSet_->header()->minElevation();
  float const maximum = dataSet_->header()->maxElevation();
  float const step = (maximum - minimum) / (highestLevel - lowestLevel);
  // Without a usable range, as in a flat DEM or one whose header maximum is the void value, every
  // real elevation gets the lowest level instead of a division by zero or a meaningless step.
  bool const hasRange = step > 0 && std::isfinite(step) && maximum < voidElevation;
  return placeProfile(*dataSet_, row, pixels, [=](float elevation) -> std::uint8_t {
    if (elevation == voidElevation || !std::isfinite(elevation)) return voidLevel;
    if (!hasRange || elevation <= minimum) return lowestLevel;
    if (elevation >= maximum) return highestLevel;
    // With a range of 100 to 510 the step is 410 / 205 = 2, so elevation 151 gives floor(25.5) +
    // 50 = 75.
    float const level = std::floor((elevation - minimum) / step) + lowestLevel;
    // Rounding could push the float above 255, which must not reach the cast.
    return static_cast<std::uint8_t>(std::min<float>(level, highestLevel));
  });
}
