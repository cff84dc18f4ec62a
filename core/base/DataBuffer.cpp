/*
 * Owns one block of session memory together with its size. Constructors, setSize and assignment
 * obtain the block through take, and release returns it; a buffer without bytes has a null
 * pointer, which is why copies test data_ first.
 */
#include "core/base/DataBuffer.h"

#include <cstring>
#include <utility>

#include "core/base/ORVIException.h"
#include "core/session/ORVISession.h"

namespace Orvi {

DataBuffer::DataBuffer() = default;

DataBuffer::DataBuffer(int numBytes) { take(numBytes); }

DataBuffer::DataBuffer(DataBuffer const& other) {
  take(other.numBytes());
  if (data_) std::memcpy(data_, other.dataPtr(), numBytes_);
}

DataBuffer::~DataBuffer() { release(); }

int DataBuffer::numBytes() const { return numBytes_; }

unsigned char* DataBuffer::dataPtr() { return data_; }

unsigned char const* DataBuffer::dataPtr() const { return data_; }

void DataBuffer::setSize(int numBytes) {
  if (data_ && numBytes == numBytes_) return;
  // The old block goes back first, so if take throws, the buffer is left empty and consistent.
  release();
  take(numBytes);
}

DataBuffer& DataBuffer::operator=(DataBuffer const& other) {
  if (this == &other) return *this;
  // The qualified call bypasses overrides of setSize in derived classes.
  DataBuffer::setSize(other.numBytes());
  if (data_) std::memcpy(data_, other.dataPtr(), numBytes_);
  return *this;
}

void DataBuffer::release() {
  ORVISession::giveBack(std::exchange(data_, nullptr));
  numBytes_ = 0;
}

void DataBuffer::take(int numBytes) {
  if (numBytes > 0) {
    data_ = static_cast<unsigned char*>(ORVISession::Session()->allocate(numBytes));
    if (!data_) throw new ORVIException(StringBuffer(L"Allocation failed!"));
  }
  numBytes_ = numBytes;
}

}  // namespace Orvi
