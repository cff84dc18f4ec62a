/*
 * Keeps the pixels an image is expected to have as packed rows in plain memory, so that a test can
 * change both alike and compare them afterwards. Content starts as zeros, random bytes or what
 * readBack collects from an image; paste and region move it around, and provider and frame hand it
 * to the code under test. Comparison is bytewise over whole rows, so fillRandomly and readBack
 * zero the bits behind the last pixel of each row.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>
#include <random>
#include <vector>

#include "core/base/Offset.h"
#include "core/base/Size.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "core/model/DataModel.h"
#include "tests/support/MemoryCodec.h"
#include "tests/support/Rows.h"

namespace testsupport {

/// What an image should look like: its rows in plain memory.
class PlainImage {
 public:
  PlainImage(Orvi::Size newSize, Orvi::DataModelAttributes::BitsPerPixel bits)
      : size(newSize),
        bitsPerPixel(bits),
        bytesPerRow(Orvi::DataModel::bytesPerRow(newSize.width, bits)),
        rows(static_cast<std::size_t>(bytesPerRow) * newSize.height) {}

  void fillRandomly(std::mt19937& random) {
    for (std::uint8_t& byte : rows) byte = static_cast<std::uint8_t>(random());
    clearPadding();
  }

  /// The bits of one pixel.
  std::vector<bool> pixel(int x, int y) const {
    int const bits = Orvi::DataModel::bitsPerPixel(bitsPerPixel);
    std::vector<bool> result;
    // Bits count from the most significant one of a byte: pixel 10 of a one-bit row is in byte 1,
    // shifted right by 5.
    for (std::size_t i = 0, at = std::size_t(x) * bits; i < std::size_t(bits); ++i, ++at)
      result.push_back(rows[std::size_t(y) * bytesPerRow + at / 8] >> (7 - at % 8) & 1);
    return result;
  }
  void setPixel(int x, int y, std::vector<bool> const& value) {
    // The value's length serves as the pixel size, so it must have as many bits as a pixel of this
    // image.
    std::size_t at = std::size_t(x) * value.size();
    for (bool const bit : value) {
      std::uint8_t& byte = rows[std::size_t(y) * bytesPerRow + at / 8];
      // The byte above is chosen before `at` moves on; bit 10 gives byte 1 and mask 0x20.
      std::uint8_t const mask = static_cast<std::uint8_t>(0x80 >> at++ % 8);
      byte = static_cast<std::uint8_t>(bit ? byte | mask : byte & ~mask);
    }
  }
  void paste(PlainImage const& other, Orvi::Offset at) {
    // One-bit pixels may share bytes with neighbours that must stay, so they go one by one; wider
    // ones are copied as bytes. Both images need the same depth.
    int const bits = Orvi::DataModel::bitsPerPixel(bitsPerPixel);
    int const first = std::max(0, -at.x);
    // Clips to both images: 100 columns pasted at x = -30 into 50 columns give first = 30 and end
    // = 80, which land in columns 0 to 49. With no overlap, end is not above first and nothing is
    // copied.
    int const end = std::min(other.size.width, size.width - at.x);
    for (int y = std::max(0, -at.y); y < other.size.height && at.y + y < size.height; ++y)
      if (bits == 1)
        for (int x = first; x < end; ++x) setPixel(at.x + x, at.y + y, other.pixel(x, y));
      else if (first < end)
        std::memcpy(
            &rows[std::size_t(at.y + y) * bytesPerRow + (at.x + first) * bits / 8],
            &other.rows[std::size_t(y) * other.bytesPerRow + first * bits / 8],
            std::size_t(end - first) * bits / 8);
  }
  PlainImage region(Orvi::Size part, Orvi::Offset at) const {
    PlainImage result(part, bitsPerPixel);
    // The negated offset moves the wanted corner to the origin. What lies outside this image stays
    // zero in the result.
    result.paste(*this, {-at.x, -at.y});
    return result;
  }

  Orvi::DataModel model() const {
    return {Orvi::DataModelAttributes::DataUnsigned, bitsPerPixel,
            Orvi::DataModel::bitsPerPixel(bitsPerPixel)};
  }
  /// The same as a frame in a file.
  StoredFrame frame() const {
    Orvi::DataModel const pixels = model();
    return {.rows = size.height,
            .columns = size.width,
            .model = pixels.dataModelType(),
            .bitsPerPixel = bitsPerPixel,
            .bitsUsed = pixels.bitsUsedPerPixel(),
            .pixels = rows,
            .bytesPerRow = bytesPerRow};
  }
  /// New rows, for whoever consumes them.
  Orvi::RowProviderInterface* provider() const {
    return new MemoryRows(size, model(), rows);
  }

  bool operator==(PlainImage const& other) const {
    return size == other.size && rows == other.rows;
  }

  Orvi::Size size;
  Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel;
  int bytesPerRow;
  // Declared after bytesPerRow, because its initializer computes its length from that member.
  std::vector<std::uint8_t> rows;

 private:
  friend PlainImage readBack(Orvi::Image const&, Orvi::Size, Orvi::Offset, int);

  void clearPadding() {
    // In a one-bit row of 13 pixels, bits 13 to 15 and those of further padding bytes are cleared.
    std::size_t const used =
        std::size_t(size.width) * Orvi::DataModel::bitsPerPixel(bitsPerPixel);
    for (int y = 0; y < size.height; ++y)
      for (std::size_t at = used; at < std::size_t(bytesPerRow) * 8; ++at)
        rows[std::size_t(y) * bytesPerRow + at / 8] &=
            static_cast<std::uint8_t>(~(0x80 >> at % 8));
  }
};

/// A region as the image delivers it, without what the padding of its rows holds.
inline PlainImage readBack(Orvi::Image const& image, Orvi::Size size, Orvi::Offset at,
                           int orientation = 0) {
  std::unique_ptr<Orvi::RowProviderInterface> rows(
      Orvi::Internal::getRep(&image)->read(size, at, orientation));
  // Size and depth come from the provider, since an orientation that swaps the axes delivers other
  // dimensions than were asked for. They are taken before the provider is moved away.
  PlainImage result(rows->size(), rows->dataModel()->bitsPerPixel());
  result.rows = collectRows(std::move(rows));
  result.clearPadding();
  return result;
}

inline PlainImage readBack(Orvi::Image const& image) {
  return readBack(image, Orvi::Internal::getRep(&image)->size(), {});
}

}  // namespace testsupport
