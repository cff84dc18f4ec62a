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
  TIFFWriteBufferSetup(file, nullptr,
                       static_cast<tmsize_t>(std::max<std::size_t>(8192, bytes)));
}

}  // namespace

TiffUnitWriter::TiffUnitWriter(tiff* file, std::size_t largestUnit)
    : file_(file), isTiled_(TIFFIsTiled(file) != 0) {
  std::uint16_t compression = COMPRESSION_NONE, fillOrder = FILLORDER_MSB2LSB;
  TIFFGetField(file, TIFFTAG_COMPRESSION, &compression);
  TIFFGetField(file, TIFFTAG_FILLORDER, &fillOrder);
  if (compression == COMPRESSION_LZW && fillOrder == FILLORDER_MSB2LSB) {
    coded_.reset(new (std::nothrow) std::uint8_t[LzwEncoder::largestSize(largestUnit)]);
    if (coded_) lzw_ = std::make_unique<LzwEncoder>();
  }
  if (!lzw_) setWriteBuffer(file, largestUnit + largestUnit / 10 + 64);
}

bool TiffUnitWriter::write(std::uint32_t unit, std::uint8_t* bytes, std::size_t count) {
  auto const size = static_cast<tmsize_t>(count);
  if (!lzw_)
    return (isTiled_ ? TIFFWriteEncodedTile(file_, unit, bytes, size)
                     : TIFFWriteEncodedStrip(file_, unit, bytes, size)) == size;
  auto const codedSize =
      static_cast<tmsize_t>(lzw_->encode({bytes, count}, coded_.get()));
  return (isTiled_
              ? TIFFWriteRawTile(file_, unit, coded_.get(), codedSize)
              : TIFFWriteRawStrip(file_, unit, coded_.get(), codedSize)) == codedSize;
}

TiffStripComposer::TiffStripComposer(tiff* file, std::size_t rowBytes, int rowsPerStrip)
    : writer_(file, rowBytes * rowsPerStrip),
      rowBytes_(rowBytes),
      rowsPerStrip_(rowsPerStrip),
      buffer_(new (std::nothrow) std::uint8_t[rowBytes * rowsPerStrip]) {}

bool TiffStripComposer::appendRow(std::uint8_t const* row) {
  if (!buffer_) return false;
  std::memcpy(&buffer_[rowsWaiting_ * rowBytes_], row, rowBytes_);
  return ++rowsWaiting_ < rowsPerStrip_ || finish();
}

bool TiffStripComposer::finish() {
  if (rowsWaiting_ == 0) return true;
  std::size_t const bytes = rowsWaiting_ * rowBytes_;
  rowsWaiting_ = 0;
  return writer_.write(strip_++, buffer_.get(), bytes);
}

TiffScanlineComposer::TiffScanlineComposer(tiff* file) : file_(file) {
  setWriteBuffer(file, 1 << 20);
}

bool TiffScanlineComposer::appendRow(std::uint8_t* row) {
  return TIFFWriteScanline(file_, row, row_++, 0) == 1;
}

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
  std::size_t const filledBytes = rowsWaiting_ * tileRowBytes_;
  rowsWaiting_ = 0;
  for (int i = 0; i < tilesAcross_; ++i) {
    std::uint8_t* const tile = &buffer_[i * tileBytes];
    if (repeatedBytes_ == 0)
      std::memset(tile + filledBytes, 0, tileBytes - filledBytes);
    else
      for (std::size_t j = filledBytes; j < tileBytes; j += tileRowBytes_)
        std::memcpy(tile + j, tile + filledBytes - tileRowBytes_, tileRowBytes_);
    if (!writer_.write(tile_++, tile, tileBytes)) return false;
  }
  return true;
}
