#include "core/base/StringBuffer.h"

#include <gtest/gtest.h>

#include "core/base/FileSpecifier.h"

using Orvi::FileSpecifier;
using Orvi::StringBuffer;

namespace {

template <typename Char>
int bytesIn(Char const* text, StringBuffer::CharacterType type) {
  return StringBuffer::bytesInString(reinterpret_cast<unsigned char const*>(text), type);
}

TEST(StringBuffer, CountsTheTerminator) {
  EXPECT_EQ(bytesIn("abc", StringBuffer::Ascii), 4);
  EXPECT_EQ(bytesIn("abc", StringBuffer::MultiByte), 4);
  EXPECT_EQ(bytesIn(u"abc", StringBuffer::Utf16), 8);
  // A character whose lowest byte is 0 doesn't end the text.
  EXPECT_EQ(bytesIn(L"\u4E00b", StringBuffer::Wide), 12);
  EXPECT_EQ(bytesIn(L"", StringBuffer::Wide), 4);
  EXPECT_EQ(StringBuffer::bytesInString(nullptr, StringBuffer::Ascii), 4);
}

TEST(StringBuffer, OnlyTextsWithDataAreEqual) {
  EXPECT_FALSE(StringBuffer() == StringBuffer());
  EXPECT_TRUE(StringBuffer(L"a") == StringBuffer(L"a"));
  EXPECT_FALSE(StringBuffer(L"a") == StringBuffer::fromUtf8("a"));
  EXPECT_TRUE(FileSpecifier() == FileSpecifier());
}

TEST(StringBuffer, TakesAPartOfItself) {
  StringBuffer text = StringBuffer::fromUtf8("folder/name");
  text.set(5, text.data() + 7, StringBuffer::Utf8);
  EXPECT_EQ(text.toUtf8(), "name");
}

TEST(FileSpecifier, GivesAPathInUtf8WhateverItHolds) {
  EXPECT_EQ(FileSpecifier(StringBuffer(L"/\u00E4.tif"), FileSpecifier::Path).path(),
            "/\u00E4.tif");
  // A name from the days of Latin-1.
  StringBuffer const old = StringBuffer::fromUtf8("K\xF6ln\u00E4.tif");
  EXPECT_EQ(old.toUtf8(), "K\xF6ln\u00E4.tif");
  EXPECT_EQ(old.toWide().size(), 9u);
  EXPECT_EQ(StringBuffer::fromWide(old.toWide()).toUtf8(), old.toUtf8());
  EXPECT_EQ(FileSpecifier(StringBuffer(L"/a"), FileSpecifier::ImageReference).path(), "");
}

}  // namespace
