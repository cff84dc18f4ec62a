/*
 * Writes small PSD documents through the libPSD calls and compares the files with bytes spelled
 * out by hand, or reads them back with the same library. A full document takes a fixed path: begin
 * opens the file and sets its meta, then come the record of each layer, the planes of its channels
 * and last the merged image. The fixture's document_ carries the open document through these
 * steps, and after a failure closing it must leave no file behind. The last test checks the row
 * encoder alone, without a file.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "formats/PSD/libPSD/PackBitsEncoder.h"
#include "formats/PSD/PsdFormatCodec.h"
#include "tests/formats/PSD/Documents.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Rows.h"

namespace {

using namespace documents;
using namespace tenv::libPSD;
using testsupport::randomBytes;
using testsupport::readFile;

// The depth is fixed at 8 bits; a test that needs another one changes the header afterwards.
PSDFileMeta metaOf(int width, int height, int channels, int layers) {
  PSDFileMeta meta;
  meta.SetFileHeaderStruct(width, height, 8, channels);
  meta.numLayers = layers;
  return meta;
}

// The rectangle goes in as top, left, bottom, right, so the height comes before the width.
PSDLayerMeta recordOf(int width, int height, int channels, CompressionMethod method) {
  PSDLayerMeta record;
  record.setLayerRect(0, 0, height, width);
  record.numChannels = channels;
  record.setChannelInfo(method, channels);
  return record;
}

class PsdWriting : public testsupport::CodecFileTest<PsdFormatCodec> {
 protected:
  // Closes the former document before its file is removed, because the argument of the second
  // reset is evaluated while an old document would still be open. Synch changes only the copy, so
  // a caller can use its meta again.
  bool begin(PSDFileMeta meta) {
    document_.reset();
    std::filesystem::remove(path_);
    document_.reset(PSDOpen(file_, true));
    meta.Synch();
    return PSDSetFileMeta(document_.get(), &meta);
  }

  bool writeChannel(int layer, int channel, Bytes plane) {
    return PSDWriteChannelImageData(document_.get(), layer, channel, plane.data(),
                                    plane.size());
  }

  // Takes the size from the document's own header, so that a test varies just the method and the
  // number of bytes.
  bool writeMerged(CompressionMethod method, Bytes planes) {
    auto const& header = document_->meta().header;
    return PSDWriteCompositeImageData(document_.get(), header.width, header.height,
                                      method, planes.data(), planes.size());
  }

  // Closes first and looks afterwards, so that it judges what the finished document leaves behind.
  bool closesWithoutFile() {
    document_.reset();
    return !std::filesystem::exists(path_);
  }

  Document document_;
};

TEST_F(PsdWriting, AFlatDocumentHasAnEmptyLayerSectionAndAPlaneForEachChannel) {
  ASSERT_TRUE(begin(metaOf(2, 1, 4, 0)));
  // Three planes of 2 x 1, six bytes, are due. The refusal of five does not spoil the document, as
  // the next call succeeds. The fourth channel gets no bytes from the caller and is filled with
  // 255.
  EXPECT_FALSE(writeMerged(Raw, Bytes(5)));
  ASSERT_TRUE(writeMerged(Raw, {1, 2, 3, 4, 5, 6}));
  document_.reset();
  EXPECT_EQ(readFile(path_), fileOf({4, 1, 2}, {0, 0, 1, 2, 3, 4, 5, 6, 255, 255}));
}

TEST_F(PsdWriting, ALayeredDocumentIsLaidOutToTheByte) {
  PSDFileMeta meta = metaOf(2, 1, 3, 1);
  meta.SetXResolution(72);
  meta.SetYResolution(150.5);
  meta.SetResUnit(2);
  meta.SetLayerState(1);
  EXPECT_EQ(meta.GetYResolution(), 150.5);
  // The first resource has a size but no data and must not reach the file. The second has a name
  // and one byte, both of which need padding.
  meta.imageResources = {{.id = 1057, .dataSize = 18},
                         {.id = 1000, .name = "n", .data = {7}}};
  PSDLayerMeta record = recordOf(2, 1, 3, Zip);
  record.setName("ab");
  record.setOpacity(0.5);
  record.setVisibility(false);
  record.setBlendingType(BlendScreen);
  ASSERT_TRUE(begin(meta));
  ASSERT_TRUE(PSDSetLayerMeta(document_.get(), 0, &record));
  // A layer takes its record once; a second one is refused without harm to the rest.
  EXPECT_FALSE(PSDSetLayerMeta(document_.get(), 0, &record));
  for (int channel = 0; channel < 3; ++channel)
    ASSERT_TRUE(writeChannel(0, channel, {9, 9}));
  ASSERT_TRUE(writeMerged(Rle, {1, 1, 2, 3, 4, 4}));
  document_.reset();

  // The record asks for Zip, but the plane is stored as Rle: method 1, a row length of 2, then
  // 0xFF 9 for two nines. The opacity of 0.5 becomes 127, since 127.5 loses its fraction.
  Bytes const plane{0, 1, 0, 2, 0xFF, 9};
  Layer const layer{rect(0, 0, 1, 2),
                    {{0, plane}, {1, plane}, {2, plane}},
                    join({Bytes(8), text("\3ab ")}),
                    join({text("8BIMscrn"), {127, 0, 0x2A, 0}})};
  // Resolutions are 16.16 fixed point, so 150.5 is 0x96 and a half, 0x8000. The single data byte 7
  // is followed by a zero to make its length even, while the stored size stays 1.
  Bytes const resources =
      join({text("8BIM"), u16(1000), text("\3n  "), u32(1),  {7, 0},  //
            text("8BIM"), u16(1005), u16(0),        u32(16), u32(72 << 16),
            u16(2),       u16(1),    u32(0x968000), u16(2),  u16(1),  //
            text("8BIM"), u16(1024), u16(0),        u32(2),  u16(1)});
  // The merged rows take 2, 4 and 2 bytes. The middle one, 2 and 3, has no run and needs three
  // bytes, so 0x80, which decodes to nothing, makes it even.
  EXPECT_EQ(readFile(path_),
            fileOf({3, 1, 2}, {0, 1, 0, 2, 0, 4, 0, 2, 0xFF, 1, 1, 2, 3, 0x80, 0xFF, 4},
                   sectionOf({layer}), resources));
}

TEST_F(PsdWriting, ATransparencyMakesTheNumberOfLayersNegative) {
  // A channel beyond those of the colour mode counts as transparency if it has no name or is named
  // so. Multichannel has no such surplus, so its five channels keep the count positive.
  constexpr int grey = 1, rgb = 3, cmyk = 4, multichannel = 7;
  for (auto const& [mode, channels, name, count] : {std::tuple(grey, 1, "", 2),
                                                    {grey, 2, "", -2},
                                                    {rgb, 3, "", 2},
                                                    {rgb, 4, "", -2},
                                                    {rgb, 4, "\3Sky", 2},
                                                    {rgb, 4, "\14Transparency", -2},
                                                    {cmyk, 4, "", 2},
                                                    {cmyk, 5, "", -2},
                                                    {multichannel, 5, "", 2}}) {
    PSDFileMeta meta = metaOf(1, 1, channels, 2);
    meta.header.colorMode = mode;
    // Names are stored behind a length byte, written here in octal: \14 is 12, the length of
    // Transparency.
    meta.imageResources = {{.id = IMAGERESOURCES::ChannelNames, .data = text(name)}};
    ASSERT_TRUE(begin(meta));
    // No layer has been written yet, so the file ends with the count that begin put there.
    document_.reset();
    Bytes const file = readFile(path_);
    EXPECT_EQ(Bytes(file.end() - 2, file.end()), u16(count)) << mode << ' ' << channels;
  }
}

TEST_F(PsdWriting, OneRecordServesManyLayersAndDocuments) {
  for (int const channels : {3, 4}) {
    // The record is made outside the loop on purpose: if writing a layer left traces in it, later
    // layers or documents would come out wrong.
    PSDLayerMeta record = recordOf(7, 5, channels, channels == 3 ? Raw : Rle);
    for (int const layers : {0, 1, 5}) {
      ASSERT_TRUE(begin(metaOf(7, 5, channels, layers)));
      for (int i = 0; i < layers; ++i)
        ASSERT_TRUE(PSDSetLayerMeta(document_.get(), i, &record));
      // Counts through the planes layer by layer, channel by channel. The index is also the seed,
      // so the same bytes can be made again for the comparison below.
      for (int i = 0; i < layers * channels; ++i)
        ASSERT_TRUE(writeChannel(i / channels, i % channels, randomBytes(35, i)));
      Bytes const merged = randomBytes(35 * channels, 99);
      ASSERT_TRUE(writeMerged(Rle, merged));
      document_.reset(PSDOpen(file_, false));

      // Has room for four planes even if the document has three; only the planes that were written
      // are compared.
      Bytes read(4 * 35);
      ASSERT_TRUE(
          PSDReadCompositeImageData(document_.get(), 7, 5, read.data(), read.size()));
      EXPECT_TRUE(std::equal(merged.begin(), merged.end(), read.begin()));
      read.resize(35);
      for (int i = 0; i < layers * channels; ++i) {
        PSDReadChannelImageData(document_.get(), i / channels, i % channels, read.data(),
                                35);
        EXPECT_EQ(read, randomBytes(35, i));
      }
    }
  }
}

TEST_F(PsdWriting, RunsOfAllLengthsComeBackAcrossTheReadersBuffer) {
  Bytes plane;
  // Literal stretches of 0 to 138 bytes alternate with runs of 0 to 130, so both pass the 128
  // bytes that one packet can hold. The two cycles differ in length, which keeps changing the
  // pairs.
  for (int i = 0; plane.size() < 200'000; ++i) {
    Bytes const literals = randomBytes(i % 139, i);
    plane.insert(plane.end(), literals.begin(), literals.end());
    plane.insert(plane.end(), i % 131, i);
  }
  plane.resize(200'000);
  ASSERT_TRUE(begin(metaOf(1000, 200, 1, 0)) && writeMerged(Rle, plane));
  document_.reset(PSDOpen(file_, false));
  Bytes read(4 * plane.size());
  ASSERT_TRUE(
      PSDReadCompositeImageData(document_.get(), 1000, 200, read.data(), read.size()));
  // One grey channel fills the first of four planes. The second comes back as 255, and the last
  // two are zero.
  EXPECT_EQ(read, join({plane, Bytes(plane.size(), 255), Bytes(2 * plane.size())}));
}

TEST_F(PsdWriting, RowsTooLongForTheTableAreStoredRaw) {
  // Random bytes hardly shrink, and a row of about 70000 does not fit the table's 16-bit lengths,
  // which end at 65535. The method in the file is therefore 0, not the one asked for.
  Bytes const row = randomBytes(70000, 1);
  ASSERT_TRUE(begin(metaOf(70000, 1, 1, 0)) && writeMerged(Rle, row));
  EXPECT_EQ(readFile(path_), fileOf({1, 1, 70000}, join({u16(0), row})));
}

TEST_F(PsdWriting, WhatWouldCorruptTheFileIsRefused) {
  EXPECT_FALSE(begin(PSDFileMeta()));
  EXPECT_EQ(PSDGetLastError(document_.get()), 10u);
  EXPECT_TRUE(closesWithoutFile());
  PSDFileMeta deep = metaOf(1, 1, 3, 0);
  deep.header.depth = 16;
  EXPECT_FALSE(begin(deep));

  ASSERT_TRUE(begin(metaOf(2, 1, 3, 1)));
  PSDLayerMeta record = recordOf(2, 1, 3, Raw), masked = record;
  // A channel with the id -2 holds a layer mask. The refusal leaves the layer free for the proper
  // record that follows.
  masked.channels[2].id = -2;
  EXPECT_FALSE(PSDSetLayerMeta(document_.get(), 0, &masked));
  ASSERT_TRUE(PSDSetLayerMeta(document_.get(), 0, &record));
  EXPECT_FALSE(PSDSetLayerMeta(document_.get(), 1, &record));
  // From here on each call breaks one rule: no channel 3, no layer 1, channel 1 before channel 0,
  // and one byte for a plane of two.
  EXPECT_FALSE(writeChannel(0, 3, {1, 2}));
  EXPECT_EQ(PSDGetLastError(document_.get()), 13u);
  EXPECT_FALSE(writeChannel(1, 0, {1, 2}));
  EXPECT_EQ(PSDGetLastError(document_.get()), 9u);
  EXPECT_FALSE(writeChannel(0, 1, {1, 2}));
  EXPECT_FALSE(writeChannel(0, 0, {1}));
  // Six bytes are the right size, but the planes of the layer have not been written yet.
  EXPECT_FALSE(writeMerged(Raw, Bytes(6)));
  EXPECT_TRUE(closesWithoutFile());
}

TEST_F(PsdWriting, AFullDiskIsReportedAndLeavesNoFile) {
  // The planes take 100 x 67 x 3 = 20100 bytes, just over the limit, and being random they don't
  // get below it with Rle either.
  testsupport::FullDisk const full(20000);
  for (CompressionMethod const method : {Raw, Rle}) {
    ASSERT_TRUE(begin(metaOf(100, 67, 3, 0)));
    EXPECT_FALSE(writeMerged(method, randomBytes(20100, 1)));
    EXPECT_TRUE(closesWithoutFile());
  }
}

TEST(PsdRowEncoder, IsFixedToTheByte) {
  // Turns a negative size, which means that the output did not fit, into a text that no expected
  // code equals.
  auto const coded = [](Bytes const& row, int capacity = 400) {
    Bytes out(capacity);
    int const size = PSDPackBitsEncode(row.data(), row.size(), out.data(), capacity);
    return size < 0 ? text("no room") : Bytes(out.begin(), out.begin() + size);
  };
  EXPECT_EQ(coded({}), Bytes());
  // A run of n bytes has the header 257 - n, so 0x81 stands for 128, the longest, and 0xFF for the
  // two that remain. With 129 bytes the last one is left alone and becomes a literal.
  EXPECT_EQ(coded(Bytes(130, 7)), (Bytes{0x81, 7, 0xFF, 7}));
  EXPECT_EQ(coded(Bytes(129, 7)), (Bytes{0x81, 7, 0, 7}));
  EXPECT_EQ(coded({1, 2}), (Bytes{1, 1, 2, 0x80}));
  // A single pair between literals stays in their packet, while two pairs in a row are coded as
  // runs.
  EXPECT_EQ(coded({1, 2, 2, 1}), (Bytes{3, 1, 2, 2, 1, 0x80}));
  EXPECT_EQ(coded({1, 2, 2, 3, 3, 1}), (Bytes{0, 1, 0xFF, 2, 0xFF, 3, 0, 1}));
  EXPECT_EQ(coded({1}, 1), text("no room"));
  // The values 1 to 126 hold no repeat and no zero, so the pair of zeros behind them is the only
  // run. It just fits the packet, as 126 + 2 = 128.
  Bytes literals(126);
  std::iota(literals.begin(), literals.end(), 1);
  EXPECT_EQ(coded(join({literals, {0, 0, 1}})),
            join({{127}, literals, {0, 0, 0, 1, 0x80}}));
  // With one literal more the pair would make 129 bytes, too many for a packet, and so becomes a
  // run of its own.
  literals.push_back(127);
  EXPECT_EQ(coded(join({literals, {0, 0, 1}})), join({{126}, literals, {0xFF, 0, 0, 1}}));
}

}  // namespace
