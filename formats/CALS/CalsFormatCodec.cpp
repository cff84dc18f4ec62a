/*
 * Recognises CALS rasters by their header records and creates the readers and writers for files
 * and streams. Probing loads only the first records and tells a foreign file from a CALS file of
 * another type. The factory methods return new objects that the caller has to release.
 */
#include "formats/CALS/CalsFormatCodec.h"

#include <algorithm>

#include "formats/CALS/CalsHeader.h"
#include "formats/CALS/CalsReadFile.h"
#include "formats/CALS/CalsWriteFile.h"
#include "formats/common/CodecSupport.h"

using Orvi::FormatCodecPropertyInterface;

bool CalsFormatCodec::isSupportedProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  // Named properties are the header's keywords, compared in full. Without a name the question goes
  // to the base class.
  if (identifier == FormatCodecPropertyInterface::NamedProperty && name)
    return std::ranges::count(CalsHeader::keywords, name->toUtf8()) > 0;
  return CodecBase::isSupportedProperty(identifier, name);
}

int CalsFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    CalsHeader header;
    // Covers all records up to and including the raster type. The read overwrites the defaults
    // that the header's constructor put there; a file too short for it isn't CALS.
    std::span const upToType(reinterpret_cast<std::uint8_t*>(header.header()),
                             (CalsHeader::RasterType + 1) * CalsHeader::recordBytes);
    if (!stream || !stream->readAt(0, upToType)) return NotThisFormat;
    bool const namesDocument = header.hasKeyword(CalsHeader::SourceDocument) ||
                               header.hasKeyword(CalsHeader::DestinationDocument);
    // One of the two document records is enough, but the raster type must be there, since it is
    // evaluated next.
    if (!namesDocument || !header.hasKeyword(CalsHeader::RasterType))
      return NotThisFormat;
    CalsHeader::CALS_TYPE type;
    header.getRasterType(type);
    return type == CalsHeader::Type1 ? Decodable : UnsupportedVariant;
  });
}

bool CalsFormatCodec::isEncodableImage(Orvi::DataModelAttributes const& model,
                                       Orvi::Size size) const {
  return model.bitsPerPixel() == Orvi::DataModelAttributes::Bits1 &&
         std::max(size.width, size.height) <= CalsHeader::mostPixels;
}

Orvi::ReadImageFileInterface* CalsFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new CalsReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* CalsFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  return stream ? new CalsReadFile(*this, stream) : nullptr;
}

Orvi::WriteImageFileInterface* CalsFormatCodec::writeImage() const {
  return new CalsWriteFile(*this);
}

Orvi::WriteImageFileInterface* CalsFormatCodec::writeImage(
    Orvi::DataStreamInterface* stream) const {
  return new CalsWriteFile(*this, stream);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* calsApiVersion() {
  // Created at the first call and deliberately not deleted, so the pointer stays valid even while
  // static objects are destroyed at exit.
  static auto const& gCalsVersion = *new CalsFormatCodecApiVersion;
  return &gCalsVersion;
}
