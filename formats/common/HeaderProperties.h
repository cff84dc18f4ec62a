/*
 * Turns the values of a parsed header into property objects and collects them in a list. A codec
 * calls the typed methods of `HeaderAppender`; `make` adds the name, description and required flag
 * that `Tag` gives for the id, and the finished object goes to the list. The property classes
 * differ in the base they wrap and the values they hand it, and all are built through
 * `HeaderProperty`, which applies the rules of the tag. `HeaderNames` goes the other way and tells
 * from an id or a name whether a header property is meant. Both sides rest on the same numbering:
 * ids of header values run from 1 up to, but not including, `Tag::Choice`.
 */
#pragma once

#include <initializer_list>
#include <utility>

#include "core/property/FormatCodecBooleanProperty.h"
#include "core/property/FormatCodecDateProperty.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecExclusivePropertySetInterface.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecLatLonProperty.h"
#include "core/property/FormatCodecPointProperty.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/common/text/SameName.h"

/// The values of a file's header as properties that can't be changed, one class a kind of
/// value. `Tag` is the class by which clients know those of one format. It is made of a
/// `Tag::Id`, and tells their `Tag::headerUsage` and whether points and positions keep
/// the identifier of their kind (`Tag::keepsIdentifiers`).
namespace CodecSupport {

// `Own` is the finished class itself, handed down to `CodecProperty`; `Base` is the library's
// property for that kind of value.
template <typename Own, typename Base, typename Tag>
class HeaderProperty : public CodecProperty<Own, Base, Tag> {
 protected:
  // What follows `isRequired` is forwarded untouched, so a derived class must give these arguments
  // in the order that the constructor of its base takes them.
  template <typename... Arguments>
  HeaderProperty(unsigned int name, unsigned int description, typename Tag::Id id,
                 bool isRequired, Arguments&&... arguments)
      : CodecProperty<Own, Base, Tag>({name, description, Tag::headerUsage, isRequired},
                                      Tag(id), std::forward<Arguments>(arguments)...) {
    // Stands in the body because the base constructors have run by then, so this replaces the
    // identifier they chose. `this->` is needed: the member belongs to a base that depends on
    // template parameters.
    if (!Tag::keepsIdentifiers) this->identifier_ = Base::NamedProperty;
  }
};

/// One choice of a `HeaderChoices`.
template <typename Tag>
class HeaderChoice
    : public HeaderProperty<HeaderChoice<Tag>, Orvi::FormatCodecPropertyInterface, Tag> {
 public:
  // `HeaderChoice::HeaderProperty` is the base's own name found through the class, which spares
  // its template arguments here and in the classes below.
  HeaderChoice(unsigned int name, unsigned int description, typename Tag::Id id,
               bool isRequired)
      : HeaderChoice::HeaderProperty(name, description, id, isRequired) {
    // A choice carries no value; its name is all it says.
    this->dataType_ = HeaderChoice::NoValue;
    // Replaces the `Tag::headerUsage` that the base constructor was given.
    this->usage_ = HeaderChoice::CorrelationUsage;
  }
};

// Begins without choices and without a selection of its own; `HeaderAppender::AppendChoices` adds
// both before the set goes to a list.
template <typename Tag>
class HeaderChoices
    : public HeaderProperty<HeaderChoices<Tag>,
                            Orvi::FormatCodecExclusivePropertySetInterface, Tag> {
 public:
  HeaderChoices(unsigned int name, unsigned int description, typename Tag::Id id,
                bool isRequired)
      : HeaderChoices::HeaderProperty(name, description, id, isRequired) {}
};

template <typename Tag>
class HeaderString
    : public HeaderProperty<HeaderString<Tag>, Orvi::FormatCodecStringProperty, Tag> {
 public:
  // The base takes the text together with its size in bytes, so the size is that of this very
  // text.
  HeaderString(Orvi::StringBuffer const& text, unsigned int name,
               unsigned int description, typename Tag::Id id, bool isRequired)
      : HeaderString::HeaderProperty(name, description, id, isRequired, text,
                                     text.numDataBytes()) {}
};

/// `Base` has limits: both are the value.
template <typename Tag, typename Base, typename Number>
class HeaderNumber : public HeaderProperty<HeaderNumber<Tag, Base, Number>, Base, Tag> {
 public:
  // A value of 300 is passed as 300, 300, 300, which leaves 300 as the only number within the
  // limits.
  HeaderNumber(Number value, unsigned int name, unsigned int description,
               typename Tag::Id id, bool isRequired)
      : HeaderNumber::HeaderProperty(name, description, id, isRequired, value, value,
                                     value) {}
};
// Aliases that need the tag alone, so that the appender can name numbers like its other kinds.
template <typename Tag>
using HeaderInt = HeaderNumber<Tag, Orvi::FormatCodecIntProperty, int>;
template <typename Tag>
using HeaderDouble = HeaderNumber<Tag, Orvi::FormatCodecDoubleProperty, double>;

template <typename Tag>
class HeaderBoolean
    : public HeaderProperty<HeaderBoolean<Tag>, Orvi::FormatCodecBooleanProperty, Tag> {
 public:
  HeaderBoolean(bool value, unsigned int name, unsigned int description,
                typename Tag::Id id, bool isRequired)
      : HeaderBoolean::HeaderProperty(name, description, id, isRequired, value) {}
};

template <typename Tag>
class HeaderDate
    : public HeaderProperty<HeaderDate<Tag>, Orvi::FormatCodecDateProperty, Tag> {
 public:
  // The two constructors are told apart by their count of arguments, five here and six with a
  // month, not by the types of month and name.
  HeaderDate(int year, unsigned int name, unsigned int description, typename Tag::Id id,
             bool isRequired)
      : HeaderDate::HeaderProperty(name, description, id, isRequired, year) {}
  HeaderDate(int year, int month, unsigned int name, unsigned int description,
             typename Tag::Id id, bool isRequired)
      : HeaderDate::HeaderProperty(name, description, id, isRequired, year, month) {}
};

template <typename Tag>
class HeaderPoint
    : public HeaderProperty<HeaderPoint<Tag>, Orvi::FormatCodecPointProperty, Tag> {
 public:
  HeaderPoint(double x, double y, unsigned int name, unsigned int description,
              typename Tag::Id id, bool isRequired)
      : HeaderPoint::HeaderProperty(name, description, id, isRequired, x, y) {}
};

template <typename Tag>
class HeaderLatLon
    : public HeaderProperty<HeaderLatLon<Tag>, Orvi::FormatCodecLatLonProperty, Tag> {
 public:
  /// In seconds of arc, which keep their sign within the first degree too.
  HeaderLatLon(double latitude, double longitude, unsigned int name,
               unsigned int description, typename Tag::Id id, bool isRequired)
      : HeaderLatLon::HeaderProperty(name, description, id, isRequired) {
    // Minus half a degree is -1800 here. Split into degrees and minutes it would begin with a 0,
    // which can't carry the sign.
    this->setArcSeconds(latitude, longitude);
  }
};

/// Fills a list with them. `Tag::nameText(id)` is the number of a property's name, and
/// that of its description follows; `Tag::isRequiredId(id)` tells the rest.
template <typename Tag>
class HeaderAppender {
 public:
  using Id = typename Tag::Id;

