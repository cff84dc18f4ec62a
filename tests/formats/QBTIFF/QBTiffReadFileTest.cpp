/*
 * Tests a TIFF codec that shows the bands of a multi-band image as separate frames. The fixture
 * writes small files with libtiff, whose pixel values follow from band, row and column, then opens
 * them through the codec and compares frames, properties and placement with what was written. Both
 * sides use one path in the fixture's folder, so a libtiff handle must be closed, usually by
 * leaving its block, before the codec opens the file. Side files for metadata and placement go
 * beside it under the same base name.
 */
#include "formats/QBTIFF/QBTiffReadFile.h"

#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/property/FormatCodecAssociation.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecInclusivePropertySetInterface.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/text/OrviResourceFinder.h"
#include "formats/QBTIFF/QBTiffFormatCodec.h"
#include "formats/QBTIFF/QBTiffProperties.h"
#include "tests/support/SessionTest.h"

using Codec = Orvi::ImageFormatCodec;
using Property = Orvi::FormatCodecPropertyInterface;

namespace {

constexpr char const* bandList = "{\n  bandList = \n  [\n    1;\n  ]\n}";

// One TIFF directory to write. The defaults describe an image the codec accepts, so a test names
// just the fields in which it departs from that.
struct Directory {
  int samples = 4;
  int bits = 16;
  int planes = PLANARCONFIG_SEPARATE;
  char const* description = bandList;
  int compression = COMPRESSION_NONE;
  int photometric = PHOTOMETRIC_RGB;
  int subfileType = 0;
};

class MultiBand : public testsupport::SessionTest {
 protected:
  static constexpr int width = 5, height = 3;

  // The value is stored in a byte, so it must stay below 256. The largest in use is band 4, row 2,
  // column 4: 200 + 10 + 4 = 214. A sixth band would reach 264 and wrap.
  static int valueAt(int band, int row, int column) {
    return 50 * band + width * row + column;
  }

  using File = std::unique_ptr<TIFF, decltype(&TIFFClose)>;
  File newFile() const { return File(TIFFOpen(file_.path().c_str(), "w"), &TIFFClose); }

  /// Bands whose pixels are `valueAt` their place.
  void write(std::vector<Directory> const& directories) const {
    File const file = newFile();
    for (Directory const& directory : directories) write(directory, file.get());
  }

  std::unique_ptr<Orvi::ReadImageFileInterface> open() const {
    return std::unique_ptr<Orvi::ReadImageFileInterface>(codec_.openImage(&file_));
  }

  // Fields set on the handle beforehand go into the same directory, as they stay pending until
  // TIFFWriteDirectory. Callers use that to add tags for which Directory has no member.
  static void write(Directory const& directory, tiff* file) {
    TIFFSetField(file, TIFFTAG_IMAGEWIDTH, width);
    TIFFSetField(file, TIFFTAG_IMAGELENGTH, height);
    TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, directory.samples);
    TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, directory.bits);
    TIFFSetField(file, TIFFTAG_PLANARCONFIG, directory.planes);
    TIFFSetField(file, TIFFTAG_PHOTOMETRIC, directory.photometric);
    TIFFSetField(file, TIFFTAG_COMPRESSION, directory.compression);
    TIFFSetField(file, TIFFTAG_IMAGEDESCRIPTION, directory.description);
    TIFFSetField(file, TIFFTAG_SUBFILETYPE, directory.subfileType);
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, 2);
    bool const isSeparate = directory.planes == PLANARCONFIG_SEPARATE;
    for (int band = 0; band < (isSeparate ? directory.samples : 1); ++band)
      for (int row = 0; row < height; ++row) {
        std::vector<std::uint8_t> bytes;
        for (int column = 0; column < width; ++column) {
          bytes.push_back(static_cast<std::uint8_t>(valueAt(band, row, column)));
          // A 16-bit sample gets 1 as its second byte, which on a little-endian machine makes the
          // value 256 + valueAt. The reading test compares the first byte of a pixel.
          if (directory.bits == 16) bytes.push_back(1);
        }
        // TIFFWriteScanline reads a whole scanline from the buffer, however little was filled in.
        // The size covers interleaved 16-bit samples, 5 * 2 * 4 = 40 bytes for four of them;
        // separate planes need less.
        bytes.resize(width * 2 * static_cast<std::size_t>(directory.samples));
        TIFFWriteScanline(file, bytes.data(), static_cast<std::uint32_t>(row),
                          static_cast<std::uint16_t>(band));
      }
    TIFFWriteDirectory(file);
  }

  QBTiffFormatCodec const codec_{};
  Orvi::FileSpecifier const file_ = testsupport::specifier(folder_ / "scene.tif");
};

