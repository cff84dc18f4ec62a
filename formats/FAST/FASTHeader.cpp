/*
 * Turns the three 1536-byte records of a header into typed values. readFromBuffer copies one
 * record and hands over to the parseHeader of its class, which checks the fixed labels first and
 * then cuts the fields out by their byte offsets. The readers for numbers, codes and angles all go
 * through text, so they see the same trimmed field. Only the administrative record needs a second
 * step: parseHeader lists the bands, then isDecodable looks for their files and fills usableBands,
 * which stays empty until that call.
 */
#include "formats/FAST/FASTHeader.h"

#include <algorithm>
#include <cstdint>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"
#include "formats/FAST/FASTFileIO.h"
#include "formats/FAST/FASTFormatCodec.h"

using Orvi::FileSpecifier;
using Orvi::ImageFormatCodec;

namespace {

constexpr int lineBytes = 80;

// The place of a word, here and in the tables below, is the number that the record keeps and that
// later selects a choice of the matching property. Reordering the words would select the wrong
// texts.
constexpr std::string_view productTypes[] = {"MAP ORIENTED", "ORBIT ORIENTED",
                                             "USER ORIENTED", "TRUENORTH ORIENTED"};
constexpr std::string_view productSizes[] = {"FULL SCENE", "SUBSCENE", "MULTISCENE"};
constexpr std::string_view processings[] = {"SYSTEMATIC", "PRECISION", "TERRAIN"};
constexpr std::string_view resamplings[] = {"NN", "CC", "MF", "BI",
                                            "KD", "16", "8",  "DW"};
// The places must agree with GeoHeader::Projection: STPL stands at 23 and UTM at 26. The 30 words
// fill 0 to 29, which leaves 30 for UnknownProjection.
constexpr std::string_view projections[GeoHeader::UnknownProjection] = {
    "AKC",  "AEA",  "AZIM", "EQC",  "EQUI", "GVNP", "GNOM", "HAMM", "IGH", "IM",
    "LAEA", "LCC",  "MERC", "MCYL", "MOLL", "OEA",  "OM",   "ORTH", "PS",  "PC",
    "ROBN", "SINU", "SOM",  "STPL", "STRG", "TM",   "UTM",  "VDGR", "WIV", "WVII"};
// The step isn't even because no value runs over the end of an 80-byte line: the one at 134 ends
// at 157, and the next starts on a new line at 160.
constexpr int parameterOffsets[GeoHeader::numParameters] = {
    109, 134, 160, 185, 210, 240, 265, 290, 320, 345, 370, 400, 425, 450, 480};

}  // namespace

bool FASTHeader::readFromBuffer(char const* text, int offset) {
  if (!text) return false;
  // The caller must provide recordBytes readable bytes from `offset` on, as the length of the text
  // isn't known here.
  std::copy_n(text + offset, recordBytes, record_.begin());
  return parseHeader();
}

bool FASTHeader::hasLabels(std::initializer_list<Label> labels) const {
  return std::ranges::all_of(labels, [this](Label const& label) {
    return CodecSupport::equalsIgnoringCase({&record_[label.offset], label.text.size()},
                                            label.text);
  });
}

// The buffer is one byte longer than the field, for the terminator.
std::string FASTHeader::text(int offset, int width) const {
  std::string field(width + 1, '\0');
  return FASTFileIO::subString(field.data(), record_.data(), offset, width, true);
}

int FASTHeader::integer(int offset, int width) const {
  return CodecSupport::intOf(text(offset, width));
}

double FASTHeader::real(int offset, int width) const {
  return CodecSupport::doubleOf(text(offset, width));
}

// Empty when no word matches, so the caller decides what that means: parseCodes refuses the
// record, while GeoHeader falls back to UnknownProjection.
std::optional<int> FASTHeader::code(int offset, int width,
                                    std::span<std::string_view const> words) const {
  return CodecSupport::placeAmong(words, text(offset, width));
}

