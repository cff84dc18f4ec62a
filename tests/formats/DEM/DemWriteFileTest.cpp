/*
 * Writes grids of two columns through DemFormatCodec and checks the text, or reads it back. The
 * fixture keeps a complete placement in place_, which tests alter before write() hands it over
 * with the cells. A second fixture adds a world file to see which files stay behind after success
 * and failure. DEMBuilder is tested by itself at the end, on how it picks a local datum.
 */
#include <gmock/gmock.h>

#include <cfloat>
#include <cmath>
#include <functional>
#include <numeric>

#include "core/file/FileWriteDescriptor.h"
#include "core/model/RgbGrayModel32f.h"
#include "formats/common/geo/SideFiles.h"
#include "formats/DEM/DEMBuilder.h"
#include "formats/DEM/DemFormatCodec.h"
#include "formats/DEM/DemProperties.h"
#include "tests/support/FullDisk.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

namespace {

using namespace testsupport;
using testing::ElementsAre;

constexpr float none = FLT_MAX;

class DemWriting : public SessionTest {
 protected:
  DemWriting() {
    place_.setInsertionPoint({1000.0, 2000.0, 0.0});
    place_.setResolution({30, 30});
    place_.setHorizontalEPSGCode(32733);
    place_.setGeoDescription(Orvi::AsciiStringBuffer("Two\nlines"));
  }

  /// Rows of two columns.
  int write(std::vector<float> const& cells,
            Orvi::FormatCodecPropertyInterface const* other = nullptr) {
    Orvi::RgbGrayModel32f const model;
    Orvi::Size const size(2, static_cast<int>(cells.size() / 2));
    Orvi::FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(file_);
    target.createImageFrame(model, size);
    target.setProperty(&place_);
    // Set second, so that its position can override that of place_, as ALaterPlaceMovesTheFirst
    // expects.
    target.setProperty(other);
    auto const* const bytes = reinterpret_cast<std::uint8_t const*>(cells.data());
    return target.writeImageFrame(
        new MemoryRows(size, model, {bytes, bytes + 4 * cells.size()}));
  }
  std::string text(char const* name = "a.dem") {
    auto const bytes = readFile(folder_ / name);
    return {bytes.begin(), bytes.end()};
  }
  bool isWritten() { return std::filesystem::exists(folder_ / "a.dem"); }

