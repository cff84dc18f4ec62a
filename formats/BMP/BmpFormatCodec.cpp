/*
 * Judges whether a file is a bitmap that can be read and whether an image can be stored as one,
 * and creates the readers and writers. A file passes from openFile through readBmpHeader to judge,
 * which answers from the header fields and the file size without reading a row. The readers and
 * writers are allocated with new and are given a reference to this codec.
 */
#include "formats/BMP/BmpFormatCodec.h"

#include <limits>
#include <memory>

#include "formats/BMP/BmpHeader.h"
#include "formats/BMP/BmpReadFile.h"
#include "formats/BMP/BmpWriteFile.h"
#include "formats/common/CodecSupport.h"

using Orvi::DataModelAttributes;

namespace {

/// Whether the header describes an image at all.
bool isPlausible(BmpHeader const& header) {
  // A core header with a bit count that can't be read is taken for another format, while a larger
  // header gets as far as UnsupportedVariant.
  return header.isBmp() && header.width >= 1 && header.height != 0 &&
         header.planes == 1 && (!header.isCore() || header.isSupported());
}

int judge(BmpHeader const& header, std::int64_t fileSize) {
  if (!isPlausible(header)) return Orvi::ImageFormatCodec::NotThisFormat;
  if (!header.isSupported()) return Orvi::ImageFormatCodec::UnsupportedVariant;
  if (!header.hasRoom()) return Orvi::ImageFormatCodec::DamagedFile;
  // Other cut files open; reading the rows that they lack fails.
  bool const mustBeWhole =
      !header.isCore() && !header.isRunLength() && !header.isTopDown();
  // rowsWithin divides by the stride, which the checks above have made positive. With 3 pixels of
  // 24 bits the stride is 12, of which 3 bytes are padding, so 2 rows from offset 54 need 75
  // bytes, not 78.
  if (mustBeWhole && header.rowsWithin(fileSize) < header.rows())
    return Orvi::ImageFormatCodec::DamagedFile;
  return Orvi::ImageFormatCodec::Decodable;
}

}  // namespace

int BmpFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    if (!stream) return NotThisFormat;
    auto const header = readBmpHeader(*stream);
    return header ? judge(*header, stream->size()) : NotThisFormat;
  });
}

bool BmpFormatCodec::isEncodableImage(DataModelAttributes const& model,
                                      Orvi::Size size) const {
  constexpr int none = std::numeric_limits<int>::max();
  // A side equal to the largest int is refused just like an empty one.
  if (size.width < 1 || size.height < 1 || size.width == none || size.height == none)
    return false;
  int const used = model.bitsUsedPerPixel();
  switch (model.dataModelType()) {
    case DataModelAttributes::TypeRgb:
      return model.bitsPerPixel() == DataModelAttributes::Bits32 &&
             (used == 24 || used == 32);
    case DataModelAttributes::TypeRgbPalette:
    case DataModelAttributes::TypeRgbGray:
      return model.bitsPerPixel() == DataModelAttributes::Bits8 &&
             (used == 2 || used == 4 || used == 8);
    case DataModelAttributes::TypeBitonal:
      return model.bitsPerPixel() == DataModelAttributes::Bits1 && used == 1;
    default:
      return false;
  }
}

Orvi::ReadImageFileInterface* BmpFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new BmpReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* BmpFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  return stream ? new BmpReadFile(*this, stream) : nullptr;
}

Orvi::WriteImageFileInterface* BmpFormatCodec::writeImage() const {
  return new BmpWriteFile(*this);
}

Orvi::WriteImageFileInterface* BmpFormatCodec::writeImage(
    Orvi::DataStreamInterface* stream) const {
  return new BmpWriteFile(*this, stream);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* bmpApiVersion() {
  // Created on the first call and never destroyed, so the pointer stays valid even while other
  // statics are torn down at exit.
  static auto const& gBmpVersion = *new BmpFormatCodecApiVersion;
  return &gBmpVersion;
}
