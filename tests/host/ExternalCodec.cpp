// A module of its own, as a client would build one; built in three variants.

#include "tests/support/FakeCodec.h"

namespace {

struct ExternalCodec : testsupport::FakeCodec {
  ExternalCodec() : FakeCodec("ext") {
    name = "External";
    major = API_VERSION;
  }
};

}  // namespace

extern "C" Orvi::ImageFormatCodec* External_Codec_EntryPoint() {
  return new ExternalCodec;
}

#ifdef WITH_ERROR_ENTRY
extern "C" int External_Error_EntryPoint(int error) { return 100 + error; }
#endif
