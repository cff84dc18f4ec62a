#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "formats/AAIGrid/AAIGridTokens.h"
#include "formats/common/io/FormatStreamIo.h"

class AAIGridFileHeader {
 public:
  int getCols() const { return cols_; }
  void setCols(int cols) { cols_ = cols; }
  int getRows() const { return rows_; }
  void setRows(int rows) { rows_ = rows; }
  /// The outer corner of the lower left cell.
  double getXLLCorner() const { return xllCorner_; }
  void setXLLCorner(double x) { xllCorner_ = x; }
  double getYLLCorner() const { return yllCorner_; }
  void setYLLCorner(double y) { yllCorner_ = y; }
  double getCellSize() const { return cellSize_; }
  void setCellSize(double size) { cellSize_ = size; }
  double getNoDataValue() const { return noDataValue_; }
  void setNoDataValue(double value) { noDataValue_ = value; }

 private:
  int cols_ = 0;
  int rows_ = 0;
  double xllCorner_ = 0;
  double yllCorner_ = 0;
  double cellSize_ = 0;
  double noDataValue_ = 0;
};

/// A grid written as text: keywords, then the cells from the top row down. Line ends
/// among the cells mean nothing, so rows are found by counting.
class AAIGridFile : public FormatStreamIo {
 public:
  enum DataType : int { IntegerCells = 1, FloatCells = 2 };

  /// Whether the header has the keywords of one. Throws nothing.
  static bool isAAIGridFormat(Orvi::FileSpecifier const& file);

  /// Throws when the file can't be opened.
  explicit AAIGridFile(Orvi::FileSpecifier const& file);

  /// Only then may the rest be asked.
  bool isUsable() const { return isUsable_; }
  /// Fills `out` with the row's int or float cells; null skips them. False when
  /// they can't be read.
  bool getLine(int row, void* out);

  int getWidth() const { return header_.getCols(); }
  int getHeight() const { return header_.getRows(); }
  int getDataType() const { return dataType_; }
  void getGridBounds(double& xMin, double& yMin, double& xMax, double& yMax) const;
  double getXResolution() const { return header_.getCellSize(); }
  double getYResolution() const { return header_.getCellSize(); }
  double getNoDataValue() const { return header_.getNoDataValue(); }

 private:
  bool readHeader(CodecSupport::KeywordText const& keywords);
  void findDataStart(std::string const& text, CodecSupport::KeywordText const& keywords);
  bool decideDataType();
  template <typename Use>
  bool forEachCell(int row, Use use);

  AAIGridFileHeader header_;
  std::string noDataToken_;  // as it is written; empty without one
  AAIGrid::Tokens tokens_{*this};
  std::vector<std::int64_t> rowStarts_;  // as far as they are known
  DataType dataType_ = IntegerCells;
  bool isUsable_ = false;
};
