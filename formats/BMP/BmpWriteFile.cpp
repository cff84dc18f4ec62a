/*
 * Writes one uncompressed bitmap of 1, 2, 4, 8 or 24 bits per pixel to a new file or to the
 * client's stream. A frame first collects model, depth, palette and density through its setters;
 * writeImageFileFrame then checks them against each other and against the incoming rows before a
 * byte goes out. Headers and palette come first, then the rows, which arrive top first and are
 * stored bottom first, in blocks placed by seeking. The offsets of all this derive from dataOffset
 * and stride, so the frame must not change while it is written.
 */
#include "formats/BMP/BmpWriteFile.h"

#include <algorithm>
#include <limits>
#include <span>
#include <vector>

#include "formats/BMP/BmpFormatCodec.h"
#include "formats/BMP/BmpHeader.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/common/io/ByteOrder.h"
#include "formats/common/io/OutputFile.h"

using CodecSupport::fail;
using CodecSupport::storeLittle;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;
using Orvi::FormatCodecPropertyInterface;

namespace {

constexpr std::uint8_t signature[] = {'B', 'M'};
constexpr int headerBytes = BmpHeader::fileHeaderBytes + BmpHeader::infoSize;
constexpr std::int64_t blockBytes = 256 * 1024;
// The header keeps the file size in 32 unsigned bits.
constexpr std::int64_t largestFile = std::numeric_limits<std::uint32_t>::max();
constexpr std::int64_t largestStream = std::numeric_limits<std::int32_t>::max();

bool isPaletteDepth(int bits) { return bits == 2 || bits == 4 || bits == 8; }

[[noreturn]] void failBits() {
  fail("Invalid Bits Per Pixel", FormatCodecException::UnsupportedPixelFormat);
}

// Rounds to the nearest whole number: 118.11 per centimetre becomes 11811.5 before the cast and
// 11811 after it. Values out of range and NaN fail the test and give 0, since casting them would
// be undefined.
std::int32_t perMetre(double perCentimetre) {
  constexpr double limit = std::numeric_limits<std::int32_t>::max();
  double const value = perCentimetre * 100 + 0.5;
  return value >= 0 && value <= limit ? static_cast<std::int32_t>(value) : 0;
}

using Row = std::span<std::uint8_t const>;

// With a width of 10, two bytes are copied and 0xFF00 >> 2 leaves 0xC0 in its low byte, which
// keeps the two pixels of the last byte and clears the other six bits.
void encodeOneBitData(Row pixels, int width, std::uint8_t* stored) {
  int const bytes = (width + 7) / 8;
  std::copy_n(pixels.begin(), bytes, stored);
  // Whatever follows the last pixel says nothing.
  if (width % 8 != 0) stored[bytes - 1] &= static_cast<std::uint8_t>(0xFF00 >> width % 8);
}

/// The first pixel lies in the lowest bits, unlike in all other depths.
void encodeTwoBitData(Row pixels, int width, std::uint8_t* stored) {
  // The bits are merged with |=, so `stored` must be zeroed beforehand, as writeRows does. Pixel 5
  // goes to byte 1, shifted by 2.
  for (int i = 0; i < width; ++i) stored[i / 4] |= (pixels[i] & 3) << i % 4 * 2;
}

void encodeFourBitData(Row pixels, int width, std::uint8_t* stored) {
  // The first pixel of a pair takes the high half; the cast drops what the shift pushes beyond 8
  // bits.
  for (int i = 0; i + 1 < width; i += 2)
    stored[i / 2] = static_cast<std::uint8_t>(pixels[i] << 4 | (pixels[i + 1] & 15));
  // An odd last pixel has no partner: with a width of 5 it fills the high half of byte 2, and the
  // low half is 0.
  if (width % 2 != 0)
    stored[width / 2] = static_cast<std::uint8_t>(pixels[width - 1] << 4);
}

void encodeEightBitData(Row pixels, int width, std::uint8_t* stored) {
  std::copy_n(pixels.begin(), width, stored);
}

// Turns 4 delivered bytes, red first, into 3 stored ones, blue first. The fourth delivered byte is
// dropped.
void encodeTwentyFourBitData(Row pixels, int width, std::uint8_t* stored) {
  std::uint8_t const* from = pixels.data();
  for (int i = 0; i < width; ++i, from += 4, stored += 3) {
    stored[0] = from[2];
    stored[1] = from[1];
    stored[2] = from[0];
  }
}

struct Encoder {
  int storedBits;
  void (*encode)(Row pixels, int width, std::uint8_t* stored);
};

// writeRows looks up its encoder here by depth and expects to find one, so every depth that
// validBitmapInfo accepts needs an entry.
constexpr Encoder encoders[] = {
    {1, encodeOneBitData},   {2, encodeTwoBitData},         {4, encodeFourBitData},
    {8, encodeEightBitData}, {24, encodeTwentyFourBitData},
};

/// Answers what `write` answers. It gets the client's stream when there is one, else that
/// of the new file, and a function that answers whether every byte arrived: only then the
/// file stays.
template <typename Write>
bool writeToFileOrClient(Orvi::FileSpecifier const& file,
                         Orvi::SeekableDataStreamInterface* client, Write write) {
  if (!client) {
    CodecSupport::OutputFile output;
    return output.create(file) &&
           write(output.stream(), [&] { return output.complete(); });
  }
  // The client's stream is opened and closed here, also when `write` throws, but never deleted.
  // Its reset() takes the place of the output file's complete().
  if (!client->open(Orvi::DataStreamInterface::Write)) return false;
  bool isWritten = false;
  try {
    isWritten = write(*client, [&] { return client->reset(); });
  } catch (...) {
    client->close();
    throw;
  }
  client->close();
  return isWritten;
}

}  // namespace

