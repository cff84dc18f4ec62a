#include "host/TvHostImageAppServices.h"

#include <cstdlib>

#include "core/base/ORVIException.h"
#include "host/platform/Platform.h"
#include "host/TvHostImageAppServicesImp.h"

namespace {

constinit TvHostImageAppServicesImp* services = nullptr;
constinit bool isFinished = false;
constinit TvHostImageAppServicesEx* extension = nullptr;
using Loader = void (*)();
constinit Loader extensionLoader = nullptr;

void TvImagingInitializer() {
  // Nobody would clean up after services made while the process ends.
  if (services || isFinished || Platform::isSearchImporter()) return;
  try {
    services = new TvHostImageAppServicesImp;
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
  } catch (...) {
  }
}

void TvImagingFinalizer() {
  isFinished = true;
  delete services;
  services = nullptr;
}

[[maybe_unused]] bool const isStarted = [] {
  TvImagingInitializer();
  return std::atexit(TvImagingFinalizer) == 0;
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
