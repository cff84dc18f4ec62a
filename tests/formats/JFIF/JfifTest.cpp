/*
 * Checks the JFIF codec in both directions without sample files. For reading, Jpeg puts together a
 * tiny file byte by byte, so that each pixel can be worked out by hand, and pixels() decodes it
 * through a descriptor. For writing, written() encodes rows into a memory stream, and segmentsOf()
 * takes the result apart to show which tables, density and comments were stored. The other tests
 * cut, inflate or break the input and look at the number of the exception.
 */
#include <gtest/gtest.h>

#include <bit>

#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/JFIF/JfifFormatCodec.h"
#include "formats/JFIF/JfifProperties.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

namespace {

using namespace testsupport;
using Bytes = std::vector<std::uint8_t>;
using Property = Orvi::FormatCodecPropertyInterface;
using Provider = std::unique_ptr<Orvi::RowProviderInterface>;

enum Marker : std::uint8_t {
  Baseline = 0xC0,
  Progressive = 0xC2,
  Huffman = 0xC4,
  Arithmetic = 0xC9,
  Scan = 0xDA,
  Quantization = 0xDB,
  Jfif = 0xE0,
  Comment = 0xFE,
};

Bytes operator+(Bytes left, Bytes const& right) {
  left.insert(left.end(), right.begin(), right.end());
  return left;
}

// Keeps the low 16 bits, high byte first: 300 gives 1, 44.
Bytes big(std::size_t number) {
  return {std::uint8_t(number >> 8), std::uint8_t(number)};
}

// The length counts its own two bytes but not the marker, so three bytes of data give 5, and at
// most 65533 bytes fit.
Bytes segment(Marker marker, Bytes const& data) {
  return Bytes{0xFF, marker} + big(data.size() + 2) + data;
}

/// The data of the segments with that marker, up to the first scan.
std::vector<Bytes> segmentsOf(Bytes const& file, Marker marker) {
  std::vector<Bytes> found;
  // Starts behind the two bytes that open the file and steps over a marker and its length each
  // time. The file must have a scan, with nothing but complete segments before it, or the walk
  // runs past the end.
  for (auto at = file.begin() + 2; at[1] != Scan; at += 2 + (at[2] << 8 | at[3]))
    if (at[1] == marker) found.emplace_back(at + 4, at + 2 + (at[2] << 8 | at[3]));
  return found;
}

/// A file of flat blocks, one below the other, made without libjpeg.
struct Jpeg {
  /// A level for each component, the same count in each.
  std::vector<Bytes> blocks = {{200}};
  Marker kind = Baseline;
  Bytes segments = {};
  // A block is 8 by 8 pixels, so these show the first column of a single block. A greater height
  // needs more blocks, or the codes end too early.
  int width = 1, height = 8;

  std::uint8_t components() const { return std::uint8_t(blocks[0].size()); }

  /// A difference of levels is four bits of length and its own; the end of a block is 0.
  Bytes codes() const {
    std::vector<bool> bits;
    // Sends the highest of the `count` bits first; with a count of 0 it sends nothing.
    auto const put = [&](int value, int count) {
      while (count-- > 0) bits.push_back(value >> count & 1);
    };
    // The first block of each component is compared with 128, the level that a coefficient of 0
    // stands for.
    Bytes before(components(), 128);
    for (Bytes const& block : blocks)
      for (std::size_t i = 0; i < block.size(); ++i) {
        // A first level of 200 gives a step of 72, which takes 7 bits. What is sent is 0111,
        // 1001000 and the end 0, and with the padding that makes 0x79 0x0F.
        int const step = block[i] - std::exchange(before[i], block[i]);
        int const length = std::bit_width(unsigned(std::abs(step)));
        put(length, 4);
        // JPEG sends a negative step as the low bits of the step less one: 3 gives 11, and -3
        // gives 00.
        put(step < 0 ? step - 1 : step, length);
        // A progressive scan made here holds only the first coefficient of each block, so there is
        // no end of a block to send.
        if (kind != Progressive) put(0, 1);
      }
    Bytes bytes;
    for (std::size_t at = 0; at < bits.size(); at += 8) {
      bytes.push_back(0);
      // Places behind the last bit are filled with ones, as JPEG asks.
      for (std::size_t i = at; i < at + 8; ++i)
        bytes.back() = bytes.back() << 1 | (i >= bits.size() || bits[i]);
      // Without the zero behind it, a 0xFF among the codes would be taken for the start of a
      // marker.
      if (bytes.back() == 0xFF) bytes.push_back(0);
    }
    return bytes;
  }

