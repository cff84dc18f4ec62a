/*
 * Opens PNG files made in memory and checks pixels, palettes, transparency, backgrounds and texts,
 * then what happens with damaged, oversized or changing input. The fixture holds the stream, the
 * file read from it and the file's first frame; open() replaces all three, and the other helpers
 * work on the current frame. Pixels are read through a new iterator on each call, so reading twice
 * shows that the codec can start again on the same stream. Damage is expected as a codec exception
 * of type 8, or as a file without frames if the header itself can't be read.
 */
#include <gtest/gtest.h>

#include "core/file/FileReadDescriptor.h"
#include "core/model/RgbColor.h"
#include "formats/PNG/PngFormatCodec.h"
#include "formats/PNG/PngReadFile.h"
#include "tests/formats/PNG/PngFile.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

namespace {

using namespace pngfile;
using namespace std::string_literals;
using namespace testsupport;
using Property = Orvi::FormatCodecPropertyInterface;
using Rows = std::unique_ptr<Orvi::RowIteratorInterface>;

class PngReading : public SessionTest {
 protected:
  Orvi::ReadImageFileFrameInterface& open(Bytes const& bytes) {
    // The old frame and file go first, because the file was opened on stream_, which is
    // overwritten next.
    frame_.reset();
    file_.reset();
    stream_ = MemoryStream(bytes);
    stream_.inPiecesOf(5).open(MemoryStream::Read);
    file_.reset(codec_.openImage(&stream_));
    frame_.reset(file_->getFrame(0));
    // There must be a frame here, so files whose header is damaged are opened without this helper.
    return *frame_;
  }

  int probe(Bytes const& bytes) {
    writeFile(folder_ / "a.png", bytes);
    return codec_.isDecodableFile(specifier(folder_ / "a.png"), nullptr);
  }

  Bytes pixels() {
    Rows const rows(frame_->getRowIterator());
    Bytes all;
    CodecSupport::forEachRow(*rows, [&](std::span<std::uint8_t> row, int) {
      all.insert(all.end(), row.begin(), row.end());
      return true;
    });
    return all;
  }

  template <typename Kind, typename Key>
  std::unique_ptr<Kind> property(Key key) {
    return std::unique_ptr<Kind>(dynamic_cast<Kind*>(frame_->getProperty(key)));
  }

  // The result is null if the picture has no such property, although the codec supports the name.
  template <typename Kind>
  std::unique_ptr<Kind> named(PngFormatCodec::PngIdentifier identifier) {
    Orvi::StringBuffer name;
    codec_.getPngPropertyName(identifier, name);
    EXPECT_TRUE(codec_.isSupportedProperty(Property::NamedProperty, &name));
    return property<Kind>(name);
  }

