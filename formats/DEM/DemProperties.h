/*
 * Declares the properties that DEM frames carry. The aliases bind the shared header property
 * templates to DemProperty, while the classes below them wrap framework properties such as
 * transparency and void data, so that each is also a DemProperty with its own id.
 * DemPropertySetIterator gathers both kinds into lists, one for frames read and one for frames to
 * be written.
 */
#pragma once

#include "core/property/FormatCodecAssociation.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "formats/common/HeaderProperties.h"
#include "formats/DEM/DemCorrelation.h"
#include "formats/DEM/DemProperty.h"

class DEMDataSet;

using DemVoidProperty = CodecSupport::HeaderChoice<DemProperty>;
using DemExclusivePropertySet = CodecSupport::HeaderChoices<DemProperty>;
using DemStringProperty = CodecSupport::HeaderString<DemProperty>;
using DemIntProperty = CodecSupport::HeaderInt<DemProperty>;
using DemDoubleProperty = CodecSupport::HeaderDouble<DemProperty>;
using DemBooleanProperty = CodecSupport::HeaderBoolean<DemProperty>;
using DemDateProperty = CodecSupport::HeaderDate<DemProperty>;
using DemPointProperty = CodecSupport::HeaderPoint<DemProperty>;
using DemLatLonProperty = CodecSupport::HeaderLatLon<DemProperty>;
using DemLocal = CodecSupport::HeaderNames<DemProperty>;

/// Its key is the bits of a void elevation.
class DemTransparency
    : public CodecSupport::CodecProperty<DemTransparency, Orvi::FormatCodecTransparency,
                                         DemProperty> {
 public:
  // Takes no argument, since the key follows from DEMProfile's void value alone.
  DemTransparency();
};

/// Level 0 of the overview is transparent.
class DemVizTransparency
    : public CodecSupport::CodecProperty<DemVizTransparency,
                                         Orvi::FormatCodecTransparency, DemProperty> {
 public:
  // The model decides whether the alphas apply to palette entries or to grey levels; the overview
  // uses GrayAlphas.
  explicit DemVizTransparency(Model model);
};

/// Always a float.
class DemVoidData
    : public CodecSupport::CodecProperty<DemVoidData, Orvi::FormatCodecVoidDataProperty,
                                         DemProperty> {
 public:
  // Starts with DEMProfile's void value, which a client may replace before writing.
  DemVoidData();
  // Only reports whether the type is allowed. The type itself was fixed in the constructor, so a
  // refused call changes nothing.
  bool setDataType(DataType type) override { return type == FloatType; }
};

// Floating point for the elevations, unsigned integer for the overview.
class DemSampleFormat
    : public CodecSupport::CodecProperty<
          DemSampleFormat, Orvi::FormatCodecSampleFormatProperty, DemProperty> {
 public:
  explicit DemSampleFormat(SampleFormat format);
};

// Links one frame to another. The overview names frame 0 as the one that it is a reduced
// resolution of.
class DemAssociation
    : public CodecSupport::CodecProperty<DemAssociation, Orvi::FormatCodecAssociation,
                                         DemProperty> {
 public:
  DemAssociation(AssociationType type, int frameIndex);
};

// Both factories hand their list over to the caller, who must delete it.
class DemPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
 public:
  /// A new list of what that frame tells; empty without a valid data set.
  static DemPropertySetIterator* createIterator(DEMDataSet const* dataSet, int frame);
  /// A new list of what a frame to be written offers.
  static DemPropertySetIterator* createNewIterator();
};
