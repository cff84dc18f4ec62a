/*
 * Reads the raw entries of a classic TIFF directory straight from the file, in the byte order that
 * the file declares.
 */
#include "formats/TIFF/TiffEntry.h"

#include <tiffio.h>

#include <array>
#include <bit>

#include "formats/common/io/ByteOrder.h"
#include "formats/TIFF/TiffHandle.h"

using CodecSupport::load;

std::vector<TiffEntry> TiffEntry::readAll(tiff* file, std::uint64_t directory) {
  auto const order = TIFFIsBigEndian(file) ? std::endian::big : std::endian::little;
  std::array<std::uint8_t, 2> count;
  std::array<std::uint8_t, 12> entry;
  // Those of BigTIFF files are longer.
  if (TIFFIsBigTIFF(file) ||
      TiffHandle::readAt(file, directory, count) != std::ssize(count))
    return {};
  std::vector<TiffEntry> entries;
  std::uint64_t place = directory + count.size();
  // The count can claim more entries than the file holds, so the first short read ends the list
  // and keeps those before it. For a directory at 8 the first entry is at 10, its value field at
  // 18 and the next entry at 22.
  for (int left = load<std::uint16_t>(count.data(), order);
       left > 0 && TiffHandle::readAt(file, place, entry) == std::ssize(entry);
       --left, place += entry.size())
    entries.push_back({load<std::uint16_t>(&entry[0], order),
                       load<std::uint16_t>(&entry[2], order),
                       load<std::uint32_t>(&entry[4], order),
                       load<std::uint32_t>(&entry[8], order), place + 8});
  return entries;
}
