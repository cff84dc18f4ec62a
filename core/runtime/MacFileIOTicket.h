/*
 * A reusable record of one finished transfer. MacRunTime fills it before handing it out and takes
 * it back on release; in between it belongs to the caller.
 */
#pragma once

#include <cstdint>

#include "core/runtime/FileIOTicket.h"

namespace Orvi {

class MacFileIOTicket : public FileIOTicket {
 public:
  enum Operation : std::int32_t {
    NoOperation = 0,
    Read = 1,
    Write = 2,
  };

  void* result() override;
  bool redeem(int timeOut) override;
  void abandon() override;
  Status status() override;
  FileIOError error() override;

  // False after a failure too, since recordError drops the buffer.
  bool validTicket() const;
  void validate(void* buffer, long long offset);
  /// An error also fails the ticket.
  void recordError(FileIOError error);
  void reset();
  void invalidate();

 private:
  friend class MacRunTime;

  void* buffer_ = nullptr;
  long long offset_ = 0;
  Operation operation_ = NoOperation;
  Status status_ = Issued;
  FileIOError error_ = NoError;
  bool held_ = false;  // under the run-time's ticket lock
};

}  // namespace Orvi
