/*
 * Checks where the TIFF codec places a picture on the map, by a world file beside it or by what
 * was written with the pages. The tests make small files with libtiff or a write descriptor, then
 * compare a short text of the size and the lower edge. A descriptor keeps what it found on
 * opening, and so do its copies; a world file that comes or goes is noticed after close, or by a
 * descriptor made from the path.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>
#include <string>
#include <vector>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/RgbGrayModel.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/transform/ResampleFilter.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

using testsupport::specifier;
using testsupport::writeFile;

namespace {

class TiffPlace : public testsupport::SessionTest {
 protected:
  /// Pages of 4 x 2 pixels.
  void write(int pages, int orientation) const {
    TIFF* const file = TIFFOpen(path_.c_str(), "w");
    for (int i = 0; i < pages; ++i) {
      TIFFSetField(file, TIFFTAG_IMAGEWIDTH, 4);
      TIFFSetField(file, TIFFTAG_IMAGELENGTH, 2);
      TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8);
      TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
      TIFFSetField(file, TIFFTAG_ORIENTATION, orientation);
      std::string pixels = "abcd";
      for (int row = 0; row < 2; ++row) TIFFWriteScanline(file, pixels.data(), row, 0);
      TIFFWriteDirectory(file);
    }
    TIFFClose(file);
  }
  // The pixel steps are 2 and -2, and 101, 203 is the centre of the upper left pixel. Its outer
  // corner is thus at 100, 204, and two rows of 2 units reach down to 204 - 4 = 200, the edge that
  // the tests expect.
  void writeWorldFile() const { writeFile(worldFile_, "2\n0\n0\n-2\n101\n203\n"); }

  static std::unique_ptr<Orvi::FormatCodecCorrelation> placeOf(
      Orvi::FileReadDescriptor const& file) {
    // The caller owns the property. The cast gives null if there is none or if it is no
    // correlation.
    return std::unique_ptr<Orvi::FormatCodecCorrelation>(
        dynamic_cast<Orvi::FormatCodecCorrelation*>(
            file.getProperty(Orvi::FormatCodecPropertyInterface::CorrelationProperty)));
  }
  /// How the picture lies, and its lower edge on the map, if it has a place there.
  static std::string told(Orvi::FileReadDescriptor const& file) {
    Orvi::Size size;
    file.getOrientedSize(size);
    std::string text = std::to_string(size.width) + " x " + std::to_string(size.height);
    Orvi::Point3d corner;
    if (auto const place = placeOf(file)) {
      place->getInsertionPoint(corner);
      // The cast drops decimals, so an edge slightly below 200 would be told as 199.
      text += " above " + std::to_string(static_cast<int>(corner.y));
    }
    return text;
  }

  TiffFormatCodec const codec_{2};
  std::filesystem::path const path_ = folder_ / "map.tif";
  std::filesystem::path const worldFile_ = folder_ / "map.tfw";
};

TEST_F(TiffPlace, IsThatOfTheStoredRowsWhereASideFileTellsIt) {
  // This orientation shows the stored 4 x 2 pixels turned, as 2 x 4. A world file speaks of the
  // stored rows, so with one the picture counts as 4 x 2 again.
  write(1, ORIENTATION_RIGHTTOP);
  Orvi::FileReadDescriptor const turned(specifier(path_), &codec_);
  EXPECT_EQ(told(turned), "2 x 4");
  writeWorldFile();
  Orvi::FileReadDescriptor const placed(specifier(path_), &codec_);
  EXPECT_EQ(told(placed), "4 x 2 above 200");

  // Copies lie as their sources do, and who opens the file again sees what is there.
  EXPECT_EQ(told(Orvi::FileReadDescriptor(turned)), "2 x 4");
  // Closing drops what was found, so the next question opens the file again and now meets the
  // world file.
  turned.close();
  EXPECT_EQ(told(turned), "4 x 2 above 200");
  std::filesystem::remove(worldFile_);
  EXPECT_EQ(told(Orvi::FileReadDescriptor(placed)), "4 x 2 above 200");
  placed.close();
  EXPECT_EQ(told(Orvi::FileReadDescriptor(placed)), "2 x 4");
}

TEST_F(TiffPlace, OfAnOpenPictureCanComeAndGo) {
  TIFF* const plot = TIFFOpen(path_.c_str(), "w");
  for (auto const& [tag, value] : {std::pair{TIFFTAG_IMAGEWIDTH, 1},
                                   {TIFFTAG_IMAGELENGTH, 1},
                                   {TIFFTAG_BITSPERSAMPLE, 8},
                                   {TIFFTAG_SAMPLESPERPIXEL, 4},
                                   {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB}})
    TIFFSetField(plot, tag, value);
  std::string pixel = "abcd";
  TIFFWriteScanline(plot, pixel.data(), 0, 0);
  TIFFClose(plot);

  Orvi::FileReadDescriptor file(specifier(path_), &codec_);
  // Closes first, or the descriptor would go on with what it knew before the world file changed.
  // Byte 3 is the fourth sample of the only pixel: the stored 'd', or 255 while there is a world
  // file.
  auto const alphaOfRow = [&] {
    file.close();
    return testsupport::collectRows(
               std::unique_ptr<Orvi::RowProviderInterface>(file.read()))
        .at(3);
  };
  EXPECT_EQ(alphaOfRow(), 'd');
  writeWorldFile();
  EXPECT_EQ(alphaOfRow(), 255);
  std::filesystem::remove(worldFile_);
  EXPECT_EQ(alphaOfRow(), 'd');
}

TEST_F(TiffPlace, StaysWhenPagesAreScaledOverTheirOwnFile) {
  write(3, ORIENTATION_TOPLEFT);
  writeWorldFile();
  Orvi::FileReadDescriptor from(specifier(path_), &codec_);
  Orvi::FileWriteDescriptor to(&codec_);
  to.setFileSpecifier(specifier(path_));
  // Source and target share one path, so the old pages have to stay readable while the new ones
  // are written. The loop ends when page 3 is refused.
  for (int page = 0; from.setFrame(page); ++page) {
    auto const place = placeOf(from);
    place->setResolution({4, 4});
    to.createImageFrame(*from.dataModel(), {2, 1});
    to.setProperty(place.get());
    to.writeImageFrame(Orvi::newScaleFilter(from.read(), {2, 1}));
    EXPECT_EQ(told(from), "4 x 2 above 200");
  }
  to.closeFile();
  EXPECT_EQ(told(Orvi::FileReadDescriptor(specifier(path_), &codec_)), "2 x 1 above 200");
}

TEST_F(TiffPlace, OfEachPageIsItsOwn) {
  Orvi::FormatCodecCorrelation plain;
  FormatCodecWorldCorrelation offered(specifier(path_));
  // firstPlaced is the first page that gets a place. With 1, page 0 is told as 4 x 2 alone, while
  // pages 1 and 2 lie above 100 and 200.
  for (auto const& [firstPlaced, place] :
       {std::pair<int, Orvi::FormatCodecCorrelation*>(0, &plain),
        {1, &plain},
        {0, &offered}}) {
    Orvi::FileWriteDescriptor to(&codec_);
    to.setFileSpecifier(specifier(path_));
    for (int page = 0; page < 3; ++page) {
      to.createImageFrame(Orvi::RgbGrayModel(), {4, 2});
      place->setInsertionPoint({0.0, 100.0 * page, 0.0});
      if (page >= firstPlaced) {
        EXPECT_TRUE(to.setProperty(place));
      }
      to.writeImageFrame(new testsupport::MemoryRows({4, 2}, Orvi::RgbGrayModel()));
    }
    to.closeFile();
    Orvi::FileReadDescriptor from(specifier(path_), &codec_);
    for (int page = 0; page < 3; ++page) {
      ASSERT_TRUE(from.setFrame(page));
      EXPECT_EQ(told(from), page < firstPlaced
                                ? "4 x 2"
                                : "4 x 2 above " + std::to_string(100 * page));
    }
    // A world file left here could place the pages of the next round; removing one that doesn't
    // exist is no error.
    std::filesystem::remove(worldFile_);
  }
}

}  // namespace
