/*
 * Checks an LZW encoder byte for byte against libtiff, and the decoder by the way back. Each
 * sample is encoded, compared with the raw strip libtiff makes of the same bytes, then decoded
 * again. A second test damages coded data and asks only that the decoder report no more bytes than
 * the output holds. One encoder and one decoder serve all rounds of a test, so no state may linger
 * between calls.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>
#include <vector>

#include "formats/TIFF/LzwDecoder.h"
#include "formats/TIFF/LzwEncoder.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

/// Random bytes below `numValues`, each `repeated` times: strings of all lengths.
Bytes sample(std::size_t count, int numValues, std::size_t repeated) {
  // The division rounds down, so one more byte covers the rest: 3 bytes at 50 repeats need 3 / 50
  // + 1 = 1.
  Bytes const random = testsupport::randomBytes(count / repeated + 1, 7);
  Bytes bytes(count);
  for (std::size_t i = 0; i < count; ++i)
    bytes[i] = static_cast<std::uint8_t>(random[i / repeated] % numValues);
  return bytes;
}

Bytes codedByLibtiff(Bytes bytes) {
  testsupport::TemporaryFolder const folder;
  std::unique_ptr<TIFF, decltype(&TIFFClose)> const file(
      TIFFOpen((folder / "a.tif").c_str(), "w"), &TIFFClose);
  TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, static_cast<int>(bytes.size()));
  TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, 1);
  TIFFSetField(file.get(), TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(file.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
  TIFFSetField(file.get(), TIFFTAG_COMPRESSION, COMPRESSION_LZW);
  TIFFWriteEncodedStrip(file.get(), 0, bytes.data(), static_cast<tmsize_t>(bytes.size()));
  TIFFWriteDirectory(file.get());
  // Going back to the written directory lets the strip be read from the file. A single row makes a
  // single strip, so strip 0 has all the codes.
  TIFFSetDirectory(file.get(), 0);
  Bytes coded(static_cast<std::size_t>(TIFFRawStripSize(file.get(), 0)));
  TIFFReadRawStrip(file.get(), 0, coded.data(), static_cast<tmsize_t>(coded.size()));
  return coded;
}

TEST(LzwCoding, IsThatOfLibtiff) {
  auto const encoder = std::make_unique<LzwEncoder>();
  auto const decoder = std::make_unique<LzwDecoder>();
  // TIFF's LZW has 3838 free codes of up to 12 bits, 258 to 4095, so the middle counts end about
  // where varied bytes fill the table.
  for (std::size_t const count : {1, 2, 3, 254, 3837, 3838, 3839, 50000, 900000})
    for (int const numValues : {1, 3, 40, 256})
      for (std::size_t const repeated : {1, 50, 9000}) {
        Bytes const bytes = sample(count, numValues, repeated);
        Bytes coded(LzwEncoder::largestSize(count));
        coded.resize(encoder->encode(bytes, coded.data()));
        ASSERT_TRUE(coded == codedByLibtiff(bytes))
            << count << " bytes of " << numValues << " values, each " << repeated
            << " times";
        Bytes decoded(count);
        ASSERT_EQ(decoder->decode(coded, decoded), count);
        ASSERT_TRUE(decoded == bytes);
      }
}

TEST(LzwCoding, SurvivesDamage) {
  auto const encoder = std::make_unique<LzwEncoder>();
  auto const decoder = std::make_unique<LzwDecoder>();
  Bytes const bytes = sample(20000, 5, 2), random = testsupport::randomBytes(9000, 1);
  Bytes coded(LzwEncoder::largestSize(bytes.size()));
  coded.resize(encoder->encode(bytes, coded.data()));
  for (std::size_t i = 0; i + 3 < random.size(); i += 3) {
    Bytes damaged = coded;
    // Two bytes choose the place, the third the bits to flip.
    damaged[(random[i] << 8 | random[i + 1]) % damaged.size()] ^= random[i + 2];
    damaged.resize(damaged.size() - (i % 2 ? random[i] : 0));
    // Spare capacity could hide a read past the cut end.
    damaged.shrink_to_fit();
    Bytes decoded(bytes.size());
    EXPECT_LE(decoder->decode(damaged, decoded), decoded.size());
  }
}

}  // namespace
