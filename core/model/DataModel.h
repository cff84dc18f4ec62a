#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// The pixel format of rows, frames and images. Colour models derive from it and add
/// ColorModelInterface; by itself it describes data without colour.
class DataModel : public DataModelAttributes {
 public:
  /// The edge of a square tile in pixels.
  enum TileSize : std::int32_t {
    Tile64,
    Tile128,
    Tile256,
    Tile512,
    Tile1024,
    // Requests for a choice by width, height and model. Only image construction takes
    // them; both ask for the same.
    TileAutomatic,
    TileAutomaticAlternate
  };

  DataModel(DataModelType modelType, DataType dataType, BitsPerPixel bitsPerPixel,
            int bitsUsed);
  /// All bits are used.
  DataModel(DataModelType modelType, DataType dataType, BitsPerPixel bitsPerPixel);
  /// Data without colour.
  DataModel(DataType dataType, BitsPerPixel bitsPerPixel, int bitsUsed);
  /// Throws "Unsupported Constructor", as does the assignment: models are copied by
  /// clone().
  DataModel();
  DataModel& operator=(DataModel const&);

  BitsPerPixel bitsPerPixel() const override;
  int bitsUsedPerPixel() const override;
  DataModelType dataModelType() const override;
  PixelType pixelType() const override;
  DataType dataType() const override;
  BitFields bitFields() const override;
  ChannelOrder channelOrder() const override;
  ~DataModel() override;
  /// A new model of the same class and settings, owned by the caller.
  virtual DataModel* clone() const;
  virtual TileSize defaultTileSize() const;
  virtual bool isCompatibleTileSize(TileSize) const;
  virtual bool isCompatibleDataSize(BitsPerPixel) const;
  /// Whether rows of one are rows of the other as they are. The data type doesn't count.
  virtual bool operator==(DataModel const&) const;
  virtual bool operator!=(DataModel const&) const;

  /// Bytes from one row of a pipeline to the next, a multiple of 8.
  /// Throws "Allocation failed!" when they exceed an int: a damaged header can claim any
  /// width.
  static int bytesPerRow(int width, BitsPerPixel);
  static int bitsPerPixel(BitsPerPixel);
  /// Whether integer samples of this type are signed. Two values say so: ask this.
  static constexpr bool isSigned(DataType type) {
    return type == DataSignedGray || type == DataSigned;
  }
  /// The edges of a tile; left alone for the requests for an automatic choice.
  static void tileSize(TileSize, int& width, int& height);

 protected:
  DataModel(DataModel const&) = default;

 private:
  DataModelType modelType_;
  BitsPerPixel bitsPerPixel_;
  DataType dataType_;
  std::int32_t bitCount_;
  std::int32_t bitsUsed_;
  TileSize defaultTileSize_;
};

}  // namespace Orvi
