#include "formats/BMP/BmpReadFile.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/model/DataModel.h"
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/BMP/BmpRLERowIterator.h"
#include "formats/BMP/BmpRowIterator.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

BmpReadFile::BmpReadFile(BmpFormatCodec const& codec, Orvi::FileSpecifier const& file,
                         CodecSupport::SideFiles sideFiles)
    : codec_(codec), file_(file), sideFiles_(std::move(sideFiles)) {}

BmpReadFile::BmpReadFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream)
    : codec_(codec), clientStream_(stream) {}

Orvi::ImageFormatCodec const* BmpReadFile::formatCodec() const { return &codec_; }
Orvi::FileSpecifier const& BmpReadFile::fileName() const { return file_; }
int BmpReadFile::numFilesInClosureSet() const { return 1; }
Orvi::FileSpecifier BmpReadFile::getClosureSetMember(int) const { return file_; }
int BmpReadFile::numFrames() const { return 1; }

Orvi::ReadImageFileFrameInterface* BmpReadFile::getFrame(int) {
  std::unique_ptr<BmpReadFileFrame> frame;
  if (clientStream_) {
    auto* const stream = dynamic_cast<Orvi::SeekableDataStreamInterface*>(clientStream_);
    if (!stream || !stream->open(Orvi::DataStreamInterface::Read)) return nullptr;
    frame = std::make_unique<BmpReadFileFrame>(*stream);
  } else {
    frame =
        std::make_unique<BmpReadFileFrame>(file_, CodecSupport::copyOf(sideFiles_.get()));
  }
  return frame->validate() ? frame.release() : nullptr;
}

BmpReadFileFrame::BmpReadFileFrame(Orvi::FileSpecifier const& file,
                                   CodecSupport::SideFiles sideFiles)
    : ownStream_(new FormatStreamIo(file)),
      stream_(ownStream_.get()),
      sideFiles_(std::move(sideFiles)) {
  construct();
}

BmpReadFileFrame::BmpReadFileFrame(Orvi::SeekableDataStreamInterface& stream)
    : stream_(&stream) {
  construct();
}

void BmpReadFileFrame::construct() {
  auto const header = readBmpHeader(*stream_);
  if (!header) return;
  header_ = *header;
  readPalette();
  choosePixelFormat();

  constexpr std::int64_t limit = std::numeric_limits<std::int32_t>::max();
  std::int64_t const bits = Orvi::DataModel::bitsPerPixel(bits_);
  std::int64_t const rowBytes = (bits * header_.width + 31) / 32 * 4;
  bool const known = model_ != DataModelAttributes::TypeData;
  if (!known || header_.width < 1 || header_.rows() < 1 || header_.rows() > limit ||
      rowBytes > limit || header_.stride() > limit)
    return;
  rowBytes_ = static_cast<int>(rowBytes);

  int const rows = static_cast<int>(header_.rows());
  int const columns = static_cast<int>(header_.width);
  if (hasDensity())
    CodecSupport::readSideFiles(
        sideFiles_.get(), rows, columns,
        {1.0 / header_.pixelsPerMetreX, 1.0 / header_.pixelsPerMetreY},
        Orvi::FormatCodecCorrelation::Metres);
  else
    CodecSupport::readSideFiles(sideFiles_.get(), rows, columns, {1.0, 1.0},
                                Orvi::FormatCodecCorrelation::NoUnits);
}

void BmpReadFileFrame::readPalette() {
  if (header_.bitCount != 1 && header_.bitCount != 4 && header_.bitCount != 8) return;
  std::size_t count = std::size_t{1} << header_.bitCount;
  if (header_.bitCount > 1 && !header_.isCore() && header_.coloursUsed != 0)
    count = std::min<std::size_t>(count, header_.coloursUsed);

  std::size_t const entryBytes = header_.isCore() ? 3 : 4;
  std::vector<std::uint8_t> stored(count * entryBytes);
  // A palette that is cut off leaves its missing colours black.
  std::int64_t const there = CodecSupport::streamSize(*stream_) - header_.paletteOffset();
  std::size_t const readable = static_cast<std::size_t>(
      std::clamp<std::int64_t>(there, 0, static_cast<std::int64_t>(stored.size())));
  CodecSupport::readAt(*stream_, header_.paletteOffset(),
                       std::span(stored).first(readable));
  palette_.resize(count * 3);
  for (std::size_t i = 0; i < count; ++i)
    for (std::size_t channel = 0; channel < 3; ++channel)
      palette_[3 * i + channel] = stored[entryBytes * i + 2 - channel];
}

bool BmpReadFileFrame::hasGreyRamp() const {
  for (std::size_t i = 0; i < palette_.size(); ++i)
    if (palette_[i] != i / 3) return false;
  return true;
}

