#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/NITF/NITFExtensions.h"
#include "formats/NITF/NITFFileHeader.h"
#include "formats/NITF/NITFImageHeader.h"
#include "formats/NITF/NITFLocal.h"
#include "formats/NITF/NITFText.h"

class NITFJ2K;

/// An open file. Each band of each image that can be read is a frame, but for three bands
/// that make one picture in colour: they are one frame together.
///
/// No reader moves the stream, so several threads can read at once. Those of pixels
/// answer a NITFLocal::ReadResult, and leave alone what a block mask leaves out.
class NITFDataSet {
 public:
  /// A file that can't be opened gives a data set without a file header.
  explicit NITFDataSet(Orvi::FileSpecifier const& file);
  virtual ~NITFDataSet() = default;

  NITFFileHeader const* getFileHeader() const { return header_.get(); }
  FormatStreamIo const* getStream() const { return stream_.get(); }
  int getNumFrames() const { return static_cast<int>(frames_.size()); }
  /// Null for a frame out of range.
  NITFImageHeader const* getFrame(int frame) const;
  /// Also NITFLocal::compositeBand, and NITFLocal::noBand for a frame out of range.
  int getBand(int frame) const;
  // The first such frame; 0 when there is none.
  int getFrameIndexFromSegmentIndex(int segment) const;
  int getFrameIndexFromDisplayLevel(int level) const;

  /// When the frames have reached `capacity`, makes room for `step` more.
  void reallocateMaps(int& capacity, int step);

  /// Writes the indexes of at most `max` text segments.
  void getTextSegments(int* indices, int max) const;
  NITFText const* getText(int segment) const;
  /// Fills `getLength()` bytes, without a terminator.
  int ReadText(NITFText const* text, void* buffer) const;

  // Uncompressed samples of whole bytes, in this processor's order. A pixel in colour is
  // red, green, blue and 255. Columns beyond the image's are left off a line.
  int ReadBlock(int frame, int blockColumn, int blockRow, void* destination) const;
  int ReadBlock(NITFImageHeader const* header, int blockColumn, int blockRow, int band,
                void* destination) const;
  int ReadLine(int frame, int row, int firstColumn, int lastColumn,
               void* destination) const;
  int ReadLine(NITFImageHeader const* header, int row, int firstColumn, int lastColumn,
               int band, void* destination) const;
  // Those of 1 and 12 bits, packed from the first bit on, also from row to row.
  int ReadBlockAligned(int frame, int blockColumn, int blockRow, void* destination) const;
  int ReadLineAligned(int frame, int row, int firstColumn, int lastColumn,
                      void* destination) const;

  /// A byte a pixel; red, green and blue in colour.
  int ReadBlock_JPEG_8(int frame, int blockColumn, int blockRow, void* destination) const;
  /// One stream: a band of it, or all that it has for NITFLocal::compositeBand.
  int ReadBlock_JPEG_8(NITFImageHeader const* header, int blockColumn, int blockRow,
                       int band, void* destination) const;
  int ReadBlock_VQ_8(int frame, int blockColumn, int blockRow, void* destination) const;
  /// The file must have its tables.
  void UncompressVQTile(unsigned char* codes, unsigned char* tile) const;
  /// A new view, or null when the segment holds no code stream that covers the image.
  NITFJ2K* InitJ2K(NITFImageHeader const* header) const;
  NITFJ2K* InitJ2K(int frame) const { return InitJ2K(getFrame(frame)); }

  // New lists for NITFUtil::StringListDestroy; null without such an extension.
  char** ReadUSE00A(int frame) const;
  char** ReadSTDIDC(int frame) const;
  // False without such an extension.
  bool ReadRPC00B(int frame, NITFRPC00BInfo* info) const;
  bool ReadICHIPB(int frame, NITFICHIPBInfo* info) const;

  void RPCTransform(NITFRPC00BInfo* info, double longitude, double latitude,
                    double height, double& sample, double& line) const;
  /// Newton's steps at the height that the polynomials are centred on. Answers whether
  /// they came within `tolerance` of a point.
  bool RPCReverseTransform(NITFRPC00BInfo* info, double sample, double line,
                           double longitudeGuess, double latitudeGuess, double& longitude,
                           double& latitude, double& height, double tolerance,
                           int maxIterations) const;
  /// Longitude, latitude and height near the lower-left corner; false changes nothing.
  bool GetInsertionPointFromRPC00B(int frame, double& x, double& y, double& z) const;

 private:
  struct Frame {
    NITFImageHeader const* image;
    int band;
  };

  void addImage(int segment);
  int readSeparateJpegBands(NITFImageHeader const& header, int blockColumn, int blockRow,
                            std::uint8_t* pixels) const;

  Orvi::FileSpecifier const file_;
  std::unique_ptr<FormatStreamIo> const stream_;
  std::unique_ptr<NITFFileHeader> header_;
  std::vector<Frame> frames_;
};
