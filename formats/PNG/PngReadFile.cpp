/*
 * Opens a PNG file or stream, reads everything before the image data at once, and hands out its
 * single frame. Construction runs `readHeader`, which fills the header, the frame format and the
 * two property sets that the frame later answers from. The decoder used for this is kept, so the
 * first row iterator goes on from where it stands. Further iterators get a new decoder on the same
 * shared stream, rewound first. A frame refers back to its file, so the file must outlive it.
 */
#include "formats/PNG/PngReadFile.h"

#include <algorithm>
#include <span>
#include <vector>

#include "formats/PNG/PngCoder.h"
#include "formats/PNG/PngLocal.h"
#include "formats/PNG/PngRowIterator.h"

using Orvi::DataModelAttributes;
using Orvi::FormatCodecPropertyInterface;

namespace {

// Gives three bytes per entry, red first. Without a palette chunk `count` stays 0 and no entry is
// copied.
std::vector<std::uint8_t> paletteOf(PngDecoder const& decoder, PngHeader const& header) {
  png_colorp entries = nullptr;
  int count = 0;
  png_get_PLTE(decoder.png(), decoder.info(), &entries, &count);
  std::vector<std::uint8_t> palette;
  for (png_color const& entry : std::span(entries, count))
    palette.insert(palette.end(), {entry.red, entry.green, entry.blue});
  // One-bit pixels index exactly two entries: a missing second one becomes black, surplus ones are
  // dropped.
  if (header.bitDepth == 1) palette.resize(2 * 3);
  // Moves the first entry to the end. With two entries that swaps them: r0 g0 b0 r1 g1 b1 becomes
  // r1 g1 b1 r0 g0 b0.
  if (header.isComplemented)
    std::rotate(palette.begin(), palette.begin() + 3, palette.end());
  return palette;
}

CodecSupport::FrameFormat formatOf(PngDecoder const& decoder, PngHeader const& header) {
  CodecSupport::FrameFormat format{
      .rows = header.height, .columns = header.width, .model = header.dataModel()};
  format.bitsUsed = header.deliveredBits();
  format.bitsPerPixel = format.bitsUsed == 1   ? DataModelAttributes::Bits1
                        : format.bitsUsed == 8 ? DataModelAttributes::Bits8
                                               : DataModelAttributes::Bits32;
  if (header.colorType == PNG_COLOR_TYPE_RGB) format.bitsUsed = 24;
  // Has to follow the choice of `bitsPerPixel`: a depth of 4 put into `bitsUsed` earlier would
  // select Bits32 there.
  if (header.colorType == PNG_COLOR_TYPE_PALETTE) {
    format.bitsUsed = header.bitDepth;
    format.palette = paletteOf(decoder, header);
  }
  return format;
}

}  // namespace

PngReadFile::PngReadFile(PngFormatCodec const& codec, Orvi::FileSpecifier const& file,
                         Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder),
      ownStream_(std::make_unique<FormatStreamIo>(file)),
      stream_(*ownStream_) {
  readHeader();
}

PngReadFile::PngReadFile(PngFormatCodec const& codec, Orvi::DataStreamInterface& stream)
    : ReadFileBase(codec), stream_(stream) {
  readHeader();
}

PngReadFile::~PngReadFile() {
  CodecSupport::quietly([this] { stream_.close(); });
}

void PngReadFile::readHeader() {
  auto decoder = std::make_unique<PngDecoder>(shared_);
  // When nothing was shielded, this returns normally and `header_` stays empty, so the file opens
  // but has no frame.
  if (!decoder->readHeader()) return decoder->throwWhatWasShielded();
  header_.emplace(decoder->png(), decoder->info());
  format_ = formatOf(*decoder, *header_);
  PngLocal::addPngProperties(decoder->png(), decoder->info(), listedProperties_);
  PngLocal::addNamedProperties(decoder->png(), decoder->info(), namedProperties_);
  firstDecoder_ = std::move(decoder);
}

// The move leaves `firstDecoder_` null, so only the first call gets the kept decoder.
std::unique_ptr<PngDecoder> PngReadFile::takeDecoder() {
  if (firstDecoder_) return std::move(firstDecoder_);
  auto decoder = std::make_unique<PngDecoder>(shared_);
  if (!decoder->rewind()) CodecSupport::failCorrupt();
  // Unlike at opening, a header that can't be read is an error here, since a frame was already
  // promised.
  if (!decoder->readHeader()) decoder->throwFailure();
  // The client has made room for the rows that it was told of.
  if (PngHeader(decoder->png(), decoder->info()) != *header_) CodecSupport::failCorrupt();
  return decoder;
}

int PngReadFile::numFrames() const { return header_ ? 1 : 0; }

Orvi::ReadImageFileFrameInterface* PngReadFile::getFrame(int index) {
  if (!header_ || index != 0) return nullptr;
  return withSideFiles(std::make_unique<PngReadFileFrame0>(*this));
}

PngReadFileFrame0::PngReadFileFrame0(PngReadFile& file) : file_(file) {
  format_ = file.format_;
}

Orvi::RowIteratorInterface* PngReadFileFrame0::getRowIterator() {
  PngHeader const& header = *file_.header_;
  if (header.isInterlaced)
    return new PngInterlacedRowIterator(file_.takeDecoder(), header);
  return new PngRowIterator(file_.takeDecoder(), header);
}

Orvi::FormatCodecPropertySetIterator* PngReadFileFrame0::newPropertySetIterator() {
  return withSideFiles(std::make_unique<PngPropertySetIterator>(file_.listedProperties_));
}

FormatCodecPropertyInterface* PngReadFileFrame0::getProperty(
    FormatCodecPropertyInterface::PropertyIdentifier identifier) {
  // This identifier alone doesn't tell which named property is meant; the overload that takes a
  // name does.
  if (identifier == FormatCodecPropertyInterface::NamedProperty) return nullptr;
  if (identifier == FormatCodecPropertyInterface::CorrelationProperty)
    return ReadFrameBase::getProperty(identifier);
  return CodecSupport::firstProperty(file_.listedProperties_, identifier).release();
}

FormatCodecPropertyInterface* PngReadFileFrame0::getProperty(
    Orvi::StringBuffer const& name) {
  return CodecSupport::firstProperty(file_.namedProperties_, name).release();
}
