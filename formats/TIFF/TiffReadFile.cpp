#include "formats/TIFF/TiffReadFile.h"

#include <tiffio.h>

#include <algorithm>

#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffRowIterator.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

TiffReadFile::TiffReadFile(TiffFormatCodec const& codec, Orvi::FileSpecifier const& file,
                           CodecSupport::SideFiles sideFiles)
    : codec_(codec), file_(file), sideFiles_(std::move(sideFiles)) {
  if (auto const handle = TiffHandle::open(file)) listFrames(handle->get());
}

TiffReadFile::TiffReadFile(TiffFormatCodec const& codec,
                           Orvi::DataStreamInterface* stream)
    : codec_(codec), stream_(dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream)) {
  if (!stream_)
    throw new Orvi::ORVIException(
        Orvi::AsciiStringBuffer("Non-seekable streaming interface used"));
  if (auto const handle = TiffHandle::open(*stream_)) listFrames(handle->get());
}

void TiffReadFile::listFrames(tiff* handle) {
  do {
    auto const layout = readTiffLayout(handle);
    int const frames = layout ? numFramesOf(*layout, codec_.isLzwReadable()) : 0;
    if (frames < 1) continue;
    directories_.push_back({TIFFCurrentDirOffset(handle), numFrames_});
    numFrames_ += frames;
  } while (TIFFReadDirectory(handle));
}

int TiffReadFile::numFramesOf(TiffLayout const& layout, bool) {
  return layout.model == DataModelAttributes::TypeData ? 0 : 1;
}

Orvi::ImageFormatCodec const* TiffReadFile::formatCodec() const { return &codec_; }
Orvi::FileSpecifier const& TiffReadFile::fileName() const { return file_; }
int TiffReadFile::numFilesInClosureSet() const { return 1; }
Orvi::FileSpecifier TiffReadFile::getClosureSetMember(int) const { return file_; }
int TiffReadFile::numFrames() const { return numFrames_; }

Orvi::ReadImageFileFrameInterface* TiffReadFile::getFrame(int index) {
  if (index < 0 || index >= numFrames_) return nullptr;
  auto const directory =
      std::ranges::upper_bound(directories_, index, {}, &Directory::firstFrame) - 1;
  auto handle = stream_ ? TiffHandle::open(*stream_) : TiffHandle::open(file_);
  if (handle && TIFFCurrentDirOffset(handle->get()) != directory->offset &&
      !TIFFSetSubDirectory(handle->get(), directory->offset))
    handle.reset();
  return new TiffReadFileFrame(codec_, std::move(handle), index,
                               index - directory->firstFrame,
                               CodecSupport::copyOf(sideFiles_.get()));
}

TiffReadFileFrame::TiffReadFileFrame(TiffFormatCodec const& codec,
                                     std::unique_ptr<TiffHandle> handle, int index,
                                     int sample, CodecSupport::SideFiles sideFiles)
    : codec_(codec),
      handle_(std::move(handle)),
      index_(index),
      sample_(sample),
      sideFiles_(std::move(sideFiles)) {
  auto const layout = handle_ ? readTiffLayout(handle_->get()) : std::nullopt;
  if (!layout)
    throw new Orvi::ORVIException(
        Orvi::AsciiStringBuffer("Invalid TIFF file tag parameter"));
  layout_ = *layout;
  CodecSupport::readSideFiles(sideFiles_.get(), static_cast<int>(layout_.rows),
                              static_cast<int>(layout_.columns));
}

bool TiffReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  return method == SequentialRows;
}

int TiffReadFileFrame::index() const { return index_; }

void TiffReadFileFrame::dimensions(int& rows, int& columns) const {
  rows = static_cast<int>(layout_.rows);
  columns = static_cast<int>(layout_.columns);
}

DataModelAttributes::DataModelType TiffReadFileFrame::dataModel() const {
  return layout_.model;
}
DataModelAttributes::BitsPerPixel TiffReadFileFrame::bitsPerPixel() const {
  return layout_.bits;
}
int TiffReadFileFrame::bitsUsedPerPixel() const { return layout_.bitsUsed; }
DataModelAttributes::DataType TiffReadFileFrame::dataType() const {
  return layout_.dataType;
}
DataModelAttributes::BitFields TiffReadFileFrame::bitFields() const {
  return DataModelAttributes::FieldsNone;
}

Orvi::Orientation TiffReadFileFrame::dataOrientation() {
  return layout_.tagOrientation();
}

int TiffReadFileFrame::numPaletteEntries() {
  return static_cast<int>(layout_.palette.size() / 3);
}

void TiffReadFileFrame::getPaletteEntries(int count, unsigned char* entries) {
  std::size_t const wanted = static_cast<std::size_t>(std::max(count, 0)) * 3;
  std::copy_n(layout_.palette.begin(), std::min(wanted, layout_.palette.size()), entries);
}

Orvi::RowIteratorInterface* TiffReadFileFrame::getRowIterator() {
  return new TiffRowIterator(*handle_, layout_);
}

bool TiffReadFileFrame::canProvideTileSize(int, int*) const { return layout_.isTiled; }

Orvi::FormatCodecPropertySetIterator* TiffReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<Orvi::FormatCodecPropertySetIterator>();
  CodecSupport::appendValidCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* TiffReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  std::unique_ptr<CodecSupport::PropertyList> const list(newPropertySetIterator());
  return CodecSupport::firstProperty(*list, identifier).release();
}

FormatCodecPropertyInterface* TiffReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  std::unique_ptr<CodecSupport::PropertyList> const list(newPropertySetIterator());
  return CodecSupport::firstProperty(*list, name).release();
}

int TiffReadFileFrame::getTileSize(int) {
  return layout_.tileWidth == layout_.tileLength ? static_cast<int>(layout_.tileLength)
                                                 : 0;
}

bool TiffReadFileFrame::getTileData(unsigned int, unsigned int, unsigned char*) {
  return false;
}

Orvi::FormatCodecCorrelation* TiffReadFileFrame::getIstCorrelation() { return nullptr; }
