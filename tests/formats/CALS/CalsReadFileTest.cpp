/*
 * Builds small CALS images, a 2048-byte header followed by Group 4 codes, and checks how the codec
 * probes, opens and decodes them. A helper turns record texts and strings of binary digits into
 * bytes, which the tests then read through a file or a stream. Rows are compared in packed form,
 * where 0x38 stands for two white, three black and three white pixels. Damaged codes, turned
 * pictures, side files and the properties taken from records are covered too.
 */
#include <gtest/gtest.h>

#include <map>

#include "core/file/FileReadDescriptor.h"
#include "formats/CALS/CalsProperties.h"
#include "tests/support/BitonalRows.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"

using namespace testsupport;
using Property = Orvi::FormatCodecPropertyInterface;

namespace {

// Rows of 8 pixels.
std::string const first = "001 0111 10 1 ";  // 2 white, 3 black
// Three vertical codes of one bit: the changes at pixels 2 and 5 and the end at 8 lie right below
// those of the row above.
std::string const same = "111 ";
std::string const endOfBlock = "000000000001 000000000001";

class CalsReading : public CodecFileTest<CalsFormatCodec> {
 protected:
  static Bytes cals(std::string const& size, std::string const& codes,
                    std::map<int, std::string> records = {}) {
    // Inserting leaves keys that are already present alone, so a record given by the test wins
    // over the default with the same index.
    records.insert({{0, "srcdocid: A 7"}, {6, "rtype: 1"}, {8, "rpelcnt: " + size}});
    Bytes bytes(2048, ' ');
    for (auto const& [index, text] : records)
      std::ranges::copy(text, &bytes[128 * index]);
    for (std::uint8_t const code : packBits(codes)) bytes.push_back(code);
    return bytes;
  }
};

TEST_F(CalsReading, ProbeWantsADocumentAndTheRasterType) {
  EXPECT_EQ(probe(cals("8,1", first)), 0);
  EXPECT_EQ(probe(cals("8,1", first, {{0, "version: 1"}, {1, "dstdocid: x"}})), 0);
  EXPECT_EQ(probe(cals("8,1", first, {{6, "rtype: 2"}})), 1);
  EXPECT_EQ(probe(cals("8,1", first, {{0, "version: 1"}})), 2);
  EXPECT_EQ(probe(cals("8,1", first, {{6, "type: 1"}})), 2);
  Bytes cut = cals("8,1", first);
  // Record 6 ends at byte 896, so this cut takes the last byte of the raster type's record.
  cut.resize(895);
  EXPECT_EQ(probe(cut), 2);
}

TEST_F(CalsReading, ImpossibleHeadersGiveNoFrame) {
  // The last size fails for lack of data: the ten bits of codes fill two bytes, and 16 bits cannot
  // hold 17 rows of at least one bit each. Further down, eight bits are enough for eight rows.
  for (char const* size : {"0,1", "8", "8,-1", "1000000,1", "8,99999999999", "8,17"})
    EXPECT_FALSE(open(cals(size, first)).frame) << size;
  EXPECT_FALSE(open(cals("8,1", first, {{6, "rtype: 2"}})).frame);
  EXPECT_FALSE(open(cals("8,1", first), 1).frame);
  // Without codes the header is all there is; dropping one byte leaves 2047.
  Bytes cut = cals("8,1", "");
  cut.pop_back();
  EXPECT_FALSE(open(cut).frame);
  EXPECT_TRUE(open(cals("999999,8", "11111111")).frame);
}

TEST_F(CalsReading, FramesAndRowsCanBeReadAgain) {
  OpenFrame read = open(cals("8,2", first + same));
  for (int i = 0; i < 2; ++i) {
    // The old frame is released before the file is asked for the same one again, so the second
    // round starts from a file without a live frame.
    read.frame.reset();
    read.frame.reset(read.file->getFrame(0));
    ASSERT_TRUE(read.frame);
    EXPECT_EQ(BitonalRows(read).bytes, (Bytes{0x38, 0x38}));
    EXPECT_EQ(BitonalRows(read).bytes, (Bytes{0x38, 0x38}));
  }
}

TEST_F(CalsReading, AnotherFrameLeavesRowsWhereTheyAre) {
  std::string codes = first;
  for (int row = 1; row < 40; ++row) codes += same;
  MemoryStream stream(cals("8,40", codes));
  // Single-byte reads keep the decoder from getting all the codes at once, so fetching another
  // frame in the middle would show if it moved the stream.
  stream.inPiecesOf(1).open(stream.Read);
  OpenFrame const read(codec_.openImage(&stream));
  auto const rows = read.rowIterator();
  ASSERT_TRUE(rows->beginReadingRows());
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const other(read.file->getFrame(0));
  EXPECT_TRUE(other);
  for (int row = 1; row < 40; ++row) ASSERT_TRUE(rows->incrementRowPointer());
  Orvi::DataBuffer last(1);
  rows->getRow(&last);
  EXPECT_EQ(*last.dataPtr(), 0x38);
}

TEST_F(CalsReading, OnlyAnEndOfBlockMakesMissingRowsWhite) {
  struct Case {
    char const* name;
    std::string rest;
    std::vector<int> errors;
    // Counts the steps to a next row that were turned down. A bad code is met while stepping and
    // refuses one step, whereas codes that merely run out refuse none; in both cases the two
    // missing rows report error 8 each.
    int refusedSteps;
  };
  // The first two rows take 13 bits.
  for (Case const& end :
       {Case{"closed", endOfBlock, {}, 0}, Case{"cut between rows", "", {8, 8}, 0},
        Case{"cut in a row", "1", {8, 8}, 0},
        Case{"never written", std::string(40, '0'), {8, 8}, 0},
        Case{"bad code", "0000000 1111111 11111111", {8, 8}, 1}}) {
    SCOPED_TRACE(end.name);
    BitonalRows const rows(open(cals("8,4", first + same + end.rest)));
    EXPECT_EQ(rows.bytes, (Bytes{0x38, 0x38, 0, 0}));
    EXPECT_EQ(rows.errors, end.errors);
    EXPECT_EQ(rows.refusedSteps, end.refusedSteps);
  }
}

// The eight bits fill a byte exactly, so no zero padding can stand in for the missing last bit and
// complete the row by accident.
TEST_F(CalsReading, RowWhoseLastCodeIsCutIsNotDelivered) {
  // 5 white and 3 black pixels, but for the last bit of their codes, which is 0.
  EXPECT_EQ(BitonalRows(open(cals("8,1", "001 1100 1"))).errors, std::vector{8});
}

// Opening succeeds because the header is sound; the first row is decoded when reading begins, so
// that is where the error surfaces.
TEST_F(CalsReading, BadFirstRowCannotBegin) {
  auto const read = open(cals("8,1", "0000000 1111111 11111111"));
  EXPECT_TRUE(thrownBy([&] { read.rowIterator()->beginReadingRows(); }));
}

TEST_F(CalsReading, AnglesTellWherePixelsAndRowsRun) {
  // Of 4 x 2 pixels, only the second one of the first row is black: it lies one step
  // along the row from the corner at which both directions start.
  struct Case {
    char const* angles;
    Bytes upright;
  };
  // The second angle counts from the first. With 090,270 pixels run up and rows advance at 360, to
  // the right, so the start is the lower left corner and one step along the row is the third of
  // four rows, first column: 0x80. The unsupported 045 is read like 000,270.
  for (Case const& turn :
       {Case{"000,270", {0x40, 0}}, Case{"000,090", {0, 0x40}},
        Case{"180,090", {0x20, 0}}, Case{"180,270", {0, 0x20}},
        Case{"090,270", {0, 0, 0x80, 0}}, Case{"090,090", {0, 0, 0x40, 0}},
        Case{"270,090", {0, 0x80, 0, 0}}, Case{"270,270", {0, 0x40, 0, 0}},
        Case{"045,090", {0x40, 0}}}) {
    // The first row is one white, one black and then white pixels; the second passes over the
    // black run and stays white.
    writeFile(path_, cals("4,2", "001 000111 010 1  0001 1",
                          {{7, std::string("rorient: ") + turn.angles}}));
    Orvi::FileReadDescriptor source(file_, &codec_);
    Bytes const rows = collectRows(std::unique_ptr<Orvi::RowProviderInterface>(
        source.scaledRead(1.0, Orvi::Resample::NearestNeighbor)));
    Bytes seen;
    // Collected rows lie 8 bytes apart, and the upper half of the first byte holds up to four
    // pixels.
    for (std::size_t i = 0; i < rows.size(); i += 8) seen.push_back(rows[i] & 0xF0);
    EXPECT_EQ(seen, turn.upright) << turn.angles;
  }
}

TEST_F(CalsReading, SideFilesPlaceTheUprightPicture) {
  // The six lines are the scales and rotations, then the centre of the upper left pixel. Its
  // centre at 203 and height of 2 put the upper edge at 204; the turned picture is 8 rows high, so
  // the lower edge is 204 - 16 = 188.
  writeFile(folder_ / "picture.caw", "2\n0\n0\n-2\n101\n203\n");
  auto const turned = open(cals("8,2", first + same, {{7, "rorient: 090,270"}}));
  EXPECT_EQ(placeOf(*turned.property<Orvi::FormatCodecCorrelation>())[1], 204 - 2 * 8);
}

TEST_F(CalsReading, StreamNeedNotSeek) {
  struct Pipe : Orvi::DataStreamInterface {
    void read(int count, unsigned char* to, int& got) override {
      bytes.read(count, to, got);
    }
    bool write(int, unsigned char const*) override { return false; }
    bool open(StreamMode) override { return false; }
    bool reset() override { return false; }
    void close() override { bytes.close(); }
    MemoryStream bytes{cals("8,2", first + same)};
  } pipe;
  pipe.bytes.inPiecesOf(1).open(Pipe::Read);
  EXPECT_EQ(BitonalRows(OpenFrame(codec_.openImage(&pipe))).bytes, (Bytes{0x38, 0x38}));
  // The reader leaves closing the stream to its owner.
  EXPECT_EQ(pipe.bytes.timesClosed(), 0);
}

TEST_F(CalsReading, RecordsAreProperties) {
  auto const read = open(cals("8,1", first, {{9, "rdensty: 0300"}}));
  auto const named = [&](wchar_t const* name) {
    return CodecSupport::Property(read.frame->getProperty(Orvi::StringBuffer(name)));
  };
  Orvi::StringBuffer text;
  dynamic_cast<CalsStringProperty&>(*named(L"srcdocid:")).getValue(text);
  EXPECT_EQ(text.toUtf8(), "A 7");
  // Names must match exactly, with lower case and colon, and the raster type is not offered as a
  // property.
  for (auto const* name : {L"srcdocid", L"NOTES:", L"rtype:", L""})
    EXPECT_FALSE(named(name));

  auto const densities = [](Property const& property) {
    auto const& density = dynamic_cast<CalsDensityProperty const&>(property);
    double x = 0, y = 0;
    density.getDefaultValue(x, y);
    return std::tuple(x, density.density(), density.isRequired());
  };
  std::unique_ptr<CodecSupport::PropertyList> const list(
      read.frame->newPropertySetIterator());
  EXPECT_EQ(list->numProperties(), 8);
  // Found by identifier, the property has 200 as its default and carries the file's 300 as its
  // density; found by record name, it has 300 for both. It is marked as required only in the list.
  EXPECT_EQ(densities(*list->openProperty(Property::DensityProperty)),
            std::tuple(200.0, 300, true));
  EXPECT_EQ(densities(*CodecSupport::Property(
                read.frame->getProperty(Property::DensityProperty))),
            std::tuple(200.0, 300, false));
  EXPECT_EQ(densities(*named(L"rdensty:")), std::tuple(300.0, 300, false));
}

}  // namespace
