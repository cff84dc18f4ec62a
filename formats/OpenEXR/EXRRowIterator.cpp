/*
 * Loads OpenEXR pictures into memory and hands them out row by row, as half colours, float colours
 * or a single channel. In each iterator beginReadingRows reads the whole picture and getRow copies
 * from it, failing if nothing has been loaded. Half colours go through the library's RGBA classes,
 * which can also read a smaller tile level; where the channels don't suit those classes, the float
 * iterator does the reading and its result is narrowed. The float and single-channel iterators
 * share readChannels, which reads through the input they have in common with the frame.
 */
#include "formats/OpenEXR/EXRRowIterator.h"

#include <ImfChannelList.h>
#include <ImfFrameBuffer.h>
#include <ImfRgbaYca.h>
#include <ImfStandardAttributes.h>
#include <ImfTiledInputFile.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "formats/common/read/LargeArray.h"
#include "formats/OpenEXR/EXRLibrary.h"

using CodecSupport::failCorrupt;
using CodecSupport::newLargeArray;

namespace {

// Whatever is neither float nor half counts as UINT, so use it only with the three types
// instantiated at the end.
template <typename Sample>
constexpr Imf::PixelType pixelTypeOf = std::is_same_v<Sample, float>         ? Imf::FLOAT
                                       : std::is_same_v<Sample, Imath::half> ? Imf::HALF
                                                                             : Imf::UINT;

bool hasAnyOf(Imf::Header const& header, std::initializer_list<char const*> names) {
  return std::ranges::any_of(
      names, [&](char const* name) { return header.channels().findChannel(name); });
}

/// The library's RGBA files expect chroma at every second place and the rest everywhere,
/// and they ignore red, green and blue when there is luminance or chroma too.
bool suitsRgbaFile(Imf::Header const& header) {
  constexpr std::pair<char const*, int> samplings[] = {
      {"R", 1}, {"G", 1}, {"B", 1}, {"A", 1}, {"Y", 1}, {"RY", 2}, {"BY", 2}};
  for (auto const& [name, sampling] : samplings) {
    Imf::Channel const* const stored = header.channels().findChannel(name);
    // A channel that the file lacks is no obstacle; only stored ones must have the expected
    // sampling.
    if (stored && (stored->xSampling != sampling || stored->ySampling != sampling))
      return false;
  }
  return !hasAnyOf(header, {"R", "G", "B"}) || !hasAnyOf(header, {"Y", "RY", "BY"});
}

struct WantedChannel {
  // Borrowed, so the text must live until the reading is over.
  char const* name;
  double fill = 0;  // when the file lacks it
};

/// The data window, with one sample of each wanted channel in every pixel. The samples of
/// channels that have fewer are repeated.
template <typename Sample>
std::unique_ptr<Sample[]> readChannels(Imf::InputFile& input,
                                       std::span<WantedChannel const> wanted) {
  Imath::Box2i const window = input.header().dataWindow();
  std::size_t const columns = window.size().x + 1, rows = window.size().y + 1;
  std::size_t const step = wanted.size();
  // The sample for a wanted channel lies at (row * columns + column) * step + place, so the order
  // of `wanted` is the order within a pixel.
  auto pixels = newLargeArray<Sample>(rows * columns * step);

  // A channel with fewer samples than pixels, read into an array of its own and spread over the
  // picture afterwards.
  struct Coarse {
    std::size_t place, across, down;
    std::unique_ptr<Sample[]> samples;
  };
  std::vector<Coarse> coarse;
  Imf::FrameBuffer slices;
  for (std::size_t place = 0; place < step; ++place) {
    Imf::Channel const* const stored =
        input.header().channels().findChannel(wanted[place].name);
    int const across = stored ? stored->xSampling : 1,
              down = stored ? stored->ySampling : 1;
    Sample* first = &pixels[place];
    std::size_t stride = step * sizeof(Sample);
    if (across > 1 || down > 1) {
      // The library has checked that the sampling divides the window.
      coarse.push_back({place, std::size_t(across), std::size_t(down),
                        newLargeArray<Sample>(columns / across * (rows / down))});
      // This address stays good when the vector grows, as moving a unique_ptr leaves its array
      // where it is.
      first = coarse.back().samples.get();
      stride = sizeof(Sample);
    }
    // Make takes the address of the window's first sample and works out the library's origin
    // itself. With four wanted floats and 100 columns, a full channel has strides of 16 and 1600
    // bytes; one sampled at every second place has 4 and 200.
    slices.insert(
        wanted[place].name,
        Imf::Slice::Make(pixelTypeOf<Sample>, first, window, stride,
                         stride * (columns / across), across, down, wanted[place].fill));
  }
  // The input is shared and keeps its frame buffer between readings, so a new one must be set
  // before each: the last one points into arrays that may be gone.
  input.setFrameBuffer(slices);
  input.readPixels(window.min.y, window.max.y);

  for (auto const& [place, across, down, samples] : coarse)
    for (std::size_t row = 0; row < rows; ++row) {
      // Divide before multiplying, to get a whole stored row. With 100 columns and a sampling of
      // 2, the pixel in row 5, column 7 takes sample 5 / 2 * 50 + 7 / 2 = 103.
      Sample const* const from = &samples[row / down * (columns / across)];
      for (std::size_t column = 0; column < columns; ++column)
        pixels[(row * columns + column) * step + place] = from[column / across];
    }
  return pixels;
}

/// Pixels into which the file will read a level of that size. Every level starts at the
/// corner of the data window.
template <typename File>
std::unique_ptr<Imf::Rgba[]> newFrameBuffer(File& file, Orvi::Size size) {
  // The leading size_t keeps the product out of int, which 50000 x 50000 pixels would overflow.
  auto pixels = newLargeArray<Imf::Rgba>(std::size_t{1} * size.width * size.height);
  // The library wants the address of pixel (0, 0), which may lie far outside.
  Imath::V2i const corner = file.dataWindow().min;
  // Calculated as an integer, because a pointer outside its array is undefined. With the corner at
  // (10, 20) and a width of 100, the origin lies 2010 pixels before the array. For a negative
  // corner the unsigned arithmetic wraps round to the right address.
  std::uintptr_t const origin =
      reinterpret_cast<std::uintptr_t>(pixels.get()) -
      (std::int64_t{corner.y} * size.width + corner.x) * sizeof(Imf::Rgba);
  // These strides count pixels, not bytes.
  file.setFrameBuffer(reinterpret_cast<Imf::Rgba*>(origin), 1, size.width);
  return pixels;
}

/// The place among `stored` that is nearest to the middle of a place among `wanted`.
std::size_t nearest(int place, int wanted, int stored) {
  // Taking 3 places from 8 gives 1, 4 and 6. The result stays below `stored` for each place below
  // `wanted`, and equal counts give the place itself.
  return (2 * std::int64_t{place} + 1) * stored / (2 * std::int64_t{wanted});
}

}  // namespace

