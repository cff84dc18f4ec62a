/*
 * Checks that images survive a page file without room: an operation that cannot store its tiles
 * throws, and pixels are intact and writable once there is room again. In the first tests a
 * FullDisk object lives for an inner block, where the failures are expected, and the pixels are
 * compared after it. The later fixtures give the page file a small fixed size instead, some with a
 * client that is asked for another volume. The expected pixels come from PlainImage objects held
 * in plain memory.
 */
#include <gtest/gtest.h>

#include <memory>
#include <random>

#include "core/file/FileReadDescriptor.h"
#include "core/image/ImageContext.h"
#include "core/paging/AddPagingVolumeInterface.h"
#include "tests/core/image/PlainImage.h"
#include "tests/support/FullDisk.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using namespace testsupport;

namespace {

/// Has a large file, which images load as it is needed.
struct OnDemand {
  OnDemand() {
    std::mt19937 random(1);
    pixels.fillRandomly(random);
    // The frame is taken after the fill, so that the codec serves the same pixels that the tests
    // compare with.
    StoredFrame frame = pixels.frame();
    frame.readsRegions = true;
    codec.frames = {frame};
  }

  // 1030 x 1030 is 1,060,900 pixels, just above the million from which images are read on demand.
  PlainImage pixels{{1030, 1030}, DataModelAttributes::Bits32};
  MemoryCodec codec;
};

class OnAFullDisk : public SessionTest {
 protected:
  // Both pictures have the same size, but one generator runs on through both fills, so their
  // pixels differ and a paste of one over the other shows.
  OnAFullDisk() : old_({600, 600}, DataModelAttributes::Bits32), fresh_(old_) {
    std::mt19937 random(1);
    old_.fillRandomly(random);
    fresh_.fillRandomly(random);
  }

