/*
 * Writes a one-pixel TIFF with libtiff, puts a hand-made directory and a parameter record behind
 * it, and checks what the IST reader makes of them. The cases vary the byte order, the type of the
 * entry, the pixel size and the file length, and say whether a correlation is to be found. The
 * fixture has to write the file before the test opens it; the values read are then compared with
 * the ones stored.
 */
#include "formats/TIFF/TiffIstCorrelation.h"

#include <gtest/gtest.h>
#include <tiffio.h>

#include <cstring>
#include <vector>

#include "formats/common/io/ByteOrder.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "tests/support/TemporaryFolder.h"

namespace {

constexpr std::uint32_t directoryOffset = 1000, recordOffset = 1100;

struct IstCase {
  char const* name;
  std::endian order;
  int entryType;
  std::size_t skippedBytes;  // of the record, before the parameters
  double pixelSize;
  std::size_t fileBytes;
  bool isFound;
};

class IstRecord : public testing::TestWithParam<IstCase> {
 protected:
  /// A file whose private tag points to a directory of two entries.
  void write() const {
    auto const& [name, order, entryType, skipped, pixelSize, fileBytes, found] =
        GetParam();
    {
      std::unique_ptr<TIFF, decltype(&TIFFClose)> const file(
          TIFFOpen(path_.c_str(), order == std::endian::big ? "wb" : "wl"), &TIFFClose);
      TiffPrivateTag tag(33535, TiffPrivateTag::Long);
      tag.setValue(&directoryOffset, 1);
      TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, 1);
      TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, 1);
      ASSERT_TRUE(tag.write(file.get()));
      std::uint8_t pixels = 0;
      ASSERT_EQ(TIFFWriteScanline(file.get(), &pixels, 0, 0), 1);
    }
    // The block above has closed the file by now, which is when libtiff writes its directory; read
    // earlier, the bytes would be incomplete.
    auto bytes = testsupport::readFile(path_);
    // Keeps the appended parts clear of what libtiff wrote.
    ASSERT_LT(bytes.size(), directoryOffset);
    bytes.resize(recordOffset + 8 + 256);
    CodecSupport::store<std::uint16_t>(&bytes[directoryOffset], 2, order);
    CodecSupport::store<std::uint16_t>(&bytes[directoryOffset + 2], 7, order);
    // A count of 2 bytes precedes entries of 12, so the second entry starts at 2 + 12 = 14. The
    // first, of type 7, has to be passed over to reach it.
    std::uint8_t* const entry = &bytes[directoryOffset + 14];
    CodecSupport::store<std::uint16_t>(entry, static_cast<std::uint16_t>(entryType),
                                       order);
    CodecSupport::store(entry + 8, recordOffset, order);
    double const parameters[] = {10, 20, 2, pixelSize};
    // Copied in the machine's byte order even for a big-endian file, unlike the fields of the
    // directory.
    std::memcpy(&bytes[recordOffset + skipped], parameters, sizeof parameters);
    bytes.resize(fileBytes);
    testsupport::writeFile(path_, bytes);
  }

  testsupport::TemporaryFolder const folder_;
  std::filesystem::path const path_ = folder_ / "a.tif";
};

TEST_P(IstRecord, IsFound) {
  write();
  auto const file = TiffHandle::open(testsupport::specifier(path_));
  ASSERT_TRUE(file);
  auto const correlation = TiffIstCorrelation::read(*file);
  ASSERT_EQ(correlation != nullptr, GetParam().isFound);
  if (!correlation) return;
  Orvi::Point3d point;
  correlation->getInsertionPoint(point);
  EXPECT_EQ(point, Orvi::Point3d(10, 20, 0));
  Orvi::Vector2d vector;
  correlation->getScale(vector);
  EXPECT_EQ(vector, Orvi::Vector2d(2, 2));
  // A pixel size of 4 gives 1 / 4 = 0.25.
  correlation->getResolution(vector);
  EXPECT_EQ(vector, Orvi::Vector2d(0.25, 0.25));
}

// Room for 8 skipped bytes and 256 of the record, 1364 in all. CutOff ends at 1355, which leaves
// 255 from the start of the record, and NoDirectory ends just where the tag points.
constexpr std::size_t whole = recordOffset + 8 + 256;
INSTANTIATE_TEST_SUITE_P(
    Tiff, IstRecord,
    testing::Values(
        IstCase{"Parameters", std::endian::little, 18, 0, 4, whole, true},
        IstCase{"Header", std::endian::little, 14, 8, 4, whole, true},
        IstCase{"BigEndianFile", std::endian::big, 18, 0, 4, whole, true},
        IstCase{"PixelsOfNoSize", std::endian::little, 18, 0, 0, whole, false},
        IstCase{"OtherEntries", std::endian::little, 8, 0, 4, whole, false},
        IstCase{"CutOff", std::endian::little, 18, 0, 4, whole - 9, false},
        IstCase{"NoDirectory", std::endian::little, 18, 0, 4, directoryOffset, false}),
    [](auto const& info) { return info.param.name; });

}  // namespace
