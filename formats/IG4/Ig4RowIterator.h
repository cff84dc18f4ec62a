#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/fax/DecodeBlockStream.h"
#include "formats/common/fax/Decoder.h"
#include "formats/common/RowIteratorBase.h"

struct Ig4Strips {
  int rowsPerStrip;
  /// Where each strip begins, and where the last one ends.
  std::vector<std::int32_t> borders;
};

/// Holds the codes of one strip, and one row: a few bytes of codes can stand for hundreds
/// of megabytes. Rows that their strip lacks are white.
class Ig4RowIteratorUC_1_1 : public CodecSupport::RowIteratorBase {
 public:
  /// The strips lie in the stream and are enough for `rows`, which is at least 1.
  Ig4RowIteratorUC_1_1(Orvi::SeekableDataStreamInterface& stream, int rows, int columns,
                       Ig4Strips strips);

  /// At a bad code it clears the row and throws what the decoder says; from there to the
  /// end of the strip, "Corrupt image file".
  void getRow(Orvi::DataBuffer* row) override;

 private:
  void loadStrip(int strip);

  Orvi::SeekableDataStreamInterface& stream_;
  Ig4Strips const strips_;
  std::vector<std::uint8_t> codes_;
  std::optional<DecodeBlockStream> codeStream_;
  Decoder decoder_;
  std::vector<std::uint8_t> row_;
  int strip_ = -1;
  int decodedRow_ = -1;     // the one in `row_`
  bool isDamaged_ = false;  // the next one had a bad code, and has spoilt `row_`
};