struct ProbeCase {
  char const* name;
  std::vector<Directory> directories;
  int answer;
  int numFrames;
};

class MultiBandProbe : public MultiBand, public testing::WithParamInterface<ProbeCase> {};

// Opening gives a reader even for a refused file, but one with zero frames. The indices just
// outside the range, -1 and numFrames, must give null.
TEST_P(MultiBandProbe, TellsWhatOpens) {
  write(GetParam().directories);
  EXPECT_EQ(codec_.isDecodableFile(file_, nullptr), GetParam().answer);
  auto const opened = open();
  EXPECT_EQ(opened->numFrames(), GetParam().numFrames);
  for (int const index : {-1, GetParam().numFrames})
    EXPECT_EQ(opened->getFrame(index), nullptr);
}

Directory const plain{.samples = 1, .description = "A view"};

// Frames are the bands of the leading directories that qualify. In SeveralDirectories 3 + 5 bands
// make 8 frames; the plain directory ends the count, so the four bands after it are left out. With
// the plain one first there is nothing to count, and the answer is UnsupportedVariant rather than
// NotThisFormat.
INSTANTIATE_TEST_SUITE_P(
    QBTiff, MultiBandProbe,
    testing::Values(
        ProbeCase{"FourBands", {{}}, Codec::Decodable, 4},
        ProbeCase{"SeveralDirectories",
                  {{.samples = 3}, {.samples = 5}, plain, {}},
                  Codec::Decodable,
                  8},
        ProbeCase{"NothingToOpenAtTheStart", {plain, {}}, Codec::UnsupportedVariant, 0},
        ProbeCase{
            "Interleaved", {{.planes = PLANARCONFIG_CONTIG}}, Codec::NotThisFormat, 0},
        ProbeCase{"OtherDescription",
                  {{.description = "{\n  bandList =\n"}},
                  Codec::NotThisFormat,
                  0},
        ProbeCase{"Compressed",
                  {{.compression = COMPRESSION_PACKBITS}},
                  Codec::NotThisFormat,
                  0},
        ProbeCase{"TwoBands", {{.samples = 2}}, Codec::NotThisFormat, 0}),
    [](auto const& info) { return info.param.name; });

TEST_F(MultiBand, RowsThatNoIntCountsAreRefused) {
  write({{}});
  TIFF* const file = TIFFOpen((folder_ / "scene.tif").c_str(), "r+");
  // Just the directory is rewritten, so no huge pixel data is needed. At 2 bytes a sample, a row
  // of 2^30 columns takes 2^31 bytes, one more than a 32-bit int can hold.
  TIFFSetField(file, TIFFTAG_IMAGEWIDTH, 1 << 30);
  TIFFRewriteDirectory(file);
  TIFFClose(file);
  EXPECT_EQ(codec_.isDecodableFile(file_, nullptr), Codec::NotThisFormat);
  EXPECT_EQ(open()->numFrames(), 0);
}

