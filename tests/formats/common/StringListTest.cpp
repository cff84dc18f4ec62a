/*
 * Pins how delimiter-separated text is split under different flags, and how a value is looked up
 * behind a keyword.
 */
#include "formats/common/text/StringList.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using CodecSupport::StringList;
using Words = std::vector<std::string>;

// The list ends with a null pointer and is released by destroyStrings, so the words are copied out
// before that call.
Words tokens(char const* text, int flags) {
  char** const list = StringList::tokenizeString(text, ",", flags);
  Words words;
  for (char** word = list; *word; ++word) words.emplace_back(*word);
  StringList::destroyStrings(list);
  return words;
}

TEST(StringList, FlagsDecideWhatATokenKeeps) {
  // Without flag 1 the comma inside the quotes splits the text. With it the quotes protect the
  // comma and are removed, and with the four bits together the empty token, the quotes and the
  // backslash stay.
  char const* const text = R"(a,,"b,\"c",d)";
  EXPECT_EQ(tokens(text, 0), (Words{"a", R"("b)", R"(\"c")", "d"}));
  EXPECT_EQ(tokens(text, 1), (Words{"a", R"(b,"c)", "d"}));
  EXPECT_EQ(tokens(text, 1 | 2 | 4 | 8), (Words{"a", "", R"("b,\"c")", "d"}));
  EXPECT_EQ(tokens("", 2), Words{});
}

TEST(KeywordText, ValueFollowsTheFirstWholeKeyword) {
  // "Zones" is no whole match, but "ZONE" is one despite its case. Its value is the character at
  // offset 14, so it ends at 15.
  CodecSupport::KeywordText const text("Zones 1\tZONE\r\n1 zone 2 last");
  EXPECT_STREQ(text.value("Zone"), "1");
  EXPECT_EQ(text.valueEnd("Zone"), 15u);
  EXPECT_TRUE(text.has("last"));
  EXPECT_EQ(text.value("last"), nullptr);
  EXPECT_FALSE(text.has("Zon"));
}

}  // namespace
