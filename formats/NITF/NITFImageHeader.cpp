/*
 * Reads an image subheader from first to last field, checks that its claims are plausible for the
 * size of the file, and derives the distances between samples, lines, bands and blocks. The
 * constructor runs the read methods in the order of the fields, since each one goes on where the
 * last one stopped. Later ones also use earlier results, such as the image size for the block
 * size. Only a header that passes gets its geometry and block map; otherwise all that was read is
 * dropped. The predicates then tell which kind of pixel data the segment has.
 */
#include "formats/NITF/NITFImageHeader.h"

#include <algorithm>
#include <cmath>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"
#include "formats/NITF/NITFFileHeader.h"

using CodecSupport::equalsIgnoringCase;
using CodecSupport::failCorrupt;

namespace {

constexpr NITFField firstFields[] = {
    {2, nullptr}, {10, "NITF_IID1"}, {14, "NITF_IDATIM"}, {17, "NITF_TGTID"}};
constexpr NITFField securityFields21[] = {
    {80, "NITF_IID2"},   {1, "NITF_ISCLAS"},  {2, "NITF_ISCLSY"}, {11, "NITF_ISCODE"},
    {2, "NITF_ISCTLH"},  {20, "NITF_ISREL"},  {2, "NITF_ISDCTP"}, {8, "NITF_ISDCDT"},
    {4, "NITF_ISDCXM"},  {1, "NITF_ISDG"},    {8, "NITF_ISDGDT"}, {43, "NITF_ISCLTX"},
    {1, "NITF_ISCATP"},  {40, "NITF_ISCAUT"}, {1, "NITF_ISCRSN"}, {8, "NITF_ISSRDT"},
    {15, "NITF_ISCTLN"},
};
constexpr NITFField securityFields20[] = {
    {80, "NITF_ITITLE"}, {1, "NITF_ISCLAS"},  {40, "NITF_ISCODE"},  {40, "NITF_ISCTLH"},
    {40, "NITF_ISREL"},  {20, "NITF_ISCAUT"}, {20, "NITF_ISCTRLN"},
};
constexpr NITFField sourceFields[] = {{1, nullptr}, {42, "NITF_ISORCE"}};
// The 16 characters without a name are the rows and columns, which readPixelFormat reads as
// numbers.
constexpr NITFField pixelFields[] = {{16, nullptr},    {3, "NITF_PVTYPE"},
                                     {8, "NITF_IREP"}, {8, "NITF_ICAT"},
                                     {2, "NITF_ABPP"}, {1, "NITF_PJUST"}};
// The sum of the fields before it: 43 characters in firstFields, 247 in securityFields21 and 43 in
// sourceFields.
constexpr int rowsPosition = 333;

// The place of a code in its table is its number.
constexpr std::string_view valueTypes[] = {"INT", "B", "SI", "R", "C"};
constexpr std::string_view representations[] = {
    "MONO", "RGB", "RGB/LUT", "MULTI", "NODISPLY", "NVECTOR", "POLAR", "VPH", "YCbCr601"};
constexpr std::string_view categories[NITFImageHeader::numCategories] = {
    "VIS", "SL",  "TI",    "FL",   "RD",   "EO",   "OP",   "HR",      "HS",    "CP",
    "BP",  "SAR", "SARIQ", "IR",   "MAP",  "MS",   "FP",   "MRI",     "XRAY",  "CAT",
    "VD",  "PAT", "LEG",   "DTEM", "MATR", "LOCG", "BARO", "CURRENT", "DEPTH", "WIND"};
// The blank stands for NoCoordinates. This and the other code tables must keep the order of the
// enums in the header, as codeOf returns the index.
constexpr std::string_view coordinateLetters = " UGCNSD";
constexpr std::string_view modeLetters = "SBPR";

// An unknown code makes the whole header invalid, not just this field.
int codeOf(std::string_view text, std::span<std::string_view const> table) {
  auto const place = CodecSupport::placeAmong(table, text);
  if (!place) failCorrupt();
  return *place;
}

int codeOf(char letter, std::string_view letters) {
  auto const found = letters.find(letter);
  if (found == letters.npos) failCorrupt();
  return static_cast<int>(found);
}

// Fills three planes of 256 entries whatever the number of tables. With three tables of 16
// entries, the second starts at byte 16 and is copied to lookup[256]. With one or two, the first
// table serves all planes.
void readLookupTables(NITFFieldReader& fields, std::int64_t subheaderStart,
                      NITFBandInfo& band) {
  // The position has to be taken between the count and the tables, as reading the text moves it
  // on.
  auto const numEntries = static_cast<int>(fields.length(5));
  std::int64_t const offset = subheaderStart + fields.position();
  std::string_view const tables = fields.text(std::int64_t{numEntries} * band.numTables);
  // So many tables are passed over, and the band keeps an entry count of 0, so it has no palette.
  if (band.numTables > 3) return;
  band.numEntries = numEntries;
  band.tableOffset = offset;
  band.lookup.resize(3 * NITFBandInfo::maxEntries);
  for (int plane = 0; plane < 3; ++plane)
    std::copy_n(tables.begin() + (band.numTables == 3 ? plane * numEntries : 0),
                std::min(numEntries, NITFBandInfo::maxEntries),
                band.lookup.begin() + plane * NITFBandInfo::maxEntries);
}

/// A single block can be too large for its field, which then is 0.
int blockEdge(int stored, int blocks, int pixels) {
  // A single block over 12,000 columns is stored as 0 and gets an edge of 12,000. With several
  // blocks a 0 stays 0 and is refused below, as are 3 blocks of 1,024 for 4,000 pixels.
  int const edge = stored == 0 && blocks == 1 ? pixels : stored;
  if (std::int64_t{edge} * blocks < pixels) failCorrupt();
  return edge;
}

double magnificationOf(std::string_view field) {
  // A slash marks a reciprocal: "/2" is 0.5. A result that is zero, negative or not finite, as
  // from "/0", counts as 1.
  double const value = field.starts_with('/')
                           ? 1 / CodecSupport::doubleOf(field.substr(1))
                           : CodecSupport::doubleOf(field);
  return std::isfinite(value) && value > 0 ? value : 1;
}

std::int64_t roundedUp(std::int64_t number, std::int64_t step) {
  // For numbers from 0 and a positive step: 10 in steps of 8 gives 16.
  return (number + step - 1) / step * step;
}

}  // namespace

