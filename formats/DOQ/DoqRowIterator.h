#pragma once

#include <cstdint>

#include "formats/common/read/RawRaster.h"

/// Rows that follow each other from `dataOffset` on. The stream stays the caller's.
class DoqRowIterator : public CodecSupport::RawRowIterator {
 protected:
  DoqRowIterator(FormatStreamIo* stream, int rows, int columns, std::int64_t dataOffset,
                 int pixelBytes);

  /// Where the current row begins in a file of so many bands.
  std::int64_t rowStart(int bands) const;

 private:
  std::int64_t const dataOffset_;
};

class DoqRowIteratorGray : public DoqRowIterator {
 public:
  DoqRowIteratorGray(FormatStreamIo* stream, int rows, int columns,
                     std::int64_t dataOffset);

  void getRow(Orvi::DataBuffer* row) override;
};

/// Delivers red, green, blue and 255.
class DoqRowIteratorRgbPixelInterleaved : public DoqRowIterator {
 public:
  DoqRowIteratorRgbPixelInterleaved(FormatStreamIo* stream, int rows, int columns,
                                    std::int64_t dataOffset);

  void getRow(Orvi::DataBuffer* row) override;
};
