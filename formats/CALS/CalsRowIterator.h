#pragma once

#include <cstdint>
#include <vector>

#include "formats/common/fax/Decoder.h"
#include "formats/common/io/StreamReader.h"
#include "formats/common/RowIteratorBase.h"

/// Decodes a row when it moves to it.
class CalsRowIterator : public CodecSupport::RowIteratorBase {
 public:
  CalsRowIterator(CodecSupport::SharedStream const& stream, bool isBehindHeader,
                  int columns, int rows);

  /// Throws what the decoder says about a bad code in the first row.
  bool beginReadingRows() override;
  /// From a bad code or the end of the data on, clears the row and throws.
  void getRow(Orvi::DataBuffer* row) override;
  /// False at a bad code.
  bool incrementRowPointer() override;
  void doneReadingRows() override;

 private:
  bool goToFirstRow();
  void decodeRow();

  CodecSupport::StreamReader stream_;
  bool isBehindHeader_;
  Decoder decoder_;
  std::vector<std::uint8_t> row_;
  bool hasRow_ = false;
};