  DemFormatCodec const codec_{};
  Orvi::FileSpecifier const file_ = specifier(folder_ / "a.dem");
  DemCorrelation place_;
};

TEST_F(DemWriting, ColumnsBecomeProfilesFromTheSouth) {
  // Cells are listed row by row from the north. The first column read upwards is NAN, -3.6, 1.4,
  // which is stored as -32767, -4 and 1.
  ASSERT_EQ(write({1.4f, 2.6f, -3.6f, none, NAN, 6}), 1);
  std::string const file = text();
  ASSERT_EQ(file.size(), 3 * 1024u);
  EXPECT_EQ(file.substr(0, 10), "Two lines ");
  EXPECT_EQ(file.substr(156, 12), "     1   -33");
  // The centre of the north-east cell: 1000 + 15 + 30 and 2000 + 15 + 2 * 30.
  EXPECT_EQ(file.substr(642, 48), "   0.104500000000000D+04   0.207500000000000D+04");
  EXPECT_EQ(file.substr(886, 14), " 2   3      33");
  EXPECT_EQ(file.substr(1024 + 144, 19), "-32767    -4     1 ");
  EXPECT_EQ(file.substr(2048, 72),
            "     1     2     3     1   0.104500000000000D+04   0.201500000000000D+04");
  EXPECT_EQ(file.substr(2048 + 144, 19), "     6-32767     3 ");
}

TEST_F(DemWriting, LongProfilesInDegreesComeBackInSeconds) {
  place_.setResolutionUnits(place_.Degrees);
  place_.setInsertionPoint({-10.0, 47.0, 0.0});
  place_.setResolution({0.25, 0.125});
  place_.setHorizontalEPSGCode(4326);
  constexpr int rows = 316;  // fills its second record
  std::vector<float> cells(2 * rows), profiles;
  // -9999 is among these values and would read back as a void if it were stored unchanged.
  std::iota(cells.begin(), cells.end(), -10010);  // through a code for voids
  for (int column = 0; column < 2; ++column)
    for (int row = rows - 1; row >= 0; --row) profiles.push_back(cells[2 * row + column]);
  ASSERT_EQ(write(cells), 1);
  // One record of header and two profiles of two records each.
  EXPECT_EQ(text().size(), 5 * 1024u);
  OpenFrame const grid(codec_, file_);
  EXPECT_EQ(grid.pixels<float>(), profiles);
  // Degrees times 3600: 47 becomes 169200 and 0.125 becomes 450.
  EXPECT_THAT(placeOf(*grid.property<DemCorrelation>()),
              ElementsAre(-36000, 169200, 900, 450, place_.ArcSeconds, 0));
}

TEST_F(DemWriting, ALaterPlaceMovesTheFirst) {
  Orvi::FormatCodecCorrelation plain;
  plain.setInsertionPoint({4000, 5000, 0});
  plain.setResolution({60, 60});
  ASSERT_EQ(write({1, 2, 3, 4}, &plain), 1);
  auto const place = OpenFrame(codec_, file_).property<DemCorrelation>();
  EXPECT_THAT(placeOf(*place), ElementsAre(4000, 5000, 60, 60, place_.Metres, 0));
  // The system of place_ survives, since `plain` sets none.
  int code = 0;
  place->getHorizontalEPSGCode(code);
  EXPECT_EQ(code, 32733);
}

TEST_F(DemWriting, RangeIsThatOfWhatIsNotVoid) {
  DemVoidData zero;
  zero.setValue(0.0f);
  // The left column has nothing but the void value 0, so the range must come from 7 and 9 alone.
  ASSERT_EQ(write({0, 7, 0, 9}, &zero), 1);
  EXPECT_THAT(OpenFrame(codec_, file_).pixels<float>(), ElementsAre(none, none, 9, 7));
  DEMDataSet const dem(file_);
  EXPECT_EQ(dem.header()->minElevation(), 7);
  EXPECT_EQ(dem.header()->maxElevation(), 9);
}

TEST_F(DemWriting, WhatCouldNotBeReadAgainIsRefused) {
  auto const isRefused = [&](std::vector<float> const& cells) {
    auto const thrown = thrownBy([&] { write(cells); });
    return thrown && thrown->getMessage().toUtf8() == "Could not build DEM" &&
           !isWritten();
  };
  // The span of 1015000 is wider than a six-character field can hold with any local datum. In the
  // second case each profile has a million points, a count of seven digits.
  EXPECT_TRUE(isRefused({-5000, 0, 1010000, 0}));
  EXPECT_TRUE(isRefused(std::vector<float>(2'000'000)));
  std::function<void()> const faults[] = {
      [&] {
        place_.setResolution({0, 30});
      },
      [&] {
        place_.setScale({1, NAN});
      },
      [&] {
        place_.setInsertionPoint({double{INFINITY}, 0.0, 0.0});
      },
      [&] { place_.setHorizontalEPSGCode(3857); },
      [&] { place_.setGeoDescription({}); },
      [&] { place_.setResolutionUnits(place_.Feet); },
  };
  DemCorrelation const good = place_;
  for (auto const& fault : faults) {
    // The faults change place_ itself, so each one starts from the good copy.
    place_ = good;
    fault();
    EXPECT_TRUE(isRefused({1, 2, 3, 4})) << &fault - faults;
  }
}

class DemBesideSideFiles : public DemWriting {
 protected:
  /// With the world file of another image.
  int writeWithWorldFile() {
    writeFile(folder_ / "source.dew", world_);
    auto const found =
        CodecSupport::findSideFiles(codec_, specifier(folder_ / "source.dem"), nullptr);
    CodecSupport::readSideFiles(found.get(), 200, 2);
    // The temporary correlation lives until write() has returned.
    return write(std::vector<float>(400),
                 CodecSupport::firstValidCorrelation(found.get()).get());
  }
  // Counts a.dem along with its side files, whatever their extensions.
  auto numFiles() {
    return std::ranges::count_if(
        std::filesystem::directory_iterator(folder_.path()),
        [](auto const& entry) { return entry.path().stem() == "a"; });
  }

