#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/runtime/Files.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/SideFiles.h"

namespace CodecSupport {

class ReadFrameBase;

/// An open image of one file and one frame. A codec adds `getFrame`, and overrides what
/// its format does otherwise; so with the classes below.
class ReadFileBase : public Orvi::ReadImageFileInterface {
 public:
  /// Without a file for an image on a stream.
  explicit ReadFileBase(Orvi::ImageFormatCodec const& codec,
                        Orvi::FileSpecifier const& file = {});
  /// Looks for side files that tell the image's place, and reads them now: its frames
  /// keep their places when others are saved over them. `finder` may be null.
  ReadFileBase(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);

  /// For a copy of an open image: it lies where that one does, whatever became of the
  /// side files. They are read again when the image was written over since.
  void shareSideFiles(ReadFileBase const& source);
  /// Whether the file has other content by now than when it was opened.
  bool isWrittenOver() const;

  Orvi::ImageFormatCodec const* formatCodec() const override;
  Orvi::FileSpecifier const& fileName() const override;
  int numFilesInClosureSet() const override;
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  int numFrames() const override;

 protected:
  /// Whether there are any, be it with a place or not.
  bool hasSideFiles() const;
  /// Gives a frame of `file_` the places that the side files tell. It may be null.
  Orvi::ReadImageFileFrameInterface* withSideFiles(
      std::unique_ptr<ReadFrameBase> frame) const;

  Orvi::ImageFormatCodec const& codec_;
  Orvi::FileSpecifier const file_;

 private:
  std::shared_ptr<CorrelationPropertySetIterator const> sideFiles_;  // may be null
  Orvi::FileIdentity identity_;  // of the file when it was opened
};

/// Size and pixels of a frame. Whoever reads it first checks what its file claims.
struct FrameFormat {
  int rows = 0;
  int columns = 0;
  Orvi::DataModelAttributes::DataModelType model = Orvi::DataModelAttributes::TypeData;
  Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel = Orvi::DataModelAttributes::Bits8;
  int bitsUsed = 0;
  Orvi::DataModelAttributes::DataType dataType = Orvi::DataModelAttributes::DataUnsigned;
  Orvi::DataModelAttributes::BitFields bitFields = Orvi::DataModelAttributes::FieldsNone;
  Orvi::Orientation orientation = Orvi::OrientationTopDown;
  std::vector<std::uint8_t> palette = {};  // red, green, blue
  /// Of a pixel, for side files that don't tell.
  Orvi::Vector2d resolution = {1, 1};
  Orvi::FormatCodecCorrelation::Units resolutionUnits =
      Orvi::FormatCodecCorrelation::NoUnits;
  /// Whether map programs ignore the orientation: what a side file places are then the
  /// rows as they are stored.
  bool isPlacedAsStored = false;
};

/// One bit a pixel, 1 being black.
FrameFormat bitonalFormat(int rows, int columns);

/// A frame that is read row by row and answers from `format_`. A codec fills that, and
/// adds `getRowIterator` and `newPropertySetIterator`, in which single properties are
/// looked up.
class ReadFrameBase : public Orvi::ReadImageFileFrameInterface {
 public:
  /// Reads copies of them for the size of the upright picture.
  void readSideFiles(CorrelationPropertySetIterator const& sideFiles);

  bool isSupportedAccessMethod(AccessMethod method) const override;
  int index() const override;
  using ReadImageFileFrameInterface::dimensions;
  void dimensions(int& rows, int& columns) const override;
  Orvi::DataModelAttributes::DataModelType dataModel() const override;
  Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel() const override;
  int bitsUsedPerPixel() const override;
  Orvi::DataModelAttributes::DataType dataType() const override;
  Orvi::DataModelAttributes::BitFields bitFields() const override;
  Orvi::Orientation dataOrientation() override;
  int numPaletteEntries() override;
  void getPaletteEntries(int count, unsigned char* entries) override;
  bool canProvideTileSize(int edge, int* tileSize) const override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 protected:
  /// The frame's own properties, followed by the places that side files give it.
  PropertyList* withSideFiles(std::unique_ptr<PropertyList> properties) const;

  FrameFormat format_;

 private:
  std::vector<Property> places_;
};

}  // namespace CodecSupport