  PlainImage old_, fresh_;
};

TEST_F(OnAFullDisk, ConstructionThrowsAndTheNextOneWorks) {
  {
    FullDisk const full;
    EXPECT_NE(thrownBy([&] { Image(old_.provider(), DataModel::Tile64); }), nullptr);
  }
  // The constructor took over the row provider, so it has to release it even when it throws.
  EXPECT_EQ(MemoryRows::alive(), 0);
  EXPECT_TRUE(readBack(Image(old_.provider(), DataModel::Tile64)) == old_);
}

TEST_F(OnAFullDisk, LargeFilesCanBeSeen) {
  OnDemand const stored;
  FileReadDescriptor file(specifier("a file"), &stored.codec);
  Image image(file, DataModel::Tile64);
  {
    FullDisk const full;
    EXPECT_TRUE(readBack(image) == stored.pixels);
    // Tiles that are still in the file have to move to the page file before it can be closed.
    // Without room this throws, and the file must stay usable for the second attempt below.
    EXPECT_NE(thrownBy([&] { session_.closeImageFile(image); }), nullptr);
  }
  session_.closeImageFile(image);
  EXPECT_TRUE(readBack(image) == stored.pixels);
}

// A copy shares its tiles with the original until one of them is written. The failed paste may
// leave the copy half done, but the second one covers all 600 x 600 pixels, so the copy is
// comparable again.
TEST_F(OnAFullDisk, APasteIntoACopyThrowsAndSparesTheOriginal) {
  Image const image(old_.provider(), DataModel::Tile64);
  Image copy(image);
  {
    FullDisk const full;
    EXPECT_NE(thrownBy([&] { copy.paste(fresh_.provider(), {}, false); }), nullptr);
  }
  EXPECT_TRUE(readBack(image) == old_);
  copy.paste(fresh_.provider(), {}, false);
  EXPECT_TRUE(readBack(copy) == fresh_);
}

TEST_F(OnAFullDisk, EditsWaitInTheContext) {
  DataModel const model = old_.model();
  Image image(old_.size, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
  // What fills the disk.
  Image const other(old_.provider(), DataModel::Tile64);
  std::unique_ptr<ImageContext> const context(
      image.createContext(ImageContext::ReadWrite, 4));
  int const y = 500;
  PlainImage const row = fresh_.region({64, 1}, {0, y});
  {
    FullDisk const full;
    context->putRow(y, 0, 64, const_cast<std::uint8_t*>(row.rows.data()));
    EXPECT_NE(thrownBy([&] { context->flush(); }), nullptr);
    // Reading has to bring in what the context holds, so it meets the same lack of room as the
    // flush. It throws rather than show pixels without the edit.
    EXPECT_NE(thrownBy([&] { readBack(image); }), nullptr);
  }
  // The context is still alive and was not flushed again: this read alone fetches the row that
  // waited in it.
  EXPECT_TRUE(readBack(image, {64, 1}, {0, y}) == row);
}

TEST_F(OnAFullDisk, EditsOutliveAFailedPutTileAndTheirContext) {
  DataModel const model = old_.model();
  Image image(old_.size, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
  Image const other(old_.provider(), DataModel::Tile64);
  std::unique_ptr<ImageContext> context(image.createContext(ImageContext::ReadWrite, 4));
  unsigned char* tile;
  context->getTile(1, 0, tile);
  // Tile row 1 begins at y = 64, so this byte belongs to the pixel at (0, 64), which is read back
  // at the end.
  tile[0] = 7;
  {
    FullDisk const full;
    EXPECT_NE(thrownBy([&] { context->putTile(); }), nullptr);
  }
  // There is no second getTile, so the failed call must have kept the tile and its change for
  // another attempt.
  EXPECT_TRUE(context->putTile());
  {
    FullDisk const full;
    context->put8(0, 500, 9);
    // The context goes while its change at y = 500 has no room. The image has to keep that change
    // itself, and until it is stored neither reading nor copying may succeed.
    context.reset();
    EXPECT_NE(thrownBy([&] { readBack(image); }), nullptr);
    EXPECT_NE(thrownBy([&] { Image const copy(image); }), nullptr);
  }
  EXPECT_EQ(readBack(image, {1, 1}, {0, 64}).rows[0], 7);
  EXPECT_EQ(readBack(image, {1, 1}, {0, 500}).rows[0], 9);
}

// The page file holds 4 MiB, which is exactly 4096 x 256 pixels of 4 bytes. An image of that size
// fits once, with nothing to spare for blocks that were not given back.
class InAVolumeOfItsOwnSize : public SessionTest {
 protected:
  // With little memory, so that tiles are written a few lines at a time.
  InAVolumeOfItsOwnSize() : SessionTest(4 << 20, 128) {}
};

TEST_F(InAVolumeOfItsOwnSize, AnImageIsClearedAndFilledAgain) {
  PlainImage plain({4096, 256}, DataModelAttributes::Bits32);
  std::mt19937 random(1);
  plain.fillRandomly(random);
  Image image(plain.provider(), DataModel::Tile256);
  for (int round = 0; round < 3; ++round) {
    Internal::getRep(&image)->clear();
    // The 100 rows take part of the file first. The full paste then fits only if it uses their
    // space again, and three rounds would show space lost in any of them.
    image.paste(plain.region({4096, 100}, {}).provider(), {}, false);
    image.paste(plain.provider(), {}, false);
  }
  EXPECT_TRUE(readBack(image) == plain);
}

TEST_F(InAVolumeOfItsOwnSize, AnImageIsFilledAfterAPasteThatFailed) {
  PlainImage const plain({4096, 256}, DataModelAttributes::Bits32);
  DataModel const model = plain.model();
  Image image(plain.size, &model, ImagePixel(model.pixelType()), DataModel::Tile256);
  EXPECT_NE(
      thrownBy([&] {
        // The provider covers half the width and breaks off at row 200 of 256, when tiles may have
        // been stored already. Their space must serve the full paste that follows.
        image.paste(&(new MemoryRows({2048, 256}, model))->failingAt(200), {}, false);
      }),
      nullptr);
  EXPECT_EQ(thrownBy([&] { image.paste(plain.provider(), {}, false); }), nullptr);
}

/// A client who has no other disk.
struct GivesNothing : AddPagingVolumeInterface {
  explicit GivesNothing(FileSpecifier answer) : answer_(std::move(answer)) {}
  bool addVolume(int, FileSpecifier& file, long long&) override {
    ++asked;
    // Exceptions are thrown as pointers, so whoever catches this one has to delete it. The call is
    // counted before, so a throwing client also reports one request.
    if (fails) throw new ORVIException;
    file = answer_;
    return !answer_.string().isZero();
  }

  bool fails = false;
  int asked = 0;

 private:
  FileSpecifier const answer_;
};

class InASmallVolume : public SessionTest {
 protected:
  // 1 MiB is less than either picture used here: 600 x 600 pixels of 4 bytes take 1,440,000 bytes,
  // and the file's 1030 x 1030 take over 4 million.
  InASmallVolume() : SessionTest(1 << 20) {}
};

TEST_F(InASmallVolume, LargeFilesCanBeSeenWhateverTheClientAnswers) {
  OnDemand const stored;
  FileReadDescriptor file(specifier("a file"), &stored.codec);
  // The three answers are a refusal, a file in a folder that was never made, and an exception.
  GivesNothing clients[] = {GivesNothing(FileSpecifier()),
                            GivesNothing(specifier(folder_ / "no/folder")),
                            GivesNothing(FileSpecifier())};
  clients[2].fails = true;
  for (GivesNothing& client : clients) {
    session_.setAddPagingVolumeInterface(&client);
    Image const image(file, DataModel::Tile64);
    EXPECT_TRUE(readBack(image) == stored.pixels);
    EXPECT_TRUE(readBack(image) == stored.pixels);
    // Two full reads lead to one request: after a useless answer the image goes on reading from
    // its file and does not ask again.
    EXPECT_EQ(client.asked, 1);
  }
  session_.setAddPagingVolumeInterface(nullptr);
}

/// A client that draws its window again while it is asked for another disk.
class AskedWhileDrawing : public AddPagingVolumeInterface {
 public:
  AskedWhileDrawing(Image& image, FileSpecifier file)
      : image_(image), file_(std::move(file)) {}

  bool addVolume(int, FileSpecifier& file, long long& volumeBytes) override {
    ++asked;
    // What contexts have changed finds no room yet.
    thrownBy([this] { readBack(image_); });
    thrownBy([this] { Image const copy(image_); });
    file = file_;
    volumeBytes = 4 << 20;
    // This is evaluated after the nested reads. Had they caused a request of their own, asked
    // would be 2 by now and the volume would be refused.
    return asked == 1;
  }

  int asked = 0;

 private:
  Image& image_;
  FileSpecifier const file_;
};

class OnAFullVolume : public InASmallVolume, public testing::WithParamInterface<bool> {};

// With true the pixels come by a paste, with false row by row through a context, as these reach
// the full page file on different ways.
TEST_P(OnAFullVolume, TheClientIsAskedWithNoLockHeld) {
  PlainImage plain({600, 600}, DataModelAttributes::Bits32);
  std::mt19937 random(1);
  plain.fillRandomly(random);
  DataModel const model = plain.model();
  Image image(plain.size, &model, ImagePixel(model.pixelType()), DataModel::Tile64);
  AskedWhileDrawing more(image, specifier(folder_ / "more.tmp"));
  session_.setAddPagingVolumeInterface(&more);
  if (GetParam()) {
    image.paste(plain.provider(), {}, false);
  } else {
    std::unique_ptr<ImageContext> const context(
        image.createContext(ImageContext::ReadWrite, 20));
    for (int y = 0; y < 600; ++y)
      context->putRow(y, 0, 600,
                      &plain.rows[static_cast<std::size_t>(y) * plain.bytesPerRow]);
    context->flush();
  }
  EXPECT_EQ(more.asked, 1);
  EXPECT_TRUE(readBack(image) == plain);
  // The client is a local object and the session outlives it, so the session must let go of it
  // first.
  session_.setAddPagingVolumeInterface(nullptr);
}

INSTANTIATE_TEST_SUITE_P(PastesAndContexts, OnAFullVolume, testing::Bool());

}  // namespace
