#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/base/FileSpecifier.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "formats/common/geo/SideFileOwner.h"

class DidorezFormatCodec;
class SpotKeywords;

/// What the ".hdr" file of an image and its colour, world, rotation and projection files
/// say. Only when it is decodable do all its samples lie within the data file.
class SpotHeader {
 public:
  enum DataType {
    NoDataType = 0,
    Unsigned8 = 1,
    Unsigned16 = 2,
    Signed16 = 3,
    Unsigned32 = 4,
    Signed32 = 5,
    Float32 = 6,
  };
  enum Interleaving { ByLine, ByPixel, BandSequential };

  struct SpotProjection {
    /// 1 geographic, 2 UTM, 3 state plane, 4 Albers, 5 oblique Mercator, 6 Lambert
    /// azimuthal.
    int type = 0;
    /// 1 NAD83, 2 NAD27, 3 WGS72, 4 WGS84, 5 Old Hawaii, 6 Puerto Rico.
    int datum = 0;
    int zunits = 0;
    int spheroid = 0;  ///< 1 GRS80
    double xShift = 0;
    double yShift = 0;
    bool hasZone = false;
    int zone = 0;
  };

  /// `finder` may be null.
  SpotHeader(DidorezFormatCodec const& codec, std::int64_t dataFileSize,
             Orvi::FileSpecifier const& headerFile, Orvi::FindFileInterface* finder);

  /// An Orvi::ImageFormatCodec::Decodability.
  int isDecodable() const { return status_; }

  void getDimensions(int& columns, int& rows) const;
  void getSampling(int& bits, int& bands) const;
  /// The outer corner at the lower left.
  void getOrigin(double& x, double& y) const;
  /// Units are 1 inches, 2 feet, 3 metres, 4 degrees; 0 unknown.
  void getResolution(double& x, double& y, int& units) const;
  /// In radians.
  void getRotation(double& rotation) const { rotation = rotation_; }
  // Byte counts are -1 when they exceed an int.
  void getBytesPerSampleRow(int& bytes) const;
  void getBytesPerRow(int& bytes) const;
  void getSkipBytes(int& bytes) const;
  void getSampleRowSkipBytes(int& bytes) const;
  void getBandGapBytes(int& bytes) const;
  char const* getLayout() const { return layout_.c_str(); }
  void getDataType(int& type) const { type = dataType_; }
  void getDataTypeSize(int& bytes) const { bytes = sampleBytes(); }
  void getChannelOrders(int& first, int& second, int& third) const;
  void getPaletteEntries(int& count) const { count = paletteEntries_; }
  /// Red, green and blue of each entry.
  void getPalette(unsigned char* entries) const;
  void getLutEntries(int& count) const { count = lutEntries_; }
  void getLut(unsigned char* table) const { getLutColumn(0, table); }
  void getLuts(unsigned char* red, unsigned char* green, unsigned char* blue) const;
  /// The header, or the world file when that places the image.
  void getCorrelationFile(Orvi::FileSpecifier& file) const { file = correlationFile_; }
  /// None when the header places it.
  CodecSupport::SideFileOwner const& owner() const { return owner_; }
  int getPrjType() const { return projection_.type; }
  int getPrjDatum() const { return projection_.datum; }
  int getPrjZunits() const { return projection_.zunits; }
  int getPrjSpheroid() const { return projection_.spheroid; }
  double getPrjXShift() const { return projection_.xShift; }
  double getPrjYShift() const { return projection_.yShift; }
  bool hasPrjZone() const { return projection_.hasZone; }
  int getPrjZone() const { return projection_.zone; }

  int rows() const { return rows_; }
  int columns() const { return columns_; }
  int bands() const { return bands_; }
  int sampleBytes() const { return dataType_ == NoDataType ? 0 : bits_ / 8; }
  Interleaving interleaving() const { return interleaving_; }
  bool isBigEndian() const { return isBigEndian_; }
  bool isBlueFirst() const { return bandOrder_ == 3 || bandOrder_ == 321; }
  bool hasLut() const { return lutEntries_ > 0; }
  /// 256 values of red (0), green (1) or blue (2).
  void getLutColumn(int color, unsigned char* table) const;
  /// Where a row of all bands begins in the data file, unless those are sequential.
  std::int64_t rowStart(int row) const { return skipBytes_ + row * rowBytes_; }
  /// Where a row of one band begins, unless bands are interleaved by pixel.
  std::int64_t bandRowStart(int band, int row) const;

 private:
  int readSampling(SpotKeywords const& keywords);
  void readByteCounts(SpotKeywords const& keywords, std::int64_t dataFileSize);
  bool samplesFitTheirRows() const;
  bool fitsInto(std::int64_t dataFileSize) const;
  bool readPlace(SpotKeywords const& keywords);
  std::wstring worldFileExtension() const;

  bool GetImagePalette(Orvi::FileSpecifier const& file);
  bool GetWorldfile(Orvi::FileSpecifier const& file);
  bool GetCoorelation(Orvi::FileSpecifier const& file);
  bool GetProjection(Orvi::FileSpecifier const& file);

  static int convertToProjection(std::string_view word);
  /// Of the text that begins with the name, which can have several words.
  static int convertToDatum(std::string_view text);
  static int convertToZunits(std::string_view word);
  static int convertToSpheroid(std::string_view word);

  int status_ = Orvi::ImageFormatCodec::NotThisFormat;
  int columns_ = 0;
  int rows_ = 0;
  int bits_ = 0;
  int bands_ = 0;
  double originX_ = 0;
  double originY_ = 0;
  double resolutionX_ = 1;
  double resolutionY_ = 1;
  double rotation_ = 0;
  int mapUnits_ = 0;
  std::int64_t bandRowBytes_ = 0;
  std::int64_t rowBytes_ = 0;
  std::int64_t skipBytes_ = 0;
  std::int64_t recordSkipBytes_ = 0;
  std::int64_t bandGapBytes_ = 0;
  DataType dataType_ = NoDataType;
  bool isBigEndian_ = false;
  int bandOrder_ = 0;
  int paletteEntries_ = 0;
  int lutEntries_ = 0;
  std::string layout_ = "bil";
  Interleaving interleaving_ = ByLine;
  std::array<std::array<std::uint8_t, 3>, 256> colors_{};
  SpotProjection projection_;
  Orvi::FileSpecifier correlationFile_;
  CodecSupport::SideFileOwner owner_;
};