  PngFormatCodec const codec_{};
  // Members are destroyed in reverse order: the frame, then the file, and after them the stream
  // they read from.
  MemoryStream stream_;
  std::unique_ptr<Orvi::ReadImageFileInterface> file_;
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> frame_;
};

template <typename Call>
bool isCorrupt(Call call) {
  return typeThrownBy<Orvi::FormatCodecException>(call) == 8;
}

struct KindCase {
  char const* name;
  ColorType type;
  std::uint8_t depth;
  std::vector<Chunk> chunks;
  Bytes first, second;  // two pixels, each as a row of its own
  int bitsUsed;
  // Samples below 8 bits are stretched: 1 of 3 becomes 85 and 1 of 15 becomes 17. Of 16 bits the
  // high byte remains, but the key is compared in full, so a last byte of 8 instead of 9 keeps a
  // pixel opaque. Single grey bits are complemented, 0x80 to 0x7F. A two-color palette that begins
  // with black has its entries swapped and its bits complemented to match, and a palette of one
  // entry is filled up with black.
  Bytes delivered;
  Bytes palette = {};
};

class PngKinds : public PngReading, public testing::WithParamInterface<KindCase> {};

TEST_P(PngKinds, AreDeliveredAsOftenAsAskedFor) {
  KindCase const& kind = GetParam();
  // In one column of two rows, the passes of interlacing are the rows.
  for (bool const isInterlaced : {false, true}) {
    auto& frame = open(file(header(1, 2, kind.depth, kind.type, isInterlaced),
                            kind.chunks, Bytes{0} + kind.first + Bytes{0} + kind.second));
    EXPECT_EQ(frame.bitsUsedPerPixel(), kind.bitsUsed);
    Bytes palette(3 * frame.numPaletteEntries());
    // The buffer has room for just the entries the frame reports, so asking for 256 must not write
    // more than these.
    frame.getPaletteEntries(256, palette.data());
    EXPECT_EQ(palette, kind.palette);
    EXPECT_EQ(pixels(), kind.delivered);
    // The second reading has to start over from the first row, with interlacing as well.
    EXPECT_EQ(pixels(), kind.delivered);
  }
}

Chunk const twoColors{"PLTE", {1, 2, 3, 4, 5, 6}};

// clang-format off
INSTANTIATE_TEST_SUITE_P(Png, PngKinds, testing::Values(
    KindCase{"Gray1", Gray, 1, {}, {0x80}, {0}, 1, {0x7F, 0xFF}},
    KindCase{"Gray2WithKey", Gray, 2, {{"tRNS", {0, 1}}}, {0x40}, {0xC0}, 8, {85, 255}},
    KindCase{"Gray4", Gray, 4, {}, {0x10}, {0xE0}, 8, {17, 238}},
    KindCase{"Gray16", Gray, 16, {}, {1, 255}, {3, 4}, 8, {1, 3}},
    KindCase{"Rgb8", Rgb, 8, {twoColors}, {1, 2, 3}, {4, 5, 6}, 24, {1, 2, 3, 255, 4, 5, 6, 255}},
    KindCase{"Rgb16WithKey", Rgb, 16, {{"tRNS", {1, 9, 2, 9, 3, 9}}},
             {1, 9, 2, 9, 3, 9}, {1, 9, 2, 9, 3, 8}, 24, {1, 2, 3, 0, 1, 2, 3, 255}},
    KindCase{"Palette1", Palette, 1, {twoColors}, {0x80}, {0}, 1, {0x80, 0}, twoColors.data},
    KindCase{"Palette1BlackFirst", Palette, 1, {{"PLTE", {0, 0, 0, 4, 5, 6}}},
             {0x80}, {0}, 1, {0x7F, 0xFF}, {4, 5, 6, 0, 0, 0}},
    KindCase{"Palette1OneEntry", Palette, 1, {{"PLTE", {1, 2, 3}}},
             {0}, {0}, 1, {0, 0}, {1, 2, 3, 0, 0, 0}},
    KindCase{"Palette4", Palette, 4, {twoColors, {"tRNS", {7}}}, {0x10}, {0}, 4, {1, 0}, twoColors.data},
    KindCase{"GrayAlpha8", GrayAlpha, 8, {}, {1, 2}, {3, 4}, 32, {1, 1, 1, 2, 3, 3, 3, 4}},
    KindCase{"Rgba16", Rgba, 16, {}, {1, 9, 2, 9, 3, 9, 4, 9}, Bytes(8, 5), 32, {1, 2, 3, 4, 5, 5, 5, 5}}),
    [](auto const& info) { return info.param.name; });
// clang-format on

TEST_F(PngReading, KeysAndBackgroundsGoTheWayOfTheSamples) {
  // The same bytes serve as key and background, and both must match the pixels as delivered: 2 of
  // 3 becomes 170, 3 of 15 becomes 51, and a set grey bit becomes 0. In the palette case the 0 is
  // the alpha of entry 0 in one chunk and the index 0 in the other; black comes first there, so
  // the entries swap and the answer is 1.
  struct {
    ColorType type;
    std::uint8_t depth;
    Bytes stored;
    int delivered;
  } const cases[] = {{Gray, 1, {0, 1}, 0},      {Gray, 2, {0, 2}, 170},
                     {Gray, 4, {0, 3}, 51},     {Gray, 8, {0, 200}, 200},
                     {Gray, 16, {200, 7}, 200}, {Palette, 1, {0}, 1}};
  for (auto const& one : cases) {
    SCOPED_TRACE(one.delivered);
    std::vector<Chunk> chunks{{"tRNS", one.stored}, {"bKGD", one.stored}};
    if (one.type == Palette) chunks.insert(chunks.begin(), {"PLTE", {0, 0, 0, 9, 9, 9}});
    // A row is its filter byte and one sample, which takes two bytes at a depth of 16.
    open(file(header(1, 1, one.depth, one.type), chunks, Bytes(one.depth == 16 ? 3 : 2)));
    pixels();  // which changes what libpng tells
    Bytes alphas(256), expected(256, 255);
    // A single level is transparent, the one delivered for the key; the other 255 stay opaque.
    expected[one.delivered] = 0;
    auto const transparency = property<PngTransparency>(Property::TransparencyProperty);
    EXPECT_TRUE(one.type == Gray ? transparency->getGrayAlphas(alphas.data())
                                 : transparency->getPaletteAlphas(alphas.data()));
    EXPECT_EQ(alphas, expected);
    EXPECT_EQ(property<PngBackground>(Property::ColorProperty)->getColor().value[0],
              one.delivered);
  }

  Bytes const color{1, 9, 2, 9, 3, 9};
  open(file(header(1, 1, 16, Rgb), {{"tRNS", color}, {"bKGD", color}}, Bytes(7)));
  Bytes key(3);
  property<PngTransparency>(Property::TransparencyProperty)->getKeyColors(key.data());
  EXPECT_EQ(key, (Bytes{1, 2, 3}));
  EXPECT_EQ(
      property<PngBackground>(Property::ColorProperty)->getColor().as<Orvi::RgbColor>(),
      Orvi::RgbColor(1, 2, 3, 255));
}

TEST_F(PngReading, ListsItsTextsAndFindsThemByKeyword) {
  // The literals end in s so that the zeros inside them are kept. In the iTXt chunk five zeros
  // stand for the end of the keyword, the two compression bytes and two empty strings.
  auto& frame = open(file(header(1, 1, 8, Gray),
                          {{"tEXt", text("Author\0me"s)},
                           {"pHYs", big(0) + big(5) + Bytes{1}},
                           {"iTXt", text("Source\0\0\0\0\0far"s)},
                           {"zTXt", text("Comment\0\0"s) + deflated(text("packed"))},
                           {"tEXt", text("Odd\0other"s)}},
                          {0, 0}));
  auto const describe = [](PngText const& property) {
    Orvi::StringBuffer value;
    property.getValue(value);
    return PngText::getString(property.keyword()) + "="s + value.toUtf8();
  };
  std::vector<std::string> listed;
  std::unique_ptr<CodecSupport::PropertyList> const list(frame.newPropertySetIterator());
  for (list->start(); !list->endOfList(); list->step())
    listed.push_back(describe(dynamic_cast<PngText&>(*list->openProperty())));
  // A text with an unknown keyword is listed as a title, yet asking for the title by name finds
  // nothing, since that goes by the keyword in the file. The iTXt text is the reverse: it isn't
  // listed but is found by name.
  EXPECT_EQ(listed, (std::vector{"Author=me"s, "Comment=packed"s, "Title=other"s}));
  EXPECT_EQ(describe(*named<PngText>(PngFormatCodec::CommentText)), "Comment=packed");
  EXPECT_EQ(describe(*named<PngText>(PngFormatCodec::SourceText)), "Source=far");
  EXPECT_FALSE(named<PngText>(PngFormatCodec::TitleText));
  EXPECT_FALSE(property<Property>(Property::NamedProperty));
}

TEST_F(PngReading, RowsBeforeTheDamageAreDelivered) {
  Bytes lines = randomBytes(1001 * 200, 1);
  // The bytes that name the filters must be valid, so they are set to 0, which also leaves the
  // rows as they are.
  for (std::size_t i = 0; i < lines.size(); i += 1001) lines[i] = 0;
  // At level 0 the data is stored unpacked, so three quarters of the file hold about three
  // quarters of the 200 rows.
  Bytes bytes = file(header(1000, 200, 8, Gray), {}, lines, 0);
  bytes.resize(bytes.size() * 3 / 4);
  Rows const rows(open(bytes).getRowIterator());
  ASSERT_TRUE(rows->beginReadingRows());
  Orvi::DataBuffer row(1000);
  int good = 0;
  do {
    rows->getRow(&row);
    // Each line has 1001 bytes, and the 1 steps over the filter byte.
    ASSERT_TRUE(
        std::equal(row.dataPtr(), row.dataPtr() + 1000, &lines[1001 * good++ + 1]));
  } while (rows->incrementRowPointer());
  EXPECT_NEAR(good, 149, 1);
  // The loop above ends when the next row can't be had. From there on a row throws and leaves the
  // buffer zeroed, and moving on doesn't help.
  for (int i = 0; i < 2; ++i, rows->incrementRowPointer()) {
    EXPECT_TRUE(isCorrupt([&] { rows->getRow(&row); }));
    EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 1000), Bytes(1000));
  }
}

