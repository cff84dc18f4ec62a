/*
 * Answers the span questions for providers whose rows are full: one span of size().width columns,
 * repeated on every call, so restarting needs no work.
 */
#include "core/pipeline/WholeRows.h"

namespace Orvi {

bool WholeRows::hasSpanInfo() const { return false; }

bool WholeRows::getNextSpan(int& firstColumn, int& numPixels) {
  firstColumn = 0;
  numPixels = size().width;
  return true;
}

void WholeRows::restartSpans() {}

int WholeRows::numSpans() { return 1; }

int WholeRows::bytesPerRow() const {
  return DataModel::bytesPerRow(size().width, dataModel()->bitsPerPixel());
}

bool WholeRows::isValid() const { return true; }

}  // namespace Orvi
