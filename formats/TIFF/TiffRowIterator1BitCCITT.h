#pragma once

#include <vector>

#include "formats/TIFF/TiffBlocks.h"
#include "formats/TIFF/TiffFaxDecoder.h"
#include "formats/TIFF/TiffRowIterator.h"

/// Rows of strips with facsimile data, decoded one by one. What damage leaves out of them
/// is white.
class TiffRowIterator1BitCCITT : public TiffRowIterator {
 public:
  TiffRowIterator1BitCCITT(TiffHandle& handle, TiffLayout const& layout);

  bool beginReadingRows() override;

 protected:
  bool readRow(std::int64_t row, std::uint8_t* pixels) override;

 private:
  /// What the rows of the current strip come from.
  enum class Source { Nothing, Decoder, DamagedStrip };

  bool startStrip(std::int64_t firstRow);
  void decodeRow();

  TiffBlocks blocks_;
  TiffFaxDecoder decoder_;
  std::vector<std::uint8_t> line_;  // decoded last
  std::int64_t nextRow_ = -1;       // that the decoder gives
  TiffBuffer damagedStrip_;         // as far as it could be made out
  Source source_ = Source::Nothing;
};
