/*
 * Presents what a SpotHeader has read as properties of the codec interface: the place on the map,
 * the sample format, a lookup table and the plane mapping. The constructors do the work by
 * translating the header's codes through tables and copying the values. The correlation leaves its
 * file name, path and orientation to its member file_ and forwards those calls to it.
 */
#include "formats/SPOT/SpotProperties.h"

#include <algorithm>
#include <optional>

#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/SPOT/SpotHeader.h"

using Orvi::FileSpecifier;
using Orvi::StringBuffer;

namespace {

using Correlation = Orvi::FormatCodecCorrelation;
using Info = CorrelationCSInfo;

// By the header's codes.
constexpr Correlation::Units mapUnits[] = {Correlation::NoUnits, Correlation::Inches,
                                           Correlation::Feet, Correlation::Metres,
                                           Correlation::Degrees};
// The order follows datumNames in SpotHeader.cpp, with one entry in front for code 0. A datum
// added there needs its entry here, because the index isn't checked.
constexpr Info::ReferenceDatum datums[] = {
    Info::UnknownDatum, Info::NAD83,       Info::NAD27,     Info::WGS72,
    Info::WGS84,        Info::OldHawaiian, Info::PuertoRico};
// Shorter than the header's list of projections: codes 4 to 6 have no entry and need the check in
// coordinateSystemOf.
constexpr Info::ReferenceSystem systems[] = {Info::UnknownSystem, Info::Geographic,
                                             Info::UTM, Info::StatePlane};

// Type 2, datum 2 and zone 11 describe UTM on NAD27 in zone 11. Type 4 is not below the table's
// size of 4, so it becomes UnknownSystem, while datum and zone are still passed on.
StringBuffer coordinateSystemOf(SpotHeader const& header) {
  int const projection = header.getPrjType();
  return Info::description(
      datums[header.getPrjDatum()],
      projection < std::ssize(systems) ? systems[projection] : Info::UnknownSystem,
      header.hasPrjZone() ? std::optional(header.getPrjZone()) : std::nullopt);
}

// Shared by the properties below, so that they all report the same usage and differ in name and
// context sensitivity.
CodecSupport::PropertyFacts factsOf(DidorezFormatCodec::Text name,
                                    bool isContextSensitive = false) {
  auto facts = CodecSupport::named(name, Correlation::CorrelationUsage);
  facts.isContextSensitive = isContextSensitive;
  return facts;
}

}  // namespace

// Without a header it still gets its name and description, but the values of place and scale keep
// their defaults.
SpotGeoCorrelation::SpotGeoCorrelation(SpotHeader const* header)
    : SideFileOwner(header ? header->owner() : SideFileOwner()) {
  name_ = CodecSupport::codecText(DidorezFormatCodec::CorrelationText);
  description_ = CodecSupport::codecText(DidorezFormatCodec::CorrelationText + 1);
  contextSensitive_ = true;
  if (!header) return;

  int units = 0;
  header->getResolution(resolution_.x, resolution_.y, units);
  // Needs no range check, since the header's unit codes run from 0 to 4 and the table has five
  // entries.
  resolutionUnits_ = mapUnits[units];
  header->getOrigin(insertionPoint_.x, insertionPoint_.y);
  header->getRotation(rotation_);
  coordinateSystem_ = coordinateSystemOf(*header);
  hasCoordinateSystem_ = true;
  // The specifier is written straight into file_, so path and name must be regenerated after it to
  // agree with it.
  header->getCorrelationFile(file_.fileSpecifier_);
  file_.regeneratePathAndNameFromFileSpec();
}

Orvi::FormatCodecPropertyInterface* SpotGeoCorrelation::clone() const {
  return new SpotGeoCorrelation(*this);
}

// True for a correlation made from a header, even if its projection and datum are both unknown.
bool SpotGeoCorrelation::hasCoordinateSystemDescription() const {
  return hasCoordinateSystem_;
}

void SpotGeoCorrelation::getCoordinateSystemDescription(StringBuffer& text) const {
  text = coordinateSystem_;
}

void SpotGeoCorrelation::getFileSpecifier(FileSpecifier& file) const {
  file_.getFileSpecifier(file);
}

void SpotGeoCorrelation::getFilePath(FileSpecifier& folder) const {
  file_.getFilePath(folder);
}

void SpotGeoCorrelation::getFileName(StringBuffer& name) const {
  file_.getFileName(name);
}

void SpotGeoCorrelation::getFileExtension(StringBuffer& extension) const {
  file_.getFileExtension(extension);
}

void SpotGeoCorrelation::setWriteFileName(StringBuffer const& name) {
  file_.setWriteFileName(name);
}

void SpotGeoCorrelation::setWritePath(FileSpecifier const& folder) {
  file_.setWritePath(folder);
}

// Nothing is left to read, because the constructor has taken the values from the header.
void SpotGeoCorrelation::readCorrelation() {}

void SpotGeoCorrelation::writeCorrelation() {}

void SpotGeoCorrelation::setOrientation(Orvi::Orientation orientation) {
  file_.setOrientation(orientation);
}

void SpotGeoCorrelation::setImageDimensions(int width, int height) {
  file_.setImageDimensions(height, width);
}

void SpotGeoCorrelation::setImageBitsPerPixel(int bits) {
  file_.setImageBitsPerPixel(bits);
}

void SpotGeoCorrelation::regenerateFileSpecFromPathAndName() {
  file_.regenerateFileSpecFromPathAndName();
}

void SpotGeoCorrelation::regeneratePathAndNameFromFileSpec() {
  file_.regeneratePathAndNameFromFileSpec();
}

SpotSampleFormat::SpotSampleFormat(int dataType)
    : CodecProperty(factsOf(DidorezFormatCodec::SampleFormatText),
                    transformDataType(dataType)) {}

// Types other than the two signed ones and Float32 count as unsigned, NoDataType included.
SpotSampleFormat::SampleFormat SpotSampleFormat::transformDataType(int dataType) {
  if (dataType == SpotHeader::Signed16 || dataType == SpotHeader::Signed32)
    return SignedInteger;
  return dataType == SpotHeader::Float32 ? FloatingPoint : UnsignedInteger;
}

// `table` must hold at least as many bytes as table_. They are copied, so the caller may release
// them afterwards.
SpotTableLookup::SpotTableLookup(unsigned char const* table)
    : CodecProperty(factsOf(DidorezFormatCodec::TableLookupText, true),
                    DidorezCustomProperty(DidorezFormatCodec::TableLookup)) {
  std::copy_n(table, table_.size(), table_.begin());
}

int SpotTableLookup::numTableEnties() const { return static_cast<int>(table_.size()); }

// The count is limited to the table's size, and a negative one copies nothing. If the caller asks
// for more, the rest of its buffer stays untouched.
void SpotTableLookup::getLookupTable(int count, unsigned char* table) const {
  std::copy_n(table_.begin(), std::clamp(count, 0, numTableEnties()), table);
}

SpotPlanarMapping::SpotPlanarMapping(Plane plane)
    : CodecProperty(factsOf(DidorezFormatCodec::PlanarMappingText),
                    DidorezCustomProperty(DidorezFormatCodec::PlanarMapping), -1, 2, -1),
      plane_(plane) {}

// The base class has to be named: a plain clone() would call this method again without end.
Orvi::FormatCodecPropertyInterface* SpotPlanarMapping::clone() const {
  return FormatCodecIntProperty::clone();
}
