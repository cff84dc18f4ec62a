/*
 * Converts rows of bitonal, grey, palette and 8-bit RGB pixels into one another, and 8-bit RGB
 * into half and float RGB. Each constructor hands its input to ConversionFilter, settles the
 * output model and calls start; convertRow then does one row at a time. The indexed conversions
 * share a ColorTable made from the model of their input: modelOf derives an output model from it,
 * startAs settles on a Way, and convertRow only follows that Way. For grey output modelOf has to
 * run before startAs, because it also fills grays_.
 */
#include "core/model/EightBitConversions.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <span>
#include <utility>
#include <vector>

#include "core/model/BitonalModel.h"
#include "core/model/ChannelExchange.h"
#include "core/model/ColorTable.h"
#include "core/model/ConvertRows.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbPaletteModel.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

// The table has an entry for each of the 256 byte values, so no index needs a range check.
template <typename Out>
void lookUpRow(std::uint8_t const* in, std::uint8_t* out, int width,
               std::array<Out, 256> const& table) {
  PixelRows::convert<std::uint8_t, Out>(in, out, width,
                                        [&](std::uint8_t value) { return table[value]; });
}

/// Palette, grey and bitonal rows as they are, others as RGBA.
RowProviderInterface* indexedOrRgba(RowProviderInterface* rows) {
  auto const type = rows->dataModel()->dataModelType();
  if (type == Attributes::TypeRgbPalette || type == Attributes::TypeRgbGray ||
      type == Attributes::TypeBitonal)
    return rows;
  std::unique_ptr<RowProviderInterface> input(rows);
  if (auto converted = convertRows(input, RgbModel())) return converted.release();
  input.release();  // NOLINT: it stays the caller's
  throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                 ImageFilterException::NoValidInputs);
}

}  // namespace

// The order comes from input(0), not from rows: the base was asked for RgbModel, and weigh must
// match the bytes it really gets.
RgbToGray::RgbToGray(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel()), order_(input(0)->dataModel()->channelOrder()) {
  start(RgbGrayModel());
}

void RgbToGray::convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const {
  PixelRows::weigh<std::uint32_t, std::uint8_t>(in, out, width, order_);
}

SwabRgb32::SwabRgb32(RowProviderInterface* rows) : ConversionFilter(rows) {
  DataModel const& model = *input(0)->dataModel();
  // The model changes its order along with the bytes, so the colours stay the same and only their
  // layout differs.
  start(RgbModel(channelsOf(model), otherChannelOrder(model.channelOrder())),
        {.inPlace = true});
}

void SwabRgb32::convertRow(std::uint8_t const*, std::uint8_t* out, int width) const {
  // The filter was started in place, so out already holds the input row and the first parameter is
  // not needed.
  PixelRows::exchangeBytes(out, width);
}

Rgb8ToRgb16f::Rgb8ToRgb16f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel()), hasAlpha_(hasAlpha(*input(0)->dataModel())) {
  start(RgbModel16f(RgbModelAttributes::Rgba, input(0)->dataModel()->channelOrder()));
}

void Rgb8ToRgb16f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                              int width) const {
  // Pixels take four samples whether or not the model has an alpha, hence 4 * width. Dividing by
  // 255 brings 0 to 0, 51 to 0.2 and 255 to 1.
  PixelRows::convertToHalves<std::uint8_t, float>(
      in, out, 4 * width, [](std::uint8_t sample) { return sample / 255.0f; });
  // Without an alpha the fourth byte can hold anything. This has to follow the conversion, which
  // writes all four samples and would overwrite the 1.
  if (!hasAlpha_) PixelRows::setAlpha(out, width, PixelRows::halfOne);
}

Rgb8ToRgb32f::Rgb8ToRgb32f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel()), hasAlpha_(hasAlpha(*input(0)->dataModel())) {
  start(RgbModel32f(RgbModelAttributes::Rgba, input(0)->dataModel()->channelOrder()));
}