bool AdmHeader::parseHeader() {
  // Cleared before the checks, so a record that fails leaves no bands of an earlier one behind.
  bands.clear();
  usableBands.clear();
  if (!hasAllLabels() || !parseCodes()) return false;
  reqId = text(8, 20);
  locationFirst = text(34, 17);
  acquisitionDate = text(70, 8);
  lookAngle = real(153, 6);
  locationLast = text(194, 17);
  // The value follows its label directly: the label at 824 has 18 characters, so the columns stand
  // at 842 to 846.
  columns = integer(842, 5);
  storedRows = integer(864, 5);
  rows = integer(870, 5);
  recordSize = integer(931, 9);
  pixelSize = real(953, 6);
  int const outputBits = integer(983, 2), acquiredBits = integer(1011, 2);
  // hasBandSize relies on these limits: it counts one byte for a sample and needs at least one
  // stored row.
  if (columns < 1 || storedRows < 1 || rows < 1 || outputBits != 8 || acquiredBits != 8)
    return false;
  parseBands();
  return !bands.empty();
}

// Some labels include their value, so a header with another satellite, sensor, mode or revision is
// refused here.
bool AdmHeader::hasAllLabels() const {
  return hasLabels({{0, "REQ ID ="},
                    {28, " LOC ="},
                    {51, " ACQUISITION DATE ="},
                    {80, "SATELLITE =LANDSAT7"},
                    {101, " SENSOR =ETM+"},
                    {120, " SENSOR MODE =NORMAL"},
                    {140, " LOOK ANGLE ="},
                    {183, " LOCATION ="},
                    {640, "PRODUCT TYPE ="},
                    {672, " PRODUCT SIZE ="},
                    {720, "TYPE OF PROCESSING ="},
                    {751, " RESAMPLING ="},
                    {824, " PIXELS PER LINE ="},
                    {847, " LINES PER BAND ="},
                    {919, " REC SIZE  ="},
                    {940, " PIXEL SIZE ="},
                    {960, "OUTPUT BITS PER PIXEL ="},
                    {985, " ACQUIRED BITS PER PIXEL ="},
                    {1040, "BANDS PRESENT ="},
                    {1520, "REV         L7A"}});
}

bool AdmHeader::parseCodes() {
  std::string type = text(654, 18);
  // MAP_ORIENTED thus matches MAP ORIENTED.
  std::ranges::replace(type, '_', ' ');
  productType = CodecSupport::placeAmong(productTypes, type).value_or(-1);
  productSize = code(687, 10, productSizes).value_or(-1);
  typeOfProcessing = code(740, 11, processings).value_or(-1);
  resampling = code(764, 2, resamplings).value_or(-1);
  // A code without a match is -1, so the smallest of the four tells whether one is missing.
  return std::min({productType, productSize, typeOfProcessing, resampling}) >= 0;
}

void AdmHeader::parseBands() {
  std::string field = text(1055, 32);
  std::string_view const codes = FASTFileIO::removeInvalidBandCodes(field.data());
  // Names lie 80 bytes apart from line to line and 39 within a line: band 0 at 1130, band 1 at
  // 1169, band 2 at 1210.
  for (int i = 0; i < std::ssize(codes); ++i) {
    // Two names to a line.
    std::string const name = text(1130 + lineBytes * (i / 2) + 39 * (i % 2), 29);
    std::wstring const wide = Orvi::StringBuffer::fromUtf8(name).toWide();
    bands.push_back(
        {codes[i], {Orvi::StringBuffer::fromWide(wide), FileSpecifier::Path}, {}});
  }
}

int AdmHeader::isDecodable(FileSpecifier const& headerFile, FASTFormatCodec const& codec,
                           Orvi::FindFileInterface* finder) const {
  if (bands.empty()) return ImageFormatCodec::NotThisFormat;
  usableBands.clear();
  bool isDamaged = false;
  // A copy, so that foundFile is set in usableBands while `bands` keeps what the header says.
  for (_FASTBand band : bands) {
    // Users often fetch only the bands that they need.
    if (!codec.FindFASTDataFile(band.fileName, headerFile, band.foundFile, finder))
      continue;
    if (hasBandSize(band.foundFile))
      usableBands.push_back(band);
    else
      isDamaged = true;
  }
  // A wrong size is reported as damage only while another band is usable. With none left the
  // answer is UnsupportedVariant.
  if (usableBands.empty()) return ImageFormatCodec::UnsupportedVariant;
  return isDamaged ? ImageFormatCodec::DamagedFile : ImageFormatCodec::Decodable;
}

