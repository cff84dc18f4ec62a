/*
 * Turns the keywords of an image's header into sizes, byte offsets and a place on the map, then
 * adds what companion files say. The constructor does the reading in stages that build on one
 * another: readSampling settles dimensions and sample type, readByteCounts derives row lengths
 * from them, and two checks compare these with the data file before a companion is opened. The
 * header takes precedence, so a world file is read only when the header gives no place or scale,
 * and the projection file supplies a type, datum, zone or unit that is still open. The remaining
 * methods only answer from the stored fields.
 */
#include "formats/SPOT/SpotHeader.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "formats/common/CodecSupport.h"
#include "formats/common/geo/SideFile.h"
#include "formats/common/geo/WorldFile.h"
#include "formats/common/text/AsciiText.h"
#include "formats/SPOT/DidorezFormatCodec.h"
#include "formats/SPOT/SpotKeywords.h"

using CodecSupport::equalsIgnoringCase;
using Orvi::FileSpecifier;
using Orvi::ImageFormatCodec;

namespace {

constexpr std::int64_t maxHeaderBytes = 20480;
constexpr std::int64_t maxCompanionBytes = 1048576;
constexpr std::size_t maxLayoutLength = 9;

// A name's position in these three lists fixes the code that codeOf returns, and
// SpotProperties.cpp indexes its own tables by these codes. "meters" is at index 2, so its code is
// 3. A name inserted in the middle would shift the codes after it.
constexpr std::string_view unitNames[] = {"inches", "feet", "meters", "dd"};
constexpr std::string_view projectionNames[] = {
    "Geographic", "UTM", "SPCS", "ALBERS", "OBLIQUE_MERCATOR", "LAMBERT_AZIMUTHAL"};
constexpr std::string_view datumNames[] = {
    "NAD83", "NAD27", "WGS72", "WGS84", "Old Hawaii Datum", "Puerto Rico Datum"};

/// Counted from 1; 0 for an unknown word.
int codeOf(std::span<std::string_view const> names, std::string_view word) {
  // An unknown word goes from -1 to 0, the value that GetProjection takes as still open.
  return CodecSupport::placeAmong(names, word).value_or(-1) + 1;
}

/// Empty when the file can't be read.
std::string textOf(FileSpecifier const& file, std::int64_t limit = maxCompanionBytes) {
  auto const bytes = SideFile::read(file, limit);
  // Cuts the text at the first zero byte, so that nothing after it reaches the keyword search.
  return {bytes.begin(), std::ranges::find(bytes, 0)};
}

// A number too large for an int becomes -1 instead of wrapping: NCOLS 3000000000 yields -1, which
// samplesFitTheirRows refuses.
int intOrFailure(std::int64_t number) {
  return number >= INT_MIN && number <= INT_MAX ? static_cast<int>(number) : -1;
}

// `missing` is also the result: it is overwritten only when a number can be read, so NBITS without
// one stays 8.
int integer(SpotKeywords const& keywords, std::string_view key, std::int64_t missing) {
  keywords.GetStringAsLong(key, missing);
  return intOrFailure(missing);
}

// Eight bits are unsigned whatever the pixel type says, and an empty type means unsigned. Depths
// other than 8, 16 and 32 give NoDataType, for which sampleBytes is 0 and readSampling answers
// UnsupportedVariant.
SpotHeader::DataType dataTypeOf(int bits, std::string_view pixelType) {
  bool const isSigned = CodecSupport::startsWithIgnoringCase(pixelType, "S");
  switch (bits) {
    case 8:
      return SpotHeader::Unsigned8;
    case 16:
      return isSigned ? SpotHeader::Signed16 : SpotHeader::Unsigned16;
    case 32:
      if (CodecSupport::startsWithIgnoringCase(pixelType, "F"))
        return SpotHeader::Float32;
      return isSigned ? SpotHeader::Signed32 : SpotHeader::Unsigned32;
    default:
      return SpotHeader::NoDataType;
  }
}

}  // namespace

