/*
 * Puts each codec of the library through the same checks: its texts, writing and reading back, use
 * by several threads, and files that are broken. Small test pictures, black in the upper half and
 * white in the lower, are written by the codecs that can take them and read back as pixels for
 * display. Comparing those pixels, and not the file bytes, lets one test serve formats with
 * different layouts and losses.
 */
#include <gtest/gtest.h>

#include <memory>
#include <random>
#include <thread>
#include <vector>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/ConvertModel.h"
#include "core/model/RgbColor.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"
#include "formats/DEM/DemCorrelation.h"
#include "formats/OrviFormatCodecLibrary.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

// What holds for every format.

namespace {

using namespace Orvi;
using namespace testsupport;
using Bytes = std::vector<std::uint8_t>;

std::string extensionOf(ImageFormatCodec const& codec) {
  StringBuffer text;
  // The first extension serves as the codec's name in messages and file names.
  codec.getExtensionText(0, text);
  return text.toUtf8();
}

template <typename Check>
void forEachCodec(Check check) {
  int const count = OrviFormatCodecLibrary::numberOfCodecs();
  // Without this an empty list of codecs would let all the tests pass unseen.
  ASSERT_GT(count, 0);
  for (int i = 0; i < count; ++i) {
    ImageFormatCodec const& codec = *OrviFormatCodecLibrary::loadFormatCodec(i);
    SCOPED_TRACE(extensionOf(codec));
    check(codec);
  }
}

/// Reads all there is, upright and as pixels to look at.
Bytes look(FileSpecifier const& file, ImageFormatCodec const& codec) {
  FileReadDescriptor source(file, &codec);
  ConvertModel rows(source.scaledRead(1.0, Resample::NearestNeighbor), false);
  // A row buffer may be longer than its pixels. Only width times pixel bytes is kept, so padding
  // can't upset the comparison of two readings.
  int const pixelBytes = DataModel::bitsPerPixel(rows.dataModel()->bitsPerPixel()) / 8;
  Bytes pixels;
  DataBuffer row(rows.bytesPerRow());
  while (rows.rowsRemaining() > 0) {
    rows.getNextRow(row);
    pixels.insert(pixels.end(), row.dataPtr(),
                  row.dataPtr() + rows.size().width * pixelBytes);
  }
  return pixels;
}

/// A picture that is black above and white below.
struct Picture {
  // One byte value fills a whole row, so the picture is the same for any pixel width and byte
  // order.
  char const* name;
  std::unique_ptr<DataModel> model;
  std::uint8_t black, white;  // every byte of such a row
};

std::vector<Picture> pictures() {
  RgbColor colors[256];
  // The palette runs backwards, so index 255 is black and 0 is white. A codec that loses the
  // palette and takes indexes for greys would show the halves swapped.
  for (int i = 0; i < 256; ++i) colors[i] = RgbColor(255 - i, 255 - i, 255 - i);
  std::vector<Picture> all;
  all.push_back({"grey", std::make_unique<RgbGrayModel>(), 0, 255});
  all.push_back({"rgb", std::make_unique<RgbModel>(24), 0, 255});
  all.push_back({"palette", std::make_unique<RgbPaletteModel>(8, 256, colors), 255, 0});
  all.push_back(
      {"bitonal", std::make_unique<BitonalModel>(BitonalModel::whiteBlack()), 255, 0});
  // Its white is 48.56, which is beyond 1 also in whole units.
  all.push_back({"float", std::make_unique<RgbGrayModel32f>(), 0, 0x42});
  return all;
}

/// Elevations aren't written without their place on the map.
void setRequiredProperties(FileWriteDescriptor& target) {
  // Codecs that need nothing more are left alone; the rest get a place in UTM zone 33 north.
  if (target.requiredPropertiesSet()) return;
  DemCorrelation place;
  place.setHorizontalEPSGCode(32633);
  place.setGeoDescription(AsciiStringBuffer("Test"));
  target.setProperty(&place);
}

// 37 pixels don't fill whole bytes at one bit each, nor a multiple of four bytes at 24 bits, so
// mistakes in row padding show. The even height gives two halves of exactly 10 rows.
Size const size(37, 20);

bool writes(ImageFormatCodec const& codec, Picture const& picture) {
  return (codec.codecCapability() & ImageFormatCodec::CanWrite) != 0 &&
         codec.isEncodableImage(*picture.model, size);
}

class EveryCodec : public SessionTest {
 protected:
  // Returns 0 if the file can't be set and otherwise the answer of writeImageFrame, which callers
  // expect to be above 0. The properties are set once the frame is described and before any pixels
  // are written.
  int write(ImageFormatCodec const& codec, Picture const& picture,
            FileSpecifier const& file) {
    // Made only to learn the length of a row; the rows with the pixels are made at the end.
    auto rows = std::make_unique<MemoryRows>(size, *picture.model);
    Bytes pixels(static_cast<std::size_t>(rows->bytesPerRow()) * size.height,
                 picture.white);
    std::fill_n(pixels.begin(), pixels.size() / 2, picture.black);
    FileWriteDescriptor target(&codec);
    if (!target.setFileSpecifier(file)) return 0;
    target.createImageFrame(*picture.model, size);
    setRequiredProperties(target);
    return target.writeImageFrame(new MemoryRows(size, *picture.model, pixels));
  }
};

TEST_F(EveryCodec, HasTexts) {
  forEachCodec([](ImageFormatCodec const& codec) {
    StringBuffer name, description;
    EXPECT_TRUE(codec.getFormatName(name) && codec.getDescriptionText(description));
    EXPECT_FALSE(name.isZero() || description.isZero());
    // The text is filled beforehand, so a codec that leaves it untouched is found out. One without
    // a notice has to empty it.
    AsciiStringBuffer const ofAnother("another's");
    StringBuffer notice = ofAnother;  // not every format has one
    codec.getCopyrightText(notice);
    EXPECT_NE(notice.toUtf8(), ofAnother.toUtf8());
    EXPECT_GT(codec.getNumExtensions(), 0);
    for (int i = 0; i < codec.getNumExtensions(); ++i) {
      StringBuffer extension;
      EXPECT_TRUE(codec.getExtensionText(i, extension) && !extension.isZero()) << i;
    }
    unsigned int major = 0, minor = 0;
    codec.getApiVersionInfo(major, minor);
    EXPECT_EQ(major, 7u);
  });
}

TEST_F(EveryCodec, WritesWhatItSaysAndUpright) {
  forEachCodec([&](ImageFormatCodec const& codec) {
    for (Picture const& picture : pictures()) {
      if (!writes(codec, picture)) continue;
      SCOPED_TRACE(picture.name);
      auto const path = folder_ / (picture.name + ('.' + extensionOf(codec)));
      // A failed assertion leaves only this lambda: the codec's other pictures are skipped, and
      // the next codec still gets its turn.
      ASSERT_GT(write(codec, picture, specifier(path)), 0);
      EXPECT_EQ(codec.isDecodableFile(specifier(path), nullptr), 0);
      Bytes const seen = look(specifier(path), codec);
      ASSERT_FALSE(seen.empty());
      // The limits leave room for lossy compression. The first byte is in the top row, and the
      // middle one begins row 10, the first white row; a picture upside down fails both.
      EXPECT_LT(seen[0], 20);
      EXPECT_GT(seen[seen.size() / 2], 235);
    }
  });
}

TEST_F(EveryCodec, ServesSeveralThreads) {
  forEachCodec([&](ImageFormatCodec const& codec) {
    for (Picture const& picture : pictures()) {
      if (!writes(codec, picture)) continue;
      SCOPED_TRACE(picture.name);
      // There is no dot before the extension here, so reading can't depend on it.
      std::string const name = extensionOf(codec) + picture.name;
      write(codec, picture, specifier(folder_ / name));
      // Read before the threads start, as the measure for all of them.
      Bytes const seen = look(specifier(folder_ / name), codec);
      std::vector<std::thread> threads;
      for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&, thread] {
          // An exception that leaves a thread ends the whole process, so it is caught here and
          // reported as a failure.
          auto const thrown = thrownBy([&] {
            for (int i = 0; i < 5; ++i) {
              EXPECT_EQ(look(specifier(folder_ / name), codec), seen);
              // Each thread does 5 rounds, so the numbers 0 to 4, 10 to 14 and so on up to 34 are
              // not used twice.
              auto const own = folder_ / (name + std::to_string(10 * thread + i));
              EXPECT_GT(write(codec, picture, specifier(own)), 0);
              EXPECT_EQ(look(specifier(own), codec), seen);
            }
          });
          EXPECT_FALSE(thrown);
        });
      // The threads refer to names and pixels of this pass, so they must end before it does.
      for (std::thread& thread : threads) thread.join();
    }
  });
}

