/*
 * Reads the LZW data of a strip or tile straight from the file, expands it and undoes horizontal
 * differencing. create() settles once whether the directory suits this decoder and which routine
 * adds the differences up; decode() then applies that choice to each block. The buffer of coded
 * bytes is reused between calls.
 */
#include "formats/TIFF/TiffLzwDecoder.h"

#include <tiffio.h>

#include <algorithm>

namespace {

// Sums run per sample and wrap at its width, as the stored differences do: in 8 bits, 250 followed
// by a difference of 10 gives 4.
template <typename Sample, int samples>
void addUp(std::uint8_t* line, std::size_t bytes) {
  auto* pixel = reinterpret_cast<Sample*>(line);
  Sample sums[samples] = {};
  for (std::size_t i = 0; i < bytes / sizeof(Sample) / samples; ++i, pixel += samples)
    for (int j = 0; j < samples; ++j)
      pixel[j] = sums[j] = static_cast<Sample>(sums[j] + pixel[j]);
}

struct Predictor {
  int bitsPerSample, samples;
  void (*addUp)(std::uint8_t* line, std::size_t bytes);
};

constexpr Predictor predictors[] = {
    {8, 1, addUp<std::uint8_t, 1>},   {8, 3, addUp<std::uint8_t, 3>},
    {8, 4, addUp<std::uint8_t, 4>},   {16, 1, addUp<std::uint16_t, 1>},
    {16, 3, addUp<std::uint16_t, 3>}, {16, 4, addUp<std::uint16_t, 4>},
};

}  // namespace

std::unique_ptr<TiffLzwDecoder> TiffLzwDecoder::create(TiffHandle& handle,
                                                       TiffLayout const& layout,
                                                       std::int64_t lineBytes) {
  // The coded bytes bypass libtiff, which would otherwise bring samples above 8 bits into the
  // machine's byte order.
  if (layout.compression != TiffLayout::Lzw || layout.isLowBitFirst ||
      (TIFFIsByteSwapped(handle.get()) && layout.bitsPerSample > 8))
    return nullptr;
  std::unique_ptr<TiffLzwDecoder> decoder(new TiffLzwDecoder(handle));
  decoder->lineBytes_ = static_cast<std::size_t>(lineBytes);
  std::uint16_t predictor = PREDICTOR_NONE;
  TIFFGetFieldDefaulted(handle.get(), TIFFTAG_PREDICTOR, &predictor);
  if (predictor == PREDICTOR_NONE) return decoder;

  int const samples = layout.isSeparate ? 1 : layout.samplesPerPixel;
  auto const* const found = std::find_if(
      std::begin(predictors), std::end(predictors), [&](Predictor const& known) {
        return known.bitsPerSample == layout.bitsPerSample && known.samples == samples;
      });
  if (predictor != PREDICTOR_HORIZONTAL || found == std::end(predictors)) return nullptr;
  decoder->addUp_ = found->addUp;
  return decoder;
}

bool TiffLzwDecoder::decode(std::uint32_t block, std::span<std::uint8_t> lines) {
  tiff* const file = handle_.get();
  std::uint64_t const offset = handle_.offsetOf(block);
  std::uint64_t const fileSize = handle_.size();
  // Without this check the subtraction below would wrap for an offset past the end.
  if (offset >= fileSize) return false;
  coded_.resize(static_cast<std::size_t>(
      std::min(TIFFGetStrileByteCount(file, block), fileSize - offset)));
  // Fewer bytes may arrive than were asked for; the rest must not be decoded.
  coded_.resize(static_cast<std::size_t>(handle_.readAt(offset, coded_)));
  // Some old programs wrote the bits the other way round.
  if (coded_.size() >= 2 && coded_[0] == 0 && (coded_[1] & 1) != 0) return false;
  if (decoder_.decode(coded_, lines) < lines.size()) return false;
  // Sums start anew in each line, so `lines` has to be a multiple of lineBytes_ long.
  if (addUp_)
    for (std::size_t i = 0; i < lines.size(); i += lineBytes_)
      addUp_(&lines[i], lineBytes_);
  return true;
}
