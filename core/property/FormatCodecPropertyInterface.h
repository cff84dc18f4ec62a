#pragma once

#include <cstdint>

#include "core/base/StringBuffer.h"

namespace Orvi {

/// One piece of metadata of a frame, or one option of a writer. A value: who receives one
/// from a frame or descriptor owns it; lists and sets own clones.
class FormatCodecPropertyInterface {
 public:
  enum PropertyIdentifier : std::int32_t {
    /// Known by its name only.
    NamedProperty = 0,
    ReservedProperty = 1,
    CompressionProperty = 2,
    DensityProperty = 3,
    DataOrganizationProperty = 4,
    AssociationProperty = 5,
    TransparencyProperty = 6,
    CorrelationProperty = 7,
    ColorProperty = 8,
    MultispectralReferenceNameProperty = 9,
    MultispectralBandNameProperty = 10,
    MultispectralBucketProperty = 11,
    LatLonProperty = 12,
    PointProperty = 13,
    SampleFormatProperty = 14,
    VoidDataProperty = 15,
    CorrelationSetProperty = 16,
    ChannelOrderProperty = 17,
  };

  /// Kinds of value, as getDataType() answers them.
  enum PropertyDataType : std::int32_t {
    Unclassified = 0,
    /// Only a name and a description, such as one choice of an exclusive set.
    NoValue = 1,
    BooleanValue = 2,
    IntValue = 3,
    DoubleValue = 4,
    TextValue = 5,
    InclusiveSet = 6,
    ExclusiveSet = 7,
    DateValue = 8,
    /// A class of its own.
    StructuredValue = 9,
  };

  /// Kinds of use, as getUsage() answers them.
  enum PropertyUsage : std::int32_t {
    NoUsage = -1,
    CorrelationUsage = 1,
    InformationUsage = 2,
    CompressionUsage = 3,
  };

  enum PropertyLevel : std::int32_t {
    NoLevel = -1,
    OrdinaryLevel = 1,
    MultispectralBucketLevel = 2,
    MultispectralReferenceLevel = 3,
  };

  virtual ~FormatCodecPropertyInterface();

  /// A new copy of the complete object.
  virtual FormatCodecPropertyInterface* clone() const = 0;
  virtual PropertyIdentifier getIdentifier() const;
  virtual int getDataType() const;
  /// Whether a writer must be given the property.
  virtual bool isRequired() const;
  /// Whether meaning or range depend on other settings of the frame.
  virtual bool isContextSensitive() const;
  virtual StringBuffer const& getDescription() const;
  virtual StringBuffer const& getName() const;
  virtual int getUsage() const;
  virtual PropertyLevel getLevel() const;

 protected:
  FormatCodecPropertyInterface();
  FormatCodecPropertyInterface(FormatCodecPropertyInterface const& other);
  FormatCodecPropertyInterface& operator=(FormatCodecPropertyInterface const& other);

  // Set by the constructors of the classes below.
  PropertyIdentifier identifier_ = NamedProperty;
  int dataType_ = Unclassified;
  bool required_ = false;
  bool contextSensitive_ = false;
  StringBuffer name_;
  StringBuffer description_;
  int usage_ = NoUsage;
  PropertyLevel level_ = NoLevel;
};

}  // namespace Orvi
