/*
 * Gathers rows of a page into strips or tiles and writes them through libtiff. The strip and tile
 * composers copy rows into a buffer and pass each full unit to a TiffUnitWriter, which codes LZW
 * and facsimiles itself and writes the result raw, or lets libtiff code the unit. The scanline
 * composer hands its rows straight to libtiff. The tags for compression, fill order and size must
 * be set before a composer is made, because the constructors read them. Units are numbered in the
 * order in which they fill, so rows have to come from the top.
 */
#include "formats/TIFF/TiffComposers.h"

#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <new>

namespace {

/// Coders flush a buffer that is too small for all they write, but not all of them look
/// before they write the first bytes. And only one with room for a whole strip or tile
/// gets Deflate done the fast way.
void setWriteBuffer(tiff* file, std::size_t bytes) {
  // With a null buffer libtiff allocates its own of the given size.
  TIFFWriteBufferSetup(file, nullptr,
                       static_cast<tmsize_t>(std::max<std::size_t>(8192, bytes)));
}

struct FaxCoding {
  int compression;
  CCITT::EncodeMethod method;
  std::uint32_t flags;
};

constexpr FaxCoding faxCodings[] = {
    {COMPRESSION_CCITTRLE, CCITT::ModifiedHuffman,
     CCITT::ByteAlignedRows | CCITT::WithoutEol},
    {COMPRESSION_CCITTRLEW, CCITT::ModifiedHuffman,
     CCITT::WordAlignedRows | CCITT::WithoutEol},
    {COMPRESSION_CCITTFAX3, CCITT::Group3OneDimensional, CCITT::NoFlags},
    {COMPRESSION_CCITTFAX4, CCITT::Group4, CCITT::NoFlags},
};

}  // namespace

TiffUnitWriter::TiffUnitWriter(tiff* file, std::size_t largestUnit)
    : file_(file), isTiled_(TIFFIsTiled(file) != 0) {
  std::uint16_t compression = COMPRESSION_NONE, fillOrder = FILLORDER_MSB2LSB;
  TIFFGetField(file, TIFFTAG_COMPRESSION, &compression);
  TIFFGetField(file, TIFFTAG_FILLORDER, &fillOrder);
  bool const isReversed = fillOrder == FILLORDER_LSB2MSB;
  // LzwEncoder puts the highest bit first, so files with the other fill order are left to libtiff.
  if (compression == COMPRESSION_LZW && !isReversed) {
    capacity_ = LzwEncoder::largestSize(largestUnit);
    lzw_ = std::make_unique<LzwEncoder>();
  }
  for (auto const& coding : faxCodings) {
    if (coding.compression != compression) continue;
    // Rarely too little, and then libtiff does it.
    capacity_ = largestUnit + (1 << 20);
    fax_.reset(CCITTEncoder::construct());
    // The coder needs the width of a row within a unit, which for tiles is that of the tile and
    // not of the image.
    std::uint32_t width = 0;
    TIFFGetField(file, isTiled_ ? TIFFTAG_TILEWIDTH : TIFFTAG_IMAGEWIDTH, &width);
    fax_->setupEncoder(
        coding.method,
        isReversed ? CCITT::LeastSignificantFirst : CCITT::MostSignificantFirst,
        CCITT::EncodeFlags(coding.flags), static_cast<int>(width));
  }
  // A capacity of 0 means that no coder here fits. That and a failed allocation both leave
  // `coded_` null, and libtiff then does the coding.
  if (capacity_ > 0) coded_.reset(new (std::nothrow) std::uint8_t[capacity_]);
  // A tenth and 64 bytes more leave room for data that grow when coded: a unit of 100000 bytes
  // gets 110064. Raw writes don't need this buffer.
  if (!coded_) setWriteBuffer(file, largestUnit + largestUnit / 10 + 64);
}

std::size_t TiffUnitWriter::encode(std::uint8_t* bytes, std::size_t count) {
  if (!coded_) return 0;
  if (lzw_) return lzw_->encode({bytes, count}, coded_.get());
  int size = 0;
  // Code that doesn't fit the capacity makes the coder fail, and 0 then sends the unit to libtiff.
  bool const isCoded = fax_->encodeBlock(bytes, static_cast<int>(count), coded_.get(),
                                         static_cast<int>(capacity_), size);
  return isCoded ? size : 0;
}

bool TiffUnitWriter::write(std::uint32_t unit, std::uint8_t* bytes, std::size_t count) {
  // The raw calls store the code as it is, so it must already have the file's bit order. A size of
  // 0 goes on to the calls below, which code the original bytes.
  if (auto const size = static_cast<tmsize_t>(encode(bytes, count)); size > 0)
    return (isTiled_ ? TIFFWriteRawTile(file_, unit, coded_.get(), size)
                     : TIFFWriteRawStrip(file_, unit, coded_.get(), size)) == size;
  auto const size = static_cast<tmsize_t>(count);
  return (isTiled_ ? TIFFWriteEncodedTile(file_, unit, bytes, size)
                   : TIFFWriteEncodedStrip(file_, unit, bytes, size)) == size;
}