  Bytes scan() const {
    Bytes header{components()};
    for (std::uint8_t i = 1; i <= components(); ++i) header = header + Bytes{i, 0};
    return segment(Scan,
                   header + Bytes{0, std::uint8_t(kind == Progressive ? 0 : 63), 0}) +
           codes();
  }

  Bytes bytes() const {
    Bytes frame = Bytes{8} + big(height) + big(width) + Bytes{components()};
    for (std::uint8_t i = 1; i <= components(); ++i) frame = frame + Bytes{i, 0x11, 0};
    // The first coefficient of a flat block is 8 times its level, so a quantizer of 8 makes one
    // level a step of 1. The first Huffman table has nine codes of four bits for 0 to 8, so that a
    // length is its own code. The second has a single code of one bit, for the end of a block.
    return Bytes{0xFF, 0xD8} + segments + segment(Quantization, Bytes{0} + Bytes(64, 8)) +
           segment(kind, frame) +
           segment(Huffman,
                   Bytes{0, 0, 0, 0, 9} + Bytes(12) + Bytes{0, 1, 2, 3, 4, 5, 6, 7, 8}) +
           segment(Huffman, Bytes{0x10, 1} + Bytes(16)) + scan();
  }
};

Bytes const endOfImage{0xFF, 0xD9};

Bytes jfif(std::uint8_t unit, int x, int y) {
  return Bytes{'J', 'F', 'I', 'F', 0, 1, 1, unit} + big(x) + big(y) + Bytes{0, 0};
}

template <typename Call>
int failureOf(Call call) {
  return typeThrownBy<Orvi::FormatCodecException>(call);
}

class JfifFiles : public SessionTest {
 protected:
  // Each call writes to the same path, so a file has to be read before the next one is stored.
  Orvi::FileSpecifier stored(Bytes const& bytes) {
    writeFile(folder_ / "a.jpg", bytes);
    return specifier(folder_ / "a.jpg");
  }

  Bytes pixels(Bytes const& bytes) {
    Orvi::FileReadDescriptor source(stored(bytes), &codec_);
    return collectRows(Provider(source.read()));
  }

  /// `prepare` is given the descriptor when it has a frame.
  template <typename Prepare>
  Bytes written(MemoryRows* rows, Prepare prepare) {
    // The order matters: the rows give the model and size of the frame, `prepare` needs that
    // frame, and only then are the rows handed over. Nothing here deletes them afterwards.
    MemoryStream stream;
    stream.open(MemoryStream::Write);
    Orvi::FileWriteDescriptor target(&codec_);
    target.setOutputStream(&stream);
    target.createImageFrame(*rows->dataModel(), rows->size());
    prepare(target);
    EXPECT_EQ(target.writeImageFrame(rows), 1);
    return stream.bytes();
  }

  Bytes writtenWith(std::vector<Property const*> const& properties) {
    return written(new MemoryRows({1, 1}, Orvi::RgbGrayModel()), [&](auto& target) {
      for (Property const* property : properties)
        EXPECT_TRUE(target.setProperty(property));
    });
  }

