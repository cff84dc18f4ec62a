/*
 * Turns an ECW file's own record into a correlation: its cell becomes the resolution, its datum
 * and projection one text, and its upper left corner the lower left insertion point.
 */
#include "formats/ECW/EcwProperties.h"

#include <cmath>

#include "formats/ECW/EcwFormatCodec.h"

namespace {

std::string orUnknown(std::string const& name) { return name.empty() ? "Unknown" : name; }

}  // namespace

EcwCorrelation::EcwCorrelation(EcwFileInfo const& info)
    : CodecProperty(
          {EcwFormatCodec::CorrelationText, EcwFormatCodec::CorrelationDescriptionText}),
      coordinateSystem_(orUnknown(info.datum) + ' ' + orUnknown(info.projection)) {
  resolution_.set(info.cell.x, std::abs(info.cell.y));
  resolutionUnits_ = info.units == EcwFileInfo::Metres ? Metres
                     : info.units == EcwFileInfo::Feet ? Feet
                                                       : NoUnits;
  // Needs the positive resolution set above: a top of 1000 and 200 rows of 2.5 put the bottom at
  // 500.
  insertionPoint_.set(info.upperLeft.x,
                      info.upperLeft.y - info.size.height * resolution_.y, 0.0);
}

void EcwCorrelation::getCoordinateSystemDescription(Orvi::StringBuffer& text) const {
  text = Orvi::AsciiStringBuffer(coordinateSystem_.c_str());
}
