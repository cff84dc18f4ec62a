/*
 * Reads PSD files built byte by byte, both through libPSD directly and through the codec that
 * turns the merged image into rows. Each file is written to the fixture's path first; a later
 * open() without bytes then reads the same file again. The tests go from parsed metadata over
 * single layer planes to the merged image with its transparency, and end with damaged files.
 * Buffers are often filled with 0xEE beforehand, to tell bytes that were cleared from bytes that
 * were not touched.
 */
#include <gtest/gtest.h>

#include "formats/common/CodecSupport.h"
#include "formats/PSD/PsdFormatCodec.h"
#include "formats/PSD/PsdRowIterator.h"
#include "tests/formats/PSD/Documents.h"
#include "tests/support/CodecFileTest.h"

namespace {

using namespace documents;
using namespace tenv::libPSD;
using testsupport::byName;
using testsupport::OpenFrame;
using Model = Orvi::DataModelAttributes;
using Words = std::vector<std::uint16_t>;

class PsdReading : public testsupport::CodecFileTest<PsdFormatCodec> {
 protected:
  // Writes over the fixture's file and opens it with libPSD. The result is null if the file can't
  // be opened, so tests that expect success go on to use it directly.
  Document documentOf(Bytes const& bytes) {
    testsupport::writeFile(path_, bytes);
    return Document(PSDOpen(file_, false));
  }

