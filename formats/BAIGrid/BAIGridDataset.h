#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "formats/BAIGrid/BAIGridBlock.h"
#include "formats/BAIGrid/BAIGridProjection.h"
#include "formats/common/io/FormatStreamIo.h"

/// A coverage: a folder of ".adf" files. The small ones are read at once; tiles are
/// decoded a row of them at a time. It serves one thread.
class BAIGridDataset {
 public:
  enum CellType : int { IntegerCells = 1, FloatCells = 2 };
  /// The smallest that holds the range in the statistics and a value for "no data".
  enum DataType : int { Unsigned8 = 1, Signed16 = 2, Signed32 = 3, Float32 = 4 };
  using Labels = std::map<std::string, std::string>;  // by value
  using Palette = std::array<std::uint8_t, 3 * 256>;

  /// `file` is the folder or an ".adf" file in it. Throws nothing.
  static bool isBAIGridFormat(Orvi::FileSpecifier const& file);

  /// Throws when a file that it needs can't be opened.
  explicit BAIGridDataset(Orvi::FileSpecifier const& file);
  virtual ~BAIGridDataset() = default;

  /// Only then may the rest be asked.
  bool isUsable() const { return isUsable_; }
  int getWidth() const { return columns_; }
  int getHeight() const { return rows_; }
  int getCellType() const { return cellType_; }
  int getDataType() const { return dataType_; }
  int getCellBytes() const;
  void getGridBounds(double& xMin, double& yMin, double& xMax, double& yMax) const;
  double getXResolution() const { return cellWidth_; }
  double getYResolution() const { return cellHeight_; }
  double getMinValue() const { return statistics_[0]; }
  double getMaxValue() const { return statistics_[1]; }
  double getMeanValue() const { return statistics_[2]; }
  double getStdDevValue() const { return statistics_[3]; }
  double getNoDataValue() const;
  /// Null without prj.adf.
  BAIGridProjection* getProjection() const { return projection_.get(); }
  int getFileCount() const { return static_cast<int>(files_.size()); }
  Orvi::FileSpecifier const& getFilePath(int index) const { return files_[index]; }

  /// Fills `out` with the cells of a row. Those of missing and damaged tiles, and those
  /// that the data type doesn't hold, have no data.
  void getLine(int row, void* out);
  /// Whether a tile of the last row asked for is damaged.
  bool hasDamagedTile() const { return hasDamagedTile_; }

  /// Whether values stand for classes, as they do when they have colours.
  bool isDiscreteData() const { return palette_.has_value(); }
  Labels const& getDiscreteAttributes() const { return labels_; }
  /// Red, green and blue of each entry; null without any.
  unsigned char const* getPaletteTable() const {
    return palette_ ? palette_->data() : nullptr;
  }
  int getNumberOfPaletteEntries() const { return palette_ ? 256 : 0; }
  // A file without an entry changes nothing.
  void readPaletteTableFromClr(wchar_t const* path);
  void readPaletteTableFromMetaDataXml(wchar_t const* path);

  // The words of prj.adf; unknown for any other, and for null.
  static BAIGrid::Projection convertToProjection(char const* text);
  static BAIGrid::Datum convertToDatum(char const* text);
  static BAIGrid::Spheroid convertToSpheroid(char const* text);
  static BAIGrid::Zunits convertToZunits(char const* text);
  static BAIGrid::Units convertToUnits(char const* text);

 private:
  // Both add the file to those of the coverage.
  std::unique_ptr<FormatStreamIo> openNeeded(char const* name);
  std::unique_ptr<FormatStreamIo> openOptional(char const* name);
  bool readFourDoubles(char const* name, std::array<double, 4>& values);

  bool readHeader();
  bool readBounds();
  bool readStatistics();
  bool readBlockIndex();
  bool readProjection();
  bool readOtherInfo();
  bool deriveSize();
  void readPalette();

  void fillCurrentBlockRow(int tileRow);
  void readIndexEntries(int tileRow);
  void readNeighbouringRecords();
  bool readRecords(std::int64_t start, std::int64_t end);
  std::span<std::uint8_t const> recordOf(BAIGridBlock const& block);
  std::span<std::int32_t> cellsOf(int tileColumn);
  template <typename Cell>
  void copyLine(int line, Cell* out, int lowest, int highest, Cell noData);

  std::string const folder_;
  std::vector<Orvi::FileSpecifier> files_;
  std::unique_ptr<FormatStreamIo> tiles_;
  std::unique_ptr<FormatStreamIo> index_;
  std::int64_t indexBytes_ = 0;
  std::int64_t statedIndexBytes_ = 0;

  int cellType_ = 0;
  DataType dataType_ = Signed32;
  bool isCompressed_ = false;
  int tileWidth_ = 0;
  int tileHeight_ = 0;
  int tilesPerRow_ = 0;  // of the index; the grid may need fewer
  int tilesPerColumn_ = 0;
  std::array<double, 4> bounds_{};
  double cellWidth_ = 0;
  double cellHeight_ = 0;
  int columns_ = 0;
  int rows_ = 0;
  std::array<double, 4> statistics_{};
  std::unique_ptr<BAIGridProjection> projection_;
  std::optional<Palette> palette_;
  Labels labels_;

  // The row of tiles held.
  int tileRow_ = -1;
  std::vector<BAIGridBlock> blocks_;
  std::vector<std::int32_t> cells_;  // tile after tile
  bool hasDamagedTile_ = false;
  std::vector<std::uint8_t> records_;  // bytes of the tile file,
  std::int64_t recordsStart_ = 0;      // from here on

  bool isUsable_ = false;
};
