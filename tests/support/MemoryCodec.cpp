#include "tests/support/MemoryCodec.h"

#include <algorithm>
#include <string_view>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "core/codec/WriteDataTypeInterface.h"
#include "core/model/DataModel.h"
#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/common/WriteFileBase.h"

namespace testsupport {
namespace {

/// Any region at any size, by picking pixels. 1-bit frames are read whole.
class RegionRows
    : public CodecSupport::RegionRowIteratorBase<Orvi::SubSamplingRowIteratorInterface> {
 public:
  explicit RegionRows(StoredFrame const& frame)
      : RegionRowIteratorBase(frame.rows, frame.columns, 0),
        frame_(frame),
        bits_(Orvi::DataModel::bitsPerPixel(frame.bitsPerPixel)) {}

  int rowBytes() override { return (numColumns() * bits_ + 7) / 8; }
  void getRow(Orvi::DataBuffer* row) override {
    int const stored = startRow_ + next_ * (endRow_ - startRow_ + 1) / numRows();
    if (stored == frame_.damagedRow) CodecSupport::failCorrupt();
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
    return scaled_.height > 0 ? scaled_.height : RegionRowIteratorBase::numRows();
  }
  int numColumns() override {
    return scaled_.width > 0 ? scaled_.width : RegionRowIteratorBase::numColumns();
  }
  bool beginReadingRows() override {
    next_ = 0;
    return frame_.beginsReading;
  }
  void setScaledSize(Orvi::Size const& size) override { scaled_ = size; }
  void resetScaleFactor() override { scaled_ = Orvi::Size(); }

 private:
  StoredFrame const& frame_;
  int bits_;
  Orvi::Size scaled_;
  int next_ = 0;
};

/// The same without a way to ask for regions.
class WholeRows : public CodecSupport::RowIteratorBase {
 public:
  explicit WholeRows(StoredFrame const& frame)
      : RowIteratorBase(frame.rows, frame.columns, RegionRows(frame).rowBytes()),
        rows_(frame) {}

  void getRow(Orvi::DataBuffer* row) override { rows_.getRow(row); }
  bool incrementRowPointer() override { return rows_.incrementRowPointer(); }
  bool beginReadingRows() override { return rows_.beginReadingRows(); }

 private:
  RegionRows rows_;
};

class ReadFrame : public CodecSupport::ReadFrameBase {
 public:
  ReadFrame(StoredFrame const& frame, int index) : frame_(frame), index_(index) {
    format_ = {frame.rows,         frame.columns,     frame.model,
               frame.bitsPerPixel, frame.bitsUsed,    frame.dataType,
               frame.bitFields,    frame.orientation, frame.palette};
  }

  bool isSupportedAccessMethod(AccessMethod method) const override {
    return method == SequentialRows || (method == DirectTiles && frame_.tileEdge > 0) ||
           (method == SubRegionRows && (frame_.readsRegions || frame_.subSamples)) ||
           (method == SubSampledRows && frame_.subSamples);
  }
  int index() const override { return index_; }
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

class ReadFile : public CodecSupport::ReadFileBase {
 public:
  ReadFile(MemoryCodec const& codec, Orvi::FileSpecifier const& file)
      : ReadFileBase(codec, file), codec_(codec) {
    ++codec_.openFiles;
  }
  ~ReadFile() override { --codec_.openFiles; }

  int numFrames() const override { return static_cast<int>(codec_.frames.size()); }
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override {
    StoredFrame const& frame = codec_.frames.at(index);
    if (frame.subSamples) return new SubSampledReadFrame(frame, index);
    if (frame.tileEdge > 0) return new TiledReadFrame(frame, index, codec_.tilesRead);
    return new ReadFrame(frame, index);
  }

 private:
  MemoryCodec const& codec_;
};

class WriteFrame : public CodecSupport::WriteFrameBase,
                   public Orvi::WriteDataTypeInterface {
 public:
  explicit WriteFrame(std::vector<int> const& refused)
      : WriteFrameBase(nullptr), refused_(refused) {}

  bool setBitsPerPixel(int bits) override {
    bitsPerPixel_ = bits;
    return true;
  }
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override {
    return new Orvi::FormatCodecPropertySetIterator;
  }
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override {
    int const identifier = property->getIdentifier();
    if (std::count(refused_.begin(), refused_.end(), identifier) > 0) return false;
    properties_.push_back(identifier);
    return true;
  }
  bool setDataType(Orvi::DataModelAttributes::DataType type) override {
    format_.dataType = type;
    return true;
  }

  WrittenFrame written() const {
    return {format_.rows,  format_.columns,  format_.model,   format_.dataType,
            bitsPerPixel_, format_.bitsUsed, format_.palette, properties_};
  }

 private:
  std::vector<int> const& refused_;
  int bitsPerPixel_ = 0;
  std::vector<int> properties_;
};

class WriteFile : public CodecSupport::WriteFileBase {
 public:
  explicit WriteFile(MemoryCodec const& codec) : WriteFileBase(codec), codec_(codec) {}

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override {
    return new WriteFrame(codec_.refusedProperties);
  }
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override {
    WrittenFrame written = CodecSupport::requireFrame<WriteFrame>(frame, rows).written();
    bool const isComplete =
        CodecSupport::forEachRow(*rows, [&](std::span<std::uint8_t> row, int index) {
          written.pixels.insert(written.pixels.end(), row.begin(), row.end());
          if (codec_.movesOnAfterLastRow && index + 1 == written.rows)
            rows->incrementRowPointer();
          return true;
        });
    codec_.written.push_back(written);
    return isComplete ? 1 : 0;
  }

 private:
  MemoryCodec const& codec_;
};

}  // namespace

bool MemoryCodec::getExtensionText(int, Orvi::StringBuffer& text) const {
  text = Orvi::StringBuffer::fromUtf8("mem");
  return true;
}

bool MemoryCodec::getFormatName(Orvi::StringBuffer& text) const {
  text = Orvi::StringBuffer::fromUtf8("Memory");
  return true;
}

int MemoryCodec::isDecodableFile(Orvi::FileSpecifier const& file,
                                 Orvi::FindFileInterface*) const {
  return file.path().ends_with(".mem") ? Decodable : NotThisFormat;
}

Orvi::ReadImageFileInterface* MemoryCodec::open(Orvi::FileSpecifier const& file,
                                                Orvi::FindFileInterface*) const {
  return new ReadFile(*this, file);
}

Orvi::WriteImageFileInterface* MemoryCodec::writeImage() const {
  return new WriteFile(*this);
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
