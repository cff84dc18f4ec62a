/*
 * Adapts rows to an image whose model is of the same type but differs in detail. joinColors maps
 * palette indices, changes the layout of packed 16-bit colours or fills in a missing alpha, while
 * joinNumbers limits unsigned samples for signed images. Each picks at most one filter, which
 * changes the rows in place, and returns the input itself if there is nothing to do.
 */
#include "core/model/JoinColors.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <numeric>
#include <type_traits>

#include "core/model/ColorTable.h"
#include "core/model/ConversionFilter.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbPaletteModel.h"

namespace Orvi {

namespace {

class OpaqueRows : public ConversionFilter {
 public:
  explicit OpaqueRows(RowProviderInterface* rows) : ConversionFilter(rows) {
    start(*input(0)->dataModel(), {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    switch (dataModel()->dataModelType()) {
      case DataModelAttributes::TypeRgb:
        return PixelRows::setAlpha<std::uint8_t>(out, width, 255);
      case DataModelAttributes::TypeRgb10:
        // The top two bits of the packed pixel are its alpha, and 3 is opaque.
        return PixelRows::change<std::uint32_t>(
            out, width, [](std::uint32_t pixel) { return pixel | 0xC0000000; });
      case DataModelAttributes::TypeRgb16i:
        return PixelRows::setAlpha<std::uint16_t>(out, width, 65535);
      case DataModelAttributes::TypeRgb16f:
        return PixelRows::setAlpha(out, width, PixelRows::halfOne);
      case DataModelAttributes::TypeRgb32f:
        return PixelRows::setAlpha(out, width, 1.0f);
      default:
        return;
    }
  }
};

/// Packed colours of 16 bits in the other of the two layouts.
class FieldsInto : public ConversionFilter {
 public:
  FieldsInto(DataModel const& model, RowProviderInterface* rows)
      : ConversionFilter(rows) {
    start(model, {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    if (dataModel()->bitFields() == DataModelAttributes::Fields565)
      PixelRows::change<std::uint16_t>(out, width, [](std::uint16_t pixel) {
        // Green grows from five bits to six by repeating its top bit at the bottom, so that 0
        // stays 0, 16 becomes 33 and 31 becomes 63, the full value. Red moves up by one bit to
        // make room, and the old top bit is dropped.
        unsigned const green = pixel >> 5 & 31;
        return std::uint16_t((pixel & 31) | (green << 1 | green >> 4) << 5 |
                             (pixel >> 10 & 31) << 11);
      });
    else
      PixelRows::change<std::uint16_t>(out, width, [](std::uint16_t pixel) {
        // Green loses its lowest bit, so 63 becomes 31, and red moves down by one. That frees the
        // top bit, which is set for every pixel. Green widened by the other branch comes back
        // unchanged.
        return std::uint16_t((pixel & 31) | (pixel >> 6 & 31) << 5 | pixel >> 11 << 10 |
                             0x8000);
      });
  }
};

/// Unsigned numbers among signed ones, where the larger ones would be negative.
class SignedNumbers : public ConversionFilter {
 public:
  SignedNumbers(DataModel const& model, RowProviderInterface* rows)
      : ConversionFilter(rows) {
    start(model, {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    if (dataModel()->bitsPerPixel() == DataModelAttributes::Bits16)
      limit<std::int16_t>(out, width);
    else
      limit<std::int32_t>(out, width);
  }

  template <typename Sample>
  static void limit(std::uint8_t* row, int width) {
    using Unsigned = std::make_unsigned_t<Sample>;
    // The comparison is made on unsigned values, before any can turn negative: a 16-bit 40000
    // becomes 32767, where read as signed it would be -25536.
    PixelRows::change<Unsigned>(row, width, [](Unsigned sample) {
      return std::min<Unsigned>(sample, std::numeric_limits<Sample>::max());
    });
  }
};

/// A palette's index for each value of the rows.
using Indices = std::array<std::uint8_t, 256>;

// Works out, for all 256 values of a row, which entry of `palette` stands for the colour that
// `given` has there. Where the palettes are equal a value keeps its index, which matters if a
// colour occurs twice, as a search could answer the other entry. It is still looked up if only one
// of the two entries is fully transparent.
Indices indicesIn(RgbPaletteModel const& palette, DataModel const& given) {
  bool const isSame = !(palette != given);
  ColorTable const colors(given), entries(palette);
  Indices result;
  for (std::size_t i = 0; i < result.size(); ++i)
    // Palettes that differ in their alphas compare equal.
    result[i] = isSame && (colors[i].alpha() > 0) == (entries[i].alpha() > 0)
                    ? static_cast<std::uint8_t>(i)
                    : entries.valueOf(colors[i]);
  return result;
}

class IndicesInto : public ConversionFilter {
 public:
  IndicesInto(RgbPaletteModel const& palette, Indices const& indices,
              RowProviderInterface* rows)
      : ConversionFilter(rows), indices_(indices) {
    start(palette, {.inPlace = true});
  }

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    PixelRows::change<std::uint8_t>(
        out, width, [this](std::uint8_t index) { return indices_[index]; });
  }

  // A copy, since the table in joinColors is gone by the time rows are read.
  Indices const indices_;
};

}  // namespace

RowProviderInterface* joinColors(RowProviderInterface* input, DataModel const& model) {
  auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&model);
  DataModel const& given = *input->dataModel();
  if (palette) {
    Indices same;
    std::iota(same.begin(), same.end(), std::uint8_t{});
    Indices const indices = indicesIn(*palette, given);
    // Equal palettes are not enough to pass the input on, as equality leaves out alpha; the
    // indices must all map to themselves too. If only the palettes differ, the filter is still
    // needed to give the rows the image's model.
    if (*palette == given && indices == same) return input;
    return new IndicesInto(*palette, indices, input);
  }
  // The two layouts compare equal.
  if (model.dataModelType() == DataModelAttributes::TypeRgb5b &&
      given.bitFields() != model.bitFields())
    return new FieldsInto(model, input);
  // What the fourth channel holds matters only if the image reads it as alpha and the rows don't
  // vouch for it.
  if (!hasAlpha(model) || hasAlpha(given)) return input;
  return new OpaqueRows(input);
}

RowProviderInterface* joinNumbers(RowProviderInterface* input, DataModel const& model) {
  bool const isWhole = model.dataModelType() == DataModelAttributes::TypeRgbGray16i ||
                       model.dataModelType() == DataModelAttributes::TypeRgbGray32i;
  // Only signed images with unsigned rows need the limit. Signed rows may hold negative numbers,
  // which as unsigned ones would look too large and be cut to the maximum.
  if (!isWhole || !DataModel::isSigned(model.dataType()) ||
      DataModel::isSigned(input->dataModel()->dataType()))
    return input;
  return new SignedNumbers(model, input);
}

}  // namespace Orvi
