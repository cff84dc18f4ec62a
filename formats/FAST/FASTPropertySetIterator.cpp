/*
 * Collects the properties of one band into a new list. createIterator checks its arguments, then
 * reads value after value from the data set for the given frame, wraps each in its property class
 * and appends it. Only the path of the band file comes from the caller. The finished list passes
 * to the caller.
 */
#include "formats/FAST/FASTPropertySetIterator.h"

#include <memory>
#include <string>

#include "formats/FAST/FASTDataSet.h"
#include "formats/FAST/FASTProperties.h"

namespace {

/// Of a text like "19990715".
FASTAcquisitionDateFirst dateOf(std::string text) {
  // A short or missing date is filled with blanks, because substr would throw if its start lay
  // behind the end. 19990715 gives 1999, 7 and 15.
  text.resize(8, ' ');
  return {CodecSupport::intOf(text.substr(0, 4)), CodecSupport::intOf(text.substr(4, 2)),
          CodecSupport::intOf(text.substr(6, 2))};
}

}  // namespace

FASTPropertySetIterator* FASTPropertySetIterator::createIterator(
    Orvi::FileSpecifier const& bandFile, FASTDataSet const* dataSet, int frame) {
  if (!dataSet || frame < 0 || frame >= dataSet->getNumFrames()) return nullptr;
  // Held by a smart pointer until the end, so the list is freed if a property throws while it is
  // made.
  auto list = std::make_unique<FASTPropertySetIterator>();
  auto const append = [&](Orvi::FormatCodecPropertyInterface const& property) {
    // The properties are temporaries that end with each append, so the list must not keep this
    // address.
    list->appendProperty(&property);
  };
  append(FASTSampleFormat());
  append(FASTCorrelation(dataSet, frame));
  append(FASTBandType(dataSet->getBandCode(frame)));
  append(FASTBandFilenameProperty(bandFile.string()));
  append(FASTMapProjectionType(dataSet->getMapProjectionType(frame)));
  append(FASTEllipsoid(dataSet->getEllipsoid(frame)));
  append(FASTDatum(dataSet->getDatum(frame)));
  append(FASTUSGSParams(dataSet->getUSGSParams(frame)));
  append(FASTZoneNum(dataSet->getZoneNum(frame)));
  append(FASTCenterPixelNumber(dataSet->getCenterPixelNumber(frame)));
  append(FASTCenterLineNumber(dataSet->getCenterLineNumber(frame)));
  append(FASTOffset(dataSet->getOffset(frame)));
  append(FASTOrientationAngle(dataSet->getOrientationAngle(frame)));
  append(FASTSunElevationAngle(dataSet->getSunElevationAngle(frame)));
  append(FASTSunAzimuthAngle(dataSet->getSunAzimuthAngle(frame)));
  append(FASTReqId(dataSet->getReqId(frame)));
  append(FASTLocationFirst(dataSet->getLocationFirst(frame)));
  append(dateOf(dataSet->getAcquisitionDateFirst(frame)));
  append(FASTLookAngle(dataSet->getLookAngle(frame)));
  append(FASTLocationLast(dataSet->getLocationLast(frame)));
  append(FASTProductType(dataSet->getProductType(frame)));
  append(FASTProductSize(dataSet->getProductSize(frame)));
  append(FASTTypeOfProcessing(dataSet->getTypeOfProcessing(frame)));
  append(FASTResampling(dataSet->getResampling(frame)));
  // Bias and gain come as a pair or not at all, which is why FASTLocal marks both as not required.
  if (double bias = 0, gain = 0; dataSet->getBiasGain(frame, bias, gain)) {
    append(FASTBias(bias));
    append(FASTGain(gain));
  }
  // The caller must delete the list.
  return list.release();
}
