/*
 * Defines one property class for each value that is reported for a band. FASTProperty takes the
 * text numbers and the identifier from the template argument `id`, so the classes on top add only
 * their values. Plain texts, numbers and choices are instances of small templates, and the rest
 * have classes of their own. The objects are filled in their constructors from a FASTDataSet, and
 * FASTPropertySetIterator creates them and appends them to its list.
 */
#pragma once

#include "core/property/FormatCodecDateProperty.h"
#include "core/property/FormatCodecDoubleProperty.h"
#include "core/property/FormatCodecExclusivePropertySetInterface.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecIntProperty.h"
#include "core/property/FormatCodecSampleFormatProperty.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/FAST/FASTCustomProperty.h"
#include "formats/FAST/FASTHeader.h"
#include "formats/FAST/FASTLocal.h"

// A declaration is enough here, since only a pointer to it is passed.
class FASTDataSet;

/// A property of the framework with the number and the texts of `id`.
template <typename Own, typename Base, FASTCustomProperty::FASTPropertyId id>
class FASTProperty : public CodecSupport::CodecProperty<Own, Base, FASTCustomProperty> {
 protected:
  // The arguments go on unchanged behind the facts and the identifier, so a derived class passes
  // just what its framework base takes after those two.
  template <typename... Arguments>
  explicit FASTProperty(Arguments const&... arguments)
      : CodecSupport::CodecProperty<Own, Base, FASTCustomProperty>(
            FASTLocal::factsOf(id), FASTCustomProperty(id), arguments...) {}
};

// The limit is part of the type, so each alias fixes its own, such as 19 for FASTReqId and 7 for
// FASTDatum.
template <FASTCustomProperty::FASTPropertyId id, int maximumBytes>
class FASTText : public FASTProperty<FASTText<id, maximumBytes>,
                                     Orvi::FormatCodecStringProperty, id> {
 public:
  // The base depends on template parameters, so its name has to be reached through FASTText. This
  // also saves repeating its arguments.
  explicit FASTText(char const* text)
      : FASTText::FASTProperty(Orvi::AsciiStringBuffer(text), maximumBytes) {}
};

using FASTReqId = FASTText<FASTCustomProperty::ReqId, 19>;
using FASTLocationFirst = FASTText<FASTCustomProperty::LocationFirst, 19>;
using FASTLocationLast = FASTText<FASTCustomProperty::LocationLast, 19>;
using FASTEllipsoid = FASTText<FASTCustomProperty::Ellipsoid, 19>;
using FASTDatum = FASTText<FASTCustomProperty::Datum, 7>;

template <FASTCustomProperty::FASTPropertyId id>
class FASTInteger
    : public FASTProperty<FASTInteger<id>, Orvi::FormatCodecIntProperty, id> {
 public:
  // The same number fills all three value arguments of the framework's property.
  explicit FASTInteger(int value) : FASTInteger::FASTProperty(value, value, value) {}
};

using FASTZoneNum = FASTInteger<FASTCustomProperty::ZoneNum>;
using FASTCenterPixelNumber = FASTInteger<FASTCustomProperty::CenterPixelNumber>;
using FASTCenterLineNumber = FASTInteger<FASTCustomProperty::CenterLineNumber>;
using FASTOffset = FASTInteger<FASTCustomProperty::Offset>;

template <FASTCustomProperty::FASTPropertyId id>
class FASTReal : public FASTProperty<FASTReal<id>, Orvi::FormatCodecDoubleProperty, id> {
 public:
  explicit FASTReal(double value) : FASTReal::FASTProperty(value, value, value) {}
};

using FASTLookAngle = FASTReal<FASTCustomProperty::LookAngle>;
using FASTBias = FASTReal<FASTCustomProperty::Bias>;
using FASTGain = FASTReal<FASTCustomProperty::Gain>;
using FASTOrientationAngle = FASTReal<FASTCustomProperty::OrientationAngle>;
using FASTSunElevationAngle = FASTReal<FASTCustomProperty::SunElevationAngle>;
using FASTSunAzimuthAngle = FASTReal<FASTCustomProperty::SunAzimuthAngle>;

