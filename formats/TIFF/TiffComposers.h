#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "formats/common/fax/CCITTEncoder.h"
#include "formats/TIFF/LzwEncoder.h"

struct tiff;  // libtiff's TIFF

/// Codes and writes whole strips or tiles. The bytes are those that libtiff writes; what
/// it codes slowly is coded here.
class TiffUnitWriter {
 public:
  /// `largestUnit` in bytes, before they are coded.
  TiffUnitWriter(tiff* file, std::size_t largestUnit);
  /// The bytes don't stay as they are.
  bool write(std::uint32_t unit, std::uint8_t* bytes, std::size_t count);

 private:
  /// The number of bytes in `coded_`, 0 when the coding is left to libtiff.
  std::size_t encode(std::uint8_t* bytes, std::size_t count);

  tiff* file_;
  bool isTiled_;
  std::unique_ptr<LzwEncoder> lzw_;
  std::unique_ptr<CCITTEncoder> fax_;
  std::size_t capacity_ = 0;
  std::unique_ptr<std::uint8_t[]> coded_;
};

// Each takes the rows of a page from the top and writes them in the layout that the
// page's tags ask for. The answers are false when anything was not written. `finish`
// follows the last row.

/// Strips that fit into memory.
class TiffStripComposer {
 public:
  TiffStripComposer(tiff* file, std::size_t rowBytes, int rowsPerStrip);
  bool appendRow(std::uint8_t const* row);
  bool finish();

 private:
  TiffUnitWriter writer_;
  std::size_t rowBytes_;
  int rowsPerStrip_;
  int strip_ = 0;
  int rowsWaiting_ = 0;
  std::unique_ptr<std::uint8_t[]> buffer_;
};

/// Strips of any size.
class TiffScanlineComposer {
 public:
  explicit TiffScanlineComposer(tiff* file);
  bool appendRow(std::uint8_t* row);
  bool finish() { return true; }

 private:
  tiff* file_;
  int row_ = 0;
};

class TiffTileComposer {
 public:
  /// What a tile has beyond the image is 0 or, when `repeatedBytes` tells the size of a
  /// pixel, repeats the pixels at the edge.
  TiffTileComposer(tiff* file, std::size_t rowBytes, std::size_t tileRowBytes,
                   int tileLength, std::size_t repeatedBytes);
  bool appendRow(std::uint8_t const* row);
  bool finish();

 private:
  TiffUnitWriter writer_;
  std::size_t rowBytes_;
  std::size_t tileRowBytes_;
  int tileLength_;
  std::size_t repeatedBytes_;
  int tilesAcross_;
  int tile_ = 0;
  int rowsWaiting_ = 0;
  std::unique_ptr<std::uint8_t[]> buffer_;  // tile after tile
};
