/*
 * Runs the ECW codec against a small library that takes the real decoder's place and reads a plain
 * struct as an ECW file. The fixture loads the same library to see its counters, so a case can
 * check how often it was started and whether views were closed. Cases choose the library's answers
 * through fields of the stored struct, then compare the codec's answers, pixels, places and
 * exception types with what those fields lead to.
 */
#include "formats/ECW/EcwReadFile.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <thread>

#include "core/file/FileReadDescriptor.h"
#include "core/pipeline/RowProviderInterface.h"
#include "formats/ECW/EcwFormatCodec.h"
#include "tests/formats/ECW/StandInLibrary.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

// The codec looks for its library once in a process: each case needs one of its own.

namespace {

using namespace Orvi;
using testsupport::specifier;
using Bytes = std::vector<std::uint8_t>;
using Frame = std::unique_ptr<ReadImageFileFrameInterface>;
using Rows = std::unique_ptr<SubSamplingRowIteratorInterface>;

template <typename Call>
int failureOf(Call call) {
  return testsupport::typeThrownBy<FormatCodecException>(call);
}

Rows rowsOf(Frame const& frame) {
  return Rows(dynamic_cast<SubSamplingRowIteratorInterface*>(frame->getRowIterator()));
}

class Ecw : public testsupport::SessionTest {
 protected:
  // Loading a library that is already loaded gives the same instance, so these are the very
  // counters that the codec's calls change. It isn't unloaded, which keeps the reference valid up
  // to the destructor.
  explicit Ecw(char const* library = ECW_WHOLE_PATH)
      : counts_(*static_cast<StandInCounts*>(
            dlsym(dlopen(library, RTLD_NOW), "standInCounts"))) {}
  // The locals of a test are gone by now, so frames and iterators have had their chance to close
  // their views.
  ~Ecw() override { EXPECT_EQ(counts_.closed, counts_.opened); }

  // A smaller number of bytes cuts the struct short. The path is the same each time, so only the
  // last stored file exists.
  FileSpecifier stored(StandInFile const& file, std::size_t bytes = sizeof(StandInFile)) {
    testsupport::writeFile(path_, {reinterpret_cast<std::uint8_t const*>(&file), bytes});
    return specifier(path_);
  }
  int probe(FileSpecifier const& file) { return codec_.isDecodableFile(file, nullptr); }
  Frame open(StandInFile const& contents) {
    // The file object ends with this function, so the returned frame must work without it.
    std::unique_ptr<ReadImageFileInterface> const file(
        codec_.open(stored(contents), nullptr));
    return Frame(file->getFrame(3));
  }

  EcwFormatCodec const codec_{};
  std::filesystem::path const path_ = folder_ / "a.ecw";
  StandInCounts const& counts_;
};

class EcwWithoutASymbol : public Ecw {
 protected:
  EcwWithoutASymbol() : Ecw(ECW_INCOMPLETE_PATH) {}
};

TEST_F(EcwWithoutASymbol, IsNoKnownFormat) {
  // The struct's defaults make a file that the whole library accepts, so the refusal is due to the
  // library. It may not even be started when a function is missing.
  EXPECT_EQ(probe(stored({})), 2);
  EXPECT_EQ(counts_.starts, 0);
}

TEST_F(Ecw, TheLibraryStartsOnceWithTheFirstFileThatBeginsLikeIt) {
  // The first 21 bytes end in the middle of blockHeight, one byte before the last field checked
  // here.
  EXPECT_EQ(probe(stored({}, 21)), 2);
  EXPECT_EQ(probe(stored({.start = {0x65, 3}})), 2);
  EXPECT_EQ(probe(stored({.start = {0xff, 2}})), 2);
  EXPECT_EQ(probe(stored({.coding = 3})), 2);
  EXPECT_EQ(probe(stored({.blockWidth = 0})), 2);
  EXPECT_EQ(probe(stored({.blockHeight = 0})), 2);
  EXPECT_EQ(probe(specifier(folder_.path())), 2);
  // All the refusals so far must come from the codec's own look at the file. The order matters, as
  // the next probe starts the library for the rest of the process.
  EXPECT_EQ(counts_.starts, 0);
  EXPECT_EQ(probe(stored({.start = {0x65, 1}})), 0);
  EXPECT_EQ(probe(stored({.bands = 2})), 1);
  EXPECT_EQ(probe(stored({.openAnswer = 3})), 2);
  // This width is one more than a signed 32-bit number can hold.
  EXPECT_EQ(probe(stored({.width = 0x80000000})), 2);
  EXPECT_EQ(counts_.starts, 1);
}

TEST_F(Ecw, ReducedRegionsHaveAllBands) {
  for (std::uint16_t const bands : {1, 3, 4}) {
    Frame const frame = open({.bands = bands});
    EXPECT_EQ(frame->bitsUsedPerPixel(), 8 * bands);
    Rows const rows = rowsOf(frame);
    rows->setScaledSize({5, 4});
    // Row 2 and column 10 leave 8 rows and 10 columns of the 20 by 10 picture. Scaled to 5 by 4,
    // every second sample is taken: the first is 10 + 20 * 2 = 50.
    rows->setStart(2, 10);
    ASSERT_TRUE(rows->beginReadingRows());
    DataBuffer row(rows->rowBytes());
    for (int y = 0; y < 4; ++y, rows->incrementRowPointer()) {
      // The library hands out lines strictly in order, so a row that is skipped here must still be
      // passed over there, or row 2 would get the samples of row 1.
      if (y == 1) continue;
      Bytes expected;
      for (int x = 0; x < 5; ++x) {
        for (int band = 0; band < bands; ++band)
          expected.push_back(StandInFile::sampleAt(10 + 2 * x, 2 + 2 * y, band));
        if (bands == 3) expected.push_back(255);
      }
      rows->getRow(&row);
      EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + row.numBytes()), expected);
    }
    EXPECT_EQ(failureOf([&] { rows->getRow(&row); }), 8);
  }
}

