#pragma once

#include "core/base/Point2d.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/TIFF/GeoTiffPlace.h"
#include "formats/TIFF/GeoTIFFUtils.h"

/// The place that the GeoTIFF tags and keys of a directory give its image.
class GeoTiffCorrelation : public Orvi::FormatCodecGeoCorrelation, public GeoTiffPlace {
 public:
  /// Of the file's current directory. `validWithoutTags`: also of a new directory, for
  /// the client to fill in.
  GeoTiffCorrelation(tiff* file, bool validWithoutTags);

  Orvi::FormatCodecPropertyInterface* clone() const override;
  bool hasCoordinateSystemDescription() const override;
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;
  // The outer corners of the image as it is stored.
  virtual Orvi::Point2d upperLeft() const;
  virtual Orvi::Point2d upperRight() const;
  virtual Orvi::Point2d lowerLeft() const;
  virtual Orvi::Point2d lowerRight() const;
  /// Whether the file counts neither in the unit of its system, nor in one that
  /// correlations have a name for.
  bool hasOddUnit() const;

  /// Places the image where another correlation does. The coordinate system stays unless
  /// that one names another.
  void moveTo(Orvi::FormatCodecCorrelation const& place);
  /// Whether the values were neither read nor changed, and say nothing.
  bool isUntouched() const;
  /// Replaces the tags and keys of the file's current directory. False when libtiff
  /// refuses them.
  bool write(tiff* file) const;

 protected:
  /// In what the correlations of the two TIFF codecs differ.
  struct Policy {
    unsigned int nameText;
    unsigned int descriptionText;
    unsigned int unknownSystemText;
    bool hasImageSize;
  };

  GeoTiffCorrelation(tiff* file, Policy const& policy, bool validWithoutTags);

 private:
  /// Where others have one word for all kinds of feet.
  void takeFeetOfSystem();
  bool keepsUnitAsRead() const;

  Orvi::StringBuffer coordinateSystem_;
  GeoTIFFUtils::StoredKeys ownSystem_;  // of maps that no EPSG code describes
  /// Files have more units than a correlation has names for.
  struct UnitAsRead {
    GeoTIFFUtils::StoredUnit stored;
    int horizontalCode = 0;
    Units units = NoUnits;
  } unitAsRead_;
  Orvi::Point2d upperLeft_;
  Orvi::Point2d upperRight_;
  Orvi::Point2d lowerLeft_;
  Orvi::Point2d lowerRight_;
};
