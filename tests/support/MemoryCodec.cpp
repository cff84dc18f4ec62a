/*
 * Serves frames that lie in the codec as if they came from a file, and collects what is written in
 * `written`. Opening gives a `ReadFile`, whose `getFrame` picks a frame class by what the stored
 * frame offers; that frame hands out row iterators or tiles, and both fetch their pixels through
 * `copyPixels`. Files, frames and iterators refer to the codec without owning it: it must outlive
 * them, and `frames` must not change while they are in use.
 */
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

/// `count` pixels of a stored row from `column` on; single bits from a whole byte on.
void copyPixels(StoredFrame const& frame, int row, int column, int count,
                std::uint8_t* target) {
  std::size_t const bits = Orvi::DataModel::bitsPerPixel(frame.bitsPerPixel);
  // Without padding, 10 columns of 1 bit take (10 + 7) / 8 = 2 bytes, so row 3 starts at byte 6.
  std::size_t const rowBytes =
      frame.bytesPerRow > 0 ? frame.bytesPerRow : (frame.columns * bits + 7) / 8;
  // Clipped to the end of the data, since the unsigned subtraction below would wrap for a row that
  // is missing altogether.
  std::size_t const first =
      std::min(row * rowBytes + column * bits / 8, frame.pixels.size());
  std::size_t const bytes = (count * bits + 7) / 8;
  std::size_t const stored = std::min(bytes, frame.pixels.size() - first);
  std::copy_n(frame.pixels.begin() + first, stored, target);
  std::fill_n(target + stored, bytes - stored, 0);
}

/// Any region; of whole bytes also at any size, by picking pixels.
class RegionRows
    : public CodecSupport::RegionRowIteratorBase<Orvi::SubSamplingRowIteratorInterface> {
 public:
  // Passes 0 as the row length, because the length changes with the region and the scaled size;
  // `rowBytes` works it out at each call.
  RegionRows(StoredFrame const& frame, std::atomic<int>& rowsRead)
      : RegionRowIteratorBase(frame.rows, frame.columns, 0),
        frame_(frame),
        rowsRead_(rowsRead),
        bits_(Orvi::DataModel::bitsPerPixel(frame.bitsPerPixel)) {}

  int rowBytes() override { return (numColumns() * bits_ + 7) / 8; }
  void getRow(Orvi::DataBuffer* row) override {
    // Counted before the damaged row is refused, so a failed attempt counts too.
    ++rowsRead_;
    // Multiplies before dividing to spread the rows evenly: for a region of rows 10 to 19 at a
    // scaled height of 5, `next_` 3 gives 10 + 3 * 10 / 5 = 16.
    int const stored = startRow_ + next_ * (endRow_ - startRow_ + 1) / numRows();
    if (stored == frame_.damagedRow) CodecSupport::failCorrupt();
    int const width = endColumn_ - startColumn_ + 1;
    int const wanted = numColumns();
    // Pixels smaller than a byte are not picked singly, as `copyPixels` starts at whole bytes; a
    // scaled width then takes the first `wanted` pixels. Larger ones are picked: 5 out of 10 are
    // columns 0, 2, 4, 6 and 8 of the region.
    if (wanted == width || bits_ < 8)
      copyPixels(frame_, stored, startColumn_, wanted, row->dataPtr());
    else
      for (int i = 0; i < wanted; ++i)
        copyPixels(frame_, stored, startColumn_ + i * width / wanted, 1,
                   row->dataPtr() + i * bits_ / 8);
  }
  bool incrementRowPointer() override { return ++next_ < numRows(); }
  // Height and width are scaled independently: a value not above 0 leaves the region's own count.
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
  std::atomic<int>& rowsRead_;
  int bits_;
  Orvi::Size scaled_;
  int next_ = 0;
};

/// The same without a way to ask for regions.
class RowsInTurn : public CodecSupport::RowIteratorBase {
 public:
  // A temporary `RegionRows` works out the row length, since the base is built before `rows_`. It
  // reads no row, so the counter stays as it was.
  RowsInTurn(StoredFrame const& frame, std::atomic<int>& rowsRead)
      : RowIteratorBase(frame.rows, frame.columns,
                        RegionRows(frame, rowsRead).rowBytes()),
        rows_(frame, rowsRead) {}

  void getRow(Orvi::DataBuffer* row) override { rows_.getRow(row); }
  bool incrementRowPointer() override { return rows_.incrementRowPointer(); }
  bool beginReadingRows() override { return rows_.beginReadingRows(); }

 private:
  RegionRows rows_;
};

class ReadFrame : public CodecSupport::ReadFrameBase {
 public:
  // For an index out of range `at` throws before the frame is counted, and no destructor runs that
  // would subtract it.
  ReadFrame(MemoryCodec const& codec, int index)
      : codec_(codec), frame_(codec.frames.at(index)), index_(index) {
    format_ = {frame_.rows,         frame_.columns,     frame_.model,
               frame_.bitsPerPixel, frame_.bitsUsed,    frame_.dataType,
               frame_.bitFields,    frame_.orientation, frame_.palette};
    ++codec_.openFrames;
  }
  ~ReadFrame() override { --codec_.openFrames; }

