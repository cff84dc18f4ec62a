#pragma once

#include <cstddef>

#include "core/blit/RowStitcher.h"

namespace Orvi {

/// What all stitchers are told before they blit. `Interface` is theirs.
template <typename Interface>
class RowStitcherBase : public Interface {
 public:
  explicit RowStitcherBase(bool mirrored) : mirrored_(mirrored) {}

  void setSourceIncrement(int rowBytes, int k) override {
    stride_ = rowBytes;
    index_ = k;
  }
  void setDestination(unsigned char* dst, int start, int count) override {
    dst_ = dst;
    position_ = mirrored_ ? start + count - 1 : start;
  }

 protected:
  bool const mirrored_;
  unsigned char* dst_ = nullptr;
  int position_ = 0;
  std::ptrdiff_t stride_ = 0;  // in bytes
  int index_ = 0;              // of the source row or column
};

}  // namespace Orvi
