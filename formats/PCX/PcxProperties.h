#pragma once

#include <cstdint>

#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "formats/common/CodecProperty.h"

class PcxPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// Whole dots per inch, up to 65535; the format has nothing else.
class PcxDensityProperty
    : public CodecSupport::CodecProperty<PcxDensityProperty, Orvi::FormatCodecDensity> {
 public:
  PcxDensityProperty(std::uint16_t x, std::uint16_t y);

  /// Whether such properties are called so.
  static bool hasName(Orvi::StringBuffer const& name);

  bool setValues(double x, double y) override;
  bool setUnits(Units units) override;
  int getCapabilty() const override;
  void getDensity(std::uint16_t& x, std::uint16_t& y) const;
};
