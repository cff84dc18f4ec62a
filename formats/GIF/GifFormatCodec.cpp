/*
 * Recognizes GIF files by their signature and opens them from a file or a stream. Both ways lead
 * to `GifReadFile`, which does the reading.
 */
#include "formats/GIF/GifFormatCodec.h"

#include <array>

#include "formats/common/CodecSupport.h"
#include "formats/GIF/GifReadFile.h"

int GifFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                    Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    std::array<std::uint8_t, GifHeader::signatureBytes> bytes;
    // A file too short for the signature is another format, not an error.
    if (!stream || !stream->readAt(0, bytes)) return NotThisFormat;
    auto const signature = CodecSupport::ByteCursor(bytes).text(bytes.size());
    // Only the six signature bytes are compared, so a file without a usable image still passes and
    // fails later.
    return signature == "GIF87a" || signature == "GIF89a" ? Decodable : NotThisFormat;
  });
}

Orvi::ReadImageFileInterface* GifFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new GifReadFile(*this, file, finder);
}

Orvi::ReadImageFileInterface* GifFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  return new GifReadFile(*this, stream);
}

extern "C" Orvi::FormatCodecApiVersionInterface const* GifApiVersion() {
  // Made at the first call and never deleted, so callers may keep the pointer for the life of the
  // process.
  static auto const& gGifVersion = *new GifFormatCodecApiVersion;
  return &gGifVersion;
}
