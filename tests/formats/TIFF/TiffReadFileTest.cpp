/*
 * Checks how the TIFF codec recognises, reads and refuses images, mostly with files assembled byte
 * by byte, so that damaged and unusual ones can be had. grayWith gives a small valid directory in
 * which the tests swap tags, fileOf turns such directories and their pixels into the bytes of a
 * file, and the fixture stores these as a.tif and hands them to the codec. The expectations
 * concern the codec's verdict, the attributes of a frame or the bytes of its rows. probe and open
 * overwrite the same a.tif, so a test has one such file on disk at a time. Further tests go
 * through streams, and one writes an image and reads it back.
 */
#include "formats/TIFF/TiffReadFile.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <tiffio.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/RowIteratorInterface.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/TIFF/StreamedXTIFF.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/TableFinder.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

using Orvi::DataModelAttributes;
using Orvi::ImageFormatCodec;
using testsupport::MemoryStream;
using testsupport::specifier;

namespace {

using Bytes = std::vector<std::uint8_t>;

/// The tags of a directory with their values.
using Tags = std::map<int, std::vector<std::uint32_t>>;

/// Where the pixels of all directories begin.
constexpr std::uint32_t pixelsAt = 8;

/// Eight-bit grey, four columns and two rows. `others` replace these tags, or are added;
/// without a value they go.
Tags grayWith(Tags const& others = {}) {
  // Four columns by two rows of one byte are the 8 bytes that the single strip claims. A test that
  // changes width, bits or samples without the byte count describes a strip that is too short for
  // the image, which does no harm if it reads only rows that are there.
  Tags tags{{TIFFTAG_IMAGEWIDTH, {4}},      {TIFFTAG_IMAGELENGTH, {2}},
            {TIFFTAG_BITSPERSAMPLE, {8}},   {TIFFTAG_COMPRESSION, {1}},
            {TIFFTAG_PHOTOMETRIC, {1}},     {TIFFTAG_STRIPOFFSETS, {pixelsAt}},
            {TIFFTAG_SAMPLESPERPIXEL, {1}}, {TIFFTAG_ROWSPERSTRIP, {2}},
            {TIFFTAG_STRIPBYTECOUNTS, {8}}};
  // An empty list can't stand for a tag without values, since it means removal. Removing a tag
  // that isn't there does nothing.
  for (auto const& [tag, values] : others) {
    if (values.empty())
      tags.erase(tag);
    else
      tags[tag] = values;
  }
  return tags;
}

// Little-endian, to match the "II" that fileOf puts in front: 0x0102 with a count of 2 becomes 02
// 01. Higher bytes that don't fit into the count are dropped.
void append(Bytes& bytes, std::uint64_t value, int count) {
  for (int i = 0; i < count; ++i)
    bytes.push_back(static_cast<std::uint8_t>(value >> 8 * i));
}

/// A file byte by byte: libtiff wouldn't write many of these. Texts are bytes.
Bytes fileOf(std::vector<Tags> const& directories, Bytes const& pixels) {
  // The header takes the 8 bytes before the pixels. An odd number of pixels gets one byte of
  // padding, because a TIFF directory has to begin at an even offset. Everything starts as zero,
  // so a file without directories would have a link of 0.
  Bytes file(pixelsAt + pixels.size() + pixels.size() % 2);
  file[0] = file[1] = 'I';
  file[2] = 42;
  std::ranges::copy(pixels, file.begin() + pixelsAt);
  // Where the offset of the next directory has to be written: first bytes 4 to 7 of the header,
  // later the last four bytes of the directory before.
  std::size_t link = 4;
  for (Tags const& tags : directories) {
    Bytes entries, values;
    std::size_t const start = file.size();
    // The map yields the tags in ascending order, which TIFF demands of the entries in a
    // directory.
    for (auto const& [tag, items] : tags) {
      // Field types are 2 for ASCII, 3 for SHORT and 4 for LONG. Tags that usually are SHORT, such
      // as the bits per sample, are written as LONG here. A new tag that needs another type must
      // be added to these two lines.
      bool const isText = tag == TIFFTAG_IMAGEDESCRIPTION || tag == TIFFTAG_SOFTWARE ||
                          tag == TiffVoidDataProperty::tag;
      int const itemBytes = isText ? 1 : tag == TIFFTAG_COLORMAP ? 2 : 4;
      append(entries, static_cast<std::uint64_t>(tag), 2);
      append(entries, isText ? 2 : itemBytes == 2 ? 3 : 4, 2);
      append(entries, items.size(), 4);
      Bytes value;
      for (std::uint32_t const item : items) append(value, item, itemBytes);
      // The value field of an entry has exactly four bytes, so a shorter value is filled up with
      // zeros. The count written above remains that of the real items.
      value.resize(std::max<std::size_t>(value.size(), 4));
      if (value.size() == 4) {
        entries.insert(entries.end(), value.begin(), value.end());
      } else {
        // Longer values go behind the directory, which has 2 bytes of count, 12 for each entry and
        // 4 of link. With 64 bytes of pixels and nine tags the directory starts at 72, so its
        // first long value lies at 72 + 2 + 108 + 4 = 186. This holds only as long as the parts
        // are appended below in that same order.
        append(entries, start + 2 + 12 * tags.size() + 4 + values.size(), 4);
        values.insert(values.end(), value.begin(), value.end());
      }
    }
    // Only now is it known where this directory begins, so the link left open by the header or the
    // previous directory is filled in.
    for (std::size_t i = 0; i < 4; ++i)
      file[link + i] = static_cast<std::uint8_t>(start >> 8 * i);
    append(file, tags.size(), 2);
    file.insert(file.end(), entries.begin(), entries.end());
    link = file.size();
    // The zero ends the chain of directories, unless another round overwrites it with the offset
    // of the next one.
    append(file, 0, 4);
    file.insert(file.end(), values.begin(), values.end());
    // Rounds up to an even size, 187 to 188 for instance, so that the next directory starts at an
    // even offset as well.
    file.resize((file.size() + 1) / 2 * 2);
  }
  return file;
}

// Adds no terminating zero. Tests that want one in the file append it themselves.
std::vector<std::uint32_t> textOf(std::string const& text) {
  return {text.begin(), text.end()};
}

// Writes files into a folder of its own and opens them with a codec made with 2, the same value
// that probe uses by default. The folder is declared first and so destroyed last, after the file
// kept in file_.
class TiffFile : public testing::Test {
 protected:
  int probe(Bytes const& file, int patentedEncoding = 2) const {
    testsupport::writeFile(folder_ / "a.tif", file);
    return TiffFormatCodec(patentedEncoding)
        .isDecodableFile(specifier(folder_ / "a.tif"), nullptr);
  }
  // The caller owns the result. `path` ends with this function, so the file returned can't rely on
  // the pointer given to openImage.
  std::unique_ptr<Orvi::ReadImageFileInterface> open(Bytes const& file) const {
    testsupport::writeFile(folder_ / "a.tif", file);
    auto const path = specifier(folder_ / "a.tif");
    return std::unique_ptr<Orvi::ReadImageFileInterface>(codec_.openImage(&path));
  }
  // Gives frame 0, or null if the codec offers none, which some tests expect. The file stays in
  // file_ until the next call replaces it; a frame from an earlier call may then still be alive,
  // as in the tests that call this twice.
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> frameOf(
      Tags const& tags, Bytes const& pixels = Bytes(64)) {
    file_ = open(fileOf({tags}, pixels));
    return std::unique_ptr<Orvi::ReadImageFileFrameInterface>(file_->getFrame(0));
  }

