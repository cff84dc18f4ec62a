#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/BMP/BmpHeader.h"
#include "formats/common/io/ByteReader.h"
#include "formats/common/read/CodedRowIterator.h"

/// Run-length encoded rows of 8-bit pixels, the bottom row first. Pixels that no code
/// writes are 0.
class BmpRLERowIterator : public CodecSupport::CodedRowIterator {
 public:
  BmpRLERowIterator(Orvi::SeekableDataStreamInterface& stream, BmpHeader const& header,
                    int rowBytes);

  /// False behind the last row.
  bool incrementRowPointer() override;

 private:
  /// A run, or a block of pixels one by one, that goes on in the next row.
  struct Rest {
    int pixels = 0;
    bool isRun = false;
    std::uint8_t value = 0;  // of a run
    bool isPadded = false;   // a block with a byte after it that says nothing
  };

  bool restart() override;
  void decodeRow(std::span<std::uint8_t> row) override;
  void decodeCodes();
  void dropPadding();
  int writeRun(int column, int count, std::uint8_t value);
  int writeBlock(int column, int count);
  int writeRest(int column);

  Orvi::SeekableDataStreamInterface& stream_;
  bool isNibbles_;
  std::int64_t dataOffset_;

  std::optional<CodecSupport::ByteReader> codes_;
  std::span<std::uint8_t> row_;  // the one being decoded
  Rest rest_;
  int emptyRows_ = 0;     // still to pass after a jump
  int jumpColumn_ = 0;    // where the row after them goes on
  bool wasFull_ = false;  // the row before ended with its last pixel, not with a code
  bool atEndOfBitmap_ = false;
};
