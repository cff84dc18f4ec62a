/*
 * Builds small NITF files from descriptions of their images and texts, reads them back through the
 * codec and compares the properties of a frame with known values. In the fixture, list() opens a
 * file and keeps the property iterator of one frame in list_; ids(), find() and textOf() then walk
 * that iterator, so list() has to come first and each new call replaces what they see. The tests
 * go from header fields through tagged extensions to the places that corners, polynomials and
 * world files give.
 */
#include <gtest/gtest.h>

#include <bit>
#include <cstdio>
#include <tuple>

#include "core/model/RgbColor.h"
#include "formats/NITF/NITFCorrelation.h"
#include "formats/NITF/NITFDataSet.h"
#include "tests/formats/NITF/NITFMaker.h"

namespace {

using namespace nitftest;
using enum NITFProperty::NITFPropertyId;
using Property = Orvi::FormatCodecPropertyInterface;
using DateTime = NITFDateTimeProperty::Fields;

class NITFProperties : public NITFTest {
 protected:
  // The assertion leaves this method alone, not the test: if the file has too few frames, list_
  // stays as it was and the test goes on with the former list, or with null if there was none.
  void list(File const& file, int index = 0) {
    ASSERT_GT(openBytes(file.bytes()), index);
    list_.reset(frame(index)->newPropertySetIterator());
  }
  void list(Image const& image) { list(File{{image}}); }

