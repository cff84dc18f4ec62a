/*
 * Reads a provider's rows and counts how often each channel value occurs, along with the number of
 * pixels counted. Both methods check the data model before they take the provider over, so one
 * with an unsuitable model stays the caller's. countRows then drives the rows, spans and progress
 * calls, while the lambda passed to it counts a single span.
 */
#include "filters/tables/CountDataUsage.h"

#include <limits>
#include <memory>

#include "core/model/RgbModel.h"
#include "filters/common/ByteTable.h"
#include "filters/common/Spans.h"
#include "filters/convert/PromoteDataModel.h"
#include "filters/tables/ChannelCounts.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

/// `countSpan(row, start, length)` answers how many pixels it has counted.
template <typename CountSpan>
void countRows(RowProviderInterface& rows, int& total,
               ProgressCallbackInterface* progress, CountSpan countSpan) {
  total = 0;
  if (!rows.isValid()) return;
  int const numRows = rows.rowsRemaining();
  // Below 200 rows progress hears of every row; of 1000 rows it hears of every tenth.
  int const step = std::max(numRows / 100, 1);
  DataBuffer row(rows.bytesPerRow());
  for (int done = 0; rows.rowsRemaining() > 0;) {
    rows.getNextRow(row);
    // A refusal returns before this row is counted, and the earlier rows stay in the counters and
    // the total. The increment stands first because done has to advance without a progress object
    // too.
    if (++done % step == 0 && progress && !progress->onProcessRow(done, numRows)) return;
    forEachSpan(rows, [&](int start, int length) {
      // The total stops at the largest int instead of overflowing: when it is 5 short of that, a
      // span of 8 adds 5.
      total += std::min(countSpan(row, start, length),
                        std::numeric_limits<int>::max() - total);
    });
  }
}

}  // namespace

void CountDataUsage::data8Usage(RowProviderInterface* provider, unsigned int* counts,
                                int& total, ProgressCallbackInterface* progress) {
  std::fill_n(counts, 256, 0);
  if (provider->dataModel()->bitsPerPixel() != DataModel::Bits8) return;
  std::unique_ptr<RowProviderInterface> const rows(provider);
  countRows(*rows, total, progress, [&](DataBuffer& row, int start, int length) {
    for (std::uint8_t const value : std::span(row.dataPtr() + start, length))
      ++counts[value];
    return length;
  });
}

void CountDataUsage::rgbaChannelUsage(RowProviderInterface* provider, unsigned int* red,
                                      unsigned int* green, unsigned int* blue,
                                      unsigned int* gray, bool skipKey, RgbColor key,
                                      int& total, ProgressCallbackInterface* progress) {
  total = 0;
  auto const type = provider->dataModel()->dataModelType();
  if (type != DataModel::TypeRgb && type != DataModel::TypeRgbPalette) return;
  // Declared before rows, so that it outlives the PromoteDataModel that gets its address.
  RgbModel const rgba;
  std::unique_ptr<RowProviderInterface> const rows(
      type == DataModel::TypeRgb ? provider : new PromoteDataModel(provider, &rgba));
  // Clears all four, so gray must not be null here, although ChannelCounts would allow it.
  for (unsigned int* const counts : {red, green, blue, gray}) std::fill_n(counts, 256, 0);
  ChannelCounts const counts{red, green, blue, gray};
  countRows(*rows, total, progress, [&](DataBuffer& row, int start, int length) {
    int counted = 0;
    for (RgbColor const color : std::span(colorsOf(row) + start, length)) {
      // Pixels of the key colour are missing from the counters and the total alike.
      if (skipKey && color == key) continue;
      counts.count(color);
      ++counted;
    }
    return counted;
  });
}

}  // namespace InternalFilters