/// One choice of an exclusive set.
class FASTVoidProperty
    : public CodecSupport::CodecProperty<
          FASTVoidProperty, Orvi::FormatCodecPropertyInterface, FASTCustomProperty> {
 public:
  // Passes the identifier Choice for every choice, so choices differ by their texts and not by
  // their identifiers.
  FASTVoidProperty(unsigned int nameText, unsigned int descriptionText);

  /// Appends `count` choices to the set of `id`. Their texts follow the set's own.
  static void appendChoices(Orvi::FormatCodecExclusivePropertySetInterface& set,
                            FASTPropertyId id, int count);
};

// `count` must equal the number of words in the matching table of FASTHeader.cpp, because the
// place of a word there is the choice selected here. Projections have one choice more than words:
// the last, 30, is UnknownProjection.
template <FASTCustomProperty::FASTPropertyId id, int count>
class FASTChoices
    : public FASTProperty<FASTChoices<id, count>,
                          Orvi::FormatCodecExclusivePropertySetInterface, id> {
 public:
  // `selected` must lie between 0 and count - 1 and isn't checked. Parsed records satisfy this,
  // since AdmHeader refuses codes without a match and GeoHeader replaces them by
  // UnknownProjection.
  explicit FASTChoices(int selected) {
    FASTVoidProperty::appendChoices(*this, id, count);
    this->selectedIndex_ = selected;
  }
};

using FASTProductType = FASTChoices<FASTCustomProperty::ProductType, 4>;
using FASTProductSize = FASTChoices<FASTCustomProperty::ProductSize, 3>;
using FASTTypeOfProcessing = FASTChoices<FASTCustomProperty::TypeOfProcessing, 3>;
using FASTResampling = FASTChoices<FASTCustomProperty::Resampling, 8>;
using FASTMapProjectionType =
    FASTChoices<FASTCustomProperty::MapProjectionType, GeoHeader::UnknownProjection + 1>;

// Not a FASTChoices, because it starts from the code letter of a band and has to find the place of
// that letter itself.
class FASTBandType
    : public FASTProperty<FASTBandType, Orvi::FormatCodecExclusivePropertySetInterface,
                          FASTCustomProperty::BandType> {
 public:
  explicit FASTBandType(char code);
};

/// Its value is the file's name, its default the whole path.
class FASTBandFilenameProperty
    : public FASTProperty<FASTBandFilenameProperty, Orvi::FormatCodecStringProperty,
                          FASTCustomProperty::BandFilename> {
 public:
  explicit FASTBandFilenameProperty(Orvi::StringBuffer const& path);
};

class FASTAcquisitionDateFirst
    : public FASTProperty<FASTAcquisitionDateFirst, Orvi::FormatCodecDateProperty,
                          FASTCustomProperty::AcquisitionDateFirst> {
 public:
  // Not explicit, so that a function can return this property as a braced list of year, month and
  // day, as dateOf does.
  FASTAcquisitionDateFirst(int const& year, int const& month, int const& day)
      : FASTProperty(year, month, day) {}
};

/// The parameters of the projection, as texts.
class FASTUSGSParams
    : public FASTProperty<FASTUSGSParams, Orvi::FormatCodecPropertyInterface,
                          FASTCustomProperty::USGSParams> {
 public:
  /// 15 texts, 25 bytes apart; null for empty ones.
  explicit FASTUSGSParams(char const* parameters);

  /// A line feed for an index out of range.
  char const* getUSGSParam(int index) const;

 private:
  // A copy of all 375 bytes, so the texts don't depend on the header record they came from. The
  // zeros make each text empty until it is filled.
  GeoHeader::Parameters parameters_{};
};

class FASTCorrelation
    : public FASTProperty<FASTCorrelation, Orvi::FormatCodecGeoCorrelation,
                          FASTCustomProperty::Correlation> {
 public:
  // `dataSet` is used without a check, so it must not be null. createIterator ensures this and the
  // range of `frame` before it gets here. The pointer isn't kept.
  FASTCorrelation(FASTDataSet const* dataSet, int frame);

  bool hasCoordinateSystemDescription() const override;
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;

 private:
  // Made once by the constructor, so that later questions don't need the data set.
  Orvi::StringBuffer coordinateSystem_;
};

class FASTSampleFormat
    : public FASTProperty<FASTSampleFormat, Orvi::FormatCodecSampleFormatProperty,
                          FASTCustomProperty::Samples> {
 public:
  // The same for every band, as AdmHeader accepts only samples of 8 bits.
  FASTSampleFormat() : FASTProperty(UnsignedInteger) {}
};
