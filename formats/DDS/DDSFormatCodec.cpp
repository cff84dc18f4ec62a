/*
 * Answers whether a file or an image suits the codec, and hands out a new reader or writer for the
 * actual work. A file is judged by what the filter makes of its header, an image by its data model
 * alone, and except for packed 5-bit pixels the table of DDSWriteFile decides which models pass.
 */
#include "formats/DDS/DDSFormatCodec.h"

#include "formats/DDS/DDSReadFile.h"
#include "formats/DDS/DDSWriteFile.h"

using Orvi::DataModelAttributes;

int DDSFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&] {
    DDS::DDSFilter filter;
    if (!filter.Initialize(file)) return NotThisFormat;
    // The filter accepted the file, so it is of this format even when its pixels can't be
    // delivered.
    return filter.ImageFormat() == DDS::UnknownFormat ? UnsupportedVariant : Decodable;
  });
}

bool DDSFormatCodec::isEncodableImage(DataModelAttributes const& model,
                                      Orvi::Size) const {
  // Packed pixels come as they are, and the masks that are written tell of this layout.
  if (model.dataModelType() == DataModelAttributes::TypeRgb5b)
    return model.bitFields() == DataModelAttributes::Fields555 &&
           model.channelOrder() == DataModelAttributes::OrderBgr;
  return DDSWriteFile::takes(model.dataModelType());
}

Orvi::ReadImageFileInterface* DDSFormatCodec::open(Orvi::FileSpecifier const& file,
                                                   Orvi::FindFileInterface*) const {
  return new DDSReadFile(*this, file);
}

Orvi::WriteImageFileInterface* DDSFormatCodec::writeImage() const {
  return new DDSWriteFile(*this);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* ddsApiVersion() {
  // Allocated and never deleted, so the pointer stays valid while other statics are destroyed.
  static auto const& gDDSVersion = *new DDSFormatCodecApiVersion;
  return &gDDSVersion;
}
