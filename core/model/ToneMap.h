#pragma once

#include <Imath/half.h>

#include <array>
#include <cstdint>
#include <memory>

namespace Orvi {

/// What every half looks like on the display.
struct ToneMap {
  struct Settings {
    float exposure = 0.0f;
    float kneeLow = 0.0f;
    float kneeHigh = 5.0f;

    auto operator<=>(Settings const&) const = default;
  };

  explicit ToneMap(Settings const& settings);

  /// One for all filters of these settings: it takes some thousand logarithms.
  static std::shared_ptr<ToneMap const> of(Settings const& settings);

  /// The least light that is shown so bright.
  half lightOf(std::uint8_t display) const;

  std::array<std::uint16_t, 65536> sixteenths;  // of display values
  std::array<std::uint8_t, 65536> alphas;
};

}  // namespace Orvi
