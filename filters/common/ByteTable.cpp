/*
 * Applies byte tables to plain bytes, to rows of colours and to single pixels, whose type decides
 * which tables are used.
 */
#include "filters/common/ByteTable.h"

namespace OrviFilters {

using namespace Orvi;

ByteTable tableFrom(unsigned char const* entries, int count) {
  ByteTable table = identityTable;
  // Null entries leave the identity. A count of -1 copies nothing, and 300 copies 256.
  if (entries) std::copy_n(entries, std::clamp(count, 0, 256), table.begin());
  return table;
}

void mapBytes(ByteTable const& table, std::uint8_t* bytes, int count) {
  for (int i = 0; i < count; ++i) bytes[i] = table[bytes[i]];
}

ColorTables ColorTables::forChannel(int channel, ByteTable const& table) {
  auto const tableFor = [&](int own) {
    // Channel 1 changes green alone among the colours, and 3 changes all three. Grey gets the
    // table whatever the channel.
    return channel == own || channel == 3 ? table : identityTable;
  };
  return {tableFor(0), tableFor(1), tableFor(2), table};
}

void ColorTables::map(RgbColor* colors, int count) const {
  for (int i = 0; i < count; ++i) colors[i] = map(colors[i]);
}

// Pixels in BGR order are swapped before the lookup, so that red meets the red table, and swapped
// back afterwards.
ImagePixel ColorTables::map(ImagePixel pixel) const {
  if (pixel.pixelType == DataModelAttributes::PixelGray)
    pixel.value[0] = gray[pixel.value[0]];
  else if (pixel.pixelType == DataModelAttributes::PixelRgb)
    pixel.set(map(pixel.as<RgbColor>()));
  else if (pixel.pixelType == DataModelAttributes::PixelBgr)
    pixel.set(map(pixel.as<RgbColor>().swapped()).swapped());
  return pixel;
}

}  // namespace OrviFilters
