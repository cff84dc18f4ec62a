#pragma once

#include <cstdint>

namespace Orvi {

/// Width, then height.
class Size {
 public:
  Size() = default;
  Size(int newWidth, int newHeight) : width(newWidth), height(newHeight) {}

  void set(int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
  }

  bool operator==(Size const&) const = default;

  std::int32_t width = 0;
  std::int32_t height = 0;
};

}  // namespace Orvi
