/*
 * Recognises, opens and clones OpenEXR files for the host. The constructor sets up the library
 * before the other methods can reach it, and opened files become EXRReadFile objects that are
 * given this codec.
 */
#include "formats/OpenEXR/EXRFormatCodec.h"

#include <ImfVersion.h>

#include "formats/OpenEXR/EXRLibrary.h"
#include "formats/OpenEXR/EXRReadFile.h"

EXRFormatCodec::EXRFormatCodec() { EXR::setUpLibrary(); }

int EXRFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    auto const stream = CodecSupport::openFile(file);
    std::uint8_t magic[4];
    // The four bytes turn other files away before the library has to parse any headers.
    if (!stream || !stream->readAt(0, magic) ||
        !Imf::isImfMagic(reinterpret_cast<char const*>(magic)))
      return NotThisFormat;
    EXR::openInputFile(file);
    return Decodable;
  });
}

Orvi::ReadImageFileInterface* EXRFormatCodec::open(Orvi::FileSpecifier const& file,
                                                   Orvi::FindFileInterface*) const {
  return new EXRReadFile(*this, file);
}

Orvi::ReadImageFileInterface* EXRFormatCodec::cloneOpenImage(
    Orvi::ReadImageFileInterface const* openFile, Orvi::FindFileInterface& finder) const {
  return CodecBase::cloneOpenImage(dynamic_cast<EXRReadFile const*>(openFile), finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* exrApiVersion() {
  // Never deleted, so the pointer handed out stays good even while static objects are destroyed at
  // exit.
  static auto const& gExrVersion = *new EXRFormatCodecApiVersion;
  return &gExrVersion;
}
