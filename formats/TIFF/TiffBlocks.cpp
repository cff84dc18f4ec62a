#include "formats/TIFF/TiffBlocks.h"

#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/base/ORVIException.h"
#include "core/model/DataModel.h"

namespace {

/// What libtiff makes of colours that only it converts.
TiffLayout convertedLayout() {
  TiffLayout layout;
  layout.photometric = TiffLayout::Rgb;
  layout.bitsPerSample = 8;
  layout.samplesPerPixel = 4;
  layout.extraSamples = {TiffLayout::UnassociatedAlpha};
  layout.model = Orvi::DataModelAttributes::TypeRgb;
  layout.bits = Orvi::DataModelAttributes::Bits32;
  return layout;
}

}  // namespace

TiffBuffer::TiffBuffer(std::int64_t bytes) {
  if (bytes > 0 && bytes <= std::numeric_limits<std::int32_t>::max())
    bytes_.reset(
        static_cast<std::uint8_t*>(std::calloc(1, static_cast<std::size_t>(bytes))));
  if (!bytes_)
    throw new Orvi::ORVIException(Orvi::AsciiStringBuffer("Allocation failed!"));
}

TiffBlocks::TiffBlocks(TiffHandle& handle, TiffLayout const& layout, int sample)
    : handle_(handle),
      layout_(layout),
      pixels_(layout.needsConversion() ? convertedLayout() : layout, sample),
      width_(layout.isTiled ? layout.tileWidth : layout.columns),
      length_(layout.isTiled ? layout.tileLength : layout.rowsPerStrip),
      lineBytes_((width_ * pixels_.pixelBits() + 7) / 8),
      planeBytes_(lineBytes_ * length_),
      blank_(layout.isCcitt() && layout.photometric == TiffLayout::BlackIsZero ? 0xFF
                                                                               : 0) {}

bool TiffBlocks::read(std::int64_t row, std::int64_t column, std::uint8_t* block) const {
  // Nothing of another block stays where this one has no data.
  std::memset(block, blank_, static_cast<std::size_t>(bytes()));
  std::scoped_lock const lock(handle_.lock());
  bool const isRead = layout_.needsConversion() ? convert(row, column, block)
                                                : decode(row, column, block);
  if (!isRead) std::memset(block, blank_, static_cast<std::size_t>(bytes()));
  return isRead;
}

bool TiffBlocks::decode(std::int64_t row, std::int64_t column,
                        std::uint8_t* block) const {
  tiff* const handle = handle_.get();
  auto const x = static_cast<std::uint32_t>(column);
  auto const y = static_cast<std::uint32_t>(row);
  for (int const plane : pixels_.planes()) {
    auto const sample = static_cast<std::uint16_t>(plane);
    std::uint32_t const index = layout_.isTiled ? TIFFComputeTile(handle, x, y, 0, sample)
                                                : TIFFComputeStrip(handle, y, sample);
    // Blocks without data are left out of some files.
    bool const isThere = TIFFGetStrileByteCount(handle, index) != 0 ||
                         TIFFGetStrileOffset(handle, index) != 0;
    if (isThere) {
      tmsize_t const got = layout_.isTiled
                               ? TIFFReadEncodedTile(handle, index, block, planeBytes_)
                               : TIFFReadEncodedStrip(handle, index, block, planeBytes_);
      if (got < 0 && !layout_.isCcitt()) return false;
    }
    block += planeBytes_;
  }
  return true;
}

bool TiffBlocks::convert(std::int64_t row, std::int64_t column,
                         std::uint8_t* block) const {
  TIFFRGBAImage image;
  char message[1024];
  if (!TIFFRGBAImageBegin(&image, handle_.get(), 1, message)) return false;
  image.req_orientation = image.orientation;
  image.row_offset = static_cast<int>(row);
  image.col_offset = static_cast<int>(column);
  std::int64_t const columns = std::min(width_, layout_.columns - column);
  std::int64_t const rows = std::min(length_, layout_.rows - row);
  bool const isRead = TIFFRGBAImageGet(&image, reinterpret_cast<std::uint32_t*>(block),
                                       static_cast<std::uint32_t>(columns),
                                       static_cast<std::uint32_t>(rows)) != 0;
  TIFFRGBAImageEnd(&image);
  // A tile at the right edge came without its columns outside.
  if (columns < width_)
    for (std::int64_t line = rows - 1; line > 0; --line)
      std::memmove(block + line * lineBytes_, block + line * columns * 4,
                   static_cast<std::size_t>(columns) * 4);
  return isRead;
}

bool TiffBlocks::readPixels(std::int64_t row, std::int64_t column,
                            std::uint8_t* pixels) const {
  std::int64_t const rowBytes =
      (width_ * Orvi::DataModel::bitsPerPixel(layout_.bits) + 7) / 8;
  std::int64_t const inside = std::clamp<std::int64_t>(layout_.rows - row, 0, length_);
  auto const clearFrom = [&](std::int64_t line) {
    std::memset(pixels + line * rowBytes, 0,
                static_cast<std::size_t>((length_ - line) * rowBytes));
  };
  if (column >= layout_.columns || inside == 0) {
    clearFrom(0);
    return false;
  }
  if (pixels_.areStoredSo()) {
    bool const isRead = read(row, column, pixels);
    clearFrom(isRead ? inside : 0);
    return isRead;
  }
  TiffBuffer const block(bytes());
  bool const isRead = read(row, column, block.data());
  clearFrom(0);
  for (std::int64_t line = 0; isRead && line < inside; ++line)
    deliver(block.data(), line, 0, width_, pixels + line * rowBytes, 0);
  return isRead;
}

void TiffBlocks::deliver(std::uint8_t const* block, std::int64_t line, std::int64_t first,
                         std::int64_t count, std::uint8_t* row, std::int64_t at) const {
  std::array<std::uint8_t const*, 8> lines;
  std::size_t const planes = pixels_.planes().size();
  for (std::size_t i = 0; i < planes; ++i)
    lines[i] = block + static_cast<std::int64_t>(i) * planeBytes_ + line * lineBytes_;
  pixels_.deliver({lines.data(), planes}, first, count, row, at);
}
