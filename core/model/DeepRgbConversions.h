#pragma once

#include <array>
#include <cstdint>

#include "core/model/ConversionFilter.h"
#include "core/model/PixelRows.h"
#include "core/model/ToneMap.h"

namespace Orvi {

// Conversions of RGB with 16-bit, half-float and float samples. Models make them. Where a
// model without alpha becomes one with alpha, the pixels are opaque.

class Rgb16iToGray : public ConversionFilter {
 public:
  explicit Rgb16iToGray(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Delivers red first.
class Rgb16iToRgb8 : public ConversionFilter {
 public:
  explicit Rgb16iToRgb8(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// The grey of the colours as they are shown.
class Rgb16fToGray : public ConversionFilter {
 public:
  explicit Rgb16fToGray(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  std::shared_ptr<ToneMap const> toneMap_;
};

/// The grey of the colours as they are shown.
class Rgb32fToGray : public ConversionFilter {
 public:
  explicit Rgb32fToGray(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  std::shared_ptr<ToneMap const> toneMap_;
};

/// Keeps the channel order.
class Rgb16fToRgb32f : public ConversionFilter {
 public:
  explicit Rgb16fToRgb32f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Keeps the channel order.
class Rgb32fToRgb16f : public ConversionFilter {
 public:
  explicit Rgb32fToRgb16f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Exchanges red and blue of 16-bit and half-float samples.
class SwabRgb16x : public ConversionFilter {
 public:
  explicit SwabRgb16x(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Exchanges red and blue of float samples.
class SwabRgb32f : public ConversionFilter {
 public:
  explicit SwabRgb32f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// The base of those that make deep or packed pixels of grey and bitonal rows: a table
/// has one for each value.
template <typename Pixel>
class ConvertToTablePixels : public ConversionFilter {
 protected:
  using ConversionFilter::ConversionFilter;

  std::array<Pixel, 256> pixels_;

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override {
    if (input(0)->dataModel()->bitsPerPixel() == DataModelAttributes::Bits1)
      PixelRows::expandBits(in, out, width, pixels_[0], pixels_[1]);
    else
      PixelRows::convert<std::uint8_t, Pixel>(
          in, out, width, [this](std::uint8_t value) { return pixels_[value]; });
  }
};

/// From grey or bitonal rows.
class ConvertToRgb16i : public ConvertToTablePixels<PixelRows::Samples<std::uint16_t>> {
 public:
  explicit ConvertToRgb16i(RowProviderInterface* input);
};

/// From grey or bitonal rows.
class ConvertToRgb16f : public ConvertToTablePixels<PixelRows::Samples<std::uint16_t>> {
 public:
  explicit ConvertToRgb16f(RowProviderInterface* input);
};

/// From grey or bitonal rows.
class ConvertToRgb32f : public ConvertToTablePixels<PixelRows::Samples<float>> {
 public:
  explicit ConvertToRgb32f(RowProviderInterface* input);
};

}  // namespace Orvi
