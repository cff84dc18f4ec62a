/*
 * Opens a GIF by file name or on a client's stream and hands out its single frame. The frame reads
 * the header once and takes its format, rows and transparency from it. File, frame and row
 * iterators all read through one stream, so the file object has to outlive the others when it
 * opened the stream itself.
 */
#include "formats/GIF/GifReadFile.h"

#include "formats/GIF/GifFormatCodec.h"
#include "formats/GIF/GifProperties.h"
#include "formats/GIF/GifRowIterator.h"

GifReadFile::GifReadFile(GifFormatCodec const& codec, Orvi::FileSpecifier const& file,
                         Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder),
      ownStream_(new FormatStreamIo(file)),
      stream_(ownStream_.get()) {}

GifReadFile::GifReadFile(GifFormatCodec const& codec, Orvi::DataStreamInterface* stream)
    : ReadFileBase(codec),
      stream_(dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream)) {
  // The cast gives null for a null stream as well as for one that can't seek, so both end here,
  // before a frame can be asked for.
  if (!stream_)
    throw new Orvi::ORVIException(
        Orvi::AsciiStringBuffer("Bad File name. Cannot open file."));
}

GifReadFile::~GifReadFile() {
  CodecSupport::quietly([this] { stream_->close(); });
}

Orvi::ReadImageFileFrameInterface* GifReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  // `ownStream_` is null just when a client passed the stream, and only then does the frame close
  // it. A stream opened here stays open until the file object goes.
  return withSideFiles(std::make_unique<GifReadFileFrame>(*stream_, !ownStream_));
}

// When reading the header throws, the frame's destructor doesn't run, which leaves the closing of
// a client's stream to the file object.
GifReadFileFrame::GifReadFileFrame(Orvi::SeekableDataStreamInterface& stream,
                                   bool closesStream)
    : stream_(stream), closesStream_(closesStream), header_(readGifHeader(stream)) {
  format_ = {.rows = header_.height,
             .columns = header_.width,
             .model = Orvi::DataModelAttributes::TypeRgbPalette,
             .bitsUsed = 8,
             .palette = header_.palette};
}

GifReadFileFrame::~GifReadFileFrame() {
  if (closesStream_) CodecSupport::quietly([this] { stream_.close(); });
}

int GifReadFileFrame::index() const { return 1; }

Orvi::RowIteratorInterface* GifReadFileFrame::getRowIterator() {
  return new GifRowIterator(stream_, header_);
}

Orvi::FormatCodecPropertySetIterator* GifReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<GifPropertySetIterator>();
  if (header_.transparentIndex) {
    GifTransparency const transparency(*header_.transparentIndex);
    list->appendProperty(&transparency);
  }
  return withSideFiles(std::move(list));
}

Orvi::FormatCodecPropertyInterface* GifReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  auto const ownName = CodecSupport::codecText(GifFormatCodec::TransparencyText);
  return CodecSupport::sameText(name, ownName)
             ? getProperty(Orvi::FormatCodecPropertyInterface::TransparencyProperty)
             : nullptr;
}
