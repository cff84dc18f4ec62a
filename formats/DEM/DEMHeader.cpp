/*
 * Reads and writes the A and C records of a DEM file through one set of layout templates, run with
 * a `Reader` or a `Writer`, so that both directions share the same positions, counted from 0.
 * Reading takes a record, picks the fields out of it, rejects values out of range and sets
 * `isValid_` last; both write methods refuse to work without that flag.
 */
#include "formats/DEM/DEMHeader.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "formats/DEM/DEMFields.h"

using DEMFields::optional;
using DEMFields::optionalText;
using DEMFields::wideReal;

namespace {

constexpr int patternAt = 150;
constexpr int groundUnitsAt = 528;

// Takes 13 characters: 4 for degrees, 2 for minutes, 7 for seconds. A longitude at 109 thus ends
// where the latitude at 122 begins.
template <typename Fields>
void layOutAngle(Fields& fields, int at, DEMGeoCoord& angle) {
  fields.integer(at, 4, angle.degrees);
  fields.integer(at + 4, 2, angle.minutes);
  fields.real(at + 6, 7, 4, 'F', angle.seconds);
}

bool isLength(int units) {
  return units == DEMHeader::Feet || units == DEMHeader::Metres;
}

}  // namespace

template <typename Fields>
void DEMHeader::layOutNames(Fields& fields) {
  fields.text(0, name_);
  fields.text(40, freeText_);
  if (fields.has(hasSECornerLatLon_,
                 fields.isNumeric(109, 4) && fields.isNumeric(122, 4))) {
    layOutAngle(fields, 109, seCornerLon_);
    layOutAngle(fields, 122, seCornerLat_);
  } else {
    fields.text(109, seCornerText_);
  }
  optionalText(fields, 135, 1, processCode_);
  fields.text(136, filler_);
  optionalText(fields, 137, 3, sectionIndicator_);
  optionalText(fields, 140, 4, originCode_);
}

template <typename Fields>
void DEMHeader::layOutGeometry(Fields& fields) {
  optional(fields, 144, 6, level_);
  fields.integer(patternAt, 6, elevPattern_);
  fields.integer(156, 6, refSystem_);
  fields.integer(162, 6, zone_);
  // Fifteen parameters of 24 characters run from 168 up to 528, which is `groundUnitsAt`.
  for (int i = 0; i < numMapProjParams; ++i)
    wideReal(fields, 168 + 24 * i, mapProjParams_[i]);
  fields.integer(groundUnitsAt, 6, groundUnits_);
  fields.integer(534, 6, elevUnits_);
  fields.integer(540, 6, numSides_);
  for (int i = 0; i < 4; ++i) {
    wideReal(fields, 546 + 48 * i, corners_[i].x);
    wideReal(fields, 570 + 48 * i, corners_[i].y);
  }
  wideReal(fields, 738, minElevation_);
  wideReal(fields, 762, maxElevation_);
  wideReal(fields, 786, angle_);
  fields.code(810, hasAccuracyInfo_);
  fields.real(816, 12, 6, 'E', xResolution_);
  fields.real(828, 12, 6, 'E', yResolution_);
  fields.real(840, 12, 6, 'E', zResolution_);
  fields.integer(852, 6, numRows_);
  fields.integer(858, 6, numCols_);
}

template <typename Fields>
void DEMHeader::layOutHistory(Fields& fields) {
  optional(fields, 864, {5, 1}, largestContour_);
  optional(fields, 870, {5, 1}, smallestContour_);
  optional(fields, 876, 4, sourceDate_);
  optional(fields, 880, 4, revisionDate_);
  optionalText(fields, 884, 1, inspectionFlag_);
  optional(fields, 885, 1, validationFlag_);
  optional(fields, 886, 2, areaFlags_);
  optional(fields, 888, 2, verticalDatum_);
  optional(fields, 890, 2, horizontalDatum_);
  optional(fields, 892, 4, dataEdition_);
  optional(fields, 896, 4, percentVoid_);
  optional(fields, 900, {2, 2, 2, 2}, edgeMatchFlags_);
  if (fields.has(verticalDatumShift_.isPresent, fields.isNumeric(908, 7)))
    fields.real(908, 7, 2, 'F', verticalDatumShift_.value);
}

template <typename Fields>
void DEMHeader::layOutAccuracy(Fields& fields) {
  // A group is a 6-character code and four 6-character integers, 30 in all, so the local errors
  // start at 30.
  for (int at = 0; auto* const errors : {&absoluteRMSE_, &localRMSE_}) {
    if (fields.code(at, errors->isPresent))
      for (int i = 0; i < 4; ++i) fields.integer(at + 6 + 6 * i, 6, errors->value[i]);
    at += 30;
  }
}

