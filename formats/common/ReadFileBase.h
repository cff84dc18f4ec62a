#pragma once

#include <cstdint>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/SideFiles.h"

namespace CodecSupport {

/// An open image of one file and one frame. A codec adds `getFrame`, and overrides what
/// its format does otherwise; so with the classes below.
class ReadFileBase : public Orvi::ReadImageFileInterface {
 public:
  /// Without a file for an image on a stream.
  explicit ReadFileBase(Orvi::ImageFormatCodec const& codec,
                        Orvi::FileSpecifier const& file = {});

  Orvi::ImageFormatCodec const* formatCodec() const override;
  Orvi::FileSpecifier const& fileName() const override;
  int numFilesInClosureSet() const override;
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  int numFrames() const override;

 protected:
  Orvi::ImageFormatCodec const& codec_;
  Orvi::FileSpecifier const file_;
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
};

/// One bit a pixel, 1 being black.
FrameFormat bitonalFormat(int rows, int columns);

/// A frame that is read row by row and answers from `format_`. A codec fills that, and
/// adds `getRowIterator` and `newPropertySetIterator`, in which single properties are
/// looked up.
class ReadFrameBase : public Orvi::ReadImageFileFrameInterface {
 public:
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
  FrameFormat format_;
};

}  // namespace CodecSupport
