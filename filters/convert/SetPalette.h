#pragma once

#include "core/model/RgbPaletteModel.h"
#include "filters/common/RowFilter.h"

namespace InternalFilters {

/// The same indices with another palette.
class SetPalette : public OrviFilters::RowFilter {
 public:
  /// Copies the palette. Not valid unless the pixels have 8 bits, but it owns the input
  /// all the same.
  SetPalette(Orvi::RowProviderInterface* input, Orvi::RgbPaletteModel const* palette);

 private:
  void makeRow(Orvi::DataBuffer& row) override;
};

}  // namespace InternalFilters
