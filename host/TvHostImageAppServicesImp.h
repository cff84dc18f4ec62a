#pragma once

#include <string>

#include "host/TvHostImageAppServicesFabric.h"

class TvHostImageAppServicesImp : public TvHostImageAppServicesFabric {
 public:
  TvHostImageAppServicesImp();

  /// The same formats whatever is registered.
  wchar_t const* imageFileExtensions(bool refresh) override;
  /// Loads a module with a codec of its own and registers it. Answers what the module
  /// says to that, 0 when it isn't taken.
  virtual int loadExternalFormatCodec(std::wstring const& path);
  virtual bool registerExternalFormatCodecs();
};
