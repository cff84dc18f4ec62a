/*
 * Gives a two-level raster its size from the file header and its properties from the file and its
 * side files. Both constructors read the size at once.
 */
#include "formats/common/drawing/DrawingFrame.h"

#include "formats/common/io/OrviFormatsUtility.h"

namespace Drawing {

FrameBase::FrameBase(Orvi::FileSpecifier const& file)
    : ownStream_(new FormatStreamIo(file)), stream_(*ownStream_) {
  readSize();
}

FrameBase::FrameBase(Stream& stream) : stream_(stream) { readSize(); }

Orvi::FormatCodecPropertySetIterator* FrameBase::newPropertySetIterator() {
  return withSideFiles(readProperties());
}

Orvi::FormatCodecPropertyInterface* FrameBase::getProperty(
    Orvi::StringBuffer const& name) {
  // Holding the result here frees it when the stricter name comparison fails.
  CodecSupport::Property found(ReadFrameBase::getProperty(name));
  bool const isSame = found && OrviFormatsUtility::isSameString(found->getName(), name);
  return isSame ? found.release() : nullptr;
}

void FrameBase::readSize() {
  Orvi::Size const size = readFileHeader(stream_).value_or(Orvi::Size());
  format_ = CodecSupport::bitonalFormat(size.height, size.width);
}

}  // namespace Drawing
