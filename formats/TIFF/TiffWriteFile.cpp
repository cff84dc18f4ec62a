#include "formats/TIFF/TiffWriteFile.h"

#include <tiffio.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <vector>

#include "core/model/DataModel.h"
#include "formats/TIFF/GeoTiffCorrelation.h"
#include "formats/TIFF/TiffComposers.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"
#include "formats/TIFF/TiffLocal.h"
#include "formats/TIFF/TiffPrepareRow.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffProperties.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

namespace {

constexpr int tallestSingleStrip = 480;
constexpr int defaultRowsPerStrip = 100;
/// JPEG strips hold whole blocks.
constexpr int defaultJpegRowsPerStrip = 104;
/// What a strip or a row of tiles may take; larger strips are written row by row.
constexpr std::uint64_t largestBuffer = 64 << 20;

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

TiffWriteFileFrame::~TiffWriteFileFrame() = default;

bool TiffWriteFileFrame::setDimensions(int rows, int columns) {
  height_ = rows;
  width_ = columns;
  return isPageOpen() &&
         TIFFSetField(output_->handle(), TIFFTAG_IMAGEWIDTH, columns) == 1 &&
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
  if (!isRgb()) return 1;
  return hasAlpha_ || bitsUsed_ == 32 ? 4 : 3;
}

int TiffWriteFileFrame::sampleFormat() const {
  if (model_ == DataModelAttributes::TypeRgbGray32f ||
      dataType_ == DataModelAttributes::DataFloat)
    return SAMPLEFORMAT_IEEEFP;
  return Orvi::DataModel::isSigned(dataType_) ? SAMPLEFORMAT_INT : SAMPLEFORMAT_UINT;
}

bool TiffWriteFileFrame::isLzwAllowed() const {
  return codec_.patentedEncodingEnabled() == 2;
}

bool TiffWriteFileFrame::isJpeg() const {
  std::uint16_t compression = COMPRESSION_NONE;
  TIFFGetField(output_->handle(), TIFFTAG_COMPRESSION, &compression);
  return compression == COMPRESSION_JPEG;
}

int TiffWriteFileFrame::greatestBits() const {
  return bitsPerPixel_ == 16 ? std::clamp(bitsUsed_, 8, 16) : bitsPerSample();
}

void TiffWriteFileFrame::setParameters() {
  if (areParametersSet_ || !isPageOpen()) return;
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
  if (samplesPerPixel() == 4) TiffTransparency().write(file);
  if (sampleFormat() != SAMPLEFORMAT_UINT)
    TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, sampleFormat());
  if (photometric == PHOTOMETRIC_MINISBLACK) setRange();
}

void TiffWriteFileFrame::setRange() {
  if (bitsUsed_ == bitsPerPixel_ || bitsPerSample() != bitsPerPixel_ ||
      model_ == DataModelAttributes::TypeRgbGray)
    return;
  tiff* const file = output_->handle();
  double const greatest = std::ldexp(1.0, bitsUsed_) - 1;
  // Readers take the bits used from these.
  if (model_ == DataModelAttributes::TypeData || bitsPerPixel_ == 16) {
    TIFFSetField(file, TIFFTAG_MINSAMPLEVALUE, 0);
    TIFFSetField(file, TIFFTAG_MAXSAMPLEVALUE,
                 static_cast<int>(std::min(greatest, 65535.0)));
  }
  TIFFSetField(file, TIFFTAG_SMINSAMPLEVALUE, 0.0);
  TIFFSetField(file, TIFFTAG_SMAXSAMPLEVALUE, greatest);
}

bool TiffWriteFileFrame::setPaletteEntries(unsigned char* entries) {
  setParameters();
  if (model_ != DataModelAttributes::TypeRgbPalette) return true;
  palette_.assign(entries, entries + 3 * std::clamp(numPaletteEntries_, 0, 256));
  return setColorMap();
}

bool TiffWriteFileFrame::setColorMap() {
  if (!isPageOpen()) return false;
  // An entry for every value that a pixel can have.
  std::array<std::array<std::uint16_t, 256>, 3> map{};
  for (std::size_t i = 0; i < palette_.size(); ++i)
    map[i % 3][i / 3] = static_cast<std::uint16_t>(palette_[i] << 8);
  return TIFFSetField(output_->handle(), TIFFTAG_COLORMAP, map[0].data(), map[1].data(),
                      map[2].data()) == 1;
}