TEST_F(EveryCodec, SurvivesWhatIsNoImage) {
  // A fixed seed repeats the same damage in each run. The codecs share the sequence, so adding one
  // changes the damage for those after it.
  std::mt19937 random(1);
  forEachCodec([&](ImageFormatCodec const& codec) {
    // Nothing at all, a single byte, zeros and noise; these are tried on codecs that can't write
    // as well.
    std::vector<Bytes> files = {{}, {'B'}, Bytes(3000), randomBytes(3000, 1)};
    auto const readSomeRows = [&](FileSpecifier const& file) {
      FileReadDescriptor source(file, &codec);
      std::unique_ptr<RowProviderInterface> const rows(source.read());
      DataBuffer row(rows->bytesPerRow());
      // A damaged header may claim a huge height, so no more rows are read than a sound picture
      // has.
      for (int i = 0; i < size.height && rows->rowsRemaining() > 0; ++i)
        rows->getNextRow(row);
    };
    for (Picture const& picture : pictures()) {
      auto const path = folder_ / (extensionOf(codec) + picture.name);
      if (!writes(codec, picture)) continue;
      write(codec, picture, specifier(path));
      Bytes const whole = readFile(path);
      // One cut goes deep into the file, the other takes only its last byte.
      for (std::size_t const bytes : {whole.size() / 3, whole.size() - 1})
        files.emplace_back(whole.begin(), whole.begin() + bytes);
      // Up to three bytes change in each copy, all within the first 200, where a header is likely
      // to be hit.
      for (int i = 0; i < 20; ++i) {
        files.push_back(whole);
        for (int byte = 0; byte < 3; ++byte)
          files.back()[random() % std::min<std::size_t>(whole.size(), 200)] = random();
      }
    }
    auto const path = folder_ / ("damaged." + extensionOf(codec));
    for (Bytes const& bytes : files) {
      writeFile(path, bytes);
      // This call stands outside thrownBy: for any content it must answer and not throw.
      int const answer = codec.isDecodableFile(specifier(path), nullptr);
      EXPECT_TRUE(answer >= 0 && answer <= 3);
      // Whether reading throws is left open, since some damage still leaves a readable picture.
      // What counts is that the process goes on.
      thrownBy([&] { readSomeRows(specifier(path)); });
    }
  });
}

}  // namespace
