#include <gtest/gtest.h>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/RgbGrayModel.h"
#include "core/property/FormatCodecCorrelation.h"
#include "formats/common/CodecSupport.h"
#include "formats/JFIF/JfifFormatCodec.h"
#include "formats/PNG/PngFormatCodec.h"
#include "tests/support/FullDisk.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

// How the writers that go through an EncoderOutput end.

namespace {

using namespace testsupport;
using std::filesystem::exists;
using Bytes = std::vector<std::uint8_t>;

struct Format {
  char const* extension;
  char const* worldExtension;
  Orvi::ImageFormatCodec const* codec;
};

PngFormatCodec const png{};
JfifFormatCodec const jfif{};

class Encoders : public SessionTest, public testing::WithParamInterface<Format> {
 protected:
  /// With a place on the map.
  void describe() {
    target_.createImageFrame(Orvi::RgbGrayModel(), {16, 16});
    Orvi::FormatCodecCorrelation place;
    place.setInsertionPoint({100, 200, 0});
    target_.setProperty(&place);
  }

  int write(int height = 16) {
    return target_.writeImageFrame(
        new MemoryRows({16, height}, Orvi::RgbGrayModel(), randomBytes(16 * height, 1)));
  }

  int failureOfWrite(int height = 16) {
    return typeThrownBy<Orvi::FormatCodecException>([&] { write(height); });
  }

  std::filesystem::path const image_ =
      folder_ / (std::string("a.") + GetParam().extension);
  std::filesystem::path const world_ =
      folder_ / (std::string("a.") + GetParam().worldExtension);
  Orvi::FileWriteDescriptor target_{GetParam().codec};
};

TEST_P(Encoders, LeaveNothingUntilTheyHaveWrittenAll) {
  writeFile(world_, "old");
  ASSERT_TRUE(target_.setFileSpecifier(specifier(image_)));
  describe();
  auto const isAsBefore = [&] {
    return !exists(image_) && readFile(world_) == Bytes{'o', 'l', 'd'};
  };
  EXPECT_EQ(failureOfWrite(15), 3);
  EXPECT_TRUE(isAsBefore());

  struct Stop : Orvi::ProgressCallbackInterface {
    bool onProcessRow(int, int) override { return false; }
  } stop;
  session_.registerProgressCallback(&stop);
  EXPECT_EQ(write(), 0);
  session_.registerProgressCallback(nullptr);
  EXPECT_TRUE(isAsBefore());

  // A disk with room for the world file, and not for the last flush.
  EXPECT_EQ(testsupport::withRoomFor(250, [&] { return failureOfWrite(); }), 8);
  EXPECT_TRUE(isAsBefore());

  EXPECT_EQ(write(), 1);
  EXPECT_EQ(write(), 0) << "a second frame";
  Orvi::FileReadDescriptor const source(specifier(image_), GetParam().codec);
  CodecSupport::Property const place(
      source.getProperty(Orvi::FormatCodecPropertyInterface::CorrelationProperty));
  ASSERT_TRUE(place);
  Orvi::Point3d corner;
  dynamic_cast<Orvi::FormatCodecCorrelation&>(*place).getInsertionPoint(corner);
  EXPECT_DOUBLE_EQ(corner.x, 100);
}

TEST_P(Encoders, LeaveAnExistingPictureAndItsPlaceAlone) {
  writeFile(image_, "x");
  target_.setFileSpecifier(specifier(image_));
  describe();
  int answer = 0;
  thrownBy([&] { answer = write(); });
  target_.closeFile();
  EXPECT_EQ(answer, 0);
  EXPECT_EQ(readFile(image_), Bytes{'x'});
  EXPECT_FALSE(exists(world_));
}

TEST_P(Encoders, LeaveNoFileWithoutAFrame) {
  describe();
  EXPECT_EQ(write(), 0) << "nowhere to write to";
  target_.setFileSpecifier(specifier(image_));
  target_.closeFile();
  EXPECT_FALSE(exists(image_));
}

TEST_P(Encoders, GoOnWhereAStreamStandsAndReportAFullOne) {
  MemoryStream stream;
  stream.open(MemoryStream::Write);
  stream.write(3, Bytes{1, 2, 3}.data());
  target_.setOutputStream(&stream);
  describe();
  EXPECT_EQ(write(), 1);
  EXPECT_EQ(Bytes(stream.bytes().begin(), stream.bytes().begin() + 3), (Bytes{1, 2, 3}));
  EXPECT_EQ(stream.timesClosed(), 1);

  stream.failingAt(stream.bytes().size() - 4).open(MemoryStream::Write);
  target_.setOutputStream(&stream);
  describe();
  EXPECT_EQ(failureOfWrite(), 8);
}

INSTANTIATE_TEST_SUITE_P(, Encoders,
                         testing::Values(Format{"png", "pgw", &png},
                                         Format{"jpg", "jgw", &jfif}),
                         [](auto const& info) { return info.param.extension; });

}  // namespace
