/*
 * Works on 64 pixels at a time, with the leftmost in the top bit of a word. GrowBits inverts the
 * words when 0 is to grow, so that growing is an OR of shifted neighbours in both cases, and
 * inverts the result back. Erode and Dilate only choose the bit, and newFilter stacks them, each
 * stage reading the one before.
 */
#include "filters/neighborhood/ErodeDilate.h"

#include "core/blit/BitWords.h"
#include "core/model/BitonalModel.h"

namespace InternalFilters {

using namespace Orvi;

namespace {

using Word = std::uint64_t;

enum Neighbor {
  UpperLeft = 1,
  Above = 2,
  UpperRight = 4,
  Right = 8,
  LowerRight = 16,
  Below = 32,
  LowerLeft = 64,
  Left = 128
};

constexpr Word allIf(bool condition) { return condition ? ~Word(0) : 0; }

}  // namespace

GrowBits::GrowBits(RowProviderInterface* input, unsigned char mask, int growingBit)
    : mask_(mask), growingBit_(growingBit) {
  if (connectInput(input, BitonalModel())) startWindow(1, 1);
}

// The three rows are never null, since the constructor leaves startWindow at Outside::Repeated.
void GrowBits::filterRow(Window rows, std::uint8_t* out) {
  std::uint8_t const *const above = rows[0], *const current = rows[1],
                            *const below = rows[2];
  int const numWords = bytesPerRow() / 8;
  Word const flip = allIf(growingBit_ == 0);
  // A width of 70 gives a shift of 58, which keeps the top 6 bits; a multiple of 64 gives 0 and
  // keeps the whole word.
  Word const lastPixels = ~Word(0) << (-width() & 63);
  auto const pixelsOf = [=](int word) {
    return word == numWords - 1 ? lastPixels : ~Word(0);
  };

  // The growing bits of a word's three rows, as seen from one side.
  auto const gather = [=, mask = mask_](int word, Neighbor upper, bool middle,
                                        Neighbor lower) {
    auto const load = [=](std::uint8_t const* row) {
      return OneBit::loadWord(row + 8 * word) ^ flip;
    };
    // Without the cut to real pixels, inverted padding would count as growing bits and come in
    // from the right side.
    return ((load(above) & allIf(mask & upper)) | (load(current) & allIf(middle)) |
            (load(below) & allIf(mask & lower))) &
           pixelsOf(word);
  };
  bool const left = mask_ & Left, right = mask_ & Right;
  Word leftBefore = 0;
  Word rights = gather(0, UpperRight, right, LowerRight);
  for (int word = 0; word < numWords; ++word) {
    Word const lefts = gather(word, UpperLeft, left, LowerLeft);
    Word const rightAfter =
        word + 1 < numWords ? gather(word + 1, UpperRight, right, LowerRight) : 0;
    // The shifts by 63 bring in the neighbour from the next word. Where 1 grows with only Left in
    // the mask, 0100 becomes 0110.
    Word const grown = gather(word, Above, true, Below) | lefts >> 1 | leftBefore << 63 |
                       rights << 1 | rightAfter >> 63;
    OneBit::storeWord(out + 8 * word, (grown ^ flip) & pixelsOf(word));
    leftBefore = lefts;
    rights = rightAfter;
  }
}

Erode::Erode(RowProviderInterface* input, unsigned char mask)
    : GrowBits(input, mask, 0) {}

Dilate::Dilate(RowProviderInterface* input, unsigned char mask)
    : GrowBits(input, mask, 1) {}

RowProviderInterface* ErodeDilate::newFilter(RowProviderInterface* input, Filter filter,
                                             unsigned char mask, int iterations) {
  if (filter < Erosion || filter > Closing) return input;
  bool erodes = filter == Erosion || filter == Opening;
  // Opening with two iterations stacks Erode, Erode, Dilate, Dilate: the kind changes only after
  // all iterations of a step.
  for (int steps = filter >= Opening ? 2 : 1; steps > 0; --steps, erodes = !erodes)
    for (int i = 0; i < iterations; ++i) {
      if (erodes)
        input = new Erode(input, mask);
      else
        input = new Dilate(input, mask);
      if (!input->isValid()) return input;
    }
  return input;
}

}  // namespace InternalFilters
