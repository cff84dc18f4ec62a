#pragma once

#include "core/codec/FormatCodecChannelOrderProperty.h"
#include "core/codec/FormatCodecDensity.h"
#include "core/codec/FormatCodecPropertySetIterator.h"

class BmpPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// Pixels per centimetre; the format has no other unit.
class BmpDensityProperty : public Orvi::FormatCodecDensity {
 public:
  BmpDensityProperty(double x, double y);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  bool setUnits(Units units) override;
  int getCapabilty() const override;
};

class BmpChannelOrderProperty : public Orvi::FormatCodecChannelOrderProperty {
 public:
  explicit BmpChannelOrderProperty(ChannelOrder value);

  Orvi::FormatCodecPropertyInterface* clone() const override;
};
