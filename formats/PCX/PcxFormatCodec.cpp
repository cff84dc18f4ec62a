/*
 * Recognises PCX files, says which images can be stored as PCX, and makes the objects that read
 * and write them. Recognition needs no more than the header, while the open methods only construct
 * a PcxReadFile, whose getFrame does the reading and the remaining checks.
 */
#include "formats/PCX/PcxFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/PCX/PcxHeader.h"
#include "formats/PCX/PcxReadFile.h"
#include "formats/PCX/PcxWriteFile.h"

using Orvi::DataModelAttributes;

// Decodable doesn't promise a frame: getFrame also checks the encoding, the size and the line
// length.
int PcxFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    auto const header = stream ? readPcxHeader(*stream) : std::nullopt;
    if (!header) return NotThisFormat;
    return header->hasKnownLayout() ? Decodable : UnsupportedVariant;
  });
}

bool PcxFormatCodec::isEncodableImage(DataModelAttributes const& model,
                                      Orvi::Size size) const {
  if (!PcxHeader::isLength(size.width) || !PcxHeader::isLength(size.height)) return false;
  switch (model.dataModelType()) {
    case DataModelAttributes::TypeRgbPalette:
    case DataModelAttributes::TypeRgbGray:
      // An 8-bit line takes a byte a pixel and its length must fit 16 bits, so a width of 65536
      // passes the test above but fails here. A bitonal line of that width takes only 8192 bytes.
      return model.bitsPerPixel() == DataModelAttributes::Bits8 &&
             model.bitsUsedPerPixel() == 8 && size.width <= PcxHeader::longestLine;
    case DataModelAttributes::TypeBitonal:
      return model.bitsPerPixel() == DataModelAttributes::Bits1 &&
             model.bitsUsedPerPixel() == 1;
    default:
      return false;
  }
}

Orvi::ReadImageFileInterface* PcxFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new PcxReadFile(*this, file, finder);
}

Orvi::WriteImageFileInterface* PcxFormatCodec::writeImage() const {
  return new PcxWriteFile(*this);
}

Orvi::ReadImageFileInterface* PcxFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  // A null stream gives null too, since dynamic_cast passes null on.
  auto* const seekable = dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream);
  return seekable ? new PcxReadFile(*this, *seekable) : nullptr;
}

Orvi::WriteImageFileInterface* PcxFormatCodec::writeImage(
    Orvi::DataStreamInterface* stream) const {
  auto* const seekable = dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream);
  return seekable ? new PcxWriteFile(*this, seekable) : nullptr;
}

extern "C" Orvi::FormatCodecApiVersionInterface const* pcxApiVersion() {
  // Made at the first call and never deleted, so the pointer stays good while other statics are
  // destroyed.
  static auto const& gPcxVersion = *new PcxFormatCodecApiVersion;
  return &gPcxVersion;
}
