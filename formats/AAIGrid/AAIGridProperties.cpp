/*
 * Describes a usable grid as four properties: position and units, transparent key, sample format
 * and no-data value. The iterator builds them in turn from the same grid. The last three choose by
 * isFloat, so they agree on how a cell is stored.
 */
#include "formats/AAIGrid/AAIGridProperties.h"

#include <bit>
#include <cmath>

#include "formats/AAIGrid/AAIGridFile.h"

namespace {

bool isFloat(AAIGridFile const* grid) {
  return grid->getDataType() == AAIGridFile::FloatCells;
}

}  // namespace

AAIGridPropertySetIterator::AAIGridPropertySetIterator(AAIGridFile const* grid,
                                                       bool guessesUnits) {
  if (!grid->isUsable()) return;
  // Each property is a temporary that ends with its append statement.
  auto const append = [this](auto const& property) { appendProperty(&property); };
  append(AAIGridCorrelationProperty(grid, guessesUnits));
  append(AAIGridTransparencyProperty(grid));
  append(AAIGridSampleFormatProperty(grid));
  append(AAIGridVoidDataProperty(grid));
}

AAIGridCorrelationProperty::AAIGridCorrelationProperty(AAIGridFile const* grid,
                                                       bool guessesUnits)
    : CodecProperty({.nameText = 21104, .descriptionText = 21105}) {
  double west, south, east, north;
  grid->getGridBounds(west, south, east, north);
  insertionPoint_ = {west, south, 0.0};
  resolution_ = {grid->getXResolution(), grid->getYResolution()};
  verticalUnits_ = GridMetres;
  // Degrees are guessed only when all bounds fit longitudes and latitudes and the cells are
  // smaller than 1. A grid from 7 to 8 east and 50 to 51 north with cells of 0.01 qualifies; one
  // that starts at 500 doesn't.
  if (guessesUnits && std::abs(west) <= 180 && std::abs(east) <= 180 &&
      std::abs(south) <= 90 && std::abs(north) <= 90 && resolution_.x < 1 &&
      resolution_.y < 1) {
    resolutionUnits_ = Degrees;
    verticalUnits_ = Metres;
  }
}

AAIGridTransparencyProperty::AAIGridTransparencyProperty(AAIGridFile const* grid)
    : CodecProperty({21108, 21109, CorrelationUsage, true}, KeyColors) {
  double const noData = grid->getNoDataValue();
  // The key has to match the stored cell bit by bit: -9999 is 0xFFFFD8F1 as an int but 0xC61C3C00
  // as a float. The int conversion stays in range because a value outside it makes the grid float.
  auto const key = isFloat(grid) ? std::bit_cast<unsigned int>(static_cast<float>(noData))
                                 : std::bit_cast<unsigned int>(static_cast<int>(noData));
  setKeyColors(1, &key);
}

AAIGridSampleFormatProperty::AAIGridSampleFormatProperty(AAIGridFile const* grid)
    : CodecProperty({21106, 21107, CorrelationUsage, true},
                    isFloat(grid) ? FloatingPoint : SignedInteger) {}

AAIGridVoidDataProperty::AAIGridVoidDataProperty(AAIGridFile const* grid)
    : CodecProperty({.nameText = 21111, .descriptionText = 21112, .isRequired = true}) {
  setDataType(isFloat(grid) ? FloatType : IntType);
  if (isFloat(grid))
    setValue(static_cast<float>(grid->getNoDataValue()));
  else
    setValue(static_cast<int>(grid->getNoDataValue()));
}
