#pragma once

namespace Orvi {

/// How far apart two equal coordinates can be.
inline constexpr double tolerance = 1e-10;

}  // namespace Orvi
