/*
 * Recognises DTED files by parsing them, not by their names, and opens them as DtedReadFile
 * objects.
 */
#include "formats/DTED/DtedFormatCodec.h"

#include "formats/DTED/DtedProperties.h"
#include "formats/DTED/DtedReadFile.h"

bool DtedFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  // The DTED names are looked up only when the shared base doesn't know the identifier.
  return CodecBase::isSupportedProperty(identifier, name) ||
         DtedLocal::hasProperty(identifier, name);
}

int DtedFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  // A data set is built just for its validity and dropped at once.
  return CodecSupport::probe(
      [&] { return DTEDDataSet(file).isValid() ? Decodable : NotThisFormat; });
}

Orvi::ReadImageFileInterface* DtedFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new DtedReadFile(*this, file, finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* dtedApiVersion() {
  // Refers to a heap object that is never deleted, so the returned pointer stays valid even during
  // program exit.
  static auto const& gDtedVersion = *new DtedFormatCodecApiVersion;
  return &gDtedVersion;
}
