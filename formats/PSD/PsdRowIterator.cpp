/*
 * Delivers rows of a PSD's merged image or of one of its layers. `beginReadingRows` decodes
 * everything into four planes, one per sample, with big-endian samples. `getRow` then interleaves
 * the current row into pixels in the machine's byte order. For a merged image with alpha, the
 * white it was saved on is taken out of the planes before a row is delivered.
 */
#include "formats/PSD/PsdRowIterator.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <limits>
#include <utility>

#include "formats/common/CodecSupport.h"
#include "formats/common/read/LargeArray.h"
#include "formats/PSD/libPSD/libPSD.h"
#include "formats/PSD/libPSD/SectionReader.h"

using namespace tenv::libPSD;

namespace {

constexpr int numPlanes = 4;

std::uint64_t planeBytesOf(PsdRowIterator::Source const& source) {
  // The 64-bit factor comes first so that the product can't overflow an `int`, which `validate`
  // relies on.
  return std::uint64_t{1} * source.rows * source.columns * (source.depth / 8);
}

// With four 8-bit samples, pixel 2 of plane 1 is read at `planeBytes + 2` and written to byte 9.
// With 16 bits it goes from `planeBytes + 4` to byte 18. `memcpy` spares the row any need for
// alignment.
template <typename Sample, int samplesPerPixel>
void interleave(std::uint8_t const* first, std::size_t planeBytes, std::size_t count,
                std::uint8_t* __restrict pixels) {
  for (std::size_t i = 0; i < count; ++i)
    for (int plane = 0; plane < samplesPerPixel; ++plane) {
      auto const sample =
          CodecSupport::loadBig<Sample>(first + plane * planeBytes + i * sizeof(Sample));
      std::memcpy(pixels + (i * samplesPerPixel + plane) * sizeof sample, &sample,
                  sizeof sample);
    }
}

/// A merged image is saved on white paper, which shines through its soft pixels.
template <typename Sample>
void takeOutWhite(std::uint8_t* planes, std::size_t planeBytes) {
  constexpr std::uint32_t white = std::numeric_limits<Sample>::max();
  auto const forEachSoftPixel = [&](auto call) {
    for (std::size_t i = 0; i < planeBytes; i += sizeof(Sample)) {
      std::uint8_t* const pixel = planes + i;
      std::uint32_t const alpha =
          CodecSupport::loadBig<Sample>(pixel + (numPlanes - 1) * planeBytes);
      // Opaque pixels show no paper, and an alpha of 0 would be a divisor of zero below.
      if (alpha > 0 && alpha < white) call(pixel, alpha);
    }
  };

  // Some writers keep the colours: then many pixels are darker than the paper lets them.
  constexpr std::uint32_t rounding = white / 85;
  std::size_t numSoft = 0, numDark = 0;
  forEachSoftPixel([&](std::uint8_t const* pixel, std::uint32_t alpha) {
    std::uint32_t const darkest =
        std::min({CodecSupport::loadBig<Sample>(pixel),
                  CodecSupport::loadBig<Sample>(pixel + planeBytes),
                  CodecSupport::loadBig<Sample>(pixel + 2 * planeBytes)});
    ++numSoft;
    // On white paper no sample can be below white minus alpha. At 8 bits with alpha 100 that is
    // 155; with the rounding of 3, a darkest sample of 152 still passes and 151 counts as dark.
    if (darkest + alpha + rounding < white) ++numDark;
  });
  // The planes stay as they are if more than an eighth are dark: of 80 soft pixels, 11 are enough
  // and 10 are not.
  if (numDark > numSoft / 8) return;

  forEachSoftPixel([&](std::uint8_t* pixel, std::uint32_t alpha) {
    for (int plane = 0; plane < numPlanes - 1; ++plane) {
      std::uint8_t* const sample = pixel + plane * planeBytes;
      std::uint32_t const ink = white - CodecSupport::loadBig<Sample>(sample);
      // Ink is the distance from white, which alpha has thinned. At 8 bits, a sample of 155 with
      // alpha 128 has ink 100, which becomes 199, so 56 is stored. Even with 16-bit samples the
      // sum stays within 32 bits. Rounding can lift the result above white, hence the `min` below.
      std::uint32_t const undiluted = (ink * white + alpha / 2) / alpha;
      CodecSupport::storeBig<Sample>(
          sample, static_cast<Sample>(white - std::min(undiluted, white)));
    }
  });
}

}  // namespace

// Must hold before an iterator is constructed: four planes fit in 32 bits, and the bytes of a row
// fit an `int`. Four planes are counted for grey as well, since `beginReadingRows` takes that
// much.
bool PsdRowIterator::validate(Source const& source, int samplesPerPixel) {
  return planeBytesOf(source) <= UINT32_MAX / numPlanes &&
         source.columns <= INT_MAX / (samplesPerPixel * source.depth / 8);
}

PsdRowIterator::PsdRowIterator(Source source, int samplesPerPixel)
    : RegionRowIteratorBase(source.rows, source.columns,
                            source.columns * (samplesPerPixel * source.depth / 8)),
      source_(std::move(source)),
      samplesPerPixel_(samplesPerPixel),
      planeBytes_(planeBytesOf(source_)) {}

