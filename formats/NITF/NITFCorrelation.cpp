/*
 * Places an image on the earth by its lower-left corner. A factory function takes that corner from
 * the subheader's text or from the rational polynomials, and one of the place functions then
 * stores the point together with its coordinate system and EPSG code. Degrees of either origin end
 * in placeInDegrees(), while MGRS and UTM both end in placeInZone(). Both factories answer a new
 * object that belongs to the caller, or null when there is nothing to place.
 */
#include "formats/NITF/NITFCorrelation.h"

#include <memory>
#include <string>

#include "formats/common/text/AsciiText.h"
#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFGeodesy.h"

namespace {

using CodecSupport::doubleOf;
using Image = NITFImageHeader;
using Systems = CorrelationCSInfo;

constexpr int numCorners = 4;
constexpr int lowerLeft = 3;

// The corners follow each other without separators, so the one at index 3 starts at character 45.
// The view points into the image header and has no terminator.
std::string_view cornerOf(Image const& image, int index) {
  constexpr int width = 15;
  return {image.getIGEOLO() + index * width, width};
}

bool hasCornersInDegrees(Image const& image) {
  return image.getICORDS() == Image::Geographic ||
         image.getICORDS() == Image::Geocentric ||
         image.getICORDS() == Image::DecimalDegrees;
}

/// Of degrees, two digits each of minutes and seconds, and the letter of a side.
double angleOf(std::string_view text, char const* negativeSide) {
  // Counted from the end, so it serves latitudes and longitudes alike. "0773015W" has 8
  // characters, so the minutes start at 3: 77 + 30 / 60 + 15 / 3600 is about 77.504, and the W
  // makes it negative.
  std::size_t const minutes = text.size() - 5;
  double const angle = doubleOf(text.substr(0, minutes)) +
                       doubleOf(text.substr(minutes, 2)) / 60 +
                       doubleOf(text.substr(minutes + 2, 2)) / 3600;
  bool const isNegative =
      CodecSupport::equalsIgnoringCase(text.substr(minutes + 4), negativeSide);
  return isNegative ? -angle : angle;
}

Orvi::Point3d cornerInDegrees(NITFDataSet const& dataSet, int frame) {
  Image const& image = *dataSet.getFrame(frame);
  // Latitude takes the first 7 of the 15 characters, longitude the other 8.
  std::string_view const latitude = cornerOf(image, lowerLeft).substr(0, 7);
  std::string_view const longitude = cornerOf(image, lowerLeft).substr(7);
  if (image.getICORDS() == Image::DecimalDegrees)
    return {doubleOf(longitude), doubleOf(latitude), 0.0};

  // This point stays as it is when the polynomials fail. A geocentric latitude is converted before
  // they are asked, because their own answer must not be converted again.
  Orvi::Point3d point(angleOf(longitude, "W"), angleOf(latitude, "S"), 0.0);
  if (image.getICORDS() == Image::Geocentric)
    point.y = NITFUtil::WGS84_Geocentric_Latitude_To_Geodetic_Latitude(point.y);
  // Whole seconds are some 30 metres: the polynomials know better.
  dataSet.GetInsertionPointFromRPC00B(frame, point.x, point.y, point.z);
  return point;
}

// Two digits of zone and six of easting come first.
double northingOf(std::string_view corner) { return doubleOf(corner.substr(8)); }

/// Whether an image that counts as northern reaches across the equator with its corner.
bool hasSouthernCorner(Image const& image) {
  constexpr double halfOfNorthings = 5'000'000;
  // Southern northings count up to 10,000,000 at the equator, northern ones start there at 0. A
  // lower-left corner of 9,990,000 with another at 20,000 differs by 9,970,000, so the image
  // crosses; 4,100,000 against 4,110,000 doesn't.
  double const own = northingOf(cornerOf(image, lowerLeft));
  for (int i = 0; i < numCorners; ++i)
    if (own - northingOf(cornerOf(image, i)) > halfOfNorthings) return true;
  return false;
}

}  // namespace

NITFCorrelation::NITFCorrelation(NITFPropertyId id)
    : NITFPropertyOf({.id = id, .isRequired = false}) {
  resolutionUnits_ = Metres;
  verticalUnits_ = Metres;
  pixelType_ = PixelIsPoint;
}

