#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"

class NITFFileHeader;
class NITFImageHeader;
class NITFJpegScanner;
struct NITFSegmentInfo;

/// Where the blocks of an image segment lie in the file. It holds only what the file
/// lists, and computes the rest. Several threads can ask at once.
class NITFBlockMap {
 public:
  /// A block that the mask leaves out.
  static constexpr std::int64_t notPresent = -1;
  /// One that damage has taken, or that the image doesn't have.
  static constexpr std::int64_t lost = -2;

  /// Vector-quantized blocks all have this size, and codes of that many bytes.
  static constexpr int vqEdge = 256;
  static constexpr int vqBytes = 6144;

  /// `image` and `stream` outlive the map.
  NITFBlockMap(NITFImageHeader const& image, NITFFileHeader const& file,
               NITFSegmentInfo const& segment, Orvi::SeekableDataStreamInterface& stream);
  ~NITFBlockMap();

  /// In bytes from the start of the file, in bits for packed samples. A compressed block
  /// that holds all bands is that of band 0.
  std::int64_t position(int blockColumn, int blockRow, int band) const;
  bool canLeaveOutBlocks() const { return !records_.empty(); }

  /// 0 when the mask table has no pad value.
  int padBits() const { return padBits_; }
  std::uint64_t padValue() const { return padValue_; }

 private:
  /// `hasOffset`: it begins with the offset of the pixels.
  bool readMaskTable(NITFFileHeader const& file, std::int64_t start, std::int64_t end,
                     bool hasOffset, Orvi::SeekableDataStreamInterface& stream);
  void takePadCode(int bits, std::vector<std::uint8_t> const& code);
  std::int64_t recordedPosition(std::int64_t block, int band) const;

  NITFImageHeader const& image_;
  std::int64_t const blocksPerBand_;
  int const unitsPerByte_;
  std::int64_t base_;  // of the pixels, in bytes; `lost` with the mask table
  /// Of the block mask, four bytes each: one a block, or one for each band and block.
  std::vector<std::uint8_t> records_;
  std::unique_ptr<NITFJpegScanner> scanner_;  // of JPEG blocks without a block mask
  int padBits_ = 0;
  std::uint64_t padValue_ = 0;
};
