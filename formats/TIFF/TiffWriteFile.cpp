#include "formats/TIFF/TiffWriteFile.h"

#include <tiffio.h>

#include <algorithm>
#include <array>
#include <limits>
#include <vector>

#include "core/model/DataModel.h"
#include "formats/TIFF/TiffComposers.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffPrepareRow.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

namespace {

constexpr int tallestSingleStrip = 480;
constexpr int defaultRowsPerStrip = 100;
constexpr int jpegBlock = 8;
/// What a strip or a row of tiles may take; larger strips are written row by row.
constexpr std::int64_t largestBuffer = 64 << 20;

/// Passes all rows on. `Composer` is one of TiffComposers.h.
template <typename Composer>
bool writeRowsTo(Composer composer, Orvi::RowIteratorInterface& rows,
                 std::vector<std::unique_ptr<TiffPrepareRow>> const& preparations) {
  return CodecSupport::forEachRow(rows,
                                  [&](std::span<std::uint8_t> pixels, int) {
                                    for (auto const& preparation : preparations)
                                      preparation->prepareRow(pixels.data());
                                    return composer.appendRow(pixels.data());
                                  }) &&
         composer.finish();
}

}  // namespace

TiffWriteFileFrame::TiffWriteFileFrame(TiffFormatCodec const& codec,
                                       std::shared_ptr<TiffOutput> output, int page,
                                       CodecSupport::SideFiles sideFiles)
    : codec_(codec),
      output_(std::move(output)),
      page_(page),
      sideFiles_(std::move(sideFiles)) {}

bool TiffWriteFileFrame::setDimensions(int rows, int columns) {
  height_ = rows;
  width_ = columns;
  if (!output_->isAt(page_)) return false;
  return TIFFSetField(output_->handle(), TIFFTAG_IMAGEWIDTH, columns) == 1 &&
         TIFFSetField(output_->handle(), TIFFTAG_IMAGELENGTH, rows) == 1;
}

bool TiffWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  model_ = type;
  return true;
}

bool TiffWriteFileFrame::setBitsPerPixel(int bits) {
  bitsPerPixel_ = bits;
  return true;
}

bool TiffWriteFileFrame::setBitsUsedPerPixel(int bits) {
  bitsUsed_ = bits;
  return true;
}

bool TiffWriteFileFrame::setNumPaletteEntries(int count) {
  numPaletteEntries_ = count;
  return true;
}

bool TiffWriteFileFrame::setDataType(DataModelAttributes::DataType type) {
  dataType_ = type;
  return true;
}

int TiffWriteFileFrame::bitsPerSample() const {
  if (isRgb()) return 8;
  bool const isPacked = bitsPerPixel_ == 8 && (bitsUsed_ == 2 || bitsUsed_ == 4) &&
                        model_ != DataModelAttributes::TypeRgbPalette;
  return isPacked ? bitsUsed_ : bitsPerPixel_;
}

int TiffWriteFileFrame::samplesPerPixel() const {
  return !isRgb() ? 1 : bitsUsed_ == 32 ? 4 : 3;
}

int TiffWriteFileFrame::sampleFormat() const {
  if (model_ == DataModelAttributes::TypeRgbGray32f ||
      dataType_ == DataModelAttributes::DataFloat)
    return SAMPLEFORMAT_IEEEFP;
  return Orvi::DataModel::isSigned(dataType_) ? SAMPLEFORMAT_INT : SAMPLEFORMAT_UINT;
}

void TiffWriteFileFrame::setParameters() {
  if (areParametersSet_ || !output_->isAt(page_)) return;
  areParametersSet_ = true;
  tiff* const file = output_->handle();
  TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);

  int photometric = PHOTOMETRIC_MINISBLACK;
  if (isRgb()) photometric = PHOTOMETRIC_RGB;
  if (model_ == DataModelAttributes::TypeRgbPalette) photometric = PHOTOMETRIC_PALETTE;
  if (model_ == DataModelAttributes::TypeBitonal) photometric = PHOTOMETRIC_MINISWHITE;
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC, photometric);
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, bitsPerSample());
  TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, samplesPerPixel());
  if (sampleFormat() != SAMPLEFORMAT_UINT)
    TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, sampleFormat());
  if (samplesPerPixel() == 4) {
    std::uint16_t const kind = EXTRASAMPLE_UNASSALPHA;
    TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, &kind);
  }
}

bool TiffWriteFileFrame::setPaletteEntries(unsigned char* entries) {
  setParameters();
  if (model_ != DataModelAttributes::TypeRgbPalette || !output_->isAt(page_)) return true;
  // The map has an entry for every value that a pixel can have.
  std::array<std::array<std::uint16_t, 256>, 3> map{};
  for (int i = 0; i < std::min(numPaletteEntries_, 256); ++i)
    for (int color = 0; color < 3; ++color)
      map[color][i] = static_cast<std::uint16_t>(entries[3 * i + color] << 8);
  return TIFFSetField(output_->handle(), TIFFTAG_COLORMAP, map[0].data(), map[1].data(),
                      map[2].data()) == 1;
}

