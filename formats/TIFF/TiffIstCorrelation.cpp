/*
 * Reads the placement of an image from a record that a private tag leads to. The tag gives the
 * offset of a directory, its entries give the offsets of the records, and the first record that
 * can be read in full becomes the correlation. Both kinds of record end in the constructor for
 * image_parms_8, which also decides whether the result is valid.
 */
#include "formats/TIFF/TiffIstCorrelation.h"

#include <array>
#include <bit>
#include <cmath>
#include <optional>

#include "formats/common/CodecSupport.h"
#include "formats/TIFF/TiffEntry.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffPrivateTag.h"

// recordAt takes the file's little-endian bytes as they are, without swapping.
static_assert(std::endian::native == std::endian::little);

namespace {

/// The private tag holds the place of a directory, whose entries hold those of records.
constexpr unsigned short directoryTag = 33535;
enum EntryTag { RasterHeader = 14, ImageParameters = 18 };

template <typename Record>
std::optional<Record> recordAt(TiffHandle const& file, std::uint64_t offset) {
  std::array<std::uint8_t, sizeof(Record)> bytes;
  // A record cut off by the end of the file counts as missing.
  if (file.readAt(offset, bytes) != sizeof(Record)) return std::nullopt;
  return std::bit_cast<Record>(bytes);
}

std::uint32_t directoryOffset(tiff* file) {
  Orvi::StringBuffer name;
  TiffPrivateTagHandler::getPrivateTagName(directoryTag, name);
  std::unique_ptr<TiffPrivateTag> const tag(TiffPrivateTagHandler::getTag(file, name));
  std::uint32_t offset = 0;
  // With another type or count the offset stays 0, which read takes for no directory.
  if (tag && tag->dataType() == TiffPrivateTag::Long && tag->numItems() == 1)
    tag->getValue(&offset, 1);
  return offset;
}

std::unique_ptr<TiffIstCorrelation> ifValid(TiffIstCorrelation const& correlation) {
  return correlation.isValid() ? std::make_unique<TiffIstCorrelation>(correlation)
                               : nullptr;
}

}  // namespace

std::unique_ptr<TiffIstCorrelation> TiffIstCorrelation::read(TiffHandle const& file) {
  std::uint64_t const directory = directoryOffset(file.get());
  if (directory == 0) return nullptr;
  for (TiffEntry const& entry : TiffEntry::readAll(file.get(), directory)) {
    if (entry.tag == RasterHeader) {
      // An unreadable record lets the search go on to the next entry, but one that was read ends
      // it, even if it turns out invalid and gives null.
      if (auto const header = recordAt<raster_header_8>(file, entry.offset))
        return ifValid(TiffIstCorrelation(*header));
    } else if (entry.tag == ImageParameters) {
      if (auto const parameters = recordAt<image_parms_8>(file, entry.offset))
        return ifValid(TiffIstCorrelation(*parameters));
    }
  }
  return nullptr;
}

TiffIstCorrelation::TiffIstCorrelation(raster_header_8 const& header)
    : TiffIstCorrelation(header.image) {}

TiffIstCorrelation::TiffIstCorrelation(image_parms_8 const& parameters) {
  name_ = CodecSupport::codecText(14199);
  description_ = CodecSupport::codecText(14200);
  // A pixel size of 0.005 gives a resolution of 200.
  double const resolution = 1 / parameters.pixelSize;
  insertionPoint_ = Orvi::Point3d(parameters.insertionX, parameters.insertionY, 0.0);
  scale_ = Orvi::Vector2d(parameters.scale, parameters.scale);
  resolution_ = Orvi::Vector2d(resolution, resolution);
  resolutionUnits_ = Inches;
  // A pixel size of 0 gives infinity, an infinite one gives 0 and NaN stays NaN; all three are
  // refused.
  valid_ = std::isfinite(resolution) && resolution != 0;
}
