#pragma once

#include <cstddef>
#include <memory>
#include <new>

#include "core/base/ORVIException.h"

namespace CodecSupport {

/// Asks the system for large pages, where it has them: to touch the small ones of a whole
/// picture for the first time takes longer than to decode it.
void preferLargePages(void* start, std::size_t bytes);

/// Room for a whole picture; throws when there is none. It isn't cleared: what a damaged
/// file never fills costs nothing.
template <typename Value>
std::unique_ptr<Value[]> newLargeArray(std::size_t count) {
  std::unique_ptr<Value[]> values(new (std::nothrow) Value[count]);
  if (!values)
    throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("Allocation failed!"));
  preferLargePages(values.get(), count * sizeof(Value));
  return values;
}

}  // namespace CodecSupport
