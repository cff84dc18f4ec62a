#include "formats/TIFF/TiffFaxDecoder.h"

#include <tiffio.h>

#include <algorithm>
#include <limits>

#include "core/base/ORVIException.h"

namespace {

CCITT::EncodeMethod methodOf(tiff* handle, TiffLayout const& layout) {
  if (layout.compression == TiffLayout::CcittGroup4) return CCITT::Group4;
  if (layout.compression != TiffLayout::CcittGroup3) return CCITT::ModifiedHuffman;
  std::uint32_t options = 0;
  TIFFGetFieldDefaulted(handle, TIFFTAG_GROUP3OPTIONS, &options);
  return options & GROUP3OPT_2DENCODING ? CCITT::Group3TwoDimensional
                                        : CCITT::Group3OneDimensional;
}

}  // namespace

TiffFaxDecoder::TiffFaxDecoder(TiffHandle& handle, TiffLayout const& layout,
                               std::int64_t width)
    : handle_(handle), decoder_(CCITTDecoder::construct()) {
  decoder_->setupDecoder(
      methodOf(handle.get(), layout),
      layout.isLowBitFirst ? CCITT::LeastSignificantFirst : CCITT::MostSignificantFirst,
      layout.compression == TiffLayout::WordAlignedRunLengths ? CCITT::WordAlignedRows
                                                              : CCITT::ByteAlignedRows,
      static_cast<int>(width));
}

bool TiffFaxDecoder::start(std::uint32_t block) {
  std::uint64_t const offset = TIFFGetStrileOffset(handle_.get(), block);
  std::uint64_t const fileSize = handle_.size();
  std::uint64_t const size = std::min<std::uint64_t>(
      {TIFFGetStrileByteCount(handle_.get(), block),
       fileSize - std::min(fileSize, offset), std::numeric_limits<std::int32_t>::max()});
  coded_.resize(static_cast<std::size_t>(size));
  coded_.resize(static_cast<std::size_t>(handle_.readAt(offset, coded_)));
  if (coded_.empty()) return false;
  stream_ =
      std::make_unique<DecodeBlockStream>(coded_.data(), static_cast<int>(coded_.size()));
  stream_->open(Orvi::DataStreamInterface::Read);
  return decoder_->decodeByRow(stream_.get());
}

TiffFaxDecoder::Result TiffFaxDecoder::decode(std::span<std::uint8_t> rows) {
  try {
    return decoder_->decodeRow(rows.data(), static_cast<int>(rows.size()))
               ? Result::Complete
               : Result::Ended;
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
    return Result::Damaged;
  }
}