void Rgb8ToRgb32f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                              int width) const {
  PixelRows::convert<std::uint8_t, float>(
      in, out, 4 * width, [](std::uint8_t sample) { return sample / 255.0f; });
  // The output model is RGBA in any case, so a missing alpha has to be filled in as 1 here.
  if (!hasAlpha_) PixelRows::setAlpha(out, width, 1.0f);
}

IndexedConversion::IndexedConversion(RowProviderInterface* rows)
    : ConversionFilter(rows), table_(*input(0)->dataModel()) {}

// The table is built from input(0) once the base has dealt with the model asked for, so its
// entries fit the values convertRow gets.
IndexedConversion::IndexedConversion(RowProviderInterface* rows, DataModel const& read)
    : ConversionFilter(rows, read), table_(*input(0)->dataModel()) {}

// Gives each used colour a grey in grays_ and returns a model with the alphas of the greys taken.
// Colours are placed from the most opaque to the least, and the stable sort keeps those of equal
// alpha in the order of their indices.
std::unique_ptr<RgbGrayModel> IndexedConversion::findGrays() {
  auto model = std::make_unique<RgbGrayModel>();
  std::span const colors = table_.used();
  std::vector<std::size_t> order(colors.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, std::greater(),
                           [&](std::size_t i) { return colors[i].alpha(); });
  std::array<bool, 256> isTaken{};
  for (std::size_t const i : order) {
    int const alpha = colors[i].alpha();
    auto const suits = [&](int gray) {
      // The range is tested first, since the search below can step outside it and isTaken must not
      // be read there. A taken grey is shared if its alpha is at most a sixteenth higher: a colour
      // of alpha 160 accepts up to 170, and one below 16 only an equal alpha.
      return gray >= 0 && gray < 256 &&
             (!isTaken[gray] || model->alpha(std::uint8_t(gray)) <= alpha + alpha / 16);
    };
    int gray = colors[i].gray();
    // Steps alternate in direction and grow, so from 100 the search visits 101, 99, 102 and 98.
    // With no more than 256 colours, each taking at most one new grey, a free one is left and the
    // loop ends.
    for (int step = 1; !suits(gray); ++step) gray += step % 2 ? step : -step;
    grays_[i] = std::uint8_t(gray);
    // Only the first colour on a grey sets its alpha. Because of the sort, that is the highest
    // alpha among those that share it.
    if (!std::exchange(isTaken[gray], true))
      model->setAlpha(grays_[i], colors[i].alpha());
  }
  return model;
}

std::unique_ptr<DataModel> IndexedConversion::modelOf(Attributes::DataModelType target) {
  if (target == Attributes::TypeRgbPalette)
    return std::make_unique<RgbPaletteModel>(int(table_.used().size()),
                                             table_.all().data());
  if (target == Attributes::TypeRgbGray) return findGrays();
  if (target == Attributes::TypeBitonal) {
    std::unique_ptr<BitonalModel> bitonal(BitonalModel::blackWhite().clone());
    // Bit 0 gets the alpha of value 0 and bit 1 that of value 255, the two ends of the grey range.
    // The values between have no say.
    bitonal->setAlpha(0, table_[0].alpha());
    bitonal->setAlpha(1, table_[255].alpha());
    return bitonal;
  }
  // An alpha channel is worth having only if some colour is not opaque.
  return std::make_unique<RgbModel>(table_.isOpaque() ? 24 : 32);
}

void IndexedConversion::startAs(DataModel const& output, bool anyColor) {
  // Exchanging red and blue once here lets every row copy its entries as they are, even for BGR
  // output.
  colors_ = table_.all();
  if (output.channelOrder() == Attributes::OrderBgr)
    for (RgbColor& color : colors_) color = color.swapped();

  DataModel const& read = *input(0)->dataModel();
  // The way depends on what is read as well as on the target: bits have to be expanded, bytes
  // looked up, and RGB weighed or left alone. Bitonal rows for a grey output, for example, get
  // GraysOfBits.
  bool const bits = read.bitsPerPixel() == Attributes::Bits1;
  bool const rgb = read.dataModelType() == Attributes::TypeRgb;
  switch (output.dataModelType()) {
    case Attributes::TypeRgb:
      way_ = bits ? Way::ColorsOfBits : rgb ? Way::Unchanged : Way::Colors;
      break;
    case Attributes::TypeRgbGray:
      way_ = bits ? Way::GraysOfBits : rgb ? Way::GraysOfRgb : Way::Grays;
      break;
    case Attributes::TypeBitonal:
      way_ = Way::Bits;
      break;
    // Grey is an index into the greys as it is.
    default:
      way_ = bits ? Way::IndicesOfBits : Way::Unchanged;
  }
  // Way::Unchanged writes nothing in convertRow, so the output row must already be the input row.
  // The other ways read one row and write another.
  start(output, {.inPlace = way_ == Way::Unchanged, .anyColor = anyColor});
}

