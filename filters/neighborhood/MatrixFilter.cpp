/*
 * Runs a client's matrix over the image, a row at a time. The constructor copies the matrix and
 * picks a kernel: for a plain ConvolveMatrix one that computes whole rows from its weights or
 * size, for other classes CellKernel, which fills the copy and asks it pixel by pixel.
 * WindowFilter gathers the rows, and filterRow hands them to the kernel.
 */
#include "filters/neighborhood/MatrixFilter.h"

#include <typeinfo>
#include <utility>

namespace InternalFilters {

using namespace Orvi;

namespace {

/// A matrix of the client's, filled and asked for each pixel.
class CellKernel : public RowKernel {
 public:
  // cols_ has to read matrix_, as the parameter is empty after the move, and so matrix_ must stay
  // declared before it.
  CellKernel(std::unique_ptr<MatrixInterface> matrix, int width)
      : matrix_(std::move(matrix)), cols_(matrix_->cols()), width_(width) {}

  void apply(Rows rows, std::uint8_t* out) override {
    int const numRows = int(rows.size());
    // Once a row is enough, because the loop below doesn't fill these cells.
    for (int r = 0; r < numRows; ++r)
      if (!rows[r]) matrix_->setToAbyss(r);
    for (int x = 0; x < width_; ++x) {
      for (int r = 0; r < numRows; ++r)
        if (rows[r]) fill(r, rows[r], x - cols_ / 2);
      out[x] = matrix_->value();
    }
  }

 private:
  /// `left` is the column under the first cell.
  void fill(int r, std::uint8_t const* row, int left) {
    // With 5 columns, pixel 1 has left = -1: cell 0 is abyss, and cells 1 to 4 take the row from
    // its first pixel. The cell over the pixel itself is always inside, so first < end.
    int const first = std::max(-left, 0);
    int const end = int(std::min<std::int64_t>(cols_, std::int64_t(width_) - left));
    if (first == 0 && end == cols_) return matrix_->setRow(r, row + left);
    matrix_->setRow(r, first, end - 1, row + (left + first));
    for (int col = 0; col < first; ++col) matrix_->setToAbyss(r, col);
    for (int col = end; col < cols_; ++col) matrix_->setToAbyss(r, col);
  }

  std::unique_ptr<MatrixInterface> matrix_;
  int cols_;
  int width_;
};

std::unique_ptr<RowKernel> kernelFor(ConvolveMatrix const& matrix, int width) {
  return matrix.isMedian() ? newMedianKernel(matrix, width) : newSumKernel(matrix, width);
}

bool isOneByteChannel(DataModel const& model) {
  return model.dataModelType() == DataModel::TypeRgbGray ||
         (model.dataModelType() == DataModel::TypeData &&
          model.pixelType() == DataModel::PixelData8);
}

}  // namespace

MatrixFilter::MatrixFilter(RowProviderInterface* input, MatrixInterface const* matrix) {
  if (!matrix || matrix->rows() < 1 || matrix->cols() < 1) return;
  if (!connectIf(input, isOneByteChannel)) return;
  std::unique_ptr<MatrixInterface> copy(matrix->clone());
  MatrixInterface const& own = *copy;
  // A class derived from it may count in another way.
  bool const isConvolve = typeid(own) == typeid(ConvolveMatrix);
  int const rowsBelow = own.rows() / 2;
  // Only CellKernel can take null rows; the kernels for ConvolveMatrix read through every pointer
  // they use.
  startWindow(own.rows() - 1 - rowsBelow, rowsBelow,
              isConvolve ? Outside::Repeated : Outside::Missing);
  if (isConvolve)
    kernel_ = kernelFor(static_cast<ConvolveMatrix const&>(own), width());
  else
    kernel_ = std::make_unique<CellKernel>(std::move(copy), width());
}

void MatrixFilter::filterRow(Window rows, std::uint8_t* out) {
  kernel_->apply(rows, out);
}

}  // namespace InternalFilters
