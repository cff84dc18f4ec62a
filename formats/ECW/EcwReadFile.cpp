/*
 * Presents an ECW file as one frame and picks the row iterator that suits its pixel depth. The
 * frame's constructor opens a view just long enough to copy the size, bands and correlation. Each
 * row iterator then opens a view of its own from the stored file.
 */
#include "formats/ECW/EcwReadFile.h"

#include "formats/ECW/EcwRowIterator.h"
#include "formats/ECW/EcwView.h"

EcwReadFile::EcwReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {}

Orvi::ReadImageFileFrameInterface* EcwReadFile::getFrame(int) {
  return withSideFiles(std::make_unique<EcwReadFileFrame>(file_));
}

EcwReadFileFrame::EcwReadFileFrame(Orvi::FileSpecifier const& file) : file_(file) {
  auto const view = EcwView::open(file);
  if (!view) return;
  EcwFileInfo const& info = view->info();
  if (!info.hasKnownBands())
    CodecSupport::fail("Unsupported data model",
                       Orvi::FormatCodecException::UnsupportedPixelFormat);
  // One byte a band, so 1, 3 or 4 bands become 8, 24 or 32 bits, which are the cases that
  // getRowIterator tells apart.
  setFormat(info.size, 8 * info.bands);
  correlation_.emplace(info);
  keptOpen_ = CodecSupport::openFile(file);
}

Orvi::RowIteratorInterface* EcwReadFileFrame::getRowIterator() {
  switch (format_.bitsUsed) {
    case 8:
      return new EcwRowIteratorUC_8_8(file_, format_.rows, format_.columns);
    case 24:
      return new EcwRowIteratorUC_24_32(file_, format_.rows, format_.columns);
    case 32:
      return new EcwRowIteratorUC_32_32(file_, format_.rows, format_.columns);
    default:
      return nullptr;
  }
}

Orvi::FormatCodecPropertySetIterator* EcwReadFileFrame::newPropertySetIterator() {
  // Without a correlation the constructor returned early.
  if (!correlation_) return nullptr;
  auto list = std::make_unique<EcwPropertySetIterator>();
  list->appendProperty(&*correlation_);
  return withSideFiles(std::move(list));
}

Orvi::FormatCodecPropertyInterface* EcwReadFileFrame::getProperty(
    Orvi::StringBuffer const&) {
  return nullptr;
}
