/*
 * Turns stored rows into the pixels or samples that a frame has announced. A getRow() asks the
 * header where the current row begins, reads from there, and then reorders, maps or swaps bytes in
 * the caller's buffer. For colours and single bands the way depends on the interleaving: samples
 * that alternate within a pixel come in one read, other layouts are read band by band. The base
 * constructor opens the stream, so an iterator is ready as soon as it exists.
 */
#include "formats/SPOT/SpotRowIterator.h"

#include <algorithm>
#include <utility>

#include "formats/common/io/ByteOrder.h"
#include "formats/SPOT/SpotHeader.h"

using Orvi::DataBuffer;
using Orvi::SeekableDataStreamInterface;

namespace {

int storedRowBytes(SpotHeader const& header, bool ofOneBand) {
  int bytes = 0;
  if (ofOneBand)
    header.getBytesPerSampleRow(bytes);
  else
    header.getBytesPerRow(bytes);
  return bytes;
}

}  // namespace

SpotRowIterator::SpotRowIterator(SeekableDataStreamInterface* stream,
                                 SpotHeader const* header, int rowBytes)
    : RawRowIterator(*stream, header->rows(), header->columns(), rowBytes),
      header_(*header) {
  stream->open(Orvi::DataStreamInterface::Read);
}

SpotRowIterator_8_8::SpotRowIterator_8_8(SeekableDataStreamInterface* stream,
                                         SpotHeader const* header)
    : SpotRowIterator(stream, header, storedRowBytes(*header, false)) {
  header->getSampleRowSkipBytes(recordSkipBytes_);
}

void SpotRowIterator_8_8::getRow(DataBuffer* row) {
  readPixels(header_.rowStart(currentRow_) + recordSkipBytes_, 1, *row);
  // A stored byte is at most 255, so it can't point outside the 256 entries.
  if (lut_)
    for (std::uint8_t& pixel : pixelsOf(*row, 1)) pixel = (*lut_)[pixel];
}

void SpotRowIterator_8_8::setLut(unsigned char const* table) {
  // Reset first, so that null leaves the pixels as they are stored.
  lut_.reset();
  if (table) std::copy_n(table, 256, lut_.emplace().begin());
}

// A row has four bytes per pixel however the bands are stored, so 100 columns make 400 bytes.
SpotColorRowIterator::SpotColorRowIterator(SeekableDataStreamInterface* stream,
                                           SpotHeader const* header, RgbBandOrder order,
                                           bool hasAlpha)
    : SpotRowIterator(stream, header, CodecSupport::checkedSize({header->columns(), 4})),
      order_(order),
      hasAlpha_(hasAlpha) {}

void SpotColorRowIterator::getRow(DataBuffer* row) {
  if (header_.interleaving() == SpotHeader::ByPixel)
    readInterleaved(*row);
  else
    readBands(*row);
  if (!luts_) return;
  // The pixels are in the order red, green, blue by now, so a table and its byte have the same
  // number. Alpha, at 3, isn't mapped.
  auto const pixels = pixelsOf(*row, 4);
  for (std::size_t i = 0; i < pixels.size(); i += 4)
    for (std::size_t color = 0; color < 3; ++color)
      pixels[i + color] = (*luts_)[color][pixels[i + color]];
}

void SpotColorRowIterator::setLuts(unsigned char const* red, unsigned char const* green,
                                   unsigned char const* blue) {
  luts_.reset();
  if (!red) return;
  auto lut = luts_.emplace().begin();
  for (auto const* table : {red, green, blue}) std::copy_n(table, 256, lut++->begin());
}

void SpotColorRowIterator::readInterleaved(DataBuffer& row) {
  if (hasAlpha_)
    readPixels(header_.rowStart(currentRow_), 4, row);
  else
    readRgbPixels(header_.rowStart(currentRow_), row);
  if (order_ == RedGreenBlue) return;
  auto const pixels = pixelsOf(row, 4);
  for (std::size_t i = 0; i < pixels.size(); i += 4) std::swap(pixels[i], pixels[i + 2]);
}

void SpotColorRowIterator::readBands(DataBuffer& row) {
  auto const samplesOf = [&](int band) {
    return readStored(header_.bandRowStart(band, currentRow_), 1, row, 4, band);
  };
  std::uint8_t const* red = samplesOf(0);
  std::uint8_t const* const green = samplesOf(1);
  std::uint8_t const* blue = samplesOf(2);
  // Swapping the pointers is enough: the loop below then takes red from the third band and blue
  // from the first.
  if (order_ == BlueGreenRed) std::swap(red, blue);
  std::uint8_t const* const alpha = hasAlpha_ ? samplesOf(3) : nullptr;

  std::uint8_t* const pixels = row.dataPtr();
  std::size_t const count = columnCount_;
  for (std::size_t i = 0; i < count; ++i) {
    pixels[4 * i] = red[i];
    pixels[4 * i + 1] = green[i];
    pixels[4 * i + 2] = blue[i];
    // Opaque, unless a fourth band overwrites it below.
    pixels[4 * i + 3] = 255;
  }
  if (alpha)
    for (std::size_t i = 0; i < count; ++i) pixels[4 * i + 3] = alpha[i];
}

SpotRowIterator_Band::SpotRowIterator_Band(SeekableDataStreamInterface* stream,
                                           SpotHeader const* header, int band)
    : SpotRowIterator(
          stream, header,
          storedRowBytes(*header, header->interleaving() == SpotHeader::BandSequential)),
      band_(band) {}

void SpotRowIterator_Band::getRow(DataBuffer* row) {
  switch (header_.sampleBytes()) {
    case 1:
      return readSamples<std::uint8_t>(*row);
    case 2:
      return readSamples<std::uint16_t>(*row);
    // Integers and floats of four bytes share this case, because their bits are only moved and
    // never calculated with.
    default:
      return readSamples<std::uint32_t>(*row);
  }
}

template <typename Sample>
void SpotRowIterator_Band::readSamples(DataBuffer& row) {
  constexpr int size = sizeof(Sample);
  std::uint8_t* const samples = row.dataPtr();
  std::size_t const count = columnCount_;
  if (header_.interleaving() != SpotHeader::ByPixel) {
    readPixels(header_.bandRowStart(band_, currentRow_), size, row);
  } else if (header_.bands() == 1) {
    readPixels(header_.rowStart(currentRow_), size, row);
  } else {
    // A pixel is taken as three samples. For band 2 of 16-bit samples, first is 4 and a pixel has
    // 6 bytes, so the samples of pixels 0 and 1 come from bytes 4 and 10.
    constexpr int pixelBytes = 3 * size;
    std::uint8_t const* const stored =
        readStored(header_.rowStart(currentRow_), pixelBytes, row, size);
    for (std::size_t i = 0, first = band_ * size; i < count; ++i)
      std::copy_n(stored + first + i * pixelBytes, size, samples + i * size);
  }

  // Loading as big-endian and storing as little-endian reverses the bytes on a machine of either
  // order: 12 34 becomes 34 12. So it is done only where file and machine differ.
  if (size > 1 && header_.isBigEndian() != (std::endian::native == std::endian::big))
    for (std::size_t i = 0; i < count; ++i)
      CodecSupport::storeLittle<Sample>(
          samples + i * size, CodecSupport::loadBig<Sample>(samples + i * size));
}