TEST_F(Ecw, FailuresAreReportedAndGiveNoPixels) {
  EXPECT_EQ(failureOf([&] { open({.bands = 5}); }), 7);
  EXPECT_EQ(open({.openAnswer = 3})->getRowIterator(), nullptr);
  // The file on disk is still the one with openAnswer 3 from the line above.
  EXPECT_TRUE(testsupport::thrownBy(
      [&] { delete FileReadDescriptor(specifier(path_), &codec_).read(); }));

  // A row is 20 pixels of three bands and a filling byte.
  DataBuffer row(80);
  auto const failsCleared = [&](Rows const& rows) {
    std::fill_n(row.dataPtr(), 80, 7);
    return failureOf([&] { rows->getRow(&row); }) == 8 &&
           std::count(row.dataPtr(), row.dataPtr() + 80, 0) == 80;
  };
  // After such an answer the library has no bands set and aborts on reading, so getRow must fail
  // without calling it.
  for (auto const& [answer, failure] : {std::pair(48, 8), {34, 6}}) {
    Rows const rows = rowsOf(open({.setAnswer = answer}));
    EXPECT_EQ(failureOf([&] { rows->beginReadingRows(); }), failure);
    EXPECT_TRUE(failsCleared(rows));
  }
  // The library fills the line before it reports the failure, so zeros show that the codec cleared
  // it.
  Frame const frame = open({.failingLine = 0});
  Rows const rows = rowsOf(frame);
  rows->beginReadingRows();
  EXPECT_TRUE(failsCleared(rows));

  // The library opens its file by name again and aborts if it is gone, so the codec has to notice
  // this first.
  std::filesystem::remove(path_);
  EXPECT_EQ(failureOf([&] { rowsOf(frame)->beginReadingRows(); }), 8);
}

TEST_F(Ecw, ItsOwnPlaceComesBeforeSideFiles) {
  // This side file would put the corner at 0, 40. The expected 500, 870 comes from the ECW file
  // itself: 900 at the top less 10 rows of 3.
  testsupport::writeFile(folder_ / "a.eww", "2\n0\n0\n-2\n1\n59\n");
  struct Case {
    StandInFile file;
    int units;
    char const* system;
  };
  for (Case const& each :
       {Case{{.units = 1}, 4, "WGS84 GEODETIC"}, Case{{.units = 2}, 0, "WGS84 GEODETIC"},
        Case{{.units = 3, .hasNames = 0}, 7, "Unknown Unknown"}}) {
    std::unique_ptr<CodecSupport::PropertyList> const list(
        open(each.file)->newPropertySetIterator());
    EXPECT_EQ(list->numProperties(), 2);
    auto const& place = dynamic_cast<EcwCorrelation&>(*list->openProperty());
    Point3d corner;
    Vector2d cell;
    FormatCodecCorrelation::Units units;
    StringBuffer system;
    place.getInsertionPoint(corner);
    place.getResolution(cell);
    place.getResolutionUnits(units);
    place.getCoordinateSystemDescription(system);
    EXPECT_EQ(corner, Point3d(500, 870, 0));
    EXPECT_EQ(cell, Vector2d(2, 3));
    EXPECT_EQ(units, each.units);
    EXPECT_EQ(system.toUtf8(), each.system);
  }
}

TEST_F(Ecw, ThreadsTakeTurnsAtTheLibrary) {
  FileSpecifier const file = stored({.bands = 1});
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&] {
      for (int round = 0; round < 50; ++round) {
        // The first use of the library falls into these threads, so starting it is contested too.
        // Its counters have no lock; the codec must let one call in at a time.
        FileReadDescriptor source(file, &codec_);
        std::unique_ptr<RowProviderInterface> const rows(source.read());
        DataBuffer row(rows->bytesPerRow());
        rows->getNextRow(row);
        EXPECT_EQ(row.dataPtr()[19], 19);
      }
    });
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(counts_.starts, 1);
}

}  // namespace
