#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/base/DataBuffer.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFPlainRows.h"

/// A frame of a data set, which outlives it.
struct NITFFrame {
  /// Throws when there is no such frame.
  NITFFrame(NITFDataSet const& dataSet, int index);

  bool isComposite() const { return band == NITFLocal::compositeBand; }
  /// Of a pixel as it is delivered.
  int bitsPerPixel() const;
  /// Sets packed or other pixels to what blocks that are left out show, if any can be.
  void fillWithPad(std::uint8_t* pixels, std::int64_t count) const;

  NITFDataSet const& dataSet;
  int const index;
  NITFImageHeader const& image;
  int const band;
};

/// Makes pixels of four bytes, with an alpha of 255, of such with three.
void widenNITFColours(std::uint8_t const* colours, int count, std::uint8_t* pixels);

/// Rows of any region. Each iterator delivers the row at which it stands, whatever others
/// of the frame do meanwhile.
class NITFRowIteratorUC : public CodecSupport::RegionRowIteratorBase<> {
 public:
  /// Throws "Corrupt image file" for a row that can't be read.
  void getRow(Orvi::DataBuffer* row) override;

 protected:
  explicit NITFRowIteratorUC(NITFFrame const& frame);
  /// The current row, which lies in the image.
  virtual bool read(std::uint8_t* pixels) = 0;

  NITFFrame const frame_;
};

class NITFRowIteratorUC_Uncompressed : public NITFRowIteratorUC {
 public:
  explicit NITFRowIteratorUC_Uncompressed(NITFFrame const& frame)
      : NITFRowIteratorUC(frame) {}

 protected:
  bool read(std::uint8_t* pixels) override;

 private:
  std::optional<NITFPlainRows> stored_;
};

// Their rows are delivered as the data set reads them.
using NITFRowIteratorUC_1Bit_Uncompressed = NITFRowIteratorUC_Uncompressed;
using NITFRowIteratorUC_8Bit_Uncompressed = NITFRowIteratorUC_Uncompressed;
using NITFRowIteratorUC_16Bit_Uncompressed = NITFRowIteratorUC_Uncompressed;
using NITFRowIteratorUC_32Bit_Uncompressed = NITFRowIteratorUC_Uncompressed;
using NITFRowIteratorUC_64Bit_Uncompressed = NITFRowIteratorUC_Uncompressed;
using NITFRowIteratorUC_32_RGB_Uncompressed = NITFRowIteratorUC_Uncompressed;

/// Delivers samples of 16 bits.
class NITFRowIteratorUC_12Bit_Uncompressed : public NITFRowIteratorUC_Uncompressed {
 public:
  using NITFRowIteratorUC_Uncompressed::NITFRowIteratorUC_Uncompressed;

 private:
  bool read(std::uint8_t* pixels) override;

  std::vector<std::uint8_t> packed_;
};

class NITFRowIteratorUC_J2K : public NITFRowIteratorUC {
 public:
  /// The view stays the frame's.
  NITFRowIteratorUC_J2K(NITFFrame const& frame, NITFJ2K& view)
      : NITFRowIteratorUC(frame), view_(view) {}

  void doneReadingRows() override;

 private:
  bool read(std::uint8_t* pixels) override;

  NITFJ2K& view_;
};

using NITFRowIteratorUC_J2K_8_MONO = NITFRowIteratorUC_J2K;
using NITFRowIteratorUC_J2K_32_RGB = NITFRowIteratorUC_J2K;

/// Whole rows of blocks that can only be decoded whole. It keeps one row of blocks.
class NITFRowIterator : public CodecSupport::RowIteratorBase {
 public:
  /// Throws "Corrupt image file" for a row with a block that can't be read.
  void getRow(Orvi::DataBuffer* row) override;

 protected:
  explicit NITFRowIterator(NITFFrame const& frame);
  /// A NITFLocal::ReadResult.
  virtual int readBlock(int blockColumn, int blockRow, std::uint8_t* pixels) const = 0;

  NITFFrame const frame_;

 private:
  bool decode(int blockRow);

  int const pixelBytes_;  // in the cache
  std::size_t const blockBytes_;
  std::vector<std::uint8_t> cache_;
  int blockRow_ = -1;  // in the cache
  bool isDamaged_ = false;
};

class NITFRowIterator_JPEG_8 : public NITFRowIterator {
 public:
  explicit NITFRowIterator_JPEG_8(NITFFrame const& frame) : NITFRowIterator(frame) {}

 private:
  int readBlock(int blockColumn, int blockRow, std::uint8_t* pixels) const override {
    return frame_.dataSet.ReadBlock_JPEG_8(frame_.index, blockColumn, blockRow, pixels);
  }
};

using NITFRowIterator_JPEG_8_MONO = NITFRowIterator_JPEG_8;
using NITFRowIterator_JPEG_8_RGB = NITFRowIterator_JPEG_8;

class NITFRowIterator_VQ_8 : public NITFRowIterator {
 public:
  explicit NITFRowIterator_VQ_8(NITFFrame const& frame) : NITFRowIterator(frame) {}

 private:
  int readBlock(int blockColumn, int blockRow, std::uint8_t* pixels) const override {
    return frame_.dataSet.ReadBlock_VQ_8(frame_.index, blockColumn, blockRow, pixels);
  }
};
