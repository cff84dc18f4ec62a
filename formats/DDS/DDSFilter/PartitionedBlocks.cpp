/*
 * Decodes the 16-byte blocks of BC6H and BC7 into 16 pixels of eight bits a channel. Both read a
 * mode, end points of colour lines, a partition that assigns pixels to lines, and a weight for
 * each pixel. BlockBits hands out the bits in sequence, so the calls to take must keep the order
 * of the block's layout. The tables for shapes, weights and interpolation are shared, while each
 * format has its own modes and takeEndPoints.
 */
#include "formats/DDS/DDSFilter/PartitionedBlocks.h"

#include <Imath/half.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <string_view>
#include <utility>

namespace DDS {

namespace {

/// The 128 bits of a block, lowest first.
class BlockBits {
 public:
  // Copies 16 bytes whatever their alignment. On the little-endian machines that DDSHeader.h
  // demands, byte 0 gives the lowest bits.
  explicit BlockBits(std::uint8_t const* block) { std::memcpy(&bits_, block, 16); }

  // A count of 0 gives 0 and moves nothing, which modes without some part rely on.
  int take(int count) {
    int const value = static_cast<int>(bits_ & ((1u << count) - 1));
    bits_ >>= count;
    return value;
  }

 private:
  __uint128_t bits_;
};

// --- Partitions

struct Shape {
  // Pixel 0 has the lowest two bits. In 0x50505050 the low byte is 01010000, so pixels 0 and 1 are
  // in subset 0 and pixels 2 and 3 in subset 1.
  std::uint32_t subsets;  // two bits a pixel
  /// First pixels of the subsets after the first, whose own is pixel 0. Their indexes are
  /// stored without the top bit.
  std::uint8_t secondAnchor, thirdAnchor;

