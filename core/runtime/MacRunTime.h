/*
 * Declares the run-time that owns the open files, the tickets for transfers and the allocators it
 * lends out. Files are known by id outside and as shared OpenFiles inside, so closing an id
 * doesn't disturb a transfer that is under way. Reads and writes are done when they return, yet
 * each takes up a ticket until the caller releases it.
 */
#pragma once

#include <array>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "core/runtime/DefaultFixedBlockHeapCreator.h"
#include "core/runtime/DefaultLargeMemoryAllocator.h"
#include "core/runtime/DefaultMemoryAllocator.h"
#include "core/runtime/MacFileIOTicket.h"
#include "core/runtime/MacIdList.h"
#include "core/runtime/RunTimeInterface.h"

namespace Orvi {

/// The run-time over POSIX.
class MacRunTime : public RunTimeInterface {
 public:
  MacRunTime();
  MacRunTime(MacRunTime const&) = delete;
  MacRunTime& operator=(MacRunTime const&) = delete;

  // Nothing may use a ticket or an allocator from here after this, since they are members.
  ~MacRunTime() override;
  double hypotenuse(double a, double b) override;
  ReadManyWriteOneLock* newReadManyWriteOneLock() override;
  MutexLock* newMutexLock() override;
  Event* newEvent() override;
  bool memoryInfo(unsigned int& total, unsigned int& available) override;
  TileHeap* createHeap(unsigned int pageKilobytes, unsigned int pages) override;
  long long maximumFileBytesOnVolume(StringBuffer const* path) override;
  int openFile(FileSpecifier const* file) override;
  int createFile(FileSpecifier const* file) override;
  int createTemporaryFile(FileSpecifier const* file) override;
  long long setFileSize(int fileId, long long numBytes) override;
  // Ignores an id that isn't listed. Ids are reused, so one that was closed can soon mean another
  // file.
  void closeFile(int fileId) override;
  FileIOTicket* readFile(void* buffer, unsigned int numBytes, long long offset,
                         int fileId) override;
  FileIOTicket* writeFile(void const* buffer, unsigned int numBytes, long long offset,
                          int fileId) override;
  // Due once for each ticket from readFile or writeFile, failed ones included. Null is ignored.
  void releaseIOTicket(FileIOTicket* ticket) override;
  void convertString(StringBuffer const& from, StringBuffer& to,
                     StringBuffer::CharacterType toType) override;
  void convertStringToSystemDefault(StringBuffer const& from, StringBuffer& to) override;
  int bytesInMultiByteString(char const* text) override;
  void runtimeAssert(void* expression, void* file, unsigned int line) override;
  void debugOutput(char* text) override;
  void* debugTimer(int id, char* text) override;
  int debugTimerStop(void* timer) override;
  void updateLockStatus(int lock, int thread, int count,
                        LockOperation operation) override;
  bool isLoggingEnabled() override;
  MemoryAllocatorInterface* getGeneralAllocator() override;
  MemoryAllocatorInterface* getLargeBlockAllocator() override;
  FixedBlockHeapCreatorInterface* getFixedBlockCreator() override;
  void debugOutputString(char* text) override;

 private:
  class OpenFile;

  // Lists the file and answers its id.
  int addFile(std::shared_ptr<OpenFile> const& file);
  // Null when there is no file to work on; hold the result for as long as its descriptor is used.
  std::shared_ptr<OpenFile> openFileOf(int fileId);
  /// Waits until one is free.
  MacFileIOTicket* takeTicket(void* buffer, long long offset,
                              MacFileIOTicket::Operation operation);

  std::mutex ticketLock_;
  // Signalled whenever a held flag is cleared; takeTicket waits on it.
  std::condition_variable ticketReleased_;
  // Their number limits how many transfers can be running or unreleased at a time; the next one
  // waits.
  std::array<MacFileIOTicket, 200> tickets_;  // held flags under ticketLock_
  MacIdList files_;                           // of shared OpenFiles, under its own lock
  DefaultFixedBlockHeapCreator fixedBlockCreator_;
  DefaultLargeMemoryAllocator largeBlockAllocator_;
  DefaultMemoryAllocator generalAllocator_;
};

}  // namespace Orvi
