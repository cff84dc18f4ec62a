#include "tests/support/MemoryCodec.h"

#include <algorithm>
#include <string_view>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/FormatCodecPropertySetIterator.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "core/codec/WriteDataTypeInterface.h"
#include "core/codec/WriteImageFileFrameInterface.h"
#include "core/codec/WriteImageFileInterface.h"
#include "core/model/DataModel.h"

namespace testsupport {
namespace {

using Property = Orvi::FormatCodecPropertyInterface;

/// Any region at any size, by picking pixels. 1-bit frames are read whole.
class RegionRows : public Orvi::SubSamplingRowIteratorInterface {
 public:
  explicit RegionRows(StoredFrame const& frame)
      : frame_(frame), bits_(Orvi::DataModel::bitsPerPixel(frame.bitsPerPixel)) {
    setRegionToExtents();
  }

  int rowBytes() override { return (numColumns() * bits_ + 7) / 8; }
  void getRow(Orvi::DataBuffer* row) override {
    int const stored = startRow_ + next_ * (endRow_ - startRow_ + 1) / numRows();
    if (stored == frame_.damagedRow)
      throw new Orvi::FormatCodecException(Orvi::AsciiStringBuffer("Corrupt image file"),
                                           Orvi::FormatCodecException::CorruptFile);
    int const pixelBytes = std::max(bits_ / 8, 1);
    int const numPixels = bits_ < 8 ? rowBytes() : numColumns();
    std::size_t const storedRowBytes = (std::size_t(frame_.columns) * bits_ + 7) / 8;
    for (int i = 0; i < numPixels; ++i) {
      int const column =
          bits_ < 8 ? i : startColumn_ + i * (endColumn_ - startColumn_ + 1) / numPixels;
      for (int byte = 0; byte < pixelBytes; ++byte) {
        std::size_t const at = stored * storedRowBytes + column * pixelBytes + byte;
        row->dataPtr()[i * pixelBytes + byte] =
            at < frame_.pixels.size() ? frame_.pixels[at] : 0;
      }
    }
  }
  bool incrementRowPointer() override { return ++next_ < numRows(); }
  int numRows() override {
    return scaled_.height > 0 ? scaled_.height : endRow_ - startRow_ + 1;
  }
  int numColumns() override {
    return scaled_.width > 0 ? scaled_.width : endColumn_ - startColumn_ + 1;
  }
  bool beginReadingRows() override {
    next_ = 0;
    return frame_.beginsReading;
  }
  void doneReadingRows() override {}
  void setRegionToExtents() override {
    setStart(0, 0);
    setEnd(frame_.rows - 1, frame_.columns - 1);
  }
  void setStart(int row, int column) override {
    startRow_ = row;
    startColumn_ = column;
  }
  void getStart(int& row, int& column) override {
    row = startRow_;
    column = startColumn_;
  }
  void setEnd(int row, int column) override {
    endRow_ = std::min(row, frame_.rows - 1);
    endColumn_ = std::min(column, frame_.columns - 1);
  }
  void getEnd(int& row, int& column) override {
    row = endRow_;
    column = endColumn_;
  }
  void setScaledSize(Orvi::Size const& size) override { scaled_ = size; }
  void resetScaleFactor() override { scaled_ = Orvi::Size(); }

 private:
  StoredFrame const& frame_;
  int bits_;
  int startRow_ = 0, startColumn_ = 0, endRow_ = 0, endColumn_ = 0;
  Orvi::Size scaled_;
  int next_ = 0;
};

/// The same without a way to ask for regions.
class WholeRows : public Orvi::RowIteratorInterface {
 public:
  explicit WholeRows(StoredFrame const& frame) : rows_(frame) {}

  int rowBytes() override { return rows_.rowBytes(); }
  void getRow(Orvi::DataBuffer* row) override { rows_.getRow(row); }
  bool incrementRowPointer() override { return rows_.incrementRowPointer(); }
  int numRows() override { return rows_.numRows(); }
  int numColumns() override { return rows_.numColumns(); }
  bool beginReadingRows() override { return rows_.beginReadingRows(); }
  void doneReadingRows() override { rows_.doneReadingRows(); }

 private:
  RegionRows rows_;
};

class ReadFrame : public Orvi::ReadImageFileFrameInterface {
 public:
  ReadFrame(StoredFrame const& frame, int index) : frame_(frame), index_(index) {}

