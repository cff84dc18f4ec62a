#pragma once

#include "filters/common/RowFilter.h"
#include "filters/tables/ChannelCounts.h"

namespace InternalFilters {

/// Adds the pixels in the spans of the rows that pass to the client's histograms, 256
/// counters each, and never clears them. An input of another pixel size stays the
/// caller's, and the filter is not valid.
class CountDataFilter : public OrviFilters::RowFilter {
 public:
  /// For pixels of 8 bits.
  CountDataFilter(Orvi::RowProviderInterface* input, unsigned int* gray);
  /// For pixels of 32 bits.
  CountDataFilter(Orvi::RowProviderInterface* input, unsigned int* red,
                  unsigned int* green, unsigned int* blue);
  CountDataFilter(Orvi::RowProviderInterface* input, unsigned int* red,
                  unsigned int* green, unsigned int* blue, unsigned int* gray);

 private:
  void makeRow(Orvi::DataBuffer& row) override;

  ChannelCounts counts_;
};

}  // namespace InternalFilters
