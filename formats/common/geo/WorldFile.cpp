/*
 * Names the world files of an image, parses their six numbers and turns them into a placement.
 * `extensionsFor` lists the names in the order in which they are to be tried. `parse` fills the
 * terms of x = a * column + b * row + c and y = d * column + e * row + f, and `placement` derives
 * corner, pixel size and rotation from them.
 */
#include "formats/common/geo/WorldFile.h"

#include <algorithm>
#include <cstring>
#include <numbers>

#include "core/base/PathParts.h"
#include "core/codec/SideFileFinder.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/CorrelationUtils.h"

namespace {

std::wstring inSmallLetters(std::wstring text) {
  std::ranges::transform(text, text.begin(), Orvi::smallLetter);
  return text;
}

/// Empty for those that have none.
std::wstring shorterTwin(std::wstring const& extension) {
  std::wstring const small = inSmallLetters(extension);
  return small == L"tiff" ? L"tif" : small == L"jpeg" ? L"jpg" : L"";
}

}  // namespace

bool WorldFile::areTwins(std::wstring const& longer, std::wstring const& shorter) {
  // The order of the arguments matters: "jpeg" and "jpg" are twins, "jpg" and "jpeg" are not.
  // Without the test for empty, "png" and no extension at all would match.
  std::wstring const twin = shorterTwin(longer);
  return !twin.empty() && inSmallLetters(shorter) == twin;
}

std::vector<std::wstring> WorldFile::extensionsFor(std::wstring const& image,
                                                   std::wstring const& extension,
                                                   std::wstring const& neighbour) {
  std::size_t const letters = extension.size();
  if (letters == 0) return {ofAnyImage};
  bool const isInCapitals = std::ranges::none_of(
      extension, [](wchar_t letter) { return Orvi::capitalLetter(letter) != letter; });
  wchar_t const w = isInCapitals ? L'W' : L'w';
  // "tif" becomes "tfw", or "tiw".
  std::wstring shortened = extension.substr(0, letters < 2 ? 0 : letters - 2);
  if (letters >= 2) shortened += extension.back();
  // Other programs write the last one, beside PNG, JPEG, GIF and BMP.
  std::vector<std::wstring> names{shortened + w, extension.substr(0, letters - 1) + w,
                                  ofAnyImage};

  std::wstring const twin = shorterTwin(extension);
  if (twin.empty()) return names;
  // Others know "map.jgw" and "map.jpegw" beside "map.jpeg", and the first is that of
  // "map.jpg" where there is one.
  names.insert(names.begin(), extension + w);
  Orvi::FileSpecifier there;
  bool const hasTwin =
      areTwins(extension, neighbour) ||
      Orvi::SideFileFinder::exists(Orvi::withoutExtension(image), twin, there);
  // For "jpeg" alone this gives jgw, jpegw, jpgw, jpew and the general name; with a twin, jgw goes
  // to the end.
  names.insert(hasTwin ? names.end() : names.begin(),
               std::wstring{extension.front(), extension.back(), w});
  return names;
}

std::optional<WorldFile> WorldFile::parse(char const* text) {
  WorldFile world;
  // The lines of a world file come in this order, not in that of the letters.
  for (double* term : {&world.a, &world.d, &world.b, &world.e, &world.c, &world.f}) {
    if (!text) return std::nullopt;
    text += std::strspn(text, " \t\r\n");  // empty lines count for nothing
    auto const number = CodecSupport::decimalOf(text);
    if (!number) return std::nullopt;
    *term = *number;
    text = CorrelationUtils::getNextWordPtr(text);
  }
  // Rows and columns are to meet at right angles: with a = 2, d = 1 and e = -2 that takes b = 1,
  // so -1 changes its sign.
  if (world.b * world.d < 0) world.b = -world.b;
  return world;
}

WorldFile::Placement WorldFile::placement(int rows, int columns) const {
  auto const at = [this](double column, double row) -> Orvi::Vector2d {
    return {a * column + b * row + c, d * column + e * row + f};
  };
  // Pixels are areas: the image's outer corners lie half a pixel beyond the centres.
  Orvi::Vector2d const lowerLeft = at(-0.5, rows - 0.5);
  // With a = 2, e = -2, c = 101, f = 199 and no rotation, 50 rows and 100 columns put the corner
  // at (100, 100). The bottom is 200 long and the side 100, so pixels are 2 by 2.
  Orvi::Vector2d const bottom = at(columns - 0.5, rows - 0.5) - lowerLeft;
  Orvi::Vector2d const side = at(-0.5, -0.5) - lowerLeft;
  // The angle alone doesn't tell up from down; a bottom edge that falls by a quarter turn is
  // therefore counted as three quarters.
  double const angle = bottom.angleTo(Orvi::Vector2d(1.0, 0.0));
  return {lowerLeft,
          {bottom.length() / columns, side.length() / rows},
          bottom.y < 0 ? 2 * std::numbers::pi - angle : angle};
}
