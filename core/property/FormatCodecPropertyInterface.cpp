/*
 * Gives read access to the traits that properties have in common, such as identifier, data type,
 * level and name. The getters only report stored members; derived constructors fill in those that
 * tell their kind, and calling code can sort properties by them without knowing the class.
 */
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

FormatCodecPropertyInterface::FormatCodecPropertyInterface() = default;

// Derived clone() methods rely on this copy to carry the common traits along.
FormatCodecPropertyInterface::FormatCodecPropertyInterface(
    FormatCodecPropertyInterface const& other) = default;

FormatCodecPropertyInterface& FormatCodecPropertyInterface::operator=(
    FormatCodecPropertyInterface const& other) = default;

FormatCodecPropertyInterface::~FormatCodecPropertyInterface() = default;

FormatCodecPropertyInterface::PropertyIdentifier
FormatCodecPropertyInterface::getIdentifier() const {
  return identifier_;
}

int FormatCodecPropertyInterface::getDataType() const { return dataType_; }

bool FormatCodecPropertyInterface::isRequired() const { return required_; }

bool FormatCodecPropertyInterface::isContextSensitive() const {
  return contextSensitive_;
}

// Refers to the property's own member, so copy the text if it must outlive the property. The same
// goes for getName().
StringBuffer const& FormatCodecPropertyInterface::getDescription() const {
  return description_;
}

StringBuffer const& FormatCodecPropertyInterface::getName() const { return name_; }

int FormatCodecPropertyInterface::getUsage() const { return usage_; }

FormatCodecPropertyInterface::PropertyLevel FormatCodecPropertyInterface::getLevel()
    const {
  return level_;
}

}  // namespace Orvi