  JfifFormatCodec const codec_{};
};

TEST_F(JfifFiles, AreGreyOrOpaqueRgb) {
  // A grey pixel is one byte and the rest of its row is zeros. In the second case red is 100 +
  // 1.402 * 50 = 170. With four components, each colour is scaled by the last one: 100 * 128 / 255
  // gives 50.
  std::pair<Bytes, Bytes> const cases[] = {
      {{200}, {200, 0, 0, 0}},
      {{100, 128, 178}, {170, 64, 100, 255}},
      {{255, 100, 1, 128}, {128, 50, 1, 255}},
  };
  for (auto const& [levels, pixel] : cases)
    for (Marker const kind : {Baseline, Progressive}) {
      Bytes const rows = pixels(Jpeg{{levels}, kind}.bytes() + endOfImage);
      EXPECT_EQ(Bytes(rows.begin(), rows.begin() + 4), pixel);
    }
  EXPECT_EQ(failureOf([&] { pixels(Jpeg{{{1, 2}}}.bytes() + endOfImage); }), 7);
}

TEST_F(JfifFiles, AreJudgedByTheirHeaders) {
  auto const probe = [&](Bytes const& bytes, std::size_t count = 1000) {
    Bytes const start(bytes.begin(), bytes.begin() + std::min(count, bytes.size()));
    return codec_.isDecodableFile(stored(start), nullptr);
  };
  // The quantization table of this file ends at byte 71 and the frame header at 84. A cut at 40
  // therefore hides what kind of file it is, while one at 90 falls into the Huffman table behind
  // the frame.
  Bytes const good = Jpeg().bytes();
  EXPECT_EQ(probe(good), 0);
  EXPECT_EQ(probe(Jpeg{.kind = Arithmetic}.bytes()), 1);
  EXPECT_EQ(probe(good, 3), 2);
  EXPECT_EQ(probe(good, 40), 2);
  EXPECT_EQ(probe(good, 90), 3);
}

TEST_F(JfifFiles, GiveTheRowAtWhichTheIteratorStands) {
  // Rows 0 to 7 come from the first block and row 8 from the second, of which nine rows leave just
  // one line.
  MemoryStream stream(Jpeg{.blocks = {{10}, {20}}, .height = 9}.bytes() + endOfImage);
  stream.inPiecesOf(3).open(MemoryStream::Read);
  std::unique_ptr<Orvi::ReadImageFileInterface> const file(codec_.openImage(&stream));
  // The caller owns each frame, and deleting one must leave the file able to give another.
  delete file->getFrame(0);
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(file->getFrame(0));
  for (int time = 0; time < 2; ++time) {
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    ASSERT_TRUE(rows->beginReadingRows());
    // The steps lead to row 7, to row 7 again, to row 8 and then behind the last row, where the
    // buffer shows 0.
    for (auto const& [steps, level] : {std::pair{7, 10}, {0, 10}, {1, 20}, {1, 0}}) {
      for (int i = 0; i < steps; ++i) rows->incrementRowPointer();
      Orvi::DataBuffer row(1);
      rows->getRow(&row);
      EXPECT_EQ(row.dataPtr()[0], level);
    }
    rows->doneReadingRows();
  }
  EXPECT_EQ(stream.timesClosed(), 0);
}

TEST_F(JfifFiles, ThatAreCutDecodeToTheirEndInSilence) {
  // By default libjpeg prints its warnings to stderr, and a file that ends early causes one.
  testing::internal::CaptureStderr();
  Bytes const rows = pixels(Jpeg{.height = 100}.bytes());
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  // 100 rows of 8 bytes each, though the file has codes for the first 8 rows only.
  ASSERT_EQ(rows.size(), 800u);
  EXPECT_EQ(rows[0], 200);
}

TEST_F(JfifFiles, DecodeNothingAfterAnError) {
  struct Breaking : MemoryStream {
    using MemoryStream::MemoryStream;
    void read(int count, unsigned char* bytes, int& got) override {
      MemoryStream::read(count, bytes, got);
      // The count goes up before the test of its value, so this throws at each read that yields
      // nothing.
      if (got < 1 && ++failures)
        throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("gone"));
    }
    int failures = 0;
  } stream(Jpeg{.height = 100}.bytes());
  stream.open(MemoryStream::Read);
  Orvi::FileReadDescriptor source(&stream, &codec_);
  Provider rows(source.read());
  Orvi::DataBuffer row(rows->bytesPerRow());
  auto const thrown = thrownBy([&] { rows->getNextRow(row); });
  ASSERT_TRUE(thrown);
  EXPECT_EQ(thrown->getMessage().toUtf8(), "gone");
  // The second failure comes from the codec itself. The count below stays at 1, which shows that
  // neither this call nor the destructor went back to the stream.
  EXPECT_EQ(failureOf([&] { rows->getNextRow(row); }), 8);
  rows.reset();
  EXPECT_EQ(stream.failures, 1);
}