NITFImageHeader::NITFImageHeader(NITFFileHeader* file,
                                 Orvi::SeekableDataStreamInterface* stream,
                                 int segmentIndex)
    : segmentIndex_(segmentIndex) {
  auto const* const segment = file->findSegment(segmentIndex, NITFLocal::ImageSegment);
  if (!segment) return;
  bool const isWhole = NITFFieldReader::succeeds([&] {
    bytes_ =
        NITFFieldReader::load(*stream, segment->subheaderStart, segment->subheaderLength);
    NITFFieldReader fields(bytes_);
    readIdentification(fields, *file);
    readPixelFormat(fields);
    readAnnotations(fields, *file);
    readBands(fields, segment->subheaderStart);
    readBlocking(fields);
    readPlacement(fields);
    userData_ = fields.extensionArea();
    extendedData_ = fields.extensionArea();
  });
  // The size is only checked after a complete read, since it relies on the block counts and on
  // both characters of the compression code.
  isValid_ = isWhole && hasPossibleSize(CodecSupport::streamSize(*stream));
  if (isValid_) {
    // isValid_ has to be set before this, because needAlign() is false without it and packed bits
    // would be measured as bytes. The block map comes last, as it is given the finished header.
    computeGeometry();
    blockMap_ = std::make_unique<NITFBlockMap>(*this, *file, *segment, *stream);
  } else {
    // What was read before the damage needn't fit together.
    reset();
    // reset() has cleared the index as well.
    segmentIndex_ = segmentIndex;
  }
}

void NITFImageHeader::readIdentification(NITFFieldReader& fields,
                                         NITFFileHeader const& file) {
  // With an unknown version the layout of the security fields isn't known either, so no metadata
  // is taken from here.
  if (!file.isVersion20() && !file.isVersion21()) return fields.seek(rowsPosition);
  fields.describe(metadata_, firstFields);
  if (file.isVersion21()) {
    fields.describe(metadata_, securityFields21);
  } else {
    fields.describe(metadata_, securityFields20);
    fields.describeDowngrade(metadata_, "NITF_ISDWNG", "NITF_ISDEVT");
  }
  fields.describe(metadata_, sourceFields);
  // These are read once more for what they mean.
  NITFFieldReader(fields).describe(metadata_, pixelFields);
}

void NITFImageHeader::readPixelFormat(NITFFieldReader& fields) {
  rows_ = fields.positive(8);
  columns_ = fields.positive(8);
  valueType_ = codeOf(fields.trimmed(3), valueTypes);
  representationText_ = fields.trimmed(8);
  representation_ = codeOf(representationText_, representations);
  category_ = codeOf(fields.trimmed(8), categories);
  actualBits_ = static_cast<int>(fields.length(2));
  fields.skip(1);  // PJUST
}

