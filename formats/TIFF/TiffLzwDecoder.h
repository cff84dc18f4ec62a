#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "formats/TIFF/LzwDecoder.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"

/// Decodes strips and tiles of LZW data in little more than half of libtiff's time.
class TiffLzwDecoder {
 public:
  /// Of the directory on which the handle stands; null when libtiff has to do it.
  static std::unique_ptr<TiffLzwDecoder> create(TiffHandle& handle,
                                                TiffLayout const& layout,
                                                std::int64_t lineBytes);

  /// Fills whole lines with those of a strip or tile. False when it hasn't so many sound
  /// ones. Call it under the handle's lock.
  bool decode(std::uint32_t block, std::span<std::uint8_t> lines);

 private:
  explicit TiffLzwDecoder(TiffHandle& handle) : handle_(handle) {}

  TiffHandle& handle_;
  LzwDecoder decoder_;
  std::vector<std::uint8_t> coded_;
  std::size_t lineBytes_ = 0;
  /// Adds the pixel before to each of a line; null when samples are stored as they are.
  void (*addUp_)(std::uint8_t* line, std::size_t bytes) = nullptr;
};