TEST_F(JfifFiles, OfFewBytesTakeNeitherGigabytesNorMinutes) {
  // A progressive image has to be held as coefficients until its last scan. At two bytes each,
  // 65000 by 65000 of them take more than 8 GB.
  Jpeg const huge{.kind = Progressive, .width = 65000, .height = 65000};
  EXPECT_EQ(failureOf([&] { pixels(huge.bytes()); }), 8);
  Jpeg const small{.kind = Progressive};
  Bytes endless = small.bytes();
  // Each scan is a few bytes long but makes the decoder go over the image once more.
  for (int i = 0; i < 600; ++i) endless = endless + small.scan();
  EXPECT_EQ(failureOf([&] { pixels(endless); }), 8);
  Jpeg talkative;
  for (int i = 0; i < 1500; ++i)
    talkative.segments = talkative.segments + segment(Comment, {'x'});
  Orvi::FileReadDescriptor const source(stored(talkative.bytes()), &codec_);
  std::unique_ptr<CodecSupport::PropertyList> const list(source.newPropertySetIterator());
  EXPECT_EQ(list->numProperties(), 1000);
}

TEST_F(JfifFiles, KeepDensityAndCommentsInACopy) {
  // An empty comment and one of 65533 bytes, the most that a segment holds, are the two ends of
  // the range.
  std::vector<Bytes> const comments{{'h', 'i'}, {}, Bytes(65533, 'x')};
  Jpeg jpeg{.segments = segment(Jfif, jfif(2, 118, 59))};
  for (Bytes const& comment : comments)
    jpeg.segments = jpeg.segments + segment(Comment, comment);
  Orvi::FileReadDescriptor const source(stored(jpeg.bytes()), &codec_);
  Bytes const copy =
      written(new MemoryRows({1, 8}, Orvi::RgbGrayModel()),
              [&](auto& target) { EXPECT_TRUE(target.setProperties(&source)); });
  EXPECT_EQ(segmentsOf(copy, Jfif), std::vector<Bytes>{jfif(2, 118, 59)});
  EXPECT_EQ(segmentsOf(copy, Comment), comments);

  Orvi::StringBuffer name, text;
  codec_.getJfifPropertyName(JfifFormatCodec::Comment, name);
  CodecSupport::Property const first(source.getProperty(name));
  dynamic_cast<JfifComment&>(*first).getValue(text);
  EXPECT_STREQ(reinterpret_cast<char const*>(text.data()), "hi");
}

TEST_F(JfifFiles, WithSquarePixelsOnlyHaveNoDensity) {
  // The first header gives only the ratio 1:1, and the second has a density of 0 in one direction.
  for (Bytes const& header : {jfif(0, 1, 1), jfif(1, 0, 72)}) {
    Orvi::FileReadDescriptor const source(
        stored(Jpeg{.segments = segment(Jfif, header)}.bytes()), &codec_);
    EXPECT_FALSE(CodecSupport::Property(source.getProperty(Property::DensityProperty)));
  }
}