void BmpReadFileFrame::choosePixelFormat() {
  bitsUsed_ = header_.bitCount;
  switch (header_.bitCount) {
    case 0:
      return;
    case 1:
      model_ = DataModelAttributes::TypeBitonal;
      bits_ = DataModelAttributes::Bits1;
      return;
    case 4:
    case 8:
      model_ = hasGreyRamp() ? DataModelAttributes::TypeRgbGray
                             : DataModelAttributes::TypeRgbPalette;
      bits_ = DataModelAttributes::Bits8;
      return;
    case 16:
      if (header_.isCore()) return;  // no such files: these headers have no masks
      model_ = DataModelAttributes::TypeRgb5b;
      bits_ = DataModelAttributes::Bits16;
      fields_ = header_.masks[1] == 0x7E0 ? DataModelAttributes::Fields565
                                          : DataModelAttributes::Fields555;
      bitsUsed_ = fields_ == DataModelAttributes::Fields565 ? 16 : 15;
      return;
    default:
      break;
  }
  model_ = DataModelAttributes::TypeRgb;
  bits_ = DataModelAttributes::Bits32;
}

bool BmpReadFileFrame::hasDensity() const {
  return header_.pixelsPerMetreX > 0 && header_.pixelsPerMetreY > 0;
}

bool BmpReadFileFrame::validate() const { return rowBytes_ > 0; }

bool BmpReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  if (method == SubRegionRows) return !header_.isRunLength() && !header_.isTopDown();
  return method == SequentialRows;
}

int BmpReadFileFrame::index() const { return 1; }

void BmpReadFileFrame::dimensions(int& rows, int& columns) const {
  rows = static_cast<int>(header_.rows());
  columns = static_cast<int>(header_.width);
}

DataModelAttributes::DataModelType BmpReadFileFrame::dataModel() const { return model_; }
DataModelAttributes::BitsPerPixel BmpReadFileFrame::bitsPerPixel() const { return bits_; }
int BmpReadFileFrame::bitsUsedPerPixel() const { return bitsUsed_; }

DataModelAttributes::DataType BmpReadFileFrame::dataType() const {
  return fields_ == DataModelAttributes::FieldsNone ? DataModelAttributes::DataUnsigned
                                                    : DataModelAttributes::DataPacked;
}

DataModelAttributes::BitFields BmpReadFileFrame::bitFields() const { return fields_; }

Orvi::Orientation BmpReadFileFrame::dataOrientation() {
  // Plain rows are read from the end of the file, where the top row usually is.
  return header_.isRunLength() || header_.isTopDown() ? Orvi::OrientationUpsideDown
                                                      : Orvi::OrientationTopDown;
}

int BmpReadFileFrame::numPaletteEntries() {
  return static_cast<int>(palette_.size() / 3);
}

void BmpReadFileFrame::getPaletteEntries(int count, unsigned char* entries) {
  std::size_t const wanted = static_cast<std::size_t>(std::max(count, 0)) * 3;
  std::copy_n(palette_.begin(), std::min(wanted, palette_.size()), entries);
}

Orvi::RowIteratorInterface* BmpReadFileFrame::getRowIterator() {
  if (header_.isRunLength()) return new BmpRLERowIterator(*stream_, header_, rowBytes_);
  switch (header_.bitCount) {
    case 1:
      return new BmpRowIterator_1_1(*stream_, header_, rowBytes_);
    case 4:
      return new BmpRowIterator_4_8(*stream_, header_, rowBytes_,
                                    model_ == DataModelAttributes::TypeRgbGray);
    case 8:
      return new BmpRowIterator_8_8(*stream_, header_, rowBytes_);
    case 16:
      return new BmpRowIterator_16_16(*stream_, header_, rowBytes_,
                                      fields_ == DataModelAttributes::Fields555);
    case 24:
      return new BmpRowIterator_24_32(*stream_, header_, rowBytes_);
    case 32:
      return new BmpRowIterator_32_32(*stream_, header_, rowBytes_);
    default:
      return nullptr;
  }
}

bool BmpReadFileFrame::canProvideTileSize(int, int*) const { return false; }

Orvi::FormatCodecPropertySetIterator* BmpReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<BmpPropertySetIterator>();
  for (auto const identifier : {FormatCodecPropertyInterface::DensityProperty,
                                FormatCodecPropertyInterface::ChannelOrderProperty}) {
    CodecSupport::Property const property(getProperty(identifier));
    if (property) list->appendProperty(property.get());
  }
  CodecSupport::appendValidCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* BmpReadFileFrame::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  switch (identifier) {
    case FormatCodecPropertyInterface::DensityProperty:
      if (!hasDensity()) return nullptr;
      return new BmpDensityProperty(header_.pixelsPerMetreX / 100.0,
                                    header_.pixelsPerMetreY / 100.0);
    case FormatCodecPropertyInterface::ChannelOrderProperty:
      return new BmpChannelOrderProperty(fields_ == DataModelAttributes::FieldsNone
                                             ? BmpChannelOrderProperty::RedFirst
                                             : BmpChannelOrderProperty::BlueFirst);
    case FormatCodecPropertyInterface::CorrelationProperty:
      return CodecSupport::firstValidCorrelation(sideFiles_.get()).release();
    default:
      return nullptr;
  }
}

FormatCodecPropertyInterface* BmpReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  if (!CodecSupport::sameText(name, CodecSupport::codecText(BmpFormatCodec::DensityText)))
    return nullptr;
  return getProperty(FormatCodecPropertyInterface::DensityProperty);
}