SpotHeader::SpotHeader(DidorezFormatCodec const& codec, std::int64_t dataFileSize,
                       FileSpecifier const& headerFile, Orvi::FindFileInterface* finder)
    : correlationFile_(headerFile) {
  // The keywords are views into this string, so it must outlive them; layout_ is therefore a copy.
  std::string const text = textOf(headerFile, maxHeaderBytes);
  SpotKeywords const keywords(text);
  status_ = readSampling(keywords);
  if (status_ != ImageFormatCodec::Decodable) return;
  readByteCounts(keywords, dataFileSize);
  // The order matters: samplesFitTheirRows rules out negative and oversized counts first, which
  // keeps the products in fitsInto within 64 bits.
  if (!samplesFitTheirRows() || !fitsInto(dataFileSize)) {
    status_ = ImageFormatCodec::NotThisFormat;
    return;
  }

  FileSpecifier companion;
  // `companion` may be used only after a true result, because a failed search leaves the last name
  // tried in it.
  auto const find = [&](std::wstring const& extension) {
    return codec.FindSpotFile(headerFile, extension.c_str(), companion, finder);
  };
  // The .clr file is looked for only when there is no .pal file; a .pal file without usable lines
  // doesn't lead on to it.
  if (bits_ == 8 && (find(L".pal") || find(L".clr"))) GetImagePalette(companion);
  if (!readPlace(keywords)) {
    // The owner is recorded before the search, and so also when no world file turns up.
    owner_ = CodecSupport::SideFileOwner(headerFile);
    owner_.extension.assign(layout_.begin(), layout_.end());
    if ((find(worldFileExtension()) || find(L".wld")) && GetWorldfile(companion))
      correlationFile_ = companion;
  }
  // Comes after the world file, so that a valid sine or cosine replaces the rotation taken from
  // there.
  if (find(L".rep")) GetCoorelation(companion);
  if (find(L".prj")) GetProjection(companion);
}

int SpotHeader::readSampling(SpotKeywords const& keywords) {
  std::string_view const byteOrder = keywords.word("BYTEORDER");
  if (equalsIgnoringCase(byteOrder, "MOTOROLA"))
    return ImageFormatCodec::UnsupportedVariant;
  // A missing byte order, like other unlisted words, means little-endian.
  isBigEndian_ =
      equalsIgnoringCase(byteOrder, "M") || equalsIgnoringCase(byteOrder, "MSBFIRST");

  if (!keywords.find("NCOLS") || !keywords.find("NROWS"))
    return ImageFormatCodec::NotThisFormat;
  columns_ = integer(keywords, "NCOLS", 0);
  rows_ = integer(keywords, "NROWS", 0);
  bits_ = integer(keywords, "NBITS", 8);
  bands_ = integer(keywords, "NBANDS", 1);
  dataType_ = dataTypeOf(bits_, keywords.word("PIXELTYPE"));
  // Stays 0 unless there are three bands, so two or four bands match none of the orders below. A
  // decodable header therefore has one or three bands.
  if (bands_ == 3) bandOrder_ = integer(keywords, "BAND_RGB", 1);
  bool const hasKnownBands =
      bands_ == 1 || bandOrder_ == 1 || bandOrder_ == 123 || isBlueFirst();
  return hasKnownBands && dataType_ != NoDataType ? ImageFormatCodec::Decodable
                                                  : ImageFormatCodec::UnsupportedVariant;
}

