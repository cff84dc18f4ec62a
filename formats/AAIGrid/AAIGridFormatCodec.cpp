/*
 * Recognises grid files by their header keywords and opens them for reading.
 */
#include "formats/AAIGrid/AAIGridFormatCodec.h"

#include "formats/AAIGrid/AAIGridReadFile.h"

int AAIGridFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                        Orvi::FindFileInterface*) const {
  return CodecSupport::probe(
      [&] { return AAIGridFile::isAAIGridFormat(file) ? Decodable : NotThisFormat; });
}

Orvi::ReadImageFileInterface* AAIGridFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new AAIGridReadFile(*this, file, finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* aaigridApiVersion() {
  // Made at the first call and never deleted, so the pointer handed out stays valid until the
  // process ends.
  static auto const& gAAIGridVersion = *new AAIGridFormatCodecApiVersion;
  return &gAAIGridVersion;
}
