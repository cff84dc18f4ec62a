#include "host/TvHostImageAppServicesImp.h"

#include <limits>
#include <memory>

#include "core/base/ORVIException.h"
#include "host/platform/Platform.h"

using Orvi::ImageFormatCodec;

namespace {

// What an external module is told about its codec.
enum RegistrationResult { Registered = 0, WrongVersion = 1, Refused = 3 };

using CodecEntry = ImageFormatCodec* (*)();
using ErrorEntry = int (*)(int);

}  // namespace

TvHostImageAppServicesImp::TvHostImageAppServicesImp()
    : TvHostImageAppServicesFabric(std::numeric_limits<int>::max()) {}

wchar_t const* TvHostImageAppServicesImp::imageFileExtensions(bool) {
  return L"fli;flc;cal;mil;rst;cg4;gp4;cals;bil;bip;bsq;gif;ig4;jpg;jpeg;pct;pict;png;"
         L"rlc;tif;tiff;tga;bmp;dib;rle;pcx;ecw;hdr;pic;doq;nws;nes;sws;jp2;j2k";
}

int TvHostImageAppServicesImp::loadExternalFormatCodec(std::wstring const& path) {
  Orvi::ORVISession* const session = getOrviSession();
  if (!session) return 0;
  struct Unloader {
    void operator()(void* module) const { Platform::unloadModule(module); }
  };
  std::unique_ptr<void, Unloader> module(
      Platform::loadModule(Orvi::StringBuffer::fromWide(path).toUtf8()));
  if (!module) return 0;
  auto const newCodec = reinterpret_cast<CodecEntry>(
      Platform::findEntry(module.get(), "External_Codec_EntryPoint"));
  auto const tell = reinterpret_cast<ErrorEntry>(
      Platform::findEntry(module.get(), "External_Error_EntryPoint"));
  if (!newCodec || !tell) return 0;

  // Its code is in the module, so it goes first.
  std::unique_ptr<ImageFormatCodec> codec(newCodec());
  if (!codec) return 0;
  unsigned int major = 0, minor = 0, sessionMajor = 0, other = 0;
  codec->getApiVersionInfo(major, minor);
  session->getVersionInfo(sessionMajor, other, other, other, other, other, other);
  if (major != sessionMajor) {
    tell(WrongVersion);
    return 0;
  }
  if (!registerFormatCodec(*codec)) {
    tell(Refused);
    return 0;
  }
  codec.release();
  module.release();
  return tell(Registered);
}

bool TvHostImageAppServicesImp::registerExternalFormatCodecs() { return true; }
