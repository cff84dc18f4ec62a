#include "formats/BMP/BmpProperties.h"

#include "formats/BMP/BmpFormatCodec.h"
#include "formats/common/CodecSupport.h"

BmpDensityProperty::BmpDensityProperty(double x, double y)
    : FormatCodecDensity(0.0, 0.0, PerCentimetre) {
  name_ = description_ = CodecSupport::codecText(BmpFormatCodec::DensityText);
  usage_ = InformationUsage;
  setValues(x, y);
}

Orvi::FormatCodecPropertyInterface* BmpDensityProperty::clone() const {
  return new BmpDensityProperty(*this);
}

bool BmpDensityProperty::setUnits(Units units) { return units == PerCentimetre; }

int BmpDensityProperty::getCapabilty() const { return 3; }

BmpChannelOrderProperty::BmpChannelOrderProperty(ChannelOrder value)
    : FormatCodecChannelOrderProperty(RedFirst, value) {
  name_ = CodecSupport::codecText(BmpFormatCodec::ChannelOrderText);
  description_ = CodecSupport::codecText(BmpFormatCodec::ChannelOrderDescriptionText);
}

Orvi::FormatCodecPropertyInterface* BmpChannelOrderProperty::clone() const {
  return new BmpChannelOrderProperty(*this);
}
