/*
 * Opens a coverage and works out its size, data type and value for cells without data. The
 * constructor runs the readers in a fixed order and stops at the first that fails, which leaves
 * isUsable_ false. Each reader takes its numbers, stored big-endian, from one small file into
 * members that later steps use: the statistics need the cell type of the header, and deriveSize
 * needs the header, the bounds and the size of the index. Files opened through openNeeded and
 * openOptional also enter the list of the coverage's files.
 */
#include "formats/BAIGrid/BAIGridDataset.h"

#include <algorithm>
#include <climits>
#include <limits>
#include <string_view>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"

using CodecSupport::loadBig;
using Orvi::FileSpecifier;
using namespace std::string_view_literals;

namespace {

// The sv suffix keeps the zero bytes in the length; as a plain C string, the signature below would
// end before its first byte and match everything. The longer one fills the 8 bytes that beginsWith
// reads.
constexpr std::string_view headerSignature = "GRID1.2\0"sv;
constexpr std::string_view tilesSignature = "\0\0\x27\x0A\xFF\xFF"sv;
constexpr int fourDoublesBytes = 32;
// Of a row of tiles.
constexpr std::int64_t mostCellsHeld = 1 << 25;
constexpr std::int64_t mostTilesHeld = 1 << 18;
/// Tiles of one value, or none, take less room than the best run lengths.
constexpr std::int64_t betterThanRuns = 16;

// Both forms of input lead to the folder: dem/hdr.adf gives dem, and a path without the extension
// is taken as the folder itself.
std::string folderOf(FileSpecifier const& file) {
  std::string const path = file.path();
  if (path.size() < 4 ||
      !CodecSupport::equalsIgnoringCase(path.substr(path.size() - 4), ".adf"))
    return path;
  std::size_t const slash = path.find_last_of("/\\");
  return slash == path.npos || slash == 0 ? "." : path.substr(0, slash);
}

std::unique_ptr<FormatStreamIo> openRegular(std::string const& path) {
  FileSpecifier const file = FileSpecifier::forPath(path);
  return FormatStreamIo::doesFileExist(file) ? CodecSupport::openFile(file) : nullptr;
}

bool beginsWith(std::string const& path, std::string_view signature) {
  auto const file = openRegular(path);
  std::uint8_t start[8];
  return file && file->readAt(0, start) &&
         std::string_view(reinterpret_cast<char*>(start), sizeof start)
             .starts_with(signature);
}

bool holdsFourDoubles(std::string const& path) {
  auto const file = openRegular(path);
  return file && file->size() == fourDoublesBytes;
}

/// 0 when they are no size of a picture.
int cellsBetween(double least, double most, double cell) {
  // Half a cell more rounds to the nearest count: from 0 to 299.9 with cells of 30 gives 10.49 and
  // so 10, where plain division would be cut to 9. NaN fails both comparisons below and ends as 0.
  double const count = (most - least + 0.5 * cell) / cell;
  return count >= 1 && count <= INT_MAX ? static_cast<int>(count) : 0;
}

}  // namespace

bool BAIGridDataset::isBAIGridFormat(FileSpecifier const& file) {
  std::string const folder = folderOf(file);
  // With an empty folder the paths would begin with a slash and point to the root.
  return !folder.empty() && beginsWith(folder + "/hdr.adf", headerSignature) &&
         holdsFourDoubles(folder + "/dblbnd.adf") &&
         holdsFourDoubles(folder + "/sta.adf") &&
         beginsWith(folder + "/w001001.adf", tilesSignature) &&
         beginsWith(folder + "/w001001x.adf", tilesSignature);
}

BAIGridDataset::BAIGridDataset(FileSpecifier const& file) : folder_(folderOf(file)) {
  tiles_ = openNeeded("w001001.adf");
  // The order matters, because later readers use what earlier ones have stored.
  isUsable_ = readHeader() && readBounds() && readStatistics() && readBlockIndex() &&
              readProjection() && readOtherInfo() && deriveSize();
  if (isUsable_) readPalette();
}

std::unique_ptr<FormatStreamIo> BAIGridDataset::openNeeded(char const* name) {
  files_.push_back(FileSpecifier::forPath(folder_ + '/' + name));
  return std::make_unique<FormatStreamIo>(files_.back());
}

std::unique_ptr<FormatStreamIo> BAIGridDataset::openOptional(char const* name) {
  auto file = openRegular(folder_ + '/' + name);
  // Listed only when it exists, so that getFilePath doesn't name absent files.
  if (file) files_.push_back(FileSpecifier::forPath(folder_ + '/' + name));
  return file;
}

