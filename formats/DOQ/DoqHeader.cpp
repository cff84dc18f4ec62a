/*
 * Cuts the start of a DOQ stream into keyword records and answers questions from them. The first
 * question runs records(), which looks at one window of bytes at a time: readLine finds the end of
 * the record, keywordOf names it, and recognised records are kept as text. The end record stops
 * the walk and fixes the offset of the samples. Values are parsed anew at each question, by textOf
 * for words and by the take overloads for numbers. The views passed around point into the kept
 * records.
 */
#include "formats/DOQ/DoqHeader.h"

#include <algorithm>
#include <array>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/ByteReader.h"
#include "formats/common/text/AsciiText.h"

using CodecSupport::equalsIgnoringCase;

// The 45 rows run in the order of Keyword, from Begin = 1 to ByteCount = 45. keywordOf takes the
// first row whose text begins the line, so a new keyword that is the beginning of another must
// stand below the longer one.
constinit DoqHeader::KeywordRow const DoqHeader::msKeywordTable[45] = {
    {"BEGIN_USGS_DOQ_HEADER", 0, Begin, NoValue},
    {"END_USGS_HEADER", 0, End, NoValue},
    {"QUADRANGLE_NAME", 1, QuadrangleName, TextValue},
    {"QUADRANT", 1, Quadrant, TextValue},
    {"WEST_LONGITUDE", 3, WestLongitude, AngleValue},
    {"EAST_LONGITUDE", 3, EastLongitude, AngleValue},
    {"NORTH_LATITUDE", 3, NorthLatitude, AngleValue},
    {"SOUTH_LATITUDE", 3, SouthLatitude, AngleValue},
    {"PRODUCTION_DATE", 3, ProductionDate, DateValue},
    {"RASTER_ORDER", 1, RasterOrder, TextValue},
    {"BAND_ORGANIZATION", 1, BandOrganization, TextValue},
    {"BAND_CONTENT", 1, BandContent, TextValue},
    {"BITS_PER_PIXEL", 1, BitsPerPixel, IntegerValue},
    {"SAMPLES_AND_LINES", 2, SamplesAndLines, IntegerPairValue},
    {"HORIZONTAL_DATUM", 1, PrimaryDatum, TextValue},
    {"HORIZONTAL_COORDINATE_SYSTEM", 1, CoordinateSystem, TextValue},
    {"COORDINATE_ZONE", 1, CoordinateZone, IntegerValue},
    {"HORIZONTAL_UNITS", 1, Units, TextValue},
    {"HORIZONTAL_RESOLUTION", 1, Resolution, RealValue},
    {"SECONDARY_HORIZONTAL_DATUM", 1, SecondaryDatum, TextValue},
    {"XY_ORIGIN", 2, PrimaryOrigin, PointValue},
    {"SECONDARY_XY_ORIGIN", 2, SecondaryOrigin, PointValue},
    {"NATION", 1, Nation, TextValue},
    {"STATE", 1, State, TextValue},
    {"NW_QUAD_CORNER_XY", 2, PrimaryNWCorner, PointValue},
    {"NE_QUAD_CORNER_XY", 2, PrimaryNECorner, PointValue},
    {"SE_QUAD_CORNER_XY", 2, PrimarySECorner, PointValue},
    {"SW_QUAD_CORNER_XY", 2, PrimarySWCorner, PointValue},
    {"SECONDARY_NW_QUAD_XY", 2, SecondaryNWCorner, PointValue},
    {"SECONDARY_NE_QUAD_XY", 2, SecondaryNECorner, PointValue},
    {"SECONDARY_SE_QUAD_XY", 2, SecondarySECorner, PointValue},
    {"SECONDARY_SW_QUAD_XY", 2, SecondarySWCorner, PointValue},
    {"RMSE_XY", 1, Accuracy, RealValue},
    {"IMAGE_SOURCE", 1, ImageSource, TextValue},
    {"SOURCE_IMAGE_ID", 1, SourceImageId, TextValue},
    {"SOURCE_IMAGE_DATE", 3, SourceImageDate, DateValue},
    {"SOURCE_DEM_DATE", 3, SourceDEMDate, DateValue},
    {"AGENCY", 1, Agency, TextValue},
    {"PRODUCER", 1, Producer, TextValue},
    {"PRODUCTION_SYSTEM", 1, ProductionSystem, TextValue},
    {"COMPRESSION", 3, Compression, TextValue},
    {"STANDARD_VERSION", 2, StandardVersion, VersionValue},
    {"METADATA_DATE", 3, MetadataDate, DateValue},
    {"DATA_FILE_SIZE", 1, DataFileSize, IntegerValue},
    {"BYTE_COUNT", 1, ByteCount, IntegerValue},
};

