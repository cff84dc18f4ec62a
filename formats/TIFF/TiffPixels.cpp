/*
 * Turns stored TIFF samples into single bits, grey or palette values, or colour of four channels.
 * The constructor works out from the layout which planes are read, where the wanted samples lie,
 * and what inversion, scaling or table applies; deliver() then picks a path by sample width.
 * Single bits are copied as runs, and samples of 8, 16 and 32 bits go to deliverSamples()
 * directly. Other widths are unpacked first, either through a table to bytes or to 16-bit samples
 * that then take the same path.
 */
#include "formats/TIFF/TiffPixels.h"

#include <Imath/half.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <type_traits>

#include "core/blit/OneBit.h"

using Orvi::DataModelAttributes;

namespace {

constexpr int largest8 = 255, largest16 = 65535;

template <typename Sample>
constexpr bool isInteger = std::is_integral_v<Sample>;

template <typename Sample>
Sample opaque() {
  if constexpr (isInteger<Sample>)
    return std::numeric_limits<Sample>::max();
  else
    return Sample(1.0F);
}

/// Divides a colour by the alpha that it was multiplied with.
template <typename Sample>
Sample divided(Sample color, Sample alpha) {
  if (alpha == Sample(0)) return Sample(0);
  if constexpr (isInteger<Sample>) {
    // The product fits for 16 bits, as 65535 * 65535 is below 2^32. In 8 bits, a colour of 64
    // under alpha 128 becomes 64 * 255 / 128 = 127; one above its alpha is held at the largest
    // value.
    constexpr std::uint32_t largest = std::numeric_limits<Sample>::max();
    return static_cast<Sample>(std::min(color * largest / alpha, largest));
  } else {
    return Sample(color / alpha);
  }
}

/// What cyan, magenta, yellow and black leave of the light. `inkOf` answers how much of
/// one a pixel has.
template <typename Sample, typename InkOf>
void mixInks(InkOf inkOf, std::int64_t count, Sample* row) {
  constexpr std::uint32_t white = std::numeric_limits<Sample>::max();
  for (std::int64_t i = 0; i < count; ++i, row += 4) {
    // Black dims the three colours alike. In 8 bits, black 55 leaves 200 of light, and cyan 155
    // then gives red 200 * 100 / 255 = 78.
    std::uint32_t const light = white - inkOf(3, i);
    for (std::size_t color = 0; color < 3; ++color)
      row[color] = static_cast<Sample>(light * (white - inkOf(color, i)) / white);
    row[3] = opaque<Sample>();
  }
}

/// Red, green and blue of neighbouring pixels become four bytes each.
void widen(std::uint8_t const* from, std::int64_t count, std::uint8_t* to) {
  std::int64_t i = 0;
  if constexpr (std::endian::native == std::endian::little) {
    constexpr std::uint32_t opaque = 0xFF000000;
    // Four pixels are 12 bytes, so three words are read and nothing beyond them. The second pixel
    // takes its red from the top byte of the first word, its green and blue from the next; the OR
    // then covers the stray red of the third pixel.
    for (; i + 4 <= count; i += 4, from += 12, to += 16) {
      std::uint32_t three[3];
      std::memcpy(three, from, 12);
      std::uint32_t const four[] = {
          three[0] | opaque, three[0] >> 24 | three[1] << 8 | opaque,
          three[1] >> 16 | three[2] << 16 | opaque, three[2] >> 8 | opaque};
      std::memcpy(to, four, 16);
    }
  }
  for (; i < count; ++i, from += 3, to += 4) {
    std::memcpy(to, from, 3);
    to[3] = largest8;
  }
}

/// `bits` wide numbers, the first in the highest bits.
class BitReader {
 public:
  BitReader(std::uint8_t const* bytes, std::int64_t firstBit)
      : next_(bytes + firstBit / 8), held_(-static_cast<int>(firstBit % 8)) {
    // A start inside a byte leaves held_ negative: for bit 10, byte 1 is loaded and 6 of its bits
    // remain. At a byte's edge nothing is read yet, so an empty run touches no memory.
    if (held_ < 0) {
      pending_ = *next_++;
      held_ += 8;
    }
  }