void IndexedConversion::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                   int width) const {
  switch (way_) {
    case Way::Unchanged:
      break;
    case Way::Colors:
      lookUpRow(in, out, width, colors_);
      break;
    case Way::Grays:
      lookUpRow(in, out, width, grays_);
      break;
    case Way::GraysOfRgb:
      PixelRows::weigh<std::uint32_t, std::uint8_t>(
          in, out, width, input(0)->dataModel()->channelOrder());
      break;
    case Way::Bits:
      PixelRows::packGray(in, out, width);
      break;
    case Way::ColorsOfBits:
      PixelRows::expandBits(in, out, width, colors_[0], colors_[1]);
      break;
    case Way::GraysOfBits:
      PixelRows::expandBits(in, out, width, grays_[0], grays_[1]);
      break;
    case Way::IndicesOfBits:
      // The type is named because plain 0 and 1 are ints, which would make each index wider than a
      // byte.
      PixelRows::expandBits<std::uint8_t>(in, out, width, 0, 1);
      break;
  }
}

ConvertToRgb::ConvertToRgb(RowProviderInterface* rows, Attributes::DataModelType,
                           Attributes::ChannelOrder order)
    : IndexedConversion(indexedOrRgba(rows)) {
  DataModel const& read = *input(0)->dataModel();
  // Rows that are RGB by now keep their own model. startAs then finds RGB on both sides and picks
  // Way::Unchanged, so `order` has no effect on them.
  if (read.dataModelType() == Attributes::TypeRgb)
    startAs(read, false);
  else
    startAs(RgbModel(RgbModelAttributes::Rgba, order), true);
}

ConvertGrayTo::ConvertGrayTo(RowProviderInterface* rows, Attributes::DataModelType target)
    : IndexedConversion(rows, RgbGrayModel()) {
  startAs(*modelOf(target), false);
}

ConvertToGray::ConvertToGray(RowProviderInterface* rows, Attributes::DataModelType)
    : IndexedConversion(rows) {
  startAs(*modelOf(Attributes::TypeRgbGray), true);
}

ConvertPaletteTo::ConvertPaletteTo(RowProviderInterface* rows,
                                   Attributes::DataModelType target)
    : IndexedConversion(rows) {
  startAs(*modelOf(target), false);
}

ConvertToPalette::ConvertToPalette(RowProviderInterface* rows, Attributes::DataModelType)
    : IndexedConversion(rows) {
  // A table of the plain grey model replaces the one with the input's alphas. This must come
  // before modelOf, which copies the table into the palette.
  if (input(0)->dataModel()->dataModelType() == Attributes::TypeRgbGray)
    table_ = ColorTable(RgbGrayModel());
  startAs(*modelOf(Attributes::TypeRgbPalette), true);
}

ConvertBitonalTo::ConvertBitonalTo(RowProviderInterface* rows,
                                   Attributes::DataModelType target)
    : IndexedConversion(rows, BitonalModel()) {
  // modelOf would choose 24 bits where the colours are opaque; this output has 32 bits whatever
  // the alphas are.
  if (target == Attributes::TypeRgb)
    startAs(RgbModel(32), false);
  else
    startAs(*modelOf(target), false);
}

GrayToBitonal::GrayToBitonal(RowProviderInterface* rows)
    : IndexedConversion(rows, RgbGrayModel()) {
  startAs(*modelOf(Attributes::TypeBitonal), false);
}

}  // namespace Orvi
