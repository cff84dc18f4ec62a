/*
 * Declares the properties that BmpReadFileFrame puts in its property set, and the set itself,
 * which adds nothing to its base.
 */
#pragma once

#include "core/property/FormatCodecChannelOrderProperty.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/CodecProperty.h"

class BmpPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// Pixels per centimetre; the format has no other unit.
class BmpDensityProperty
    : public CodecSupport::CodecProperty<BmpDensityProperty, Orvi::FormatCodecDensity> {
 public:
  // Takes pixels per centimetre, so the caller must convert first: 2835 pixels per metre in a file
  // become 28.35.
  BmpDensityProperty(double x, double y);

  bool setUnits(Units units) override;
  int getCapabilty() const override;
};

class BmpChannelOrderProperty
    : public CodecSupport::CodecProperty<BmpChannelOrderProperty,
                                         Orvi::FormatCodecChannelOrderProperty> {
 public:
  explicit BmpChannelOrderProperty(ChannelOrder value);
};
