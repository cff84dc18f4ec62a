/*
 * Writes small TIFF files with libtiff, reads and rewrites them through Orvi's descriptors and a
 * TIFF codec, and inspects the results. Copies must match their source in tags, layout and pixels,
 * and a turned source must keep its proportions. Two further tests change the file behind an open
 * descriptor: one saves it over itself and still needs its old pages, the other overwrites it in
 * place and expects the new content or an exception. Each written file is closed, by scope or
 * closeFile(), before its content is checked.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/DataModel.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using testsupport::specifier;

namespace {

using File = std::unique_ptr<TIFF, decltype([](TIFF* file) { TIFFClose(file); })>;

// Neither side is a multiple of a tile edge used below or of the 16 rows of a strip, so the last
// blocks are partly filled. At 1 bit per pixel a row also ends inside a byte, as 70 = 8 * 8 + 6.
constexpr std::uint32_t width = 70, height = 50;

// How a source file is stored, and the parameter of TiffCopy. The test cases fill it by position,
// so the order of the fields matters.
struct Storage {
  // Becomes part of the test's name, so googletest needs it unique and made of letters and digits.
  char const* name;
  int bits, samples, photometric, compression;
  int tileEdge = 0;  // 0: strips of 16 rows
  int sampleFormat = SAMPLEFORMAT_UINT;
  int greatest = 0;  // 0: the file doesn't say
};

// Must run before pixels are written, and again for each page, as a new directory starts without
// these tags. Callers may set a tag again afterwards to replace its value, as save() does with the
// size.
void setTags(TIFF* file, Storage const& storage) {
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, width);
  TIFFSetField(file, TIFFTAG_IMAGELENGTH, height);
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, storage.bits);
  TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, storage.samples);
  TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC, storage.photometric);
  TIFFSetField(file, TIFFTAG_COMPRESSION, storage.compression);
  TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, storage.sampleFormat);
  if (storage.greatest != 0) TIFFSetField(file, TIFFTAG_MAXSAMPLEVALUE, storage.greatest);
  // RGB accounts for three samples, so a fourth has to be declared as an extra one.
  std::uint16_t const alpha = EXTRASAMPLE_UNASSALPHA;
  if (storage.samples == 4) TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, &alpha);
  std::uint16_t colors[256];
  // As 37 is odd, the 256 entries all differ, but they don't rise with the index: entry 10 is 370
  // % 256 = 114, shifted to 29184.
  for (int i = 0; i < 256; ++i) colors[i] = static_cast<std::uint16_t>(i * 37 % 256 << 8);
  if (storage.photometric == PHOTOMETRIC_PALETTE)
    TIFFSetField(file, TIFFTAG_COLORMAP, colors, colors, colors);
  if (storage.tileEdge == 0) {
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, 16);
  } else {
    // Setting these tags is what makes the file a tiled one. TIFF wants both edges to be multiples
    // of 16.
    TIFFSetField(file, TIFFTAG_TILEWIDTH, storage.tileEdge);
    TIFFSetField(file, TIFFTAG_TILELENGTH, storage.tileEdge);
  }
  // The vertical resolution is exactly twice the horizontal one, and a float holds both without
  // rounding. TiffTurnedCopy compares their quotient with ==.
  TIFFSetField(file, TIFFTAG_XRESOLUTION, 118.5);
  TIFFSetField(file, TIFFTAG_YRESOLUTION, 237.0);
  TIFFSetField(file, TIFFTAG_RESOLUTIONUNIT, RESUNIT_CENTIMETER);
  TIFFSetField(file, TIFFTAG_IMAGEDESCRIPTION, "J\xFCrgen's map");  // not UTF-8
}

/// Everything that matters, as text: a difference can be read.
std::string contentOf(std::filesystem::path const& path) {
  File const file(TIFFOpen(path.c_str(), "rc"));  // strips as they are
  if (!file) return "no file";
  std::string content;
  for (std::uint32_t const tag :
       {TIFFTAG_BITSPERSAMPLE, TIFFTAG_SAMPLESPERPIXEL, TIFFTAG_PHOTOMETRIC,
        TIFFTAG_COMPRESSION, TIFFTAG_SAMPLEFORMAT, TIFFTAG_RESOLUTIONUNIT,
        TIFFTAG_TILEWIDTH, TIFFTAG_TILELENGTH}) {
    // libtiff stores 16 bits for most of these tags and 32 for the tile sizes. Starting from 0
    // keeps the unused half defined, and leaves 0 for the tile tags of a file in strips.
    std::uint32_t value = 0;
    TIFFGetFieldDefaulted(file.get(), tag, &value);
    content += std::to_string(tag) + ": " + std::to_string(value) + "\n";
  }
  float x = 0, y = 0;
  char const* text = "";
  TIFFGetField(file.get(), TIFFTAG_XRESOLUTION, &x);
  TIFFGetField(file.get(), TIFFTAG_YRESOLUTION, &y);
  TIFFGetField(file.get(), TIFFTAG_IMAGEDESCRIPTION, &text);
  content += std::to_string(x) + " x " + std::to_string(y) + "\n" + text + "\n";

  bool const isTiled = TIFFIsTiled(file.get());
  std::uint32_t const blocks =
      isTiled ? TIFFNumberOfTiles(file.get()) : TIFFNumberOfStrips(file.get());
  std::vector<std::uint8_t> block(isTiled ? TIFFTileSize(file.get())
                                          : TIFFStripSize(file.get()));
  for (std::uint32_t i = 0; i < blocks; ++i) {
    tmsize_t const size = static_cast<tmsize_t>(block.size());
    // The last strip is shorter than the buffer: of 50 rows, it holds 2. Going by the returned
    // size keeps leftovers of the strip before out of the text, and a failed read, -1, adds just
    // an empty line.
    tmsize_t const got = isTiled
                             ? TIFFReadEncodedTile(file.get(), i, block.data(), size)
                             : TIFFReadEncodedStrip(file.get(), i, block.data(), size);
    for (tmsize_t at = 0; at < got; ++at) content += std::to_string(block[at]) + " ";
    content += "\n";
  }
  return content;
}

class TiffCopy : public testsupport::SessionTest,
                 public testing::WithParamInterface<Storage> {
 protected:
  /// Random pixels. What lies beside the image is 0, as most writers have it.
  void writeSource() {
    // Closing on return, also on the early one for strips, is what completes the file with its
    // directory.
    File const file(TIFFOpen(source_.c_str(), "w"));
    Storage const& storage = GetParam();
    setTags(file.get(), storage);
    std::size_t const rowBytes = TIFFScanlineSize(file.get());
    auto rows = testsupport::randomBytes(rowBytes * height, 3);
    // Counts the bits used in a row's last byte, 0 if it is full. For 70 pixels of 1 bit that is
    // 6, and 0xFF00 >> 6 leaves 0xFC in the low byte, which clears the 2 bits beside the image.
    int const usedBits = width * storage.bits * storage.samples % 8;
    for (std::size_t end = rowBytes; usedBits != 0 && end <= rows.size(); end += rowBytes)
      rows[end - 1] &= static_cast<std::uint8_t>(0xFF00 >> usedBits);
    if (storage.tileEdge == 0) {
      for (std::uint32_t y = 0; y < height; ++y)
        TIFFWriteScanline(file.get(), &rows[y * rowBytes], y, 0);
      return;
    }
    std::uint32_t const edge = static_cast<std::uint32_t>(storage.tileEdge);
    std::size_t const tileRowBytes = TIFFTileRowSize(file.get());
    for (std::uint32_t top = 0; top < height; top += edge)
      for (std::uint32_t left = 0; left < width; left += edge) {
        // A fresh tile is all 0, which is what remains in the part that reaches beyond the image.
        std::vector<std::uint8_t> tile(TIFFTileSize(file.get()));
        // Offset of the tile's first byte in an image row. With 1 bit and an edge of 32, the tile
        // at 64 starts at 2 * 4 = 8, and only 1 of its 4 bytes per row lies within the 9 of the
        // image.
        std::size_t const from = left / edge * tileRowBytes;
        for (std::uint32_t y = top; y < std::min(height, top + edge); ++y)
          std::copy_n(&rows[y * rowBytes + from], std::min(tileRowBytes, rowBytes - from),
                      &tile[(y - top) * tileRowBytes]);
        TIFFWriteTile(file.get(), tile.data(), left, top, 0, 0);
      }
  }

  std::filesystem::path const source_ = folder_ / "source.tif";
  std::filesystem::path const copy_ = folder_ / "copy.tif";
  TiffFormatCodec const codec_{2};
};

TEST_P(TiffCopy, IsStoredLikeItsSource) {
  writeSource();
  Orvi::FileReadDescriptor source(specifier(source_), &codec_);
  Orvi::FileWriteDescriptor target(&codec_);
  ASSERT_TRUE(target.setFileSpecifier(specifier(copy_)));
  target.createImageFrame(*source.dataModel(), {width, height});
  EXPECT_TRUE(target.setProperties(&source));
  EXPECT_EQ(target.writeImageFrame(source.read()), 1);
  // The copy has to be complete before contentOf() opens it by name.
  target.closeFile();
  EXPECT_EQ(contentOf(copy_), contentOf(source_));
}

// Fields left out keep their defaults. A case in strips that goes on to a sample format therefore
// has to spell out the tile edge 0.
INSTANTIATE_TEST_SUITE_P(
    Tiff, TiffCopy,
    testing::Values(
        Storage{"Drawing", 1, 1, PHOTOMETRIC_MINISWHITE, COMPRESSION_CCITTFAX4},
        Storage{"DrawingOfOtherPolarity", 1, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW},
        Storage{"DrawingInTiles", 1, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_CCITTFAX4,
                32},
        Storage{"Grey", 8, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_PACKBITS},
        Storage{"GreyOfOtherPolarity", 8, 1, PHOTOMETRIC_MINISWHITE, COMPRESSION_LZW, 16},
        Storage{"Grey16", 16, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_NONE, 32},
        Storage{"Grey16OfOtherPolarity", 16, 1, PHOTOMETRIC_MINISWHITE, COMPRESSION_LZW},
        Storage{"Grey16OfFewLevels", 16, 1, PHOTOMETRIC_MINISWHITE, COMPRESSION_LZW, 0,
                SAMPLEFORMAT_UINT, 255},
        Storage{"Depths", 16, 1, PHOTOMETRIC_MINISWHITE, COMPRESSION_ADOBE_DEFLATE, 0,
                SAMPLEFORMAT_INT},
        Storage{"Heights", 32, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW, 16,
                SAMPLEFORMAT_IEEEFP},
        Storage{"Palette", 8, 1, PHOTOMETRIC_PALETTE, COMPRESSION_ADOBE_DEFLATE, 48},
        Storage{"Rgb", 8, 3, PHOTOMETRIC_RGB, COMPRESSION_LZW},
        Storage{"Rgba", 8, 4, PHOTOMETRIC_RGB, COMPRESSION_PACKBITS, 64}),
    [](auto const& info) { return info.param.name; });

class TiffTurnedCopy : public testsupport::SessionTest {};

// The source says that its rows run down from the right, so an upright picture swaps the axes. Its
// resolutions then give 237 / 118.5 = 2, while rows in stored order keep 118.5 / 237 = 0.5.
TEST_F(TiffTurnedCopy, KeepsItsProportions) {
  auto const source = folder_ / "fax.tif", copy = folder_ / "copy.tif";
  {
    File const file(TIFFOpen(source.c_str(), "w"));
    setTags(file.get(), {"Fax", 1, 1, PHOTOMETRIC_MINISWHITE, COMPRESSION_CCITTFAX4});
    TIFFSetField(file.get(), TIFFTAG_ORIENTATION, ORIENTATION_RIGHTTOP);
    std::uint8_t row[(width + 7) / 8] = {};
    for (std::uint32_t y = 0; y < height; ++y) TIFFWriteScanline(file.get(), row, y, 0);
  }
  TiffFormatCodec const codec{2};
  for (bool const isUpright : {true, false}) {
    Orvi::FileReadDescriptor from(specifier(source), &codec);
    std::unique_ptr<Orvi::RowProviderInterface> rows(
        isUpright ? from.scaledRead(1, Orvi::Resample::NearestNeighbor) : from.read());
    Orvi::FileWriteDescriptor to(&codec);
    ASSERT_TRUE(to.setFileSpecifier(specifier(copy)));
    // Model and size are taken from the rows, not from the file, so that the frame fits either way
    // of reading.
    to.createImageFrame(*rows->dataModel(), rows->size());
    EXPECT_TRUE(to.setProperties(&from));
    EXPECT_EQ(to.writeImageFrame(rows.release()), 1);
    to.closeFile();
    float x = 0, y = 0;
    File const file(TIFFOpen(copy.c_str(), "r"));
    TIFFGetField(file.get(), TIFFTAG_XRESOLUTION, &x);
    TIFFGetField(file.get(), TIFFTAG_YRESOLUTION, &y);
    EXPECT_EQ(x / y, isUpright ? 2 : 0.5);
  }
}

class TiffSavedOverItself : public testsupport::SessionTest {};

TEST_F(TiffSavedOverItself, KeepsAllPages) {
  auto const path = folder_ / "pages.tif";
  {
    File const file(TIFFOpen(path.c_str(), "w"));
    // Each page is filled with its own number, so one byte of it tells later which page it was.
    for (std::uint8_t page = 0; page < 3; ++page) {
      // Images read such tiles when they need them.
      setTags(file.get(), {"Gray", 8, 1, PHOTOMETRIC_MINISBLACK, COMPRESSION_NONE, 128});
      // One tile of 128 covers the whole image of 70 x 50, so tile 0 is all there is to write.
      std::vector<std::uint8_t> tile(128 * 128, page);
      TIFFWriteEncodedTile(file.get(), 0, tile.data(), tile.size());
      TIFFWriteDirectory(file.get());
    }
  }
  TiffFormatCodec const codec{2};
  Orvi::FileReadDescriptor from(specifier(path), &codec);
  Orvi::FileWriteDescriptor to(&codec);
  ASSERT_TRUE(to.setFileSpecifier(specifier(path)));
  // Goes backwards and takes page 0 twice, so old pages are still needed after new ones were
  // written under the same name.
  std::vector<int> const order{0, 2, 1, 0};
  for (int const page : order) {
    ASSERT_TRUE(from.setFrame(page));
    // The name leads to another file by now, with other pages.
    Orvi::Image const image(from, Orvi::DataModel::TileAutomatic);
    Orvi::ImageRep const& pixels = *Orvi::Internal::getRep(&image);
    std::unique_ptr<Orvi::RowProviderInterface> rows(pixels.read(pixels.size(), {}));
    to.createImageFrame(*rows->dataModel(), rows->size());
    EXPECT_GT(to.writeImageFrame(rows.release()), 0);
  }
  to.closeFile();
  Orvi::FileReadDescriptor saved(specifier(path), &codec);
  std::vector<int> pages;
  // The number of pages found so far is also the index of the next one; the loop ends when
  // setFrame() finds no such page.
  while (saved.setFrame(static_cast<int>(pages.size())))
    pages.push_back(testsupport::collectRows(
        std::unique_ptr<Orvi::RowProviderInterface>(saved.read()))[0]);
  EXPECT_EQ(pages, order);
}

class TiffWrittenOverInPlace : public testsupport::SessionTest {
 protected:
  /// A square of one grey, as editors save it: the file stays the same one.
  void save(std::uint32_t edge, std::uint8_t grey, int compression) {
    // The draft is finished elsewhere and then copied over the contents of path_, so libtiff never
    // truncates or rebuilds path_ itself.
    auto const draft = folder_ / "draft.tif";
    {
      File const file(TIFFOpen(draft.c_str(), "w"));
      setTags(file.get(), {"Gray", 8, 1, PHOTOMETRIC_MINISBLACK, compression});
      TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, edge);
      TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, edge);
      std::vector<std::uint8_t> row(edge, grey);
      for (std::uint32_t y = 0; y < edge; ++y)
        TIFFWriteScanline(file.get(), row.data(), y, 0);
    }
    std::filesystem::copy_file(draft, path_,
                               std::filesystem::copy_options::overwrite_existing);
    // Saves can follow each other faster than the clock of the file system ticks. Moving the time
    // on by a second gives each save a later one than the last.
    std::filesystem::last_write_time(path_, time_ += std::chrono::seconds(1));
  }
  static std::set<int> greysOf(Orvi::RowProviderInterface* rows) {
    // Both must be asked for before collectRows() takes over the rows.
    std::size_t const width = rows->size().width, stride = rows->bytesPerRow();
    auto const bytes =
        testsupport::collectRows(std::unique_ptr<Orvi::RowProviderInterface>(rows));
    std::set<int> greys;
    // Takes one byte per pixel and skips the padding between `width` and `stride`, whose values
    // would otherwise count as greys.
    for (std::size_t at = 0; at < bytes.size(); at += stride)
      greys.insert(bytes.begin() + at, bytes.begin() + at + width);
    return greys;
  }

  std::filesystem::path const path_ = folder_ / "a.tif";
  std::filesystem::file_time_type time_ = std::filesystem::file_time_type::clock::now();
  TiffFormatCodec const codec_{2};
};

TEST_F(TiffWrittenOverInPlace, IsOpenedAnew) {
  // The ways to get at pixels through a descriptor that is already open. Inside the lambdas
  // `greysOf` is the fixture's function, while in the loop below it is the entry's.
  struct {
    char const* name;
    std::set<int> (*greysOf)(Orvi::FileReadDescriptor& file);
  } const roads[] = {
      {"image",
       [](auto& file) {
         Orvi::Image const image(file, Orvi::DataModel::TileAutomatic);
         Orvi::ImageRep const& pixels = *Orvi::Internal::getRep(&image);
         return greysOf(pixels.read(pixels.size(), {}));
       }},
      {"copy", [](auto& file) { return greysOf(Orvi::FileReadDescriptor(file).read()); }},
      {"rows", [](auto& file) { return greysOf(file.read()); }},
      {"frame",
       [](auto& file) {
         EXPECT_TRUE(file.setFrame(0));
         return greysOf(file.read());
       }},
  };
  constexpr std::uint32_t loadedOnDemand = 1100;
  for (std::uint32_t const edge : {std::uint32_t{70}, loadedOnDemand})
    for (auto const& [name, greysOf] : roads) {
      SCOPED_TRACE(name + std::to_string(edge));
      save(edge, 1, COMPRESSION_NONE);
      Orvi::FileReadDescriptor file(specifier(path_), &codec_);
      // Same size but another grey and compression: data or strip positions kept from the first
      // save would not give a plain 2.
      save(edge, 2, COMPRESSION_LZW);
      EXPECT_EQ(greysOf(file), std::set<int>{2});
      // Now the size differs too, 35 instead of 70 or 550 instead of 1100. The descriptor was
      // opened for the larger image, so each road has to throw instead of returning rows.
      save(edge / 2, 3, COMPRESSION_NONE);
      EXPECT_EQ(testsupport::typeThrownBy<Orvi::FileDescriptorException>(
                    [&] { greysOf(file); }),
                Orvi::FileDescriptorException::FrameNotOpened);
    }
}

}  // namespace
