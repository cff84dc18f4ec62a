#include "formats/common/drawing/DrawingFrame.h"

#include "formats/common/io/OrviFormatsUtility.h"

namespace Drawing {

FrameBase::FrameBase(Orvi::FileSpecifier const& file, CodecSupport::SideFiles sideFiles)
    : ownStream_(new FormatStreamIo(file)),
      stream_(*ownStream_),
      sideFiles_(std::move(sideFiles)) {
  readSize();
}

FrameBase::FrameBase(Stream& stream) : stream_(stream) { readSize(); }

Orvi::FormatCodecPropertySetIterator* FrameBase::newPropertySetIterator() {
  auto list = readProperties();
  CodecSupport::appendValidCorrelations(sideFiles_.get(), *list);
  return list.release();
}

Orvi::FormatCodecPropertyInterface* FrameBase::getProperty(
    Orvi::StringBuffer const& name) {
  CodecSupport::Property found(ReadFrameBase::getProperty(name));
  bool const isSame = found && OrviFormatsUtility::isSameString(found->getName(), name);
  return isSame ? found.release() : nullptr;
}

void FrameBase::readSize() {
  Orvi::Size const size = readFileHeader(stream_).value_or(Orvi::Size());
  format_ = CodecSupport::bitonalFormat(size.height, size.width);
  CodecSupport::readSideFiles(sideFiles_.get(), size.height, size.width);
}

}  // namespace Drawing
