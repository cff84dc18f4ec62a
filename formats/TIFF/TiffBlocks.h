#pragma once

#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <span>

#include "formats/TIFF/TiffFaxDecoder.h"
#include "formats/TIFF/TiffGap.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"
#include "formats/TIFF/TiffLzwDecoder.h"
#include "formats/TIFF/TiffPixels.h"
#include "formats/TIFF/TiffYCbCr.h"

/// Memory that costs nothing before it is used: a damaged header can claim any size.
class TiffBuffer {
 public:
  TiffBuffer() = default;
  /// Zeros. Throws when there is no such memory.
  explicit TiffBuffer(std::int64_t bytes);

  std::uint8_t* data() const { return bytes_.get(); }
  std::int64_t size() const { return size_; }

 private:
  struct Free {
    void operator()(std::uint8_t* bytes) const noexcept { std::free(bytes); }
  };
  std::unique_ptr<std::uint8_t, Free> bytes_;
  std::int64_t size_ = 0;
};

/// The strips or tiles of a directory, decoded one by one. A strip is a tile as wide as
/// the image.
class TiffBlocks {
 public:
  /// Of the directory on which the handle stands. Both must outlive them.
  TiffBlocks(TiffHandle& handle, TiffLayout const& layout, int sample);
  /// Makes blocks of a few lines where a part of a tile can be read, so that those beside
  /// each other stay in the processor's cache.
  void shorten();

  std::int64_t width() const { return width_; }
  std::int64_t length() const { return length_; }
  /// Of a decoded block.
  std::int64_t bytes() const {
    return planeBytes_ * static_cast<std::int64_t>(pixels_.planes().size());
  }
  /// What a block is filled with where it has no data: white in facsimiles, else 0.
  std::uint8_t blank() const { return blank_; }

  /// Decodes the block with that first row and column. False when it can't be. New
  /// memory is all zeros and isn't touched where there are no data.
  bool read(std::int64_t row, std::int64_t column, std::uint8_t* block, bool isNewMemory);
  /// Decodes it to pixels. Those below the image are 0.
  bool readPixels(std::int64_t row, std::int64_t column, std::uint8_t* pixels);
  /// Delivers `count` pixels of a decoded block.
  void deliver(std::uint8_t const* block, std::int64_t line, std::int64_t first,
               std::int64_t count, std::uint8_t* row, std::int64_t at) const;

 private:
  std::uint32_t indexOf(std::int64_t row, std::int64_t column, int plane) const;
  /// Whether its data can make a whole block. Some files claim tiles of gigabytes.
  bool isPlausible(std::int64_t row, std::int64_t column) const;
  bool decode(std::int64_t row, std::int64_t column, std::uint8_t* block);
  bool decodePlane(std::int64_t row, std::int64_t column, int plane,
                   std::span<std::uint8_t> samples);

  TiffHandle& handle_;
  TiffLayout const& layout_;
  TiffPixels pixels_;
  TiffGap gap_;
  std::int64_t width_;
  std::int64_t length_;
  std::int64_t lineBytes_;
  std::int64_t planeBytes_;
  std::uint8_t blank_;
  std::unique_ptr<TiffFaxDecoder> fax_;  // only where data are facsimiles
  std::unique_ptr<TiffLzwDecoder> lzw_;  // only where it knows the data
  std::unique_ptr<TiffYCbCr> colors_;    // only where samples have to be converted
};
