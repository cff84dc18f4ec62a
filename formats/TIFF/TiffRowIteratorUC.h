#pragma once

#include "formats/TIFF/TiffBlocks.h"
#include "formats/TIFF/TiffRowIterator.h"

/// Rows of uncompressed strips. Only the wanted part of each is read.
class TiffRowIteratorUC : public TiffRowIterator {
 public:
  TiffRowIteratorUC(TiffHandle& handle, TiffLayout const& layout, int sample);

  bool beginReadingRows() override;

 protected:
  bool readRow(std::int64_t row, std::uint8_t* pixels) override;

 private:
  std::uint64_t offsetOf(std::int64_t row, int plane) const;
  std::int64_t rowsAtOnce(std::int64_t firstRow) const;
  void readBlock(std::int64_t firstRow);

  TiffPixels pixels_;
  TiffGap gap_;
  std::int64_t lineBytes_;      // of a stored row
  std::int64_t firstByte_ = 0;  // of it that is read
  std::int64_t skipped_ = 0;    // pixels from there to the region
  std::int64_t bytesPerRead_ = 0;
  TiffBuffer block_;  // rows of the first plane, then those of the next
  std::int64_t planeBytes_ = 0;
  std::int64_t blockStart_ = 0;
  std::int64_t blockEnd_ = 0;
  std::int64_t readableEnd_ = 0;  // the file ends in the row after
  bool holdsGap_ = false;         // the block is a row that the file leaves out
};
