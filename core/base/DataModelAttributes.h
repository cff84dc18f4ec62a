#pragma once

#include <cstdint>

namespace Orvi {

/// What a pixel looks like.
class DataModelAttributes {
 public:
  enum BitsPerPixel : std::int32_t {
    Bits1 = 0,
    Bits8 = 1,
    Bits16 = 2,
    Bits32 = 3,
    Bits64 = 4,
    Bits128 = 5,
  };

  /// The class of the model.
  enum DataModelType : std::int32_t {
    TypeData = 0,  ///< plain data without colour
    TypeRgb = 1,
    TypeRgbPalette = 2,
    TypeRgbGray = 3,
    TypeBitonal = 4,
    TypeRgb5b = 5,
    TypeRgb10 = 6,
    TypeRgb16i = 7,
    TypeRgb16f = 8,
    TypeRgb32f = 9,
    TypeRgbGray16i = 10,
    TypeRgbGray16f = 11,
    TypeRgbGray32f = 12,
    TypeRgbGray32i = 13,
  };

  /// The exact layout; a Bgr type has blue in its lowest place.
  enum PixelType : std::int32_t {
    PixelData1 = 0,
    PixelData8 = 1,
    PixelData16 = 2,
    PixelData32 = 3,
    PixelData64 = 4,
    PixelData128 = 5,
    PixelBitonal = 6,
    PixelGray = 7,
    PixelPalette = 8,
    PixelRgb = 9,
    PixelBgr = 10,
    PixelGray16i = 11,
    PixelGray16f = 12,
    PixelGray32f = 13,
    PixelRgb5b = 14,
    PixelBgr5b = 15,
    PixelRgb10 = 16,
    PixelBgr10 = 17,
    PixelRgb16i = 18,
    PixelBgr16i = 19,
    PixelRgb16f = 20,
    PixelBgr16f = 21,
    PixelRgb32f = 22,
    PixelBgr32f = 23,
    PixelGray32i = 24,
  };

  /// The kind of number in a sample.
  enum DataType : std::int32_t {
    DataUnspecified = 0,
    DataUnsignedGray = 1,  ///< as the 16-bit grey readers report it
    DataSignedGray = 2,    ///< as the 16-bit grey readers report it
    DataUnsigned = 3,
    DataSigned = 4,
    DataHalf = 5,
    DataFloat = 6,
    DataPacked = 7,
  };

  /// Layout of packed 16-bit pixels.
  enum BitFields : std::int32_t {
    FieldsNone = 0,
    Fields555 = 1,  ///< the top bit is alpha
    Fields565 = 2,
  };

  /// Which colour has the lowest place.
  enum ChannelOrder : std::int32_t {
    OrderNone = 0,
    OrderRgb = 1,
    OrderBgr = 2,
  };

  virtual BitsPerPixel bitsPerPixel() const = 0;
  virtual int bitsUsedPerPixel() const = 0;
  virtual DataModelType dataModelType() const = 0;
  virtual PixelType pixelType() const = 0;
  virtual DataType dataType() const = 0;
  virtual BitFields bitFields() const = 0;
  virtual ChannelOrder channelOrder() const = 0;
  virtual ~DataModelAttributes() = default;
};

}  // namespace Orvi
