/*
 * Opens a bitmap as a single frame, describes its pixel format and picks the row iterator that
 * delivers it. getFrame builds a frame on a file or on the client's stream; construct then reads
 * the header and palette and fills in format_. It leaves rowBytes_ at 0 if it stops early, and
 * validate relies on that to reject the frame. Rows are read later, by the iterators, from the
 * same stream.
 */
#include "formats/BMP/BmpReadFile.h"

#include <algorithm>
#include <limits>

#include "core/model/DataModel.h"
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/BMP/BmpRLERowIterator.h"
#include "formats/BMP/BmpRowIterator.h"
#include "formats/common/GreyRamp.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

BmpReadFile::BmpReadFile(BmpFormatCodec const& codec, Orvi::FileSpecifier const& file,
                         Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {}

BmpReadFile::BmpReadFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream)
    : ReadFileBase(codec), clientStream_(stream) {}

// Each call builds a new frame and reads the header again. The result is null when the client's
// stream isn't seekable or doesn't open, or when the frame has nothing to read.
Orvi::ReadImageFileFrameInterface* BmpReadFile::getFrame(int) {
  std::unique_ptr<BmpReadFileFrame> frame;
  if (clientStream_) {
    auto* const stream = dynamic_cast<Orvi::SeekableDataStreamInterface*>(clientStream_);
    if (!stream || !stream->open(Orvi::DataStreamInterface::Read)) return nullptr;
    frame = std::make_unique<BmpReadFileFrame>(*stream);
  } else {
    frame = std::make_unique<BmpReadFileFrame>(file_);
  }
  return frame->validate() ? withSideFiles(std::move(frame)) : nullptr;
}

// stream_ is set from ownStream_, so ownStream_ must stay declared before it in the class.
BmpReadFileFrame::BmpReadFileFrame(Orvi::FileSpecifier const& file)
    : ownStream_(new FormatStreamIo(file)), stream_(ownStream_.get()) {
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
  // The palette must be read before the pixel format is chosen, since a grey ramp in it decides
  // between grey and palette pixels.
  readPalette();
  choosePixelFormat();

  std::int64_t const bits = Orvi::DataModel::bitsPerPixel(format_.bitsPerPixel);
  // The size of a row as delivered, not as stored, rounded up to 4 bytes. For 5 pixels of 24 bits,
  // delivered with 32, it is (160 + 31) / 32 * 4 = 20. The 64-bit arithmetic lets a huge width be
  // noticed before the cast to int.
  std::int64_t const rowBytes = (bits * header_.width + 31) / 32 * 4;
  bool const isKnown = format_.model != DataModelAttributes::TypeData;
  if (!isKnown || rowBytes > std::numeric_limits<int>::max() || !hasPossibleSize())
    return;
  rowBytes_ = static_cast<int>(rowBytes);
  format_.rows = static_cast<int>(header_.rows());
  format_.columns = static_cast<int>(header_.width);
  // The top row usually is the last one. Plain rows are read from the end of the file,
  // codes from their start.
  if (header_.isRunLength() != header_.isTopDown())
    format_.orientation = Orvi::OrientationUpsideDown;

  // The check also keeps the division from meeting a 0. The result is the size of a pixel: 2835
  // pixels per metre give about 0.00035 metres.
  if (hasDensity()) {
    format_.resolution = {1.0 / header_.pixelsPerMetreX, 1.0 / header_.pixelsPerMetreY};
    format_.resolutionUnits = Orvi::FormatCodecCorrelation::Metres;
  }
}

bool BmpReadFileFrame::hasPossibleSize() const {
  std::int64_t const fileSize = CodecSupport::streamSize(*stream_);
  if (!header_.hasRoom() ||
      !CodecSupport::canHold(fileSize, header_.rows(), header_.width))
    return false;
  // A file that is cut off may still be read in part, but one without a single row makes
  // its width up.
  return header_.isRunLength() || header_.rowsWithin(fileSize) > 0;
}

void BmpReadFileFrame::readPalette() {
  if (header_.bitCount != 1 && header_.bitCount != 4 && header_.bitCount != 8) return;
  // The number of colours in the header counts only for 4 and 8 bits and can only shorten the
  // palette. With 4 bits, 10 gives 10 colours, while 0 or 20 gives 16.
  std::size_t count = std::size_t{1} << header_.bitCount;
  if (header_.bitCount > 1 && !header_.isCore() && header_.coloursUsed != 0)
    count = std::min<std::size_t>(count, header_.coloursUsed);

  std::size_t const entryBytes = header_.isCore() ? 3 : 4;
  std::vector<std::uint8_t> stored(count * entryBytes);
  // Colours that the file lacks are black. Some palettes are shorter than they say.
  std::int64_t const end =
      std::min(header_.dataOffset, CodecSupport::streamSize(*stream_));
  // An 8-bit file with 256 colours wants 1024 bytes. If its pixels begin 40 bytes behind the
  // header, only those 40 are read, and the colours from the eleventh on stay black. A pixel
  // offset inside the header gives a negative difference, which becomes 0.
  std::size_t const readable = static_cast<std::size_t>(std::clamp<std::int64_t>(
      end - header_.paletteOffset(), 0, static_cast<std::int64_t>(stored.size())));
  CodecSupport::readAt(*stream_, header_.paletteOffset(),
                       std::span(stored).first(readable));
  // Entries are stored blue, green, red, and the palette wants red first, hence the index that
  // counts down from 2. The fourth byte of the longer entries is ignored.
  format_.palette.resize(count * 3);
  for (std::size_t i = 0; i < count; ++i)
    for (std::size_t channel = 0; channel < 3; ++channel)
      format_.palette[3 * i + channel] = stored[entryBytes * i + 2 - channel];
}

