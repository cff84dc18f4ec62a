/*
 * Writes small pictures to a PCX file in the test's folder and compares the bytes with ones put
 * together by hand, then checks which values the writer and its density property refuse. Most
 * pictures go through written(), which drives a write descriptor from file name to finished file.
 * The test of refusals works on the file and frame objects directly, because it needs each
 * setter's own failure and reuses one frame, so its steps depend on those before them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/file/RowProviderToRowIterator.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbPaletteModel.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/PCX/PcxFormatCodec.h"
#include "formats/PCX/PcxProperties.h"
#include "formats/PCX/PcxWriteFile.h"
#include "tests/support/Bytes.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace testsupport;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;

namespace {

class PcxWriting : public SessionTest {
 protected:
  Bytes written(MemoryRows* rows,
                Orvi::FormatCodecPropertyInterface const* property = nullptr) {
    Orvi::FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(file_);
    // The frame takes its model and size from the rows before these are handed over for writing.
    target.createImageFrame(*rows->dataModel(), rows->size());
    EXPECT_EQ(target.setProperty(property), property != nullptr);
    EXPECT_EQ(target.writeImageFrame(rows), 1);
    // The descriptor still exists while the file is read, so writeImageFrame itself must have
    // completed the file.
    return readFile(folder_ / "a.pcx");
  }

  PcxFormatCodec const codec_{};
  Orvi::FileSpecifier const file_ = specifier(folder_ / "a.pcx");
};

TEST_F(PcxWriting, RunsEndAt63AndWithTheirRow) {
  Bytes const rows =
      joined({Bytes(100, 0x41), {0xC5, 1, 2, 0}, Bytes(103, 2), {0}});  // padded
  PcxDensityProperty const density(300, 72);
  Bytes const file =
      written(new MemoryRows({103, 2}, Orvi::RgbGrayModel(), rows), &density);

  Bytes header{10, 5, 1, 8, 0, 0, 0, 0, 102, 0, 1, 0, 44, 1, 72, 0};
  header.resize(128);
  header[65] = 1;
  header[66] = 103;
  Bytes end{12};
  for (int i = 0; i < 768; ++i) end.push_back(i / 3);
  // The hundred 0x41 split into 63 (0xFF) and 37 (0xE5). 0xC5 would read as a run, so it is stored
  // as a run of one. The 2 that ends the first row isn't joined to the 103 in the next, which
  // become 63 and 40 (0xE8).
  EXPECT_EQ(file, joined({header,
                          {0xFF, 0x41, 0xE5, 0x41, 0xC1, 0xC5, 1, 2, 0xFF, 2, 0xE8, 2},
                          end}));

  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const read(
      Orvi::FileReadDescriptor(file_, &codec_).getProperty(density.getName()));
  std::uint16_t x = 0, y = 0;
  dynamic_cast<PcxDensityProperty&>(*read).getDensity(x, y);
  EXPECT_EQ(std::pair(+x, +y), std::pair(300, 72));
}

TEST_F(PcxWriting, WhiteIsTheSetBit) {
  Bytes const file = written(new MemoryRows({16, 1}, Orvi::BitonalModel::whiteBlack()));
  // Sixteen pixels make two bytes of ones, stored as one run. Right behind them come 12 and the
  // palette with black as entry 0 and white as entry 1.
  EXPECT_EQ(Bytes(file.begin() + 128, file.begin() + 137),
            (Bytes{0xC2, 0xFF, 12, 0, 0, 0, 255, 255, 255}));
}

TEST_F(PcxWriting, AResourceFileIsWrittenBeside) {
  FormatCodecResourceCorrelation resource(file_);
  resource.setScale({2, 2});
  written(new MemoryRows({1, 1}, Orvi::RgbGrayModel()), &resource);
  EXPECT_TRUE(std::filesystem::exists(folder_ / "a.res"));
}

TEST_F(PcxWriting, DensitiesAreWholeAndFitTheHeader) {
  PcxDensityProperty density(1, 1);
  // A fraction, a negative number, one more than 16 bits hold, and NaN, which fails every ordered
  // comparison and so slips through a check for values outside the range.
  for (double const refused : {1.5, -1.0, 65536.0, std::nan("")})
    EXPECT_FALSE(density.setValues(refused, 1) || density.setValues(1, refused));
  EXPECT_TRUE(density.setValues(0, 65535));
}

TEST_F(PcxWriting, RefusesWhatItCantStore) {
  PcxWriteFile file(codec_);
  file.setFileName(file_);
  PcxWriteFileFrame frame(nullptr);
  auto const number = [](auto call) { return typeThrownBy<FormatCodecException>(call); };
  auto const writing = [&](int width) {
    Orvi::RowProviderToRowIterator rows(new MemoryRows({width, 1}, Orvi::RgbGrayModel()));
    return number([&] { file.writeImageFileFrame(&frame, &rows); });
  };
  EXPECT_EQ(number([&] { frame.setDimensions(0, 10); }), 9);
  EXPECT_EQ(number([&] { frame.setDimensions(10, 65537); }), 9);
  EXPECT_EQ(number([&] { frame.setDataModel(DataModelAttributes::TypeRgb); }), 6);
  frame.setDataModel(DataModelAttributes::TypeRgbPalette);
  EXPECT_EQ(number([&] { frame.setBitsUsedPerPixel(1); }), 7);

  // The height comes first here. With 8 bits a pixel, a line of 65536 bytes is one too long for a
  // 16-bit count, while 65536 single bits take 8192 bytes.
  frame.setDimensions(1, 65536);
  EXPECT_EQ(writing(65536), 9);
  EXPECT_FALSE(codec_.isEncodableImage(Orvi::RgbGrayModel(), {65536, 1}));
  EXPECT_TRUE(codec_.isEncodableImage(Orvi::BitonalModel(), {65536, 65536}));
  frame.setDimensions(1, 2);
  // The frame is now 2 wide and 1 high, so rows of width 1 don't match it.
  EXPECT_EQ(writing(1), 3);
  frame.setNumPaletteEntries(16);
  EXPECT_EQ(writing(2), 4);
  frame.setNumPaletteEntries(256);
  // -1 means that nothing was thrown. The same call then fails, since the file already has its
  // picture.
  EXPECT_EQ(writing(2), -1);
  EXPECT_EQ(writing(2), 5);
}

}  // namespace