NITFCorrelation::NITFCorrelation(NITFPropertyId id, Image const& image)
    : NITFCorrelation(id) {
  // The inverse of the magnification: an image at 0.5 gets a scale of 2.
  scale_ = {1 / image.getMagnification(), 1 / image.getMagnification()};
  verticalUnits_ = NoUnits;
  pixelType_ = PixelIsArea;
  imageSize_ = {image.getColumns(), image.getRows()};
}

NITFCorrelation* NITFCorrelation::createCorrelation(NITFDataSet const* dataSet,
                                                    int frame) {
  Image const* const image = dataSet ? dataSet->getFrame(frame) : nullptr;
  if (!image || !image->haveIGEOLO()) return nullptr;
  // Held by a smart pointer so that a corner that MGRS can't convert frees the object on the way
  // out.
  std::unique_ptr<NITFCorrelation> place(new NITFCorrelation(CornerCorrelation, *image));
  if (hasCornersInDegrees(*image))
    place->placeInDegrees(cornerInDegrees(*dataSet, frame));
  else if (image->getICORDS() != Image::Mgrs)
    place->placeByUtm(*image);
  else if (!place->placeByMgrs(cornerOf(*image, lowerLeft)))
    return nullptr;
  return place.release();
}

NITFCorrelation* NITFCorrelation::createCorrelationRPC00B(NITFDataSet const* dataSet,
                                                          int frame) {
  Image const* const image = dataSet ? dataSet->getFrame(frame) : nullptr;
  Orvi::Point3d corner;
  // Images with corners in degrees are left to createCorrelation(). A missing IGEOLO is no
  // obstacle here, as the point comes from the polynomials alone.
  if (!image || hasCornersInDegrees(*image) ||
      !dataSet->GetInsertionPointFromRPC00B(frame, corner.x, corner.y, corner.z))
    return nullptr;
  std::unique_ptr<NITFCorrelation> place(
      new NITFCorrelation(RationalCorrelation, *image));
  place->placeInDegrees(corner);
  return place.release();
}

void NITFCorrelation::placeInDegrees(Orvi::Point3d const& corner) {
  insertionPoint_ = corner;
  // Replaces the metres that the constructor has set, which remain right for a zone.
  resolutionUnits_ = Degrees;
  Systems::getDescGeo(coordinateSystem_, Systems::WGS84);
  Systems::getGeographicEPSG(Systems::WGS84, horizontalEpsgCode_);
}

void NITFCorrelation::placeInZone(Orvi::Point3d const& corner, int zone,
                                  Systems::UTM_Hemisphere hemisphere) {
  insertionPoint_ = corner;
  Systems::getDescUTM_NS(coordinateSystem_, Systems::WGS84, zone, hemisphere);
  // Without a known code the member keeps its earlier value, and the description alone names the
  // system.
  if (int code; Systems::getUTM_EPSG(Systems::WGS84, zone, hemisphere, code))
    horizontalEpsgCode_ = code;
}

bool NITFCorrelation::placeByMgrs(std::string_view corner) {
  long zone = 0;
  char hemisphere = 'N';
  Orvi::Point3d point;
  // The copy adds the terminator that the view into IGEOLO lacks; without it the conversion would
  // read on into the following characters.
  if (!NITFUtil::MGRS_To_UTM(std::string(corner).c_str(), &zone, &hemisphere, &point.x,
                             &point.y))
    return false;
  placeInZone(point, static_cast<int>(zone),
              hemisphere == 'S' ? Systems::South : Systems::North);
  return true;
}

void NITFCorrelation::placeByUtm(Image const& image) {
  // For "315000000010000" this gives zone 31, easting 500000 and northing 10000. When the corner
  // lies south of the equator, the zone has to be southern too, or its large northing would land
  // far to the north.
  std::string_view const corner = cornerOf(image, lowerLeft);
  bool const isSouth = image.getICORDS() == Image::UtmSouth || hasSouthernCorner(image);
  placeInZone({doubleOf(corner.substr(2, 6)), northingOf(corner), 0.0},
              CodecSupport::intOf(corner.substr(0, 2)),
              isSouth ? Systems::South : Systems::North);
}

bool NITFCorrelation::hasCoordinateSystemDescription() const { return true; }

void NITFCorrelation::getCoordinateSystemDescription(Orvi::StringBuffer& text) const {
  text = coordinateSystem_;
}