TEST_F(PngReading, WhatCantBeWholeFailsAtTheStart) {
  // An interlaced picture needs its last pass before any row is complete, so missing data shows at
  // once. The second would take 3.6 billion bytes as a whole, and the third 2 billion for its one
  // row.
  for (Chunk const& head :
       {header(3, 3, 8, Gray, true), header(30000, 30000, 8, Rgba, true),
        header(500'000'000, 1, 8, Rgba)}) {
    Rows const rows(open(file(head, {}, {0, 0})).getRowIterator());
    EXPECT_TRUE(isCorrupt([&] { rows->beginReadingRows(); }));
  }
}

TEST_F(PngReading, BlankAndWidePicturesAreNoDamage) {
  // Four pixels share a byte, so the row is 2,000,000 bytes and a filter byte. Zeros pack to a
  // tiny part of that, and such a ratio alone must not count as damage.
  open(file(header(8'000'000, 1, 2, Gray), {}, Bytes(2'000'001), 9));
  EXPECT_EQ(pixels(), Bytes(8'000'000));
}

TEST_F(PngReading, ADamagedHeaderGivesNoFrame) {
  Bytes const good = file(header(1, 1, 8, Gray), {}, {0, 0});
  EXPECT_EQ(probe(good), 0);
  EXPECT_EQ(probe(Bytes(good.begin(), good.begin() + 7)), 2);
  Bytes wrongSum = good;
  // The header's sum fills bytes 29 to 32: 8 of signature, 8 of length and type and 13 of data
  // come before it.
  wrongSum[30] ^= 1;
  // The header chunk ends at byte 33. Behind it stands a chunk that claims nearly 2 GB but brings
  // three bytes.
  Bytes const hugeChunk =
      Bytes(good.begin(), good.begin() + 33) + big(0x7FFFFFF0) + text("tEXtabc");
  for (Bytes const& bytes : {wrongSum, hugeChunk}) {
    EXPECT_EQ(probe(bytes), 3);
    auto const path = specifier(folder_ / "a.png");
    file_.reset(codec_.openImage(&path));
    EXPECT_EQ(file_->numFrames(), 0);
    EXPECT_FALSE(file_->getFrame(0));
  }
}