namespace {

/// A record is judged by so many bytes from its start, and they must all be there.
constexpr std::size_t windowBytes = 100;
// Counted from 0: a full record is 79 bytes with its star, and the line end follows.
constexpr std::size_t starColumn = 78;
/// Headers are padded to whole rows at most. Any run of blanks passes for fillers, and
/// probing a large file of those must not take long.
constexpr std::int64_t maxHeaderBytes = 1 << 20;

struct Line {
  std::string_view text;
  std::size_t endBytes;  // from the text to the next record
};

bool isLineEnd(char c) { return c == '\n' || c == '\r'; }

/// The record at the start of `window`, if there is one.
std::optional<Line> readLine(std::string_view window) {
  auto const endsAt = [&](std::size_t column) {
    return window[column] == '*' && isLineEnd(window[column + 1]);
  };
  std::size_t star = starColumn;
  // The search goes leftwards, so several short fillers in one window pass as one. In a window of
  // blanks it ends at column 0: the text is then a single blank, and the walk moves on by 2 bytes.
  if (!endsAt(star)) {
    // Only fillers may be shorter.
    if (window[star] == '*' || window[0] != ' ') return std::nullopt;
    while (star > 0 && !endsAt(star)) --star;
  }
  // Takes in blank lines too, as far as the window goes. With the star at 78 and one '\n' behind
  // it, next is 80 and endBytes 1; with "\r\n" they are 81 and 2.
  std::size_t const next =
      std::min(window.find_first_not_of("\r\n", star + 2), windowBytes);
  if (window[0] == '\0') return std::nullopt;
  return Line{window.substr(0, star + 1), next - star - 1};
}

// An unlisted keyword gives NoKeyword, which records() steps over without stopping.
DoqHeader::Keyword keywordOf(std::string_view line) {
  if (line.starts_with(' ')) return DoqHeader::Filler;
  for (auto const& row : DoqHeader::msKeywordTable)
    if (line.starts_with(row.text)) return row.keyword;
  return DoqHeader::NoKeyword;
}

// Skips the keyword and its blanks, then reads to the closing quote, or to the next blank if there
// is no opening quote. BAND_ORGANIZATION "SINGLE FILE" gives SINGLE FILE, and QUADRANT NW gives
// NW. An empty line, which stands for a missing record, gives an empty text.
std::string_view textOf(std::string_view line) {
  if (std::size_t const blank = line.find(' '); blank != line.npos)
    line.remove_prefix(std::min(line.find_first_not_of(' ', blank), line.size()));
  if (!line.starts_with('"')) return line.substr(0, line.find(' '));
  line.remove_prefix(1);
  return line.substr(0, line.find('"'));
}

// A view has no closing zero, so a string lends one for the conversion.
Orvi::AsciiStringBuffer asBuffer(std::string_view text) {
  return std::string(text).c_str();
}

}  // namespace

std::vector<DoqHeader::Record> const& DoqHeader::records() {
  if (records_) return *records_;
  // Emplaced before reading, so a missing stream or a header that breaks off leaves a list too,
  // and later questions don't read again.
  std::vector<Record>& records = records_.emplace();
  if (!stream_) return records;

  CodecSupport::ByteReader file(*stream_, 0);
  std::size_t lastEndBytes = 1;
  while (file.position() < maxHeaderBytes && file.ahead(windowBytes - 1)) {
    std::array<char, windowBytes> window;
    for (std::size_t i = 0; i < windowBytes; ++i)
      window[i] = static_cast<char>(*file.ahead(i));
    auto const line = readLine({window.data(), windowBytes});
    if (!line) break;
    Keyword const keyword = keywordOf(line->text);
    if (keyword != NoKeyword && keyword != Filler)
      records.push_back({keyword, std::string(CodecSupport::untilZero(line->text))});
    // Say the records end in a single '\n', the end record starts at 1520 and the first two pixel
    // bytes are 10. Then endBytes is 3 but lastEndBytes 1, and the samples start at 1520 + 79 + 1
    // = 1600, not at 1602.
    if (keyword == End) {
      // The first pixels may look like more line ends.
      dataOffset_ =
          file.position() + line->text.size() + std::min(line->endBytes, lastEndBytes);
      break;
    }
    file.skip(static_cast<std::int64_t>(line->text.size() + line->endBytes));
    lastEndBytes = line->endBytes;
  }
  return records;
}

