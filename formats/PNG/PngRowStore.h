#pragma once

#include <cstdint>
#include <deque>

#include "core/base/DataBuffer.h"

/// All rows of an interlaced picture, which can be more than one buffer holds.
class PngRowStore {
 public:
  PngRowStore(int rows, int rowBytes);

  /// Zeros at first. Memory is taken as far as rows are asked for.
  std::uint8_t* row(int index);

 private:
  int rowBytes_;
  int bandRows_;
  std::deque<Orvi::DataBuffer> bands_;
};
