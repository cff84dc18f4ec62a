#include <gtest/gtest.h>
#include <sys/resource.h>
#include <tiffio.h>

#include <csignal>
#include <filesystem>

#include "core/codec/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using Orvi::DataModelAttributes;
using testsupport::MemoryRows;
using testsupport::specifier;

namespace {

using Bytes = std::vector<std::uint8_t>;

/// A page as libtiff reads it.
class StoredPage {
 public:
  explicit StoredPage(std::filesystem::path const& path, int directory = 0)
      : file_(TIFFOpen(path.c_str(), "r"), &TIFFClose) {
    if (!file_ || !TIFFSetDirectory(file_.get(), static_cast<tdir_t>(directory)))
      throw std::runtime_error("no such page");
  }

  template <typename Value>
  Value tag(int number) const {
    Value value{};
    TIFFGetFieldDefaulted(file_.get(), static_cast<std::uint32_t>(number), &value);
    return value;
  }
  int numPages() const { return TIFFNumberOfDirectories(file_.get()); }

  /// Rows one after the other, of strips or of tiles.
  Bytes pixels() const {
    auto const width = tag<std::uint32_t>(TIFFTAG_IMAGEWIDTH);
    auto const height = tag<std::uint32_t>(TIFFTAG_IMAGELENGTH);
    std::size_t const rowBytes = TIFFScanlineSize(file_.get());
    Bytes all(rowBytes * height);
    if (!TIFFIsTiled(file_.get())) {
      for (std::uint32_t y = 0; y < height; ++y)
        if (TIFFReadScanline(file_.get(), &all[y * rowBytes], y, 0) != 1) return {};
      return all;
    }
    std::size_t const tileRowBytes = TIFFTileRowSize(file_.get());
    auto const edge = tag<std::uint32_t>(TIFFTAG_TILEWIDTH);
    Bytes tile(TIFFTileSize(file_.get()));
    for (std::uint32_t y = 0; y < height; y += edge)
      for (std::uint32_t x = 0; x < width; x += edge) {
        if (TIFFReadTile(file_.get(), tile.data(), x, y, 0, 0) < 0) return {};
        std::size_t const from = x / edge * tileRowBytes;
        for (std::uint32_t row = 0; row < edge && y + row < height; ++row)
          std::copy_n(&tile[row * tileRowBytes], std::min(tileRowBytes, rowBytes - from),
                      &all[(y + row) * rowBytes + from]);
      }
    return all;
  }

 private:
  std::unique_ptr<TIFF, decltype(&TIFFClose)> file_;
};

class TiffWriting : public testsupport::SessionTest {
 protected:
  TiffWriting() { std::filesystem::create_directory(output_); }

  int write(MemoryRows* rows, std::string const& name = "a.tif") {
    Orvi::FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(output_ / name));
    target.createImageFrame(*rows->dataModel(), rows->size());
    return target.writeImageFrame(rows);
  }

  int numFiles() const {
    return static_cast<int>(
        std::distance(std::filesystem::directory_iterator(output_), {}));
  }

  std::filesystem::path const output_ = folder_ / "output";
  TiffFormatCodec const codec_{2};
};

TEST_F(TiffWriting, RgbLosesItsFourthByte) {
  Orvi::RgbModel const model(24);
  Bytes const rows{1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 255, 0, 0, 0, 0};
  ASSERT_EQ(write(new MemoryRows({3, 1}, model, rows)), 1);
  StoredPage const page(output_ / "a.tif");
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_SAMPLESPERPIXEL), 3);
  EXPECT_EQ(page.pixels(), (Bytes{1, 2, 3, 4, 5, 6, 7, 8, 9}));
}

TEST_F(TiffWriting, FewBitsArePackedFromTheLeft) {
  auto const grey = [](int bitsUsed) {
    return Orvi::DataModel(DataModelAttributes::TypeRgbGray,
                           DataModelAttributes::DataUnsigned, DataModelAttributes::Bits8,
                           bitsUsed);
  };
  ASSERT_EQ(write(new MemoryRows({5, 1}, grey(4), {1, 2, 3, 4, 5, 0, 0, 0}), "4.tif"), 1);
  EXPECT_EQ(StoredPage(output_ / "4.tif").pixels(), (Bytes{0x12, 0x34, 0x50}));
  ASSERT_EQ(write(new MemoryRows({5, 1}, grey(2), {0, 1, 2, 3, 1, 0, 0, 0}), "2.tif"), 1);
  EXPECT_EQ(StoredPage(output_ / "2.tif").pixels(), (Bytes{0x1B, 0x40}));
}

