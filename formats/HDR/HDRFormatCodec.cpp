/*
 * Tells whether a file is an HDR picture and opens it. A probe looks at the first line before it
 * parses the header, so a file with the right start but an unusable header counts as an
 * unsupported variant, not as a foreign format.
 */
#include "formats/HDR/HDRFormatCodec.h"

#include "formats/HDR/HDRReadFile.h"

bool HDRFormatCodec::getExtensionText(int index, Orvi::StringBuffer& text) const {
  return index >= 0 && index < getNumExtensions() &&
         CodecBase::getExtensionText(index, text);
}

int HDRFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    if (!HDR::HDRLoader::IsHDR(file)) return NotThisFormat;
    return HDR::HDRLoader().Initialize(file) ? Decodable : UnsupportedVariant;
  });
}

Orvi::ReadImageFileInterface* HDRFormatCodec::open(Orvi::FileSpecifier const& file,
                                                   Orvi::FindFileInterface*) const {
  return new HDRReadFile(*this, file);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* hdrApiVersion() {
  // Never deleted, so the returned pointer stays good while other statics are destroyed.
  static auto const& gHdrVersion = *new HDRFormatCodecApiVersion;
  return &gHdrVersion;
}
