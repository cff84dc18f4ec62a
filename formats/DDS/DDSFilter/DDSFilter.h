#pragma once

#include <cstdint>
#include <optional>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/DDS/DDSFilter/DDSHeader.h"
#include "formats/DDS/DDSFilter/DDSPixelFormat.h"
#include "formats/DDS/DDSFilter/MaskDecoder.h"

namespace DDS {

/// An open texture: where its surfaces lie, and their pixels. A surface is a mip level of
/// a flat texture, a cube's face or a volume's slice. Levels are below MipLevels().
class DDSFilter {
 public:
  /// Pixels of a surface; all of them lie inside it.
  struct Region {
    int row, column, rows, columns;
  };

  static bool IsDDS(Orvi::FileSpecifier const& file);
  /// False for what is no texture or a bump map; true also for unknown pixels.
  bool Initialize(Orvi::FileSpecifier const& file);
  bool ReadHeader();
  bool GetDDSPixelFormat(DDSPixelFormat& pixels) const;

  ImgFormat RawImageFormat() const { return pixels_.format; }
  /// Of what ImageData delivers.
  ImgFormat ImageFormat() const;
  MapType ImageType() const { return type_; }
  bool IsCompressed() const { return isBlockFormat(pixels_.format); }
  bool HasDX10Header() const { return m_header.hasDX10(); }
  int MipLevels() const;
  int NumSurfaces(int level) const;
  bool ValidFace(Face face) const;
  /// Of level 0. What exceeds an int is 0.
  void ImageDimension(int& width, int& height, int& depth) const;
  int Width(int level) const;
  int Height(int level) const;
  /// Whether there are pixels, and not absurdly many for a file of its length.
  bool HasPossibleSize() const;

  /// Stored bytes of one surface.
  std::int64_t RawImageSize(int level) const { return _CalcMainImageSize(level); }
  std::int64_t OffsetInSurface(int level) const;
  std::int64_t _CalcSurfaceSize() const { return OffsetInSurface(MipLevels()); }
  /// Of the pixels that are delivered, whose rows are never padded.
  std::int64_t BytesPerRow(int level) const;
  int BytesPerPixel() const;
  int RawBytesPerPixel() const { return static_cast<int>(pixels_.bitCount / 8); }

  /// Whether the file is long enough for all surfaces of the level.
  bool HoldsLevel(int level) const;
  /// All surfaces of the level as stored, for the caller to delete[]; null when they
  /// can't be read. Faces that the file lacks are zeros, here and below.
  unsigned char* RawImageData(int level) const;
  /// The same as pixels of ImageFormat().
  unsigned char* ImageData(int level) const;
  /// A part of that, in rows of `region.columns` pixels.
  bool ReadPixels(int level, int surface, Region const& region,
                  std::uint8_t* pixels) const;

 private:
  bool isStored(int surface) const;
  std::int64_t storedRowBytes(int level) const;
  /// Behind the last stored surface of the level.
  std::int64_t levelEnd(int level) const;
  std::int64_t _CalcMainImageSize(int level) const;
  std::int64_t _CalcMainImageSPos(int surface, int level) const;
  bool _DecompressImage(std::int64_t position, int level, Region const& region,
                        std::uint8_t* pixels) const;
  bool readRows(std::int64_t position, int level, Region const& region,
                std::uint8_t* pixels) const;

  DDSHeader m_header{};
  FormatStreamIo stream_;
  Orvi::FileSpecifier file_;
  std::int64_t fileSize_ = 0;
  DDSPixelFormat pixels_;
  MapType type_ = Texture2D;
  std::uint32_t pitch_ = 0;  // of level 0; 0 when rows are packed
  std::optional<MaskDecoder> masks_;
};

}  // namespace DDS