  /// -1 for what has no id.
  std::vector<int> ids() {
    std::vector<int> all;
    for (list_->start(); !list_->endOfList(); list_->step()) {
      auto const* const own = dynamic_cast<NITFProperty*>(list_->openProperty());
      all.push_back(own ? own->getNITFPropertyId() : -1);
    }
    return all;
  }
  // Walks from the start each time, so earlier walks do not matter. Class and id must both match,
  // and because && stops early, skipped is counted down for matches alone: with skipped = 1 the
  // second match is returned. The result is null when nothing fits.
  template <typename Kind>
  Kind* find(NITFProperty::NITFPropertyId id, int skipped = 0) {
    for (list_->start(); !list_->endOfList(); list_->step())
      if (auto* const own = dynamic_cast<Kind*>(list_->openProperty());
          own && own->getNITFPropertyId() == id && skipped-- == 0)
        return own;
    return nullptr;
  }
  // The property has to be in the list, as the result of find() is used without a test for null.
  std::string textOf(NITFProperty::NITFPropertyId id, int skipped = 0) {
    Orvi::StringBuffer value;
    find<NITFStringProperty>(id, skipped)->getValue(value);
    return value.toUtf8();
  }

  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> list_;
};

// --- Headers

TEST_F(NITFProperties, FieldsOfBothHeadersInTheirOrder) {
  // The placement reads as display level 005, attachment level 000, row 00012, column -0034 and
  // magnification "/4". The comments start with their number, here 1, followed by one line of 80
  // characters.
  list(File{.images = {{.comments = "1" + text("A remark", 80),
                        .placement = "005000"
                                     "00012-0034"
                                     "/4  "}},
            .texts = {"One", ""}});
  // The order is that of the list, not of the numbers: 20 comes after 32. The two texts give 44
  // twice.
  EXPECT_EQ(ids(), (std::vector<int>{1,  2,  3,  4,  6,  7,  8,  9,  10, 11, 12,
                                     13, 14, 15, 16, 17, 18, 19, 21, 23, 24, 25,
                                     26, 27, 28, 29, 30, 31, 32, 20, 42, 44, 44}));
  for (list_->start(); !list_->endOfList(); list_->step()) {
    EXPECT_FALSE(list_->openProperty()->getName().isZero());
    EXPECT_FALSE(list_->openProperty()->getDescription().isZero());
  }
  EXPECT_EQ(textOf(FileVersion), "NITF02.10");
  EXPECT_EQ(textOf(OriginatingStation), "Station");
  EXPECT_EQ(textOf(OriginatorName), "A name");
  EXPECT_EQ(textOf(FrameRepresentation), "M");
  EXPECT_EQ(textOf(ImageIdentifier2), "Long name");
  EXPECT_EQ(textOf(Comments), text("A remark", 80));
  EXPECT_EQ(textOf(TextSegment), "Note\r\nA title\r\nOne");
  // The second text is empty, yet the line break after the title stays.
  EXPECT_EQ(textOf(TextSegment, 1), "Note\r\nA title\r\n");
  EXPECT_EQ(find<NITFIntProperty>(ComplexityLevel)->getValue(), 3);
  EXPECT_EQ(find<NITFIntProperty>(ComplexityLevel)->getLevel(), 3);
  EXPECT_EQ(find<NITFIntProperty>(BlocksPerRow)->getValue(), 3);
  EXPECT_EQ(find<NITFDateTimeProperty>(ImageDateTime)->fields(),
            (DateTime{20, 21, 3, 4, 5, 6, 7}));
  EXPECT_EQ(find<NITFFileColorProperty>(FileBackgroundColor)->getColor().as<unsigned>(),
            Orvi::RgbColor(1, 128, 255));
  auto const* const categories = find<NITFExclusivePropertySet>(ImageCategory);
  EXPECT_EQ(categories->getProperty(categories->getSelectedIndex())->getName().toUtf8(),
            "Raster map (MAP)");
  double x = 0, y = 0;
  // The header has the row first, the point has x first: row 12 and column -34 become (-34, 12).
  find<NITFPointProperty>(ImageLocation)->getPoint(x, y);
  EXPECT_EQ(std::pair(x, y), std::pair(-34.0, 12.0));
  find<NITFDoubleProperty>(Magnification)->getValue(x);
  EXPECT_EQ(x, 0.25);
}

TEST_F(NITFProperties, Version20HasItsOwnPlacesAndDates) {
  for (Version const version : {V20, V20WithEvent}) {
    list(File{{Image()}, version});
    EXPECT_EQ(textOf(OriginatorName), "A name");
    EXPECT_EQ(textOf(OriginatorPhone), "555");
    // Century and year are separate fields, so 1994 is 19 and 94.
    EXPECT_EQ(find<NITFDateTimeProperty>(ImageDateTime)->fields(),
              (DateTime{19, 94, 11, 18, 15, 34, 0}));
    EXPECT_FALSE(find<NITFFileColorProperty>(FileBackgroundColor));
    EXPECT_FALSE(find<NITFCorrelation>(CornerCorrelation)) << "N means none";
  }
  // Parses a date on its own, without a file.
  auto const read = [](char const* date) {
    return NITFDateTimeProperty(Orvi::AsciiStringBuffer(date), {FileDateTime}).fields();
  };
  // Day, time, Z, month and year of two digits: 59 becomes 2059, while the 94 of the image above
  // became 1994.
  EXPECT_EQ(read("01020304ZJAN59"), (DateTime{20, 59, 1, 1, 2, 3, 4}));
  // Thirteen digits, one short of a full date and time, leave all fields at their defaults.
  EXPECT_EQ(read("2021030405060"), DateTime());
}

TEST_F(NITFProperties, AreFoundByTheirNames) {
  open(Image());
  Orvi::StringBuffer name;
  ASSERT_TRUE(codec_.getNITFPropertyName(BlockWidth, name));
  EXPECT_TRUE(codec_.isSupportedProperty(Property::NamedProperty, &name));
  std::unique_ptr<Property> const width(frame()->getProperty(name));
  EXPECT_EQ(dynamic_cast<NITFIntProperty&>(*width).getValue(), 8);

  // Having a name is not enough to be supported by name: this id has one and is still refused, and
  // so is a null name.
  ASSERT_TRUE(codec_.getNITFPropertyName(FrameRepresentation, name));
  EXPECT_FALSE(codec_.isSupportedProperty(Property::NamedProperty, &name));
  EXPECT_FALSE(codec_.isSupportedProperty(Property::NamedProperty, nullptr));
  // 9 and 11 do occur in the list of the first test, but cannot be asked for by name.
  for (int const id : {0, 9, 11, 22, 33, 37, 43, 45})
    EXPECT_FALSE(codec_.getNITFPropertyName(NITFProperty::NITFPropertyId(id), name));
}

TEST_F(NITFProperties, AnImageIsAttachedToADisplayLevel) {
  // The first image has two bands and so takes frames 0 and 1, the second is frame 2 and the third
  // is frame 3. The third has attachment level 001, which is the display level of the second,
  // hence the 2 expected below.
  list(File{{{.bands = {"", ""}, .placement = "0070000000000000/0  "},
             {.placement = "0010000000000000    "},
             {.placement = "0020010000000000-1.0"}}},
       3);
  EXPECT_EQ(find<NITFAttachmentLevel>(AttachmentLevel)->associatedTo(), 2);
  NITFDataSet const dataSet(file_->fileName());
  // "/0", blanks and "-1.0" are no usable magnifications, and each counts as 1.
  for (int i = 0; i < 4; ++i) EXPECT_EQ(dataSet.getFrame(i)->getMagnification(), 1);
}

TEST_F(NITFProperties, NoDataValueMatchesThePixels) {
  auto const listPadded = [&](char const* type, int bits, std::uint64_t code) {
    list({.bits = bits,
          .compression = "NM",
          .valueType = type,
          .data = masked({}, false, bits, code)});
  };
  // The type of the last argument chooses the overload of getValue(), and its value is replaced by
  // what was read.
  auto const valueOf = [&](char const* type, int bits, std::uint64_t code, auto value) {
    listPadded(type, bits, code);
    EXPECT_TRUE(find<NITFVoidData>(NoDataValue)->getValue(value)) << type << bits;
    return value;
  };
  EXPECT_EQ(valueOf("INT", 8, 200, short{}), 200);
  // As an unsigned code, -9999 is its two's complement: the low 16 bits are D8F1, which read as a
  // signed short give -9999 again.
  EXPECT_EQ(valueOf("SI", 16, -9999, short{}), -9999);
  EXPECT_EQ(valueOf("SI", 32, -9999, 0), -9999);
  EXPECT_EQ(valueOf("SI", 64, -9999, 0.0), -9999);
  // For real pixels the code is the bit pattern of the number, not the number converted to an
  // integer.
  EXPECT_EQ(valueOf("R", 32, std::bit_cast<std::uint32_t>(-1.5f), 0.0f), -1.5f);
  EXPECT_EQ(valueOf("R", 64, std::bit_cast<std::uint64_t>(-1.5), 0.0), -1.5);
  // A pad code of 24 bits gives no value for these pixels, so the property is left out.
  list({.compression = "NM", .data = masked({}, false, 24, 1)});
  EXPECT_FALSE(find<NITFVoidData>(NoDataValue));
}

TEST_F(NITFProperties, ColoursOfSingleBits) {
  // Three tables of 00002 entries follow one another: "ad" for red, "be" for green and "cf" for
  // blue. The second colour is therefore d, e, f.
  list({.bits = 1, .representation = "RGB/LUT", .tables = "300002adbecf"});
  EXPECT_EQ(find<NITFColorProperty>(NoId)->getType(), NITFColorProperty::BackgroundColor);
  EXPECT_EQ(find<NITFColorProperty>(NoId, 1)->getColor().as<unsigned>(),
            Orvi::RgbColor('d', 'e', 'f'));
}

// --- Extensions

/// A bent picture of 100 x 100 pixels around 10 degrees east and 50 north.
std::string polynomials(char success = '1', double bySample = 1) {
  // The rows are numerator and denominator of the line, then those of the sample; what is not
  // given is zero. The -1 makes lines count downwards as latitude grows. With bySample = 0 the
  // sample is the same everywhere, so no place can be worked out from it.
  double coefficients[4][20] = {{0.01, 0.1, -1, 0.02, 0.03, 0, 0, 0.01, 0.02},
                                {1, 0.01, 0.02},
                                {0, bySample, 0.2 * bySample, 0.05},
                                {1, -0.02 * bySample}};
  // These are terms of third degree, which bend the picture.
  coefficients[0][12] = coefficients[0][15] = 0.004;
  coefficients[2][11] = coefficients[2][14] = 0.005 * bySample;
  std::string data = success + std::string(
                                   "0001.500002.50"
                                   "00005000050+50.0000+010.0000+0300"
                                   "00005000050+00.1000+000.2000+0500");
  for (auto const& polynomial : coefficients)
    for (double const coefficient : polynomial) {
      // Sign, digit, point and nine decimals make 12 characters as long as the number is below 10.
      // The record thus has 81 + 80 * 12 = 1041 characters.
      char field[16];
      std::snprintf(field, sizeof field, "%+.9f", coefficient);
      data += field;
    }
  return extension("RPC00B", data);
}

TEST_F(NITFProperties, ExtensionsOfBothAreas) {
  std::string const use00a = "270105.2 02047       33.50-12.25" + text("", 37) +
                             "0100002003000004" + text("", 12) + "+45.5170.5";
  std::string const stdidc = "19990102030405" + text("Mission", 14) +
                             "01002AA03000 00400005AB00600007DE12345000N01000E" +
                             text("", 13);
  std::string chip = "000002.000000103";
  // The sixteen numbers run from 1.5 to 16.5, so a field read from the wrong place shows at once.
  for (int i = 1; i <= 16; ++i) chip += number(i, 8) + ".500";
  chip += "0000100000002000";
  // USE00A is in both areas, and the values expected below are those of the user data, where the
  // tag is in lower case. The unknown OTHERS before it is stepped over.
  list({.userData = extension("OTHERS", "x") + extension("use00a", use00a),
        .extendedData = extension("USE00A", text("", 107)) + extension("STDIDC", stdidc) +
                        extension("ICHIPB", chip) + polynomials()});

  auto const& use = find<NITFUSE00AProperty>(USE00A)->fields();
  EXPECT_EQ(std::tuple(use.angleToNorth, use.dynamicRange, use.rollAngle,
                       use.maxLinesPerSegment, use.sunAzimuth),
            std::tuple(270, 2047, -12.25, 4, 170.5));
  auto const& id = find<NITFSTDIDCProperty>(STDIDC)->fields();
  EXPECT_EQ(std::tuple(id.mission, id.startColumn, id.endRow, id.location),
            std::tuple("Mission", 4, 7, "5000N01000E"));
  auto const& place = find<NITFICHIPBProperty>(ICHIPB)->fields();
  EXPECT_EQ(
      std::tuple(place.SCALE_FACTOR, place.SCANBLK_NUM, place.FI_COL_22, place.FI_COL),
      std::tuple(2, 3, 16.5, 2000));
  auto const& rpc = find<NITFRPC00BProperty>(RPC00B)->fields();
  EXPECT_EQ(std::tuple(rpc.ERR_RAND, rpc.HEIGHT_SCALE, rpc.SAMP_DEN_COEFF[1]),
            std::tuple(2.5, 500, -0.02));
}

TEST_F(NITFProperties, ExtensionsThatAreNotWholeAreAbsent) {
  list(Image());
  auto const without = ids();
  // The first four differ by one character from the lengths that are read, such as 1040 instead of
  // 1041. The fifth is cut off before its stated end. The last has a length of -11, just the size
  // of its own head, and even the whole record behind it is not used.
  for (std::string const& records :
       {extension("USE00A", text("", 108)), extension("STDIDC", text("", 88)),
        extension("ICHIPB", text("", 223)), extension("RPC00B", text("1", 1040)),
        polynomials().substr(0, 1000), "OTHERS-0011" + polynomials()}) {
    list({.extendedData = records});
    EXPECT_EQ(ids(), without) << records.substr(0, 11);
  }
}

// --- Geo-referencing

std::string withCorner(char system, std::string const& lowerLeft) {
  // All four corners are the same point, so the tests need not care about the shape of the image.
  return system + lowerLeft + lowerLeft + lowerLeft + lowerLeft;
}

// Fetches point and code together, so that two correlations can be compared in one step; the code
// stays 0 if none is set.
std::tuple<double, double, int> placeOf(NITFCorrelation const& correlation) {
  Orvi::Point3d point;
  int code = 0;
  correlation.getInsertionPoint(point);
  correlation.getHorizontalEPSGCode(code);
  return {point.x, point.y, code};
}

TEST_F(NITFProperties, CornersInEverySystem) {
  struct Case {
    std::string corners;
    double x, y;
    int code;
  };
  // 12 degrees 30' 36" is 12.51, and x is the longitude. The C corner is a geocentric latitude, so
  // 45 becomes 45.19242 on the ellipsoid. In the N case with replace(), the first corner gets a
  // northing of 10000 while the others keep 9990000: the image lies across the equator and counts
  // as southern. A grid reference of two digits is in steps of 10 km, so "12" adds 10000 and 20000
  // metres to its square.
  Case const cases[] = {
      {withCorner('G', "123036S0451800w"), -45.3, -12.51, 4326},
      {withCorner('C', "450000N0100000E"), 10, 45.19242, 4326},
      {withCorner('D', "-12.345+123.456"), 123.456, -12.345, 4326},
      {withCorner('N', "315000004000000"), 500000, 4000000, 32631},
      {withCorner('S', "315000004000000"), 500000, 4000000, 32731},
      {withCorner('N', "315000009990000").replace(9, 7, "0010000"), 500000, 9990000,
       32731},
      {withCorner('U', "33UXP0500444996"), 605004, 5344996, 32633},
      {withCorner('U', "56HLH3443652471"), 334436, 6252471, 32756},
      {withCorner('U', " 8VNM12        "), 510000, 6620000, 32608},
  };
  for (Case const& wanted : cases) {
    SCOPED_TRACE(wanted.corners);
    list({.corners = wanted.corners});
    auto const [x, y, code] = placeOf(*find<NITFCorrelation>(CornerCorrelation));
    EXPECT_NEAR(x, wanted.x, 1e-5);
    EXPECT_NEAR(y, wanted.y, 1e-5);
    EXPECT_EQ(code, wanted.code);
  }
  // In turn: a letter that the grid leaves out, a column letter of another zone, a row letter past
  // V, a zone past 60, a zone that does not exist in band X, a polar band, an odd number of
  // digits, no zone, and a zone of three digits.
  for (char const* const wrong :
       {"33UIP0500444996", "33UAP0500444996", "33UXW0500444996", "61UXP0500444996",
        "32XNP0500444996", "33YXP0500444996", "33UXP050044499 ", "UXP0500444996  ",
        "333UXP05004449 "}) {
    list({.corners = withCorner('U', wrong)});
    EXPECT_FALSE(find<NITFCorrelation>(CornerCorrelation)) << wrong;
  }
}

TEST_F(NITFProperties, PolynomialsGiveTheCorner) {
  Image image{.rows = 100, .columns = 100, .extendedData = polynomials()};
  image.corners = withCorner('N', "315000004000000");
  list(image);
  auto const all = ids();
  EXPECT_EQ(std::vector(all.end() - 3, all.end()), (std::vector<int>{33, 41, -1}));
  auto const place = placeOf(*find<NITFCorrelation>(RationalCorrelation));
  auto const [longitude, latitude, code] = place;
  EXPECT_EQ(code, 4326);

  NITFDataSet const dataSet(file_->fileName());
  NITFRPC00BInfo info;
  ASSERT_TRUE(dataSet.ReadRPC00B(0, &info));
  double sample = 0, line = 0;
  // Goes the other way as a check: at height 300, the height offset of the polynomials, the place
  // found must lead back to the lower left of the 100 lines.
  dataSet.RPCTransform(&info, longitude, latitude, 300, sample, line);
  EXPECT_NEAR(sample, 0.5, 1e-6);
  EXPECT_NEAR(line, 98.5, 1e-6);
  // As gdaltransform has it.
  EXPECT_NEAR(longitude, 9.8388335, 1e-7);
  EXPECT_NEAR(latitude, 49.9028243, 1e-7);

  // With corners in degrees there is one correlation instead of two, and it has the place of the
  // polynomials rather than that of the corners.
  image.corners = withCorner('G', "490000N0090000E");
  list(image);
  EXPECT_FALSE(find<NITFCorrelation>(RationalCorrelation));
  EXPECT_EQ(placeOf(*find<NITFCorrelation>(CornerCorrelation)), place);

  // Polynomials marked as failed, or whose sample does not depend on the place, cannot be used, so
  // the corner of 9 and 49 degrees stays.
  for (std::string const& useless : {polynomials('0'), polynomials('1', 0)}) {
    image.extendedData = useless;
    list(image);
    EXPECT_EQ(placeOf(*find<NITFCorrelation>(CornerCorrelation)),
              std::tuple(9, 49, 4326));
  }
}

TEST_F(NITFProperties, AWorldFileComesLast) {
  // Has to be in the folder before list() opens the image.
  testsupport::writeFile(folder_ / "image.nfw", "2\n0\n0\n-2\n101\n199\n");
  list({.corners = withCorner('D', "+10.000+020.000")});
  auto const all = ids();
  EXPECT_EQ(std::vector(all.end() - 2, all.end()), (std::vector<int>{40, -1}));
}

}  // namespace
