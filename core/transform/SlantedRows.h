#pragma once

#include <vector>

#include "core/base/ImagePixel.h"
#include "core/image/TiledImage.h"

namespace Orvi {

/// Rows that climb or fall across a tiled image: each takes every column from a row of
/// its own. Keeps only what lies between the rows of neighbouring columns.
class SlantedRows {
 public:
  /// Row `row` takes column x from the image's row `row + offsets[x]`. Neighbouring
  /// offsets differ little.
  SlantedRows(TiledImage const& image, std::vector<int> offsets, ImagePixel const& fill);

  /// Outside the image lies the fill. No row may lie above the one read before.
  void read(int row, unsigned char* pixels);

 private:
  /// The columns of a tile, and the lines of it at hand.
  struct Strip {
    int firstColumn, numColumns;
    int leastOffset, mostOffset;
    int firstLine = 0, numLines = 0;
    std::vector<unsigned char> lines = {};
  };

  void readLines(Strip& strip, int row);
  template <typename Pixel>
  void pick(Strip const& strip, int row, unsigned char* pixels) const;
  void pickBits(Strip const& strip, int row, unsigned char* pixels) const;

  TiledImage const& image_;
  std::vector<int> offsets_;
  std::vector<std::ptrdiff_t>
      places_;  // of the columns, from the line of the least offset on
  ImagePixel fill_;
  std::vector<Strip> strips_;
};

}  // namespace Orvi
