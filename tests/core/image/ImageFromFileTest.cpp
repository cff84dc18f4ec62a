/*
 * Checks that an image opened from a file shows the stored pixels and reads no more of the file
 * than it must. The fixture holds one picture, codec() wraps it with a chosen way of access, and
 * open() makes an image that goes on reading through that codec. The codec counts rows, tiles and
 * open files, which the tests compare with numbers worked out from the tile grid. Further tests
 * change, damage or close the file while images and their copies still depend on it.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>
#include <memory>
#include <random>
#include <utility>

#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/image/ImageContext.h"
#include "core/transform/ResampleFilter.h"
#include "tests/core/image/PlainImage.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace Orvi;
using namespace testsupport;

namespace {

/// How a codec can read its frames.
enum Access { RowsOnly, SubRegions, SubSamples, Tiles };

/// An image that is large enough to be read on demand, with tile memory for a part of a
/// strip.
class ImageFromFile : public SessionTest {
 protected:
  // 1100 x 1000 pixels are more than a million, so loading on demand applies. With tiles of 64 the
  // picture has 18 columns and 16 rows of them, and the last ones in both directions are only
  // partly filled.
  ImageFromFile()
      : SessionTest(0, 512), stored_({1100, 1000}, DataModelAttributes::Bits32) {
    std::mt19937 random(1);
    stored_.fillRandomly(random);
  }

  // At most one ability is set, so a test knows which path it takes. RowsOnly sets none, and such
  // a frame is read row after row.
  MemoryCodec codec(Access access) const {
    StoredFrame frame = stored_.frame();
    frame.readsRegions = access == SubRegions;
    frame.subSamples = access == SubSamples;
    frame.tileEdge = access == Tiles ? 64 : 0;
    return MemoryCodec({frame});
  }
  // The image keeps reading from the codec after this returns, so the codec must outlive it. The
  // tests declare the codec first for this reason.
  std::unique_ptr<Image> open(MemoryCodec const& codec) const {
    FileReadDescriptor file(specifier("a file"), &codec);
    return std::make_unique<Image>(file, DataModel::Tile64);
  }

  PlainImage stored_;
};

TEST_F(ImageFromFile, IsReadOnDemandAndOnce) {
  MemoryCodec const codec = this->codec(SubRegions);
  auto const image = open(codec);
  EXPECT_EQ(codec.rowsRead, 0);
  Size const part(100, 50);
  EXPECT_TRUE(readBack(*image, part, {700, 300}) == stored_.region(part, {700, 300}));
  // Rows 300 to 349 touch the tile rows 256 to 319 and 320 to 383. Each is loaded in full height,
  // which makes 128 rows for 50 wanted.
  EXPECT_EQ(codec.rowsRead, 2 * 64);
  EXPECT_TRUE(readBack(*image, part, {700, 300}) == stored_.region(part, {700, 300}));
  // The count stands still, as the second read finds its tiles already loaded.
  EXPECT_EQ(codec.rowsRead, 2 * 64);
  EXPECT_TRUE(readBack(*image) == stored_);
}

TEST_F(ImageFromFile, IsReadByItsOwnTiles) {
  MemoryCodec const codec = this->codec(Tiles);
  auto const image = open(codec);
  EXPECT_EQ(codec.rowsRead, 0);
  Size const part(100, 50);
  EXPECT_TRUE(readBack(*image, part, {700, 270}) == stored_.region(part, {700, 270}));
  // Columns 700 to 799 touch the tile columns 10, 11 and 12, and rows 270 to 319 lie in one tile
  // row, hence three tiles.
  EXPECT_EQ(codec.tilesRead, 3);
  EXPECT_TRUE(readBack(*image) == stored_);
}

TEST_F(ImageFromFile, IsMadeOfTilesOfOtherSizesThatAreReadOnce) {
  for (int const edge : {32, 256}) {
    SCOPED_TRACE(edge);
    MemoryCodec codec = this->codec(SubRegions);
    // The file's tiles now differ from the image's tiles of 64: four of 32 make up one of them,
    // while one of 256 holds sixteen.
    codec.frames[0].tileEdge = edge;
    auto const image = open(codec);
    EXPECT_EQ(codec.rowsRead + codec.tilesRead, 0);
    // What was drawn before stays, though its neighbours are loaded.
    PlainImage piece({64, 64}, stored_.bitsPerPixel), changed = stored_;
    std::mt19937 random(3);
    piece.fillRandomly(random);
    // (128, 192) is a corner of the tile grid, so the piece replaces exactly one tile, before
    // anything was read. Loading the tiles around it must not put the stored pixels back.
    image->paste(piece.provider(), {128, 192}, false);
    changed.paste(piece, {128, 192});
    for (int round = 0; round < 2; ++round) EXPECT_TRUE(readBack(*image) == changed);
    if (edge == 256)
      EXPECT_EQ(codec.rowsRead, stored_.size.height);
    else
      EXPECT_EQ(codec.tilesRead, 35 * 32 - 4);
  }
}

TEST_F(ImageFromFile, IsOpenedAnewWhenItsFileWasWrittenOver) {
  std::filesystem::path const path = folder_ / "a file";
  // The file is empty, as its pixels come from the codec. It has to exist so that its time can be
  // changed.
  writeFile(path, "");
  PlainImage other(stored_.size, stored_.bitsPerPixel);
  std::mt19937 random(4);
  other.fillRandomly(random);
  Size const part(300, 10);
  int hours = 0;
  // As it is read in rows, by tiles that fit in, by its own, and out of larger ones.
  for (int const edge : {0, 32, 64, 256})
    for (bool const isRead : {false, true})
      for (PlainImage const* now : {&stored_, &other}) {
        SCOPED_TRACE(testing::Message() << edge << isRead << (now == &other));
        MemoryCodec codec = this->codec(SubRegions);
        codec.frames[0].tileEdge = edge;
        FileReadDescriptor file(specifier(path), &codec);
        Image const image(file, DataModel::Tile64);
        // This reads rows 500 to 509, while the later reads want rows 0 to 9. They fall into other
        // tiles, so the file is needed again after it was written over.
        if (isRead) readBack(image, part, {500, 500});
        auto const writeOver = [&](PlainImage const& picture) {
          codec.frames[0].pixels = picture.rows;
          // Every call sets a later hour, so the change shows however fast the loop runs.
          std::filesystem::last_write_time(
              path, std::filesystem::file_time_type(std::chrono::hours(++hours)));
        };
        writeOver(*now);
        auto const read = [&] { return readBack(image, part, {}); };
        // A complete image no longer depends on the file and keeps showing the old pixels.
        if (isRead && edge == 256)  // then all of it was
          EXPECT_TRUE(read() == stored_.region(part, {}));
        else if (isRead && now == &other) {
          for (int time = 0; time < 3; ++time)
            EXPECT_EQ(typeThrownBy<FileDescriptorException>(read),
                      FileDescriptorException::FrameNotOpened);
          writeOver(stored_);
          EXPECT_TRUE(read() == stored_.region(part, {}));
        } else
          EXPECT_TRUE(read() == now->region(part, {}));
      }
}

TEST_F(ImageFromFile, LeavesTheLastFilesToTheHost) {
  MemoryCodec const codec = this->codec(SubRegions);
  rlimit before;
  getrlimit(RLIMIT_NOFILE, &before);
  // The limit, and how many of these are open.
  for (auto const& [most, open] : {std::pair{25, 0}, {400, 210}}) {
    rlimit const few{rlim_t(most), before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    std::vector<int> others;
    // The loop goes by descriptor numbers. The system hands out the lowest free one, so reaching
    // 210 means that all below are taken. With 0 it opens none.
    for (int file = 0; file >= 0 && file < open;)
      others.push_back(file = ::open("/dev/null", O_RDONLY));
    // The names in the loop's binding hide the method and the system call, hence this-> here and
    // :: above.
    auto const image = this->open(codec);
    Image const copy(*image);
    for (int const file : others) close(file);
    // The limit holds for the whole process, so it is restored before the checks, which may need
    // files themselves.
    setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_EQ(codec.openFiles, 0) << most;
    EXPECT_TRUE(readBack(copy) == stored_);
  }
}

TEST_F(ImageFromFile, IsReducedFromTheRowsThatCount) {
  MemoryCodec const any = codec(SubRegions);
  MemoryCodec const inTurn = codec(RowsOnly);
  for (double const factor : {0.1, 0.7}) {
    auto const reduced = [&](MemoryCodec const& codec) {
      FileReadDescriptor file(specifier("a file"), &codec);
      return collectRows(std::unique_ptr<RowProviderInterface>(
          file.scaledRead(factor, Resample::NearestNeighbor)));
    };
    // The counter runs on between reads, so it is set back for each factor.
    any.rowsRead = 0;
    EXPECT_TRUE(reduced(any) == reduced(inTurn)) << factor;
    // Reducing 1000 rows to 100 or 700 by nearest neighbour needs one source row for each result
    // row. The codec that is read in turn supplies the expected pixels.
    EXPECT_EQ(any.rowsRead, 1000 * factor);
  }
}

TEST_F(ImageFromFile, IsReadAsTheSessionWantsIt) {
  using Settings = ORVISettingsInterface;
  MemoryCodec const regions = codec(SubRegions);
  Size const part(60, 64);
  auto const rowsReadBy = [&](int times) {
    // The counter is reset before the image is opened, so rows that are read while opening count
    // too.
    regions.rowsRead = 0;
    auto const image = open(regions);
    for (int i = 0; i < times; ++i)
      EXPECT_TRUE(readBack(*image, part, {}) == stored_.region(part, {}));
    return regions.rowsRead.load();
  };
  // The part is 64 rows high and lies within the first tile row. It is read once and kept, whereas
  // without a page file the second look reads it again, giving 128.
  EXPECT_EQ(rowsReadBy(2), 64);
  session_.setDelayLoadBehavior(Settings::DelayLoadWithoutPageFile);
  EXPECT_EQ(rowsReadBy(2), 2 * 64);
  session_.setDelayLoadBehavior(Settings::NeverDelayLoad);
  // All 1000 rows are loaded at once when delaying is switched off, however little is looked at.
  EXPECT_EQ(rowsReadBy(2), stored_.size.height);

  MemoryCodec const tiled = codec(Tiles);
  session_.disableDirectLoad(true);
  EXPECT_TRUE(readBack(*open(tiled)) == stored_);
  // The codec offers tiles, but with direct loading disabled the pixels have to come as rows. The
  // settings add up in the session, so loading is still not delayed here.
  EXPECT_EQ(tiled.tilesRead, 0);

  session_.keepImageFilesOpen(Settings::CloseImageFiles);
  auto const image = open(tiled);
  EXPECT_EQ(Internal::getRep(image.get())->fileReadDescriptor(), nullptr);
  EXPECT_EQ(tiled.openFiles, 0);
}

class OpenedFile : public ImageFromFile, public testing::WithParamInterface<Access> {};

TEST_P(OpenedFile, IsSharedWrittenAndClosed) {
  MemoryCodec const codec = this->codec(GetParam());
  auto image = open(codec);
  auto copy = std::make_unique<Image>(*image);
  PlainImage piece({300, 200}, stored_.bitsPerPixel), changed = stored_;
  std::mt19937 random(2);
  piece.fillRandomly(random);
  // The piece does not begin on the tile grid: 500 is 7 x 64 + 52. Tiles at its edge therefore
  // need their stored pixels before they are changed, and the original must not see the change.
  copy->paste(piece.provider(), {500, 420}, false);
  changed.paste(piece, {500, 420});
  EXPECT_TRUE(readBack(*image) == stored_);
  EXPECT_TRUE(readBack(*copy) == changed);

  session_.closeImageFile(*copy);
  EXPECT_EQ(codec.openFiles, 0);
  // The file is shared, so closing it through the copy takes it from the original as well. Each
  // must have received its remaining pixels before that.
  EXPECT_EQ(Internal::getRep(image.get())->fileReadDescriptor(), nullptr);
  EXPECT_TRUE(readBack(*image) == stored_);
  image.reset();
  EXPECT_TRUE(readBack(*copy) == changed);
  EXPECT_EQ(codec.openFiles, 0);
}

TEST_P(OpenedFile, ShowsWhatIsBeingPainted) {
  MemoryCodec const codec = this->codec(GetParam());
  auto const image = open(codec);
  // The brush is never flushed and still lives when the image is reduced, so the scale filter has
  // to see changes that wait in a context.
  std::unique_ptr<ImageContext> const brush(
      image->createContext(ImageContext::ReadWrite, 4));
  PlainImage painted = stored_;
  std::vector<std::uint8_t> line(100 * 4, 7);
  for (int y = 10; y < 30; ++y) {
    brush->putRow(y, 0, 100, line.data());
    std::ranges::copy(line, painted.rows.begin() + y * painted.bytesPerRow);
  }
  Size const half(550, 500);
  auto const reduced = [&](Image const& whole) {
    return collectRows(
        std::unique_ptr<RowProviderInterface>(newScaleFilter(&whole, half)));
  };
  EXPECT_EQ(reduced(*image), reduced(Image(painted.provider(), DataModel::Tile64)));
}

TEST_P(OpenedFile, IsClosedWithTheLastImage) {
  MemoryCodec const codec = this->codec(GetParam());
  auto image = open(codec);
  Image const copy(*image);
  // A first part is loaded while both images share the file. The rest must still come from it when
  // the image that opened it is gone.
  readBack(copy, {70, 70}, {});
  image.reset();
  EXPECT_TRUE(readBack(copy) == stored_);
  const_cast<Image&>(copy) = Image();
  EXPECT_EQ(codec.openFiles, 0);
}

TEST_P(OpenedFile, CanBeGoneWhenItsImageIsCopied) {
  MemoryCodec codec = this->codec(GetParam());
  auto image = open(codec);
  // This is set after opening, so the copy cannot count on opening the file a second time.
  codec.filesAreGone = true;
  Image const copy(*image);
  image.reset();
  EXPECT_TRUE(readBack(copy) == stored_);
}

TEST_P(OpenedFile, ReportsDamageAndIsReadAgainAfterwards) {
  MemoryCodec codec = this->codec(GetParam());
  auto const image = open(codec);
  codec.frames[0].damagedRow = 500;
  EXPECT_NE(thrownBy([&] { readBack(*image); }), nullptr);
  // The tiles that failed must not be taken for loaded ones, or the next read would show wrong
  // pixels instead of trying again.
  codec.frames[0].damagedRow = -1;
  EXPECT_TRUE(readBack(*image) == stored_);
}

INSTANTIATE_TEST_SUITE_P(ImageFromFile, OpenedFile,
                         testing::Values(SubRegions, SubSamples, Tiles),
                         [](auto const& info) {
                           return info.param == SubRegions   ? "OnDemand"
                                  : info.param == SubSamples ? "SubSampled"
                                                             : "Tiled";
                         });

TEST_F(ImageFromFile, StandsUprightWhateverItsOrientation) {
  for (int orientation = 0; orientation < 8; ++orientation) {
    MemoryCodec codec = this->codec(RowsOnly);
    codec.frames[0].orientation = static_cast<Orientation>(orientation);
    // Reading it as it is stored gives the file's rows again.
    EXPECT_TRUE(readBack(*open(codec),
                         orientation < 4 ? stored_.size
                                         : Size(stored_.size.height, stored_.size.width),
                         {}, orientation) == stored_)
        << orientation;
  }
}

}  // namespace