  // Keeps a reference, so the list must outlive the appender.
  explicit HeaderAppender(PropertyList& list) : list_(list) {}

  void AppendStringProp(Id id, char const* text) {
    append<HeaderString<Tag>>(id, Orvi::AsciiStringBuffer(text));
  }
  void AppendIntProp(Id id, int value) { append<HeaderInt<Tag>>(id, value); }
  void AppendDoubleProp(Id id, double value) { append<HeaderDouble<Tag>>(id, value); }
  void AppendBoolProp(Id id, bool value) { append<HeaderBoolean<Tag>>(id, value); }
  // Without a month the -1 is passed on as the month, so a year alone goes through the constructor
  // with six arguments too.
  void AppendDateProp(Id id, int year, int month = -1) {
    append<HeaderDate<Tag>>(id, year, month);
  }
  void AppendPointProp(Id id, double x, double y) { append<HeaderPoint<Tag>>(id, x, y); }
  void AppendLatLonProp(Id id, double latitude, double longitude) {
    append<HeaderLatLon<Tag>>(id, latitude, longitude);
  }
  /// A set whose selection is none of its choices is left out.
  void AppendChoices(Id id, std::initializer_list<unsigned int> names,
                     unsigned int description, int selected) {
    // `selected` counts from 0: of three names, 2 is the last that passes and 3 is left out.
    // `std::cmp_greater_equal` compares the int with the unsigned size by value, without a
    // conversion that would change a negative number.
    if (selected < 0 || std::cmp_greater_equal(selected, names.size())) return;
    auto set = make<HeaderChoices<Tag>>(id);
    // The choices are added in the order of `names`, so a position there is also the index to
    // select. All share one description.
    for (unsigned int const name : names) AppendVoidProp(set, name, description);
    set.setSelectedIndex(selected);
    // The set is complete before it is handed over, and it is a local object: this relies on the
    // list keeping a copy, as `append` does with its temporaries.
    list_.appendProperty(&set);
  }
  void append(Orvi::FormatCodecPropertyInterface const& property) {
    list_.appendProperty(&property);
  }

