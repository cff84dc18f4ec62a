#include "formats/GIF/GifReadFile.h"

#include "formats/GIF/GifFormatCodec.h"
#include "formats/GIF/GifProperties.h"
#include "formats/GIF/GifRowIterator.h"

GifReadFile::GifReadFile(GifFormatCodec const& codec, Orvi::FileSpecifier const& file,
                         CodecSupport::SideFiles sideFiles)
    : ReadFileBase(codec, file),
      ownStream_(new FormatStreamIo(file)),
      stream_(ownStream_.get()),
      sideFiles_(std::move(sideFiles)) {}

GifReadFile::GifReadFile(GifFormatCodec const& codec, Orvi::DataStreamInterface* stream)
    : ReadFileBase(codec),
      stream_(dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream)) {
  if (!stream_)
    throw new Orvi::ORVIException(
        Orvi::AsciiStringBuffer("Bad File name. Cannot open file."));
}

GifReadFile::~GifReadFile() {
  CodecSupport::quietly([this] { stream_->close(); });
}

Orvi::ReadImageFileFrameInterface* GifReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  return new GifReadFileFrame(*stream_, !ownStream_,
                              CodecSupport::copyOf(sideFiles_.get()));
}

GifReadFileFrame::GifReadFileFrame(Orvi::SeekableDataStreamInterface& stream,
                                   bool closesStream, CodecSupport::SideFiles sideFiles)
    : stream_(stream),
      closesStream_(closesStream),
      header_(readGifHeader(stream)),
      sideFiles_(std::move(sideFiles)) {
  format_ = {.rows = header_.height,
             .columns = header_.width,
             .model = Orvi::DataModelAttributes::TypeRgbPalette,
             .bitsUsed = 8,
             .palette = header_.palette};
  CodecSupport::readSideFiles(sideFiles_.get(), format_.rows, format_.columns);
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
  CodecSupport::appendValidCorrelations(sideFiles_.get(), *list);
  return list.release();
}

Orvi::FormatCodecPropertyInterface* GifReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  auto const ownName = CodecSupport::codecText(GifFormatCodec::TransparencyText);
  return CodecSupport::sameText(name, ownName)
             ? getProperty(Orvi::FormatCodecPropertyInterface::TransparencyProperty)
             : nullptr;
}
