#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "filters/neighborhood/MatrixInterface.h"

namespace InternalFilters {

/// A weighted sum, divided, cut off and limited to 0..255; or a median.
class ConvolveMatrix : public MatrixInterface {
 public:
  enum StockFilter : std::int32_t {
    SmoothCross,
    Average,
    WeightedAverage,
    Gaussian,
    SharpenCross,
    FaintEdges,
    Sharpen,  ///< draws a net over photos: SharpenCross is the usual one
    DifferenceLeft,
    DifferenceAbove,
    DifferenceUpperLeft,
    LaplacianCross,
    Laplacian,
    SharpenStrongly,
    LaplacianDiagonal,
    GradientNorth,
    GradientNorthEast,
    GradientEast,
    GradientSouthEast,
    GradientSouth,
    GradientSouthWest,
    GradientWest,
    GradientNorthWest,
    Blur,
    HorizontalGradient,
    VerticalGradient,
    Median,  ///< has no size until setMedianDimensions
  };

  explicit ConvolveMatrix(StockFilter id);
  /// Copies the weights, row by row from the top. A divisor of 0 acts as 1.
  ConvolveMatrix(int rows, int cols, int divisor, int const* weights);

  ConvolveMatrix* clone() const override;
  int rows() const override;
  int cols() const override;
  void setRow(int row, unsigned char const* values) override;
  void setRow(int row, int first, int last, unsigned char const* values) override;
  void setMember(int row, int col, unsigned char value) override;
  void setToAbyss(int row) override;
  void setToAbyss(int row, int col) override;
  /// The median of an even number of samples is the lower of the middle ones.
  unsigned char value() override;

  /// Other matrices ignore it.
  void setMedianDimensions(int rows, int cols);
  /// Gathers and sorts the samples, for value().
  void sortMedianArray();

  bool isMedian() const { return median_; }
  std::span<int const> weights() const { return weights_; }
  int divisor() const { return divisor_; }

 private:
  static constexpr std::int16_t abyss = -1;

  void setSize(int rows, int cols);
  void setWeights(int rows, int cols, int divisor, int const* weights);

  int rows_ = 0;
  int cols_ = 0;
  int divisor_ = 1;
  bool median_ = false;
  std::vector<int> weights_;
  std::vector<std::int16_t> cells_;  // a sample, or abyss
  std::vector<std::uint8_t> sorted_;
};

}  // namespace InternalFilters
