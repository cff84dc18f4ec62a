/*
 * Writes TIFF pictures with libtiff and checks the pixels that the codec delivers by rows,
 * sub-regions and direct tiles. A Storage describes one way to store a picture; sampleAt is the
 * formula behind its samples, which blockAt packs for writing and from which pixelAt works out the
 * pixel to expect. The helpers and tests of TiffRows share one temporary path, so a picture must
 * be written and closed before expectReadAs opens it. Where colours are converted or compression
 * loses a little, expectReadAsByLibtiff takes libtiff's own RGBA reading as the expected pixels
 * instead.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/model/DataModel.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

using Orvi::DataModelAttributes;
using Orvi::ReadImageFileFrameInterface;
using testsupport::specifier;

namespace {

using Bytes = std::vector<std::uint8_t>;
using File = std::unique_ptr<TIFF, decltype(&TIFFClose)>;
using Rows = std::unique_ptr<Orvi::RowIteratorInterface>;

constexpr int width = 45, height = 37;  // whole in no strip, tile or byte

// The order matters: photometric() and name() index their tables with these values, so a colour
// added or moved here needs the same change there. Bands stores three samples like Rgb but is
// tagged as grey, and its samples are expected as separate frames.
enum Color { WhiteZero, BlackZero, Palette, Rgb, Rgba, Cmyk, YCbCr, Bands };

/// How a picture is stored.
struct Storage {
  int bits;
  int format = SAMPLEFORMAT_UINT;
  Color color = BlackZero;
  bool isSeparate = false;
  int tileWidth = 0;  // 0: strips
  int compression = COMPRESSION_NONE;
  bool isBigEndian = false;
  int across = 1, down = 1;  // pixels that share a colour of YCbCr

  int samples() const {
    switch (color) {
      case Rgb:
      case YCbCr:
      case Bands:
        return 3;
      case Rgba:
      case Cmyk:
        return 4;
      default:
        return 1;
    }
  }
  // libtiff wants JPEG strips in whole rows of coded blocks, 8 rows times the vertical sharing of
  // colours. 16 suits a `down` of 1 or 2, the values used with JPEG. The 7 leaves a short last
  // strip, as 37 = 5 * 7 + 2.
  int rowsPerStrip() const { return compression == COMPRESSION_JPEG ? 16 : 7; }
  int photometric() const {
    constexpr int values[] = {0, 1, 3, 2, 2, 5, 6, 1};
    return values[color];
  }
  std::string name() const {
    constexpr char const* colors[] = {"white0", "black0", "palette", "rgb",
                                      "rgba",   "cmyk",   "ycbcr",   "bands"};
    return std::to_string(bits) + " bits, format " + std::to_string(format) + ", " +
           colors[color] + (isSeparate ? ", planes" : "") +
           (tileWidth ? ", tiles" : ", strips") + ", compression " +
           std::to_string(compression) + (isBigEndian ? ", big endian" : "");
  }
};

/// A sample as a number: the bits of a float for those.
std::uint32_t sampleAt(Storage const& storage, int row, int column, int sample) {
  // Columns beyond the row give negative samples: row 0, column 3 gives -3 / 3 + 0 = -1. Passing
  // on the bits lets floats share the integer path through append and pixelAt.
  if (storage.format == SAMPLEFORMAT_IEEEFP) {
    float const value = static_cast<float>(row - column) / 3 + static_cast<float>(sample);
    return std::bit_cast<std::uint32_t>(value);
  }
  // Smooth, so that what loses little gives nearly the same.
  auto const value = static_cast<std::uint64_t>(row * 5 + column * 3 + sample * 40) % 256;
  // Keeps the top bits and flips the lowest of them where row and column are both odd. With 4
  // bits, row 10 and column 20 give 110 >> 4 = 6, while row 11 and column 21 give 118 >> 4 = 7,
  // flipped to 6.
  if (storage.bits < 8)
    return static_cast<std::uint32_t>(value >> (8 - storage.bits)) ^ (row & column & 1);
  // The value fills the top byte and the bits below get a pattern of their own, so that dropped or
  // swapped low bytes can show. 110 stays 110 at 8 bits, and becomes 110 * 16 + 2 = 1762 at 12 and
  // 110 * 256 + 2 = 28162 at 16; the 2 is the low end of 110 * 7 = 770.
  return static_cast<std::uint32_t>(value << (storage.bits - 8) |
                                    (value * 7 & ((1ULL << (storage.bits - 8)) - 1)));
}

// Samples of whole bytes go in lowest byte first, as a little-endian processor holds them, since
// libtiff takes them in the processor's order and swaps them itself for a file of the other order.
// Other sizes are packed from the highest bit down; `freeBits` counts the unused bits of the last
// byte and carries over to the next call. The 12-bit samples 0xABC and 0xDEF become AB CD EF, with
// `freeBits` at 4 between them.
void append(Bytes& bytes, int& freeBits, std::uint32_t value, int bits) {
  if (bits >= 8 && bits % 8 == 0) {
    for (int shift = 0; shift < bits; shift += 8)
      bytes.push_back(static_cast<std::uint8_t>(value >> shift));
    return;
  }
  for (int bit = bits - 1; bit >= 0; --bit) {
    if (freeBits == 0) {
      bytes.push_back(0);
      freeBits = 8;
    }
    --freeBits;
    bytes.back() |= static_cast<std::uint8_t>((value >> bit & 1) << freeBits);
  }
}

/// The samples of a strip or tile; `plane` -1 for all.
Bytes blockAt(Storage const& storage, int firstRow, int rows, int firstColumn,
              int columns, int plane) {
  Bytes bytes;
  // The range isn't cut to the picture here. Tiles at the right and lower edges ask for columns
  // and rows beyond it, and the formula fills those too; for strips the caller shortens the last
  // one.
  for (int row = firstRow; row < firstRow + rows; ++row) {
    // A row starts on a byte of its own, so bits left over from the row before aren't used: 45
    // single bits take 6 bytes, the last 3 bits staying 0.
    int freeBits = 0;
    for (int column = firstColumn; column < firstColumn + columns; ++column)
      for (int sample = 0; sample < storage.samples(); ++sample)
        if (plane < 0 || plane == sample)
          append(bytes, freeBits, sampleAt(storage, row, column, sample), storage.bits);
  }
  return bytes;
}

// The order of the tags counts. libtiff sizes the colour map by the bits per sample, checks the
// extra samples against the samples per pixel, and knows the predictor and the JPEG colour mode
// only once the compression is set. Callers may replace size and layout afterwards, as long as no
// strip or tile has been written.
void setTags(TIFF* file, Storage const& storage) {
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, width);
  TIFFSetField(file, TIFFTAG_IMAGELENGTH, height);
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, storage.bits);
  TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, storage.samples());
  TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, storage.format);
  TIFFSetField(file, TIFFTAG_PLANARCONFIG, storage.isSeparate ? 2 : 1);
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC, storage.photometric());
  TIFFSetField(file, TIFFTAG_COMPRESSION, storage.compression);
  // libtiff spoils differences of floats that aren't in the processor's byte order.
  if (storage.compression == COMPRESSION_LZW && storage.tileWidth == 32 &&
      storage.bits >= 8 && storage.bits % 8 == 0 && !storage.isBigEndian)
    TIFFSetField(file, TIFFTAG_PREDICTOR,
                 storage.format == SAMPLEFORMAT_IEEEFP ? PREDICTOR_FLOATINGPOINT
                                                       : PREDICTOR_HORIZONTAL);
  // Unassociated alpha means that the colours aren't multiplied by it, so pixelAt expects all four
  // samples as they were stored.
  if (storage.color == Rgba) {
    std::uint16_t const kind = EXTRASAMPLE_UNASSALPHA;
    TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, &kind);
  }
  if (storage.color == YCbCr)
    TIFFSetField(file, TIFFTAG_YCBCRSUBSAMPLING, storage.across, storage.down);
  // Makes libtiff take RGB at full resolution and do the conversion to YCbCr and the sharing of
  // colours itself. Without it, the blocks would have to hold converted and reduced samples
  // already.
  if (storage.color == YCbCr && storage.compression == COMPRESSION_JPEG &&
      !storage.isSeparate)
    TIFFSetField(file, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
  if (storage.color == Palette) {
    // Entries wrap at 65536: number 255 gives 196905 - 3 * 65536 = 297. Green runs the other way.
    // The colours themselves aren't compared, as pixelAt expects the index of a palette pixel.
    std::vector<std::uint16_t> map(std::size_t{1} << storage.bits);
    for (std::size_t i = 0; i < map.size(); ++i)
      map[i] = static_cast<std::uint16_t>(i * 771 + 300);
    std::vector<std::uint16_t> const reversed(map.rbegin(), map.rend());
    TIFFSetField(file, TIFFTAG_COLORMAP, map.data(), reversed.data(), map.data());
  }
  if (storage.tileWidth) {
    TIFFSetField(file, TIFFTAG_TILEWIDTH, storage.tileWidth);
    TIFFSetField(file, TIFFTAG_TILELENGTH, 16);
  } else {
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, storage.rowsPerStrip());
  }
}

// Contiguous samples take one pass with plane -1, separate ones a pass for each sample. `block`
// runs on through the planes, because TIFF numbers strips and tiles that way: with 6 strips to a
// plane, the second plane starts at strip 6. A failed ASSERT leaves only this function, so callers
// wrap it in ASSERT_NO_FATAL_FAILURE.
void store(std::filesystem::path const& path, Storage const& storage) {
  File const file(TIFFOpen(path.c_str(), storage.isBigEndian ? "wb" : "wl"), &TIFFClose);
  setTags(file.get(), storage);
  std::uint32_t block = 0;
  for (int plane = storage.isSeparate ? 0 : -1;
       plane < (storage.isSeparate ? storage.samples() : 0); ++plane)
    if (storage.tileWidth) {
      for (int row = 0; row < height; row += 16)
        for (int column = 0; column < width; column += storage.tileWidth) {
          // Made anew for each block and writable, since libtiff may swap the bytes in the
          // caller's buffer when the file has the other byte order.
          Bytes bytes = blockAt(storage, row, 16, column, storage.tileWidth, plane);
          ASSERT_GE(TIFFWriteEncodedTile(file.get(), block++, bytes.data(),
                                         static_cast<tmsize_t>(bytes.size())),
                    0);
        }
    } else {
      int const rows = storage.rowsPerStrip();
      for (int row = 0; row < height; row += rows) {
        Bytes bytes =
            blockAt(storage, row, std::min(rows, height - row), 0, width, plane);
        ASSERT_GE(TIFFWriteEncodedStrip(file.get(), block++, bytes.data(),
                                        static_cast<tmsize_t>(bytes.size())),
                  0);
      }
    }
}

// Adds the value in the processor's byte order, whatever the order of the file.
template <typename Value>
void appendValue(Bytes& bytes, Value value) {
  std::size_t const end = bytes.size();
  bytes.resize(end + sizeof value);
  std::memcpy(&bytes[end], &value, sizeof value);
}

/// A pixel as it must be delivered; a bit as 0 or 1.
Bytes pixelAt(Storage const& storage, int row, int column, int band) {
  // The largest sample. With 64 bits, the shift by 32 and the products of two 32-bit numbers below
  // can't overflow.
  std::uint64_t const white = (std::uint64_t{1} << storage.bits) - 1;
  auto const sample = [&](int i) { return sampleAt(storage, row, column, i); };
  Bytes pixel;
  if (storage.samples() == 1 || storage.color == Bands) {
    std::uint64_t value = sample(band);
    // Grey is expected with 0 as black, but single bits with 0 as white. So BlackZero is inverted
    // at 1 bit and WhiteZero at more, while signed, float and 32-bit samples stay as stored.
    bool const isInverted =
        storage.color == (storage.bits == 1 ? BlackZero : WhiteZero) &&
        storage.bits <= 16 && storage.format == SAMPLEFORMAT_UINT;
    std::uint64_t largest = white;
    // Grey of 2 or 4 bits is spread over a byte, and of 3, 5, 6 or 7 bits over 16 bits: a 4-bit 6
    // becomes 6 * 255 / 15 = 102. Palette indices and samples of 8 bits or more keep their value,
    // so 12-bit grey still ends at 4095.
    if (storage.color != Palette && storage.bits > 1 && storage.bits < 8)
      largest = storage.bits == 2 || storage.bits == 4 ? 255 : 65535;
    value = value * largest / white;
    // Must follow the scaling, because that rounds down: a 6-bit 27 gives 65535 - 28086 = 37449,
    // whereas scaling 63 - 27 = 36 would give 37448.
    if (isInverted) value = largest - value;
    bool const isWide =
        storage.bits > 8 || (storage.bits > 4 && storage.bits < 8) || storage.bits == 3;
    if (storage.bits == 32)
      appendValue(pixel, static_cast<std::uint32_t>(value));
    else if (isWide && storage.color != Palette)
      appendValue(pixel, static_cast<std::uint16_t>(value));
    else
      pixel.push_back(static_cast<std::uint8_t>(value));
    return pixel;
  }
  // Colours are expected as four samples, the last being the stored alpha or else fully opaque.
  for (int i = 0; i < 4; ++i) {
    std::uint64_t value = i < 3 || storage.color == Rgba ? sample(i) : white;
    // Black darkens the other three inks. At row 0, column 0 the 8-bit samples are 0, 40, 80 and
    // 120, so the pixel is 135 * 255 / 255 = 135, 135 * 215 / 255 = 113 and 135 * 175 / 255 = 92.
    if (storage.color == Cmyk && i < 3)
      value = (white - sample(3)) * (white - sample(i)) / white;
    // The 32-bit colours are floats, for which opaque is 1.0 and not the largest bit pattern.
    // Unlike grey, 12-bit colours are spread over 16 bits: 1762 becomes 1762 * 65535 / 4095 =
    // 28198.
    if (storage.bits == 32)
      appendValue(pixel, i < 3 || storage.color == Rgba
                             ? static_cast<std::uint32_t>(value)
                             : std::bit_cast<std::uint32_t>(1.0F));
    else if (storage.bits > 8)
      appendValue(pixel, static_cast<std::uint16_t>(value * 65535 / white));
    else
      pixel.push_back(static_cast<std::uint8_t>(value));
  }
  return pixel;
}

// Single bits count from the highest down, so column 10 is bit 5 of byte 1. Any other pixel must
// take whole bytes, since its position and length are counted in them.
Bytes pixelOf(Bytes const& row, int column, int bits) {
  if (bits == 1)
    return {static_cast<std::uint8_t>(row[column / 8] >> (7 - column % 8) & 1)};
  auto const* const first = &row[static_cast<std::size_t>(column * bits / 8)];
  return {first, first + bits / 8};
}

std::vector<Bytes> readRows(Orvi::RowIteratorInterface& rows, int rowBytes) {
  std::vector<Bytes> all;
  EXPECT_TRUE(rows.beginReadingRows());
  Orvi::DataBuffer buffer(rowBytes);
  for (int row = 0, count = rows.numRows(); row < count; ++row) {
    // Wipes out the previous row, so that bytes which getRow leaves unwritten can't pass for
    // correct ones.
    std::memset(buffer.dataPtr(), 0xA5, static_cast<std::size_t>(rowBytes));
    rows.getRow(&buffer);
    all.emplace_back(buffer.dataPtr(), buffer.dataPtr() + rowBytes);
    // The iterator isn't moved past the last row. It still stands there when this function
    // returns, and a test below asks it for that row again.
    if (row + 1 < count) rows.incrementRowPointer();
  }
  rows.doneReadingRows();
  return all;
}

class TiffRows : public testing::Test {
 protected:
  std::unique_ptr<Orvi::ReadImageFileInterface> open() const {
    auto const file = specifier(path_);
    return std::unique_ptr<Orvi::ReadImageFileInterface>(codec_.openImage(&file));
  }
  // The file object is destroyed as soon as the frame is taken from it, so the frame has to work
  // without it.
  std::unique_ptr<ReadImageFileFrameInterface> firstFrame() const {
    return std::unique_ptr<ReadImageFileFrameInterface>(open()->getFrame(0));
  }
  int probe() const { return codec_.isDecodableFile(specifier(path_), nullptr); }

  void expectReadAs(Storage const& storage, int numFrames,
                    std::function<Bytes(int row, int column, int frame)> const& expected);
  /// For colours that libtiff converts, and those that lost a little.
  void expectReadAsByLibtiff(Storage const& storage);

  // Must stay ahead of path_, which is built from it, as members are initialized in the order of
  // their declaration.
  testsupport::TemporaryFolder const folder_;
  std::filesystem::path const path_ = folder_ / "a.tif";
  TiffFormatCodec const codec_{2};
};

// Only the whole rows are compared with `expected`. The region and the tiles are then compared
// with those rows, so a failure there points at the way of access and not at the pixel values.
void TiffRows::expectReadAs(
    Storage const& storage, int numFrames,
    std::function<Bytes(int row, int column, int frame)> const& expected) {
  auto const file = open();
  ASSERT_EQ(file->numFrames(), numFrames);
  for (int index = 0; index < numFrames; ++index) {
    std::unique_ptr<ReadImageFileFrameInterface> const frame(file->getFrame(index));
    int const bits = Orvi::DataModel::bitsPerPixel(frame->bitsPerPixel());
    int const rowBytes = Orvi::DataModel::bytesPerRow(width, frame->bitsPerPixel());
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    auto const whole = readRows(*rows, rowBytes);
    for (int row = 0; row < height; ++row)
      for (int column = 0; column < width; ++column)
        ASSERT_EQ(pixelOf(whole[static_cast<std::size_t>(row)], column, bits),
                  expected(row, column, index))
            << "frame " << index << " row " << row << " column " << column;

    constexpr int firstRow = 6, firstColumn = 11;
    // Narrows the iterator that has just read everything, so it must be able to start again. The
    // end is inclusive: rows 6 to 35 make 30, and column 11 arrives as the first pixel of the
    // buffer. Row 6 is the last of a 7-row strip, and column 11 lies inside a byte of single bits,
    // which therefore have to be shifted.
    auto& region = dynamic_cast<Orvi::SubRegionRowIteratorInterface&>(*rows);
    region.setStart(firstRow, firstColumn);
    region.setEnd(height - 2, width - 3);
    auto const part = readRows(region, rowBytes);
    ASSERT_EQ(part.size(), std::size_t{height - 1 - firstRow});
    for (std::size_t row = 0; row < part.size(); ++row)
      for (int column = firstColumn; column < width - 2; ++column)
        ASSERT_EQ(pixelOf(part[row], column - firstColumn, bits),
                  pixelOf(whole[row + firstRow], column, bits))
            << "region, row " << row << " column " << column;

    if (!frame->isSupportedAccessMethod(ReadImageFileFrameInterface::DirectTiles))
      continue;
    auto& tiles = dynamic_cast<Orvi::DirectTileReadInterface&>(*frame);
    int const edge = tiles.getTileSize(16);
    ASSERT_EQ(edge, storage.tileWidth);
    int const tileRowBytes = edge * bits / 8;
    Bytes tile(static_cast<std::size_t>(tileRowBytes * edge));
    for (int row = 0; row < height; ++row)
      for (int column = 0; column < width; ++column) {
        if (column % edge == 0) {
          ASSERT_TRUE(tiles.getTileData(static_cast<unsigned>(row / edge),
                                        static_cast<unsigned>(column / edge),
                                        tile.data()));
        }
        auto const line = tile.begin() + row % edge * tileRowBytes;
        ASSERT_EQ(pixelOf({line, line + tileRowBytes}, column % edge, bits),
                  pixelOf(whole[static_cast<std::size_t>(row)], column, bits))
            << "tile, row " << row << " column " << column;
      }
  }
}

void TiffRows::expectReadAsByLibtiff(Storage const& storage) {
  File const file(TIFFOpen(path_.c_str(), "r"), &TIFFClose);
  std::vector<std::uint32_t> pixels(std::size_t{width} * height);
  // Top-left orientation puts row 0 first, where libtiff would otherwise begin at the bottom. Red
  // is the lowest byte of a pixel, so a little-endian processor holds it as red, green, blue,
  // alpha, just as the codec delivers it.
  ASSERT_EQ(TIFFReadRGBAImageOriented(file.get(), width, height, pixels.data(),
                                      ORIENTATION_TOPLEFT, 1),
            1);
  expectReadAs(storage, 1, [&](int row, int column, int) -> Bytes {
    auto const* const pixel = reinterpret_cast<std::uint8_t const*>(
        &pixels[static_cast<std::size_t>(row * width + column)]);
    // Grey is delivered as one byte, and libtiff repeats it in red, green and blue, so its first
    // byte will do.
    return {pixel, pixel + (storage.color == BlackZero ? 1 : 4)};
  });
}

struct Samples {
  int bits, format;
  std::vector<Color> colors;
};

TEST_F(TiffRows, EveryStorageGivesTheSamePixels) {
  std::vector<Samples> const kinds{
      {1, SAMPLEFORMAT_UINT, {WhiteZero, BlackZero, Palette}},
      {2, SAMPLEFORMAT_UINT, {WhiteZero, BlackZero, Palette}},
      {3, SAMPLEFORMAT_UINT, {BlackZero, Palette}},
      {4, SAMPLEFORMAT_UINT, {WhiteZero, BlackZero, Palette}},
      {6, SAMPLEFORMAT_UINT, {WhiteZero}},
      {8, SAMPLEFORMAT_UINT, {WhiteZero, BlackZero, Palette, Rgb, Rgba, Cmyk, Bands}},
      {12, SAMPLEFORMAT_UINT, {WhiteZero, BlackZero, Rgb}},
      {16, SAMPLEFORMAT_UINT, {WhiteZero, BlackZero, Rgb, Rgba, Cmyk, Bands}},
      {16, SAMPLEFORMAT_INT, {WhiteZero, BlackZero, Bands}},
      {32, SAMPLEFORMAT_UINT, {BlackZero}},
      {32, SAMPLEFORMAT_INT, {BlackZero, Bands}},
      {32, SAMPLEFORMAT_IEEEFP, {BlackZero, Rgb, Rgba, Bands}},
  };
  for (auto const& [bits, format, colors] : kinds)
    for (Color const color : colors)
      for (bool const isSeparate : {false, true})
        for (int const tileWidth : {0, 16, 32})
          for (int const compression :
               {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_ADOBE_DEFLATE,
                COMPRESSION_PACKBITS, COMPRESSION_CCITTRLE, COMPRESSION_CCITTRLEW,
                COMPRESSION_CCITTFAX3, COMPRESSION_CCITTFAX4})
            for (bool const isBigEndian : {false, true}) {
              Storage const storage{bits,      format,      color,      isSeparate,
                                    tileWidth, compression, isBigEndian};
              // COMPRESSION_CCITTRLEW has a number far from the other three, so the range alone
              // would miss it.
              bool const isFax = compression == COMPRESSION_CCITTRLEW ||
                                 (compression >= COMPRESSION_CCITTRLE &&
                                  compression <= COMPRESSION_CCITTFAX4);
              // A single sample has no planes to separate, fax codes hold only single bits, and
              // the byte order of a file doesn't affect samples that fit in a byte.
              if ((isSeparate && storage.samples() == 1) || (isFax && bits > 1) ||
                  (isBigEndian && bits < 12))
                continue;
              SCOPED_TRACE(storage.name());
              ASSERT_NO_FATAL_FAILURE(store(path_, storage));
              ASSERT_EQ(probe(), 0);
              // Bands has a frame for each sample, so the frame index chooses the sample in
              // pixelAt. For the other colours it is 0, and those of several samples ignore it.
              ASSERT_NO_FATAL_FAILURE(expectReadAs(
                  storage, color == Bands ? 3 : 1, [&](int row, int column, int frame) {
                    return pixelAt(storage, row, column, frame);
                  }));
            }
}

TEST_F(TiffRows, ColoursSharedByPixelsAreThoseOfLibtiff) {
  for (int const across : {1, 2, 4})
    for (int const down : {1, 2, 4})
      for (int const tileWidth : {0, 16})
        for (int const compression :
             {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_JPEG}) {
          Storage storage{8, SAMPLEFORMAT_UINT, YCbCr, false, tileWidth, compression};
          storage.across = across;
          storage.down = down;
          // libtiff reads no others.
          if (across < down || (compression == COMPRESSION_JPEG && across + down > 4))
            continue;
          SCOPED_TRACE(storage.name() + ", " + std::to_string(across) + " by " +
                       std::to_string(down));
          // With JPEG, libtiff reduces full-size RGB itself, so store() will do. Otherwise the
          // samples must be given as they lie in the file, with shared colours stored once, which
          // blockAt doesn't produce.
          if (compression == COMPRESSION_JPEG) {
            ASSERT_NO_FATAL_FAILURE(store(path_, storage));
          } else {
            File const file(TIFFOpen(path_.c_str(), "w"), &TIFFClose);
            setTags(file.get(), storage);
            // Replaces the 7 rows of setTags, as a strip should hold whole groups of rows that
            // share colours, and 8 is a multiple of 1, 2 and 4. The last strip has 37 - 32 = 5
            // rows; TIFFVStripSize rounds them up to whole groups.
            if (!tileWidth) TIFFSetField(file.get(), TIFFTAG_ROWSPERSTRIP, 8);
            // These sizes depend on the sharing set in setTags: a tile of 16 by 16 takes 768 bytes
            // at 1 by 1, but 384 at 2 by 2.
            Bytes samples(static_cast<std::size_t>(
                tileWidth ? TIFFTileSize(file.get()) : TIFFStripSize(file.get())));
            for (std::size_t i = 0; i < samples.size(); ++i)
              samples[i] = static_cast<std::uint8_t>(i * i / 9);
            for (std::uint32_t i = 0, count = tileWidth ? TIFFNumberOfTiles(file.get())
                                                        : TIFFNumberOfStrips(file.get());
                 i < count; ++i)
              if (tileWidth)
                TIFFWriteEncodedTile(file.get(), i, samples.data(),
                                     static_cast<tmsize_t>(samples.size()));
              else
                TIFFWriteEncodedStrip(
                    file.get(), i, samples.data(),
                    TIFFVStripSize(file.get(), std::min(8u, height - i * 8)));
          }
          ASSERT_NO_FATAL_FAILURE(expectReadAsByLibtiff(storage));
        }
}

TEST_F(TiffRows, TilesOfOneColourAreReadHoweverFewBytesTheyTake) {
  for (bool const isSeparate : {false, true}) {
    Storage storage{8, SAMPLEFORMAT_UINT, YCbCr, isSeparate, 256, COMPRESSION_PACKBITS};
    if (!isSeparate) storage.across = storage.down = 2;
    SCOPED_TRACE(storage.name());
    {
      File const file(TIFFOpen(path_.c_str(), "w"), &TIFFClose);
      setTags(file.get(), storage);
      for (std::uint32_t i = 0; i < TIFFNumberOfTiles(file.get()); ++i) {
        // Cb and Cr of 128 mean no colour, so a luma of 128 gives grey 128. PackBits turns 128
        // equal bytes into 2, which shrinks the 4096 bytes of a one-sample tile to about 64.
        Bytes tile(static_cast<std::size_t>(TIFFTileSize(file.get())), 128);
        TIFFWriteEncodedTile(file.get(), i, tile.data(),
                             static_cast<tmsize_t>(tile.size()));
      }
    }
    ASSERT_NO_FATAL_FAILURE(expectReadAs(storage, 1, [](int, int, int) -> Bytes {
      return {128, 128, 128, 255};
    }));
  }
}

TEST_F(TiffRows, ConvertedColoursAreThoseOfLibtiff) {
  for (Color const color : {BlackZero, Rgb, Cmyk, YCbCr})
    for (bool const isSeparate : {false, true})
      for (int const tileWidth : {0, 16, 32})
        for (int const compression :
             {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_JPEG}) {
          if (isSeparate && color == BlackZero) continue;
          Storage const storage{8,          SAMPLEFORMAT_UINT, color,
                                isSeparate, tileWidth,         compression};
          SCOPED_TRACE(storage.name());
          ASSERT_NO_FATAL_FAILURE(store(path_, storage));
          ASSERT_NO_FATAL_FAILURE(expectReadAsByLibtiff(storage));
        }
}

TEST_F(TiffRows, AreThereBeforeTheirReadingBeginsAndAfterItsEnd) {
  for (int const tileWidth : {0, 16})
    for (int const compression :
         {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_CCITTFAX4}) {
      Storage const storage{1,     SAMPLEFORMAT_UINT, WhiteZero,
                            false, tileWidth,         compression};
      SCOPED_TRACE(storage.name());
      ASSERT_NO_FATAL_FAILURE(store(path_, storage));
      auto const frame = firstFrame();
      Rows const ended(frame->getRowIterator()), notBegun(frame->getRowIterator());
      // One iterator is read to its end and closed; the other is only stepped to the last row,
      // without beginReadingRows. Both must still deliver that row.
      Bytes const last = readRows(*ended, ended->rowBytes()).back();
      for (int row = 1; row < height; ++row) notBegun->incrementRowPointer();
      for (auto* const rows : {ended.get(), notBegun.get()}) {
        Orvi::DataBuffer buffer(rows->rowBytes());
        rows->getRow(&buffer);
        EXPECT_EQ(Bytes(buffer.dataPtr(), buffer.dataPtr() + last.size()), last);
      }
    }
}

TEST_F(TiffRows, LargeTilesCanBeReadInParts) {
  constexpr int edge = 256, size = 300;
  {
    File const file(TIFFOpen(path_.c_str(), "w"), &TIFFClose);
    // The size and tile length set here are replaced before a tile is written, which leaves 2 by 2
    // tiles, the right and lower ones mostly outside the picture.
    setTags(file.get(), {8, SAMPLEFORMAT_UINT, BlackZero, false, edge});
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, size);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, size);
    TIFFSetField(file.get(), TIFFTAG_TILELENGTH, edge);
    Bytes tile(edge * edge);
    for (std::uint32_t i = 0; i < 4; ++i) {
      for (std::size_t j = 0; j < tile.size(); ++j)
        tile[j] = static_cast<std::uint8_t>(j / edge + i);
      TIFFWriteEncodedTile(file.get(), i, tile.data(), edge * edge);
    }
  }
  // The temporary frame lives until the end of this statement, and so outlasts the iterator that
  // reads from it.
  auto const rows = readRows(*Rows(firstFrame()->getRowIterator()), size);
  for (std::size_t row = 0; row < size; ++row)
    for (std::size_t column : {0, edge})
      ASSERT_EQ(rows[row][column],
                static_cast<std::uint8_t>(row % edge + row / edge * 2 + column / edge));
}

/// Rows in a single strip, too many to be decoded at once.
class TiffLargeStrip : public TiffRows {
 protected:
  // Inside this fixture's tests the name hides the free store(). The size and rows per strip from
  // setTags are replaced, so that strip 0 holds the whole picture. The pixels are taken by value
  // because libtiff wants a writable buffer.
  void store(Storage const& storage, int columns, int rows, Bytes pixels) const {
    File const file(TIFFOpen(path_.c_str(), "w"), &TIFFClose);
    setTags(file.get(), storage);
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, columns);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, rows);
    TIFFSetField(file.get(), TIFFTAG_ROWSPERSTRIP, rows);
    TIFFWriteEncodedStrip(file.get(), 0, pixels.data(), std::ssize(pixels));
  }
};

TEST_F(TiffLargeStrip, CanBeJbig) {
  // libtiff can be built without JBIG, and then the picture couldn't be written.
  if (!TIFFIsCODECConfigured(COMPRESSION_JBIG)) GTEST_SKIP();
  constexpr int rowBytes = 4000, rows = 2700;
  store({1, SAMPLEFORMAT_UINT, WhiteZero, false, 0, COMPRESSION_JBIG}, rowBytes * 8, rows,
        Bytes(std::size_t{rowBytes} * rows, 0x0F));
  auto const frame = firstFrame();
  Rows const reader(frame->getRowIterator());
  Orvi::DataBuffer buffer(rowBytes);
  reader->getRow(&buffer);
  // Single bits with 0 as white aren't inverted, so the stored byte comes back unchanged.
  EXPECT_EQ(buffer.dataPtr()[rowBytes - 1], 0x0F);
}

TEST_F(TiffLargeStrip, ServesSeveralReadersInTurn) {
  constexpr int columns = 4000, rows = 3000;
  Bytes pixels(std::size_t{columns} * rows);
  for (std::size_t i = 0; i < pixels.size(); ++i)
    pixels[i] = static_cast<std::uint8_t>(i / columns);
  store({8, SAMPLEFORMAT_UINT, BlackZero, false, 0, COMPRESSION_LZW}, columns, rows,
        pixels);
  auto const frame = firstFrame();
  Rows const readers[]{Rows(frame->getRowIterator()), Rows(frame->getRowIterator())};
  for (auto const& reader : readers) reader->beginReadingRows();
  Orvi::DataBuffer buffer(columns);
  int next[] = {0, 0};
  // Both readers share a frame but keep their own place: reader 0 must get rows 0 to 3 and reader
  // 1 rows 0 to 2, however they alternate. Pixels hold their row number, which `next` counts for
  // each reader.
  for (int const reader : {0, 0, 1, 0, 1, 1, 0}) {
    readers[reader]->getRow(&buffer);
    readers[reader]->incrementRowPointer();
    EXPECT_EQ(buffer.dataPtr()[columns - 1], next[reader]++);
  }
}

}  // namespace