  int subsetOf(int pixel) const { return subsets >> 2 * pixel & 3; }
  bool isAnchor(int pixel) const {
    // Unused anchors are 0 and so coincide with pixel 0, which lets one test serve one, two and
    // three subsets.
    return pixel == 0 || pixel == secondAnchor || pixel == thirdAnchor;
  }
};

// clang-format off
constexpr Shape twoSubsets[64] = {
  {0x50505050, 15,  0}, {0x40404040, 15,  0}, {0x54545454, 15,  0}, {0x54505040, 15,  0},
  {0x50404000, 15,  0}, {0x55545450, 15,  0}, {0x55545040, 15,  0}, {0x54504000, 15,  0},
  {0x50400000, 15,  0}, {0x55555450, 15,  0}, {0x55544000, 15,  0}, {0x54400000, 15,  0},
  {0x55555440, 15,  0}, {0x55550000, 15,  0}, {0x55555500, 15,  0}, {0x55000000, 15,  0},
  {0x55150100, 15,  0}, {0x00004054,  2,  0}, {0x15010000,  8,  0}, {0x00405054,  2,  0},
  {0x00004050,  2,  0}, {0x15050100,  8,  0}, {0x05010000,  8,  0}, {0x40505054, 15,  0},
  {0x00404050,  2,  0}, {0x05010100,  8,  0}, {0x14141414,  2,  0}, {0x05141450,  2,  0},
  {0x01155440,  8,  0}, {0x00555500,  8,  0}, {0x15014054,  2,  0}, {0x05414150,  2,  0},
  {0x44444444, 15,  0}, {0x55005500, 15,  0}, {0x11441144,  6,  0}, {0x05055050,  8,  0},
  {0x05500550,  2,  0}, {0x11114444,  8,  0}, {0x41144114, 15,  0}, {0x44111144, 15,  0},
  {0x15055054,  2,  0}, {0x01055040,  8,  0}, {0x05041050,  2,  0}, {0x05455150,  2,  0},
  {0x14414114,  2,  0}, {0x50050550, 15,  0}, {0x41411414, 15,  0}, {0x00141400,  6,  0},
  {0x00041504,  6,  0}, {0x00105410,  2,  0}, {0x10541000,  6,  0}, {0x04150400,  8,  0},
  {0x50410514, 15,  0}, {0x41051450, 15,  0}, {0x05415014,  2,  0}, {0x14054150,  2,  0},
  {0x41050514, 15,  0}, {0x41505014, 15,  0}, {0x40011554, 15,  0}, {0x54150140, 15,  0},
  {0x50505500, 15,  0}, {0x00555050,  2,  0}, {0x15151010,  2,  0}, {0x54540404, 15,  0},
};

// Here the value 2 appears as well: the top byte 0xAA of the first entry puts pixels 12 to 15 into
// the third subset.
constexpr Shape threeSubsets[64] = {
  {0xAA685050,  3, 15}, {0x6A5A5040,  3,  8}, {0x5A5A4200, 15,  8}, {0x5450A0A8, 15,  3},
  {0xA5A50000,  8, 15}, {0xA0A05050,  3, 15}, {0x5555A0A0, 15,  3}, {0x5A5A5050, 15,  8},
  {0xAA550000,  8, 15}, {0xAA555500,  8, 15}, {0xAAAA5500,  6, 15}, {0x90909090,  6, 15},
  {0x94949494,  6, 15}, {0xA4A4A4A4,  5, 15}, {0xA9A59450,  3, 15}, {0x2A0A4250,  3,  8},
  {0xA5945040,  3, 15}, {0x0A425054,  3,  8}, {0xA5A5A500,  8, 15}, {0x55A0A0A0, 15,  3},
  {0xA8A85454,  3, 15}, {0x6A6A4040,  3,  8}, {0xA4A45000,  6, 15}, {0x1A1A0500, 10,  8},
  {0x0050A4A4,  5,  3}, {0xAAA59090,  8, 15}, {0x14696914,  8,  6}, {0x69691400,  6, 10},
  {0xA08585A0,  8, 15}, {0xAA821414,  5, 15}, {0x50A4A450, 15, 10}, {0x6A5A0200, 15,  8},
  {0xA9A58000,  8, 15}, {0x5090A0A8, 15,  3}, {0xA8A09050,  3, 15}, {0x24242424,  5, 10},
  {0x00AA5500,  6, 10}, {0x24924924, 10,  8}, {0x24499224,  8,  9}, {0x50A50A50, 15, 10},
  {0x500AA550, 15,  6}, {0xAAAA4444,  3, 15}, {0x66660000, 15,  8}, {0xA5A0A5A0,  5, 15},
  {0x50A050A0, 15,  3}, {0x69286928, 15,  6}, {0x44AAAA44, 15,  6}, {0x66666600, 15,  8},
  {0xAA444444,  3, 15}, {0x54A854A8, 15,  3}, {0x95809580,  5, 15}, {0x96969600,  5, 15},
  {0xA85454A8,  5, 15}, {0x80959580,  8, 15}, {0xAA141414,  5, 15}, {0x96960000, 10, 15},
  {0xAAAA1414,  5, 15}, {0xA05050A0, 10, 15}, {0xA0A5A5A0,  8, 15}, {0x96000000, 13, 15},
  {0x40804080, 15,  3}, {0xA9A8A9A8, 12, 15}, {0xAAAAAA44,  3, 15}, {0x2A4A5254,  3,  8},
};
// clang-format on

Shape shapeOf(int numSubsets, int partition) {
  return numSubsets == 1   ? Shape{}
         : numSubsets == 2 ? twoSubsets[partition]
                           : threeSubsets[partition];
}

/// For each pixel the share of its second end point, of 64.
using Weights = std::array<int, 16>;

Weights takeWeights(BlockBits& bits, int indexBits, Shape const& shape) {
  // One row each for indexes of 2, 3 and 4 bits; the shorter rows are padded with zeros that no
  // index reaches.
  static constexpr std::uint8_t weights[3][16] = {
      {0, 21, 43, 64},
      {0, 9, 18, 27, 37, 46, 55, 64},
      {0, 4, 9, 13, 17, 21, 26, 30, 34, 38, 43, 47, 51, 55, 60, 64}};
  Weights taken;
  // An anchor takes one bit less, as isAnchor counts as 1, and its missing top bit reads as 0. One
  // subset with 4 bits thus uses 4 * 16 - 1 = 63 bits.
  for (int i = 0; i < 16; ++i)
    taken[i] = weights[indexBits - 2][bits.take(indexBits - shape.isAnchor(i))];
  return taken;
}

int interpolated(int first, int second, int weight) {
  // The 32 rounds to nearest. From 0 to 255 with weight 21: (5355 + 32) >> 6 = 84. Weights 0 and
  // 64 give the end points exactly.
  return (first * (64 - weight) + second * weight + 32) >> 6;
}

/// Two for each subset; red, green, blue, alpha.
using EndPoints = std::array<std::array<int, 4>, 6>;

// --- BC7

struct BC7Mode {
  // The widths must fill the block exactly. Mode 0 has 1 mode bit, 4 for the partition, 6 * 3 * 4
  // = 72 for colours, 6 low bits and 3 * 16 - 3 = 45 for indexes, in all 128.
  int numSubsets, partitionBits, rotationBits, selectorBits, colourBits, alphaBits;
  /// So many end points share one more bit below all their channels; 0: there is none.
  int endsPerLowBit;
  int indexBits, secondIndexBits;
};

// Indexed by the mode's number, which is the count of zero bits before the first one.
constexpr BC7Mode bc7Modes[8] = {
    {3, 4, 0, 0, 4, 0, 1, 3, 0}, {2, 6, 0, 0, 6, 0, 2, 3, 0}, {3, 6, 0, 0, 5, 0, 0, 2, 0},
    {2, 6, 0, 0, 7, 0, 1, 2, 0}, {1, 0, 2, 1, 5, 6, 0, 2, 3}, {1, 0, 2, 0, 7, 8, 0, 2, 2},
    {1, 0, 0, 0, 7, 7, 1, 4, 0}, {2, 6, 0, 0, 5, 5, 1, 2, 0},
};

EndPoints takeEndPoints(BlockBits& bits, BC7Mode const& mode) {
  int const numEnds = 2 * mode.numSubsets;
  int const numChannels = mode.alphaBits > 0 ? 4 : 3;
  auto const widthOf = [&](int channel) {
    return channel < 3 ? mode.colourBits : mode.alphaBits;
  };
  EndPoints ends;
  // Alpha stays 255 in modes that store none.
  ends.fill({0, 0, 0, 255});
  // The block holds red of all end points, then green and so on, so the channel has to be the
  // outer loop.
  for (int channel = 0; channel < numChannels; ++channel)
    for (int end = 0; end < numEnds; ++end)
      ends[end][channel] = bits.take(widthOf(channel));

  int const lowBits = mode.endsPerLowBit > 0 ? 1 : 0;
  for (int end = 0, low = 0; end < numEnds; ++end) {
    // Sharing by 2 takes a bit at ends 0 and 2 and keeps it for 1 and 3. Testing lowBits first
    // avoids a remainder by 0.
    if (lowBits > 0 && end % mode.endsPerLowBit == 0) low = bits.take(1);
    for (int channel = 0; channel < numChannels; ++channel) {
      int const width = widthOf(channel) + lowBits;
      // Moves the value to the top of the byte and fills the rest with its own upper bits. 1010
      // with low bit 1 is 10101, then 10101000, then 10101101 or 173. One repeat is enough because
      // widths are at least 5.
      int const value = (ends[end][channel] << lowBits | low) << (8 - width);
      ends[end][channel] = value | value >> width;
    }
  }
  return ends;
}

// --- BC6H

/// Bits of a channel of an end point, stored from `from` up or down to `to`.
struct Field {
  std::int8_t channel, end, from, to;
};

struct Fields {
  // The longest layouts, of modes 0x01 and 0x1E, have exactly 23 fields. A longer text would fail
  // to compile, as the tables are constexpr.
  std::array<Field, 23> items{};
  int count = 0;
};

/// From the notation of the format's tables: "gy3:0" is bits 0 to 3 of green in the third
/// of the end points w, x, y and z.
constexpr Fields fieldsOf(std::string_view text) {
  auto const takeNumber = [&text] {
    std::int8_t number = 0;
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1))
      number = static_cast<std::int8_t>(10 * number + text[0] - '0');
    return number;
  };
  Fields fields;
  while (!text.empty()) {
    Field& field = fields.items[fields.count++];
    field.channel = text[0] == 'r' ? 0 : text[0] == 'g' ? 1 : 2;
    field.end = static_cast<std::int8_t>(text[1] - 'w');
    text.remove_prefix(2);
    // The number before the colon is `to` and the one behind it `from`: "rw9:0" runs from 0 up to
    // 9, while "rw10:11" runs from 11 down to 10. A lone number is a single bit.
    field.from = field.to = takeNumber();
    if (text.starts_with(':')) {
      text.remove_prefix(1);
      field.from = takeNumber();
    }
    // Skips the space between fields.
    if (!text.empty()) text.remove_prefix(1);
  }
  return fields;
}

