#pragma once

#include <memory>

#include "core/base/ORVIException.h"

namespace testsupport {

/// What `call` throws, or null. The library throws pointers, which EXPECT_THROW would
/// leak.
template <typename Call>
std::unique_ptr<Orvi::ORVIException> thrownBy(Call call) {
  try {
    call();
  } catch (Orvi::ORVIException* thrown) {
    return std::unique_ptr<Orvi::ORVIException>(thrown);
  }
  return nullptr;
}

/// The number of the `Exception` that `call` throws, or -1.
template <typename Exception, typename Call>
int typeThrownBy(Call call) {
  auto const thrown = thrownBy(call);
  auto* const numbered = dynamic_cast<Exception*>(thrown.get());
  return numbered ? static_cast<int>(numbered->getExceptionType()) : -1;
}

}  // namespace testsupport
