#pragma once

#include <cstdint>

#include "core/base/FileSpecifier.h"
#include "core/base/StringBuffer.h"
#include "core/runtime/Event.h"
#include "core/runtime/FileIOTicket.h"
#include "core/runtime/FixedBlockHeapCreatorInterface.h"
#include "core/runtime/MemoryAllocatorInterface.h"
#include "core/runtime/MutexLock.h"
#include "core/runtime/ReadManyWriteOneLock.h"
#include "core/runtime/TileHeap.h"

namespace Orvi {

/// The only layer that touches the system's threads, locks, files and memory.
class RunTimeInterface {
 public:
  /// What happened to a lock.
  enum LockOperation : std::int32_t {
    LockWaiting = 0,
    LockClaimed = 1,
    LockReleased = 2,
  };

  virtual ~RunTimeInterface() = default;
  virtual double hypotenuse(double a, double b) = 0;
  virtual ReadManyWriteOneLock* newReadManyWriteOneLock() = 0;
  virtual MutexLock* newMutexLock() = 0;
  virtual Event* newEvent() = 0;
  virtual bool memoryInfo(unsigned int& total, unsigned int& available) = 0;
  /// The heap can have fewer pages than asked: it never takes the whole machine.
  virtual TileHeap* createHeap(unsigned int pageKilobytes, unsigned int pages) = 0;
  /// Bytes available where a file of that path lies.
  virtual long long maximumFileBytesOnVolume(StringBuffer const* path) = 0;
  /// For reading. This and both creates answer a file id, or throw
  /// `TemporaryFilePagingSystemException`.
  virtual int openFile(FileSpecifier const* file) = 0;
  /// Fails when the file exists.
  virtual int createFile(FileSpecifier const* file) = 0;
  /// Fails when the file exists; `closeFile` removes it.
  virtual int createTemporaryFile(FileSpecifier const* file) = 0;
  virtual long long setFileSize(int fileId, long long numBytes) = 0;
  virtual void closeFile(int fileId) = 0;
  /// Failures are in the ticket.
  virtual FileIOTicket* readFile(void* buffer, unsigned int numBytes, long long offset,
                                 int fileId) = 0;
  virtual FileIOTicket* writeFile(void const* buffer, unsigned int numBytes,
                                  long long offset, int fileId) = 0;
  virtual void releaseIOTicket(FileIOTicket* ticket) = 0;
  /// Leaves `to` unchanged when `from` is not valid in its encoding.
  virtual void convertString(StringBuffer const& from, StringBuffer& to,
                             StringBuffer::CharacterType toType) = 0;
  virtual void convertStringToSystemDefault(StringBuffer const& from,
                                            StringBuffer& to) = 0;
  virtual int bytesInMultiByteString(char const* text) = 0;
  virtual void runtimeAssert(void* expression, void* file, unsigned int line) = 0;
  virtual void debugOutput(char* text) = 0;
  virtual void* debugTimer(int id, char* text) = 0;
  virtual int debugTimerStop(void* timer) = 0;
  virtual void updateLockStatus(int lock, int thread, int count,
                                LockOperation operation) = 0;
  virtual bool isLoggingEnabled() = 0;
  /// These three stay the run-time's.
  virtual MemoryAllocatorInterface* getGeneralAllocator() = 0;
  virtual MemoryAllocatorInterface* getLargeBlockAllocator() = 0;
  virtual FixedBlockHeapCreatorInterface* getFixedBlockCreator() = 0;
  virtual void debugOutputString(char* text) = 0;
};

RunTimeInterface* makeRunTime();
void destroyRunTime(RunTimeInterface* runTime);

}  // namespace Orvi
