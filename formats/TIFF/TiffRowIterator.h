#pragma once

#include <cstdint>

#include "core/codec/RowIteratorInterface.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"

/// The rows of a frame.
class TiffRowIterator : public Orvi::RowIteratorInterface {
 public:
  TiffRowIterator(TiffHandle& handle, TiffLayout const& layout);

  int rowBytes() override;
  void getRow(Orvi::DataBuffer* row) override;
  bool incrementRowPointer() override;
  int numRows() override;
  int numColumns() override;
  bool beginReadingRows() override;
  void doneReadingRows() override;

 private:
  TiffHandle& handle_;
  TiffLayout const& layout_;
  std::uint32_t currentRow_ = 0;
};
