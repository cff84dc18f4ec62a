/*
 * Declares the properties that a coverage shows to users of its frame, and the iterator that
 * collects them. Each property class takes its values in its constructor, most of them straight
 * from the dataset, and keeps no pointer to it in a member of its own. The four statistics share
 * one template, which differs only in the text number and the getter. The boolean, string and set
 * classes know nothing of coverages and get their contents from the code that builds them.
 */
#pragma once

#include "core/property/FormatCodecBooleanProperty.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecInclusivePropertySetInterface.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecStringProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "formats/BAIGrid/BAIGridDataset.h"
#include "formats/common/CodecProperty.h"

/// Empty for a coverage that isn't usable; the classes below want one that is.
class BAIGridPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  explicit BAIGridPropertySetIterator(BAIGridDataset const* coverage);
};

/// It describes its coordinate system when there is a prj.adf, but has no EPSG codes.
class BAIGridCorrelationProperty
    : public CodecSupport::CodecProperty<BAIGridCorrelationProperty,
                                         Orvi::FormatCodecGeoCorrelation> {
 public:
  explicit BAIGridCorrelationProperty(BAIGridDataset const* coverage);

  bool hasCoordinateSystemDescription() const override { return hasProjection_; }
  // The text is empty without a projection; hasCoordinateSystemDescription tells whether it means
  // anything.
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override {
    text = projectionText_;
  }

 private:
  Orvi::StringBuffer projectionText_;
  // Set by the constructor together with projectionText_; the two must stay in step.
  bool hasProjection_ = false;
};

/// Of cells without data: alphas with 8 bits, else a key.
class BAIGridTransparencyProperty
    : public CodecSupport::CodecProperty<BAIGridTransparencyProperty,
                                         Orvi::FormatCodecTransparency> {
 public:
  explicit BAIGridTransparencyProperty(BAIGridDataset const* coverage);
};

/// It has no type for 8 bits.
class BAIGridVoidDataProperty
    : public CodecSupport::CodecProperty<BAIGridVoidDataProperty,
                                         Orvi::FormatCodecVoidDataProperty> {
 public:
  explicit BAIGridVoidDataProperty(BAIGridDataset const* coverage);
};

// Says whether cells are floating-point or signed whole numbers; there is no third case.
class BAIGridSampleFormatProperty
    : public CodecSupport::CodecProperty<BAIGridSampleFormatProperty,
                                         Orvi::FormatCodecSampleFormatProperty> {
 public:
  explicit BAIGridSampleFormatProperty(BAIGridDataset const* coverage);
};

/// A number of sta.adf, which can't be changed.
template <unsigned int nameText, double (BAIGridDataset::*get)() const>
class BAIGridStatistic
    : public CodecSupport::CodecProperty<BAIGridStatistic<nameText, get>,
                                         Orvi::FormatCodecDoubleProperty> {
 public:
  // The description must be the text that follows the name: 22110 is named by text 22110 and
  // described by 22111. This is why the instances below go up in steps of two.
  static constexpr unsigned int name = nameText;

  // The getter's result goes into all three numeric arguments, so they can't differ. The coverage
  // is needed only during construction.
  explicit BAIGridStatistic(BAIGridDataset const* coverage)
      : BAIGridStatistic::CodecProperty(
            {name, name + 1, BAIGridStatistic::CorrelationUsage, true},
            (coverage->*get)(), (coverage->*get)(), (coverage->*get)()) {}
};
using BAIGridMinValueProperty = BAIGridStatistic<22110, &BAIGridDataset::getMinValue>;
using BAIGridMaxValueProperty = BAIGridStatistic<22112, &BAIGridDataset::getMaxValue>;
using BAIGridMeanValueProperty = BAIGridStatistic<22114, &BAIGridDataset::getMeanValue>;
using BAIGridStdDevProperty = BAIGridStatistic<22116, &BAIGridDataset::getStdDevValue>;

// The caller chooses both value and texts; the iterator uses it for the mark of discrete data.
class BAIGridBooleanProperty
    : public CodecSupport::CodecProperty<BAIGridBooleanProperty,
                                         Orvi::FormatCodecBooleanProperty> {
 public:
  BAIGridBooleanProperty(bool value, unsigned int nameText, unsigned int descriptionText);
};

// One label of a class. Its name and description are strings and not text numbers, because they
// differ from coverage to coverage.
class BAIGridStringProperty
    : public CodecSupport::CodecProperty<BAIGridStringProperty,
                                         Orvi::FormatCodecStringProperty> {
 public:
  BAIGridStringProperty(Orvi::StringBuffer const& text, Orvi::StringBuffer const& name,
                        Orvi::StringBuffer const& description);
};

// Has only its name and description when built; labelsOf then appends one string property for each
// class.
class BAIGridInclusivePropertySet
    : public CodecSupport::CodecProperty<BAIGridInclusivePropertySet,
                                         Orvi::FormatCodecInclusivePropertySetInterface> {
 public:
  BAIGridInclusivePropertySet(unsigned int nameText, unsigned int descriptionText);
};
