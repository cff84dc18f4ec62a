#include "formats/DOQ/DoqReadFile.h"

#include <algorithm>
#include <climits>
#include <memory>

#include "formats/DOQ/DoqPropertySetIterator.h"
#include "formats/DOQ/DoqRowIterator.h"

using Orvi::DataModelAttributes;

DoqReadFile::DoqReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {
  if (file.type() == Orvi::FileSpecifier::Path) stream_.open(file, false);
}

Orvi::ReadImageFileFrameInterface* DoqReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  auto frame = std::make_unique<DoqReadFileFrame>(&stream_, index);
  return frame->hasPossibleSize() ? withSideFiles(std::move(frame)) : nullptr;
}

DoqReadFileFrame::DoqReadFileFrame(FormatStreamIo* stream, int index)
    : stream_(stream), index_(index) {
  format_.bitsPerPixel = DataModelAttributes::Bits1;
  DoqHeader header(stream);
  if (!header.isValid() || !header.getImageSize(format_.rows, format_.columns)) return;
  dataOffset_ = static_cast<std::int64_t>(header.dataOffset());
  choosePixelFormat(header);
}

void DoqReadFileFrame::choosePixelFormat(DoqHeader& header) {
  int bits = 0;
  DoqHeader::ImageBand bands = DoqHeader::NoBand;
  if (!header.getBitsPerPixel(bits) || !header.getImageBands(bands) ||
      !header.getBandOrder(bandOrder_))
    return;
  if (bits == 8) format_.bitsPerPixel = DataModelAttributes::Bits8;
  if (bands == DoqHeader::BlackAndWhite) {
    format_.model = DataModelAttributes::TypeRgbGray;
    format_.bitsUsed = 8;
  } else if (bands == DoqHeader::RedGreenBlue) {
    // Some headers count the bits of a sample, some those of a pixel.
    format_.model = DataModelAttributes::TypeRgb;
    format_.bitsPerPixel = DataModelAttributes::Bits32;
    format_.bitsUsed = 32;
  }
}

bool DoqReadFileFrame::hasPossibleSize() const {
  std::int64_t const rows = format_.rows, columns = format_.columns;
  int const pixelBytes = format_.model == DataModelAttributes::TypeRgb ? 4 : 1;
  if (rows < 1 || columns < 1 || columns * pixelBytes > INT_MAX) return false;
  // A file that is cut off keeps its frame. But callers take memory by the size, so one
  // far beyond any quadrangle's counts only when the file is as large.
  constexpr std::int64_t longestTrustedSide = 100'000;
  return std::max(rows, columns) <= longestTrustedSide ||
         rows * columns <= stream_->size();
}

int DoqReadFileFrame::index() const { return index_; }

Orvi::RowIteratorInterface* DoqReadFileFrame::getRowIterator() {
  if (format_.model == DataModelAttributes::TypeRgbGray &&
      format_.bitsPerPixel == DataModelAttributes::Bits8)
    return new DoqRowIteratorGray(stream_, format_.rows, format_.columns, dataOffset_);
  if (format_.model == DataModelAttributes::TypeRgb && bandOrder_ == DoqHeader::ByPixel)
    return new DoqRowIteratorRgbPixelInterleaved(stream_, format_.rows, format_.columns,
                                                 dataOffset_);
  return nullptr;
}

Orvi::FormatCodecPropertySetIterator* DoqReadFileFrame::newPropertySetIterator() {
  return withSideFiles(std::unique_ptr<CodecSupport::PropertyList>(
      DoqPropertySetIterator::createIterator(stream_)));
}
