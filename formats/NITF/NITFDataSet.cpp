/*
 * Opens a NITF file and builds the list of frames that callers address by number. The constructor
 * reads the file header, adds the images it can decode, and then attaches the texts, stopping
 * early as soon as a stage yields nothing. Images and texts belong to the segment list of the file
 * header, while the frames merely point at them. The remaining functions look up frames and texts,
 * or open a JPEG 2000 view.
 */
#include "formats/NITF/NITFDataSet.h"

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFJ2K.h"

using namespace NITFLocal;

NITFDataSet::NITFDataSet(Orvi::FileSpecifier const& file)
    : file_(file), stream_(CodecSupport::openFile(file)) {
  if (!stream_) return;
  header_ = std::make_unique<NITFFileHeader>(stream_.get());
  if (!header_->isValid()) return;
  for (int i = 0; i < header_->getSegmentCount(); ++i) addImage(i);
  if (frames_.empty()) return;
  // Runs only with at least one frame, so a file without readable images offers no texts either.
  for (int i = 0; i < header_->getSegmentCount(); ++i) {
    auto text = std::make_unique<NITFText>(header_.get(), stream_.get(), i);
    if (text->isValid()) header_->getSegmentInfo()[i].text = std::move(text);
  }
}

void NITFDataSet::addImage(int segment) {
  auto image = std::make_unique<NITFImageHeader>(header_.get(), stream_.get(), segment);
  if (!image->isOrviSupported()) return;
  // A trial run: the view is dropped at once, and an image whose code stream doesn't open or
  // doesn't cover it gets no frames.
  if (image->isJPEG2000() && !std::unique_ptr<NITFJ2K>(InitJ2K(image.get()))) return;
  if (image->hasTrueColorBands())
    frames_.push_back({image.get(), compositeBand});
  else
    for (int band = 0; band < image->getBandCount(); ++band)
      frames_.push_back({image.get(), band});
  // The frames already hold the bare pointer. Moving the owner leaves the image at its address, so
  // they stay valid as long as `header_` does.
  header_->getSegmentInfo()[segment].image = std::move(image);
}

void NITFDataSet::reallocateMaps(int& capacity, int step) {
  if (getNumFrames() < capacity) return;
  // The capacity grows, not the number of frames: 10 frames at a capacity of 10 with a step of 5
  // make it 15.
  capacity += step;
  frames_.reserve(static_cast<std::size_t>(capacity));
}

NITFImageHeader const* NITFDataSet::getFrame(int frame) const {
  return frame >= 0 && frame < getNumFrames() ? frames_[frame].image : nullptr;
}

int NITFDataSet::getBand(int frame) const {
  return getFrame(frame) ? frames_[frame].band : noBand;
}

int NITFDataSet::getFrameIndexFromSegmentIndex(int segment) const {
  // The first match is band 0 of an image with a frame for each band. A result of 0 can also mean
  // no match, so check the frame when that matters.
  for (int i = 0; i < getNumFrames(); ++i)
    if (frames_[i].image->getSegmentIndex() == segment) return i;
  return 0;
}

int NITFDataSet::getFrameIndexFromDisplayLevel(int level) const {
  for (int i = 0; i < getNumFrames(); ++i)
    if (frames_[i].image->getDisplayLevel() == level) return i;
  return 0;
}

void NITFDataSet::getTextSegments(int* indices, int max) const {
  if (!indices || !header_) return;
  // Entries beyond the last text segment stay untouched and no count is returned, so fill the
  // array with a marker first.
  for (int i = 0, count = 0; i < header_->getSegmentCount() && count < max; ++i)
    if (header_->findSegment(i, TextSegment)) indices[count++] = i;
}

NITFText const* NITFDataSet::getText(int segment) const {
  auto const* const info = header_ ? header_->findSegment(segment, TextSegment) : nullptr;
  return info ? info->text.get() : nullptr;
}

int NITFDataSet::ReadText(NITFText const* text, void* buffer) const {
  if (!text || !buffer) return Failure;
  std::span const bytes(static_cast<std::uint8_t*>(buffer),
                        static_cast<std::size_t>(text->getLength()));
  return stream_->readAt(text->getOffset(), bytes) ? Success : Failure;
}

NITFJ2K* NITFDataSet::InitJ2K(NITFImageHeader const* header) const {
  if (!header || !header->isJPEG2000()) return nullptr;
  // Looked up in this file's own list, so `header` has to come from this data set.
  NITFSegmentInfo const& segment = header_->getSegmentInfo()[header->getSegmentIndex()];
  // Only plain RGB leaves it to the JP2 header what the components are.
  bool const isRgb = header->getIREP() == NITFImageHeader::Rgb &&
                     header->getColorBands() == std::array{0, 1, 2};
  bool const isSigned = header->getPVType() == NITFImageHeader::SignedInteger;
  auto view = std::make_unique<NITFJ2K>(
      Jp2Embedding{.size = {header->getColumns(), header->getRows()},
                   .samples = isSigned ? Jp2Samples::Signed : Jp2Samples::Unsigned,
                   .hasPalette = header->hasPalette(0),
                   .hasColours = !isRgb});
  // The view opens the file by its name instead of sharing `stream_`.
  bool const isOpen = view->Open(file_, segment.dataStart, segment.dataLength);
  return isOpen && view->covers(*header) ? view.release() : nullptr;
}