TiffStripComposer::TiffStripComposer(tiff* file, std::size_t rowBytes, int rowsPerStrip)
    : writer_(file, rowBytes * rowsPerStrip),
      rowBytes_(rowBytes),
      rowsPerStrip_(rowsPerStrip),
      buffer_(new (std::nothrow) std::uint8_t[rowBytes * rowsPerStrip]) {}

bool TiffStripComposer::appendRow(std::uint8_t const* row) {
  if (!buffer_) return false;
  std::memcpy(&buffer_[rowsWaiting_ * rowBytes_], row, rowBytes_);
  // A full strip is written at once, so its failure shows in the answer for its last row.
  return ++rowsWaiting_ < rowsPerStrip_ || finish();
}

// Writes what is waiting, also a shorter last strip: with 100 rows and strips of 64, the last one
// has 36 rows. A second call finds no rows and writes nothing.
bool TiffStripComposer::finish() {
  if (rowsWaiting_ == 0) return true;
  std::size_t const bytes = rowsWaiting_ * rowBytes_;
  rowsWaiting_ = 0;
  return writer_.write(strip_++, buffer_.get(), bytes);
}

TiffScanlineComposer::TiffScanlineComposer(tiff* file) : file_(file) {
  // The size of a strip isn't bounded here, so the buffer is a fixed 1 MB and not a whole strip.
  setWriteBuffer(file, 1 << 20);
}

bool TiffScanlineComposer::appendRow(std::uint8_t* row) {
  // libtiff answers 1 when the row was written and -1 on an error.
  return TIFFWriteScanline(file_, row, row_++, 0) == 1;
}

// The buffer holds one row of tiles, rounded up to whole ones: rows of 1000 bytes in tiles of 256
// bytes need (1000 + 255) / 256 = 4.
TiffTileComposer::TiffTileComposer(tiff* file, std::size_t rowBytes,
                                   std::size_t tileRowBytes, int tileLength,
                                   std::size_t repeatedBytes)
    : writer_(file, tileRowBytes * tileLength),
      rowBytes_(rowBytes),
      tileRowBytes_(tileRowBytes),
      tileLength_(tileLength),
      repeatedBytes_(repeatedBytes),
      tilesAcross_(static_cast<int>((rowBytes + tileRowBytes - 1) / tileRowBytes)),
      buffer_(new (std::nothrow)
                  std::uint8_t[tileRowBytes * tileLength * tilesAcross_]()) {}

bool TiffTileComposer::appendRow(std::uint8_t const* row) {
  if (!buffer_) return false;
  std::size_t const tileBytes = tileRowBytes_ * tileLength_;
  std::uint8_t* to = &buffer_[rowsWaiting_ * tileRowBytes_];
  std::size_t left = rowBytes_;
  // Spreads the row over the tiles, whose same lines lie tileBytes apart. Of 1000 bytes three
  // tiles take 256 each and the last 232. The strict comparison leaves the last tile to the copy
  // below even when it is filled exactly.
  for (; left > tileRowBytes_; left -= tileRowBytes_) {
    std::memcpy(to, row, tileRowBytes_);
    row += tileRowBytes_;
    to += tileBytes;
  }
  std::memcpy(to, row, left);
  if (repeatedBytes_ > 0)
    for (; left < tileRowBytes_; ++left) to[left] = to[left - repeatedBytes_];
  return ++rowsWaiting_ < tileLength_ || finish();
}

bool TiffTileComposer::finish() {
  if (rowsWaiting_ == 0) return true;
  std::size_t const tileBytes = tileRowBytes_ * tileLength_;
  // Bytes that the waiting rows fill in each tile. What follows is still from the tiles above and
  // has to be replaced: with 300 rows and tiles of 256, the second row of tiles has 44 rows and
  // 212 to fill.
  std::size_t const filledBytes = rowsWaiting_ * tileRowBytes_;
  rowsWaiting_ = 0;
  for (int i = 0; i < tilesAcross_; ++i) {
    std::uint8_t* const tile = &buffer_[i * tileBytes];
    if (repeatedBytes_ == 0)
      std::memset(tile + filledBytes, 0, tileBytes - filledBytes);
    else
      for (std::size_t j = filledBytes; j < tileBytes; j += tileRowBytes_)
        std::memcpy(tile + j, tile + filledBytes - tileRowBytes_, tileRowBytes_);
    // Tiles are numbered from left to right and then downwards, as libtiff counts them.
    if (!writer_.write(tile_++, tile, tileBytes)) return false;
  }
  return true;
}
