/*
 * Writes Targa files into a memory stream and compares them byte by byte with what the format asks
 * for: header, pixels from the bottom row up with blue first, then the closing block. The fixture
 * sends rows through a FileWriteDescriptor. The last test drives the file and frame classes
 * directly, to see the number of each refusal.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string_view>

#include "core/file/FileWriteDescriptor.h"
#include "core/file/RowProviderToRowIterator.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"
#include "formats/Targa/TargaProperties.h"
#include "formats/Targa/TargaWriteFile.h"
#include "tests/support/Bytes.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace testsupport;
using Orvi::DataModelAttributes;
using Orvi::FormatCodecException;

namespace {

// 66 bytes. Together with the 16 before it, which hold the offset of the extension area, the
// closing block has 82.
Bytes signature() {
  std::string_view const text = "TRUEVISION-XFILE.";
  return joined({Bytes(text.begin(), text.end()), Bytes(49)});
}

class TargaWriting : public SessionTest {
 protected:
  // The bytes are taken while the target still exists, so the file must be complete as soon as
  // writeImageFrame returns.
  Bytes written(MemoryRows* rows, bool asksForAlpha = false) {
    MemoryStream stream;
    Orvi::FileWriteDescriptor target(&codec_);
    target.setOutputStream(&stream);
    target.createImageFrame(*rows->dataModel(), rows->size());
    TargaTransparency const transparency;
    if (asksForAlpha) target.setProperty(&transparency);
    EXPECT_EQ(target.writeImageFrame(rows), 1);
    return stream.bytes();
  }
  // A single column, so each row is one pixel of 4 bytes and 4 bytes of filling.
  MemoryRows* twoColors(int bitsUsed) {
    return new MemoryRows({1, 2}, Orvi::RgbModel(bitsUsed),
                          {1, 2, 3, 4, 0, 0, 0, 0, 5, 6, 7, 8, 0, 0, 0, 0});
  }

  TargaFormatCodec const codec_{};
};

TEST_F(TargaWriting, AlphaIsLeftOutUnlessItIsThereAndAskedFor) {
  Bytes const expected = joined({{0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 2, 0, 24, 0},
                                 {7, 6, 5, 3, 2, 1},
                                 Bytes(16),
                                 signature()});
  // Four channels without the request and the request without a fourth channel give the same file.
  EXPECT_EQ(written(twoColors(32)), expected);
  EXPECT_EQ(written(twoColors(24), true), expected);
}

TEST_F(TargaWriting, AlphaComesWithAnExtensionArea) {
  // The extension area begins at 18 + 8 = 26, the offset in the closing block. Its first two bytes
  // are its length, 0x01FF = 511, and its last byte, 4, declares the alpha.
  EXPECT_EQ(written(twoColors(32), true),
            joined({{0, 0, 2, 0, 0, 0, 0, 32, 0, 0, 0, 0, 1, 0, 2, 0, 32, 8},
                    {7, 6, 5, 8, 3, 2, 1, 4},
                    joined({{0xFF, 1}, Bytes(467), {' '}, Bytes(40), {4}}),
                    joined({{26}, Bytes(15), signature()})}));
}

TEST_F(TargaWriting, APaletteIsFilledUpWithBlack) {
  Orvi::RgbColor const colors[] = {{1, 2, 3}, {4, 5, 6}};
  Orvi::RgbPaletteModel const model(2, colors);
  // The map has 256 entries of 3 bytes, whatever the model has: 6 bytes of colours and 762 zeros.
  EXPECT_EQ(written(new MemoryRows({1, 1}, model, Bytes(8, 1))),
            joined({{0, 1, 1, 0, 0, 0, 1, 24, 0, 0, 0, 0, 1, 0, 1, 0, 8, 0},
                    joined({{3, 2, 1, 6, 5, 4}, Bytes(762)}),
                    {1},
                    joined({Bytes(16), signature()})}));
}

TEST_F(TargaWriting, LongImagesKeepTheirRows) {
  int const width = 704, height = 900;
  Bytes const rows = randomBytes(width * height, 5);
  Bytes const file = written(new MemoryRows({width, height}, Orvi::RgbGrayModel(), rows));
  // Guards the loop below, which would read past the end of a shorter file.
  ASSERT_EQ(file.size(), 18 + rows.size() + 82);
  for (int y = 0; y < height; ++y)
    ASSERT_TRUE(std::equal(&file[18 + y * width], &file[18 + (y + 1) * width],
                           &rows[(height - 1 - y) * width]));
}

TEST_F(TargaWriting, RefusesWhatItCantStore) {
  MemoryStream stream;
  TargaWriteFile file(codec_, &stream);
  TargaWriteFileFrame frame(nullptr);
  // Gives the number of the exception, or -1 if nothing is thrown, as the successful write below
  // shows.
  auto const number = [](auto call) { return typeThrownBy<FormatCodecException>(call); };
  auto const writing = [&](Orvi::Size size, Orvi::DataModel const& model) {
    frame.setDimensions(size.height, size.width);
    Orvi::RowProviderToRowIterator rows(new MemoryRows(size, model));
    return number([&] { file.writeImageFileFrame(&frame, &rows); });
  };
  EXPECT_EQ(number([&] { frame.setDataModel(DataModelAttributes::TypeBitonal); }), 6);
  frame.setDataModel(DataModelAttributes::TypeRgb);
  EXPECT_EQ(number([&] { frame.setBitsPerPixel(24); }), 7);
  EXPECT_EQ(number([&] { frame.setBitsUsedPerPixel(8); }), 7);

  Orvi::RgbModel const rgb;
  EXPECT_EQ(writing({2, 2}, Orvi::RgbGrayModel()), 3);
  // Refused although 65535 would still fit into the 16 bits of the header.
  EXPECT_EQ(writing({65535, 1}, rgb), 4);
  // Either side alone is allowed, but even at 3 bytes per pixel the image has 2.7 billion bytes,
  // more than a signed number of 32 bits holds.
  EXPECT_EQ(writing({30000, 30000}, rgb), 9);
  // All checks come before the first byte is written, so the same file can still take the valid
  // image that follows.
  EXPECT_TRUE(stream.bytes().empty());
  EXPECT_EQ(writing({2, 2}, rgb), -1);
  // A file holds one image, so the second one is refused.
  EXPECT_EQ(writing({2, 2}, rgb), 5);
}

}  // namespace
