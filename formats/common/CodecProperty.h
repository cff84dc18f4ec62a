#pragma once

#include <utility>

#include "core/property/FormatCodecPropertyInterface.h"
#include "formats/common/CodecSupport.h"

namespace CodecSupport {

/// How a codec presents a property.
struct PropertyFacts {
  unsigned int nameText = 0;
  unsigned int descriptionText = 0;
  int usage = Orvi::FormatCodecPropertyInterface::NoUsage;  // leaves that of the class
  bool isRequired = false;
  bool isContextSensitive = false;
};

/// For a property whose description is the text after its name.
constexpr PropertyFacts named(unsigned int nameText, int usage) {
  return {.nameText = nameText, .descriptionText = nameText + 1, .usage = usage};
}

/// A property class of the framework as a codec's own, with its texts and its clone():
///
///     class DemIntProperty
///         : public CodecSupport::CodecProperty<
///               DemIntProperty, Orvi::FormatCodecIntProperty, DemProperty> {
///      public:
///       DemIntProperty(int value, DemProperty::Id id, CodecSupport::PropertyFacts facts)
///           : CodecProperty(facts, DemProperty(id), value, value, value) {}
///     };
///
/// A `Tag`, if there is one, is what clients know the codec's properties by. Nothing is
/// added to the virtual operations of `Base`.
template <typename Own, typename Base, typename... Tag>
class CodecProperty : public Base, public Tag... {
 public:
  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new Own(static_cast<Own const&>(*this));
  }

 protected:
  template <typename... Arguments>
  explicit CodecProperty(PropertyFacts const& facts, Tag const&... tag,
                         Arguments&&... arguments)
      : Base(std::forward<Arguments>(arguments)...), Tag(tag)... {
    this->name_ = codecText(facts.nameText);
    this->description_ = codecText(facts.descriptionText);
    if (facts.usage != Base::NoUsage) this->usage_ = facts.usage;
    this->required_ = facts.isRequired;
    this->contextSensitive_ = facts.isContextSensitive;
    if (this->level_ == Base::NoLevel) this->level_ = Base::OrdinaryLevel;
  }
};

}  // namespace CodecSupport