  bool isSupportedAccessMethod(AccessMethod method) const override {
    return method == SequentialRows || (method == DirectTiles && frame_.tileEdge > 0) ||
           (method == SubRegionRows && (frame_.readsRegions || frame_.subSamples)) ||
           (method == SubSampledRows && frame_.subSamples);
  }
  int index() const override { return index_; }
  void dimensions(int& rows, int& columns) const override {
    rows = frame_.rows;
    columns = frame_.columns;
  }
  using ReadImageFileFrameInterface::dimensions;
  Orvi::DataModelAttributes::DataModelType dataModel() const override {
    return frame_.model;
  }
  Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel() const override {
    return frame_.bitsPerPixel;
  }
  int bitsUsedPerPixel() const override { return frame_.bitsUsed; }
  Orvi::DataModelAttributes::DataType dataType() const override {
    return frame_.dataType;
  }
  Orvi::DataModelAttributes::BitFields bitFields() const override {
    return frame_.bitFields;
  }
  Orvi::Orientation dataOrientation() override { return frame_.orientation; }
  int numPaletteEntries() override { return static_cast<int>(frame_.palette.size() / 3); }
  void getPaletteEntries(int count, unsigned char* entries) override {
    std::copy_n(frame_.palette.begin(), 3 * count, entries);
  }
  Orvi::RowIteratorInterface* getRowIterator() override {
    if (frame_.readsRegions || frame_.subSamples) return new RegionRows(frame_);
    return new WholeRows(frame_);
  }
  bool canProvideTileSize(int, int*) const override { return frame_.tileEdge > 0; }
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override {
    auto* const list = new Orvi::FormatCodecPropertySetIterator;
    for (auto const& property : frame_.properties) list->appendProperty(property.get());
    return list;
  }
  Property* getProperty(Property::PropertyIdentifier identifier) override {
    for (auto const& property : frame_.properties)
      if (property->getIdentifier() == identifier) return property->clone();
    return nullptr;
  }
  Property* getProperty(Orvi::StringBuffer const& name) override {
    for (auto const& property : frame_.properties)
      if (property->getName() == name) return property->clone();
    return nullptr;
  }

 protected:
  StoredFrame const& frame_;

 private:
  int index_;
};

class TiledReadFrame : public ReadFrame, public Orvi::DirectTileReadInterface {
 public:
  TiledReadFrame(StoredFrame const& frame, int index, int& tilesRead)
      : ReadFrame(frame, index), tilesRead_(tilesRead) {}

  int getTileSize(int) override { return frame_.tileEdge; }
  bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                   unsigned char* pixels) override {
    ++tilesRead_;
    int const pixelBytes = Orvi::DataModel::bitsPerPixel(frame_.bitsPerPixel) / 8;
    int const edge = frame_.tileEdge;
    std::fill_n(pixels, edge * edge * pixelBytes, 0);
    int const firstColumn = static_cast<int>(tileColumn) * edge;
    int const width = std::min(edge, frame_.columns - firstColumn) * pixelBytes;
    for (int row = 0; row < edge; ++row) {
      int const stored = static_cast<int>(tileRow) * edge + row;
      if (stored >= frame_.rows) break;
      std::size_t const first =
          (std::size_t(stored) * frame_.columns + firstColumn) * pixelBytes;
      std::copy_n(frame_.pixels.begin() + first, width, pixels + row * edge * pixelBytes);
    }
    return true;
  }

 private:
  int& tilesRead_;
};

class SubSampledReadFrame : public ReadFrame, public Orvi::SubSamplingInterface {
 public:
  using ReadFrame::ReadFrame;

  bool getAvailableResolution(Orvi::Size const& full, Orvi::Size const&,
                              Orvi::Size& nearest, Orvi::Size& toRead) override {
    nearest = toRead = Orvi::Size(full.width / 2, full.height / 2);
    return true;
  }
};

class ReadFile : public Orvi::ReadImageFileInterface {
 public:
  ReadFile(MemoryCodec const& codec, Orvi::FileSpecifier const& file)
      : codec_(codec), file_(file) {
    ++codec_.openFiles;
  }
  ~ReadFile() override { --codec_.openFiles; }

  Orvi::ImageFormatCodec const* formatCodec() const override { return &codec_; }
  Orvi::FileSpecifier const& fileName() const override { return file_; }
  int numFilesInClosureSet() const override { return 1; }
  Orvi::FileSpecifier getClosureSetMember(int) const override { return file_; }
  int numFrames() const override { return static_cast<int>(codec_.frames.size()); }
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override {
    StoredFrame const& frame = codec_.frames.at(index);
    if (frame.subSamples) return new SubSampledReadFrame(frame, index);
    if (frame.tileEdge > 0) return new TiledReadFrame(frame, index, codec_.tilesRead);
    return new ReadFrame(frame, index);
  }