  testsupport::TemporaryFolder const folder_;
  TiffFormatCodec const codec_{2};
  std::unique_ptr<Orvi::ReadImageFileInterface> file_;
};

// Fetches the row the iterator stands on and doesn't move it, so callers step on with
// incrementRowPointer. What getRow throws passes through.
Bytes rowOf(Orvi::RowIteratorInterface& rows) {
  Orvi::DataBuffer buffer(rows.rowBytes());
  rows.getRow(&buffer);
  return {buffer.dataPtr(), buffer.dataPtr() + buffer.numBytes()};
}

// Makes a new iterator for each call, so repeated calls don't continue where the last one ended.
Bytes firstRowOf(Orvi::ReadImageFileFrameInterface& frame) {
  std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame.getRowIterator());
  rows->beginReadingRows();
  return rowOf(*rows);
}

// The three answers differ in meaning: `no` is a TIFF whose images can't be read, `other` a file
// that this codec leaves alone altogether. One readable directory suffices for `yes`, even behind
// an unreadable one.
TEST_F(TiffFile, IsRecognised) {
  constexpr int yes = ImageFormatCodec::Decodable,
                no = ImageFormatCodec::UnsupportedVariant,
                other = ImageFormatCodec::NotThisFormat;
  Tags const reduced = grayWith({{TIFFTAG_SUBFILETYPE, {1}}});
  auto const bands = [](std::uint32_t count, std::uint32_t photometric = 2) {
    // The 8 serves three times: as bits per sample, as the offset of a plane, which equals
    // pixelsAt, and as its byte count. All the planes thus share the same pixels.
    std::vector<std::uint32_t> const each(count, 8);
    return grayWith({{TIFFTAG_SAMPLESPERPIXEL, {count}},
                     {TIFFTAG_BITSPERSAMPLE, each},
                     {TIFFTAG_PHOTOMETRIC, {photometric}},
                     {TIFFTAG_PLANARCONFIG, {2}},
                     {TIFFTAG_STRIPOFFSETS, each},
                     {TIFFTAG_STRIPBYTECOUNTS, each},
                     {TIFFTAG_IMAGEDESCRIPTION, textOf("{\n  bandList = \n  ...")}});
  };
  // The two widths fail on different grounds: 0xFFFFFFF0 exceeds a signed 32-bit number, whereas
  // 0x7FFFFFFF fits but asks for rows of 2 GB from a file with 64 bytes of pixels. With a band
  // list in the description, the count and the photometric value decide together: four bands
  // marked as RGB are left to others, three of them or four grey ones are not.
  struct {
    char const* name;
    std::vector<Tags> directories;
    int answer;
  } const cases[] = {
      {"grey", {grayWith()}, yes},
      {"only a reduced image", {reduced}, yes},
      {"an unreadable page and a good one",
       {grayWith({{TIFFTAG_PHOTOMETRIC, {8}}}), grayWith()},
       yes},
      {"other colours", {grayWith({{TIFFTAG_PHOTOMETRIC, {8}}})}, no},
      {"RGB of 4 bits",
       {grayWith({{TIFFTAG_PHOTOMETRIC, {2}},
                  {TIFFTAG_SAMPLESPERPIXEL, {3}},
                  {TIFFTAG_BITSPERSAMPLE, {4, 4, 4}}})},
       no},
      {"1 bit with an alpha",
       {grayWith({{TIFFTAG_SAMPLESPERPIXEL, {2}}, {TIFFTAG_BITSPERSAMPLE, {1, 1}}})},
       no},
      {"bands of 12 bits",
       {grayWith({{TIFFTAG_SAMPLESPERPIXEL, {2}}, {TIFFTAG_BITSPERSAMPLE, {12, 12}}})},
       no},
      {"too wide", {grayWith({{TIFFTAG_IMAGEWIDTH, {0xFFFFFFF0}}})}, no},
      {"rows of gigabytes in a small file",
       {grayWith({{TIFFTAG_IMAGEWIDTH, {0x7FFFFFFF}}})},
       no},
      {"old JPEG", {grayWith({{TIFFTAG_COMPRESSION, {6}}})}, no},
      {"a list of four bands", {grayWith(), bands(4)}, other},
      {"a list of three bands", {bands(3)}, yes},
      {"a list of grey bands", {bands(4, 1)}, yes},
  };
  for (auto const& [name, directories, answer] : cases)
    EXPECT_EQ(probe(fileOf(directories, Bytes(64))), answer) << name;
  // Grey bands count as one frame each, although the file has a single directory.
  EXPECT_EQ(open(fileOf({bands(4, 1)}, Bytes(64)))->numFrames(), 4);

  // The same LZW file is refused or accepted depending only on the number given to the codec's
  // constructor.
  Bytes const lzw = fileOf({grayWith({{TIFFTAG_COMPRESSION, {5}}})}, Bytes(8));
  EXPECT_EQ(probe(lzw, 0), no);
  EXPECT_EQ(probe(lzw, 1), yes);
  // In turn: a header that ends before the directory offset, a mixed byte order mark, a big-endian
  // mark whose 42 is stored the little-endian way and so reads as 0x2A00, and the 43 of BigTIFF.
  for (Bytes const& header :
       {Bytes{'I', 'I', 42, 0}, Bytes{'I', 'M', 42, 0, 8, 0, 0, 0},
        Bytes{'M', 'M', 42, 0, 8, 0, 0, 0}, Bytes{'I', 'I', 43, 0, 8, 0, 0, 0}})
    EXPECT_EQ(probe(header), other);
  EXPECT_EQ(codec_.isDecodableFile({specifier(folder_ / "a.tif").string(),
                                    Orvi::FileSpecifier::ImageReference},
                                   nullptr),
            other);
}

