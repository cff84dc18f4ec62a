#pragma once

#include <cstdint>

#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// The base of the filters that colour models join pipelines with: one row in, one row
/// out.
///
/// A conversion connects its input and calls start() in its constructor. When the input
/// can't be connected that throws "No valid inputs", and the input is still the caller's.
class ConversionFilter : public ImageFilter {
 public:
  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;
  /// Maps the colour through the inputs, then through convert().
  void convertColor(ImagePixel& color) const override;
  /// Converts a pixel of the kind this filter reads as it converts the rows; leaves any
  /// other.
  virtual void convert(ImagePixel& color) const;

 protected:
  /// Connects the input as it is.
  explicit ConversionFilter(RowProviderInterface* input);
  /// Connects rows of the type of `read` as they are, others converted to it.
  ConversionFilter(RowProviderInterface* input, DataModel const& read);

  struct Options {
    bool inPlace =
        false;  ///< the input's rows are pulled into the output and changed there
    bool anyColor = false;  ///< convert() takes pixels of any type but the output's
  };
  /// Takes sizes from the connected input.
  void start(DataModel const& output, Options options = {false, false});

  /// Converts `width` pixels. In place, `in` is `out`.
  virtual void convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const = 0;

 private:
  DataBuffer buffer_;
  int rowsRemaining_ = 0;
  int width_ = 0;
  Options options_;
};

}  // namespace Orvi
