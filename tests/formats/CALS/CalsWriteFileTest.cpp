/*
 * Writes bitonal rows as CALS files or streams and checks the bytes, the numbers in the header and
 * what remains after a failure. A row source with a repeating pattern feeds the writer and can be
 * told to throw or to stop at a given row. The fixture always goes the same way: choose a target,
 * get a frame from it, set the dimensions, then write. Results are verified by comparing bytes or
 * by reading the file back.
 */
#include <gtest/gtest.h>

#include <limits>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "formats/CALS/CalsProperties.h"
#include "formats/CALS/CalsWriteFile.h"
#include "formats/common/RowIteratorBase.h"
#include "tests/support/BitonalRows.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"

using namespace testsupport;
using Orvi::FormatCodecException;

namespace {

/// Rows that repeat `pattern`, with clear bits behind their last pixel.
struct Rows : CodecSupport::RowIteratorBase {
  Rows(int rows, int columns, std::vector<std::uint8_t> const& pattern = {0x38})
      : RowIteratorBase(rows, columns, (columns + 7) / 8), bytes(rows * rowBytes_) {
    for (std::size_t i = 0; i < bytes.size(); ++i) {
      bytes[i] = pattern[i % pattern.size()];
      // Clears the bits behind the last pixel, so that the rows can be compared with decoded ones.
      // With 10 columns there are 2 bytes, the shift is 6 and the mask's low byte 0xC0 keeps the
      // last two pixels.
      if ((i + 1) % rowBytes_ == 0) bytes[i] &= 0xFF << (8 * rowBytes_ - columns);
    }
  }
  void getRow(Orvi::DataBuffer* row) override {
    if (currentRow_ == failingRow) CodecSupport::failCorrupt();
    std::copy_n(&bytes[currentRow_ * rowBytes_], rowBytes_, row->dataPtr());
  }
  // Returns false once the stopping row is reached, which tells the writer to give up.
  bool incrementRowPointer() override { return ++currentRow_ != stoppingRow; }

  std::vector<std::uint8_t> bytes;
  // Rows count up from zero, so -1 matches none and switches both interruptions off.
  int failingRow = -1, stoppingRow = -1;
};

class CalsWriting : public CodecFileTest<CalsFormatCodec> {
 protected:
  void prepare(Rows& rows, Orvi::DataStreamInterface* stream = nullptr) {
    target_.reset(stream ? codec_.writeImage(stream) : codec_.writeImage());
    // A target that writes to a stream refuses a file name, hence the negated pointer.
    EXPECT_EQ(target_->setFileName(output_), !stream);
    frame_.reset(target_->newWriteImageFileFrameInterface());
    frame_->setDimensions(rows.numRows(), rows.numColumns());
  }
  int write(Rows& rows) { return target_->writeImageFileFrame(frame_.get(), &rows); }
  int errorOfWriting(Rows& rows) {
    return typeThrownBy<FormatCodecException>([&] { write(rows); });
  }
  int density() {
    CodecSupport::Property const own(
        frame_->getProperty(Orvi::StringBuffer(L"rdensty:")));
    return dynamic_cast<CalsDensityProperty&>(*own).density();
  }

