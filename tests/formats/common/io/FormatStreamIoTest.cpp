#include <gtest/gtest.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <random>
#include <vector>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/common/io/OutputFile.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

namespace {

using testsupport::readFile;
using testsupport::specifier;
using testsupport::writeFile;
using Bytes = std::vector<std::uint8_t>;
constexpr auto fromStart = FormatStreamIo::FromStart;
constexpr auto fromEnd = FormatStreamIo::FromEnd;
constexpr auto fromCurrent = FormatStreamIo::FromCurrent;

class FileStream : public testing::Test {
 protected:
  testsupport::TemporaryFolder const folder_;
  std::filesystem::path const path_ = folder_ / "file.bin";
};

TEST_F(FileStream, ReadsAndSeeksLikeAPlainFile) {
  int const size = 30000;
  Bytes const content = testsupport::randomBytes(size, 1);
  writeFile(path_, content);
  FormatStreamIo stream(specifier(path_));
  ASSERT_TRUE(stream.open(FormatStreamIo::Read));
  std::mt19937 random(2);
  int position = 0;
  for (int i = 0; i < 5000; ++i) {
    if (random() % 2 == 0) {
      int const count = static_cast<int>(random() % (random() % 4 ? 100 : 20000)) + 1;
      Bytes bytes(static_cast<std::size_t>(count));
      int got = 0;
      stream.read(count, bytes.data(), got);
      int const there = std::min(count, size - position);
      ASSERT_EQ(got, there > 0 ? there : -1);
      ASSERT_TRUE(std::equal(bytes.begin(), bytes.begin() + std::max(there, 0),
                             content.begin() + position));
      position += std::max(there, 0);
    } else {
      int const target = static_cast<int>(random() % size);
      int const near =
          std::clamp(position + static_cast<int>(random() % 200) - 100, 0, size);
      switch (random() % 4) {
        case 0:
          position = random() % 2 ? target : near;
          ASSERT_EQ(stream.seek(position, fromStart), position);
          break;
        case 1:
          ASSERT_EQ(stream.seek(target - size, fromEnd), position = target);
          break;
        case 2:
          ASSERT_EQ(stream.seek(near - position, fromCurrent), near);
          position = near;
          break;
        case 3:
          ASSERT_EQ(stream.seek(0, fromCurrent), position);
      }
    }
  }
  EXPECT_TRUE(stream.reset());
  EXPECT_EQ(stream.seek(0, fromCurrent), 0);
  EXPECT_FALSE(stream.write(1, content.data()));
}

TEST_F(FileStream, PatchesWhatItWrote) {
  Bytes const head(10, 'a'), big(9000, 'b');
  FormatStreamIo stream;
  stream.open(specifier(path_), true);
  EXPECT_TRUE(stream.write(10, head.data()));
  EXPECT_EQ(stream.seek(0, fromCurrent), 10);
  EXPECT_EQ(stream.size(), 10);
  EXPECT_TRUE(stream.write(9000, big.data()));
  EXPECT_EQ(stream.seek(2, fromStart), 2);
  EXPECT_TRUE(stream.write(1, big.data()));
  EXPECT_EQ(stream.seek(-1, fromEnd), 9009);
  EXPECT_TRUE(stream.write(1, head.data()));
  EXPECT_TRUE(stream.reset());
  stream.close();
  EXPECT_FALSE(stream.failed());

  Bytes expected(9010, 'b');
  std::fill_n(expected.begin(), 10, 'a');
  expected[2] = 'b';
  expected.back() = 'a';
  EXPECT_EQ(readFile(path_), expected);

  EXPECT_FALSE(stream.open(FormatStreamIo::Write));
  EXPECT_TRUE(stream.open(FormatStreamIo::Read));
  EXPECT_EQ(stream.size(), 9010);

  FormatStreamIo second;
  EXPECT_NE(testsupport::thrownBy([&] { second.open(specifier(path_), true); }), nullptr);
  EXPECT_EQ(readFile(path_), expected);
  EXPECT_FALSE(FormatStreamIo::isWriteableFilename(specifier(path_)));
}

TEST_F(FileStream, ReportsBytesThatWereLostAtTheEnd) {
  Bytes const bytes(6000);
  {
    testsupport::FullDisk const full(5000);
    CodecSupport::OutputFile output;
    ASSERT_TRUE(output.create(specifier(path_)));
    EXPECT_TRUE(output.stream().write(6000, bytes.data()));  // still in the buffer
    EXPECT_FALSE(output.complete());
  }
  EXPECT_FALSE(std::filesystem::exists(path_));
}

TEST_F(FileStream, ReachesBeyondTwoGigabytes) {
  writeFile(path_, "start");
  std::filesystem::resize_file(path_, 3000000000);
  FormatStreamIo stream(specifier(path_));
  EXPECT_EQ(stream.size(), 3000000000);
  EXPECT_EQ(stream.seek(0, fromEnd), -1);
  EXPECT_TRUE(CodecSupport::seekTo(stream, 2999999999));
  std::uint8_t bytes[5];
  int got = 0;
  stream.read(5, bytes, got);
  EXPECT_EQ(got, 1);
  EXPECT_TRUE(CodecSupport::readAt(stream, 0, bytes));
  EXPECT_EQ(bytes[4], 't');
  EXPECT_FALSE(CodecSupport::readAt(stream, 2999999999, bytes));
}

TEST_F(FileStream, DoesNotWaitForPipes) {
  ASSERT_EQ(::mkfifo(path_.c_str(), 0600), 0);
  FormatStreamIo stream(specifier(path_));
  Bytes bytes(8);
  EXPECT_FALSE(CodecSupport::readExactly(stream, bytes));
}

TEST_F(FileStream, TellsFilesFromOtherThings) {
  writeFile(path_, "x");
  EXPECT_TRUE(FormatStreamIo::doesFileExist(specifier(path_)));
  EXPECT_FALSE(FormatStreamIo::doesFileExist(specifier(folder_.path())));
  EXPECT_FALSE(FormatStreamIo::doesFileExist(Orvi::FileSpecifier(
      specifier(path_).string(), Orvi::FileSpecifier::ImageReference)));
  EXPECT_TRUE(FormatStreamIo::isWriteableFilename(specifier(folder_ / "new")));
  EXPECT_FALSE(std::filesystem::exists(folder_ / "new"));
  EXPECT_FALSE(FormatStreamIo::isWriteableFilename(specifier(folder_ / "no" / "folder")));
}

}  // namespace
