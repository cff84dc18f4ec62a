#pragma once

#include <optional>
#include <string>
#include <vector>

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

  /// What some programs call it whatever the image's extension.
  static constexpr wchar_t ofAnyImage[] = L"wld";

  /// Those that it can have beside the image of that path and extension. The first that
  /// is there counts, and the first of all is written. Beside another image of the same
  /// name, which has or will have the extension `neighbour`, their order can differ.
  static std::vector<std::wstring> extensionsFor(std::wstring const& image,
                                                 std::wstring const& extension,
                                                 std::wstring const& neighbour = {});

  /// Whether the extensions are "tiff" and "tif", or "jpeg" and "jpg": then images of the
  /// same name can have one world file.
  static bool areTwins(std::wstring const& longer, std::wstring const& shorter);

  /// None unless six lines begin with numbers. `text` is terminated.
  static std::optional<WorldFile> parse(char const* text);

  /// Of an image of at least one pixel.
  Placement placement(int rows, int columns) const;

  double a, d, b, e, c, f;  // in the order of the lines
};
