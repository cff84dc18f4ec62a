/*
 * Reads a NITF file frame by frame, offering each frame's rows, tiles and properties. The file
 * object owns the data set, and its frames work on that same one. A frame is a reading interface
 * and a tile interface at once, and both rest on the same members, which are fixed at
 * construction.
 */
#pragma once

#include <cstdint>
#include <memory>

#include "core/codec/DirectTileReadInterface.h"
#include "formats/common/ReadFileBase.h"
#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFRowIterator.h"

class NITFFormatCodec;

/// An open file; one that can't be read has no frames. Its frames must go before it does.
class NITFReadFile : public CodecSupport::ReadFileBase {
 public:
  NITFReadFile(NITFFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);

  int numFrames() const override;
  // Null when there is no such frame.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  NITFDataSet const dataSet_;
};

class NITFReadFileFrame : public CodecSupport::ReadFrameBase,
                          public Orvi::DirectTileReadInterface {
 public:
  /// Throws when the data set has no such frame.
  NITFReadFileFrame(NITFDataSet const& dataSet, int index);
  ~NITFReadFileFrame() override;

  bool isSupportedAccessMethod(AccessMethod method) const override;
  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  bool canProvideTileSize(int edge, int* tileSize) const override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

  int getTileSize(int wantedEdge) override;
  // `pixels` needs room for a whole block, even at the edge of the image.
  bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                   unsigned char* pixels) override;

 private:
  void readPalette();
  void choosePixelFormat();
  bool hasSquareBlocks() const;
  // Each answers a NITFLocal::ReadResult.
  int readTile(int column, int row, std::uint8_t* pixels) const;
  int read12BitTile(int column, int row, std::uint8_t* pixels) const;
  int readJpegColourTile(int column, int row, std::uint8_t* pixels) const;
  int readJ2KTile(int column, int row, std::uint8_t* pixels) const;
  // Counts pixels, not bytes, so callers must scale it to their sample size.
  int tilePixels() const;

  // Must stay ahead of image_, which is taken from it: members are constructed in the order of
  // their declaration.
  NITFFrame const frame_;
  NITFImageHeader const& image_;
  std::unique_ptr<NITFJ2K> const view_;  // null unless it is JPEG 2000
};