void BmpReadFileFrame::choosePixelFormat() {
  format_.bitsUsed = header_.bitCount;
  switch (header_.bitCount) {
    // No model is set for a bit count of 0. Its stride would be 0 too, and rowsWithin divides by
    // the stride.
    case 0:
      return;
    case 1:
      format_.model = DataModelAttributes::TypeBitonal;
      format_.bitsPerPixel = DataModelAttributes::Bits1;
      return;
    case 4:
    case 8:
      format_.model = CodecSupport::isGreyRamp(format_.palette)
                          ? DataModelAttributes::TypeRgbGray
                          : DataModelAttributes::TypeRgbPalette;
      format_.bitsPerPixel = DataModelAttributes::Bits8;
      return;
    case 16:
      // A core header with 16 bits ends up with the 32-bit format below, but getRowIterator
      // returns null for it because isSupported refuses it.
      if (header_.isCore()) break;
      format_.model = DataModelAttributes::TypeRgb5b;
      format_.bitsPerPixel = DataModelAttributes::Bits16;
      format_.dataType = DataModelAttributes::DataPacked;
      // The green mask alone decides. Masks that fit neither layout are announced as Fields555,
      // and BmpRowIterator_16_16 repacks the pixels to match.
      format_.bitFields = header_.masks[1] == BmpHeader::masks565[1]
                              ? DataModelAttributes::Fields565
                              : DataModelAttributes::Fields555;
      format_.bitsUsed = format_.bitFields == DataModelAttributes::Fields565 ? 16 : 15;
      return;
    default:
      break;
  }
  format_.model = DataModelAttributes::TypeRgb;
  format_.bitsPerPixel = DataModelAttributes::Bits32;
}

bool BmpReadFileFrame::hasDensity() const {
  return header_.pixelsPerMetreX > 0 && header_.pixelsPerMetreY > 0;
}

bool BmpReadFileFrame::validate() const { return rowBytes_ > 0; }

bool BmpReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  // Regions are offered only for plain files stored bottom row first. Run-length codes have no
  // fixed row positions, so a row can't be reached without decoding those before it.
  if (method == SubRegionRows) return !header_.isRunLength() && !header_.isTopDown();
  return method == SequentialRows;
}

int BmpReadFileFrame::index() const { return 1; }

// The iterator goes on reading from the frame's stream, so it must not be used after the frame is
// gone.
Orvi::RowIteratorInterface* BmpReadFileFrame::getRowIterator() {
  if (!header_.isSupported()) return nullptr;
  if (header_.isRunLength()) return new BmpRLERowIterator(*stream_, header_, rowBytes_);
  switch (header_.bitCount) {
    case 1:
      return new BmpRowIterator_1_1(*stream_, header_, rowBytes_);
    case 4:
      // With a grey ramp the iterator delivers levels from 0 to 255 instead of palette indices.
      return new BmpRowIterator_4_8(*stream_, header_, rowBytes_,
                                    format_.model == DataModelAttributes::TypeRgbGray);
    case 8:
      return new BmpRowIterator_8_8(*stream_, header_, rowBytes_);
    case 16:
      return new BmpRowIterator_16_16(
          *stream_, header_, rowBytes_,
          format_.bitFields == DataModelAttributes::Fields555);
    case 24:
      return new BmpRowIterator_24_32(*stream_, header_, rowBytes_);
    // Only 32 bits can get here, as isSupported has ruled out the other counts.
    default:
      return new BmpRowIterator_32_32(*stream_, header_, rowBytes_);
  }
}

Orvi::FormatCodecPropertySetIterator* BmpReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<BmpPropertySetIterator>();
  if (hasDensity()) {
    BmpDensityProperty const density(header_.pixelsPerMetreX / 100.0,
                                     header_.pixelsPerMetreY / 100.0);
    list->appendProperty(&density);
  }
  // The iterators for 24 and 32 bits put red in the first byte. Packed 16-bit pixels have blue in
  // their lowest bits.
  BmpChannelOrderProperty const order(format_.bitFields == DataModelAttributes::FieldsNone
                                          ? BmpChannelOrderProperty::RedFirst
                                          : BmpChannelOrderProperty::BlueFirst);
  list->appendProperty(&order);
  return withSideFiles(std::move(list));
}

// Density is the only property that can be found by name; other names give null.
FormatCodecPropertyInterface* BmpReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  if (!CodecSupport::sameText(name, CodecSupport::codecText(BmpFormatCodec::DensityText)))
    return nullptr;
  return getProperty(FormatCodecPropertyInterface::DensityProperty);
}
