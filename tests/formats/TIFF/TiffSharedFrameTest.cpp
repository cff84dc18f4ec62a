/*
 * Checks that one frame can serve several threads at once, through direct tiles and through row
 * iterators. The tests with threads write a picture, close it, open a single frame and start tasks
 * that share it, each with its own buffer and, for rows, its own iterator. The pictures are filled
 * so that the right value follows from the position or is the same everywhere. Futures of
 * std::async wait in their destructors, so the vector of them must be declared after the frame and
 * whatever else the tasks refer to.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <algorithm>
#include <future>
#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/RowIteratorInterface.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "tests/support/TemporaryFolder.h"

namespace {

using File = std::unique_ptr<TIFF, decltype(&TIFFClose)>;
using Frame = std::unique_ptr<Orvi::ReadImageFileFrameInterface>;

class TiffSharedFrame : public testing::Test {
 protected:
  /// A square of 8-bit samples, without pixels yet.
  File create(int edge, int photometric, int samples) const {
    File file(TIFFOpen(path_.c_str(), "w"), &TIFFClose);
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, edge);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, edge);
    TIFFSetField(file.get(), TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(file.get(), TIFFTAG_PHOTOMETRIC, photometric);
    TIFFSetField(file.get(), TIFFTAG_SAMPLESPERPIXEL, samples);
    return file;
  }
  // The file object ends with this function, so the frame that the threads share has to work
  // without it.
  Frame open() const {
    auto const name = testsupport::specifier(path_);
    std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec_.openImage(&name));
    return Frame(file->getFrame(0));
  }

  testsupport::TemporaryFolder const folder_;
  std::filesystem::path const path_ = folder_ / "a.tif";
  TiffFormatCodec const codec_{2};
};

TEST_F(TiffSharedFrame, FirstFilesCanBeOpenedAtOnce) {
  constexpr int pixelScale = 33550;
  // The file is opened through libtiff and not through the codec, so in this test no openImage
  // call can have added the tag; constructing the fixture's codec comes first. TIFFFindField gives
  // null for a tag that libtiff doesn't know.
  EXPECT_TRUE(TIFFFindField(create(1, PHOTOMETRIC_RGB, 3).get(), pixelScale, TIFF_ANY))
      << "libgeotiff adds its tags when the first file is opened, and isn't thread-safe";
}

TEST_F(TiffSharedFrame, ThreadsReadTilesAndRowsAtOnce) {
  constexpr int edge = 16, tilesAcross = 4, width = edge * tilesAcross;
  {
    File const file = create(width, PHOTOMETRIC_MINISBLACK, 1);
    TIFFSetField(file.get(), TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    TIFFSetField(file.get(), TIFFTAG_TILEWIDTH, edge);
    TIFFSetField(file.get(), TIFFTAG_TILELENGTH, edge);
    for (std::uint32_t tile = 0; tile < tilesAcross * tilesAcross; ++tile) {
      std::vector<std::uint8_t> pixels(edge * edge, static_cast<std::uint8_t>(tile));
      TIFFWriteEncodedTile(file.get(), tile, pixels.data(), edge * edge);
    }
  }
  Frame const frame = open();
  auto& tiles = dynamic_cast<Orvi::DirectTileReadInterface&>(*frame);
  auto const readTiles = [&](unsigned first) {
    std::vector<std::uint8_t> pixels(edge * edge);
    for (unsigned i = first; i < first + 64; ++i) {
      // As 7 and 16 have no common factor, 16 steps in a row visit all 16 tiles, and 64 steps
      // visit them four times. Starting at 1 gives tiles 7, 14, 5 and so on, so the tasks jump
      // about in different places.
      unsigned const tile = i * 7 % (tilesAcross * tilesAcross);
      EXPECT_TRUE(
          tiles.getTileData(tile / tilesAcross, tile % tilesAcross, pixels.data()));
      EXPECT_EQ(pixels.back(), tile);
    }
  };
  auto const readRows = [&] {
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    Orvi::DataBuffer buffer(width);
    rows->beginReadingRows();
    for (int row = 0; row < width; ++row) {
      rows->getRow(&buffer);
      // The last column lies in the last tile of its row of tiles: row 20 gives 20 / 16 * 4 + 3 =
      // 7.
      EXPECT_EQ(buffer.dataPtr()[width - 1], row / edge * tilesAcross + tilesAcross - 1);
      rows->incrementRowPointer();
    }
  };
  std::vector<std::future<void>> threads;
  for (unsigned i = 0; i < 3; ++i) {
    threads.push_back(std::async(std::launch::async, readTiles, i));
    threads.push_back(std::async(std::launch::async, readRows));
  }
}

TEST_F(TiffSharedFrame, ThreadsSeeTheSameColorsInTiles) {
  constexpr int edge = 256;
  {
    File const file = create(edge, PHOTOMETRIC_YCBCR, 3);
    TIFFSetField(file.get(), TIFFTAG_COMPRESSION, COMPRESSION_JPEG);
    // Has to follow the compression, because the tag belongs to libtiff's JPEG codec. It lets the
    // white below be given as RGB.
    TIFFSetField(file.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    TIFFSetField(file.get(), TIFFTAG_TILEWIDTH, edge);
    TIFFSetField(file.get(), TIFFTAG_TILELENGTH, edge);
    std::vector<std::uint8_t> white(edge * edge * 3, 255);
    TIFFWriteEncodedTile(file.get(), 0, white.data(), std::ssize(white));
  }
  Frame const frame = open();
  auto& tiles = dynamic_cast<Orvi::DirectTileReadInterface&>(*frame);
  std::vector<std::future<void>> threads;
  for (int i = 0; i < 4; ++i)
    threads.push_back(std::async(std::launch::async, [&] {
      std::vector<std::uint8_t> pixels(edge * edge * 4);
      for (int round = 0; round < 10; ++round) {
        EXPECT_TRUE(tiles.getTileData(0, 0, pixels.data()));
        // White comes through JPEG unchanged and alpha is opaque, so all 262144 bytes must be 255.
        EXPECT_EQ(std::ranges::count(pixels, 255), std::ssize(pixels));
      }
    }));
}

TEST_F(TiffSharedFrame, ThreadsAskForRowsAtOnce) {
  {
    File const file = create(1, PHOTOMETRIC_YCBCR, 3);
    // Without this tag, TIFF assumes that 2 by 2 pixels share their colours, and the three bytes
    // below wouldn't be a whole group.
    TIFFSetField(file.get(), TIFFTAG_YCBCRSUBSAMPLING, 1, 1);
    std::uint8_t pixel[] = {200, 128, 128};
    TIFFWriteEncodedStrip(file.get(), 0, pixel, sizeof pixel);
  }
  Frame const frame = open();
  std::vector<std::future<int>> threads;
  for (int i = 0; i < 4; ++i)
    threads.push_back(std::async(std::launch::async, [&] {
      std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
      Orvi::DataBuffer buffer(4);
      // Asked for without beginReadingRows, so the row has to be available as soon as the iterator
      // exists.
      rows->getRow(&buffer);
      return int{buffer.dataPtr()[0]};
    }));
  // Cb and Cr of 128 add no colour, so red equals the luma of 200. get() waits for the task and
  // would also pass on its exception.
  for (auto& thread : threads) EXPECT_EQ(thread.get(), 200);
}

}  // namespace
