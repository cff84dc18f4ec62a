/*
 * Connects the decoder to the frame and row interfaces. The file's header is read once for the
 * frame count and again when a frame is made; that frame decodes the whole picture at once, and
 * its row iterators copy lines from it.
 */
#include "formats/FLIC/FlicReadFile.h"

#include <algorithm>

#include "formats/FLIC/FlicFormatCodec.h"

FlicReadFile::FlicReadFile(FlicFormatCodec const& codec, Orvi::FileSpecifier const& file)
    : ReadFileBase(codec, file),
      numFrames_(readFlicHeader(FormatStreamIo(file)).numFrames) {}

int FlicReadFile::numFrames() const { return numFrames_; }

Orvi::ReadImageFileFrameInterface* FlicReadFile::getFrame(int index) {
  // Decoding happens in this constructor call, so a damaged file throws here and not at the first
  // row.
  return index == 0 ? new FlicReadFileFrame(file_) : nullptr;
}

FlicReadFileFrame::FlicReadFileFrame(Orvi::FileSpecifier const& file) {
  FormatStreamIo stream(file);
  FlicHeader const header = readFlicHeader(stream);
  picture_ = decodeFirstFlicFrame(stream, header);
  format_ = {.rows = header.height,
             .columns = header.width,
             .model = Orvi::DataModelAttributes::TypeRgbPalette,
             .bitsUsed = 8,
             .palette = picture_.palette};
}

Orvi::RowIteratorInterface* FlicReadFileFrame::getRowIterator() {
  return new FlicRowIterator(picture_, format_.rows, format_.columns);
}

Orvi::FormatCodecPropertySetIterator* FlicReadFileFrame::newPropertySetIterator() {
  return new FlicPropertySetIterator;
}

FlicRowIterator::FlicRowIterator(FlicPicture const& picture, int rows, int columns)
    : RowIteratorBase(rows, columns, columns), picture_(picture) {}

void FlicRowIterator::getRow(Orvi::DataBuffer* row) {
  // Lines missing from the map are black and must be written as zeros, as the buffer may hold an
  // earlier row. Past the last row the buffer is left alone.
  if (auto const line = picture_.lines.find(currentRow_); line != picture_.lines.end())
    std::ranges::copy(line->second, row->dataPtr());
  else if (currentRow_ < rows_)
    std::fill_n(row->dataPtr(), columns_, 0);
}
