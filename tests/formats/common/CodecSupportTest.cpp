/*
 * Checks the helpers that the codecs share, one group of tests for each: facts about a codec,
 * exceptions held back while probing, arithmetic on sizes claimed by files, cursors and readers
 * over bytes, numbers in text, client streams, and properties with a tag. The tests are
 * independent of each other. Most of the values lie at a limit, where a simpler calculation would
 * overflow or read too far.
 */
#include <gtest/gtest.h>

#include <climits>

#include "core/property/FormatCodecIntProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/io/ByteReader.h"
#include "formats/common/text/OrviResourceFinder.h"
#include "tests/formats/common/TestCodec.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/NumberedTexts.h"
#include "tests/support/Rows.h"
#include "tests/support/Thrown.h"

namespace {

using testsupport::thrownBy;
using testsupport::typeThrownBy;
using Exception = Orvi::FormatCodecException;

TEST(CodecFacts, AnswerForTheCodec) {
  TestCodec const codec;
  unsigned int version[5];
  codec.getLibVersionInfo(version[0], version[1], version[2], version[3], version[4]);
  EXPECT_TRUE(std::equal(std::begin(version), std::end(version),
                         std::begin({1u, 5u, 116u, 0u, 4u})));
  // A known extension at the start is enough, with or without a dot, so bmpx matches. Case counts,
  // and a mere part such as bm or ib doesn't match.
  for (char const* extension : {"bmp", ".bmp", "dib", "bmpx"})
    EXPECT_TRUE(codec.isExtensionMatch(extension)) << extension;
  for (char const* extension : {"BMP", "bm", "", ".", "p d", "ib"})
    EXPECT_FALSE(codec.isExtensionMatch(extension)) << extension;
  EXPECT_TRUE(codec.isFormatFeature(TestCodec::DataStreams));
  EXPECT_FALSE(codec.isFormatFeature(TestCodec::Feature1));
  EXPECT_EQ(codec.getNumExtensions(), 2);
  testsupport::NumberedTexts const texts;
  OrviResourceFinder::registerPropertyStringProvider(&texts);
  Orvi::StringBuffer text;
  codec.getExtensionText(5, text);
  EXPECT_EQ(text.toUtf8(), "text 101");
  // The provider is registered globally by its address, so it has to be taken out before texts is
  // destroyed.
  OrviResourceFinder::registerPropertyStringProvider(nullptr);
}

TEST(Probe, KeepsExceptionsInside) {
  EXPECT_EQ(CodecSupport::probe([] { return 3; }), 3);
  EXPECT_EQ(CodecSupport::probe([]() -> int { CodecSupport::failCorrupt(); }), 2);
  EXPECT_EQ(CodecSupport::probe([]() -> int { throw std::bad_alloc(); }), 2);
}

TEST(ClaimedSizes, AreCheckedBeforeUse) {
  EXPECT_EQ(CodecSupport::checkedSize({1000, 1000, 2}), 2000000);
  EXPECT_EQ(CodecSupport::checkedSize({INT_MAX}), INT_MAX);
  // 65536 * 32768 is 2^31, one more than INT_MAX. The factors are checked as well as the product,
  // since -1 * -1 would give a harmless 1.
  for (auto const& factors :
       {std::initializer_list<std::int64_t>{65536, 32768}, {0, 5}, {-1, -1}})
    EXPECT_EQ(typeThrownBy<Exception>([&] { CodecSupport::checkedSize(factors); }),
              Exception::CorruptFile);
  // 72 bits are 9 bytes, rounded up to a multiple of 4.
  EXPECT_EQ(CodecSupport::storedRowBytes(3, 24, 4), 12);
  EXPECT_EQ(CodecSupport::storedRowBytes(9, 1), 2);
  // The row has 2^35 + 128 bits. Cut to 32 bits that would look like 16 bytes.
  EXPECT_EQ(typeThrownBy<Exception>([] { CodecSupport::storedRowBytes(268435457, 128); }),
            Exception::CorruptFile);
}

TEST(ByteCursor, StaysInsideItsBytes) {
  std::uint8_t const bytes[] = {1, 2, 0x3F, 0x80, 0, 0, 'a', 'b'};
  EXPECT_EQ(CodecSupport::ByteCursor(bytes).take<std::uint16_t>(), 0x201);
  CodecSupport::ByteCursor cursor(bytes, std::endian::big);
  EXPECT_EQ(cursor.take<std::uint16_t>(), 0x102);
  EXPECT_EQ(cursor.take<float>(), 1.0f);
  // Two bytes are left and four are asked for. The failed take doesn't move the cursor, so the
  // text after it is still there.
  EXPECT_NE(thrownBy([&] { cursor.take<std::int32_t>(); }), nullptr);
  EXPECT_EQ(cursor.text(2), "ab");
  // The cursor is at 8, where adding the greatest 64-bit number would wrap round to 7, a valid
  // place.
  EXPECT_NE(thrownBy([&] { cursor.skip(~std::uint64_t{0}); }), nullptr);
  EXPECT_NE(thrownBy([&] { cursor.seek(9); }), nullptr);
}

TEST(NumbersInText, AreReadLikeScanf) {
  std::string_view text = " +12.5e1,7 x";
  EXPECT_EQ(CodecSupport::takeDouble(text), 125.0);
  EXPECT_EQ(text, ",7 x");
  // A failed attempt leaves the text as it was, so the comma can be removed afterwards.
  EXPECT_EQ(CodecSupport::takeInt(text), std::nullopt);
  text.remove_prefix(1);
  EXPECT_EQ(CodecSupport::takeInt(text), 7);
  EXPECT_EQ(text, " x");
  for (std::string_view nonsense : {"", " ", "+-1", "nan", "1e999"})
    EXPECT_EQ(CodecSupport::takeDouble(nonsense), std::nullopt);
  EXPECT_EQ(CodecSupport::intOf(" 007N"), 7);
  EXPECT_EQ(CodecSupport::doubleOf("-1.5E1 "), -15);
  EXPECT_EQ(CodecSupport::doubleOf("  "), 0);
  // -1.25 lies exactly between two results and goes to the even digit. Six is the least width,
  // filled with spaces.
  EXPECT_EQ(CodecSupport::formatFixed(-1.25, 1, 6), "  -1.2");
  // 309 digits, then the point and 14 decimals.
  EXPECT_EQ(CodecSupport::formatFixed(1e308, 14).size(), 309u + 15u);
}

TEST(ByteReader, GivesZerosAfterTheEnd) {
  std::vector<std::uint8_t> const bytes = testsupport::randomBytes(40000, 1);
  testsupport::MemoryStream stream(bytes);
  stream.open(testsupport::MemoryStream::Read);
  CodecSupport::ByteReader reader(stream, 100);
  // Looks one byte further without moving, so the take below still gives byte 100.
  EXPECT_EQ(reader.ahead(1), bytes[101]);
  EXPECT_EQ(reader.take(), bytes[100]);
  std::vector<std::uint8_t> block(30000);
  reader.take(block);
  EXPECT_TRUE(std::equal(block.begin(), block.end(), bytes.begin() + 101));
  reader.skip(9000);
  EXPECT_EQ(reader.position(), 39101);
  reader.take(block);
  EXPECT_TRUE(reader.hasEnded());
  EXPECT_TRUE(std::equal(bytes.begin() + 39101, bytes.end(), block.begin()));
  // From 39101 only 899 bytes are left, so index 899 is the first behind the end. The block held
  // older data, which must be overwritten with zeros.
  EXPECT_EQ(block[899], 0);
  // Far enough to overflow a careless sum. The position stays at the end, 40000.
  reader.skip(std::int64_t{1} << 62);
  EXPECT_EQ(reader.take(), 0);
  EXPECT_EQ(reader.position(), 40000);
}

TEST(ClientStreams, AreReadInTheirOwnPieces) {
  testsupport::MemoryStream stream({1, 2, 3, 4, 5, 6, 7, 8});
  stream.inPiecesOf(3);
  stream.open(testsupport::MemoryStream::Read);
  std::uint8_t bytes[7];
  // The stream gives at most three bytes at a time, so seven need several reads.
  EXPECT_TRUE(CodecSupport::readAt(stream, 1, bytes));
  EXPECT_EQ(bytes[6], 8);
  // Only six bytes follow offset 2, and a partial read counts as a failure.
  EXPECT_FALSE(CodecSupport::readAt(stream, 2, bytes));
  EXPECT_FALSE(CodecSupport::seekTo(stream, std::int64_t{INT_MAX} + 1));
  EXPECT_EQ(CodecSupport::streamSize(stream), 8);
}

struct Tag {
  explicit Tag(int newId) : id(newId) {}
  int id;
};

// The tag has no default constructor, so a copy has to take it from the original.
struct TaggedInt
    : CodecSupport::CodecProperty<TaggedInt, Orvi::FormatCodecIntProperty, Tag> {
  TaggedInt(int id, int value)
      : CodecProperty({.nameText = 106, .isRequired = true}, Tag(id), value, value,
                      value) {}
};

TEST(CodecProperty, IsCopiedWithItsTag) {
  TaggedInt const original(5, 7);
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const copy(original.clone());
  // The cast throws if the clone is merely the base property without the tag.
  auto const& tagged = dynamic_cast<TaggedInt const&>(*copy);
  EXPECT_EQ(tagged.id, 5);
  EXPECT_EQ(tagged.getValue(), 7);
  EXPECT_TRUE(copy->isRequired());
  EXPECT_EQ(copy->getName().toUtf8(), CodecSupport::codecText(106).toUtf8());
}

TEST(Texts, AreTheSameInAnyCharacterType) {
  EXPECT_TRUE(CodecSupport::sameText(Orvi::AsciiStringBuffer("Size"),
                                     Orvi::StringBuffer(L"Size")));
  EXPECT_FALSE(CodecSupport::sameText(Orvi::AsciiStringBuffer("Size"),
                                      Orvi::StringBuffer(L"size")));
}

}  // namespace
