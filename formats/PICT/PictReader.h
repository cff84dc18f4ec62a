#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "formats/PICT/PictInterpreter.h"

/// The image that the copies of pixels in a PICT file make. It holds their unpacked rows
/// and composes its own from them as they are asked for.
class PictReader {
 public:
  /// Whether the file begins like a picture.
  static bool isPict(Orvi::FileSpecifier const& file);

  /// Throws when the file can't be opened.
  explicit PictReader(Orvi::FileSpecifier const& file);

  /// Whether the picture is whole and supported. Only then may the rest be called.
  bool isValid() const;
  void getDimensions(int& rows, int& columns) const;
  /// 8 for palette indexes, else 24.
  int bitsPerPixel() const;
  /// Red, green and blue of each index, when there are indexes.
  std::vector<std::uint8_t> getPalette() const;
  /// An index, or red, green, blue and 255, for each pixel.
  void readRow(int row, std::span<std::uint8_t> out) const;

 private:
  void readIndexes(int row, std::span<std::uint8_t> out) const;
  void readColours(int row, std::span<std::uint8_t> out) const;

  Pict::Picture picture_;
};
