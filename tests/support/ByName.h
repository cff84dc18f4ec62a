#pragma once

#include <string>

namespace testsupport {

/// Names the cases of a table after their `name`.
inline constexpr auto byName = [](auto const& info) {
  return std::string(info.param.name);
};

}  // namespace testsupport
