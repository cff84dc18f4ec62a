/*
 * Decodes facsimile strips and tiles with CCITTDecoder. start finds the coded bytes of a block,
 * reads them unless an earlier read has already brought them in, and sets the decoder on them.
 * decode then fills rows from that stream, so it needs a start that answered true.
 */
#include "formats/TIFF/TiffFaxDecoder.h"

#include <tiffio.h>

#include <algorithm>
#include <limits>

#include "core/base/ORVIException.h"

namespace {

constexpr std::uint64_t readBytes = 64 * 1024;

// Just Group 3 has the option for two-dimensional rows, so the tag is asked for that compression
// alone. The run-length kinds count as Modified Huffman.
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
    : handle_(handle), decoder_(CCITTDecoder::construct()), fileSize_(handle.size()) {
  decoder_->setupDecoder(
      methodOf(handle.get(), layout),
      layout.isLowBitFirst ? CCITT::LeastSignificantFirst : CCITT::MostSignificantFirst,
      layout.compression == TiffLayout::WordAlignedRunLengths ? CCITT::WordAlignedRows
                                                              : CCITT::ByteAlignedRows,
      static_cast<int>(width));
}

bool TiffFaxDecoder::start(std::uint32_t block) {
  std::uint64_t const offset = handle_.offsetOf(block);
  if (offset >= fileSize_) return false;
  // Byte counts can reach past the end of the file, so they are cut to what is there, and to what
  // the int size of the stream can express.
  std::uint64_t const there = std::min<std::uint64_t>(
      fileSize_ - offset, std::numeric_limits<std::int32_t>::max());
  std::uint64_t const size =
      std::min(TIFFGetStrileByteCount(handle_.get(), block), there);
  // coded_ holds the file's bytes from codedStart_ on. With 65536 bytes from 0, a strip at 1000
  // with 500 bytes needs no read.
  if (offset < codedStart_ || offset + size > codedStart_ + coded_.size()) {
    // Short strips follow each other: several are read at once.
    coded_.resize(static_cast<std::size_t>(std::max(size, std::min(there, readBytes))));
    // Shrinks to what was really read, so that the check above doesn't count bytes that never
    // came.
    coded_.resize(static_cast<std::size_t>(handle_.readAt(offset, coded_)));
    codedStart_ = offset;
  }
  auto const rest =
      std::span(coded_).subspan(static_cast<std::size_t>(offset - codedStart_));
  // After a short read fewer bytes than `size` can be left; a strip with none can't be decoded.
  auto const strip = rest.first(std::min(static_cast<std::size_t>(size), rest.size()));
  if (strip.empty()) return false;
  stream_ =
      std::make_unique<DecodeBlockStream>(strip.data(), static_cast<int>(strip.size()));
  stream_->open(Orvi::DataStreamInterface::Read);
  return decoder_->decodeByRow(stream_.get());
}

TiffFaxDecoder::Result TiffFaxDecoder::decode(std::span<std::uint8_t> rows) {
  // Damage arrives as an exception thrown by pointer. It becomes a result of its own, so that the
  // caller can tell it from data that merely end early.
  try {
    return decoder_->decodeRow(rows.data(), static_cast<int>(rows.size()))
               ? Result::Complete
               : Result::Ended;
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
    return Result::Damaged;
  }
}
