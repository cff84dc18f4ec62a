// The projection file of a coverage.

#include "formats/BAIGrid/BAIGridProjection.h"

#include <algorithm>
#include <initializer_list>

#include "formats/BAIGrid/BAIGridDataset.h"
#include "formats/BAIGrid/BAIGridUtility.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"

namespace {

/// Real ones have a few hundred bytes.
constexpr std::int64_t mostBytesRead = 1 << 20;

/// The names are those of the values from 1 on.
template <typename Term>
Term termNamed(char const* text, std::initializer_list<std::string_view> names) {
  // A name that isn't listed gives -1 + 1 = 0, which is Unknown in each enumeration used here; a
  // null text is looked up as an empty one. "UTM" has place 1 among the projections and becomes 2,
  // Projection::UTM.
  return static_cast<Term>(
      CodecSupport::placeAmong(names, text ? text : "").value_or(-1) + 1);
}

}  // namespace

// The names must stand in the order of the enumeration, as only their place decides: "SPCS" is the
// third and becomes StatePlane = 3.
BAIGrid::Projection BAIGridDataset::convertToProjection(char const* text) {
  return termNamed<BAIGrid::Projection>(text, {"Geographic", "UTM", "SPCS", "ALBERS",
                                               "OBLIQUE_MERCATOR", "LAMBERT_AZIMUTHAL"});
}

BAIGrid::Datum BAIGridDataset::convertToDatum(char const* text) {
  return termNamed<BAIGrid::Datum>(text, {"NAD83", "NAD27", "WGS72", "WGS84",
                                          "Old Hawaii Datum", "Puerto Rico Datum"});
}

BAIGrid::Spheroid BAIGridDataset::convertToSpheroid(char const* text) {
  return termNamed<BAIGrid::Spheroid>(text, {"GRS80"});
}

// The enumeration has no other value, so the text is ignored.
BAIGrid::Zunits BAIGridDataset::convertToZunits(char const*) {
  return BAIGrid::Zunits::Unknown;
}

BAIGrid::Units BAIGridDataset::convertToUnits(char const* text) {
  return termNamed<BAIGrid::Units>(text, {"METERS", "dd"});
}

// A coverage without the file is fine and simply gets no record. False means that the file is
// there but couldn't be read.
bool BAIGridDataset::readProjection() {
  auto const file = openOptional("prj.adf");
  if (!file) return true;
  // A file larger than the limit is read up to 1 MiB only, and a negative size counts as empty.
  std::string text(std::clamp<std::int64_t>(file->size(), 0, mostBytesRead), '\0');
  if (!file->readAt(0, {reinterpret_cast<std::uint8_t*>(text.data()), text.size()}))
    return false;

  CodecSupport::KeywordText const words(std::move(text));
  projection_ = std::make_unique<BAIGridProjection>();
  BAIGridProjection& record = *projection_;
  record.setType(convertToProjection(words.value("Projection")));
  record.setDatum(convertToDatum(words.value("Datum")));
  record.setSpheroid(convertToSpheroid(words.value("Spheroid")));
  record.setZunits(convertToZunits(words.value("Zunits")));
  record.setUnits(convertToUnits(words.value("Units")));
  // setZone also marks the zone as present, so it may be called only when the file names one.
  if (char const* const zone = words.value("Zone"))
    record.setZone(CodecSupport::intOf(zone));
  // Without an entry the shift keeps the 0 of a new record.
  if (char const* const shift = words.value("Xshift"))
    record.setXShift(CodecSupport::doubleOf(shift));
  if (char const* const shift = words.value("Yshift"))
    record.setYShift(CodecSupport::doubleOf(shift));
  return true;
}
