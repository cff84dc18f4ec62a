#include "core/model/ToneMap.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "core/model/Gamma.h"

namespace Orvi {

ToneMap::ToneMap(Settings const& settings) {
  Gamma const gamma(settings.exposure, 0.0f, settings.kneeLow, settings.kneeHigh);
  for (std::size_t bits = 0; bits < sixteenths.size(); ++bits) {
    half value;
    value.setBits(std::uint16_t(bits));
    // Resampling with a sharp kernel goes beyond opaque.
    float const alpha = std::min(std::max(0.0f, float(value)), 1.0f);
    alphas[bits] = std::uint8_t(alpha * 255.0f + 0.5f);
    float const display = gamma(value);
    // The bytes of a whole block add up to its display value in sixteenths.
    unsigned sum = 0;
    for (int i = 0; i < 16; ++i) sum += dither(display, i % 4, i / 4);
    sixteenths[bits] = std::uint16_t(sum);
  }
}

std::shared_ptr<ToneMap const> ToneMap::of(Settings const& settings) {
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

half ToneMap::lightOf(std::uint8_t display) const {
  // Halves from zero to infinity are in order.
  auto const end = sixteenths.begin() + half::posInf().bits();
  auto const found = std::lower_bound(sixteenths.begin(), end, 16 * display);
  half light;
  light.setBits(std::uint16_t(found - sixteenths.begin()));
  return light;
}

}  // namespace Orvi
