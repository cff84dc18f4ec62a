#pragma once

#include <array>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/FindFileInterface.h"

class FASTFormatCodec;

/// One of the three records of a header file, whose fields stand at fixed places.
class FASTHeader {
 public:
  static constexpr int recordBytes = 1536;

  virtual ~FASTHeader() = default;
  /// An Orvi::ImageFormatCodec::Decodability, once the record is parsed.
  virtual int isDecodable(Orvi::FileSpecifier const& headerFile,
                          FASTFormatCodec const& codec,
                          Orvi::FindFileInterface* finder) const = 0;
  /// False when a label is missing or a value can't be used.
  virtual bool parseHeader() = 0;

  /// Copies the record at `offset` of `text` and parses it.
  bool readFromBuffer(char const* text, int offset);

 protected:
  struct Label {
    int offset;
    std::string_view text;
  };

  /// In any case.
  bool hasLabels(std::initializer_list<Label> labels) const;
  /// Without trailing blanks.
  std::string text(int offset, int width) const;
  int integer(int offset, int width) const;
  double real(int offset, int width) const;
  /// The place of the field among `words`.
  std::optional<int> code(int offset, int width,
                          std::span<std::string_view const> words) const;

 private:
  std::array<char, recordBytes> record_{};
};

/// The administrative record: the scene, its size and its bands.
class AdmHeader : public FASTHeader {
 public:
  struct _FASTBand {
    char code = 0;
    Orvi::FileSpecifier fileName;   ///< as the header has it
    Orvi::FileSpecifier foundFile;  ///< of a usable band
  };

  /// Also finds the usable bands.
  int isDecodable(Orvi::FileSpecifier const& headerFile, FASTFormatCodec const& codec,
                  Orvi::FindFileInterface* finder) const override;
  bool parseHeader() override;

  std::string reqId, locationFirst, acquisitionDate, locationLast;
  double lookAngle = 0;
  int productType = 0, productSize = 0, typeOfProcessing = 0, resampling = 0;
  int columns = 0;
  int storedRows = 0;  ///< in the band files, which can be one volume of several
  int rows = 0;
  int recordSize = 0;
  double pixelSize = 0;
  std::vector<_FASTBand> bands;
  /// Those whose file is there and has the right size.
  mutable std::vector<_FASTBand> usableBands;

 private:
  bool hasAllLabels() const;
  bool parseCodes();
  void parseBands();
  bool hasBandSize(Orvi::FileSpecifier const& file) const;
};

/// The radiometric record.
class RadioHeader : public FASTHeader {
 public:
  struct Entry {
    double bias = 0, gain = 0;
  };

  int isDecodable(Orvi::FileSpecifier const&, FASTFormatCodec const&,
                  Orvi::FindFileInterface*) const override;
  bool parseHeader() override;

  /// In the order of the administrative record's bands.
  std::array<Entry, 8> entries;
};

/// The geometric record.
class GeoHeader : public FASTHeader {
 public:
  enum Projection { StatePlane = 23, UTM = 26, UnknownProjection = 30 };
  enum CornerName { UpperLeft, UpperRight, LowerRight, LowerLeft, Center };
  struct Corner {
    double longitude = 0, latitude = 0, easting = 0, northing = 0;
  };
  static constexpr int numParameters = 15;
  static constexpr int parameterBytes = 25;  ///< with the terminator
  using Parameters = std::array<char, numParameters * parameterBytes>;

  int isDecodable(Orvi::FileSpecifier const&, FASTFormatCodec const&,
                  Orvi::FindFileInterface*) const override;
  bool parseHeader() override;

  int projection = UnknownProjection;
  std::string ellipsoid, datum;
  Parameters parameters{};
  int zone = 0;
  std::array<Corner, 5> corners;
  int centerPixel = 0, centerLine = 0;
  int offset = 0;
  double orientationAngle = 0, sunElevationAngle = 0, sunAzimuthAngle = 0;

 private:
  Corner corner(int start) const;
  double angle(int start, int degreeDigits, std::string_view negative) const;
};
