#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/base/DataModelAttributes.h"
#include "core/image/Orientation.h"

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
  std::uint16_t compression = 1;
  std::uint16_t orientation = 1;
  bool isSeparate = false;  // each sample has its own strips or tiles
  bool isTiled = false;
  bool isReduced = false;    // a smaller copy of another image
  bool hasBandList = false;  // the description lists bands
  std::int64_t tileWidth = 0;
  std::int64_t tileLength = 0;
  std::int64_t rowsPerStrip = 0;  // at most `rows`

  // What a frame of the directory delivers.
  Orvi::DataModelAttributes::DataModelType model = Orvi::DataModelAttributes::TypeData;
  Orvi::DataModelAttributes::BitsPerPixel bits = Orvi::DataModelAttributes::Bits8;
  Orvi::DataModelAttributes::DataType dataType = Orvi::DataModelAttributes::DataUnsigned;
  int bitsUsed = 0;
  std::vector<std::uint8_t> palette;  // red, green, blue

  int colourSamples() const {
    return samplesPerPixel - static_cast<int>(extraSamples.size());
  }
  bool isGrey() const { return photometric <= BlackIsZero; }
  /// The sample that holds the alpha of a pixel, or -1.
  int alphaSample() const;
  bool isAlphaAssociated() const;
  /// Of a delivered row.
  std::int64_t rowBytes() const;
  /// By the Orientation tag alone.
  Orvi::Orientation tagOrientation() const;
};

/// The current directory of the handle; none when its size is no size.
std::optional<TiffLayout> readTiffLayout(tiff* handle);
