#pragma once

#include <ImfForward.h>
#include <ImfPixelType.h>

#include <memory>
#include <string>
#include <vector>

#include "core/codec/SubSamplingInterface.h"
#include "formats/common/ReadFileBase.h"

/// What a frame shows: all colour channels, of which this is the first by name, or this
/// one alone.
struct EXRFrameChannel {
  std::string name;
  Imf::PixelType type;
  bool isColour;
};

class EXRReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws for a file that can't be opened.
  EXRReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file);
  ~EXRReadFile() override;

  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::shared_ptr<Imf::InputFile> input_;
  std::shared_ptr<Imf::TiledInputFile> tiles_;  // null unless it is one tiled part
  std::vector<EXRFrameChannel> frames_;
};

/// The picture is the file's data window.
class EXRReadFileFrame : public CodecSupport::ReadFrameBase,
                         public Orvi::SubSamplingInterface {
 public:
  EXRReadFileFrame(int index, EXRFrameChannel channel,
                   std::shared_ptr<Imf::InputFile> input,
                   std::shared_ptr<Imf::TiledInputFile const> tiles);

  bool isSupportedAccessMethod(AccessMethod method) const override;
  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  /// Whether its tiles are square, and of one of the `count` sizes.
  bool canProvideTileSize(int count, int* sizes) const override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  /// The levels at or below, and at or above the wanted size.
  bool getAvailableResolution(Orvi::Size const& full, Orvi::Size const& wanted,
                              Orvi::Size& first, Orvi::Size& second) override;

 private:
  /// Only those rows can be read at another size.
  bool hasHalfColours() const;
  bool hasLevels() const;

  int index_;
  EXRFrameChannel channel_;
  std::shared_ptr<Imf::InputFile> input_;
  std::shared_ptr<Imf::TiledInputFile const> tiles_;
};
