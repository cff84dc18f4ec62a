#pragma once

#include <cstdint>

#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecDensity.h"

/// One unit of density as the file, the property and side files count it.
struct JfifDensityUnit {
  std::uint8_t stored;
  Orvi::FormatCodecDensity::Units density;
  Orvi::FormatCodecCorrelation::Units resolution;
};

/// The first stands for all that aren't listed.
inline constexpr JfifDensityUnit jfifDensityUnits[] = {
    {0, Orvi::FormatCodecDensity::AspectRatio, Orvi::FormatCodecCorrelation::NoUnits},
    {1, Orvi::FormatCodecDensity::PerInch, Orvi::FormatCodecCorrelation::Inches},
    {2, Orvi::FormatCodecDensity::PerCentimetre,
     Orvi::FormatCodecCorrelation::Centimetres},
};

/// The unit whose `field` has that value.
template <typename Field>
constexpr JfifDensityUnit jfifDensityUnit(Field JfifDensityUnit::*field, Field value) {
  for (JfifDensityUnit const& unit : jfifDensityUnits)
    if (unit.*field == value) return unit;
  return jfifDensityUnits[0];
}
