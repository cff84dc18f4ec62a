#pragma once

#include "filters/common/ByteTable.h"
#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// Moves all colours a percentage of the way to one. Alpha stays.
class FadeToColor : public RowFilter {
 public:
  /// Grey comes out as indices into a palette. Not valid unless the rows are 8-bit RGB,
  /// grey or paletted, but it owns them all the same.
  FadeToColor(Orvi::RowProviderInterface* input, double percentage,
              Orvi::RgbColor const& color);

  static void fadeColor(Orvi::RgbColor& color, double percentage,
                        Orvi::RgbColor const& target);

 private:
  void makeRow(Orvi::DataBuffer& row) override;

  ColorTables tables_;
};

}  // namespace OrviFilters