 private:
  static void AppendVoidProp(HeaderChoices<Tag>& set, unsigned int name,
                             unsigned int description) {
    // Each choice has the id `Tag::Choice`, just past the header values, so `HeaderNames` doesn't
    // take it for one of them. Whether it is required follows its set.
    HeaderChoice<Tag> choice(name, description, Tag::Choice, set.isRequired());
    set.appendProperty(&choice);
  }
  // Values come first, then name, description, id and the required flag. A new kind of property
  // must take its arguments in that order to be built here. A set of choices passes no values at
  // all.
  template <typename Kind, typename... Values>
  static Kind make(Id id, Values const&... values) {
    return Kind(values..., Tag::nameText(id), Tag::nameText(id) + 1, id,
                Tag::isRequiredId(id));
  }
  template <typename Kind, typename... Values>
  void append(Id id, Values const&... values) {
    // Calls the public `append`, not this template again, since `Kind` can't be deduced from an
    // argument.
    append(make<Kind>(id, values...));
  }

  PropertyList& list_;
};

/// The names of a format's header properties.
template <typename Tag>
struct HeaderNames {
  /// False for what is no value of the header.
  static bool getPropertyName(typename Tag::Id id, Orvi::StringBuffer& name) {
    // Comparing with 1 needs a `Tag::Id` that converts to int, which a scoped enum doesn't. For an
    // id out of range `name` stays as it was.
    if (id < 1 || id >= Tag::Choice) return false;
    name = codecText(Tag::nameText(id));
    return true;
  }
  static bool isPropertyName(typename Tag::Id id, Orvi::StringBuffer const& name) {
    Orvi::StringBuffer own;
    return getPropertyName(id, own) && isSameString(own, name);
  }
  /// Whether a client who asks for that means one of them.
  static bool hasProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
      Orvi::StringBuffer const* name) {
    // A request by any other identifier is refused before a name is looked at.
    if (identifier != Orvi::FormatCodecPropertyInterface::NamedProperty) return false;
    // A null `name` ends the loop at once and answers false. Otherwise the text of each id is
    // fetched until one matches.
    for (int id = 1; name && id < Tag::Choice; ++id)
      if (isPropertyName(static_cast<typename Tag::Id>(id), *name)) return true;
    return false;
  }
  /// Texts of different character widths are never the same.
  static bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b) {
    return sameTextAndWidth(a, b);
  }
};

}  // namespace CodecSupport