 private:
  MemoryCodec const& codec_;
  Orvi::FileSpecifier file_;
};

class WriteFrame : public Orvi::WriteImageFileFrameInterface,
                   public Orvi::WriteDataTypeInterface {
 public:
  explicit WriteFrame(std::vector<int> const& refused) : refused_(refused) {}

  bool setDimensions(int rows, int columns) override {
    frame.rows = rows;
    frame.columns = columns;
    return true;
  }
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override {
    frame.model = type;
    return true;
  }
  bool setBitsPerPixel(int bits) override {
    frame.bitsPerPixel = bits;
    return true;
  }
  bool setBitsUsedPerPixel(int bits) override {
    frame.bitsUsed = bits;
    return true;
  }
  bool setNumPaletteEntries(int count) override {
    frame.palette.resize(3 * count);
    return true;
  }
  bool setPaletteEntries(unsigned char* entries) override {
    std::copy_n(entries, frame.palette.size(), frame.palette.begin());
    return true;
  }
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override {
    return new Orvi::FormatCodecPropertySetIterator;
  }
  Property* getProperty(Property::PropertyIdentifier) override { return nullptr; }
  Property* getProperty(Orvi::StringBuffer const&) override { return nullptr; }
  bool setProperty(Property const* property) override {
    int const identifier = property->getIdentifier();
    if (std::count(refused_.begin(), refused_.end(), identifier) > 0) return false;
    frame.properties.push_back(identifier);
    return true;
  }
  void resetProperties() override { frame.properties.clear(); }
  bool requiredPropertiesSet() const override { return true; }
  bool setDataType(Orvi::DataModelAttributes::DataType type) override {
    frame.dataType = type;
    return true;
  }

  WrittenFrame frame;

 private:
  std::vector<int> const& refused_;
};

class WriteFile : public Orvi::WriteImageFileInterface {
 public:
  explicit WriteFile(MemoryCodec const& codec) : codec_(codec) {}

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override {
    return new WriteFrame(codec_.refusedProperties);
  }
  Orvi::ImageFormatCodec const* formatCodec() const override { return &codec_; }
  bool setFileName(Orvi::FileSpecifier const& file) override {
    file_ = file;
    return file.type() == Orvi::FileSpecifier::Path;
  }
  Orvi::FileSpecifier const& fileName() const override { return file_; }
  int numFilesInClosureSet() override { return 1; }
  Orvi::FileSpecifier getClosureSetMember(int) override { return file_; }
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override {
    WrittenFrame written = dynamic_cast<WriteFrame&>(*frame).frame;
    rows->beginReadingRows();
    Orvi::DataBuffer buffer(rows->rowBytes());
    bool goOn = true;
    int const numRows = rows->numRows();
    for (int row = 0; row < numRows && goOn; ++row) {
      rows->getRow(&buffer);
      written.pixels.insert(written.pixels.end(), buffer.dataPtr(),
                            buffer.dataPtr() + rows->rowBytes());
      if (row + 1 < numRows || codec_.movesOnAfterLastRow)
        goOn = rows->incrementRowPointer();
    }
    rows->doneReadingRows();
    codec_.written.push_back(written);
    return goOn ? 1 : 0;
  }

 private:
  MemoryCodec const& codec_;
  Orvi::FileSpecifier file_;
};

}  // namespace

void MemoryCodec::getApiVersionInfo(unsigned int& major, unsigned int& minor) const {
  major = 7;
  minor = 0;
}

bool MemoryCodec::getExtensionText(int, Orvi::StringBuffer& text) const {
  text = Orvi::StringBuffer::fromUtf8("mem");
  return true;
}

bool MemoryCodec::getFormatName(Orvi::StringBuffer& text) const {
  text = Orvi::StringBuffer::fromUtf8("Memory");
  return true;
}

bool MemoryCodec::getDescriptionText(Orvi::StringBuffer& text) const {
  return getFormatName(text);
}

int MemoryCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                 Orvi::FindFileInterface*) const {
  return file.path().ends_with(".mem") ? Decodable : NotThisFormat;
}

Orvi::ReadImageFileInterface* MemoryCodec::openImage(
    Orvi::FileSpecifier const* file) const {
  return new ReadFile(*this, *file);
}

Orvi::ReadImageFileInterface* MemoryCodec::openImage(Orvi::FileSpecifier const* file,
                                                     Orvi::FindFileInterface&) const {
  return openImage(file);
}

Orvi::WriteImageFileInterface* MemoryCodec::writeImage() const {
  return new WriteFile(*this);
}

Orvi::ReadImageFileInterface* MemoryCodec::cloneOpenImage(
    Orvi::ReadImageFileInterface const* openFile, Orvi::FindFileInterface&) const {
  return openImage(&openFile->fileName());
}

bool MemoryCodec::isExtensionMatch(char const* extension) const {
  std::string_view const text(extension);
  return text == "mem" || text == ".mem";
}

Orvi::ReadImageFileInterface* MemoryCodec::openImage(Orvi::DataStreamInterface*) const {
  return new ReadFile(*this, Orvi::FileSpecifier());
}

Orvi::WriteImageFileInterface* MemoryCodec::writeImage(Orvi::DataStreamInterface*) const {
  return new WriteFile(*this);
}

}  // namespace testsupport
