/*
 * Declares the properties that carry the items of a DOQ header. A DoqItem settles the name and id
 * of a property; DoqItemProperty joins these to a value type of the framework, and DoqProperty
 * lets a caller ask for the id. Compounds are sets of such properties. The datum and the image
 * list are split in two: one class has the accessors, and an Internal one derived from it fills
 * the set. The correlation classes take their facts from a DoqItem but have no DoqPropertyId.
 */
#pragma once

#include <array>
#include <optional>
#include <span>

#include "core/base/Point2d.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecCorrelationSet.h"
#include "core/property/FormatCodecDateProperty.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecInclusivePropertySetInterface.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecLatLonProperty.h"
#include "core/property/FormatCodecPointProperty.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/DOQ/DoqFormatCodec.h"
#include "formats/DOQ/DoqHeader.h"
#include "formats/DOQ/DoqLocal.h"

// The accessors of compound properties answer a new copy of the member, which is the
// caller's, or null.

/// What the items of a DOQ header are known by.
class DoqProperty {
 public:
  explicit DoqProperty(DoqFormatCodec::DoqPropertyId id) : doqPropertyId_(id) {}
  virtual ~DoqProperty() = default;

  // For Member the id says no more than that, and the name must tell which part it is.
  virtual DoqFormatCodec::DoqPropertyId getDoqPropertyId() const {
    return doqPropertyId_;
  }

 private:
  DoqFormatCodec::DoqPropertyId doqPropertyId_;
};

/// Which item a property is: one with an identifier, or a member with its name.
struct DoqItem {
  // Both constructors are implicit, so an enumerator can stand where a DoqItem is wanted.
  // Quadrangle gives id 1 and text 16115. Member has no text in nameText(), so members come in by
  // their names instead.
  DoqItem(DoqFormatCodec::DoqPropertyId item)
      : id(item), nameText(DoqLocal::nameText(item)) {}
  // StateText, for one, gives id 18 and text 16119.
  DoqItem(DoqLocal::Text name) : id(DoqFormatCodec::Member), nameText(name) {}

  CodecSupport::PropertyFacts facts() const;

  DoqFormatCodec::DoqPropertyId id;
  unsigned int nameText;
};

// Own is the class being defined and Base the framework's property type. The identifier is set in
// the body, after Base has been constructed, so it replaces whatever Base chose.
template <typename Own, typename Base>
class DoqItemProperty : public CodecSupport::CodecProperty<Own, Base, DoqProperty> {
 protected:
  template <typename... Arguments>
  explicit DoqItemProperty(DoqItem item, Arguments const&... arguments)
      : CodecSupport::CodecProperty<Own, Base, DoqProperty>(
            item.facts(), DoqProperty(item.id), arguments...) {
    // Points and positions too are known by their names.
    this->identifier_ = Base::NamedProperty;
  }
};

// For properties that hold others. Their constructors append the members in the body, once the set
// exists.
template <typename Own>
using DoqCompound = DoqItemProperty<Own, Orvi::FormatCodecInclusivePropertySetInterface>;

// Passes the size along with the text, so the two must come from the same buffer.
class DoqStringProperty
    : public DoqItemProperty<DoqStringProperty, Orvi::FormatCodecStringProperty> {
 public:
  DoqStringProperty(DoqItem item, Orvi::StringBuffer const& text)
      : DoqItemProperty(item, text, text.numDataBytes()) {}
};

class DoqDateProperty
    : public DoqItemProperty<DoqDateProperty, Orvi::FormatCodecDateProperty> {
 public:
  DoqDateProperty(DoqItem item, DoqHeader::ImageDate const& date)
      : DoqItemProperty(item, date.year, date.month, date.day) {}
  // For a date without a day.
  DoqDateProperty(DoqItem item, int year, int month)
      : DoqItemProperty(item, year, month) {}
};

class DoqIntProperty
    : public DoqItemProperty<DoqIntProperty, Orvi::FormatCodecIntProperty> {
 public:
  DoqIntProperty(DoqItem item, int value) : DoqItemProperty(item, value, value, value) {}
};

class DoqDoubleProperty
    : public DoqItemProperty<DoqDoubleProperty, Orvi::FormatCodecDoubleProperty> {
 public:
  DoqDoubleProperty(DoqItem item, double value)
      : DoqItemProperty(item, value, value, value) {}
};

class DoqInternalLatLong
    : public DoqItemProperty<DoqInternalLatLong, Orvi::FormatCodecLatLonProperty> {
 public:
  // Its fields have the types that the angle getters of DoqHeader fill. Angles that weren't read
  // stay at 0 0 0.
  struct Angle {
    int degrees = 0;
    unsigned int minutes = 0;
    double seconds = 0;
  };

  DoqInternalLatLong(DoqItem item, Angle const& latitude, Angle const& longitude);
};

/// Its clones are plain points.
class DoqCoordinatePair
    : public DoqItemProperty<DoqCoordinatePair, Orvi::FormatCodecPointProperty> {
 public:
  DoqCoordinatePair(DoqItem item, Orvi::Point2d const& point)
      : DoqItemProperty(item, point.x, point.y) {}

  // A copy must be looked up as a FormatCodecPointProperty, as DoqDatum does; a cast to
  // DoqCoordinatePair fails on it.
  Orvi::FormatCodecPropertyInterface* clone() const override;
};