EXRRowIteratorRGBA::EXRRowIteratorRGBA(std::shared_ptr<Imf::InputFile> input,
                                       Imf::TiledInputFile const* tiles, int rows,
                                       int columns)
    : RegionRowIteratorBase(rows, columns, columns * static_cast<int>(sizeof(Imf::Rgba))),
      input_(std::move(input)),
      size_(columns, rows) {
  // With neither file open, beginReadingRows turns to readAsFloats.
  if (!suitsRgbaFile(input_->header())) return;
  EXR::guarded([&] {
    if (tiles)
      tiles_ = std::make_unique<Imf::TiledRgbaInputFile>(tiles->fileName());
    else
      lines_ = std::make_unique<Imf::RgbaInputFile>(input_->fileName());
  });
  // Another file may have taken the name since.
  if ((tiles_ ? tiles_->dataWindow() : lines_->dataWindow()) !=
      input_->header().dataWindow())
    failCorrupt();
}

// Follows the size set last, so ask for it after setScaledSize or resetScaleFactor.
int EXRRowIteratorRGBA::rowBytes() { return scaledRowBytes(); }

int EXRRowIteratorRGBA::scaledRowBytes() {
  return CodecSupport::storedRowBytes(size_.width, 8 * sizeof(Imf::Rgba));
}

// One shorter side is enough: for an 800 x 600 frame, 400 x 900 is taken as it stands, and rows
// repeat to fill the height. The level is chosen at the next beginReadingRows, so set the size
// before that.
void EXRRowIteratorRGBA::setScaledSize(Orvi::Size const& size) {
  resetScaleFactor();
  if (size.height < rows_ || size.width < columns_) size_ = size;
}

