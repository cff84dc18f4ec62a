/*
 * Reads the single image of a Targa file. getFrame() opens the stream and has TargaDecoder parse
 * it, the frame keeps a copy of that decoder, and each row iterator works on a further copy. All
 * of them depend on the stream of the file object, whose destructor closes it, so that object has
 * to outlive its frames and iterators.
 */
#include "formats/Targa/TargaReadFile.h"

#include "formats/Targa/TargaFormatCodec.h"
#include "formats/Targa/TargaProperties.h"

// ownStream_ is declared before stream_ and so is initialised first; swapping the members would
// bind stream_ through an unset pointer.
TargaReadFile::TargaReadFile(TargaFormatCodec const& codec,
                             Orvi::FileSpecifier const& file,
                             Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder),
      ownStream_(new FormatStreamIo(file)),
      stream_(*ownStream_) {}

TargaReadFile::TargaReadFile(TargaFormatCodec const& codec,
                             Orvi::SeekableDataStreamInterface& stream)
    : ReadFileBase(codec), stream_(stream) {}

TargaReadFile::~TargaReadFile() {
  // An exception that left a destructor would end the program, hence quietly().
  CodecSupport::quietly([this] { stream_.close(); });
}

int TargaReadFile::numFrames() const {
  // Counting has a side effect: it opens the stream, which getFrame() relies on before it decodes.
  return stream_.open(Orvi::DataStreamInterface::Read) ? 1 : 0;
}

Orvi::ReadImageFileFrameInterface* TargaReadFile::getFrame(int index) {
  if (index != 0 || numFrames() == 0) return nullptr;
  auto const decoder = TargaDecoder::open(stream_);
  if (!decoder) return nullptr;
  return withSideFiles(std::make_unique<TargaReadFileFrame>(*decoder));
}

TargaReadFileFrame::TargaReadFileFrame(TargaDecoder const& decoder) : decoder_(decoder) {
  format_ = decoder_.format();
  format_.resolutionUnits = Orvi::FormatCodecCorrelation::Metres;
}

Orvi::RowIteratorInterface* TargaReadFileFrame::getRowIterator() {
  return new TargaRowIterator(decoder_);
}

Orvi::FormatCodecPropertySetIterator* TargaReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<TargaPropertySetIterator>();
  if (format_.bitsUsed == 32) {
    TargaTransparency const transparency;
    list->appendProperty(&transparency);
  }
  return withSideFiles(std::move(list));
}

TargaRowIterator::TargaRowIterator(TargaDecoder const& decoder)
    : CodedRowIterator(decoder.numRows(), decoder.numColumns(), decoder.rowBytes()),
      decoder_(decoder) {}

bool TargaRowIterator::restart() {
  decoder_.beginReadingRows();
  return true;
}

void TargaRowIterator::decodeRow(std::span<std::uint8_t> row) { decoder_.getRow(row); }
