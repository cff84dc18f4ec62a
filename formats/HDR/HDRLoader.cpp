/*
 * Reads Radiance pictures: a text header, then scanlines of four-byte pixels. Initialize parses
 * the header and keeps the file, the size and the offset at which the codes begin; LoadRGBE opens
 * the file again and goes on from that offset, so Initialize has to succeed first. Each scanline
 * is coded by component or with older repeat codes, which is decided from its width and first
 * bytes. Load and RGBEToFloat turn the result into floats.
 */
#include "formats/HDR/HDRLoader.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>
#include <optional>
#include <string>
#include <vector>

#include "formats/common/CodecSupport.h"
#include "formats/common/read/LargeArray.h"

using CodecSupport::ByteReader;

namespace HDR {

namespace {

constexpr std::size_t firstLineBytes = 16;
constexpr std::size_t longestLine = 511;
/// Scanlines of other widths are never coded by component.
constexpr std::size_t narrowestCoded = 8;
// A scanline coded by component starts with its width in two bytes, the first below 128, so 127 *
// 256 + 255 is the most.
constexpr std::size_t widestCoded = 32767;

/// By exponent: two to the power of it less 136, but 0 for the first.
constexpr auto factors = [] {
  std::array<float, 256> table{};
  double factor = 0x1p-136;
  for (int exponent = 1; exponent < 256; ++exponent)
    table[exponent] = static_cast<float>(factor *= 2);
  return table;
}();

/// Up to a line feed or `mostBytes`; none when the file ends before.
std::optional<std::string> takeLine(ByteReader& text, std::size_t mostBytes) {
  std::string line;
  while (line.size() < mostBytes) {
    char const letter = static_cast<char>(text.take());
    if (text.hasEnded()) return std::nullopt;
    if (letter == '\n') break;
    line += letter;
  }
  return line;
}

std::optional<std::string> takeHeaderLine(ByteReader& text) {
  // Asks for one byte more than is allowed, so that a line of 512 letters is refused rather than
  // cut to 511.
  auto line = takeLine(text, longestLine + 1);
  return line && line->size() <= longestLine ? line : std::nullopt;
}

bool takeFirstLine(ByteReader& text) {
  // A first line of exactly 16 letters leaves its line feed unread, and Initialize then meets that
  // as an empty line.
  auto const line = takeLine(text, firstLineBytes);
  return line && line->starts_with("#?");
}

/// The number after the name of an axis.
std::optional<int> takeAxis(std::string_view& text, std::string_view axis) {
  if (!text.starts_with(axis)) return std::nullopt;
  text.remove_prefix(axis.size());
  auto const length = CodecSupport::takeInt(text);
  // At the end of the text the search finds nothing and returns a huge position; the minimum keeps
  // the prefix within the text.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\v\f\r"), text.size()));
  return length;
}

bool takeComponent(ByteReader& codes, std::span<std::uint8_t> values) {
  while (!values.empty()) {
    std::size_t const code = codes.take();
    // Code 131 repeats the next byte 3 times, while code 3 is followed by 3 bytes to copy. Code
    // 128 still means a copy, of 128 bytes, and code 0 fills nothing.
    std::size_t const count = code > 128 ? code - 128 : code;
    if (codes.hasEnded() || count > values.size()) return false;
    if (code > 128)
      std::memset(values.data(), codes.take(), count);
    else
      codes.take(values.first(count));
    values = values.subspan(count);
  }
  return !codes.hasEnded();
}

/// A few bytes of nested repeats can claim any size.
bool isPossibleSize(std::int64_t fileBytes, int rows, int columns) {
  // Readers keep several rows of floats.
  constexpr int rowsKept = 64;
  // A picture with fewer than 64 rows is judged as if it had 64.
  return CodecSupport::canHold(fileBytes, std::max(rows, rowsKept), columns);
}

}  // namespace

Orvi::FileSpecifier makeFS(wchar_t const* path) {
  return {Orvi::StringBuffer(path), Orvi::FileSpecifier::Path};
}

// The bytes must come in whole pixels of four, and `floats` needs room for `numChannels` values
// for each of them.
template <int numChannels>
void RGBEToFloat(std::span<std::uint8_t const> rgbe, float* floats) {
  for (std::size_t i = 0; i < rgbe.size(); i += rgbeBytes, floats += numChannels) {
    // A factor is a power of two: single precision gives what double precision would.
    float const factor = factors[rgbe[i + 3]];
    // The added half puts a value in the middle of its step: byte 128 with exponent 129 gives
    // 128.5 / 128, or 1.00390625. Exponent 0 has the factor 0 and so gives black.
    float const pixel[] = {(rgbe[i] + 0.5f) * factor, (rgbe[i + 1] + 0.5f) * factor,
                           (rgbe[i + 2] + 0.5f) * factor, 1};
    std::copy_n(pixel, numChannels, floats);
  }
}

// The template's body is visible in this source file only, so other channel counts would not link
// without a line of their own here.
template void RGBEToFloat<3>(std::span<std::uint8_t const>, float*);
template void RGBEToFloat<4>(std::span<std::uint8_t const>, float*);

bool HDRLoader::IsHDR(Orvi::FileSpecifier const& file) {
  auto const stream = CodecSupport::openFile(file);
  std::array<std::uint8_t, 2> mark;
  // A folder can be opened but not read, which a ByteReader would throw.
  if (!stream || !stream->readAt(0, mark)) return false;
  ByteReader text(*stream, 0);
  return takeFirstLine(text);
}

// Starting from a fresh loader keeps the size of an earlier picture from outliving a failure.
bool HDRLoader::Initialize(Orvi::FileSpecifier const& file) {
  *this = HDRLoader();
  file_ = file;
  auto const stream = IsHDR(file) ? CodecSupport::openFile(file) : nullptr;
  if (!stream) return false;
  ByteReader text(*stream, 0);
  takeFirstLine(text);
  constexpr std::string_view aspect = "PIXASPECT=";
  // An empty line right after the first one doesn't end the header.
  for (bool mayEnd = false;; mayEnd = true) {
    auto const line = takeHeaderLine(text);
    if (!line || line->starts_with("FORMAT=32-bit_rle_xyze")) return false;
    if (line->empty() && mayEnd) break;
    if (line->starts_with(aspect))
      pixelAspect_ = CodecSupport::intOf(line->substr(aspect.size()));
  }
  auto const resolution = takeHeaderLine(text);
  // The codes begin right after the resolution line, so the position is taken once that line has
  // been read.
  headerLength_ = text.position();
  return resolution && readResolution(*resolution);
}

bool HDRLoader::readResolution(std::string_view line) {
  // "-Y 512 +X 768" gives 512 rows of 768 pixels. Another order or direction of the axes finds no
  // match, becomes -1 and is refused like a negative number.
  int const height = takeAxis(line, "-Y").value_or(-1);
  int const width = takeAxis(line, "+X").value_or(-1);
  if (height < 0 || width < 0) return false;
  height_ = height;
  width_ = width;
  return true;
}

std::unique_ptr<std::uint8_t[]> HDRLoader::LoadRGBE() const {
  auto const stream = CodecSupport::openFile(file_);
  if (!stream || height_ < 1 || !isPossibleSize(stream->size(), height_, width_))
    return nullptr;
  std::size_t const rowBytes = std::size_t{rgbeBytes} * width_;
  auto pixels = CodecSupport::newLargeArray<std::uint8_t>(rowBytes * height_);
  // Wider scanlines never use the planes, so 4 * 32767 bytes are enough for any width.
  std::vector<std::uint8_t> planes(std::min(rowBytes, rgbeBytes * widestCoded));
  ByteReader codes(*stream, headerLength_);
  for (int row = 0; row < height_; ++row)
    if (!DecompressData(codes, {&pixels[row * rowBytes], rowBytes}, planes.data()))
      return nullptr;
  return pixels;
}

// Null when the pixels can't be decoded and also when there is no room for the floats.
float* HDRLoader::Load(bool) const {
  auto const rgbe = LoadRGBE();
  std::size_t const count = std::size_t{1} * width_ * height_;
  float* const floats = rgbe ? new (std::nothrow) float[3 * count] : nullptr;
  if (floats) RGBEToFloat<3>({rgbe.get(), rgbeBytes * count}, floats);
  return floats;
}

bool HDRLoader::DecompressData(ByteReader& codes, std::span<std::uint8_t> scanline,
                               std::uint8_t* planes) {
  std::size_t const width = scanline.size() / rgbeBytes;
  // Only peeks at the first byte, so the older decoder can still begin with the whole pixel.
  if (width < narrowestCoded || width > widestCoded || codes.ahead(0) != 2)
    return OldDecompressData(codes, scanline, 0);
  codes.take(scanline.first(rgbeBytes));
  // The four bytes taken were an ordinary pixel after all. It is already in place, and the older
  // decoder goes on behind it.
  if (scanline[1] != 2 || scanline[2] >= 128)
    return OldDecompressData(codes, scanline, rgbeBytes);

  for (int component = 0; component < rgbeBytes; ++component)
    if (!takeComponent(codes, {planes + component * width, width})) return false;
  std::uint8_t* const __restrict pixels = scanline.data();
  // The planes hold one component each and are interleaved here: in a scanline of 8 pixels, green
  // of pixel 3 moves from planes[11] to pixels[13].
  for (std::size_t i = 0; i < width; ++i)
    for (int component = 0; component < rgbeBytes; ++component)
      pixels[rgbeBytes * i + component] = planes[component * width + i];
  return true;
}

bool HDRLoader::OldDecompressData(ByteReader& codes, std::span<std::uint8_t> scanline,
                                  std::size_t done) {
  int shift = 0;
  while (done < scanline.size() && !codes.hasEnded()) {
    std::uint8_t* const pixel = &scanline[done];
    for (int i = 0; i < rgbeBytes; ++i) pixel[i] = codes.take();
    if (pixel[0] != 1 || pixel[1] != 1 || pixel[2] != 1) {
      done += rgbeBytes;
      shift = 0;
      continue;
    }
    // A pixel of 1, 1, 1 is a repeat of the one before it, counted by its last byte. Repeats in
    // direct succession add higher digits: counts 2 and then 1 give 2 + 256 copies.
    std::uint64_t const bytes = (std::uint64_t{pixel[3]} << shift) * rgbeBytes;
    // A repeat at the start of a scanline has no pixel before it to copy, and one that is too long
    // would write past the end.
    if (done == 0 || bytes > scanline.size() - done) return false;
    for (std::uint64_t i = 0; i < bytes; i += rgbeBytes)
      std::memcpy(pixel + i, pixel - rgbeBytes, rgbeBytes);
    done += bytes;
    // From here on every count but 0 is too long for any scanline.
    shift = std::min(shift + 8, 32);
  }
  return !codes.hasEnded();
}

}  // namespace HDR
