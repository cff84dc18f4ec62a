/*
 * Models reading and storing in the eight orientations pixel by pixel, as a slow but simple
 * reference for images. placeOf maps a row and an index within it to a place in a box; read uses
 * it to fetch pixels and paste to store them, so the same orientation in both undoes the turn.
 * Both go through copy, which handles one-bit pixels and whole bytes.
 */
#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "core/base/BoundingBox.h"
#include "core/base/Orientation.h"
#include "core/model/DataModel.h"
#include "tests/support/Rows.h"

namespace testsupport {

/// The pixel of `box` that is pixel `i` of row `row` when the box is read or stored in an
/// orientation.
inline Orvi::Offset placeOf(Orvi::Orientation orientation, Orvi::BoundingBox const& box,
                            int row, int i) {
  auto const [x0, y0] = box.minimum;
  auto const [x1, y1] = box.maximum;
  // From 4 on, rows run along y, so `row` moves x and `i` moves y. In a box from (0, 0) to (9, 4),
  // pixel 1 of row 2 in orientation 6 is at (2, 3).
  switch (orientation) {
    case 0:
      return {x0 + i, y0 + row};
    case 1:
      return {x1 - i, y0 + row};
    case 2:
      return {x0 + i, y1 - row};
    case 3:
      return {x1 - i, y1 - row};
    case 4:
      return {x0 + row, y0 + i};
    case 5:
      return {x1 - row, y0 + i};
    case 6:
      return {x0 + row, y1 - i};
    default:
      return {x1 - row, y1 - i};
  }
}

/// Rows of pixels in one array, to compare images with.
struct PlainRows {
  using BitsPerPixel = Orvi::DataModel::BitsPerPixel;

  PlainRows(Orvi::Size newSize, BitsPerPixel newBits,
            std::vector<std::uint8_t> newRows = {})
      : size(newSize),
        bits(newBits),
        bytesPerRow(Orvi::DataModel::bytesPerRow(size.width, bits)),
        rows(std::move(newRows)) {
    // Missing rows become zeros and surplus bytes are cut off, so the other methods can rely on
    // the full length.
    rows.resize(static_cast<std::size_t>(size.height) * bytesPerRow);
  }

  static PlainRows random(Orvi::Size size, BitsPerPixel bits, unsigned seed) {
    PlainRows noise(size, bits);
    noise.rows = randomBytes(noise.rows.size(), seed);
    // Rows end in zeros.
    PlainRows image(size, bits);
    for (int y = 0; y < size.height; ++y)
      for (int x = 0; x < size.width; ++x) image.copy({x, y}, noise, {x, y});
    return image;
  }

  std::uint8_t* at(Orvi::Offset place) {
    // Multiplies before dividing, so one-bit pixels find their byte: x = 13 gives byte 1. The
    // place within the byte is left to the caller.
    return rows.data() + static_cast<std::size_t>(place.y) * bytesPerRow +
           static_cast<std::size_t>(place.x) * Orvi::DataModel::bitsPerPixel(bits) / 8;
  }
  std::uint8_t const* at(Orvi::Offset place) const {
    // The other overload just computes an address, so casting const away changes nothing.
    return const_cast<PlainRows*>(this)->at(place);
  }
  bool bit(Orvi::Offset place) const { return *at(place) >> (7 - place.x % 8) & 1; }

  void copy(Orvi::Offset to, PlainRows const& source, Orvi::Offset from) {
    if (bits != Orvi::DataModel::Bits1) {
      std::memcpy(at(to), source.at(from), Orvi::DataModel::bitsPerPixel(bits) / 8);
    } else {
      // Neighbours in the same byte keep their bits.
      std::uint8_t const mask = 0x80 >> to.x % 8;
      *at(to) = source.bit(from) ? *at(to) | mask : *at(to) & ~mask;
    }
  }

  /// The rows that reading a box in an orientation gives.
  PlainRows read(Orvi::BoundingBox const& box, Orvi::Orientation orientation) const {
    int const width = box.maximum.x - box.minimum.x + 1;
    int const height = box.maximum.y - box.minimum.y + 1;
    // The box's corners are both inside it. Orientations from 4 on deliver its columns as rows, so
    // width and height change places. Nothing is clipped here: the box must lie within these rows.
    PlainRows result(
        orientation < 4 ? Orvi::Size(width, height) : Orvi::Size(height, width), bits);
    for (int row = 0; row < result.size.height; ++row)
      for (int i = 0; i < result.size.width; ++i)
        result.copy({i, row}, *this, placeOf(orientation, box, row, i));
    return result;
  }

  using Chosen = std::function<bool(Orvi::Offset)>;

  /// Stores rows from `offset` on in an orientation, or those of their pixels that are
  /// chosen. What falls outside is left out.
  void paste(PlainRows const& input, Orvi::Offset offset, Orvi::Orientation orientation,
             Chosen const& chosen = {}) {
    auto const [width, height] = input.size;
    // The box is measured in this image, not in the input: 30 by 10 pixels stored at (5, 5) in
    // orientation 4 fill the box up to (14, 34).
    Orvi::BoundingBox const box(offset,
                                {offset.x + (orientation < 4 ? width : height) - 1,
                                 offset.y + (orientation < 4 ? height : width) - 1});
    for (int row = 0; row < height; ++row)
      for (int i = 0; i < width; ++i) {
        Orvi::Offset const to = placeOf(orientation, box, row, i);
        if (to.x < 0 || to.y < 0 || to.x >= size.width || to.y >= size.height) continue;
        // The choice is made by the pixel's place in the input, not by where it lands. An empty
        // function chooses everything.
        if (!chosen || chosen({i, row})) copy(to, input, {i, row});
      }
  }

  std::unique_ptr<MemoryRows> provider(Orvi::DataModel const& model) const {
    return std::make_unique<MemoryRows>(size, model, rows);
  }

  Orvi::Size size;
  BitsPerPixel bits;
  int bytesPerRow;
  std::vector<std::uint8_t> rows;
};

}  // namespace testsupport
