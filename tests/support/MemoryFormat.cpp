#include "tests/support/MemoryFormat.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"

namespace testsupport {

using namespace Orvi;

namespace {

/// `count` pixels of a stored row from `column` on, which is a multiple of 8.
void copyPixels(MemoryFormat const& format, int row, int column, int count,
                unsigned char* target) {
  if (row == format.damagedRow)
    throw new FormatCodecException(AsciiStringBuffer("Corrupt image file"),
                                   FormatCodecException::CorruptFile);
  std::size_t const bits = DataModel::bitsPerPixel(format.bitsPerPixel);
  std::size_t const stride =
      DataModel::bytesPerRow(format.size.width, format.bitsPerPixel);
  std::memcpy(target, format.rows.data() + row * stride + column * bits / 8,
              (count * bits + 7) / 8);
}

class Rows : public SubSamplingRowIteratorInterface {
 public:
  explicit Rows(MemoryFormat const& format) : format_(format) { setRegionToExtents(); }

  int rowBytes() override {
    return (numColumns() * DataModel::bitsPerPixel(format_.bitsPerPixel) + 7) / 8;
  }
  void getRow(DataBuffer* row) override {
    ++format_.rowsRead;
    copyPixels(format_, row_, startColumn_, numColumns(), row->dataPtr());
  }
  bool incrementRowPointer() override { return ++row_ <= endRow_; }
  int numRows() override { return endRow_ - startRow_ + 1; }
  int numColumns() override { return endColumn_ - startColumn_ + 1; }
  bool beginReadingRows() override {
    row_ = startRow_;
    return true;
  }
  void doneReadingRows() override {}
  void setRegionToExtents() override {
    setStart(0, 0);
    setEnd(format_.size.height, format_.size.width);
  }
  void setStart(int row, int column) override {
    startRow_ = std::min(row, format_.size.height - 1);
    startColumn_ = std::min(column, format_.size.width - 1);
  }
  void getStart(int& row, int& column) override {
    row = startRow_;
    column = startColumn_;
  }
  void setEnd(int row, int column) override {
    endRow_ = std::min(row, format_.size.height - 1);
    endColumn_ = std::min(column, format_.size.width - 1);
  }
  void getEnd(int& row, int& column) override {
    row = endRow_;
    column = endColumn_;
  }
  void setScaledSize(Size const&) override {}
  void resetScaleFactor() override {}

 private:
  MemoryFormat const& format_;
  int startRow_ = 0, startColumn_ = 0, endRow_ = 0, endColumn_ = 0;
  int row_ = 0;
};

class Frame : public ReadImageFileFrameInterface {
 public:
  explicit Frame(MemoryFormat const& format) : format_(format) {}

  bool isSupportedAccessMethod(AccessMethod method) const override {
    switch (method) {
      case DirectTiles:
        return format_.access == MemoryFormat::Tiles;
      case SubRegionRows:
        return format_.access == MemoryFormat::SubRegions ||
               format_.access == MemoryFormat::SubSamples;
      case SubSampledRows:
        return format_.access == MemoryFormat::SubSamples;
      default:
        return true;
    }
  }
  int index() const override { return 0; }
  void dimensions(int& rows, int& columns) const override {
    rows = format_.size.height;
    columns = format_.size.width;
  }
  DataModelAttributes::DataModelType dataModel() const override {
    return DataModelAttributes::TypeData;
  }
  DataModelAttributes::BitsPerPixel bitsPerPixel() const override {
    return format_.bitsPerPixel;
  }
  int bitsUsedPerPixel() const override {
    return DataModel::bitsPerPixel(format_.bitsPerPixel);
  }
  DataModelAttributes::DataType dataType() const override {
    return DataModelAttributes::DataUnsigned;
  }
  DataModelAttributes::BitFields bitFields() const override {
    return DataModelAttributes::FieldsNone;
  }
  Orientation dataOrientation() override { return format_.orientation; }
  int numPaletteEntries() override { return 0; }
  void getPaletteEntries(int, unsigned char*) override {}
  RowIteratorInterface* getRowIterator() override { return new Rows(format_); }
  bool canProvideTileSize(int, int*) const override { return false; }
  FormatCodecPropertySetIterator* newPropertySetIterator() override { return nullptr; }
  FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier) override {
    return nullptr;
  }
  FormatCodecPropertyInterface* getProperty(StringBuffer const&) override {
    return nullptr;
  }