TEST_F(PngReading, AStreamThatHasBecomeAnotherPictureIsDamaged) {
  open(file(header(1, 1, 8, Gray), {}, {0, 0}));
  pixels();
  // The new picture takes the place of the old one in the same object, so the open file reads from
  // it without knowing. Its width of 9 no longer fits the frame, which was opened with 1.
  stream_ = MemoryStream(file(header(9, 1, 8, Gray), {}, Bytes(10)));
  stream_.open(MemoryStream::Read);
  EXPECT_TRUE(isCorrupt([&] { pixels(); }));
  frame_.reset();
  file_.reset();
  // The stream was closed once, and not again when both the frame and the file had gone.
  EXPECT_EQ(stream_.timesClosed(), 1);
}

TEST_F(PngReading, WhatAStreamThrowsReachesTheClient) {
  struct Breaking : MemoryStream {
    using MemoryStream::MemoryStream;
    void read(int count, unsigned char* bytes, int& got) override {
      // The library's exceptions are thrown as pointers, so this one is made with new.
      if (isBroken) throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("gone"));
      MemoryStream::read(count, bytes, got);
    }
    bool isBroken = false;
  } stream(file(header(1, 1, 8, Gray), {}, {0, 0}));
  stream.open(MemoryStream::Read);
  Orvi::FileReadDescriptor source(&stream, &codec_);
  // The stream breaks after the descriptor has been made from it, so the exception arises while
  // rows are being read. Its own message has to arrive, not a codec error in its place.
  stream.isBroken = true;
  auto const thrown = thrownBy(
      [&] { collectRows(std::unique_ptr<Orvi::RowProviderInterface>(source.read())); });
  // The message is read through this pointer next, so the test has to stop if nothing was thrown.
  ASSERT_TRUE(thrown);
  EXPECT_EQ(thrown->getMessage().toUtf8(), "gone");
}

}  // namespace
