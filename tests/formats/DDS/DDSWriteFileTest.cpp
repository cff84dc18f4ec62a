/*
 * Writes small images through DDSFormatCodec and compares the finished file byte for byte with one
 * that fileOf() builds from a description. write() makes the file from rows in memory, and
 * takeOutput() reads and deletes it, so that one test can use the same path several times.
 * passedThrough() instead hands the properties of an existing DDS file to the writer. The last
 * tests cover existing files, second frames, a cancelled write and a full disk.
 */
#include <gtest/gtest.h>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16f.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "formats/DDS/DDSFormatCodec.h"
#include "formats/DDS/DDSProperties.h"
#include "tests/formats/DDS/Textures.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Rows.h"

namespace {

using namespace Orvi;
using namespace textures;
using namespace testsupport;

class DdsWriting : public CodecFileTest<DDSFormatCodec> {
 protected:
  /// Rows of zeros.
  int write(DataModel const& model, Size size,
            FormatCodecPropertyInterface const* property = nullptr) {
    FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(output_));
    target.createImageFrame(model, size);
    target.setProperty(property);
    return target.writeImageFrame(new MemoryRows(size, model));
  }

  // The file is removed once read, because the codec throws rather than replace an existing one.
  Bytes takeOutput() {
    Bytes const bytes = readFile(output_);
    std::filesystem::remove(output_);
    return bytes;
  }

  // Returns what is written after the writer takes over the properties of `source`. The frame of
  // one zero pixel leaves no trace: the expected files have the size and blocks of `source`.
  Bytes passedThrough(Bytes const& source) {
    FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(output_));
    DataModel const plain(DataModel::DataUnsigned, DataModel::Bits32, 32);
    target.createImageFrame(plain, {1, 1});
    writeFile(path_, source);
    {
      // The reader is gone at the end of this block, so the writer cannot depend on it still being
      // open.
      FileReadDescriptor const closedBefore(file_, &codec_);
      EXPECT_TRUE(target.setProperties(&closedBefore));
    }
    EXPECT_GT(target.writeImageFrame(new MemoryRows({1, 1}, plain)), 0);
    return takeOutput();
  }

  std::filesystem::path const output_ = folder_ / "new.dds";
};

/// As it is written: with the length of its blocks.
Bytes blockFileOf(Texture const& texture, Bytes const& blocks) {
  // fileOf() would mark a length as a row pitch, flag 8. Block files need flag 0x80000 instead,
  // which is the 8 in byte 10, as the flags start at byte 8. The length then goes where the pitch
  // would be, at byte 20.
  Bytes file = fileOf(texture, blocks);
  file[10] |= 8;
  CodecSupport::storeLittle<std::uint32_t>(&file[20], blocks.size());
  return file;
}

TEST_F(DdsWriting, EachModelHasItsHeaderAndWhatLacksAlphaIsOpaque) {
  auto const expect = [&](DataModel const& model, Pixels const& pixels,
                          Bytes const& pixel) {
    ASSERT_GT(write(model, {1, 1}), 0);
    auto const pitch = static_cast<std::uint32_t>(pixel.size());
    EXPECT_EQ(takeOutput(), fileOf({.pixels = pixels, .pitch = pitch}, pixel));
  };
  Pixels const bytes{rgb | 1, 0, 32, {0xFF, 0xFF00, 0xFF0000, 0xFF000000}};
  expect(RgbModel(32), bytes, {0, 0, 0, 0});
  // Three bytes become four, with the added alpha at its maximum. The wider models below do
  // likewise: 65535 for integers and 1.0 for floats, which is 0x3C00 or 0x3F800000.
  expect(RgbModel(24), bytes, {0, 0, 0, 255});
  expect(RgbModel5b(), {rgb | 1, 0, 16, {0x7C00, 0x3E0, 0x1F, 0x8000}}, {0, 0});
  expect(RgbModel16i(48), {.code = 36}, {0, 0, 0, 0, 0, 0, 255, 255});
  expect(RgbModel16f(48), {.code = 113}, {0, 0, 0, 0, 0, 0, 0, 0x3C});
  expect(RgbModel32f(96), {.code = 116},
         {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x80, 0x3F});
  expect(RgbGrayModel(), grey, {0});
  expect(DataModel(DataModel::DataUnsigned, DataModel::Bits8, 8), grey, {0});
  expect(RgbGrayModel16i(), {luminance, 0, 16, {0xFFFF}}, {0, 0});
  expect(RgbGrayModel16f(), {rgb, 0, 16, {0xFFFF}}, {0, 0});
  expect(RgbGrayModel32f(), {.code = 114}, {0, 0, 0, 0});
}

TEST_F(DdsWriting, WhiteIsWhiteWhateverBitsAreUsed) {
  // With 12 bits used, white is 0x0FFF. Unsigned grey is stretched to 0xFFFF, but signed values
  // stay as they are.
  for (auto const& [type, written] :
       {std::pair(DataModel::DataUnsigned, Bytes{0xFF, 0xFF, 0, 0}),
        std::pair(DataModel::DataSigned, Bytes{0xFF, 0x0F, 0, 0})}) {  // heights
    RgbGrayModel16i const model(type, 12);
    FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(output_));
    target.createImageFrame(model, {2, 1});
    target.writeImageFrame(new MemoryRows({2, 1}, model, {0xFF, 0x0F, 0, 0, 0, 0, 0, 0}));
    Bytes const file = takeOutput();
    EXPECT_EQ(Bytes(file.end() - 4, file.end()), written);
  }
}

