/*
 * Copies a square of pixels around a centre from the context into the caller's buffer, row by row.
 * Pixels read with `get1` are widened to one byte each; the others go through a single `getCell`
 * call, with the buffer typed to match.
 */
#include "core/image/context/CellRequestorImp.h"

#include "core/image/context/ThreadSafeContextImp.h"

namespace Orvi {

bool CellRequestorImp1::getCellAt(Offset const& centre, void* pixels) {
  Offset const first = firstPixel(centre);
  auto* out = static_cast<std::uint8_t*>(pixels);
  // An edge of 3 writes nine bytes, so the buffer must hold the square of the edge.
  for (int y = first.y; y < first.y + edge_; ++y)
    for (int x = first.x; x < first.x + edge_; ++x)
      *out++ = static_cast<std::uint8_t>(context_->get1(x, y));
  return true;
}

template <typename Pixel>
bool WholePixelCellRequestor<Pixel>::getCellAt(Offset const& centre, void* pixels) {
  Offset const first = firstPixel(centre);
  context_->getCell(first.x, first.y, edge_, static_cast<Pixel*>(pixels));
  return true;
}

// The member template is defined here and not in the header, so each pixel type in use needs its
// instantiation.
template class WholePixelCellRequestor<std::uint8_t>;
template class WholePixelCellRequestor<std::uint16_t>;
template class WholePixelCellRequestor<std::uint32_t>;
template class WholePixelCellRequestor<std::uint64_t>;
template class WholePixelCellRequestor<_ORVI_DATA128>;

}  // namespace Orvi
