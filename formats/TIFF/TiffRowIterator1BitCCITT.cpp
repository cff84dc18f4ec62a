#include "formats/TIFF/TiffRowIterator1BitCCITT.h"

#include <tiffio.h>

#include <algorithm>
#include <limits>

#include "core/base/ORVIException.h"

namespace {

CCITT::EncodeMethod methodOf(tiff* handle, TiffLayout const& layout) {
  if (layout.compression == TiffLayout::CcittGroup4) return CCITT::Group4;
  if (layout.compression == TiffLayout::CcittRunLengths) return CCITT::ModifiedHuffman;
  std::uint32_t options = 0;
  TIFFGetFieldDefaulted(handle, TIFFTAG_GROUP3OPTIONS, &options);
  return options & GROUP3OPT_2DENCODING ? CCITT::Group3TwoDimensional
                                        : CCITT::Group3OneDimensional;
}

}  // namespace

TiffRowIterator1BitCCITT::TiffRowIterator1BitCCITT(TiffHandle& handle,
                                                   TiffLayout const& layout)
    : TiffRowIterator(handle, layout),
      blocks_(handle, layout, 0),
      decoder_(CCITTDecoder::construct()),
      line_(static_cast<std::size_t>((layout.columns + 7) / 8)) {
  decoder_->setupDecoder(
      methodOf(handle.get(), layout),
      layout.isLowBitFirst ? CCITT::LeastSignificantFirst : CCITT::MostSignificantFirst,
      CCITT::ByteAlignedRows, static_cast<int>(layout.columns));
}

bool TiffRowIterator1BitCCITT::beginReadingRows() {
  nextRow_ = -1;
  return TiffRowIterator::beginReadingRows();
}

/// False when there are no data at all.
bool TiffRowIterator1BitCCITT::startStrip(std::int64_t firstRow) {
  std::scoped_lock const lock(handle_.lock());
  tiff* const handle = handle_.get();
  std::uint32_t const strip =
      TIFFComputeStrip(handle, static_cast<std::uint32_t>(firstRow), 0);
  std::uint64_t const offset = TIFFGetStrileOffset(handle, strip);
  std::uint64_t const size = handle_.size();
  std::uint64_t const count = std::min<std::uint64_t>(
      {TIFFGetStrileByteCount(handle, strip), size - std::min(size, offset),
       std::numeric_limits<std::int32_t>::max()});
  coded_.resize(static_cast<std::size_t>(count));
  coded_.resize(static_cast<std::size_t>(handle_.readAt(offset, coded_)));
  nextRow_ = firstRow;
  source_ = Source::Nothing;
  if (coded_.empty()) return offset == 0;  // some files leave white strips out
  stream_ =
      std::make_unique<DecodeBlockStream>(coded_.data(), static_cast<int>(coded_.size()));
  stream_->open(Orvi::DataStreamInterface::Read);
  decoder_->decodeByRow(stream_.get());
  source_ = Source::Decoder;
  return true;
}

void TiffRowIterator1BitCCITT::decodeRow() {
  std::int64_t const row = nextRow_++;
  std::ranges::fill(line_, blocks_.blank());
  if (source_ != Source::Decoder) return;
  try {
    if (!decoder_->decodeRow(line_.data(), static_cast<int>(line_.size())))
      source_ = Source::Nothing;
    return;
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
  }
  source_ = Source::Nothing;
  if (layout_.compression == TiffLayout::CcittGroup4) return;
  // Here later rows can be made out again, and libtiff does.
  damagedStrip_ = TiffBuffer(blocks_.bytes());
  if (blocks_.read(row - row % layout_.rowsPerStrip, 0, damagedStrip_.data()))
    source_ = Source::DamagedStrip;
}

bool TiffRowIterator1BitCCITT::readRow(std::int64_t row, std::uint8_t* pixels) {
  std::int64_t const line = row % layout_.rowsPerStrip;
  if (line == 0 || row != nextRow_) {
    if (!startStrip(row - line)) return false;
    while (nextRow_ < row) decodeRow();
  }
  decodeRow();
  std::int64_t const count = endColumn() - startColumn();
  if (source_ == Source::DamagedStrip)
    blocks_.deliver(damagedStrip_.data(), line, startColumn(), count, pixels, 0);
  else
    blocks_.deliver(line_.data(), 0, startColumn(), count, pixels, 0);
  return true;
}
