#pragma once

#include <cstdint>

#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// A filter whose pixels differ in size from those of its input.
class ConvertingFilter : public RowFilter {
 protected:
  /// A colour of 8 bits or less.
  static Orvi::ImagePixel pixelOf(Orvi::DataModel::PixelType type, std::uint8_t value);

 private:
  /// `in` is the filter's own, and may be written.
  virtual void convertRow(Orvi::DataBuffer& in, std::uint8_t* out) = 0;

  void makeRow(Orvi::DataBuffer& row) final;

  Orvi::DataBuffer inputRow_;
};

}  // namespace OrviFilters
