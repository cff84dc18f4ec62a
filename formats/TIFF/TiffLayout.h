#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/DataModelAttributes.h"
#include "core/base/Orientation.h"
#include "formats/common/ReadFileBase.h"

struct tiff;  // libtiff's TIFF

/// What the tags of a directory say about its pixels, and what frames come of it. All
/// judgement about the layout of a directory lies here.
struct TiffLayout {
  enum Photometric : std::uint16_t {
    WhiteIsZero = 0,
    BlackIsZero = 1,
    Rgb = 2,
    Palette = 3,
    Separated = 5,
    YCbCr = 6,
  };
  enum SampleFormat : std::uint16_t { Unsigned = 1, Signed = 2, Float = 3 };
  enum Compression : std::uint16_t {
    NoCompression = 1,
    CcittRunLengths = 2,
    CcittGroup3 = 3,
    CcittGroup4 = 4,
    Lzw = 5,
    OldJpeg = 6,
    Jpeg = 7,
    WordAlignedRunLengths = 32771,
    PackBits = 32773,
    Jbig = 34661,
  };
  enum ExtraSample : std::uint16_t {
    Unspecified = 0,
    AssociatedAlpha = 1,
    UnassociatedAlpha = 2,
  };

  std::int64_t rows = 0;
  std::int64_t columns = 0;
  int bitsPerSample = 1;
  int samplesPerPixel = 1;
  std::vector<std::uint16_t> extraSamples;  // the kind of each
  std::uint16_t photometric = WhiteIsZero;
  bool hasPhotometric = false;
  std::uint16_t sampleFormat = Unsigned;  // "undefined" counts as unsigned
  std::uint16_t compression = NoCompression;
  std::uint16_t orientation = 1;
  bool isSeparate = false;  // each sample has its own strips or tiles
  bool isTiled = false;
  bool isLowBitFirst = false;         // the first pixel of a byte is its lowest bit
  bool isReduced = false;             // a smaller copy of another image
  bool hasBandList = false;           // separate samples, listed in the description
  bool hasOtherInks = false;          // than cyan, magenta, yellow and black
  std::uint16_t columnsPerColor = 1;  // pixels that share the colour of a YCbCr image
  std::uint16_t rowsPerColor = 1;
  std::string software;  // only of directories with several samples
  std::int64_t tileWidth = 0;
  std::int64_t tileLength = 0;
  std::int64_t rowsPerStrip = 0;  // at most `rows`
  bool hasRowsPerStrip = false;   // else all are in one strip

  // What a frame of the directory delivers.
  Orvi::DataModelAttributes::DataModelType model = Orvi::DataModelAttributes::TypeData;
  Orvi::DataModelAttributes::BitsPerPixel bits = Orvi::DataModelAttributes::Bits8;
  Orvi::DataModelAttributes::DataType dataType = Orvi::DataModelAttributes::DataUnsigned;
  int bitsUsed = 0;
  std::vector<std::uint8_t> palette;  // red, green, blue

  /// How far the numbers of 16-bit grey reach: its model knows no fewer than 9 bits used,
  /// and takes them for all 16.
  static int grayBits(int bitsUsed) {
    return bitsUsed >= 9 && bitsUsed < 16 ? bitsUsed : 16;
  }
  /// How many frames the directory gives; 0 when it can't be read.
  int numFrames(bool isLzwAllowed, std::string_view foreignWriter) const;
  /// Whether it belongs to the codec of multi-band files.
  bool isMultiBand() const {
    return hasBandList && !isGray() && (samplesPerPixel != 3 || bitsPerSample != 8);
  }
  int colorSamples() const {
    return samplesPerPixel - static_cast<int>(extraSamples.size());
  }
  bool isGray() const { return photometric <= BlackIsZero; }
  /// Facsimile data, which the library's own decoder reads.
  bool isCcitt() const {
    return bitsPerSample == 1 &&
           ((compression >= CcittRunLengths && compression <= CcittGroup4) ||
            compression == WordAlignedRunLengths);
  }
  /// Whether samples of light and colour differences are stored. Those of JPEG data are
  /// delivered as red, green and blue.
  bool needsConversion() const {
    return photometric == YCbCr && (compression != Jpeg || isSeparate);
  }
  /// Whether samples are stored as they are.
  bool isPlain() const { return compression == NoCompression && !needsConversion(); }
  bool hasSquareTiles() const { return isTiled && tileWidth == tileLength; }
  /// Whether its tiles are best read from the file each time they are needed. Images keep
  /// what takes time to decode, unless they are small.
  bool hasDirectTiles() const;
  /// Whether parts of it can be read without decoding much else.
  bool hasSubRegions() const;
  /// The sample that holds the alpha of a pixel, or -1.
  int alphaSample() const;
  bool isAlphaAssociated() const;
  /// How long the output of a byte of compressed data can be; 0 when there is no limit.
  std::uint64_t mostBytesFromOne() const;
  /// Of a delivered row.
  std::int64_t rowBytes() const;
  /// Of a strip of delivered rows.
  std::int64_t stripBytes() const { return rowsPerStrip * rowBytes(); }
  /// Of a row as it is decoded, with all samples that it holds.
  std::int64_t decodedRowBytes() const {
    return (columns * (isSeparate ? 1 : samplesPerPixel) * bitsPerSample + 7) / 8;
  }
  /// Whether an int can count the bytes of its rows.
  bool hasCountableRows() const;
  /// By the Orientation tag alone.
  Orvi::Orientation tagOrientation() const;
  /// What the frame answers.
  CodecSupport::FrameFormat frameFormat() const;
};

/// The current directory of the handle; none when its size is no size, or not one that
/// the file can have. The handle then turns the colours of JPEG data into red, green and
/// blue. `hasSideFiles`: they place the image on a map.
std::optional<TiffLayout> readTiffLayout(tiff* handle, bool hasSideFiles = false);