TEST_F(TiffFile, ColoursOfAForeignWriterAreLeftOut) {
  TiffFormatCodec codec(2);
  codec.setForeignWriter("Acme");
  auto const probeWith = [&](std::uint32_t samples, std::string const& software) {
    Bytes const file =
        fileOf({grayWith({{TIFFTAG_PHOTOMETRIC, {2}},
                          {TIFFTAG_SAMPLESPERPIXEL, {samples}},
                          {TIFFTAG_BITSPERSAMPLE, std::vector<std::uint32_t>(samples, 8)},
                          {TIFFTAG_SOFTWARE, textOf(software)}})},
               Bytes(64));
    testsupport::writeFile(folder_ / "a.tif", file);
    return codec.isDecodableFile(specifier(folder_ / "a.tif"), nullptr);
  };
  // It takes both the writer's name within the software tag and a fifth sample for the refusal.
  // Either one alone leaves the file decodable.
  EXPECT_EQ(probeWith(5, "Copyright Acme"), ImageFormatCodec::UnsupportedVariant);
  EXPECT_EQ(probeWith(4, "Copyright Acme"), ImageFormatCodec::Decodable);
  EXPECT_EQ(probeWith(5, "Copyright others"), ImageFormatCodec::Decodable);
}

// Frame numbers skip the directories that can't be read, here one with unsupported colours and two
// without a width. A directory with several bands adds a frame per band. Five directories
// therefore give one grey frame and two bands.
TEST_F(TiffFile, FramesAreReadableDirectoriesAndBands) {
  Tags const unreadable = grayWith({{TIFFTAG_PHOTOMETRIC, {8}}});
  Tags const damaged = grayWith({{TIFFTAG_IMAGEWIDTH, {}}});
  Tags const bands = grayWith({{TIFFTAG_SAMPLESPERPIXEL, {2}},
                               {TIFFTAG_BITSPERSAMPLE, {8, 8}},
                               {TIFFTAG_IMAGEWIDTH, {2}}});
  auto const file = open(fileOf({grayWith(), unreadable, damaged, damaged, bands},
                                {1, 2, 3, 4, 5, 6, 7, 8}));
  ASSERT_EQ(file->numFrames(), 3);
  // The bands lie interleaved in the same pixels as the grey image: with two samples and two
  // columns, 1 2 3 4 splits into 1 3 and 2 4.
  Bytes const rows[] = {{1, 2, 3, 4}, {1, 3}, {2, 4}};
  for (int i = 0; i < 3; ++i) {
    std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(i));
    EXPECT_EQ(frame->index(), i);
    EXPECT_EQ(firstRowOf(*frame), rows[i]);
  }
  EXPECT_EQ(file->getFrame(3), nullptr);
  EXPECT_EQ(file->getFrame(-1), nullptr);
}

TEST_F(TiffFile, PalettesAreWhatTheyLookLike) {
  auto const withMap = [](int bits,
                          std::function<std::uint32_t(std::uint32_t)> const& color) {
    std::vector<std::uint32_t> map;
    // A TIFF colour map holds all reds, then all greens, then all blues. The remainder repeats the
    // same series three times, so each colour is a grey: with 4 bits, entries 1, 17 and 33 all get
    // color(1).
    for (std::uint32_t i = 0; i < 3u << bits; ++i) map.push_back(color(i % (1u << bits)));
    return grayWith({{TIFFTAG_PHOTOMETRIC, {3}},
                     {TIFFTAG_BITSPERSAMPLE, {static_cast<std::uint32_t>(bits)}},
                     {TIFFTAG_COLORMAP, map}});
  };
  // 255 * 257 is 65535, so this map is an even ramp from black to white, in which each index
  // already is its own grey. The frame then reports grey and no palette.
  auto frame = frameOf(withMap(8, [](auto i) { return i * 257; }));
  EXPECT_EQ(frame->dataModel(), DataModelAttributes::TypeRgbGray);
  EXPECT_EQ(frame->numPaletteEntries(), 0);

  // The largest value is 15 * 17 = 255, so no entry needs more than 8 bits. Such a map is taken as
  // it is; scaled down from 16 bits, the 17 of entry 1 would turn into 0.
  frame = frameOf(withMap(4, [](auto i) { return i * 17; }));
  EXPECT_EQ(frame->dataModel(), DataModelAttributes::TypeRgbPalette);
  ASSERT_EQ(frame->numPaletteEntries(), 16);
  Bytes colors(6);
  frame->getPaletteEntries(2, colors.data());
  EXPECT_EQ(colors, (Bytes{0, 0, 0, 17, 17, 17})) << "colours of 8 bits stay as they are";

  // One bit with just black and white counts as bitonal, yet keeps its two palette entries. Four
  // columns fit into one byte, which arrives unchanged.
  frame = frameOf(withMap(1, [](auto i) { return i * 65535; }), {0x50});
  EXPECT_EQ(frame->dataModel(), DataModelAttributes::TypeBitonal);
  EXPECT_EQ(frame->numPaletteEntries(), 2);
  EXPECT_EQ(firstRowOf(*frame), Bytes{0x50});
}

