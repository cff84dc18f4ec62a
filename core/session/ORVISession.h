#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/IdList.h"
#include "core/runtime/RunTimeInterface.h"
#include "core/session/GlobalCleanupInterface.h"
#include "core/session/ORVISettingsInterface.h"

namespace Orvi {

class DelayLoadPageSystem;
class DirectReadPagingSystem;
class ImageRep;
class JobManager;
class PagingSystemInterface;
class TemporaryFilePagingSystemInterface;

/// The one session of the process: its run-time, allocators, tile paging, callbacks,
/// images and codecs.
class ORVISession : public ORVISettingsInterface {
 public:
  /// Made by `newORVISession`. Positive `volumeBytes` bound the page file.
  ORVISession(FileSpecifier const& pageFile, long long volumeBytes);
  ORVISession(ORVISession const&) = delete;
  ORVISession& operator=(ORVISession const&) = delete;

  bool appendPageFileLocation(FileSpecifier const& file, int numBytes) override;
  int setTileMemoryLimit(int kilobytes) override;
  int getTileMemoryLimit() override;
  bool isCompatibleFormatCodec(FormatCodecApiVersionInterface const* version) override;
  bool registerFormatCodec(ImageFormatCodec& codec) override;
  int numberOfRegisteredCodecs() override;
  ImageFormatCodec* getCodecAt(int position) override;
  FindFileInterface* setFindFileInterface(FindFileInterface* findFile) override;
  AddPagingVolumeInterface* setAddPagingVolumeInterface(
      AddPagingVolumeInterface* addVolume) override;
  ProgressCallbackInterface* registerProgressCallback(
      ProgressCallbackInterface* callback) override;
  void setDelayLoadBehavior(DelayLoadBehaviorOption option) override;
  DelayLoadBehaviorOption delayLoadBehavior() override;
  void disableDirectLoad(bool disabled) override;
  bool isDirectLoadEnabled() override;
  void keepImageFilesOpen(KeepImageFilesOpenOption option) override;
  KeepImageFilesOpenOption keepingImageFilesOpen() override;
  void closeImageFile(Image& image) override;
  void getVersionInfo(unsigned int& major, unsigned int& minor, unsigned int& release,
                      unsigned int& patch, unsigned int& build, unsigned int& revision,
                      unsigned int& variant) override;
  MemoryAllocatorInterface* setGeneralAllocator(
      MemoryAllocatorInterface* allocator) override;
  MemoryAllocatorInterface* setLargeBlockAllocator(
      MemoryAllocatorInterface* allocator) override;
  FixedBlockHeapCreatorInterface* setFixedBlockCreator(
      FixedBlockHeapCreatorInterface* creator) override;
  ~ORVISession() override;

  /// The current session; throws when there is none.
  static ORVISession* Session();

  /// Null when there is no memory, as for `largeAllocate`.
  void* allocate(unsigned int numBytes);
  void deallocate(void* block);
  /// Deallocates whether there is a session or not: static objects can outlive it.
  static void giveBack(void* block) noexcept;
  void* largeAllocate(unsigned int numBytes);
  void largeDeallocate(void* block);
  /// Makes the heap when it is still null.
  void createFixedBlockHeap(int blockBytes, FixedBlockAllocatorInterface*& heap);

  TemporaryFilePagingSystemInterface* defaultPagingSystem();
  DelayLoadPageSystem* delayLoadPagingSystem();
  DirectReadPagingSystem* directReadPagingSystem();
  JobManager* jobManager() const;
  int configuredJobMemoryLimit();
  RunTimeInterface* runTime() const;
  /// For whatever the process makes once, on first use. Taken before the session's own
  /// lock.
  MutexLock* lazyCreationLock() const;

  ProgressCallbackInterface* progressCallback();
  /// Whether a client listens.
  bool hasRegisteredCallback();
  FindFileInterface* findFileInterface() const;
  AddPagingVolumeInterface* addPagingVolumeInterface() const;

  void appendImage(ImageRep* image);
  /// False when the image isn't listed: it has outlived its session.
  bool removeImage(ImageRep* image);
  ImageRep* getImage(int n);
  int numImages();
  /// The session deletes the object at its end, the last registered first.
  void registerGlobalPointer(GlobalCleanupInterface const* cleanup);
  void forceAllImagesToReleaseDefaultContexts();

  /// A path to a regular file that can be read.
  static bool doesFileExist(FileSpecifier const& file);
  /// Answers as `ImageFormatCodec::isDecodableFile` does; `codec` is left unchanged when
  /// none is chosen.
  int selectFormatCodec(FileSpecifier const& file, ImageFormatCodec const*& codec) const;
  /// Takes the codec out of the registry, before it is deleted.
  void unregisterFormatCodec(ImageFormatCodec const& codec);

  /// 0 for anything but an image reference.
  int numComponentsInReference(FileSpecifier const& reference) const;
  bool extractFileReference(FileSpecifier const& reference, int component,
                            FileSpecifier& file, int& frame) const;
  void addFileReference(FileSpecifier const& file, int frame,
                        FileSpecifier& reference) const;

 private:
  void release();

  TemporaryFilePagingSystemInterface* defaultPagingSystem_ = nullptr;
  DelayLoadPageSystem* delayLoadPagingSystem_ = nullptr;      // under pagingLock_
  DirectReadPagingSystem* directReadPagingSystem_ = nullptr;  // under pagingLock_
  std::vector<ImageFormatCodec*> codecs_;
  FindFileInterface* findFile_ = nullptr;
  AddPagingVolumeInterface* addVolume_ = nullptr;
  // Hosts exchange it for one job while other threads are at theirs.
  std::atomic<ProgressCallbackInterface*> callback_ = nullptr;
  std::unique_ptr<ProgressCallbackInterface> defaultCallback_;
  RunTimeInterface* runTime_ = nullptr;
  JobManager* jobManager_ = nullptr;
  IdList images_;
  IdList cleanups_;
  KeepImageFilesOpenOption keepOpen_ = KeepOpen;
  DelayLoadBehaviorOption delayLoad_ = DelayLoadLargeImages;
  std::unique_ptr<MutexLock> sessionLock_;
  std::unique_ptr<MutexLock> lazyCreationLock_;
  std::unique_ptr<MutexLock> pagingLock_;
  FixedBlockHeapCreatorInterface* fixedBlockCreator_ = nullptr;
  MemoryAllocatorInterface* largeBlockAllocator_ = nullptr;
  // Read by every allocation, without the lock.
  std::atomic<MemoryAllocatorInterface*> generalAllocator_ = nullptr;
  bool directLoadDisabled_ = false;
};

/// Null when there is no session.
extern ORVISession* gpSession;

}  // namespace Orvi

extern "C" {

/// Makes the session, or answers the one there is and ignores both arguments.
Orvi::ORVISession* newORVISession(Orvi::FileSpecifier const& pageFile,
                                  long long volumeBytes);
void deleteORVISession();
void orviAssert(void* expression, void* file, unsigned int line);
void hackClearOrviTileCacheForApplyAffine();
void ForceVectors();
}
