#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/NITF/NITFBlockMap.h"
#include "formats/NITF/NITFFieldReader.h"
#include "formats/NITF/NITFUtil.h"

class NITFFileHeader;

/// What an image subheader says of one band.
struct NITFBandInfo {
  static constexpr int maxEntries = 256;

  virtual ~NITFBandInfo() = default;

  /// Plane 0 is red, 1 green, 2 blue. Only with a table.
  std::uint8_t lookUp(int plane, int entry) const {
    return lookup[plane * maxEntries + entry];
  }

  std::string representation;  ///< IREPBAND
  std::string subcategory;     ///< ISUBCAT
  int numTables = 0;           ///< NLUTS
  int numEntries = 0;          ///< NELUT; the planes hold no more than `maxEntries`
  std::int64_t tableOffset = 0;
  std::vector<std::uint8_t> lookup;  ///< three planes; empty without a table
};

/// The subheader of an image segment, and where its blocks lie. That of a damaged or
/// other segment throws nothing: it isn't valid, and none of its predicates holds.
class NITFImageHeader {
 public:
  enum PixelValueType : int { Integer, Bilevel, SignedInteger, Real, Complex };
  enum Representation : int {
    Mono,
    Rgb,
    RgbLut,
    Multi,
    NoDisplay,
    NVector,
    Polar,
    Vph,
    YCbCr601,
  };
  enum Coordinates : int {
    NoCoordinates,
    Mgrs,
    Geographic,
    Geocentric,
    UtmNorth,
    UtmSouth,
    DecimalDegrees,
  };
  enum Mode : int { BandSequential, ByBlock, ByPixel, ByRow };
  static constexpr int numCategories = 30;

  /// `stream` must outlive the header: JPEG blocks are looked for when they are needed.
  NITFImageHeader(NITFFileHeader* file, Orvi::SeekableDataStreamInterface* stream,
                  int segmentIndex);
  virtual ~NITFImageHeader() = default;

  /// Makes it empty and invalid.
  void reset() { *this = NITFImageHeader(); }

  bool isValid() const { return isValid_; }
  bool isUncompressed() const;
  bool isJPEG() const;
  bool isVQ() const;
  bool isJPEG2000() const;
  /// Whether it is three bands of 8 bits that make one picture.
  bool hasTrueColorBands() const;
  /// Whether the samples of that band are bytes that stand for the colours of its table.
  bool hasPalette(int band) const;
  /// Whether samples are packed bits. Word size, offsets and positions then count bits.
  bool needAlign() const { return isValid_ && bitsPerSample_ % 8 != 0; }
  bool isOrviSupported() const;

  int getSegmentIndex() const { return segmentIndex_; }
  int getRows() const { return rows_; }
  int getColumns() const { return columns_; }
  int getBitsPerSample() const { return bitsPerSample_; }
  int getABPP() const { return actualBits_; }
  int getPVType() const { return valueType_; }
  int getIREP() const { return representation_; }
  char const* getIREPChar() const { return representationText_.c_str(); }
  int getICAT() const { return category_; }
  int getIMODE() const { return mode_; }
  char getIMODEChar() const;
  char const* getIC() const { return compression_.c_str(); }
  char const* getCOMRAT() const { return compressionRate_.c_str(); }

  int getBandCount() const { return static_cast<int>(bands_.size()); }
  NITFBandInfo const* getBandInfo() const { return bands_.data(); }
  // -1 when no band has that role.
  int getRedBand() const { return rgbBands_[0]; }
  int getGreenBand() const { return rgbBands_[1]; }
  int getBlueBand() const { return rgbBands_[2]; }
  int getYBand() const { return yccBands_[0]; }
  int getCBBand() const { return yccBands_[1]; }
  int getCRBand() const { return yccBands_[2]; }
  /// Red, green and blue, or Y, Cb and Cr, when it has true-colour bands.
  std::array<int, 3> const& getColorBands() const {
    return representation_ == YCbCr601 ? yccBands_ : rgbBands_;
  }

