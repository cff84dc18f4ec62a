#pragma once

#include <cstdint>

namespace Orvi {

/// Column, then row.
class Offset {
 public:
  Offset() = default;
  Offset(int newX, int newY) : x(newX), y(newY) {}

  void set(int newX, int newY) {
    x = newX;
    y = newY;
  }

  bool operator==(Offset const&) const = default;

  std::int32_t x = 0;
  std::int32_t y = 0;
};

}  // namespace Orvi
