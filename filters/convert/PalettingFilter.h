#pragma once

#include <cstdint>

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
  bool isKeyed(Orvi::RgbColor color) const { return keysAlpha_ && color.alpha() == 0; }
  std::uint8_t keyIndex() const { return std::uint8_t(key_); }
  /// The index for a pixel that must not become the key.
  std::uint8_t avoidingKey(std::uint8_t index) const {
    return std::uint8_t(index == key_ ? replacement_ : index);
  }

  void convertRow(Orvi::DataBuffer& in, std::uint8_t* out) override;

  ColorList const palette_;

 private:
  virtual void convertSpan(Orvi::RgbColor const* in, std::uint8_t* out, int start,
                           int count) = 0;

  int key_ = 0;
  int replacement_ = 0;
  bool keysAlpha_ = false;
};

}  // namespace OrviFilters