void NITFImageHeader::readAnnotations(NITFFieldReader& fields,
                                      NITFFileHeader const& file) {
  // In version 2.0 an N means that there are no coordinates, in 2.1 it means UtmNorth.
  char const letter = fields.text(1)[0];
  if (letter != 'N' || !file.isVersion20())
    coordinates_ = codeOf(letter, coordinateLetters);
  if (haveIGEOLO()) corners_ = fields.text(60);
  numComments_ = fields.number(1);
  comments_ = fields.text(80 * numComments_);
  compression_ = fields.text(2);
  // "NC" and "NM" have no rate field after them. Reading one regardless would shift all that
  // follows by four characters.
  if (compression_[0] != 'N') compressionRate_ = fields.text(4);
}

void NITFImageHeader::readBands(NITFFieldReader& fields, std::int64_t subheaderStart) {
  int count = fields.number(1);
  // More than nine bands don't fit the single digit; it is then 0 and a field of five digits
  // follows.
  if (count == 0) count = fields.positive(5);
  for (; count > 0; --count) {
    NITFBandInfo& band = bands_.emplace_back();
    band.representation = fields.trimmed(2);
    band.subcategory = fields.trimmed(6);
    fields.skip(4);  // IFC, IMFLT
    band.numTables = fields.number(1);
    if (band.numTables > 0) readLookupTables(fields, subheaderStart, band);
  }
  rgbBands_ = findRoles({"R", "G", "B"}, Rgb);
  yccBands_ = findRoles({"Y", "Cb", "Cr"}, YCbCr601);
}

// Gives the index of the first band with each name, or -1. Bands named B, G, R give {2, 1, 0} for
// red, green and blue.
std::array<int, 3> NITFImageHeader::findRoles(std::array<char const*, 3> const& names,
                                              Representation presetBy) const {
  std::array<int, 3> roles;
  std::ranges::transform(names, roles.begin(), [this](char const* name) {
    auto const found = std::ranges::find_if(bands_, [&](NITFBandInfo const& band) {
      return equalsIgnoringCase(band.representation, name);
    });
    return found == bands_.end() ? -1 : static_cast<int>(found - bands_.begin());
  });
  bool const lacksName = std::ranges::count(roles, -1) > 0;
  // Here the names found are dropped too: the order of the three bands decides alone.
  if (lacksName && representation_ == presetBy && bands_.size() == 3) return {0, 1, 2};
  return roles;
}

void NITFImageHeader::readBlocking(NITFFieldReader& fields) {
  fields.skip(1);  // ISYNC
  mode_ = codeOf(fields.text(1)[0], modeLetters);
  blocksPerRow_ = fields.positive(4);
  blocksPerColumn_ = fields.positive(4);
  blockWidth_ = blockEdge(fields.number(4), blocksPerRow_, columns_);
  blockHeight_ = blockEdge(fields.number(4), blocksPerColumn_, rows_);
  bitsPerSample_ = fields.positive(2);
  // An actual bit count of 0 means that all stored bits count.
  if (actualBits_ == 0) actualBits_ = bitsPerSample_;
}

void NITFImageHeader::readPlacement(NITFFieldReader& fields) {
  displayLevel_ = fields.positive(3);
  attachmentLevel_ = fields.number(3);
  locationRow_ = fields.number(5);
  locationColumn_ = fields.number(5);
  magnification_ = magnificationOf(fields.text(4));
}

bool NITFImageHeader::hasPossibleSize(std::int64_t fileSize) const {
  constexpr double mostBits = 0x1p60;  // no position then overflows
  constexpr std::int64_t anyRowBytes = 16 << 20;
  constexpr std::int64_t sparseFactor = 256;
  // Multiplied as doubles, since the product of these fields could overflow an integer before it
  // is compared.
  double const bits = 1.0 * blocksPerRow_ * blockWidth_ * blocksPerColumn_ *
                      blockHeight_ * getBandCount() * bitsPerSample_;
  std::int64_t const rowBytes = std::int64_t{columns_} * bitsPerSample_ / 8;
  if (bits > mostBits || rowBytes > std::max(fileSize, anyRowBytes)) return false;

  // Masks and wavelets store blank areas in next to nothing.
  bool const canBeSparse = compression_.find_first_of("M8") != compression_.npos;
  // A file of 1 MB may thus claim as much as one of 256 MB without masks or wavelets.
  std::int64_t const worth = canBeSparse ? sparseFactor * fileSize : fileSize;
  if (compression_[1] != '3' && compression_[1] != '4')
    return CodecSupport::canHold(worth, rows_, columns_);
  // These blocks are decoded whole, also where they reach beyond the image, and a row of
  // them is held in memory.
  std::int64_t const columns = roundedUp(columns_, blockWidth_);
  // 1,000 columns in blocks of 256 count as 1,024. The single row of blocks is measured against
  // the real file size, without the sparse factor.
  return CodecSupport::canHold(worth, roundedUp(rows_, blockHeight_), columns) &&
         CodecSupport::canHold(fileSize, blockHeight_, columns);
}

