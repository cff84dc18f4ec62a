/*
 * Assembles FLIC animations byte by byte and checks the pixels, palette and errors of their first
 * frame. chunk() wraps data in a size and a type, frame() wraps chunks in an outer chunk, and
 * header() goes before them. Chunks of a frame are applied in order to one picture, so a test can
 * lay nines first and see what a delta leaves alone.
 */
#include <gtest/gtest.h>

#include "core/codec/FormatCodecException.h"
#include "formats/FLIC/FlicFormatCodec.h"
#include "tests/support/CodecFileTest.h"

using namespace testsupport;

namespace {

// Black and Copy count on from their neighbours, as 13 and 16.
enum Type { Colors = 4, Words = 7, Colors64 = 11, Delta = 12, Black, Runs = 15, Copy };

// Size and type are little-endian, and the size includes these 6 bytes: 8 bytes of data give 14.
// Only two of the four size bytes are filled, so data must stay below 64 KB. missingInSize makes
// the size claim less than is there.
Bytes chunk(int type, Bytes const& data, int missingInSize = 0) {
  auto const byte = [](std::size_t value) { return static_cast<std::uint8_t>(value); };
  std::size_t const size = 6 + data.size() - missingInSize;
  return joined({{byte(size), byte(size >> 8), 0, 0, byte(type), byte(type >> 8)}, data});
}

Bytes frame(std::vector<Bytes> const& chunks) {
  Bytes data(10);
  // The chunk count comes first, so it is byte 6 of the finished frame.
  data[0] = chunks.size();
  for (Bytes const& each : chunks) data = joined({data, each});
  return chunk(0xF1FA, data);
}

/// Of 4 by 2 pixels.
Bytes header(std::uint8_t numFrames = 1) {
  // 128 bytes in all; width and height are at bytes 8 and 10, and the file size is left at 0.
  return joined({{0, 0, 0, 0, 0x12, 0xAF, numFrames, 0, 4, 0, 2, 0}, Bytes(116)});
}

Bytes const nines = chunk(Copy, Bytes(8, 9));

using FlicReading = CodecFileTest<FlicFormatCodec>;

struct ChunkCase {
  char const* name;
  std::vector<Bytes> chunks;
  Bytes pixels;
};

class FlicChunks : public FlicReading, public testing::WithParamInterface<ChunkCase> {};

TEST_P(FlicChunks, GivePixels) {
  Bytes const file = joined({header(), frame(GetParam().chunks)});
  EXPECT_EQ(open(file).pixels(), GetParam().pixels);
  expectToSurviveDamage(file);
}

// In the first case 2, 7 is a run of two sevens, and 0xFD, or -3, announces three literals, of
// which the third lies beyond the line and is dropped. Deltas turn the signs round: 0xFE, 6
// repeats 6 twice. In word deltas 0x8007 sets the last pixel of a line to 7, and 0xFFFF skips one
// line.
INSTANTIATE_TEST_SUITE_P(
    Flic, FlicChunks,
    testing::Values(
        ChunkCase{"RunsAndLiteralsEndWithTheLine",
                  {chunk(Runs, {0, 2, 7, 0xFD, 1, 2, 3, 0, 0xFF, 4, 99, 5})},
                  {7, 7, 1, 2, 4, 5, 5, 5}},
        ChunkCase{"ByteDelta",
                  {nines, chunk(Delta, {1, 0, 1, 0, 2, 0, 1, 5, 1, 0xFE, 6})},
                  {9, 9, 9, 9, 5, 9, 6, 6}},
        ChunkCase{
            "ByteDeltaOutside",
            {chunk(Delta, {0, 0, 3, 0, 2, 3, 2, 1, 2, 9, 1, 3, 1, 0, 1, 4, 1, 0, 1, 5})},
            {0, 0, 0, 1, 4, 0, 0, 0}},
        ChunkCase{
            "WordDelta",
            {nines, chunk(Words, {2, 0, 1, 0, 1, 0xFE, 1, 2, 7, 0x80, 1, 0, 0, 1, 3, 4})},
            {9, 1, 2, 1, 3, 4, 9, 7}},
        ChunkCase{"WordDeltaSkipsLines",
                  {chunk(Words, {2, 0, 0xFF, 0xFF, 1, 0, 2, 1, 3, 4, 7, 0x80, 1, 0, 0,
                                 0xFF, 5, 6})},
                  {0, 0, 0, 0, 0, 0, 3, 4}},
        ChunkCase{"BlackAfterAnUnknownChunk",
                  {nines, chunk(18, {1, 2, 3}), chunk(Black, {})},
                  Bytes(8)},
        ChunkCase{"ChunksMayBePaddedOrCountedShort",
                  {chunk(Black, {0, 0, 0}), chunk(Copy, Bytes(8, 1), 2), nines},
                  Bytes(8, 9)}),
    byName);

TEST_F(FlicReading, ColorPacketsSkipAndScale) {
  auto const paletteOf = [&](Bytes const& colors) {
    return open(joined({header(), frame({colors})})).palette();
  };
  // Six-bit colours are scaled by 4, so 63 becomes 252. The second packet skips entry 1, which
  // stays black.
  EXPECT_EQ(paletteOf(chunk(Colors64, {2, 0, 0, 1, 63, 0, 32, 1, 1, 1, 2, 3})),
            joined({{252, 0, 128, 0, 0, 0, 4, 8, 12}, Bytes(759)}));
  // A count of 0 means 256 colours; after one skipped entry only 255 fit, and the last is dropped.
  EXPECT_EQ(paletteOf(chunk(Colors, joined({{1, 0, 1, 0}, Bytes(768, 7)}))),
            joined({Bytes(3), Bytes(765, 7)}));
}

TEST_F(FlicReading, GivesTheFirstFrameOnly) {
  Bytes const prefix = chunk(0xF100, Bytes(10));
  EXPECT_EQ(open(joined({header(1), prefix, frame({nines})})).pixels(), Bytes(8, 9));

  Bytes overcounted = frame({nines});
  // The frame claims five chunks but has one. Reading must stop at its end, or the black frame
  // behind it would wipe out the nines.
  overcounted[6] = 5;
  OpenFrame const first =
      open(joined({header(50), overcounted, frame({chunk(Black, {})})}));
  EXPECT_EQ(first.pixels(), Bytes(8, 9));
  EXPECT_EQ(first.file->numFrames(), 50);
  EXPECT_FALSE(first.file->getFrame(1));
}

TEST_F(FlicReading, DamageIsReported) {
  Bytes huge = joined({header(), frame({})});
  // Sets the high bytes of width and height, making 65284 by 65282.
  huge[9] = huge[11] = 255;
  for (Bytes const& file : {header(), joined({header(), frame({chunk(Runs, {0, 0})})}),
                            joined({header(), frame({chunk(Black, {}, 1)})}), huge}) {
    EXPECT_EQ(probe(file), 0);
    EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { open(file); }), 8);
  }
  EXPECT_EQ(probe({0, 0, 0, 0, 0x11, 0xAF}), 0);
  EXPECT_EQ(probe({0, 0, 0, 0, 0x10, 0xAF}), 2);
}

}  // namespace