// A scaled size changes what `numRows` and `numColumns` answer, not the pixels: `deliverRow` asks
// the base class for its width.
int PsdRowIterator::numRows() {
  return scaledSize_ ? scaledSize_->height : RegionRowIteratorBase::numRows();
}

int PsdRowIterator::numColumns() {
  return scaledSize_ ? scaledSize_->width : RegionRowIteratorBase::numColumns();
}

void PsdRowIterator::setScaledSize(Orvi::Size const& size) { scaledSize_ = size; }

void PsdRowIterator::resetScaleFactor() { scaledSize_.reset(); }

std::span<std::uint8_t> PsdRowIterator::plane(int index) const {
  return {&planes_[index * planeBytes_], planeBytes_};
}

bool PsdRowIterator::beginReadingRows() {
  // The planes are kept, so beginning again doesn't decode again. After a failure they are
  // dropped, and the next call starts over instead of delivering half-read samples.
  if (!planes_) {
    PSDFile& document = *source_.document;
    bool const isMerged = source_.layer == mergedImage;
    if (isMerged && !document.mayHoldMergedImage()) CodecSupport::failCorrupt();
    planes_ = CodecSupport::newLargeArray<std::uint8_t>(numPlanes * planeBytes_);
    if (!(isMerged ? readMergedImage() : readLayer())) {
      planes_.reset();
      CodecSupport::failCorrupt();
    }
  }
  return RegionRowIteratorBase::beginReadingRows();
}

bool PsdRowIterator::readMergedImage() {
  PSDFile& document = *source_.document;
  if (!PSDReadCompositeImageData(&document, columns_, rows_, planes_.get(),
                                 numPlanes * planeBytes_))
    return false;
  // Some writers say so beside a real one.
  PSDFileMeta::VersionInfo const& info = document.meta().versionInfo;
  bool const saysNone = info.version != 0 && !info.hasRealMergedData;
  if (saysNone && std::all_of(planes_.get(), &planes_[source_.mnChannels * planeBytes_],
                              [](std::uint8_t byte) { return byte == 255; })) {
    planes_.reset();
    CodecSupport::failCorrupt("No merged image");
  }
  if (source_.mnChannels < numPlanes) return true;
  // A fourth channel that isn't alpha must not make pixels transparent, so its plane is
  // overwritten as opaque.
  if (!document.isFourthChannelAlpha())
    std::ranges::fill(plane(numPlanes - 1), 255);
  else if (source_.depth == 8)
    takeOutWhite<std::uint8_t>(planes_.get(), planeBytes_);
  else
    takeOutWhite<std::uint16_t>(planes_.get(), planeBytes_);
  return true;
}

bool PsdRowIterator::readLayer() {
  PSDFile& document = *source_.document;
  // A layer has its transparency before its colours.
  bool const hasAlpha = source_.mnChannels % 2 == 0;
  for (int index = 0; index < samplesPerPixel_; ++index) {
    std::span<std::uint8_t> const samples = plane(index);
    // A plane without a channel stays at 255, so a layer without transparency is opaque.
    std::ranges::fill(samples, index < source_.mnChannels ? 0 : 255);
    if (index >= source_.mnChannels) continue;
    int const channel = hasAlpha ? (index + 1) % source_.mnChannels : index;
    if (!PSDReadChannelImageData(&document, source_.layer, channel, samples.data(),
                                 samples.size()))
      return false;
    // The swap gives these 16-bit samples the big-endian order that `interleave` expects.
    if (source_.depth == 16 && document.channelCompression(source_.layer, channel) >= Zip)
      memSwap(samples.data(), samples.size());
  }
  return true;
}

template <int samplesPerPixel>
void PsdRowIterator::deliverRow(Orvi::DataBuffer& row) {
  int const sampleBytes = source_.depth / 8;
  int const count = RegionRowIteratorBase::numColumns();
  // Refuses a call before the planes are read, after the last row, or with a buffer too small for
  // the row.
  if (!planes_ || currentRow_ >= rows_ || count < 1 ||
      row.numBytes() < count * samplesPerPixel * sampleBytes)
    CodecSupport::failCorrupt();
  // Each delivery moves on to the next row. At 8 bits and 100 columns, row 2 from column 5 starts
  // at byte 205 of a plane.
  std::uint8_t const* const first =
      &planes_[(std::size_t{1} * currentRow_++ * columns_ + startColumn_) * sampleBytes];
  if (sampleBytes == 1)
    interleave<std::uint8_t, samplesPerPixel>(first, planeBytes_, count, row.dataPtr());
  else
    interleave<std::uint16_t, samplesPerPixel>(first, planeBytes_, count, row.dataPtr());
}

void PsdRowIterator24_32::getRow(Orvi::DataBuffer* row) { deliverRow<4>(*row); }

// Takes samples from the first plane alone; the other three are not delivered.
void PsdRowIterator_GrayScale::getRow(Orvi::DataBuffer* row) { deliverRow<1>(*row); }
