/*
 * Reads a grid of numbers from text, one row at a time. The constructor takes the header from the
 * start of the file, finds where the cells begin and scans them to choose between int and float; a
 * failure in the header or the scan leaves the grid unusable. All reading of cells goes through
 * forEachCell, which moves the shared token cursor and notes where the next row starts. getLine
 * relies on those notes, and extends them when a row further down is wanted.
 */
#include "formats/AAIGrid/AAIGridFile.h"

#include <algorithm>
#include <climits>

#include "formats/common/CodecSupport.h"

using AAIGrid::numberOf;
using CodecSupport::KeywordText;
using FixedFields::isLetter;

namespace {

constexpr std::int64_t headerBytes = 1024;
constexpr double defaultNoData = -9999;
constexpr char const* allKeywords[] = {"ncols",     "nrows",       "cellsize",
                                       "xllcorner", "yllcorner",   "xllcenter",
                                       "yllcenter", "NODATA_value"};

// Keywords are looked for in the first 1024 bytes only. A failed read gives empty text.
std::string headerText(FormatStreamIo const& file) {
  std::string text(std::clamp<std::int64_t>(file.size(), 0, headerBytes), '\0');
  if (!file.readAt(0, {reinterpret_cast<std::uint8_t*>(text.data()), text.size()}))
    return {};
  // Going through c_str ends the text at its first zero byte.
  return text.c_str();
}

}  // namespace

// This is looser than readHeader, which also refuses a header with both corner and centre, or with
// a comma in a number.
bool AAIGridFile::isAAIGridFormat(Orvi::FileSpecifier const& file) {
  auto const stream = CodecSupport::openFile(file);
  if (!stream) return false;
  KeywordText const keywords(headerText(*stream));
  return keywords.has("ncols") && keywords.has("nrows") && keywords.has("cellsize") &&
         ((keywords.has("xllcorner") && keywords.has("yllcorner")) ||
          (keywords.has("xllcenter") && keywords.has("yllcenter")));
}

AAIGridFile::AAIGridFile(Orvi::FileSpecifier const& file) : FormatStreamIo(file) {
  std::string const text = headerText(*this);
  KeywordText const keywords(text);
  if (!readHeader(keywords)) return;
  findDataStart(text, keywords);
  isUsable_ = decideDataType();
}

bool AAIGridFile::readHeader(KeywordText const& keywords) {
  char const* const columns = keywords.value("ncols");
  char const* const rows = keywords.value("nrows");
  char const* const cellSize = keywords.value("cellsize");
  bool const hasCorner = keywords.value("xllcorner") && keywords.value("yllcorner");
  bool const hasCentre = keywords.value("xllcenter") && keywords.value("yllcenter");
  // Equal flags mean that neither pair is complete or that both are, and then the origin is
  // missing or ambiguous.
  if (!columns || !rows || !cellSize || hasCorner == hasCentre) return false;
  for (char const* const keyword : allKeywords)
    if (char const* const value = keywords.value(keyword);
        value && AAIGrid::hasCommaInNumber(value))
      return false;

  header_.setCols(CodecSupport::intOf(columns));
  header_.setRows(CodecSupport::intOf(rows));
  header_.setCellSize(CodecSupport::doubleOf(cellSize));
  // The centre lies half a cell inside the corner: a centre of 5 with cells of 10 gives 5 + 10 *
  // -0.5 = 0.
  auto const corner = [&](char const* ofCorner, char const* ofCentre) {
    if (hasCorner) return CodecSupport::doubleOf(keywords.value(ofCorner));
    return CodecSupport::doubleOf(keywords.value(ofCentre)) +
           header_.getCellSize() * -0.5;
  };
  header_.setXLLCorner(corner("xllcorner", "xllcenter"));
  header_.setYLLCorner(corner("yllcorner", "yllcenter"));

  // The token is kept as written because cells are compared with it as text.
  if (char const* const noData = keywords.value("NODATA_value")) noDataToken_ = noData;
  header_.setNoDataValue(noDataToken_.empty() ? defaultNoData : numberOf(noDataToken_));
  // A row of 4-byte cells must have a size that fits an int. Each cell takes at least one byte of
  // text, so a grid with more cells than the file has bytes is refused; the product is taken in 64
  // bits because 100000 * 100000 overflows an int.
  return header_.getCellSize() != 0 && getWidth() >= 1 && getHeight() >= 1 &&
         getWidth() <= INT_MAX / 4 && std::int64_t{getWidth()} * getHeight() <= size();
}

