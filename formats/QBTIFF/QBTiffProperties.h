#pragma once

#include "core/base/FileSpecifier.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/CodecSupport.h"
#include "formats/QBTIFF/QBTiffFormatCodec.h"
#include "formats/TIFF/GeoTiffCorrelation.h"
#include "formats/TIFF/TiffLocal.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffProperties.h"

/// A property of TIFF files as this codec shows it: with texts of its own, and only to be
/// read.
template <typename Original>
class QBTiffCopy : public Original {
 public:
  /// The description is the text after the name.
  QBTiffCopy(Original const& original, unsigned int nameText) : Original(original) {
    this->name_ = CodecSupport::codecText(nameText);
    this->description_ = CodecSupport::codecText(nameText + 1);
    this->usage_ = 1;
  }

  Orvi::FormatCodecPropertyInterface* clone() const override {
    return new QBTiffCopy(*this);
  }
};

using QBTiffProperty = TiffProperty;
using QBTiffCompression = QBTiffCopy<TiffCompression>;
using QBTiffCompressionType = QBTiffCopy<TiffCompressionType>;
using QBTiffDataOrganization = QBTiffCopy<TiffDataOrganization>;
using QBTiffDensity = QBTiffCopy<TiffDensity>;
using QBTiffAssociation = QBTiffCopy<TiffAssociation>;
using QBTiffTransparency = QBTiffCopy<TiffTransparency>;
using QBTiffText = QBTiffCopy<TiffText>;
using QBTiffPrivateTag = QBTiffCopy<TiffPrivateTag>;
using QBTiffSampleRange = QBTiffCopy<TiffSampleRange>;
using QBTiffIntProperty = QBTiffCopy<TiffIntProperty>;
using QBTiffStringProperty = QBTiffCopy<TiffStringProperty>;
using QBTiffDoubleProperty = QBTiffCopy<TiffDoubleProperty>;
using QBTiffSampleFormatProperty = QBTiffCopy<TiffSampleFormatProperty>;
using QBTiffPageInformation = QBTiffCopy<TiffPageInformation>;

class QBTiffPrivateTagHandler : public TiffPrivateTagHandler {
 public:
  // As there, of a file's path or its current directory.
  static QBTiffPrivateTag* getTag(Orvi::StringBuffer const& path,
                                  Orvi::StringBuffer const& name);
  static QBTiffPrivateTag* getTag(tiff* file, Orvi::StringBuffer const& name);
};

class QBGeoTiffCorrelation : public GeoTiffCorrelation {
 public:
  QBGeoTiffCorrelation(tiff* file, bool validWithoutTags);

  Orvi::FormatCodecPropertyInterface* clone() const override;
};

/// What the file beside the image says about its bands: the whole text of "image.XML".
class QBTIFFExternalMetaData : public Orvi::FormatCodecStringProperty,
                               public QBTiffProperty {
 public:
  explicit QBTIFFExternalMetaData(Orvi::FileSpecifier const& image);

  /// Reads the file again.
  Orvi::FormatCodecPropertyInterface* clone() const override;
  /// TIFF files have no place for it.
  bool write(tiff*) const override { return false; }
  /// Whether there is such a file.
  bool hasValidMetaData() const { return isValid_; }

 private:
  Orvi::FileSpecifier image_;
  bool isValid_ = false;
};

class QBTiffFormatCodecPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {
};

/// What the file's current directory and the file beside it tell about a band. The caller
/// owns the list.
QBTiffFormatCodecPropertySetIterator* createTiffIterator(
    tiff* file, Orvi::FileSpecifier const& image);

namespace QBTiffLocal {

// As in TiffLocal, with the names of this codec.
using TiffLocal::isSameString;
Orvi::FormatCodecGeoCorrelation* createGeoTiffProperty(tiff* file, bool validWithoutKeys);
bool isPropertyName(QBTiffFormatCodec::TiffId id, Orvi::StringBuffer const& name);
bool getPropertyName(QBTiffFormatCodec::TiffId id, Orvi::StringBuffer& name);

}  // namespace QBTiffLocal
