/*
 * Declares the property classes with which the DTED codec describes a cell. The aliases bind the
 * shared header templates to DtedProperty, and the classes for transparency, void data, sample
 * format and correlation join a general property with that same base. A cast to DtedProperty can
 * thus tell them from the properties of other codecs. DtedPropertySetIterator gathers them into
 * one list.
 */
#pragma once

#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "formats/common/HeaderProperties.h"
#include "formats/DTED/DtedProperty.h"

// A forward declaration is enough, since only pointers to it appear here.
class DTEDDataSet;

using DtedVoidProperty = CodecSupport::HeaderChoice<DtedProperty>;
using DtedExclusivePropertySet = CodecSupport::HeaderChoices<DtedProperty>;
using DtedStringProperty = CodecSupport::HeaderString<DtedProperty>;
using DtedIntProperty = CodecSupport::HeaderInt<DtedProperty>;
using DtedDoubleProperty = CodecSupport::HeaderDouble<DtedProperty>;
using DtedBooleanProperty = CodecSupport::HeaderBoolean<DtedProperty>;
using DtedDateProperty = CodecSupport::HeaderDate<DtedProperty>;
using DtedPointProperty = CodecSupport::HeaderPoint<DtedProperty>;
using DtedLatLonProperty = CodecSupport::HeaderLatLon<DtedProperty>;
using DtedLocal = CodecSupport::HeaderNames<DtedProperty>;

/// Its key is the void elevation, widened to 32 bits.
class DtedTransparency
    : public CodecSupport::CodecProperty<DtedTransparency, Orvi::FormatCodecTransparency,
                                         DtedProperty> {
 public:
  DtedTransparency();
};

class DtedVoidData
    : public CodecSupport::CodecProperty<DtedVoidData, Orvi::FormatCodecVoidDataProperty,
                                         DtedProperty> {
 public:
  // Gives the void elevation as a short, whereas DtedTransparency holds it as a 32-bit key.
  DtedVoidData();
};

class DtedSampleFormat
    : public CodecSupport::CodecProperty<
          DtedSampleFormat, Orvi::FormatCodecSampleFormatProperty, DtedProperty> {
 public:
  explicit DtedSampleFormat(SampleFormat format);
};

/// Where the cell lies, in degrees.
class DtedCorrelation
    : public CodecSupport::CodecProperty<DtedCorrelation, Orvi::FormatCodecGeoCorrelation,
                                         DtedProperty> {
 public:
  // Fixes the units; a placement is filled in only by createCorrelation().
  DtedCorrelation();
  /// A new one; null without a valid data set.
  static DtedCorrelation* createCorrelation(DTEDDataSet const* dataSet);

  // False until takeDatums() has run, which then sets it even for an unknown datum.
  bool hasCoordinateSystemDescription() const override { return hasSystemDescription_; }
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override {
    text = systemDescription_;
  }

 private:
  void takeDatums(char const* horizontal, char const* vertical);

  Orvi::StringBuffer systemDescription_;
  bool hasSystemDescription_ = false;
};

// Adds no state of its own: createIterator() fills the inherited list.
class DtedPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// A new list; empty without a valid data set.
  static DtedPropertySetIterator* createIterator(DTEDDataSet const* dataSet);
};
