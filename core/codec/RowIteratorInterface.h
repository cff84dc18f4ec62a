#pragma once

namespace Orvi {

class DataBuffer;

/// Rows of a frame: what a codec gives when reading, and pulls from when writing.
///
/// A reader calls numColumns, numRows, beginReadingRows and numRows again; then getRow
/// for each row, with incrementRowPointer between two rows only; at last doneReadingRows.
class RowIteratorInterface {
 public:
  RowIteratorInterface() = default;
  virtual ~RowIteratorInterface() = default;

  /// Bytes of one row, not padded.
  virtual int rowBytes() = 0;
  /// Copies the current row. Rows that can't be read throw.
  virtual void getRow(DataBuffer* row) = 0;
  /// False asks the caller to stop: the client cancelled the write.
  virtual bool incrementRowPointer() = 0;
  virtual int numRows() = 0;
  virtual int numColumns() = 0;
  /// Prepares the first row. False: there are no rows to be had.
  virtual bool beginReadingRows() = 0;
  virtual void doneReadingRows() = 0;
};

}  // namespace Orvi
