#pragma once

#include "formats/TIFF/TiffBlocks.h"
#include "formats/TIFF/TiffRowIterator.h"

/// Rows of compressed strips that are too large to be decoded as a whole.
class TiffScanlineRowIterator : public TiffRowIterator {
 public:
  TiffScanlineRowIterator(TiffHandle& handle, TiffLayout const& layout, int sample);

 protected:
  bool readRow(std::int64_t row, std::uint8_t* pixels) override;

 private:
  bool readLine(std::int64_t row);
  /// The same when the decoder may stand elsewhere.
  bool findLine(std::int64_t row, std::uint32_t strip);

  TiffPixels pixels_;
  TiffGap gap_;
  TiffBuffer line_;
  bool holdsGap_ = false;          // the line is one that the file leaves out
  std::int64_t nextReadable_ = 0;  // rows before it are behind damage
};
