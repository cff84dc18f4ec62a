// The data set's readers of JPEG blocks.

#include <algorithm>
#include <array>
#include <vector>

#include "formats/NITF/NITFDataSet.h"
#include "formats/NITF/NITFJpeg.h"

using CodecSupport::JpegDecompressor;
using namespace NITFLocal;

namespace {

// Pixels are handled as interleaved red, green and blue bytes wherever this count is used.
constexpr int colourBytes = 3;

int blockPixels(NITFImageHeader const& header) {
  return header.getBlockWidth() * header.getBlockHeight();
}

/// Reads the stream's header. False when it is no block of that many components.
bool begin(JpegDecompressor& jpeg, NITFImageHeader const& header, int components) {
  // Each libjpeg call in this file goes through run(), as its error handler must not return. The
  // answer of the lambda becomes that of begin(), so a size or component count that differs from
  // the header's ends here, before libjpeg has sized its working memory.
  return jpeg.run([&] {
    jpeg_read_header(jpeg.get(), TRUE);
    // Before the start, which takes memory for whatever size the stream claims.
    if (jpeg->image_width != static_cast<JDIMENSION>(header.getBlockWidth()) ||
        jpeg->image_height != static_cast<JDIMENSION>(header.getBlockHeight()) ||
        jpeg->num_components != components)
      return false;
    // The place matters: jpeg_read_header has taken in the tables that the stream brings itself,
    // and jpeg_start_decompress prepares the decoder from the ones it then finds.
    nitf_jpeg_set_tables(&header, jpeg.get());
    jpeg_start_decompress(jpeg.get());
    return true;
  });
}

void readLine(JpegDecompressor& jpeg, JSAMPROW line) {
  jpeg.run([&] { jpeg_read_scanlines(jpeg.get(), &line, 1); });
}

// Packs the rows without padding. A block 256 pixels wide with 3 components has rows of 768 bytes,
// so row 2 starts at byte 1536. The output sizes are set by jpeg_start_decompress, so begin() has
// to have succeeded.
void readAllComponents(JpegDecompressor& jpeg, std::uint8_t* pixels) {
  std::size_t const lineBytes = std::size_t{jpeg->output_width} * jpeg->output_components;
  for (JDIMENSION y = 0; y < jpeg->output_height; ++y)
    readLine(jpeg, pixels + y * lineBytes);
}

// Decodes whole interleaved rows into a scratch line and keeps one sample per pixel. With 3
// components and component 1 it takes line[1], line[4], line[7] and so on, so `samples` needs room
// for one byte per pixel.
void readComponent(JpegDecompressor& jpeg, int component, std::uint8_t* samples) {
  std::size_t const step = jpeg->output_components;
  std::vector<std::uint8_t> line(jpeg->output_width * step);
  for (JDIMENSION y = 0; y < jpeg->output_height; ++y) {
    readLine(jpeg, line.data());
    for (std::size_t i = component; i < line.size(); i += step) *samples++ = line[i];
  }
}

/// From the order of the bands to red, green and blue.
void reorder(std::uint8_t* pixels, int count, std::array<int, 3> const& bands) {
  // Bands 0, 1, 2 are in place already, which saves the pass over the block.
  if (std::ranges::is_sorted(bands)) return;
  // The three bytes go through a temporary array because source and target are the same pixel.
  // With bands 2, 1, 0 the bytes 10, 20, 30 become 30, 20, 10.
  for (; count > 0; --count, pixels += colourBytes)
    std::ranges::copy(std::array{pixels[bands[0]], pixels[bands[1]], pixels[bands[2]]},
                      pixels);
}

}  // namespace

