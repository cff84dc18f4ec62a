/*
 * Collects a frame's properties and float rows, builds a complete DEM in memory and then writes it
 * out. DemWriteFile checks the frame and drives it: buildDEM lets the place describe the header,
 * sets up one profile per column and pulls the rows in, and only then is the output created. The
 * place, a DemCorrelation among the set properties, links the parts, since header and profile
 * coordinates depend on it. Properties must therefore be set before the rows are written.
 */
#include "formats/DEM/DemWriteFile.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/common/geo/PlaceValues.h"
#include "formats/common/io/OutputFile.h"
#include "formats/DEM/DemProperties.h"

using CodecSupport::fail;
using CodecSupport::PropertyList;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;

namespace {

constexpr int pixelBits = 32;
/// So many rows are gathered before they go into the profiles, which lie far apart.
constexpr int bandRows = 32;

// Elevations must be in metres or survey feet. The ground may also be measured in angles: radians,
// arc seconds or degrees.
bool hasStorableUnits(Orvi::FormatCodecGeoCorrelation const& place) {
  using Place = Orvi::FormatCodecCorrelation;
  Place::Units ground{}, vertical{};
  place.getResolutionUnits(ground);
  place.getVerticalUnits(vertical);
  auto const isLength = [](Place::Units units) {
    return units == Place::Metres || units == Place::SurveyFeet;
  };
  return isLength(vertical) && (isLength(ground) || ground == Place::Radians ||
                                ground == Place::ArcSeconds || ground == Place::Degrees);
}

/// Without a coordinate system, which plain places don't have, no file can be written.
void move(DemCorrelation& place, Orvi::FormatCodecCorrelation const& to) {
  CodecSupport::copyPlace(to, place);
  auto const* const geo = dynamic_cast<Orvi::FormatCodecGeoCorrelation const*>(&to);
  // A place without a horizontal code stops here, so the earlier code and its resolution units
  // stay.
  if (!geo || !geo->hasHorizontalEPSGCode()) return;
  int code = 0;
  Orvi::FormatCodecCorrelation::Units units{};
  geo->getHorizontalEPSGCode(code);
  geo->getResolutionUnits(units);
  place.setHorizontalEPSGCode(code);
  place.setResolutionUnits(units);
}

// Returns true when there is no palette, so that setters can return the result directly; otherwise
// it throws.
bool requireNoPalette(bool hasOne) {
  if (hasOne) fail("Unsupported palette", FormatCodecException::UnsupportedPalette);
  return true;
}

}  // namespace

// Nothing is stored: true only confirms that the type fits.
bool DemWriteFileFrame::setDataModel(Orvi::DataModelAttributes::DataModelType type) {
  if (type != Orvi::DataModelAttributes::TypeData &&
      type != Orvi::DataModelAttributes::TypeRgbGray32f)
    fail("Unsupported data model type", FormatCodecException::UnsupportedPalette);
  return true;
}

bool DemWriteFileFrame::setBitsPerPixel(int bits) {
  if (bits != pixelBits)
    fail("Invalid Bits Per Pixel", FormatCodecException::UnsupportedPixelFormat);
  return true;
}

// All 32 bits must be in use, so the rule is the same as for the pixel size.
bool DemWriteFileFrame::setBitsUsedPerPixel(int bits) { return setBitsPerPixel(bits); }

bool DemWriteFileFrame::setNumPaletteEntries(int count) {
  return requireNoPalette(count != 0);
}

bool DemWriteFileFrame::setPaletteEntries(unsigned char* entries) {
  return requireNoPalette(entries != nullptr);
}

PropertyList* DemWriteFileFrame::newPropertySetIterator() {
  std::unique_ptr<PropertyList> offer(DemPropertySetIterator::createNewIterator());
  if (place()) {
    // The index and the list's cursor advance together, so that i names the entry just opened. The
    // blank correlation is replaced by the frame's place.
    for (int i = 0; i < offer->numProperties(); ++i, offer->step())
      if (dynamic_cast<DemCorrelation*>(offer->openProperty()))
        offer->setProperty(i, place());
    // The loop leaves the cursor at the end; the client expects to begin at the first entry.
    offer->start();
  }
  CodecSupport::appendCorrelations(sideFiles_.get(), *offer);
  return offer.release();
}

// The offer is deleted on return, so the property found is released to the caller, who owns it.
FormatCodecPropertyInterface* DemWriteFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  std::unique_ptr<PropertyList> const offer(DemPropertySetIterator::createNewIterator());
  return CodecSupport::firstProperty(*offer, name).release();
}

// External correlations go to the base class. A valid correlation moves the present place or, if
// there is none, joins the list; any other property must be a DemProperty. False means that the
// property was not taken.
bool DemWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  if (dynamic_cast<Orvi::FormatCodecExternalCorrelation const*>(property))
    return WriteFrameBase::setProperty(property);
  auto const* const given = dynamic_cast<Orvi::FormatCodecCorrelation const*>(property);
  if (given && given->isValid()) {
    auto const* const geo = dynamic_cast<Orvi::FormatCodecGeoCorrelation const*>(given);
    // Checked before anything is moved, so a refused place leaves the earlier one as it was.
    if (geo && !hasStorableUnits(*geo)) return false;
    if (place()) {
      move(*place(), *given);
      return true;
    }
  } else if (!dynamic_cast<DemProperty const*>(property)) {
    return false;
  }
  properties_->appendProperty(property);
  return true;
}

void DemWriteFileFrame::resetProperties() {
  properties_ = std::make_unique<PropertyList>();
  correlations_ = std::make_unique<PropertyList>();
}

// Only the place is required. Void data may be absent, as beginProfiles then falls back on the
// default value.
bool DemWriteFileFrame::requiredPropertiesSet() const { return place() != nullptr; }

