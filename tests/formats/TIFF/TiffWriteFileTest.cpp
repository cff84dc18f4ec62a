/*
 * Writes images from memory through the TIFF codec and checks what lands on disk. In most tests
 * write() sends the rows through a FileWriteDescriptor, and StoredPage then opens the result with
 * libtiff itself, so a mistake shared by the codec's writer and reader can't hide. Tests about
 * metadata that must survive a trip through other formats read with FileReadDescriptor as well.
 * The output has a folder of its own, which lets the failure tests count files and find leftovers.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <filesystem>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/file/RowProviderToRowIterator.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbGrayModel32f.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/TIFF/TiffFormatCodec.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffProperties.h"
#include "formats/TIFF/TiffWriteFile.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using Orvi::DataModelAttributes;
using testsupport::MemoryRows;
using testsupport::specifier;

namespace {

using Bytes = std::vector<std::uint8_t>;

/// A page as libtiff reads it.
class StoredPage {
 public:
  // Directories count from 0, while the writer's page numbers count from 1. The exception leaves
  // no open handle behind, because file_ is already constructed by then and closes itself.
  explicit StoredPage(std::filesystem::path const& path, int directory = 0)
      : file_(TIFFOpen(path.c_str(), "r"), &TIFFClose) {
    if (!file_ || !TIFFSetDirectory(file_.get(), static_cast<tdir_t>(directory)))
      throw std::runtime_error("no such page");
  }

  template <typename Value>
  Value tag(int number) const {
    // Value must be exactly the type that libtiff stores for this tag, such as 16 bits for the
    // compression and 32 for the width, since libtiff writes through an untyped pointer. Tags
    // missing in the file give their TIFF default.
    Value value{};
    TIFFGetFieldDefaulted(file_.get(), static_cast<std::uint32_t>(number), &value);
    return value;
  }
  TIFF* file() const { return file_.get(); }
  int numPages() const { return TIFFNumberOfDirectories(file_.get()); }

  /// Rows one after the other, of strips or of tiles.
  Bytes pixels() const {
    auto const width = tag<std::uint32_t>(TIFFTAG_IMAGEWIDTH);
    auto const height = tag<std::uint32_t>(TIFFTAG_IMAGELENGTH);
    std::size_t const rowBytes = TIFFScanlineSize(file_.get());
    Bytes all(rowBytes * height);
    // A failed read gives an empty result in both branches, so a comparison with the expected
    // pixels fails instead of seeing half an image.
    if (!TIFFIsTiled(file_.get())) {
      for (std::uint32_t y = 0; y < height; ++y)
        if (TIFFReadScanline(file_.get(), &all[y * rowBytes], y, 0) != 1) return {};
      return all;
    }
    std::size_t const tileRowBytes = TIFFTileRowSize(file_.get());
    // The tile width serves as the height too, so this reads square tiles only.
    auto const edge = tag<std::uint32_t>(TIFFTAG_TILEWIDTH);
    Bytes tile(TIFFTileSize(file_.get()));
    for (std::uint32_t y = 0; y < height; y += edge)
      for (std::uint32_t x = 0; x < width; x += edge) {
        if (TIFFReadTile(file_.get(), tile.data(), x, y, 0, 0) < 0) return {};
        // Byte offset of the tile within an image row. With 304 gray pixels and tiles of 256, the
        // second tile starts at 256 and gives min(256, 304 - 256) = 48 bytes; the rest of its row
        // is padding. Rows below the image are left out in the same way by the loop condition.
        std::size_t const from = x / edge * tileRowBytes;
        for (std::uint32_t row = 0; row < edge && y + row < height; ++row)
          std::copy_n(&tile[row * tileRowBytes], std::min(tileRowBytes, rowBytes - from),
                      &all[(y + row) * rowBytes + from]);
      }
    return all;
  }

 private:
  std::unique_ptr<TIFF, decltype(&TIFFClose)> file_;
};

using Properties = std::vector<Orvi::FormatCodecPropertyInterface const*>;

class TiffWriting : public testsupport::SessionTest {
 protected:
  TiffWriting() { std::filesystem::create_directory(output_); }

  // Takes over the rows, so their model and size are asked before writeImageFrame gets them.
  // Returns the page number, counted from 1, or 0 if the disk is full. Every property must be
  // accepted by setProperty, even one that the frame then ignores.
  int write(MemoryRows* rows, std::string const& name = "a.tif",
            Properties const& properties = {}) {
    Orvi::FileWriteDescriptor target(&codec_);
    target.setFileSpecifier(specifier(output_ / name));
    target.createImageFrame(*rows->dataModel(), rows->size());
    for (auto const* property : properties) EXPECT_TRUE(target.setProperty(property));
    return target.writeImageFrame(rows);
  }

  // Writes to the same name each time, so a second call in a test replaces the first file. A page
  // still held from an earlier call should not be relied on afterwards.
  StoredPage written(MemoryRows* rows, Properties const& properties = {}) {
    EXPECT_EQ(write(rows, "a.tif", properties), 1);
    return StoredPage(output_ / "a.tif");
  }

  // The empty braces make a default iterator, which is the end of any directory.
  int numFiles() const {
    return static_cast<int>(
        std::distance(std::filesystem::directory_iterator(output_), {}));
  }

  std::filesystem::path const output_ = folder_ / "output";
  TiffFormatCodec const codec_{2};
};

TEST_F(TiffWriting, RgbLosesItsFourthByte) {
  Orvi::RgbModel const model(24);
  // Rows in memory are filled up to a multiple of 8 bytes: three pixels of 4 bytes take 12, and
  // four zeros follow. Neither these nor the 255s may reach the file.
  Bytes const rows{1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 255, 0, 0, 0, 0};
  StoredPage const page = written(new MemoryRows({3, 1}, model, rows));
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_SAMPLESPERPIXEL), 3);
  EXPECT_EQ(page.pixels(), (Bytes{1, 2, 3, 4, 5, 6, 7, 8, 9}));
}

TEST_F(TiffWriting, FewBitsArePackedFromTheLeft) {
  auto const gray = [](int bitsUsed) {
    return Orvi::DataModel(DataModelAttributes::TypeRgbGray,
                           DataModelAttributes::DataUnsigned, DataModelAttributes::Bits8,
                           bitsUsed);
  };
  // Two samples share a byte, the left one in the high half: 1 and 2 give 0x12. The fifth has no
  // partner and is followed by zero bits, hence 0x50.
  EXPECT_EQ(written(new MemoryRows({5, 1}, gray(4), {1, 2, 3, 4, 5, 0, 0, 0})).pixels(),
            (Bytes{0x12, 0x34, 0x50}));
  // Four samples share a byte: 00 01 10 11 is 0x1B. The last one, 01, stands at the top of its own
  // byte, 0x40.
  EXPECT_EQ(written(new MemoryRows({5, 1}, gray(2), {0, 1, 2, 3, 1, 0, 0, 0})).pixels(),
            (Bytes{0x1B, 0x40}));
}

TEST_F(TiffWriting, TallImagesHaveStripsOfAHundredRows) {
  Bytes const rows = testsupport::randomBytes(8 * 481, 3);
  Orvi::RgbGrayModel const model;
  // The limit is between 480 and 481 rows. Up to it the image is a single strip; one row more
  // gives four strips of 100 rows and a last one of 81.
  EXPECT_EQ(written(new MemoryRows({8, 480}, model, rows))
                .tag<std::uint32_t>(TIFFTAG_ROWSPERSTRIP),
            480u);
  StoredPage const page = written(new MemoryRows({8, 481}, model, rows));
  EXPECT_EQ(page.tag<std::uint32_t>(TIFFTAG_ROWSPERSTRIP), 100u);
  EXPECT_EQ(page.pixels(), rows);
}

TEST_F(TiffWriting, PalettesHaveAnEntryForEveryPixelValue) {
  Orvi::RgbColor const colors[] = {{1, 2, 3}, {255, 5, 6}, {7, 8, 9}};
  Orvi::RgbPaletteModel const model(3, colors);
  StoredPage const page =
      written(new MemoryRows({3, 1}, model, {0, 1, 2, 0, 0, 0, 0, 0}));
  // libtiff hands out pointers to its own arrays, which are valid only while the page is open.
  std::uint16_t *red, *green, *blue;
  ASSERT_TRUE(TIFFGetField(page.file(), TIFFTAG_COLORMAP, &red, &green, &blue));
  // Colours of 8 bits are stretched to 16 by the factor 257, which takes 255 to exactly 65535 and
  // 5 to 1285.
  EXPECT_EQ(red[1], 65535);
  EXPECT_EQ(green[1], 5 * 257);
  EXPECT_EQ(blue[2], 9 * 257);
  // The model has three colours, but pixels of 8 bits need 256 entries. The ones from 3 to 255 are
  // black.
  EXPECT_EQ(red[3] + green[255], 0);
  EXPECT_EQ(page.pixels(), (Bytes{0, 1, 2}));
}

TEST_F(TiffWriting, DeepSamplesSayWhatTheyAre) {
  using Attributes = DataModelAttributes;
  // The reference member binds straight to the temporaries below, and brace initialization keeps
  // them alive as long as the array. A constructor taking the model by reference would leave it
  // dangling.
  struct {
    Orvi::DataModel const& model;
    int format, greatest;
  } const cases[] = {
      {Orvi::RgbGrayModel16i(Attributes::DataUnsignedGray, 12), SAMPLEFORMAT_UINT, 4095},
      {Orvi::DataModel(Attributes::DataUnsigned, Attributes::Bits16, 12),
       SAMPLEFORMAT_UINT, 4095},
      {Orvi::RgbGrayModel16i(Attributes::DataSignedGray, 16), SAMPLEFORMAT_INT, 65535},
      {Orvi::DataModel(Attributes::DataSigned, Attributes::Bits32, 32), SAMPLEFORMAT_INT,
       65535},
      {Orvi::DataModel(Attributes::DataFloat, Attributes::Bits32, 32),
       SAMPLEFORMAT_IEEEFP, 65535},
  };
  for (auto const& [model, format, greatest] : cases) {
    StoredPage const page = written(new MemoryRows({3, 1}, model));
    EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_SAMPLEFORMAT), format);
    // The tag has 16 bits. Twelve used bits give 2^12 - 1 = 4095, while samples of 32 bits, and
    // signed ones of 16, are given the greatest value the tag can hold.
    EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_MAXSAMPLEVALUE), greatest);
  }
  StoredPage const heights = written(new MemoryRows({3, 1}, Orvi::RgbGrayModel32f()));
  EXPECT_EQ(heights.tag<std::uint16_t>(TIFFTAG_SAMPLEFORMAT), SAMPLEFORMAT_IEEEFP);
}

TEST_F(TiffWriting, PropertiesThatDoNotSuitTheFrameChangeNothing) {
  Orvi::RgbGrayModel const model;
  Bytes const rows{1, 2, 3, 4, 5, 6, 7, 8};
  // Group 4 codes bitonal images, so it can't apply to gray pixels of 8 bits. The other properties
  // clash as well: a range up to 4095, a fourth channel, floating point numbers. write() still
  // expects setProperty to accept them all, so a clash is passed over without a report.
  TiffCompression fax(1, PHOTOMETRIC_MINISWHITE, 1, TiffCompressionType::Group4, true,
                      true);
  TiffFillOrder reversed(TiffFillOrder::HighestBitFirst);
  // Chosen after construction, so that the property really asks for something other than its
  // initial value.
  reversed.setSelectedIndex(TiffFillOrder::LowestBitFirst);
  TiffSampleRange range;
  range.setRange(0, 4095);
  TiffTransparency const alpha;
  TiffSampleFormatProperty const floats(TiffSampleFormatProperty::FloatingPoint);
  StoredPage const page = written(new MemoryRows({8, 1}, model, rows),
                                  {&fax, &reversed, &range, &alpha, &floats});
  // These are the values the frame has without any properties, and the pixel bytes are untouched
  // too.
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_COMPRESSION), COMPRESSION_NONE);
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_FILLORDER), FILLORDER_MSB2LSB);
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_MAXSAMPLEVALUE), 255);
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_SAMPLESPERPIXEL), 1);
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_SAMPLEFORMAT), SAMPLEFORMAT_UINT);
  EXPECT_EQ(page.pixels(), rows);
}

TEST_F(TiffWriting, TransparencyKeepsTheFourthByte) {
  Bytes const rows{1, 2, 3, 4, 5, 6, 7, 8};
  TiffTransparency const alpha;
  StoredPage const page =
      written(new MemoryRows({2, 1}, Orvi::RgbModel(24), rows), {&alpha});
  // The fourth byte is stored as it is, and the tag below declares it as alpha that is not
  // multiplied into the colours.
  EXPECT_EQ(page.pixels(), rows);
  std::uint16_t count, *kinds;
  ASSERT_TRUE(TIFFGetField(page.file(), TIFFTAG_EXTRASAMPLES, &count, &kinds));
  EXPECT_EQ(kinds[0], EXTRASAMPLE_UNASSALPHA);
}

TEST_F(TiffWriting, OtherPolarityIsTheSamePicture) {
  TiffPhotometricInterpretation const whiteFirst(
      TiffPhotometricInterpretation::MinIsWhite);
  TiffPhotometricInterpretation const blackFirst(
      TiffPhotometricInterpretation::MinIsBlack);
  // One set of bytes serves all models. It is read as the samples 1, 2, 3 of 8 bits, as the
  // little-endian samples 0x0201, 3, 0 of 16 bits, or as the top three bits of the first byte,
  // which are 0.
  Bytes const two{1, 2, 3, 0, 0, 0, 0, 0};
  // Unsigned samples are subtracted from their greatest value. With 8 bits 1 becomes 254; with 4
  // bits 1, 2, 3 become E, D, C; with 12 bits 0x0201 becomes 0xFFF - 0x201 = 0xDFE, stored as FE
  // 0D. Signed samples keep their bytes although the tag changes. The three bitonal pixels turn
  // from 000 to 111, and the unused bits stay 0, which gives 0xE0.
  struct {
    Orvi::DataModel const& model;
    TiffPhotometricInterpretation const& polarity;
    Bytes pixels;
  } const cases[] = {
      {Orvi::RgbGrayModel(), whiteFirst, {254, 253, 252}},
      {Orvi::DataModel(DataModelAttributes::TypeRgbGray,
                       DataModelAttributes::DataUnsigned, DataModelAttributes::Bits8, 4),
       whiteFirst,
       {0xED, 0xC0}},
      {Orvi::RgbGrayModel16i(DataModelAttributes::DataUnsignedGray, 12),
       whiteFirst,
       {0xFE, 0x0D, 0xFC, 0x0F, 0xFF, 0x0F}},
      // Readers take these for numbers of 16 bits.
      {Orvi::DataModel(DataModelAttributes::DataUnsigned, DataModelAttributes::Bits16, 8),
       whiteFirst,
       {0xFE, 0xFD, 0xFC, 0xFF, 0xFF, 0xFF}},
      {Orvi::RgbGrayModel16i(DataModelAttributes::DataSignedGray, 16),
       whiteFirst,
       {1, 2, 3, 0, 0, 0}},
      {Orvi::BitonalModel::whiteBlack(), blackFirst, {0xE0}},
  };
  for (auto const& [model, polarity, pixels] : cases) {
    StoredPage const page = written(new MemoryRows({3, 1}, model, two), {&polarity});
    EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_PHOTOMETRIC), polarity.getSelectedIndex());
    EXPECT_EQ(page.pixels(), pixels);
  }
}

TEST_F(TiffWriting, TilesOfAnySizeHoldTheImage) {
  // Random bytes, so that tiles in the wrong place can't match by chance.
  Bytes const rows = testsupport::randomBytes(304 * 300, 4);
  for (int const edge : {64, 100, 1 << 20}) {
    TiffDataOrganization tiles(TiffDataOrganization::Tiles, 1);
    static_cast<Orvi::FormatCodecDataOrganization&>(tiles).setDefaultTileDimensions(edge,
                                                                                    edge);
    StoredPage const page =
        written(new MemoryRows({304, 300}, Orvi::RgbGrayModel(), rows), {&tiles});
    // An edge of 64 is used as given. TIFF wants multiples of 16, which 100 is not, and 1 << 20 is
    // far larger than the image; both end up as 256. The image then takes two by two tiles, the
    // right ones filled for 48 columns and the lower ones for 44 rows.
    EXPECT_EQ(page.tag<std::uint32_t>(TIFFTAG_TILEWIDTH), edge == 64 ? 64u : 256u);
    EXPECT_EQ(page.pixels(), rows);
  }
}

TEST_F(TiffWriting, JpegHoldsAllRows) {
  TiffCompression const jpeg(8, PHOTOMETRIC_MINISBLACK, 1, TiffCompressionType::Jpeg,
                             true, true);
  TiffDataOrganization const tiles(TiffDataOrganization::Tiles, 16);
  Orvi::RgbGrayModel const model;
  // An even gray survives lossy compression almost unchanged, so a small tolerance is enough and
  // any padding that leaks in stands out.
  Bytes const rows(8 * 1000, 200);
  // Both heights are above the 480 rows of a single strip. JPEG works in blocks of 8 rows, and the
  // 100 rows per strip of uncompressed images don't divide into these. The width of 8 is less than
  // any tile, so the tiled variant has padding beside all rows.
  for (int const height : {481, 1000})
    for (Properties const& properties : {Properties{&jpeg}, Properties{&jpeg, &tiles}}) {
      Bytes const pixels =
          written(new MemoryRows({8, height}, model, rows), properties).pixels();
      // Has to come first: after a failed read there are no pixels, and the loop below would pass
      // without checking anything.
      ASSERT_EQ(pixels.size(), 8u * height);
      // Also at the edges of tiles that the image doesn't fill.
      for (int const pixel : pixels) ASSERT_NEAR(pixel, 200, 2);
    }
}

TEST_F(TiffWriting, ShowsWhatWasSetUntilItIsReset) {
  std::unique_ptr<Orvi::WriteImageFileInterface> const file(codec_.writeImage());
  ASSERT_TRUE(file->setFileName(specifier(output_ / "a.tif")));
  std::unique_ptr<Orvi::WriteImageFileFrameInterface> const frame(
      file->newWriteImageFileFrameInterface());
  frame->setDataModel(DataModelAttributes::TypeRgbGray);
  // Height comes first here, the reverse of the {30, 40} given to MemoryRows below.
  frame->setDimensions(40, 30);
  frame->setBitsPerPixel(8);
  frame->setBitsUsedPerPixel(8);
  // getProperty hands over a new object on each call, so the caller deletes it. The casts to
  // references throw if the property has another type.
  auto const values = [&] {
    using Property = Orvi::FormatCodecPropertyInterface;
    std::unique_ptr<Property> const compression(
        frame->getProperty(Property::CompressionProperty)),
        organization(frame->getProperty(Property::DataOrganizationProperty));
    return std::pair(
        dynamic_cast<TiffCompression&>(*compression).getSelectedIndex(),
        dynamic_cast<TiffDataOrganization&>(*organization).getOrganization());
  };
  // Taken before anything is set, as the state that resetProperties has to bring back.
  auto const defaults = values();
  TiffCompression const lzw(8, PHOTOMETRIC_MINISBLACK, 1, TiffCompressionType::Lzw, true,
                            true);
  frame->setProperty(&lzw);
  TiffDataOrganization const tiles(TiffDataOrganization::Tiles, 16);
  frame->setProperty(&tiles);
  EXPECT_EQ(values(), std::pair(1, TiffDataOrganization::Tiles));
  // A place without a coordinate system would be written to a world file beside the image. The
  // reset must drop it too, which the count of files at the end shows.
  Orvi::FormatCodecCorrelation place;
  place.setResolution({2, 2});
  EXPECT_TRUE(frame->setProperty(&place));
  frame->resetProperties();
  EXPECT_EQ(values(), defaults);

  Orvi::RowProviderToRowIterator rows(new MemoryRows({30, 40}, Orvi::RgbGrayModel()));
  EXPECT_EQ(file->writeImageFileFrame(frame.get(), &rows), 1);
  EXPECT_EQ(numFiles(), 1);  // no world file
}

TEST_F(TiffWriting, DensityPassesThroughOtherFormats) {
  TiffDensity density(1, 1, TiffDensity::PerInch);
  // Chosen to survive the whole numbers per metre of a BMP: 254 per inch is exactly 10000 per
  // metre, and 508 is 20000.
  density.setValues(254, 508);
  Orvi::RgbModel const model(24);
  written(new MemoryRows({1, 1}, model), {&density});
  BmpFormatCodec const bmp;
  using File = std::pair<Orvi::ImageFormatCodec const*, char const*>;
  File from(&codec_, "a.tif");
  // A chain from a.tif to a.bmp to b.tif. Each round copies the properties of the file written in
  // the round before. The target is destroyed at the end of the round, before the next one reads
  // its file.
  for (File const& to : {File(&bmp, "a.bmp"), File(&codec_, "b.tif")}) {
    Orvi::FileReadDescriptor const source(specifier(output_ / from.second), from.first);
    Orvi::FileWriteDescriptor target(to.first);
    target.setFileSpecifier(specifier(output_ / to.second));
    target.createImageFrame(model, {1, 1});
    target.setProperties(&source);
    ASSERT_EQ(target.writeImageFrame(new MemoryRows({1, 1}, model)), 1);
    from = to;
  }
  StoredPage const page(output_ / "b.tif");
  EXPECT_EQ(page.tag<std::uint16_t>(TIFFTAG_RESOLUTIONUNIT), RESUNIT_INCH);
  EXPECT_EQ(page.tag<float>(TIFFTAG_XRESOLUTION), 254);
  EXPECT_EQ(page.tag<float>(TIFFTAG_YRESOLUTION), 508);
}

TEST_F(TiffWriting, NoDataPassesThroughOtherFormats) {
  Orvi::FormatCodecVoidDataProperty noData;
  noData.setDataType(noData.ShortType);
  // The bits of the short are 0x8001. In a frame of unsigned samples the same bits mean 65536 -
  // 32767 = 32769, so the value has to follow the sample type of the frame.
  noData.setValue(short{-32767});
  for (auto const& [type, value] :
       {std::pair(DataModelAttributes::DataSignedGray, -32767),
        {DataModelAttributes::DataUnsignedGray, 32769}}) {
    auto* const rows = new MemoryRows({1, 1}, Orvi::RgbGrayModel16i(type, 16));
    // The temporary page lives until the end of the whole expression, so its handle is still open
    // while valueIn reads from it.
    EXPECT_EQ(TiffVoidDataProperty::valueIn(written(rows, {&noData}).file()), value);
  }
}

TEST_F(TiffWriting, PlacesOfOtherFormatsKeepTheirCoordinateSystem) {
  Orvi::FormatCodecGeoCorrelation place, earlier;
  place.setHorizontalEPSGCode(32633);
  place.setResolutionUnits(Orvi::FormatCodecCorrelation::Metres);
  place.setResolution({2, 2});
  place.setInsertionPoint({500000, 5300000, 0});
  earlier.setResolutionUnits(Orvi::FormatCodecCorrelation::Degrees);
  // The properties are set in this order, and the later place has to replace the earlier one
  // completely, including its degrees.
  written(new MemoryRows({4, 4}, Orvi::RgbGrayModel()), {&earlier, &place});

  Orvi::FileReadDescriptor const file(specifier(output_ / "a.tif"), &codec_);
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const property(
      file.getProperty(Orvi::FormatCodecPropertyInterface::CorrelationProperty));
  auto const* const read =
      dynamic_cast<Orvi::FormatCodecGeoCorrelation const*>(property.get());
  ASSERT_TRUE(read);
  int code = 0;
  Orvi::Point3d corner;
  read->getHorizontalEPSGCode(code);
  read->getInsertionPoint(corner);
  EXPECT_EQ(code, 32633);
  EXPECT_EQ(corner, Orvi::Point3d(500000, 5300000, 0));
}

TEST_F(TiffWriting, FramesArePages) {
  Orvi::FileWriteDescriptor target(&codec_);
  ASSERT_TRUE(target.setFileSpecifier(specifier(output_ / "a.tif")));
  Orvi::RgbGrayModel const gray;
  Orvi::RgbGrayModel32f const heights;
  for (int frame = 1; frame <= 3; ++frame) {
    // Replaced by the next frame before it gets any rows. It must not become a page or use up a
    // page number, so the count stays at three.
    target.createImageFrame(heights, {2, 9});  // and leaves it
    target.createImageFrame(gray, {8, frame});
    EXPECT_EQ(target.writeImageFrame(
                  new MemoryRows({8, frame}, gray, Bytes(8u * frame, frame))),
              frame);
  }
  target.closeFile();
  for (int frame = 1; frame <= 3; ++frame) {
    // Height and gray value both equal the page number, so swapped pages would show.
    StoredPage const page(output_ / "a.tif", frame - 1);
    EXPECT_EQ(page.numPages(), 3);
    EXPECT_EQ(page.pixels(), Bytes(8u * frame, frame));
  }
}

TEST_F(TiffWriting, WhatFailsLeavesTheOldFileAndTheEarlierPages) {
  Orvi::RgbGrayModel const model;
  auto const path = output_ / "a.tif";
  testsupport::writeFile(path, "old");
  auto const fails = [&](Orvi::FileWriteDescriptor& target) {
    target.createImageFrame(model, {8, 900});
    auto rows = std::make_unique<MemoryRows>(Orvi::Size(8, 900), model);
    // With more than 480 rows the image has strips of 100, so several are complete before the rows
    // break off at 700.
    rows->failingAt(700);
    // Ownership passes on here; until then the unique_ptr guards the rows.
    target.writeImageFrame(rows.release());
  };
  Orvi::FileWriteDescriptor target(&codec_);
  ASSERT_TRUE(target.setFileSpecifier(specifier(path)));
  EXPECT_TRUE(testsupport::thrownBy([&] { fails(target); }));
  // The old content is still there, so a failed first page doesn't touch the file.
  EXPECT_EQ(testsupport::readFile(path), (Bytes{'o', 'l', 'd'}));

  // The frame can be tried again.
  Bytes const pixels(8 * 900, 1);
  // No new frame is created: the one from the failed attempt, of the same size, is still current.
  EXPECT_EQ(target.writeImageFrame(new MemoryRows({8, 900}, model, pixels)), 1);
  EXPECT_EQ(StoredPage(path).pixels(), pixels);
  Bytes const onePage = testsupport::readFile(path);

  // Now a good page precedes the failure, and it has to survive.
  EXPECT_TRUE(testsupport::thrownBy([&] { fails(target); }));
  target.createImageFrame(model, {9, 9});
  // The rows are of another size.
  EXPECT_EQ(target.writeImageFrame(new MemoryRows({8, 9}, model)), 1);
  target.closeFile();
  // Byte for byte the file with one page. Neither the broken frame nor the one with rows of the
  // wrong width left a trace, and the answer above stayed at 1 instead of going to 2.
  EXPECT_EQ(testsupport::readFile(path), onePage);
  EXPECT_EQ(numFiles(), 1);
}

TEST_F(TiffWriting, AFullDiskIsAFailure) {
  Orvi::RgbGrayModel const model;
  testsupport::writeFile(output_ / "a.tif", "old");
  // Stays in force until the end of the test. The first image needs 640000 bytes and fails in its
  // pixels. The second has 40 * 499 = 19960, which leaves 40 bytes, too few for header and
  // directory. The last has 16000 and fits.
  testsupport::FullDisk const full(20000);
  // A full disk is told by the answer 0, whereas rows that fail end in an exception.
  EXPECT_EQ(write(new MemoryRows({800, 800}, model)), 0);
  // The directory doesn't fit any more.
  EXPECT_EQ(write(new MemoryRows({40, 499}, model)), 0);
  EXPECT_EQ(testsupport::readFile(output_ / "a.tif"), (Bytes{'o', 'l', 'd'}));
  EXPECT_EQ(numFiles(), 1);
  EXPECT_EQ(write(new MemoryRows({40, 400}, model)), 1);
}

}  // namespace
