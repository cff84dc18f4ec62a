/*
 * Lets callers choose whether a colour model carries alpha.
 */
#pragma once

#include <cstdint>

namespace Orvi {

struct RgbModelAttributes {
  enum Channels : std::int32_t { Rgb, Rgba };
};

}  // namespace Orvi
