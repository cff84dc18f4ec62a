/*
 * Gives access to the frames of a NITF file by rows, by tiles and through their properties.
 * NITFReadFile keeps the data set and makes a frame object for an index; that object works out
 * size, palette and pixel format while it is constructed. After that, getRowIterator and readTile
 * each choose a reader by compression and sample size, both testing the same image header.
 * Properties are collected anew for each request that needs the list.
 */
#include "formats/NITF/NITFReadFile.h"

#include <algorithm>
#include <vector>

#include "formats/NITF/NITFFormatCodec.h"
#include "formats/NITF/NITFJ2K.h"
#include "formats/NITF/NITFPropertySetIterator.h"

using Attributes = Orvi::DataModelAttributes;
using Property = Orvi::FormatCodecPropertyInterface;
using namespace NITFLocal;

namespace {

// Limits only the offer of direct tile access; the tile size is still answered for larger square
// blocks.
constexpr int largestTileEdge = 1024;

struct SampleFormat {
  int bits;
  Attributes::BitsPerPixel bitsPerPixel;
  Attributes::DataModelType integerModel, realModel;
};

// Needs an entry for each number of bits a frame can have, since choosePixelFormat uses the entry
// it finds without a further test.
constexpr SampleFormat sampleFormats[] = {
    {1, Attributes::Bits1, Attributes::TypeBitonal, Attributes::TypeBitonal},
    {8, Attributes::Bits8, Attributes::TypeRgbGray, Attributes::TypeRgbGray},
    {16, Attributes::Bits16, Attributes::TypeRgbGray16i, Attributes::TypeRgbGray16f},
    {32, Attributes::Bits32, Attributes::TypeRgbGray32i, Attributes::TypeRgbGray32f},
    {64, Attributes::Bits64, Attributes::TypeData, Attributes::TypeData},
};

}  // namespace

NITFReadFile::NITFReadFile(NITFFormatCodec const& codec, Orvi::FileSpecifier const& file,
                           Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), dataSet_(file) {}

int NITFReadFile::numFrames() const { return dataSet_.getNumFrames(); }

// The index is tested first because the frame's constructor throws for one that doesn't exist,
// while callers here get null.
Orvi::ReadImageFileFrameInterface* NITFReadFile::getFrame(int index) {
  if (!dataSet_.getFrame(index)) return nullptr;
  return withSideFiles(std::make_unique<NITFReadFileFrame>(dataSet_, index));
}

NITFReadFileFrame::NITFReadFileFrame(NITFDataSet const& dataSet, int index)
    : frame_(dataSet, index), image_(frame_.image), view_(dataSet.InitJ2K(index)) {
  format_.rows = image_.getRows();
  format_.columns = image_.getColumns();
  readPalette();
  choosePixelFormat();
}

NITFReadFileFrame::~NITFReadFileFrame() = default;

// Fills the palette with three bytes per entry, red, green and blue in turn. A composite frame has
// no single band to take a map from and is left without one.
void NITFReadFileFrame::readPalette() {
  if (frame_.isComposite()) return;
  NITFBandInfo const& band = image_.getBandInfo()[frame_.band];
  // With 216 colours and a pad code of 216, the count becomes 217; with a pad code of 0 it stays
  // 216. The cast to 8 bits keeps the pad from asking for more than 256 entries.
  int count = std::min(band.numEntries, NITFBandInfo::maxEntries);
  // Maps pad with the index behind their last colour: it needs an entry too, a black one.
  if (image_.hasPalette(frame_.band))
    count = std::max(count, static_cast<std::uint8_t>(image_.getNoDataValue()) + 1);
  for (int i = 0; i < count; ++i)
    for (int plane = 0; plane < 3; ++plane)
      format_.palette.push_back(band.lookUp(plane, i));
  // Unlike in other formats, a set bit is white.
  if (format_.palette.empty() && image_.getBitsPerSample() == 1)
    format_.palette = {0, 0, 0, 255, 255, 255};
}