Orvi::FormatCodecPropertySetIterator* TiffWriteFileFrame::newPropertySetIterator() {
  if (!isPageOpen()) return new TiffFormatCodecPropertySetIterator;
  setParameters();
  tiff* const file = output_->handle();
  std::unique_ptr<TiffFormatCodecPropertySetIterator> list(
      createTiffIterator(file, isLzwAllowed(), true));
  if (organization_)
    for (int i = 0; !list->endOfList(); ++i, list->step())
      if (dynamic_cast<TiffDataOrganization*>(list->openProperty()))
        list->setProperty(i, organization_.get());
  list->start();
  std::unique_ptr<Orvi::FormatCodecGeoCorrelation> const place(
      TiffLocal::createGeoTiffProperty(file, codec_, true));
  if (place && place->isValid()) list->appendProperty(place.get());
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
  if (!property || !isPageOpen()) return false;
  setParameters();
  if (auto const* correlation =
          dynamic_cast<Orvi::FormatCodecCorrelation const*>(property);
      correlation && correlation->isValid())
    return setCorrelation(*correlation);
  if (auto const* tags = dynamic_cast<TiffProperty const*>(property)) {
    setTags(*tags);
    return true;
  }
  // Another sample format than that of the rows would make them unreadable.
  if (dynamic_cast<TiffSampleFormatProperty const*>(property)) return true;
  auto const* const noData = dynamic_cast<TiffVoidDataProperty const*>(property);
  return noData && noData->write(output_->handle());
}

bool TiffWriteFileFrame::setCorrelation(Orvi::FormatCodecCorrelation const& correlation) {
  using Correlation = Orvi::FormatCodecCorrelation;
  if (auto const* place = dynamic_cast<GeoTiffCorrelation const*>(&correlation)) {
    Correlation::Units units = Correlation::NoUnits;
    place->getResolutionUnits(units);
    for (auto const writable :
         {Correlation::NoUnits, Correlation::Metres, Correlation::Feet,
          Correlation::SurveyFeet, Correlation::Degrees})
      if (units == writable) return place->write(output_->handle());
    return false;
  }
  auto const sideFile = CodecSupport::correlationToWrite(&correlation, sideFiles_.get());
  if (!sideFile) return false;
  correlations_->appendProperty(sideFile.get());
  return true;
}

void TiffWriteFileFrame::setTags(TiffProperty const& property) {
  tiff* const file = output_->handle();
  if (auto const* organization = dynamic_cast<TiffDataOrganization const*>(&property)) {
    organization_ = std::make_unique<TiffDataOrganization>(*organization);
    return;
  }
  if (auto const* transparency = dynamic_cast<TiffTransparency const*>(&property)) {
    if (!isRgb() ||
        transparency->getTransparencyModel() != TiffTransparency::AlphaChannel)
      return;
    hasAlpha_ = true;
  }
  if (auto const* compression = dynamic_cast<TiffCompression const*>(&property)) {
    std::uint16_t photometric = 0;
    TIFFGetField(file, TIFFTAG_PHOTOMETRIC, &photometric);
    auto const type = compression->getCompressionType(compression->getSelectedIndex());
    TiffCompression offered(isRgb() ? 24 : bitsPerSample(), photometric,
                            static_cast<std::uint16_t>(samplesPerPixel()),
                            TiffCompressionType::None, true, isLzwAllowed());
    if (offered.selectCompression(type)) offered.write(file);
    return;
  }
  if (dynamic_cast<TiffPhotometricInterpretation const*>(&property) &&
      (isRgb() || model_ == DataModelAttributes::TypeRgbPalette))
    return;
  if (dynamic_cast<TiffFillOrder const*>(&property) && bitsPerSample() != 1) return;
  if (auto const* range = dynamic_cast<TiffSampleRange const*>(&property)) {
    // That of a source with other pixels would have readers take ours for darker or
    // lighter ones.
    std::uint16_t least = 0, greatest = 0;
    range->getRange(least, greatest);
    int const bits = std::max(8, static_cast<int>(std::bit_width(greatest - 1u)));
    int const own = std::max(8, greatestBits());
    if (bitsPerPixel_ == 16 ? bits != own : bits > own) return;
  }
  property.write(file);
}

