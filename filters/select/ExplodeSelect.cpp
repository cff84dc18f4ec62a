/*
 * Fills outward from a seed with a stack of columns still to be visited, instead of recursion.
 * select checks the seed and starts a Fill, whose scan takes one RowSeed after another and looks
 * for selectable pixels in the row it points to. selectRun selects each run found and pushes seeds
 * for the rows below and above. The fill ends because selected pixels are refused from then on, so
 * a run is selected before its neighbours are looked at.
 */
#include "filters/select/ExplodeSelect.h"

#include "filters/select/SeedStack.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

/// The work of one selection.
class Fill {
 public:
  Fill(PixelSelectorInterface& selector, BoundingBox region, Size cell, bool diagonally)
      : selector_(selector), region_(region), cell_(cell), diagonally_(diagonally) {}

  /// The seed is selectable and lies in the region.
  void spreadFrom(Offset seed) {
    selectRun(leftEnd(seed.x, seed.y), seed.x, seed.y, nullptr);
    while (!seeds_.isEmpty()) scan(seeds_.pop());
  }

 private:
  void scan(RowSeed seed) {
    int const y =
        seed.y + (seed.direction == RowSeed::Down) - (seed.direction == RowSeed::Up);
    // A Leftward seed marks the column where leftEnd paused, so the scan goes on one before it.
    int const first = seed.direction == RowSeed::Leftward ? seed.left - 1 : seed.left;
    // Only a run at the first column is followed to the left, beyond the seed. Any later one
    // begins after a pixel just refused.
    for (int x = first;; ++x) {
      if (selector_.isSelectable(x, y))
        x = selectRun(x == first ? leftEnd(x, y) : x, x, y, &seed);
      if (x >= seed.right) return;
    }
  }

  bool beginsCell(int x, int y) const {
    return cell_.width > 0 && cell_.height > 0 && x >= 0 && y >= 0 &&
           x % cell_.width == 0;
  }

  int leftEnd(int x, int y) {
    for (; x > region_.minimum.x; --x) {
      // With cells 16 wide, a run from column 20 pauses at 16, and its seed later goes on from 15.
      if (beginsCell(x, y)) {
        seeds_.push({x, x, y, RowSeed::Leftward});
        break;
      }
      if (!selector_.isSelectable(x - 1, y)) break;
    }
    return x;
  }

  /// The columns given are selectable. Goes on to the right, and answers the last.
  int selectRun(int left, int right, int y, RowSeed const* parent) {
    while (right < region_.maximum.x && selector_.isSelectable(right + 1, y)) ++right;
    selector_.setSelected(y, left, right - left + 1);

    auto const sow = [&](RowSeed::Direction direction) {
      // With diagonals a run of 5 to 9 sows 4 to 10, unless the region ends there.
      RowSeed const child{left - (diagonally_ && left > region_.minimum.x),
                          right + (diagonally_ && right < region_.maximum.x), y,
                          direction};
      if (parent)
        seeds_.pushRowSeed(*parent, child);
      else
        seeds_.push(child);
    };
    if (y < region_.maximum.y) sow(RowSeed::Down);
    if (y > region_.minimum.y) sow(RowSeed::Up);
    return right;
  }

  PixelSelectorInterface& selector_;
  BoundingBox region_;
  Size cell_;
  bool diagonally_;
  SeedStack seeds_;
};

}  // namespace

ExplodeSelect::ExplodeSelect(PixelSelectorInterface* selector, BoundingBox region)
    : selector_(selector), region_(region), cell_(region.maximum.x, region.maximum.y) {}

ExplodeSelect::~ExplodeSelect() = default;

void ExplodeSelect::setCellSize(Size size) { cell_ = size; }

bool ExplodeSelect::select(Offset seed, Type type) {
  bool const accepted = selector_->isSelectable(seed.x, seed.y);
  bool const inside = seed.x >= region_.minimum.x && seed.x <= region_.maximum.x &&
                      seed.y >= region_.minimum.y && seed.y <= region_.maximum.y;
  // The fill's limits presume a start inside the region, so an accepted seed outside is selected
  // alone.
  if (accepted && inside)
    Fill(*selector_, region_, cell_, type == EightConnected).spreadFrom(seed);
  else if (accepted)
    selector_->setSelected(seed.y, seed.x, 1);
  selector_->flush();
  return accepted;
}

}  // namespace OrviFilters
