#pragma once

#include <cstdint>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "core/property/FormatCodecCorrelation.h"
#include "formats/common/ReadFileBase.h"
#include "formats/TIFF/TiffFrameTable.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"
#include "formats/TIFF/TiffTiles.h"

class TiffFormatCodec;

/// An open TIFF file. Copies share what is open and is known of it, as many threads can
/// read that at once; each frame has a libtiff handle of its own on it.
class TiffReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Without frames when the file can't be opened.
  TiffReadFile(TiffFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);
  /// The stream stays the caller's. Throws when it can't seek.
  TiffReadFile(TiffFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  TiffFormatCodec const& codec() const;
  /// None without a handle.
  std::shared_ptr<TiffFrameTable const> framesOf(
      std::unique_ptr<TiffHandle> handle) const;

  std::shared_ptr<Orvi::SeekableDataStreamInterface> stream_;  // null for a path
  /// The directories are those of this file, also when another is saved over it.
  std::shared_ptr<FormatStreamIo const> opened_;
  std::shared_ptr<TiffFrameTable const> frames_;
};

/// One directory, or one sample of a grey directory that has several.
class TiffReadFileFrame : public CodecSupport::ReadFrameBase,
                          public Orvi::DirectTileReadInterface {
 public:
  using Place = TiffFrameTable::Place;

  /// Both throw when the frame can't be read.
  TiffReadFileFrame(TiffFormatCodec const& codec, std::unique_ptr<TiffHandle> handle,
                    Place const& place, bool hasSideFiles);
  TiffReadFileFrame(TiffFormatCodec const& codec,
                    std::shared_ptr<Orvi::SeekableDataStreamInterface> stream,
                    Place const& place);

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
  bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                   unsigned char* pixels) override;

  /// The correlation that private tag 33535 holds, or null. It belongs to the caller.
  Orvi::FormatCodecCorrelation* getIstCorrelation();

 private:
  bool readLayout(bool hasSideFiles);
  // Both under the handle's lock.
  CodecSupport::PropertyList& tags();
  CodecSupport::PropertyList& correlations();

  TiffFormatCodec const& codec_;
  std::shared_ptr<Orvi::SeekableDataStreamInterface> stream_;  // null for a path
  /// Stands on the frame's directory, and stays there.
  std::unique_ptr<TiffHandle> handle_;
  Place place_;
  TiffLayout layout_;
  std::unique_ptr<TiffTiles> tiles_;  // null unless they can be read one by one
  // Made when first asked for: models of coordinates take their time.
  std::unique_ptr<CodecSupport::PropertyList> tags_;
  std::unique_ptr<CodecSupport::PropertyList> correlations_;
};