  std::string const world_ = "2\n0\n0\n-2\n101\n899\n";
};

TEST_F(DemBesideSideFiles, TheSourcesOwnIsLeftAlone) {
  ASSERT_EQ(writeWithWorldFile(), 1);
  // The placement came from a side file, and the output gets one of its own beside a.dem.
  EXPECT_EQ(numFiles(), 2);
  EXPECT_EQ(text("source.dew"), world_);
}

TEST_F(DemBesideSideFiles, AnExistingFileStays) {
  writeFile(folder_ / "a.dem", "old");
  EXPECT_EQ(writeWithWorldFile(), 0);
  EXPECT_EQ(text(), "old");
  // No side file may appear next to a file that was not written.
  EXPECT_EQ(numFiles(), 1);
}

TEST_F(DemBesideSideFiles, AFullDiskLeavesNothing) {
  // 2000 bytes hold the header but not the first record of a profile, which would end at 2048.
  EXPECT_EQ(testsupport::withRoomFor(2000, [&] { return writeWithWorldFile(); }), 0);
  EXPECT_EQ(numFiles(), 0);
}

TEST_F(DemBesideSideFiles, AStopLeavesNothing) {
  struct : Orvi::ProgressCallbackInterface {
    bool onProcessRow(int, int) override { return false; }
  } stop;
  session_.registerProgressCallback(&stop);
  EXPECT_EQ(writeWithWorldFile(), 0);
  session_.registerProgressCallback(nullptr);
  EXPECT_EQ(numFiles(), 0);
}

TEST(DEMBuilder, LocalDatumBringsElevationsIntoTheirFields) {
  // Stored values must round into -9998 to 999999. Thus -10000 needs a datum of -2, and 1050000
  // one of 50001. From -5000 to 1010000 none fits: the low end allows at most 4998, the high end
  // needs at least 10001. A step of 0 is refused, and a profile of voids gets 0.
  struct {
    float low, high, step;
    std::optional<float> datum;
  } const cases[] = {
      {-9998.4f, 999999, 1, 0}, {-10000, 500, 1, -2},         {100000, 1050000, 1, 50001},
      {-5000, 1010000, 1, {}},  {-9998.6f, 999999.4f, 1, {}}, {1, 2, 0, {}},
      {none, none, 1, 0}};
  for (auto const& [low, high, step, datum] : cases) {
    DEMBuilder dem(1);
    dem.headerBuilder()->setZResolution(step);
    EXPECT_EQ(dem.currentProfileBuilder(), nullptr);
    ASSERT_TRUE(dem.nextProfileBuilder(2));
    // The builder was made for one profile, so a second is not given out.
    EXPECT_FALSE(dem.nextProfileBuilder(2));
    DEMProfileBuilder& profile = *dem.currentProfileBuilder();
    profile.setFirstCoord(0, 0);
    // The first point gets `low`, the other `high`.
    for (float next = low; profile.nextPointBuilder(); next = high) profile.setElev(next);
    // finalize() settles the datum, so localDatum() is asked only after it succeeds.
    EXPECT_EQ(profile.finalize() ? std::optional(profile.localDatum()) : std::nullopt,
              datum)
        << low;
  }
}

}  // namespace