Orvi::FormatCodecPropertySetIterator* TiffWriteFileFrame::newPropertySetIterator() {
  setParameters();
  auto list = std::make_unique<Orvi::FormatCodecPropertySetIterator>();
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* TiffWriteFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  std::unique_ptr<CodecSupport::PropertyList> const list(newPropertySetIterator());
  return CodecSupport::firstProperty(*list, identifier).release();
}

FormatCodecPropertyInterface* TiffWriteFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  std::unique_ptr<CodecSupport::PropertyList> const list(newPropertySetIterator());
  return CodecSupport::firstProperty(*list, name).release();
}

bool TiffWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  if (!property) return false;
  setParameters();
  auto const correlation = CodecSupport::correlationToWrite(property, sideFiles_.get());
  if (!correlation) return false;
  correlations_.appendProperty(correlation.get());
  return true;
}

void TiffWriteFileFrame::resetProperties() {}

bool TiffWriteFileFrame::requiredPropertiesSet() const { return true; }

bool TiffWriteFileFrame::isPageOf(TiffOutput const& output) const {
  return output_.get() == &output && output.isAt(page_);
}

void TiffWriteFileFrame::setLayout() {
  tiff* const file = output_->handle();
  std::uint32_t rowsPerStrip = 0;
  if (TIFFGetField(file, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip) == 1) return;
  TIFFSetField(file, TIFFTAG_ROWSPERSTRIP,
               height_ <= tallestSingleStrip ? height_ : defaultRowsPerStrip);
}

bool TiffWriteFileFrame::writeRows(Orvi::RowIteratorInterface& rows) {
  std::int64_t const deliveredBytes = (std::int64_t{bitsPerPixel_} * width_ + 7) / 8;
  if (rows.numColumns() != width_ || rows.numRows() != height_ ||
      rows.rowBytes() < deliveredBytes)
    return false;
  setParameters();
  setLayout();

  std::vector<std::unique_ptr<TiffPrepareRow>> preparations;
  if (samplesPerPixel() == 3)
    preparations.push_back(std::make_unique<TiffCompress32to24>(width_));
  if (bitsPerSample() == 4)
    preparations.push_back(std::make_unique<TiffCompress8to4>(width_));
  if (bitsPerSample() == 2)
    preparations.push_back(std::make_unique<TiffCompress8to2>(width_));

  tiff* const file = output_->handle();
  auto const rowBytes = static_cast<std::size_t>(TIFFScanlineSize64(file));
  std::uint32_t rowsPerStrip = 0;
  TIFFGetFieldDefaulted(file, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip);
  int const stripRows = static_cast<int>(std::min<std::uint32_t>(rowsPerStrip, height_));
  if (static_cast<std::int64_t>(rowBytes) * stripRows > largestBuffer)
    return writeRowsTo(TiffScanlineComposer(file), rows, preparations);
  return writeRowsTo(TiffStripComposer(file, rowBytes, stripRows), rows, preparations);
}

void TiffWriteFileFrame::writeSideFiles() {
  CodecSupport::writeSideFiles(&correlations_, height_, width_, bitsUsed_);
}

TiffWriteFile::TiffWriteFile(TiffFormatCodec const& codec) : codec_(codec) {}

Orvi::WriteImageFileFrameInterface* TiffWriteFile::newWriteImageFileFrameInterface() {
  int const page = output_ ? output_->beginPage() : 0;
  if (page == 0) return nullptr;
  return new TiffWriteFileFrame(codec_, output_, page,
                                CodecSupport::newSideFiles(codec_, file_));
}

Orvi::ImageFormatCodec const* TiffWriteFile::formatCodec() const { return &codec_; }

bool TiffWriteFile::setFileName(Orvi::FileSpecifier const& file) {
  auto output = TiffOutput::create(file);
  if (!output) return false;
  file_ = file;
  output_ = std::move(output);
  framesWritten_ = 0;
  return true;
}

Orvi::FileSpecifier const& TiffWriteFile::fileName() const { return file_; }
int TiffWriteFile::numFilesInClosureSet() { return 1; }
Orvi::FileSpecifier TiffWriteFile::getClosureSetMember(int) { return file_; }

int TiffWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                       Orvi::RowIteratorInterface* rows) {
  auto* const page = dynamic_cast<TiffWriteFileFrame*>(frame);
  if (!page || !rows || !output_ || !page->isPageOf(*output_)) return framesWritten_;
  if (!page->writeRows(*rows) || !output_->completePage()) return framesWritten_;
  ++framesWritten_;
  page->writeSideFiles();
  return framesWritten_;
}