// Frame numbers run on across directories: the first holds frames 0 to 2, the second 3 to 6.
// Frames 2 and 5 are therefore both band 2 of their directory, and index() tells which directory
// that is.
TEST_F(MultiBand, EveryBandIsAFrame) {
  write({{.samples = 3, .bits = 8}, {.samples = 4, .bits = 16}});
  auto const opened = open();
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const narrow(opened->getFrame(2)),
      wide(opened->getFrame(5));
  EXPECT_EQ(narrow->index(), 0);
  EXPECT_EQ(narrow->dataModel(), Orvi::DataModelAttributes::TypeRgbGray);
  EXPECT_EQ(narrow->bitsUsedPerPixel(), 8);
  EXPECT_EQ(wide->index(), 1);
  EXPECT_EQ(wide->dataModel(), Orvi::DataModelAttributes::TypeRgbGray16i);
  EXPECT_EQ(wide->bitsUsedPerPixel(), 11);

  for (auto* const frame : {narrow.get(), wide.get()}) {
    int const band = 2;
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    // The start is set before reading begins. From row 1, column 2 on, two rows are left, and the
    // first byte read is 50 * 2 + 5 * 1 + 2 = 107.
    dynamic_cast<Orvi::SubRegionRowIteratorInterface&>(*rows).setStart(1, 2);
    ASSERT_TRUE(rows->beginReadingRows());
    ASSERT_EQ(rows->numRows(), height - 1);
    Orvi::DataBuffer row(rows->rowBytes());
    // rowBytes still counts the full width after the start was moved, so this gives 1 byte for the
    // narrow frame and 2 for the wide one.
    int const pixelBytes = rows->rowBytes() / width;
    for (int i = 1; i < height; ++i) {
      rows->getRow(&row);
      for (int column = 2; column < width; ++column)
        EXPECT_EQ(row.dataPtr()[(column - 2) * pixelBytes], valueAt(band, i, column));
      rows->incrementRowPointer();
    }
    rows->doneReadingRows();
  }
}

/// The names of properties and, in brackets, of their members. Each must be read-only.
std::string namesOf(Property const& property) {
  EXPECT_EQ(property.getUsage(), 1);
  std::string names = property.getName().toUtf8() + " ";
  auto const* const set =
      dynamic_cast<Orvi::FormatCodecInclusivePropertySetInterface const*>(&property);
  if (!set) return names;
  names += "(";
  for (int i = 0; i < set->getNumProperties(); ++i)
    names += namesOf(*set->getProperty(i));
  return names + ") ";
}

TEST_F(MultiBand, PropertiesTellOfTheDirectory) {
  {
    File const file = newFile();
    TIFFSetField(file.get(), TIFFTAG_MINSAMPLEVALUE, 3);
    TIFFSetField(file.get(), TIFFTAG_MAXSAMPLEVALUE, 200);
    TIFFSetField(file.get(), TIFFTAG_DOCUMENTNAME, "Scene");
    write({.bits = 8}, file.get());
  }
  auto const opened = open();
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(opened->getFrame(1));
  Orvi::StringBuffer name, text;
  ASSERT_TRUE(codec_.getTiffPropertyName(TiffFormatCodec::ImageDescriptionId, name));
  EXPECT_TRUE(codec_.isSupportedProperty(Property::NamedProperty, &name));
  std::unique_ptr<Property> const description(frame->getProperty(name));
  ASSERT_TRUE(description);
  dynamic_cast<Orvi::FormatCodecStringProperty&>(*description).getValue(text);
  EXPECT_EQ(text.toUtf8(), bandList);

  std::unique_ptr<Property> const association(
      frame->getProperty(Property::AssociationProperty));
  ASSERT_TRUE(association);
  EXPECT_EQ(dynamic_cast<Orvi::FormatCodecAssociation&>(*association).getType(),
            Orvi::FormatCodecAssociation::NoAssociation);

  // Then texts are their numbers.
  OrviResourceFinder::registerPropertyStringProvider(nullptr);
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const list(
      frame->newPropertySetIterator());
  std::string names;
  for (list->start(); !list->endOfList(); list->step())
    names += namesOf(*list->openProperty());
  EXPECT_EQ(names,
            "23105 (23107 23123 23119 23182 ) 23125 23153 23180 (23194 23196 ) "
            "23201 23129 23204 (23206 23208 23210 23217 23212 23214 ) 23171 ");
}

