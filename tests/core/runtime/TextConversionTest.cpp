/*
 * Checks conversion between text encodings, with each case sent to UTF-8, UTF-16 and wide text.
 * Valid text must survive the way there and back unchanged; invalid text must be refused with the
 * target left as it was. A case holds raw bytes, which textOf wraps in a buffer of the stated
 * type.
 */
#include "core/runtime/TextConversion.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

using Orvi::StringBuffer;

namespace {

struct TextCase {
  // Becomes part of the test's name, so it must be unique and made of letters, digits or
  // underscores.
  char const* name;
  StringBuffer::CharacterType type;
  // Includes the closing zero where the text has one. The size is taken from here, so zeros inside
  // the bytes count.
  std::string bytes;
  bool isValid;
};

StringBuffer textOf(TextCase const& text) {
  return StringBuffer(static_cast<int>(text.bytes.size()),
                      reinterpret_cast<unsigned char const*>(text.bytes.data()),
                      text.type);
}

class TextConversion : public testing::TestWithParam<TextCase> {};

TEST_P(TextConversion, TakesWholeCharactersOnly) {
  StringBuffer const source = textOf(GetParam());
  StringBuffer const before(L"before");
  // One of the targets can be the type of the source. Even then the text has to be examined, since
  // invalid UTF-8 is also refused as UTF-8.
  for (auto const type : {StringBuffer::Utf8, StringBuffer::Utf16, StringBuffer::Wide}) {
    StringBuffer target = before, back;
    ASSERT_EQ(convertText(source, target, type), GetParam().isValid);
    if (!GetParam().isValid) {
      EXPECT_TRUE(target == before);
      continue;
    }
    EXPECT_EQ(target.type(), type);
    ASSERT_TRUE(convertText(target, back, source.type()));
    EXPECT_TRUE(back == source);
  }
}

using namespace std::string_literals;

// The suffix s keeps the zeros that a plain literal would end at. The first case has characters of
// 1, 2, 3 and 4 bytes, the last of which needs two units in UTF-16. Bytes of UTF-16 and wide text
// are written low byte first, with four bytes for a wide character.
INSTANTIATE_TEST_SUITE_P(
    Texts, TextConversion,
    testing::Values(
        TextCase{"EveryLength", StringBuffer::Utf8, "a\u00E4\u4E00\U0001F5FA\0"s, true},
        TextCase{"HighestCharacter", StringBuffer::Utf8, "\xF4\x8F\xBF\xBF\0"s, true},
        TextCase{"AboveTheHighest", StringBuffer::Utf8, "\xF4\x90\x80\x80\0"s, false},
        TextCase{"Latin1", StringBuffer::Utf8, "K\xF6ln\0"s, false},
        TextCase{"Overlong", StringBuffer::Utf8, "\xC0\xAF\0"s, false},
        TextCase{"OverlongOfThree", StringBuffer::Utf8, "\xE0\x9F\xBF\0"s, false},
        TextCase{"SurrogateInUtf8", StringBuffer::Utf8, "\xED\xA0\x80\0"s, false},
        TextCase{"CutOff", StringBuffer::Utf8, "a\xE4\xB8"s, false},
        TextCase{"LoneContinuation", StringBuffer::Utf8, "\x80\0"s, false},
        TextCase{"SurrogatePair", StringBuffer::Utf16, "\x3D\xD8\xFA\xDD\0\0"s, true},
        TextCase{"LoneHighSurrogate", StringBuffer::Utf16, "\x3D\xD8\0\0"s, false},
        TextCase{"LoneLowSurrogate", StringBuffer::Utf16, "\xFA\xDD\0\0"s, false},
        TextCase{"OddBytes", StringBuffer::Utf16, "a\0b"s, false},
        TextCase{"SurrogateInUtf32", StringBuffer::Wide, "\0\xD8\0\0\0\0\0\0"s, false},
        TextCase{"Utf32TooHigh", StringBuffer::Wide, "\0\0\x11\0\0\0\0\0"s, false}),
    [](auto const& info) { return info.param.name; });

TEST(ConvertText, KeepsTheSystemsOwnForm) {
  StringBuffer const wide(L"abc");
  StringBuffer target;
  convertText(wide, target, StringBuffer::MultiByte);
  EXPECT_TRUE(target == wide);
  convertText(wide, target, StringBuffer::Ascii);
  // Asking for ASCII yields UTF-8, where "abc" and its closing zero take 4 bytes.
  EXPECT_EQ(target.type(), StringBuffer::Utf8);
  EXPECT_EQ(target.numDataBytes(), 4);
}

}  // namespace
