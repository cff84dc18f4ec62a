/*
 * Carries the map placement of a TIFF directory between reading and writing. The constructor
 * copies what GeoTIFFUtils finds in the tags, moveTo() takes over the values of another
 * correlation, and write() hands everything to a new GeoTIFFUtils that stores it. The file's own
 * unit code is remembered together with the horizontal code and unit it belongs to, and is written
 * back only while both still match.
 */
#include "formats/TIFF/GeoTiffCorrelation.h"

#include "formats/common/CodecSupport.h"
#include "formats/common/geo/PlaceValues.h"
#include "formats/TIFF/EpsgSystem.h"

GeoTiffCorrelation::GeoTiffCorrelation(tiff* file, bool validWithoutTags)
    : GeoTiffCorrelation(file, Policy{14177, 14178, 14179, true}, validWithoutTags) {}

GeoTiffCorrelation::GeoTiffCorrelation(tiff* file, Policy const& policy,
                                       bool validWithoutTags) {
  name_ = CodecSupport::codecText(policy.nameText);
  description_ = CodecSupport::codecText(policy.descriptionText);
  // isUntouched() compares with these defaults, so both places have to change together. A
  // directory without a valid place returns below with them still set.
  resolutionUnits_ = verticalUnits_ = Metres;
  valid_ = validWithoutTags;

  GeoTIFFUtils const place(file);
  if (!place.isValidGeoTiff()) return;
  valid_ = true;
  if (policy.hasImageSize) imageSize_ = place.imageSize();
  place.cornerPoints(upperLeft_, upperRight_, lowerLeft_, lowerRight_);
  Orvi::Point2d const corner = place.insertionPoint();
  insertionPoint_.set(corner.x, corner.y, 0.0);
  place.getRotation(rotation_);
  place.getSkew(skew_);
  place.getResolution(resolution_.x, resolution_.y);
  // Without a value these give 0.
  place.getHorizontalResolutionUnits(resolutionUnits_);
  place.getVerticalResolutionUnits(verticalUnits_);
  place.getHorizontalEpsgCode(horizontalEpsgCode_);
  place.getVerticalEpsgCode(verticalEpsgCode_);
  ownSystem_ = place.getOwnSystem();
  // Has to follow the reading of the code and the units, since it records the values that
  // keepsUnitAsRead() compares later.
  unitAsRead_ = {place.getStoredUnit(), horizontalEpsgCode_, resolutionUnits_};
  PixelType type;
  if (place.getPixelType(type)) pixelType_ = type;
  place.getCitation(geoDescription_);
  if (!place.getCoordinateSystemName(coordinateSystem_))
    coordinateSystem_ = CodecSupport::codecText(policy.unknownSystemText);
}

bool GeoTiffCorrelation::hasCoordinateSystemDescription() const { return true; }

void GeoTiffCorrelation::getCoordinateSystemDescription(Orvi::StringBuffer& text) const {
  text = coordinateSystem_;
}

Orvi::Point2d GeoTiffCorrelation::upperLeft() const { return upperLeft_; }
Orvi::Point2d GeoTiffCorrelation::upperRight() const { return upperRight_; }
Orvi::Point2d GeoTiffCorrelation::lowerLeft() const { return lowerLeft_; }
Orvi::Point2d GeoTiffCorrelation::lowerRight() const { return lowerRight_; }

Orvi::FormatCodecPropertyInterface* GeoTiffCorrelation::clone() const {
  return new GeoTiffCorrelation(*this);
}

void GeoTiffCorrelation::moveTo(Orvi::FormatCodecCorrelation const& place) {
  if (auto const* const own = dynamic_cast<GeoTiffCorrelation const*>(&place)) {
    *this = *own;
    return;
  }
  // A geo correlation replaces everything if it has a horizontal code, or if it is no GeoTiffPlace
  // and there is no code here to lose. Otherwise only the place is copied.
  auto const* const geo = dynamic_cast<FormatCodecGeoCorrelation const*>(&place);
  auto const* const jp2 = dynamic_cast<GeoTiffPlace const*>(&place);
  // JP2 files name units without a system, too, which makes one for other programs.
  if (geo && (geo->hasHorizontalEPSGCode() || !(jp2 || hasHorizontalEPSGCode()))) {
    static_cast<FormatCodecGeoCorrelation&>(*this) = *geo;
    // The assignment reaches only the base class, so the keys and unit of the former system would
    // survive it. They are cleared before takeFeetOfSystem(), which may set the unit anew.
    ownSystem_ = {};
    unitAsRead_ = {};
    takeFeetOfSystem();
  } else {
    // Metres are a mere default here, not a known unit. Clearing them also makes isUntouched()
    // false, so that write() doesn't skip the directory.
    if (isUntouched()) resolutionUnits_ = verticalUnits_ = NoUnits;
    CodecSupport::copyPlace(place, *this);
  }
  skew_ = jp2 ? jp2->skew() : 0;
}

// Plain Feet become the kind of feet that the horizontal system counts in: with a system in survey
// feet, Feet turn into SurveyFeet. Other units stay as they are.
void GeoTiffCorrelation::takeFeetOfSystem() {
  int const unit = EpsgSystem::find(horizontalEpsgCode_).unit;
  Units const units = GeoTIFFUtils::correlationUnits(unit);
  if (resolutionUnits_ != Feet || (units != Feet && units != SurveyFeet)) return;
  resolutionUnits_ = units;
  unitAsRead_ = {{unit}, horizontalEpsgCode_, units};
}

// A change of either value makes the remembered unit stale, and write() then goes by the
// correlation's units alone.
bool GeoTiffCorrelation::keepsUnitAsRead() const {
  return horizontalEpsgCode_ == unitAsRead_.horizontalCode &&
         resolutionUnits_ == unitAsRead_.units;
}

bool GeoTiffCorrelation::hasOddUnit() const {
  int const unit = unitAsRead_.stored.code;
  return keepsUnitAsRead() && resolutionUnits_ == NoUnits && unit != 0 &&
         unit != EpsgSystem::find(horizontalEpsgCode_).unit;
}

bool GeoTiffCorrelation::isUntouched() const {
  return imageSize_ == Orvi::Size() && insertionPoint_ == Orvi::Point3d() &&
         scale_ == Orvi::Vector2d(1, 1) && resolution_ == Orvi::Vector2d(1, 1) &&
         rotation_ == 0 && resolutionUnits_ == Metres && verticalUnits_ == Metres &&
         pixelType_ == PixelIsArea && !hasHorizontalEPSGCode() &&
         !hasVerticalEPSGCode() && !hasGeoDescription();
}

bool GeoTiffCorrelation::write(tiff* file) const {
  // Success without touching the file, so a directory nobody placed gets no tags.
  if (isUntouched()) return true;
  GeoTIFFUtils place(file);
  place.setPixelType(pixelType_);
  place.setHorizontalEpsgCode(horizontalEpsgCode_);
  place.setOwnSystem(ownSystem_);
  place.setVerticalEpsgCode(verticalEpsgCode_);
  place.setHorizontalResolutionUnits(resolutionUnits_);
  if (keepsUnitAsRead()) place.setStoredUnit(unitAsRead_.stored);
  place.setVerticalResolutionUnits(verticalUnits_);
  place.setCitation(geoDescription_);
  // The tags get one pixel size for both factors: a resolution of 0.5 with a scale of 2 is written
  // as 1.
  place.setResolution(resolution_.x * scale_.x, resolution_.y * scale_.y);
  place.setRotation(rotation_);
  place.setSkew(skew_);
  place.setTiePoint(insertionPoint_);
  return place.writeTags();
}
