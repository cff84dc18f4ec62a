#pragma once

namespace Orvi {

/// Waits without limit, whatever the time-out, and answers true.
class ReadManyWriteOneLock {
 public:
  virtual ~ReadManyWriteOneLock() = default;
  virtual bool claimRead(int timeOut) = 0;
  virtual void releaseRead() = 0;
  virtual bool claimWrite(int timeOut) = 0;
  virtual void releaseWrite() = 0;
};

}  // namespace Orvi