void NITFReadFileFrame::choosePixelFormat() {
  bool const isReal = image_.getPVType() == NITFImageHeader::Real;
  if (isReal) format_.dataType = Attributes::DataFloat;
  if (image_.getPVType() == NITFImageHeader::SignedInteger)
    format_.dataType = Attributes::DataSigned;

  auto const& samples =
      *std::ranges::find(sampleFormats, frame_.bitsPerPixel(), &SampleFormat::bits);
  format_.bitsPerPixel = samples.bitsPerPixel;
  format_.model = isReal ? samples.realModel : samples.integerModel;
  // Neither number alone is enough: 11 significant bits stored in 16 give 11, while a header that
  // claims 16 for samples of 12 gives 12.
  format_.bitsUsed = std::min(image_.getABPP(), image_.getBitsPerSample());
  // Replaces the model chosen above by sample size, so it has to come after it.
  if (frame_.isComposite()) {
    format_.model = Attributes::TypeRgb;
    format_.bitsUsed = 24;
  } else if (image_.hasPalette(frame_.band)) {
    format_.model = Attributes::TypeRgbPalette;
  }
}

// A tile's size is answered as one edge, which can describe a block only if it is square.
bool NITFReadFileFrame::hasSquareBlocks() const {
  return image_.getBlockWidth() == image_.getBlockHeight();
}

bool NITFReadFileFrame::isSupportedAccessMethod(AccessMethod method) const {
  if (method == DirectTiles)
    return hasSquareBlocks() && image_.getBlockHeight() <= largestTileEdge;
  if (method == SubRegionRows) return image_.isUncompressed() || image_.isJPEG2000();
  return method == SequentialRows;
}

int NITFReadFileFrame::index() const { return frame_.index; }

// Compression is tested before sample size, so a 12-bit JPEG 2000 frame goes to its own iterator
// and only what is left can reach the 12-bit one. A JPEG 2000 frame without a view gives null.
Orvi::RowIteratorInterface* NITFReadFileFrame::getRowIterator() {
  if (image_.isJPEG()) return new NITFRowIterator_JPEG_8(frame_);
  if (image_.isVQ()) return new NITFRowIterator_VQ_8(frame_);
  if (image_.isJPEG2000())
    return view_ ? new NITFRowIteratorUC_J2K(frame_, *view_) : nullptr;
  if (image_.getBitsPerSample() == 12)
    return new NITFRowIteratorUC_12Bit_Uncompressed(frame_);
  return new NITFRowIteratorUC_Uncompressed(frame_);
}

bool NITFReadFileFrame::canProvideTileSize(int, int*) const { return hasSquareBlocks(); }

// The wanted edge is ignored: the file's blocks set the size, and 0 means that they aren't square.
int NITFReadFileFrame::getTileSize(int) {
  return hasSquareBlocks() ? image_.getBlockWidth() : 0;
}

bool NITFReadFileFrame::getTileData(unsigned int tileRow, unsigned int tileColumn,
                                    unsigned char* pixels) {
  if (!pixels || tileRow >= static_cast<unsigned>(image_.getBlocksPerColumn()) ||
      tileColumn >= static_cast<unsigned>(image_.getBlocksPerRow()))
    return false;
  // readTile takes the column first, so the two are swapped here. A block that the file doesn't
  // hold counts as read, and the caller gets the fill made beforehand.
  int const result =
      readTile(static_cast<int>(tileColumn), static_cast<int>(tileRow), pixels);
  return result != Failure;
}

int NITFReadFileFrame::tilePixels() const {
  return CodecSupport::checkedSize({image_.getBlockWidth(), image_.getBlockHeight()});
}

