/*
 * Hands out GeoTIFF correlations and answers what a TIFF property is called. Questions about names
 * go through nameText, which looks the id up in one table; getPropertyName turns the number found
 * into text, and isPropertyName compares that text with a given one.
 */
#include "formats/TIFF/TiffLocal.h"

#include <cstdint>
#include <iterator>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/SameName.h"
#include "formats/TIFF/GeoTiffCorrelation.h"

using Orvi::StringBuffer;

namespace {

/// The texts of the names, by TiffId; 0: none.
constexpr std::uint16_t names[] = {0,     14171, 14133, 14147, 14149, 14161,
                                   14139, 14145, 14151, 14153, 14155, 14157,
                                   14159, 0,     14175, 14180, 0};

}  // namespace

Orvi::FormatCodecGeoCorrelation* TiffLocal::createGeoTiffProperty(tiff* file,
                                                                  bool validWithoutKeys) {
  return new GeoTiffCorrelation(file, validWithoutKeys);
}

Orvi::FormatCodecGeoCorrelation* TiffLocal::createGeoTiffProperty(
    tiff* file, Orvi::ImageFormatCodec const&, bool validWithoutKeys) {
  return createGeoTiffProperty(file, validWithoutKeys);
}

bool TiffLocal::isSameString(StringBuffer const& a, StringBuffer const& b) {
  return CodecSupport::sameTypeAndBytes(a, b);
}

bool TiffLocal::isPropertyName(TiffFormatCodec::TiffId id, StringBuffer const& name) {
  StringBuffer own;
  // A property without a name matches nothing, not even an empty text, since the lookup fails
  // before anything is compared.
  return getPropertyName(id, own) && isSameString(own, name);
}

unsigned int TiffLocal::nameText(TiffFormatCodec::TiffId id) {
  auto const index = static_cast<std::size_t>(id);
  // Ids past the end of the table, negative ones among them after the cast, count as nameless.
  return index < std::size(names) ? names[index] : 0;
}

bool TiffLocal::getPropertyName(TiffFormatCodec::TiffId id, StringBuffer& name) {
  unsigned int const text = nameText(id);
  if (text != 0) name = CodecSupport::codecText(text);
  return text != 0;
}
