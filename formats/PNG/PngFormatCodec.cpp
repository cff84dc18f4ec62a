/*
 * Answers what the PNG codec can do with a file, an image model or a property, and creates the
 * readers and writers that do the work. A file is probed in two steps, first by its signature and
 * then by letting libpng parse the chunks before the image data. Named properties are found by
 * comparing texts with the names that PngLocal gives.
 */
#include "formats/PNG/PngFormatCodec.h"

#include <array>

#include "formats/PNG/PngCoder.h"
#include "formats/PNG/PngLocal.h"
#include "formats/PNG/PngReadFile.h"
#include "formats/PNG/PngWriteFile.h"

using Orvi::DataModelAttributes;

namespace {

// Answers false as well when the eight bytes can't be read.
bool hasSignature(FormatStreamIo const& file) {
  std::array<std::uint8_t, 8> start;
  return file.readAt(0, start) && png_sig_cmp(start.data(), 0, start.size()) == 0;
}

}  // namespace

bool PngFormatCodec::isSupportedProperty(Property::PropertyIdentifier identifier,
                                         Orvi::StringBuffer* name) const {
  if (identifier != Property::NamedProperty)
    return CodecBase::isSupportedProperty(identifier, name);
  Orvi::StringBuffer own;
  // Without a name there is nothing to compare, so a null pointer gives false.
  for (int i = Gamma; name && i <= Interlacing; ++i)
    if (getPngPropertyName(PngIdentifier(i), own) && CodecSupport::sameText(*name, own))
      return true;
  return false;
}

bool PngFormatCodec::isSupportedProperty(PngIdentifier identifier) const {
  return identifier >= Gamma && identifier <= Interlacing;
}

bool PngFormatCodec::getPngPropertyName(PngIdentifier identifier,
                                        Orvi::StringBuffer& name) const {
  return PngLocal::getPropertyName(identifier, name);
}

void PngFormatCodec::getCopyrightText(Orvi::StringBuffer& text) const {
  text = Orvi::AsciiStringBuffer(png_get_copyright(nullptr));
}

// A file with another signature is not of this format, while one with the right signature whose
// first chunks fail in libpng is reported as damaged. The image data themselves aren't decoded
// here.
int PngFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    if (!stream || !hasSignature(*stream)) return NotThisFormat;
    // To libpng, other methods of filtering or compression are damage too.
    return PngDecoder(CodecSupport::SharedStream(*stream)).readHeader() ? Decodable
                                                                        : DamagedFile;
  });
}

bool PngFormatCodec::isEncodableImage(DataModelAttributes const& model,
                                      Orvi::Size size) const {
  auto const type = model.dataModelType();
  return size.width >= 1 && size.height >= 1 &&
         (type == DataModelAttributes::TypeRgb ||
          type == DataModelAttributes::TypeRgbPalette ||
          type == DataModelAttributes::TypeRgbGray ||
          type == DataModelAttributes::TypeBitonal);
}

Orvi::ReadImageFileInterface* PngFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new PngReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* PngFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  // A null stream gives null here, whereas the writer below is created with a null stream too.
  return stream ? new PngReadFile(*this, *stream) : nullptr;
}

Orvi::WriteImageFileInterface* PngFormatCodec::writeImage() const {
  return new PngWriteFile(*this, nullptr);
}

Orvi::WriteImageFileInterface* PngFormatCodec::writeImage(
    Orvi::DataStreamInterface* stream) const {
  return new PngWriteFile(*this, stream);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* pngApiVersion() {
  // Created at the first call and never deleted, so the pointer stays good until the process ends.
  static auto const& gPngVersion = *new PngFormatCodecApiVersion;
  return &gPngVersion;
}
