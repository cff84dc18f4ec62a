/*
 * Decodes single strips or tiles and delivers their pixels. read checks under the handle's lock
 * whether the stored data can fill a block, blanks the memory and has each plane decoded; planes
 * lie one after the other in the block. decodePlane picks the way: gaps are filled, plain data
 * read directly, facsimiles and LZW go to their own decoders, and libtiff takes what is left or
 * what these give up. Samples that need conversion are first decoded to a buffer of their own.
 * deliver and readPixels then turn decoded lines into rows of pixels.
 */
#include "formats/TIFF/TiffBlocks.h"

#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/base/ORVIException.h"
#include "core/model/DataModel.h"

namespace {

/// Of colours after their conversion.
TiffLayout convertedLayout() {
  TiffLayout layout;
  layout.photometric = TiffLayout::Rgb;
  layout.bitsPerSample = 8;
  layout.samplesPerPixel = 3;
  layout.model = Orvi::DataModelAttributes::TypeRgb;
  layout.bits = Orvi::DataModelAttributes::Bits32;
  return layout;
}

}  // namespace

// Sizes of 0, below 0 or above 2147483647 throw just as a failed allocation does, so a buffer made
// here has memory.
TiffBuffer::TiffBuffer(std::int64_t bytes) : size_(bytes) {
  if (bytes > 0 && bytes <= std::numeric_limits<std::int32_t>::max())
    bytes_.reset(
        static_cast<std::uint8_t*>(std::calloc(1, static_cast<std::size_t>(bytes))));
  if (!bytes_)
    throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("Allocation failed!"));
}

// The sizes build on each other in the order of the members: pixels_ and width_ give lineBytes_,
// which with length_ gives planeBytes_. Lines are rounded up to whole bytes, so 10 pixels of 1 bit
// take 2. Where samples are converted, these are the sizes after conversion.
TiffBlocks::TiffBlocks(TiffHandle& handle, TiffLayout const& layout, int sample)
    : handle_(handle),
      layout_(layout),
      pixels_(layout.needsConversion() ? convertedLayout() : layout, sample),
      gap_(layout),
      width_(layout.isTiled ? layout.tileWidth : layout.columns),
      length_(layout.isTiled ? layout.tileLength : layout.rowsPerStrip),
      lineBytes_((width_ * pixels_.pixelBits() + 7) / 8),
      planeBytes_(lineBytes_ * length_),
      blank_(layout.isCcitt() && layout.photometric == TiffLayout::BlackIsZero ? 0xFF
                                                                               : 0) {
  if (layout.isCcitt()) fax_ = std::make_unique<TiffFaxDecoder>(handle, layout, width_);
  if (layout.needsConversion())
    colors_ = std::make_unique<TiffYCbCr>(handle.get(), layout);
  else
    lzw_ = TiffLzwDecoder::create(handle, layout, lineBytes_);
}

// Halves the length while it is even and half a block still has 16 KB. With 1024 bytes a line, 256
// lines shrink to 16. Halving keeps the length a divisor of the old one, so no part crosses the
// end of a tile.
void TiffBlocks::shorten() {
  constexpr std::int64_t fewestBytes = 16 * 1024;  // that are worth a call
  if (!layout_.isPlain()) return;
  while (length_ % 2 == 0 && length_ / 2 * lineBytes_ >= fewestBytes) length_ /= 2;
  // bytes and deliver reckon with this size, so it has to follow the length.
  planeBytes_ = lineBytes_ * length_;
}

bool TiffBlocks::read(std::int64_t row, std::int64_t column, std::uint8_t* block,
                      bool isNewMemory) {
  // Held until the block is decoded, as all of these steps work on the one libtiff handle.
  std::scoped_lock const lock(handle_.lock());
  if (!isPlausible(row, column)) return false;
  // Nothing of another block stays where this one has no data.
  if (!isNewMemory || blank_ != 0)
    std::memset(block, blank_, static_cast<std::size_t>(bytes()));
  return decode(row, column, block);
}

std::uint32_t TiffBlocks::indexOf(std::int64_t row, std::int64_t column,
                                  int plane) const {
  auto const x = static_cast<std::uint32_t>(column);
  auto const y = static_cast<std::uint32_t>(row);
  auto const sample = static_cast<std::uint16_t>(plane);
  return layout_.isTiled ? TIFFComputeTile(handle_.get(), x, y, 0, sample)
                         : TIFFComputeStrip(handle_.get(), y, sample);
}

bool TiffBlocks::isPlausible(std::int64_t row, std::int64_t column) const {
  std::uint64_t const most = layout_.mostBytesFromOne();
  std::uint32_t const index = indexOf(row, column, pixels_.planes()[0]);
  // A limit of 0 means that none is known. A block without an offset needs no data, since
  // decodePlane treats it as a gap.
  if (most == 0 || handle_.offsetOf(index) == 0) return true;
  // The last strip can be shorter: with 100 rows and strips of 64, the one at row 64 has 36 lines.
  // A tile is stored in full.
  std::int64_t const lines =
      layout_.isTiled ? length_ : std::min(length_, layout_.rows - row);
  // Pixels that share a colour take fewer bytes than they are delivered in.
  std::int64_t const size =
      colors_ ? colors_->storedBytes(width_, lines) / (layout_.isSeparate ? 3 : 1)
              : lines * lineBytes_;
  // Plain data are read whatever their byte count says.
  std::uint64_t const there = layout_.compression == TiffLayout::NoCompression
                                  ? handle_.size()
                                  : TIFFGetStrileByteCount(handle_.get(), index);
  // The division rounds down, so a doubtful case is let through to the decoder.
  return static_cast<std::uint64_t>(size) / most <= there;
}

