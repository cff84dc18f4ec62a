#include "host/TvHostImageAppServicesFabric.h"

#include <algorithm>

#include "core/base/ORVIException.h"
#include "formats/common/text/TextTable.h"
#include "formats/OrviFormatCodecLibrary.h"
#include "host/platform/Platform.h"

using Orvi::FileSpecifier;
using Orvi::ImageFormatCodec;
using Orvi::StringBuffer;

namespace {

/// "NAME:ext,ext"
std::wstring filterEntry(ImageFormatCodec const& codec) {
  StringBuffer name;
  codec.getFormatName(name);
  std::wstring entry = name.toWide();
  if (entry.empty()) return entry;
  wchar_t separator = L':';
  for (int i = 0; i < codec.getNumExtensions(); ++i) {
    StringBuffer text;
    codec.getExtensionText(i, text);
    std::wstring const extension = text.toWide();
    if (extension.empty()) continue;
    entry += separator + extension;
    separator = L',';
  }
  return separator == L':' ? entry + separator : entry;
}

bool makesSession(std::string const& folder) {
  std::string const pageFile = "orvi.%%%%-%%%%-%%%%-%%%%.tmp";
  try {
    newORVISession(FileSpecifier::forPath(folder + '/' + Platform::uniqueName(pageFile)),
                   0);
    return true;
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
    return false;
  }
}

}  // namespace

TvHostImageAppServicesFabric::TvHostImageAppServicesFabric(int tileMemoryKilobytes) {
  internalInitialize(tileMemoryKilobytes);
  registerFormatCodecs(tileMemoryKilobytes);
}

TvHostImageAppServicesFabric::~TvHostImageAppServicesFabric() {
  unInitialize();
  unRegisterFormatCodecs();
}

bool TvHostImageAppServicesFabric::internalInitialize(int tileMemoryKilobytes) {
  if (initialized_) return true;
  if (std::ranges::none_of(Platform::temporaryFolders(), makesSession)) return false;
  getOrviSession()->setTileMemoryLimit(tileMemoryKilobytes);
  getOrviSession()->keepImageFilesOpen(Orvi::ORVISettingsInterface::KeepOpen);
  LoadOrviResourceDll();
  initialized_ = true;
  return true;
}

bool TvHostImageAppServicesFabric::registerFormatCodecs(int tileMemoryKilobytes) {
  if (codecsRegistered_) return true;
  if (!internalInitialize(tileMemoryKilobytes)) return false;
  for (int i = 0, count = OrviFormatCodecLibrary::numberOfCodecs(); i < count; ++i)
    if (ImageFormatCodec* const codec = OrviFormatCodecLibrary::loadFormatCodec(i))
      getOrviSession()->registerFormatCodec(*codec);
  codecsRegistered_ = true;
  return true;
}

void TvHostImageAppServicesFabric::unInitialize() {
  UnloadOrviResourceDll();
  if (initialized_) deleteORVISession();
  initialized_ = false;
}

void TvHostImageAppServicesFabric::unRegisterFormatCodecs() {
  if (!codecsRegistered_) return;
  for (int i = 0, count = OrviFormatCodecLibrary::numberOfCodecs(); i < count; ++i)
    OrviFormatCodecLibrary::unloadFormatCodec(i);
  codecsRegistered_ = false;
}

void TvHostImageAppServicesFabric::LoadOrviResourceDll() {
  OrviFormatCodecLibrary::registerPropertyStringProvider(this);
}

void TvHostImageAppServicesFabric::UnloadOrviResourceDll() {
  OrviFormatCodecLibrary::registerPropertyStringProvider(nullptr);
}

bool TvHostImageAppServicesFabric::getString(StringBuffer const&, unsigned int number,
                                             StringBuffer& text) const {
  // The host can choose its language after it has loaded the library.
  char const* found = TextTable::find(number, Platform::productLocale());
  if (!found) found = TextTable::find(number, Platform::defaultLocale);
  if (!found || !*found) return false;
  StringBuffer::convertString(StringBuffer::fromUtf8(found), text, StringBuffer::Wide);
  return true;
}

wchar_t const* TvHostImageAppServicesFabric::imageFilterString(bool refresh) {
  if (refresh) forgetTexts();
  Orvi::ORVISession* const session = getOrviSession();
  if (filterString_.empty() && session)
    for (int i = 0; i < session->numberOfRegisteredCodecs(); ++i) {
      if (i > 0) filterString_ += L';';
      filterString_ += filterEntry(*session->getCodecAt(i));
    }
  return filterString_.c_str();
}

wchar_t const* TvHostImageAppServicesFabric::imageFileExtensions(bool refresh) {
  if (refresh) forgetTexts();
  if (!extensionString_.empty()) return extensionString_.c_str();
  std::wstring const filter = std::wstring(imageFilterString(false)) + L';';
  for (std::size_t colon = filter.find(L':'); colon != std::wstring::npos;) {
    std::size_t const end = filter.find(L';', colon);
    std::wstring extensions = filter.substr(colon + 1, end - colon - 1);
    std::ranges::replace(extensions, L',', L';');
    if (!extensionString_.empty() && !extensions.empty()) extensionString_ += L';';
    extensionString_ += extensions;
    colon = filter.find(L':', end);
  }
  return extensionString_.c_str();
}

void TvHostImageAppServicesFabric::forgetTexts() {
  filterString_.clear();
  extensionString_.clear();
}

bool TvHostImageAppServicesFabric::registerFormatCodec(ImageFormatCodec& codec) {
  Orvi::ORVISession* const session = getOrviSession();
  if (!session || !session->registerFormatCodec(codec)) return false;
  forgetTexts();
  return true;
}

bool TvHostImageAppServicesFabric::formatCodecRegistered(ImageFormatCodec& codec) {
  Orvi::ORVISession* const session = getOrviSession();
  for (int i = 0; session && i < session->numberOfRegisteredCodecs(); ++i)
    if (session->getCodecAt(i) == &codec) return true;
  return false;
}

bool TvHostImageAppServicesFabric::reRegisterFormatCodec(ImageFormatCodec&) {
  return false;
}

bool TvHostImageAppServicesFabric::unRegisterFormatCodec(ImageFormatCodec&) {
  return false;
}

Orvi::ProgressCallbackInterface* TvHostImageAppServicesFabric::registerProgressCallback(
    Orvi::ProgressCallbackInterface* callback) {
  Orvi::ORVISession* const session = getOrviSession();
  return session ? session->registerProgressCallback(callback) : nullptr;
}

Orvi::ORVISession* TvHostImageAppServicesFabric::getOrviSession() const {
  return Orvi::gpSession;
}

std::wstring TvHostImageAppServicesFabric::combinePath(wchar_t const* folder,
                                                       wchar_t const* name) {
  return std::wstring(folder) + L'/' + name;
}