void SpotHeader::readByteCounts(SpotKeywords const& keywords, std::int64_t dataFileSize) {
  // layout_ is replaced only by a nonempty word, which worldFileExtension relies on. An unknown
  // word is kept as it is, while the interleaving stays ByLine.
  if (std::string_view const layout = keywords.word("LAYOUT"); !layout.empty())
    layout_ = layout.substr(0, maxLayoutLength);
  if (equalsIgnoringCase(layout_, "bip")) interleaving_ = ByPixel;
  if (equalsIgnoringCase(layout_, "bsq")) interleaving_ = BandSequential;

  keywords.GetStringAsLong("SKIPBYTES", skipBytes_);
  keywords.GetStringAsLong("RECORDSKIPBYTES", recordSkipBytes_);
  keywords.GetStringAsLong("BANDGAPBYTES", bandGapBytes_);
  std::int64_t const samples = std::int64_t{columns_} * sampleBytes();
  bandRowBytes_ = samples + recordSkipBytes_;
  keywords.GetStringAsLong("BANDROWBYTES", bandRowBytes_);
  // By pixel, the record skip isn't part of the row. With 100 columns, three 8-bit bands and
  // RECORDSKIPBYTES 4, a row has 300 bytes by pixel but 3 * 104 = 312 by line.
  rowBytes_ = (interleaving_ == ByPixel ? samples : bandRowBytes_) * bands_;

  std::int64_t given = rowBytes_;
  // For three 8-bit bands of 100 columns without skips, a stated 100 equals bandRowBytes_ and is
  // less than 300, so the computed 300 stays.
  keywords.GetStringAsLong("TOTALROWBYTES", given);
  // R's raster package counts one band where there are several, and for a band taken out
  // of an image those that the image has.
  bool const isOfOneBand = given == bandRowBytes_ && given < samples * bands_;
  // A longer stated row is dropped when the computed one accounts for the file exactly. One 8-bit
  // band of 100 columns and 50 rows in 5000 bytes gives 5000 / 50 = 100, so a stated 300 is
  // ignored.
  std::int64_t const stored = dataFileSize - std::max<std::int64_t>(skipBytes_, 0);
  bool const isOfMoreBands = given > rowBytes_ && rows_ > 0 && stored % rows_ == 0 &&
                             stored / rows_ == rowBytes_;
  if (!isOfOneBand && !isOfMoreBands) rowBytes_ = given;
}

bool SpotHeader::samplesFitTheirRows() const {
  if (columns_ < 1 || rows_ < 1 ||
      std::min({skipBytes_, recordSkipBytes_, bandGapBytes_, bandRowBytes_, rowBytes_}) <
          0)
    return false;
  // Rows, as stored and as delivered, are measured in ints.
  std::int64_t const colorRowBytes = bands_ == 3 ? std::int64_t{columns_} * 4 : 0;
  // skipBytes_ and bandGapBytes_ have no such limit here, but GetStringAsLong has already held
  // them to 2^53.
  if (std::max({recordSkipBytes_, bandRowBytes_, rowBytes_, colorRowBytes}) > INT_MAX)
    return false;

  std::int64_t const samples = std::int64_t{columns_} * sampleBytes();
  if (interleaving_ == ByPixel) return samples * bands_ <= rowBytes_;
  // The last band's samples must end within the row. With the skip of 4 and band rows of 104
  // bytes, 4 + 2 * 104 + 100 = 312 is an exact fit.
  if (interleaving_ == ByLine)
    return recordSkipBytes_ + (bands_ - 1) * bandRowBytes_ + samples <= rowBytes_;
  // The whole image of one 8-bit band is read by rows of all bands in every layout.
  bool const isReadByRows = bands_ == 1 && bits_ == 8;
  return samples <= bandRowBytes_ && (!isReadByRows || samples <= rowBytes_);
}

bool SpotHeader::fitsInto(std::int64_t dataFileSize) const {
  // The start of the row after the last is the end of the image, so the last row must be there in
  // full, padding included.
  if (rowStart(rows_) > dataFileSize) return false;
  // Rounding down can't let a short file pass: three bands of 5000 bytes in a file of 14999
  // compare 5000 with 14999 / 3 = 4999.
  if (interleaving_ != BandSequential) return true;
  // Divided, since all of them may exceed 64 bits.
  return rows_ * bandRowBytes_ <=
         (dataFileSize - skipBytes_ - (bands_ - 1) * bandGapBytes_) / bands_;
}

// For sequential bands of 50 rows with 100 bytes each and a gap of 10, row 2 of band 1 begins 5010
// + 200 = 5210 bytes after the skipped ones.
std::int64_t SpotHeader::bandRowStart(int band, int row) const {
  if (interleaving_ != BandSequential)
    return rowStart(row) + recordSkipBytes_ + band * bandRowBytes_;
  return skipBytes_ + band * (rows_ * bandRowBytes_ + bandGapBytes_) +
         row * bandRowBytes_;
}

