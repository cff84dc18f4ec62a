#pragma once

#include <algorithm>

#include "core/codec/SubRegionRowIteratorInterface.h"

namespace CodecSupport {

/// Rows from first to last. A codec adds `getRow`, which delivers the row `currentRow_`.
class RowIteratorBase : public Orvi::RowIteratorInterface {
 public:
  int rowBytes() override { return rowBytes_; }
  int numRows() override { return rows_; }
  int numColumns() override { return columns_; }
  bool beginReadingRows() override {
    currentRow_ = 0;
    return true;
  }
  bool incrementRowPointer() override {
    ++currentRow_;
    return true;
  }
  void doneReadingRows() override {}

 protected:
  RowIteratorBase(int rows, int columns, int rowBytes)
      : rows_(rows), columns_(columns), rowBytes_(rowBytes) {}

  int const rows_;
  int const columns_;
  int const rowBytes_;
  int currentRow_ = 0;
};

/// The same for any region: `getRow` delivers the columns from `startColumn_` to
/// `endColumn_`. `Interface` can also be that of rows that are read at another size.
template <typename Interface = Orvi::SubRegionRowIteratorInterface>
class RegionRowIteratorBase : public Interface {
 public:
  /// Of a whole row.
  int rowBytes() override { return rowBytes_; }
  int numRows() override { return endRow_ - startRow_ + 1; }
  int numColumns() override { return endColumn_ - startColumn_ + 1; }
  /// False when the region ends before it starts.
  bool beginReadingRows() override {
    currentRow_ = startRow_;
    return numRows() > 0 && numColumns() > 0;
  }
  bool incrementRowPointer() override {
    ++currentRow_;
    return true;
  }
  void doneReadingRows() override {}
  void setRegionToExtents() override {
    setStart(0, 0);
    setEnd(rows_ - 1, columns_ - 1);
  }
  void setStart(int row, int column) override {
    startRow_ = std::clamp(row, 0, rows_ - 1);
    startColumn_ = std::clamp(column, 0, columns_ - 1);
  }
  void getStart(int& row, int& column) override {
    row = startRow_;
    column = startColumn_;
  }
  void setEnd(int row, int column) override {
    endRow_ = std::clamp(row, 0, rows_ - 1);
    endColumn_ = std::clamp(column, 0, columns_ - 1);
  }
  void getEnd(int& row, int& column) override {
    row = endRow_;
    column = endColumn_;
  }

 protected:
  /// Of the whole frame, which has at least one pixel.
  RegionRowIteratorBase(int rows, int columns, int rowBytes)
      : rows_(rows),
        columns_(columns),
        rowBytes_(rowBytes),
        endRow_(rows - 1),
        endColumn_(columns - 1) {}

  int const rows_;
  int const columns_;
  int const rowBytes_;
  int startRow_ = 0;
  int startColumn_ = 0;
  int endRow_;
  int endColumn_;
  int currentRow_ = 0;
};

}  // namespace CodecSupport
