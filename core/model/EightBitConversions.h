#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "core/model/ColorTable.h"
#include "core/model/ConversionFilter.h"
#include "core/model/RgbColor.h"

namespace Orvi {

class RgbGrayModel;

// Conversions between the 8-bit models, and from 8-bit RGB to deep RGB. Models make them.

class RgbToGray : public ConversionFilter {
 public:
  explicit RgbToGray(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  DataModelAttributes::ChannelOrder order_;
};

/// Exchanges red and blue.
class SwabRgb32 : public ConversionFilter {
 public:
  explicit SwabRgb32(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
};

/// Keeps the channel order.
class Rgb8ToRgb16f : public ConversionFilter {
 public:
  explicit Rgb8ToRgb16f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  bool hasAlpha_;
};

/// Keeps the channel order.
class Rgb8ToRgb32f : public ConversionFilter {
 public:
  explicit Rgb8ToRgb32f(RowProviderInterface* input);

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;

  bool hasAlpha_;
};

/// The base of those that read grey, palette or bitonal rows: every value is looked up.
class IndexedConversion : public ConversionFilter {
 protected:
  explicit IndexedConversion(RowProviderInterface* input);
  IndexedConversion(RowProviderInterface* input, DataModel const& read);
  /// The model of the colours in rows of this type.
  std::unique_ptr<DataModel> modelOf(DataModelAttributes::DataModelType target);
  void startAs(DataModel const& output, bool anyColor);

  ColorTable table_;

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override;
  /// A grey has one alpha: the more a colour can be seen, the sooner it gets its own
  /// grey. Others get the nearest that is free, or about as visible.
  std::unique_ptr<RgbGrayModel> findGrays();

  enum class Way {
    Unchanged,
    Colors,
    Grays,
    GraysOfRgb,
    Bits,
    ColorsOfBits,
    GraysOfBits,
    IndicesOfBits
  };
  Way way_ = Way::Unchanged;
  std::array<RgbColor, 256> colors_;  // red where the output has it
  std::array<std::uint8_t, 256> grays_{};
};

// What these three read is decided by the input's own model; `source` repeats its type.

/// From palette, grey or bitonal rows, red where `order` has it. Other colours come out
/// as RGBA, red first.
class ConvertToRgb : public IndexedConversion {
 public:
  ConvertToRgb(RowProviderInterface* input, DataModelAttributes::DataModelType source,
               DataModelAttributes::ChannelOrder order);
};

/// From RGB, palette or bitonal rows.
class ConvertToGray : public IndexedConversion {
 public:
  ConvertToGray(RowProviderInterface* input, DataModelAttributes::DataModelType source);
};

/// From grey or bitonal rows. Grey becomes opaque.
class ConvertToPalette : public IndexedConversion {
 public:
  ConvertToPalette(RowProviderInterface* input,
                   DataModelAttributes::DataModelType source);
};

/// To RGB, palette or bitonal rows.
class ConvertGrayTo : public IndexedConversion {
 public:
  ConvertGrayTo(RowProviderInterface* input, DataModelAttributes::DataModelType target);
};

/// To RGB or grey rows.
class ConvertPaletteTo : public IndexedConversion {
 public:
  ConvertPaletteTo(RowProviderInterface* input,
                   DataModelAttributes::DataModelType target);
};

/// To RGB, palette or grey rows.
class ConvertBitonalTo : public IndexedConversion {
 public:
  ConvertBitonalTo(RowProviderInterface* input,
                   DataModelAttributes::DataModelType target);
};

/// Grey of 128 and above becomes 1.
class GrayToBitonal : public IndexedConversion {
 public:
  explicit GrayToBitonal(RowProviderInterface* input);
};

}  // namespace Orvi