struct BC6HMode {
  int code;
  int baseBits;
  /// Of the end points after the first. With fewer bits they are differences from it.
  std::array<int, 3> otherBits;
  Fields fields;

  // Codes that end in the bits 11 have one subset: 0x03, 0x07, 0x0B and 0x0F.
  int numSubsets() const { return (code & 3) == 3 ? 1 : 2; }
};

// The fields stand in the order of their bits behind the code, so they can't be sorted or merged.
// Codes 0x00 and 0x01 have two bits, the others five.
constexpr BC6HMode bc6hModes[] = {
    {0x00,
     10,
     {5, 5, 5},
     fieldsOf("gy4 by4 bz4 rw9:0 gw9:0 bw9:0 rx4:0 gz4 gy3:0 gx4:0 bz0 gz3:0 bx4:0 "
              "bz1 by3:0 ry4:0 bz2 rz4:0 bz3")},
    {0x01,
     7,
     {6, 6, 6},
     fieldsOf("gy5 gz4 gz5 rw6:0 bz0 bz1 by4 gw6:0 by5 bz2 gy4 bw6:0 bz3 bz5 bz4 "
              "rx5:0 gy3:0 gx5:0 gz3:0 bx5:0 by3:0 ry5:0 rz5:0")},
    {0x02,
     11,
     {5, 4, 4},
     fieldsOf("rw9:0 gw9:0 bw9:0 rx4:0 rw10 gy3:0 gx3:0 gw10 bz0 gz3:0 bx3:0 bw10 bz1 "
              "by3:0 ry4:0 bz2 rz4:0 bz3")},
    {0x06,
     11,
     {4, 5, 4},
     fieldsOf("rw9:0 gw9:0 bw9:0 rx3:0 rw10 gz4 gy3:0 gx4:0 gw10 gz3:0 bx3:0 bw10 bz1 "
              "by3:0 ry3:0 bz0 bz2 rz3:0 gy4 bz3")},
    {0x0A,
     11,
     {4, 4, 5},
     fieldsOf("rw9:0 gw9:0 bw9:0 rx3:0 rw10 by4 gy3:0 gx3:0 gw10 bz0 gz3:0 bx4:0 bw10 "
              "by3:0 ry3:0 bz1 bz2 rz3:0 bz4 bz3")},
    {0x0E,
     9,
     {5, 5, 5},
     fieldsOf("rw8:0 by4 gw8:0 gy4 bw8:0 bz4 rx4:0 gz4 gy3:0 gx4:0 bz0 gz3:0 bx4:0 "
              "bz1 by3:0 ry4:0 bz2 rz4:0 bz3")},
    {0x12,
     8,
     {6, 5, 5},
     fieldsOf("rw7:0 gz4 by4 gw7:0 bz2 gy4 bw7:0 bz3 bz4 rx5:0 gy3:0 gx4:0 bz0 gz3:0 "
              "bx4:0 bz1 by3:0 ry5:0 rz5:0")},
    {0x16,
     8,
     {5, 6, 5},
     fieldsOf("rw7:0 bz0 by4 gw7:0 gy5 gy4 bw7:0 gz5 bz4 rx4:0 gz4 gy3:0 gx5:0 gz3:0 "
              "bx4:0 bz1 by3:0 ry4:0 bz2 rz4:0 bz3")},
    {0x1A,
     8,
     {5, 5, 6},
     fieldsOf("rw7:0 bz1 by4 gw7:0 by5 gy4 bw7:0 bz5 bz4 rx4:0 gz4 gy3:0 gx4:0 bz0 "
              "gz3:0 bx5:0 by3:0 ry4:0 bz2 rz4:0 bz3")},
    {0x1E,
     6,
     {6, 6, 6},
     fieldsOf("rw5:0 gz4 bz0 bz1 by4 gw5:0 gy5 by5 bz2 gy4 bw5:0 gz5 bz3 bz5 bz4 "
              "rx5:0 gy3:0 gx5:0 gz3:0 bx5:0 by3:0 ry5:0 rz5:0")},
    {0x03, 10, {10, 10, 10}, fieldsOf("rw9:0 gw9:0 bw9:0 rx9:0 gx9:0 bx9:0")},
    {0x07, 11, {9, 9, 9}, fieldsOf("rw9:0 gw9:0 bw9:0 rx8:0 rw10 gx8:0 gw10 bx8:0 bw10")},
    {0x0B,
     12,
     {8, 8, 8},
     fieldsOf("rw9:0 gw9:0 bw9:0 rx7:0 rw10:11 gx7:0 gw10:11 bx7:0 bw10:11")},
    {0x0F,
     16,
     {4, 4, 4},
     fieldsOf("rw9:0 gw9:0 bw9:0 rx3:0 rw10:15 gx3:0 gw10:15 bx3:0 bw10:15")},
};

