/*
 * Writes images as pages of a TIFF file. TiffWriteFile opens the output and makes frames that
 * share it; a frame gathers the description of the pixels and begins its page once properties are
 * asked for or set, or rows are written. page_ is the page the frame stands on, and 0 makes
 * openPage begin another, with the kept properties and place written again. The pixel format
 * therefore comes first, then properties, then rows. writeImageFileFrame has the rows written, the
 * page finished and then kept, and counts only kept pages.
 */
#include "formats/TIFF/TiffWriteFile.h"

#include <tiffio.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "core/model/DataModel.h"
#include "formats/common/geo/PlaceToWrite.h"
#include "formats/common/geo/PlaceValues.h"
#include "formats/TIFF/GeoTiffCorrelation.h"
#include "formats/TIFF/TiffComposers.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"
#include "formats/TIFF/TiffLayout.h"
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
// JPEG stores width and height in 16 bits each.
constexpr int largestJpegSide = 65535;
// Offsets in a classic TIFF file have 32 bits.
constexpr std::uint64_t largestFile = 0xFFFFFFFF;
/// Bytes of a tile, and of a strip that is composed before it is written.
constexpr std::uint64_t largestUnit = 64 << 20;

bool isLzwAllowed(TiffFormatCodec const& codec) {
  return codec.patentedEncodingEnabled() == 2;
}

bool hasGeoTiffUnits(Orvi::FormatCodecCorrelation const& place) {
  using Correlation = Orvi::FormatCodecCorrelation;
  // A place that leaves this variable alone counts as one without units, which is accepted.
  Correlation::Units units = Correlation::NoUnits;
  place.getResolutionUnits(units);
  return units == Correlation::NoUnits || units == Correlation::Metres ||
         units == Correlation::Feet || units == Correlation::SurveyFeet ||
         units == Correlation::Degrees;
}

/// Passes all rows on. `Composer` is one of TiffComposers.h.
template <typename Composer>
bool writeRowsTo(Composer composer, Orvi::RowIteratorInterface& rows,
                 std::vector<std::unique_ptr<TiffPrepareRow>> const& preparations) {
  // The preparations change the row in place, one after the other, so their order matters. The
  // composer finishes only when every row went through.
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
                                       std::shared_ptr<TiffOutput> output,
                                       CodecSupport::SideFiles sideFiles)
    : WriteFrameBase(std::move(sideFiles)), codec_(codec), output_(std::move(output)) {}

TiffWriteFileFrame::~TiffWriteFileFrame() = default;

// What describes the pixels decides about most tags: the page is begun anew.

bool TiffWriteFileFrame::setDimensions(int rows, int columns) {
  page_ = 0;
  return WriteFrameBase::setDimensions(rows, columns);
}

bool TiffWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  page_ = 0;
  return WriteFrameBase::setDataModel(type);
}

// Any number is taken here. Whether it suits the model shows in isWritable, when the page is
// opened.
bool TiffWriteFileFrame::setBitsPerPixel(int bits) {
  page_ = 0;
  bitsPerPixel_ = bits;
  return true;
}

bool TiffWriteFileFrame::setBitsUsedPerPixel(int bits) {
  page_ = 0;
  return WriteFrameBase::setBitsUsedPerPixel(bits);
}

bool TiffWriteFileFrame::setPaletteEntries(unsigned char* entries) {
  page_ = 0;
  return WriteFrameBase::setPaletteEntries(entries);
}

bool TiffWriteFileFrame::setDataType(DataModelAttributes::DataType type) {
  page_ = 0;
  format_.dataType = type;
  return true;
}

bool TiffWriteFileFrame::isWritable() const {
  if (format_.rows < 1 || format_.columns < 1) return false;
  switch (format_.model) {
    case DataModelAttributes::TypeRgb:
    case DataModelAttributes::TypeRgbGray32f:
      return bitsPerPixel_ == 32;
    case DataModelAttributes::TypeRgbPalette:
      return bitsPerPixel_ == 8;
    case DataModelAttributes::TypeBitonal:
      return bitsPerPixel_ == 1;
    default:
      return bitsPerPixel_ == 8 || bitsPerPixel_ == 16 || bitsPerPixel_ == 32;
  }
}