TEST_F(TiffFile, FewerBitsAreUsedThanStored) {
  // 4095 is 2^12 - 1, so 12 of the 16 bits are in use.
  Tags tags = grayWith({{TIFFTAG_BITSPERSAMPLE, {16}}, {TIFFTAG_MAXSAMPLEVALUE, {4095}}});
  EXPECT_EQ(frameOf(tags)->bitsUsedPerPixel(), 12);
  tags[TIFFTAG_PHOTOMETRIC] = {0};
  Bytes const pixels{0xFF, 0x0F, 0, 0, 0xFE, 0x0F, 0xFF, 0xFF};
  // With photometric 0 the values are turned round within the 12 bits, not the 16: 0x0FFF becomes
  // 0, 0 becomes 0x0FFF and 0x0FFE becomes 1. The last one, 0xFFFF, lies above the maximum and
  // comes out as 0.
  EXPECT_EQ(firstRowOf(*frameOf(tags, pixels)), (Bytes{0, 0, 0xFF, 0x0F, 1, 0, 0, 0}));
  tags.erase(TIFFTAG_PHOTOMETRIC);
  EXPECT_EQ(firstRowOf(*frameOf(tags, pixels)), pixels) << "heights have no such tag";
}

TEST_F(TiffFile, PropertiesAreFoundByName) {
  auto const frame =
      frameOf(grayWith({{TIFFTAG_SOFTWARE, textOf("scan ")}, {65000, {7}}}));
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const all(
      frame->newPropertySetIterator());
  int named = 0;
  // Each named property met on the walk must also be found by its name, and as the same class.
  // Unnamed ones can't be looked up and are passed over. The test deletes what getProperty returns
  // but not what openProperty does.
  for (all->start(); !all->endOfList(); all->step()) {
    Orvi::FormatCodecPropertyInterface const& property = *all->openProperty();
    if (property.getName().toUtf8().empty()) continue;
    ++named;
    std::unique_ptr<Orvi::FormatCodecPropertyInterface> const found(
        frame->getProperty(property.getName()));
    ASSERT_NE(found, nullptr);
    // typeid gives the dynamic type only for an expression that names the object itself, not for a
    // pointer to it.
    auto const& sameName = *found;
    EXPECT_EQ(typeid(sameName), typeid(property));
  }
  // Without this the test would also pass if the walk met no named property at all.
  EXPECT_GT(named, 2);
  auto const isKnown = [&](char const* name) {
    return std::unique_ptr<Orvi::FormatCodecPropertyInterface>(
               frame->getProperty(Orvi::AsciiStringBuffer(name))) != nullptr;
  };
  EXPECT_TRUE(isKnown("$TIFF_Private_Tag#65000"));
  EXPECT_FALSE(isKnown("$TIFF_Private_Tag#65001"));
  EXPECT_FALSE(isKnown("nothing"));
}

TEST_F(TiffFile, ColoursAreFreedFromTheirAlpha) {
  auto const frame = frameOf(grayWith({{TIFFTAG_PHOTOMETRIC, {2}},
                                       {TIFFTAG_SAMPLESPERPIXEL, {4}},
                                       {TIFFTAG_BITSPERSAMPLE, {8, 8, 8, 8}},
                                       {TIFFTAG_EXTRASAMPLES, {1}}}),
                             {64, 128, 255, 128, 9, 9, 9, 0, 1, 2, 3, 255, 0, 0, 0, 1});
  EXPECT_EQ(frame->bitsUsedPerPixel(), 32);
  // Extra sample 1 means colours already multiplied by alpha, so they are divided by it again.
  // With alpha 128, 64 gives 64 * 255 / 128 = 127, rounded down, and 255 would give 508 and stops
  // at 255. Alpha 0 gives black instead of a division by zero, and alpha 255 changes nothing.
  EXPECT_EQ(firstRowOf(*frame),
            (Bytes{127, 255, 255, 128, 0, 0, 0, 0, 1, 2, 3, 255, 0, 0, 0, 1}));

  auto const inks = frameOf(grayWith({{TIFFTAG_IMAGEWIDTH, {2}},
                                      {TIFFTAG_PHOTOMETRIC, {5}},
                                      {TIFFTAG_SAMPLESPERPIXEL, {5}},
                                      {TIFFTAG_BITSPERSAMPLE, {8, 8, 8, 8, 8}},
                                      {TIFFTAG_EXTRASAMPLES, {1}}}),
                            {64, 0, 128, 0, 128, 51, 0, 0, 51, 255});
  // Four inks and an alpha become RGB with alpha. In the first pixel the inks are freed from alpha
  // 128 first: 64 gives 127 and so red 255 - 127 = 128, while 128 gives 255 and so blue 0. In the
  // second, alpha 255 leaves the inks alone, and black 51 darkens the rest: red is 204 * 204 / 255
  // = 163, green 255 * 204 / 255 = 204.
  EXPECT_EQ(firstRowOf(*inks), (Bytes{128, 255, 0, 128, 163, 204, 204, 255}));
}

