/*
 * Stores either transparent key colours or a table of 256 alphas, as raw bytes in one shared
 * buffer. The model given at construction decides which of the two the buffer may hold, and the
 * public setters and getters pass their model or colour width to four private helpers that check
 * it. With AlphaChannel, every one of these setters and getters answers false, and nothing is
 * stored.
 */
#include "core/property/FormatCodecTransparency.h"

#include <algorithm>
#include <cstring>

#include "core/model/RgbColor.h"

namespace Orvi {

namespace {

// Both alpha tables have this fixed length, which is why their setters and getters take no count.
constexpr int numAlphas = 256;

}  // namespace

FormatCodecTransparency::FormatCodecTransparency(Model model) : model_(model) {
  identifier_ = TransparencyProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecTransparency::clone() const {
  return new FormatCodecTransparency(*this);
}

FormatCodecTransparency::Model FormatCodecTransparency::getTransparencyModel() const {
  return model_;
}

int FormatCodecTransparency::numKeyColors() const { return count_; }

int FormatCodecTransparency::keyColorComponentBits() const { return keyBits_; }

bool FormatCodecTransparency::getKeyColors(unsigned char* colors) const {
  return copyKeyColors(24, colors);
}

bool FormatCodecTransparency::getKeyColors(RgbColor* colors) const {
  // Only colours stored as byte triples can be split into red, green and blue. After a set with
  // count 0 this answers true and writes nothing, while the byte overload answers false.
  if (model_ != KeyColors || keyBits_ != 24) return false;
  for (int i = 0; i < count_; ++i)
    colors[i] = RgbColor(bytes_[3 * i], bytes_[3 * i + 1], bytes_[3 * i + 2], 0);
  return true;
}

bool FormatCodecTransparency::getKeyColors(unsigned short* colors) const {
  return copyKeyColors(16, colors);
}

bool FormatCodecTransparency::getKeyColors(unsigned int* colors) const {
  return copyKeyColors(32, colors);
}

bool FormatCodecTransparency::getKeyColors(unsigned long long* colors) const {
  return copyKeyColors(64, colors);
}

bool FormatCodecTransparency::setKeyColors(int count, unsigned char const* colors) {
  return storeKeyColors(count, 24, colors);
}

bool FormatCodecTransparency::setKeyColors(int count, unsigned short const* colors) {
  return storeKeyColors(count, 16, colors);
}

bool FormatCodecTransparency::setKeyColors(int count, unsigned int const* colors) {
  return storeKeyColors(count, 32, colors);
}

bool FormatCodecTransparency::setKeyColors(int count, unsigned long long const* colors) {
  return storeKeyColors(count, 64, colors);
}

bool FormatCodecTransparency::getPaletteAlphas(unsigned char* alphas) const {
  return copyAlphas(PaletteAlphas, alphas);
}

bool FormatCodecTransparency::setPaletteAlphas(unsigned char* alphas) {
  return storeAlphas(PaletteAlphas, alphas);
}

bool FormatCodecTransparency::getGrayAlphas(unsigned char* alphas) const {
  return copyAlphas(GrayAlphas, alphas);
}

bool FormatCodecTransparency::setGrayAlphas(unsigned char* alphas) {
  return storeAlphas(GrayAlphas, alphas);
}

bool FormatCodecTransparency::storeKeyColors(int count, int bits, void const* colors) {
  // A count of 0 may come with a null pointer; it empties the buffer and still records the width.
  if (model_ != KeyColors || count < 0 || (count > 0 && !colors)) return false;
  auto const* const first = static_cast<std::uint8_t const*>(colors);
  // Replaces all earlier colours. Two colours of 24 bits take 2 * 3 = 6 bytes, three of 16 bits
  // take 3 * 2 = 6. The count is widened first so that the product is not computed in int.
  bytes_.assign(first, first + std::size_t(count) * (bits / 8));
  count_ = count;
  keyBits_ = bits;
  return true;
}

bool FormatCodecTransparency::copyKeyColors(int bits, void* colors) const {
  // Widths are never converted: colours set as 16-bit integers cannot be read as 32-bit ones.
  if (model_ != KeyColors || keyBits_ != bits || count_ < 1) return false;
  // The caller's array must have room for numKeyColors() values of the stored width, so ask for
  // count and width first.
  std::memcpy(colors, bytes_.data(), bytes_.size());
  return true;
}

bool FormatCodecTransparency::storeAlphas(Model model, unsigned char const* alphas) {
  if (model_ != model || !alphas) return false;
  // Reads exactly 256 bytes, so a shorter palette must be padded by the caller.
  bytes_.assign(alphas, alphas + numAlphas);
  count_ = numAlphas;
  return true;
}

bool FormatCodecTransparency::copyAlphas(Model model, unsigned char* alphas) const {
  // The buffer is empty until the first successful set.
  if (model_ != model || bytes_.empty()) return false;
  std::copy(bytes_.begin(), bytes_.end(), alphas);
  return true;
}

}  // namespace Orvi