bool BAIGridDataset::readHeader() {
  // Reaches just to the end of the last field used, the 4 bytes at 304.
  std::uint8_t header[308];
  if (!openNeeded("hdr.adf")->readAt(0, header)) return false;
  cellType_ = loadBig<std::int32_t>(header + 16);
  // Float cells never count as compressed, whatever the flag says, so their records are read as
  // plain 32-bit values.
  isCompressed_ = cellType_ == IntegerCells && loadBig<std::int32_t>(header + 20) == 0;
  cellWidth_ = loadBig<double>(header + 256);
  cellHeight_ = loadBig<double>(header + 264);
  tilesPerRow_ = loadBig<std::int32_t>(header + 288);
  tilesPerColumn_ = loadBig<std::int32_t>(header + 292);
  tileWidth_ = loadBig<std::int32_t>(header + 296);
  tileHeight_ = loadBig<std::int32_t>(header + 304);
  // deriveSize divides by the tile and cell sizes, so zeros have to be refused here.
  return (cellType_ == IntegerCells || cellType_ == FloatCells) && tileWidth_ >= 1 &&
         tileHeight_ >= 1 && cellWidth_ != 0 && cellHeight_ != 0;
}

bool BAIGridDataset::readFourDoubles(char const* name, std::array<double, 4>& values) {
  std::uint8_t bytes[fourDoublesBytes];
  if (!openNeeded(name)->readAt(0, bytes)) return false;
  for (std::size_t i = 0; i < values.size(); ++i)
    values[i] = loadBig<double>(bytes + 8 * i);
  return true;
}

bool BAIGridDataset::readBounds() { return readFourDoubles("dblbnd.adf", bounds_); }

bool BAIGridDataset::readStatistics() {
  if (!readFourDoubles("sta.adf", statistics_)) return false;
  // Each range leaves one value free for cells without data: 255 above 254, and -32768 below
  // -32767. Statistics of 0 to 255 therefore need Signed16, and anything wider, or NaN, keeps the
  // initial Signed32. Change these limits together with getNoDataValue.
  if (cellType_ == FloatCells)
    dataType_ = Float32;
  else if (getMinValue() >= 0 && getMaxValue() <= 254)
    dataType_ = Unsigned8;
  else if (getMinValue() >= -32767 && getMaxValue() <= 32767)
    dataType_ = Signed16;
  return true;
}

bool BAIGridDataset::readBlockIndex() {
  index_ = openNeeded("w001001x.adf");
  std::uint8_t words[4];
  if (!index_->readAt(24, words)) return false;
  indexBytes_ = index_->size();
  // Stated in 16-bit words, and widened before doubling so that a large count can't overflow.
  statedIndexBytes_ = std::int64_t{2} * loadBig<std::int32_t>(words);
  return true;
}

/// The table of values belongs to the coverage, but isn't read.
bool BAIGridDataset::readOtherInfo() {
  openOptional("vat.adf");
  return true;
}

bool BAIGridDataset::deriveSize() {
  columns_ = cellsBetween(bounds_[0], bounds_[2], cellWidth_);
  rows_ = cellsBetween(bounds_[1], bounds_[3], cellHeight_);
  if (columns_ == 0 || rows_ == 0) return false;
  // Rounds up to whole tiles: 600 columns in tiles of 256 are 599 / 256 + 1 = 3 tiles.
  std::int64_t const across = (columns_ - 1) / tileWidth_ + 1;
  std::int64_t const down = (rows_ - 1) / tileHeight_ + 1;
  // A larger grid goes on in further tile files.
  if (across > tilesPerRow_ || down > tilesPerColumn_) return false;
  std::int64_t const heldWidth = across * tileWidth_;
  // These limits come before the allocation below. Dividing mostCellsHeld by the tile height
  // avoids a product that could overflow; for tiles 4 cells high, a row may hold 8388608 cells
  // across.
  if (across > mostTilesHeld || heldWidth > mostCellsHeld / tileHeight_ ||
      !CodecSupport::canHold((indexBytes_ + tiles_->size()) * betterThanRuns, rows_,
                             heldWidth))
    return false;
  // One entry for each tile across, since a single row of tiles is held at a time.
  blocks_.resize(across);
  return true;
}

int BAIGridDataset::getCellBytes() const {
  return dataType_ == Unsigned8 ? 1 : dataType_ == Signed16 ? 2 : 4;
}

void BAIGridDataset::getGridBounds(double& xMin, double& yMin, double& xMax,
                                   double& yMax) const {
  // The file stores both lower limits first and then both upper ones; deriveSize pairs them in the
  // same way, 0 with 2 for columns and 1 with 3 for rows.
  xMin = bounds_[0];
  yMin = bounds_[1];
  xMax = bounds_[2];
  yMax = bounds_[3];
}

double BAIGridDataset::getNoDataValue() const {
  switch (dataType_) {
    case Unsigned8:
      return 255;
    case Signed16:
      return -32768;
    // The same number that the tile decoder writes into cells without data.
    case Signed32:
      return BAIGridBlock::noData;
    default:
      return std::numeric_limits<float>::lowest();
  }
}
