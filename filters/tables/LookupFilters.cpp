/*
 * Replaces samples by table entries, in filters for 8-bit, 16-bit and 8-bit RGB pixels. Each
 * constructor connects its input first, because the check of the pixel size asks the input's
 * model, and then either refuses or fills its tables and starts. makeRow changes the fetched row
 * in place, and convertColor does the same lookup for one pixel of a fitting type.
 */
#include "filters/tables/LookupFilters.h"

#include <numeric>

#include "core/model/PixelRows.h"

namespace OrviFilters {

using namespace Orvi;

LUT8::LUT8(RowProviderInterface* input, unsigned char const* table, int count) {
  connectInput(input);
  startAs(inputModel(), table, count);
}

LUT8::LUT8(RowProviderInterface* input, DataModel const& outputModel,
           unsigned char const* table, int count) {
  connectInput(input);
  startAs(outputModel, table, count);
}

void LUT8::startAs(DataModel const& output, unsigned char const* table, int count) {
  // The output model may differ from the input's, but one byte must stay one byte, as rows are
  // changed in place. A refused filter keeps the identity table.
  if (inputModel().bitsPerPixel() != DataModel::Bits8 ||
      output.bitsPerPixel() != DataModel::Bits8)
    return refuse(output);
  table_ = tableFrom(table, count);
  start(output);
}

void LUT8::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  if (color.pixelType == DataModel::PixelData8 ||
      color.pixelType == DataModel::PixelGray ||
      color.pixelType == DataModel::PixelPalette)
    color.value[0] = table_[color.value[0]];
}

void LUT8::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  mapBytes(table_, row.dataPtr(), width());
}

LUT16::LUT16(RowProviderInterface* input, unsigned short const* table, int count) {
  connectInput(input);
  startAs(inputModel(), table, count);
}

LUT16::LUT16(RowProviderInterface* input, DataModel const& outputModel,
             unsigned short const* table, int count) {
  connectInput(input);
  startAs(outputModel, table, count);
}

void LUT16::startAs(DataModel const& output, unsigned short const* table, int count) {
  constexpr int numValues = 65536;
  // The table gets an entry for every 16-bit value before anything can be refused, so no lookup in
  // makeRow or convertColor can leave it.
  table_.resize(numValues);
  std::iota(table_.begin(), table_.end(), 0);
  if (inputModel().bitsPerPixel() != DataModel::Bits16 ||
      output.bitsPerPixel() != DataModel::Bits16)
    return refuse(output);
  // Copying over the identity leaves the rest as it is: with a count of 4096, 4095 is mapped and
  // 5000 stays 5000. A null table changes nothing, a negative count copies nothing, and one above
  // 65536 is cut.
  if (table) std::copy_n(table, std::clamp(count, 0, numValues), table_.begin());
  start(output);
}

void LUT16::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  // Half floats are looked up by their bits, not their number: 1.0 is 0x3C00 and so takes entry
  // 15360.
  if (color.pixelType == DataModel::PixelData16 ||
      color.pixelType == DataModel::PixelGray16i ||
      color.pixelType == DataModel::PixelGray16f)
    color.set(table_[color.as<std::uint16_t>()]);
}

void LUT16::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  PixelRows::change<std::uint16_t>(row.dataPtr(), width(),
                                   [&](std::uint16_t value) { return table_[value]; });
}

LUT32::LUT32(RowProviderInterface* input, unsigned char const* red,
             unsigned char const* green, unsigned char const* blue, int count)
    : LUT32(input, red, green, blue, nullptr, count) {}

LUT32::LUT32(RowProviderInterface* input, unsigned char const* red,
             unsigned char const* green, unsigned char const* blue,
             unsigned char const* alpha, int count) {
  connectInput(input);
  // Returning before the tables are filled leaves alphas_ the identity.
  if (inputModel().dataModelType() != DataModel::TypeRgb) {
    refuse(inputModel());
    return;
  }
  colors_ = {tableFrom(red, count), tableFrom(green, count), tableFrom(blue, count)};
  alphas_ = tableFrom(alpha, count);
  start();
}

void LUT32::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  if (color.pixelType == DataModel::PixelRgb) color.set(map(color.as<RgbColor>()));
}

void LUT32::makeRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  PixelRows::change<RgbColor>(row.dataPtr(), width(),
                              [&](RgbColor color) { return map(color); });
}

RgbColor LUT32::map(RgbColor color) const {
  // The alpha looked up is that of the original colour, and it is set last, so it replaces
  // whatever the colour tables left in that byte.
  return colors_.map(color).withAlpha(alphas_[color.alpha()]);
}

}  // namespace OrviFilters
