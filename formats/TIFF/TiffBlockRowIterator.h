#pragma once

#include "formats/TIFF/TiffBlocks.h"
#include "formats/TIFF/TiffRowIterator.h"

/// Rows of strips or tiles that are decoded as a whole.
class TiffBlockRowIterator : public TiffRowIterator {
 public:
  TiffBlockRowIterator(TiffHandle& handle, TiffLayout const& layout, int sample);

  bool beginReadingRows() override;

 protected:
  bool readRow(std::int64_t row, std::uint8_t* pixels) override;

 private:
  void readBlocks(std::int64_t firstRow);

  TiffBlocks blocks_;
  std::int64_t firstColumn_ = 0;  // of the first block that the region needs
  std::int64_t count_ = 0;        // of blocks beside each other
  TiffBuffer buffer_;             // those, once a row was read
  std::int64_t firstRow_ = -1;    // of the blocks in the buffer
  bool isReadable_ = false;
};
