#pragma once

#include <cstdint>

#include "core/base/FileSpecifier.h"
#include "core/runtime/FixedBlockHeapCreatorInterface.h"
#include "core/runtime/MemoryAllocatorInterface.h"
#include "core/session/ProgressCallbackInterface.h"

namespace Orvi {

class AddPagingVolumeInterface;
class FindFileInterface;
class FormatCodecApiVersionInterface;
class Image;
class ImageFormatCodec;

/// What a client can set. Whatever is replaced is handed back.
class ORVISettingsInterface {
 public:
  enum DelayLoadBehaviorOption : std::int32_t {
    DelayLoadLargeImages = 0,
    DelayLoadWithoutPageFile = 1,  ///< decoded tiles are not kept
    NeverDelayLoad = 2,
  };

  enum KeepImageFilesOpenOption : std::int32_t {
    CloseImageFiles = 0,
    KeepOpen = 1,
    KeepOpenWhenSubSampled = 2,  ///< only when the codec reads at reduced resolution
  };

  /// A further page file; 0 bytes: three quarters of what is free there.
  virtual bool appendPageFileLocation(FileSpecifier const& file, int numBytes) = 0;
  virtual int setTileMemoryLimit(int kilobytes) = 0;
  /// The kilobytes really available.
  virtual int getTileMemoryLimit() = 0;
  virtual bool isCompatibleFormatCodec(FormatCodecApiVersionInterface const* version) = 0;
  virtual bool registerFormatCodec(ImageFormatCodec& codec) = 0;
  virtual int numberOfRegisteredCodecs() = 0;
  virtual ImageFormatCodec* getCodecAt(int position) = 0;
  /// The session deletes the one it holds at its end.
  virtual FindFileInterface* setFindFileInterface(FindFileInterface* findFile) = 0;
  virtual AddPagingVolumeInterface* setAddPagingVolumeInterface(
      AddPagingVolumeInterface* addVolume) = 0;
  /// Null restores the silent one.
  virtual ProgressCallbackInterface* registerProgressCallback(
      ProgressCallbackInterface* callback) = 0;
  /// Throws once images exist.
  virtual void setDelayLoadBehavior(DelayLoadBehaviorOption option) = 0;
  virtual DelayLoadBehaviorOption delayLoadBehavior() = 0;
  virtual void disableDirectLoad(bool disabled) = 0;
  virtual bool isDirectLoadEnabled() = 0;
  virtual void keepImageFilesOpen(KeepImageFilesOpenOption option) = 0;
  virtual KeepImageFilesOpenOption keepingImageFilesOpen() = 0;
  virtual void closeImageFile(Image& image) = 0;
  virtual void getVersionInfo(unsigned int& major, unsigned int& minor,
                              unsigned int& release, unsigned int& patch,
                              unsigned int& build, unsigned int& revision,
                              unsigned int& variant) = 0;
  /// Replace allocators only while nothing allocated by the old one has to go back.
  virtual MemoryAllocatorInterface* setGeneralAllocator(
      MemoryAllocatorInterface* allocator) = 0;
  virtual MemoryAllocatorInterface* setLargeBlockAllocator(
      MemoryAllocatorInterface* allocator) = 0;
  virtual FixedBlockHeapCreatorInterface* setFixedBlockCreator(
      FixedBlockHeapCreatorInterface* creator) = 0;
  virtual ~ORVISettingsInterface() = default;
};

}  // namespace Orvi