TEST_F(TiffFile, SpotColoursAndInfraredAreNoAlpha) {
  auto const frame = frameOf(grayWith({{TIFFTAG_IMAGEWIDTH, {1}},
                                       {TIFFTAG_PHOTOMETRIC, {5}},
                                       {TIFFTAG_SAMPLESPERPIXEL, {5}},
                                       {TIFFTAG_BITSPERSAMPLE, {8, 8, 8, 8, 8}},
                                       {TIFFTAG_EXTRASAMPLES, {0}}}),
                             {255, 0, 0, 0, 7});
  // Extra sample 0 leaves the meaning open, so the fifth sample isn't taken for alpha. Rows still
  // have four bytes per pixel, the last being 255, although only 24 bits count as used.
  EXPECT_EQ(frame->bitsUsedPerPixel(), 24);
  EXPECT_EQ(firstRowOf(*frame), (Bytes{0, 255, 255, 255}));

  auto const infrared = frameOf(grayWith({{TIFFTAG_IMAGEWIDTH, {1}},
                                          {TIFFTAG_PHOTOMETRIC, {2}},
                                          {TIFFTAG_SAMPLESPERPIXEL, {4}},
                                          {TIFFTAG_BITSPERSAMPLE, {8, 8, 8, 8}},
                                          {TIFFTAG_EXTRASAMPLES, {0}}}),
                                {1, 2, 3, 7});
  EXPECT_EQ(firstRowOf(*infrared), (Bytes{1, 2, 3, 255}));
}

TEST_F(TiffFile, AFourthSampleWithoutANameIsAlphaButNotOnMaps) {
  // Three signs of alpha have to agree: the transparency property, the bits used and the last byte
  // of the pixel, which is either the sample 7 or the opaque 255. None of these files has the tag
  // for extra samples.
  auto const hasAlpha = [this](Tags const& others) {
    Tags tags = grayWith({{TIFFTAG_IMAGEWIDTH, {1}},
                          {TIFFTAG_PHOTOMETRIC, {2}},
                          {TIFFTAG_SAMPLESPERPIXEL, {4}},
                          {TIFFTAG_BITSPERSAMPLE, {8, 8, 8, 8}}});
    tags.insert(others.begin(), others.end());
    auto const frame = frameOf(tags, {1, 2, 3, 7});
    std::unique_ptr<Orvi::FormatCodecPropertyInterface> const told(
        frame->getProperty(Orvi::FormatCodecPropertyInterface::TransparencyProperty));
    EXPECT_EQ(frame->bitsUsedPerPixel(), told ? 32 : 24);
    EXPECT_EQ(firstRowOf(*frame).back(), told ? 7 : 255);
    return told != nullptr;
  };
  EXPECT_TRUE(hasAlpha({}));
  constexpr int keyDirectory = 34735;
  EXPECT_FALSE(hasAlpha({{keyDirectory, {1, 1, 0, 1, 1024, 0, 1, 1}}}));
  // A world file beside the image marks it as a map too, without any change in its tags. This has
  // to come last, because the file stays in the folder and would also affect any later a.tif.
  testsupport::writeFile(folder_ / "a.tfw", std::string("2\n0\n0\n-2\n101\n203\n"));
  EXPECT_FALSE(hasAlpha({}));
}

TEST_F(TiffFile, MissingRowsAreReportedAndCleared) {
  // Two rows to a strip: the first strip holds rows 0 and 1, the second should hold rows 2 and 3
  // but points far behind the end of the file.
  Tags const tags = grayWith({{TIFFTAG_IMAGELENGTH, {4}},
                              {TIFFTAG_STRIPOFFSETS, {pixelsAt, 0xFFFFF0}},
                              {TIFFTAG_STRIPBYTECOUNTS, {8, 8}}});
  auto const frame = frameOf(tags, {1, 2, 3, 4, 5, 6, 7, 8});
  std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
  rows->beginReadingRows();
  rows->incrementRowPointer();
  Orvi::DataBuffer row(4);
  rows->getRow(&row);
  EXPECT_EQ(row.dataPtr()[3], 8);
  rows->incrementRowPointer();
  EXPECT_EQ(
      testsupport::typeThrownBy<Orvi::FormatCodecException>([&] { rows->getRow(&row); }),
      Orvi::FormatCodecException::CorruptFile);
  // The buffer still held the 8 of the row before. It has to be cleared although getRow throws, so
  // that a caller who carries on doesn't show old pixels.
  EXPECT_EQ(row.dataPtr()[3], 0);
}

TEST_F(TiffFile, TilesThatNoSuchFileCanHoldTakeNoMemory) {
  // The peak of the whole process, in kilobytes on Linux. It never falls, so the difference below
  // is how far the loop has raised it.
  auto const mostKilobytes = [] {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
  };
  long const before = mostKilobytes();
  for (std::uint32_t const compression : {1u, 5u, 8u, 32773u}) {
    auto const frame = frameOf(grayWith({{TIFFTAG_IMAGELENGTH, {20000}},
                                         {TIFFTAG_IMAGEWIDTH, {65536}},
                                         {TIFFTAG_BITSPERSAMPLE, {1}},
                                         {TIFFTAG_COMPRESSION, {compression}},
                                         {TIFFTAG_ROWSPERSTRIP, {}},
                                         {TIFFTAG_STRIPOFFSETS, {}},
                                         {TIFFTAG_STRIPBYTECOUNTS, {}},
                                         {TIFFTAG_TILEWIDTH, {65536}},
                                         {TIFFTAG_TILELENGTH, {32768}},
                                         {TIFFTAG_TILEOFFSETS, {8}},
                                         {TIFFTAG_TILEBYTECOUNTS, {64}}}));
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    // Several rows of the same tile are asked for, since every one has to report the damage, not
    // just the first.
    for (int row = 0; row < 4; ++row, rows->incrementRowPointer())
      EXPECT_EQ(
          testsupport::typeThrownBy<Orvi::FormatCodecException>([&] { rowOf(*rows); }),
          Orvi::FormatCodecException::CorruptFile);
  }
  // One tile has 65536 / 8 * 32768 bytes, which is 256 MiB, so decoding into a full tile buffer
  // just once would exceed the 150 MiB allowed here.
  EXPECT_LT(mostKilobytes() - before, 150 << 10);
}

