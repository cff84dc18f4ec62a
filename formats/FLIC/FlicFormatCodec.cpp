/*
 * Recognizes animations by their magic number and opens them for reading. A positive answer covers
 * only that number, so decoding the frame later can still throw.
 */
#include "formats/FLIC/FlicFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/FLIC/FlicHeader.h"
#include "formats/FLIC/FlicReadFile.h"

int FlicFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    // A file that can't be opened counts as another format.
    return stream && hasFlicMagic(*stream) ? Decodable : NotThisFormat;
  });
}

bool FlicFormatCodec::isEncodableImage(Orvi::DataModelAttributes const& model,
                                       Orvi::Size) const {
  return model.bitsPerPixel() == Orvi::DataModelAttributes::Bits8;
}

Orvi::ReadImageFileInterface* FlicFormatCodec::open(Orvi::FileSpecifier const& file,
                                                    Orvi::FindFileInterface*) const {
  return new FlicReadFile(*this, file);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* FlicApiVersion() {
  // The object is never deleted, so the returned pointer stays valid even while statics are being
  // destroyed.
  static auto const& gFlicVersion = *new FlicFormatCodecApiVersion;
  return &gFlicVersion;
}
