#pragma once

#include <cstddef>

#include "core/blit/RowSplitter.h"

namespace Orvi {

/// What all splitters are told before they copy. `Interface` is theirs.
template <typename Interface>
class RowSplitterBase : public Interface {
 public:
  explicit RowSplitterBase(bool mirrored) : mirrored_(mirrored) {}

  void setSourceRow(unsigned char* src, int width) override {
    src_ = src;
    width_ = width;
  }
  void setDestinationIncrement(int rowPixels, int column) override {
    stride_ = rowPixels;
    column_ = column;
  }

 protected:
  bool const mirrored_;
  unsigned char* src_ = nullptr;
  int width_ = 0;
  std::ptrdiff_t stride_ = 0;  // in pixels, of a column's rows
  int column_ = 0;
};

}  // namespace Orvi
