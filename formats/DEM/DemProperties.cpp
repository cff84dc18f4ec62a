/*
 * Builds the property lists that describe a DEM frame. For reading, createIterator copies the
 * header's values through the append functions, then adds what differs between frame 0, the
 * elevations, and the grey overview: transparency, sample format and the overview's link to frame
 * 0. Void data and the correlation come last for both. For writing, createNewIterator offers blank
 * values that a client can fill in. The small classes here mostly fix the constructor arguments of
 * their framework bases.
 */
#include "formats/DEM/DemProperties.h"

#include <array>
#include <bit>
#include <memory>
#include <numbers>

#include "formats/DEM/DEMDataSet.h"

namespace {

using Id = DemProperty;
using Appender = CodecSupport::HeaderAppender<DemProperty>;

constexpr CodecSupport::PropertyFacts transparencyFacts{
    .nameText = 19104, .descriptionText = 19105, .isRequired = true};

void appendSuspectVoidFlag(Appender& list, int flags) {
  list.AppendChoices(Id::SuspectVoidFlag, {19170, 19171, 19172, 19173}, 19305, flags);
}

void appendCorner(Appender& list, DEMGeoCoord const& lat, DEMGeoCoord const& lon) {
  // Headers can say 60 seconds, where the next minute is meant.
  list.AppendLatLonProp(Id::SECornerLatLon, lat.toSeconds(), lon.toSeconds());
}

void appendIdentity(Appender& list, DEMHeader const& header) {
  list.AppendStringProp(Id::Description, header.demDescription());
  // Optional header fields are asked for first and appended only if present, so an absent one has
  // no entry, rather than an empty or zero one.
  if (header.hasSECornerLatLon())
    appendCorner(list, header.seCornerLat(), header.seCornerLon());
  // The code is a single character, so a one-character string is made of it. That temporary lives
  // until the call has returned, which keeps its c_str() valid for the append.
  if (header.hasProcessCode())
    list.AppendStringProp(Id::ProcessCode, std::string(1, header.processCode()).c_str());
  if (header.hasSectionIndicator())
    list.AppendStringProp(Id::SectionIndicator, header.sectionIndicator());
  if (header.hasOriginCode()) list.AppendStringProp(Id::OriginCode, header.originCode());
  if (header.hasLevelIndicator())
    list.AppendIntProp(Id::LevelIndicator, header.levelIndicator());
}

void appendGeometry(Appender& list, DEMHeader const& header) {
  int const system = header.groundRefSystem();
  list.AppendChoices(Id::GroundRefSystem, {19121, 19122, 19123}, 19120, system);
  // A zone is listed for these two systems only; for others the entry is missing.
  if (system == DEMHeader::UTM || system == DEMHeader::StatePlane)
    list.AppendIntProp(Id::GroundRefSystemZone, header.groundRefSystemZone());
  list.AppendPointProp(Id::XYResolution, header.xResolution(), header.yResolution());
  list.AppendChoices(Id::GroundUnits, {19111, 19112, 19113, 19114}, 19110,
                     header.groundUnits());
  list.AppendDoubleProp(Id::ZResolution, header.zResolution());
  // Elevation units count from 1 and choices from 0, hence the subtraction: 1 becomes choice 0
  // with text 19112, and 2 becomes choice 1 with text 19113. Ground units count from 0 and go in
  // unchanged.
  list.AppendChoices(Id::ElevationUnits, {19112, 19113}, 19110, header.elevUnits() - 1);
  list.AppendDoubleProp(Id::MinElevation, header.minElevation());
  list.AppendDoubleProp(Id::MaxElevation, header.maxElevation());
  for (auto const id : {Id::SWCorner, Id::NWCorner, Id::NECorner, Id::SECorner}) {
    // The four corner ids follow one another in DemProperty in the order of the header's corner
    // points. NECorner is 15 and SWCorner 13, so it reads point 2. Reordering the ids would swap
    // corners.
    DEMXYCoord const& corner = header.cornerPoint(id - Id::SWCorner);
    list.AppendPointProp(id, corner.x, corner.y);
  }
  // From radians to degrees: half of pi gives 90.
  list.AppendDoubleProp(Id::Angle, header.angle() / std::numbers::pi * 180);
  if (header.hasAccuracyInfo()) list.AppendBoolProp(Id::AccuracyInfo, true);
  list.AppendIntProp(Id::NumProfiles, header.numProfiles());
}

void appendHistory(Appender& list, DEMHeader const& header) {
  if (header.hasSourceDate()) list.AppendDateProp(Id::SourceDate, header.sourceDate());
  if (header.hasRevisionDate())
    list.AppendDateProp(Id::RevisionDate, header.revisionDate());
  if (header.hasSuspectVoidFlag()) appendSuspectVoidFlag(list, header.suspectVoidFlag());
  // Both datum codes count from 1, so code 1 selects the first text. For the horizontal datum,
  // code 6 selects the last, 19166.
  if (header.hasVerticalDatum())
    list.AppendChoices(Id::VerticalDatum, {19151, 19152, 19153}, 19150,
                       header.verticalDatum() - 1);
  if (header.hasHorizontalDatum())
    list.AppendChoices(Id::HorizontalDatum, {19161, 19162, 19163, 19164, 19165, 19166},
                       19160, header.horizontalDatum() - 1);
  if (header.hasDataEdition()) list.AppendIntProp(Id::DataEdition, header.dataEdition());
  if (header.hasPercentVoid()) list.AppendIntProp(Id::PercentVoid, header.percentVoid());
  if (header.hasVerticalDatumShift())
    list.AppendDoubleProp(Id::VerticalDatumShift, header.verticalDatumShift());
}

}  // namespace

