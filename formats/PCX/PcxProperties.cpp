/*
 * Holds the density of a PCX image as a property that accepts only what the header's two 16-bit
 * fields can store.
 */
#include "formats/PCX/PcxProperties.h"

#include <cmath>
#include <limits>

#include "formats/PCX/PcxFormatCodec.h"

namespace {

// 300 passes; 72.5, -1, 65536 and NaN don't.
bool fitsHeader(double value) {
  return value >= 0 && value <= std::numeric_limits<std::uint16_t>::max() &&
         value == std::trunc(value);
}

}  // namespace

PcxDensityProperty::PcxDensityProperty(std::uint16_t x, std::uint16_t y)
    : CodecProperty({.nameText = PcxFormatCodec::DensityText,
                     .descriptionText = PcxFormatCodec::DensityDescriptionText,
                     .usage = InformationUsage},
                    0.0, 0.0, PerCentimetre) {
  // These replace what was handed to the base, so the density is per inch from the start.
  x_ = x;
  y_ = y;
  units_ = PerInch;
}

bool PcxDensityProperty::hasName(Orvi::StringBuffer const& name) {
  return CodecSupport::sameText(name,
                                CodecSupport::codecText(PcxFormatCodec::DensityText));
}

bool PcxDensityProperty::setValues(double x, double y) {
  return fitsHeader(x) && fitsHeader(y) && FormatCodecDensity::setValues(x, y);
}

// Accepts no other unit and stores nothing, since the constructor has set this one.
bool PcxDensityProperty::setUnits(Units units) { return units == PerInch; }

int PcxDensityProperty::getCapabilty() const { return 1; }

void PcxDensityProperty::getDensity(std::uint16_t& x, std::uint16_t& y) const {
  x = static_cast<std::uint16_t>(x_);
  y = static_cast<std::uint16_t>(y_);
}
