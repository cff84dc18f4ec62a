#pragma once

#include <cstdint>
#include <string>

#include "core/property/FormatCodecExclusivePropertySetInterface.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/property/FormatCodecStringProperty.h"
#include "formats/common/CodecProperty.h"
#include "formats/JPEG2000/Jp2GeoReference.h"
#include "formats/TIFF/GeoTiffPlace.h"

class Jpeg2000PropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

/// The place that a JP2 file itself holds. Its datum and projection are properties of
/// their own, too, and win over its EPSG code when they are set.
class Jpeg2000Correlation : public Orvi::FormatCodecGeoCorrelation, public GeoTiffPlace {
 public:
  /// For a client to fill in. Unchanged, it isn't written.
  Jpeg2000Correlation();
  explicit Jpeg2000Correlation(Jp2GeoReference const& place);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  bool hasCoordinateSystemDescription() const override;
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;

  /// Without datum and projection.
  Jp2GeoReference place() const;
  /// Whether it says something, or came from a frame that did: then it can have been
  /// moved to where a blank one lies.
  bool isFilledIn() const;
  void setFilledIn() { isFilledIn_ = true; }

 private:
  std::string coordinateSystem_;
  bool isFilledIn_ = false;
};

/// The datum or the projection, in the words of Jp2GeoReference.
class Jpeg2000StringProperty : public Orvi::FormatCodecStringProperty {
 public:
  enum TypeId : std::int32_t { Datum = 0, Projection = 1 };

  Jpeg2000StringProperty(Orvi::StringBuffer const& text, TypeId type);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  TypeId getTypeId() const { return type_; }

 private:
  TypeId type_;
};

class Jpeg2000CompressionType
    : public CodecSupport::CodecProperty<Jpeg2000CompressionType,
                                         Orvi::FormatCodecPropertyInterface> {
 public:
  /// The lossy ones aim at a quarter, a tenth and a twenty-fifth of the pixels' bytes.
  enum Compression : std::int32_t { Lossless = 0, High = 1, Medium = 2, Low = 3 };

  explicit Jpeg2000CompressionType(Compression type);

  Compression type() const { return type_; }

 private:
  Compression type_;
};

class Jpeg2000Compression
    : public CodecSupport::CodecProperty<Jpeg2000Compression,
                                         Orvi::FormatCodecExclusivePropertySetInterface> {
 public:
  explicit Jpeg2000Compression(Jpeg2000CompressionType::Compression type);

  /// False when it isn't offered.
  bool selectCompression(Jpeg2000CompressionType::Compression type);
  /// Lossless when there is no such choice.
  Jpeg2000CompressionType::Compression getCompressionType(int index) const;
};
