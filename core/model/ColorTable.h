#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "core/model/DataModel.h"
#include "core/model/RgbColor.h"

namespace Orvi {

/// What the values of grey, palette and bitonal pixels look like, red in byte 0.
class ColorTable {
 public:
  /// Of other models it is empty.
  explicit ColorTable(DataModel const& model);

  /// Values that mean nothing are opaque black.
  RgbColor operator[](std::size_t value) const { return colors_[value]; }
  std::array<RgbColor, 256> const& all() const { return colors_; }
  /// Those that mean something.
  std::span<RgbColor const> used() const { return {colors_.data(), numUsed_}; }
  bool isOpaque() const;
  /// The first value of the nearest colour. What can be seen gets one that can be seen,
  /// if there is one like it, and what can't a hidden one, if there is any.
  std::uint8_t valueOf(RgbColor color) const;

 private:
  std::array<RgbColor, 256> colors_;
  std::size_t numUsed_;
};

/// Whether RGB pixels use their fourth channel: else it may hold anything.
bool hasAlpha(DataModel const& model);

/// Whether pixels of the model can be seen through. Packed colours of 16 bits never are:
/// many leave the bit of their alpha 0.
bool isTransparent(DataModel const& model);

}  // namespace Orvi
