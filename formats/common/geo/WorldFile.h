#pragma once

#include <array>
#include <optional>
#include <string>

#include "core/base/Vector2d.h"

/// The six numbers of a world file: the centre of the pixel in `column` and `row` lies at
/// (a column + b row + c, d column + e row + f).
struct WorldFile {
  /// The same in the terms of a correlation.
  struct Placement {
    Orvi::Vector2d lowerLeft;  // outer corner
    Orvi::Vector2d resolution;
    double rotation;
  };

  /// Those that it can have beside an image of that extension. The first is written.
  static std::array<std::wstring, 2> extensionsFor(std::wstring const& image);

  /// None unless six lines begin with numbers. `text` is terminated.
  static std::optional<WorldFile> parse(char const* text);

  /// Of an image of at least one pixel.
  Placement placement(int rows, int columns) const;

  double a, d, b, e, c, f;  // in the order of the lines
};
