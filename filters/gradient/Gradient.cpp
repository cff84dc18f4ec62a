/*
 * Turns a position from 0 to 1 into a pixel. placeOf finds the colours on both sides, the band
 * methods blend one channel, and `rounded` keeps the loss in rests_ for the next call with that
 * band. A result thus depends on the calls before it. A subclass has to begin each row with
 * beginRow, which clears the rests and counts the row, and then take the pixels in order.
 */
#include "filters/gradient/Gradient.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/blit/PixelAccess.h"

namespace OrviFilters {

using namespace Orvi;

using Band = GradientInterpolator;

Gradient::Gradient(Size const& size, DataModel const* model, EColorSpace space, int count,
                   RgbColor const* colors)
    : size_(size), model_(model ? model->clone() : nullptr), space_(space) {
  gray_ = model_ && model_->dataModelType() == DataModel::TypeRgbGray;
  valid_ = gray_ || (model_ && model_->dataModelType() == DataModel::TypeRgb);
  if (count < 2 || !colors)
    colors_ = {RgbColor(255, 255, 255), RgbColor(0, 0, 0)};
  else
    colors_.assign(colors, colors + count);

  double position = 0;
  for (RgbColor const color : colors_) {
    RgbToHsv(color, hsvColors_.emplace_back());
    positions_.push_back(position);
    position += 1 / double(colors_.size() - 1);
  }
  // Adding up the steps can miss 1 by a rounding error. placeOf relies on an entry that is not
  // below its position, so the last one is set outright.
  positions_.back() = 1;
}

int Gradient::rowsRemaining() {
  return valid_ ? std::max(size_.height - rowsDone_, 0) : 0;
}

Size Gradient::size() const { return size_; }

DataModel const* Gradient::dataModel() const { return model_.get(); }

int Gradient::bytesPerRow() const { return model_ ? WholeRows::bytesPerRow() : 0; }

bool Gradient::isValid() const { return valid_; }

void Gradient::setTransitionTable(int count, double const* table) {
  if (count != int(colors_.size()) || !table) return;
  // Works on a copy, so a table that is turned down leaves the old positions in force. The ends
  // are set before the test: 0.2, 0.5, 0.9 becomes 0, 0.5, 1.
  std::vector<double> positions(table, table + count);
  positions.front() = 0;
  positions.back() = 1;
  // Equal neighbours fail, since placeOf divides by their distance. Put as "not less", the test
  // also turns down NaN.
  auto const failsToRise = [](double before, double after) { return !(before < after); };
  if (std::ranges::adjacent_find(positions, failsToRise) == positions.end())
    positions_ = std::move(positions);
}

void Gradient::RgbToHsv(RgbColor const& color, SHsvColor& hsv) {
  int const red = color.byte(0), green = color.byte(1), blue = color.byte(2);
  auto const [least, most] = std::minmax({red, green, blue});
  hsv = {SHsvColor::noHue, std::uint8_t(most == 0 ? 0 : (most - least) * 255 / most),
         std::uint8_t(most)};
  // Zero only for greys, because the smallest difference still gives 1. They keep noHue, and the
  // division by a zero range is avoided.
  if (hsv.saturation == 0) return;
  double const range = most - least;
  // The strongest channel sets the sector, the other two the place in it. (255,128,0) gives 128 /
  // 255 = 0.502 sixths, a hue of 30. With more blue than green a red hue comes out negative and
  // gets 360 added.
  double const sixths = red == most     ? (green - blue) / range
                        : green == most ? (blue - red) / range + 2
                                        : (red - green) / range + 4;
  hsv.hue = std::uint16_t(sixths * 60 + (sixths < 0 ? 360 : 0));
}

void Gradient::HsvToRgb(SHsvColor const& hsv, RgbColor& color) {
  if (hsv.saturation == 0) {
    color = RgbColor(hsv.value, hsv.value, hsv.value, color.alpha());
    return;
  }
  // getHsvPixelHue can round up to 360, which is the same red as 0.
  double const sixths = (hsv.hue == 360 ? 0 : hsv.hue) / 60.0;
  int const sixth = int(sixths);
  double const share = sixths - sixth;
  double const value = hsv.value / 255.0, saturation = hsv.saturation / 255.0;
  auto const byteOf = [&](double paleness) {
    return std::uint8_t((1 - paleness) * value * 255);
  };
  // In each sixth one channel is high, one low, and one rises or falls. Hue 30 at full saturation
  // and value has share 0.5 and gives (255,127,0).
  std::uint8_t const high = byteOf(0), low = byteOf(saturation),
                     falling = byteOf(saturation * share),
                     rising = byteOf(saturation * (1 - share));
  RgbColor const bySixth[] = {{high, rising, low}, {falling, high, low},
                              {low, high, rising}, {low, falling, high},
                              {rising, low, high}, {high, low, falling}};
  // A hue above 360 has no sector and gives black.
  color = sixth < 6 ? bySixth[sixth] : RgbColor(0, 0, 0);
}

void Gradient::getPixelColor(double const& position, RgbColor& color) {
  if (space_ == HsvDownward || space_ == HsvUpward) {
    // HsvToRgb keeps the alpha of `color` for greys, so that of the caller is replaced first.
    color = RgbColor(0, 0, 0);
    HsvToRgb({getHsvPixelHue(position), getHsvPixelSaturation(position),
              getHsvPixelValue(position)},
             color);
  } else {
    color = {getRgbPixelColor(Band::Red, position),
             getRgbPixelColor(Band::Green, position),
             getRgbPixelColor(Band::Blue, position)};
  }
}

unsigned char Gradient::getRgbPixelColor(EColorBand band, double const& position) {
  Place const place = placeOf(band, position);
  int const from = channelOf(band, place.first);
  // Exactly on an end colour nothing is blended, and the rest is neither used nor changed.
  if (!place.share) return std::uint8_t(from);
  int const steps = channelOf(band, place.first + 1) - from + 1;
  // From 10 to 20 at share 0.25 this is 0.25 * 11 + 10 = 12.75, which gives 13 and leaves -0.25.
  // The extra step and the rest can carry the sum out of a byte's range, hence the clamp.
  return std::uint8_t(rounded(
      band, std::clamp(*place.share * steps + (from + restOf(band)), 0.0, 255.0)));
}

unsigned short Gradient::getHsvPixelHue(double const& position) {
  Place const place = placeOf(Band::Hue, position);
  int const from = hsvColors_[place.first].hue;
  // May be noHue. Such a colour has no saturation, and HsvToRgb then doesn't read the hue.
  if (!place.share) return std::uint16_t(from);
  int to = hsvColors_[place.first + 1].hue;
  // White, grey and black take that of their neighbour. Two of them need any.
  if (from == SHsvColor::noHue || to == SHsvColor::noHue)
    return std::uint16_t(std::min(from, to) % SHsvColor::noHue);
  // Falling from 60 to 120 aims at -240. Halfway that is -90, which the last line turns into 270.
  if (space_ == HsvDownward && to >= from) to -= 360;
  if (space_ == HsvUpward && to <= from) to += 360;
  double const hue =
      std::fmod(*place.share * (to - from) + (from + restOf(Band::Hue)), 360);
  return std::uint16_t(rounded(Band::Hue, hue < 0 ? hue + 360 : hue));
}

unsigned char Gradient::getHsvPixelSaturation(double const& position) {
  return getRgbPixelColor(Band::Saturation, position);
}

unsigned char Gradient::getHsvPixelValue(double const& position) {
  return getRgbPixelColor(Band::Value, position);
}

std::optional<int> Gradient::beginRow(DataBuffer& row) {
  // A row without enough room isn't counted, so the same row can be asked for again.
  if (rowsRemaining() == 0 || row.numBytes() < bytesPerRow()) return std::nullopt;
  if (size_.width > 0) clearPadding(row);
  // No rest passes from one row to the next, so equal positions give equal rows.
  rests_ = {};
  return rowsDone_++;
}

RgbColor Gradient::pixelAt(double position) {
  if (gray_) return {getRgbPixelColor(Band::Gray, position), 0, 0};
  RgbColor color;
  getPixelColor(position, color);
  return color;
}

void Gradient::putPixel(std::uint8_t* row, int x, RgbColor pixel) const {
  if (gray_)
    row[x] = pixel.byte(0);
  else
    storePixel(row, x, pixel);
}

Gradient::Place Gradient::placeOf(EColorBand band, double position) {
  position = interpolator_.interpolate(band, position);
  // Put this way, NaN gets the first colour too.
  if (!(position > 0)) return {0, std::nullopt};
  if (position >= 1) return {colors_.size() - 1, std::nullopt};
  // The position lies strictly between 0 and 1, so `to` is never the first entry and `from`
  // exists. With positions 0, 0.5, 1 a position of 0.75 gives colour 1 and share 0.5.
  auto const to = std::ranges::lower_bound(positions_, position), from = to - 1;
  return {std::size_t(from - positions_.begin()), (position - *from) / (*to - *from)};
}

int Gradient::channelOf(EColorBand band, std::size_t color) const {
  if (band == Band::Saturation) return hsvColors_[color].saturation;
  if (band == Band::Value) return hsvColors_[color].value;
  return colors_[color].byte(band == Band::Green ? 1 : band == Band::Blue ? 2 : 0);
}

int Gradient::rounded(EColorBand band, double value) {
  // Rounds correctly only from 0 up, as the cast cuts towards zero. The callers clamp or wrap
  // their values first.
  int const whole = int(value + 0.5);
  restOf(band) = value - whole;
  return whole;
}

double& Gradient::restOf(EColorBand band) {
  // Grey is clamped to the place of red, so six rests do for seven bands.
  return rests_[std::clamp(band, Band::Red, Band::Value) - Band::Red];
}

}  // namespace OrviFilters
