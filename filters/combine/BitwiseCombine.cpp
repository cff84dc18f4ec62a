/*
 * Joins two rows byte by byte with one bitwise operation. PairFilter reads the rows and calls
 * combine, which picks the operation once per row rather than per byte.
 */
#include "filters/combine/BitwiseCombine.h"

#include <algorithm>

namespace OrviFilters {

using namespace Orvi;

BitwiseCombine::BitwiseCombine(RowProviderInterface* first, RowProviderInterface* second,
                               Method method)
    : method_(method) {
  // Both are connected before their sizes are compared, so both are owned even when the pair is
  // refused.
  connectInput(first);
  connectInput(second);
  if (first->dataModel()->bitsPerPixel() == second->dataModel()->bitsPerPixel())
    start();
  else
    refuse(inputModel());
}

void BitwiseCombine::combine(std::uint8_t const* first, std::uint8_t const* second,
                             DataBuffer& out) {
  auto const apply = [&](auto operation) {
    // The operations work on int, and storing to a byte drops the high bits that a negation sets:
    // 0x0F Nor 0x3C ends as 0xC0.
    std::transform(first, first + bytesPerRow(), second, out.dataPtr(), operation);
  };
  switch (method_) {
    case Or:
      return apply([](int a, int b) { return a | b; });
    case OrNot:
      return apply([](int a, int b) { return a | ~b; });
    case And:
      return apply([](int a, int b) { return a & b; });
    case AndNot:
      return apply([](int a, int b) { return a & ~b; });
    case Nor:
      return apply([](int a, int b) { return ~(a | b); });
    case Xor:
      return apply([](int a, int b) { return a ^ b; });
    case Xnor:
      return apply([](int a, int b) { return ~(a ^ b); });
  }
}

}  // namespace OrviFilters