  int take(int bits) {
    // Bytes are fetched only when bits are missing, so reading stops at the byte that holds the
    // last one. Used bits stay in pending_ above held_, and the mask drops them.
    while (held_ < bits) {
      pending_ = pending_ << 8 | *next_++;
      held_ += 8;
    }
    held_ -= bits;
    return static_cast<int>(pending_ >> held_ & ((1U << bits) - 1));
  }

 private:
  std::uint8_t const* next_;
  std::uint32_t pending_ = 0;
  int held_;
};

}  // namespace

TiffPixels::TiffPixels(TiffLayout const& layout, int sample)
    : bitsPerSample_(layout.bitsPerSample),
      bits_(layout.bits),
      stride_(layout.isSeparate ? 1 : layout.samplesPerPixel),
      isFloat_(layout.sampleFormat == TiffLayout::Float) {
  std::vector<int> wanted{sample};
  if (!layout.isGray() && layout.photometric != TiffLayout::Palette) {
    wanted = {0, 1, 2};
    if (layout.photometric == TiffLayout::Separated) wanted.push_back(3);
    numColors_ = static_cast<int>(wanted.size());
    hasAlpha_ = layout.alphaSample() >= 0;
    isAlphaAssociated_ = layout.isAlphaAssociated();
    if (hasAlpha_) wanted.push_back(layout.alphaSample());
  }
  // Separate planes are chosen by number, and each has its sample at place 0. Otherwise there is
  // one plane, and the same numbers are places in the pixel, such as 0, 1, 2, 3 for colour with
  // alpha in the fourth sample.
  if (layout.isSeparate) {
    planes_ = wanted;
  } else {
    planes_ = {0};
    std::ranges::copy(wanted, places_.begin());
  }

  bool const isWhiteZero = layout.photometric == TiffLayout::WhiteIsZero;
  switch (layout.model) {
    case DataModelAttributes::TypeBitonal:
      // Black is delivered as 1; a palette says itself what its bits are.
      if (layout.photometric == TiffLayout::BlackIsZero) invertedFrom_ = 1;
      break;
    case DataModelAttributes::TypeRgbGray:
      if (isWhiteZero) invertedFrom_ = largest8;
      break;
    case DataModelAttributes::TypeRgbGray16i:
      // Elevations have no such tag.
      if (isWhiteZero && layout.hasPhotometric &&
          layout.sampleFormat == TiffLayout::Unsigned)
        invertedFrom_ = (1 << TiffLayout::grayBits(layout.bitsUsed)) - 1;
      // Narrow samples are stretched: of 4 bits, 15 becomes 65535 and 7 becomes 7 * 65535 / 15 =
      // 30583. Wider ones keep their numbers.
      if (bitsPerSample_ < 8) scaledFrom_ = (1 << bitsPerSample_) - 1;
      break;
    case DataModelAttributes::TypeRgb16i:
      if (bitsPerSample_ < 16) scaledFrom_ = (1 << bitsPerSample_) - 1;
      break;
    default:
      break;
  }

  if (bitsPerSample_ < 8 && bits_ == DataModelAttributes::Bits8) {
    int const largest = (1 << bitsPerSample_) - 1;
    for (int i = 0; i <= largest; ++i) {
      // Grey of 2 bits becomes 0, 85, 170 and 255, whereas palette indexes keep their value.
      // Inversion is part of the table, since the path that uses it doesn't look at invertedFrom_.
      int const value = layout.isGray() ? i * largest8 / largest : i;
      widened_[static_cast<std::size_t>(i)] =
          static_cast<std::uint8_t>(isWhiteZero ? largest8 - value : value);
    }
  }

  // Lines can be handed over unchanged only if no step would alter them: 8-bit red, green, blue
  // and unassociated alpha qualify; three samples without alpha don't, as a fourth has to be
  // added.
  bool const isWholePixel = numColors_ == 1 ? stride_ == 1 : stride_ == 4 && hasAlpha_;
  areStoredSo_ = isWholePixel && invertedFrom_ == 0 && !isAlphaAssociated_ &&
                 numColors_ < 4 &&
                 (bitsPerSample_ == 1 || bitsPerSample_ == 8 || bitsPerSample_ == 16 ||
                  bitsPerSample_ == 32);
}