BmpWriteFileFrame::BmpWriteFileFrame(CodecSupport::SideFiles sideFiles)
    : WriteFrameBase(std::move(sideFiles)) {}

// Spreads the levels evenly, so that both ends are exact: 4 levels give 0, 85, 170 and 255. At
// least 2 levels are needed because of the division; the callers pass 4, 16 or 256.
void BmpWriteFileFrame::setGreyPalette(int levels) {
  numEntries_ = levels;
  for (int i = 0; i < levels; ++i) {
    auto const level = static_cast<std::uint8_t>(i * 255 / (levels - 1));
    palette_[i] = RgbQuad(level, level, level);
  }
}

// Model and depth may be set in either order. A depth that is already known is kept if it suits
// the model, and 0 is replaced by the model's default.
bool BmpWriteFileFrame::setDataModel(DataModelAttributes::DataModelType type) {
  switch (type) {
    case DataModelAttributes::TypeRgb:
      // Rows of this model arrive with 32 bits but are stored with 24, so a requested 32 means 24
      // here too.
      if (bitCount_ == 0 || bitCount_ == 32) bitCount_ = 24;
      break;
    case DataModelAttributes::TypeRgbPalette:
      if (bitCount_ == 0) bitCount_ = 8;
      if (!isPaletteDepth(bitCount_)) failBits();
      break;
    case DataModelAttributes::TypeRgbGray:
      if (bitCount_ != 0 && !isPaletteDepth(bitCount_)) failBits();
      setGreyPalette(bitCount_ == 0 ? 256 : 1 << bitCount_);
      break;
    case DataModelAttributes::TypeBitonal:
      // A bitonal image has just one depth, so an earlier one is overwritten. Entry 0 is white and
      // entry 1 black: a set bit is a black pixel.
      bitCount_ = 1;
      numEntries_ = 2;
      palette_[0] = RgbQuad(255, 255, 255);
      palette_[1] = RgbQuad(0, 0, 0);
      break;
    default:
      failBits();
  }
  format_.model = type;
  return true;
}

bool BmpWriteFileFrame::setBitsUsedPerPixel(int bits) {
  if (bits == 16) failBits();
  switch (format_.model) {
    // No model is chosen yet, so the depth is only remembered, and setDataModel judges it later.
    case DataModelAttributes::TypeData:
      bitCount_ = bits;
      break;
    case DataModelAttributes::TypeRgb:
      if (bits != 24 && bits != 32) failBits();
      bitCount_ = 24;
      break;
    case DataModelAttributes::TypeRgbGray:
      if (!isPaletteDepth(bits)) failBits();
      bitCount_ = bits;
      // The number of shades depends on the depth, so the palette has to be built anew: 4 bits
      // need 16 entries.
      setGreyPalette(1 << bits);
      break;
    case DataModelAttributes::TypeRgbPalette:
      if (!isPaletteDepth(bits)) failBits();
      bitCount_ = bits;
      break;
    default:
      if (bits != 1) failBits();
      break;
  }
  return true;
}

bool BmpWriteFileFrame::setNumPaletteEntries(int count) {
  // A count outside 1 to 256 would overrun palette_. It is ignored without an error, and the
  // earlier count stays.
  if (count >= 1 && count <= 256) numEntries_ = count;
  return true;
}

// Reads three bytes for each entry, red first, as many entries as numEntries_ says. The count must
// therefore be set before.
bool BmpWriteFileFrame::setPaletteEntries(unsigned char* entries) {
  for (int i = 0; i < numEntries_; ++i, entries += 3)
    palette_[i] = RgbQuad(entries[0], entries[1], entries[2]);
  return true;
}

