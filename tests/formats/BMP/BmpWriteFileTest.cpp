/*
 * Writes bitmaps through the BMP codec and checks the bytes on disk, the properties that travel
 * with them and what is left after a failure. MemoryRows supplies the pixels, a
 * FileWriteDescriptor takes model, size and properties and then writes, and reading goes through a
 * FileReadDescriptor or straight to the bytes. Position data goes to side files next to the
 * picture, .bpw or .res, so several tests check that these appear, stay as they were or block the
 * write.
 */
#include <gtest/gtest.h>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecCorrelation.h"
#include "core/property/FormatCodecDensity.h"
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using testsupport::MemoryRows;
using testsupport::specifier;

namespace {

using Bytes = std::vector<std::uint8_t>;

class BmpWriting : public testsupport::SessionTest {
 protected:
  // Returns what writeImageFrame() gives: above 0 for success, 0 for a write that was cancelled.
  // Errors pass through as exceptions. The tests hand over rows made with new and don't touch or
  // delete them afterwards.
  int write(std::string const& name, MemoryRows* rows,
            Orvi::FileReadDescriptor const* source = nullptr) {
    Orvi::FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(folder_ / name));
    // The frame has to exist before properties are set, and its model and size are read while rows
    // is still at hand.
    target.createImageFrame(*rows->dataModel(), rows->size());
    if (source) {
      EXPECT_TRUE(target.setProperties(source));
    }
    return target.writeImageFrame(rows);
  }

  BmpFormatCodec const codec_{};
};

TEST_F(BmpWriting, PutsTheTopRowLast) {
  Orvi::RgbColor const colors[] = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};
  Orvi::RgbPaletteModel const model(3, colors);
  // Rows are handed over in lines of eight bytes for three pixels. The 9s lie in the padding and
  // must not reach the file.
  Bytes const rows{0, 1, 2, 0, 0, 0, 0, 0, 2, 1, 0, 9, 9, 9, 9, 9};
  ASSERT_GT(write("a.bmp", new MemoryRows({3, 2}, model, rows)), 0);

  Bytes const file = testsupport::readFile(folder_ / "a.bmp");
  ASSERT_EQ(file.size(), 54u + 12 + 8);
  // First the palette, with blue in front, so {1, 2, 3} becomes 3, 2, 1; then the lower row 2 1 0
  // and the upper one 0 1 2, each filled up to four bytes with zero.
  EXPECT_EQ(Bytes(file.begin() + 54, file.end()),
            (Bytes{3, 2, 1, 255, 6, 5, 4, 255, 9, 8, 7, 255, 2, 1, 0, 0, 0, 1, 2, 0}));
}

TEST_F(BmpWriting, BlackIsTheSetBit) {
  auto const model = Orvi::BitonalModel::blackWhite();
  ASSERT_GT(write("a.bmp", new MemoryRows({3, 1}, model, {0xA0, 0, 0, 0, 0, 0, 0, 0})),
            0);
  Bytes const file = testsupport::readFile(folder_ / "a.bmp");
  // Entry 0 of the palette is white and entry 1 black, so the bits are turned round: 101 becomes
  // 010, or 0x40. The bits behind the third pixel are cleared.
  EXPECT_EQ(Bytes(file.begin() + 54, file.end()),
            (Bytes{255, 255, 255, 255, 0, 0, 0, 255, 0x40, 0, 0, 0}));
}

TEST_F(BmpWriting, LongImagesKeepTheirRows) {
  Orvi::RgbModel const model;
  int const width = 701, height = 500;
  // 701 pixels are padded to 702, as rows in memory end on a multiple of eight bytes.
  Bytes rows = testsupport::randomBytes(std::size_t{4} * 702 * height, 5);
  // Reading gives opaque pixels, so the random fourth bytes have to be 255 for the comparison to
  // hold.
  for (std::size_t i = 3; i < rows.size(); i += 4) rows[i] = 255;
  for (int y = 0; y < height; ++y)
    for (int i = 0; i < 4; ++i) rows[y * 4 * 702 + 4 * 701 + i] = 0;
  ASSERT_GT(write("a.bmp", new MemoryRows({width, height}, model, rows)), 0);
  Orvi::FileReadDescriptor file(specifier(folder_ / "a.bmp"), &codec_);
  std::unique_ptr<Orvi::RowProviderInterface> read(file.read());
  Orvi::DataBuffer row(read->bytesPerRow());
  for (int y = 0; y < height; ++y) {
    read->getNextRow(row);
    // Leaves out the padding and compares the 701 pixels. The rows must come back from the top, in
    // the order they were given.
    ASSERT_TRUE(std::equal(row.dataPtr(), row.dataPtr() + 4 * width, &rows[y * 4 * 702]));
  }
}

