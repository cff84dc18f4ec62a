#pragma once

#include <memory>
#include <vector>

#include "formats/common/CCITTDecoder.h"
#include "formats/common/DecodeBlockStream.h"
#include "formats/TIFF/TiffBlocks.h"
#include "formats/TIFF/TiffRowIterator.h"

/// Rows of strips with facsimile data. What damage leaves out of them is white.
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
  std::unique_ptr<CCITTDecoder> decoder_;
  std::vector<std::uint8_t> coded_;  // the strip as it is in the file
  std::unique_ptr<DecodeBlockStream> stream_;
  std::vector<std::uint8_t> line_;  // decoded last
  std::int64_t nextRow_ = 0;        // that the decoder gives
  TiffBuffer damagedStrip_;         // as libtiff makes it out
  Source source_ = Source::Nothing;
};
