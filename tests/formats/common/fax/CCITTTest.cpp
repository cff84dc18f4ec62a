/*
 * Compares the fax decoder and encoder with libtiff on generated pictures, across six codings and
 * both bit orders. The Facsimile fixture writes a picture as a TIFF file with a single strip and
 * reads that strip back raw; it serves as input for the decoder and as expected output of the
 * encoder. Further tests damage such strips or spell out short code strings by hand, to pin error
 * messages, cut data and bad widths. The random generators have fixed seeds, so a failure can be
 * repeated.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <algorithm>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "formats/common/fax/CCITTDecoder.h"
#include "formats/common/fax/CCITTEncoder.h"
#include "formats/common/fax/DecodeBlockStream.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

/// 1 bit a pixel, rows padded to bytes.
struct Picture {
  int width, height;
  Bytes rows;

  // Rounds up to whole bytes, so a row of 65 pixels takes 9.
  int rowBytes() const { return (width + 7) / 8; }
};

/// Rows of runs of every length, most of them much like the row above.
Picture runs(int width, int height) {
  // The bytes start as zero, which is white, so just the black runs have to be drawn.
  Picture picture{width, height,
                  Bytes(static_cast<std::size_t>((width + 7) / 8) * height)};
  std::mt19937 random(1);
  std::vector<int> changes;
  for (int y = 0; y < height; ++y) {
    // Every fifth row starts a fresh list of colour changes. The four rows after it reuse the list
    // with small shifts, which gives the two-dimensional codings a similar row above to refer to.
    if (y % 5 == 0) {
      changes.clear();
      // The longest step is a power of two from 1 to 4096, so the list can hold dense changes as
      // well as very long runs.
      int const longest = 1 << random() % 13;
      for (int x = static_cast<int>(random() % 3); x < width;
           x += 1 + static_cast<int>(random() % longest))
        changes.push_back(x);
    }
    // A shift of -2 to 2 can swap neighbouring changes or push them off the row, hence the sort
    // and the clamping to 0 and width below.
    for (int& change : changes) change += static_cast<int>(random() % 5) - 2;
    std::sort(changes.begin(), changes.end());
    // Changes are used in pairs, as the start and end of a black run, and an odd last one is left
    // out. With changes 3, 9 and 20, pixels 3 to 8 turn black. The top bit of a byte is its
    // leftmost pixel.
    for (std::size_t i = 0; i + 1 < changes.size(); i += 2)
      for (int x = std::max(changes[i], 0); x < std::min(changes[i + 1], width); ++x)
        picture.rows[static_cast<std::size_t>(y * picture.rowBytes() + x / 8)] |=
            0x80 >> x % 8;
  }
  return picture;
}

// Pairs a method and its flags with the libtiff settings that must give the same bytes. Decoder
// and encoder flags are separate because choices such as WithoutEol and FillBeforeEol are given to
// the encoder alone.
struct Coding {
  char const* name;
  CCITT::EncodeMethod method;
  std::uint16_t compression;
  std::uint32_t group3Options = 0;
  unsigned int decodeFlags = 0, encodeFlags = 0;
};

constexpr unsigned int byteAligned = CCITT::ByteAlignedRows;
// Group3Filled passes no flag to the decoder, which therefore has to get past the fill bits
// unaided.
constexpr Coding codings[] = {
    {"HuffmanRuns", CCITT::ModifiedHuffman, COMPRESSION_CCITTRLE, 0, byteAligned,
     byteAligned | CCITT::WithoutEol},
    {"HuffmanRunsInWords", CCITT::ModifiedHuffman, COMPRESSION_CCITTRLEW, 0,
     CCITT::WordAlignedRows, CCITT::WordAlignedRows | CCITT::WithoutEol},
    {"Group3", CCITT::Group3OneDimensional, COMPRESSION_CCITTFAX3},
    {"Group3Filled", CCITT::Group3OneDimensional, COMPRESSION_CCITTFAX3,
     GROUP3OPT_FILLBITS, 0, CCITT::FillBeforeEol},
    {"Group3Both", CCITT::Group3TwoDimensional, COMPRESSION_CCITTFAX3,
     GROUP3OPT_2DENCODING},
    {"Group4", CCITT::Group4, COMPRESSION_CCITTFAX4},
};

struct TiffCloser {
  void operator()(TIFF* tiff) const { TIFFClose(tiff); }
};
using Tiff = std::unique_ptr<TIFF, TiffCloser>;

class Facsimile : public testing::TestWithParam<std::tuple<Coding, CCITT::FillOrder>> {
 protected:
  Coding const& coding() const { return std::get<0>(GetParam()); }
  CCITT::FillOrder fillOrder() const { return std::get<1>(GetParam()); }

  // Returns the file open for writing with its tags set; the caller still has to write the strip
  // and close it.
  Tiff newFile(Picture const& picture) const {
    Tiff tiff(TIFFOpen(path_.c_str(), "w"));
    TIFFSetField(tiff.get(), TIFFTAG_IMAGEWIDTH, picture.width);
    TIFFSetField(tiff.get(), TIFFTAG_IMAGELENGTH, picture.height);
    // One strip holds the whole picture, so strip 0 is the complete coded data.
    TIFFSetField(tiff.get(), TIFFTAG_ROWSPERSTRIP, picture.height);
    // Zero means white here, which matches the rows that runs() draws.
    TIFFSetField(tiff.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
    TIFFSetField(tiff.get(), TIFFTAG_COMPRESSION, coding().compression);
    TIFFSetField(tiff.get(), TIFFTAG_FILLORDER,
                 fillOrder() == CCITT::MostSignificantFirst ? FILLORDER_MSB2LSB
                                                            : FILLORDER_LSB2MSB);
    // libtiff accepts this tag once the compression is set to Group 3, so it has to come after
    // that call.
    if (coding().compression == COMPRESSION_CCITTFAX3)
      TIFFSetField(tiff.get(), TIFFTAG_GROUP3OPTIONS, coding().group3Options);
    return tiff;
  }

  Bytes codedByTiffLibrary(Picture const& picture) const {
    // TIFFWriteEncodedStrip takes a buffer that is not const, so it gets a copy and the picture
    // stays as it is for the comparison.
    Bytes rows = picture.rows;
    Tiff tiff = newFile(picture);
    TIFFWriteEncodedStrip(tiff.get(), 0, rows.data(), static_cast<tmsize_t>(rows.size()));
    // Closing is a step of its own, because reset(TIFFOpen(...)) would open the file for reading
    // before the writer had finished it.
    tiff.reset();  // writes the directory
    tiff.reset(TIFFOpen(path_.c_str(), "r"));
    // The strip is read without decoding, so its bytes are in the bit order that the file was
    // given.
    Bytes coded(static_cast<std::size_t>(TIFFRawStripSize(tiff.get(), 0)));
    TIFFReadRawStrip(tiff.get(), 0, coded.data(), static_cast<tmsize_t>(coded.size()));
    return coded;
  }

  // The width has to be that of the coded picture, since the coded rows do not carry it.
  std::unique_ptr<CCITTDecoder> newDecoder(int width) const {
    std::unique_ptr<CCITTDecoder> decoder(CCITTDecoder::construct());
    decoder->setupDecoder(coding().method, fillOrder(), coding().decodeFlags, width);
    return decoder;
  }

  // Declared before path_, whose initializer uses it.
  testsupport::TemporaryFolder const folder_;
  std::string const path_ = folder_ / "coded.tif";
};

TEST_P(Facsimile, DecodesWhatTheTiffLibraryWrites) {
  // The widths lie around a byte border and around 64, where make-up codes begin. 5203 leaves room
  // for runs beyond 2560, the longest that a single make-up code covers.
  for (int const width : {1, 7, 64, 65, 1000, 5203}) {
    Picture const picture = runs(width, 60);
    Bytes coded = codedByTiffLibrary(picture);
    DecodeBlockStream stream(coded.data(), static_cast<int>(coded.size()));
    stream.open(Orvi::DataStreamInterface::Read);
    auto const decoder = newDecoder(width);
    decoder->decodeByRow(&stream);
    Bytes rows(picture.rows.size(), 0);
    for (int y = 0; y < picture.height; ++y)
      ASSERT_TRUE(decoder->decodeRow(
          &rows[static_cast<std::size_t>(y * picture.rowBytes())], picture.rowBytes()))
          << width << " row " << y;
    ASSERT_EQ(rows, picture.rows) << width;

    // Group 4 data closes with an end-of-block code, so one more row must be refused. The buffer
    // is preset so that a stray write into it would show.
    if (coding().method != CCITT::Group4) continue;
    Bytes beyond(static_cast<std::size_t>(picture.rowBytes()), 0x5A);
    Bytes const untouched = beyond;
    EXPECT_FALSE(decoder->decodeRow(beyond.data(), picture.rowBytes()));
    EXPECT_EQ(beyond, untouched);
  }
}

TEST_P(Facsimile, EncodesWhatTheTiffLibraryWrites) {
  for (int const width : {1, 7, 64, 65, 1000, 5203}) {
    Picture picture = runs(width, 60);
    std::unique_ptr<CCITTEncoder> const encoder(CCITTEncoder::construct());
    encoder->setupEncoder(coding().method, fillOrder(),
                          CCITT::EncodeFlags(coding().encodeFlags), width);
    // Row by row into a small buffer that is emptied again and again.
    Bytes buffer(static_cast<std::size_t>(4 * width + 16)), coded;
    encoder->encodeByRow(buffer.data(), static_cast<int>(buffer.size()));
    int produced = 0;
    // Moves the finished bytes out and sends the encoder back to the start of the buffer. Without
    // the reset, later bytes would no longer begin where the next copy starts.
    auto const take = [&] {
      coded.insert(coded.end(), buffer.begin(), buffer.begin() + produced);
      encoder->resetOutputPointer();
    };
    // take() stands in the loop's step, so it runs after encodeRow has set produced for the row.
    for (int y = 0; y < picture.height; ++y, take())
      ASSERT_TRUE(encoder->encodeRow(
          &picture.rows[static_cast<std::size_t>(y * picture.rowBytes())],
          picture.rowBytes(), produced));
    // Bytes that the encoder still holds back come out here, after the last row has been taken, so
    // they need a take() of their own.
    encoder->endEncodingRows(produced);
    take();

    ASSERT_EQ(coded, codedByTiffLibrary(picture)) << width;

    // Coding the picture in one call must give the same bytes in a buffer of exactly their size,
    // and must fail when the buffer is one byte short.
    Bytes whole(coded.size());
    EXPECT_TRUE(encoder->encodeBlock(picture.rows.data(),
                                     static_cast<int>(picture.rows.size()), whole.data(),
                                     static_cast<int>(whole.size()), produced));
    EXPECT_EQ(whole, coded);
    EXPECT_FALSE(encoder->encodeBlock(picture.rows.data(),
                                      static_cast<int>(picture.rows.size()), whole.data(),
                                      static_cast<int>(whole.size()) - 1, produced));
  }
}

// Passes as long as decoding comes back. An exception is caught, and the rows are not compared,
// since damaged data has no right answer.
TEST_P(Facsimile, SurvivesDamage) {
  Picture const picture = runs(500, 40);
  Bytes const coded = codedByTiffLibrary(picture);
  std::mt19937 random(2);
  for (int i = 0; i < 300; ++i) {
    Bytes damaged = coded;
    // Rounds mix cuts and flipped bits. Round 0 is cut without a flip, round 1 has one flip, round
    // 3 is cut and has up to three flips, and round 4 stays whole.
    if (i % 3 == 0) damaged.resize(random() % coded.size());
    for (int bit = i % 4; bit > 0 && !damaged.empty(); --bit)
      damaged[random() % damaged.size()] ^= 1 << random() % 8;
    // Asks the vector to give up spare capacity, so that a read past the end also leaves the
    // allocation, where a memory checker can notice it.
    damaged.shrink_to_fit();
    auto const decoder = newDecoder(picture.width);
    Bytes rows(picture.rows.size());
    testsupport::thrownBy([&] {
      decoder->decodeBlock(damaged.data(), static_cast<int>(damaged.size()), rows.data(),
                           static_cast<int>(rows.size()));
    });
  }
}

// Six codings and two bit orders give twelve instances. GoogleTest needs unique names made of
// letters, digits and underscores, such as Group4HighBitFirst.
INSTANTIATE_TEST_SUITE_P(AllCodings, Facsimile,
                         testing::Combine(testing::ValuesIn(codings),
                                          testing::Values(CCITT::MostSignificantFirst,
                                                          CCITT::LeastSignificantFirst)),
                         [](auto const& info) {
                           return std::string(std::get<0>(info.param).name) +
                                  (std::get<1>(info.param) == CCITT::MostSignificantFirst
                                       ? "HighBitFirst"
                                       : "LowBitFirst");
                         });

/// The rows that a string of code bits gives.
struct Decoded {
  Bytes rows;
  // Message of the exception that decoding threw, empty if there was none.
  std::string error;
};

// Packs the text from the top bit of each byte down and fills the last byte with zeros, so "1011"
// becomes 0xB0. The rows start as 0xFF, which tells a row that was not written from a white one,
// whose bytes are 0.
Decoded decode(CCITT::EncodeMethod method, std::string const& bits, int width,
               int numRows) {
  Bytes coded((bits.size() + 7) / 8);
  for (std::size_t i = 0; i < bits.size(); ++i)
    if (bits[i] == '1') coded[i / 8] |= 0x80 >> i % 8;
  Decoded decoded{Bytes(static_cast<std::size_t>((width + 7) / 8 * numRows), 0xFF), ""};
  std::unique_ptr<CCITTDecoder> const decoder(CCITTDecoder::construct());
  decoder->setupDecoder(method, CCITT::MostSignificantFirst, 0, width);
  auto const thrown = testsupport::thrownBy([&] {
    decoder->decodeBlock(coded.data(), static_cast<int>(coded.size()),
                         decoded.rows.data(), static_cast<int>(decoded.rows.size()));
  });
  if (thrown) decoded.error = reinterpret_cast<char const*>(thrown->getMessage().data());
  return decoded;
}

TEST(FacsimileDamage, ABadCodeIsNamedWithItsColumn) {
  // 17 white pixels as 15 white, 2 black and nothing of white; then no white code.
  Decoded const decoded = decode(CCITT::ModifiedHuffman,
                                 "110101"
                                 "11"
                                 "00110101"
                                 "010"
                                 "000000001",
                                 40, 1);
  // The runs before the bad code cover 15 + 2 + 0 + 1 = 18 columns. The white run of length 0 is
  // needed because colours alternate and two black runs cannot follow each other directly.
  EXPECT_EQ(decoded.error, "Bad code word in WhiteTable at scanline (x 18)");
}

TEST(FacsimileDamage, ACutRowEndsWhiteAndLaterOnesStay) {
  // 4 white, 8 black, and then the data ends.
  Decoded const decoded = decode(CCITT::ModifiedHuffman,
                                 "1011"
                                 "000101"
                                 "101010",
                                 24, 2);
  // Data that runs out before the last row raises no error.
  EXPECT_EQ(decoded.error, "");
  // The first row is 4 white, 8 black and 12 white pixels. The second keeps the 0xFF that decode()
  // put there.
  EXPECT_EQ(decoded.rows, (Bytes{0x0F, 0xF0, 0x00, 0xFF, 0xFF, 0xFF}));
}

// Setting up with a width of zero or less raises no error; the refusal comes from the calls for
// single rows. produced starts at -1, so the first round shows that a refused row sets it to 0.
TEST(FacsimileCoder, RefusesRowsWithoutWidth) {
  std::uint8_t byte = 0;
  int produced = -1;
  std::unique_ptr<CCITTDecoder> const decoder(CCITTDecoder::construct());
  std::unique_ptr<CCITTEncoder> const encoder(CCITTEncoder::construct());
  for (int const width : {0, -5}) {
    DecodeBlockStream stream(&byte, 1);
    stream.open(Orvi::DataStreamInterface::Read);
    decoder->setupDecoder(CCITT::Group4, CCITT::MostSignificantFirst, 0, width);
    decoder->decodeByRow(&stream);
    EXPECT_FALSE(decoder->decodeRow(&byte, 1));
    encoder->setupEncoder(CCITT::Group4, CCITT::MostSignificantFirst, CCITT::NoFlags,
                          width);
    encoder->encodeByRow(&byte, 1);
    EXPECT_FALSE(encoder->encodeRow(&byte, 1, produced));
    EXPECT_EQ(produced, 0);
  }
}

}  // namespace