bool TiffBlocks::decode(std::int64_t row, std::int64_t column, std::uint8_t* block) {
  if (colors_) {
    // The stored samples have another size than the converted block, so they get their own buffer.
    // Separate planes take a third of it each: 300 bytes are split into 3 times 100.
    std::int64_t const size = colors_->storedBytes(width_, length_);
    TiffBuffer const stored(size);
    std::span<std::uint8_t> const all(stored.data(), static_cast<std::size_t>(size));
    std::size_t const planes = layout_.isSeparate ? 3 : 1;
    for (std::size_t i = 0; i < planes; ++i)
      if (!decodePlane(row, column, static_cast<int>(i),
                       all.subspan(i * all.size() / planes, all.size() / planes)))
        return false;
    colors_->convert(stored.data(), width_, length_, block);
    return true;
  }
  auto const size = static_cast<std::size_t>(planeBytes_);
  for (int const plane : pixels_.planes()) {
    if (!decodePlane(row, column, plane, {block, size})) return false;
    block += size;
  }
  return true;
}

bool TiffBlocks::decodePlane(std::int64_t row, std::int64_t column, int plane,
                             std::span<std::uint8_t> samples) {
  tiff* const handle = handle_.get();
  std::uint32_t const index = indexOf(row, column, plane);
  std::uint64_t const offset = handle_.offsetOf(index);
  // libtiff would take the file's first bytes.
  if (offset == TiffHandle::unknownOffset) return false;
  if (offset == 0) {
    // Facsimiles keep the blank value that read has put there.
    if (!fax_) gap_.fillZeros(handle, samples);
    return true;
  }
  if (layout_.isPlain()) {
    // After shorten a block can begin inside a tile. With tiles of 256 lines, 1024 bytes a line
    // and row 272, 16 lines or 16384 bytes are skipped.
    std::int64_t const before = row % layout_.tileLength * lineBytes_;
    return handle_.readSamplesAt(offset + static_cast<std::uint64_t>(before), layout_,
                                 samples) == std::ssize(samples);
  }
  if (fax_) {
    if (!fax_->start(index)) return false;
    // Data that end early still count as read, and so do damaged ones outside Group 3. Damaged
    // Group 3 data go on to libtiff, which decodes the block again into the same memory.
    auto const result = fax_->decode(samples);
    // After damage libtiff finds later rows again, where they have a code to find.
    if (result != TiffFaxDecoder::Result::Damaged ||
        layout_.compression != TiffLayout::CcittGroup3)
      return true;
  }
  if (lzw_) {
    std::int64_t const lines =
        layout_.isTiled ? length_ : std::min(length_, layout_.rows - row);
    // Just the lines inside the image are asked for, as a last strip holds no more. On failure
    // libtiff decodes the block from its start.
    if (lzw_->decode(index, samples.first(static_cast<std::size_t>(lines * lineBytes_))))
      return true;
  }
  auto const size = static_cast<tmsize_t>(samples.size());
  tmsize_t const got = layout_.isTiled
                           ? TIFFReadEncodedTile(handle, index, samples.data(), size)
                           : TIFFReadEncodedStrip(handle, index, samples.data(), size);
  // A facsimile that libtiff can't finish is still delivered, with whatever rows were decoded.
  return got >= 0 || fax_;
}

bool TiffBlocks::readPixels(std::int64_t row, std::int64_t column, std::uint8_t* pixels) {
  std::int64_t const rowBytes =
      (width_ * Orvi::DataModel::bitsPerPixel(layout_.bits) + 7) / 8;
  // Lines of the block that lie in the image: 36 for row 64 of 100 with blocks of 64, and 0 for a
  // block below it.
  std::int64_t const inside = std::clamp<std::int64_t>(layout_.rows - row, 0, length_);
  auto const clearFrom = [&](std::int64_t line) {
    std::memset(pixels + line * rowBytes, 0,
                static_cast<std::size_t>((length_ - line) * rowBytes));
  };
  // A block wholly outside the image is cleared and answered with false, without touching the
  // file.
  if (column >= layout_.columns || inside == 0) {
    clearFrom(0);
    return false;
  }
  // Samples that already have the form of the pixels are decoded in place, without a second
  // buffer. Lines below the image are cleared afterwards, since a tile can store anything there;
  // after a failure the whole block is cleared.
  if (pixels_.areStoredSo()) {
    bool const isRead = read(row, column, pixels, false);
    clearFrom(isRead ? inside : 0);
    return isRead;
  }
  TiffBuffer const block(bytes());
  bool const isRead = read(row, column, block.data(), true);
  clearFrom(isRead ? inside : 0);
  for (std::int64_t line = 0; isRead && line < inside; ++line)
    deliver(block.data(), line, 0, width_, pixels + line * rowBytes, 0);
  return isRead;
}

void TiffBlocks::deliver(std::uint8_t const* block, std::int64_t line, std::int64_t first,
                         std::int64_t count, std::uint8_t* row, std::int64_t at) const {
  std::array<std::uint8_t const*, 8> lines;
  std::size_t const planes = pixels_.planes().size();
  for (std::size_t i = 0; i < planes; ++i)
    lines[i] = block + static_cast<std::int64_t>(i) * planeBytes_ + line * lineBytes_;
  pixels_.deliver({lines.data(), planes}, first, count, row, at);
}