 protected:
  MemoryFormat const& format_;
};

class TiledFrame : public Frame, public DirectTileReadInterface {
 public:
  using Frame::Frame;

  int getTileSize(int) override { return format_.tileEdge; }
  bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                   unsigned char* pixels) override {
    ++format_.tilesRead;
    int const edge = format_.tileEdge;
    int const x = static_cast<int>(tileColumn) * edge,
              y = static_cast<int>(tileRow) * edge;
    for (int row = y; row < std::min(y + edge, format_.size.height); ++row) {
      if (row == format_.damagedRow) return false;
      copyPixels(format_, row, x, std::min(edge, format_.size.width - x), pixels);
      pixels += DataModel::bytesPerRow(edge, format_.bitsPerPixel);
    }
    return true;
  }
};

class SubSampledFrame : public Frame, public SubSamplingInterface {
 public:
  using Frame::Frame;

  bool getAvailableResolution(Size const& full, Size const&, Size& nearest,
                              Size& toRead) override {
    nearest = toRead = full;
    return true;
  }
};

class File : public ReadImageFileInterface {
 public:
  File(MemoryFormat const& format, FileSpecifier const& name)
      : format_(format), name_(name) {
    ++format_.openFiles;
  }
  ~File() override { --format_.openFiles; }

  ImageFormatCodec const* formatCodec() const override { return &format_; }
  FileSpecifier const& fileName() const override { return name_; }
  int numFilesInClosureSet() const override { return 1; }
  FileSpecifier getClosureSetMember(int) const override { return name_; }
  int numFrames() const override { return 1; }
  ReadImageFileFrameInterface* getFrame(int) override {
    switch (format_.access) {
      case MemoryFormat::Tiles:
        return new TiledFrame(format_);
      case MemoryFormat::SubSamples:
        return new SubSampledFrame(format_);
      default:
        return new Frame(format_);
    }
  }

 private:
  MemoryFormat const& format_;
  FileSpecifier name_;
};

}  // namespace

MemoryFormat::MemoryFormat(Size newSize, DataModelAttributes::BitsPerPixel bits,
                           std::vector<std::uint8_t> newRows, Access newAccess)
    : size(newSize), bitsPerPixel(bits), rows(std::move(newRows)), access(newAccess) {}

void MemoryFormat::getLibVersionInfo(unsigned int& first, unsigned int& second,
                                     unsigned int& third, unsigned int& fourth,
                                     unsigned int& fifth) const {
  first = second = third = fourth = fifth = 0;
}
void MemoryFormat::getApiVersionInfo(unsigned int& major, unsigned int& minor) const {
  major = 7;
  minor = 0;
}
int MemoryFormat::codecCapability() const { return CanRead; }
bool MemoryFormat::isValidFileName(FileSpecifier const&) const { return false; }
int MemoryFormat::getFormatDecodabilityType() const { return RecognisedByContent; }
int MemoryFormat::getFormatOrganization() const { return SingleFile; }
int MemoryFormat::getFormatFrameType() const { return PlainFrames; }
bool MemoryFormat::isFormatFeature(FormatFeature) const { return false; }
bool MemoryFormat::isSupportedProperty(FormatCodecPropertyInterface::PropertyIdentifier,
                                       StringBuffer*) const {
  return false;
}
int MemoryFormat::getNumExtensions() const { return 0; }
bool MemoryFormat::getExtensionText(int, StringBuffer&) const { return false; }
bool MemoryFormat::getFormatName(StringBuffer&) const { return false; }
bool MemoryFormat::getDescriptionText(StringBuffer&) const { return false; }
void MemoryFormat::getCopyrightText(StringBuffer&) const {}
int MemoryFormat::isDecodableFile(FileSpecifier const&, FindFileInterface*) const {
  return Decodable;
}
bool MemoryFormat::isEncodableImage(DataModelAttributes const&, Size) const {
  return false;
}
ReadImageFileInterface* MemoryFormat::openImage(FileSpecifier const* file) const {
  return new File(*this, *file);
}
ReadImageFileInterface* MemoryFormat::openImage(FileSpecifier const* file,
                                                FindFileInterface&) const {
  return openImage(file);
}
WriteImageFileInterface* MemoryFormat::writeImage() const { return nullptr; }
ReadImageFileInterface* MemoryFormat::cloneOpenImage(
    ReadImageFileInterface const* openFile, FindFileInterface&) const {
  return openImage(&openFile->fileName());
}
bool MemoryFormat::isExtensionMatch(char const*) const { return false; }

}  // namespace testsupport
