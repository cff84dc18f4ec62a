#pragma once

#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "formats/common/CodecProperty.h"

class AAIGridFile;

/// Empty for a grid that isn't usable; the classes below want one that is.
class AAIGridPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  AAIGridPropertySetIterator(AAIGridFile const* grid, bool guessesUnits);
};

/// The file doesn't name its units.
class AAIGridCorrelationProperty
    : public CodecSupport::CodecProperty<AAIGridCorrelationProperty,
                                         Orvi::FormatCodecGeoCorrelation> {
 public:
  AAIGridCorrelationProperty(AAIGridFile const* grid, bool guessesUnits);
};

/// Its key is the bits of a cell without data.
class AAIGridTransparencyProperty
    : public CodecSupport::CodecProperty<AAIGridTransparencyProperty,
                                         Orvi::FormatCodecTransparency> {
 public:
  explicit AAIGridTransparencyProperty(AAIGridFile const* grid);
};

class AAIGridSampleFormatProperty
    : public CodecSupport::CodecProperty<AAIGridSampleFormatProperty,
                                         Orvi::FormatCodecSampleFormatProperty> {
 public:
  explicit AAIGridSampleFormatProperty(AAIGridFile const* grid);
};

class AAIGridVoidDataProperty
    : public CodecSupport::CodecProperty<AAIGridVoidDataProperty,
                                         Orvi::FormatCodecVoidDataProperty> {
 public:
  explicit AAIGridVoidDataProperty(AAIGridFile const* grid);
};
