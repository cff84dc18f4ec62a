#pragma once

#include <cstdint>

namespace Orvi {

/// Bytes supplied by a client or by the library, which a streaming codec reads or writes.
class DataStreamInterface {
 public:
  enum StreamMode : std::int32_t { Closed = 0, Read = 1, Write = 2 };

  DataStreamInterface() = default;
  virtual ~DataStreamInterface() = default;

  /// `got` becomes the number of bytes read, -1 when none could be.
  virtual void read(int count, unsigned char* bytes, int& got) = 0;
  /// Whether all bytes were accepted.
  virtual bool write(int count, unsigned char const* bytes) = 0;
  /// Rewinds too.
  virtual bool open(StreamMode mode) = 0;
  /// Reading: back to the start. Writing: flush.
  virtual bool reset() = 0;
  virtual void close() = 0;
};

}  // namespace Orvi