// Three bands of 8 bits in blocks of 256 by 256 give these offsets for pixel, line, band and
// block: by pixel 3, 768, 1 and 196,608; by row 1, 768, 256 and 196,608; by block 1, 256, 65,536
// and 196,608.
void NITFImageHeader::computeGeometry() {
  wordSize_ = needAlign() ? bitsPerSample_ : bitsPerSample_ / 8;
  std::int64_t const bands = getBandCount();
  std::int64_t const bandLine = std::int64_t{wordSize_} * blockWidth_;
  pixelOffset_ = mode_ == ByPixel ? wordSize_ * bands : wordSize_;
  lineOffset_ = mode_ == ByPixel || mode_ == ByRow ? bandLine * bands : bandLine;
  blockOffset_ = bandLine * blockHeight_ * (mode_ == BandSequential ? 1 : bands);
  // Blocks start on whole bytes: 100 bits take 104. This has to precede the band offset, which is
  // a multiple of it when bands are sequential.
  if (needAlign()) blockOffset_ = roundedUp(blockOffset_, 8);
  switch (mode_) {
    case BandSequential:
      bandOffset_ = blockOffset_ * blocksPerRow_ * blocksPerColumn_;
      break;
    case ByBlock:
      bandOffset_ = bandLine * blockHeight_;
      break;
    case ByPixel:
      bandOffset_ = wordSize_;
      break;
    default:
      bandOffset_ = bandLine;
  }
}

char NITFImageHeader::getIMODEChar() const { return modeLetters[mode_]; }

bool NITFImageHeader::isUncompressed() const {
  return isValid_ && (compression_ == "NC" || compression_ == "NM");
}

bool NITFImageHeader::isCompressedBy(char method) const {
  // isValid_ goes first, as the code is empty in an invalid header and has no second character.
  return isValid_ && bitsPerSample_ == 8 && compression_[1] == method &&
         std::string_view("CcMm").find(compression_[0]) != std::string_view::npos;
}

bool NITFImageHeader::isJPEG() const { return isCompressedBy('3') && mode_ != ByRow; }

bool NITFImageHeader::isVQ() const {
  return isCompressedBy('4') && bands_.size() == 1 && mode_ == ByBlock;
}

bool NITFImageHeader::isJPEG2000() const {
  // Stricter than the shared test: masked or lower-case codes don't count.
  return isCompressedBy('8') && compression_ == "C8";
}

bool NITFImageHeader::hasTrueColorBands() const {
  return isValid_ && bitsPerSample_ == 8 && bands_.size() == 3 &&
         (representation_ == Rgb || representation_ == YCbCr601);
}

bool NITFImageHeader::hasPalette(int band) const {
  // `band` must be below getBandCount(); it isn't checked.
  return isValid_ && bitsPerSample_ == 8 && representation_ == RgbLut &&
         bands_[band].numEntries > 0;
}

std::uint64_t NITFImageHeader::getNoDataValue() const {
  if (!blockMap_) return 0;
  // Maps pad with the index behind their last colour, also when they don't say so.
  bool const isToldNone = hasNoData() == 0 && blockMap_->canLeaveOutBlocks();
  // A palette of 216 colours gives 216. With all 256 entries in use no index is free, and the pad
  // value of the block map is returned.
  if (isToldNone && hasPalette(0) && bands_[0].numEntries < NITFBandInfo::maxEntries)
    return static_cast<std::uint64_t>(bands_[0].numEntries);
  return blockMap_->padValue();
}

bool NITFImageHeader::isOrviSupported() const {
  constexpr int plainBits[] = {1, 8, 12, 16, 32, 64};
  if (valueType_ == Complex) return false;
  // An uncompressed image is decided here alone, by its sample size; 24 bits, for one, are
  // refused.
  if (isUncompressed()) return std::ranges::count(plainBits, bitsPerSample_) > 0;
  if (isVQ())
    return blockWidth_ == NITFBlockMap::vqEdge && blockHeight_ == NITFBlockMap::vqEdge;
  return isJPEG() || isJPEG2000();
}
