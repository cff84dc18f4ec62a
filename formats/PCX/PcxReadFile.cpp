/*
 * Opens a PCX file or stream and describes its single frame. getFrame reads and checks the header,
 * the frame's constructor settles the pixel format and palette, and getRowIterator later picks the
 * matching decoder. The frame and its row iterators share one stream, to which the iterators hold
 * only a reference, so a frame that owns its stream must outlive them. A header that fails the
 * checks makes getFrame answer null, while a palette that can't be read goes to failCorrupt.
 */
#include "formats/PCX/PcxReadFile.h"

#include <algorithm>

#include "formats/common/GreyRamp.h"
#include "formats/PCX/PcxFormatCodec.h"
#include "formats/PCX/PcxProperties.h"
#include "formats/PCX/PcxRowIterator.h"

using Orvi::DataModelAttributes;

namespace {

// The last test keeps the pixels of a line within the bytes stored for it: 100 columns of 1 bit
// need 13, so a bytesPerLine of 12 is refused.
bool isReadable(PcxHeader const& header, std::int64_t fileBytes) {
  return header.encoding <= PcxHeader::RunLength && header.hasKnownLayout() &&
         CodecSupport::canHold(fileBytes, header.rows, header.columns) &&
         header.bytesPerLine >= header.usedLineBytes();
}

}  // namespace

PcxReadFile::PcxReadFile(PcxFormatCodec const& codec, Orvi::FileSpecifier const& file,
                         Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder) {}

PcxReadFile::PcxReadFile(PcxFormatCodec const& codec,
                         Orvi::SeekableDataStreamInterface& stream)
    : ReadFileBase(codec), clientStream_(&stream) {}

Orvi::ReadImageFileFrameInterface* PcxReadFile::getFrame(int) {
  auto ownStream = clientStream_ ? nullptr : std::make_unique<FormatStreamIo>(file_);
  auto& stream = clientStream_ ? *clientStream_ : *ownStream;
  stream.reset();
  if (!stream.open(Orvi::DataStreamInterface::Read)) return nullptr;
  auto const header = readPcxHeader(stream);
  if (!header || !isReadable(*header, CodecSupport::streamSize(stream))) return nullptr;
  // The reference `stream` survives the move of ownStream, as only the pointer changes hands.
  return withSideFiles(
      std::make_unique<PcxReadFileFrame>(stream, std::move(ownStream), *header));
}

PcxReadFileFrame::PcxReadFileFrame(Orvi::SeekableDataStreamInterface& stream,
                                   std::unique_ptr<FormatStreamIo> ownStream,
                                   PcxHeader const& header)
    : stream_(stream), ownStream_(std::move(ownStream)), header_(header) {
  format_.rows = header.rows;
  format_.columns = header.columns;
  // Comes after the members are set, because it may read the palette from the stream.
  choosePixelFormat();
  // 300 dots per inch become 1/300 inch a pixel. The test also keeps a 0 from being divided by.
  if (header.hasDensity())
    format_.resolution = {1.0 / header.dotsPerInchX, 1.0 / header.dotsPerInchY};
  format_.resolutionUnits = Orvi::FormatCodecCorrelation::Inches;
}

// With both entries 0, the decrement wraps the second to 255, giving black and white. The swap
// then makes white entry 0, to match PcxRowIterator_1_1, which inverts the bits.
void PcxReadFileFrame::takeBitonalPalette() {
  auto& palette = format_.palette;
  palette.assign(header_.palette.begin(), header_.palette.begin() + 6);
  auto const second = palette.begin() + 3;
  // Many programs leave the palette 0 and mean black and white.
  if (std::equal(second, palette.end(), palette.begin()))
    std::for_each(second, palette.end(), [](std::uint8_t& level) { --level; });
  // The rows are complemented.
  std::swap_ranges(second, palette.end(), palette.begin());
}

// The palette has three bytes for each pixel value: 12 for 2 bits, 48 for 4, 768 for 8. One at the
// file's end replaces the whole ramp; the header's covers at most 16 entries.
void PcxReadFileFrame::readPalette() {
  auto& palette = format_.palette;
  palette.resize(std::size_t{3} << header_.bitCount());
  CodecSupport::makeGreyRamp(palette);
  if (std::int64_t const start = header_.endPaletteStart) {
    if (!CodecSupport::readAt(stream_, start, palette)) CodecSupport::failCorrupt();
  } else {
    std::copy_n(header_.palette.begin(), std::min(header_.palette.size(), palette.size()),
                palette.begin());
  }
}

void PcxReadFileFrame::choosePixelFormat() {
  format_.bitsUsed = header_.bitCount();
  if (header_.bitCount() == 1) {
    format_.model = DataModelAttributes::TypeBitonal;
    format_.bitsPerPixel = DataModelAttributes::Bits1;
    takeBitonalPalette();
  } else if (header_.bitCount() == 24) {
    format_.model = DataModelAttributes::TypeRgb;
    format_.bitsPerPixel = DataModelAttributes::Bits32;
  } else {
    readPalette();
    bool const isGrey = header_.saysGrey || CodecSupport::isGreyRamp(format_.palette);
    format_.model =
        isGrey ? DataModelAttributes::TypeRgbGray : DataModelAttributes::TypeRgbPalette;
  }
}

int PcxReadFileFrame::index() const { return 1; }

Orvi::RowIteratorInterface* PcxReadFileFrame::getRowIterator() {
  bool const isGrey = format_.model == DataModelAttributes::TypeRgbGray;
  // The order counts: 24 bits also come in several planes, so they must be taken before the planar
  // test. What passes both has one plane of 1, 4 or 8 bits.
  if (header_.bitCount() == 24) return new PcxRowIterator_24_32(stream_, header_);
  if (header_.planes > 1) return new PcxRowIterator_planar(stream_, header_);
  if (header_.bitCount() == 1) return new PcxRowIterator_1_1(stream_, header_);
  if (header_.bitCount() == 4) return new PcxRowIterator_4_8(stream_, header_, isGrey);
  return new PcxRowIterator_8_8(stream_, header_, isGrey, format_.palette);
}

Orvi::FormatCodecPropertySetIterator* PcxReadFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<PcxPropertySetIterator>();
  // The same test as for the resolution, so the two are given or left out together.
  if (header_.hasDensity()) {
    PcxDensityProperty const density(header_.dotsPerInchX, header_.dotsPerInchY);
    list->appendProperty(&density);
  }
  return withSideFiles(std::move(list));
}

Orvi::FormatCodecPropertyInterface* PcxReadFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  return PcxDensityProperty::hasName(name)
             ? getProperty(Orvi::FormatCodecPropertyInterface::DensityProperty)
             : nullptr;
}