int signExtended(int value, int width) {
  int const sign = 1 << (width - 1);
  // Flipping the sign bit and subtracting it carries the sign upwards: 11101 in 5 bits is 29, then
  // 13, then 13 - 16 = -3. Bits above the width are dropped first.
  return ((value & (2 * sign - 1)) ^ sign) - sign;
}

/// To the full range of 16 bits.
int unquantized(int value, int width, bool isSigned) {
  if (value == 0 || width == 16) return value;
  // In 10 bits, 1 becomes 98304 >> 10 = 96. The largest value is a case of its own, since 1023
  // would reach just 65504 by the formula.
  if (!isSigned)
    return value == (1 << width) - 1 ? 0xFFFF : ((value << 16) + 0x8000) >> width;
  // Works on the magnitude and puts the sign back below. In 10 bits both 511 and -512 reach the
  // limit of 0x7FFF.
  int const size = std::abs(value) >= (1 << (width - 1)) - 1
                       ? 0x7FFF
                       : ((std::abs(value) << 15) + 0x4000) >> (width - 1);
  return value < 0 ? -size : size;
}

EndPoints takeEndPoints(BlockBits& bits, BC6HMode const& mode, bool isSigned) {
  EndPoints stored{};
  // All fields must be gathered first, because bits of one channel are scattered among those of
  // others.
  for (int i = 0; i < mode.fields.count; ++i) {
    auto const [channel, end, from, to] = mode.fields.items[i];
    int& value = stored[end][channel];
    if (from <= to)
      value |= bits.take(to - from + 1) << from;
    else
      for (int bit = from; bit >= to; --bit) value |= bits.take(1) << bit;
  }
  EndPoints ends{};
  for (int end = 0; end < 2 * mode.numSubsets(); ++end)
    for (int channel = 0; channel < 3; ++channel) {
      int value = stored[end][channel];
      // Equal widths, as in modes 0x03 and 0x1E, mean that the end point is stored whole and not
      // as a difference.
      if (end > 0 && mode.otherBits[channel] < mode.baseBits)
        value = (stored[0][channel] + signExtended(value, mode.otherBits[channel])) &
                ((1 << mode.baseBits) - 1);
      // Has to follow the wrapping above, which leaves plain bits without a sign.
      if (isSigned) value = signExtended(value, mode.baseBits);
      ends[end][channel] = unquantized(value, mode.baseBits, isSigned);
    }
  return ends;
}

