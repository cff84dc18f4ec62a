#pragma once

namespace InternalFilters {

/// The neighbourhood of a pixel, and the value that is made of it. Cells outside the
/// image are abyss, and take no part. Nobody checks positions.
class MatrixInterface {
 public:
  virtual ~MatrixInterface() = default;
  /// The same matrix without the contents of its cells; the caller's.
  virtual MatrixInterface* clone() const = 0;
  virtual int rows() const = 0;
  virtual int cols() const = 0;
  virtual void setRow(int row, unsigned char const* values) = 0;
  /// `values` begins with that of the cell `first`; `last` is included.
  virtual void setRow(int row, int first, int last, unsigned char const* values) = 0;
  virtual void setMember(int row, int col, unsigned char value) = 0;
  virtual void setToAbyss(int row) = 0;
  virtual void setToAbyss(int row, int col) = 0;
  virtual unsigned char value() = 0;
};

}  // namespace InternalFilters
