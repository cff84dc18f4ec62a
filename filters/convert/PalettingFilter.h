#pragma once

#include <cstdint>
#include <functional>

#include "filters/common/ColorList.h"
#include "filters/convert/ConvertingFilter.h"

namespace OrviFilters {

/// Makes indices of 8-bit RGB, span by span. One index, the key, can stand for what is
/// transparent; pixels outside the spans always get it.
class PalettingFilter : public ConvertingFilter {
 protected:
  /// Throws "No valid inputs" for rows that don't convert to RGB: they stay the caller's.
  PalettingFilter(Orvi::RowProviderInterface* input, Orvi::RgbColor const* colors,
                  int count);

  void setKey(int key, int replacement);
  /// Makes the key transparent in the output model, and its replacement opaque.
  void showKeyInModel() const;
  Orvi::RgbPaletteModel const& outputModel() const;

  /// Whether the pixel becomes the key.
  bool isKeyed(Orvi::RgbColor color) const {
    return keysAlpha_ && !color.isHalfVisible();
  }
  std::uint8_t keyIndex() const { return std::uint8_t(key_); }
  /// The index for a pixel that must not become the key.
  std::uint8_t avoidingKey(std::uint8_t index) const {
    return std::uint8_t(index == key_ ? replacement_ : index);
  }

  /// Calls `convert(start, count)` for each span, and gives the other pixels the key.
  void convertSpans(std::uint8_t* out, std::function<void(int, int)> const& convert);

  ColorList const palette_;

 private:
  int key_ = 0;
  int replacement_ = 0;
  bool keysAlpha_ = false;
};

}  // namespace OrviFilters
