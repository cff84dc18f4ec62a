#pragma once

#include <cstdint>

namespace Orvi {

/// An open file of the client. The library only declares it.
class FileHandleInterface {
 public:
  FileHandleInterface() = default;
  virtual ~FileHandleInterface() = default;

  virtual bool open() = 0;
  virtual void close() = 0;
  virtual int read(int count, unsigned char* bytes) = 0;
  virtual int write(int count, unsigned char const* bytes) = 0;
  virtual bool seek(std::int64_t position) = 0;
  virtual std::int64_t position() = 0;
};

}  // namespace Orvi
