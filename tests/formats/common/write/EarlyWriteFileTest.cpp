#include <gtest/gtest.h>

#include "core/file/FileWriteDescriptor.h"
#include "core/model/RgbGrayModel.h"
#include "core/property/FormatCodecCorrelation.h"
#include "formats/OrviFormatCodecLibrary.h"
#include "tests/support/Bytes.h"
#include "tests/support/FullDisk.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using namespace testsupport;
using Library = OrviFormatCodecLibrary;

namespace {

class EarlyWriting : public SessionTest,
                     public testing::WithParamInterface<Library::AvailableFormats> {
 protected:
  /// With a world file, where there is a place for one.
  int write(int failingRow = -1) {
    Orvi::Size const size(64, 64);
    Orvi::RgbGrayModel const model;
    target_.createImageFrame(model, size);
    Orvi::FormatCodecCorrelation const place;
    target_.setProperty(&place);
    auto* const rows = new MemoryRows(size, model, randomBytes(64 * 64, 1));
    return target_.writeImageFrame(&rows->failingAt(failingRow));
  }
  bool name() { return target_.setFileSpecifier(specifier(output_ / "a.img")); }
  auto numFiles() const {
    return std::distance(std::filesystem::directory_iterator(output_.path()), {});
  }

  TemporaryFolder const output_;
  Orvi::FileWriteDescriptor target_{Library::getFormatCodec(GetParam())};
};

TEST_P(EarlyWriting, ANamedFileGoesWithoutAFrame) {
  ASSERT_TRUE(name());
  EXPECT_EQ(numFiles(), 1);
  target_.closeFile();
  EXPECT_EQ(numFiles(), 0);
}

TEST_P(EarlyWriting, AnOldFileStays) {
  writeFile(output_ / "a.img", "old");
  EXPECT_FALSE(name());
  EXPECT_EQ(write(), 0);
  target_.closeFile();
  EXPECT_EQ(readFile(output_ / "a.img").size(), 3u);
}

TEST_P(EarlyWriting, FailuresLeaveNothingAndCanBeTriedAgain) {
  ASSERT_TRUE(name());
  target_.createImageFrame(Orvi::RgbGrayModel(), {2, 2});
  EXPECT_TRUE(thrownBy([&] {
    target_.writeImageFrame(new MemoryRows({1, 1}, Orvi::RgbGrayModel()));
  }));
  EXPECT_EQ(numFiles(), 0);

  EXPECT_TRUE(thrownBy([&] { write(5); }));
  EXPECT_EQ(numFiles(), 0);

  struct Stop : Orvi::ProgressCallbackInterface {
    bool onProcessRow(int, int) override { return false; }
  } stop;
  session_.registerProgressCallback(&stop);
  EXPECT_EQ(write(), 0);
  session_.registerProgressCallback(nullptr);
  EXPECT_EQ(numFiles(), 0);

  EXPECT_EQ(testsupport::withRoomFor(4150, [&] { return write(); }), 0);
  EXPECT_EQ(numFiles(), 0);

  EXPECT_EQ(write(), 1);
  target_.closeFile();
  EXPECT_EQ(numFiles(), 2);
}

TEST_P(EarlyWriting, AClientsStreamGetsTheSameBytesAndStaysOpen) {
  ASSERT_TRUE(name());
  ASSERT_EQ(write(), 1);
  Bytes const file = readFile(output_ / "a.img");
  MemoryStream stream;
  target_.setOutputStream(&stream.failingAt(file.size() - 1));
  EXPECT_EQ(write(), 0);
  stream.failingAt(file.size());
  EXPECT_EQ(write(), 1);
  target_.closeFile();
  EXPECT_EQ(stream.bytes(), file);
  EXPECT_EQ(stream.timesClosed(), 0);
}

INSTANTIATE_TEST_SUITE_P(Codecs, EarlyWriting,
                         testing::Values(Library::Pcx, Library::Targa),
                         [](auto const& info) {
                           return info.param == Library::Pcx ? "Pcx" : "Targa";
                         });

}  // namespace
