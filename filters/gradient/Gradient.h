#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "core/model/RgbColor.h"
#include "core/pipeline/WholeRows.h"
#include "filters/gradient/GradientInterpolator.h"

namespace OrviFilters {

/// Rows of 8-bit grey or RGB that shade through colours, which lie at positions from 0 to
/// 1. What rounding leaves of a pixel goes to the next of its row, so that no bands show.
///
/// With another model it is not valid: it has no rows and writes nothing. Grey is the red
/// of the colours.
class Gradient : public Orvi::WholeRows {
 public:
  /// In HSV the hue falls or rises, a whole turn between equal ones. Between a colour and
  /// white, grey or black it stays.
  enum EColorSpace : std::int32_t { Rgb, HsvDownward, HsvUpward };
  using EColorBand = GradientInterpolator::EColorBand;

  struct SHsvColor {
    static constexpr std::uint16_t noHue = 500;

    std::uint16_t hue;  ///< degrees
    std::uint8_t saturation;
    std::uint8_t value;
  };

  /// Copies model and colours. Without two colours it runs from white to black.
  Gradient(Orvi::Size const& size, Orvi::DataModel const* model, EColorSpace space,
           int count, Orvi::RgbColor const* colors);

  int rowsRemaining() override;
  Orvi::Size size() const override;
  Orvi::DataModel const* dataModel() const override;
  int bytesPerRow() const override;
  bool isValid() const override;

  /// The position of each colour; the first is taken as 0 and the last as 1. Ignored
  /// unless there is one for each and they rise.
  void setTransitionTable(int count, double const* table);

  static void RgbToHsv(Orvi::RgbColor const& color, SHsvColor& hsv);
  /// Without saturation the alpha stays; else the colour is opaque.
  static void HsvToRgb(SHsvColor const& hsv, Orvi::RgbColor& color);

  // Each takes up what rounding left of its band, and leaves its own rest.
  void getPixelColor(double const& position, Orvi::RgbColor& color);
  unsigned char getRgbPixelColor(EColorBand band, double const& position);
  unsigned short getHsvPixelHue(double const& position);
  unsigned char getHsvPixelSaturation(double const& position);
  unsigned char getHsvPixelValue(double const& position);

 protected:
  /// The number of the row that is now to be written; none when there is no row or no
  /// room.
  std::optional<int> beginRow(Orvi::DataBuffer& row);
  /// Grey is in byte 0.
  Orvi::RgbColor pixelAt(double position);
  void putPixel(std::uint8_t* row, int x, Orvi::RgbColor pixel) const;

  bool valid_ = false;

 private:
  /// From the colour `first` a `share` of the way to the next; without one, that colour.
  struct Place {
    std::size_t first;
    std::optional<double> share;
  };

  Place placeOf(EColorBand band, double position);
  int channelOf(EColorBand band, std::size_t color) const;
  int rounded(EColorBand band, double value);
  double& restOf(EColorBand band);

  Orvi::Size size_;
  std::unique_ptr<Orvi::DataModel> model_;
  bool gray_ = false;
  EColorSpace space_;
  int rowsDone_ = 0;
  GradientInterpolator interpolator_;
  std::vector<Orvi::RgbColor> colors_;
  std::vector<SHsvColor> hsvColors_;
  std::vector<double> positions_;
  std::array<double, 6> rests_{};
};

}  // namespace OrviFilters