Orvi::FormatCodecPropertySetIterator* BmpWriteFileFrame::newPropertySetIterator() {
  auto list = std::make_unique<BmpPropertySetIterator>();
  // Densities are kept per metre, as the file stores them, but properties give them per
  // centimetre.
  BmpDensityProperty const density(pixelsPerMetreX_ / 100.0, pixelsPerMetreY_ / 100.0);
  list->appendProperty(&density);
  CodecSupport::appendCorrelations(sideFiles_.get(), *list);
  return list.release();
}

FormatCodecPropertyInterface* BmpWriteFileFrame::getProperty(
    Orvi::StringBuffer const& name) {
  if (!CodecSupport::sameText(name, CodecSupport::codecText(BmpFormatCodec::DensityText)))
    return nullptr;
  return getProperty(FormatCodecPropertyInterface::DensityProperty);
}

bool BmpWriteFileFrame::setProperty(FormatCodecPropertyInterface const* property) {
  if (auto const* density = dynamic_cast<BmpDensityProperty const*>(property)) {
    double x = 0, y = 0;
    density->getValues(x, y);
    pixelsPerMetreX_ = perMetre(x);
    pixelsPerMetreY_ = perMetre(y);
    return true;
  }
  // Rows come red first, whatever a file that is copied had.
  if (dynamic_cast<BmpChannelOrderProperty const*>(property)) return true;
  return WriteFrameBase::setProperty(property);
}

void BmpWriteFileFrame::resetProperties() { pixelsPerMetreX_ = pixelsPerMetreY_ = 0; }

// Palette indexes and grey levels arrive as one byte each, even when only 2 or 4 bits of them are
// stored.
int BmpWriteFileFrame::deliveredBits() const {
  return format_.model == DataModelAttributes::TypeRgb       ? 32
         : format_.model == DataModelAttributes::TypeBitonal ? 1
                                                             : 8;
}

// Setters can be called in orders that leave model, depth and palette at odds, so the whole is
// checked once more before writing. A 4-bit palette image, for example, may have at most 16
// entries.
bool BmpWriteFileFrame::validBitmapInfo() const {
  if (width() < 1 || height() < 1) return false;
  switch (format_.model) {
    case DataModelAttributes::TypeRgb:
      return bitCount_ == 24 && numEntries_ == 0;
    case DataModelAttributes::TypeRgbPalette:
      return isPaletteDepth(bitCount_) && numEntries_ <= 1 << bitCount_;
    case DataModelAttributes::TypeRgbGray:
      return isPaletteDepth(bitCount_);
    case DataModelAttributes::TypeBitonal:
      return bitCount_ == 1 && numEntries_ == 2;
    default:
      return false;
  }
}

std::int64_t BmpWriteFileFrame::dataOffset() const {
  return headerBytes + 4 * numEntries_;
}

// Stored rows are filled up to a multiple of 4 bytes: 5 pixels of 24 bits are 120 bits, (120 + 31)
// / 32 is 4, and 4 * 4 makes 16 bytes. The 64-bit product can't overflow for wide images.
std::int64_t BmpWriteFileFrame::stride() const {
  return (std::int64_t{bitCount_} * width() + 31) / 32 * 4;
}

bool BmpWriteFileFrame::writeHeaders(Orvi::SeekableDataStreamInterface& output,
                                     bool isSigned) const {
  // The vector starts zeroed, and fields that aren't set below stay 0, among them the compression,
  // where 0 means none. Without `isSigned` the first two bytes are 0 as well.
  std::vector<std::uint8_t> bytes(dataOffset());
  std::uint8_t* const file = bytes.data();
  if (isSigned) std::ranges::copy(signature, file);
  storeLittle<std::uint32_t>(file + 2, dataOffset() + stride() * height());
  storeLittle<std::uint32_t>(file + 10, dataOffset());

  std::uint8_t* const info = file + BmpHeader::fileHeaderBytes;
  storeLittle<std::uint32_t>(info, BmpHeader::infoSize);
  storeLittle<std::int32_t>(info + 4, width());
  // A positive height tells readers that the bottom row comes first, which is the order writeRows
  // keeps.
  storeLittle<std::int32_t>(info + 8, height());
  storeLittle<std::uint16_t>(info + 12, 1);
  storeLittle<std::uint16_t>(info + 14, bitCount_);
  storeLittle<std::uint32_t>(info + 20, stride() * height());
  storeLittle<std::int32_t>(info + 24, pixelsPerMetreX_);
  storeLittle<std::int32_t>(info + 28, pixelsPerMetreY_);
  storeLittle<std::uint32_t>(info + 32, numEntries_);

  for (int i = 0; i < numEntries_; ++i)
    std::copy_n(palette_[i].bytes.begin(), 4, file + headerBytes + 4 * i);
  return output.write(static_cast<int>(bytes.size()), bytes.data());
}

