#pragma once

#include <memory>
#include <vector>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// Owned clones of properties in numbered slots, some of which may be empty.
class PropertyArray {
 public:
  PropertyArray() = default;
  /// That many empty slots, a count of 0.
  explicit PropertyArray(int capacity);
  PropertyArray(PropertyArray const& other);
  PropertyArray& operator=(PropertyArray const& other) = delete;

  int count() const { return count_; }
  int capacity() const { return static_cast<int>(slots_.size()); }
  /// Null outside the slots.
  FormatCodecPropertyInterface* at(int index) const;

  /// Ignores null, and an index above the count or outside the slots.
  void set(int index, FormatCodecPropertyInterface const* property);
  /// Ignores null.
  void append(FormatCodecPropertyInterface const* property);

 private:
  std::vector<std::unique_ptr<FormatCodecPropertyInterface>> slots_;
  int count_ = 0;
};

}  // namespace Orvi