void TiffPixels::deliver(Lines lines, std::int64_t first, std::int64_t count,
                         std::uint8_t* row, std::int64_t at) const {
  constexpr int pixelBytes[] = {0, 1, 2, 4, 8, 16};
  std::uint8_t* const pixels = row + at * pixelBytes[bits_];
  switch (bitsPerSample_) {
    case 1:
      // Takes `row` and `at` themselves, as a single bit needn't begin at a byte.
      return deliverBits(lines[0], first, count, row, at);
    case 8:
      return deliverSamples<std::uint8_t>(lines, first, count, pixels);
    case 16:
      if (isFloat_) return deliverSamples<half>(lines, first, count, pixels);
      return deliverSamples<std::uint16_t>(lines, first, count, pixels);
    case 32:
      // A lone sample is moved as an integer of equal width, which keeps the bits of a float.
      if (numColors_ == 1)
        return deliverSamples<std::uint32_t>(lines, first, count, pixels);
      return deliverSamples<float>(lines, first, count, pixels);
    default:
      return unpackAndDeliver(lines, first, count, pixels);
  }
}

void TiffPixels::deliverBits(std::uint8_t const* line, std::int64_t first,
                             std::int64_t count, std::uint8_t* row,
                             std::int64_t at) const {
  int const bits = static_cast<int>(count);
  OneBit::copyRun(line + first / 8, static_cast<int>(first % 8), row + at / 8,
                  static_cast<int>(at % 8), bits);
  if (invertedFrom_ == 0) return;
  std::int64_t const end = at + count;
  // The masks spare the neighbours of the run: for bits 2 to 4 of one byte they give 0x3F & 0xF8 =
  // 0x38.
  std::uint8_t const firstMask = static_cast<std::uint8_t>(0xFF >> at % 8);
  std::uint8_t const lastMask = static_cast<std::uint8_t>(0xFF00 >> end % 8);
  std::uint8_t* const begin = row + at / 8;
  std::uint8_t* const last = row + end / 8;
  if (begin == last) {
    *begin ^= firstMask & lastMask;
    return;
  }
  *begin ^= firstMask;
  for (std::uint8_t* byte = begin + 1; byte < last; ++byte) *byte = ~*byte;
  // An end on a byte's edge gives a mask of 0; `last` may then lie past the row and isn't touched.
  if (lastMask != 0) *last ^= lastMask;
}

template <typename Sample>
void TiffPixels::deliverSamples(Lines lines, std::int64_t first, std::int64_t count,
                                std::uint8_t* row) const {
  std::array<Sample const*, maxChannels> channels{};
  for (std::size_t i = 0; i < channels.size(); ++i) {
    // Interleaved samples share the one line, so `lines` must not be empty. Channels beyond the
    // wanted ones get pointers too, but these aren't read.
    std::uint8_t const* const line = lines[std::min(i, lines.size() - 1)];
    channels[i] = reinterpret_cast<Sample const*>(line) + first * stride_ + places_[i];
  }
  auto* const pixels = reinterpret_cast<Sample*>(row);
  if (numColors_ == 1)
    deliverGray(channels[0], count, pixels);
  else
    deliverColors(channels, count, pixels);
}

