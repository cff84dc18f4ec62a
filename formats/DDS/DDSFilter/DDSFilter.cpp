/*
 * Reads a texture's header once and from then on works out by arithmetic where a surface lies, so
 * pixels are fetched from the stream on request. Initialize must succeed first, because it fills
 * the header, pixel format, type, pitch and file size that the other methods share. ImageData and
 * RawImageData ask HoldsLevel before they allocate, then go through newSurfaces surface by
 * surface. ReadPixels hands a region to _DecompressImage for block formats or to readRows for the
 * rest, which sends small masked pixels through masks_.
 */
#include "formats/DDS/DDSFilter/DDSFilter.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <memory>
#include <new>
#include <vector>

#include "formats/common/CodecSupport.h"
#include "formats/DDS/DDSFilter/BlockDecoders.h"

namespace DDS {

namespace {

// Keeps levels at 31 or below, since shifting a 32-bit length by 32 in atLevel would be undefined.
constexpr int mostLevels = 32;
constexpr int rgbaBytes = 4;

/// Stops at a size that no file has and whose sums don't overflow.
std::int64_t product(std::int64_t a, std::int64_t b) {
  // Dividing first avoids the overflow that a * b could cause. With terms of at most 2^52, 2047 of
  // them still add up within 64 signed bits. A zero b gives 0 and is kept away from the division.
  constexpr std::int64_t tooLarge = std::int64_t{1} << 52;
  return b > 0 && a > tooLarge / b ? tooLarge : a * b;
}

int atLevel(std::uint32_t length, int level) {
  // A length of 5 at level 3 shifts to 0 and becomes 1, as small levels keep one pixel. The upper
  // bound keeps the cast from turning negative.
  return static_cast<int>(std::clamp<std::uint32_t>(length >> level, 1, INT_MAX));
}

// Rounds up: 4 pixels need 1 block, 5 need 2. Subtracting first can't overflow near INT_MAX, as
// adding 3 would.
int blocksFor(int pixels) { return (pixels - 1) / blockEdge + 1; }

/// New bytes for so many surfaces, each filled by `read(surface, bytes)`; or null.
template <typename Read>
unsigned char* newSurfaces(int count, std::int64_t surfaceBytes, Read read) {
  // The trailing () zeroes the bytes, which RawImageData relies on for faces that it skips. A
  // failed allocation gives null, which skips the loop and is returned.
  std::unique_ptr<unsigned char[]> bytes(
      new (std::nothrow) unsigned char[product(count, surfaceBytes)]());
  for (int surface = 0; bytes && surface < count; ++surface)
    if (!read(surface, &bytes[surface * surfaceBytes])) return nullptr;
  return bytes.release();
}

}  // namespace

// Uses a stream of its own, so an open texture isn't disturbed. The file must be longer than 4 +
// 124 = 128 bytes: a bare header without pixels fails.
bool DDSFilter::IsDDS(Orvi::FileSpecifier const& file) {
  auto const stream = CodecSupport::openFile(file);
  std::uint8_t start[sizeof magic];
  return stream && stream->readAt(0, start) &&
         CodecSupport::loadLittle<std::uint32_t>(start) == magic &&
         stream->size() > std::int64_t{sizeof magic + DDSHeader::plainBytes};
}

bool DDSFilter::Initialize(Orvi::FileSpecifier const& file) {
  if (!IsDDS(file)) return false;
  // Must precede ReadHeader, which opens whatever file_ names.
  file_ = file;
  return ReadHeader();
}

bool DDSFilter::ReadHeader() {
  try {
    stream_.open(file_, false);
  } catch (Orvi::ORVIException* thrown) {
    // The exception is thrown by pointer, so whoever catches it has to delete it.
    delete thrown;
    return false;
  }
  fileSize_ = stream_.size();
  // Starts right behind the magic number on both calls, so the second overwrites the first with
  // the same words and more.
  auto const read = [&](std::size_t bytes) {
    return stream_.readAt(sizeof magic,
                          {reinterpret_cast<std::uint8_t*>(&m_header), bytes});
  };
  // The order matters: hasDX10 looks at words that the first read brings in, and the longer read
  // is tried just for files that claim the extra words.
  if (!read(DDSHeader::plainBytes) || (m_header.hasDX10() && !read(sizeof m_header)) ||
      m_header.dwSize != DDSHeader::plainBytes ||
      m_header.ddspf.dwSize != DDSHeader::pixelFormatBytes ||
      (m_header.ddspf.dwFlags & (DDPF_BUMPDUDV | DDPF_BUMPLUMINANCE)) != 0)
    return false;

  std::uint32_t const caps = m_header.ddscaps.dwCaps2;
  // The cube flag wins when both flags are set.
  type_ = caps & DDSCAPS2_CUBEMAP  ? CubeMap
          : caps & DDSCAPS2_VOLUME ? VolumeTexture
                                   : Texture2D;
  // The result can be dropped, because an UnknownFormat stays in pixels_ and makes HoldsLevel
  // refuse later.
  GetDDSPixelFormat(pixels_);
  // The formats numbered below L8 have channels of at most eight bits, which is what MaskDecoder
  // can take. This needs pixels_ from the line above.
  if (pixels_.format < L8) masks_.emplace(pixels_);
  // Writers put all sorts of numbers there: a pitch counts when the file bears it out.
  if ((m_header.dwFlags & DDSD_PITCH) != 0 && !IsCompressed() &&
      m_header.dwPitchOrLinearSize > storedRowBytes(0)) {
    // Set on trial, because levelEnd reckons with it through storedRowBytes. If the last level
    // would then end behind the file, it goes back to 0 and rows count as packed.
    pitch_ = m_header.dwPitchOrLinearSize;
    if (levelEnd(MipLevels() - 1) > fileSize_) pitch_ = 0;
  }
  return true;
}

bool DDSFilter::GetDDSPixelFormat(DDSPixelFormat& pixels) const {
  pixels = pixelFormatOf(m_header);
  return pixels.format != UnknownFormat;
}

ImgFormat DDSFilter::ImageFormat() const {
  // Pixels that pass through masks_ come out as bytes in the order red, green, blue, alpha, which
  // read as a little-endian word is A8B8G8R8.
  if (masks_ || (IsCompressed() && pixels_.format != BC1Typeless)) return A8B8G8R8;
  return pixels_.format <= DXT5 ? pixels_.format : UnknownFormat;
}

int DDSFilter::MipLevels() const {
  if ((m_header.dwFlags & DDSD_MIPMAPCOUNT) == 0) return 1;
  // A stated count of 0 becomes 1, so there is always a level 0.
  return std::min(atLevel(m_header.dwMipMapCount, 0), mostLevels);
}

int DDSFilter::NumSurfaces(int level) const {
  // A cube counts six faces even if the file lacks some; isStored tells them apart. Slices of a
  // volume halve with the level: a depth of 8 leaves 2 at level 2.
  return type_ == CubeMap         ? numFaces
         : type_ == VolumeTexture ? atLevel(m_header.dwDepth, level)
                                  : 1;
}

bool DDSFilter::ValidFace(Face face) const {
  // The range is tested before the face serves as an index into the table.
  return type_ == CubeMap && face >= 0 && face < numFaces &&
         (m_header.ddscaps.dwCaps2 & DDSCAPS2_CUBEMAP_SURFACES[face]) != 0;
}

void DDSFilter::ImageDimension(int& width, int& height, int& depth) const {
  auto const fitting = [](std::uint32_t n) {
    return n <= INT_MAX ? static_cast<int>(n) : 0;
  };
  width = fitting(m_header.dwWidth);
  height = fitting(m_header.dwHeight);
  depth = m_header.dwFlags & DDSD_DEPTH ? fitting(m_header.dwDepth) : 1;
}

int DDSFilter::Width(int level) const { return atLevel(m_header.dwWidth, level); }

int DDSFilter::Height(int level) const { return atLevel(m_header.dwHeight, level); }

bool DDSFilter::HasPossibleSize() const {
  // Takes the lengths straight from the header, because Height and Width would turn a 0 into 1.
  return CodecSupport::canHold(fileSize_, product(m_header.dwHeight, NumSurfaces(0)),
                               m_header.dwWidth) &&
         BytesPerRow(0) <= INT_MAX;
}

// Adds up the larger levels in front. For 8 x 8 pixels in BC1, level 0 takes 32 bytes and level 1
// takes 8, so level 2 starts at 40. Passing MipLevels() gives the whole surface.
std::int64_t DDSFilter::OffsetInSurface(int level) const {
  std::int64_t offset = 0;
  for (int before = 0; before < level; ++before) offset += _CalcMainImageSize(before);
  return offset;
}

std::int64_t DDSFilter::BytesPerRow(int level) const {
  return product(Width(level), BytesPerPixel());
}

int DDSFilter::BytesPerPixel() const {
  return masks_ || IsCompressed() ? rgbaBytes : RawBytesPerPixel();
}

bool DDSFilter::isStored(int surface) const {
  return type_ != CubeMap || ValidFace(static_cast<Face>(surface));
}

/// Of a row of pixels, or of blocks.
std::int64_t DDSFilter::storedRowBytes(int level) const {
  if (IsCompressed())
    return product(blocksFor(Width(level)), blockDecoderOf(pixels_.format).blockBytes);
  // The pitch shrinks with the level but never below the packed row. With 3 bytes a pixel, width 5
  // and pitch 16, level 0 has rows of 16 bytes and level 1 has max(6, 8) = 8. A pitch_ of 0 leaves
  // the packed length.
  return std::max<std::int64_t>(product(Width(level), RawBytesPerPixel()),
                                pitch_ >> level);
}

std::int64_t DDSFilter::_CalcMainImageSize(int level) const {
  return product(storedRowBytes(level),
                 IsCompressed() ? blocksFor(Height(level)) : Height(level));
}

std::int64_t DDSFilter::_CalcMainImageSPos(int surface, int level) const {
  // Pixels begin at 128, or at 148 behind a DX10 header.
  std::int64_t position = sizeof magic + m_header.storedBytes();
  if (type_ == VolumeTexture) {
    // A volume is laid out the other way round from a cube: all slices of level 0, then all of
    // level 1, with fewer slices each time.
    for (int before = 0; before < level; ++before)
      position += product(_CalcMainImageSize(before), NumSurfaces(before));
    return position + product(_CalcMainImageSize(level), surface);
  }
  // A face has all its levels together.
  for (int before = 0; before < surface; ++before)
    if (isStored(before)) position += _CalcSurfaceSize();
  return position + OffsetInSurface(level);
}

std::int64_t DDSFilter::levelEnd(int level) const {
  // Goes backwards to the last surface that the file has. A cube that states no face ends up with
  // 0.
  for (int surface = NumSurfaces(level) - 1; surface >= 0; --surface)
    if (isStored(surface))
      return _CalcMainImageSPos(surface, level) + _CalcMainImageSize(level);
  return 0;
}

bool DDSFilter::HoldsLevel(int level) const {
  // The level is checked first because the sizes after it shift by it.
  return level >= 0 && level < MipLevels() && pixels_.format != UnknownFormat &&
         HasPossibleSize() && levelEnd(level) <= fileSize_;
}

unsigned char* DDSFilter::RawImageData(int level) const {
  if (!HoldsLevel(level)) return nullptr;
  std::int64_t const size = RawImageSize(level);
  // Returning true for a missing face leaves the zeros from newSurfaces in place.
  return newSurfaces(NumSurfaces(level), size, [&](int surface, std::uint8_t* bytes) {
    return !isStored(surface) ||
           stream_.readAt(_CalcMainImageSPos(surface, level), {bytes, bytes + size});
  });
}

unsigned char* DDSFilter::ImageData(int level) const {
  if (!HoldsLevel(level)) return nullptr;
  Region const whole{0, 0, Height(level), Width(level)};
  // Plain multiplication is enough: HoldsLevel has made sure that a row is at most INT_MAX bytes,
  // and rows is an int.
  return newSurfaces(NumSurfaces(level), BytesPerRow(level) * whole.rows,
                     [&](int surface, std::uint8_t* pixels) {
                       return ReadPixels(level, surface, whole, pixels);
                     });
}

bool DDSFilter::ReadPixels(int level, int surface, Region const& region,
                           std::uint8_t* pixels) const {
  if (!isStored(surface)) {
    // The buffer is the caller's and may hold anything, so a missing face is cleared here and
    // counts as success.
    std::fill_n(pixels, product(region.rows, region.columns) * BytesPerPixel(), 0);
    return true;
  }
  std::int64_t const position = _CalcMainImageSPos(surface, level);
  return IsCompressed() ? _DecompressImage(position, level, region, pixels)
                        : readRows(position, level, region, pixels);
}

bool DDSFilter::readRows(std::int64_t position, int level, Region const& region,
                         std::uint8_t* pixels) const {
  // The stride includes padding, while rowBytes covers just the region's pixels. With stride 16
  // and 3 bytes a pixel, row 2 and column 3 start 2 * 16 + 3 * 3 = 41 bytes in.
  std::int64_t const stride = storedRowBytes(level);
  std::size_t const rowBytes = product(region.columns, RawBytesPerPixel());
  position += region.row * stride + product(region.column, RawBytesPerPixel());
  // Without masks the rows go straight into the caller's buffer, so this one stays empty.
  std::vector<std::uint8_t> stored(masks_ ? rowBytes : 0);
  for (int row = 0; row < region.rows; ++row, position += stride) {
    if (!stream_.readAt(position, {masks_ ? stored.data() : pixels, rowBytes}))
      return false;
    if (masks_) masks_->_Transform2R8G8B8A8(stored.data(), region.columns, pixels);
    // Advances by delivered pixels, which may be wider than stored ones: 2 bytes become 4 through
    // masks_.
    pixels += product(region.columns, BytesPerPixel());
  }
  return true;
}

bool DDSFilter::_DecompressImage(std::int64_t position, int level, Region const& region,
                                 std::uint8_t* pixels) const {
  auto const [blockBytes, decode] = blockDecoderOf(pixels_.format);
  int const endColumn = region.column + region.columns;
  int const firstBlock = region.column / blockEdge;
  std::int64_t const rowBytes = product(region.columns, rgbaBytes);
  // Holds one row of the blocks that the region touches. Columns 3 to 8 end at 9, so blocks 0 to 2
  // are read.
  std::vector<std::uint8_t> blocks(
      product(blocksFor(endColumn) - firstBlock, blockBytes));
  position += product(firstBlock, blockBytes);

  for (int done = 0; done < region.rows;) {
    int const row = region.row + done;
    // Stops at the edge of the block or of the region. Five rows from row 6 are done as 2 (6 and
    // 7) and then 3 (8 to 10).
    int const rows = std::min(blockEdge - row % blockEdge, region.rows - done);
    // Dividing before multiplying is intended: it gives the number of the row of blocks.
    if (!stream_.readAt(position + row / blockEdge * storedRowBytes(level), blocks))
      return false;
    std::uint8_t const* block = blocks.data();
    std::uint8_t* to = pixels + done * rowBytes;
    for (int column = region.column; column < endColumn; block += blockBytes) {
      int const columns = std::min(blockEdge - column % blockEdge, endColumn - column);
      BlockPixels decoded;
      decode(block, decoded);
      // The first wanted pixel within the block: row 6 and column 3 give 2 * 4 + 3 = 11.
      Pixel const* const from =
          &decoded[row % blockEdge * blockEdge + column % blockEdge];
      // A length that the compiler knows is a single move.
      if (columns == blockEdge)
        for (int i = 0; i < rows; ++i)
          std::memcpy(to + i * rowBytes, from + i * blockEdge, blockEdge * rgbaBytes);
      else
        for (int i = 0; i < rows; ++i)
          std::memcpy(to + i * rowBytes, from + i * blockEdge, columns * rgbaBytes);
      // Column moves by what was copied, so after a partial first block it is on a block's edge,
      // in step with `block`.
      column += columns;
      to += columns * rgbaBytes;
    }
    done += rows;
  }
  return true;
}

}  // namespace DDS
