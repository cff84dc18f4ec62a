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

constexpr int edge = 16, tilesAcross = 4, width = edge * tilesAcross;

/// Every pixel of a tile has its number.
void writeTiles(std::filesystem::path const& path) {
  std::unique_ptr<TIFF, decltype(&TIFFClose)> const file(TIFFOpen(path.c_str(), "w"),
                                                         &TIFFClose);
  TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, width);
  TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, width);
  TIFFSetField(file.get(), TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(file.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
  TIFFSetField(file.get(), TIFFTAG_COMPRESSION, COMPRESSION_LZW);
  TIFFSetField(file.get(), TIFFTAG_TILEWIDTH, edge);
  TIFFSetField(file.get(), TIFFTAG_TILELENGTH, edge);
  for (std::uint32_t tile = 0; tile < tilesAcross * tilesAcross; ++tile) {
    std::vector<std::uint8_t> pixels(edge * edge, static_cast<std::uint8_t>(tile));
    TIFFWriteEncodedTile(file.get(), tile, pixels.data(), edge * edge);
  }
}

TEST(TiffSharedFrame, FirstFilesCanBeOpenedAtOnce) {
  testsupport::TemporaryFolder const folder;
  std::unique_ptr<TIFF, decltype(&TIFFClose)> const file(
      TIFFOpen((folder / "a.tif").c_str(), "w"), &TIFFClose);
  constexpr int pixelScale = 33550;
  EXPECT_TRUE(TIFFFindField(file.get(), pixelScale, TIFF_ANY))
      << "libgeotiff adds its tags when the first file is opened, and isn't thread-safe";
}

TEST(TiffSharedFrame, ThreadsReadTilesAndRowsAtOnce) {
  testsupport::TemporaryFolder const folder;
  writeTiles(folder / "a.tif");
  TiffFormatCodec const codec(2);
  auto const name = testsupport::specifier(folder / "a.tif");
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec.openImage(&name));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(0));
  auto& tiles = dynamic_cast<Orvi::DirectTileReadInterface&>(*frame);

  auto const readTiles = [&](unsigned first) {
    std::vector<std::uint8_t> pixels(edge * edge);
    for (unsigned i = first; i < first + 64; ++i) {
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

TEST(TiffSharedFrame, ThreadsSeeTheSameColorsInTiles) {
  testsupport::TemporaryFolder const folder;
  {
    std::unique_ptr<TIFF, decltype(&TIFFClose)> const file(
        TIFFOpen((folder / "a.tif").c_str(), "w"), &TIFFClose);
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, 256);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, 256);
    TIFFSetField(file.get(), TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(file.get(), TIFFTAG_SAMPLESPERPIXEL, 3);
    TIFFSetField(file.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_YCBCR);
    TIFFSetField(file.get(), TIFFTAG_COMPRESSION, COMPRESSION_JPEG);
    TIFFSetField(file.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    TIFFSetField(file.get(), TIFFTAG_TILEWIDTH, 256);
    TIFFSetField(file.get(), TIFFTAG_TILELENGTH, 256);
    std::vector<std::uint8_t> white(256 * 256 * 3, 255);
    TIFFWriteEncodedTile(file.get(), 0, white.data(), std::ssize(white));
  }
  TiffFormatCodec const codec(2);
  auto const name = testsupport::specifier(folder / "a.tif");
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec.openImage(&name));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(0));
  auto& tiles = dynamic_cast<Orvi::DirectTileReadInterface&>(*frame);
  std::vector<std::future<void>> threads;
  for (int i = 0; i < 4; ++i)
    threads.push_back(std::async(std::launch::async, [&] {
      std::vector<std::uint8_t> pixels(256 * 256 * 4);
      for (int round = 0; round < 10; ++round) {
        EXPECT_TRUE(tiles.getTileData(0, 0, pixels.data()));
        EXPECT_EQ(std::ranges::count(pixels, 255), std::ssize(pixels));
      }
    }));
}

TEST(TiffSharedFrame, ThreadsAskForRowsAtOnce) {
  testsupport::TemporaryFolder const folder;
  {
    std::unique_ptr<TIFF, decltype(&TIFFClose)> const file(
        TIFFOpen((folder / "a.tif").c_str(), "w"), &TIFFClose);
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, 1);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, 1);
    TIFFSetField(file.get(), TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(file.get(), TIFFTAG_SAMPLESPERPIXEL, 3);
    TIFFSetField(file.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_YCBCR);
    TIFFSetField(file.get(), TIFFTAG_YCBCRSUBSAMPLING, 1, 1);
    std::uint8_t pixel[] = {200, 128, 128};
    TIFFWriteEncodedStrip(file.get(), 0, pixel, sizeof pixel);
  }
  TiffFormatCodec const codec(2);
  auto const name = testsupport::specifier(folder / "a.tif");
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec.openImage(&name));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(0));
  std::vector<std::future<int>> threads;
  for (int i = 0; i < 4; ++i)
    threads.push_back(std::async(std::launch::async, [&] {
      std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
      Orvi::DataBuffer buffer(4);
      rows->beginReadingRows();
      rows->getRow(&buffer);
      return int{buffer.dataPtr()[0]};
    }));
  for (auto& thread : threads) EXPECT_EQ(thread.get(), 200);
}

}  // namespace
