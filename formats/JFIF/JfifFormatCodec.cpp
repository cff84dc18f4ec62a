/*
 * Tells what the JPEG codec can read and write, and creates its readers and writers. Reading is
 * judged by content: `isDecodableFile` checks the first bytes and then lets libjpeg parse the
 * header. Writing is judged by pixel layout and size alone. The functions that open or write
 * return new objects to which the codec keeps no pointer.
 */
#include "formats/JFIF/JfifFormatCodec.h"

#include <array>

#include "formats/JFIF/JfifProperties.h"
#include "formats/JFIF/JfifReadFile.h"
#include "formats/JFIF/JfifStreams.h"
#include "formats/JFIF/JfifWriteFile.h"

using Orvi::DataModelAttributes;

namespace {

/// The marker that starts an image, and the first half of the next.
bool hasSignature(FormatStreamIo const& file) {
  std::array<std::uint8_t, 4> start;
  return file.readAt(0, start) && start[0] == 0xFF && start[1] == 0xD8 &&
         start[2] == 0xFF;
}

}  // namespace

bool JfifFormatCodec::isSupportedProperty(Property::PropertyIdentifier identifier,
                                          Orvi::StringBuffer* name) const {
  // Of the named properties only the comment is reported as supported. A null name gives false.
  if (identifier != Property::NamedProperty)
    return CodecBase::isSupportedProperty(identifier, name);
  return name && JfifLocal::isSameString(*name, CodecSupport::codecText(CommentText));
}

bool JfifFormatCodec::getExtensionText(int index, Orvi::StringBuffer& text) const {
  // Any index but 0 gets the long text.
  return CodecSupport::loadText(index == 0 ? ExtensionText : LongExtensionText, text);
}

bool JfifFormatCodec::getJfifPropertyName(JfifPropertyIdentifier identifier,
                                          Orvi::StringBuffer& name) const {
  if (identifier != Comment && identifier != ProgressiveOutput) return false;
  name = CodecSupport::codecText(identifier == Comment ? CommentText : ProgressiveText);
  return true;
}

int JfifFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                     Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    if (!stream || !hasSignature(*stream)) return NotThisFormat;
    CodecSupport::JpegDecompressor jpeg(jfif_read_error_exit);
    // An error in libjpeg makes `attempt` return false here, so that the cause can be sorted out
    // below.
    bool const hasHeader = jpeg.attempt([&] {
      jpeg_streamio_src(jpeg.get(), stream.get());
      jpeg_read_header(jpeg.get(), TRUE);
    });
    // The header of an arithmetic-coded file can be read, but the file is still turned down as a
    // variant.
    if (hasHeader) return jpeg->arith_code ? UnsupportedVariant : Decodable;
    // libjpeg stores the picture size when it meets the frame header, and both sides are 0 before
    // that. A file that fails after this point is thus a damaged JPEG, while one that fails
    // earlier isn't taken for a JPEG at all.
    bool const hasFrame = jpeg->image_width != 0 || jpeg->image_height != 0;
    return hasFrame ? DamagedFile : NotThisFormat;
  });
}

bool JfifFormatCodec::isEncodableImage(DataModelAttributes const& model,
                                       Orvi::Size size) const {
  constexpr int longestSide = 65534;
  if (size.width < 1 || size.height < 1 || size.width > longestSide ||
      size.height > longestSide)
    return false;
  // RGB pixels must take up 32 bits, whether 24 or all 32 of them are used. Pixels packed into 24
  // bits are refused.
  int const used = model.bitsUsedPerPixel();
  if (model.dataModelType() == DataModelAttributes::TypeRgb)
    return model.bitsPerPixel() == DataModelAttributes::Bits32 &&
           (used == 24 || used == 32);
  return model.dataModelType() == DataModelAttributes::TypeRgbGray &&
         model.bitsPerPixel() == DataModelAttributes::Bits8 && used == 8;
}

Orvi::ReadImageFileInterface* JfifFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new JfifReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* JfifFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  return stream ? new JfifReadFile(*this, *stream) : nullptr;
}

Orvi::WriteImageFileInterface* JfifFormatCodec::writeImage() const {
  return new JfifWriteFile(*this, nullptr);
}

Orvi::WriteImageFileInterface* JfifFormatCodec::writeImage(
    Orvi::DataStreamInterface* stream) const {
  return new JfifWriteFile(*this, stream);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* jfifApiVersion() {
  // Allocated at the first call and never deleted, so the pointer stays valid even while static
  // objects are destroyed at exit.
  static auto const& gJfifVersion = *new JfifFormatCodecApiVersion;
  return &gJfifVersion;
}
