#pragma once

#include <array>
#include <functional>
#include <memory>

#include "core/model/RgbColor.h"
#include "core/model/RgbPaletteModel.h"

namespace OrviFilters {

/// Up to 256 colours. Every byte is a safe index: behind the last colour is opaque black.
class ColorList {
 public:
  static constexpr int capacity = 256;

  ColorList() { colors_.fill(Orvi::RgbColor(0, 0, 0)); }
  /// Takes the first 256.
  ColorList(Orvi::RgbColor const* colors, int count);
  /// The entries of a palette model as they are stored; none for other models.
  explicit ColorList(Orvi::DataModel const& model);

  int size() const { return size_; }
  Orvi::RgbColor const* data() const { return colors_.data(); }
  Orvi::RgbColor* data() { return colors_.data(); }
  Orvi::RgbColor operator[](unsigned char index) const { return colors_[index]; }
  /// There must be room.
  void append(Orvi::RgbColor color) { colors_[size_++] = color; }

  /// The first of the nearest entries, 0 when there is none. Alpha doesn't count.
  unsigned char nearestTo(Orvi::RgbColor color, int leftOut = -1) const;
  Orvi::RgbPaletteModel asModel() const { return {size_, data()}; }

 private:
  std::array<Orvi::RgbColor, capacity> colors_;
  int size_ = 0;
};

/// A copy of the model; if it has a palette, with the entries changed.
std::unique_ptr<Orvi::DataModel> withChangedPalette(
    Orvi::DataModel const& model,
    std::function<void(Orvi::RgbColor* entries, int count)> const& change);

}  // namespace OrviFilters