// Needs a frame that passed validBitmapInfo, for the lookup of the encoder and the division by the
// stride.
bool BmpWriteFileFrame::writeRows(Orvi::SeekableDataStreamInterface& output,
                                  Orvi::RowIteratorInterface& rows) const {
  auto const& encoder = *std::find_if(std::begin(encoders), std::end(encoders),
                                      [&](auto& e) { return e.storedBits == bitCount_; });

  // The top row goes to the end of the file. Blocks of rows are filled from their end, so
  // that each is written at once.
  int const blockRows =
      static_cast<int>(std::clamp<std::int64_t>(blockBytes / stride(), 1, height()));
  std::vector<std::uint8_t> block;
  int waiting = 0;
  // `rowsDone` counts from the top, so the block starts height() - rowsDone rows behind the
  // headers. With 100 rows in blocks of 87, the first flush writes 87 rows from stored row 13 on,
  // the second the remaining 13 from stored row 0. These lie at the end of the block, hence the
  // index.
  auto const flush = [&](int rowsDone) {
    std::size_t const bytes = waiting * stride();
    std::int64_t const position = dataOffset() + (height() - rowsDone) * stride();
    waiting = 0;
    return CodecSupport::seekTo(output, position) &&
           output.write(static_cast<int>(bytes), &block[block.size() - bytes]);
  };
  return CodecSupport::forEachRow(rows, [&](std::span<std::uint8_t> pixels, int row) {
    // Zeroes the block each time it is begun: the padding of the rows must be 0, and
    // encodeTwoBitData only adds bits.
    if (waiting == 0) block.assign(blockRows * stride(), 0);
    ++waiting;
    encoder.encode(pixels, width(), &block[block.size() - waiting * stride()]);
    // Writes when the block is full or the last row has come; otherwise the row just waits.
    return (waiting < blockRows && row + 1 < height()) || flush(row + 1);
  });
}

BmpWriteFile::BmpWriteFile(BmpFormatCodec const& codec) : WriteFileBase(codec) {}

BmpWriteFile::BmpWriteFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream)
    : WriteFileBase(codec),
      clientStream_(dynamic_cast<Orvi::SeekableDataStreamInterface*>(stream)) {}

Orvi::WriteImageFileFrameInterface* BmpWriteFile::newWriteImageFileFrameInterface() {
  return new BmpWriteFileFrame(CodecSupport::newSideFiles(codec_, file_));
}

int BmpWriteFile::writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                                      Orvi::RowIteratorInterface* rows) {
  auto& bmpFrame = CodecSupport::requireFrame<BmpWriteFileFrame>(frame, rows);
  CodecSupport::requireSize(*rows, bmpFrame.height(), bmpFrame.width(),
                            bmpFrame.deliveredBits());
  // Has to precede the size test, which divides by the stride: a width and depth of at least 1
  // keep that from being 0.
  if (!bmpFrame.validBitmapInfo())
    fail("Parameters Set mismatch", FormatCodecException::ParametersMismatch);
  if (isWritten_)
    fail("BMP does not support multiple frames", FormatCodecException::MultipleFrames);
  std::int64_t const largest = clientStream_ ? largestStream : largestFile;
  // Dividing instead of multiplying avoids overflow. The test passes just when headers and rows
  // together fit into `largest`.
  if ((largest - bmpFrame.dataOffset()) / bmpFrame.stride() < bmpFrame.height())
    fail("Image too large for BMP", FormatCodecException::InvalidDimensions);

  // The file has its full size from the first rows on. One of our own is signed last, so
  // that it doesn't pass for a picture when the host dies half-way.
  bool const signsLast = !clientStream_;
  return writeToFileOrClient(file_, clientStream_, [&](auto& output, auto complete) {
    auto const sign = [&] {
      return CodecSupport::seekTo(output, 0) && output.write(sizeof signature, signature);
    };
    return bmpFrame.writeHeaders(output, !signsLast) &&
           bmpFrame.writeRows(output, *rows) && bmpFrame.finish(bmpFrame.bitCount(), [&] {
             // isWritten_ becomes true only once everything has arrived, so a frame that failed
             // doesn't count as the one image allowed. The signature must be in place before
             // complete() is asked.
             return isWritten_ = (!signsLast || sign()) && complete();
           });
  });
}
