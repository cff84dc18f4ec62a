/*
 * Answers questions about IG4 files and opens them. A file counts as decodable when a directory
 * with the IG4 code can be read from it; its strips are not looked at until a frame is asked for
 * its rows.
 */
#include "formats/IG4/Ig4FormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/IG4/Ig4Properties.h"
#include "formats/IG4/Ig4ReadFile.h"

bool Ig4FormatCodec::getIg4PropertyName(Ig4PropertyId id,
                                        Orvi::StringBuffer& name) const {
  return Ig4Local::getPropertyName(id, name);
}

Orvi::ReadImageFileInterface* Ig4FormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new Ig4ReadFile(*this, file, finder);
}

bool Ig4FormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  // The codec's own properties are tried first, and the base is asked only about identifiers not
  // found among them.
  return Ig4Local::hasProperty(identifier, name) ||
         CodecBase::isSupportedProperty(identifier, name);
}

int Ig4FormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    auto const stream = CodecSupport::openFile(file);
    return stream && Drawing::readDirectory(*stream, Drawing::Ig4Code) ? Decodable
                                                                       : NotThisFormat;
  });
}

extern "C" Orvi::FormatCodecApiVersionInterface const* ig4ApiVersion() {
  static auto const& gIg4Version = *new Ig4FormatCodecApiVersion;
  return &gIg4Version;
}
