/*
 * Presents one image held in memory as the content of whatever file is opened, and counts open
 * files and the rows and tiles read. `access` decides the class of a frame and which ways of
 * reading it admits to, while the row iterator is the same in each case. Files, frames and
 * iterators hold references to the `MemoryFormat`, which must outlive them.
 */
#include "tests/support/MemoryFormat.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"

namespace testsupport {

using namespace Orvi;

namespace {

/// `count` pixels of a stored row from `column` on, which is a multiple of 8.
void copyPixels(MemoryFormat const& format, int row, int column, int count,
                unsigned char* target) {
  // Rows report damage through this call; `getTileData` tests for it beforehand and answers false
  // instead.
  if (row == format.damagedRow) CodecSupport::failCorrupt();
  std::size_t const bits = DataModel::bitsPerPixel(format.bitsPerPixel);
  // The stored rows must have the length that `DataModel::bytesPerRow` gives and be complete, as
  // the copy below checks no bounds.
  std::size_t const stride =
      DataModel::bytesPerRow(format.size.width, format.bitsPerPixel);
  // Of single bits, column 16 lies at byte 2 of its row, and 10 of them take (10 + 7) / 8 = 2
  // bytes.
  std::memcpy(target, format.rows.data() + row * stride + column * bits / 8,
              (count * bits + 7) / 8);
}

class Rows : public CodecSupport::RegionRowIteratorBase<SubSamplingRowIteratorInterface> {
 public:
  explicit Rows(MemoryFormat const& format)
      : RegionRowIteratorBase(
            format.size.height, format.size.width,
            DataModel::bytesPerRow(format.size.width, format.bitsPerPixel)),
        format_(format) {}

  void getRow(DataBuffer* row) override {
    ++format_.rowsRead;
    copyPixels(format_, currentRow_, startColumn_, numColumns(), row->dataPtr());
  }
  // A scaled size can be ignored because `SubSampledFrame` offers nothing but the full size.
  void setScaledSize(Size const&) override {}
  void resetScaleFactor() override {}

 private:
  MemoryFormat const& format_;
};

class Frame : public CodecSupport::ReadFrameBase {
 public:
  explicit Frame(MemoryFormat const& format) : data_(format) {
    format_.rows = format.size.height;
    format_.columns = format.size.width;
    format_.bitsPerPixel = format.bitsPerPixel;
    format_.bitsUsed = DataModel::bitsPerPixel(format.bitsPerPixel);
    format_.orientation = format.orientation;
  }

  bool isSupportedAccessMethod(AccessMethod method) const override {
    switch (method) {
      case DirectTiles:
        return data_.access == MemoryFormat::Tiles;
      case SubRegionRows:
        return data_.access == MemoryFormat::SubRegions ||
               data_.access == MemoryFormat::SubSamples;
      case SubSampledRows:
        return data_.access == MemoryFormat::SubSamples;
      // Reading row by row works with each `access`, since `getRowIterator` does not depend on it.
      default:
        return true;
    }
  }
  RowIteratorInterface* getRowIterator() override { return new Rows(data_); }
  FormatCodecPropertySetIterator* newPropertySetIterator() override { return nullptr; }

 protected:
  MemoryFormat const& data_;
};

class TiledFrame : public Frame, public DirectTileReadInterface {
 public:
  using Frame::Frame;

  int getTileSize(int) override { return data_.tileEdge; }
  bool getTileData(unsigned int tileRow, unsigned int tileColumn,
                   unsigned char* pixels) override {
    ++data_.tilesRead;
    int const edge = data_.tileEdge;
    int const x = static_cast<int>(tileColumn) * edge,
              y = static_cast<int>(tileRow) * edge;
    // Stops at the last row of the image: with an edge of 64 and a height of 100, tile row 1
    // covers rows 64 to 99. The rest of the tile, like the part to the right of the image, keeps
    // what the buffer held.
    for (int row = y; row < std::min(y + edge, data_.size.height); ++row) {
      if (row == data_.damagedRow) return false;
      copyPixels(data_, row, x, std::min(edge, data_.size.width - x), pixels);
      // Moves on by a full tile row, also where fewer pixels were copied.
      pixels += DataModel::bytesPerRow(edge, data_.bitsPerPixel);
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

class File : public CodecSupport::ReadFileBase {
 public:
  File(MemoryFormat const& format, FileSpecifier const& name)
      : ReadFileBase(format, name), format_(format) {
    ++format_.openFiles;
  }
  ~File() override { --format_.openFiles; }

  ReadImageFileFrameInterface* getFrame(int) override {
    // The class has to match what `isSupportedAccessMethod` says, since tiles and sub-sampling
    // need interfaces that a plain `Frame` lacks. The index is not looked at.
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
};

}  // namespace

MemoryFormat::MemoryFormat(Size newSize, DataModelAttributes::BitsPerPixel bits,
                           std::vector<std::uint8_t> newRows, Access newAccess)
    : size(newSize), bitsPerPixel(bits), rows(std::move(newRows)), access(newAccess) {}

ReadImageFileInterface* MemoryFormat::open(FileSpecifier const& file,
                                           FindFileInterface*) const {
  return new File(*this, file);
}

int MemoryFormat::isDecodableFile(FileSpecifier const&, FindFileInterface*) const {
  // Holds for any name, even that of a file that does not exist.
  return Decodable;
}

}  // namespace testsupport