/// Lines of keywords that we don't know are passed.
void AAIGridFile::findDataStart(std::string const& text, KeywordText const& keywords) {
  std::size_t lineEnd = 0;
  for (char const* const keyword : allKeywords)
    lineEnd = std::max(lineEnd, keywords.valueEnd(keyword));
  // The search ends when no line feed is left, npos being the largest value, or when the only one
  // left is the last character of the text.
  for (; (lineEnd = text.find('\n', lineEnd)) < text.size() - 1; ++lineEnd) {
    auto const start = static_cast<std::int64_t>(lineEnd + 1);
    tokens_.seek(start);
    std::string_view const first = tokens_.next();
    // A letter marks an unknown keyword, unless the word stands for a non-finite number, which is
    // a cell.
    if (first.empty() || !isLetter(first[0]) || AAIGrid::namesNonFinite(first)) {
      rowStarts_.push_back(start);
      return;
    }
  }
}

/// Calls `use(token, column)` for the cells of a row whose start is known, until it
/// answers false. True when the row was read to its end.
template <typename Use>
bool AAIGridFile::forEachCell(int row, Use use) {
  // The row's start must be in rowStarts_ already.
  tokens_.seek(rowStarts_[row]);
  for (int column = 0, width = getWidth(); column < width; ++column) {
    std::string_view const token = tokens_.next();
    if (token.empty() || !use(token, column)) return false;
  }
  // Only a row read to its end tells where the next begins. After the last row this adds one start
  // more than there are rows.
  if (row + 1 == std::ssize(rowStarts_)) rowStarts_.push_back(tokens_.position());
  return true;
}

/// One fraction anywhere makes all cells floats. False when the cells end before there
/// was any value, or one has a comma.
bool AAIGridFile::decideDataType() {
  // Integer cells have to hold the no-data value as an int, so 1e10 makes the grid float before
  // any cell is seen.
  bool const holdsNoData =
      getNoDataValue() >= INT_MIN && getNoDataValue() <= INT_MAX;  // not NaN either
  if (!holdsNoData) dataType_ = FloatCells;
  if (rowStarts_.empty()) return true;
  bool hasValue = false, hasComma = false;
  // A no-data token is passed over before its form is judged, so "-9999.0" as the marker doesn't
  // turn a grid of whole numbers into floats. The first value of a float grid ends the scan, as
  // nothing more can change.
  auto const look = [&](std::string_view token, int) {
    if (hasValue && !AAIGrid::needsFloat(token)) return true;
    if (token == noDataToken_) return true;
    hasValue = true;
    if (AAIGrid::needsFloat(token)) {
      dataType_ = FloatCells;
      hasComma = AAIGrid::hasCommaInNumber(token);
    }
    return dataType_ == IntegerCells;
  };
  // A row that stops early is either the end of the scan or the end of the cells; a grid cut short
  // stays usable if it had a value.
  for (int row = 0; row < getHeight(); ++row)
    if (!forEachCell(row, look)) return hasValue && !hasComma;
  return true;
}

bool AAIGridFile::getLine(int row, void* out) {
  if (!isUsable_ || row < 0 || row >= getHeight() || rowStarts_.empty()) return false;
  // Behind "1,2" nobody knows which cell is which.
  auto const pass = [](std::string_view token, int) {
    return !AAIGrid::hasCommaInNumber(token);
  };
  // With the starts of rows 0 to 2 known, asking for row 5 reads through rows 2, 3 and 4 first.
  while (std::ssize(rowStarts_) <= row)
    if (!forEachCell(static_cast<int>(rowStarts_.size()) - 1, pass)) return false;
  if (!out) return forEachCell(row, pass);

  if (dataType_ == FloatCells)
    return forEachCell(row, [&](std::string_view token, int column) {
      // The cell is stored before its comma is noticed, so `out` may be partly filled when the
      // answer is false.
      static_cast<float*>(out)[column] = static_cast<float>(numberOf(token));
      return pass(token, column);
    });
  // Such as -9.999e3, which doesn't begin with its value.
  auto const noData = static_cast<int>(getNoDataValue());
  // If the token reads as the right integer anyway, the comparison of texts can be skipped for
  // each cell.
  bool const isOddlyWritten = AAIGrid::integerOf(noDataToken_) != noData;
  return forEachCell(row, [&](std::string_view token, int column) {
    static_cast<std::int32_t*>(out)[column] =
        isOddlyWritten && token == noDataToken_ ? noData : AAIGrid::integerOf(token);
    return true;
  });
}

void AAIGridFile::getGridBounds(double& xMin, double& yMin, double& xMax,
                                double& yMax) const {
  // The origin is the lower left, while row 0 is the top one and so touches yMax. Four columns of
  // 2.5 from 100 end at 110.
  xMin = header_.getXLLCorner();
  yMin = header_.getYLLCorner();
  xMax = xMin + getWidth() * header_.getCellSize();
  yMax = yMin + getHeight() * header_.getCellSize();
}
