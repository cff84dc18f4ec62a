/*
 * Builds the properties that need more than a value passed on: sets of choices, the band's file
 * name, the projection parameters and the georeference. All the work is done in the constructors,
 * and the getters only hand out the results. FASTCorrelation asks the data set about one frame and
 * turns the answers into an EPSG code and a description.
 */
#include "formats/FAST/FASTProperties.h"

#include <algorithm>
#include <string>

#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/FAST/FASTDataSet.h"
#include "formats/FAST/FASTFileIO.h"

FASTVoidProperty::FASTVoidProperty(unsigned int nameText, unsigned int descriptionText)
    : CodecProperty({.nameText = nameText,
                     .descriptionText = descriptionText,
                     .usage = CorrelationUsage,
                     .isRequired = true},
                    FASTCustomProperty(Choice)) {
  dataType_ = NoValue;
}

void FASTVoidProperty::appendChoices(Orvi::FormatCodecExclusivePropertySetInterface& set,
                                     FASTPropertyId id, int count) {
  unsigned int const ofSet = FASTLocal::factsOf(id).descriptionText;
  unsigned int text = ofSet;
  for (int i = 0; i < count; ++i) {
    // A projection uses two numbers for each choice: after the set's 25109, choice 0 has 25110 and
    // 25111, choice 1 has 25112 and 25113.
    unsigned int const name = ++text;
    // Only projections have descriptions of their own.
    FASTVoidProperty choice(name, id == MapProjectionType ? ++text : ofSet);
    set.appendProperty(&choice);
  }
}

FASTBandType::FASTBandType(char code) {
  constexpr std::string_view codes = "123457LH8";
  FASTVoidProperty::appendChoices(*this, BandType, codes.size());
  // The place in `codes` is the choice, so L gives 6. A code that isn't found gives npos, which is
  // cut down to the last place, 8.
  selectedIndex_ = static_cast<int>(std::min(codes.find(code), codes.size() - 1));
}

FASTBandFilenameProperty::FASTBandFilenameProperty(Orvi::StringBuffer const& path)
    : FASTProperty(path, 2048) {
  std::wstring const whole = path.toWide();
  // Without a separator npos + 1 wraps to 0, and the whole text is kept.
  value_ = Orvi::StringBuffer::fromWide(whole.substr(whole.find_last_of(L"/\\") + 1));
}

FASTUSGSParams::FASTUSGSParams(char const* parameters) {
  constexpr int size = GeoHeader::parameterBytes;
  for (int i = 0; i < GeoHeader::numParameters; ++i)
    FASTFileIO::subString(&parameters_[i * size], parameters, i * size, size - 1, true);
}

char const* FASTUSGSParams::getUSGSParam(int index) const {
  if (index < 0 || index >= GeoHeader::numParameters) return "\n";
  // Points into this property, so it must not be used after the property is gone.
  return &parameters_[index * GeoHeader::parameterBytes];
}

FASTCorrelation::FASTCorrelation(FASTDataSet const* dataSet, int frame) {
  dataSet->getResolution_2(frame, resolution_);
  dataSet->getResolutionUnits_2(frame, resolutionUnits_);
  dataSet->getInsertionPoint_2(frame, insertionPoint_);
  dataSet->getRotation_2(frame, rotation_);
  dataSet->getScale_2(frame, scale_);
  dataSet->dimensions(frame, imageSize_.height, imageSize_.width);

  using Info = CorrelationCSInfo;
  auto const system =
      static_cast<Info::ReferenceSystem>(dataSet->getReferenceSystem(frame));
  auto const datum = static_cast<Info::ReferenceDatum>(dataSet->getReferenceDatum(frame));
  int const zone = dataSet->getZoneNum(frame);
  // The code is left as it was when the lookup fails.
  if (int epsg = 0;
      Info::getHorizontalEPSG(datum, system, zone, Info::UnspecifiedHemisphere, epsg))
    horizontalEpsgCode_ = epsg;

  if (system == Info::UTM) {
    Info::getDescZoneNum(coordinateSystem_, datum, system, zone);
  } else if (system == Info::StatePlane) {
    Info::StatePlaneZone named = Info::NoStatePlaneZone;
    // A zone number without a match still gets a description, made with NoStatePlaneZone.
    if (!Info::getStatePlaneEnumFromUSGSNum(zone, named)) named = Info::NoStatePlaneZone;
    Info::getDescStatePlane(coordinateSystem_, datum, named);
  } else {
    Info::getDescUnknown(coordinateSystem_, datum);
  }
}

// True for any frame, as each branch of the constructor asks for a description.
bool FASTCorrelation::hasCoordinateSystemDescription() const { return true; }

void FASTCorrelation::getCoordinateSystemDescription(Orvi::StringBuffer& text) const {
  text = coordinateSystem_;
}
