/*
 * Takes over the provider, converts its rows to RGB and hands them on one at a time; an invalid
 * provider or rows without width give none.
 */
#include "filters/palette/ReadColors.h"

#include <memory>

#include "core/model/ConvertRows.h"
#include "core/model/RgbModel.h"
#include "filters/common/ByteTable.h"

namespace OrviFilters {

using namespace Orvi;

void readColors(RowProviderInterface* provider,
                std::function<void(std::span<RgbColor const>)> const& takeRow) {
  std::unique_ptr<RowProviderInterface> given(provider);
  if (!given->isValid()) return;
  auto const rows = convertRows(given, RgbModel());
  if (!rows || rows->size().width <= 0) return;
  // One buffer serves all rows, so takeRow must not keep its span.
  DataBuffer row(rows->bytesPerRow());
  for (int left = rows->rowsRemaining(); left > 0; --left) {
    rows->getNextRow(row);
    takeRow({colorsOf(row), std::size_t(rows->size().width)});
  }
}

}  // namespace OrviFilters
