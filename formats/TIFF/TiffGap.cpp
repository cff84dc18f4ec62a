#include "formats/TIFF/TiffGap.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <memory>
#include <string>

#include "formats/TIFF/TiffPrivateTag.h"

namespace {

/// 0 for a value that no such sample has.
template <typename Sample>
std::vector<std::uint8_t> bytesOf(double value) {
  using Limits = std::numeric_limits<Sample>;
  bool const isSample = (value >= static_cast<double>(Limits::lowest()) &&
                         value <= static_cast<double>(Limits::max())) ||
                        (Limits::has_quiet_NaN && std::isnan(value));
  Sample const sample = isSample ? static_cast<Sample>(value) : Sample();
  std::vector<std::uint8_t> bytes(sizeof sample);
  std::memcpy(bytes.data(), &sample, sizeof sample);
  return bytes;
}

double noDataValue(tiff* handle) {
  Orvi::StringBuffer name;
  TiffPrivateTagHandler::getPrivateTagName(TiffVoidDataProperty::tag, name);
  std::unique_ptr<TiffPrivateTag> const tag(TiffPrivateTagHandler::getTag(handle, name));
  if (!tag || tag->dataType() != TiffPrivateTag::Ascii) return 0;
  std::string text(tag->numItems(), '\0');
  tag->getValue(text.data(), tag->numItems());
  double value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

}  // namespace

void TiffGap::fill(tiff* handle, std::span<std::uint8_t> samples) {
  if (sample_.empty()) {
    double const value = layout_.isGray() ? noDataValue(handle) : 0;
    bool const isSigned = layout_.sampleFormat == TiffLayout::Signed;
    if (layout_.bitsPerSample == 16)
      sample_ = isSigned ? bytesOf<std::int16_t>(value) : bytesOf<std::uint16_t>(value);
    else if (layout_.bitsPerSample == 32 && layout_.sampleFormat == TiffLayout::Float)
      sample_ = bytesOf<float>(value);
    else if (layout_.bitsPerSample == 32)
      sample_ = isSigned ? bytesOf<std::int32_t>(value) : bytesOf<std::uint32_t>(value);
    else
      sample_ = bytesOf<std::uint8_t>(layout_.bitsPerSample == 8 ? value : 0);
  }
  std::size_t done = std::min(sample_.size(), samples.size());
  std::copy_n(sample_.begin(), done, samples.begin());
  while (done < samples.size()) {
    std::size_t const more = std::min(done, samples.size() - done);
    std::memcpy(&samples[done], samples.data(), more);
    done += more;
  }
}