std::uint8_t levelOf(int value, bool isSigned) {
  if (value <= 0) return 0;
  Imath::half light;
  // Scales to the bits of a half float. The largest inputs, 0xFFFF unsigned and 0x7FFF signed,
  // both give 0x7BFF, the largest finite half.
  light.setBits(static_cast<std::uint16_t>(value * 31 >> (isSigned ? 5 : 6)));
  // Light above 1 is cut to 255, and the fraction is dropped.
  return static_cast<std::uint8_t>(std::min<float>(light, 1) * 255);
}

void decodeLight(std::uint8_t const* block, bool isSigned, BlockPixels& pixels) {
  BlockBits bits(block);
  // If the second bit is clear, the code is two bits long, 0 or 1; otherwise it has five.
  int const code = bits.take((block[0] & 2) != 0 ? 5 : 2);
  auto const mode = std::ranges::find(bc6hModes, code, &BC6HMode::code);
  // Sets alpha for good, and is also the result for a code that isn't in the table: opaque black.
  pixels.fill({0, 0, 0, 255});
  if (mode == std::end(bc6hModes)) return;

  EndPoints const ends = takeEndPoints(bits, *mode, isSigned);
  bool const isParted = mode->numSubsets() > 1;
  // The partition lies between end points and indexes, so it is taken here; with one subset no
  // bits are.
  Shape const shape = shapeOf(mode->numSubsets(), bits.take(isParted ? 5 : 0));
  Weights const weights = takeWeights(bits, isParted ? 3 : 4, shape);
  for (int i = 0; i < 16; ++i) {
    // The two end points of a subset lie side by side: subset 1 has 2 and 3.
    auto const* const line = &ends[2 * shape.subsetOf(i)];
    for (int channel = 0; channel < 3; ++channel)
      pixels[i][channel] =
          levelOf(interpolated(line[0][channel], line[1][channel], weights[i]), isSigned);
  }
}

}  // namespace