// With 100 columns and 50 stored rows, sizes from 5000 to 5049 bytes pass, while 5050 would mean a
// 101st column. From 1025 rows on, the limit stays at 1024 bytes. The product is formed in 64
// bits, so large scenes don't overflow.
bool AdmHeader::hasBandSize(FileSpecifier const& file) const {
  auto const stream = CodecSupport::openFile(file);
  if (!stream) return false;
  // Less than another column may follow the samples.
  std::int64_t const padding = stream->size() - std::int64_t{columns} * storedRows;
  return padding >= 0 && padding <= std::min(1024, storedRows - 1);
}

int RadioHeader::isDecodable(FileSpecifier const&, FASTFormatCodec const&,
                             Orvi::FindFileInterface*) const {
  return ImageFormatCodec::Decodable;
}

bool RadioHeader::parseHeader() {
  entries = {};
  // The title tells which number of each pair comes first. A record with neither title is refused.
  bool const isBiasFirst =
      hasLabels({{0, "BIASES AND GAINS IN ASCENDING BAND NUMBER ORDER   "}});
  if (!isBiasFirst &&
      !hasLabels({{0, "GAINS AND BIASES IN ASCENDING BAND NUMBER ORDER   "}}))
    return false;
  int line = 0;
  for (Entry& entry : entries) {
    line += lineBytes;
    double const first = real(line, 24), second = real(line + 25, 24);
    entry = isBiasFirst ? Entry{first, second} : Entry{second, first};
  }
  return true;
}

int GeoHeader::isDecodable(FileSpecifier const&, FASTFormatCodec const&,
                           Orvi::FindFileInterface*) const {
  return ImageFormatCodec::Decodable;
}

bool GeoHeader::parseHeader() {
  if (!hasLabels({{0, "GEOMETRIC DATA"},
                  {14, " MAP PROJECTION ="},
                  {35, " ELLIPSOID ="},
                  {65, " DATUM ="},
                  {505, "USGS MAP ZONE ="},
                  {560, "UL ="},
                  {640, "UR ="},
                  {720, "LR ="},
                  {800, "LL ="},
                  {880, "CENTER ="},
                  {960, "OFFSET ="},
                  {974, " ORIENTATION ANGLE ="},
                  {1040, "SUN ELEVATION ANGLE ="},
                  {1065, " SUN AZIMUTH ANGLE ="}}))
    return false;
  // Unlike the codes of AdmHeader, an unknown projection doesn't fail the record.
  projection = code(31, 4, projections).value_or(UnknownProjection);
  ellipsoid = text(47, 18);
  datum = text(73, 6);
  // Zeros first: at most 24 characters go into each 25 bytes, so every text keeps a terminator.
  // Parameter 2 starts at byte 50.
  parameters = {};
  for (int i = 0; i < numParameters; ++i)
    std::ranges::copy(text(parameterOffsets[i], parameterBytes - 1),
                      &parameters[i * parameterBytes]);
  zone = integer(520, 6);
  // In the order of CornerName.
  corners = {corner(565), corner(645), corner(725), corner(805), corner(889)};
  centerPixel = integer(944, 5);
  centerLine = integer(950, 5);
  offset = integer(968, 6);
  orientationAngle = real(994, 6);
  sunElevationAngle = real(1061, 4);
  sunAzimuthAngle = real(1085, 5);
  return true;
}

GeoHeader::Corner GeoHeader::corner(int start) const {
  return {angle(start, 3, "W"), angle(start + 14, 2, "S"), real(start + 27, 13),
          real(start + 41, 13)};
}

// Degrees, two digits of minutes, seven characters of seconds, then a letter. 0771530.0000W gives
// 77 + 15/60 + 30/3600, about 77.2583, and W makes it negative. A letter other than `negative`, or
// a blank, leaves it positive.
double GeoHeader::angle(int start, int degreeDigits, std::string_view negative) const {
  int const minutes = start + degreeDigits;
  double const degrees =
      real(start, degreeDigits) + real(minutes, 2) / 60 + real(minutes + 2, 7) / 3600;
  return text(minutes + 9, 1) == negative ? -degrees : degrees;
}
