#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "formats/common/read/CodedRowIterator.h"
#include "formats/GIF/GifDecoder.h"

/// Rows from the top down. An interlaced image is decoded whole when they begin.
class GifRowIterator : public CodecSupport::CodedRowIterator {
 public:
  GifRowIterator(Orvi::SeekableDataStreamInterface& stream, GifHeader header);

  void doneReadingRows() override;

 private:
  bool restart() override;
  void decodeRow(std::span<std::uint8_t> row) override;
  void decodePasses(GifDecoder& decoder);

  Orvi::SeekableDataStreamInterface& stream_;
  GifHeader const header_;
  std::unique_ptr<GifDecoder> decoder_;
  // Of an interlaced image. Rows that the data doesn't reach stay empty: a short file
  // can claim a large size.
  std::vector<std::vector<std::uint8_t>> image_;
  int nextRow_ = 0;
};
