/*
 * Keeps an owned list of property clones and one cursor over it. A walk calls start(), then
 * openProperty() and step() until endOfList(). Storage and null or range checks are left to
 * PropertyArray. The lookup by identifier scans from the front and never touches the cursor, so it
 * may be used in the middle of a walk.
 */
#include "core/property/FormatCodecPropertySetIterator.h"

namespace Orvi {

FormatCodecPropertySetIterator::FormatCodecPropertySetIterator() = default;

FormatCodecPropertySetIterator::FormatCodecPropertySetIterator(int capacity)
    : properties_(capacity) {}

FormatCodecPropertySetIterator::FormatCodecPropertySetIterator(
    FormatCodecPropertySetIterator const& other)
    : properties_(other.properties_) {}

FormatCodecPropertySetIterator::~FormatCodecPropertySetIterator() = default;

void FormatCodecPropertySetIterator::start() { cursor_ = 0; }

void FormatCodecPropertySetIterator::step() {
  // The cursor stops at the count and never passes it, which the equality test in endOfList()
  // relies on. With two properties it rests at 2; after one more append, openProperty() gives the
  // new one.
  if (!endOfList()) ++cursor_;
}

bool FormatCodecPropertySetIterator::endOfList() {
  return cursor_ == properties_.count();
}

int FormatCodecPropertySetIterator::numProperties() { return properties_.count(); }

FormatCodecPropertyInterface* FormatCodecPropertySetIterator::openProperty() {
  return endOfList() ? nullptr : properties_.at(cursor_);
}

FormatCodecPropertyInterface* FormatCodecPropertySetIterator::openProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  for (int i = 0; i < properties_.count(); ++i) {
    FormatCodecPropertyInterface* const property = properties_.at(i);
    if (property && property->getIdentifier() == identifier) return property;
  }
  return nullptr;
}

void FormatCodecPropertySetIterator::closeProperty() {}

void FormatCodecPropertySetIterator::setProperty(
    int index, FormatCodecPropertyInterface const* property) {
  properties_.set(index, property);
}

void FormatCodecPropertySetIterator::appendProperty(
    FormatCodecPropertyInterface const* property) {
  properties_.append(property);
}

}  // namespace Orvi
