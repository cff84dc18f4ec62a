/*
 * Maps a row through a table in one pass from left to right, filling the gaps between spans.
 */
#include "filters/convert/MapSpans.h"

#include "filters/common/Spans.h"

namespace OrviFilters {

using namespace Orvi;

void mapSpans(RowProviderInterface& rows, std::uint8_t* row, ByteTable const& table,
              std::uint8_t outside) {
  int done = 0;
  forEachSpan(rows, [&](int start, int count) {
    // A client's spans may overlap: no byte is mapped twice.
    int const first = std::max(start, done), end = std::max(start + count, done);
    std::fill(row + done, row + first, outside);
    mapBytes(table, row + first, end - first);
    done = end;
  });
  std::fill_n(row + done, rows.size().width - done, outside);
  rows.restartSpans();
}

}  // namespace OrviFilters