// The width of a sample in the file, which can be less than in the rows: pixels of 8 bits that use
// only 4 are packed two to a byte. Palette indices keep their 8 bits.
int TiffWriteFileFrame::bitsPerSample() const {
  if (isModel(DataModelAttributes::TypeRgb)) return 8;
  bool const isPacked = bitsPerPixel_ == 8 && (bitsUsed() == 2 || bitsUsed() == 4) &&
                        !isModel(DataModelAttributes::TypeRgbPalette);
  return isPacked ? bitsUsed() : bitsPerPixel_;
}

// Colour rows have 32 bits per pixel, but the fourth byte is stored only when it is alpha: if all
// 32 bits are in use, or if a transparency property has set hasAlpha_.
int TiffWriteFileFrame::samplesPerPixel() const {
  if (!isModel(DataModelAttributes::TypeRgb)) return 1;
  return hasAlpha_ || bitsUsed() == 32 ? 4 : 3;
}

int TiffWriteFileFrame::sampleFormat() const {
  if (isModel(DataModelAttributes::TypeRgbGray32f) ||
      format_.dataType == DataModelAttributes::DataFloat)
    return SAMPLEFORMAT_IEEEFP;
  return Orvi::DataModel::isSigned(format_.dataType) ? SAMPLEFORMAT_INT
                                                     : SAMPLEFORMAT_UINT;
}

int TiffWriteFileFrame::greatestBits() const {
  return bitsPerPixel_ == 16 ? TiffLayout::grayBits(bitsUsed()) : bitsPerSample();
}

std::uint16_t TiffWriteFileFrame::compression() const {
  // Stays as it is when the file has no such tag, so a page without one counts as uncompressed.
  std::uint16_t tag = COMPRESSION_NONE;
  TIFFGetField(file_, TIFFTAG_COMPRESSION, &tag);
  return tag;
}

std::uint16_t TiffWriteFileFrame::photometric() const {
  std::uint16_t tag = 0;
  TIFFGetField(file_, TIFFTAG_PHOTOMETRIC, &tag);
  return tag;
}

bool TiffWriteFileFrame::openPage() {
  if (!isWritable()) return false;
  // While the output still stands on this frame's page, its tags are kept and nothing is written
  // twice.
  if (output_->isAt(page_)) return true;
  page_ = output_->beginPage();
  if (page_ == 0) return false;
  file_ = output_->handle();
  // Has to come before setPixelTags, which takes the number of samples from it. A transparency
  // among the kept properties sets it again below.
  hasAlpha_ = false;
  setPixelTags();
  // Properties follow the pixel tags because write reads some of those back, such as the
  // photometric interpretation when it builds a compression.
  for (auto const& property : properties_) write(*property);
  if (place_) place_->write(file_);
  return true;
}

