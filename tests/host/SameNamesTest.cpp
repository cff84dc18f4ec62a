#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>

#include "core/file/FileReadDescriptor.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"

/// A class of the host's own. The library has one of that name, too.
class Decoder {
 public:
  virtual ~Decoder() = default;
  virtual int answer() { return 42; }
};

TEST(Host, MayNameItsClassesAsItLikes) {
  std::unique_ptr<Decoder> const decoder(new Decoder);
  testsupport::TemporaryFolder const folder;
  std::string const path = folder / "page.tif";
  TIFF* const file = TIFFOpen(path.c_str(), "w");
  ASSERT_TRUE(file);
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, 64);
  TIFFSetField(file, TIFFTAG_IMAGELENGTH, 1);
  TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 1);
  TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
  TIFFSetField(file, TIFFTAG_COMPRESSION, COMPRESSION_CCITTFAX4);
  unsigned char bits[] = {0, 1, 2, 3, 4, 5, 6, 7};
  ASSERT_EQ(TIFFWriteScanline(file, bits, 0, 0), 1);
  TIFFClose(file);

  Orvi::FileReadDescriptor page(testsupport::specifier(path));
  using Rows = std::unique_ptr<Orvi::RowProviderInterface>;
  EXPECT_EQ(testsupport::collectRows(Rows(page.read())),
            std::vector<unsigned char>({0, 1, 2, 3, 4, 5, 6, 7}));
  EXPECT_EQ(decoder->answer(), 42);
}
