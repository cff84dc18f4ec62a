/*
 * Answers whether a file is a PICT that can be read and opens it for reading. Recognition runs in
 * two stages, a look at the start and then an interpretation of the whole file, so that foreign
 * files are turned away cheaply.
 */
#include "formats/PICT/PictFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/PICT/PictReader.h"
#include "formats/PICT/PictReadFile.h"

bool PictFormatCodec::getExtensionText(int index, Orvi::StringBuffer& text) const {
  // Any index other than 0 gives the long text.
  return CodecSupport::loadText(index == 0 ? ShortExtensionText : LongExtensionText,
                                text);
}

int PictFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    if (!PictReader::isPict(file)) return NotThisFormat;
    // Building the reader unpacks the whole picture, so Decodable means that its opcodes were
    // really walked to the end. A file that merely begins well is reported as an unsupported
    // variant.
    return PictReader(file).isValid() ? Decodable : UnsupportedVariant;
  });
}

Orvi::ReadImageFileInterface* PictFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new PictReadFile(*this, file, finder);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* pictApiVersion() {
  // The object is made on the first call and deliberately has no deletion, so the address stays
  // good even while other statics are being destroyed.
  static auto const& gPictVersion = *new PictFormatCodecApiVersion;
  return &gPictVersion;
}
