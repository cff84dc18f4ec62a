/*
 * Checks the selection of connected pixels from a seed, and the selectors that copy, fill or cut
 * what was selected. ExplodeSelect asks a selector which pixels are selectable, reports runs
 * through setSelected and ends with flush. Mask answers from sets of coordinates and records the
 * calls, so that results can be compared with a plain breadth first search. OfValue instead
 * answers from the pixels of a real image and leaves the writing to the selector it derives from.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <map>
#include <set>

#include "core/image/Image.h"
#include "core/model/RgbGrayModel32i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "filters/select/ExplodeSelect.h"
#include "filters/select/PixelSelectors.h"
#include "tests/filters/Pictures.h"

namespace filtertest {
namespace {

using namespace OrviFilters;
using Pixels = std::multiset<std::pair<int, int>>;

// A selected pixel is no longer selectable, without which a selection could go round in circles.
// The sets are multisets, so a pixel reported twice shows up as a difference.
struct Mask : PixelSelectorInterface {
  bool isSelectable(int x, int y) override {
    return open.contains({x, y}) && !alreadySelected(x, y);
  }
  // The row comes first here, whereas the other methods take x first.
  void setSelected(int y, int x, int count) override {
    runs.emplace_back(x, count);
    for (int i = 0; i < count; ++i) selected.insert({x + i, y});
  }
  void flush() override { ++flushes; }
  bool alreadySelected(int x, int y) override { return selected.contains({x, y}); }

  Pixels open, selected;
  Spans runs;
  int flushes = 0;
};

Pixels breadthFirst(Pixels const& open, BoundingBox region, Offset seed,
                    bool diagonally) {
  Pixels reached;
  std::vector queue{seed};
  // Counts by index because the queue grows inside the loop, which may move its elements; the
  // coordinates are copied out for the same reason.
  for (std::size_t i = 0; i < queue.size(); ++i) {
    auto const [x, y] = queue[i];
    // Drops a position that clipping to the region would move, a closed pixel, or one that was
    // reached before. The last also disposes of the repeats pushed below, including the pixel
    // itself at offset (0, 0).
    if (region.clipToBounds(queue[i]) != queue[i] || !open.contains({x, y}) ||
        reached.contains({x, y}))
      continue;
    reached.insert({x, y});
    for (int const right : {-1, 0, 1})
      for (int const down : {-1, 0, 1})
        if (diagonally || right * down == 0) queue.emplace_back(x + right, y + down);
  }
  return reached;
}

TEST(Select, TakesEveryConnectedPixelOnce) {
  Dice dice;
  for (int round = 0; round < 3000; ++round) {
    Offset const corner(dice.between(-6, 3), dice.between(-6, 3));
    BoundingBox const region(
        corner, {corner.x + dice.between(0, 14), corner.y + dice.between(0, 9)});
    Mask mask;
    int const density = dice.between(4, 9);
    // Pixels are opened one step beyond the region on each side, so a selection that leaks over
    // the border is noticed.
    for (int y = corner.y - 1; y <= region.maximum.y + 1; ++y)
      for (int x = corner.x - 1; x <= region.maximum.x + 1; ++x)
        if (dice.between(0, 9) < density) mask.open.insert({x, y});
    Offset const seed(dice.between(corner.x, region.maximum.x),
                      dice.between(corner.y, region.maximum.y));
    auto const type = ExplodeSelect::Type(round % 2);
    ExplodeSelect select(&mask, region);
    // Every third round keeps the default cell size. The others also try 0 and -1, which must not
    // change what is selected.
    if (round % 3) select.setCellSize({dice.between(-1, 6), dice.between(-1, 6)});
    // The seed is always inside the region, so success depends only on its being open. The flush
    // is expected even if it is not.
    ASSERT_EQ(select.select(seed, type), mask.open.contains({seed.x, seed.y}));
    ASSERT_EQ(mask.selected, breadthFirst(mask.open, region, seed, type)) << round;
    ASSERT_EQ(mask.flushes, 1);
  }
}

TEST(Select, RunsComeCellByCellFromTheRight) {
  Mask mask;
  for (int x = 0; x < 22; ++x) mask.open.insert({x, 0});
  // The region ends at column 19 although 22 pixels are open. The seed at 20 lies outside and
  // yields only itself. From 17 the cell of 16 to 23 is cut to four pixels, followed by the full
  // cells at 8 and 0.
  ExplodeSelect select(&mask, {{0, 0}, {19, 0}});
  select.setCellSize({8, 8});
  select.select({20, 0}, ExplodeSelect::FourConnected);
  select.select({17, 0}, ExplodeSelect::FourConnected);
  EXPECT_EQ(mask.runs, (Spans{{20, 1}, {16, 4}, {8, 8}, {0, 8}}));
}

/// Selects the pixels that had one value.
template <typename Base>
struct OfValue : Base {
  template <typename... Arguments>
  OfValue(ImagePixel newValue, ImageContext* source, Arguments... arguments)
      : Base(source, arguments...), value(newValue), pixels(source) {}

  // Copying leaves the source value in place, so there only alreadySelected prevents a pixel from
  // being taken again. It needs this-> because the base depends on the template parameter.
  bool isSelectable(int x, int y) override {
    return pixels->getPixel(x, y) == value && !this->alreadySelected(x, y);
  }
  // The region is the whole of a Row, 20 by 1.
  void selectFrom(int x) {
    ExplodeSelect(this, {{0, 0}, {19, 0}}).select({x, 0}, ExplodeSelect::FourConnected);
  }

  ImagePixel value;
  ImageContext* pixels;
};

struct Row {
  explicit Row(DataModel const& model)
      : image({20, 1}, &model, model.pixelType(), model.defaultTileSize()),
        pixels(image.createContext(ImageContext::ReadWrite, 1)) {}

  std::string text() {
    std::string text;
    for (int x = 0; x < 20; ++x) text += pixels->getPixel(x, 0).value[0] ? '#' : '.';
    return text;
  }

  // Declared before the context that is created from it, so it is built first and destroyed last.
  Image image;
  std::unique_ptr<ImageContext> pixels;
};

TEST(Select, CopiesCutsAndFillsPixelsOfAnySize) {
  auto const check = [](DataModel const& model) {
    ImagePixel const none(model.pixelType()), one = pixelOf(model.pixelType(), true);
    Row source(model), target(model);
    // Makes runs at 0 to 1, 3 to 4 and 6 to 17; the gaps keep each selection within its own run.
    for (int const start : {0, 3, 6})
      source.pixels->setRow(0, start, start < 6 ? 2 : 12, one);
    OfValue<CopyPixelSelectorBase>(one, source.pixels.get(), target.pixels.get(), none)
        .selectFrom(0);
    OfValue<FillPixelSelectorBase>(one, source.pixels.get(), none).selectFrom(3);
    OfValue<CutPixelSelectorBase>(one, source.pixels.get(), none, target.pixels.get())
        .selectFrom(9);
    // The first run was only copied and stays, the second was filled with zero, and the third was
    // moved to the target.
    EXPECT_EQ(source.text(), "##..................") << model.pixelType();
    EXPECT_EQ(target.text(), "##....############..") << model.pixelType();
  };
  // Pixel sizes range from a single bit to several floats.
  check(BitonalModel());
  check(RgbGrayModel());
  check(RgbModel5b());
  check(RgbGrayModel32i());
  check(RgbModel32f());
}

}  // namespace
}  // namespace filtertest