int NITFDataSet::ReadBlock_JPEG_8(int frame, int blockColumn, int blockRow,
                                  void* destination) const {
  NITFImageHeader const* const header = getFrame(frame);
  int const band = getBand(frame);
  // A single band needs no merging. The other overload also turns a header that isn't JPEG into
  // Failure.
  if (band != compositeBand || !header->isJPEG())
    return ReadBlock_JPEG_8(header, blockColumn, blockRow, band, destination);

  auto* const pixels = static_cast<std::uint8_t*>(destination);
  if (header->getIMODE() == NITFImageHeader::BandSequential)
    return readSeparateJpegBands(*header, blockColumn, blockRow, pixels);
  int const result = ReadBlock_JPEG_8(header, blockColumn, blockRow, band, pixels);
  // Of Y, Cb and Cr in one stream, libjpeg has made red, green and blue.
  if (result == Success && header->getIREP() == NITFImageHeader::Rgb)
    reorder(pixels, blockPixels(*header), header->getColorBands());
  return result;
}

// Decodes the three colour bands one by one into planes and then interleaves them. `pixels` is
// written only after all three reads, so Failure and NotPresent leave it as it was.
int NITFDataSet::readSeparateJpegBands(NITFImageHeader const& header, int blockColumn,
                                       int blockRow, std::uint8_t* pixels) const {
  std::size_t const count = blockPixels(header);
  // Prefilled, so that a band whose block isn't in the file shows the no-data value while the
  // others show their samples.
  std::vector<std::uint8_t> planes(colourBytes * count,
                                   static_cast<std::uint8_t>(header.getNoDataValue()));
  bool isAnyThere = false;
  for (int i = 0; i < colourBytes; ++i) {
    int const result = ReadBlock_JPEG_8(&header, blockColumn, blockRow,
                                        header.getColorBands()[i], &planes[i * count]);
    // A damaged band spoils the whole block, whereas an absent one is tolerated as long as another
    // band is there.
    if (result == Failure) return Failure;
    isAnyThere |= result == Success;
  }
  if (!isAnyThere) return NotPresent;

  // With 4 pixels in a block, pixel 2 of plane 1 moves from planes[6] to pixels[7]. The colour
  // conversion below works on interleaved pixels and so has to come after this.
  for (std::size_t pixel = 0; pixel < count; ++pixel)
    for (int i = 0; i < colourBytes; ++i)
      pixels[colourBytes * pixel + i] = planes[i * count + pixel];
  if (header.getIREP() == NITFImageHeader::YCbCr601)
    NITFUtil::convertPixelsToRgb(pixels, blockPixels(header), colourBytes);
  return Success;
}

// Decodes one stream. The composite band yields all its components interleaved, a band from 0 up
// yields that band alone.
int NITFDataSet::ReadBlock_JPEG_8(NITFImageHeader const* header, int blockColumn,
                                  int blockRow, int band, void* destination) const {
  if (!header || !header->isJPEG() || band < compositeBand ||
      band >= header->getBandCount())
    return Failure;
  bool const isSeparate = header->getIMODE() == NITFImageHeader::BandSequential;
  // Band-sequential images keep a stream per band, each with one component. Otherwise one stream
  // carries all bands, and begin() holds it to that count.
  int const components = isSeparate ? 1 : header->getBandCount();
  auto* const pixels = static_cast<std::uint8_t*>(destination);
  try {
    std::int64_t const start =
        header->getBlockMap()->position(blockColumn, blockRow, isSeparate ? band : 0);
    // The two marks are kept apart: a block left out of the file is a regular case that callers
    // may fill, a lost one is an error.
    if (start == NITFBlockMap::notPresent) return NotPresent;
    if (start == NITFBlockMap::lost) return Failure;

    JpegDecompressor jpeg(nitf_error_exit);
    jpeg.run([&] { nitf_jpeg_stdio_src(jpeg.get(), this, start); });
    if (!begin(jpeg, *header, components)) return Failure;
    if (components == 1 || band == compositeBand)
      readAllComponents(jpeg, pixels);
    else
      readComponent(jpeg, band, pixels);
    // libjpeg raises an error here if rows are left unread, which is why both readers run through
    // the full output height.
    jpeg.run([&] { jpeg_finish_decompress(jpeg.get()); });
    return Success;
  } catch (Orvi::ORVIException* thrown) {
    // The exception arrives by pointer, so whoever catches it has to free it. Rows decoded before
    // the error stay in the destination.
    delete thrown;
    return Failure;
  }
}
