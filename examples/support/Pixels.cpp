/*
 * Judges which pixels a codec can store, and wraps rows in filters until they fit. The functions
 * that take `Rows` own them, and return the same rows or a filter on top of them.
 * `withTransparency` moves alphas from a property of the source into the rows, and `writable`
 * makes the final choice for one codec. Where only the meaning of the pixels changes, as with a
 * longer palette, the filter swaps the model and leaves the bytes alone.
 */
#include "examples/support/Pixels.h"

#include <Imath/half.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/ColorTable.h"
#include "core/model/ConversionFilter.h"
#include "core/model/ConvertModel.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecTransparency.h"
#include "examples/support/Paper.h"
#include "filters/convert/RgbaTransparency.h"

namespace host {

namespace {

using Orvi::DataModel;
using Orvi::RgbColor;
using Property = Orvi::FormatCodecPropertyInterface;
using Transparency = Orvi::FormatCodecTransparency;

constexpr RgbColor black(0, 0, 0);

/// The same pixels under another model, such as a longer palette.
class Relabelled : public Orvi::ConversionFilter {
 public:
  Relabelled(Rows rows, DataModel const& model) : ConversionFilter(rows.release()) {
    start(model, {.inPlace = true});
  }

 private:
  // Empty because the rows pass in place. The new model therefore has to read the same bytes in
  // the same way; `asPalette` converts bits first for this reason.
  void convertRow(std::uint8_t const*, std::uint8_t*, int) const override {}
};

template <typename Sample>
class Linear : public Orvi::ConversionFilter {
 public:
  explicit Linear(Rows rows) : ConversionFilter(rows.release()) {
    // The channel order is carried over, since `convertRow` treats the four samples of a pixel
    // alike and moves none.
    DataModel const& model = *input(0)->dataModel();
    start(Orvi::RgbModel(Orvi::isTransparent(model) ? Orvi::RgbModelAttributes::Rgba
                                                    : Orvi::RgbModelAttributes::Rgb,
                         model.channelOrder()));
  }

