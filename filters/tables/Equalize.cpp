/*
 * Spreads the values of a histogram over 0 to 255 by a table of cumulative shares. The constructor
 * builds the tables once; rows and single pixels then reach them through the same map, which picks
 * the grey or the colour tables by the filter's model. Palettes take a shorter way, with tables
 * built for that one call.
 */
#include "filters/tables/Equalize.h"

#include <numeric>

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

// Counts {1, 1, 2} give shares of 0.25, 0.5 and 1, so toByte receives 63.75, 127.5 and 255.
ColorTables equalizing(Equalize::Channel channel, int count,
                       unsigned int const* histogram) {
  count = std::clamp(count, 0, 256);
  auto const total =
      double(std::accumulate(histogram, histogram + count, std::uint64_t(0)));
  ByteTable table;
  // Values from `count` up keep 255, since the whole histogram lies below them.
  table.fill(255);
  double share = 0;
  for (int value = 0; value < count; ++value) {
    // An empty histogram would divide 0 by 0; its values below `count` become 0 instead.
    if (total > 0) share += histogram[value] / total;
    table[value] = toByte(share * 255);
  }
  return ColorTables::forChannel(channel, table);
}

bool isGrayOrRgb(DataModel const& model) {
  return model.dataModelType() == DataModel::TypeRgbGray ||
         model.dataModelType() == DataModel::TypeRgb;
}

}  // namespace

Equalize::Equalize(RowProviderInterface* input, Channel channel, int count,
                   unsigned int const* histogram) {
  if (!connectIf(input, isGrayOrRgb)) return;
  tables_ = equalizing(channel, count, histogram);
  start();
}

void Equalize::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  // map reads the model, so without an input the colour stays as the base left it.
  if (numInputs() > 0) map(color.value, 1);
}

void Equalize::equalizePalette(Channel channel, int count, unsigned int const* histogram,
                               int numColors, RgbColor* colors) {
  equalizing(channel, count, histogram).map(colors, numColors);
}

void Equalize::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  map(row.dataPtr(), width());
}

void Equalize::map(std::uint8_t* pixels, int count) const {
  if (dataModel()->dataModelType() == DataModel::TypeRgbGray)
    mapBytes(tables_.gray, pixels, count);
  else
    tables_.map(reinterpret_cast<RgbColor*>(pixels), count);
}

}  // namespace InternalFilters