  bool isSupportedAccessMethod(AccessMethod method) const override {
    return method == SequentialRows || (method == DirectTiles && frame_.tileEdge > 0) ||
           (method == SubRegionRows && (frame_.readsRegions || frame_.subSamples)) ||
           (method == SubSampledRows && frame_.subSamples);
  }
  int index() const override { return index_; }
  Orvi::RowIteratorInterface* getRowIterator() override {
    if (frame_.readsRegions || frame_.subSamples)
      return new RegionRows(frame_, codec_.rowsRead);
    return new RowsInTurn(frame_, codec_.rowsRead);
  }
  bool canProvideTileSize(int, int*) const override { return frame_.tileEdge > 0; }
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override {
    // Null stands for a format without a list; a frame that has a list but no properties gives an
    // empty one.
    if (!frame_.listsProperties) return nullptr;
    auto* const list = new Orvi::FormatCodecPropertySetIterator;
    for (auto const& property : frame_.properties) list->appendProperty(property.get());
    return list;
  }

 protected:
  MemoryCodec const& codec_;
  StoredFrame const& frame_;

 private:
  int index_;
};

class TiledReadFrame : public ReadFrame, public Orvi::DirectTileReadInterface {
 public:
  using ReadFrame::ReadFrame;

  int getTileSize(int) override { return frame_.tileEdge; }
  bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                   unsigned char* pixels) override {
    ++codec_.tilesRead;
    int const edge = frame_.tileEdge;
    // Rounds down, so the edge times the bits per pixel must be a multiple of 8.
    int const rowBytes = edge * Orvi::DataModel::bitsPerPixel(frame_.bitsPerPixel) / 8;
    // Clears the whole tile, since one at the right or lower edge of the image is filled only in
    // part.
    std::fill_n(pixels, edge * rowBytes, 0);
    int const column = static_cast<int>(tileColumn) * edge;
    int const first = static_cast<int>(tileRow) * edge;
    for (int row = first; row < std::min(first + edge, frame_.rows); ++row) {
      if (row == frame_.damagedRow) return false;
      // With an edge of 64 and 100 columns, tile column 1 starts at 64 and takes 36 pixels; the
      // target still moves on by a full tile row.
      copyPixels(frame_, row, column, std::min(edge, frame_.columns - column), pixels);
      pixels += rowBytes;
    }
    return true;
  }
};

class SubSampledReadFrame : public ReadFrame, public Orvi::SubSamplingInterface {
 public:
  using ReadFrame::ReadFrame;

  bool getAvailableResolution(Orvi::Size const& full, Orvi::Size const&,
                              Orvi::Size& nearest, Orvi::Size& toRead) override {
    // The size asked for is ignored. Odd sizes round down: 5 by 3 gives 2 by 1.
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
    // Tiles and sub-sampling are extra base classes, so the type made here decides which interface
    // a caller can cast to. `subSamples` is tested first.
    if (frame.subSamples) return new SubSampledReadFrame(codec_, index);
    if (frame.tileEdge > 0) return new TiledReadFrame(codec_, index);
    return new ReadFrame(codec_, index);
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
    // A refused property is not recorded; one that is set twice is listed twice, in the order of
    // the calls.
    if (std::count(refused_.begin(), refused_.end(), identifier) > 0) return false;
    properties_.push_back(identifier);
    return true;
  }
  bool setDataType(Orvi::DataModelAttributes::DataType type) override {
    format_.dataType = type;
    return true;
  }

  WrittenFrame written() const {
    // Follows the order of the fields in `WrittenFrame`; `pixels` comes last and stays empty until
    // `writeImageFileFrame` fills it.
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
          // Takes an extra step from inside the row loop: with 3 rows, at index 2.
          if (codec_.movesOnAfterLastRow && index + 1 == written.rows)
            rows->incrementRowPointer();
          return true;
        });
    // Kept even when the rows ended early, with the pixels that came until then; an exception
    // skips it. `written` has no lock, so frames must be written one at a time.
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
                                                Orvi::FindFileInterface* finder) const {
  Orvi::FileSpecifier referenced;
  // Asked before `filesAreGone` is looked at, so a finder sees the request even when null is
  // returned. What it finds is not used.
  if (finder) finder->findReferencedFile(*this, file, {}, referenced);
  return filesAreGone ? nullptr : new ReadFile(*this, file);
}

Orvi::WriteImageFileInterface* MemoryCodec::writeImage() const {
  return new WriteFile(*this);
}

// Takes the extension with or without its dot, but in lower case only; the text must not be null.
bool MemoryCodec::isExtensionMatch(char const* extension) const {
  std::string_view const text(extension);
  return text == "mem" || text == ".mem";
}

// The stream is not read, and `filesAreGone` has no effect here.
Orvi::ReadImageFileInterface* MemoryCodec::openImage(Orvi::DataStreamInterface*) const {
  return new ReadFile(*this, Orvi::FileSpecifier());
}

Orvi::WriteImageFileInterface* MemoryCodec::writeImage(Orvi::DataStreamInterface*) const {
  return new WriteFile(*this);
}

}  // namespace testsupport