void EXRRowIteratorRGBA::resetScaleFactor() { size_ = {columns_, rows_}; }

bool EXRRowIteratorRGBA::beginReadingRows() {
  currentRow_ = 0;
  // Frees the old picture before the new one is allocated, and leaves getRow nothing stale if
  // reading throws or the size is empty.
  level_.reset();
  if (size_.width < 1 || size_.height < 1) return false;
  level_ = EXR::guarded([&] {
    return tiles_ ? readTiles() : lines_ ? readScanLines() : readAsFloats();
  });
  return true;
}

std::unique_ptr<Imf::Rgba[]> EXRRowIteratorRGBA::readScanLines() {
  levelSize_ = {columns_, rows_};
  auto pixels = newFrameBuffer(*lines_, levelSize_);
  // Lines are numbered in the file's coordinates, so the first need not be 0.
  lines_->readPixels(lines_->dataWindow().min.y, lines_->dataWindow().max.y);
  return pixels;
}

std::unique_ptr<Imf::Rgba[]> EXRRowIteratorRGBA::readTiles() {
  int across = 0, down = 0;
  // Goes down while the next level is still wide enough. For a wanted width of 1000, a width of
  // 4096 passes 2048 and stops at 1024, level 2.
  while (across + 1 < tiles_->numXLevels() &&
         tiles_->levelWidth(across + 1) >= size_.width)
    ++across;
  while (down + 1 < tiles_->numYLevels() && tiles_->levelHeight(down + 1) >= size_.height)
    ++down;
  // Both sides of a mipmap share a level. The lower number is the larger picture, so neither side
  // falls short of what its own loop found.
  if (tiles_->levelMode() == Imf::MIPMAP_LEVELS) across = down = std::min(across, down);
  levelSize_ = {tiles_->levelWidth(across), tiles_->levelHeight(down)};
  auto pixels = newFrameBuffer(*tiles_, levelSize_);
  // Tile numbers include the last one, and their count depends on the level.
  tiles_->readTiles(0, tiles_->numXTiles(across) - 1, 0, tiles_->numYTiles(down) - 1,
                    across, down);
  return pixels;
}

// Until it returns, both pictures are in memory, at 16 and 8 bytes a pixel. Values beyond the
// range of a half, about 65504, become infinite.
std::unique_ptr<Imf::Rgba[]> EXRRowIteratorRGBA::readAsFloats() {
  levelSize_ = {columns_, rows_};
  EXRRowIteratorRGBA32f floats(input_, rows_, columns_);
  auto pixels = newLargeArray<Imf::Rgba>(std::size_t{1} * rows_ * columns_);
  Imf::Rgba* next = pixels.get();
  CodecSupport::forEachRow(floats, [&](std::span<std::uint8_t> row, int) {
    for (int column = 0; column < columns_; ++column) {
      Rgba32f pixel;
      std::memcpy(&pixel, &row[column * sizeof pixel], sizeof pixel);
      *next++ = Imf::Rgba(pixel.r, pixel.g, pixel.b, pixel.a);
    }
    return true;
  });
  return pixels;
}

void EXRRowIteratorRGBA::getRow(Orvi::DataBuffer* row) {
  if (!level_ || currentRow_ >= size_.height) failCorrupt();
  Imf::Rgba const* const from =
      &level_[nearest(currentRow_, size_.height, levelSize_.height) * levelSize_.width];
  // With equal widths no column has to be picked, even if the heights differ, as `from` already is
  // the nearest row.
  if (size_.width == levelSize_.width) {
    std::memcpy(row->dataPtr(), from, rowBytes());
    return;
  }
  for (int column = 0; column < size_.width; ++column)
    std::memcpy(row->dataPtr() + column * sizeof *from,
                from + nearest(column, size_.width, levelSize_.width), sizeof *from);
}

EXRRowIteratorRGBA32f::EXRRowIteratorRGBA32f(std::shared_ptr<Imf::InputFile> input,
                                             int rows, int columns)
    : RowIteratorBase(rows, columns, columns * static_cast<int>(sizeof(Rgba32f))),
      input_(std::move(input)) {}

