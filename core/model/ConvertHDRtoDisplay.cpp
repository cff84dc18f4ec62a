#include "core/model/ConvertHDRtoDisplay.h"

#include <Imath/half.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <mutex>
#include <tuple>

#include "core/model/Gamma.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"

namespace Orvi {

namespace {

/// The value in its range; what is no number is the lowest.
float limited(float value, float lowest, float highest) {
  return value > lowest ? std::min(value, highest) : lowest;
}

/// An alpha that doesn't fit a byte is none.
std::uint8_t alphaByte(half alpha) {
  float const scaled = float(alpha) * 255.0f;
  return scaled >= 0.0f && scaled <= 255.0f ? std::uint8_t(scaled) : 0;
}

}  // namespace

/// What every half looks like.
struct ConvertHDRtoDisplay::ToneMap {
  using Settings = std::tuple<float, float, float>;

  explicit ToneMap(Settings const& settings) {
    auto const [exposure, kneeLow, kneeHigh] = settings;
    Gamma const gamma(exposure, 0.0f, kneeLow, kneeHigh);
    for (std::size_t bits = 0; bits < sixteenths.size(); ++bits) {
      half value;
      value.setBits(std::uint16_t(bits));
      alphas[bits] = alphaByte(value);
      float const display = value.isFinite() ? gamma(value) : 0.0f;
      // The bytes of a whole block add up to its display value in sixteenths.
      unsigned sum = 0;
      for (int i = 0; i < 16; ++i) sum += dither(display, i % 4, i / 4);
      sixteenths[bits] = std::uint16_t(sum);
    }
  }

  /// One for all filters of these settings: it takes some thousand logarithms.
  static std::shared_ptr<ToneMap const> of(Settings const& settings) {
    static auto& lock = *new std::mutex;
    static auto& maps =
        *new std::map<Settings, std::weak_ptr<ToneMap const>>;  // under lock
    // Stays for the next picture.
    static auto& latest = *new std::shared_ptr<ToneMap const>;  // under lock
    std::lock_guard const guard(lock);
    std::erase_if(maps, [](auto const& entry) { return entry.second.expired(); });
    std::weak_ptr<ToneMap const>& known = maps[settings];
    auto map = known.lock();
    if (!map) known = map = std::make_shared<ToneMap const>(settings);
    return latest = map;
  }

  std::array<std::uint16_t, 65536> sixteenths;  // of display values
  std::array<std::uint8_t, 65536> alphas;
};

ConvertHDRtoDisplay::ConvertHDRtoDisplay(RowProviderInterface* rows)
    : ConvertHDRtoDisplay(rows, DataModelAttributes::OrderRgb) {}

ConvertHDRtoDisplay::ConvertHDRtoDisplay(RowProviderInterface* rows,
                                         DataModelAttributes::ChannelOrder order)
    : outputOrder_(order) {
  DataModel const& model = *rows->dataModel();
  bool const isFloat = model.dataModelType() == DataModelAttributes::TypeRgb32f;
  bool const hasAlpha = model.bitsUsedPerPixel() > (isFloat ? 96 : 48);
  auto const channels = hasAlpha ? RgbModelAttributes::Rgba : RgbModelAttributes::Rgb;
  if (isFloat)
    connectInput(rows, RgbModel16f(channels, model.channelOrder()));
  else if (model.dataModelType() == DataModelAttributes::TypeRgb16f)
    connectInput(rows);
  // Other rows are not connected: reading throws "No valid inputs".
  if (numInputs() == 0) return;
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

void ConvertHDRtoDisplay::setUp() {
  toneMap_ = ToneMap::of({exposure_, kneeLow_, kneeHigh_});
}

void ConvertHDRtoDisplay::getNextRow(DataBuffer& row) {
  input(0)->getNextRow(buffer_);
  clearPadding(row);
  auto const* const pixels =
      reinterpret_cast<PixelRows::Samples<std::uint16_t> const*>(buffer_.dataPtr());
  auto* const out = reinterpret_cast<std::uint32_t*>(row.dataPtr());
  ToneMap const& map = *toneMap_;
  auto const& raised = ditherSixteenths[rowsDelivered_ & 3];
  // Where red is in the input, and by how many bits it lies up in the output.
  int const red = inputOrder_ == DataModelAttributes::OrderBgr ? 2 : 0;
  int const redShift = outputOrder_ == DataModelAttributes::OrderBgr ? 16 : 0;
  for (int x = 0; x < width_; ++x) {
    auto const& samples = pixels[x].at;
    auto const display = [&](int index) {
      return (unsigned(map.sixteenths[samples[index]]) + raised[x & 3]) / 16;
    };
    out[x] = display(red) << redShift | display(1) << 8 |
             display(2 - red) << (16 - redShift) |
             (hasAlpha_ ? map.alphas[samples[3]] : 255u) << 24;
  }
  ++rowsDelivered_;
  --rowsRemaining_;
}

int ConvertHDRtoDisplay::rowsRemaining() { return rowsRemaining_; }

void ConvertHDRtoDisplay::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
}

float ConvertHDRtoDisplay::exposure() const { return exposure_; }

float ConvertHDRtoDisplay::kneeLow() const { return kneeLow_; }

float ConvertHDRtoDisplay::kneeHigh() const { return kneeHigh_; }

float ConvertHDRtoDisplay::setExposure(float exposure) {
  exposure_ = limited(exposure, -10.0f, 10.0f);
  setUp();
  return exposure_;
}

float ConvertHDRtoDisplay::setKneeLow(float kneeLow) {
  kneeLow_ = limited(kneeLow, -3.0f, 3.0f);
  setUp();
  return kneeLow_;
}

float ConvertHDRtoDisplay::setKneeHigh(float kneeHigh) {
  kneeHigh_ = limited(kneeHigh, 3.5f, 7.5f);
  setUp();
  return kneeHigh_;
}

}  // namespace Orvi