// Walks the list with its own cursor, although the method is const. Calling this, or place(), in
// the middle of another walk over properties_ would disturb that walk.
FormatCodecPropertyInterface* DemWriteFileFrame::getDemProperty(
    DemProperty::DemPropertyId id) const {
  for (properties_->start(); !properties_->endOfList(); properties_->step()) {
    FormatCodecPropertyInterface* const property = properties_->openProperty();
    auto const* const own = dynamic_cast<DemProperty*>(property);
    if (own && own->getDemPropertyId() == id) return property;
  }
  return nullptr;
}

DemCorrelation* DemWriteFileFrame::place() const {
  return dynamic_cast<DemCorrelation*>(getDemProperty(DemProperty::CorrelationId));
}

// Needs the data set that buildDEM creates, and returns false before that. Without a place it
// still returns true and leaves the header undescribed.
bool DemWriteFileFrame::setDEMProperties() {
  if (!dataSet_) return false;
  if (place()) place()->describe(*dataSet_->headerBuilder(), height(), width());
  return true;
}

bool DemWriteFileFrame::buildDEM(Orvi::RowIteratorInterface* rows) {
  // Reset first, so that a failure in this build isn't blamed on a client that stopped an earlier
  // one.
  wasStopped_ = false;
  if (!rows) return false;
  dataSet_ = std::make_unique<DEMBuilder>(width());
  // The order matters: the place describes the header, the grid is checked, and only then does
  // beginProfiles read the corner and resolution from it.
  if (!setDEMProperties() || !dataSet_->headerBuilder()->describesGrid() ||
      !beginProfiles())
    return false;
  wasStopped_ = !fillProfiles(*rows);
  // An interrupted build is never finalized.
  return !wasStopped_ && dataSet_->finalize();
}

// Prepares a profile for each column before any row arrives. Fails if a builder can't be had or
// has no points.
bool DemWriteFileFrame::beginProfiles() {
  float voidValue = DEMProfile::voidElevValue();
  if (auto const* const given =
          dynamic_cast<DemVoidData*>(getDemProperty(DemProperty::VoidDataId)))
    given->getValue(voidValue);
  dataSet_->setVoid(voidValue);

  DEMHeader const& header = *dataSet_->header();
  for (int column = 0; column < width(); ++column) {
    DEMProfileBuilder* const profile = dataSet_->getProfileBuilder(column, height());
    if (!profile || profile->numPoints() == 0) return false;
    // Columns step east from the south-west corner: with x at 500000 and a resolution of 30,
    // column 2 starts at 500060. All share the same y, so the profiles begin on one line.
    profile->setFirstCoord(header.swCorner().x + header.xResolution() * column,
                           header.swCorner().y);
    profile->setVoid(voidValue);
  }
  return true;
}

// Gathers rows in a band and spreads each band over the columns. Returning false from the callback
// ends the pull, and buildDEM then reports a stop.
bool DemWriteFileFrame::fillProfiles(Orvi::RowIteratorInterface& rows) {
  auto const columns = static_cast<std::size_t>(width());
  std::vector<float> band(columns * std::min(bandRows, height()));
  return CodecSupport::forEachRow(rows, [&](std::span<std::uint8_t> pixels, int row) {
    int const place = row % bandRows;
    if (row >= height()) return false;
    // The copy is limited to the shorter of the row given and the band's row, so it can't run into
    // the next one.
    std::memcpy(&band[place * columns], pixels.data(),
                std::min(pixels.size(), columns * sizeof(float)));
    // Goes on gathering until the band is full or the last row is in; without the second test a
    // short final band would be lost.
    if (place + 1 < bandRows && row + 1 < height()) return true;
    // Profiles run from the bottom up.
    int const topPoint = height() - 1 - (row - place);
    for (int column = 0; column < width(); ++column) {
      DEMProfileBuilder& profile = *dataSet_->getProfileBuilder(column, -1);
      // With height 100 and row 63, place is 31 and the band began at row 32, so topPoint is 99 -
      // 32 = 67. Rows 32 to 63 fill points 67 down to 36.
      for (int i = 0; i <= place; ++i)
        profile.setElev(topPoint - i, band[i * columns + column]);
    }
    return true;
  });
}

Orvi::WriteImageFileFrameInterface* DemWriteFile::newWriteImageFileFrameInterface() {
  return new DemWriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

// Builds and checks everything before touching the output. Returns 0 if the client stopped or the
// output failed, and throws if the frame itself is unsuitable.
int DemWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                      Orvi::RowIteratorInterface* rows) {
  auto& demFrame = CodecSupport::requireFrame<DemWriteFileFrame>(frame, rows);
  CodecSupport::requireSize(*rows, demFrame.height(), demFrame.width(), pixelBits);
  if (!demFrame.buildDEM(rows)) {
    // A stop by the client is no error, so it must be told apart before the exception is thrown.
    if (demFrame.wasStopped()) return 0;
    fail("Could not build DEM", FormatCodecException::InvalidFrameAttributes);
  }
  if (!demFrame.requiredPropertiesSet())
    fail("Required Properties Not Set", FormatCodecException::RequiredPropertiesNotSet);
  // Tested before the output is created, so a second frame can't overwrite the first.
  if (isWritten_)
    fail("DEM does not support multiple frames", FormatCodecException::MultipleFrames);

  CodecSupport::OutputFile output;
  if (!output.create(file_) || !demFrame.dataSet()->writeToFile(&output.stream()))
    return 0;
  // The flag takes the result of completing the output, so a write that failed doesn't count as
  // the file's one frame.
  return demFrame.finish(pixelBits, [&] { return isWritten_ = output.complete(); });
}
