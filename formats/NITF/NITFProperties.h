/*
 * Adapts the framework's property classes to this codec, with a small class for each kind of
 * value. NITFPropertyFacts says how a property is presented, and NITFPropertyOf hands this with
 * the codec's own id to CodecProperty, along with the remaining arguments, which are meant for the
 * framework's class. Many classes only choose the base and its arguments; some then overwrite a
 * member of the base in the constructor's body. Extensions that are offered whole go through
 * NITFExtensionProperty, which stores a struct of fields and returns it by reference.
 */
#pragma once

#include <string>
#include <utility>

#include "core/property/FormatCodecAssociation.h"
#include "core/property/FormatCodecBooleanProperty.h"
#include "core/property/FormatCodecColorProperty.h"
#include "core/property/FormatCodecCorrelationSet.h"
#include "core/property/FormatCodecDateProperty.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecExclusivePropertySetInterface.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecLatLonProperty.h"
#include "core/property/FormatCodecPointProperty.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecStringProperty.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/NITF/NITFExtensions.h"
#include "formats/NITF/NITFProperty.h"

/// How a property is presented. Its id alone says it for most.
struct NITFPropertyFacts {
  using Level = Orvi::FormatCodecPropertyInterface::PropertyLevel;
  static constexpr Level frameLevel = Level{1};
  static constexpr Level fileLevel = Level{3};

  // Has no default, so each use has to name it. It must stay ahead of nameText, as defaults are
  // computed in the order of declaration and that one needs the id.
  NITFProperty::NITFPropertyId id;
  bool isRequired = true;
  Level level = frameLevel;
  unsigned int nameText = NITFLocal::nameTextOf(id);
  // Follows nameText also when a caller sets that one: 500 gives 501.
  unsigned int descriptionText = nameText + 1;
  int usage = Orvi::FormatCodecPropertyInterface::CorrelationUsage;
};

/// A property class of the framework as one of this codec.
template <typename Own, typename Base = Orvi::FormatCodecPropertyInterface>
class NITFPropertyOf : public CodecSupport::CodecProperty<Own, Base, NITFProperty> {
 protected:
  // Protected, so that only derived classes construct it; they pass the facts first and then
  // whatever the constructor of Base takes.
  template <typename... Arguments>
  explicit NITFPropertyOf(NITFPropertyFacts const& facts, Arguments&&... arguments)
      : CodecSupport::CodecProperty<Own, Base, NITFProperty>(
            {facts.nameText, facts.descriptionText, facts.usage, facts.isRequired},
            NITFProperty(facts.id), std::forward<Arguments>(arguments)...) {
    // `this->` is needed because the base depends on template parameters. The level isn't among
    // the values given to CodecProperty, so it is set here.
    this->level_ = facts.level;
  }
};

// --- Fields of the headers. Their values can't be changed.

/// One choice of an exclusive set.
class NITFVoidProperty : public NITFPropertyOf<NITFVoidProperty> {
 public:
  explicit NITFVoidProperty(NITFPropertyFacts const& facts) : NITFPropertyOf(facts) {
    // The id and its texts say it all; there is no value to read.
    dataType_ = NoValue;
  }
};

class NITFStringProperty
    : public NITFPropertyOf<NITFStringProperty, Orvi::FormatCodecStringProperty> {
 public:
  NITFStringProperty(Orvi::StringBuffer const& text, NITFPropertyFacts const& facts,
                     bool isMultiLine)
      : NITFPropertyOf(facts, text, text.numDataBytes()) {
    stringType_ = isMultiLine ? 1 : 0;
  }
};

class NITFIntProperty
    : public NITFPropertyOf<NITFIntProperty, Orvi::FormatCodecIntProperty> {
 public:
  // The base takes three numbers; giving the same one for each leaves no room for another value.
  NITFIntProperty(int value, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, value, value, value) {}
};

class NITFDoubleProperty
    : public NITFPropertyOf<NITFDoubleProperty, Orvi::FormatCodecDoubleProperty> {
 public:
  NITFDoubleProperty(double value, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, value, value, value) {}
};

