/*
 * Answers what the framework asks about TIFF: whether a file can be read, whether an image can be
 * written, which properties exist, and which object does the reading or writing. The codec itself
 * keeps only settings, the LZW permissions and the foreign writer's marker; the work on open files
 * is left to TiffReadFile and TiffWriteFile, which are given the codec. A file is judged by its
 * header first and then directory by directory. The folder of the tables isn't a member but one
 * value that all codecs share.
 */
#include "formats/TIFF/TiffFormatCodec.h"

#include <array>
#include <limits>

#include "formats/common/CodecSupport.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLocal.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffReadFile.h"
#include "formats/TIFF/TiffWriteFile.h"

using Orvi::DataModelAttributes;

namespace {

/// Not that of files beyond 4 GB, which have another version number.
bool isTiffHeader(std::span<std::uint8_t const> header) {
  constexpr std::uint16_t version = 42;
  // The byte order is one letter written twice, II or MM; the version after it is stored in that
  // order.
  if (header[0] != header[1]) return false;
  if (header[0] == 'I')
    return CodecSupport::loadLittle<std::uint16_t>(&header[2]) == version;
  return header[0] == 'M' && CodecSupport::loadBig<std::uint16_t>(&header[2]) == version;
}

/// Never destroyed: codecs are made before and deleted after most other statics.
Orvi::StringBuffer& csvFolder() {
  static auto& msbCsvPath = *new Orvi::StringBuffer;
  return msbCsvPath;
}

struct EncodableModel {
  DataModelAttributes::DataModelType model;
  DataModelAttributes::BitsPerPixel bits;
  DataModelAttributes::DataType data;
};

// An image must match one row in all three values: floats of 32 bits pass as TypeRgbGray32f, but
// not as TypeRgbGray32i.
constexpr EncodableModel encodableModels[] = {
    {DataModelAttributes::TypeBitonal, DataModelAttributes::Bits1,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeRgbGray, DataModelAttributes::Bits8,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeRgbPalette, DataModelAttributes::Bits8,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeRgb, DataModelAttributes::Bits32,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeData, DataModelAttributes::Bits16,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeData, DataModelAttributes::Bits32,
     DataModelAttributes::DataFloat},
    {DataModelAttributes::TypeData, DataModelAttributes::Bits16,
     DataModelAttributes::DataSigned},
    {DataModelAttributes::TypeData, DataModelAttributes::Bits32,
     DataModelAttributes::DataSigned},
    {DataModelAttributes::TypeRgbGray16i, DataModelAttributes::Bits16,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeRgbGray16i, DataModelAttributes::Bits16,
     DataModelAttributes::DataSigned},
    {DataModelAttributes::TypeRgbGray16i, DataModelAttributes::Bits16,
     DataModelAttributes::DataUnsignedGray},
    {DataModelAttributes::TypeRgbGray16i, DataModelAttributes::Bits16,
     DataModelAttributes::DataSignedGray},
    {DataModelAttributes::TypeRgbGray32i, DataModelAttributes::Bits32,
     DataModelAttributes::DataUnsigned},
    {DataModelAttributes::TypeRgbGray32i, DataModelAttributes::Bits32,
     DataModelAttributes::DataSigned},
    {DataModelAttributes::TypeRgbGray32f, DataModelAttributes::Bits32,
     DataModelAttributes::DataFloat},
};

}  // namespace

TiffFormatCodec::TiffFormatCodec(int patentedEncoding)
    : isLzwReadable_(patentedEncoding >= 1), isLzwWritable_(patentedEncoding == 2) {
  TiffHandle::setUpLibrary();
}

Orvi::ReadImageFileInterface* TiffFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new TiffReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* TiffFormatCodec::cloneOpenImage(
    Orvi::ReadImageFileInterface const* openFile, Orvi::FindFileInterface&) const {
  // The cast gives null for a null pointer and for an open file of another class. One whose name
  // has type NoFile can't be cloned either.
  auto const* const opened = dynamic_cast<TiffReadFile const*>(openFile);
  if (!opened || opened->fileName().type() == Orvi::FileSpecifier::NoFile) return nullptr;
  return new TiffReadFile(*opened);
}

