#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>

#include "core/file/FileReadDescriptor.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"

/// Classes of the host's own. The library has others of these names, which it hides, or
/// shows to hosts that ask for them.
class Decoder {
 public:
  virtual ~Decoder() = default;
  virtual int answer() { return 42; }
};

class TiffReadFile : public Decoder {};

TEST(Host, MayNameItsClassesAsItLikes) {
  std::unique_ptr<Decoder> const decoder(new Decoder), file(new TiffReadFile);
  testsupport::TemporaryFolder const folder;
  std::string const path = folder / "page.tif";
  TIFF* const tiff = TIFFOpen(path.c_str(), "w");
  ASSERT_TRUE(tiff);
  TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, 64);
  TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, 1);
  TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 1);
  TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
  TIFFSetField(tiff, TIFFTAG_COMPRESSION, COMPRESSION_CCITTFAX4);
  unsigned char bits[] = {0, 1, 2, 3, 4, 5, 6, 7};
  ASSERT_EQ(TIFFWriteScanline(tiff, bits, 0, 0), 1);
  TIFFClose(tiff);

  Orvi::FileReadDescriptor page(testsupport::specifier(path));
  using Rows = std::unique_ptr<Orvi::RowProviderInterface>;
  EXPECT_EQ(testsupport::collectRows(Rows(page.read())),
            std::vector<unsigned char>({0, 1, 2, 3, 4, 5, 6, 7}));
  EXPECT_EQ(decoder->answer(), 42);
  EXPECT_EQ(file->answer(), 42);
}