TEST_F(BmpWriting, CopiesDensityAndPlaceAndLeavesTheSourceAlone) {
  Orvi::RgbModel const model;
  {
    Orvi::FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(folder_ / "old.bmp"));
    target.createImageFrame(model, {1, 1});
    BmpDensityProperty const density(37.8, 20);
    EXPECT_TRUE(target.setProperty(&density));
    ASSERT_GT(target.writeImageFrame(new MemoryRows({1, 1}, model)), 0);
  }
  // Pixel width 2, no rotation, pixel height -2, then the centre of the upper left pixel at 100,
  // 200.
  std::string const worldFile = "2\n0\n0\n-2\n100\n200\n";
  testsupport::writeFile(folder_ / "old.bpw", worldFile);

  Orvi::FileReadDescriptor const old(specifier(folder_ / "old.bmp"), &codec_);
  // The source passes on its density and its place. The new picture gets its own side file, and
  // the old one has to keep its bytes.
  ASSERT_GT(write("new.bmp", new MemoryRows({1, 1}, model), &old), 0);
  Bytes const untouched = testsupport::readFile(folder_ / "old.bpw");
  EXPECT_EQ(std::string(untouched.begin(), untouched.end()), worldFile);

  Orvi::FileReadDescriptor const copy(specifier(folder_ / "new.bmp"), &codec_);
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const density(
      copy.getProperty(Orvi::FormatCodecPropertyInterface::DensityProperty));
  double x = 0, y = 0;
  ASSERT_TRUE(density);
  dynamic_cast<Orvi::FormatCodecDensity&>(*density).getValues(x, y);
  EXPECT_DOUBLE_EQ(x, 37.8);
  EXPECT_DOUBLE_EQ(y, 20);
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const place(
      copy.getProperty(Orvi::FormatCodecPropertyInterface::CorrelationProperty));
  ASSERT_TRUE(place);
  Orvi::Point3d corner;
  dynamic_cast<Orvi::FormatCodecCorrelation&>(*place).getInsertionPoint(corner);
  // The property gives the outer corner, half a pixel left of the centre: 100 - 2 / 2 = 99.
  EXPECT_DOUBLE_EQ(corner.x, 99);
}

// Goes through three ways to fail, one after the other with the same name: rows that throw, a
// callback that cancels and a side file that can't be written. The last write succeeds and shows
// that none of them left anything in the way.
TEST_F(BmpWriting, FailedAndCancelledWritesLeaveNoFile) {
  Orvi::RgbModel const model;
  auto const failing = [&] {
    auto rows = std::make_unique<MemoryRows>(Orvi::Size(9, 9), model);
    rows->failingAt(5);
    write("a.bmp", rows.release());
  };
  EXPECT_TRUE(testsupport::thrownBy(failing));
  EXPECT_FALSE(std::filesystem::exists(folder_ / "a.bmp"));

  struct Stop : Orvi::ProgressCallbackInterface {
    bool onProcessRow(int, int) override { return false; }
  } stop;
  session_.registerProgressCallback(&stop);
  EXPECT_EQ(write("a.bmp", new MemoryRows({9, 9}, model)), 0);
  EXPECT_FALSE(std::filesystem::exists(folder_ / "a.bmp"));
  // Must come before the next writes, or stop would cancel them too and they would return 0 where
  // an exception is expected.
  session_.registerProgressCallback(nullptr);

  std::filesystem::create_directory(folder_ / "a.bpw");  // no place for a world file
  Orvi::FileWriteDescriptor target(&codec_);
  target.setFileSpecifier(specifier(folder_ / "a.bmp"));
  target.createImageFrame(model, {9, 9});
  Orvi::FormatCodecCorrelation const place;
  EXPECT_TRUE(target.setProperty(&place));
  EXPECT_TRUE(testsupport::thrownBy([&] {
    target.writeImageFrame(new MemoryRows({9, 9}, model));
  }));
  EXPECT_FALSE(std::filesystem::exists(folder_ / "a.bmp"));
  EXPECT_GT(write("a.bmp", new MemoryRows({9, 9}, model)), 0);
}

