/*
 * Works out where a block of pixels starts within a NITF file. The constructor settles the base of
 * the pixels, reads a mask table where there is one, and sets up a scanner when JPEG blocks have
 * no records. After that, position() asks these sources in a fixed order: mask records first, then
 * the scanner, then plain arithmetic. A mask table that can't be read makes the whole map answer
 * `lost`.
 */
#include "formats/NITF/NITFBlockMap.h"

#include <bit>

#include "formats/common/CodecSupport.h"
#include "formats/NITF/NITFFileHeader.h"
#include "formats/NITF/NITFImageHeader.h"
#include "formats/NITF/NITFJpegScanner.h"

namespace {

constexpr int recordBytes = 4;
constexpr std::uint32_t notRecorded = 0xFFFFFFFF;

}  // namespace

NITFBlockMap::NITFBlockMap(NITFImageHeader const& image, NITFFileHeader const& file,
                           NITFSegmentInfo const& segment,
                           Orvi::SeekableDataStreamInterface& stream)
    : image_(image),
      blocksPerBand_(std::int64_t{image.getBlocksPerRow()} * image.getBlocksPerColumn()),
      unitsPerByte_(image.needAlign() ? 8 : 1),
      base_(segment.dataStart) {
  bool const isMasked =
      std::string_view(image.getIC()).find_first_of("Mm") != std::string_view::npos;
  std::int64_t const end = segment.dataStart + segment.dataLength;
  bool isRead = true;
  if (isMasked) {
    isRead = readMaskTable(file, segment.dataStart, end, true, stream);
  } else if (image.isVQ()) {
    // Such RPF files can have a mask table too, which stands elsewhere.
    auto const* const mask = file.findLocation(NITFLocation::Mask);
    // An offset of zero counts as no mask table.
    if (mask && mask->offset > 0)
      isRead = readMaskTable(file, mask->offset, CodecSupport::streamSize(stream), false,
                             stream);
  }
  if (!isRead) {
    base_ = lost;
    return;
  }
  // Some RPF files have a mask table that is a few bytes off about where the pixels are.
  auto const* const codes = file.findLocation(NITFLocation::SpatialData);
  if (image.isVQ() && codes &&
      (!isMasked || (codes->offset >= segment.dataStart && codes->offset < end)))
    base_ = codes->offset;
  // Recorded offsets make a search needless. The scanner comes last because it starts from the
  // final `base_`.
  if (image.isJPEG() && records_.empty())
    scanner_ = std::make_unique<NITFJpegScanner>(stream, base_, end);
}

// Stands here because the header only declares NITFJpegScanner, and `unique_ptr` needs the
// complete type to delete it.
NITFBlockMap::~NITFBlockMap() = default;

bool NITFBlockMap::readMaskTable(NITFFileHeader const& file, std::int64_t start,
                                 std::int64_t end, bool hasOffset,
                                 Orvi::SeekableDataStreamInterface& stream) {
  std::int64_t used = 0;
  auto const take = [&](std::int64_t count) {
    // Checked before the load, against what is left of the room, so that a damaged length can't
    // lead past `end`.
    if (count > end - start - used) CodecSupport::failCorrupt();
    used += count;
    return NITFFieldReader::load(stream, start + used - count, count);
  };
  return NITFFieldReader::succeeds([&] {
    auto const bytes = take(hasOffset ? 10 : 6);
    CodecSupport::ByteCursor head(bytes, std::endian::big);
    std::int64_t const tableBytes = hasOffset ? head.take<std::uint32_t>() : 0;
    bool const hasBlockMask = head.take<std::uint16_t>() == recordBytes;
    bool const hasPadMask = head.take<std::uint16_t>() == recordBytes;
    int const padBits = head.take<std::uint16_t>();
    // The pad code directly follows the head: 12 bits take (12 + 7) / 8 = 2 bytes. It must be
    // taken even without a block mask, and before the records, which come after it.
    takePadCode(padBits, take((padBits + 7) / 8));
    base_ += tableBytes;
    if (!hasBlockMask) return;

    // With 4 blocks, 3 bands and both masks, records by band take 2 * 48 bytes. After a head and
    // pad code of 11 bytes, that needs a table of 107, while shared records would end at 11 + 2 *
    // 16 = 43.
    std::int64_t const forAllBands = blocksPerBand_ * image_.getBandCount() * recordBytes;
    // Writers of version 2.0 disagree on whether interleaved bands have records of their
    // own. The room in the table tells.
    bool const isByBand =
        image_.getIMODE() == NITFImageHeader::BandSequential ||
        (file.isVersion20() && used + forAllBands * (hasPadMask ? 2 : 1) <= tableBytes);
    records_ = take(isByBand ? forAllBands : blocksPerBand_ * recordBytes);
  });
}

void NITFBlockMap::takePadCode(int bits, std::vector<std::uint8_t> const& code) {
  // Codes of 1, 2, 4 or 8 bytes make a pad value. One of 24 bits has 3 bytes and is ignored, like
  // an empty one, so padBits() stays 0.
  if (!std::has_single_bit(code.size()) || code.size() > sizeof padValue_) return;
  padBits_ = bits;
  // The first byte ends up highest: 0x01 and 0x02 give 0x0102.
  for (std::uint8_t const byte : code) padValue_ = padValue_ << 8 | byte;
}

std::int64_t NITFBlockMap::position(int blockColumn, int blockRow, int band) const {
  // recordedPosition() indexes the table without a check of its own, so numbers out of range have
  // to stop here.
  if (base_ == lost || blockColumn < 0 || blockColumn >= image_.getBlocksPerRow() ||
      blockRow < 0 || blockRow >= image_.getBlocksPerColumn() || band < 0 ||
      band >= image_.getBandCount())
    return lost;
  std::int64_t const block =
      blockColumn + std::int64_t{blockRow} * image_.getBlocksPerRow();
  if (!records_.empty()) return recordedPosition(block, band);
  // Streams are numbered through all blocks of one band before the next: with 4 blocks a band,
  // block 1 of band 2 is number 9.
  if (scanner_) return scanner_->find(block + band * blocksPerBand_).value_or(lost);
  if (image_.isVQ()) return base_ + block * vqBytes;
  if (image_.isJPEG2000()) return block == 0 && band == 0 ? base_ : lost;
  // The offsets of block and band are already in the unit of the result, so just `base_` is
  // converted from bytes.
  return base_ * unitsPerByte_ + block * image_.getBlockOffset() +
         band * image_.getBandOffset();
}

std::int64_t NITFBlockMap::recordedPosition(std::int64_t block, int band) const {
  // The size of the table tells its layout. An image of one band counts as shared, which gives the
  // same index because `band` is then 0.
  bool const isByBand = std::ssize(records_) > blocksPerBand_ * recordBytes;
  std::int64_t const index = isByBand ? block + band * blocksPerBand_ : block;
  auto const offset =
      CodecSupport::loadBig<std::uint32_t>(&records_[index * recordBytes]);
  if (offset == notRecorded) return notPresent;
  return (base_ + offset) * unitsPerByte_ +
         (isByBand ? 0 : band * image_.getBandOffset());
}
