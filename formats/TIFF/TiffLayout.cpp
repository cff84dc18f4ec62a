/*
 * Turns the tags of a handle's current directory into a TiffLayout and decides from it what can be
 * read, and how. readTiffLayout checks the image size, reads the tags, refuses sizes that the file
 * can't back up, and then lets one of three mappers choose the pixel format: for gray, for
 * palettes, or for other colours. Having a layout doesn't mean that the image is readable:
 * numFrames judges that and gives 0 if not. The methods of TiffLayout work on its fields alone and
 * don't move the handle.
 */
#include "formats/TIFF/TiffLayout.h"

#include <fcntl.h>
#include <tiffio.h>

#include <algorithm>
#include <bit>
#include <limits>
#include <span>

#include "formats/common/GreyRamp.h"
#include "formats/TIFF/GeoTIFFUtils.h"

using Orvi::DataModelAttributes;

namespace {

/// Larger strips are read only where they need not be decoded as a whole.
constexpr std::int64_t largestStrip = 512 << 20;

/// Parts of rows are offered where strips aren't larger.
constexpr std::int64_t largestRegionStrip = 10 << 20;
/// The largest edge of tiles that are decoded for a part of the image.
constexpr std::int64_t largestRegionTile = 1024;
/// Larger images are loaded on demand, and keep what was decoded.
constexpr std::int64_t fewPixels = 1 << 20;

constexpr std::string_view bandListHeader = "{\n  bandList = \n";

/// The value of a tag, or libtiff's default. One that has none stays 0.
template <typename Value>
Value tagOf(tiff* handle, std::uint32_t tag) {
  // libtiff writes through the pointer without knowing its type, so Value must have the width it
  // uses for that tag, or memory beside it is overwritten.
  Value value{};
  TIFFGetFieldDefaulted(handle, tag, &value);
  return value;
}

// The text lies in libtiff's memory and is gone once the handle reads another directory.
std::string_view textOf(tiff* handle, std::uint32_t tag) {
  char const* text = nullptr;
  return TIFFGetField(handle, tag, &text) && text ? text : "";
}

bool isReducedImage(tiff* handle) {
  constexpr std::uint32_t unset = std::numeric_limits<std::uint32_t>::max();
  auto const type = tagOf<std::uint32_t>(handle, TIFFTAG_SUBFILETYPE);
  // The newer tag is a set of flags, so one bit is tested. The old one is a plain number and is
  // compared as a whole.
  if (type != unset) return (type & FILETYPE_REDUCEDIMAGE) != 0;
  std::uint16_t oldType = 0;
  return TIFFGetField(handle, TIFFTAG_OSUBFILETYPE, &oldType) &&
         oldType == OFILETYPE_REDUCEDIMAGE;
}

/// Whether the fourth sample is the alpha of a program that names none. On maps it is
/// infrared light then.
bool hasNamelessAlpha(TiffLayout const& layout, tiff* handle, bool hasSideFiles) {
  std::uint16_t count = 0;
  std::uint16_t const* kinds = nullptr;
  // Asks for the tag itself and not for its default, since only a file without the tag qualifies.
  // The GeoTIFF test comes last and is skipped when an earlier one fails.
  return layout.photometric == TiffLayout::Rgb && layout.samplesPerPixel == 4 &&
         !TIFFGetField(handle, TIFFTAG_EXTRASAMPLES, &count, &kinds) &&
         !layout.hasBandList && !hasSideFiles && !GeoTIFFUtils(handle).isGeoTIFF();
}

// Needs layout.rows to be set and at least 1. The sample count and the photometric are read early
// because later steps depend on them.
void readTags(TiffLayout& layout, tiff* handle) {
  layout.bitsPerSample = tagOf<std::uint16_t>(handle, TIFFTAG_BITSPERSAMPLE);
  layout.samplesPerPixel = tagOf<std::uint16_t>(handle, TIFFTAG_SAMPLESPERPIXEL);
  std::uint16_t numExtra = 0;
  std::uint16_t const* kinds = nullptr;
  if (TIFFGetFieldDefaulted(handle, TIFFTAG_EXTRASAMPLES, &numExtra, &kinds) && kinds)
    layout.extraSamples.assign(kinds, kinds + numExtra);
  // Without the tag the photometric keeps its initial value, and hasPhotometric tells the two
  // cases apart.
  layout.hasPhotometric =
      TIFFGetField(handle, TIFFTAG_PHOTOMETRIC, &layout.photometric) != 0;
  layout.sampleFormat = tagOf<std::uint16_t>(handle, TIFFTAG_SAMPLEFORMAT);
  if (layout.sampleFormat == SAMPLEFORMAT_VOID)
    layout.sampleFormat = TiffLayout::Unsigned;
  layout.compression = tagOf<std::uint16_t>(handle, TIFFTAG_COMPRESSION);
  layout.orientation = tagOf<std::uint16_t>(handle, TIFFTAG_ORIENTATION);
  layout.isReduced = isReducedImage(handle);
  layout.isLowBitFirst =
      tagOf<std::uint16_t>(handle, TIFFTAG_FILLORDER) == FILLORDER_LSB2MSB;

  layout.isTiled = TIFFIsTiled(handle) != 0;
  if (layout.isTiled) {
    layout.tileWidth = tagOf<std::uint32_t>(handle, TIFFTAG_TILEWIDTH);
    layout.tileLength = tagOf<std::uint32_t>(handle, TIFFTAG_TILELENGTH);
  } else {
    // libtiff's default is the largest 32-bit number, which means one strip for the whole image.
    // With 100 rows it is clamped to 100, and a damaged 0 becomes 1.
    auto const rowsPerStrip = tagOf<std::uint32_t>(handle, TIFFTAG_ROWSPERSTRIP);
    layout.hasRowsPerStrip = rowsPerStrip != std::numeric_limits<std::uint32_t>::max();
    layout.rowsPerStrip = std::clamp<std::int64_t>(rowsPerStrip, 1, layout.rows);
  }

  // With one sample per pixel both planar arrangements are the same, so the tag isn't asked.
  if (layout.samplesPerPixel > 1) {
    layout.isSeparate =
        tagOf<std::uint16_t>(handle, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
    layout.hasBandList =
        layout.isSeparate &&
        textOf(handle, TIFFTAG_IMAGEDESCRIPTION).starts_with(bandListHeader);
    layout.software = textOf(handle, TIFFTAG_SOFTWARE);
  }
  if (layout.photometric == TiffLayout::Separated)
    layout.hasOtherInks = tagOf<std::uint16_t>(handle, TIFFTAG_INKSET) == INKSET_MULTIINK;
  if (layout.photometric == TiffLayout::YCbCr)
    TIFFGetFieldDefaulted(handle, TIFFTAG_YCBCRSUBSAMPLING, &layout.columnsPerColor,
                          &layout.rowsPerColor);
}

// Rounds up to the next size that a pixel can be stored in: 4 bits take 8, and 12 take 16.
DataModelAttributes::BitsPerPixel codeFor(int bits) {
  if (bits <= 1) return DataModelAttributes::Bits1;
  if (bits <= 8) return DataModelAttributes::Bits8;
  if (bits <= 16) return DataModelAttributes::Bits16;
  return DataModelAttributes::Bits32;
}

/// Plain data stays what no case names.
void mapGray(TiffLayout& layout, tiff* handle) {
  int const bits = layout.bitsPerSample;
  bool const isFloat = layout.sampleFormat == TiffLayout::Float;
  layout.bitsUsed = bits;
  layout.bits = codeFor(bits);
  if (bits == 1) {
    layout.model = DataModelAttributes::TypeBitonal;
  } else if (bits == 2 || bits == 4 || bits == 8) {
    layout.model = DataModelAttributes::TypeRgbGray;
  } else if (bits == 16 && isFloat) {
    layout.model = DataModelAttributes::TypeRgbGray16f;
  } else if (bits <= 16) {
    // Takes the widths that the cases above leave over. Samples of 12 bits are stored in 16 and
    // keep 12 as bitsUsed; those of 3 bits use all 16.
    layout.model = DataModelAttributes::TypeRgbGray16i;
    layout.bits = DataModelAttributes::Bits16;
    if (bits < 8) layout.bitsUsed = 16;  // they are scaled
    // Both 4095 and 4096 give 12 bits, and 65535 gives 16. A 0 is raised to 1 first, or the
    // subtraction would wrap around. Small values end at 8.
    std::uint16_t largest = 0;
    if (bits == 16 && TIFFGetField(handle, TIFFTAG_MAXSAMPLEVALUE, &largest))
      layout.bitsUsed =
          std::max<int>(std::bit_width(std::max(largest, std::uint16_t{1}) - 1u), 8);
  } else if (bits == 32 && isFloat) {
    layout.model = DataModelAttributes::TypeRgbGray32f;
  }
}

bool isGrayRamp(std::span<std::uint8_t const> palette) {
  // Only 8-bit images have 256 entries, so a gray ramp of 16 colours remains a palette.
  return palette.size() == 3 * 256 && CodecSupport::isGreyRamp(palette);
}

void mapPalette(TiffLayout& layout, tiff* handle) {
  int const bits = layout.bitsPerSample;
  layout.bitsUsed = bits;
  layout.bits = codeFor(bits);
  std::uint16_t *red = nullptr, *green = nullptr, *blue = nullptr;
  // Without a usable colour table the palette stays empty and the model as it was.
  if (bits > 8 || !TIFFGetField(handle, TIFFTAG_COLORMAP, &red, &green, &blue)) return;

  std::size_t const entries = std::size_t{1} << bits;
  layout.palette.resize(3 * entries);
  // Some writers store 8-bit colours.
  std::uint16_t largest = 0;
  // All three tables are searched before any entry is converted, since one shift has to serve them
  // all.
  for (auto const* colors : {red, green, blue})
    largest = std::max(largest, *std::max_element(colors, colors + entries));
  // If the largest entry is 65535, it becomes 255. If it is 200, the entries are bytes already,
  // and shifting would turn them all to 0.
  int const shift = largest > 255 ? 8 : 0;
  for (std::size_t i = 0; i < entries; ++i) {
    layout.palette[3 * i] = static_cast<std::uint8_t>(red[i] >> shift);
    layout.palette[3 * i + 1] = static_cast<std::uint8_t>(green[i] >> shift);
    layout.palette[3 * i + 2] = static_cast<std::uint8_t>(blue[i] >> shift);
  }
  if (bits == 1) {
    layout.model = DataModelAttributes::TypeBitonal;
  } else if (isGrayRamp(layout.palette)) {
    layout.model = DataModelAttributes::TypeRgbGray;
    layout.palette.clear();
  } else {
    layout.model = DataModelAttributes::TypeRgbPalette;
  }
}

// Also serves separated inks and YCbCr, which are described by the RGB format they are delivered
// in, with three colours whatever the file stores.
void mapRgb(TiffLayout& layout) {
  int const bits = layout.bitsPerSample;
  bool const isFloat = layout.sampleFormat == TiffLayout::Float;
  layout.bitsUsed = bits * 3;
  if (bits == 8) {
    // Pixels take 32 bits either way; 24 of them are used without alpha.
    if (layout.alphaSample() >= 0) layout.bitsUsed = 32;
    layout.model = DataModelAttributes::TypeRgb;
    layout.bits = DataModelAttributes::Bits32;
  } else if (bits > 8 && bits <= 16) {
    layout.bitsUsed = 48;  // narrower samples are scaled
    layout.model =
        isFloat ? DataModelAttributes::TypeRgb16f : DataModelAttributes::TypeRgb16i;
    layout.bits = DataModelAttributes::Bits64;
  } else if (bits == 32 && isFloat) {
    layout.model = DataModelAttributes::TypeRgb32f;
    layout.bits = DataModelAttributes::Bits128;
  }
}

DataModelAttributes::DataType dataTypeOf(TiffLayout const& layout) {
  bool const isGray16 = layout.model == DataModelAttributes::TypeRgbGray16i;
  switch (layout.sampleFormat) {
    case TiffLayout::Signed:
      return isGray16 ? DataModelAttributes::DataSignedGray
                      : DataModelAttributes::DataSigned;
    case TiffLayout::Float:
      return DataModelAttributes::DataFloat;
    default:
      return isGray16 ? DataModelAttributes::DataUnsignedGray
                      : DataModelAttributes::DataUnsigned;
  }
}

bool isReadableGray(TiffLayout const& layout) {
  bool const isUnsigned = layout.sampleFormat == TiffLayout::Unsigned;
  switch (layout.bitsPerSample) {
    case 8:
      return isUnsigned;
    case 16:
      return isUnsigned || layout.sampleFormat == TiffLayout::Signed;
    case 32:
      // Lets unsigned, signed and float samples through. The complex formats have higher numbers.
      return layout.sampleFormat <= TiffLayout::Float;
    default:
      // Other widths, such as 1, 4 or 12 bits, are read only as unsigned samples that stand alone
      // in their pixel.
      return layout.bitsPerSample < 16 && isUnsigned && layout.samplesPerPixel == 1;
  }
}

bool isReadablePalette(TiffLayout const& layout) {
  int const bits = layout.bitsPerSample;
  // When other samples stand beside the index, it has to fill whole bytes.
  return layout.colorSamples() == 1 && layout.sampleFormat == TiffLayout::Unsigned &&
         bits <= 16 && (layout.samplesPerPixel == 1 || bits == 8 || bits == 16);
}

bool hasKnownSubSampling(TiffLayout const& layout) {
  auto const isKnown = [](int pixels) {
    return pixels == 1 || pixels == 2 || pixels == 4;
  };
  // Separate planes are accepted only at full size. Interleaved colours may be shared by 1, 2 or 4
  // pixels each way, but not by 3.
  if (layout.isSeparate) return layout.columnsPerColor == 1 && layout.rowsPerColor == 1;
  return isKnown(layout.columnsPerColor) && isKnown(layout.rowsPerColor);
}

bool isReadableColor(TiffLayout const& layout) {
  int const bits = layout.bitsPerSample;
  // Extra samples aren't among these, so RGB with alpha still has 3. YCbCr tests samplesPerPixel
  // instead and so allows no extras.
  int const colors = layout.colorSamples();
  bool const isUnsigned = layout.sampleFormat == TiffLayout::Unsigned;
  switch (layout.photometric) {
    case TiffLayout::Rgb:
      return colors == 3 &&
             ((isUnsigned && bits >= 8 && bits <= 16) ||
              (layout.sampleFormat == TiffLayout::Float && (bits == 16 || bits == 32)));
    case TiffLayout::Separated:
      return colors == 4 && isUnsigned && (bits == 8 || bits == 16) &&
             !layout.hasOtherInks;
    case TiffLayout::YCbCr:
      return layout.samplesPerPixel == 3 && isUnsigned && bits == 8 &&
             hasKnownSubSampling(layout);
    default:
      return false;
  }
}

bool hasKnownCompression(TiffLayout const& layout) {
  switch (layout.compression) {
    case TiffLayout::OldJpeg:
      return false;
    case TiffLayout::Jpeg:
      return layout.bitsPerSample == 8;
    case TiffLayout::CcittRunLengths:
    case TiffLayout::CcittGroup3:
    case TiffLayout::CcittGroup4:
    case TiffLayout::WordAlignedRunLengths:
      return layout.bitsPerSample == 1;
    default:
      // What remains depends on the codecs that this libtiff was built with.
      return TIFFIsCODECConfigured(layout.compression) != 0;
  }
}

/// Whether a strip of that size can be decoded.
bool isReadableStrip(TiffLayout const& layout) {
  // Tiles, strips up to 512 MB and files without the rows-per-strip tag pass at once. Only larger
  // strips depend on the compression.
  if (layout.isTiled || !layout.hasRowsPerStrip || layout.stripBytes() <= largestStrip)
    return true;
  switch (layout.compression) {
    case TiffLayout::NoCompression:
      return layout.photometric == TiffLayout::Rgb || layout.bitsPerSample == 1;
    case TiffLayout::CcittRunLengths:
    case TiffLayout::CcittGroup3:
    case TiffLayout::CcittGroup4:
    case TiffLayout::WordAlignedRunLengths:
      return layout.bitsPerSample == 1;
    case TiffLayout::Lzw:
    case TiffLayout::PackBits:
      return layout.photometric == TiffLayout::Rgb;
    default:
      return false;
  }
}

/// Whether the file can hold a row so long. Some small ones claim gigabytes, which would
/// be taken before the first row turns out to be missing.
bool canHoldRow(tiff* handle, TiffLayout const& layout) {
  constexpr std::uint64_t harmless = 256 << 20;
  auto const bytes = static_cast<std::uint64_t>(layout.decodedRowBytes());
  std::uint64_t const most = layout.mostBytesFromOne();
  // An unknown ratio can't prove anything, and a file that is being written needn't have its data
  // yet, so both pass.
  if (bytes <= harmless || most == 0 || TIFFGetMode(handle) != O_RDONLY) return true;
  // An LZW row of 600,000,000 bytes needs a file of at least 200,000, at 3000 to one. Dividing
  // avoids the overflow that multiplying the file size could bring.
  return bytes / most <= TIFFGetSizeProc(handle)(TIFFClientdata(handle));
}

/// Whether a tile or a fax strip is of a size that only damage gives it. Decoding it
/// would take gigabytes or minutes, whatever the file holds.
bool hasAbsurdBlocks(tiff* handle, TiffLayout const& layout) {
  if (TIFFGetMode(handle) != O_RDONLY) return false;
  // No row of a fax takes less than a bit.
  auto const lacksFaxRows = [&](std::int64_t rows) {
    return layout.isCcitt() && static_cast<std::uint64_t>(rows / 8) >
                                   TIFFGetSizeProc(handle)(TIFFClientdata(handle));
  };
  if (layout.isTiled) {
    constexpr double largeTile = 64 << 20;
    // A tile of separate planes holds just one of the samples.
    double const bytesPerPixel =
        (layout.isSeparate ? 1.0 : layout.samplesPerPixel) * layout.bitsPerSample / 8;
    // Rows and columns are below 2^31 each, so their product fits 64 bits.
    double const pixels = static_cast<double>(layout.rows * layout.columns);
    double const ofTile = static_cast<double>(layout.tileWidth) * layout.tileLength;
    // Size alone isn't enough to refuse a tile. A gray 8-bit tile of 10000 by 10000 is too much
    // for an image of 1000 by 1000, having 100 times its area, but passes for one of 9000 by 9000.
    if (ofTile * bytesPerPixel > largeTile &&
        (ofTile > 4 * pixels || lacksFaxRows(layout.tileLength)))
      return true;
  }
  // An A0 sheet at 1200 dpi has 280 MB.
  constexpr std::int64_t largeSheet = 512 << 20, longSheet = 1 << 22;
  // Other compressions are never refused for their strips here, nor are fax images within both
  // limits. Beyond them, 8,000,000 rows need a file of 1,000,000 bytes.
  if (!layout.isCcitt() ||
      (layout.rows * layout.decodedRowBytes() <= largeSheet && layout.rows <= longSheet))
    return false;
  // A blank row takes one bit however wide it is.
  return layout.columns > longSheet || lacksFaxRows(layout.rows);
}

}  // namespace

std::optional<TiffLayout> readTiffLayout(tiff* handle, bool hasSideFiles) {
  // The tags can hold up to 4294967295, but frameFormat gives the sizes as int.
  constexpr std::int64_t limit = std::numeric_limits<std::int32_t>::max();
  TiffLayout layout;
  layout.rows = tagOf<std::uint32_t>(handle, TIFFTAG_IMAGELENGTH);
  layout.columns = tagOf<std::uint32_t>(handle, TIFFTAG_IMAGEWIDTH);
  if (layout.rows < 1 || layout.rows > limit || layout.columns < 1 ||
      layout.columns > limit)
    return std::nullopt;
  readTags(layout, handle);
  // Has to come before the mapping, because mapRgb asks alphaSample whether 24 or 32 bits are
  // used.
  if (hasNamelessAlpha(layout, handle, hasSideFiles))
    layout.extraSamples = {TiffLayout::UnassociatedAlpha};
  // Needs the tags, and comes before a mapper spends any work on a damaged directory.
  if (!canHoldRow(handle, layout) || hasAbsurdBlocks(handle, layout)) return std::nullopt;
  if (layout.isGray())
    mapGray(layout, handle);
  else if (layout.photometric == TiffLayout::Palette)
    mapPalette(layout, handle);
  else
    mapRgb(layout);
  // Looks at the model, so a mapper must have run: 16-bit integer gray has data types of its own.
  layout.dataType = dataTypeOf(layout);
  // This changes the handle and not only the layout. Another handle on the same directory has to
  // be told too before its JPEG data comes out as RGB.
  if (layout.photometric == TiffLayout::YCbCr && !layout.needsConversion())
    TIFFSetField(handle, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
  return layout;
}

// Each sample of a gray image is a frame of its own, so 3 samples give 3 frames. Palette and
// colour images give 1, and whatever can't be read gives 0.
int TiffLayout::numFrames(bool isLzwAllowed, std::string_view foreignWriter) const {
  if (!hasKnownCompression(*this) || (compression == Lzw && !isLzwAllowed) ||
      isMultiBand())
    return 0;
  // Files with several samples whose software tag contains foreignWriter are read only when they
  // are gray or 8-bit RGB with at most 4 samples. An empty name switches this off.
  if (samplesPerPixel > 1 && !foreignWriter.empty() &&
      software.find(foreignWriter) != std::string::npos && !isGray() &&
      (photometric != Rgb || samplesPerPixel > 4 || bitsPerSample != 8))
    return 0;
  if (!hasCountableRows() || !isReadableStrip(*this)) return 0;
  if (isGray()) return isReadableGray(*this) ? samplesPerPixel : 0;
  return photometric == Palette ? isReadablePalette(*this) : isReadableColor(*this);
}

bool TiffLayout::hasDirectTiles() const {
  // Square tiles that aren't plain are offered only up to 1048576 pixels, an image of 1024 by 1024
  // for example.
  return hasSquareTiles() && (isPlain() || rows * columns <= fewPixels);
}

bool TiffLayout::hasSubRegions() const {
  // Plain tiles need only edges of at most 1024. Others must also be square with a power of two as
  // their edge: 512 will do, 768 won't.
  if (isTiled)
    return std::max(tileWidth, tileLength) <= largestRegionTile &&
           (isPlain() ||
            (hasSquareTiles() && std::has_single_bit(static_cast<unsigned>(tileWidth))));
  if (compression != NoCompression || stripBytes() > largestRegionStrip) return false;
  switch (bits) {
    case DataModelAttributes::Bits1:
    case DataModelAttributes::Bits16:
      return true;
    case DataModelAttributes::Bits8:
      // Narrower samples, of 4 bits for instance, are stored in 8 as well but are packed in the
      // file.
      return bitsUsed == 8;
    case DataModelAttributes::Bits32:
      // Keeps out 32-bit gray and converted colours, which have the same pixel size.
      return photometric == Rgb;
    default:
      return false;
  }
}

int TiffLayout::alphaSample() const {
  if (isGray() || photometric == Palette) return -1;
  // What the file doesn't call so is something else: infrared light, a mask, a spot
  // colour.
  auto const isAlpha = [](std::uint16_t kind) { return kind != Unspecified; };
  // The first extra sample with a stated meaning counts. In RGB with an unspecified sample and
  // then an alpha, it is the second extra, so the result is 3 + 1 = 4.
  auto const alpha = std::ranges::find_if(extraSamples, isAlpha);
  if (alpha == extraSamples.end()) return -1;
  return colorSamples() + static_cast<int>(alpha - extraSamples.begin());
}

bool TiffLayout::isAlphaAssociated() const {
  int const alpha = alphaSample();
  // The test for -1 must come first, or the index would be negative.
  return alpha >= 0 && extraSamples[static_cast<std::size_t>(alpha - colorSamples())] ==
                           AssociatedAlpha;
}

// Upper bounds for how many bytes one stored byte can become, with 0 for unknown. A bound set too
// low would make canHoldRow refuse good files.
std::uint64_t TiffLayout::mostBytesFromOne() const {
  switch (compression) {
    case NoCompression:
      return 1;
    case PackBits:
      return 64;
    case Lzw:
    case COMPRESSION_ADOBE_DEFLATE:
    case COMPRESSION_DEFLATE:
      return 3000;
    case COMPRESSION_LZMA:
    case COMPRESSION_ZSTD:
      return 40000;
    default:
      return 0;
  }
}

std::int64_t TiffLayout::rowBytes() const {
  // Indexed by the code in bits, so the order must match BitsPerPixel. Rows end on whole bytes: 10
  // columns of 1 bit take 2.
  constexpr int pixelBits[] = {1, 8, 16, 32, 64, 128};
  return (columns * pixelBits[bits] + 7) / 8;
}

bool TiffLayout::hasCountableRows() const {
  // Both the row as decoded and the row as delivered have to fit, since the two can differ in
  // width.
  return std::max(rowBytes(), decodedRowBytes()) <=
         std::numeric_limits<std::int32_t>::max();
}

Orvi::Orientation TiffLayout::tagOrientation() const {
  constexpr Orvi::Orientation orientations[] = {
      Orvi::OrientationTopDown,    Orvi::OrientationMirrored,
      Orvi::OrientationHalfTurn,   Orvi::OrientationUpsideDown,
      Orvi::OrientationTransposed, Orvi::OrientationTurnedLeft,
      Orvi::OrientationTransverse, Orvi::OrientationTurnedRight};
  // The tag counts from 1. A value outside 1 to 8 is taken as top down.
  return orientation >= 1 && orientation <= 8 ? orientations[orientation - 1]
                                              : Orvi::OrientationTopDown;
}

// The casts lose nothing for a layout from readTiffLayout, which refuses larger sizes.
CodecSupport::FrameFormat TiffLayout::frameFormat() const {
  return {.rows = static_cast<int>(rows),
          .columns = static_cast<int>(columns),
          .model = model,
          .bitsPerPixel = bits,
          .bitsUsed = bitsUsed,
          .dataType = dataType,
          .orientation = tagOrientation(),
          .palette = palette};
}