// Two side files are due, and the second can't be written because a folder has its name. The first
// must then keep its old content, although nothing was wrong with it.
TEST_F(BmpWriting, AFailedWriteChangesNoSideFile) {
  Orvi::RgbModel const model;
  testsupport::writeFile(folder_ / "a.bpw", "old");
  std::filesystem::create_directory(folder_ / "a.res");  // no place for the second one
  Orvi::FileWriteDescriptor target(&codec_);
  target.setFileSpecifier(specifier(folder_ / "a.bmp"));
  target.createImageFrame(model, {9, 9});
  Orvi::FormatCodecCorrelation const place;
  FormatCodecResourceCorrelation resource(specifier(folder_ / "a.bmp"));
  resource.setScale({2, 2});
  EXPECT_TRUE(target.setProperty(&place) && target.setProperty(&resource));
  EXPECT_TRUE(testsupport::thrownBy([&] {
    target.writeImageFrame(new MemoryRows({9, 9}, model));
  }));
  EXPECT_EQ(testsupport::readFile(folder_ / "a.bpw"), (Bytes{'o', 'l', 'd'}));
  // Just a.bpw and a.res remain: neither the picture nor a temporary file.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_.path()), {}), 2);
}

// a.dib and a.bmp differ only in their ending, so a.res belongs to both. Copying one to the other
// must not rewrite it, and the place goes into a world file instead.
TEST_F(BmpWriting, LeavesAResourceFileThatTheSourceSharesAlone) {
  Orvi::RgbModel const model;
  ASSERT_GT(write("a.dib", new MemoryRows({1, 1}, model)), 0);
  FormatCodecResourceCorrelation resource(specifier(folder_ / "a.dib"));
  resource.setScale({2, 2});
  resource.setImageBitsPerPixel(1);  // which the copy would write in another form
  resource.writeCorrelation();
  Bytes const before = testsupport::readFile(folder_ / "a.res");

  Orvi::FileReadDescriptor const old(specifier(folder_ / "a.dib"), &codec_);
  ASSERT_GT(write("a.bmp", new MemoryRows({1, 1}, model), &old), 0);
  EXPECT_EQ(testsupport::readFile(folder_ / "a.res"), before);
  EXPECT_TRUE(std::filesystem::exists(folder_ / "a.bpw"));
}

TEST_F(BmpWriting, AnUnfinishedFileIsNoPicture) {
  struct Look : Orvi::ProgressCallbackInterface {
    bool onProcessRow(int, int) override {
      // Runs while the picture is being written: any answer but 0 means that the probe doesn't
      // take the file for a finished one.
      EXPECT_NE(BmpFormatCodec().isDecodableFile(file, nullptr), 0);
      return true;
    }
    Orvi::FileSpecifier file;
  } look;
  look.file = specifier(folder_ / "a.bmp");
  session_.registerProgressCallback(&look);
  EXPECT_GT(write("a.bmp", new MemoryRows({1000, 1000}, Orvi::RgbModel())), 0);
  // look is a local object, so the session has to let go of it before the test ends.
  session_.registerProgressCallback(nullptr);
}

// A row takes at least four bytes, so 2^30 rows need 2^32, one more than a 32-bit size can state.
TEST_F(BmpWriting, RefusesWhatTheHeaderCantCount) {
  Orvi::RgbModel const model;
  EXPECT_TRUE(testsupport::thrownBy([&] {
    write("a.bmp", new MemoryRows({1, 1 << 30}, model));
  }));
  EXPECT_FALSE(std::filesystem::exists(folder_ / "a.bmp"));
}

TEST_F(BmpWriting, AFullStreamIsAFailure) {
  Orvi::RgbModel const model;
  testsupport::MemoryStream stream;
  // At 24 bits a pixel the file has 54 + 9 * 28 = 306 bytes, and more at 32, so the stream stops
  // before the end.
  stream.failingAt(300);
  Orvi::FileWriteDescriptor target(&codec_);
  target.setOutputStream(&stream);
  target.createImageFrame(model, {9, 9});
  // Here the failure shows as 0 and not as an exception.
  EXPECT_EQ(target.writeImageFrame(new MemoryRows({9, 9}, model)), 0);
}

}  // namespace
