/*
 * Lets an ECW frame tell its resolution, units, insertion point and coordinate system as a
 * property, and gives the iterator type that lists it.
 */
#pragma once

#include <string>

#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/CodecProperty.h"
#include "formats/ECW/EcwView.h"

class EcwPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// The place that the file holds; every file has one.
class EcwCorrelation
    : public CodecSupport::CodecProperty<EcwCorrelation, Orvi::FormatCodecCorrelation> {
 public:
  explicit EcwCorrelation(EcwFileInfo const& info);

  // True even for a file that names neither datum nor projection: the text is then "Unknown
  // Unknown".
  bool hasCoordinateSystemDescription() const override { return true; }
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;

 private:
  std::string coordinateSystem_;
};