void decodeBC6H(std::uint8_t const* block, BlockPixels& pixels) {
  decodeLight(block, false, pixels);
}

void decodeSignedBC6H(std::uint8_t const* block, BlockPixels& pixels) {
  decodeLight(block, true, pixels);
}

void decodeBC7(std::uint8_t const* block, BlockPixels& pixels) {
  // Without a mode bit the block gives transparent black. Going on would index bc7Modes with 8,
  // past its end.
  if (block[0] == 0) {
    pixels = {};
    return;
  }
  int const number = std::countr_zero(block[0]);
  BC7Mode const& mode = bc7Modes[number];
  BlockBits bits(block);
  // Drops the zeros and the one that ends them: a first byte of 0x40 means mode 6 and takes 7
  // bits.
  bits.take(number + 1);
  Shape const shape = shapeOf(mode.numSubsets, bits.take(mode.partitionBits));
  int const rotation = bits.take(mode.rotationBits);
  bool const exchangesWeights = bits.take(mode.selectorBits) != 0;
  EndPoints const ends = takeEndPoints(bits, mode);
  Weights colour = takeWeights(bits, mode.indexBits, shape);
  // Modes 4 and 5 store a second set of indexes behind the first; in the others alpha follows the
  // colour's weights.
  Weights alpha =
      mode.secondIndexBits > 0 ? takeWeights(bits, mode.secondIndexBits, shape) : colour;
  // Both sets must be taken before the exchange, as their widths belong to their places in the
  // block.
  if (exchangesWeights) std::swap(colour, alpha);

  for (int i = 0; i < 16; ++i) {
    auto const* const line = &ends[2 * shape.subsetOf(i)];
    for (int channel = 0; channel < 4; ++channel)
      pixels[i][channel] = static_cast<std::uint8_t>(interpolated(
          line[0][channel], line[1][channel], channel < 3 ? colour[i] : alpha[i]));
    // Rotation 1, 2 or 3 trades red, green or blue for alpha. It comes after interpolation because
    // the end points and weights are stored for the traded channels.
    if (rotation > 0) std::swap(pixels[i][rotation - 1], pixels[i][3]);
  }
}

}  // namespace DDS
