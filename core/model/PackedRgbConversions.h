/*
 * Declares the filters that unpack RGB words to grey, 8-bit, half or float pixels, those that
 * exchange red and blue, and those that pack grey or bitonal rows. A constructor takes the rows to
 * convert and settles the model delivered; the rows themselves are done in convertRow(), an
 * override of the base's. The exchanging filters change the out row where it is, while the
 * unpacking ones write from in to out. The last two classes only fill a table of pixels in their
 * constructors and leave the rows to their base.
 */
#pragma once

#include <cstdint>

#include "core/model/DeepRgbConversions.h"

namespace Orvi {

// Conversions of RGB packed in words of 16 (5b) and 32 bits (10). Models make them.

class Rgb5bToGray : public ConversionFilter {
 public:
  explicit Rgb5bToGray(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Delivers red first, as all from here.
class Rgb5bToRgb8 : public ConversionFilter {
 public:
  explicit Rgb5bToRgb8(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

// Samples run from 0 to 1, as each channel is divided by its largest value.
class Rgb5bToRgb16f : public ConversionFilter {
 public:
  explicit Rgb5bToRgb16f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

class Rgb5bToRgb32f : public ConversionFilter {
 public:
  explicit Rgb5bToRgb32f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

// Weighs the 10-bit channels and then cuts the grey to a byte, whereas Rgb5bToGray scales to bytes
// first.
class Rgb10ToGray : public ConversionFilter {
 public:
  explicit Rgb10ToGray(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

class Rgb10ToRgb8 : public ConversionFilter {
 public:
  explicit Rgb10ToRgb8(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

class Rgb10ToRgb16f : public ConversionFilter {
 public:
  explicit Rgb10ToRgb16f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

class Rgb10ToRgb32f : public ConversionFilter {
 public:
  explicit Rgb10ToRgb32f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Exchanges red and blue.
class SwabRgb5b : public ConversionFilter {
 public:
  explicit SwabRgb5b(RowProviderInterface* input);

 private:
  // Rows whose bit fields are neither 555 nor 565 stay as they are.
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Exchanges red and blue.
class SwabRgb10 : public ConversionFilter {
 public:
  explicit SwabRgb10(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// From bitonal rows, to 5-5-5 with blue first.
class ConvertToRgb5b : public ConvertToTablePixels<std::uint16_t> {
 public:
  explicit ConvertToRgb5b(RowProviderInterface* input);
};

/// From grey or bitonal rows.
class ConvertToRgb10 : public ConvertToTablePixels<std::uint32_t> {
 public:
  explicit ConvertToRgb10(RowProviderInterface* input);
};

}  // namespace Orvi
