#pragma once

#include "core/model/RgbColor.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/session/ProgressCallbackInterface.h"

namespace InternalFilters {

/// Histograms of the pixels in the spans of all rows, 256 counters each.
///
/// Rows that are accepted are deleted; others stay the caller's. `total` stops at the
/// largest int. `progress` may be null; when it says stop, the counts so far remain.
class CountDataUsage {
 public:
  /// Accepts pixels of 8 bits.
  static void data8Usage(Orvi::RowProviderInterface* provider, unsigned int* counts,
                         int& total, Orvi::ProgressCallbackInterface* progress);
  /// Accepts 8-bit RGB and palettes. With `skipKey`, pixels that equal the key in all
  /// four bytes don't count.
  static void rgbaChannelUsage(Orvi::RowProviderInterface* provider, unsigned int* red,
                               unsigned int* green, unsigned int* blue,
                               unsigned int* gray, bool skipKey, Orvi::RgbColor key,
                               int& total, Orvi::ProgressCallbackInterface* progress);
};

}  // namespace InternalFilters