void TiffWriteFileFrame::resetProperties() {
  if (!isPageOpen()) return;
  page_ = output_->beginPage();
  areParametersSet_ = hasAlpha_ = false;
  organization_.reset();
  correlations_.emplace();
  setDimensions(height_, width_);
  setParameters();
  if (!palette_.empty()) setColorMap();
}

bool TiffWriteFileFrame::requiredPropertiesSet() const { return true; }

bool TiffWriteFileFrame::isPageOf(TiffOutput const& output) const {
  return output_.get() == &output && isPageOpen();
}

void TiffWriteFileFrame::setLayout() {
  tiff* const file = output_->handle();
  if (organization_) organization_->write(file);
  if (organization_ && organization_->getOrganization() == TiffDataOrganization::Tiles &&
      (TIFFTileSize64(file) == 0 || TIFFTileSize64(file) > largestBuffer)) {
    int const edge = isRgb() ? 128 : 256;
    TIFFSetField(file, TIFFTAG_TILEWIDTH, edge);
    TIFFSetField(file, TIFFTAG_TILELENGTH, edge);
  }
  std::uint32_t rowsPerStrip = 0;
  if (TIFFGetField(file, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip) == 1) return;
  TIFFSetField(file, TIFFTAG_ROWSPERSTRIP,
               height_ <= tallestSingleStrip ? height_
               : isJpeg()                    ? defaultJpegRowsPerStrip
                                             : defaultRowsPerStrip);
}

std::vector<std::unique_ptr<TiffPrepareRow>> TiffWriteFileFrame::preparations() const {
  std::vector<std::unique_ptr<TiffPrepareRow>> steps;
  std::uint16_t photometric = 0;
  TIFFGetField(output_->handle(), TIFFTAG_PHOTOMETRIC, &photometric);
  // Rows come black on white when they have one bit, else from black to white. Readers
  // turn these samples round when the file says so, and no others.
  bool const isInverted = model_ == DataModelAttributes::TypeBitonal
                              ? photometric == PHOTOMETRIC_MINISBLACK
                              : photometric == PHOTOMETRIC_MINISWHITE;
  if (isInverted && bitsPerPixel_ <= 16 && sampleFormat() == SAMPLEFORMAT_UINT)
    steps.push_back(
        std::make_unique<TiffInvertRow>(width_, bitsPerPixel_, greatestBits()));
  if (samplesPerPixel() == 3)
    steps.push_back(std::make_unique<TiffCompress32to24>(width_));
  if (bitsPerPixel_ == 8 && bitsPerSample() == 4)
    steps.push_back(std::make_unique<TiffCompress8to4>(width_));
  if (bitsPerPixel_ == 8 && bitsPerSample() == 2)
    steps.push_back(std::make_unique<TiffCompress8to2>(width_));
  return steps;
}

bool TiffWriteFileFrame::writeRows(Orvi::RowIteratorInterface& rows) {
  std::int64_t const deliveredBytes = (std::int64_t{bitsPerPixel_} * width_ + 7) / 8;
  if (rows.numColumns() != width_ || rows.numRows() != height_ ||
      rows.rowBytes() < deliveredBytes)
    return false;
  setParameters();
  setLayout();

  tiff* const file = output_->handle();
  auto const steps = preparations();
  auto const rowBytes = static_cast<std::size_t>(TIFFScanlineSize64(file));
  if (TIFFIsTiled(file)) {
    std::uint32_t tileLength = 0;
    TIFFGetField(file, TIFFTAG_TILELENGTH, &tileLength);
    // JPEG mixes the pixels at the edge with those beyond it.
    int const repeatedBytes = isJpeg() ? samplesPerPixel() : 0;
    return writeRowsTo(TiffTileComposer(file, rowBytes, TIFFTileRowSize64(file),
                                        static_cast<int>(tileLength), repeatedBytes),
                       rows, steps);
  }
  std::uint32_t rowsPerStrip = 0;
  TIFFGetField(file, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip);
  int const stripRows = static_cast<int>(std::min<std::uint32_t>(rowsPerStrip, height_));
  if (rowBytes * stripRows > largestBuffer)
    return writeRowsTo(TiffScanlineComposer(file), rows, steps);
  return writeRowsTo(TiffStripComposer(file, rowBytes, stripRows), rows, steps);
}

void TiffWriteFileFrame::writeSideFiles() {
  CodecSupport::writeSideFiles(&*correlations_, height_, width_, bitsUsed_);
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
