/*
 * Lets code that fills a DataBuffer write straight into memory that someone else owns.
 */
#include "core/image/StaticBuffer.h"

#include <cstring>

#include "core/base/ORVIException.h"

namespace Orvi {

StaticBuffer::StaticBuffer(unsigned char* data, int numBytes)
    : data_(data), capacity_(numBytes), numBytes_(numBytes) {}

StaticBuffer::~StaticBuffer() = default;

int StaticBuffer::numBytes() const { return numBytes_; }

unsigned char* StaticBuffer::dataPtr() { return data_; }

unsigned char const* StaticBuffer::dataPtr() const { return data_; }

void StaticBuffer::setSize(int numBytes) {
  // Compared with the capacity, not the current size, so a buffer that was shrunk can grow back.
  if (numBytes > capacity_)
    throw new ORVIException(AsciiStringBuffer("Allocation failed!"));
  numBytes_ = numBytes;
}

DataBuffer& StaticBuffer::operator=(DataBuffer const& other) {
  if (&other == this) return *this;
  setSize(other.numBytes());
  // The two buffers may overlap in the caller's memory, which memmove allows.
  if (numBytes_ > 0) std::memmove(data_, other.dataPtr(), numBytes_);
  return *this;
}

// The capacity stays, so the new memory needs as much room as the old.
void StaticBuffer::setDataPtr(unsigned char* data) { data_ = data; }

}  // namespace Orvi
