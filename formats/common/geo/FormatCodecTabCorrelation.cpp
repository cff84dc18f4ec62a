/*
 * Places an image on the map by control points, each of which ties a ground position to a column
 * and a row. The constructor looks for the file; `readCorrelation` then collects the points from
 * its lines and fits x against columns and y against rows, each by itself. From the two fits come
 * the resolution and the insertion point, while the rotation is set to 0. The number of rows must
 * be set before reading, as the lower edge depends on it.
 */
#include "formats/common/geo/FormatCodecTabCorrelation.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "formats/common/CodecSupport.h"
#include "formats/common/geo/CorrelationUtils.h"
#include "formats/common/io/OrviFormatsUtility.h"

namespace {

constexpr std::int64_t maxFileBytes = 1048575;
constexpr std::size_t maxPoints = 100;

struct ControlPoint {
  double x, y;
  int column, row;
};

void skipBlanks(std::string_view& text) {
  // Text of nothing but blanks gives npos; taking the smaller of that and the size empties the
  // view.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\v\f"), text.size()));
}

bool takeMark(std::string_view& text, char mark) {
  skipBlanks(text);
  if (!text.starts_with(mark)) return false;
  text.remove_prefix(1);
  return true;
}

/// A pixel position, cut to an integer.
std::optional<int> takePixel(std::string_view& text) {
  auto const number = CodecSupport::takeDouble(text);
  // Checked before the cast, which is undefined for a number too large for an int; 12.9 becomes
  // 12.
  if (!number || std::abs(*number) > INT_MAX) return std::nullopt;
  return static_cast<int>(*number);
}

/// "(x, y) (column, row)"; what follows the row doesn't matter.
std::optional<ControlPoint> parse(std::string_view line) {
  if (!takeMark(line, '(')) return std::nullopt;
  auto const x = CodecSupport::takeDouble(line);
  if (!x || !takeMark(line, ',')) return std::nullopt;
  auto const y = CodecSupport::takeDouble(line);
  if (!y || !takeMark(line, ')') || !takeMark(line, '(')) return std::nullopt;
  auto const column = takePixel(line);
  if (!column || !takeMark(line, ',')) return std::nullopt;
  auto const row = takePixel(line);
  if (!row) return std::nullopt;
  return ControlPoint{*x, *y, *column, *row};
}

std::vector<ControlPoint> pointsIn(std::vector<std::uint8_t> bytes) {
  // `returnALine` gets no length and needs a line buffer as large as the text, so the closing zero
  // is added before that buffer is sized.
  bytes.push_back(0);
  std::string lineBuffer(bytes.size(), '\0');
  char* text = reinterpret_cast<char*>(bytes.data());
  char* line = lineBuffer.data();

  std::vector<ControlPoint> points;
  while (points.size() < maxPoints && CorrelationUtils::returnALine(text, line)) {
    std::string_view content(line);
    content.remove_prefix(std::min(content.find_first_not_of(' '), content.size()));
    if (content.starts_with('!') ||
        OrviFormatsUtility::astrnicmp(content.data(), "type", 4) == 0)
      continue;
    if (auto const point = parse(content)) points.push_back(*point);
  }
  return points;
}

/// One direction of the map: pixels per map unit, and where pixel 0 lies.
struct Axis {
  double perUnit, origin;
};

// Needs at least one point. Column 0 at x 1000 and column 200 at x 1100 give 200 / 100 = 2 pixels
// per unit and an origin of 1000. If the two outermost points don't differ in both pixel and map
// position, the `perUnit` passed in stays.
Axis fit(std::vector<ControlPoint> const& points, double ControlPoint::*map,
         int ControlPoint::*pixel, double perUnit) {
  ControlPoint const& first = points.front();
  // Points are placed by hand: the longer the way between two, the less that counts.
  auto const [least, most] = std::ranges::minmax_element(points, {}, pixel);
  double const pixels = static_cast<double>((*most).*pixel) - (*least).*pixel;
  double const distance = (*most).*map - (*least).*map;
  if (distance != 0 && pixels != 0) perUnit = pixels / distance;
  // A point on pixel 0 gives the origin directly. Otherwise it is worked back from the first
  // point: column 50 at x 1025 with 2 pixels per unit gives 1025 - 50 / 2 = 1000.
  auto const atZero =
      std::find_if(points.begin(), points.end(),
                   [&](ControlPoint const& point) { return point.*pixel == 0; });
  double const origin =
      atZero != points.end() ? (*atZero).*map : first.*map - 1 / perUnit * first.*pixel;
  return {perUnit, origin};
}

}  // namespace

FormatCodecTabCorrelation::FormatCodecTabCorrelation(Orvi::ImageFormatCodec const& codec,
                                                     Orvi::FileSpecifier const& image,
                                                     Orvi::FindFileInterface* finder)
    : SideFileOwner(image) {
  name_ = CodecSupport::codecText(15119);
  description_ = CodecSupport::codecText(15120);
  fileExtension_ = Orvi::StringBuffer(L".tab");
  valid_ = SideFile::find(codec, image, L".tab", finder, fileSpecifier_);
  regeneratePathAndNameFromFileSpec();
  if (valid_) found = SideFile::contentOf(fileSpecifier_, maxFileBytes);
}

FormatCodecTabCorrelation::FormatCodecTabCorrelation(
    FormatCodecTabCorrelation const& other) = default;

FormatCodecTabCorrelation::~FormatCodecTabCorrelation() = default;

Orvi::FormatCodecPropertyInterface* FormatCodecTabCorrelation::clone() const {
  return new FormatCodecTabCorrelation(*this);
}

void FormatCodecTabCorrelation::readCorrelation() {
  if (!valid_) return;
  valid_ = false;
  if (rows_ < 1) return;
  auto const points = pointsIn(SideFile::take(found, fileSpecifier_, maxFileBytes));
  if (points.empty()) return;
  Axis const x = fit(points, &ControlPoint::x, &ControlPoint::column, resolution_.x);
  Axis const y = fit(points, &ControlPoint::y, &ControlPoint::row, resolution_.y);

  // Points name pixel centres; the insertion point is the outer lower left corner. Rows
  // go down while the map goes up, so `y.perUnit` is negative for an upright image.
  insertionPoint_.x = x.origin - 1 / x.perUnit * 0.5;
  // With 100 rows, row 0 at y 2000 and -2 pixels per unit, this is 2000 - 50 + 0.25 = 1950.25, the
  // lower edge of the last row.
  insertionPoint_.y = y.origin + rows_ * (1 / y.perUnit) - 1 / y.perUnit * 0.5;
  // A resolution is a size, so the sign of the direction is dropped.
  auto const unitsPerPixel = [](double perUnit) {
    return perUnit == 0 ? 1.0 : 1 / std::abs(perUnit);
  };
  resolution_.set(unitsPerPixel(x.perUnit), unitsPerPixel(y.perUnit));
  rotation_ = 0;
  scale_.set(1.0, 1.0);
  resolutionUnits_ = NoUnits;
  valid_ = true;
}