int NITFReadFileFrame::readTile(int column, int row, std::uint8_t* pixels) const {
  NITFDataSet const& dataSet = frame_.dataSet;
  if (image_.isJPEG2000()) return readJ2KTile(column, row, pixels);
  if (image_.getBitsPerSample() == 12) return read12BitTile(column, row, pixels);
  // Done before reading, so that a block missing from the file shows as pad. The two kinds handled
  // above don't come here because they prepare their buffers themselves.
  frame_.fillWithPad(pixels, tilePixels());
  if (image_.isUncompressed()) return dataSet.ReadBlock(index(), column, row, pixels);
  if (image_.isVQ()) return dataSet.ReadBlock_VQ_8(index(), column, row, pixels);
  if (frame_.isComposite()) return readJpegColourTile(column, row, pixels);
  return dataSet.ReadBlock_JPEG_8(index(), column, row, pixels);
}

// The packed buffer is filled with pad, not `pixels`, since the expansion overwrites the whole
// tile whatever the result was. A block of 64 by 64 pixels takes 6144 bytes packed and 8192
// expanded.
int NITFReadFileFrame::read12BitTile(int column, int row, std::uint8_t* pixels) const {
  std::vector<std::uint8_t> packed(CodecSupport::storedRowBytes(tilePixels(), 12));
  frame_.fillWithPad(packed.data(), tilePixels());
  int const result = frame_.dataSet.ReadBlockAligned(index(), column, row, packed.data());
  NITFUtil::Expand_12_16(tilePixels(), reinterpret_cast<unsigned short*>(pixels),
                         packed.data());
  return result;
}

int NITFReadFileFrame::readJpegColourTile(int column, int row,
                                          std::uint8_t* pixels) const {
  std::vector<std::uint8_t> colours(CodecSupport::checkedSize({tilePixels(), 3}));
  int const result =
      frame_.dataSet.ReadBlock_JPEG_8(index(), column, row, colours.data());
  // Without success the tile keeps the pad that readTile put there.
  if (result == Success) widenNITFColours(colours.data(), tilePixels(), pixels);
  return result;
}

// Blocks at the right and bottom edge are cut to the image, with inclusive bounds: for 1000
// columns and blocks of 256, block column 3 covers 768 to 999. The rest of the tile stays 0, and
// rowBytes remains that of a whole block, so rows keep their places.
int NITFReadFileFrame::readJ2KTile(int column, int row, std::uint8_t* pixels) const {
  int const width = image_.getBlockWidth();
  int const height = image_.getBlockHeight();
  std::size_t const rowBytes = CodecSupport::storedRowBytes(width, frame_.bitsPerPixel());
  std::fill_n(pixels, rowBytes * height, 0);
  Jp2View::Area const area{column * width, row * height,
                           std::min((column + 1) * width, format_.columns) - 1,
                           std::min((row + 1) * height, format_.rows) - 1};
  // A block that lies wholly outside the image has nothing to decode; its tile stays 0.
  if (area.left > area.right || area.top > area.bottom) return NotPresent;
  return view_ && view_->read(image_, frame_.band, area, area.top,
                              area.bottom - area.top + 1, pixels, rowBytes)
             ? Success
             : Failure;
}

Orvi::FormatCodecPropertySetIterator* NITFReadFileFrame::newPropertySetIterator() {
  std::unique_ptr<NITFPropertySetIterator> list(
      NITFPropertySetIterator::createIterator(&frame_.dataSet, index()));
  return withSideFiles(std::move(list));
}

Property* NITFReadFileFrame::getProperty(Property::PropertyIdentifier identifier) {
  // Every opening asks for these, which no frame has: not worth making the list.
  if (identifier == Property::TransparencyProperty ||
      identifier == Property::ChannelOrderProperty)
    return nullptr;
  return ReadFrameBase::getProperty(identifier);
}

// Builds the whole list and returns a clone of the first match, as the list and its members are
// gone on return. The clone is the caller's; without a match the answer is null.
Property* NITFReadFileFrame::getProperty(Orvi::StringBuffer const& name) {
  std::unique_ptr<CodecSupport::PropertyList> const list(newPropertySetIterator());
  for (list->start(); !list->endOfList(); list->step())
    if (isSameString(list->openProperty()->getName(), name))
      return list->openProperty()->clone();
  return nullptr;
}
