/*
 * Runs random operations on up to eight images and holds each of them against a plain model of its
 * pixels. Every operation changes the image and its model alike, and after a step all pairs are
 * compared, so a change that leaks into a copy is found at once. At the end all images go, and the
 * page file must then be entirely free. The seed is the test's parameter, so a failing run can be
 * repeated.
 */
#include <gtest/gtest.h>

#include <deque>
#include <memory>
#include <random>
#include <vector>

#include "core/file/FileReadDescriptor.h"
#include "core/image/ImageContext.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "tests/core/image/PlainImage.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using namespace testsupport;

namespace {

// This is both the size of the page file and of the block that must fit into it at the end, so the
// two have to stay equal.
constexpr long long volumeBytes = 8 << 20;

// The plain picture says what the image must show. Whatever changes one has to change the other.
struct Pair {
  std::unique_ptr<Image> image;
  PlainImage plain;
};

/// A page file too small for a leak, and tile memory for few tiles at once.
class ImageSequence : public SessionTest, public testing::WithParamInterface<int> {
 protected:
  ImageSequence() : SessionTest(volumeBytes, 192), random_(GetParam()) {}

  // Both ends are included: upTo(1) tosses a coin, and 1 + upTo(300) gives 1 to 301.
  int upTo(int most) { return std::uniform_int_distribution(0, most)(random_); }

  void create() {
    auto const bits = DataModelAttributes::BitsPerPixel(upTo(5));
    PlainImage plain({1 + upTo(300), 1 + upTo(300)}, bits);
    DataModel const model = plain.model();
    auto tileSize = DataModel::Tile64;
    // Not every pixel size allows tiles of 64, so the next larger size is tried until one suits.
    while (!model.isCompatibleTileSize(tileSize))
      tileSize = DataModel::TileSize(tileSize + 1);
    if (upTo(1)) {
      plain.fillRandomly(random_);
      images_.push_back({std::make_unique<Image>(plain.provider(), tileSize), plain});
    } else {
      // An image without a source starts blank, which matches a plain picture that was not filled.
      images_.push_back({std::make_unique<Image>(plain.size, &model,
                                                 ImagePixel(model.pixelType()), tileSize),
                         plain});
    }
  }
  /// Its tiles stay in the file until they are written or the file is closed.
  void open() {
    bool const tiled = upTo(1);
    // One bit per pixel keeps the large picture small: 1030 rows of about 129 bytes are some 130
    // KB.
    auto const bits = tiled ? DataModelAttributes::BitsPerPixel(3 + upTo(2))
                            : DataModelAttributes::Bits1;
    // Below a million pixels no image is read on demand.
    PlainImage plain(tiled ? Size(1 + upTo(300), 1 + upTo(300)) : Size(1030, 1030), bits);
    plain.fillRandomly(random_);
    StoredFrame frame = plain.frame();
    frame.readsRegions = !tiled;
    frame.tileEdge = tiled ? 64 : 0;
    files_.emplace_back(std::vector{frame});
    FileReadDescriptor file(specifier("a file"), &files_.back());
    images_.push_back({std::make_unique<Image>(
                           file, tiled ? DataModel::Tile64 : DataModel::TileAutomatic),
                       plain});
  }
  void paste(Pair& pair) {
    PlainImage piece({1 + upTo(200), 1 + upTo(200)}, pair.plain.bitsPerPixel);
    piece.fillRandomly(random_);
    // The corner lies between -40 and the full width or height. Pieces thus stick out on any side,
    // and may miss the image altogether.
    Offset const at(upTo(pair.plain.size.width + 40) - 40,
                    upTo(pair.plain.size.height + 40) - 40);
    pair.image->paste(piece.provider(), at, false);
    pair.plain.paste(piece, at);
  }
  /// Some rows through a context, which goes with its changes still in it.
  void edit(Pair& pair) {
    Size const size = pair.plain.size;
    std::unique_ptr<ImageContext> const context(
        pair.image->createContext(ImageContext::ReadWrite, 1 + upTo(3)));
    for (int i = 0; i < 5; ++i) {
      PlainImage row({1 + upTo(size.width - 1), 1}, pair.plain.bitsPerPixel);
      row.fillRandomly(random_);
      // Contexts get rows that lie within the image, unlike pastes: x is at most the width less
      // the row's own.
      int const x = upTo(size.width - row.size.width), y = upTo(size.height - 1);
      context->putRow(y, x, row.size.width, row.rows.data());
      pair.plain.paste(row, {x, y});
    }
  }
  void clear(Pair& pair) {
    Internal::getRep(pair.image.get())->clear();
    std::fill(pair.plain.rows.begin(), pair.plain.rows.end(), std::uint8_t(0));
  }

  std::mt19937 random_;
  // Images keep pointers to these codecs. A deque does not move its elements when it grows at the
  // end, and being declared before the images it is destroyed after them.
  std::deque<MemoryCodec> files_;
  std::vector<Pair> images_;
};

TEST_P(ImageSequence, KeepsEveryPixelAndLeavesNothing) {
  for (int step = 0; step < 150; ++step) {
    if (images_.empty()) create();
    std::size_t const chosen = upTo(static_cast<int>(images_.size()) - 1);
    // The steps below can add or erase elements and so invalidate this reference. It is not used
    // after the switch.
    Pair& pair = images_[chosen];
    switch (upTo(10)) {
      case 0:
        create();
        break;
      case 1:
        open();
        break;
      case 2:
      case 3:
        // The new pair is complete before the vector grows, so reading from the old element is
        // still valid here.
        images_.push_back({std::make_unique<Image>(*pair.image), pair.plain});
        break;
      case 4:
        clear(pair);
        break;
      case 5:
      case 6:
        paste(pair);
        break;
      case 7:
        edit(pair);
        break;
      case 8:
        session_.closeImageFile(*pair.image);
        break;
      default:
        images_.erase(images_.begin() + static_cast<std::ptrdiff_t>(chosen));
        // Nine and ten both erase, which together with the limit of eight keeps the number of
        // images down. Nothing was written, so the comparison is left for the next step.
        continue;
    }
    if (images_.size() > 8) images_.erase(images_.begin());
    for (Pair const& each : images_)
      ASSERT_TRUE(readBack(*each.image) == each.plain) << "after step " << step;
  }
  images_.clear();
  for (MemoryCodec const& file : files_) EXPECT_EQ(file.openFiles, 0);

  // Only an empty page file has room for a row of its own size.
  PagingSystemInterface& pager = *session_.defaultPagingSystem();
  long long const group = pager.newGroup(1, 1, volumeBytes);
  long long const block = pager.newBlock(group, 0, 0);
  std::vector<std::uint8_t> all(volumeBytes);
  // Group numbers are used again, so getting 0 means that no image has left a group behind.
  EXPECT_EQ(group, 0);
  // The single block is as large as the whole file. One block still in use anywhere would leave no
  // room for it.
  EXPECT_EQ(thrownBy([&] { pager.storeBlock(group, block, all.data()); }), nullptr);
}

INSTANTIATE_TEST_SUITE_P(Seeds, ImageSequence, testing::Range(1, 9));

}  // namespace