// Asks whether the records are there, not whether their values can be read. True also means that
// dataOffset() is set, since the end record was met.
bool DoqHeader::isValid() {
  return std::ranges::all_of(
      std::array{Begin, RasterOrder, BitsPerPixel, SamplesAndLines, End},
      [this](Keyword keyword) { return getKeywordLine(keyword).has_value(); });
}

// Each BAND_CONTENT record adds its bit, so order and repeats don't matter: red, green and blue
// make 2 | 4 | 8 = 14. Unknown names are passed over.
bool DoqHeader::getImageBands(ImageBand& bands) {
  int all = NoBand;
  for (std::string_view const line : getKeywordLines(BandContent)) {
    std::string_view const band = textOf(line);
    if (equalsIgnoringCase(band, "BLACK&WHITE")) all |= BlackAndWhite;
    if (equalsIgnoringCase(band, "RED")) all |= Red;
    if (equalsIgnoringCase(band, "GREEN")) all |= Green;
    if (equalsIgnoringCase(band, "BLUE")) all |= Blue;
  }
  bands = static_cast<ImageBand>(all);
  return bands != NoBand;
}

// Without a record the order stays as it was; with an unknown name it becomes NoBandOrder. Both
// answer false.
bool DoqHeader::getBandOrder(BandOrder& order) {
  auto const line = getKeywordLine(BandOrganization);
  if (!line) return false;
  std::string_view const name = textOf(*line);
  order = NoBandOrder;
  if (equalsIgnoringCase(name, "SINGLE FILE") || equalsIgnoringCase(name, "BIP"))
    order = ByPixel;
  if (equalsIgnoringCase(name, "BIL")) order = ByLine;
  if (equalsIgnoringCase(name, "BSQ")) order = BandSequential;
  return order != NoBandOrder;
}

// An unreadable date is skipped and not counted, though getNumSourceImageDates counts its record.
// Of 3 records with one unreadable, 2 slots are filled and a count of 3 answers false.
bool DoqHeader::getSourceImageDate(ImageDate* dates, int count) {
  if (!dates || count < 1) return count == 0;
  int found = 0;
  for (std::string_view const line : getKeywordLines(SourceImageDate)) {
    std::string_view values = valuesOf(line);
    ImageDate date;
    // All three numbers must be there before a slot is written, so no slot gets half a date.
    if (!take(values, date.year) || !take(values, date.month) || !take(values, date.day))
      continue;
    if (found < count) dates[found] = date;
    ++found;
  }
  return found == count;
}

std::vector<std::string_view> DoqHeader::getKeywordLines(Keyword keyword) {
  std::vector<std::string_view> lines;
  for (Record const& record : records())
    if (record.keyword == keyword) lines.emplace_back(record.text);
  return lines;
}

std::optional<std::string_view> DoqHeader::getKeywordLine(Keyword keyword) {
  auto const lines = getKeywordLines(keyword);
  return lines.empty() ? std::nullopt : std::optional(lines.front());
}

bool DoqHeader::countRecords(Keyword keyword, int& count) {
  count = static_cast<int>(getKeywordLines(keyword).size());
  return count > 0;
}

bool DoqHeader::getText(Keyword keyword, Orvi::StringBuffer& text) {
  std::string_view const value = textOf(getKeywordLine(keyword).value_or(""));
  if (!value.empty()) text = asBuffer(value);
  return !value.empty();
}

// Values beyond the count are counted but not allocated: with 3 states and room for 2, both slots
// are filled and the answer is false. Filled slots are the caller's to delete even then.
bool DoqHeader::getTexts(Keyword keyword, Orvi::StringBuffer** texts, int count) {
  if (!texts || count < 1) return count == 0;
  int found = 0;
  for (std::string_view const line : getKeywordLines(keyword)) {
    std::string_view const value = textOf(line);
    if (value.empty()) continue;
    if (found < count) texts[found] = new Orvi::StringBuffer(asBuffer(value));
    ++found;
  }
  return found == count;
}

std::string_view DoqHeader::valuesOf(std::string_view line) {
  CodecSupport::takeWord(line);
  return line;
}

// Each overload moves the view past the number it read, so calls in a row read values in a row. On
// failure the number keeps its old value.
bool DoqHeader::take(std::string_view& values, int& number) {
  auto const value = CodecSupport::takeInt(values);
  if (value) number = *value;
  return value.has_value();
}

bool DoqHeader::take(std::string_view& values, unsigned int& number) {
  auto const value = CodecSupport::takeInt(values);
  if (value) number = static_cast<unsigned int>(*value);
  return value.has_value();
}

bool DoqHeader::take(std::string_view& values, double& number) {
  auto const value = CodecSupport::takeDouble(values);
  if (value) number = *value;
  return value.has_value();
}