  int getBlocksPerRow() const { return blocksPerRow_; }
  int getBlocksPerColumn() const { return blocksPerColumn_; }
  int getBlockWidth() const { return blockWidth_; }
  int getBlockHeight() const { return blockHeight_; }
  int getWordSize() const { return wordSize_; }
  // From a sample to the next one to the right, below, in the next band or block.
  std::int64_t getPixelOffset() const { return pixelOffset_; }
  std::int64_t getLineOffset() const { return lineOffset_; }
  std::int64_t getBandOffset() const { return bandOffset_; }
  std::int64_t getBlockOffset() const { return blockOffset_; }
  /// Null unless it is valid.
  NITFBlockMap const* getBlockMap() const { return blockMap_.get(); }
  /// The bits of the pad value; 0 without one.
  int hasNoData() const { return blockMap_ ? blockMap_->padBits() : 0; }
  /// What blocks that are left out show.
  std::uint64_t getNoDataValue() const;

  int getICORDS() const { return coordinates_; }
  bool haveIGEOLO() const { return coordinates_ != NoCoordinates; }
  /// Four corners of 15 characters, clockwise from the upper left.
  char const* getIGEOLO() const { return corners_.c_str(); }
  int getNumComments() const { return numComments_; }
  char const* getComments() const { return comments_.c_str(); }
  int getDisplayLevel() const { return displayLevel_; }
  int getAttachmentLevel() const { return attachmentLevel_; }
  int getImageLocationRow() const { return locationRow_; }
  int getImageLocationColumn() const { return locationColumn_; }
  double getMagnification() const { return magnification_; }
  char** getMetadata() const { return metadata_.get(); }

  char const* getTRE() const { return userData_.records.data(); }
  int getTREBytes() const { return static_cast<int>(userData_.records.size()); }
  char const* getTREExt() const { return extendedData_.records.data(); }
  int getTREBytesExt() const { return static_cast<int>(extendedData_.records.size()); }

 private:
  NITFImageHeader() = default;
  NITFImageHeader& operator=(NITFImageHeader&&) = default;

  void readIdentification(NITFFieldReader& fields, NITFFileHeader const& file);
  void readPixelFormat(NITFFieldReader& fields);
  void readAnnotations(NITFFieldReader& fields, NITFFileHeader const& file);
  void readBands(NITFFieldReader& fields, std::int64_t subheaderStart);
  void readBlocking(NITFFieldReader& fields);
  void readPlacement(NITFFieldReader& fields);
  std::array<int, 3> findRoles(std::array<char const*, 3> const& names,
                               Representation presetBy) const;
  bool hasPossibleSize(std::int64_t fileSize) const;
  void computeGeometry();
  bool isCompressedBy(char method) const;

  bool isValid_ = false;
  int segmentIndex_ = 0;
  std::vector<std::uint8_t> bytes_;
  std::array<int, 3> rgbBands_{-1, -1, -1};
  std::array<int, 3> yccBands_{-1, -1, -1};
  int rows_ = 0;
  int columns_ = 0;
  int bitsPerSample_ = 0;
  std::vector<NITFBandInfo> bands_;
  int mode_ = ByBlock;
  int blocksPerRow_ = 0;
  int blocksPerColumn_ = 0;
  int blockWidth_ = 0;
  int blockHeight_ = 0;
  int valueType_ = Integer;
  int representation_ = Mono;
  int category_ = 0;
  std::string representationText_;
  int actualBits_ = 0;
  int coordinates_ = NoCoordinates;
  std::string corners_;
  int numComments_ = 0;
  std::string comments_;
  std::string compression_;
  std::string compressionRate_;
  int displayLevel_ = 1;
  int attachmentLevel_ = 0;
  int locationRow_ = 0;
  int locationColumn_ = 0;
  double magnification_ = 1;
  NITFExtensionArea userData_;      // in bytes_
  NITFExtensionArea extendedData_;  // in bytes_
  int wordSize_ = 0;
  std::int64_t pixelOffset_ = 0;
  std::int64_t lineOffset_ = 0;
  std::int64_t blockOffset_ = 0;
  std::int64_t bandOffset_ = 0;
  std::unique_ptr<NITFBlockMap> blockMap_;
  NITFUtil::StringList metadata_;
};
