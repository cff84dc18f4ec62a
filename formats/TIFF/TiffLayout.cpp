#include "formats/TIFF/TiffLayout.h"

#include <tiffio.h>

#include <algorithm>
#include <bit>
#include <limits>
#include <string_view>

using Orvi::DataModelAttributes;

namespace {

/// The value of a tag, or libtiff's default. One that has none stays 0.
template <typename Value>
Value tagOf(tiff* handle, std::uint32_t tag) {
  Value value{};
  TIFFGetFieldDefaulted(handle, tag, &value);
  return value;
}

DataModelAttributes::BitsPerPixel codeFor(int bits) {
  if (bits <= 1) return DataModelAttributes::Bits1;
  if (bits <= 8) return DataModelAttributes::Bits8;
  if (bits <= 16) return DataModelAttributes::Bits16;
  if (bits <= 32) return DataModelAttributes::Bits32;
  return bits <= 64 || bits > 128 ? DataModelAttributes::Bits64
                                  : DataModelAttributes::Bits128;
}

void readTags(TiffLayout& layout, tiff* handle) {
  layout.bitsPerSample = tagOf<std::uint16_t>(handle, TIFFTAG_BITSPERSAMPLE);
  layout.samplesPerPixel = tagOf<std::uint16_t>(handle, TIFFTAG_SAMPLESPERPIXEL);
  std::uint16_t numExtra = 0;
  std::uint16_t const* kinds = nullptr;
  if (TIFFGetFieldDefaulted(handle, TIFFTAG_EXTRASAMPLES, &numExtra, &kinds) && kinds)
    layout.extraSamples.assign(kinds, kinds + numExtra);
  layout.hasPhotometric =
      TIFFGetField(handle, TIFFTAG_PHOTOMETRIC, &layout.photometric) != 0;
  layout.sampleFormat = tagOf<std::uint16_t>(handle, TIFFTAG_SAMPLEFORMAT);
  if (layout.sampleFormat == SAMPLEFORMAT_VOID)
    layout.sampleFormat = TiffLayout::Unsigned;
  layout.compression = tagOf<std::uint16_t>(handle, TIFFTAG_COMPRESSION);
  layout.orientation = tagOf<std::uint16_t>(handle, TIFFTAG_ORIENTATION);
  layout.isSeparate =
      layout.samplesPerPixel > 1 &&
      tagOf<std::uint16_t>(handle, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
  layout.isTiled = TIFFIsTiled(handle) != 0;
  if (layout.isTiled) {
    layout.tileWidth = tagOf<std::uint32_t>(handle, TIFFTAG_TILEWIDTH);
    layout.tileLength = tagOf<std::uint32_t>(handle, TIFFTAG_TILELENGTH);
  } else {
    layout.rowsPerStrip = std::min<std::int64_t>(
        layout.rows, tagOf<std::uint32_t>(handle, TIFFTAG_ROWSPERSTRIP));
  }
}

void mapGrey(TiffLayout& layout) {
  int const bits = layout.bitsUsed = layout.bitsPerSample;
  layout.bits = codeFor(bits);
  if (bits == 1) {
    layout.model = DataModelAttributes::TypeBitonal;
  } else if (bits == 2 || bits == 4 || bits == 8) {
    layout.model = DataModelAttributes::TypeRgbGray;
  } else if (bits <= 16) {
    layout.model = bits == 16 && layout.sampleFormat == TiffLayout::Float
                       ? DataModelAttributes::TypeRgbGray16f
                       : DataModelAttributes::TypeRgbGray16i;
    layout.bits = DataModelAttributes::Bits16;
  } else if (bits == 32 && layout.sampleFormat == TiffLayout::Float) {
    layout.model = DataModelAttributes::TypeRgbGray32f;
  }
}

void mapRgb(TiffLayout& layout) {
  layout.bitsUsed = layout.bitsPerSample * 3;
  bool const isFloat = layout.sampleFormat == TiffLayout::Float;
  if (layout.bitsPerSample == 8) {
    if (!layout.extraSamples.empty()) layout.bitsUsed = 32;
    layout.model = DataModelAttributes::TypeRgb;
    layout.bits = DataModelAttributes::Bits32;
  } else if (layout.bitsPerSample == 16) {
    layout.model =
        isFloat ? DataModelAttributes::TypeRgb16f : DataModelAttributes::TypeRgb16i;
    layout.bits = DataModelAttributes::Bits64;
  } else if (layout.bitsPerSample == 32 && isFloat) {
    layout.model = DataModelAttributes::TypeRgb32f;
    layout.bits = DataModelAttributes::Bits128;
  } else {
    layout.bits = codeFor(layout.bitsUsed);
  }
}

void mapDataType(TiffLayout& layout) {
  bool const isGrey16 = layout.model == DataModelAttributes::TypeRgbGray16i;
  if (layout.sampleFormat == TiffLayout::Signed)
    layout.dataType =
        isGrey16 ? DataModelAttributes::DataSignedGray : DataModelAttributes::DataSigned;
  else if (layout.sampleFormat == TiffLayout::Float)
    layout.dataType = DataModelAttributes::DataFloat;
  else
    layout.dataType = isGrey16 ? DataModelAttributes::DataUnsignedGray
                               : DataModelAttributes::DataUnsigned;
}

}  // namespace

std::optional<TiffLayout> readTiffLayout(tiff* handle) {
  TiffLayout layout;
  constexpr std::int64_t limit = std::numeric_limits<std::int32_t>::max();
  layout.rows = tagOf<std::uint32_t>(handle, TIFFTAG_IMAGELENGTH);
  layout.columns = tagOf<std::uint32_t>(handle, TIFFTAG_IMAGEWIDTH);
  if (layout.rows < 1 || layout.rows > limit || layout.columns < 1 ||
      layout.columns > limit)
    return std::nullopt;
  readTags(layout, handle);
  if (layout.isGrey())
    mapGrey(layout);
  else
    mapRgb(layout);
  mapDataType(layout);
  return layout;
}

Orvi::Orientation TiffLayout::tagOrientation() const {
  constexpr Orvi::Orientation orientations[] = {
      Orvi::OrientationTopDown,    Orvi::OrientationMirrored,
      Orvi::OrientationHalfTurn,   Orvi::OrientationUpsideDown,
      Orvi::OrientationTransposed, Orvi::OrientationTurnedLeft,
      Orvi::OrientationTransverse, Orvi::OrientationTurnedRight};
  return orientation >= 1 && orientation <= 8 ? orientations[orientation - 1]
                                              : Orvi::OrientationTopDown;
}

std::int64_t TiffLayout::rowBytes() const {
  constexpr int pixelBits[] = {1, 8, 16, 32, 64, 128};
  return (columns * pixelBits[bits] + 7) / 8;
}

int TiffLayout::alphaSample() const { return -1; }
bool TiffLayout::isAlphaAssociated() const { return false; }
