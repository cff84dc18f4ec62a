/*
 * Turns half-float pixels into 8-bit ones by looking up each 16-bit sample in a table; float rows
 * are connected through a conversion to half floats first. The constructor connects the input,
 * takes its sizes and builds the tone map. Each setter limits its value and replaces the map, so a
 * change between two rows affects only the rows that follow.
 */
#include "core/model/ConvertHDRtoDisplay.h"

#include <algorithm>
#include <cstdint>

#include "core/model/Gamma.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/ToneMap.h"

namespace Orvi {

namespace {

/// The value in its range; what is no number is the lowest.
float limited(float value, float lowest, float highest) {
  // Comparisons with NaN are false, so the test has to be this way round: with `value < lowest`
  // NaN would come through.
  return value > lowest ? std::min(value, highest) : lowest;
}

}  // namespace

ConvertHDRtoDisplay::ConvertHDRtoDisplay(RowProviderInterface* rows)
    : ConvertHDRtoDisplay(rows, DataModelAttributes::OrderRgb) {}

ConvertHDRtoDisplay::ConvertHDRtoDisplay(RowProviderInterface* rows,
                                         DataModelAttributes::ChannelOrder order)
    : outputOrder_(order) {
  DataModel const& model = *rows->dataModel();
  bool const isFloat = model.dataModelType() == DataModelAttributes::TypeRgb32f;
  // Three channels use 96 bits as floats or 48 as halves; anything more is alpha.
  bool const hasAlpha = model.bitsUsedPerPixel() > (isFloat ? 96 : 48);
  auto const channels = hasAlpha ? RgbModelAttributes::Rgba : RgbModelAttributes::Rgb;
  if (isFloat)
    connectInput(rows, RgbModel16f(channels, model.channelOrder()));
  else if (model.dataModelType() == DataModelAttributes::TypeRgb16f)
    connectInput(rows);
  // Other rows are not connected: reading throws "No valid inputs".
  if (numInputs() == 0) return;
  // Sizes and order come from the connected input and not from `rows`, as a conversion may stand
  // between them.
  RowProviderInterface const& halves = *input(0);
  init(halves.size(), RgbModel(channels, order));
  inputOrder_ = halves.dataModel()->channelOrder();
  hasAlpha_ = hasAlpha;
  width_ = halves.size().width;
  rowsRemaining_ = halves.size().height;
  buffer_.setSize(halves.bytesPerRow());
  setUp();
}

ConvertHDRtoDisplay::~ConvertHDRtoDisplay() = default;

void ConvertHDRtoDisplay::setUp() { toneMap_ = ToneMap::of(settings_); }

void ConvertHDRtoDisplay::getNextRow(DataBuffer& row) {
  input(0)->getNextRow(buffer_);
  clearPadding(row);
  auto const* const pixels =
      reinterpret_cast<PixelRows::Samples<std::uint16_t> const*>(buffer_.dataPtr());
  auto* const out = reinterpret_cast<std::uint32_t*>(row.dataPtr());
  ToneMap const& map = *toneMap_;
  // The offsets repeat every four rows and every four pixels.
  auto const& raised = ditherSixteenths[rowsDelivered_ & 3];
  // Where red is in the input, and by how many bits it lies up in the output.
  int const red = inputOrder_ == DataModelAttributes::OrderBgr ? 2 : 0;
  int const redShift = outputOrder_ == DataModelAttributes::OrderBgr ? 16 : 0;
  for (int x = 0; x < width_; ++x) {
    auto const& samples = pixels[x].at;
    auto const display = [&](int index) {
      // Table values are sixteenths of a display step, and the offset decides which way a fraction
      // goes: 1000 is 62.5 steps, giving 62 with an offset of 0 and 63 with 8. The sum must stay
      // below 4096, or the result would spill into the next channel.
      return (unsigned(map.sixteenths[samples[index]]) + raised[x & 3]) / 16;
    };
    // The index 2 - red finds blue, and 16 - redShift puts it at the other end from red. The
    // unsigned 255u keeps the shift into the top byte clear of a sign bit.
    out[x] = display(red) << redShift | display(1) << 8 |
             display(2 - red) << (16 - redShift) |
             (hasAlpha_ ? map.alphas[samples[3]] : 255u) << 24;
  }
  // Also selects the next row of dither offsets.
  ++rowsDelivered_;
  --rowsRemaining_;
}

int ConvertHDRtoDisplay::rowsRemaining() { return rowsRemaining_; }

void ConvertHDRtoDisplay::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
}

float ConvertHDRtoDisplay::exposure() const { return settings_.exposure; }

float ConvertHDRtoDisplay::kneeLow() const { return settings_.kneeLow; }

float ConvertHDRtoDisplay::kneeHigh() const { return settings_.kneeHigh; }

// An exposure of 12 is kept and answered as 10. Rows read only the map, so without setUp() the new
// value would have no effect.
float ConvertHDRtoDisplay::setExposure(float exposure) {
  settings_.exposure = limited(exposure, -10.0f, 10.0f);
  setUp();
  return settings_.exposure;
}

float ConvertHDRtoDisplay::setKneeLow(float kneeLow) {
  settings_.kneeLow = limited(kneeLow, -3.0f, 3.0f);
  setUp();
  return settings_.kneeLow;
}

// Limited like this, the high knee stays at least 0.5 above any low knee that setKneeLow()
// accepts.
float ConvertHDRtoDisplay::setKneeHigh(float kneeHigh) {
  settings_.kneeHigh = limited(kneeHigh, 3.5f, 7.5f);
  setUp();
  return settings_.kneeHigh;
}

}  // namespace Orvi