class NITFBooleanProperty
    : public NITFPropertyOf<NITFBooleanProperty, Orvi::FormatCodecBooleanProperty> {
 public:
  NITFBooleanProperty(bool value, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, value) {}
};

class NITFDateProperty
    : public NITFPropertyOf<NITFDateProperty, Orvi::FormatCodecDateProperty> {
 public:
  // Only the year is given; the rest of the date is left to the base.
  NITFDateProperty(int year, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, year) {}
};

class NITFDateTimeProperty : public NITFPropertyOf<NITFDateTimeProperty> {
 public:
  struct Fields {
    // The full year is century * 100 + year: 1998 is century 19 and year 98. The month is 0 after
    // a short text or an unknown name of a month.
    int century = 0, year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    bool operator==(Fields const&) const = default;
  };

  /// Of "CCYYMMDDhhmmss", or "DDhhmmssZMONYY" as version 2.0 has it. A shorter text gives
  /// zeros.
  NITFDateTimeProperty(Orvi::StringBuffer const& text, NITFPropertyFacts const& facts);

  // Refers into the property, so it is valid only as long as that lives.
  Fields const& fields() const { return fields_; }

 private:
  Fields fields_;
};

/// Known by its name, not as the colour of a frame.
class NITFFileColorProperty
    : public NITFPropertyOf<NITFFileColorProperty, Orvi::FormatCodecColorProperty> {
 public:
  NITFFileColorProperty(ColorType type, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, type) {
    // Must stay in the body: there it replaces what the constructor of the base has set.
    identifier_ = NamedProperty;
  }
};

class NITFColorProperty
    : public NITFPropertyOf<NITFColorProperty, Orvi::FormatCodecColorProperty> {
 public:
  // Leaves identifier_ as the base sets it, unlike NITFFileColorProperty.
  NITFColorProperty(ColorType type, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, type) {}
};

class NITFPointProperty
    : public NITFPropertyOf<NITFPointProperty, Orvi::FormatCodecPointProperty> {
 public:
  NITFPointProperty(double x, double y, NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, x, y) {}
};

class NITFLatLonProperty
    : public NITFPropertyOf<NITFLatLonProperty, Orvi::FormatCodecLatLonProperty> {
 public:
  NITFLatLonProperty(int latitudeDegrees, unsigned int latitudeMinutes,
                     double latitudeSeconds, int longitudeDegrees,
                     unsigned int longitudeMinutes, double longitudeSeconds,
                     NITFPropertyFacts const& facts);
};

class NITFExclusivePropertySet
    : public NITFPropertyOf<NITFExclusivePropertySet,
                            Orvi::FormatCodecExclusivePropertySetInterface> {
 public:
  explicit NITFExclusivePropertySet(NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts) {}
};

/// Known by its name, not as the association of a frame.
class NITFAttachmentLevel
    : public NITFPropertyOf<NITFAttachmentLevel, Orvi::FormatCodecAssociation> {
 public:
  NITFAttachmentLevel(AssociationType type, int frameIndex,
                      NITFPropertyFacts const& facts)
      : NITFPropertyOf(facts, type, frameIndex) {
    identifier_ = NamedProperty;
  }
};

// --- What clients ask any format for

class NITFTransparency
    : public NITFPropertyOf<NITFTransparency, Orvi::FormatCodecTransparency> {
 public:
  // Takes no facts, as these never vary: the texts for name and description follow from the id,
  // and KeyColors goes on to the base.
  NITFTransparency()
      : NITFPropertyOf({.id = Transparency, .usage = NoUsage}, KeyColors) {}
};

class NITFVoidData
    : public NITFPropertyOf<NITFVoidData, Orvi::FormatCodecVoidDataProperty> {
 public:
  NITFVoidData()
      : NITFPropertyOf(
            {.id = NoDataValue, .isRequired = false, .usage = InformationUsage}) {}
};

