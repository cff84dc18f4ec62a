#pragma once

#include <cstdint>

namespace Orvi {

/// One file transfer; goes back with `RunTimeInterface::releaseIOTicket`, also after a
/// failure.
class FileIOTicket {
 public:
  enum FileIOError : std::int32_t {
    NoError = 0,
    FileNotOpen = 1,
    Incomplete = 4,  ///< fewer bytes than asked
  };

  enum Status : std::int32_t {
    Failed = 0,
    Redeemed = 1,
    Issued = 2,
  };

  virtual ~FileIOTicket() = default;
  /// The caller's buffer, null after a failure.
  virtual void* result() = 0;
  virtual bool redeem(int timeOut) = 0;
  virtual void abandon() = 0;
  virtual Status status() = 0;
  virtual FileIOError error() = 0;
};

}  // namespace Orvi
