/*
 * Tests the reading of a bitonal run-length format, in which a row is a count followed by that
 * many pairs of start and end, in columns counted from the right edge. Files are built word by
 * word, either plain or with a directory whose entries add headers, edits and references to other
 * files. They are then probed, or opened and compared as packed rows, where a set bit is a black
 * pixel, and as properties. Expected numbers follow from what the builder is given, so changing
 * small() changes many of them.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "formats/RLC/RlcProperties.h"
#include "formats/RLC/RlcReadFile.h"
#include "tests/support/BitonalRows.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/DrawingFile.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/TableFinder.h"

using namespace testsupport;
using std::numbers::pi;

namespace {

constexpr int rlc = 2;

/// Two rows of 16 pixels; the last four of the first are black.
DrawingFile small() { return DrawingFile(2, 16).words({1, 0, 4, 0}); }

class RlcReading : public CodecFileTest<RlcFormatCodec> {
 protected:
  using CodecFileTest::open;
  // Adds a directory of type rlc. Tests of plain files pass bytes to the inherited overload, which
  // this one would hide without the using-declaration.
  OpenFrame open(DrawingFile const& file, int index = 0,
                 Orvi::FindFileInterface* finder = nullptr) {
    writeFile(path_, file.withDirectory(rlc));
    return OpenFrame(codec_, path_, index, finder);
  }
};

TEST_F(RlcReading, ProbeWalksTheRows) {
  struct Case {
    char const* name;
    DrawingFile file;
    int plain, withDirectory;
  };
  // The run from 2 to 1 is backwards; the rows before it are blank, and the zeros after it serve
  // as counts of later rows. Of 1000 rows the first quarter is 0 to 249: with a directory, a bad
  // row 249 gives 3 while a bad row 250 passes. A plain file gets 2 both times.
  auto const badInRow = [](int row) {
    return DrawingFile(1000, 8)
        .words(std::vector(row, 0))
        .words({1, 2, 1})
        .data(Bytes(2000));
  };
  // Runs may be empty and may touch: 0-0, 0-4 and 4-16 fill 16 columns. A run that starts before
  // the last one ended, as 3-5 after 0-4, or that ends at 17, fails. Such a row gives 2 in a plain
  // file and 3 where the directory has the type rlc.
  for (Case const& given : {
           Case{"sound", small(), 0, 0},
           Case{"touching and empty", DrawingFile(1, 16).words({3, 0, 0, 0, 4, 4, 16}), 0,
                0},
           Case{"backwards", DrawingFile(1, 16).words({1, 4, 3}), 2, 3},
           Case{"overlapping", DrawingFile(1, 16).words({2, 0, 4, 3, 5}), 2, 3},
           Case{"too wide", DrawingFile(1, 16).words({1, 0, 17}), 2, 3},
           Case{"one blank row", DrawingFile(1, 16).words({0}), 2, 3},
           Case{"no columns", DrawingFile(2, 0).words({0, 0}), 2, 3},
           Case{"negative columns", DrawingFile(2, 0x8000).words({0, 0}), 2, 3},
           Case{"longer than its pixels", small().data(Bytes(57)), 2, 0},
           Case{"bad in the first quarter", badInRow(249), 2, 3},
           Case{"bad later", badInRow(250), 2, 0},
       }) {
    SCOPED_TRACE(given.name);
    EXPECT_EQ(probe(given.file.plain()), given.plain);
    EXPECT_EQ(probe(given.file.withDirectory(rlc)), given.withDirectory);
  }
  EXPECT_EQ(probe(DrawingFile(3, 16).words({1, 0, 4, 0}).plain()), 2);
  EXPECT_EQ(probe(small().withDirectory(5)), 2);
}

TEST_F(RlcReading, EveryRunCountsFromTheRightEdge) {
  for (int const columns : {21, 24}) {
    // One row for each pair with start <= end, for 21 columns 22 * 23 / 2 = 253. A row is padded
    // to 24 bits: start 2 and end 5 of 21 give 16 zeros, 3 ones and 5 zeros.
    DrawingFile file((columns + 1) * (columns + 2) / 2, columns);
    std::string bits;
    for (int start = 0; start <= columns; ++start)
      for (int end = start; end <= columns; ++end) {
        file.words({1, start, end});
        bits += std::string(columns - end, '0') + std::string(end - start, '1') +
                std::string(start + 24 - columns, '0');
      }
    auto const read = open(file.plain());
    // The second pass shows that the same frame can be read again from its first row.
    for (int time = 0; time < 2; ++time) {
      BitonalRows const rows(read);
      EXPECT_EQ(rows.bytes, packBits(bits));
      EXPECT_TRUE(rows.errors.empty());
    }
  }
}

TEST_F(RlcReading, RowsFromADamagedOneOnAreClearAndThrow) {
  struct Case {
    char const* name;
    std::vector<int> rest;
    int error;
  };
  // Five runs are too many for 8 columns even if they are in order and within the row. The bad row
  // gives 8 when words are missing or the count is too high, and 0 when a run leaves the row. The
  // row after it gives 8 even where its own count is sound, because reading does not resume after
  // damage.
  for (Case const& damage :
       {Case{"no count", {}, 8}, Case{"half a run", {2, 0, 1, 2}, 8},
        Case{"too many runs", {5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0}, 8},
        Case{"end beyond the row", {1, 0, 9, 0}, 0},
        Case{"start beyond the row", {1, 0xFFFF, 8, 0}, 0}}) {
    SCOPED_TRACE(damage.name);
    BitonalRows const rows(
        open(DrawingFile(3, 8).words({1, 0, 4}).words(damage.rest).plain()));
    EXPECT_EQ(rows.bytes, (Bytes{0x0F, 0, 0}));
    EXPECT_EQ(rows.errors, (std::vector{damage.error, 8}));
  }
}

TEST_F(RlcReading, StreamHasRowsAndStaysOpen) {
  MemoryStream stream(small().rasterHeader({}).withDirectory(rlc));
  {
    // The reader is destroyed at the end of this block, so the count below covers its destructor
    // too: a stream handed in remains the caller's to close.
    OpenFrame const read(codec_.openImage(&stream));
    EXPECT_EQ(BitonalRows(read).bytes, (Bytes{0, 0x0F, 0, 0}));
    EXPECT_TRUE(thrownBy([&] { read.properties(); }));
  }
  EXPECT_EQ(stream.timesClosed(), 0);
}

TEST_F(RlcReading, DirectoryHasAtMostTwentyEntries) {
  // The twenty entries are one of type 7, which gives no frame, and 19 raster headers. A claim of
  // 2 therefore gives one frame, and a claim of 25 gives no more than 19.
  DrawingFile file = small().entry(7);
  for (int i = 1; i < 20; ++i) file.rasterHeader({});
  for (auto const& [claimed, frames] : {std::pair(-1, 0), {1, 0}, {2, 1}, {25, 19}}) {
    OpenFrame const read = open(file.withDirectory(rlc, claimed));
    EXPECT_EQ(read.frame != nullptr, frames > 0);
    EXPECT_EQ(read.file->numFrames(), frames);
  }
}

TEST_F(RlcReading, ReferencesThatAreFoundAreFrames) {
  std::string const other = folder_ / "other";
  writeFile(other, DrawingFile(1, 8).words({1, 7, 8}).plain());
  std::string const longest(144, 'n');
  DrawingFile const file = small()
                               .rasterHeader({})
                               .edits({})
                               .reference({.name = "lost"})
                               .reference({.name = other})
                               .reference({.quarterTurns = 2, .name = longest});
  // Without a finder there are the file's own image and the one in other. References that lead to
  // no file are left out and do not become empty frames.
  EXPECT_EQ(open(file).file->numFrames(), 2);
  EXPECT_TRUE(open(file).property<RlcRasterEdits>());
  EXPECT_FALSE(open(file, 2).frame);

  TableFinder finder;
  finder.files[longest] = other;
  OpenFrame const last = open(file, 2, &finder);
  ASSERT_TRUE(last.frame);
  // The run 7 to 8, counted from the right edge, is the leftmost of 8 pixels.
  EXPECT_EQ(BitonalRows(last).bytes, Bytes{0x80});
  EXPECT_EQ(last.file->getClosureSetMember(2).path(), other);
  EXPECT_FALSE(last.property<RlcRasterEdits>());
  Orvi::StringBuffer name;
  last.property<RlcImageReference>()->getValue(name);
  EXPECT_EQ(name.toUtf8(), longest);
  // Moved by the size of the container.
  EXPECT_EQ(placeOf(*last.property<Orvi::FormatCodecCorrelation>()),
            (std::vector<double>{132, 204, 2, 2, 6, pi}));

  EXPECT_EQ(open(small().reference({.name = other})).columns, 16);
}

TEST_F(RlcReading, OnlyWholeQuarterTurnsMoveTheInsertionPoint) {
  struct Case {
    DrawingFile::Parameters stored;
    std::vector<double> place;
  };
  // The container is 16 by 2 pixels of size 2, so 32 by 4. One quarter turn moves x by the height
  // to 104, three move y by the width to 232, and two move both, with scale 3 to 100 + 96 and 200
  // + 12. The turn is the sum of degrees and quarterTurns. At 45 degrees the point stays, and a
  // pixel size of 0 counts as 1.
  for (Case const& given :
       {Case{{.pixelSize = 0}, {100, 200, 1, 1, 6, 0}},
        Case{{.quarterTurns = 1}, {104, 200, 2, 2, 6, pi / 2}},
        Case{{.scale = 3, .degrees = 90, .quarterTurns = 1}, {196, 212, 2, 2, 6, pi}},
        Case{{.degrees = 270}, {100, 232, 2, 2, 6, 3 * pi / 2}},
        Case{{.degrees = 45}, {100, 200, 2, 2, 6, pi / 4}}})
    EXPECT_EQ(placeOf(*open(small().rasterHeader(given.stored))
                           .property<Orvi::FormatCodecCorrelation>()),
              given.place);
}

TEST_F(RlcReading, HeaderGivesPixelSizeAndColor) {
  OpenFrame const read = open(small().rasterHeader({}));
  double x = 0, y = 0;
  read.property<RlcDensity>()->getValues(x, y);
  EXPECT_EQ(std::pair(x, y), std::pair(0.5, 0.5));

  Orvi::StringBuffer name;
  ASSERT_TRUE(codec_.getRlcPropertyName(RlcFormatCodec::ForegroundColorId, name));
  EXPECT_TRUE(codec_.isSupportedProperty(RlcDensity::NamedProperty, &name));
  CodecSupport::Property const color(read.frame->getProperty(name));
  Orvi::ImagePixel const pixel = dynamic_cast<RlcForegroundColor&>(*color).getColor();
  EXPECT_EQ(pixel.pixelType, Orvi::DataModelAttributes::PixelPalette);
  EXPECT_EQ(pixel.as<int>(), 7);
}

TEST_F(RlcReading, EditsOfEveryShapeAreOffered) {
  std::vector<double> const values{1, 2, 3, 4, 5, 6};
  auto const edits = open(small().rasterHeader({}).edits({{5, 0, 0, values},
                                                          {-1, 0, 0, values},
                                                          {0, 1, 0, values},
                                                          {1, 0, 0, values},
                                                          {1, 0, 11, values},
                                                          {0, 4, 0, values},
                                                          {1, 0, 3, values},
                                                          {2, 0, 0, values},
                                                          {3, 0, 0, values},
                                                          {4, 0, 0, values}}))
                         .property<RlcRasterEdits>();
  // Five of the ten are dropped: shapes 5 and -1, operation 4, and the polygons of 0 and 11
  // points. The rest keep their order, which here is that of their shapes.
  ASSERT_EQ(edits->getNumProperties(), 5);
  for (int i = 0; i < 5; ++i) {
    auto const& edit = dynamic_cast<RlcRasterEdit&>(*edits->getProperty(i));
    EXPECT_EQ(edit.shape(), i);
    EXPECT_EQ(edit.getRlcPropertyId(), 4 + i);
    EXPECT_EQ(edit.operation(), i == 0 ? 1 : 0);
  }

  std::vector<double> seen(4);
  dynamic_cast<RlcRectangleEdit&>(*edits->getProperty(0))
      .getRectangle(seen[0], seen[1], seen[2], seen[3]);
  // The stored values 1, 2, 3, 4 are the corners (1, 2) and (3, 4); the rectangle comes back with
  // the greater y first.
  EXPECT_EQ(seen, (std::vector<double>{1, 4, 3, 2}));
  Orvi::Point2d point;
  auto const& polygon = dynamic_cast<RlcPolygonEdit&>(*edits->getProperty(1));
  EXPECT_TRUE(polygon.getPoint(2, point) && !polygon.getPoint(3, point));
  EXPECT_EQ(std::pair(point.x, point.y), std::pair(5.0, 6.0));
  EXPECT_EQ(dynamic_cast<RlcCircleEdit&>(*edits->getProperty(2)).radius(), 3);
  EXPECT_EQ(dynamic_cast<RlcDonutEdit&>(*edits->getProperty(3)).innerRadius(), 4);
  auto const& arc = dynamic_cast<RlcArcEdit&>(*edits->getProperty(4));
  arc.getCenter(point);
  EXPECT_EQ((std::vector{point.x, point.y, arc.outerRadius(), arc.innerRadius(),
                         arc.startAngle(), arc.endAngle()}),
            values);
}

TEST_F(RlcReading, EditBlockIsBoundedByItsSizeAndTheFile) {
  struct Case {
    std::int64_t bytes;
    int claimed, edits;  // -1: no set
  };
  // An edit takes 168 bytes, so 335 bytes hold just one, whatever the count claims. A negative
  // count gives an empty set, but a negative size or one beyond the end of the file gives no set
  // at all. Cut to 32 bits, 2^40 + 168 would pass for one edit.
  for (Case const& block :
       {Case{336, 1, 1}, Case{335, 32767, 1}, Case{336, -1, 0}, Case{-168, 1, -1},
        Case{336 + 505, 1, -1}, Case{(1LL << 40) + 168, 1, -1}}) {
    auto const edits = open(small()
                                .rasterHeader({})
                                .entry(5, block.bytes, block.claimed)
                                .data(Bytes(336)))
                           .property<RlcRasterEdits>();
    EXPECT_EQ(edits ? edits->getNumProperties() : -1, block.edits) << block.bytes;
  }
}

}  // namespace
