/*
 * Describes a pixel format by model type, data type, bits per pixel and bits used, and derives
 * storage sizes from it. One table, indexed by the enum of pixel sizes, supplies bit counts and
 * tile limits to the constructors, the tile checks and the static row calculation. Values outside
 * the table get a fallback in each function instead of an error.
 */
#include "core/model/DataModel.h"

#include <limits>

#include "core/base/ORVIException.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

namespace {

struct PixelSize {
  int bits;
  DataModel::TileSize defaultTile, smallestTile, largestTile;
};

// By BitsPerPixel.
constexpr PixelSize pixelSizes[] = {
    {1, DataModel::Tile512, DataModel::Tile512, DataModel::Tile1024},
    {8, DataModel::Tile256, DataModel::Tile128, DataModel::Tile1024},
    {16, DataModel::Tile256, DataModel::Tile128, DataModel::Tile512},
    {32, DataModel::Tile256, DataModel::Tile64, DataModel::Tile1024},
    {64, DataModel::Tile128, DataModel::Tile64, DataModel::Tile256},
    {128, DataModel::Tile64, DataModel::Tile64, DataModel::Tile128}};

// Null for a value outside the enum's range, which keeps the table from being read out of bounds.
// Each caller picks its own fallback: 8 bits, 256-pixel tiles, 8-bit pixels, or a row of 0 bytes.
PixelSize const* pixelSize(DataModelAttributes::BitsPerPixel bitsPerPixel) {
  bool const known = bitsPerPixel >= DataModelAttributes::Bits1 &&
                     bitsPerPixel <= DataModelAttributes::Bits128;
  return known ? &pixelSizes[bitsPerPixel] : nullptr;
}

// Being [[noreturn]], it lets the assignment operator end without returning a reference. Whoever
// catches the pointer has to delete it.
[[noreturn]] void throwUnsupported() {
  throw new ORVIException(AsciiStringBuffer("Unsupported Constructor"));
}

}  // namespace

DataModel::DataModel(DataModelType modelType, DataType dataType,
                     BitsPerPixel bitsPerPixel, int bitsUsed)
    : modelType_(modelType),
      bitsPerPixel_(bitsPerPixel),
      dataType_(dataType),
      bitCount_(DataModel::bitsPerPixel(bitsPerPixel)),
      bitsUsed_(bitsUsed),
      defaultTileSize_(pixelSize(bitsPerPixel) ? pixelSize(bitsPerPixel)->defaultTile
                                               : Tile256) {}

DataModel::DataModel(DataModelType modelType, DataType dataType,
                     BitsPerPixel bitsPerPixel)
    : DataModel(modelType, dataType, bitsPerPixel,
                DataModel::bitsPerPixel(bitsPerPixel)) {}

DataModel::DataModel(DataType dataType, BitsPerPixel bitsPerPixel, int bitsUsed)
    : DataModel(TypeData, dataType, bitsPerPixel, bitsUsed) {}

DataModel::DataModel() { throwUnsupported(); }

DataModel& DataModel::operator=(DataModel const&) { throwUnsupported(); }

DataModel::~DataModel() = default;

DataModel::BitsPerPixel DataModel::bitsPerPixel() const { return bitsPerPixel_; }

int DataModel::bitsUsedPerPixel() const { return bitsUsed_; }

DataModel::DataModelType DataModel::dataModelType() const { return modelType_; }

DataModel::PixelType DataModel::pixelType() const {
  return pixelSize(bitsPerPixel_) ? PixelType(bitsPerPixel_) : PixelData8;
}

DataModel::DataType DataModel::dataType() const { return dataType_; }

DataModel::BitFields DataModel::bitFields() const { return FieldsNone; }

DataModel::ChannelOrder DataModel::channelOrder() const { return OrderNone; }

// A derived class has to override this, or its clone is a plain DataModel without colour.
DataModel* DataModel::clone() const {
  return new DataModel(modelType_, dataType_, bitsPerPixel_, bitsUsed_);
}

DataModel::TileSize DataModel::defaultTileSize() const { return defaultTileSize_; }

// Compares positions in the enum, which ascend with the edge. The two automatic requests come
// after Tile1024, so they are never compatible.
bool DataModel::isCompatibleTileSize(TileSize tile) const {
  PixelSize const* const size = pixelSize(bitsPerPixel_);
  return size && tile >= size->smallestTile && tile <= size->largestTile;
}

bool DataModel::isCompatibleDataSize(BitsPerPixel bitsPerPixel) const {
  return bitsPerPixel == bitsPerPixel_;
}

bool DataModel::operator==(DataModel const& other) const {
  return modelType_ == other.dataModelType() && bitsPerPixel_ == other.bitsPerPixel() &&
         bitsUsed_ == other.bitsUsedPerPixel();
}

// Goes through the virtual ==, so a derived class that overrides only == changes both.
bool DataModel::operator!=(DataModel const& other) const { return !(*this == other); }

int DataModel::bytesPerRow(int width, BitsPerPixel bitsPerPixel) {
  PixelSize const* const size = pixelSize(bitsPerPixel);
  if (!size || width <= 0) return 0;
  // Rounds up to whole 64-bit words: 65 pixels of 1 bit are (65 + 63) / 64 * 8 = 16 bytes. The
  // product is 64 bits wide because a large width times 128 bits overflows an int before the check
  // below.
  std::int64_t const bytes = (std::int64_t(width) * size->bits + 63) / 64 * 8;
  if (bytes > std::numeric_limits<int>::max())
    throw new ORVIException(StringBuffer(L"Allocation failed!"));
  return int(bytes);
}

int DataModel::bitsPerPixel(BitsPerPixel bitsPerPixel) {
  PixelSize const* const size = pixelSize(bitsPerPixel);
  return size ? size->bits : 8;
}

void DataModel::tileSize(TileSize tile, int& width, int& height) {
  // The enum counts from 0 in doublings, so Tile256, with value 2, gives 64 << 2 = 256.
  if (tile >= Tile64 && tile <= Tile1024) width = height = 64 << tile;
}

}  // namespace Orvi