template <typename Sample>
void TiffPixels::deliverGray(Sample const* samples, std::int64_t count,
                             Sample* row) const {
  if (stride_ == 1)
    std::memcpy(row, samples, static_cast<std::size_t>(count) * sizeof(Sample));
  else
    for (std::int64_t i = 0; i < count; ++i) row[i] = samples[i * stride_];
  if constexpr (isInteger<Sample>) {
    if (invertedFrom_ == 0) return;
    auto const black = static_cast<Sample>(invertedFrom_);
    // Values above the limit count as the limit, lest the difference wrap: with 4095, 100 becomes
    // 3995 and 5000 becomes 0.
    for (std::int64_t i = 0; i < count; ++i)
      row[i] = static_cast<Sample>(black - std::min(row[i], black));
  }
}

template <typename Sample>
void TiffPixels::deliverColors(std::array<Sample const*, maxChannels> const& channels,
                               std::int64_t count, Sample* row) const {
  if (areStoredSo_) {
    std::memcpy(row, channels[0], static_cast<std::size_t>(count) * 4 * sizeof(Sample));
    return;
  }
  // Three interleaved bytes per pixel leave no room for an alpha, so this quicker path can end
  // here.
  if constexpr (sizeof(Sample) == 1)
    if (stride_ == 3) return widen(channels[0], count, row);
  auto const [red, green, blue, fourth, fifth] = channels;
  std::int64_t const stride = stride_;
  if constexpr (isInteger<Sample>) {
    auto const stored = [&](std::size_t ink, std::int64_t pixel) {
      return channels[ink][pixel * stride];
    };
    // Alpha thinned the inks, not the light that they leave.
    auto const undiluted = [&](std::size_t ink, std::int64_t pixel) {
      return divided(stored(ink, pixel), stored(4, pixel));
    };
    if (numColors_ == 4 && isAlphaAssociated_)
      mixInks(undiluted, count, row);
    else if (numColors_ == 4)
      mixInks(stored, count, row);
  }
  if (numColors_ == 3)
    for (std::int64_t i = 0; i < count; ++i) {
      row[4 * i] = red[i * stride];
      row[4 * i + 1] = green[i * stride];
      row[4 * i + 2] = blue[i * stride];
      row[4 * i + 3] = opaque<Sample>();
    }
  // Has to follow the steps above, as they fill the fourth channel with opaque.
  if (hasAlpha_) {
    Sample const* const alpha = numColors_ == 4 ? fifth : fourth;
    for (std::int64_t i = 0; i < count; ++i) row[4 * i + 3] = alpha[i * stride];
  }
  // Reads the alpha just placed in the row. Inks were divided before they were mixed and mustn't
  // be divided twice.
  if (isAlphaAssociated_ && numColors_ == 3)
    for (std::int64_t i = 0; i < count; ++i)
      for (int color = 0; color < 3; ++color)
        row[4 * i + color] = divided(row[4 * i + color], row[4 * i + 3]);
}

/// Samples of other widths.
void TiffPixels::unpackAndDeliver(Lines lines, std::int64_t first, std::int64_t count,
                                  std::uint8_t* row) const {
  if (bits_ == DataModelAttributes::Bits8) {
    BitReader reader(lines[0], first * bitsPerSample_);
    for (std::int64_t i = 0; i < count; ++i)
      row[i] = widened_[static_cast<std::size_t>(reader.take(bitsPerSample_))];
    return;
  }
  std::vector<std::vector<std::uint16_t>> planes(lines.size());
  std::vector<std::uint8_t const*> unpacked;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    // Unwanted samples of the run are unpacked too, so that stride_ and places_ hold for the copy
    // as well.
    planes[i].resize(static_cast<std::size_t>(count * stride_));
    BitReader reader(lines[i], first * stride_ * bitsPerSample_);
    for (std::uint16_t& sample : planes[i]) {
      int const value = reader.take(bitsPerSample_);
      sample = static_cast<std::uint16_t>(
          scaledFrom_ == 0 ? value : value * largest16 / scaledFrom_);
    }
    unpacked.push_back(reinterpret_cast<std::uint8_t const*>(planes[i].data()));
  }
  // The copy begins at the run's first pixel, hence 0 in place of `first`.
  deliverSamples<std::uint16_t>(unpacked, 0, count, row);
}
