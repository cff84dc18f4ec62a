/*
 * Connects the codec interface with the classes that read and write Targa. Questions about a file
 * or a picture go to the static checks of decoder and encoder, while requests to open or write
 * make a new file object. A stream takes the same way as a named file, provided that it can seek.
 */
#include "formats/Targa/TargaFormatCodec.h"

#include "formats/common/CodecSupport.h"
#include "formats/Targa/TargaDecoder.h"
#include "formats/Targa/TargaEncoder.h"
#include "formats/Targa/TargaReadFile.h"
#include "formats/Targa/TargaWriteFile.h"

int TargaFormatCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                      Orvi::FindFileInterface*) const {
  return CodecSupport::probe([&]() -> int {
    auto const stream = CodecSupport::openFile(file);
    // A file that can't be opened counts as one of another format.
    return stream ? TargaDecoder::isTarga(*stream) : NotThisFormat;
  });
}

bool TargaFormatCodec::isEncodableImage(Orvi::DataModelAttributes const& model,
                                        Orvi::Size size) const {
  return TargaEncoder::canEncode(model.dataModelType(), model.bitsUsedPerPixel(), size);
}

Orvi::ReadImageFileInterface* TargaFormatCodec::open(
    Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder) const {
  return new TargaReadFile(*this, file, finder);
}

Orvi::WriteImageFileInterface* TargaFormatCodec::writeImage() const {
  return new TargaWriteFile(*this);
}

Orvi::ReadImageFileInterface* TargaFormatCodec::openImage(
    Orvi::DataStreamInterface* stream) const {
  // The cast gives null for a null stream as well as for one that can't seek, so both end in null.
  auto* const seekable = dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream);
  return seekable ? new TargaReadFile(*this, *seekable) : nullptr;
}

Orvi::WriteImageFileInterface* TargaFormatCodec::writeImage(
    Orvi::DataStreamInterface* stream) const {
  auto* const seekable = dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream);
  return seekable ? new TargaWriteFile(*this, seekable) : nullptr;
}

extern "C" Orvi::FormatCodecApiVersionInterface const* targaApiVersion() {
  // Made at the first call and never deleted, so the pointer holds until the process ends, even
  // while other statics are being destroyed.
  static auto const& gTargaVersion = *new TargaFormatCodecApiVersion;
  return &gTargaVersion;
}