TEST_F(TiffFile, SizesThatOnlyDamageGivesAreRefused) {
  // Without rows per strip the whole image is a single strip. A refusal shows as a null frame, not
  // as an exception from open.
  auto const fax = [&](std::uint32_t width, std::uint32_t length) {
    return grayWith({{TIFFTAG_IMAGEWIDTH, {width}},
                     {TIFFTAG_IMAGELENGTH, {length}},
                     {TIFFTAG_ROWSPERSTRIP, {}},
                     {TIFFTAG_BITSPERSAMPLE, {1}},
                     {TIFFTAG_COMPRESSION, {4}}});
  };
  // 2^20 by 2^20 pixels of one bit would take 128 GiB. The next two are extreme in one direction
  // only. The accepted one needs about 279 MB, so a large size alone is no reason to refuse.
  EXPECT_FALSE(frameOf(fax(1 << 20, 1 << 20)));
  EXPECT_FALSE(frameOf(fax(1, 0x7FFFFFFE)));
  EXPECT_FALSE(frameOf(fax(2'000'000'000, 100)));
  EXPECT_TRUE(frameOf(fax(39732, 56173)));  // A0 at 1200 dpi, which ends early
  auto const tiled = [&](std::uint32_t image, std::uint32_t edge, bool isFax) {
    return grayWith({{TIFFTAG_IMAGEWIDTH, {image}},
                     {TIFFTAG_IMAGELENGTH, {image}},
                     {TIFFTAG_BITSPERSAMPLE, {isFax ? 1u : 8u}},
                     {TIFFTAG_COMPRESSION, {isFax ? 4u : 8u}},
                     {TIFFTAG_ROWSPERSTRIP, {}},
                     {TIFFTAG_STRIPOFFSETS, {}},
                     {TIFFTAG_STRIPBYTECOUNTS, {}},
                     {TIFFTAG_TILEWIDTH, {edge}},
                     {TIFFTAG_TILELENGTH, {edge}},
                     {TIFFTAG_TILEOFFSETS, {8}},
                     {TIFFTAG_TILEBYTECOUNTS, {64}}});
  };
  // The image has only 8 by 8 pixels, so the tile decides: 26000 squared is 676 MB, 4096 squared
  // is 16 MiB.
  EXPECT_FALSE(frameOf(tiled(8, 26000, false)));
  EXPECT_TRUE(frameOf(tiled(8, 4096, false)));
  EXPECT_FALSE(frameOf(tiled(65536, 65536, true)));
  // The tile is the same 8 MiB as in the accepted case below, but the image would need 25 by 25 of
  // them, about 5 GB of pixels.
  EXPECT_FALSE(frameOf(tiled(200000, 8192, true)));
  EXPECT_TRUE(frameOf(tiled(8192, 8192, true)));
}

TEST_F(TiffFile, FilesCutOffWhileTheyAreOpenAreReported) {
  std::uint32_t const strips = 5000;  // so many that their places are read when needed
  auto const frame = frameOf(
      grayWith({{TIFFTAG_IMAGELENGTH, {strips}},
                {TIFFTAG_ROWSPERSTRIP, {1}},
                {TIFFTAG_STRIPOFFSETS, std::vector<std::uint32_t>(strips, pixelsAt)},
                {TIFFTAG_STRIPBYTECOUNTS, std::vector<std::uint32_t>(strips, 4)}}));
  // The frame was made while the file was whole, so its size and tags are known already. What
  // fails is the later reading of strips.
  std::filesystem::resize_file(folder_ / "a.tif", 0);
  std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
  rows->beginReadingRows();
  // Goes to the last of the 5000 rows. These steps stand outside the check below, so they must not
  // throw themselves; only fetching the row reports the loss.
  for (std::uint32_t i = 1; i < strips; ++i) rows->incrementRowPointer();
  EXPECT_EQ(testsupport::typeThrownBy<Orvi::FormatCodecException>([&] { rowOf(*rows); }),
            Orvi::FormatCodecException::CorruptFile);
}

TEST_F(TiffFile, TilesWithoutAPlaceAreReported) {
  // 96 columns need six tiles of 16, but there are only five offsets for six byte counts. The
  // first row runs across all six, so it can't be completed.
  auto const frame =
      frameOf(grayWith({{TIFFTAG_IMAGEWIDTH, {96}},
                        {TIFFTAG_STRIPOFFSETS, {}},
                        {TIFFTAG_STRIPBYTECOUNTS, {}},
                        {TIFFTAG_ROWSPERSTRIP, {}},
                        {TIFFTAG_TILEWIDTH, {16}},
                        {TIFFTAG_TILELENGTH, {16}},
                        {TIFFTAG_TILEOFFSETS, std::vector<std::uint32_t>(5, pixelsAt)},
                        {TIFFTAG_TILEBYTECOUNTS, std::vector<std::uint32_t>(6, 256)}}),
              Bytes(256));
  EXPECT_EQ(
      testsupport::typeThrownBy<Orvi::FormatCodecException>([&] { firstRowOf(*frame); }),
      Orvi::FormatCodecException::CorruptFile);
}

TEST_F(TiffFile, WhatAFileLeavesOutIsNoData) {
  constexpr std::uint32_t tooManyToDecodeAtOnce = 3'000'000;
  struct {
    // Offset 0 with byte count 0 marks a strip that was never written. The third case would unpack
    // to 3,000,000 * 2 * 2 bytes = 12 MB and the last to 2.4 GB, so neither need be decoded whole
    // just to yield a few pixels. Its 400 samples are bands, so a row of one frame still has 4
    // bytes.
    std::uint32_t compression, rows, samples;
  } const cases[] = {{1, 2, 1},
                     {8, 2, 1},
                     {8, tooManyToDecodeAtOnce, 1},
                     {8, tooManyToDecodeAtOnce / 2, 400}};
  for (auto const& [compression, rows, samples] : cases) {
    Tags tags =
        grayWith({{TIFFTAG_IMAGEWIDTH, {2}},
                  {TIFFTAG_IMAGELENGTH, {rows}},
                  {TIFFTAG_ROWSPERSTRIP, {rows}},
                  {TIFFTAG_SAMPLESPERPIXEL, {samples}},
                  {TIFFTAG_BITSPERSAMPLE, std::vector<std::uint32_t>(samples, 16)},
                  {TIFFTAG_SAMPLEFORMAT, std::vector<std::uint32_t>(samples, 2)},
                  {TIFFTAG_COMPRESSION, {compression}},
                  {TIFFTAG_STRIPOFFSETS, {0}},
                  {TIFFTAG_STRIPBYTECOUNTS, {0}}});
    EXPECT_EQ(firstRowOf(*frameOf(tags)), (Bytes{0, 0, 0, 0}));
    tags[TiffVoidDataProperty::tag] = textOf("-2");
    tags[TiffVoidDataProperty::tag].push_back(0);
    auto const frame = frameOf(tags);
    std::unique_ptr<Orvi::RowIteratorInterface> const iterator(frame->getRowIterator());
    iterator->beginReadingRows();
    // Without a no-data tag such pixels are 0. With it they take its value, here -2, which is FE
    // FF as a signed 16-bit number in little-endian order. The second row shows that not only the
    // start of the strip is filled.
    for (int row = 0; row < 2; ++row, iterator->incrementRowPointer())
      EXPECT_EQ(rowOf(*iterator), (Bytes{0xFE, 0xFF, 0xFE, 0xFF}));
  }
}

TEST_F(TiffFile, NoDataIsAPixelOfAnyKind) {
  // The pixel isn't in the file, so what is read comes from the no-data text alone: all three
  // colours get it while alpha stays opaque, and with a palette it is an index. An index of 4 bits
  // fills a byte of its own, 9 and not 0x90.
  auto const pixelOf = [&](std::uint32_t photometric, std::uint32_t bits,
                           std::uint32_t samples, char const* noData) {
    Tags tags =
        grayWith({{TIFFTAG_IMAGEWIDTH, {1}},
                  {TIFFTAG_PHOTOMETRIC, {photometric}},
                  {TIFFTAG_BITSPERSAMPLE, std::vector(samples, bits)},
                  {TIFFTAG_SAMPLESPERPIXEL, {samples}},
                  {TIFFTAG_STRIPOFFSETS, {0}},
                  {TIFFTAG_STRIPBYTECOUNTS, {0}},
                  {TiffVoidDataProperty::tag, textOf(std::string(noData) + '\0')}});
    if (bits == 32) tags[TIFFTAG_SAMPLEFORMAT] = {3};
    // All colours are alike, so the map is no grey ramp, which the reader would turn into a grey
    // image without a palette.
    if (photometric == PHOTOMETRIC_PALETTE)
      tags[TIFFTAG_COLORMAP] = std::vector<std::uint32_t>(3u << bits, 1000);
    return firstRowOf(*frameOf(tags));
  };
  EXPECT_EQ(pixelOf(PHOTOMETRIC_RGB, 8, 3, "250"), (Bytes{250, 250, 250, 255}));
  EXPECT_EQ(pixelOf(PHOTOMETRIC_PALETTE, 8, 1, "250"), Bytes{250});
  EXPECT_EQ(pixelOf(PHOTOMETRIC_PALETTE, 4, 1, "9"), Bytes{9});
  // Rounded to 15 digits, the text lies slightly below the lowest float. It still has to give that
  // float, not minus infinity.
  EXPECT_EQ(pixelOf(PHOTOMETRIC_MINISBLACK, 32, 1, "-3.40282346638529e+38"),
            (Bytes{0xFF, 0xFF, 0x7F, 0xFF}))
      << "the lowest float, as most files have it";
}

TEST_F(TiffFile, DamagedFacsimilesAreWhiteBehindTheDamage) {
  // Two black rows of 16 pixels, of which the second is cut off: horizontal mode, no
  // white and 16 black.
  Bytes const coded{0b00100110, 0b10100000, 0b10111001};
  // The bits are 001 for horizontal mode, 00110101 for no white and 0000010111 for 16 black, 21 in
  // all. The 3 left over are another 001, with which the second row begins and breaks off.
  for (std::uint32_t const photometric : {0u, 1u}) {
    auto const frame = frameOf(grayWith({{TIFFTAG_IMAGEWIDTH, {16}},
                                         {TIFFTAG_IMAGELENGTH, {3}},
                                         {TIFFTAG_BITSPERSAMPLE, {1}},
                                         {TIFFTAG_COMPRESSION, {4}},
                                         {TIFFTAG_PHOTOMETRIC, {photometric}},
                                         {TIFFTAG_ROWSPERSTRIP, {3}},
                                         {TIFFTAG_STRIPBYTECOUNTS, {3}}}),
                               coded);
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    rows->beginReadingRows();
    std::uint8_t const black = photometric == 0 ? 0xFF : 0;
    EXPECT_EQ(rowOf(*rows), (Bytes{black, black}));
    // Two steps pass over the damaged row, of which nothing is expected here, to the third, for
    // which the data has no code at all.
    rows->incrementRowPointer();
    rows->incrementRowPointer();
    EXPECT_EQ(rowOf(*rows), (Bytes{0, 0}));
  }
}

TEST_F(TiffFile, IsReadFromAStream) {
  MemoryStream stream(fileOf({grayWith(), grayWith({{TIFFTAG_IMAGEWIDTH, {2}}})},
                             {1, 2, 3, 4, 5, 6, 7, 8}));
  stream.inPiecesOf(5);
  {
    std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec_.openImage(&stream));
    ASSERT_EQ(file->numFrames(), 2);
    std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(1));
    EXPECT_EQ(firstRowOf(*frame), (Bytes{1, 2}));
    EXPECT_FALSE(
        frame->isSupportedAccessMethod(Orvi::ReadImageFileFrameInterface::SubRegionRows));
  }
  // Read after the inner block, so that the file and its frame are gone by then.
  int const timesClosed = stream.timesClosed();
  EXPECT_GE(timesClosed, 2);

  MemoryStream other(Bytes(100));
  // A hundred zeros are no TIFF header. On failure the stream must be closed again, since the
  // caller gets no handle to close it with.
  EXPECT_EQ(StreamedXTIFF(&other, "TIFF_STREAM", "r"), nullptr);
  EXPECT_EQ(other.timesClosed(), 1);
}

TEST_F(TiffFile, PagesShareAStream) {
  testsupport::writeFile(folder_ / "a.tif",
                         fileOf({grayWith(), grayWith({{TIFFTAG_IMAGEWIDTH, {2}}})},
                                {1, 2, 3, 4, 5, 6, 7, 8}));
  FormatStreamIo stream(specifier(folder_ / "a.tif"));
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec_.openImage(&stream));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> first(file->getFrame(0));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const second(file->getFrame(1));
  // Letting go of one page must not close the stream that the other still reads from. The stream
  // itself is declared before the file and frames and so outlives them.
  first.reset();
  EXPECT_EQ(firstRowOf(*second), (Bytes{1, 2}));
}

