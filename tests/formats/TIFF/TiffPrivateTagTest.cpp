/*
 * Checks that tags set as plain arrays survive the way through a TIFF and back with their type,
 * count and bytes. A tag is filled with setValue and written to a file under construction; the
 * file is then closed, opened again, and the tag is looked up by a name made from its number.
 * Further tests cover the form of those names, the tags that are refused, and the no-data value,
 * which is stored as text.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>
#include <numeric>

#include "formats/TIFF/TiffPrivateTag.h"
#include "tests/support/TemporaryFolder.h"

using Orvi::StringBuffer;
using Handler = TiffPrivateTagHandler;

namespace {

using Bytes = std::vector<std::uint8_t>;
using File = std::unique_ptr<TIFF, decltype([](TIFF* file) { TIFFClose(file); })>;

class PrivateTags : public testing::Test {
 protected:
  File create() {
    File file(TIFFOpen(path_.c_str(), "w"));
    for (std::uint32_t const tag : {TIFFTAG_IMAGEWIDTH, TIFFTAG_IMAGELENGTH})
      TIFFSetField(file.get(), tag, 1);
    return file;
  }

  /// Ends the file, and opens it for reading.
  File reopen(File file) {
    // Writes the only pixel of the image. The reset then closes the file, which stores its
    // directory, before the same path is opened for reading.
    std::uint8_t pixel = 0;
    EXPECT_EQ(TIFFWriteEncodedStrip(file.get(), 0, &pixel, 1), 1);
    file.reset();
    return File(TIFFOpen(path_.c_str(), "r"));
  }

  static std::unique_ptr<TiffPrivateTag> get(File const& file, unsigned short tag) {
    StringBuffer name;
    // The handler finds tags by name, so the number is turned into one first. The result is null
    // if it gives out no such tag.
    Handler::getPrivateTagName(tag, name);
    return std::unique_ptr<TiffPrivateTag>(Handler::getTag(file.get(), name));
  }

  testsupport::TemporaryFolder folder_;
  std::string path_ = folder_ / "a.tif";
};

// Tries the overloads from the smallest item to the largest and stops at the first that succeeds,
// since getValue refuses items of the wrong size. Floats have no overload here, so fractions have
// to come out through one of these four.
Bytes bytesOf(TiffPrivateTag const& tag) {
  Bytes bytes(tag.numDataBytes());
  unsigned int const count = tag.numItems();
  EXPECT_TRUE(tag.getValue(bytes.data(), count) ||
              tag.getValue(reinterpret_cast<short*>(bytes.data()), count) ||
              tag.getValue(reinterpret_cast<int*>(bytes.data()), count) ||
              tag.getValue(reinterpret_cast<double*>(bytes.data()), count));
  return bytes;
}

struct NameCase {
  char const* name;
  bool isPrivate;
  int tag;
};

TEST(PrivateTagNames, HaveFiveDigits) {
  StringBuffer name;
  Handler::getPrivateTagName(7, name);
  EXPECT_EQ(name, Orvi::AsciiStringBuffer("$TIFF_Private_Tag#00007"));
  // The same text in wide characters isn't taken for a name.
  EXPECT_FALSE(Handler::isPrivateTag(StringBuffer(L"$TIFF_Private_Tag#00007")));
  // The number ends at the first character that isn't a digit, so 12a45 gives 12, and is cut to 16
  // bits, so 70000 gives 70000 - 65536 = 4464. Names with fewer than five characters after the #,
  // or with the number 0, aren't private and give 0.
  for (NameCase const& each : {NameCase{"$TIFF_Private_Tag#00007", true, 7},
                               {"$TIFF_Private_Tag#00000", false, 0},
                               {"$TIFF_Private_Tag#123", false, 0},
                               {"$TIFF_Private_Tag#12a45", true, 12},
                               {"$TIFF_Private_Tag#70000", true, 4464},
                               {"$TIFF_Private", false, 0},
                               {"", false, 0}}) {
    Orvi::AsciiStringBuffer const text(each.name);
    EXPECT_EQ(Handler::isPrivateTag(text), each.isPrivate) << each.name;
    EXPECT_EQ(Handler::tagId(text), each.tag) << each.name;
  }
}

// Tags that libtiff doesn't know, and those that it hands out in other ways: a single
// value, a list of fixed length, a pair.
TEST_F(PrivateTags, KeepTypeCountAndBytes) {
  struct Case {
    unsigned short tag;
    TiffPrivateTag::TiffDataType type;
    unsigned int count;
  };
  // The 70000 items are more than a 16-bit count could hold.
  Case const cases[] = {
      {50001, TiffPrivateTag::Byte, 5},
      {50002, TiffPrivateTag::Undefined, 70000},
      {50003, TiffPrivateTag::Short, 3},
      {50004, TiffPrivateTag::Long, 1},
      {50005, TiffPrivateTag::Rational, 3},
      {50006, TiffPrivateTag::SByte, 2},
      {50008, TiffPrivateTag::SShort, 2},
      {50009, TiffPrivateTag::SLong, 2},
      {50010, TiffPrivateTag::SRational, 2},
      {50011, TiffPrivateTag::Float, 2},
      {50012, TiffPrivateTag::Double, 2},
      {TIFFTAG_ICCPROFILE, TiffPrivateTag::Undefined, 9},
      {TIFFTAG_INKSET, TiffPrivateTag::Short, 1},
      {TIFFTAG_WHITEPOINT, TiffPrivateTag::Rational, 2},
      {TIFFTAG_DOTRANGE, TiffPrivateTag::Short, 2},
      {TIFFTAG_STONITS, TiffPrivateTag::Double, 1},
      {TIFFTAG_XCLIPPATHUNITS, TiffPrivateTag::Long, 1},
  };
  File file = create();
  std::vector<TiffPrivateTag> written;
  for (auto const& [number, type, count] : cases) {
    TiffPrivateTag tag(number, type);
    auto const set = [&]<typename Item>(Item first) {
      std::vector<Item> items(count);
      std::iota(items.begin(), items.end(), first);
      return tag.setValue(items.data(), count);
    };
    // Fractions are set as floats at once, because the chain below would try ints, which have four
    // bytes too. Values such as 0.5 and 1.5 are exact both as floats and as quotients, so the
    // bytes can be compared after reading.
    bool const isFraction = type == TiffPrivateTag::Rational ||
                            type == TiffPrivateTag::SRational ||
                            type == TiffPrivateTag::Float;
    // The chain stops at the first item type that the tag accepts.
    ASSERT_TRUE(isFraction
                    ? set(0.5F)
                    : set(std::uint8_t(1)) || set(short(-2)) || set(3) || set(4.25))
        << number;
    EXPECT_TRUE(tag.write(file.get())) << number;
    written.push_back(tag);
  }
  file = reopen(std::move(file));
  for (TiffPrivateTag const& tag : written) {
    auto const read = get(file, tag.tagId());
    ASSERT_TRUE(read) << tag.tagId();
    EXPECT_EQ(read->dataType(), tag.dataType()) << tag.tagId();
    EXPECT_EQ(read->numItems(), tag.numItems()) << tag.tagId();
    EXPECT_EQ(bytesOf(*read), bytesOf(tag)) << tag.tagId();
  }
}

TEST_F(PrivateTags, TextsAreTerminated) {
  File file = create();
  for (unsigned short const number : {50001, TIFFTAG_ARTIST}) {
    TiffPrivateTag tag(number, TiffPrivateTag::Ascii);
    // The count leaves out the terminator, yet four bytes come back, the last of them 0.
    ASSERT_TRUE(tag.setValue("abc", 3));
    EXPECT_TRUE(tag.write(file.get()));
  }
  file = reopen(std::move(file));
  for (unsigned short const number : {50001, TIFFTAG_ARTIST}) {
    auto const read = get(file, number);
    ASSERT_TRUE(read) << number;
    EXPECT_EQ(bytesOf(*read), (Bytes{'a', 'b', 'c', 0})) << number;
  }
}

TEST_F(PrivateTags, NumbersAreStoredAsTheTagHasThem) {
  File file = create();
  // Made as Float, but libtiff stores white points as rationals, and that is the type read back.
  // 1/4 and 1/2 lose nothing on the way, so the bytes still agree.
  TiffPrivateTag white(TIFFTAG_WHITEPOINT, TiffPrivateTag::Float);
  float const values[] = {0.25F, 0.5F};
  ASSERT_TRUE(white.setValue(values, 2));
  EXPECT_TRUE(white.write(file.get()));
  file = reopen(std::move(file));
  auto const read = get(file, TIFFTAG_WHITEPOINT);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->dataType(), TiffPrivateTag::Rational);
  EXPECT_EQ(bytesOf(*read), bytesOf(white));
}

TEST(PrivateTag, TakesItemsOfItsSizeOnly) {
  TiffPrivateTag tag(50001, TiffPrivateTag::Double);
  std::uint8_t bytes[2] = {1, 2};
  EXPECT_FALSE(tag.setValue(bytes, 2));
  double const numbers[] = {1, 2, 3};
  ASSERT_TRUE(tag.setValue(numbers, 3));
  EXPECT_FALSE(tag.getValue(bytes, 2));
  // The 9 shows that asking for two of the three items leaves the rest of the buffer alone.
  double read[] = {0, 0, 9};
  EXPECT_TRUE(tag.getValue(read, 2));
  EXPECT_EQ(read[1], 2);
  EXPECT_EQ(read[2], 9);
}

// libtiff would read beyond the items, or take them as something else.
TEST_F(PrivateTags, WhatLibtiffKnowsOtherwiseIsRefused) {
  File const file = create();
  std::uint32_t const items[] = {1, 2, 3, 4};
  for (unsigned short const number :
       {TIFFTAG_IMAGEWIDTH, TIFFTAG_XCLIPPATHUNITS, TIFFTAG_INKSET, TIFFTAG_EXIFIFD}) {
    TiffPrivateTag tag(number, TiffPrivateTag::Long);
    // The object takes four items whatever its number; the refusal comes only when it is written.
    ASSERT_TRUE(tag.setValue(items, 4));
    EXPECT_FALSE(tag.write(file.get())) << number;
  }
  // The width is set in this file, but it isn't handed out as a private tag.
  EXPECT_FALSE(get(file, TIFFTAG_IMAGEWIDTH));
}

TEST_F(PrivateTags, NoDataIsText) {
  File file = create();
  TiffVoidDataProperty noData;
  // Without a type there is nothing to write, and DoubleType isn't accepted as one.
  EXPECT_FALSE(noData.write(file.get()));
  EXPECT_FALSE(noData.setDataType(TiffVoidDataProperty::DoubleType));
  ASSERT_TRUE(noData.setDataType(TiffVoidDataProperty::FloatType));
  noData.setValue(-3.4028235e38F);
  EXPECT_TRUE(noData.write(file.get()));
  file = reopen(std::move(file));
  auto const tag = get(file, TiffVoidDataProperty::tag);
  ASSERT_TRUE(tag);
  EXPECT_STREQ(reinterpret_cast<char const*>(bytesOf(*tag).data()),
               "-340282346638528859811704183484516925440.000000");
}

TEST_F(PrivateTags, NoDataThatSixDecimalsWouldChangeGetsItsOwnDigits) {
  // With six decimals 1e-7 would become 0.000000 and 0.1234567 would become 0.123457, which read
  // back as other floats, so these get digits of their own. 0.1 survives as 0.100000 and keeps the
  // usual form.
  for (auto const& [value, text] :
       {std::pair{1e-7F, "1e-07"}, {0.1234567F, "0.1234567"}, {0.1F, "0.100000"}}) {
    File file = create();
    TiffVoidDataProperty noData;
    noData.setDataType(TiffVoidDataProperty::FloatType);
    noData.setValue(value);
    EXPECT_TRUE(noData.write(file.get()));
    file = reopen(std::move(file));
    auto const tag = get(file, TiffVoidDataProperty::tag);
    EXPECT_STREQ(reinterpret_cast<char const*>(bytesOf(*tag).data()), text);
  }
}

}  // namespace