  // Opening and reading happen inside the same call, so an error thrown by either one is returned.
  int errorOfRows(Bytes const& bytes) {
    return testsupport::typeThrownBy<Orvi::FormatCodecException>(
        [&] { open(bytes).pixels(); });
  }
};

// Method 0, for raw data, in two bytes, and then a single sample of 7.
Bytes const onePixel{0, 0, 7};

// The default name is an empty string padded to two bytes. Data of odd length gets a zero after it
// that its stored size doesn't count.
Bytes resource(int id, Bytes const& data, Bytes const& name = {0, 0}) {
  return join({text("8BIM"), u16(id), name, sized(data), Bytes(data.size() % 2)});
}

Bytes block(std::string_view key, Bytes const& data) {
  return join({text("8BIM"), text(key), sized(data), Bytes(data.size() % 2)});
}

/// Something of everything, and a merged image of one grey pixel.
Bytes richDocument() {
  // Resolutions are fixed-point numbers with 16 fraction bits: 0x968000 is 150 and a half.
  Bytes const resources = join(
      {resource(1000, {1, 2, 3}, {2, 'a', 'b', 0}),
       resource(1005,
                join({u32(72 << 16), u16(1), u16(1), u32(0x968000), u16(2), u16(1)})),
       resource(1057, join({u32(1), {1}, u32(1), u16('w'), u32(0), u32(9)})),
       resource(1024, u16(258))});
  // The layer spans rows -1 and 0 and two columns, so 4 pixels. Its masks have rectangles of their
  // own in the extra data: channel -2 is 3 pixels wide and run-length coded, where 0xFE repeats
  // the 9 three times, and channel -3 is one zipped pixel.
  Layer const masked{
      rect(-1, 0, 1, 2),
      {{0, {0, 0, 1, 2, 3, 4}},
       {-2, {0, 1, 0, 2, 0xFE, 9}},
       {-3, join({u16(2), zipped({8})})}},
      join({sized(join({rect(0, 0, 1, 3), {255, 0, 0, 0}, rect(0, 0, 1, 1)})),
            sized(join({u32(1), u32(2), u32(3), u32(4)})),
            {1, 'x', 0, 0},
            block("lsct", join({u32(1), text("8BIMpass"), u32(0)})),
            block("abcd", {5}),
            block("luni", join({u32(1), u16(0xE4), u16(0)})),
            block("lyid", u32(77))}),
      join({text("8BIMscrn"), {128, 0, 2, 0}})};
  // Transparency is stored ahead of the colour here, so a channel's index differs from its id.
  Layer const plain{rect(0, 0, 1, 1), {{-1, {0, 0, 5}}, {0, {0, 0, 6}}}};
  return fileOf({1, 1, 1, 8, 1}, onePixel,
                join({sectionOf({masked, plain}, -1), block("Patt", {1, 2})}), resources);
}

TEST_F(PsdReading, ResourcesAndLayersAreParsed) {
  Document const document = documentOf(richDocument());
  PSDFileMeta const& meta = *PSDGetFileMeta(document.get());
  ASSERT_EQ(meta.imageResources.size(), 4u);
  EXPECT_EQ(meta.imageResources[0].name, "ab");
  // The padding byte is part of the data that is kept.
  EXPECT_EQ(meta.imageResources[0].data, (Bytes{1, 2, 3, 0}));
  EXPECT_EQ(meta.GetXResolution(), 72);
  EXPECT_EQ(meta.GetYResolution(), 150.5);
  EXPECT_EQ(meta.GetResUnit(), 2);
  EXPECT_EQ(meta.layerState, 258);
  EXPECT_TRUE(meta.versionInfo.hasRealMergedData);
  EXPECT_EQ(meta.versionInfo.fileVersion, 9u);
  EXPECT_EQ(meta.numLayers, 2u);
  EXPECT_EQ(document->globalBlocks().at(0).data, (Bytes{1, 2}));

  PSDLayerMeta const& layer = *PSDGetLayerMeta(document.get(), 0);
  // The Unicode name, ä in UTF-8, takes the place of the short name x.
  EXPECT_STREQ(layer.getName(), "\xC3\xA4");
  EXPECT_EQ(layer.getBlendingType(), BlendScreen);
  EXPECT_EQ(layer.pixelCount, 4u);
  // Of the numbers 1 to 4 the first pair belongs to the grey range, so the first channel has 3 as
  // source and 4 as destination.
  EXPECT_EQ(layer.channelRanges.at(0).destination, 4u);
  EXPECT_EQ(layer.dividerBlendKey, keyOf("pass"));
  EXPECT_EQ(layer.layerId, 77u);
  EXPECT_FALSE(PSDGetLayerMeta(document.get(), 2));

  // Returns the buffer, or nothing if the read fails. It has 5 bytes, one more than the bigger
  // layer has pixels.
  auto const plane = [&](int layerIndex, int channel) {
    Bytes bytes(5, 0xEE);
    return PSDReadChannelImageData(document.get(), layerIndex, channel, bytes.data(), 5)
               ? bytes
               : Bytes();
  };
  EXPECT_EQ(plane(0, 0), (Bytes{1, 2, 3, 4, 0}));
  // The mask fills 3 bytes. Clearing starts after the layer's 4 pixels, so the byte between keeps
  // its 0xEE.
  EXPECT_EQ(plane(0, 1), (Bytes{9, 9, 9, 0xEE, 0}));
  EXPECT_EQ(plane(0, 2)[0], 8);
  // Channels are asked for by index: 1 is the colour, stored after the transparency. Index 2
  // doesn't exist, so the read fails.
  EXPECT_EQ(plane(1, 1)[0], 6);
  EXPECT_EQ(plane(1, 2), Bytes());
}

TEST_F(PsdReading, HeadersAreRefused) {
  // Five channels, no channels and a depth of 32 bits. The signature is intact, so the file still
  // counts as a PSD although it gives no frame.
  for (Header const& header : {Header{5, 1, 1}, {0, 1, 1}, {3, 1, 1, 32}}) {
    EXPECT_EQ(probe(fileOf(header, onePixel)), 2);
    EXPECT_TRUE(IsPSDFile(file_));
    EXPECT_FALSE(open().frame);
  }
  EXPECT_EQ(PSDGetLastError(nullptr), 8u);
}

TEST_F(PsdReading, DamageEndsItsOwnSectionOnly) {
  Layer const layer{rect(0, 0, 1, 1), {{0, onePixel}}};
  Bytes layers = sectionOf({layer, layer});
  // Skips 6 bytes of section length and layer count, then the first record: 16 for the rectangle,
  // 2 for the channel count, 6 for a channel, 12 for blending, 4 for the extra length and 12 of
  // extra data, 52 together. In the second record the extra length begins after 16 + 2 + 6 + 12 =
  // 36.
  layers[6 + 52 + 36] = 0xFF;  // the length of the second one's extra data
  // The resource in the middle has a foreign signature, which ends the list after the first one.
  // The sections' own lengths are right, so the merged image is still found.
  Bytes const file = fileOf(
      {1, 1, 1, 8, 1}, onePixel, layers,
      join({resource(1000, {1, 2}), text("MeSa"), Bytes(8), resource(1001, {1, 2})}));
  Document const document = documentOf(file);
  EXPECT_EQ(document->meta().imageResources.size(), 1u);
  EXPECT_EQ(document->meta().numLayers, 1u);
  EXPECT_EQ(open().pixels(), Bytes{7});
}

struct PlaneCase {
  char const* name;
  int depth;
  Bytes rect, data;
  bool isRead;
  // Also sets the size of the buffer, which may be smaller than the layer.
  Bytes plane;
};

class PsdPlanes : public PsdReading, public testing::WithParamInterface<PlaneCase> {};

// A second channel follows the tested one, so data that stops short is not at the end of the
// section, and its neighbour's bytes must not be used to fill the plane.
TEST_P(PsdPlanes, AreDecodedOrCleared) {
  PlaneCase const& given = GetParam();
  Document const document =
      documentOf(fileOf({1, 1, 1, given.depth, 1}, onePixel,
                        sectionOf({{given.rect, {{0, given.data}, {1, onePixel}}}})));
  // Expected zeros can't come from the buffer itself, so they show that the rest was cleared even
  // when the read failed.
  Bytes plane(given.plane.size(), 0xEE);
  EXPECT_EQ(PSDReadChannelImageData(document.get(), 0, 0, plane.data(), plane.size()),
            given.isRead);
  EXPECT_EQ(plane, given.plane);
}

Bytes const twoByTwo = rect(0, 0, 2, 2);

// In RunLengths, 2 copies three bytes, 0x80 does nothing and 0xFE repeats 9 three times.
// Prediction adds up differences modulo 256, 200 + 100 = 44, and starts again in the next row.
// DeepZipIsInHostOrder adds whole 16-bit samples, 0x01FF + 0x0002 = 0x0201, and expects them low
// byte first. In RunsEndEarly the last code promises two bytes but has one, so the 5 is kept and a
// zero follows.
INSTANTIATE_TEST_SUITE_P(
    Psd, PsdPlanes,
    testing::Values(
        PlaneCase{"RunLengths",
                  8,
                  rect(0, 0, 1, 6),
                  {0, 1, 0, 7, 2, 1, 2, 3, 0x80, 0xFE, 9},
                  true,
                  {1, 2, 3, 9, 9, 9}},
        PlaneCase{"SmallBuffer",
                  8,
                  twoByTwo,
                  {0, 1, 0, 2, 0, 2, 0xFF, 1, 0xFF, 2},
                  true,
                  {1, 1, 2}},
        PlaneCase{"PredictionStartsAnewInEachRow",
                  8,
                  twoByTwo,
                  join({u16(3), zipped({200, 100, 1, 1})}),
                  true,
                  {200, 44, 1, 2}},
        PlaneCase{"DeepZipIsInHostOrder",
                  16,
                  rect(0, 0, 1, 2),
                  join({u16(3), zipped({1, 255, 0, 2})}),
                  true,
                  {255, 1, 1, 2}},
        PlaneCase{"RawEndsEarly", 8, twoByTwo, {0, 0, 1, 2}, false, {1, 2, 0, 0}},
        PlaneCase{"RunsEndEarly",
                  8,
                  twoByTwo,
                  {0, 1, 0, 2, 0, 2, 0xFF, 1, 1, 5},
                  false,
                  {1, 1, 5, 0}},
        PlaneCase{"ZipEndsEarly",
                  8,
                  twoByTwo,
                  join({u16(2), zipped({1, 2})}),
                  false,
                  {1, 2, 0, 0}},
        PlaneCase{"NoMethod", 8, twoByTwo, {0}, false, Bytes(4)},
        PlaneCase{"UnknownMethod", 8, twoByTwo, {0, 7, 1, 2, 3, 4}, false, Bytes(4)},
        PlaneCase{
            "NegativeSize", 8, rect(2, 2, 0, 0), {0, 0, 1, 2, 3, 4}, false, Bytes(4)}),
    byName);

TEST_F(PsdReading, LayersOfImpossibleSizesAreEmpty) {
  // The first has negative sides, the second a side that is too long, and the third has 2^32
  // pixels, which would wrap to 0 in 32 bits.
  for (Bytes const& damaged :
       {rect(2, 2, 0, 0), rect(0, 0, 1, 65536), rect(0, 0, 65536, 65536)}) {
    Document const document = documentOf(
        fileOf({1, 1, 1, 8, 1}, onePixel, sectionOf({{damaged, {{0, onePixel}}}})));
    PSDLayerMeta const& layer = *PSDGetLayerMeta(document.get(), 0);
    EXPECT_EQ(layer.pixelCount, 0u);
    EXPECT_LE(std::min(layer.rect.width(), layer.rect.height()), 0);
  }
}

TEST(PSDFile, UndoesPredictionForItsClients) {
  Bytes packed = zipped({1, 255, 0, 2, 0, 1, 0, 1});
  Bytes plane(9, 0xEE);
  EXPECT_TRUE(PSDFile::uncompressPredictedZipChannelData(packed.data(), packed.size(),
                                                         plane.data(), 8, 2, 2, true));
  // Samples of two bytes, in two rows of two: 0x01FF and 0x0201, then 1 and 2, low byte first. The
  // ninth byte shows that nothing is written past the 8 given as the size.
  EXPECT_EQ(plane, (Bytes{255, 1, 1, 2, 1, 0, 2, 0, 0xEE}));
  // Half of the compressed data must be reported as a failure.
  EXPECT_FALSE(PSDFile::uncompressPredictedZipChannelData(
      packed.data(), packed.size() / 2, plane.data(), 8, 2, 2, true));
}

TEST_F(PsdReading, TheMergedImageIsReadInEveryMethodAndDepth) {
  Bytes const planes{1, 2, 3, 4, 5, 5, 5, 5, 9, 10, 12, 12};
  // The row lengths are all zero, so the rows can only be found by following the codes. 0xFD
  // repeats 5 four times and 0xFF repeats 12 twice.
  Bytes const runs = join({Bytes(6), {3, 1, 2, 3, 4, 0xFD, 5, 1, 9, 10, 0xFF, 12}});
  for (int const depth : {8, 16}) {
    // Differences run within a channel's row. At 16 bits they are taken between whole samples:
    // 0x0102 + 0x0202 = 0x0304.
    Bytes const differences = depth == 8 ? Bytes{1, 1, 1, 1, 5, 0, 0, 0, 9, 1, 2, 0}
                                         : Bytes{1, 2, 2, 2, 5, 5, 0, 0, 9, 10, 3, 2};
    for (Bytes const& merged :
         {join({u16(0), planes}), join({u16(1), runs}), join({u16(2), zipped(planes)}),
          join({u16(3), zipped(differences)})}) {
      // Four columns at 8 bits or two at 16, so the same 12 bytes serve both depths.
      Header const header{3, 1, 32 / depth, depth};
      OpenFrame const image = open(fileOf(header, merged));
      EXPECT_EQ(image.frame->dataModel(),
                depth == 8 ? Model::TypeRgb : Model::TypeRgb16i);
      if (depth == 8)
        EXPECT_EQ(image.pixels(),
                  (Bytes{1, 5, 9, 255, 2, 5, 10, 255, 3, 5, 12, 255, 4, 5, 12, 255}));
      else
        EXPECT_EQ(image.pixels<std::uint16_t>(),
                  (Words{0x102, 0x505, 0x90A, 0xFFFF, 0x304, 0x505, 0xC0C, 0xFFFF}));
      // Cutting off seven bytes must make the rows fail in all four methods.
      EXPECT_EQ(errorOfRows(fileOf(header, Bytes(merged.begin(), merged.end() - 7))), 8);
    }
  }
  // Method 4 is unknown and must fail even though enough data follows.
  EXPECT_EQ(errorOfRows(fileOf({3, 1, 4}, join({u16(4), planes}))), 8);
}

// An image is refused only if the version resource says that the merged data isn't real and all
// samples are white. One sample of 254, or a flag of 1, is enough to have it shown.
TEST_F(PsdReading, WhiteInPlaceOfAMergedImageIsNone) {
  auto const isRefused = [this](std::uint8_t isReal, std::uint8_t last) {
    Bytes const version = join({u32(1), {isReal}, u32(0), u32(0), u32(1)});
    OpenFrame const image =
        open(fileOf({3, 1, 1}, {0, 0, 255, 255, last}, {}, resource(1057, version)));
    auto const thrown = testsupport::thrownBy([&] { image.pixels(); });
    return thrown && thrown->getMessage().toUtf8() == "No merged image";
  };
  EXPECT_TRUE(isRefused(0, 255));
  EXPECT_FALSE(isRefused(0, 254));
  EXPECT_FALSE(isRefused(1, 255));
}

// The fourth channel holds 4, and 255 in its place means that it was not taken as transparency. A
// name such as Sky makes it a selection, while Transparency, an empty name or no names at all
// leave it as alpha. A negative layer count or an identifier of 0 outweighs the name; an
// identifier of 7 does not.
TEST_F(PsdReading, ASavedSelectionIsNoTransparency) {
  Bytes const selection = resource(1006, join({{3}, text("Sky"), {1, 'b'}}));
  Bytes const transparency = resource(1006, join({{12}, text("Transparency")}));
  Layer const layer{rect(0, 0, 1, 1), {{0, onePixel}}};
  Bytes const isFirst = resource(1053, u32(0)), isSelection = resource(1053, u32(7));
  for (auto const& [layers, names, alpha] :
       {std::tuple(Bytes(), Bytes(), 4),
        {Bytes(), selection, 255},
        {Bytes(), transparency, 4},
        {Bytes(), resource(1006, {0, 0}), 4},
        {sectionOf({layer}), selection, 255},
        {sectionOf({layer}, -1), selection, 4},
        {Bytes(), join({selection, isFirst}), 4},
        {Bytes(), join({selection, isSelection}), 255}})
    EXPECT_EQ(open(fileOf({4, 1, 1}, {0, 0, 1, 2, 3, 4}, layers, names)).pixels().back(),
              alpha);
}

// White is taken out by 255 - (255 - v) * 255 / alpha: at alpha 51, 225 becomes 255 - 30 * 5 = 105
// and 204 becomes 0. A clear pixel keeps its colour. A sample of 100 would fall below zero, so
// that whole pixel is left alone.
TEST_F(PsdReading, SoftPixelsLoseTheWhiteBelowThem) {
  // A fifth of a colour, and what can't be seen.
  Bytes const planes{204, 9, 225, 9, 255, 9, 51, 0}, colours{0, 105, 255, 51, 9, 9, 9, 0};
  EXPECT_EQ(open(fileOf({4, 1, 2}, join({u16(0), planes}))).pixels(), colours);

  Bytes deep;
  for (std::uint8_t const sample : planes) deep.insert(deep.end(), 2, sample);
  Words expected;
  // A byte doubled into 16 bits is the byte times 257, so the expected words follow from the 8-bit
  // ones.
  for (std::uint8_t const sample : colours) expected.push_back(sample * 257);
  EXPECT_EQ(open(fileOf({4, 1, 2, 16}, join({u16(0), deep}))).pixels<std::uint16_t>(),
            expected);

  // A fourth channel that is a selection must leave the colours unchanged, and the pixels opaque.
  Bytes const selection = resource(1006, join({{3}, text("Sky")}));
  EXPECT_EQ(open(fileOf({4, 1, 1}, {0, 0, 204, 225, 255, 51}, {}, selection)).pixels(),
            (Bytes{204, 225, 255, 255}));
  // Too dark to lie on white.
  EXPECT_EQ(open(fileOf({4, 1, 1}, {0, 0, 100, 225, 255, 51})).pixels(),
            (Bytes{100, 225, 255, 51}));
}

TEST_F(PsdReading, RowsEndWhereTheirCodesHoldMore) {
  constexpr int columns = 300, rows = 6;
  Bytes planes, lengths, codes;
  for (std::uint8_t row = 0; row < rows; ++row) {
    // The codes give 128 different bytes, 257 - 129 = 128 times 99 and then 64 bytes where just 44
    // columns remain. Odd rows end in a repeat and even ones in a copy, so both have to be cut at
    // the row's end. Rows 0 and 3 have further codes behind that, which must be skipped to find
    // the next row.
    Bytes const plain(128, row), last(64, row + 10);
    Bytes const stored = join({{127},
                               plain,
                               {129, 99},
                               row % 2 ? Bytes{193, last[0]} : join({{63}, last}),
                               row % 3 ? Bytes{} : Bytes{0, 1, 128}});
    planes = join({planes, plain, Bytes(128, 99), Bytes(columns - 256, last[0])});
    lengths = join({lengths, u16(stored.size())});
    codes = join({codes, stored});
  }
  // The same data serves twice: as six rows of one layer channel, and as three channels of two
  // rows in the merged image.
  Bytes const data = join({u16(1), lengths, codes});
  Document const document =
      documentOf(fileOf({3, rows / 3, columns}, data,
                        sectionOf({{rect(0, 0, rows, columns), {{0, data}}}})));
  Bytes layer(planes.size()), merged(4 * planes.size() / 3);
  EXPECT_TRUE(PSDReadChannelImageData(document.get(), 0, 0, layer.data(), layer.size()));
  EXPECT_EQ(layer, planes);
  EXPECT_TRUE(PSDReadCompositeImageData(document.get(), columns, rows / 3, merged.data(),
                                        merged.size()));
  // With three channels stored, the fourth quarter is filled with 255.
  EXPECT_EQ(merged, join({planes, Bytes(planes.size() / 3, 255)}));
}

// The buffer is split into four equal planes. Of 12 bytes each gets 3, so two samples leave one
// byte over, which is not touched. With 4 bytes just the first sample of each plane fits. The
// third plane is filled with 255 to its end, and the fourth stays as it was.
TEST_F(PsdReading, PlanesLieInTheQuartersOfAnyBuffer) {
  Document const document =
      documentOf(fileOf({2, 1, 2, 8, 1}, join({u16(1), Bytes(4), {1, 1, 2, 1, 3, 4}})));
  auto const planes = [&](std::size_t size) {
    Bytes buffer(size, 0xEE);
    EXPECT_TRUE(PSDReadCompositeImageData(document.get(), 2, 1, buffer.data(), size));
    return buffer;
  };
  EXPECT_EQ(planes(4), (Bytes{1, 3, 255, 0xEE}));
  EXPECT_EQ(planes(12), (Bytes{1, 2, 0xEE, 3, 4, 0xEE, 255, 255, 255, 0xEE, 0xEE, 0xEE}));
  Bytes pixels(8);
  EXPECT_TRUE(PSDReadChannelImageData(document.get(), pixels.data(), 2));
  // The same planes pixel by pixel: the two channels, 255 and 0.
  EXPECT_EQ(pixels, (Bytes{1, 3, 255, 0, 2, 4, 255, 0}));
  EXPECT_EQ(open().pixels(), (Bytes{1, 2}));
  EXPECT_FALSE(
      PSDReadChannelImageData(documentOf(richDocument()).get(), pixels.data(), 2));
}

// The region is the last two columns of the second row. Its buffer holds two bytes a row while the
// image has three, so the image's width can't be used as the step.
TEST_F(PsdReading, ARegionFitsRowsOfItsOwnWidth) {
  OpenFrame const image = open(fileOf({1, 2, 3, 8, 1}, {0, 0, 1, 2, 3, 4, 5, 6}));
  EXPECT_EQ(image.pixels(1, 1, 1, 2), (Bytes{5, 6}));
}

// The layer's first channel is its transparency, and methods 0 and 2 are mixed. The merged image
// is empty, so all samples have to come from the layer: colours in order, then 0x102 from channel
// -1.
TEST_F(PsdReading, RowsOfALayerHaveItsTransparencyLast) {
  Layer const layer{rect(0, 0, 1, 1),
                    {{-1, {0, 0, 1, 2}},
                     {0, join({u16(2), zipped({3, 4})})},
                     {1, {0, 0, 5, 6}},
                     {2, {0, 0, 7, 8}}}};
  PsdRowIterator24_32 rows(
      {documentOf(fileOf({4, 1, 1, 16}, {}, sectionOf({layer}))), 1, 1, 16, 0, 4});
  EXPECT_EQ(open().pixels<std::uint16_t>(rows), (Words{0x304, 0x506, 0x708, 0x102}));
}

// The frame exists for these headers, but there is no row iterator: four channels in mode 4, a
// depth of 1 bit, channel counts that don't suit their mode, and sides of 65536.
TEST_F(PsdReading, OnlyGreyAndRgbOfAPossibleSizeHaveRows) {
  for (Header const& header : {Header{4, 1, 1, 8, 4},
                               {1, 1, 1, 1, 1},
                               {1, 1, 1, 8, 3},
                               {3, 1, 1, 8, 1},
                               {3, 65536, 65536}}) {
    OpenFrame const image = open(fileOf(header, Bytes(9)));
    ASSERT_TRUE(image.frame);
    EXPECT_FALSE(image.rowIterator());
  }
  // Three channels of 30000 by 30000 are 2.7 billion bytes, more than a signed 32-bit number
  // holds, while the data unpacks to 99.
  EXPECT_EQ(errorOfRows(fileOf({3, 30000, 30000}, join({u16(2), zipped(Bytes(99))}))), 8);
}

// Inverts one byte at a time through the whole file and reads three channels after each change. No
// result is checked, so all that counts is that the calls return.
TEST_F(PsdReading, SurvivesDamage) {
  Bytes const whole = richDocument();
  expectToSurviveDamage(whole);
  for (std::size_t i = 0; i < whole.size(); ++i) {
    Bytes file = whole;
    file[i] ^= 0xFF;
    Document const document = documentOf(file);
    Bytes plane(4);
    for (int channel = 0; channel < 3; ++channel)
      PSDReadChannelImageData(document.get(), 0, channel, plane.data(), plane.size());
  }
}

}  // namespace