TEST_F(TiffFile, TilesThatTakeTimeAreLeftToThoseWhoKeepThem) {
  using Frame = Orvi::ReadImageFileFrameInterface;
  constexpr std::uint32_t small = 500, large = 5000;
  struct {
    std::uint32_t compression, imageEdge, tileEdge;
    bool isDirect, hasRegions;
  } const cases[] = {{COMPRESSION_NONE, large, 256, true, true},
                     {COMPRESSION_LZW, large, 256, false, true},
                     {COMPRESSION_LZW, small, 256, true, true},
                     {COMPRESSION_LZW, large, 2048, false, false},
                     {COMPRESSION_LZW, large, 240, false, false}};
  for (auto const& tiled : cases) {
    SCOPED_TRACE(testing::Message() << tiled.compression << ", " << tiled.imageEdge
                                    << " by " << tiled.tileEdge);
    auto const frame = frameOf(grayWith({{TIFFTAG_IMAGEWIDTH, {tiled.imageEdge}},
                                         {TIFFTAG_IMAGELENGTH, {tiled.imageEdge}},
                                         {TIFFTAG_COMPRESSION, {tiled.compression}},
                                         {TIFFTAG_TILEWIDTH, {tiled.tileEdge}},
                                         {TIFFTAG_TILELENGTH, {tiled.tileEdge}},
                                         {TIFFTAG_ROWSPERSTRIP, {}}}));
    ASSERT_NE(frame, nullptr);
    EXPECT_EQ(frame->isSupportedAccessMethod(Frame::DirectTiles), tiled.isDirect);
    EXPECT_EQ(frame->isSupportedAccessMethod(Frame::SubRegionRows), tiled.hasRegions);
  }
}

