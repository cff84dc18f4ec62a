#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "formats/common/io/ByteReader.h"
#include "formats/common/read/CodedRowIterator.h"

namespace Rlc {

/// The next number of the rows, high byte first.
inline int takeWord(CodecSupport::ByteReader& reader) {
  int const high = reader.take();
  return high << 8 | reader.take();
}

}  // namespace Rlc

/// Each row is a count and that many runs of black, measured from the right edge.
class RlcRowIteratorUC_1_1 : public CodecSupport::CodedRowIterator {
 public:
  RlcRowIteratorUC_1_1(Orvi::SeekableDataStreamInterface& stream, int rows, int columns);

  /// What `row` has beyond the pixels is cleared.
  void getRow(Orvi::DataBuffer* row) override;

 private:
  bool restart() override;
  void decodeRow(std::span<std::uint8_t> row) override;
  /// Sets the bits from `first` up to, but without, `last`.
  static void scanRun2Bits(int first, int last, std::span<std::uint8_t> row);

  Orvi::SeekableDataStreamInterface& stream_;
  std::optional<CodecSupport::ByteReader> reader_;
  bool isDamaged_ = false;
};
