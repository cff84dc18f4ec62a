#pragma once

#include <cstdint>
#include <vector>

#include "core/codec/DataStreamInterface.h"
#include "formats/common/fax/Decoder.h"
#include "formats/common/RowIteratorBase.h"

/// Decodes a row when it moves to it. A stream that can't seek stands behind the header.
class CalsRowIterator : public CodecSupport::RowIteratorBase {
 public:
  CalsRowIterator(Orvi::DataStreamInterface& stream, int columns, int rows);

  /// Throws what the decoder says about a bad code in the first row.
  bool beginReadingRows() override;
  /// From a bad code or the end of the data on, clears the row and throws.
  void getRow(Orvi::DataBuffer* row) override;
  /// False at a bad code.
  bool incrementRowPointer() override;
  void doneReadingRows() override;

 private:
  void decodeRow();

  Orvi::DataStreamInterface& stream_;
  Decoder decoder_;
  std::vector<std::uint8_t> row_;
  bool hasRow_ = false;
};