TEST_F(DdsWriting, RefusesPixelsThatTheMasksWouldMisname) {
  auto const takes = [&](DataModel::ChannelOrder order, DataModel::BitFields fields) {
    return codec_.isEncodableImage(RgbModel5b(RgbModelAttributes::Rgb, order, fields),
                                   {1, 1});
  };
  EXPECT_FALSE(takes(DataModel::OrderBgr, DataModel::Fields565));
  EXPECT_FALSE(takes(DataModel::OrderRgb, DataModel::Fields555));
  // A plain 16-bit model is refused, although the plain 8-bit one above is written as grey.
  EXPECT_EQ(typeThrownBy<FormatCodecException>([&] {
              write(DataModel(DataModel::DataUnsigned, DataModel::Bits16, 16), {2, 2});
            }),
            10);
}

TEST_F(DdsWriting, OnlySixSquaresAreACube) {
  DDSImageTypeProperty const cube(DDS::CubeMap);
  // Twelve rows of two are six squares of 2 by 2, so the height becomes 2. Thirteen rows do not
  // divide by six, and six rows would give faces of 2 by 1; both are written as ordinary pictures
  // despite the property.
  ASSERT_GT(write(RgbGrayModel(), {2, 12}, &cube), 0);
  EXPECT_EQ(takeOutput(), fileOf({grey, 2, 2, 0, wholeCube, 0, 2}, Bytes(24)));
  for (std::uint32_t const rows : {13u, 6u}) {
    ASSERT_GT(write(RgbGrayModel(), {2, int(rows)}, &cube), 0);
    EXPECT_EQ(takeOutput(), fileOf({grey, 2, rows, 0, 0, 0, 2}, Bytes(2 * rows)));
  }
}

TEST_F(DdsWriting, BlocksPassThroughWithoutTheirLevels) {
  Bytes const blocks = randomBytes(200, 1);
  auto const first = [&](int count) {
    return Bytes(blocks.begin(), blocks.begin() + count);
  };
  struct Named {
    Pixels read, written;
    int blockBytes;
  };
  // A 5 by 3 picture takes two blocks across and one down, so the first 32 or 16 of the 200 bytes
  // are kept. BC4U and number 83 come out under the names ATI1 and ATI2.
  for (auto const& [read, written, blockBytes] : {Named{coded("DXT5"), coded("DXT5"), 16},
                                                  {coded("DXT2"), coded("DXT2"), 16},
                                                  {coded("BC4U"), coded("ATI1"), 8},
                                                  {dxgi(83), coded("ATI2"), 16},
                                                  {dxgi(70), dxgi(70), 8},
                                                  {dxgi(77), dxgi(77), 16},
                                                  {dxgi(99), dxgi(99), 16}})
    EXPECT_EQ(passedThrough(fileOf({read, 5, 3, 3}, blocks)),
              blockFileOf({written, 5, 3}, first(2 * blockBytes)));
  // Three slices of one 8-byte block give 24 bytes, and six faces give 48.
  EXPECT_EQ(passedThrough(fileOf({coded("DXT1"), 4, 4, 2, volume, 3}, blocks)),
            blockFileOf({coded("DXT1"), 4, 4, 0, volume, 3}, first(24)));
  EXPECT_EQ(passedThrough(fileOf({coded("DXT1"), 4, 4, 0, wholeCube}, blocks)),
            blockFileOf({coded("DXT1"), 4, 4, 0, wholeCube}, first(48)));
}

TEST_F(DdsWriting, TakesOneFrameAndOverwritesNothing) {
  RgbGrayModel const model;
  FileWriteDescriptor target(&codec_);
  target.setFileSpecifier(specifier(output_));
  target.createImageFrame(model, {2, 2});
  auto const writeFrame = [&] { target.writeImageFrame(new MemoryRows({2, 2}, model)); };
  // The first attempt throws and leaves the three old bytes. takeOutput() clears the path, after
  // which the same descriptor succeeds; a further frame is an error of type 5.
  writeFile(output_, "old");
  EXPECT_TRUE(thrownBy(writeFrame));
  EXPECT_EQ(takeOutput().size(), 3u);
  EXPECT_FALSE(thrownBy(writeFrame));
  EXPECT_EQ(typeThrownBy<FormatCodecException>(writeFrame), 5);
}

TEST_F(DdsWriting, AStopOrAFullDiskLeavesNoFile) {
  struct Stop : ProgressCallbackInterface {
    bool onProcessRow(int, int) override { return false; }
  } stop;
  session_.registerProgressCallback(&stop);
  EXPECT_EQ(write(RgbGrayModel(), {9, 9}), 0);
  session_.registerProgressCallback(nullptr);
  EXPECT_FALSE(std::filesystem::exists(output_));

  // 199 rows of 100 bytes and the header of 128 make 20028, so that file nearly fits; 900 rows are
  // far too many.
  testsupport::FullDisk const full(20000);
  for (int const rows : {199, 900}) {
    EXPECT_EQ(write(RgbGrayModel(), {100, rows}), 0);
    EXPECT_FALSE(std::filesystem::exists(output_));
  }
}

}  // namespace
