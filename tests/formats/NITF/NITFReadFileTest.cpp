/*
 * Opens NITF files made in memory and checks which frames they give, which headers are refused,
 * and what palettes come from lookup tables. Here open() and openBytes() return the number of
 * frames, so 0 stands for a refused file, and frame() then gives access to one of them. The last
 * test works without files, on the string lists of NITFUtil.
 */
#include <gtest/gtest.h>

#include "core/base/DataBuffer.h"
#include "core/codec/RowIteratorInterface.h"
#include "formats/NITF/NITFUtil.h"
#include "tests/formats/NITF/NITFMaker.h"

namespace {

using namespace nitftest;
using Attributes = Orvi::DataModelAttributes;
using Strings = std::vector<std::string>;

class NITFFrames : public NITFTest {
 protected:
  // Asks for 1000 entries although the buffer has room for those of the frame, so
  // getPaletteEntries() has to stop by itself. A '?' in the result is a byte that was not written.
  std::string palette() {
    Frame const shown = frame();
    std::string entries(3 * shown->numPaletteEntries(), '?');
    shown->getPaletteEntries(1000, reinterpret_cast<unsigned char*>(entries.data()));
    return entries;
  }
};

TEST_F(NITFFrames, EachBandOfEachReadableImageIsOne) {
  // Colours of 8 bits are one frame, the bands of 16 bits are frames 1 to 3, the twelve real bands
  // 4 to 15, and the signed image is 16. The other three images give none, which makes 1 + 3 + 12
  // + 1 = 17.
  File const file{{{.representation = "RGB", .bands = {"R", "G", "B"}},
                   {.valueType = "C"},
                   {.bits = 16, .representation = "RGB", .bands = {"R", "G", "B"}},
                   {.bits = 4},
                   {.bits = 32, .bands = Strings(12), .valueType = "R"},
                   {.compression = "C11D  "},
                   {.bits = 12, .valueType = "SI"}}};
  ASSERT_EQ(openBytes(file.bytes()), 17);
  EXPECT_EQ(frame(0)->dataModel(), Attributes::TypeRgb);
  EXPECT_EQ(frame(0)->bitsUsedPerPixel(), 24);
  EXPECT_EQ(frame(3)->dataModel(), Attributes::TypeRgbGray16i);
  EXPECT_EQ(frame(15)->dataModel(), Attributes::TypeRgbGray32f);
  EXPECT_EQ(frame(16)->bitsUsedPerPixel(), 12);
  EXPECT_EQ(frame(16)->dataType(), Attributes::DataSigned);
  EXPECT_FALSE(frame(17) || frame(-1));
}

TEST_F(NITFFrames, AFileWithoutAReadableImageIsNotDecodable) {
  auto const path = save(File{{{.bits = 4}}}.bytes());
  EXPECT_TRUE(codec_.isValidFileName(path));
  // The name check accepts a file by its start, while this one needs an image that can be read.
  EXPECT_EQ(codec_.isDecodableFile(path, nullptr), 2);
  std::string const good = File{{Image()}}.bytes();
  EXPECT_EQ(codec_.isDecodableFile(save(good), nullptr), 0);
  EXPECT_FALSE(codec_.isValidFileName(save("NSIF01.00" + good.substr(9))));
  EXPECT_FALSE(codec_.isValidFileName(testsupport::specifier(folder_ / "none.ntf")));
}

TEST_F(NITFFrames, SubheadersThatCannotBeTrueGiveNone) {
  // Blocking is blocks across, blocks down, block width and block height, four digits each. In the
  // last case a single row of blocks has 9999 * 256 * 256, about 655 million pixels, though the
  // image has one line.
  std::pair<char const*, Image> const cases[] = {
      {"too few blocks across", {.blocking = "0002000200080008"}},
      {"too few blocks down", {.blocking = "0003000100080008"}},
      {"several blocks without a width", {.blocking = "0002000200000008"}},
      {"comments past the end", {.comments = "9"}},
      {"a table past the end", {.tables = "199999"}},
      {"a table of negative length", {.tables = "1-0001"}},
      {"an extension area shorter than its head",
       {.placement = "00100000000000001.0 00002"}},
      {"an extension area past the end", {.placement = "00100000000000001.0 00099"}},
      {"more pixels than such a file can hold",
       {.rows = 99999999, .columns = 99999, .blocking = "0001000100000000"}},
      {"a JPEG block far larger than the image",
       {.compression = "C300.1", .blocking = "0001000199999999"}},
      {"a row of blocks that takes most of a gigabyte",
       {.rows = 1,
        .columns = 9999 * 256,
        .blockWidth = 256,
        .blockHeight = 256,
        .compression = "C40.75"}},
  };
  for (auto const& [name, image] : cases) EXPECT_EQ(open(image), 0) << name;
  EXPECT_EQ(open({.blocking = "0009000900080008"}), 1) << "surplus blocks";
  // Each replacement is as long as what it replaces, so all later fields stay in place.
  EXPECT_EQ(openBytes(File{{Image()}}.bytes().replace(369, 2, "-1")), 0)
      << "negative length";
  EXPECT_EQ(openBytes(File{{Image()}}.bytes().replace(379, 3, "-01")), 0)
      << "negative count";
  // A header of 380 bytes would end within the count of three digits that starts at 379.
  EXPECT_EQ(openBytes(File{{Image()}}.bytes().replace(354, 6, "000380")), 0)
      << "a table of segments past the header's end";
}

TEST_F(NITFFrames, LookupTables) {
  open({.representation = "RGB/LUT", .tables = "300002adbecf"});
  EXPECT_EQ(frame()->dataModel(), Attributes::TypeRgbPalette);
  EXPECT_EQ(palette(), "abcdef");
  // Of two tables the first alone is used, as grey: "ab" gives aaa and bbb.
  open({.representation = "RGB/LUT", .tables = "200002abcd"});
  EXPECT_EQ(palette(), "aaabbb");
  // The palette stops at 256 of the 300 entries, which is 768 bytes.
  open({.representation = "RGB/LUT",
        .tables = "300300" + text("r", 300) + text("g", 300) + text("b", 300)});
  EXPECT_EQ(palette(), text("rgb", 768));
  ASSERT_EQ(open({.representation = "RGB/LUT", .tables = "400002abcdefgh"}), 1);
  EXPECT_EQ(frame()->dataModel(), Attributes::TypeRgbGray);
  // Some maps name their pad value, which has a colour too.
  for (int const padBits : {8, 0}) {
    // The table has entries for 0 and 1, but the pad value is 2. The palette grows by a black
    // third entry, so that pixels of a block that is left out have a colour.
    open({.representation = "RGB/LUT",
          .compression = "NM",
          .tables = "100002ab",
          .data = masked(Strings(6), true, padBits, 2)});
    EXPECT_EQ(palette(), std::string("aaabbb\0\0\0", 9));
    Orvi::DataBuffer row(24);
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame()->getRowIterator());
    rows->beginReadingRows();
    rows->getRow(&row);
    EXPECT_EQ(row.dataPtr()[0], 2) << "of a block that is left out";
  }
  open({.bits = 1});
  EXPECT_EQ(palette(), std::string("\0\0\0\xFF\xFF\xFF", 6));
}

TEST(NITFStringList, EntriesAreReplacedInPlaceAndRemoved) {
  using namespace NITFUtil;
  char** list = StringListAddString(nullptr, "one:1");
  // "on" is the beginning of "one" but a name of its own, so this adds an entry.
  list = StringListSetNameValue(list, "on", "2");
  // Takes the five characters from offset 1, " AB  ", and drops the blanks at their end. "ONE"
  // matches "one" whatever the case and takes over its place in the list.
  ExtractMetadata(&list, "x AB  y", 1, 5, "ONE");
  // The copy is made before the removal below, which changes the list itself; from there on
  // shorter owns that list.
  StringList const copy(StringListDuplicate(list));
  StringList const shorter(StringListSetNameValue(list, "one", nullptr));
  EXPECT_STREQ(StringListGetField(copy.get(), 0), "ONE: AB");
  EXPECT_STREQ(StringListGetField(copy.get(), 2), "");
  EXPECT_EQ(StringListCount(shorter.get()), 1);
  EXPECT_STREQ(StringListGetValue(shorter.get(), "ON"), "2");
  EXPECT_STREQ(StringListGetValue(shorter.get(), "one"), "");
}

}  // namespace
