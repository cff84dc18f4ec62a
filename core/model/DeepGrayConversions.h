#pragma once

#include <cstdint>

#include "core/model/ConversionFilter.h"

namespace Orvi {

// Conversions of grey with 16-bit, half-float, float and 32-bit samples. Models make
// them.

/// Between deep grey models samples keep their number, sign included. Where a target has
/// no negative numbers, they become 0.
class ConvertGray16iTo : public ConversionFilter {
 public:
  ConvertGray16iTo(RowProviderInterface* input,
                   DataModelAttributes::DataModelType target);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  DataModelAttributes::DataModelType target_;
  int bitsUsed_;
  bool isSigned_;
};

class ConvertGray16fTo : public ConversionFilter {
 public:
  ConvertGray16fTo(RowProviderInterface* input,
                   DataModelAttributes::DataModelType target);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  DataModelAttributes::DataModelType target_;
};

class ConvertGray32fTo : public ConversionFilter {
 public:
  ConvertGray32fTo(RowProviderInterface* input,
                   DataModelAttributes::DataModelType target);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  DataModelAttributes::DataModelType target_;
};

class ConvertGray32iTo : public ConversionFilter {
 public:
  ConvertGray32iTo(RowProviderInterface* input,
                   DataModelAttributes::DataModelType target);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  DataModelAttributes::DataModelType target_;
  int bitsUsed_;
  bool isSigned_;
};

/// From 16-bit RGB.
class ConvertToGray16i : public ConversionFilter {
 public:
  explicit ConvertToGray16i(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// From half-float RGB.
class ConvertToGray16f : public ConversionFilter {
 public:
  explicit ConvertToGray16f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// From float RGB.
class ConvertToGray32f : public ConversionFilter {
 public:
  explicit ConvertToGray32f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// From 8-bit RGB. The samples stay 0 to 255.
class ConvertToGray32i : public ConversionFilter {
 public:
  explicit ConvertToGray32i(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

}  // namespace Orvi