TEST_F(MultiBand, MetaDataIsTheTextOfTheFileBesideIt) {
  write({{}});
  testsupport::writeFile(folder_ / "scene.XML", "<isd>\n<IMD/>\n</isd>");
  auto const opened = open();
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(opened->getFrame(1));
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const list(
      frame->newPropertySetIterator());
  // The iterator's property is used without taking ownership. As step runs once more after the
  // match, the pointer must stay valid beyond that step, and the list must outlive its use.
  QBTIFFExternalMetaData* metaData = nullptr;
  for (list->start(); !list->endOfList() && !metaData; list->step())
    metaData = dynamic_cast<QBTIFFExternalMetaData*>(list->openProperty());
  ASSERT_TRUE(metaData);
  auto const textOf = [](Property& property) {
    Orvi::StringBuffer text;
    dynamic_cast<Orvi::FormatCodecStringProperty&>(property).getValue(text);
    return std::string(text.data(), text.data() + text.numDataBytes());
  };
  EXPECT_EQ(textOf(*metaData), "<isd>\n<IMD/>\n</isd>");

  testsupport::writeFile(folder_ / "scene.XML", "<isd/>");
  // The clone gives the text the file has now, so a copy must not carry along the text that was
  // read before.
  EXPECT_EQ(textOf(*std::unique_ptr<Property>(metaData->clone())), "<isd/>");
}

TEST_F(MultiBand, AreGeoReferenced) {
  {
    File const file = newFile();
    // The tie point puts pixel (0, 0) at (100, 900). The negative y scale makes y grow with the
    // row, so row 0 is the lowest and the lower left corner is the tie point itself. With +2 the
    // corner would be at 900 - 3 * 2 = 894.
    double const scale[] = {2, -2, 0}, tiePoint[] = {0, 0, 0, 100, 900, 0};
    TIFFSetField(file.get(), 33550, 3, scale);
    TIFFSetField(file.get(), 33922, 6, tiePoint);
    write(Directory(), file.get());
  }
  auto const opened = open();
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(opened->getFrame(0));
  EXPECT_EQ(frame->dataOrientation(), Orvi::OrientationUpsideDown);
  std::unique_ptr<Property> const place(
      frame->getProperty(Property::CorrelationProperty));
  ASSERT_TRUE(place);
  Orvi::Point3d corner;
  dynamic_cast<Orvi::FormatCodecGeoCorrelation&>(*place).getInsertionPoint(corner);
  EXPECT_EQ(corner, Orvi::Point3d(100, 900, 0));

  Orvi::StringBuffer name;
  codec_.getPrivateTagName(33550, name);
  std::unique_ptr<Property> const scale(frame->getProperty(name));
  ASSERT_TRUE(scale);
  EXPECT_EQ(dynamic_cast<QBTiffPrivateTag&>(*scale).numItems(), 3u);
}

TEST_F(MultiBand, LieAsStoredWhereASideFilePlacesThem) {
  {
    File const file = newFile();
    TIFFSetField(file.get(), TIFFTAG_ORIENTATION, ORIENTATION_RIGHTTOP);
    write(Directory(), file.get());
  }
  auto const orientation = [this] {
    auto const opened = open();
    return std::unique_ptr<Orvi::ReadImageFileFrameInterface>(opened->getFrame(1))
        ->dataOrientation();
  };
  EXPECT_EQ(orientation(), Orvi::OrientationTurnedLeft);
  // That can be another image's.
  testsupport::writeFile(folder_ / "scene.wld", "2\n0\n0\n-2\n100\n200\n");
  EXPECT_EQ(orientation(), Orvi::OrientationTurnedLeft);
  // This extension is specific to TIFF, so the file is taken to place the image. The orientation
  // tag then no longer counts, and the rows are reported as they are stored.
  testsupport::writeFile(folder_ / "scene.TFW", "2\n0\n0\n-2\n100\n200\n");
  EXPECT_EQ(orientation(), Orvi::OrientationTopDown);
}

}  // namespace
