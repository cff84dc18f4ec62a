/*
 * Runs a consumer over rows and finds out afterwards whether it took them to the end. A wrapper
 * around the rows notes after each one how many are left.
 */
#include "core/transform/FillWholly.h"

#include <cstddef>
#include <utility>

#include "core/base/ORVIException.h"
#include "core/pipeline/RowsWithSource.h"

namespace Orvi {

namespace {

class WatchedRows : public RowsWithSource<std::nullptr_t> {
 public:
  WatchedRows(std::unique_ptr<RowProviderInterface> rows, int& remaining)
      : RowsWithSource(nullptr, std::move(rows)), remaining_(remaining) {}

  void getNextRow(DataBuffer& row) override {
    RowsWithSource::getNextRow(row);
    // The count lives with the caller of `fill`, as the consumer owns this object and may have
    // deleted it by the time the count is read.
    remaining_ = rowsRemaining();
  }

 private:
  int& remaining_;
};

}  // namespace

void fillWholly(std::unique_ptr<RowProviderInterface> rows,
                std::function<void(RowProviderInterface*)> const& fill) {
  // Starts at the full count, so a `fill` that takes no row at all counts as stopped too.
  int remaining = rows->rowsRemaining();
  fill(new WatchedRows(std::move(rows), remaining));
  if (remaining > 0) throw new ORVIException(AsciiStringBuffer("Stopped by the client"));
}

std::unique_ptr<Image> wholeImageOf(std::unique_ptr<RowProviderInterface> rows,
                                    DataModel::TileSize tileSize) {
  std::unique_ptr<Image> image;
  fillWholly(std::move(rows), [&](RowProviderInterface* input) {
    image = std::make_unique<Image>(input, tileSize);
  });
  return image;
}

}  // namespace Orvi
