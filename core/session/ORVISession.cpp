/*
 * Builds and tears down the process-wide session, and answers for its settings, memory, paging,
 * images and codecs. The constructor publishes itself through gpSession first, then makes the
 * run-time, the locks, the allocators and the paging system, in that order; release() undoes this
 * for the destructor and for a constructor that fails. Allocators are swapped under sessionLock_,
 * the two lazily made paging systems are guarded by pagingLock_, and the image list has a lock of
 * its own. The C functions at the end work on whatever session gpSession points to.
 */
#include "core/session/ORVISession.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string>
#include <utility>

#include "core/base/ORVIException.h"
#include "core/base/PathParts.h"
#include "core/base/PathText.h"
#include "core/blit/PixelBlits.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/FormatCodecApiVersionInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/codec/ImageReference.h"
#include "core/image/Internal.h"
#include "core/image/TiledImage.h"
#include "core/paging/DelayLoadPageSystem.h"
#include "core/paging/DirectReadPagingSystem.h"
#include "core/paging/JobManager.h"
#include "core/paging/TemporaryPagingAndJobManager.h"
#include "core/runtime/Files.h"
#include "core/session/AutoIdListLocker.h"
#include "core/session/AutoMutexLocker.h"
#include "core/session/NoOpProgressCallback.h"