class NITFSampleFormat
    : public NITFPropertyOf<NITFSampleFormat, Orvi::FormatCodecSampleFormatProperty> {
 public:
  explicit NITFSampleFormat(SampleFormat format)
      : NITFPropertyOf({.id = ValueFormat}, format) {}
};

class NITFAssociation
    : public NITFPropertyOf<NITFAssociation, Orvi::FormatCodecAssociation> {
 public:
  // Unlike NITFAttachmentLevel it keeps the identifier of the base, and it isn't required.
  NITFAssociation(AssociationType type, int frameIndex)
      : NITFPropertyOf({.id = Association, .isRequired = false}, type, frameIndex) {}
};

// Goes straight to CodecProperty without a NITFProperty and its id; hence the text numbers are
// given outright and no level is set here.
class NITFCorrelationSet
    : public CodecSupport::CodecProperty<NITFCorrelationSet,
                                         Orvi::FormatCodecCorrelationSet> {
 public:
  NITFCorrelationSet()
      : CodecProperty(
            {.nameText = 24262, .descriptionText = 24263, .usage = CorrelationUsage}) {}
};

// --- Whole extensions

template <typename Own, typename Fields>
class NITFExtensionProperty : public NITFPropertyOf<Own> {
 public:
  Fields const& fields() const { return fields_; }

 protected:
  // Marks each extension as not required. `fields` is taken by value and moved on, so a temporary
  // costs no copy of its texts.
  NITFExtensionProperty(NITFProperty::NITFPropertyId id, Fields fields)
      : NITFPropertyOf<Own>({.id = id, .isRequired = false}),
        fields_(std::move(fields)) {}

 private:
  Fields fields_;
};

/// How an image was taken, as far as it limits its use.
struct NITFUSE00AInfo {
  // The numbers have no defaults, so an object made without an initializer holds undefined values;
  // use00aOf names each of them.
  int angleToNorth;
  double meanGroundSampleDistance;
  int dynamicRange;
  double obliquityAngle;
  double rollAngle;
  int numReferenceLines;
  int revolutionNumber;
  int numSegments;
  int maxLinesPerSegment;
  double sunElevation;
  double sunAzimuth;
};

class NITFUSE00AProperty
    : public NITFExtensionProperty<NITFUSE00AProperty, NITFUSE00AInfo> {
 public:
  explicit NITFUSE00AProperty(char** metadata);
};

/// The standard identifier of an image.
struct NITFSTDIDCInfo {
  // Texts are as stdidcOf cuts them, here to 14 characters at most; they can be shorter.
  std::string acquisitionDate;
  std::string mission;
  std::string pass;
  int operationNumber;
  std::string startSegment;
  int reprocessingNumber;
  std::string replay;
  int startColumn;
  int startRow;
  std::string endSegment;
  int endColumn;
  int endRow;
  std::string country;
  int worldAeronauticalChart;
  std::string location;
};

class NITFSTDIDCProperty
    : public NITFExtensionProperty<NITFSTDIDCProperty, NITFSTDIDCInfo> {
 public:
  explicit NITFSTDIDCProperty(char** metadata);
};

class NITFICHIPBProperty
    : public NITFExtensionProperty<NITFICHIPBProperty, NITFICHIPBInfo> {
 public:
  // Copies the fields, so `info` needn't outlive the call. Null gives a value-initialised struct
  // instead of an error.
  explicit NITFICHIPBProperty(NITFICHIPBInfo const* info)
      : NITFExtensionProperty(ICHIPB, info ? *info : NITFICHIPBInfo()) {}
};

class NITFRPC00BProperty
    : public NITFExtensionProperty<NITFRPC00BProperty, NITFRPC00BInfo> {
 public:
  // Null is allowed here too, and the fields don't show whether they come from an extension or
  // from the default.
  explicit NITFRPC00BProperty(NITFRPC00BInfo const* info)
      : NITFExtensionProperty(RPC00B, info ? *info : NITFRPC00BInfo()) {}
};