bool TiffFormatCodec::isSupportedProperty(
    Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
    Orvi::StringBuffer* name) const {
  if (identifier != Orvi::FormatCodecPropertyInterface::NamedProperty)
    return CodecBase::isSupportedProperty(identifier, name);
  if (!name) return false;
  // Counts through the ids, which therefore must have no gaps. Compression has an identifier of
  // the framework, so it isn't found by name here.
  for (int id = PhotometricInterpretationId; id <= PageInformationId; ++id)
    if (id != CompressionId && TiffLocal::isPropertyName(static_cast<TiffId>(id), *name))
      return true;
  return false;
}

int TiffFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const handle = TiffHandle::open(file);
    std::array<std::uint8_t, 8> header;
    // A file shorter than 8 bytes fails here, before its header is looked at.
    if (!handle || handle->readAt(0, header) != std::ssize(header) ||
        !isTiffHeader(header))
      return NotThisFormat;
    int frames = 0;
    do {
      auto const layout = readTiffLayout(handle->get());
      // In a do loop this goes to the condition, so a directory without a layout is passed over
      // and the next one is tried.
      if (!layout) continue;
      // One such directory rules out the whole file, whatever frames were counted before it.
      if (layout->isMultiBand()) return NotThisFormat;
      frames += layout->numFrames(isLzwReadable_, foreignWriter_);
    } while (handle->toNextDirectory());
    // The header was right, so a file without a usable frame is still TIFF, but a variant that
    // isn't supported.
    return frames > 0 ? Decodable : UnsupportedVariant;
  });
}

bool TiffFormatCodec::isEncodableImage(DataModelAttributes const& model,
                                       Orvi::Size size) const {
  constexpr int none = std::numeric_limits<int>::max();
  // Refuses the largest int as well as sizes below 1, in either direction.
  if (size.width < 1 || size.height < 1 || size.width == none || size.height == none)
    return false;
  for (EncodableModel const& encodable : encodableModels)
    if (model.dataModelType() == encodable.model &&
        model.bitsPerPixel() == encodable.bits && model.dataType() == encodable.data)
      return true;
  return false;
}

Orvi::WriteImageFileInterface* TiffFormatCodec::writeImage() const {
  return new TiffWriteFile(*this);
}

bool TiffFormatCodec::getTiffPropertyName(TiffId id, Orvi::StringBuffer& name) const {
  // The bounds are the first and last id, 0 and 16; `name` stays as it is for others.
  if (id < FrameworkId || id > PageInformationId) return false;
  TiffLocal::getPropertyName(id, name);
  return true;
}

Orvi::ReadImageFileInterface* TiffFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  return new TiffReadFile(*this, stream);
}

Orvi::WriteImageFileInterface* TiffFormatCodec::writeImage(
    Orvi::DataStreamInterface*) const {
  return nullptr;
}

int TiffFormatCodec::patentedEncodingEnabled() const {
  // Tests writing first, as a codec that writes LZW reads it too.
  return isLzwWritable_ ? 2 : isLzwReadable_ ? 1 : 0;
}

bool TiffFormatCodec::getPrivateTagName(unsigned short tag,
                                        Orvi::StringBuffer& name) const {
  TiffPrivateTagHandler::getPrivateTagName(tag, name);
  return true;
}

void TiffFormatCodec::setPathToCsvFiles(Orvi::StringBuffer const& folder) {
  csvFolder() = folder;
}

void TiffFormatCodec::getPathToCsvFiles(Orvi::StringBuffer& folder) const {
  folder = csvFolder();
}

extern "C" Orvi::FormatCodecApiVersionInterface const* tiffApiVersion() {
  // Made on the first call and never deleted, so that the pointer stays good until the process
  // ends, and each call gives the same one.
  static auto const& gTiffVersion = *new TiffFormatCodecApiVersion;
  return &gTiffVersion;
}
