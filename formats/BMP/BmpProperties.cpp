/*
 * Builds the density and channel order properties that a bitmap frame reports, with their texts
 * taken from the codec's Text enum. Density starts as 0 by 0 per centimetre and then gets its real
 * values through setValues.
 */
#include "formats/BMP/BmpProperties.h"

#include "formats/BMP/BmpFormatCodec.h"

BmpDensityProperty::BmpDensityProperty(double x, double y)
    : CodecProperty({.nameText = BmpFormatCodec::DensityText,
                     .descriptionText = BmpFormatCodec::DensityText,
                     .usage = InformationUsage},
                    0.0, 0.0, PerCentimetre) {
  setValues(x, y);
}

// Changes nothing; it only tells whether the unit is the fixed one.
bool BmpDensityProperty::setUnits(Units units) { return units == PerCentimetre; }

int BmpDensityProperty::getCapabilty() const { return 3; }

BmpChannelOrderProperty::BmpChannelOrderProperty(ChannelOrder value)
    : CodecProperty({.nameText = BmpFormatCodec::ChannelOrderText,
                     .descriptionText = BmpFormatCodec::ChannelOrderDescriptionText},
                    RedFirst, value) {}
