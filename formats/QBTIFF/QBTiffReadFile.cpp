/*
 * Presents each band of an RGB directory in a TIFF file as a gray frame of its own. The
 * constructor walks the directories once and fills a table with their offsets and band counts.
 * `getFrame` uses that table to turn a frame number into a directory and a sample, then gives the
 * new frame its own handle, opened at that directory. The frame changes its copy of the layout to
 * describe one gray band, and its format and rows follow from that copy.
 */
#include "formats/QBTIFF/QBTiffReadFile.h"

#include <tiffio.h>

#include <utility>

#include "formats/QBTIFF/QBTiffFormatCodec.h"
#include "formats/QBTIFF/QBTiffProperties.h"
#include "formats/TIFF/GeoTIFFUtils.h"
#include "formats/TIFF/TiffRowIterator.h"

using Orvi::DataModelAttributes;

QBTiffReadFile::QBTiffReadFile(QBTiffFormatCodec const& codec,
                               Orvi::FileSpecifier const& file,
                               Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), opened_(CodecSupport::openFile(file)) {
  auto frames = std::make_shared<TiffFrameTable>();
  if (auto const handle = TiffHandle::open(opened_, file.path().c_str())) {
    do {
      // The walk ends at the first directory that can't be read, isn't suitable or isn't accepted
      // by the table, so suitable ones behind it are no frames. Two directories of 4 and 3 samples
      // make 7 frames.
      auto const layout = readTiffLayout(handle->get());
      if (!layout || !isReadableDirectory(*layout) ||
          !frames->add(TIFFCurrentDirOffset(handle->get()), layout->samplesPerPixel))
        break;
    } while (TIFFReadDirectory(handle->get()));
  }
  // Set even when the file didn't open: the table is then empty, and `numFrames` has something to
  // ask.
  frames_ = std::move(frames);
}

// Both the constructor and `getFrame` ask this, so a directory that was counted is held to the
// same rules when it is opened again.
bool QBTiffReadFile::isReadableDirectory(TiffLayout const& layout) {
  return layout.compression == TiffLayout::NoCompression &&
         (layout.bitsPerSample == 8 || layout.bitsPerSample == 16) &&
         layout.sampleFormat == TiffLayout::Unsigned && layout.samplesPerPixel >= 3 &&
         layout.photometric == TiffLayout::Rgb && !layout.isTiled && layout.hasBandList &&
         layout.hasCountableRows();
}

int QBTiffReadFile::numFrames() const { return frames_->numFrames(); }

Orvi::ReadImageFileFrameInterface* QBTiffReadFile::getFrame(int index) {
  if (index < 0 || index >= numFrames()) return nullptr;
  // The table is asked only for an index within its range.
  TiffFrameTable::Place const place = frames_->placeOf(index);
  auto handle = TiffHandle::open(opened_, file_.path().c_str(), place.directoryOffset);
  if (!handle) return nullptr;
  // The handle is new, so the layout is read and tested again, and a directory that no longer
  // passes gives no frame.
  auto const layout = readTiffLayout(handle->get());
  if (!layout || !isReadableDirectory(*layout)) return nullptr;
  return withSideFiles(std::make_unique<QBTiffReadFileFrame>(
      file_, std::move(handle), *layout, place.directory, place.sample));
}

QBTiffReadFileFrame::QBTiffReadFileFrame(Orvi::FileSpecifier const& file,
                                         std::unique_ptr<TiffHandle> handle,
                                         TiffLayout const& layout, int directory,
                                         int band)
    : file_(file),
      handle_(std::move(handle)),
      layout_(layout),
      directory_(directory),
      band_(band) {
  // `layout_` is a copy of what the file says and is changed here to describe one band. All of its
  // fields must be set before `frameFormat` derives the format from them.
  bool const isWide = layout_.bitsPerSample == 16;
  layout_.photometric = TiffLayout::BlackIsZero;
  layout_.model =
      isWide ? DataModelAttributes::TypeRgbGray16i : DataModelAttributes::TypeRgbGray;
  layout_.bits = isWide ? DataModelAttributes::Bits16 : DataModelAttributes::Bits8;
  layout_.dataType = DataModelAttributes::DataUnsigned;
  // 11 bits hold values from 0 to 2047. The number is fixed here and not read from the file.
  layout_.bitsUsed = isWide ? 11 : 8;  // what the sensors of satellites give
  format_ = layout_.frameFormat();
  GeoTIFFUtils::orient(handle_->get(), format_);
}

bool QBTiffReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  return method == SequentialRows || method == SubRegionRows;
}

// Bands of one directory share this number, so it isn't the index that was given to `getFrame`.
int QBTiffReadFileFrame::index() const { return directory_; }

Orvi::RowIteratorInterface* QBTiffReadFileFrame::getRowIterator() {
  return TiffRowIterator::create(*handle_, layout_, band_).release();
}

Orvi::FormatCodecPropertySetIterator* QBTiffReadFileFrame::newPropertySetIterator() {
  std::unique_ptr<QBTiffFormatCodecPropertySetIterator> list(
      createTiffIterator(handle_->get(), file_));
  // libtiff tells whether the file's byte order is the opposite of the machine's, not which of the
  // two orders it is.
  Orvi::StringBuffer const byteOrder =
      CodecSupport::codecText(TIFFIsByteSwapped(handle_->get()) ? 23173 : 23174);
  QBTiffText const order(TiffText(TiffFormatCodec::ByteOrderId, &byteOrder), 23171);
  list->appendProperty(&order);
  std::unique_ptr<Orvi::FormatCodecGeoCorrelation> const place(
      QBTiffLocal::createGeoTiffProperty(handle_->get(), false));
  if (place->isValid()) list->appendProperty(place.get());
  return withSideFiles(std::move(list));
}

Orvi::FormatCodecPropertyInterface* QBTiffReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  // Private tags are read from the directory on which the handle stands; other names go to the
  // base class.
  if (QBTiffPrivateTagHandler::isPrivateTag(name))
    return QBTiffPrivateTagHandler::getTag(handle_->get(), name);
  return ReadFrameBase::getProperty(name);
}
