/*
 * Provides a data model that the library cannot interpret by itself but that offers its own way to
 * RGB, and to grey if asked. canConvertTo() decides by the target's type, and
 * getModelConversionTo() then wraps the input in a Conversion, which inverts the samples row by
 * row. Nothing can be converted into this model.
 */
#pragma once

#include <algorithm>

#include "core/model/ColorModelInterface.h"
#include "core/model/ConversionFilter.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"

namespace testsupport {

/// A client's own colours, which the library only knows as data: grey of 8 bits, in which
/// 0 is white.
class ClientColors : public Orvi::DataModel, public Orvi::ColorModelInterface {
 public:
  /// `toGray`: they become RGB and grey, otherwise only RGB.
  explicit ClientColors(bool toGray)
      : DataModel(DataUnsigned, Bits8, 8), toGray_(toGray) {}
  ClientColors* clone() const override { return new ClientColors(*this); }

  bool canConvertTo(Orvi::ColorModelInterface const* target) const override {
    auto const type = dynamic_cast<DataModel const*>(target)->dataModelType();
    return type == TypeRgb || (toGray_ && type == TypeRgbGray);
  }
  Orvi::RowProviderInterface* getModelConversionTo(
      Orvi::ColorModelInterface const* target,
      Orvi::RowProviderInterface* input) const override {
    // A target that is not supported gives back the input itself, so the caller sees by the
    // unchanged pointer that nothing was wrapped.
    if (!canConvertTo(target)) return input;
    return new Conversion(input, *dynamic_cast<DataModel const*>(target));
  }
  bool canConvertFrom(Orvi::ColorModelInterface const*) const override { return false; }
  Orvi::RowProviderInterface* getModelConversionFrom(
      Orvi::ColorModelInterface const*,
      Orvi::RowProviderInterface* input) const override {
    return input;
  }

 private:
  class Conversion : public Orvi::ConversionFilter {
   public:
    Conversion(Orvi::RowProviderInterface* input, DataModel const& output)
        : ConversionFilter(input), isGray_(output.dataModelType() == TypeRgbGray) {
      start(output);
    }

   private:
    void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override {
      for (int i = 0; i < width; ++i) {
        if (isGray_) {
          // 0 is white in the input, so 0 becomes 255 and 255 becomes 0.
          out[i] = std::uint8_t(255 - in[i]);
          continue;
        }
        std::fill_n(out + 4 * i, 3, std::uint8_t(255 - in[i]));
        // The input has no alpha, so the RGB pixel is opaque.
        out[4 * i + 3] = 255;
      }
    }

    bool isGray_;
  };

  bool toGray_;
};

}  // namespace testsupport
