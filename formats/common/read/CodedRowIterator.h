#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/common/RowIteratorBase.h"

namespace CodecSupport {

/// Rows that can only be decoded one after the other. A row is decoded when it is asked
/// for, so that all rows before a damaged one are delivered; a caller may still take a
/// row twice or pass it by.
class CodedRowIterator : public RowIteratorBase {
 public:
  /// Clears the row when it throws.
  void getRow(Orvi::DataBuffer* row) override;
  bool beginReadingRows() override;

 protected:
  CodedRowIterator(int rows, int columns, int rowBytes);

  /// Goes to the first row. False when the file can't be read.
  virtual bool restart() = 0;
  /// The next row. Once it has thrown it must do so until `restart`.
  virtual void decodeRow(std::span<std::uint8_t> row) = 0;

 private:
  std::vector<std::uint8_t> row_;  // the one decoded last
  int decodedRows_ = 0;
};

}  // namespace CodecSupport
