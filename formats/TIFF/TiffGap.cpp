/*
 * Writes the value for "no data", or zeros, over the samples of blocks that the file leaves out.
 * The first call asks the file and keeps the value's bytes in sample_; later ones repeat them, so
 * an object serves a single directory.
 */
#include "formats/TIFF/TiffGap.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "formats/TIFF/TiffPrivateTag.h"

namespace {

/// Whole numbers that no such sample has become 0.
template <typename Sample>
std::vector<std::uint8_t> bytesOf(double value) {
  using Limits = std::numeric_limits<Sample>;
  // Tested as a double, since converting a number out of an integer's range is undefined. For
  // unsigned 16-bit samples -9999 becomes 0.
  bool const isSample =
      !Limits::is_integer || (value >= static_cast<double>(Limits::lowest()) &&
                              value <= static_cast<double>(Limits::max()));
  Sample const sample = isSample ? static_cast<Sample>(value) : Sample();
  std::vector<std::uint8_t> bytes(sizeof sample);
  std::memcpy(bytes.data(), &sample, sizeof sample);
  return bytes;
}

}  // namespace

void TiffGap::fill(tiff* handle, std::span<std::uint8_t> samples) {
  std::ranges::fill(samples, std::uint8_t{0});
  fillZeros(handle, samples);
}

void TiffGap::fillZeros(tiff* handle, std::span<std::uint8_t> samples) {
  if (sample_.empty()) {
    double const value = TiffVoidDataProperty::valueIn(handle).value_or(0);
    int const bits = layout_.bitsPerSample;
    bool const isSigned = layout_.sampleFormat == TiffLayout::Signed;
    bool const isFloat = layout_.sampleFormat == TiffLayout::Float;
    // Narrow samples fill a whole byte: with 4 bits the factor is 255 / 15 = 17, so 3 becomes 51,
    // which is 0x33.
    int const largest = bits < 8 ? (1 << bits) - 1 : 255;
    if (bits == 32 && isFloat)
      sample_ = bytesOf<float>(value);
    else if (bits == 32)
      sample_ = isSigned ? bytesOf<std::int32_t>(value) : bytesOf<std::uint32_t>(value);
    else if (bits == 16 && !isFloat)
      sample_ = isSigned ? bytesOf<std::int16_t>(value) : bytesOf<std::uint16_t>(value);
    else if (8 % bits == 0 && value <= largest)
      sample_ = bytesOf<std::uint8_t>(value * (255 / largest));
    else
      sample_ = {0};
  }
  if (std::ranges::count(sample_, 0) == std::ssize(sample_)) return;
  std::size_t done = std::min(sample_.size(), samples.size());
  std::copy_n(sample_.begin(), done, samples.begin());
  // What is done doubles each time, 2, 4, 8 bytes, so the pattern stays in step and source and
  // target don't overlap.
  while (done < samples.size()) {
    std::size_t const more = std::min(done, samples.size() - done);
    std::memcpy(&samples[done], samples.data(), more);
    done += more;
  }
}
