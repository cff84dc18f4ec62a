/*
 * Keeps the outcome of one transfer: validate starts it afresh, recordError turns it into a
 * failure, redeem and status read it.
 */
#include "core/runtime/MacFileIOTicket.h"

namespace Orvi {

void* MacFileIOTicket::result() { return buffer_; }

// A failed ticket stays Failed here, so redeem's true doesn't mean that the transfer succeeded;
// status and error tell that.
bool MacFileIOTicket::redeem(int) {
  // The transfer is over when the ticket is handed out.
  if (status_ == Issued) status_ = Redeemed;
  operation_ = NoOperation;
  return true;
}

void MacFileIOTicket::abandon() {}

FileIOTicket::Status MacFileIOTicket::status() { return status_; }

FileIOTicket::FileIOError MacFileIOTicket::error() { return error_; }

bool MacFileIOTicket::validTicket() const { return buffer_ != nullptr; }

void MacFileIOTicket::validate(void* buffer, long long offset) {
  buffer_ = buffer;
  offset_ = offset;
  status_ = Issued;
}

void MacFileIOTicket::recordError(FileIOError error) {
  error_ = error;
  // Success leaves the buffer and status as validate set them.
  if (error == NoError) return;
  status_ = Failed;
  invalidate();
}

void MacFileIOTicket::reset() {
  invalidate();
  offset_ = 0;
}

void MacFileIOTicket::invalidate() {
  buffer_ = nullptr;
  operation_ = NoOperation;
}

}  // namespace Orvi
