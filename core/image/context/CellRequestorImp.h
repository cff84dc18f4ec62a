/*
 * Serves square cells of pixels from a context, with the edge length fixed at construction. The
 * base class turns a centre into the first pixel of the cell, and the derived classes fetch from
 * there: one reads pixel by pixel into bytes, the template fetches whole cells of a given pixel
 * type.
 */
#pragma once

#include <cstdint>

#include "core/base/ImagePixel.h"
#include "core/image/CellRequestor.h"

namespace Orvi {

class ThreadSafeContextImp;

class CellRequestorImp : public CellRequestor {
 public:
  CellRequestorImp(ThreadSafeContextImp* context, int edge, int bits)
      : context_(context), edge_(edge), bits_(bits) {}

  Size cellSize() const override { return {edge_, edge_}; }
  int cellBytes() const override { return edge_ * edge_ * bits_; }

 protected:
  Offset firstPixel(Offset const& centre) const {
    // An even edge has no middle pixel, so the surplus one lies towards higher coordinates: edge 4
    // gives 1 before, and a centre x of 10 covers 9 to 12. Edge 3 covers 9 to 11.
    int const before = (edge_ - 1) / 2;
    return {centre.x - before, centre.y - before};
  }

  // Not owned: the context must outlive the requestor.
  ThreadSafeContextImp* const context_;
  int const edge_;
  int const bits_;
};

class CellRequestorImp1 : public CellRequestorImp {
 public:
  CellRequestorImp1(ThreadSafeContextImp* context, int edge)
      : CellRequestorImp(context, edge, 1) {}

  bool getCellAt(Offset const& centre, void* pixels) override;
};

template <typename Pixel>
class WholePixelCellRequestor : public CellRequestorImp {
 public:
  WholePixelCellRequestor(ThreadSafeContextImp* context, int edge)
      : CellRequestorImp(context, edge, sizeof(Pixel) * 8) {}

  bool getCellAt(Offset const& centre, void* pixels) override;
};

using CellRequestorImp8 = WholePixelCellRequestor<std::uint8_t>;
using CellRequestorImp16 = WholePixelCellRequestor<std::uint16_t>;
using CellRequestorImp32 = WholePixelCellRequestor<std::uint32_t>;
using CellRequestorImp64 = WholePixelCellRequestor<std::uint64_t>;
using CellRequestorImp128 = WholePixelCellRequestor<_ORVI_DATA128>;

}  // namespace Orvi
