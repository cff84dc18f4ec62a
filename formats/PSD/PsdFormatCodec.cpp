/*
 * Recognises PSD documents and opens them for reading through `PsdReadFile`. A file counts as
 * decodable when `IsPSDFile` accepts it and its document can be read too.
 */
#include "formats/PSD/PsdFormatCodec.h"

#include "formats/PSD/libPSD/libPSD.h"
#include "formats/PSD/PsdReadFile.h"

using namespace tenv::libPSD;

bool PsdFormatCodec::getExtensionText(int index, Orvi::StringBuffer& text) const {
  return index == 0 && CodecBase::getExtensionText(index, text);
}

int PsdFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    return IsPSDFile(file) && PSDFile(file, false).readDocument() ? Decodable
                                                                  : NotThisFormat;
  });
}

Orvi::ReadImageFileInterface* PsdFormatCodec::open(Orvi::FileSpecifier const& file,
                                                   Orvi::FindFileInterface*) const {
  return new PsdReadFile(*this, file);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* psdApiVersion() {
  // Made on the first call and never deleted, so the pointer stays valid while other static
  // objects are destroyed.
  static auto const& gPsdVersion = *new PsdFormatCodecApiVersion;
  return &gPsdVersion;
}
