/*
 * Reads the next row of each input into its own buffer, then has combine make one row of them.
 */
#include "filters/combine/PairFilter.h"

namespace OrviFilters {

using namespace Orvi;

void PairFilter::makeRow(DataBuffer& row) {
  for (int i : {0, 1}) {
    rows_[i].setSize(input(i)->bytesPerRow());
    input(i)->getNextRow(rows_[i]);
  }
  combine(rows_[0].dataPtr(), rows_[1].dataPtr(), row);
}

}  // namespace OrviFilters