TEST_F(TiffWriting, TallImagesHaveStripsOfAHundredRows) {
  Bytes const rows = testsupport::randomBytes(8 * 481, 3);
  Orvi::RgbGrayModel const model;
  ASSERT_EQ(write(new MemoryRows({8, 480}, model, rows), "480.tif"), 1);
  EXPECT_EQ(StoredPage(output_ / "480.tif").tag<std::uint32_t>(TIFFTAG_ROWSPERSTRIP),
            480u);
  ASSERT_EQ(write(new MemoryRows({8, 481}, model, rows), "481.tif"), 1);
  StoredPage const page(output_ / "481.tif");
  EXPECT_EQ(page.tag<std::uint32_t>(TIFFTAG_ROWSPERSTRIP), 100u);
  EXPECT_EQ(page.pixels(), rows);
}

TEST_F(TiffWriting, FramesArePages) {
  Orvi::FileWriteDescriptor target(&codec_);
  ASSERT_TRUE(target.setFileSpecifier(specifier(output_ / "a.tif")));
  Orvi::RgbGrayModel const grey;
  Orvi::RgbGrayModel32f const heights;
  for (int frame = 1; frame <= 3; ++frame) {
    target.createImageFrame(heights, {2, 9});  // and leaves it
    target.createImageFrame(grey, {8, frame});
    EXPECT_EQ(target.writeImageFrame(
                  new MemoryRows({8, frame}, grey, Bytes(8u * frame, frame))),
              frame);
  }
  target.closeFile();
  for (int frame = 1; frame <= 3; ++frame) {
    StoredPage const page(output_ / "a.tif", frame - 1);
    EXPECT_EQ(page.numPages(), 3);
    EXPECT_EQ(page.pixels(), Bytes(8u * frame, frame));
  }
}

TEST_F(TiffWriting, WhatFailsLeavesTheOldFileAndTheEarlierPages) {
  Orvi::RgbGrayModel const model;
  auto const path = output_ / "a.tif";
  testsupport::writeFile(path, "old");
  auto const fails = [&](Orvi::FileWriteDescriptor& target) {
    target.createImageFrame(model, {8, 900});
    auto rows = std::make_unique<MemoryRows>(Orvi::Size(8, 900), model);
    rows->failingAt(700);
    target.writeImageFrame(rows.release());
  };
  Orvi::FileWriteDescriptor target(&codec_);
  ASSERT_TRUE(target.setFileSpecifier(specifier(path)));
  EXPECT_TRUE(testsupport::thrownBy([&] { fails(target); }));
  EXPECT_EQ(testsupport::readFile(path), (Bytes{'o', 'l', 'd'}));

  target.createImageFrame(model, {8, 1});
  EXPECT_EQ(target.writeImageFrame(new MemoryRows({8, 1}, model, Bytes(8, 1))), 1);
  EXPECT_EQ(StoredPage(path).pixels(), Bytes(8, 1));
  Bytes const onePage = testsupport::readFile(path);

  EXPECT_TRUE(testsupport::thrownBy([&] { fails(target); }));
  target.createImageFrame(model, {9, 9});
  // The rows are of another size.
  EXPECT_EQ(target.writeImageFrame(new MemoryRows({8, 9}, model)), 1);
  target.closeFile();
  EXPECT_EQ(testsupport::readFile(path), onePage);
  EXPECT_EQ(numFiles(), 1);
}

TEST_F(TiffWriting, AFullDiskIsAFailure) {
  Orvi::RgbGrayModel const model;
  testsupport::writeFile(output_ / "a.tif", "old");
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit const small{20000, RLIM_INFINITY};
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
  EXPECT_EQ(write(new MemoryRows({800, 800}, model)), 0);
  // The directory doesn't fit any more.
  EXPECT_EQ(write(new MemoryRows({40, 499}, model)), 0);
  EXPECT_EQ(testsupport::readFile(output_ / "a.tif"), (Bytes{'o', 'l', 'd'}));
  EXPECT_EQ(numFiles(), 1);
  EXPECT_EQ(write(new MemoryRows({40, 400}, model)), 1);
}

}  // namespace