DemTransparency::DemTransparency()
    : CodecProperty(transparencyFacts, DemProperty(TransparencyId), KeyColors) {
  // The key is the bit pattern of the void float, not its numeric value converted to an integer.
  // The bit cast compiles only while both types have the same size.
  auto const key = std::bit_cast<unsigned int>(DEMProfile::voidElevValue());
  setKeyColors(1, &key);
}

DemVizTransparency::DemVizTransparency(Model model)
    : CodecProperty(transparencyFacts, DemProperty(TransparencyId), model) {
  // Only level 0 becomes transparent; 1 to 255 stay opaque. This matches the void level that
  // DemRowIteratorThumb writes, so the two must change together.
  std::array<unsigned char, 256> alphas;
  alphas.fill(255);
  alphas[0] = 0;
  // Each takes them under its own model only.
  setPaletteAlphas(alphas.data());
  setGrayAlphas(alphas.data());
}

DemVoidData::DemVoidData()
    : CodecProperty({.nameText = 19316, .descriptionText = 19317, .isRequired = true},
                    DemProperty(VoidDataId)) {
  // The base is named explicitly because the override in this class only answers whether a type is
  // acceptable and stores nothing. An unqualified call would leave the type unset.
  FormatCodecVoidDataProperty::setDataType(FloatType);
  setValue(DEMProfile::voidElevValue());
}

DemSampleFormat::DemSampleFormat(SampleFormat format)
    : CodecProperty({19248, 19249, CorrelationUsage}, DemProperty(SampleFormatId),
                    format) {}

DemAssociation::DemAssociation(AssociationType type, int frameIndex)
    : CodecProperty({19250, 19251, CorrelationUsage}, DemProperty(AssociationId), type,
                    frameIndex) {}

// Null or a missing header gives an empty list, never a null pointer. The list is held by a
// unique_ptr until release, so an exception on the way frees it; afterwards the caller owns it.
DemPropertySetIterator* DemPropertySetIterator::createIterator(DEMDataSet const* dataSet,
                                                               int frame) {
  auto properties = std::make_unique<DemPropertySetIterator>();
  if (!dataSet || !dataSet->header()) return properties.release();
  Appender list(*properties);
  appendIdentity(list, *dataSet->header());
  appendGeometry(list, *dataSet->header());
  appendHistory(list, *dataSet->header());
  // The overview is described as reduced from frame 0, and its transparency works on grey levels
  // instead of float bits.
  if (frame == 0) {
    list.append(DemTransparency());
    list.append(DemSampleFormat(DemSampleFormat::FloatingPoint));
  } else {
    list.append(DemVizTransparency(DemVizTransparency::GrayAlphas));
    list.append(DemSampleFormat(DemSampleFormat::UnsignedInteger));
    list.append(DemAssociation(DemAssociation::ReducedResolution, 0));
  }
  list.append(DemVoidData());
  list.append(*CodecSupport::Property(DemCorrelation::createCorrelation(dataSet)));
  return properties.release();
}

// The values are placeholders: empty strings, zeros and false. Grid geometry has no header entries
// here, because the writer lets the DemCorrelation describe it to the header builder.
// DemWriteFileFrame puts its own place into this list when it has one.
DemPropertySetIterator* DemPropertySetIterator::createNewIterator() {
  auto properties = std::make_unique<DemPropertySetIterator>();
  Appender list(*properties);
  list.AppendStringProp(Id::Description, "");
  appendCorner(list, {}, {});
  for (auto const id : {Id::ProcessCode, Id::SectionIndicator, Id::OriginCode})
    list.AppendStringProp(id, "");
  list.AppendIntProp(Id::LevelIndicator, 0);
  list.AppendBoolProp(Id::AccuracyInfo, false);
  list.AppendDateProp(Id::SourceDate, 0);
  list.AppendDateProp(Id::RevisionDate, 0);
  appendSuspectVoidFlag(list, 0);
  list.AppendIntProp(Id::DataEdition, 0);
  list.AppendDoubleProp(Id::VerticalDatumShift, 0);
  list.append(DemCorrelation());
  list.append(DemVoidData());
  return properties.release();
}