class DoqQuadrangle : public DoqCompound<DoqQuadrangle> {
 public:
  /// An empty quadrant is left out.
  DoqQuadrangle(Orvi::StringBuffer const& name, Orvi::StringBuffer const& quadrant,
                DoqInternalLatLong northwest, DoqInternalLatLong southeast,
                DoqHeader::ImageDate const& produced);

  // Each call clones, so keep the result if the value is needed twice.
  Orvi::FormatCodecStringProperty* quadrangleName() const;
  // Null when the quadrant was empty at construction.
  Orvi::FormatCodecStringProperty* quadrant() const;
  Orvi::FormatCodecLatLonProperty* northwestLatLon() const;
  Orvi::FormatCodecLatLonProperty* southeastLatLon() const;
  Orvi::FormatCodecDateProperty* productionDate() const;
  // Takes a text number such as DoqLocal::QuadrantText, not a DoqPropertyId.
  Orvi::FormatCodecPropertyInterface* findProperty(unsigned int nameText) const;
};

// Members keep the order of the span. Indexes run from 0 to numStates() - 1, and others give null.
class DoqStateList : public DoqCompound<DoqStateList> {
 public:
  explicit DoqStateList(std::span<Orvi::StringBuffer const> states);

  int numStates() const { return getNumProperties(); }
  Orvi::FormatCodecStringProperty* state(int index) const;
};

// Works like DoqStateList, with its members under NationText.
class DoqNationList : public DoqCompound<DoqNationList> {
 public:
  explicit DoqNationList(std::span<Orvi::StringBuffer const> nations);

  int numNations() const { return getNumProperties(); }
  Orvi::FormatCodecStringProperty* nation(int index) const;
};

// Has accessors but no way to fill the set: the constructor is protected and appends nothing,
// which is left to DoqInternalDatum. Code that is given a datum needs this type alone.
class DoqDatum : public Orvi::FormatCodecInclusivePropertySetInterface,
                 public DoqProperty {
 public:
  Orvi::FormatCodecStringProperty* horizontalDatum() const;
  Orvi::FormatCodecPointProperty* origin() const;
  Orvi::FormatCodecPointProperty* NWCorner() const;
  Orvi::FormatCodecPointProperty* NECorner() const;
  Orvi::FormatCodecPointProperty* SECorner() const;
  Orvi::FormatCodecPointProperty* SWCorner() const;
  Orvi::FormatCodecPropertyInterface* findProperty(unsigned int nameText) const;

 protected:
  explicit DoqDatum(DoqFormatCodec::DoqPropertyId id) : DoqProperty(id) {}
};

// The members have the same names whichever id is passed, so the id and its name are what tell one
// datum from another.
class DoqInternalDatum : public CodecSupport::CodecProperty<DoqInternalDatum, DoqDatum> {
 public:
  /// The origin, then the corners clockwise from the north-west one.
  using Points = std::array<Orvi::Point2d, 5>;

  DoqInternalDatum(DoqFormatCodec::DoqPropertyId id, Orvi::StringBuffer const& name,
                   Points const& points);
};

// One source image, itself a member of a DoqImageIdList under the name SourceImageText.
class DoqImageId : public DoqCompound<DoqImageId> {
 public:
  DoqImageId(Orvi::StringBuffer const& identifier, DoqHeader::ImageDate const& date);

  Orvi::FormatCodecStringProperty* imageId() const;
  Orvi::FormatCodecDateProperty* imageDate() const;
};

// Finds its entries by a cast to DoqImageId, so a member of another type answers null like a bad
// index.
class DoqImageIdList : public DoqCompound<DoqImageIdList> {
 public:
  // Starts empty; DoqInternalImageIdList appends the images.
  DoqImageIdList() : DoqItemProperty(DoqFormatCodec::SourceImages) {}

  int numImages() const { return getNumProperties(); }
  Orvi::FormatCodecStringProperty* imageId(int index) const;
  Orvi::FormatCodecDateProperty* imageDate(int index) const;
};

/// Its clones are plain lists.
class DoqInternalImageIdList : public DoqImageIdList {
 public:
  /// At least one of each. Of the fewer, the last serves for the rest.
  DoqInternalImageIdList(std::span<Orvi::StringBuffer const> identifiers,
                         std::span<DoqHeader::ImageDate const> dates);
};

// Adds an optional coordinate system text to the framework's correlation. Not being a DoqProperty,
// it is known by its name alone.
class DoqCorrelation
    : public CodecSupport::CodecProperty<DoqCorrelation, Orvi::FormatCodecCorrelation> {
 public:
  explicit DoqCorrelation(DoqLocal::Text name) : CodecProperty(DoqItem(name).facts()) {}

  bool hasCoordinateSystemDescription() const override;
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;
  void setCoordinateSystemDescription(Orvi::StringBuffer const& text);

 private:
  // Unset and empty differ: once the setter has run, even an empty text counts as present.
  std::optional<Orvi::StringBuffer> coordinateSystem_;
};

// Differs from its base by its facts: the name is text 16187 and the description 16188.
class DoqCorrelationSet
    : public CodecSupport::CodecProperty<DoqCorrelationSet,
                                         Orvi::FormatCodecCorrelationSet> {
 public:
  DoqCorrelationSet() : CodecProperty(DoqItem(DoqLocal::CorrelationSetText).facts()) {}
};
