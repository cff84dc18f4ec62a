#pragma once

#include <cstdint>
#include <memory>

#include "core/base/DataBuffer.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/PNG/PngCoder.h"
#include "formats/PNG/PngHeader.h"
#include "formats/PNG/PngRowStore.h"

/// What rows have in common, interlaced or not. They are read once.
class PngRowIteratorBase : public CodecSupport::RowIteratorBase {
 protected:
  /// The decoder has read the header and no more.
  PngRowIteratorBase(std::unique_ptr<PngDecoder> decoder, PngHeader const& header);

  /// Has libpng deliver rows of the frame's model. Answers the number of passes.
  int startDecoding();
  void deliver(std::uint8_t const* decoded, Orvi::DataBuffer& row) const;
  /// Clears the row and throws what the decoder failed with.
  void requireSound(Orvi::DataBuffer& row) const;

  std::unique_ptr<PngDecoder> const decoder_;

 private:
  PngHeader const header_;
};

/// Holds one row. From the first damaged one on, `getRow` throws.
class PngRowIterator : public PngRowIteratorBase {
 public:
  PngRowIterator(std::unique_ptr<PngDecoder> decoder, PngHeader const& header)
      : PngRowIteratorBase(std::move(decoder), header) {}

  void getRow(Orvi::DataBuffer* row) override;
  bool incrementRowPointer() override;
  bool beginReadingRows() override;

 private:
  bool readRow();

  Orvi::DataBuffer row_;
};

/// Decodes the whole picture when its rows are begun, and throws there when it is
/// damaged.
class PngInterlacedRowIterator : public PngRowIteratorBase {
 public:
  PngInterlacedRowIterator(std::unique_ptr<PngDecoder> decoder, PngHeader const& header)
      : PngRowIteratorBase(std::move(decoder), header), picture_(rows_, rowBytes_) {}

  void getRow(Orvi::DataBuffer* row) override;
  bool incrementRowPointer() override;
  bool beginReadingRows() override;

 private:
  PngRowStore picture_;
};