/// Answers whether the header says anything about the image's place or scale.
bool SpotHeader::readPlace(SpotKeywords const& keywords) {
  mapUnits_ = codeOf(unitNames, keywords.word("MAPUNITS"));
  projection_.type = convertToProjection(keywords.word("Projection"));
  projection_.datum = convertToDatum(keywords.find("Datum").value_or(""));
  projection_.hasZone = keywords.find("Zone").has_value();
  projection_.zone = integer(keywords, "Zone", 0);

  // The pixel size has to be read before the corner, which is computed from it. A size that is
  // missing or unreadable stays 1.
  bool const hasWidth = keywords.GetStringAsDouble("XDIM", resolutionX_);
  bool const hasHeight = keywords.GetStringAsDouble("YDIM", resolutionY_);
  double left = 0, top = 0;
  if (!keywords.GetStringAsDouble("ULXMAP", left) ||
      !keywords.GetStringAsDouble("ULYMAP", top))
    return hasWidth || hasHeight;
  // They name the centre of the upper left pixel.
  originX_ = left - 0.5 * resolutionX_;
  // The origin is the lower edge, half a pixel below the centre of the last row. With 100 rows of
  // 30 units and ULYMAP 5000 it is 5000 - 99.5 * 30 = 2015.
  originY_ = top - (rows_ - 0.5) * resolutionY_;
  return true;
}

std::wstring SpotHeader::worldFileExtension() const {
  // The layout is any word of the header, and must not lead into a folder.
  auto const letter = [](unsigned char c) -> wchar_t { return c == '/' ? L'_' : c; };
  // "bil" gives ".blW" and "bsq" gives ".bqW".
  return {L'.', letter(layout_.front()), letter(layout_.back()), L'W'};
}

bool SpotHeader::GetImagePalette(FileSpecifier const& file) {
  // Starts from a grey ramp, so an index that no line mentions keeps a grey of its own value.
  for (std::size_t i = 0; i < colors_.size(); ++i)
    colors_[i].fill(static_cast<std::uint8_t>(i));
  std::string const text = textOf(file);
  bool isAnySet = false;
  for (std::string_view rest = text; !rest.empty();) {
    // Comments begin with "!", and so with no number.
    std::string_view line = CodecSupport::takeLine(rest);
    auto const index = CodecSupport::takeInt(line);
    auto const red = CodecSupport::takeInt(line);
    auto const green = CodecSupport::takeInt(line);
    auto const blue = CodecSupport::takeInt(line);
    // A line with fewer than four numbers is skipped, and of two lines with the same index the
    // later one wins.
    if (!index || !red || !green || !blue || *index < 0 || *index > 255) continue;
    colors_[*index] = {static_cast<std::uint8_t>(*red), static_cast<std::uint8_t>(*green),
                       static_cast<std::uint8_t>(*blue)};
    isAnySet = true;
  }
  // Both entry counts stay 0 here, so the bare ramp is not offered as a table.
  if (!isAnySet) return false;
  // Only a single band with at least one coloured entry gets a palette. A grey table, or one for
  // three bands, becomes lookup tables instead.
  bool const isGray = std::ranges::all_of(colors_, [](auto const& color) {
    return color[0] == color[1] && color[0] == color[2];
  });
  (bands_ == 1 && !isGray ? paletteEntries_ : lutEntries_) = 256;
  return true;
}

bool SpotHeader::GetWorldfile(FileSpecifier const& file) {
  auto const world = WorldFile::parse(textOf(file).c_str());
  if (!world) return false;
  WorldFile::Placement const place = world->placement(rows_, columns_);
  originX_ = place.lowerLeft.x;
  originY_ = place.lowerLeft.y;
  resolutionX_ = place.resolution.x;
  resolutionY_ = place.resolution.y;
  rotation_ = place.rotation;
  return true;
}

bool SpotHeader::GetCoorelation(FileSpecifier const& file) {
  std::string const text = textOf(file);
  SpotKeywords const keywords(text);
  // NAN fails the comparison below, so without a readable number the rotation stays. The cosine is
  // tried only if the sine's keyword is absent.
  double value = NAN;
  bool const isSine = keywords.GetStringAsDouble("PIXEL_ROTATION_SIN", value);
  if (!isSine) keywords.GetStringAsDouble("PIXEL_ROTATION_COS", value);
  if (std::fabs(value) <= 1) rotation_ = isSine ? std::asin(value) : std::acos(value);
  return !text.empty();
}

