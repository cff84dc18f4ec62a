/*
 * Collects the values of a new header through setters. Those with a permitted range ignore a value
 * outside it and leave the earlier one standing, and flags note which of the required values were
 * given. `finalize` checks these flags and makes the header valid, which writing it requires, so
 * it comes after the setters.
 */
#include "formats/DEM/DEMHeaderBuilder.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <string>

namespace {

// Both bounds are allowed. A value beyond them leaves the field as it was, including whether it is
// present.
void setWithin(DEMHeader::Optional<int>& field, int value, int least, int most) {
  if (value >= least && value <= most) field = {value, true};
}

void setContour(DEMHeader::Optional<std::array<int, 2>>& field, int interval,
                DEMHeader::Units units) {
  if (interval >= 0 && (units == DEMHeader::Feet || units == DEMHeader::Metres))
    field = {{interval, units}, true};
}

/// A line end would cut the record.
std::string printable(char const* text, std::size_t longest) {
  // `strnlen` looks no further than `longest`, so a longer text is cut; null gives an empty
  // string.
  std::string kept(text ? text : "", text ? ::strnlen(text, longest) : 0);
  // Characters are replaced, not removed, so the length stays that of the text used, which
  // `setDescription` relies on. As signed chars, bytes above 127 would be negative and turn into
  // blanks.
  std::ranges::replace_if(
      kept, [](unsigned char c) { return c < ' ' || c == 127; }, ' ');
  return kept;
}

// The cut at `size - 1` leaves room for the terminator: the 5 chars of an origin code keep 4
// characters.
template <std::size_t size>
void setText(char (&field)[size], char const* text) {
  std::strcpy(field, printable(text, size - 1).c_str());
}

}  // namespace

DEMHeaderBuilder::DEMHeaderBuilder(int numProfiles) {
  numRows_ = 1;
  numCols_ = numProfiles;
}

void DEMHeaderBuilder::setDescription(char const* text) {
  if (!text) return;
  setText(name_, text);
  // Goes on where the name stopped: of 50 characters, 40 are the name and 10 the free text. With a
  // text that fits in the name, this starts at the terminator and stays empty.
  setText(freeText_, text + std::strlen(name_));
  setText(description_, (std::string(name_) + freeText_).c_str());
  hasDescription_ = true;
}

void DEMHeaderBuilder::setRefSystem(RefSystem system, int zone) {
  // A geographic system has no zone, so any but 0 refuses the whole call.
  if (system < Geographic || system > StatePlane || (system == Geographic && zone != 0))
    return;
  refSystem_ = system;
  zone_ = zone;
  hasRefSystem_ = true;
}

void DEMHeaderBuilder::setGroundUnits(Units units) {
  if (units < Radians || units > ArcSeconds) return;
  groundUnits_ = units;
  hasGroundUnits_ = true;
}

void DEMHeaderBuilder::setElevUnits(Units units) {
  if (units != Feet && units != Metres) return;
  elevUnits_ = units;
  hasElevUnits_ = true;
}

void DEMHeaderBuilder::setCornerPoint(int corner, double x, double y) {
  setCornerPoint(corner, {x, y});
}

void DEMHeaderBuilder::setCornerPoint(int corner, DEMXYCoord const& position) {
  if (corner < 0 || corner >= std::ssize(corners_)) return;
  corners_[corner] = position;
  hasCorners_.set(corner);
}

void DEMHeaderBuilder::setXYResolution(double x, double y) {
  // Written as a negation so that NaN is refused too. Both values are taken or neither.
  if (!(x >= 0 && y >= 0)) return;
  xResolution_ = x;
  yResolution_ = y;
  // Also done in `setAngle`, so the two setters can be called in either order.
  deriveSteps();
  hasXYResolution_ = true;
}

void DEMHeaderBuilder::setZResolution(float resolution) {
  if (!(resolution >= 0)) return;
  zResolution_ = resolution;
  hasZResolution_ = true;
}

void DEMHeaderBuilder::setMinAndMaxElevation(float minimum, float maximum) {
  minElevation_ = minimum;
  maxElevation_ = maximum;
  hasMinAndMaxElevation_ = true;
}