namespace Orvi {
namespace {

// Codecs must report exactly this major version, and getVersionInfo hands out the same number.
constexpr unsigned int codecInterfaceVersion = 7;

/// Once a client has brought its own allocator, a block without a session is anybody's.
std::atomic<bool> clientAllocated = false;

// Translates the paging system's numbers into the client's exception types: 1 becomes
// PageFileFailed3, and anything outside 0 to 2 becomes PageFileFailed10.
FileIOException::ExceptionType pageFileFailure(int pagingException) {
  switch (pagingException) {
    case 0:
      return FileIOException::PageFileNotOpened;
    case 1:
      return FileIOException::PageFileFailed3;
    case 2:
      return FileIOException::PageFileFailed9;
    default:
      return FileIOException::PageFileFailed10;
  }
}

/// What `ask` answers, or -1 when it throws.
template <typename Ask>
int answerOf(Ask ask) {
  // Only a thrown ORVIException pointer is caught, and it is deleted here because it was thrown by
  // address. Other exceptions pass through to the caller.
  try {
    return ask();
  } catch (ORVIException* thrown) {
    delete thrown;
    return -1;
  }
}

/// Lower case and without its dot.
std::string extensionOf(FileSpecifier const& file) {
  std::wstring extension = pathParts(file.string().toWide()).extension;
  strlwr(extension.data());
  return StringBuffer::fromWide(extension).toUtf8();
}

}  // namespace

ORVISession* gpSession = nullptr;

ORVISession::ORVISession(FileSpecifier const& pageFile, long long volumeBytes)
    : images_(std::numeric_limits<int>::max()),
      cleanups_(std::numeric_limits<int>::max()) {
  // What is made below already asks for the session.
  gpSession = this;
  // A constructor that throws never gets its destructor run, so both handlers call release()
  // themselves. That also clears gpSession, which lets a later newORVISession start afresh.
  try {
    runTime_ = makeRunTime();
    // The locks come from the run-time, so it has to exist before them.
    sessionLock_.reset(runTime_->newMutexLock());
    lazyCreationLock_.reset(runTime_->newMutexLock());
    pagingLock_.reset(runTime_->newMutexLock());
    fixedBlockCreator_ = runTime_->getFixedBlockCreator();
    largeBlockAllocator_ = runTime_->getLargeBlockAllocator();
    generalAllocator_ = runTime_->getGeneralAllocator();
    jobManager_ = makeJobManager();
    defaultCallback_ = std::make_unique<NoOpProgressCallback>();
    // callback_ points at the default object from the start, so progressCallback() has something
    // to answer before a client registers.
    callback_ = defaultCallback_.get();
    defaultPagingSystem_ = makeTemporaryFilePagingSystem(pageFile);
    // Zero or a negative size leaves volume 0 without a limit from here.
    if (volumeBytes > 0) defaultPagingSystem_->setVolumeLimit(0, volumeBytes);
    cleanups_.initializeLocking();
    images_.initializeLocking();
    pixelBlitsInitialize();
  } catch (TemporaryFilePagingSystemException* thrown) {
    // The type is read before the exception that holds it is deleted.
    FileIOException::ExceptionType const type =
        pageFileFailure(thrown->getExceptionType());
    delete thrown;
    release();
    throw new FileIOException(AsciiStringBuffer("Unable to create temporary file"), type);
  } catch (...) {
    release();
    throw;
  }
}

ORVISession::~ORVISession() { release(); }

// Also runs on a session that is only partly built, so members may still be null. The cleanups go
// first, while gpSession, the allocators and the paging system are still there for them to use.
void ORVISession::release() {
  // The count is read anew on each pass, so cleanups that are added or removed meanwhile are taken
  // into account. With three listed, the indexes taken are 2, 1 and 0.
  while (int const count = cleanups_.numInList()) {
    std::unique_ptr<GlobalCleanupInterface> const cleanup(
        static_cast<GlobalCleanupInterface*>(cleanups_[count - 1]));
    // Taken off the list before it runs, so the loop moves on even when deallocate() throws. The
    // unique_ptr deletes the object at the end of the pass.
    cleanups_.remove(cleanup.get());
    // The comma expression gives answerOf an int to return; an ORVIException from one cleanup is
    // dropped so that the remaining ones still run.
    answerOf([&] { return cleanup->deallocate(), 0; });
  }
  // The paging system is the job manager, unless it failed before it was both.
  if (defaultPagingSystem_)
    destroyTemporaryFilePagingSystem(defaultPagingSystem_);
  else
    delete jobManager_;
  delete delayLoadPagingSystem_;
  delete directReadPagingSystem_;
  delete findFile_;
  generalAllocator_ = nullptr;
  // From here on giveBack() no longer reaches this session and falls back on std::free, unless a
  // client has brought its own allocator.
  gpSession = nullptr;
  destroyRunTime(runTime_);
}

ORVISession* ORVISession::Session() {
  if (!gpSession)
    throw static_cast<ORVIException*>(new ORVISettingsException(
        AsciiStringBuffer("Session probably not initialized correctly if at all."),
        ORVISettingsException::NoSession));
  return gpSession;
}

// Settings

bool ORVISession::appendPageFileLocation(FileSpecifier const& file, int numBytes) {
  int volume = 0;
  return defaultPagingSystem()->addVolume(file, numBytes, volume);
}

int ORVISession::setTileMemoryLimit(int kilobytes) {
  return jobManager_->setMemoryLimit(kilobytes);
}

int ORVISession::getTileMemoryLimit() { return jobManager_->memoryLimit(); }

bool ORVISession::isCompatibleFormatCodec(FormatCodecApiVersionInterface const* version) {
  // Only the major version counts; a null version is not compatible.
  return version && version->majorVersion() == codecInterfaceVersion;
}

// Keeps the address and doesn't take ownership: release() deletes no codecs. A codec must
// therefore outlive its registration. The order of registration is the order in which
// selectFormatCodec asks.
bool ORVISession::registerFormatCodec(ImageFormatCodec& codec) {
  unsigned int major = 0, minor = 0;
  codec.getApiVersionInfo(major, minor);
  if (major != codecInterfaceVersion) return false;
  codecs_.push_back(&codec);
  return true;
}

void ORVISession::unregisterFormatCodec(ImageFormatCodec const& codec) {
  // Removes every entry with this address, so a codec that was registered twice is gone after one
  // call.
  std::erase(codecs_, &codec);
}

int ORVISession::numberOfRegisteredCodecs() { return static_cast<int>(codecs_.size()); }

ImageFormatCodec* ORVISession::getCodecAt(int position) {
  // With three codecs, positions 0 to 2 are valid; -1 and 3 answer null.
  return position >= 0 && position < numberOfRegisteredCodecs() ? codecs_[position]
                                                                : nullptr;
}

FindFileInterface* ORVISession::setFindFileInterface(FindFileInterface* findFile) {
  // The session lets go of the old object here, so it is the caller's again; release() deletes
  // only the one held at the end.
  return std::exchange(findFile_, findFile);
}

AddPagingVolumeInterface* ORVISession::setAddPagingVolumeInterface(
    AddPagingVolumeInterface* addVolume) {
  // Comes first because it throws when there is no paging system, and addVolume_ then keeps its
  // old value.
  defaultPagingSystem()->setAddPagingVolumeInterface(addVolume);
  return std::exchange(addVolume_, addVolume);
}

ProgressCallbackInterface* ORVISession::registerProgressCallback(
    ProgressCallbackInterface* callback) {
  // The first client to register gets the default callback back. Handing that pointer in again
  // later restores the silent state, just as null does.
  return callback_.exchange(callback ? callback : defaultCallback_.get());
}

void ORVISession::setDelayLoadBehavior(DelayLoadBehaviorOption option) {
  // Images that are already listed were made under the old option, so the choice is fixed until
  // the list is empty again.
  if (numImages() > 0)
    throw static_cast<ORVIException*>(new ORVISettingsException(
        AsciiStringBuffer("Must be called before loading any images"),
        ORVISettingsException::TooLate));
  delayLoad_ = option;
}

ORVISettingsInterface::DelayLoadBehaviorOption ORVISession::delayLoadBehavior() {
  return delayLoad_;
}

void ORVISession::disableDirectLoad(bool disabled) { directLoadDisabled_ = disabled; }

bool ORVISession::isDirectLoadEnabled() { return !directLoadDisabled_; }

void ORVISession::keepImageFilesOpen(KeepImageFilesOpenOption option) {
  keepOpen_ = option;
}

ORVISettingsInterface::KeepImageFilesOpenOption ORVISession::keepingImageFilesOpen() {
  return keepOpen_;
}

void ORVISession::closeImageFile(Image& image) {
  // Images whose representation is not a TiledImage are left alone.
  if (auto* const tiled = dynamic_cast<TiledImage*>(Internal::getRep(&image)))
    tiled->closeImageFile();
}

void ORVISession::getVersionInfo(unsigned int& major, unsigned int& minor,
                                 unsigned int& release, unsigned int& patch,
                                 unsigned int& build, unsigned int& revision,
                                 unsigned int& variant) {
  major = codecInterfaceVersion;
  minor = 0;
  release = 3;
  patch = 0;
  build = 116;
  revision = 0;
  variant = 4;
}

MemoryAllocatorInterface* ORVISession::setGeneralAllocator(
    MemoryAllocatorInterface* allocator) {
  AutoMutexLocker const lock(sessionLock_.get());
  // Set before the exchange, so the flag is already up when the first block comes from the
  // client's allocator. Going back to the run-time's allocator doesn't clear it, as client blocks
  // may still be around.
  if (allocator != runTime_->getGeneralAllocator()) clientAllocated = true;
  return generalAllocator_.exchange(allocator);
}

MemoryAllocatorInterface* ORVISession::setLargeBlockAllocator(
    MemoryAllocatorInterface* allocator) {
  AutoMutexLocker const lock(sessionLock_.get());
  return std::exchange(largeBlockAllocator_, allocator);
}

FixedBlockHeapCreatorInterface* ORVISession::setFixedBlockCreator(
    FixedBlockHeapCreatorInterface* creator) {
  AutoMutexLocker const lock(sessionLock_.get());
  return std::exchange(fixedBlockCreator_, creator);
}

// Memory

void* ORVISession::allocate(unsigned int numBytes) {
  // The acquire load pairs with the exchange in setGeneralAllocator: a thread that sees the new
  // pointer also sees the allocator fully set up.
  return generalAllocator_.load(std::memory_order_acquire)->allocate(numBytes);
}

void ORVISession::deallocate(void* block) {
  // The block goes to the allocator that is current now, not to the one that made it. Null is
  // ignored.
  if (block) generalAllocator_.load(std::memory_order_acquire)->deallocate(block);
}

void ORVISession::giveBack(void* block) noexcept {
  // Without a session the block is freed with std::free, but only if no client allocator was ever
  // set. Otherwise its origin is unknown and it is left alone, since freeing it could corrupt a
  // foreign heap.
  if (gpSession)
    gpSession->deallocate(block);
  else if (!clientAllocated)
    std::free(block);
}

void* ORVISession::largeAllocate(unsigned int numBytes) {
  return largeBlockAllocator_->allocate(numBytes);
}

void ORVISession::largeDeallocate(void* block) {
  if (block) largeBlockAllocator_->deallocate(block);
}

void ORVISession::createFixedBlockHeap(int blockBytes,
                                       FixedBlockAllocatorInterface*& heap) {
  AutoMutexLocker const lock(sessionLock_.get());
  // Tested under the lock, so that two threads arriving with the same empty pointer make one heap
  // between them.
  if (!heap) heap = fixedBlockCreator_->createFixedBlockheap(blockBytes, 50, 0);
}

// Services

TemporaryFilePagingSystemInterface* ORVISession::defaultPagingSystem() {
  // Throws rather than answering null, so callers can use the result without a test.
  if (!defaultPagingSystem_)
    throw new SystemException(AsciiStringBuffer("Invalid Page Volume"),
                              SystemException::InvalidPageVolume);
  return defaultPagingSystem_;
}

DelayLoadPageSystem* ORVISession::delayLoadPagingSystem() {
  // Held across test and creation, so only one system is made. If defaultPagingSystem() throws,
  // the lock is released and the pointer stays null, and a later call tries again.
  AutoMutexLocker const lock(pagingLock_.get());
  if (!delayLoadPagingSystem_)
    delayLoadPagingSystem_ = new DelayLoadPageSystem(defaultPagingSystem());
  return delayLoadPagingSystem_;
}

DirectReadPagingSystem* ORVISession::directReadPagingSystem() {
  AutoMutexLocker const lock(pagingLock_.get());
  if (!directReadPagingSystem_) directReadPagingSystem_ = new DirectReadPagingSystem;
  return directReadPagingSystem_;
}

JobManager* ORVISession::jobManager() const { return jobManager_; }

int ORVISession::configuredJobMemoryLimit() { return jobManager_->memoryLimit(); }

RunTimeInterface* ORVISession::runTime() const { return runTime_; }

MutexLock* ORVISession::lazyCreationLock() const { return lazyCreationLock_.get(); }

ProgressCallbackInterface* ORVISession::progressCallback() { return callback_; }

bool ORVISession::hasRegisteredCallback() {
  // Read once into a local: another thread may exchange the callback between the two tests.
  ProgressCallbackInterface const* const callback = callback_;
  return callback && callback != defaultCallback_.get();
}

FindFileInterface* ORVISession::findFileInterface() const { return findFile_; }

AddPagingVolumeInterface* ORVISession::addPagingVolumeInterface() const {
  return addVolume_;
}

// Images

void ORVISession::appendImage(ImageRep* image) {
  auto* const listed = dynamic_cast<ImageImp*>(image);
  // Null and representations that are not an ImageImp are not listed, and removeImage answers
  // false for them.
  if (!listed) return;
  AutoIdListLocker const lock(images_);
  listed->setId(images_.add(image));
}

bool ORVISession::removeImage(ImageRep* image) {
  // An image of an earlier session may be gone already: only its address is looked at.
  AutoIdListLocker const lock(images_);
  // The count is compared under one lock, so that an image added or removed by another thread
  // can't be mistaken for this one.
  int const before = images_.numInList();
  images_.remove(image);
  return images_.numInList() < before;
}

ImageRep* ORVISession::getImage(int n) {
  AutoIdListLocker const lock(images_);
  return static_cast<ImageRep*>(images_[n]);
}

int ORVISession::numImages() {
  AutoIdListLocker const lock(images_);
  return images_.numInList();
}

void ORVISession::registerGlobalPointer(GlobalCleanupInterface const* cleanup) {
  AutoIdListLocker const lock(cleanups_);
  // The list holds plain pointers, and release() later calls the non-const deallocate() and
  // deletes the object, hence the cast.
  cleanups_.add(const_cast<GlobalCleanupInterface*>(cleanup));
}

void ORVISession::forceAllImagesToReleaseDefaultContexts() {
  AutoIdListLocker const lock(images_);
  // The list answers null past its last entry, which ends the loop. The lock keeps images from
  // being removed while they are visited.
  for (int n = 0; void* const image = images_[n]; ++n)
    if (auto* const tiled = dynamic_cast<TiledImage*>(static_cast<ImageRep*>(image)))
      tiled->releaseDefaultCxt();
}

// Files

bool ORVISession::doesFileExist(FileSpecifier const& file) {
  return isReadableFile(file);
}

// Asks codecs in three rounds: those that match the extension, those that recognise content, and
// those that recognise weakly. The first acceptable answer wins, and within a round the order of
// registration decides.
int ORVISession::selectFormatCodec(FileSpecifier const& file,
                                   ImageFormatCodec const*& codec) const {
  // Must equal what answerOf returns for a throw: such a codec counts as not asked and never
  // decides the result.
  constexpr int notAsked = -1;
  if (file.type() != FileSpecifier::Path) return ImageFormatCodec::NotThisFormat;
  auto const probe = [&](ImageFormatCodec const* candidate) {
    return answerOf([&] { return candidate->isDecodableFile(file, findFile_); });
  };
  auto const choose = [&](ImageFormatCodec const* chosen, int answer) {
    codec = chosen;
    return answer;
  };

  std::string const extension = extensionOf(file);
  for (ImageFormatCodec const* candidate : codecs_) {
    if (extension.empty() ||
        answerOf([&] { return candidate->isExtensionMatch(extension.c_str()); }) != 1)
      continue;
    int const answer = probe(candidate);
    if (answer == notAsked) continue;
    if (answer != ImageFormatCodec::NotThisFormat) return choose(candidate, answer);
    // A codec that claims the extension but rejects the file suggests a wrong extension, so the
    // other matches are skipped and content decides. One that threw only passes the turn to the
    // next match.
    break;
  }

  for (ImageFormatCodec const* candidate : codecs_) {
    if (candidate->getFormatDecodabilityType() != ImageFormatCodec::RecognisedByContent)
      continue;
    int const answer = probe(candidate);
    // Any real answer but NotThisFormat is taken, UnsupportedVariant included: the format is known
    // even if the file can't be read.
    if (answer != notAsked && answer != ImageFormatCodec::NotThisFormat)
      return choose(candidate, answer);
  }

  // Formats that have no signature: who can read the file comes before who can't.
  int lastAnswer = ImageFormatCodec::NotThisFormat;
  // Two passes over the same codecs. If the first answers UnsupportedVariant and the second
  // Decodable, the first pass picks the second codec; the UnsupportedVariant one would win only if
  // none could decode.
  for (int const wanted :
       {ImageFormatCodec::Decodable, ImageFormatCodec::UnsupportedVariant})
    for (ImageFormatCodec const* candidate : codecs_) {
      if (candidate->getFormatDecodabilityType() != ImageFormatCodec::RecognisedWeakly)
        continue;
      int const answer = probe(candidate);
      if (answer == wanted) return choose(candidate, answer);
      // Remembers an answer that is neither thrown nor wanted, so that the caller gets the last
      // one when no codec is chosen.
      if (answer != notAsked) lastAnswer = answer;
    }
  return lastAnswer;
}

int ORVISession::numComponentsInReference(FileSpecifier const& reference) const {
  if (reference.type() != FileSpecifier::ImageReference) return 0;
  // The leading colons select the free function; without them the member would call itself.
  return ::numComponentsInReference(reference);
}

bool ORVISession::extractFileReference(FileSpecifier const& reference, int component,
                                       FileSpecifier& file, int& frame) const {
  return ::extractFileReference(reference, component, file, frame);
}

void ORVISession::addFileReference(FileSpecifier const& file, int frame,
                                   FileSpecifier& reference) const {
  ::addFileReference(file, frame, reference);
}

}  // namespace Orvi

Orvi::ORVISession* newORVISession(Orvi::FileSpecifier const& pageFile,
                                  long long volumeBytes) {
  // An existing session is handed out as it is. The constructor sets gpSession itself, so nothing
  // is assigned here.
  return Orvi::gpSession ? Orvi::gpSession : new Orvi::ORVISession(pageFile, volumeBytes);
}

// Deleting null does nothing, and release() clears gpSession, so a second call has no effect.
void deleteORVISession() { delete Orvi::gpSession; }

void orviAssert(void* expression, void* file, unsigned int line) {
  // Reporting goes through the run-time, so without a session the call is silently dropped.
  if (Orvi::gpSession) Orvi::gpSession->runTime()->runtimeAssert(expression, file, line);
}

void hackClearOrviTileCacheForApplyAffine() {
  if (Orvi::gpSession) Orvi::gpSession->forceAllImagesToReleaseDefaultContexts();
}

void ForceVectors() {}
