/*
 * Combines a source colour with the one already in the destination by a QuickDraw transfer mode.
 * The constructor strips the dither bit, and transfer then picks one of two helpers: one computes
 * each of the three channels by itself, the other replaces the whole colour or leaves it. The
 * operand colour serves as weight or limit, depending on the mode.
 */
#include "formats/PICT/Transfer.h"

#include <algorithm>

namespace Pict {

namespace {

enum Mode {
  Copy = 0,
  Or = 1,
  Xor = 2,
  Clear = 3,
  NotCopy = 4,
  NotOr = 5,
  NotXor = 6,
  NotClear = 7,
  Blend = 32,
  AddPinned = 33,
  AddWrapped = 34,
  SubtractPinned = 35,
  Transparent = 36,
  Larger = 37,
  SubtractWrapped = 38,
  Smaller = 39,
};

constexpr int ditherFlag = 0x40;

}  // namespace

Transfer::Transfer(int mode, RGBColour const& opColour)
    : mode_(mode & ~ditherFlag), opColour_(opColour) {}

bool Transfer::isPlainCopy() const { return mode_ == Copy; }

void Transfer::transfer(RGBColour const& source, RGBColour& destination) const {
  using Level = std::int64_t;
  // Levels are widened to signed 64 bits, so sums, differences and products stay exact until the
  // cast keeps the low 16 bits: 65535 + 2 becomes 1.
  auto const combine = [&](auto level) {
    for (int i = 0; i < 3; ++i)
      destination[i] = static_cast<std::uint16_t>(
          level(Level{source[i]}, Level{destination[i]}, Level{opColour_[i]}));
  };
  auto const paint = [&](bool isPainted, RGBColour const& colour) {
    if (isPainted) destination = colour;
  };
  switch (mode_) {
    case Or:
      return paint(source == black, black);
    case Xor:
      // A source level of 0 inverts the one below, and 65535 leaves it as it is.
      return combine([](Level s, Level d, Level) { return d ^ ~s; });
    case Clear:
      return paint(source == black, white);
    case NotCopy:
      paint(source == white, black);
      return paint(source == black, white);
    case NotOr:
      return paint(source == white, black);
    case NotXor:
      return combine([](Level s, Level d, Level) { return d ^ s; });
    case NotClear:
      return paint(source == white, white);
    case Blend:
      return combine([](Level s, Level d, Level weight) {
        // Each product is rounded down by itself, so 65535 on 65535 at weight 32768 gives 32767 +
        // 32767 = 65534.
        return s * weight / 65536 + d * (65536 - weight) / 65536;
      });
    case AddPinned:
      return combine([](Level s, Level d, Level pin) { return std::min(d + s, pin); });
    case AddWrapped:
      return combine([](Level s, Level d, Level) { return d + s; });
    case SubtractPinned:
      return combine([](Level s, Level d, Level pin) { return std::max(d - s, pin); });
    case Transparent:
      return paint(source != white, source);
    case Larger:
      return combine([](Level s, Level d, Level) { return std::max(d, s); });
    case SubtractWrapped:
      return combine([](Level s, Level d, Level) { return d - s; });
    case Smaller:
      return combine([](Level s, Level d, Level) { return std::min(d, s); });
    default:
      // Copy has no case and would end here too, reduced to black or white; isPlainCopy tells it
      // apart beforehand.
      destination = source == black ? black : white;
  }
}

}  // namespace Pict