void DEMHeaderBuilder::setSECornerLatLon(DEMGeoCoord const& latitude,
                                         DEMGeoCoord const& longitude) {
  seCornerLat_ = latitude;
  seCornerLon_ = longitude;
  hasSECornerLatLon_ = true;
}

void DEMHeaderBuilder::setProcessCode(char code) { processCode_ = {code, true}; }

void DEMHeaderBuilder::setSectionIndicator(char const* text) {
  // Null gives an empty text that still counts as present.
  setText(sectionIndicator_.value, text);
  sectionIndicator_.isPresent = true;
}

void DEMHeaderBuilder::setOriginCode(char const* text) {
  setText(originCode_.value, text);
  originCode_.isPresent = true;
}

void DEMHeaderBuilder::setLevelIndicator(Level level) {
  setWithin(level_, level, Level1, Level4);
}

void DEMHeaderBuilder::setMapProjParam(int index, double value) {
  if (index >= 0 && index < numMapProjParams) mapProjParams_[index] = value;
}

void DEMHeaderBuilder::setAngle(double radians) {
  angle_ = radians;
  deriveSteps();
}

void DEMHeaderBuilder::setLargestContour(int interval, Units units) {
  setContour(largestContour_, interval, units);
}

void DEMHeaderBuilder::setSmallestContour(int interval, Units units) {
  setContour(smallestContour_, interval, units);
}

void DEMHeaderBuilder::setSourceDate(int year) {
  setWithin(sourceDate_, year, 0, INT_MAX);
}

void DEMHeaderBuilder::setRevisionDate(int year) {
  setWithin(revisionDate_, year, 0, INT_MAX);
}

void DEMHeaderBuilder::setInspectionFlag(char flag) { inspectionFlag_ = {flag, true}; }

void DEMHeaderBuilder::setValidationFlag(int flag) {
  setWithin(validationFlag_, flag, 0, 9);
}

void DEMHeaderBuilder::setSuspectVoidFlag(int flags) {
  setWithin(areaFlags_, flags, 0, SuspectAreas | VoidAreas);
}

void DEMHeaderBuilder::setVerticalDatum(int datum) {
  setWithin(verticalDatum_, datum, 1, 3);
}

void DEMHeaderBuilder::setHorizontalDatum(int datum) {
  setWithin(horizontalDatum_, datum, 1, 6);
}

void DEMHeaderBuilder::setDataEdition(int edition) { dataEdition_ = {edition, true}; }

void DEMHeaderBuilder::setEdgeMatchFlags(int west, int north, int east, int south) {
  edgeMatchFlags_ = {{west, north, east, south}, true};
}

void DEMHeaderBuilder::setVerticalDatumShift(float shift) {
  verticalDatumShift_ = {shift, true};
}

void DEMHeaderBuilder::setAbsoluteRMSE(int x, int y, int z, int sampleSize) {
  if (sampleSize >= 0) absoluteRMSE_ = {{x, y, z, sampleSize}, true};
}

void DEMHeaderBuilder::setLocalRMSE(int x, int y, int z, int sampleSize) {
  if (sampleSize >= 0) localRMSE_ = {{x, y, z, sampleSize}, true};
}

void DEMHeaderBuilder::setPercentVoid(int percent) {
  if (percent < 0 || percent > 100) return;
  // Reads the mask first, which keeps a suspect flag: 1 becomes 3. At 0 percent the void bit is
  // stored too, but `suspectVoidFlag` goes by the percentage.
  setSuspectVoidFlag(suspectVoidFlag() | VoidAreas);
  percentVoid_ = {percent, true};
}

// The elevation range is left to `finalize`, so a grid can count as described before its
// elevations are known.
bool DEMHeaderBuilder::describesGrid() const {
  return hasDescription_ && hasRefSystem_ && hasGroundUnits_ && hasElevUnits_ &&
         hasCornerPoints() && hasXYResolution_ && hasZResolution_;
}

bool DEMHeaderBuilder::finalize() {
  if (!describesGrid() || !hasMinAndMaxElevation_) return false;
  // Settles whether `writeToFileTrailer` writes a C record, so the errors have to be set before.
  hasAccuracyInfo_ = hasAbsoluteRMSE() || hasLocalRMSE();
  isValid_ = true;
  return true;
}