TEST_F(TiffFile, CopiesShareWhatIsOpen) {
  auto const file = open(fileOf({grayWith(), grayWith()}, {1, 2, 3, 4, 5, 6, 7, 8}));
  // With its name gone the file can't be opened a second time, so the copy works only if it uses
  // what the original holds open. This rests on POSIX, where a removed file stays readable for
  // those who have it open.
  std::filesystem::remove(folder_ / "a.tif");
  testsupport::TableFinder finder;
  std::unique_ptr<Orvi::ReadImageFileInterface> const copy(
      codec_.cloneOpenImage(file.get(), finder));
  ASSERT_EQ(copy->numFrames(), 2);
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(copy->getFrame(1));
  EXPECT_EQ(firstRowOf(*frame), (Bytes{1, 2, 3, 4}));
}

/// Ends all reading with an exception once it is told to.
class BrokenStream : public MemoryStream {
 public:
  using MemoryStream::MemoryStream;
  void read(int count, unsigned char* target, int& got) override {
    // Throws a pointer, so only a handler for a pointer catches it, and the object has to be
    // deleted by whoever does.
    if (isBroken) throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("No connection"));
    MemoryStream::read(count, target, got);
  }
  bool isBroken = false;
};

TEST_F(TiffFile, ReportsAStreamThatThrows) {
  BrokenStream stream(
      fileOf({grayWith({{TIFFTAG_COMPRESSION, {COMPRESSION_LZW}}})}, Bytes(8)));
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec_.openImage(&stream));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(0));
  // Set only after the file and its frame are there, so the failure meets the reading of pixels.
  // It has to arrive as a FormatCodecException for a corrupt file, not as the stream's own
  // exception.
  stream.isBroken = true;
  EXPECT_EQ(
      testsupport::typeThrownBy<Orvi::FormatCodecException>([&] { firstRowOf(*frame); }),
      Orvi::FormatCodecException::CorruptFile);
}

TEST_F(TiffFile, IsWrittenToAStreamBeforeThatCloses) {
  MemoryStream stream;
  tiff* const handle = StreamedXTIFF(&stream, "any", "w");
  ASSERT_NE(handle, nullptr);
  TIFFSetField(handle, TIFFTAG_IMAGEWIDTH, 3);
  TIFFSetField(handle, TIFFTAG_IMAGELENGTH, 1);
  TIFFSetField(handle, TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(handle, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
  Bytes pixels{1, 2, 3};
  EXPECT_EQ(TIFFWriteScanline(handle, pixels.data(), 0, 0), 1);
  // libtiff writes the directory when a handle is closed, so the stream must still accept data at
  // that moment. Without the directory the bytes taken below would be no readable file.
  StreamedXTIFFClose(handle, &stream);
  // The file object is a temporary and gone after this statement, so the frame must be able to
  // read without it.
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(
      open(stream.bytes())->getFrame(0));
  ASSERT_NE(frame, nullptr);
  EXPECT_EQ(firstRowOf(*frame), pixels);
}

}  // namespace