void TiffWriteFileFrame::setPixelTags() {
  int photometric = PHOTOMETRIC_MINISBLACK;
  if (isModel(DataModelAttributes::TypeRgb)) photometric = PHOTOMETRIC_RGB;
  if (isModel(DataModelAttributes::TypeRgbPalette)) photometric = PHOTOMETRIC_PALETTE;
  if (isModel(DataModelAttributes::TypeBitonal)) photometric = PHOTOMETRIC_MINISWHITE;

  TIFFSetField(file_, TIFFTAG_IMAGEWIDTH, format_.columns);
  TIFFSetField(file_, TIFFTAG_IMAGELENGTH, format_.rows);
  TIFFSetField(file_, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  TIFFSetField(file_, TIFFTAG_PHOTOMETRIC, photometric);
  TIFFSetField(file_, TIFFTAG_BITSPERSAMPLE, bitsPerSample());
  TIFFSetField(file_, TIFFTAG_SAMPLESPERPIXEL, samplesPerPixel());
  if (samplesPerPixel() == 4) TiffTransparency().write(file_);
  if (sampleFormat() != SAMPLEFORMAT_UINT)
    TIFFSetField(file_, TIFFTAG_SAMPLEFORMAT, sampleFormat());
  if (photometric == PHOTOMETRIC_MINISBLACK) setRange();
  if (photometric == PHOTOMETRIC_PALETTE) setColorMap();
}

// Records the range only where the bits used are fewer than those stored. Pixels of 16 bits that
// use 12 get 0 to 4095. Samples that are packed to their used bits need no range, as their width
// tells it.
void TiffWriteFileFrame::setRange() {
  if (bitsUsed() == bitsPerPixel_ || bitsPerSample() != bitsPerPixel_ ||
      isModel(DataModelAttributes::TypeRgbGray))
    return;
  double const greatest = std::ldexp(1.0, bitsUsed()) - 1;
  // Readers take the bits used from these.
  if (isModel(DataModelAttributes::TypeData) || bitsPerPixel_ == 16) {
    TIFFSetField(file_, TIFFTAG_MINSAMPLEVALUE, 0);
    // This tag holds 16 bits. For 20 used bits it gets 65535, while SMAXSAMPLEVALUE below gets the
    // full 1048575.
    TIFFSetField(file_, TIFFTAG_MAXSAMPLEVALUE,
                 static_cast<int>(std::min(greatest, 65535.0)));
  }
  TIFFSetField(file_, TIFFTAG_SMINSAMPLEVALUE, 0.0);
  TIFFSetField(file_, TIFFTAG_SMAXSAMPLEVALUE, greatest);
}

void TiffWriteFileFrame::setColorMap() {
  // An entry for every value that a pixel can have.
  std::array<std::array<std::uint16_t, 256>, 3> map{};
  // The palette is a run of triples, so entry 7 is the second colour component of index 2.
  // Multiplying by 257 spreads 8 bits over 16: 255 becomes 65535. Indices beyond the palette stay
  // 0.
  for (std::size_t i = 0; i < format_.palette.size(); ++i)
    map[i % 3][i / 3] = static_cast<std::uint16_t>(format_.palette[i] * 257);
  TIFFSetField(file_, TIFFTAG_COLORMAP, map[0].data(), map[1].data(), map[2].data());
}

// The caller owns the list. It gets one even if no page can be opened, but then a default one that
// has nothing from a file.
Orvi::FormatCodecPropertySetIterator* TiffWriteFileFrame::newPropertySetIterator() {
  if (!openPage()) return new TiffFormatCodecPropertySetIterator;
  std::unique_ptr<TiffFormatCodecPropertySetIterator> list(
      createTiffIterator(file_, isLzwAllowed(codec_), true));
  // The organization isn't in the file before setLayout writes it, so the list made from the
  // file's tags is given the kept one instead. step moves the list along with i, and start takes
  // it back to the beginning.
  if (organization_) {
    for (int i = 0; i < list->numProperties(); ++i, list->step())
      if (dynamic_cast<TiffDataOrganization*>(list->openProperty()))
        list->setProperty(i, organization_.get());
    list->start();
  }
  std::unique_ptr<Orvi::FormatCodecGeoCorrelation> const place(
      TiffLocal::createGeoTiffProperty(file_, codec_, true));
  if (place && place->isValid()) list->appendProperty(place.get());
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

bool TiffWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  if (!property || !openPage()) return false;
  if (auto const* const place =
          dynamic_cast<Orvi::FormatCodecCorrelation const*>(property)) {
    auto const* const own = dynamic_cast<GeoTiffCorrelation const*>(place);
    // A place that was offered by the list and handed back unchanged says nothing new, so it is
    // accepted without being stored.
    if (own && own->isUntouched()) return true;
    // The side files of the usual names are the first page's.
    if (place->isValid() && output_->hasPages() &&
        CodecSupport::isOffered(*place, sideFiles_.get())) {
      // The copy has the plain base type, so the cast to FormatCodecGeoCorrelation in
      // belongsInside fails for it.
      Orvi::FormatCodecCorrelation plain;
      CodecSupport::copyPlace(*place, plain);
      return WriteFrameBase::setProperty(&plain);
    }
    return WriteFrameBase::setProperty(place);
  }
  // Only what could be written is kept, because openPage writes all kept properties again on the
  // next page without looking at the result.
  if (!write(*property)) return false;
  properties_.emplace_back(property->clone());
  return true;
}

// Once one place is in the tags, later ones go there too. Otherwise it takes a geographic place in
// units that hasGeoTiffUnits accepts, or a page after others whose place isn't a side file of the
// client's.
bool TiffWriteFileFrame::belongsInside(Orvi::FormatCodecCorrelation const& place) const {
  auto const* const geo = dynamic_cast<Orvi::FormatCodecGeoCorrelation const*>(&place);
  return place_ || (geo && hasGeoTiffUnits(*geo)) ||
         (output_->hasPages() &&
          !CodecSupport::isClientsSideFile(place, sideFiles_.get()));
}

bool TiffWriteFileFrame::storeInside(Orvi::FormatCodecCorrelation const& place) {
  // Kept beyond this page: openPage writes it again when the pixel format changes and a new page
  // begins.
  if (!place_) place_ = std::make_unique<GeoTiffCorrelation>(file_, true);
  place_->moveTo(place);
  return place_->write(file_);
}

void TiffWriteFileFrame::fillIn(Orvi::FormatCodecCorrelation& offered,
                                Orvi::FormatCodecCorrelation const& place) const {
  auto* const own = dynamic_cast<GeoTiffCorrelation*>(&offered);
  if (!own)
    WriteFrameBase::fillIn(offered, place_ ? *place_ : place);
  else if (!place_)
    own->moveTo(place);  // a blank one says metres, which the place doesn't
}

// True means that the property is accepted, not that a tag was written: writeTags passes over
// those that don't suit the pixels. A property of a kind that no branch knows gives false.
bool TiffWriteFileFrame::write(FormatCodecPropertyInterface const& property) {
  if (auto const* tags = dynamic_cast<TiffProperty const*>(&property)) {
    writeTags(*tags);
    return true;
  }
  // Colours of 32 bits have their alpha without being asked.
  if (auto const* const alpha =
          dynamic_cast<Orvi::FormatCodecTransparency const*>(&property))
    return isModel(DataModelAttributes::TypeRgb) && bitsUsed() == 32 &&
           alpha->getTransparencyModel() == TiffTransparency::AlphaChannel;
  // Another format than that of the rows would make them unreadable.
  if (dynamic_cast<TiffSampleFormatProperty const*>(&property)) return true;
  auto const* const noData =
      dynamic_cast<Orvi::FormatCodecVoidDataProperty const*>(&property);
  bool const isUnsigned = bitsPerPixel_ == 16 && sampleFormat() == SAMPLEFORMAT_UINT;
  return noData && TiffVoidDataProperty(*noData, isUnsigned).write(file_);
}

void TiffWriteFileFrame::writeTags(TiffProperty const& property) {
  bool const isRgb = isModel(DataModelAttributes::TypeRgb);
  if (auto const* organization = dynamic_cast<TiffDataOrganization const*>(&property)) {
    // Only kept here. setLayout writes it just before the rows, when the compression that the
    // strip size depends on is settled.
    organization_ = std::make_unique<TiffDataOrganization>(*organization);
    return;
  }
  if (auto const* compression = dynamic_cast<TiffCompression const*>(&property)) {
    // Built anew for the pixels of this page, so only the selected type is taken from the given
    // property. If it can't be selected for these pixels, the compression stays what it was.
    TiffCompression offered(isRgb ? 24 : bitsPerSample(), photometric(),
                            static_cast<std::uint16_t>(samplesPerPixel()),
                            TiffCompressionType::None, true, isLzwAllowed(codec_));
    if (offered.selectCompression(
            compression->getCompressionType(compression->getSelectedIndex())))
      offered.write(file_);
    return;
  }
  if (auto const* transparency = dynamic_cast<TiffTransparency const*>(&property)) {
    if (!isRgb || transparency->getTransparencyModel() != TiffTransparency::AlphaChannel)
      return;
    // From here on samplesPerPixel gives 4, and preparations no longer drops the fourth byte of
    // each pixel.
    hasAlpha_ = true;
  }
  if (auto const* range = dynamic_cast<TiffSampleRange const*>(&property)) {
    // That of a source with other pixels would have readers take ours for darker or
    // lighter ones.
    std::uint16_t least = 0, greatest = 0;
    range->getRange(least, greatest);
    // Subtracting 1 makes 4095 and 4096 both count as 12 bits. A greatest value of 0 wraps round
    // to 32 bits, too many for pixels of 8. Pixels of 16 bits need the exact number, others only
    // one that isn't larger than their own.
    int const bits = std::max(8, static_cast<int>(std::bit_width(greatest - 1u)));
    int const own = std::max(8, greatestBits());
    if (bitsPerPixel_ == 16 ? bits != own : bits > own) return;
  }
  // Colour and palette pixels keep the interpretation from setPixelTags; for gray and bitonal ones
  // a change is evened out by the inversion in preparations.
  if (dynamic_cast<TiffPhotometricInterpretation const*>(&property) &&
      (isRgb || isModel(DataModelAttributes::TypeRgbPalette)))
    return;
  if (dynamic_cast<TiffFillOrder const*>(&property) && bitsPerSample() != 1) return;
  property.write(file_);
}

// Unlike a change of the pixel format, which only begins another page, this also forgets what
// would be written on it again.
void TiffWriteFileFrame::resetProperties() {
  page_ = 0;
  properties_.clear();
  organization_.reset();
  place_.reset();
  correlations_ = std::make_unique<CodecSupport::PropertyList>();
}

// Decides between strips and tiles and fixes their size. It has to run after the properties, whose
// compression counts here, and before the composer is chosen in writeRows.
void TiffWriteFileFrame::setLayout() {
  if (organization_) organization_->write(file_);
  std::uint32_t rowsPerStrip = 0;
  // The call gives 1 only if the tag was set, so a strip size from the organization is respected.
  // Otherwise 480 rows still make one strip, while 481 are cut into strips of 100, or of 104 with
  // JPEG.
  if (TIFFGetField(file_, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip) != 1) {
    rowsPerStrip = format_.rows <= tallestSingleStrip  ? format_.rows
                   : compression() == COMPRESSION_JPEG ? defaultJpegRowsPerStrip
                                                       : defaultRowsPerStrip;
    TIFFSetField(file_, TIFFTAG_ROWSPERSTRIP, rowsPerStrip);
  }

  bool needsTileSize = false;
  if (organization_ && organization_->getOrganization() == TiffDataOrganization::Tiles) {
    // Tiles were asked for, but either no tile size reached the file or one tile would take more
    // than 64 MB.
    needsTileSize = !TIFFIsTiled(file_) || TIFFTileSize64(file_) > largestUnit;
  } else {
    // A JPEG strip is as wide as the image, so an image of 70000 columns has to be cut into tiles
    // even though strips were wanted.
    needsTileSize = compression() == COMPRESSION_JPEG &&
                    (format_.columns > largestJpegSide || rowsPerStrip > largestJpegSide);
  }
  if (!needsTileSize) return;
  // TIFF wants multiples of 16. Both sizes come to 65536 bytes at most for pixels of up to 8 bits
  // and for colours with alpha.
  int const edge = isModel(DataModelAttributes::TypeRgb) ? 128 : 256;
  // Setting the tile size is also what makes TIFFIsTiled true, by which writeRows picks the tile
  // composer.
  TIFFSetField(file_, TIFFTAG_TILEWIDTH, edge);
  TIFFSetField(file_, TIFFTAG_TILELENGTH, edge);
}

std::vector<std::unique_ptr<TiffPrepareRow>> TiffWriteFileFrame::preparations() const {
  std::vector<std::unique_ptr<TiffPrepareRow>> steps;
  // Rows come with white as 0 when they have one bit, else with black. Readers turn
  // unsigned samples of up to 16 bits round when the file says so, and no others.
  bool const isInverted = isModel(DataModelAttributes::TypeBitonal)
                              ? photometric() == PHOTOMETRIC_MINISBLACK
                              : photometric() == PHOTOMETRIC_MINISWHITE;
  // Inversion comes first because it works on pixels as wide as they arrive; the steps after it
  // make them narrower.
  if (isInverted && bitsPerPixel_ <= 16 && sampleFormat() == SAMPLEFORMAT_UINT)
    steps.push_back(
        std::make_unique<TiffInvertRow>(format_.columns, bitsPerPixel_, greatestBits()));
  if (samplesPerPixel() == 3)
    steps.push_back(std::make_unique<TiffCompress32to24>(format_.columns));
  if (bitsPerPixel_ == 8 && bitsPerSample() == 4)
    steps.push_back(std::make_unique<TiffCompress8to4>(format_.columns));
  if (bitsPerPixel_ == 8 && bitsPerSample() == 2)
    steps.push_back(std::make_unique<TiffCompress8to2>(format_.columns));
  return steps;
}

bool TiffWriteFileFrame::writeRows(Orvi::RowIteratorInterface& rows) {
  // The rows are checked before openPage, so unsuitable ones don't begin a page. A row may be
  // longer than needed but not shorter: 10 pixels of one bit need 2 bytes.
  if (rows.numColumns() != format_.columns || rows.numRows() != format_.rows ||
      rows.rowBytes() < (std::int64_t{bitsPerPixel_} * format_.columns + 7) / 8 ||
      !openPage())
    return false;
  setLayout();
  // Whatever comes of it, the next try is another page.
  page_ = 0;

  // Both the steps and the row size below depend on tags that properties can change, so they are
  // worked out only now.
  auto const steps = preparations();
  std::uint64_t const rowBytes = TIFFScanlineSize64(file_);
  // Else it would turn out when 4 GB are written.
  auto const earlierPages = static_cast<std::uint64_t>(output_->size());
  // Only without compression is the size known beforehand: 50000 rows of 100000 bytes are refused
  // before any is written.
  if (compression() == COMPRESSION_NONE &&
      earlierPages + rowBytes * format_.rows > largestFile)
    return false;
  if (TIFFIsTiled(file_)) {
    std::uint32_t tileLength = 0;
    TIFFGetField(file_, TIFFTAG_TILELENGTH, &tileLength);
    // JPEG mixes the pixels at the edge with those beyond it.
    int const repeatedBytes = compression() == COMPRESSION_JPEG ? samplesPerPixel() : 0;
    return writeRowsTo(TiffTileComposer(file_, rowBytes, TIFFTileRowSize64(file_),
                                        static_cast<int>(tileLength), repeatedBytes),
                       rows, steps);
  }
  std::uint32_t rowsPerStrip = 0;
  TIFFGetField(file_, TIFFTAG_ROWSPERSTRIP, &rowsPerStrip);
  // Without this limit a strip size beyond the image, which TIFF allows up to 4294967295, wouldn't
  // fit an int.
  int const stripRows =
      static_cast<int>(std::min<std::uint32_t>(rowsPerStrip, format_.rows));
  // Rows of 1000000 bytes in strips of 100 would need about 95 MB at once, so they are written
  // singly.
  if (rowBytes * stripRows > largestUnit)
    return writeRowsTo(TiffScanlineComposer(file_), rows, steps);
  return writeRowsTo(TiffStripComposer(file_, rowBytes, stripRows), rows, steps);
}

TiffWriteFile::TiffWriteFile(TiffFormatCodec const& codec) : WriteFileBase(codec) {}

// Gives null until setFileName has succeeded. The caller owns the frame, which shares the output
// and so keeps it alive when another file is begun.
Orvi::WriteImageFileFrameInterface* TiffWriteFile::newWriteImageFileFrameInterface() {
  if (!output_) return nullptr;
  return new TiffWriteFileFrame(static_cast<TiffFormatCodec const&>(codec_), output_,
                                CodecSupport::newSideFiles(codec_, file_));
}

bool TiffWriteFile::setFileName(Orvi::FileSpecifier const& file) {
  // The members change only after the new output exists, so a failure leaves the earlier file and
  // its count in use.
  auto output = TiffOutput::create(file);
  if (!output) return false;
  file_ = file;
  output_ = std::move(output);
  framesWritten_ = 0;
  return true;
}

// Returns the number of pages kept so far, so a failure shows as a number that hasn't grown. A
// frame made for an earlier output is refused, as its page belongs to another file.
int TiffWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                       Orvi::RowIteratorInterface* rows) {
  auto* const page = dynamic_cast<TiffWriteFileFrame*>(frame);
  if (!page || !rows || !output_ || page->output() != output_.get() ||
      !page->writeRows(*rows) || !output_->finishPage())
    return framesWritten_;
  // The page is kept from within finish, which learns from the result whether it was.
  page->finish(page->bitsUsed(), [&] {
    bool const isKept = output_->keepPage();
    framesWritten_ += isKept;
    return isKept;
  });
  return framesWritten_;
}
