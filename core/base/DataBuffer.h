#pragma once

#include <cstdint>

namespace Orvi {

/// The bytes of one row or tile, from the session's general allocator.
class DataBuffer {
 public:
  DataBuffer();
  explicit DataBuffer(int numBytes);
  DataBuffer(DataBuffer const& other);

  virtual ~DataBuffer();
  virtual int numBytes() const;
  virtual unsigned char* dataPtr();
  virtual unsigned char const* dataPtr() const;
  /// The old contents are not kept.
  virtual void setSize(int numBytes);
  virtual DataBuffer& operator=(DataBuffer const& other);

 private:
  void release();
  void take(int numBytes);

  std::int32_t numBytes_ = 0;
  unsigned char* data_ = nullptr;
};

}  // namespace Orvi
