#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// A pixel of 128 bits.
struct _ORVI_DATA128 {
  std::uint64_t low;
  std::uint64_t high;

  bool operator==(_ORVI_DATA128 const&) const = default;
};

/// One pixel value of any type.
class ImagePixel {
 public:
  ImagePixel(DataModelAttributes::PixelType type) : pixelType(type) {}

  /// The value read as a `Value`: its first bytes.
  template <typename Value>
  Value as() const {
    static_assert(std::is_trivially_copyable_v<Value> && sizeof(Value) <= sizeof(value));
    Value result;
    std::memcpy(&result, value, sizeof(Value));
    return result;
  }

  /// Sets the first bytes and leaves the others.
  template <typename Value>
  void set(Value const& newValue) {
    static_assert(std::is_trivially_copyable_v<Value> && sizeof(Value) <= sizeof(value));
    std::memcpy(value, &newValue, sizeof(Value));
  }

  /// Clears the bytes that the pixel type uses.
  void setToZero();

  /// Compares all bytes, used or not.
  bool operator==(ImagePixel const& other) const;
  bool operator!=(ImagePixel const& other) const;

  alignas(8) std::uint8_t value[16] = {};
  DataModelAttributes::PixelType pixelType;
};

}  // namespace Orvi