// A file with colours is read as R, G, B, A, any other as RY, Y, BY, A; a missing alpha is opaque.
// If there is red, a missing green or blue gets a copy of it, so R and G alone give (R, G, R).
bool EXRRowIteratorRGBA32f::beginReadingRows() {
  static constexpr WantedChannel colours[] = {{"R"}, {"G"}, {"B"}, {"A", 1}};
  static constexpr WantedChannel luminance[] = {{"RY"}, {"Y"}, {"BY"}, {"A", 1}};
  Imf::Header const& header = input_->header();
  bool const hasColours = hasAnyOf(header, {"R", "G", "B"});
  samples_.reset();
  EXR::guarded([&] {
    // Without Y the weights stay unset and getRow copies the samples as they are; a file with
    // alpha alone comes out black.
    if (!hasColours && hasAnyOf(header, {"Y"}))
      luminanceWeights_ = Imf::RgbaYca::computeYw(Imf::hasChromaticities(header)
                                                      ? Imf::chromaticities(header)
                                                      : Imf::Chromaticities());
    samples_ = readChannels<float>(*input_, hasColours ? colours : luminance);
  });
  // Red alone is grey.
  for (int place : {1, 2})
    if (hasAnyOf(header, {"R"}) && !hasAnyOf(header, {colours[place].name}))
      for (std::size_t i = 0; i < std::size_t{4} * rows_ * columns_; i += 4)
        samples_[i + place] = samples_[i];
  return RowIteratorBase::beginReadingRows();
}

void EXRRowIteratorRGBA32f::getRow(Orvi::DataBuffer* row) {
  if (!samples_ || currentRow_ >= rows_) failCorrupt();
  float const* from = &samples_[std::size_t{4} * currentRow_ * columns_];
  if (!luminanceWeights_) {
    std::memcpy(row->dataPtr(), from, rowBytes_);
    return;
  }
  Imath::V3f const weights = *luminanceWeights_;
  for (int column = 0; column < columns_; ++column, from += 4) {
    float const redChroma = from[0], y = from[1], blueChroma = from[2];
    Rgba32f pixel{y, y, y, from[3]};
    // Without chroma the pixel is exactly grey, free of the rounding in the formula below.
    if (redChroma != 0 || blueChroma != 0) {
      // Chroma is stored as (R - Y) / Y and (B - Y) / Y. Green is what remains of the luminance,
      // so it must come last. With weights 0.2, 0.7, 0.1 and y 0.5, chromas of 0.2 and -0.4 give
      // red 0.6, blue 0.3 and green (0.5 - 0.12 - 0.03) / 0.7 = 0.5.
      pixel.r = (1 + redChroma) * y;
      pixel.b = (1 + blueChroma) * y;
      pixel.g = (y - pixel.r * weights.x - pixel.b * weights.z) / weights.y;
    }
    std::memcpy(row->dataPtr() + column * sizeof pixel, &pixel, sizeof pixel);
  }
}

template <typename Sample>
EXRChannelRowIterator<Sample>::EXRChannelRowIterator(
    std::shared_ptr<Imf::InputFile> input, std::string channel, int rows, int columns)
    : RowIteratorBase(rows, columns, columns * static_cast<int>(sizeof(Sample))),
      input_(std::move(input)),
      channel_(std::move(channel)) {}

template <typename Sample>
bool EXRChannelRowIterator<Sample>::beginReadingRows() {
  // With a single wanted channel the samples lie side by side, so getRow can copy a row in one go.
  WantedChannel const wanted[] = {{channel_.c_str()}};
  samples_.reset();
  samples_ = EXR::guarded([&] { return readChannels<Sample>(*input_, wanted); });
  return RowIteratorBase::beginReadingRows();
}

template <typename Sample>
void EXRChannelRowIterator<Sample>::getRow(Orvi::DataBuffer* row) {
  if (!samples_ || currentRow_ >= rows_) failCorrupt();
  std::memcpy(row->dataPtr(), &samples_[std::size_t{1} * currentRow_ * columns_],
              rowBytes_);
}

// The members are defined here and not in the header, so each sample type used elsewhere must be
// listed.
template class EXRChannelRowIterator<unsigned int>;
template class EXRChannelRowIterator<Imath::half>;
template class EXRChannelRowIterator<float>;
