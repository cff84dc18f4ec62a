/*
 * Counts rows for its subclasses and settles their size when they start. A subclass first connects
 * its inputs, then calls start() or refuse(). Until it has started, numRows_ is 0, so getNextRow
 * doesn't reach makeRow and clears the buffer instead. The size is the smallest width and height
 * among the inputs, unless the subclass gives one.
 */
#include "filters/common/RowFilter.h"

#include <algorithm>
#include <memory>

namespace OrviFilters {

using namespace Orvi;

void RowFilter::getNextRow(DataBuffer& row) {
  if (rowsDone_ < numRows_) {
    makeRow(row);
    // Counted after makeRow, so that inside it rowsDone() is the zero-based number of the current
    // row.
    ++rowsDone_;
  } else if (!isValid()) {
    std::fill_n(row.dataPtr(), row.numBytes(), 0);
  }
}

int RowFilter::rowsRemaining() { return numRows_ - rowsDone_; }

bool RowFilter::isValid() const { return started_ && ImageFilter::isValid(); }

bool RowFilter::connectIf(RowProviderInterface* input,
                          bool (*accepts)(DataModel const&)) {
  // A filter that refused its own input throws when it is asked for its model.
  std::unique_ptr<RowProviderInterface> owned(input);
  // The guard holds the input only while its model is fetched and judged; if that throws, the
  // input is deleted.
  bool const accepted = accepts(*input->dataModel());
  input = owned.release();
  return accepted && connectInput(input);
}

void RowFilter::connectOrThrow(RowProviderInterface* input, DataModel const& wanted) {
  if (!connectInput(input, wanted))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
}

void RowFilter::start(DataModel const& output) {
  start(commonSize(), output);
  // An input with fewer rows left shortens the output: 10 rows and 7 left give 7, a negative count
  // gives 0.
  for (int i = 0; i < numInputs(); ++i)
    numRows_ = std::clamp(input(i)->rowsRemaining(), 0, numRows_);
}

void RowFilter::start() { start(inputModel()); }

void RowFilter::start(Size size, DataModel const& output) {
  init(size, output);
  width_ = std::max(size.width, 0);
  numRows_ = std::max(size.height, 0);
  started_ = true;
}

void RowFilter::refuse(DataModel const& output) { init(commonSize(), output); }

DataModel const& RowFilter::inputModel() const { return *input(0)->dataModel(); }

Size RowFilter::commonSize() const {
  Size common = input(0)->size();
  for (int i = 1; i < numInputs(); ++i) {
    Size const size = input(i)->size();
    common.set(std::min(common.width, size.width), std::min(common.height, size.height));
  }
  return common;
}

}  // namespace OrviFilters