DEMHeader::DEMHeader(Orvi::SeekableDataStreamInterface* stream) {
  char record[DEMFileIO::recordSize];
  if (!DEMFileIO::GetDEMRecord(stream, record, true, sizeof record)) return;
  DEMFields::Reader fields({record, sizeof record});
  fields.text(0, description_);
  // Needs `description_` filled first. When the name supplies the corner, `layOutNames` is
  // skipped, and the process code, section indicator and origin code keep their defaults.
  if (!takeCornerFromName()) layOutNames(fields);
  layOutGeometry(fields);
  // The format has no signature but these.
  if ((hasLevelIndicator() && (level_.value < Level1 || level_.value > Level4)) ||
      !fields.isNumeric(patternAt, 6) || elevPattern_ < Regular ||
      elevPattern_ > Random || !fields.isNumeric(groundUnitsAt, 6) ||
      groundUnits_ < Radians || groundUnits_ > ArcSeconds)
    return;
  // An elevation is a length: units of 0 become feet when the ground units are feet, but metres
  // when those are arc seconds.
  if (!isLength(elevUnits_)) elevUnits_ = isLength(groundUnits_) ? groundUnits_ : Metres;
  deriveSteps();
  layOutHistory(fields);

  // The flag from the A record is just a claim until the last record could be read. That read
  // reuses `record`, so the A record's fields have to be taken out before.
  hasAccuracyInfo_ =
      hasAccuracyInfo_ && DEMFileIO::GetLastDEMRecord(stream, record, sizeof record);
  if (hasAccuracyInfo_) {
    DEMFields::Reader trailer({record, sizeof record});
    layOutAccuracy(trailer);
  }
  isValid_ = true;
}

// The tests come before any member changes, so after false the header is as it was and
// `layOutNames` can take over.
bool DEMHeader::takeCornerFromName() {
  unsigned long latAt = 0, lonAt = 0, end = 0;
  double latitude = 0, longitude = 0;
  if (!DEMFileIO::IsSDTSHeader(description_, latAt, lonAt, end) ||
      !DEMFileIO::GetSDTSDegrees(description_ + latAt, lonAt - latAt, latitude) ||
      !DEMFileIO::GetSDTSDegrees(description_ + lonAt, end - lonAt, longitude))
    return false;
  seCornerLat_.setFromDegrees(latitude);
  seCornerLon_.setFromDegrees(longitude);
  hasSECornerLatLon_ = true;
  // Has to follow the parsing, because `latAt` and `end` are positions in the uncut text. Name and
  // free text then come from what is left.
  DEMFileIO::TrimSDTSLatLon(description_, latAt, end);
  DEMFields::Reader rest(description_);
  rest.text(0, name_);
  rest.text(40, freeText_);
  return true;
}

bool DEMHeader::writeToFile(Orvi::SeekableDataStreamInterface* stream) const {
  if (!isValid_) return false;
  DEMHeader written(*this);
  // Stores the derived mask in the copy: a suspect flag of 1 with 5 percent void is written as 1 |
  // 2 = 3.
  written.areaFlags_ = {suspectVoidFlag(), hasSuspectVoidFlag()};
  DEMFields::Writer fields;
  written.layOutNames(fields);
  written.layOutGeometry(fields);
  written.layOutHistory(fields);
  return fields.writeTo(stream);
}

bool DEMHeader::writeToFileTrailer(Orvi::SeekableDataStreamInterface* stream) const {
  if (!stream || !isValid_) return false;
  if (!hasAccuracyInfo_) return true;
  DEMFields::Writer fields;
  DEMHeader(*this).layOutAccuracy(fields);
  return fields.writeTo(stream);
}

// Goes `yResolution_` along a profile turned from north by `angle_`: 30 at angle 0 gives (0, 30),
// at a quarter turn about (-30, 0). Must run again when either value changes.
void DEMHeader::deriveSteps() {
  deltaX_ = -yResolution_ * std::sin(angle_);
  deltaY_ = yResolution_ * std::cos(angle_);
}

double DEMHeader::mapProjParam(int index) const {
  return index >= 0 && index < numMapProjParams ? mapProjParams_[index]
                                                : std::numeric_limits<double>::max();
}

int DEMHeader::mapProjParams(double* out) const {
  if (!out) return 0;
  std::ranges::copy(mapProjParams_, out);
  return numMapProjParams;
}

DEMXYCoord const& DEMHeader::cornerPoint(int corner) const {
  return corners_[corner >= 0 && corner < 4 ? corner : 0];
}

void DEMHeader::cornerPoint(int corner, double& x, double& y) const {
  x = cornerPoint(corner).x;
  y = cornerPoint(corner).y;
}

int DEMHeader::numProfiles() const {
  if (numRows_ < 1 || numCols_ < 1) return 0;
  // Multiplied in 64 bits, since 100000 by 100000 would overflow a 32-bit int, and then cut to
  // `INT_MAX`.
  return static_cast<int>(
      std::min<std::int64_t>(std::int64_t{numRows_} * numCols_, INT_MAX));
}

int DEMHeader::suspectVoidFlag() const {
  // The stored void bit is masked out: a stored 3 with 0 percent void answers 1.
  return (areaFlags_.value & SuspectAreas) | (percentVoid() > 0 ? VoidAreas : 0);
}
