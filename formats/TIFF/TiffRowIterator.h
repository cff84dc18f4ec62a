#pragma once

#include <cstdint>
#include <memory>

#include "core/codec/SubRegionRowIteratorInterface.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffLayout.h"

/// Rows of a frame, or of a part of it. Several iterators of a frame may take turns.
class TiffRowIterator : public Orvi::SubRegionRowIteratorInterface {
 public:
  /// The rows of a directory on which the handle stands, read in the way that suits its
  /// layout. Both must outlive them.
  static std::unique_ptr<TiffRowIterator> create(TiffHandle& handle,
                                                 TiffLayout const& layout, int sample);

  int rowBytes() override;
  /// Clears the row and throws when it can't be read.
  void getRow(Orvi::DataBuffer* row) override;
  bool incrementRowPointer() override;
  int numRows() override;
  int numColumns() override;
  bool beginReadingRows() override;
  void doneReadingRows() override;
  void setRegionToExtents() override;
  void setStart(int row, int column) override;
  void getStart(int& row, int& column) override;
  void setEnd(int row, int column) override;
  void getEnd(int& row, int& column) override;

 protected:
  TiffRowIterator(TiffHandle& handle, TiffLayout const& layout);

  /// Fills a row with the columns of the region, or answers false.
  virtual bool readRow(std::int64_t row, std::uint8_t* pixels) = 0;

  std::int64_t startColumn() const { return startColumn_; }
  std::int64_t endColumn() const { return std::int64_t{endColumn_} + 1; }
  std::int64_t endRow() const { return std::int64_t{endRow_} + 1; }

  TiffHandle& handle_;
  TiffLayout const& layout_;

 private:
  int startRow_ = 0;
  int startColumn_ = 0;
  int endRow_ = 0;  // inclusive, as the column
  int endColumn_ = 0;
  int currentRow_ = 0;
};
