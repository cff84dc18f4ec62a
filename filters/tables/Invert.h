#pragma once

#include "filters/common/RowFilter.h"

namespace InternalFilters {

/// The negative of rows of any model. Alpha stays; half and float samples become 1 - v; a
/// palette is inverted in place of its indices. Padding bits may be set afterwards.
class Invert : public OrviFilters::RowFilter {
 public:
  explicit Invert(Orvi::RowProviderInterface* input);

  void convertColor(Orvi::ImagePixel& color) const override;

  /// Inverts bitonal, 8-bit grey and 8-bit RGB pixels, and leaves others.
  static void invertColor(Orvi::ImagePixel& color);

 private:
  void makeRow(Orvi::DataBuffer& row) override;
};

}  // namespace InternalFilters
