#pragma once

#include "core/base/DataBuffer.h"

namespace Orvi {

/// A DataBuffer over memory of the caller's, which it never frees.
class StaticBuffer : public DataBuffer {
 public:
  StaticBuffer(unsigned char* data, int numBytes);
  ~StaticBuffer() override;

  int numBytes() const override;
  unsigned char* dataPtr() override;
  unsigned char const* dataPtr() const override;
  /// Keeps the memory; throws "Allocation failed!" when it is too small.
  void setSize(int numBytes) override;
  /// Copies the bytes into the caller's memory, as far as setSize allows.
  DataBuffer& operator=(DataBuffer const& other) override;

  /// The same number of bytes elsewhere.
  void setDataPtr(unsigned char* data);

 private:
  unsigned char* data_;
  int capacity_;
  int numBytes_;
};

}  // namespace Orvi