TEST_F(JfifFiles, AreWrittenRedFirst) {
  Bytes const rows = pixels(
      written(new MemoryRows({1, 1}, Orvi::RgbModel(), {200, 100, 30, 7, 0, 0, 0, 0}),
              [](auto&) {}));
  // The coding is lossy, hence the tolerance. The fourth byte of the pixel isn't compared.
  EXPECT_NEAR(rows[0], 200, 3);
  EXPECT_NEAR(rows[1], 100, 3);
  EXPECT_NEAR(rows[2], 30, 3);
}

TEST_F(JfifFiles, KeepHardCornersBlackAndWhite) {
  for (int left = 1; left < 8; ++left)
    for (int top = 1; top < 8; ++top) {
      Bytes block;
      // Two lines cross at (left, top), and the four fields they make alternate between black and
      // white.
      for (int i = 0; i < 64; ++i)
        block.push_back((i % 8 < left) == (i / 8 < top) ? 255 : 0);
      Bytes const rows = pixels(
          written(new MemoryRows({8, 8}, Orvi::RgbGrayModel(), block), [](auto&) {}));
      // Ringing near the edges stays within 100. A sample that went over 255 and wrapped round
      // would be off by far more.
      for (int i = 0; i < 64; ++i)
        ASSERT_NEAR(rows[i], block[i], 100) << left << ' ' << top << ' ' << i;
    }
}

TEST_F(JfifFiles, AreWrittenWithTheLastOptionsSet) {
  Bytes const plain = writtenWith({});
  // Byte 0 is the number of the table and byte 1 its first step. The standard step of 16 is halved
  // at quality 75.
  EXPECT_EQ(segmentsOf(plain, Quantization)[0][1], 8) << "quality 75";
  EXPECT_EQ(segmentsOf(plain, Jfif)[0], jfif(0, 1, 1));

  JfifCompression const best;
  JfifProgressiveOutput sequential, progressive;
  progressive.setValue(true);
  JfifDensity density;
  density.setUnits(JfifDensity::PerInch);
  // Fractions are cut off, so 65535.5 still fits into 16 bits. 70000 doesn't, and the refused call
  // leaves the earlier values in place.
  EXPECT_TRUE(density.setValues(300.9, 65535.5));
  EXPECT_FALSE(density.setValues(72.0, 70000.0));
  JfifComment const wide(Orvi::StringBuffer(L"\u00fc"), 100);
  Bytes const file = writtenWith({&sequential, &best, &progressive, &density, &wide});
  EXPECT_EQ(segmentsOf(file, Quantization)[0][1], 1);
  EXPECT_EQ(segmentsOf(file, Progressive).size(), 1u);
  EXPECT_EQ(segmentsOf(file, Jfif)[0], jfif(1, 300, 65535));
  // The comment is stored as UTF-8 with a zero at its end.
  EXPECT_EQ(segmentsOf(file, Comment)[0], (Bytes{0xC3, 0xBC, 0}));
  EXPECT_EQ(segmentsOf(writtenWith({&progressive, &sequential}), Baseline).size(), 1u);
}

TEST_F(JfifFiles, RefuseWhatTheyCantHold) {
  Orvi::FileWriteDescriptor target(&codec_);
  ASSERT_TRUE(target.setFileSpecifier(specifier(folder_ / "a.jpg")));
  // One more than the 65500 pixels that libjpeg allows in a direction.
  target.createImageFrame(Orvi::RgbGrayModel(), {65501, 1});
  BmpDensityProperty const foreign(1, 1);
  EXPECT_FALSE(target.setProperty(&foreign));
  EXPECT_EQ(failureOf([&] {
              target.writeImageFrame(new MemoryRows({65501, 1}, Orvi::RgbGrayModel()));
            }),
            8);
  // The failed write must not leave a file behind.
  EXPECT_FALSE(std::filesystem::exists(folder_ / "a.jpg"));
}

}  // namespace
