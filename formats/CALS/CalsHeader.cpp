/*
 * Builds and parses the text header of a CALS file, a block of records of equal length filled up
 * with spaces. Setters write a keyword, a space and the value over a whole record; getters search
 * the record for a colon or comma and read what follows. Both sides work on the same block, so a
 * header loaded from a file is read like one built here.
 */
#include "formats/CALS/CalsHeader.h"

#include <algorithm>
#include <string>

#include "formats/common/CodecSupport.h"

using CodecSupport::intOf;

namespace {

/// Exactly `width` characters.
std::string pad(int number, std::size_t width) {
  // 300 in a width of 4 becomes "0300". A number with more digits loses its last ones, so callers
  // must choose numbers that fit.
  std::string digits = std::to_string(number);
  if (digits.size() < width) digits.insert(0, width - digits.size(), '0');
  return digits.substr(0, width);
}

// Blanks the record first so that nothing of a longer earlier text remains. Longer text is cut at
// the record's end, and no terminator is written.
void fillRecord(char* record, std::string_view text) {
  std::fill_n(record, CalsHeader::recordBytes, ' ');
  text.copy(record, CalsHeader::recordBytes);
}

}  // namespace

char const* NULLISNONE(char const* text) { return text ? text : "NONE"; }

// Starts with a complete header: the text records say NONE, and the raster records hold valid
// defaults until the writer or a loaded file replaces them.
CalsHeader::CalsHeader() {
  block_.fill(' ');
  for (Record const record : {SourceDocument, DestinationDocument, TextFile, Figure,
                              SourceGraphics, DocumentClass, Notes})
    setText(record, nullptr);
  setRasterType(Type1);
  setRasterOrientation(0, 270);
  setRasterDensity(300);
  setRasterPixelCounts(1, 1);
}

bool CalsHeader::hasKeyword(Record record) const {
  return textOf(record).starts_with(keywords[record]);
}

void CalsHeader::setText(Record record, char const* text) {
  fillRecord(&block_[record * recordBytes],
             std::string(keywords[record]) + ' ' + NULLISNONE(text));
}

void CalsHeader::setRasterType(CALS_TYPE type) {
  setText(RasterType, std::to_string(type).c_str());
}

void CalsHeader::setRasterOrientation(int pixelDirection, int rowDirection) {
  setPair(RasterOrientation, pixelDirection, rowDirection, 3);
}

void CalsHeader::setRasterPixelCounts(int columns, int rows) {
  setPair(PixelCounts, columns, rows, 6);
}

void CalsHeader::setRasterDensity(int density) {
  setText(Density, pad(density, 4).c_str());
}

// Strips the spaces on both sides. If nothing is left, find_last_not_of gives npos, npos + 1 is 0,
// and `text` becomes empty. A buffer of recordBytes characters always suffices, terminator
// included.
void CalsHeader::getText(Record record, char* text) const {
  std::string_view value = behind(':', record);
  value.remove_prefix(std::min(value.find_first_not_of(' '), value.size()));
  text[value.copy(text, value.find_last_not_of(' ') + 1)] = '\0';
}

void CalsHeader::getRasterType(CALS_TYPE& type) const {
  type = intOf(behind(':', RasterType)) == Type1 ? Type1 : OtherType;
}

// Takes the row direction first, unlike setRasterOrientation; in the record the pixel direction
// comes first.
void CalsHeader::getRasterOrientation(int& rowDirection, int& pixelDirection) const {
  pixelDirection = intOf(behind(':', RasterOrientation));
  rowDirection = intOf(behind(',', RasterOrientation));
}

void CalsHeader::getRasterPixelCounts(int& columns, int& rows) const {
  columns = intOf(behind(':', PixelCounts));
  rows = intOf(behind(',', PixelCounts));
}

void CalsHeader::getRasterDensity(int& density) const {
  density = intOf(behind(':', Density));
}

void CalsHeader::setNone(char* area) { fillRecord(area, NULLISNONE(nullptr)); }

std::string_view CalsHeader::textOf(Record record) const {
  return {&block_[record * recordBytes], recordBytes};
}

// Gives an empty view when the mark is missing. The view points into block_ and changes with it.
std::string_view CalsHeader::behind(char mark, Record record) const {
  std::string_view const text = textOf(record);
  std::size_t const place = text.find(mark);
  return text.substr(place == text.npos ? text.size() : place + 1);
}

// Counts of 1728 and 2200 with a width of 6 become "001728, 002200"; the getters find the second
// number by the comma.
void CalsHeader::setPair(Record record, int first, int second, std::size_t width) {
  setText(record, (pad(first, width) + ", " + pad(second, width)).c_str());
}