  Orvi::FileSpecifier output_ = file_;
  std::unique_ptr<Orvi::WriteImageFileInterface> target_;
  std::unique_ptr<Orvi::WriteImageFileFrameInterface> frame_;
};

TEST_F(CalsWriting, StreamGetsHeaderAndCodesAndIsClosed) {
  Rows rows(2, 8);
  MemoryStream stream;
  stream.open(stream.Write);
  prepare(rows, &stream);
  ASSERT_EQ(write(rows), 1);
  // Unlike the reader, the writer closes the stream it was given.
  EXPECT_EQ(stream.timesClosed(), 1);
  auto const start = stream.bytes().begin();
  // Record 8 starts at 8 * 128 = 1024 and names the columns before the rows.
  EXPECT_EQ(std::string(start + 1024, start + 1048), "rpelcnt: 000008, 000002 ");
  EXPECT_EQ(Bytes(start + 2048, stream.bytes().end()),
            packBits("001 0111 10 1  111  000000000001 000000000001"));
}

TEST_F(CalsWriting, BusiestRowsFitAtEveryWidth) {
  // Alternating pixels give the largest number of changes, and thus of codes, in a row. From 64
  // columns on, a black row also needs a make-up code before its terminating code.
  for (int columns = 1; columns <= 70; ++columns)
    for (Bytes const& pattern :
         {Bytes{0x55, 0, 0xAA}, Bytes{0xFF}, randomBytes(999, 1)}) {
      Rows rows(20, columns, pattern);
      // The writer does not replace an existing file, so the one from the previous round has to go
      // first.
      std::filesystem::remove(path_);
      prepare(rows);
      ASSERT_EQ(write(rows), 1) << columns;
      ASSERT_EQ(BitonalRows(open()).bytes, rows.bytes) << columns;
    }
}

TEST_F(CalsWriting, EveryRefusedByteIsAFailure) {
  Rows rows(9, 16, randomBytes(18, 1));
  prepare(rows);
  ASSERT_EQ(write(rows), 1);
  // The room grows from one byte less than the header to one byte less than the whole file, so
  // each byte of the codes is the first refused one once.
  for (std::size_t room = 2047; room < readFile(path_).size(); ++room) {
    MemoryStream stream;
    stream.failingAt(room).open(stream.Write);
    prepare(rows, &stream);
    EXPECT_EQ(write(rows), 0) << room;
    EXPECT_EQ(stream.timesClosed(), 1);
  }
}

TEST_F(CalsWriting, StoppedOrFailedWriteLeavesNoFile) {
  Orvi::FormatCodecCorrelation const place;
  Rows stopped(4, 8), failing(4, 8);
  stopped.stoppingRow = failing.failingRow = 2;
  // Counting everything in the folder also reveals temporary or side files, not just a leftover
  // picture.
  auto const numFiles = [&] {
    return std::distance(std::filesystem::directory_iterator(folder_.path()), {});
  };
  auto const before = numFiles();
  prepare(stopped);
  EXPECT_TRUE(frame_->setProperty(&place));
  EXPECT_EQ(write(stopped), 0);
  prepare(failing);
  EXPECT_EQ(errorOfWriting(failing), 8);
  EXPECT_EQ(numFiles(), before);
}

TEST_F(CalsWriting, ExistingFileStaysAndTheTryIsUsedUp) {
  writeFile(path_, "old");
  Rows rows(1, 8);
  prepare(rows);
  auto const thrown = thrownBy([&] { write(rows); });
  ASSERT_TRUE(thrown);
  EXPECT_EQ(thrown->getMessage().toUtf8(), "Bad File name. Cannot open file.");
  // The failed attempt uses up the target, so a second write fails with error 5 instead of trying
  // to open the file again.
  EXPECT_EQ(errorOfWriting(rows), 5);
  EXPECT_EQ(readFile(path_).size(), 3u);
}

TEST_F(CalsWriting, NumbersThatTheHeaderWouldCutAreRefused) {
  Orvi::BitonalModel const model;
  // The header has six digits for each dimension, which makes 999999 the largest number that fits.
  EXPECT_TRUE(codec_.isEncodableImage(model, {999999, 999999}));
  EXPECT_FALSE(codec_.isEncodableImage(model, {1, 1000000}));
  Rows wide(1, 1000000);
  prepare(wide);
  EXPECT_EQ(errorOfWriting(wide), 9);
  EXPECT_FALSE(std::filesystem::exists(path_));

  CalsDensityProperty given(200);
  // The property itself refuses fractions, values beyond an int, and NaN, as well as differing
  // densities for x and y.
  for (double const value : {150.5, 3e9, std::numeric_limits<double>::quiet_NaN()})
    EXPECT_FALSE(given.setValues(value, value)) << value;
  EXPECT_FALSE(given.setValues(300, 200));
  // The property accepts these whole numbers, but the frame refuses them because the record has
  // four digits, for 0 to 9999.
  for (int const value : {-1, 10000}) {
    EXPECT_TRUE(given.setValues(value, value));
    EXPECT_FALSE(frame_->setProperty(&given));
  }
  // Refused properties leave the frame's 300 untouched, while a reset puts 200 in its place.
  EXPECT_EQ(density(), 300);
  frame_->resetProperties();
  EXPECT_EQ(density(), 200);
}

TEST_F(CalsWriting, CopyKeepsTextsDensityAndPlace) {
  output_ = specifier(folder_ / "first.cal");
  Rows rows(2, 8);
  prepare(rows);
  CodecSupport::Property const notes(frame_->getProperty(Orvi::StringBuffer(L"notes:")));
  // The byte 0xDF must come through as a single byte, and the colon within the text must not be
  // taken for the end of the key.
  dynamic_cast<CalsStringProperty&>(*notes).setValue(
      Orvi::AsciiStringBuffer("Ma\xDF 1:5"));
  CalsDensityProperty const fine(400);
  Orvi::FormatCodecCorrelation place;
  place.setInsertionPoint({100.0, 200.0, 0.0});
  EXPECT_TRUE(frame_->setProperty(notes.get()) && frame_->setProperty(&fine) &&
              frame_->setProperty(&place));
  ASSERT_EQ(write(rows), 1);

  Orvi::FileReadDescriptor source(output_, &codec_);
  Orvi::FileWriteDescriptor copy(&codec_);
  copy.setFileSpecifier(specifier(folder_ / "copy.cal"));
  copy.createImageFrame(*source.dataModel(), {8, 2});
  // Takes the notes, density and place over from the source; the frame has to exist before it can
  // receive them.
  copy.setProperties(&source);
  ASSERT_GT(copy.writeImageFrame(source.read()), 0);

  Bytes const copied = readFile(folder_ / "copy.cal");
  EXPECT_EQ(copied, readFile(output_.path()));
  // Records 9 and 10 start at 9 * 128 = 1152 and 10 * 128 = 1280.
  EXPECT_EQ(std::string(&copied[1152], &copied[1166]), "rdensty: 0400 ");
  EXPECT_EQ(std::string(&copied[1280], &copied[1295]), "notes: Ma\xDF 1:5 ");
  Orvi::FileReadDescriptor const again(specifier(folder_ / "copy.cal"), &codec_);
  CodecSupport::Property const found(again.getProperty(place.getIdentifier()));
  ASSERT_TRUE(found);
  Orvi::Point3d corner;
  dynamic_cast<Orvi::FormatCodecCorrelation&>(*found).getInsertionPoint(corner);
  EXPECT_EQ(std::pair(corner.x, corner.y), std::pair(100.0, 200.0));
}

}  // namespace
