#pragma once

#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"

namespace Orvi {

/// The last rows of an image. As a buffer it is the newest of them.
class ScrollingDataBuffer : public DataBuffer {
 public:
  ScrollingDataBuffer() = default;
  ScrollingDataBuffer(int rows, int bytesPerRow);
  ScrollingDataBuffer(ScrollingDataBuffer const&) = delete;
  ScrollingDataBuffer& operator=(ScrollingDataBuffer const&) = delete;

  int numBytes() const override;
  unsigned char* dataPtr() override;
  unsigned char const* dataPtr() const override;
  virtual void set(int rows, int bytesPerRow);

  /// The oldest row becomes the newest and can be written anew.
  void scroll();
  /// From the oldest on.
  unsigned char* const* rows() const { return rows_.data(); }
  int numRows() const { return int(rows_.size()); }

 private:
  int bytesPerRow_ = 0;
  std::unique_ptr<unsigned char[]> block_;
  std::vector<unsigned char*> rows_;
};

}  // namespace Orvi