bool SpotHeader::GetProjection(FileSpecifier const& file) {
  std::string const text = textOf(file);
  SpotKeywords const keywords(text);
  if (projection_.type == 0)
    projection_.type = convertToProjection(keywords.word("Projection"));
  if (projection_.datum == 0)
    projection_.datum = convertToDatum(keywords.find("Datum").value_or(""));
  // Zone 0 alone couldn't tell a missing zone from a given one, so the flag decides.
  if (!projection_.hasZone) {
    projection_.hasZone = keywords.find("Zone").has_value();
    projection_.zone = CodecSupport::intOf(keywords.word("Zone"));
  }
  projection_.spheroid = convertToSpheroid(keywords.word("Spheroid"));
  projection_.zunits = convertToZunits(keywords.word("Zunits"));
  if (mapUnits_ == 0) mapUnits_ = codeOf(unitNames, keywords.word("Units"));
  keywords.GetStringAsDouble("Xshift", projection_.xShift);
  keywords.GetStringAsDouble("Yshift", projection_.yShift);
  return !text.empty();
}

int SpotHeader::convertToProjection(std::string_view word) {
  return codeOf(projectionNames, word);
}

int SpotHeader::convertToDatum(std::string_view text) {
  text = CodecSupport::trimmed(text);
  // The whole line is tried first for names such as "Old Hawaii Datum", then its first word, so
  // that "NAD27 CONUS" still gives 2.
  std::string_view line = CodecSupport::trimmed(CodecSupport::takeLine(text));
  int const code = codeOf(datumNames, line);
  return code != 0 ? code : codeOf(datumNames, CodecSupport::takeWord(line));
}

/// No unit of heights has a code.
int SpotHeader::convertToZunits(std::string_view) { return 0; }

int SpotHeader::convertToSpheroid(std::string_view word) {
  return equalsIgnoringCase(word, "GRS80") ? 1 : 0;
}

void SpotHeader::getDimensions(int& columns, int& rows) const {
  columns = columns_;
  rows = rows_;
}

void SpotHeader::getSampling(int& bits, int& bands) const {
  bits = bits_;
  bands = bands_;
}

void SpotHeader::getOrigin(double& x, double& y) const {
  x = originX_;
  y = originY_;
}

void SpotHeader::getResolution(double& x, double& y, int& units) const {
  x = resolutionX_;
  y = resolutionY_;
  units = mapUnits_;
}

void SpotHeader::getBytesPerSampleRow(int& bytes) const {
  bytes = intOrFailure(bandRowBytes_);
}
void SpotHeader::getBytesPerRow(int& bytes) const { bytes = intOrFailure(rowBytes_); }
// Even a decodable header can give -1 here, since the skipped part of a large file may exceed an
// int.
void SpotHeader::getSkipBytes(int& bytes) const { bytes = intOrFailure(skipBytes_); }

void SpotHeader::getSampleRowSkipBytes(int& bytes) const {
  bytes = intOrFailure(recordSkipBytes_);
}

void SpotHeader::getBandGapBytes(int& bytes) const {
  bytes = intOrFailure(bandGapBytes_);
}

void SpotHeader::getChannelOrders(int& first, int& second, int& third) const {
  first = bandOrder_;
  second = third = 0;
}

// `entries` needs room for three bytes per palette entry, 768 for a full one; entry 10 begins at
// byte 30.
void SpotHeader::getPalette(unsigned char* entries) const {
  for (int i = 0; i < paletteEntries_; ++i)
    std::ranges::copy(colors_[i], entries + 3 * i);
}

void SpotHeader::getLuts(unsigned char* red, unsigned char* green,
                         unsigned char* blue) const {
  getLutColumn(0, red);
  getLutColumn(1, green);
  getLutColumn(2, blue);
}

// Writes 256 bytes even without a lookup table; hasLut tells whether they stand for one.
void SpotHeader::getLutColumn(int color, unsigned char* table) const {
  for (auto const& entry : colors_) *table++ = entry[color];
}
