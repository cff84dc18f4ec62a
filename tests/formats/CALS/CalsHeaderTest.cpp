/*
 * Checks that header texts live in blank-padded records of 128 characters: the defaults are
 * compared as one string, an overlong text must not spill into the next record, and the getters
 * parse raw text copied straight into the buffer.
 */
#include "formats/CALS/CalsHeader.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// The text may have at most 128 characters; with more, the unsigned subtraction would wrap and
// append would throw.
std::string record(std::string text) { return text.append(128 - text.size(), ' '); }

std::string recordOf(CalsHeader const& header, int index) {
  return {header.header() + 128 * index, 128};
}

TEST(CalsHeader, StartsWithDefaultsAmongBlanks) {
  std::string expected;
  for (char const* text :
       {"srcdocid: NONE", "dstdocid: NONE", "txtfilid: NONE", "figid: NONE",
        "srcgph: NONE", "doccls: NONE", "rtype: 1", "rorient: 000, 270",
        "rpelcnt: 000001, 000001", "rdensty: 0300", "notes: NONE", "", "", "", "", ""})
    expected += record(text);
  EXPECT_EQ(std::string(CalsHeader().header(), CalsHeader::headerSize()), expected);
}

TEST(CalsHeader, LongTextStaysInItsRecord) {
  CalsHeader header;
  // The key with its colon and blank takes 10 of the 128 characters, so 118 remain for the text.
  header.setSrcDocID(std::string(500, 'x').c_str());
  char text[128];
  header.getSrcDocID(text);
  EXPECT_EQ(text, std::string(118, 'x'));
  EXPECT_EQ(recordOf(header, 1), record("dstdocid: NONE"));
}

TEST(CalsHeader, ReadsWhatOthersWriteAndNothingBeyondARecord) {
  CalsHeader header;
  auto const put = [&](int index, std::string const& text) {
    record(text).copy(header.header() + 128 * index, 128);
  };
  put(3, "no colon");
  put(4, ":" + std::string(127, 'y'));
  put(7, "rorient:090,270");
  put(8, "rpelcnt:    1728");
  put(9, "rdensty:200,5");
  put(10, "notes:   two  words ");

  char text[128];
  header.getFigureID(text);
  EXPECT_STREQ(text, "");
  header.getSrcGraphFileName(text);
  EXPECT_EQ(text, std::string(127, 'y'));
  header.getNotes(text);
  EXPECT_STREQ(text, "two  words");
  int first = -1, second = -1;
  header.getRasterOrientation(first, second);
  // The record names 090 before 270, yet the getter hands out the second number first.
  EXPECT_EQ(std::pair(first, second), std::pair(270, 90));
  header.getRasterPixelCounts(first, second);
  EXPECT_EQ(std::pair(first, second), std::pair(1728, 0));
  header.getRasterDensity(first);
  EXPECT_EQ(first, 200);
}

}  // namespace