 private:
  void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const override {
    auto const* const samples = reinterpret_cast<Sample const*>(in);
    for (std::size_t i = 0; i < std::size_t{4} * width; ++i) {
      float const value = samples[i];
      // 0.5 becomes 128 and 2.0 is cut to 255. Negative samples and NaN fail the comparison and
      // become 0, so neither reaches the cast.
      out[i] = value > 0 ? std::uint8_t(std::min(value, 1.0f) * 255 + 0.5f) : 0;
    }
  }
};

bool isType(Rows const& rows, DataModel::DataModelType type) {
  return rows->dataModel()->dataModelType() == type;
}

/// The colours of paletted, grey or bitonal rows, red first.
std::vector<RgbColor> colorsOf(DataModel const& model) {
  Orvi::ColorTable const table(model);
  return {table.used().begin(), table.used().end()};
}

// `colors` has to be in index order: the pixels of greys and palettes are kept and merely looked
// up in the new table.
Rows asPalette(Rows rows, std::vector<RgbColor> const& colors) {
  Orvi::RgbPaletteModel const model(static_cast<int>(colors.size()), colors.data());
  if (isType(rows, DataModel::TypeBitonal)) rows = Orvi::convertRows(rows, model);
  return std::make_unique<Relabelled>(std::move(rows), model);
}

bool hasColoredBits(DataModel const& model) {
  RgbColor const blackAndWhite[] = {black, {255, 255, 255}};
  // A permutation, because either colour may come first: white before black is still plain black
  // and white.
  return model.dataModelType() == DataModel::TypeBitonal &&
         !std::ranges::is_permutation(colorsOf(model), blackAndWhite);
}

/// Bits of two other colours than black and white as a palette of them: files of one bit
/// a pixel are read as black and white by many programs.
Rows withColors(Rows rows) {
  if (!hasColoredBits(*rows->dataModel())) return rows;
  // Copied out before the rows are moved on, as the model belongs to them.
  std::vector<RgbColor> const colors = colorsOf(*rows->dataModel());
  return asPalette(std::move(rows), colors);
}

// Gives colour i the alpha i. A GIF with 16 colours and the transparent index 20 gets a table of
// 256, where entry 20 is a clear black. Rows whose table doesn't change come back without another
// filter.
Rows withAlphas(Rows rows, std::array<unsigned char, 256> const& alphas) {
  std::vector<RgbColor> const given = colorsOf(*rows->dataModel());
  std::vector<RgbColor> colors = given;
  // The transparent index of a GIF can lie beyond its colours.
  if (isType(rows, DataModel::TypeRgbPalette)) colors.resize(256, black);
  for (std::size_t i = 0; i < colors.size(); ++i)
    colors[i] = colors[i].withAlpha(alphas[i]);
  if (colors == given) return rows;
  if (!isType(rows, DataModel::TypeBitonal)) return asPalette(std::move(rows), colors);
  // Bits stay bits here, with the alphas in their two colours.
  return std::make_unique<Relabelled>(std::move(rows),
                                      Orvi::BitonalModel(2, colors.data()));
}

Rows asRgba(Rows rows) {
  // When the conversion gives null, the rows that came in are returned instead.
  Rows rgba = Orvi::convertRows(rows, Orvi::RgbModel());
  return rgba ? std::move(rgba) : std::move(rows);
}

/// Whether files of that codec have pixels that can be seen through.
bool keepsAlpha(Orvi::ImageFormatCodec const& codec) {
  return isFormat(codec, {".dds", ".png", ".tga", ".tif"});
}

}  // namespace

// Mixing two palette colours gives one that the palette may lack, so RGB is needed; mixed black
// and white needs grey. The coloured bits are sorted out first, since they are bitonal too. Other
// models can hold their own mixtures, and the codec isn't asked.
bool takesMixed(Orvi::ImageFormatCodec const& codec, DataModel const& model,
                Orvi::Size size) {
  if (model.dataModelType() == DataModel::TypeRgbPalette || hasColoredBits(model))
    return codec.isEncodableImage(Orvi::RgbModel(), size);
  return model.dataModelType() != DataModel::TypeBitonal ||
         codec.isEncodableImage(Orvi::RgbGrayModel(), size);
}

bool takesNumbers(Orvi::ImageFormatCodec const& codec, DataModel const& model,
                  Orvi::Size size) {
  // DDS would store the bits and drop the sign.
  if (DataModel::isSigned(model.dataType()) && isFormat(codec, {".dds"})) return false;
  return codec.isEncodableImage(model, size);
}

bool hasDeepSamples(DataModel const& model) {
  DataModel::DataModelType const type = model.dataModelType();
  return type == DataModel::TypeRgb10 || type == DataModel::TypeRgb16i ||
         type == DataModel::TypeRgbGray16i || type == DataModel::TypeRgbGray32i;
}

bool isMeasured(Orvi::FileReadDescriptor const& source) {
  DataModel const& model = *source.dataModel();
  // Float greys can be a picture as well as heights, so a property for missing data or for a place
  // on the map has to decide. Signed samples and 32-bit integers count as measurements by their
  // type alone.
  if (model.dataModelType() == DataModel::TypeRgbGray32f)
    return propertyOf<Property>(source, Property::VoidDataProperty) ||
           propertyOf<Property>(source, Property::CorrelationProperty);
  return model.dataModelType() == DataModel::TypeRgbGray32i ||
         DataModel::isSigned(model.dataType());
}

bool hasVoids(Orvi::FileReadDescriptor const& source) {
  return hasVoidByte(source) ||
         (isMeasured(source) && propertyOf<Property>(source, Property::VoidDataProperty));
}

bool hasVoidByte(Orvi::FileReadDescriptor const& source) {
  return isFormat(*source.formatCodec(), {".adf"}) &&
         source.dataModel()->bitsPerPixel() == DataModel::Bits8;
}

bool isLight(Orvi::FileReadDescriptor const& source) {
  return isFormat(*source.formatCodec(), {".exr"});
}

Rows withTransparency(Rows rows, Orvi::FileReadDescriptor const& source) {
  auto const property = propertyOf<Transparency>(source, Property::TransparencyProperty);
  if (!property) return rows;
  // Not filled yet: it is read only after one of the two getters has succeeded.
  std::array<unsigned char, 256> alphas;
  if (rows->dataModel()->bitsPerPixel() <= DataModel::Bits8 &&
      (property->getGrayAlphas(alphas.data()) ||
       property->getPaletteAlphas(alphas.data())))
    return withAlphas(std::move(rows), alphas);
  // Sized beforehand because `getKeyColors` writes into it. Key colours are for RGB rows that have
  // no alpha of their own.
  std::vector<RgbColor> keys(property->numKeyColors());
  if (rows->dataModel()->pixelType() == DataModel::PixelRgb && !keys.empty() &&
      !Orvi::isTransparent(*rows->dataModel()) && property->getKeyColors(keys.data()))
    return std::make_unique<OrviFilters::RgbaTransparency>(
        rows.release(), static_cast<int>(keys.size()), keys.data());
  return rows;
}

Rows opaque(Rows rows) {
  std::array<unsigned char, 256> alphas;
  // Full alpha for every index, so `withAlphas` does the rest.
  alphas.fill(255);
  return withAlphas(std::move(rows), alphas);
}

Rows linear(Rows rows) {
  if (isType(rows, DataModel::TypeRgb16f))
    return std::make_unique<Linear<Imath::half>>(std::move(rows));
  if (isType(rows, DataModel::TypeRgb32f))
    return std::make_unique<Linear<float>>(std::move(rows));
  return rows;
}

Rows writable(Rows rows, Orvi::ImageFormatCodec const& codec, bool isLight) {
  // Done before the codec is asked about anything, because it can change the model: transparent
  // greys come back as a palette.
  if (!keepsAlpha(codec) && !isLight) rows = onPaper(std::move(rows));
  auto const takes = [&, size = rows->size()](DataModel const& model) {
    return codec.isEncodableImage(model, size);
  };
  bool const takesGray = takes(Orvi::RgbGrayModel());
  // Skipped for codecs without grey, so coloured bits go on to the test below as bits.
  if (takesGray) rows = withColors(std::move(rows));
  if (isType(rows, DataModel::TypeRgbPalette)) {
    // PNG alone has alphas in its palettes.
    if (Orvi::isTransparent(*rows->dataModel()) && !isFormat(codec, {".png"}))
      return asRgba(std::move(rows));
    // Some pixels lie beyond the palette of their file. They are black, and few formats
    // take them as they are.
    std::vector<RgbColor> colors = colorsOf(*rows->dataModel());
    // A palette of 16 colours gains 240 black ones, so a stray index 200 has an entry. The pixels
    // don't change.
    colors.resize(256, black);
    rows = asPalette(std::move(rows), colors);
  }
  // Rows that fit are returned before any conversion of the model is tried.
  if (takes(*rows->dataModel())) return rows;
  // Plain numbers have no colours.
  if (dynamic_cast<Orvi::ColorModelInterface const*>(rows->dataModel())) {
    // The last attempt, which asks the codec again about the converted model. If that fails too,
    // null tells `write` to refuse.
    rows = std::make_unique<Orvi::ConvertModel>(rows.release(), true);
    if (takes(*rows->dataModel())) return rows;
  }
  return nullptr;
}

}  // namespace host
