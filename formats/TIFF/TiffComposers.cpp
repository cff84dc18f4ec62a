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

std::size_t encodedSize(std::size_t bytes) { return bytes + bytes / 10 + 64; }

}  // namespace

TiffStripComposer::TiffStripComposer(tiff* file, std::size_t rowBytes, int rowsPerStrip)
    : file_(file),
      rowBytes_(rowBytes),
      rowsPerStrip_(rowsPerStrip),
      buffer_(new (std::nothrow) std::uint8_t[rowBytes * rowsPerStrip]) {
  setWriteBuffer(file, encodedSize(rowBytes * rowsPerStrip));
}

bool TiffStripComposer::appendRow(std::uint8_t const* row) {
  if (!buffer_) return false;
  std::memcpy(&buffer_[rowsWaiting_ * rowBytes_], row, rowBytes_);
  return ++rowsWaiting_ < rowsPerStrip_ || finish();
}

bool TiffStripComposer::finish() {
  if (rowsWaiting_ == 0) return true;
  auto const bytes = static_cast<tmsize_t>(rowsWaiting_ * rowBytes_);
  rowsWaiting_ = 0;
  return TIFFWriteEncodedStrip(file_, strip_++, buffer_.get(), bytes) == bytes;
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
    : file_(file),
      rowBytes_(rowBytes),
      tileRowBytes_(tileRowBytes),
      tileLength_(tileLength),
      repeatedBytes_(repeatedBytes),
      tilesAcross_(static_cast<int>((rowBytes + tileRowBytes - 1) / tileRowBytes)),
      buffer_(new (std::nothrow)
                  std::uint8_t[tileRowBytes * tileLength * tilesAcross_]()) {
  setWriteBuffer(file, encodedSize(tileRowBytes * tileLength));
}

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
    auto const bytes = static_cast<tmsize_t>(tileBytes);
    if (TIFFWriteEncodedTile(file_, tile_++, tile, bytes) != bytes) return false;
  }
  return true;
}
