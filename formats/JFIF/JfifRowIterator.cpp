/*
 * Turns libjpeg's scanlines into rows of grey or of four-byte colour. `beginReadingRows` must come
 * before the first `getRow`, because it starts the decompression. `getRow` then decodes into
 * `decoded_` and copies the line out, or mixes it down when the file is CMYK.
 */
#include "formats/JFIF/JfifRowIterator.h"

#include <algorithm>
#include <cstdint>
#include <span>

#include "formats/common/CodecSupport.h"

namespace {

// A picture of 8000 by 8000 pixels just reaches this limit and is still let through unchecked.
constexpr std::int64_t harmlessPixels = 64'000'000;

int rowBytesOf(jpeg_decompress_struct const& header) {
  return static_cast<int>(header.image_width) *
         (header.out_color_space == JCS_GRAYSCALE ? 1 : 4);
}

/// Files hold inks as what they leave of white: 255 is none.
void mixInks(std::span<std::uint8_t const> inks, std::uint8_t* rgba) {
  for (std::size_t i = 0; i < inks.size(); i += 4) {
    unsigned int const black = inks[i + 3];
    // Adding 127 rounds the quotient to the nearest whole number: ink 200 with black 128 gives
    // 25727 / 255, which is 100. The largest sum, 255 * 255 + 127 = 65152, still fits 16 bits.
    for (std::size_t channel = i; channel < i + 3; ++channel)
      rgba[channel] = static_cast<std::uint8_t>(
          static_cast<std::uint16_t>(inks[channel] * black + 127) / 255);
    rgba[i + 3] = 255;
  }
}

}  // namespace

JfifRowIterator::JfifRowIterator(std::unique_ptr<CodecSupport::JpegDecompressor> jpeg,
                                 std::unique_ptr<CodecSupport::StreamReader> stream)
    : RowIteratorBase(static_cast<int>(jpeg->get()->image_height),
                      static_cast<int>(jpeg->get()->image_width),
                      rowBytesOf(*jpeg->get())),
      jpeg_(std::move(jpeg)),
      stream_(std::move(stream)),
      decoded_(rowBytes_) {
  jpeg_decompress_struct& info = *jpeg_->get();
  // With this setting libjpeg writes four bytes a pixel, the last being 255, which matches the row
  // size from `rowBytesOf`. It must be chosen before decompression starts.
  if (info.out_color_space == JCS_RGB) info.out_color_space = JCS_EXT_RGBA;
  info.dct_method = JDCT_ISLOW;
}

void JfifRowIterator::requireData() {
  jpeg_decompress_struct* const info = jpeg_->get();
  // A file with one scan is decoded piece by piece, whereas several scans make libjpeg keep the
  // coefficients of the whole picture.
  if (std::int64_t{rows_} * columns_ <= harmlessPixels ||
      !jpeg_->run([&] { return jpeg_has_multiple_scans(info); }))
    return;
  // Even a blank block takes a bit.
  std::int64_t blocks = 0;
  for (auto const& component : std::span(info->comp_info, info->num_components))
    blocks += std::int64_t{component.width_in_blocks} * component.height_in_blocks;
  // A grey picture of 8000 by 16000 pixels has 2,000,000 blocks, so the stream must have at least
  // 250,000 bytes.
  if (CodecSupport::isShorterThan(*stream_, (blocks + 7) / 8))
    CodecSupport::failCorrupt();
}

bool JfifRowIterator::beginReadingRows() {
  // Has to precede the start, which is where libjpeg takes in all scans.
  requireData();
  currentRow_ = 0;
  if (!jpeg_->attempt([this] { jpeg_start_decompress(jpeg_->get()); }))
    jpeg_->throwFailure();
  return true;
}

bool JfifRowIterator::readRows() {
  return jpeg_->attempt([this, info = jpeg_->get()] {
    JSAMPROW line = decoded_.dataPtr();
    while (static_cast<int>(info->output_scanline) <= currentRow_)
      jpeg_read_scanlines(info, &line, 1);
  });
}

void JfifRowIterator::getRow(Orvi::DataBuffer* row) {
  if (currentRow_ >= rows_ || !readRows()) {
    std::fill_n(row->dataPtr(), row->numBytes(), 0);
    if (jpeg_->hasFailed()) jpeg_->throwFailure();
    return;
  }
  std::span<std::uint8_t const> const decoded(decoded_.dataPtr(), rowBytes_);
  if (jpeg_->get()->out_color_space == JCS_CMYK)
    mixInks(decoded, row->dataPtr());
  else
    std::ranges::copy(decoded, row->dataPtr());
}

// Unlike `jpeg_finish_decompress`, this may be called before all rows have been read.
void JfifRowIterator::doneReadingRows() { jpeg_abort_decompress(jpeg_->get()); }
