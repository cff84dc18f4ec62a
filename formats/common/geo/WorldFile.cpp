#include "formats/common/geo/WorldFile.h"

#include <algorithm>
#include <cstring>
#include <numbers>

#include "core/base/PathParts.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/CorrelationUtils.h"

std::array<std::wstring, 2> WorldFile::extensionsFor(std::wstring const& image) {
  // "tif" becomes "tfw", or "tiw".
  std::size_t const letters = image.size();
  std::wstring shortened = image.substr(0, letters < 2 ? 0 : letters - 2);
  if (letters >= 2) shortened += image.back();
  bool const isInCapitals = std::ranges::none_of(
      image, [](wchar_t letter) { return Orvi::capitalLetter(letter) != letter; });
  wchar_t const w = isInCapitals ? L'W' : L'w';
  return {shortened + w, image.substr(0, letters == 0 ? 0 : letters - 1) + w};
}

std::optional<WorldFile> WorldFile::parse(char const* text) {
  WorldFile world;
  for (double* term : {&world.a, &world.d, &world.b, &world.e, &world.c, &world.f}) {
    if (!text) return std::nullopt;
    text += std::strspn(text, " \t\r\n");  // empty lines count for nothing
    auto const number = CodecSupport::decimalOf(text);
    if (!number) return std::nullopt;
    *term = *number;
    text = CorrelationUtils::getNextWordPtr(text);
  }
  if (world.b * world.d < 0) world.b = -world.b;
  return world;
}

WorldFile::Placement WorldFile::placement(int rows, int columns) const {
  auto const at = [this](double column, double row) -> Orvi::Vector2d {
    return {a * column + b * row + c, d * column + e * row + f};
  };
  // Pixels are areas: the image's outer corners lie half a pixel beyond the centres.
  Orvi::Vector2d const lowerLeft = at(-0.5, rows - 0.5);
  Orvi::Vector2d const bottom = at(columns - 0.5, rows - 0.5) - lowerLeft;
  Orvi::Vector2d const side = at(-0.5, -0.5) - lowerLeft;
  double const angle = bottom.angleTo(Orvi::Vector2d(1.0, 0.0));
  return {lowerLeft,
          {bottom.length() / columns, side.length() / rows},
          bottom.y < 0 ? 2 * std::numbers::pi - angle : angle};
}
