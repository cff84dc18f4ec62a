/*
 * Stores clones of properties in a vector of slots, filled from the front without gaps. The count
 * tells how many are in use; slots behind it are spare and null.
 */
#include "core/property/PropertyArray.h"

#include <algorithm>
#include <utility>

namespace Orvi {

namespace {

std::unique_ptr<FormatCodecPropertyInterface> cloneOf(
    FormatCodecPropertyInterface const* property) {
  return std::unique_ptr<FormatCodecPropertyInterface>(property ? property->clone()
                                                                : nullptr);
}

}  // namespace

// A negative capacity would turn into a huge unsigned size, so it becomes 0.
PropertyArray::PropertyArray(int capacity) : slots_(std::max(capacity, 0)) {}

// Copies the spare slots too, so the copy has the same capacity.
PropertyArray::PropertyArray(PropertyArray const& other)
    : slots_(other.slots_.size()), count_(other.count_) {
  std::transform(other.slots_.begin(), other.slots_.end(), slots_.begin(),
                 [](auto const& property) { return cloneOf(property.get()); });
}

FormatCodecPropertyInterface* PropertyArray::at(int index) const {
  return index >= 0 && index < capacity() ? slots_[index].get() : nullptr;
}

void PropertyArray::set(int index, FormatCodecPropertyInterface const* property) {
  // With a count of 2 and five slots, index 2 extends the list, and index 3 is ignored since it
  // would leave a gap.
  if (!property || index < 0 || index >= capacity() || index > count_) return;
  // The clone is made before the old property is destroyed, so a property may be set from its own
  // slot.
  slots_[index] = cloneOf(property);
  if (index == count_) ++count_;
}

void PropertyArray::append(FormatCodecPropertyInterface const* property) {
  if (!property) return;
  // Growing moves only the owning pointers; properties handed out by at() stay where they are.
  if (count_ >= capacity()) slots_.resize(slots_.size() + 10);
  slots_[count_] = cloneOf(property);
  ++count_;
}

}  // namespace Orvi
