#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/base/Matrix2d.h"
#include "core/base/Point3d.h"
#include "core/base/Size.h"
#include "core/property/FormatCodecGeoCorrelation.h"

namespace CodecSupport {
struct FrameFormat;
}
struct gtiff;  // libgeotiff's GTIF
struct tiff;   // libtiff's TIFF

/// The GeoTIFF tags and keys of a file's current directory.
class GeoTIFFUtils {
 public:
  using Units = Orvi::FormatCodecCorrelation::Units;
  using PixelType = Orvi::FormatCodecGeoCorrelation::PixelType;

  /// All keys of a directory as it stores them.
  struct StoredKeys {
    int horizontalCode = 0;  // that goes with them
    std::vector<std::uint16_t> directory;
    std::vector<double> numbers;
    std::string texts;
  };

  struct KeysDeleter {
    void operator()(gtiff* keys) const noexcept;
  };
  using Keys = std::unique_ptr<gtiff, KeysDeleter>;

  /// Null when they are damaged, of which nothing is printed.
  static Keys openKeys(tiff* file);
  /// For the EPSG code of a unit.
  static Units correlationUnits(int epsg);

  explicit GeoTIFFUtils(tiff* file);
  /// For a directory that only carries the tags of an image of that size.
  GeoTIFFUtils(tiff* file, Orvi::Size size);

  /// Sets the order in which the rows of a directory are stored. `format` has that of the
  /// Orientation tag, over which map programs pass: if keys give the directory a place on
  /// the map, north comes first, and if a side file does, it places the rows as stored.
  static void orient(tiff* file, CodecSupport::FrameFormat& format);

  /// Whether there is any such tag.
  bool isGeoTIFF() const;
  /// Whether they give the image a place on the map. Only then the rest has a meaning.
  bool isValidGeoTiff() const;
  bool needsXFlip() const;
  bool needsYFlip() const;
  /// The outer corners of the image as it is stored.
  bool cornerPoints(Orvi::Point2d& upperLeft, Orvi::Point2d& upperRight,
                    Orvi::Point2d& lowerLeft, Orvi::Point2d& lowerRight) const;
  /// The lower left corner of the image as it is seen, after the flips.
  Orvi::Point2d insertionPoint() const;
  Orvi::Size imageSize() const { return size_; }

  // These answer whether there is a value.
  bool getRotation(double& rotation) const;
  /// How much further than the rows the columns are turned.
  bool getSkew(double& skew) const;
  bool getResolution(double& x, double& y) const;
  bool getHorizontalResolutionUnits(Units& units) const;
  bool getVerticalResolutionUnits(Units& units) const;
  bool getHorizontalEpsgCode(int& code) const;
  bool getVerticalEpsgCode(int& code) const;
  bool getPixelType(PixelType& type) const;
  bool getCitation(Orvi::StringBuffer& text) const;
  bool getCoordinateSystemName(Orvi::StringBuffer& name) const;
  /// The keys of a coordinate system that no EPSG code describes; else none.
  StoredKeys getOwnSystem() const;
  /// The horizontal unit, as the keys have it.
  struct StoredUnit {
    int code = 0;     ///< of the EPSG; 0: they have none
    double size = 0;  ///< in metres or radians, of a unit of the file's own
  };
  StoredUnit getStoredUnit() const;

  void setPixelType(PixelType type) { written_.pixelType = type; }
  void setHorizontalEpsgCode(int code) { written_.horizontalCode = code; }
  /// Counts as long as the horizontal code goes with it.
  void setOwnSystem(StoredKeys const& keys) { written_.ownSystem = keys; }
  void setVerticalEpsgCode(int code) { written_.verticalCode = code; }
  void setHorizontalResolutionUnits(Units units) { written_.horizontalUnits = units; }
  /// Written in place of the units, if it has a code.
  void setStoredUnit(StoredUnit const& unit) { written_.storedUnit = unit; }
  void setVerticalResolutionUnits(Units units) { written_.verticalUnits = units; }
  void setCitation(Orvi::StringBuffer const& text) { written_.citation = text.toUtf8(); }
  void setResolution(double x, double y) { written_.resolution.set(x, y); }
  void setRotation(double rotation) { written_.rotation = rotation; }
  void setSkew(double skew) { written_.skew = skew; }
  /// The place of the outer lower left corner.
  void setTiePoint(Orvi::Point3d const& point) { written_.tiePoint = point; }
  /// Replaces the directory's tags and keys by what was set. False when that fails, or
  /// there is no tie point.
  bool writeTags();

 private:
  struct Written {
    PixelType pixelType = Orvi::FormatCodecGeoCorrelation::PixelIsArea;
    int horizontalCode = 0;
    StoredKeys ownSystem;
    int verticalCode = 0;
    Units horizontalUnits = Orvi::FormatCodecCorrelation::NoUnits;
    StoredUnit storedUnit;
    Units verticalUnits = Orvi::FormatCodecCorrelation::NoUnits;
    std::string citation;
    Orvi::Vector2d resolution{1, 1};
    double rotation = 0;
    double skew = 0;
    std::optional<Orvi::Point3d> tiePoint;
  };

  void readPlace();
  bool isWithinPicture(Orvi::Matrix2d const& matrix) const;
  Orvi::Point2d rasterToModel(double column, double row) const;
  int key(int number) const;
  bool hasOwnSystem() const;
  bool writeOwnSystem();
  bool writePlace();
  /// Whether anything is known but the place.
  bool hasKeysToWrite() const;
  bool hasVerticalCode() const;
  bool writeKeys();

  tiff* file_;
  Keys keys_;
  Orvi::Size size_;
  bool hasTags_ = false;
  /// From pixels, whose upper left corner is (0, 0), to the map.
  std::optional<Orvi::Matrix2d> toModel_;
  bool mirrorsColumns_ = false;
  bool mirrorsRows_ = false;
  Written written_;
};
