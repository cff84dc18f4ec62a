#include "host/TvHostImageAppServices.h"

#include <cstdlib>

#include "core/base/ORVIException.h"
#include "host/platform/Platform.h"
#include "host/TvHostImageAppServicesImp.h"

namespace {

constinit TvHostImageAppServicesImp* services = nullptr;
constinit TvHostImageAppServicesEx* extension = nullptr;
using Loader = void (*)();
constinit Loader extensionLoader = nullptr;

void TvImagingInitializer() {
  if (services || Platform::isSearchImporter()) return;
  try {
    services = new TvHostImageAppServicesImp;
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
  } catch (...) {
  }
}

constinit bool isUnloaded = false;

/// Such functions run before the exit handlers of a library that is unloaded, and after
/// them when the process ends.
[[gnu::destructor]] void noteUnloading() { isUnloaded = true; }

/// Leaves a process that ends to the system: threads of the host can still be at work.
void TvImagingFinalizer() {
  if (!isUnloaded) return;
  delete services;
  services = nullptr;
}

[[maybe_unused]] bool const isStarted = [] {
  TvImagingInitializer();
  return Platform::isLinkedToHost() || std::atexit(TvImagingFinalizer) == 0;
}();

}  // namespace

TvHostImageAppServices* getTvHostImageAppServices() {
  TvImagingInitializer();
  return services;
}

Orvi::ORVISession* pxorviGetOrviSession() {
  TvImagingInitializer();
  return services ? services->getOrviSession() : nullptr;
}

TvHostImageAppServicesEx* getTvHostImageAppServicesEx() {
  if (!extension && extensionLoader) extensionLoader();
  return extension;
}

void setTvHostImageAppServicesEx(TvHostImageAppServicesEx* newExtension) {
  extension = newExtension;
}

void setTvHostImageAppServiceLoaderFuncPtr(void (*loader)()) { extensionLoader = loader; }
