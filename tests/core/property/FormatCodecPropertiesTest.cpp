/*
 * Checks the properties that a codec and its caller exchange: their limits, the data types they
 * accept, and their copies. Properties are handed around by base pointer, so many tests clone one
 * through that interface, cast the result back and compare its values. Refused setters return
 * false and leave the old value in place. Lists of properties keep their own copies, and file
 * names for side files are put together from the image name, an extension and a folder.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <tuple>
#include <vector>

#include "core/property/FormatCodecChannelOrderProperty.h"
#include "core/property/FormatCodecCorrelationSet.h"
#include "core/property/FormatCodecDateProperty.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecExternalCorrelationBase.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecLatLonProperty.h"
#include "core/property/FormatCodecMultispectralBandName.h"
#include "core/property/FormatCodecMultispectralBucket.h"
#include "core/property/FormatCodecMultispectralReferenceName.h"
#include "core/property/FormatCodecPointProperty.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecThumbnailInfo.h"
#include "core/property/FormatCodecTransparency.h"
#include "core/property/FormatCodecVoidDataProperty.h"

namespace {

using namespace Orvi;

TEST(FormatCodecPropertySetIterator, OwnsCopiesOfItsProperties) {
  FormatCodecPropertySetIterator list;
  for (int i = 0; i < 11; ++i) {
    // This property dies at the end of each round, so the list must hold a copy and not the
    // address.
    FormatCodecIntProperty const property(0, 20, i);
    list.appendProperty(&property);
  }
  // Null adds no entry, so the count stays at 11.
  list.appendProperty(nullptr);
  ASSERT_EQ(list.numProperties(), 11);
  FormatCodecIntProperty const other(0, 100, 50);
  list.setProperty(10, &other);
  // Positions 12 and -1 lie outside the list and change nothing. Only the call for position 10
  // shows in the values below, where 50 has replaced 10.
  list.setProperty(12, &other);
  list.setProperty(-1, &other);

  FormatCodecPropertySetIterator copy(list);
  std::vector<int> values;
  // The copy is walked with its own cursor: start, then openProperty and step until endOfList. The
  // cast to a reference throws if an entry has come back as another type.
  for (copy.start(); !copy.endOfList(); copy.step())
    values.push_back(
        dynamic_cast<FormatCodecIntProperty&>(*copy.openProperty()).getValue());
  EXPECT_EQ(values, (std::vector{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 50}));
  // Stepping beyond the end is allowed. There is no current property then, and asking for a kind
  // that the list does not hold gives null as well.
  copy.step();
  EXPECT_EQ(copy.openProperty(), nullptr);
  EXPECT_EQ(copy.openProperty(FormatCodecPropertyInterface::DensityProperty), nullptr);
}

TEST(FormatCodecProperties, KeepTheirLimits) {
  FormatCodecIntProperty whole(1, 100, 50);
  // Both limits belong to the range: 0 and 101 are refused and leave 50 in place, while 100 is
  // taken.
  EXPECT_FALSE(whole.setValue(0));
  EXPECT_FALSE(whole.setValue(101));
  EXPECT_EQ(whole.getValue(), 50);
  EXPECT_TRUE(whole.setValue(100));
  FormatCodecDoubleProperty number(0, 1, 0.5);
  // Every ordered comparison with NaN is false, so a check for "below the minimum or above the
  // maximum" alone would let it in.
  EXPECT_FALSE(number.setValue(std::nan("")));
  EXPECT_TRUE(number.setValue(1));
}

TEST(FormatCodecDateProperty, KnowsWhatIsMissing) {
  // Zero stands for a missing part. The constructor with two numbers must give the same answer as
  // a day of 0.
  EXPECT_EQ(FormatCodecDateProperty(2020, 0, 0).dateType(),
            FormatCodecDateProperty::YearOnly);
  EXPECT_EQ(FormatCodecDateProperty(2020, 5, 0).dateType(),
            FormatCodecDateProperty::YearAndMonth);
  EXPECT_EQ(FormatCodecDateProperty(2020, 5).dateType(),
            FormatCodecDateProperty::YearAndMonth);
  EXPECT_EQ(FormatCodecDateProperty(2020, 0).dateType(),
            FormatCodecDateProperty::YearOnly);
  EXPECT_EQ(FormatCodecDateProperty(2020, 5, 6).dateType(),
            FormatCodecDateProperty::FullDate);
}

TEST(FormatCodecLatLonProperty, SignGoesWithTheDegrees) {
  FormatCodecLatLonProperty place;
  double latitude = 1;
  double longitude = 1;
  // Before a position is set, the call fails and the caller's latitude keeps its 1.
  EXPECT_FALSE(place.getArcSeconds(latitude, longitude));
  EXPECT_EQ(latitude, 1);
  // Sixty seconds would be another minute and 360 degrees a full turn, so both upper ends are
  // outside the range.
  EXPECT_FALSE(place.setDegreesMinutesSeconds(10, 0, 0, 10, 0, 60));
  EXPECT_FALSE(place.setDegreesMinutesSeconds(360, 0, 0, 10, 0, 0));
  ASSERT_TRUE(place.setDegreesMinutesSeconds(-12, 30, 0, 7, 15, 1.5));
  place.getArcSeconds(latitude, longitude);
  // The sign covers minutes and seconds too: -(12 * 3600 + 30 * 60) = -45000. The longitude is 7 *
  // 3600 + 15 * 60 + 1.5 = 26101.5.
  EXPECT_EQ(latitude, -45000);
  EXPECT_EQ(longitude, 26101.5);
  int degrees[2];
  unsigned int minutes[2];
  double seconds[2];
  // Minutes come back unsigned, so the sign is carried by the degrees alone: -45000 is split into
  // -12, 30 and 0.
  place.getDegreesMinutesSeconds(degrees[0], minutes[0], seconds[0], degrees[1],
                                 minutes[1], seconds[1]);
  EXPECT_EQ(std::tuple(degrees[0], minutes[0], seconds[0]), std::tuple(-12, 30u, 0.0));
  EXPECT_EQ(std::tuple(degrees[1], minutes[1], seconds[1]), std::tuple(7, 15u, 1.5));
}

TEST(FormatCodecPointProperty, KeepsItsKind) {
  FormatCodecPointProperty point(3, 4);
  double x = 0;
  double y = 0;
  // The constructor was given integers, which fixes the kind. The overloads for double then refuse
  // both reading and writing instead of converting.
  EXPECT_FALSE(point.getPoint(x, y));
  EXPECT_FALSE(point.setPoint(1.0, 2.0));
  ASSERT_TRUE(point.setPoint(5, 6));
  int column = 0;
  int row = 0;
  ASSERT_TRUE(point.getPoint(column, row));
  EXPECT_EQ(std::pair(column, row), std::pair(5, 6));
}

TEST(FormatCodecTransparency, HoldsOnlyWhatItsModelHas) {
  FormatCodecTransparency keys(FormatCodecTransparency::KeyColors);
  unsigned short const colors[] = {1, 65535};
  // The element type of the array picks the overload, and with it the width in which the keys are
  // kept; 65535 needs all 16 bits.
  ASSERT_TRUE(keys.setKeyColors(2, colors));
  std::unique_ptr<FormatCodecPropertyInterface> const clone(keys.clone());
  auto const& copy = dynamic_cast<FormatCodecTransparency const&>(*clone);
  unsigned short got[2] = {};
  EXPECT_TRUE(copy.getKeyColors(got));
  EXPECT_EQ(got[1], 65535);
  unsigned int wide[2] = {};
  // The keys can be read back only in the width they were set in; they are not widened to unsigned
  // int.
  EXPECT_FALSE(copy.getKeyColors(wide));
  unsigned char alphas[256] = {};
  // Alphas for a palette belong to another transparency model. Refusing them must not disturb the
  // two key colours.
  EXPECT_FALSE(keys.setPaletteAlphas(alphas));
  EXPECT_EQ(keys.numKeyColors(), 2);
}

TEST(FormatCodecVoidDataProperty, TakesItsOwnTypeOnly) {
  FormatCodecVoidDataProperty none;
  none.setDataType(FormatCodecVoidDataProperty::FloatType);
  // A plain -9999 is an int and picks the int overload, which does not fit the float type set
  // above. The suffix f makes the difference.
  EXPECT_FALSE(none.setValue(-9999));
  EXPECT_TRUE(none.setValue(-9999.0f));
  float value = 0;
  EXPECT_TRUE(none.getValue(value));
  EXPECT_EQ(value, -9999.0f);
}

TEST(FormatCodecGeoCorrelation, CloneHasEveryValue) {
  FormatCodecGeoCorrelation place;
  // A new correlation has no values, and each has-method tells whether its value was set. The
  // clone must carry over these flags together with the numbers.
  EXPECT_FALSE(place.hasHorizontalEPSGCode());
  EXPECT_FALSE(place.hasVerticalResolution());
  EXPECT_FALSE(place.hasGeoDescription());
  place.SetVerticalResolution(2.5);
  place.setInsertionPoint(Point3d(1, 2, 3));
  std::unique_ptr<FormatCodecPropertyInterface> const clone(place.clone());
  auto& copy = dynamic_cast<FormatCodecGeoCorrelation&>(*clone);
  double resolution = 0;
  copy.getVerticalResolution(resolution);
  EXPECT_EQ(resolution, 2.5);
  EXPECT_TRUE(copy.hasVerticalResolution());
  Point3d point;
  copy.getInsertionPoint(point);
  EXPECT_EQ(point.z, 3);
}

// Its clone has the type Thumbnail. If it were made as the base class, the cast in cloneOf would
// give null.
struct Thumbnail : FormatCodecThumbnailInfo {
  FormatCodecPropertyInterface* clone() const override { return new Thumbnail(*this); }
};

TEST(FormatCodecProperties, BandsAndThumbnailsAreToldInClones) {
  using Property = FormatCodecPropertyInterface;
  AsciiStringBuffer const name("infrared");
  FormatCodecMultispectralBucket bucket(1, 2, AsciiStringBuffer("red"));
  EXPECT_TRUE(bucket.setBucketNum(3) && bucket.setNumBuckets(4) &&
              bucket.setBucketName(name));
  // Clones through the interface and casts back to the type passed in. The const and the reference
  // have to be stripped from that type first, since unique_ptr needs the bare class. The clone
  // outlives a temporary argument, as it is an object of its own.
  auto const cloneOf = [](auto const& property) {
    using Kind = std::remove_cvref_t<decltype(property)>;
    return std::unique_ptr<Kind>(dynamic_cast<Kind*>(property.clone()));
  };
  StringBuffer text;
  auto const place = cloneOf(bucket);
  EXPECT_TRUE(place->getBucketName(text));
  EXPECT_EQ(text, name);
  EXPECT_EQ(std::pair(place->getBucketNum(), place->getNumBuckets()), std::pair(3, 4));

  FileSpecifier file;
  auto const band = cloneOf(
      FormatCodecMultispectralBandName(5, FileSpecifier::forPath("/in/band5"), name));
  EXPECT_TRUE(band->getFile(file) && band->getBandName(text));
  EXPECT_EQ(std::tuple(band->getBandIndex(), file.path(), text),
            std::tuple(5, "/in/band5", StringBuffer(name)));
  auto const reference = cloneOf(FormatCodecMultispectralReferenceName(name));
  EXPECT_TRUE(reference->getValue(text));
  EXPECT_EQ(text, name);
  auto const thumbnail = cloneOf(Thumbnail());
  EXPECT_FALSE(thumbnail->isRequired() || thumbnail->dataModelMustMatch());

  // Identifiers are asked of the clones, so each must still report its own kind; the thumbnail
  // reports 0.
  EXPECT_EQ((std::vector<int>{place->getIdentifier(), band->getIdentifier(),
                              reference->getIdentifier(), thumbnail->getIdentifier()}),
            (std::vector<int>{Property::MultispectralBucketProperty,
                              Property::MultispectralBandNameProperty,
                              Property::MultispectralReferenceNameProperty, 0}));
}

class Correlations : public FormatCodecCorrelationSet {
 public:
  FormatCodecPropertyInterface* clone() const override { return new Correlations(*this); }
};

TEST(FormatCodecCorrelationSet, AnswersCorrelationsOnly) {
  Correlations set;
  FormatCodecIntProperty number(0, 1, 0);
  FormatCodecCorrelation place;
  set.appendProperty(&number);
  set.appendProperty(&place);
  // Positions count all properties, not just correlations: the number at 0 answers null, and the
  // correlation is found at 1. Positions -1 and 2 are outside the set.
  EXPECT_EQ(set.getCorrelation(-1), nullptr);
  EXPECT_EQ(set.getCorrelation(0), nullptr);
  EXPECT_NE(set.getCorrelation(1), nullptr);
  EXPECT_EQ(set.getCorrelation(2), nullptr);
}

// Opens up the protected extension and file specifier of the base class. The extension has to be
// set before a file name is given, because the name is built with it.
class SideFile : public FormatCodecExternalCorrelationBase {
 public:
  explicit SideFile(char const* extension) {
    fileExtension_ = StringBuffer::fromUtf8(extension);
  }
  std::string path() const { return fileSpecifier_.path(); }
};

TEST(FormatCodecExternalCorrelationBase, NamesItsFile) {
  SideFile world("tfw");
  world.setWriteFileName(StringBuffer::fromUtf8("/in/map.2024.tif"));
  // The folder of the image is dropped, and only the part after the last dot is replaced, so
  // ".2024" stays.
  EXPECT_EQ(world.path(), "map.2024.tfw");
  world.setWritePath(FileSpecifier::forPath("/data/out/"));
  // A path given after the name is put in front of the name already built.
  EXPECT_EQ(world.path(), "/data/out/map.2024.tfw");
  SideFile resource(".res");
  resource.setWriteFileName(StringBuffer::fromUtf8("scan"));
  // The dot in ".res" is not doubled, so extensions work with or without one, and a name that has
  // no extension simply gets it added.
  EXPECT_EQ(resource.path(), "scan.res");
  SideFile nameless("");
  nameless.setWriteFileName(StringBuffer::fromUtf8("scan"));
  EXPECT_EQ(nameless.path(), "");
}

}  // namespace
